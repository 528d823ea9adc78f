// Le stockage de l'appareil, sans jamais lever : un magasin absent, plein ou refusé se lit vide,
// et ce qu'on y écrit est perdu sans bruit.
import type { AccesRapide } from '@commun/regles/acces/acces';
import { HEURE_SERVEUR, type ValeurChamp } from '@commun/regles/documents';

export type { AccesRapide };

export type ZoneStockage = 'local' | 'session';

export const CLES_STOCKAGE = {
  /** Dernier code de groupe employé. */
  code: 'dunevarosi_code',
  /** Id du groupe que l'espace de gestion ouvre d'abord. */
  groupe: 'wonsara_groupe',
  /** Accès rapide : `AccesRapide`. */
  acces: 'dunevarosi_acces',
  /** Essais manqués de la page de connexion. */
  essais: 'dunevarosi_essais',
  /** « 1 » une fois le guide d'installation vu, ou l'application installée. */
  guide: 'dunevarosi_guide_vu',
} as const;

const magasin = (zone: ZoneStockage): Storage =>
  zone === 'session' ? sessionStorage : localStorage;

function lire(cle: string, zone: ZoneStockage): string {
  try {
    return magasin(zone).getItem(cle) ?? '';
  } catch {
    return '';
  }
}

function ecrire(cle: string, texte: string | null, zone: ZoneStockage): void {
  try {
    if (texte === null) magasin(zone).removeItem(cle);
    else magasin(zone).setItem(cle, texte);
  } catch {
    // Stockage refusé ou plein : l'application continue sans cette mémoire.
  }
}

export const lireCle = (cle: string): string => lire(cle, 'local');

export const ecrireCle = (cle: string, texte: string | null): void => ecrire(cle, texte, 'local');

export function lireJson<T = unknown>(cle: string, zone: ZoneStockage = 'local'): T | null {
  try {
    return JSON.parse(lire(cle, zone)) as T | null;
  } catch {
    return null;
  }
}

export function ecrireJson(cle: string, valeur: unknown, zone: ZoneStockage = 'local'): void {
  ecrire(cle, valeur === null || valeur === undefined ? null : JSON.stringify(valeur), zone);
}

export function lireNombre(cle: string): number {
  const nombre = Number(lireCle(cle));
  return Number.isNaN(nombre) ? 0 : nombre;
}

export const ecrireNombre = (cle: string, nombre: number): void => ecrireCle(cle, String(nombre));

/** Ce que la page de connexion proposerait. */
export function oublierDernierAcces(): void {
  ecrireCle(CLES_STOCKAGE.code, null);
  ecrireCle(CLES_STOCKAGE.acces, null);
}

/** La session reste-t-elle sur l'appareil sans poser la question ? */
export function garderSessionParDefaut(
  acces: AccesRapide | null | undefined,
  uid: string,
  installee: boolean,
): boolean {
  return installee || (acces?.rapide === true && String(acces.uid) === String(uid));
}

let rechargement = false;

/** À appeler avant tout rechargement voulu : il ne doit pas passer pour un plantage. */
export function rechargementVoulu(): void {
  rechargement = true;
  ecrire('wonsara_vivant', null, 'session');
}

export const estRechargementVoulu = (): boolean => rechargement;

/** Un champ que le serveur remplira de son heure. */
export const heureServeur = (): ValeurChamp => ({ ...HEURE_SERVEUR });
