// Les clés qui laissent choisir un mot de passe sans connaître l'ancien : liens envoyés, codes justes.
import { createHash, randomBytes, timingSafeEqual } from 'node:crypto';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { Comptes } from '../comptes.ts';
import type { Outils } from '../fonction.ts';
import { Refus } from '../refus.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'clesMdp';

/** Ce qu'une clé ouvre. */
export interface CleMdp {
  uid: string;
  groupeId: string;
  /** Le code qui a donné cette clé : il ne sert plus une fois le mot de passe choisi. */
  ref?: string;
  /** Le numéro ou l'adresse où ce code est arrivé. */
  contact?: string;
  /** Le responsable qui a donné ce lien, et le numéro où il l'envoie. */
  par?: string;
  vers?: string;
}

interface CleGardee extends CleMdp {
  /** Empreinte du secret : la base ne permet pas de refaire un lien. */
  h: string;
  /** Empreinte du mot de passe d'alors : la clé meurt dès qu'il change, par elle ou autrement. */
  mdp: string;
  expireMs: number;
}

/** Une clé périmée sert encore à dire à qui la tient par où entrer. */
const GARDE_MS = 90 * JOUR_MS;

type OutilsCles = Pick<Outils, 'magasin' | 'comptes' | 'horloge'>;

const empreinte = (texte: string): string => createHash('sha256').update(texte).digest('base64url');
const mdpActuel = (comptes: Comptes, uid: string): string =>
  empreinte(comptes.compte(uid)?.mdp ?? '');

export function creerCle({ magasin, comptes, horloge }: OutilsCles, pour: CleMdp, vieMs: number) {
  const [id, secret] = [idAleatoire(), randomBytes(32).toString('base64url')];
  const maintenant = horloge.maintenant();
  const data = {
    ...pour,
    h: empreinte(secret),
    mdp: mdpActuel(comptes, pour.uid),
    expireMs: maintenant + vieMs,
  };
  const oubliees = magasin
    .chercher({ collection: COLLECTION })
    .filter((cle) => Number(cle.data['expireMs']) + GARDE_MS <= maintenant);
  magasin.ecrire([
    ...oubliees.map((cle) => ({ collection: COLLECTION, id: cle.id, type: 'delete' as const })),
    { collection: COLLECTION, id, type: 'set', data },
  ]);
  return `${id}.${secret}`;
}

/** La clé gardée, si son secret est juste ; elle a pu expirer. */
function trouverCle({ magasin }: OutilsCles, cle: string): CleGardee | null {
  const [id = '', secret = ''] = cle.split('.');
  const garde = magasin.champs(COLLECTION, id) as unknown as CleGardee | null;
  const bonne = garde && timingSafeEqual(Buffer.from(garde.h), Buffer.from(empreinte(secret)));
  return bonne ? garde : null;
}

const enCours = ({ expireMs }: CleGardee, { horloge }: OutilsCles) =>
  expireMs > horloge.maintenant();

/** Ce que la clé ouvre ; la lire ne l'use pas. */
export function lireCle(outils: OutilsCles, cle: string): CleMdp {
  const garde = trouverCle(outils, cle);
  if (!garde || !enCours(garde, outils) || garde.mdp !== mdpActuel(outils.comptes, garde.uid)) {
    throw clePerimee();
  }
  return garde;
}

/** Ce qu'ouvrait une clé que le mot de passe choisi depuis a usée ; `null` pour toute autre. */
export function lireCleUsee(outils: OutilsCles, cle: string): CleMdp | null {
  const garde = trouverCle(outils, cle);
  const usee =
    garde && enCours(garde, outils) && garde.mdp !== mdpActuel(outils.comptes, garde.uid);
  return usee ? garde : null;
}

/** À qui un lien avait été donné, même trop tard pour l'ouvrir. */
export function lireCleAncienne(outils: OutilsCles, cle: string): CleMdp {
  const garde = trouverCle(outils, cle);
  if (!garde) throw clePerimee();
  return garde;
}

/** Celles d'un compte qui n'a jamais eu de mot de passe lui survivraient. Gardées, elles disent encore par où entrer. */
export function perimerCles({ magasin, horloge }: OutilsCles, uid: string): void {
  const expireMs = horloge.maintenant();
  const siennes = magasin
    .chercher({ collection: COLLECTION, filtres: [['uid', '==', uid]] })
    .filter((cle) => Number(cle.data['expireMs']) > expireMs);
  magasin.ecrire(
    siennes.map(({ id }) => ({ collection: COLLECTION, id, type: 'update', data: { expireMs } })),
  );
}

export const clePerimee = () =>
  new Refus(410, 'cle-perimee', 'Ce lien a expiré ou a déjà servi : demandez-en un nouveau.');
