import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { idAleatoire } from '@commun/regles/argent/ecritures';
import { cyrb53 } from '@commun/regles/hachage';

/** Les ids d'un envoi, tirés avant sa première écriture : le refaire ne dépose rien deux fois. */
export interface EnvoiTire {
  envoiId: string;
  /** L'id du message de chaque destinataire, dans leur ordre. */
  ids: string[];
}

interface Inacheve extends EnvoiTire {
  expireMs: number;
}

const CLE = 'wonsara_envois';

export const tirerEnvoi = (nb: number): EnvoiTire => ({
  envoiId: idAleatoire(),
  ids: Array.from({ length: nb }, () => idAleatoire()),
});

/** Les envois dont tout n'est pas encore déposé, gardés sur l'appareil jusque-là ou jusqu'à leur fin. */
export class EnvoisInacheves {
  /** Ceux de cette page : sans stockage, on peut encore réessayer tout de suite. */
  private readonly dIci = new Map<string, Inacheve>();

  /** Les ids de cet envoi : les mêmes qu'à l'essai d'avant, s'il y en a eu un. */
  prendre(contenu: string, nb: number, expireMs: number): EnvoiTire & { reprise: boolean } {
    const cle = empreinte(contenu);
    const gardes = gardesIci();
    const avant = this.dIci.get(cle) ?? gardes[cle];
    const reprise = avant?.ids.length === nb && avant.expireMs > Date.now();
    const envoi = reprise ? avant : { ...tirerEnvoi(nb), expireMs };
    this.dIci.set(cle, envoi);
    garder({ ...gardes, [cle]: envoi });
    return { ...envoi, reprise };
  }

  oublier(contenu: string): void {
    const cle = empreinte(contenu);
    this.dIci.delete(cle);
    const { [cle]: _, ...autres } = gardesIci();
    garder(autres);
  }
}

function gardesIci(): Record<string, Inacheve> {
  const maintenant = Date.now();
  const encore = Object.entries(lireJson<Record<string, Inacheve>>(CLE) ?? {});
  return Object.fromEntries(encore.filter(([, { expireMs }]) => expireMs > maintenant));
}

const garder = (envois: Record<string, Inacheve>): void =>
  ecrireJson(CLE, Object.keys(envois).length ? envois : null);

/** Les messages disent ce que chacun doit : l'appareil n'en garde que la marque. */
const empreinte = (contenu: string): string => `${cyrb53(contenu)}-${cyrb53(contenu, 1)}`;
