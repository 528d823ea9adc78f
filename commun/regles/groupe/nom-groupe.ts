import { NOM_PRODUIT } from '../produit.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

/** Les signes qu'un lecteur prend pour ces lettres : chiffres, autres alphabets, petites capitales. */
const SOSIES: Readonly<Record<string, string>> = {
  w: 'ᴡԝѡшω',
  o: '0øᴏоοσօ',
  n: 'ɴпηνո',
  s: '5$ꜱѕ',
  a: '4@ᴀаαλɑ',
  r: 'ʀгᴦ',
};
const NOM = [...normaliserRecherche(NOM_PRODUIT)].map((lettre) => lettre + (SOSIES[lettre] ?? ''));

/** Le nom du produit s'y lit, quels que soient les signes qui séparent ses lettres. */
function imiteProduit(nom: string): boolean {
  // Combien de lettres sont déjà lues, selon l'endroit où l'on commence et ce que l'on saute.
  let lues = new Set([0]);
  for (const signe of normaliserRecherche(nom.normalize('NFKD')).replaceAll('vv', 'w')) {
    const saute = !/[a-z]/.test(signe);
    const suivies = [...lues].filter((n) => NOM[n]?.includes(signe)).map((n) => n + 1);
    lues = new Set([0, ...(saute ? lues : []), ...suivies]);
    if (lues.has(NOM.length)) return true;
  }
  return false;
}

/** Ses membres croiraient que l'application leur écrit. Vide quand le nom convient. */
export const erreurNomGroupe = (nom: string): string =>
  imiteProduit(nom)
    ? `Un groupe ne peut pas s'appeler « ${NOM_PRODUIT} » : choisissez un autre nom.`
    : '';
