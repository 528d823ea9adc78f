// Les appareils connectés à un compte, lus dans les fiches de la collection `sessions`.
import type { NomIcone } from '../application/noms-icones.ts';
import { msHorodatage, type Horodatage } from '../documents.ts';
import { JOUR_MS } from '../mois/durees.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export type TypeAppareil = 'telephone' | 'tablette' | 'ordinateur';

/** Ce qui distingue un navigateur d'un autre, faute d'identifiant. */
export interface SignatureAppareil {
  appareil: string;
  navigateur: string;
  type: TypeAppareil;
}

export interface LieuConnexion {
  ville?: string;
  region?: string;
  /** Code du pays, deux lettres. */
  pays?: string;
  paysNom?: string;
}

/** Fiche d'un appareil connecté. */
export interface FicheAppareil extends Partial<SignatureAppareil> {
  id: string;
  uid?: string;
  appareilId?: string;
  installee?: boolean;
  /** La session survit à la fermeture de l'onglet. */
  garde?: boolean;
  creeLe?: Horodatage | null;
  vuLe?: Horodatage | null;
  fermeLe?: Horodatage | null;
  lieu?: LieuConnexion | null;
  revoquee?: boolean;
  revoqueeLe?: Horodatage | null;
  /** « appareil » (déconnecté à la main), « mdp » (mot de passe changé), ou un autre. */
  motif?: string;
  revoqueePar?: string | null;
}

/** Cet appareil-ci, pour se reconnaître parmi les fiches. */
export interface IdentiteAppareil {
  sid: string | null;
  appareilId: string | null;
  signature: SignatureAppareil | null;
}

/** Les fiches d'un même appareil, et celle qui le montre. */
export interface GroupeAppareil {
  cle: string;
  ids: string[];
  x: FicheAppareil;
  ici: boolean;
}

const MINUTE = 60_000;

/** Un jeton refusé parce qu'un autre appareil du compte a déconnecté celui-ci. */
export const CODE_APPAREIL_DECONNECTE = 'appareil-deconnecte';
export const APPAREIL_DECONNECTE = 'Cet appareil a été déconnecté de votre compte';

export const MAX_APPAREILS = 2;
export const SESSION_ACTIVE_MS = 30 * MINUTE;
export const SESSION_GARDEE_MS = 30 * JOUR_MS;
export const ACTIVITE_MS = 10 * MINUTE;
export const OUVERTE_MS = 20 * MINUTE;

export const ICONE_APPAREIL: Record<TypeAppareil, NomIcone> = {
  telephone: 'telephone',
  tablette: 'tablette',
  ordinateur: 'ecran',
};

// Une fiche à peine créée n'a pas encore l'heure du serveur : elle vit.
const derniereActivite = (x: FicheAppareil, maintenant: number) =>
  msHorodatage(x.vuLe) || maintenant;

export function fermee(x: FicheAppareil): boolean {
  return msHorodatage(x.fermeLe) > msHorodatage(x.vuLe);
}

export function sessionActive(
  x: FicheAppareil | null | undefined,
  maintenant = heureJuste(),
): boolean {
  if (!x || x.revoquee) return false;
  const silence = maintenant - derniereActivite(x, maintenant);
  return x.garde ? silence < SESSION_GARDEE_MS : !fermee(x) && silence < SESSION_ACTIVE_MS;
}

export function sessionOuverte(x: FicheAppareil, maintenant = heureJuste()): boolean {
  return !x.revoquee && !fermee(x) && maintenant - derniereActivite(x, maintenant) < OUVERTE_MS;
}

export function memeSignature(
  a: Partial<SignatureAppareil> | null | undefined,
  b: Partial<SignatureAppareil> | null | undefined,
): boolean {
  const net = (texte: string | undefined) => (texte ?? '').trim().toLowerCase();
  if (!a || !b || !net(a.appareil) || !net(a.navigateur)) return false;
  return (['appareil', 'navigateur', 'type'] as const).every((c) => net(a[c]) === net(b[c]));
}

