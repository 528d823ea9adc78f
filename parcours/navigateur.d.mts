export function navigateur(): Promise<{ executablePath: string }>;
