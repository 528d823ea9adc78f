export function navigateur(): Promise<{ executablePath: string; args: string[] }>;
