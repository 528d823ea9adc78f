// Ce que le guide comprend de la voix, et comment il lit à voix haute : des textes, sans l'appareil.
import { normaliserRecherche } from '@commun/regles/textes/recherche';

/** Les attentes d'une écoute, en millisecondes. */
export const DELAIS_ECOUTE = {
  /** Le silence qui finit une phrase, et celui d'après un mot qui annonce une suite. */
  silence: 2_200,
  silenceSuite: 3_600,
  /** Le premier mot ; puis l'écoute entière. */
  attente: 9_000,
  max: 45_000,
} as const;

const MOTS_DE_LIAISON = new Set(
  (
    'de du des d le la les l un une pour et ou a au aux en avec sur par que qui son sa ses mon ma ' +
    'mes leur mois cotisation montant euh heu hum ben bah donc alors mais'
  ).split(' '),
);

/** Les mots, sans accents ni ponctuation : deux textes qui ont les mêmes disent la même chose. */
export function motsDe(texte: string): string[] {
  return normaliserRecherche(texte).match(/[a-z0-9']+/g) ?? [];
}

const commencePar = (mots: readonly string[], debut: readonly string[]) =>
  debut.every((mot, i) => mots[i] === mot);

export function memesMots(a: string, b: string): boolean {
  const [mots, autres] = [motsDe(a), motsDe(b)];
  return mots.length === autres.length && commencePar(mots, autres);
}

/** « jusqu'à » finit comme « à » : la personne cherche encore ses mots. */
export function delaiSilence(texte: string): number {
  const dernier = motsDe(texte).at(-1)?.replace(/'$/, '').split("'").at(-1) ?? '';
  return MOTS_DE_LIAISON.has(dernier) ? DELAIS_ECOUTE.silenceSuite : DELAIS_ECOUTE.silence;
}

/** Une seule phrase de ce qui fut entendu par morceaux : l'appareil en répète souvent la fin. */
export function fusionnerDictee(textes: readonly string[]): string {
  let entier = '';
  for (const brut of textes) {
    const texte = brut.replace(/\s+/g, ' ').trim();
    const [avant, mots] = [motsDe(entier), motsDe(texte)];
    if (!mots.length) continue;
    if (commencePar(mots, avant)) entier = texte;
    else if (!finitPar(avant, mots)) {
      let commun = Math.min(avant.length, mots.length - 1);
      while (commun > 1 && !finitPar(avant, mots.slice(0, commun))) commun--;
      const reste = commun > 1 ? texte.split(' ').slice(commun).join(' ') : texte;
      entier = `${entier} ${reste}`.trim();
    }
  }
  return entier;
}

const finitPar = (mots: readonly string[], fin: readonly string[]) =>
  fin.length <= mots.length && commencePar(mots.slice(mots.length - fin.length), fin);

/** Le texte tel qu'une voix le lit : « 10 000 FCFA » se dit « 10000 francs CFA ». */
export function texteParle(texte?: string | null): string {
  return (texte ?? '')
    .replace(/\bFCFA\b/g, 'francs CFA')
    .replace(/[•·]/g, ',')
    .replace(/[\u00a0\u202f](?=\d)/g, '')
    .replace(/\s+/g, ' ')
    .trim();
}
