import { type TelSaisi, normaliserSaisieTel } from '@commun/regles/personnes/telephone';

const chiffresDe = (texte: string): string => texte.replace(/\D/g, '');

/**
 * Lit le numéro tapé et le récrit groupé dans son champ ; le curseur reste derrière le même chiffre.
 * « + » ou « +3 », dont l'indicatif n'est pas fini, restent tels quels : `trouve` est faux.
 */
export function saisirTel(champ: HTMLInputElement, indicatif: string): TelSaisi {
  const texte = champ.value;
  const avantCurseur = chiffresDe(texte.slice(0, champ.selectionStart ?? texte.length)).length;
  const lu = normaliserSaisieTel(texte, indicatif);
  if (!lu.trouve) return lu;
  champ.value = lu.tel;
  if (document.activeElement === champ) {
    const place = placeApresChiffre(
      lu.tel,
      avantCurseur - chiffresOtesDevant(chiffresDe(texte), lu.num),
    );
    champ.setSelectionRange(place, place);
  }
  return lu;
}

/** Indicatif ou zéro de tête : les chiffres tombés à la fin ne déplacent pas le curseur. */
function chiffresOtesDevant(tapes: string, gardes: string): number {
  return tapes.endsWith(gardes) ? tapes.length - gardes.length : Math.max(0, tapes.indexOf(gardes));
}

function placeApresChiffre(texte: string, rang: number): number {
  let place = 0;
  for (let vus = 0; vus < rang && place < texte.length; place++) {
    if (texte[place] !== ' ') vus++;
  }
  return place;
}
