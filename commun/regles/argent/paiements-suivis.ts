// Les paiements par lien, qu'un responsable compare à ses comptes : ce qui attend, ce qui est nouveau.
import { msHorodatage, type SpecListe } from '../documents.ts';
import type { Paiement, Role } from '../enregistrements.ts';
import { heureJuste } from '../mois/heure-juste.ts';
import { MODE_OM, MODE_WAVE, MOYEN_OM_LIEN, parLien } from './moyens-paiement.ts';

/** Un paiement décidé reste montré 72 heures. */
export const DUREE_SUIVI_PAIEMENT_MS = 72 * 3_600_000;

const enAttente = ({ statut }: Paiement) => statut === 'en_attente';
const creeMs = ({ creeLe }: Paiement) => msHorodatage(creeLe);

/** Les paiements de cette personne qui attendent, dans tous ses groupes. */
export const attendusDe = (uid?: string): SpecListe<'paiements', 'membreId' | 'statut'> | null =>
  uid
    ? {
        collection: 'paiements',
        filtres: [
          ['membreId', '==', uid],
          ['statut', '==', 'en_attente'],
        ],
      }
    : null;

/** Ce responsable compare ce paiement aux comptes du groupe. Un trésorier ne vérifie jamais le sien. */
export function aVerifierPar(
  paiement: Pick<Paiement, 'fournisseur' | 'membreId'>,
  { role, uid }: { role: Role; uid: string },
): boolean {
  return parLien(paiement) && !(role === 'tresorier' && String(paiement.membreId) === uid);
}

export function paiementDecide(paiement: Paiement): boolean {
  return !!paiement.verification?.leMs && !enAttente(paiement);
}

/** Nouveau pour ce responsable : jamais vu, ou décidé depuis par un autre. */
export function nonVuPar(paiement: Paiement, uid: string): boolean {
  const vu = Number(paiement.vuPar?.[uid]) || 0;
  if (enAttente(paiement)) return vu === 0;
  const { leMs = 0, par } = paiement.verification ?? {};
  return leMs > 0 && String(par) !== String(uid) && vu < leMs;
}

/** Ce qui attend et ce qui vient d'être décidé : le nouveau d'abord, puis le plus ancien. */
export function paiementsSuivis<P extends Paiement>(
  attente: readonly P[],
  decides: readonly P[],
  uid: string,
  maintenant = heureJuste(),
): P[] {
  const parId = new Map<string, P>();
  for (const p of [...attente, ...decides]) if (!parId.has(p.id)) parId.set(p.id, p);
  const recent = (p: P) =>
    paiementDecide(p) && maintenant - (p.verification?.leMs ?? 0) < DUREE_SUIVI_PAIEMENT_MS;
  const poids = (p: P) => (nonVuPar(p, uid) ? 0 : 2) + (paiementDecide(p) ? 1 : 0);
  return [...parId.values()]
    .filter((p) => enAttente(p) || recent(p))
    .sort((a, b) => poids(a) - poids(b) || creeMs(a) - creeMs(b));
}

/** Les `n` plus anciens qui attendent, et combien ils sont en tout. */
export function apercuPaiementsEnAttente<P extends Paiement>(
  paiements: readonly P[] | null | undefined,
  n = 5,
): { lignes: P[]; total: number } {
  const attente = (paiements ?? [])
    .filter(enAttente)
    .sort((a, b) => creeMs(a) - creeMs(b) || (a.id < b.id ? -1 : Number(a.id > b.id)));
  return { lignes: attente.slice(0, Math.max(0, n)), total: attente.length };
}

export function nomFournisseur({ fournisseur }: Pick<Paiement, 'fournisseur'>): string {
  return fournisseur === MOYEN_OM_LIEN ? MODE_OM : MODE_WAVE;
}
