import { GardesAppareil } from '@commun/donnees/gardes-appareil';
import { cyrb53 } from '@commun/regles/hachage';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';

/** Les ids d'un envoi, tirés avant sa première écriture : le refaire ne dépose rien deux fois. */
export interface EnvoiTire {
  envoiId: string;
  /** Sa ligne dans les messages envoyés. */
  traceId: string;
  /** L'id du message de chaque destinataire, dans leur ordre. */
  ids: string[];
}

/** `messages` : l'id de celui de chaque membre. */
type EnvoiGarde = Omit<EnvoiTire, 'ids'> & { messages: Record<string, string>; jusqua: number };

export const tirerEnvoi = (nb: number): EnvoiTire => ({
  envoiId: idAleatoire(),
  traceId: idAleatoire(),
  ids: Array.from({ length: nb }, () => idAleatoire()),
});

const gardes = new GardesAppareil<EnvoiGarde>('wonsara_envois');

/**
 * Les ids de cet envoi : ceux de l'essai d'avant (`reprise`) s'il n'a pas fini le même jour. Le montant dû
 * par un membre a pu changer depuis, et d'autres membres s'ajouter : c'est encore lui.
 */
export function prendreEnvoi(
  sujet: string,
  membres: readonly string[],
): EnvoiTire & { reprise: boolean } {
  const avant = gardes.lire(empreinte(sujet));
  const { envoiId, traceId, ids } = tirerEnvoi(membres.length);
  const messages = { ...avant?.messages };
  membres.forEach((membre, rang) => (messages[membre] ??= ids[rang]!));
  const envoi = { envoiId, traceId, jusqua: dateJuste().setHours(24, 0, 0, 0), ...avant, messages };
  gardes.garder(empreinte(sujet), envoi);
  return {
    envoiId: envoi.envoiId,
    traceId: envoi.traceId,
    ids: membres.map((membre) => messages[membre]!),
    reprise: !!avant,
  };
}

export const oublierEnvoi = (sujet: string): void => gardes.oublier(empreinte(sujet));

/** L'appareil ne garde pas les messages, seulement leur marque. */
const empreinte = (sujet: string): string => `${cyrb53(sujet)}-${cyrb53(sujet, 1)}`;
