/**
 * Promises the executable path of a browser, ready for launch options.
 */
export function navigateur(entier?: boolean): Promise<{ executablePath: string }>;
