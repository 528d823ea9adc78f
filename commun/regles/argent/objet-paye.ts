// Pour quoi un membre paie en ligne, quand ce ne sont pas des mois : un événement, ou une tontine.
import { msHorodatage } from '../documents.ts';
import type { Evenement, Paiement } from '../enregistrements.ts';
import type { Tontine } from '../tontine/enregistrements.ts';

interface Nomme {
  id: string;
  groupeId?: string;
  nom?: string;
}

/** Sans leur id, que tous les serveurs ne gardent pas : ceux du même groupe et du même nom. */
function designes<O extends Nomme>(
  { groupeId }: Paiement,
  id: string | undefined,
  nom: string | undefined,
  parmi: readonly O[],
): readonly O[] {
  return parmi.filter((o) =>
    id ? o.id === id : o.groupeId === groupeId && (o.nom ?? '').trim() === (nom ?? '').trim(),
  );
}

/** Entre deux du même nom, le dernier qui existait quand ce paiement s'est ouvert. */
export function evenementPaye(
  paiement: Paiement,
  evenements: readonly Evenement[] = [],
): Evenement | undefined {
  if (paiement.type !== 'evenement') return undefined;
  const { evenementId, evenementNom, creeLe } = paiement;
  const ouvertMs = msHorodatage(creeLe) || Infinity;
  return designes(paiement, evenementId, evenementNom, evenements)
    .filter(({ createdAt }) => evenementId || msHorodatage(createdAt) <= ouvertMs)
    .reduce<Evenement | undefined>(
      (dernier, e) => (msHorodatage(e.createdAt) >= msHorodatage(dernier?.createdAt) ? e : dernier),
      undefined,
    );
}

/** Entre deux du même nom, celle dont le cycle a ces mois. */
export function tontinePayee(
  paiement: Paiement,
  tontines: readonly Tontine[] = [],
): Tontine | undefined {
  if (paiement.type !== 'tontine') return undefined;
  const { tontineId, tontineNom, mois = [] } = paiement;
  const siennes = designes(paiement, tontineId, tontineNom, tontines);
  const aSesMois = ({ tours }: Tontine) => mois.every((m) => tours.some((t) => t.mois === m));
  return siennes.find(aSesMois) ?? siennes[0];
}
