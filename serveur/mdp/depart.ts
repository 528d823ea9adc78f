// Le mot de passe de départ d'un groupe : celui de tout membre créé, jusqu'à ce qu'il choisisse le sien.
import { randomInt } from 'node:crypto';
import { erreurMotDePasse } from '../../commun/regles/acces/mot-de-passe.ts';
import { HEURE_SERVEUR, type OperationEcriture } from '../../commun/regles/documents.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { hacherMdp, mdpCorrespond } from '../comptes.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { estSimpleMembre } from '../simple-membre.ts';

const COLLECTION = 'motsDePasse';
/** Celui de la mise en ligne, pour les groupes qui n'en ont pas ; les responsables le lisent. */
export const ID_DEFAUT = 'defaut';
/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const HACHES = 'departsHaches';

/** Sans signes qui se confondent : il se recopie souvent à la main. */
const SIGNES = 'abcdefghjkmnpqrstuvwxyz23456789';

function tirerMdp(): string {
  const bloc = () => Array.from({ length: 4 }, () => SIGNES[randomInt(SIGNES.length)]).join('');
  for (;;) {
    const mdp = `${bloc()}-${bloc()}`;
    if (!erreurMotDePasse(mdp)) return mdp;
  }
}

/** Donne au groupe un mot de passe de départ bien à lui. */
export const donnerMdpDepart = (groupeId: string, majPar: string): OperationEcriture => ({
  collection: COLLECTION,
  id: `groupe_${groupeId}`,
  type: 'set',
  data: { mdp: tirerMdp(), majLe: HEURE_SERVEUR, majPar },
});

/** Note celui de la mise en ligne ; sans réglage, il n'y en a plus. */
export function reglerMdpDefaut(magasin: Magasin, mdp: string | undefined): void {
  if (texte(magasin.champs(COLLECTION, ID_DEFAUT) ?? {}, 'mdp') === (mdp ?? '')) return;
  const op = { collection: COLLECTION, id: ID_DEFAUT };
  magasin.ecrire([mdp ? { ...op, type: 'set', data: { mdp } } : { ...op, type: 'delete' }]);
}

const mdpDepartDe = (magasin: Magasin, groupeId: string): string =>
  [`groupe_${groupeId}`, ID_DEFAUT]
    .map((id) => texte(magasin.champs(COLLECTION, id) ?? {}, 'mdp'))
    .find(Boolean) ?? '';

/**
 * Tout le groupe connaît ce mot de passe, et celui d'avant : il n'ouvre pas le compte d'un responsable,
 * même désactivé.
 */
export function refusDuDepart(magasin: Magasin, personne: Membre, mdp: string): Refus | null {
  const { id, groupeId, mdpProvisoire } = personne;
  const depart = mdpProvisoire === true || mdp === mdpDepartDe(magasin, groupeId ?? '');
  if (!mdp || !depart || estSimpleMembre(magasin, id)) return null;
  return new Refus(
    403,
    'mdp-depart',
    'Tout le groupe connaît ce mot de passe de départ : pour entrer comme responsable, touchez « Mot de passe oublié » et choisissez le vôtre.',
  );
}

function lireMdpDepart(magasin: Magasin, groupeId: string): string {
  const mdp = mdpDepartDe(magasin, groupeId);
  if (mdp) return mdp;
  throw new Refus(
    409,
    'mdp-absent',
    'Ce groupe n’a pas de mot de passe de départ : donnez-lui-en un dans Réglages › Infos du groupe',
  );
}

/**
 * Le mot de passe de départ, haché une fois pour tout le groupe : deux mille comptes le reçoivent sans
 * attendre, et se reconnaissent ensuite à lui.
 */
export async function hacheDepart(magasin: Magasin, groupeId: string): Promise<string> {
  const mdp = lireMdpDepart(magasin, groupeId);
  const garde = texte(magasin.champs(HACHES, groupeId) ?? {}, 'h');
  if (garde && (await mdpCorrespond(mdp, garde))) return garde;
  const h = await hacherMdp(mdp);
  magasin.ecrire([{ collection: HACHES, id: groupeId, type: 'set', data: { h } }]);
  return h;
}
