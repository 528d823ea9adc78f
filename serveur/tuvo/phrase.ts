// Une phrase dont on retire ce qu'on a compris. Ce qui reste dit si tout a son sens.
import { MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';

export const NOMS_MOIS = MOIS.map(normaliserRecherche);
export const UN_MOIS = `(?:${NOMS_MOIS.join('|')})`;
const MONNAIE = '(?: ?(?:f ?cfa|francs?(?: cfa)?|cfa|frs?|f)\\b)';
const NOMBRE = new RegExp(
  `\\b(\\d{1,3}(?:[ .]\\d{3})+(?!\\d)|\\d+)( ?(?:mille|k)\\b)?(${MONNAIE})?`,
  'g',
);

/** « +221 70 000 00 11 » : neuf chiffres ou plus sont un numéro de téléphone, jamais une somme. */
export const TELEPHONE = /(?:\+|\b)\d(?:[ .]?\d){8,}\b/;

/** Le texte tel qu'il fut écrit, et le même sans accents ni capitales, lettre pour lettre. */
export class Phrase {
  brut: string;
  plat: string;

  constructor(message: string) {
    this.brut = message.normalize('NFC').replace(/\s/g, ' ').replace(/[’‘ʼ]/g, "'");
    // Une lettre qui en donnerait deux (« İ ») garderait mal sa place.
    this.plat = this.brut.replace(/[^\x20-\x7e]/g, (lettre) => {
      const simple = normaliserRecherche(lettre);
      return simple.length === lettre.length ? simple : ' '.repeat(lettre.length);
    });
    this.plat = this.plat.toLowerCase();
  }

  dit(motif: RegExp): boolean {
    return motif.test(this.plat);
  }

  /** Retire le premier passage trouvé ; une barre garde sa place, pour que ses voisins ne se touchent pas. */
  retirer(motif: RegExp, par = ' | '): RegExpExecArray | null {
    const trouve = motif.exec(this.plat);
    if (trouve) {
      const [debut, fin] = [trouve.index, trouve.index + trouve[0].length];
      this.plat = this.plat.slice(0, debut) + par + this.plat.slice(fin);
      this.brut = this.brut.slice(0, debut) + par + this.brut.slice(fin);
    }
    return trouve;
  }

  /**
   * La somme dite, retirée : 0 s'il n'y en a pas, `null` s'il y en a plusieurs. Un petit nombre sans
   * « francs » n'en est pas une, ni l'année d'un mois ou d'une fête.
   */
  retirerMontant(): number | null {
    // « 5 000,50 », « 150,000 », « -5 000 »
    if (this.dit(/\d\.\d{1,2}(?!\d)|\d,\d|(?:^| )-\d/)) return null;
    const lus = [...this.plat.matchAll(NOMBRE)].map(([texte, chiffres = '', mille, monnaie]) => ({
      texte,
      valeur: Number(chiffres.replace(/\D/g, '')) * (mille ? 1000 : 1),
      sure: !!monnaie || !!mille,
    }));
    const sommes = lus.filter(({ valeur, sure }) => sure || valeur >= 100);
    const annee = ({ valeur, sure }: (typeof lus)[number]) =>
      !sure && valeur >= 2015 && valeur < 2050;
    const retenues = sommes.filter((s) => !annee(s));
    const [somme] = retenues;
    if (!somme) return sommes.length ? null : 0;
    if (retenues.length > 1) return null;
    const place = this.plat.indexOf(somme.texte);
    this.retirer(new RegExp(`(?<=^.{${place}})${somme.texte.replaceAll('.', '\\.')}`));
    return somme.valeur;
  }

  /** Le jour dit, retiré : `''` s'il n'y en a pas, `null` s'il n'est pas sûr. */
  retirerJour(maintenant: Date): string | null {
    const ilYA = (jours: number) =>
      dateIso(
        new Date(maintenant.getFullYear(), maintenant.getMonth(), maintenant.getDate() - jours),
      );
    const jours: string[] = [];
    for (const [motif, avant] of JOURS_DITS) if (this.retirer(motif)) jours.push(ilYA(avant));
    const ecrit = this.retirer(JOUR_ECRIT);
    if (ecrit) {
      const jour = jourEcrit(ecrit, maintenant);
      if (!jour) return null;
      jours.push(jour);
    }
    if (jours.length > 1 || this.dit(JOUR_FLOU)) return null;
    return jours[0] ?? '';
  }
}

const MOMENT = '(?: (?:matin|midi|soir|apres[- ]midi))?';
const JOURS_DITS: readonly (readonly [RegExp, number])[] = [
  [new RegExp(`\\b(?:d')?avant[- ]hier${MOMENT}\\b`), 2],
  [new RegExp(`\\b(?:d')?hier${MOMENT}\\b`), 1],
  [/\b(?:d')?aujourd'?\s?hui\b|\bce (?:matin|midi|soir)\b|\bcet apres[- ]midi\b/, 0],
];
const JOUR_ECRIT = new RegExp(
  `\\b(?:le )?(\\d{1,2})/(\\d{1,2})(?:/(20\\d\\d))?\\b|\\ble (\\d{1,2}|1er|premier) (${UN_MOIS})(?: (20\\d\\d))?\\b`,
);
const JOUR_FLOU = new RegExp(
  '\\b(?:lundi|mardi|mercredi|jeudi|vendredi|samedi|dimanche|demain|semaines?|il y a|derni(?:er|ere)s?|passee?s?|' +
    `prochaine?s?|bientot|\\d{1,2}(?:er)? ${UN_MOIS}|(?:le|du|au) \\d{1,2}(?! ?\\d| mois| f\\b))\\b`,
);

const DEMI_ANNEE_MS = 183 * 86_400_000;

function jourEcrit(lu: RegExpExecArray, maintenant: Date): string | null {
  const jour = Number(lu[1] ?? (lu[4] ?? '').replace(/^(1er|premier)$/, '1'));
  const mois = lu[2] ? Number(lu[2]) - 1 : NOMS_MOIS.indexOf(lu[5] ?? '');
  const annee = Number(lu[3] ?? lu[6] ?? maintenant.getFullYear());
  let date = new Date(annee, mois, jour);
  // En janvier, « le 28 décembre » est celui de l'an dernier.
  if (date > maintenant && !lu[3] && !lu[6]) date = new Date(annee - 1, mois, jour);
  // « Le 15 mars », dit le 10 : pas celui de l'an dernier.
  const ancien = !lu[3] && !lu[6] && maintenant.getTime() - date.getTime() > DEMI_ANNEE_MS;
  return date.getMonth() === mois && date <= maintenant && !ancien ? dateIso(date) : null;
}
