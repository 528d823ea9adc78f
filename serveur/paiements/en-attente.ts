// Plusieurs paiements d'un même membre peuvent attendre pour les mêmes mois : un seul les règle.
import { avecId, EFFACER_CHAMP } from '../../commun/regles/documents.ts';
import type { Magasin } from '../magasin.ts';
import type { PaiementGarde } from './livres.ts';

/** Ce qu'un paiement règle. */
export type ObjetPaye = Pick<PaiementGarde, 'type' | 'groupeId' | 'tontineId' | 'annee' | 'mois'>;

const paiementsDe = (magasin: Magasin, membreId: string, statut: string): PaiementGarde[] =>
  magasin
    .chercher({
      collection: 'paiements',
      filtres: [
        ['membreId', '==', membreId],
        ['statut', '==', statut],
      ],
    })
    .map((d) => avecId<PaiementGarde>(d));
export const enAttenteDe = (magasin: Magasin, membreId: string): PaiementGarde[] =>
  paiementsDe(magasin, membreId, 'en_attente');
export const payesDe = (magasin: Magasin, membreId: string): PaiementGarde[] =>
  paiementsDe(magasin, membreId, 'paye');

/** Prouvé, ou accepté chez PayPal : son argent est en route, et retient ses mois. */
export const retient = ({ preuve, accepteLe }: PaiementGarde): boolean => !!preuve || !!accepteLe;

/** Les mois que les deux paient. Deux versements pour un événement ne sont jamais le même. */
export function moisCommuns(un: ObjetPaye, autre: ObjetPaye): string[] {
  const memeCaisse =
    un.type === autre.type &&
    un.type !== 'evenement' &&
    un.groupeId === autre.groupeId &&
    un.tontineId === autre.tontineId &&
    un.annee === autre.annee;
  return memeCaisse ? (un.mois ?? []).filter((m) => autre.mois?.includes(m)) : [];
}

/** Ce qui les avait réglés s'est annulé : un responsable les vérifie de nouveau. */
export function attendreDeNouveau(magasin: Magasin, paiements: readonly PaiementGarde[]): void {
  const efface = { verification: EFFACER_CHAMP, ecart: EFFACER_CHAMP, don: EFFACER_CHAMP };
  const data = { statut: 'en_attente', ...efface };
  if (!paiements.length) return;
  magasin.ecrire(
    paiements.map(({ id }) => ({ collection: 'paiements', id, type: 'update', data })),
  );
}

/** Ceux que ce mois, noté à la main, avait réglés. */
export const reglesParCeMois = (
  magasin: Magasin,
  mois: ObjetPaye & Pick<PaiementGarde, 'membreId'>,
): PaiementGarde[] =>
  payesDe(magasin, mois.membreId).filter(
    (p) => p.verification?.auto && moisCommuns(mois, p).length,
  );

/** Ce paiement prend ses mois : ceux qui les demandaient aussi, sans les retenir, lui laissent la place. */
export function remplacerLesAutres(magasin: Magasin, paiement: PaiementGarde): void {
  const autres = enAttenteDe(magasin, paiement.membreId).filter(
    (autre) => autre.id !== paiement.id && !retient(autre) && moisCommuns(autre, paiement).length,
  );
  const { moyen, creeLe = null } = paiement;
  const [collection, data] = ['paiements', { statut: 'remplace', remplacePar: { moyen, creeLe } }];
  magasin.ecrire(autres.map(({ id }) => ({ collection, id, type: 'update', data })));
}
