/** « janvier, février et mars » */
export function enumerer(mots: readonly string[]): string {
  const dernier = mots.at(-1) ?? '';
  return mots.length > 1 ? `${mots.slice(0, -1).join(', ')} et ${dernier}` : dernier;
}
