import type { Champs } from '@commun/regles/documents';
import { ErreurApi, enErreurApi } from './erreur-api';

const CHEMIN = '/api/flux/abonner';

interface Demande {
  corps: Champs & { ab: string };
  /** Faux quand plus personne n'en attend la réponse. */
  utile: () => boolean;
  finir: () => void;
  refuser: (erreur: ErreurApi) => void;
}

/** Ce que le serveur dit de celles qu'il n'a pas prises. */
interface Refus {
  ab: string;
  code: string;
  erreur: string;
  statut: number;
}

/**
 * Un écran suit vingt listes d'un coup, et le navigateur ne fait que six demandes à la fois : celles qui
 * sont prêtes ensemble partent en une seule, pour un seul aller-retour, quand le serveur le comprend.
 */
export class DemandesGroupees {
  private readonly parFlux = new Map<string, Demande[]>();
  private readonly appel: (chemin: string, corps: unknown) => Promise<unknown>;

  private readonly ensemble: () => boolean;

  constructor(
    appel: (chemin: string, corps: unknown) => Promise<unknown>,
    ensemble: () => boolean,
  ) {
    this.appel = appel;
    this.ensemble = ensemble;
  }

  /** Abonne sur ce flux ; échoue comme l'aurait fait cette demande seule. */
  faire(flux: string, corps: Demande['corps'], utile: () => boolean): Promise<void> {
    return new Promise((finir, refuser) => {
      const demande = { corps, utile, finir, refuser };
      const groupe = this.parFlux.get(flux);
      if (groupe) groupe.push(demande);
      else {
        this.parFlux.set(flux, [demande]);
        setTimeout(() => void this.envoyer(flux));
      }
    });
  }

  private async envoyer(flux: string): Promise<void> {
    const groupe = (this.parFlux.get(flux) ?? []).filter(({ utile }) => utile());
    this.parFlux.delete(flux);
    const lots = this.ensemble() ? [groupe] : groupe.map((seule) => [seule]);
    await Promise.all(lots.map((lot) => this.envoyerLot(flux, lot)));
  }

  private async envoyerLot(flux: string, lot: Demande[]): Promise<void> {
    const [premiere, ...autres] = lot;
    if (!premiere) return;
    const demandes = lot.map(({ corps }) => corps);
    try {
      const recu = await this.appel(
        CHEMIN,
        autres.length ? { flux, demandes } : { flux, ...premiere.corps },
      );
      const { refus = [] } = recu as { refus?: Refus[] };
      for (const { corps, finir, refuser } of lot) {
        const sien = refus.find(({ ab }) => ab === corps.ab);
        if (sien) refuser(new ErreurApi(sien.code, sien.erreur, sien.statut));
        else finir();
      }
    } catch (cause) {
      for (const { refuser } of lot) refuser(enErreurApi(cause));
    }
  }
}
