// Une phrase dont on retire ce qu'on a compris. Ce qui reste dit si tout a son sens.
import { MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';

export const NOMS_MOIS = MOIS.map(normaliserRecherche);
export const UN_MOIS = `(?:${NOMS_MOIS.join('|')})`;
const MONNAIE = '(?: ?(?:f ?cfa|francs?(?: cfa)?|cfa|frs?|f)\\b)';
/** « 150 mil » sont des milliers ; après un nombre plus grand, le mil est une céréale. */
const NOMBRE = new RegExp(
  `\\b(?:(\\d{1,3}) ?(?:milles?|mil|k)\\b|(\\d{1,3}(?:[ .]\\d{3})+(?!\\d)|\\d+))(${MONNAIE})?`,
  'g',
);
/** « 05-03-2026 », « 2026-03-05 » et « 5/3 ». */
const CHIFFRES_DU_JOUR =
  '(\\d{1,2})([/.-])(\\d{1,2})\\2((?:20)?\\d\\d)|(20\\d\\d)-(\\d\\d)-(\\d\\d)|(\\d{1,2})/(\\d{1,2})';

/** Neuf chiffres ou plus sont un numéro de téléphone, jamais une somme. */
export const TELEPHONE = /\b\d{9,}\b/;
const NUMERO_ECRIT = /(?:\+|\b)\d(?:[ .]?\d){8,}\b/g;
/** Celui d'ici se reconnaît à ses groupes : « 70 000 00 11 5 000 » est un numéro, puis une somme. */
const NUMERO_D_ICI =
  /(?<![\d+]|(?:\+|\b00)\d{1,3}[ .])((?:(?:\+|00)?221[ .]?)?[37]\d[ .]?\d{3}[ .]?\d\d[ .]?\d\d)(?!\d)/;

/** « Nov. », « fév » ; mais « Mar » est un prénom, et « sept » un nombre. */
const MOIS_COURT =
  /(?<![\p{L}\d])(?:janv?|f[eé]vr?|avr|juil|ao[uû]|sep|oct|nov|d[eé]c)(?![\p{L}\d])(?:\.(?!\d))?/giu;

/** « Trois mille » */
export const EN_LETTRES =
  /\b(?:cents?|mille|millions?|vingt|trente|quarante|cinquante|soixante)\b|\b(?:cinq|dix|quinze) (?:mil|francs?)\b/;

/** Ce qu'on tape en vitesse ; « 200 g » est un poids. */
const ABREGES: readonly (readonly [RegExp, string])[] = [
  [/(?<!\d ?)\b(?:j ?ai|g)\b(?= \p{L})/giu, "j'ai"],
  [/\bn(a|ai|ont)\b(?= (?:pas|rien|jamais|toujours|encore)\b)/gi, "n'$1"],
  [/\bcest\b/gi, "c'est"],
  [/\bki\b/gi, 'qui'],
  // « Prêt » commence de même : un accent finit aussi un mot.
  [/\bpr\b(?!\p{L})/giu, 'pour'],
];

/** Un membre du groupe porte ce mot dans son nom. */
export type UnNom = (mot: string) => boolean;

/** Le texte tel qu'il fut écrit, et le même sans accents ni capitales, lettre pour lettre. */
export class Phrase {
  brut: string;
  plat: string;

  constructor(message: string) {
    this.brut = message.normalize('NFC').replace(/\s/g, ' ').replace(/[’‘ʼ]/g, "'");
    for (const [abrege, entier] of ABREGES) this.brut = this.brut.replace(abrege, entier);
    // Une lettre qui en donnerait deux (« İ ») garderait mal sa place.
    this.plat = this.brut.replace(/[^\x20-\x7e]/g, (lettre) => {
      const simple = normaliserRecherche(lettre);
      return simple.length === lettre.length ? simple : ' '.repeat(lettre.length);
    });
    this.plat = this.plat.toLowerCase();
  }

  copie(): Phrase {
    return new Phrase(this.brut);
  }

  /**
   * Ce qu'on y lit d'un membre : ses mois en entier, et son numéro en un seul mot. Là où quelqu'un s'appelle
   * Jan (`unNom`), « jan » reste son nom.
   */
  deplier(unNom: UnNom): Phrase {
    const enUnMot = (numero: string) => numero.replace(/\D/g, '');
    const texte = this.brut
      .split(NUMERO_D_ICI)
      .map((part, i) => (i % 2 ? enUnMot(part) : part.replace(NUMERO_ECRIT, enUnMot)))
      .join('')
      .replace(/\b(?:(?:le|num[eé]ro) )+(?=\d{9})/gi, '')
      .replace(MOIS_COURT, (court) => {
        const debut = normaliserRecherche(court).replace('.', '');
        const mois = MOIS.find((_, i) => NOMS_MOIS[i]?.startsWith(debut));
        return unNom(debut) ? court : (mois ?? court);
      });
    return new Phrase(texte);
  }

  get mots(): string[] {
    return this.plat.match(/[a-z0-9§]+/g) ?? [];
  }

  dit(motif: RegExp): boolean {
    return motif.test(this.plat);
  }

  /**
   * Lit la phrase entière mot à mot : un espace entre deux, ni ponctuation ni apostrophe. Ce que la forme
   * y saisit se rend tel qu'il fut écrit.
   */
  lire(forme: RegExp): string[] | null {
    const places: number[] = [];
    let texte = '';
    for (const { 0: mot, index } of this.plat.matchAll(/[a-z0-9§]+/g)) {
      if (texte) places.push(index - 1);
      texte += (texte && ' ') + mot;
      places.push(...Array.from(mot, (_, i) => index + i));
    }
    const lu = new RegExp(forme, 'd').exec(texte);
    return (
      lu?.indices?.map((place) => {
        if (!place || place[0] === place[1]) return '';
        return this.brut.slice(places[place[0]], (places[place[1] - 1] ?? 0) + 1).trim();
      }) ?? null
    );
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
  retirerMontant(maintenant: Date, par?: string): number | null {
    // « 5 000,50 », « 150,000 », « -5 000 », « 400 x 12 »
    if (this.dit(/\d\.\d{1,2}(?!\d)|\d,\d|(?:^| )-\d|\d ?[x*×+/] ?\d/)) return null;
    const lus = [...this.plat.matchAll(NOMBRE)].map(([texte, milliers, chiffres, monnaie]) => ({
      texte,
      valeur: milliers ? Number(milliers) * 1000 : Number(chiffres?.replace(/\D/g, '')),
      sure: !!monnaie || !!milliers,
    }));
    const sommes = lus.filter(({ valeur, sure }) => sure || valeur >= 100);
    const retenues = sommes.filter((s) => s.sure || !estAnnee(s.valeur, maintenant));
    const [somme] = retenues;
    if (!somme) return sommes.length ? null : 0;
    // « 2024 » : une année trop ancienne, ou une somme ?
    const douteuse = !somme.sure && somme.valeur > 2000 && somme.valeur < 2050;
    if (retenues.length > 1 || douteuse) return null;
    const place = this.plat.indexOf(somme.texte);
    this.retirer(new RegExp(`(?<=^.{${place}})${somme.texte.replaceAll('.', '\\.')}`), par);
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
  `\\b(?:le |du )?(?:${CHIFFRES_DU_JOUR})\\b|\\b(?:le|du) (\\d{1,2}|1er|premier) (${UN_MOIS})(?: (20\\d\\d))?\\b`,
);
const JOUR_FLOU = new RegExp(
  '\\b(?:week[- ]?end|lundi|mardi|mercredi|jeudi|vendredi|samedi|dimanche|demain|semaines?|il y a|derni(?:er|ere)s?|passee?s?|' +
    `prochaine?s?|bientot|\\d{1,2}(?:er)? ${UN_MOIS}|(?:le|du|au) \\d{1,2}(?! ?\\d| mois| f\\b))\\b`,
);

const DEMI_ANNEE_MS = 183 * 86_400_000;

function jourEcrit(lu: RegExpExecArray, maintenant: Date): string | null {
  const [, j1, , m1, a1, a2, m2, j2, j3, m3, j4 = '', nom = '', a4] = lu;
  const jour = Number(j1 ?? j2 ?? j3 ?? j4.replace(/^(1er|premier)$/, '1'));
  const ecrit = m1 ?? m2 ?? m3;
  const mois = ecrit ? Number(ecrit) - 1 : NOMS_MOIS.indexOf(nom);
  const dite = a1 ?? a2 ?? a4;
  const annee = dite ? 2000 + (Number(dite) % 100) : maintenant.getFullYear();
  let date = new Date(annee, mois, jour);
  // En janvier, « le 28 décembre » est celui de l'an dernier.
  if (date > maintenant && !dite) date = new Date(annee - 1, mois, jour);
  // « Le 15 mars », dit le 10 : pas celui de l'an dernier.
  const ancien = !dite && maintenant.getTime() - date.getTime() > DEMI_ANNEE_MS;
  return date.getMonth() === mois && date <= maintenant && !ancien ? dateIso(date) : null;
}

/** Une année dont on parle : la dernière, celle-ci ou la prochaine. « 2 000 » est une somme. */
export const estAnnee = (n: number, maintenant: Date): boolean =>
  Math.abs(n - maintenant.getFullYear()) <= 1;
