// Les rapports d'erreur de l'application : les nettoyer, les reconnaître, les résumer.
import { type Horodatage, msHorodatage } from '../documents.ts';
import { JOUR_MS } from '../mois/durees.ts';

export type TypeErreurApp = 'erreur' | 'promesse' | 'chargement' | 'plantage';

export const TYPES_ERREUR_APP: Readonly<Record<TypeErreurApp, { l: string; d: string }>> = {
  erreur: { l: 'Erreur', d: 'Un script de la page a échoué' },
  promesse: { l: 'Promesse', d: "Erreur d'une opération asynchrone non rattrapée" },
  chargement: { l: 'Chargement', d: "Un morceau de l'app n'a pas pu être téléchargé" },
  plantage: {
    l: 'Plantage',
    d: "La page s'est arrêtée sans se fermer (plantage probable du navigateur)",
  },
};

export const STATUTS_ERREUR_APP = {
  nouvelle: 'Nouvelle',
  vue: 'Vue',
  resolue: 'Résolue',
} as const;
export type StatutErreurApp = keyof typeof STATUTS_ERREUR_APP;

/** Un rapport gardé par le serveur. */
export interface ErreurGardee {
  type?: string;
  /** Absent : nouvelle. */
  statut?: string;
  /** Dernière fois que l'erreur est survenue. */
  derniere?: number | Horodatage | null;
}

/** Ce que la page écrit tant qu'elle vit, pour qu'un plantage se voie au démarrage suivant. */
export interface SigneDeVie {
  page?: string;
  debut?: number;
  vu?: number;
  noeuds?: number;
}

export const SIGNE_DE_VIE_MS = 5_000;
/** Au-delà, le système a fermé une page mise de côté : ce n'est pas un plantage. */
export const ARRET_EN_PAUSE_MS = 120_000;
export const RECHARGE_SECOURS_MS = 60_000;

/** Ce que disent les navigateurs quand un module demandé en route ne vient pas. */
export const ECHEC_CHARGEMENT =
  /Loading chunk|dynamically imported module|Importing a module script failed|error loading dynamically/i;

// Les deux codes du cadriciel : un écran, ou un bloc différé, dont le code n'est pas venu.
export const FICHIER_ECRAN_NON_CHARGE = new RegExp(`${ECHEC_CHARGEMENT.source}|NG0919|NG0750`, 'i');

/** Le message d'un élément de la page (script, feuille) que le navigateur n'a pas pu charger. */
export const FICHIER_NON_CHARGE = 'Fichier non chargé : ';

// --- Regroupement ---

/** Le texte sans ce qui change d'une version ou d'une fois à l'autre. */
export function normaliser(texte: string): string {
  return texte
    .replace(/-([\w-]{8}|[A-Za-z0-9]{6,})(?=\.m?js)/g, '')
    .replace(/:\d+(:\d+)?/g, '')
    .replace(/\d+/g, '#')
    .replace(/\s+/g, ' ')
    .trim();
}

/** Hachage FNV-1a sur 32 bits, par unités UTF-16. */
export function fnv1a(texte: string): string {
  let h = 2166136261;
  for (let i = 0; i < texte.length; i++) h = Math.imul(h ^ texte.charCodeAt(i), 16777619);
  return (h >>> 0).toString(16).padStart(8, '0');
}

/** La même pour toutes les fois d'une même erreur. */
export function signatureErreur(type: string, message: string, pile: string, page = ''): string {
  const ligne = pile.split('\n').find((l) => /\.m?js\b/.test(l)) ?? '';
  const cle =
    type === 'plantage'
      ? `plantage|${page}`
      : `${type}|${normaliser(message)}|${normaliser(ligne)}`;
  return `${type.slice(0, 2)}-${fnv1a(cle)}`;
}

// --- Rapports gardés ---

export function msDe(valeur: unknown): number {
  return typeof valeur === 'number' && Number.isFinite(valeur) ? valeur : msHorodatage(valeur);
}

