/**
 * Resolves after about that many milliseconds; the wait cannot be cancelled.
 */
export const attendre = (ms: number): Promise<void> =>
  new Promise((finir) => setTimeout(finir, ms));
