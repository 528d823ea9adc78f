/**
 * Les champs de nombre ne prennent que des entiers. « 5.000 » se lirait 5, et « 45e » ne se lirait pas du
 * tout : l'écran croirait le champ vide. Le point et la virgule n'entrent pas, et un nombre illisible
 * laisse place à celui d'avant. À appeler une fois, au démarrage.
 */
export function garderLesNombres(): void {
  let avant = '';
  const nombre = ({ target }: Event) =>
    target instanceof HTMLInputElement && target.type === 'number' ? target : null;
  // En capture : le champ est remis avant que l'écran ne le lise.
  document.addEventListener(
    'beforeinput',
    (e) => {
      const champ = nombre(e);
      avant = champ?.value ?? '';
      if (!champ || !e.data) return;
      const propre = enChiffres(e.data);
      if (propre === e.data) return;
      e.preventDefault();
      // La seule écriture qui garde la place du curseur et prévient l'écran.
      if (propre) document.execCommand('insertText', false, propre);
    },
    true,
  );
  document.addEventListener(
    'input',
    (e) => {
      const champ = nombre(e);
      if (champ?.validity.badInput) champ.value = avant;
      // Certains claviers n'annoncent pas ce qu'ils écrivent, signe après signe.
      else if (champ?.value.includes('.')) champ.value = champ.value.replaceAll('.', '');
    },
    true,
  );
}

/** « 5.000 » et « 5 000,00 » sont cinq mille. */
export const enChiffres = (texte: string): string =>
  texte.replace(/(\d)[.,]\d{1,2}\s*$/, '$1').replace(/[.,\s]/g, '');
