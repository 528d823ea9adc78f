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

type EnvoiGarde = Omit<EnvoiTire, 'ids'> & {
  /** L'id de celui de chaque membre. */
  messages: Record<string, string>;
  jusqua: number;
  details?: string;
};

export const tirerEnvoi = (nb: number): EnvoiTire => ({
  envoiId: idAleatoire(),
  traceId: idAleatoire(),
  ids: Array.from({ length: nb }, () => idAleatoire()),
});

const gardes = new GardesAppareil<EnvoiGarde>('wonsara_envois');

/**
 * Les ids de cet envoi : ceux de l'essai d'avant (`reprise`) s'il n'a pas fini le même jour. Le montant dû
 * par un membre a pu changer depuis, et d'autres membres s'ajouter : c'est encore lui. Ce que disent ses
 * `details`, non : avec d'autres, c'en est un nouveau.
 */
export function prendreEnvoi(
  sujet: string,
  membres: readonly string[],
  details = '',
): EnvoiTire & { reprise: boolean } {
  const garde = gardes.lire(empreinte(sujet));
  const avant = (garde?.details ?? details) === details ? garde : undefined;
  const { envoiId, traceId, ids } = tirerEnvoi(membres.length);
  const messages = { ...avant?.messages };
  membres.forEach((membre, rang) => (messages[membre] ??= ids[rang]!));
  const jusqua = dateJuste().setHours(24, 0, 0, 0);
  const envoi = { envoiId, traceId, jusqua, ...avant, details, messages };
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
