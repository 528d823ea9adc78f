import { GardesAppareil } from '@commun/donnees/gardes-appareil';
import { idAleatoire } from '@commun/regles/argent/ecritures';
import { cyrb53 } from '@commun/regles/hachage';

/** Les ids d'un envoi, tirés avant sa première écriture : le refaire ne dépose rien deux fois. */
export interface EnvoiTire {
  envoiId: string;
  /** L'id du message de chaque destinataire, dans leur ordre. */
  ids: string[];
}

export const tirerEnvoi = (nb: number): EnvoiTire => ({
  envoiId: idAleatoire(),
  ids: Array.from({ length: nb }, () => idAleatoire()),
});

const gardes = new GardesAppareil<EnvoiTire & { jusqua: number }>('wonsara_envois');

/** Les ids de cet envoi : ceux de l'essai d'avant (`reprise`) tant que tout n'est pas déposé. */
export function prendreEnvoi(
  contenu: string,
  nb: number,
  jusqua: number,
): EnvoiTire & { reprise: boolean } {
  const avant = gardes.lire(empreinte(contenu));
  if (avant?.ids.length === nb) return { ...avant, reprise: true };
  const envoi = tirerEnvoi(nb);
  gardes.garder(empreinte(contenu), { ...envoi, jusqua });
  return { ...envoi, reprise: false };
}

export const oublierEnvoi = (contenu: string): void => gardes.oublier(empreinte(contenu));

/** Les messages disent ce que chacun doit : l'appareil n'en garde que la marque. */
const empreinte = (contenu: string): string => `${cyrb53(contenu)}-${cyrb53(contenu, 1)}`;
