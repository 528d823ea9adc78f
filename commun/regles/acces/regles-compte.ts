// Les réglages d'un compte, les mêmes sur tous ses appareils :
// import * as reglesCompte from '@commun/regles/acces/regles-compte'
import type { EntreeCode } from './verrou.ts';

export const COLLECTION_REGLAGES = 'reglagesCompte';
/** Ce que l'application écrit ; le code n'appartient qu'au serveur. */
export const CLES_ECRITES = ['son', 'anim', 'vibration', 'bio'] as const;
/** Pendant ce temps après une écriture, une autre valeur reçue est tenue pour l'ancienne. */
export const ATTENTE_ECHO_MS = 5_000;

export interface ReglageSon {
  actif: boolean;
  type: string;
}

export interface ReglageAnim {
  actif: boolean;
  style: string;
}

/** Ce que le serveur dit du code à 4 chiffres du compte. */
export interface CodeCompte {
  defini: boolean;
  /** Heure de son dernier changement. */
  le: number;
  retire: boolean;
}

export interface ReglagesEcrits {
  son?: ReglageSon;
  anim?: ReglageAnim;
  vibration?: boolean;
  /** La biométrie est activée pour le compte. */
  bio?: boolean;
}

export interface Reglages extends ReglagesEcrits {
  code?: CodeCompte;
}

/** Par réglage envoyé : sa valeur, en JSON, et jusqu'à quand une autre passe pour un écho. */
export type Attendus = Partial<Record<(typeof CLES_ECRITES)[number], { v: string; fin: number }>>;

type Fiche = Record<string, unknown>;

const estFiche = (valeur: unknown): valeur is Fiche =>
  typeof valeur === 'object' && valeur !== null && !Array.isArray(valeur);
const estBooleen = (valeur: unknown): valeur is boolean => typeof valeur === 'boolean';
const estId = (valeur: unknown): valeur is string =>
  typeof valeur === 'string' && /^[a-z0-9-]{1,24}$/.test(valeur);

/** Les réglages bien formés d'un document ou d'une valeur gardée ; le reste est ignoré. */
export function lireReglages(valeur: unknown): Reglages {
  if (!estFiche(valeur)) return {};
  const { son, anim, vibration, bio, code } = valeur;
  const reglages: Reglages = {};
  // L'ordre des champs est fixe : deux valeurs égales donnent le même JSON.
  if (estFiche(son) && estBooleen(son['actif']) && estId(son['type'])) {
    reglages.son = { actif: son['actif'], type: son['type'] };
  }
  if (estFiche(anim) && estBooleen(anim['actif']) && estId(anim['style'])) {
    reglages.anim = { actif: anim['actif'], style: anim['style'] };
  }
  if (estBooleen(vibration)) reglages.vibration = vibration;
  if (estBooleen(bio)) reglages.bio = bio;
  if (estFiche(code) && estBooleen(code['defini'])) {
    reglages.code = {
      defini: code['defini'],
      le: Number(code['le']) || 0,
      retire: code['retire'] === true,
    };
  }
  return reglages;
}

/**
 * Les valeurs reçues qu'il faut appliquer : ni celles qui attendent d'être envoyées, ni les échos
 * de l'état d'avant ; et les valeurs encore attendues.
 */
export function sansEchos(
  recus: Reglages,
  attente: ReglagesEcrits,
  attendus: Attendus,
  maintenant: number,
): { reglages: ReglagesEcrits; attendus: Attendus } {
  const estEcho = (cle: keyof Attendus) => {
    const attendu = attendus[cle];
    return !!attendu && maintenant <= attendu.fin && JSON.stringify(recus[cle]) !== attendu.v;
  };
  const retenues = CLES_ECRITES.filter((cle) => cle in attente || estEcho(cle));
  const libres = CLES_ECRITES.filter((cle) => !retenues.includes(cle));
  return { reglages: extraire(recus, libres), attendus: extraire(attendus, retenues) };
}

function extraire<T extends object, C extends keyof T>(source: T, cles: C[]): Pick<T, C> {
  const presentes = cles.filter((cle) => source[cle] !== undefined);
  return Object.fromEntries(presentes.map((cle) => [cle, source[cle]])) as Pick<T, C>;
}

/** Ce que les réglages reçus du compte demandent à cet appareil. */
export function effetsSecurite(ici: {
  cleBio: boolean;
  codeAppareil: Pick<EntreeCode, 'le' | 'srv'> | null;
  bio: boolean | undefined;
  /** Faux tant qu'un changement de `bio` fait ici n'est pas revenu du serveur. */
  bioConnue: boolean;
  code: CodeCompte | undefined;
}): { retirerCle: boolean; declarerBio: boolean; retirerCode: boolean } {
  const { cleBio, codeAppareil, bio, bioConnue, code } = ici;
  return {
    retirerCle: bioConnue && cleBio && bio === false,
    declarerBio: bioConnue && cleBio && bio === undefined,
    // Un code choisi ici après le retrait reste.
    retirerCode:
      !!codeAppareil &&
      !!code?.retire &&
      !code.defini &&
      (codeAppareil.srv ?? codeAppareil.le ?? 0) < code.le,
  };
}
