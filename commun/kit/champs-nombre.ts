/**
 * D'un nombre illisible (« 45e »), le navigateur ne dit rien : l'écran croirait le champ vide, et le
 * viderait. Tous les champs de nombre reprennent ce qu'ils avaient. À appeler une fois, au démarrage.
 */
export function garderLesNombres(): void {
  let avant = '';
  const nombre = ({ target }: Event) =>
    target instanceof HTMLInputElement && target.type === 'number' ? target : null;
  // En capture : le champ est remis avant que l'écran ne le lise.
  document.addEventListener('beforeinput', (e) => (avant = nombre(e)?.value ?? ''), true);
  document.addEventListener(
    'input',
    (e) => {
      const champ = nombre(e);
      if (champ?.validity.badInput) champ.value = avant;
    },
    true,
  );
}
