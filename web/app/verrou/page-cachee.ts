// Toute la page se cache par sa visibilité : elle garde sa mise en place, rien n'y prend le focus ni
// ne se lit à voix haute, et le verrou, qui règle la sienne, reste montré.
const racine = () => document.documentElement.style;
let venuDe: HTMLElement | null = null;

export function cacherPage(): void {
  racine().visibility = 'hidden';
}

/** Un champ caché garderait les chiffres tapés pour le verrou ; il les reprendra ensuite. */
export function retirerFocus(): void {
  if (!(document.activeElement instanceof HTMLElement)) return;
  venuDe = document.activeElement;
  venuDe.blur();
}

export function montrerPage(): void {
  racine().visibility = '';
  if (venuDe?.isConnected) venuDe.focus({ preventScroll: true });
  venuDe = null;
}