/** La fiche vient de ce navigateur : la sienne, ou une ancienne, fermée, qui lui ressemble. */
export function deCeNavigateur(
  x: FicheAppareil,
  moi: IdentiteAppareil,
  maintenant = heureJuste(),
): boolean {
  if (x.id === moi.sid || (!!moi.appareilId && x.appareilId === moi.appareilId)) return true;
  return memeSignature(moi.signature, x) && !sessionOuverte(x, maintenant);
}

/** Les appareils connectés : celui-ci d'abord, puis du plus au moins récemment actif. */
export function appareilsActifs(
  fiches: readonly FicheAppareil[],
  moi: IdentiteAppareil,
  maintenant = heureJuste(),
): GroupeAppareil[] {
  const groupes = new Map<string, GroupeAppareil>();
  let cleIci: string | null = null;
  for (const x of fiches.filter((f) => sessionActive(f, maintenant))) {
    const ici = deCeNavigateur(x, moi, maintenant);
    const sienne = x.appareilId || x.id;
    const cle = ici ? (cleIci ??= sienne) : sienne;
    const groupe = groupes.get(cle);
    if (!groupe) {
      groupes.set(cle, { cle, ids: [x.id], x, ici });
      continue;
    }
    groupe.ids.push(x.id);
    groupe.ici ||= ici;
    if (represente(x, groupe.x, moi, maintenant)) groupe.x = x;
  }
  return [...groupes.values()].sort(
    (a, b) =>
      Number(b.ici) - Number(a.ici) ||
      derniereActivite(b.x, maintenant) - derniereActivite(a.x, maintenant),
  );
}

function represente(
  x: FicheAppareil,
  actuelle: FicheAppareil,
  moi: IdentiteAppareil,
  maintenant: number,
): boolean {
  if ((x.id === moi.sid) !== (actuelle.id === moi.sid)) return x.id === moi.sid;
  return derniereActivite(x, maintenant) > derniereActivite(actuelle, maintenant);
}

export function autresAppareils(
  fiches: FicheAppareil[],
  moi: IdentiteAppareil,
  maintenant = heureJuste(),
): GroupeAppareil[] {
  return appareilsActifs(fiches, moi, maintenant).filter((g) => !g.ici);
}

/** Parmi des appareils, celui qui est sans doute ce navigateur sous une ancienne identité. */
export function doubleARemplacer(
  groupes: GroupeAppareil[],
  moi: IdentiteAppareil,
  maintenant = heureJuste(),
): GroupeAppareil | null {
  const semblables = groupes.filter((g) => memeSignature(moi.signature, g.x));
  const age = (g: GroupeAppareil) => derniereActivite(g.x, maintenant);
  return semblables.sort((a, b) => age(a) - age(b))[0] ?? null;
}

/** Fiches trop vieilles pour servir encore. */
export function sessionsPerimees(fiches: FicheAppareil[], maintenant = heureJuste()): string[] {
  const vieille = (heure: unknown, jours: number) => {
    const ms = msHorodatage(heure);
    return ms > 0 && maintenant - ms > jours * JOUR_MS;
  };
  return fiches
    .filter((x) => (x.revoquee ? vieille(x.revoqueeLe, 30) : vieille(x.vuLe, x.garde ? 31 : 7)))
    .map((x) => x.id);
}

/** Fiches à supprimer à une nouvelle connexion : les périmées, et les anciennes de ce navigateur. */
export function fichesARanger(
  fiches: FicheAppareil[],
  moi: IdentiteAppareil,
  maintenant = heureJuste(),
): string[] {
  const anciennes = fiches.filter(
    (x) =>
      !x.revoquee &&
      x.id !== moi.sid &&
      !sessionOuverte(x, maintenant) &&
      deCeNavigateur(x, moi, maintenant),
  );
  return [...new Set([...sessionsPerimees(fiches, maintenant), ...anciennes.map((x) => x.id)])];
}