const statutDe = (e: ErreurGardee) => e.statut ?? 'nouvelle';

export function trierErreurs<E extends ErreurGardee>(erreurs: readonly E[]): E[] {
  return [...erreurs].sort((a, b) => msDe(b.derniere) - msDe(a.derniere));
}

/** `statut` : « toutes », « actives » (non résolues), ou un statut. */
export function filtrerErreurs<E extends ErreurGardee>(
  erreurs: readonly E[],
  statut: string,
  type: string,
): E[] {
  return erreurs.filter((e) => {
    if (type && e.type !== type) return false;
    if (statut === 'toutes') return true;
    return statut === 'actives' ? e.statut !== 'resolue' : statutDe(e) === statut;
  });
}

export function plusFrequents(
  comptes: Readonly<Record<string, unknown>>,
  n = 3,
): { cle: string; nb: number }[] {
  return Object.entries(comptes)
    .map(([cle, nb]) => ({ cle, nb: Number(nb) || 0 }))
    .sort((a, b) => b.nb - a.nb)
    .slice(0, n);
}

export function resumeErreurs(
  erreurs: readonly ErreurGardee[],
  maintenant = Date.now(),
): { nouvelles: number; jour: number; plantages: number; derniere: number } {
  const duJour = erreurs.filter((e) => maintenant - msDe(e.derniere) <= JOUR_MS);
  return {
    nouvelles: erreurs.filter((e) => statutDe(e) === 'nouvelle').length,
    jour: duJour.length,
    plantages: duJour.filter((e) => e.type === 'plantage').length,
    derniere: erreurs.reduce((max, e) => Math.max(max, msDe(e.derniere)), 0),
  };
}

export function ilYA(temps: number | null | undefined, maintenant = Date.now()): string {
  if (!temps) return '—';
  const s = Math.max(0, Math.round((maintenant - temps) / 1000));
  if (s < 60) return "à l'instant";
  if (s < 3_600) return `il y a ${Math.round(s / 60)} min`;
  return s < 86_400 ? `il y a ${Math.round(s / 3_600)} h` : `il y a ${Math.round(s / 86_400)} j`;
}

// --- Plantage et secours ---

function texteDuree(ms: number): string {
  const s = Math.max(0, Math.round(ms / 1000));
  return s < 120 ? `${s} s` : `${Math.round(s / 60)} min`;
}

/** Ce que dit de la page d'avant le signe de vie qu'elle a laissé. */
export function lirePlantage(
  signe: SigneDeVie | null | undefined,
  maintenant: number,
): { plantage: boolean; detail: string } {
  if (!signe) return { plantage: false, detail: '' };
  const { vu, debut, noeuds = 0 } = signe;
  if (!vu) return { plantage: true, detail: '' };
  const ecoule = maintenant - vu;
  if (ecoule > ARRET_EN_PAUSE_MS) return { plantage: false, detail: '' };
  const arret = texteDuree(Math.max(ecoule, SIGNE_DE_VIE_MS));
  const parties = [`Arrêt moins de ${arret} après le dernier signe de vie`];
  if (debut && vu >= debut) parties.push(`page ouverte depuis ${texteDuree(vu - debut)}`);
  if (noeuds > 0) parties.push(`${Math.round(noeuds)} éléments dans la page`);
  return { plantage: true, detail: parties.join(' · ') };
}

/** Le code d'un écran n'est pas venu. */
export function fichierEcranNonCharge(erreur: unknown): boolean {
  const message = (erreur as { message?: unknown } | null | undefined)?.message;
  return FICHIER_ECRAN_NON_CHARGE.test(String(message || erreur));
}

export function rechargeSecoursPermise(derniere: unknown, maintenant: number): boolean {
  return !(Number(derniere) > 0) || maintenant - Number(derniere) >= RECHARGE_SECOURS_MS;
}

export function estTypeErreur(valeur: unknown): valeur is TypeErreurApp {
  return typeof valeur === 'string' && Object.hasOwn(TYPES_ERREUR_APP, valeur);
}
