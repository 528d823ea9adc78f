import { enErreurApi, sessionPerdue } from './erreur-api';
import { delaiVie } from './protocole-flux';

const ATTENTE_SONDE_MS = 4_000;
const VIE_AVANT_PRET_MS = 25_000;

type Minuteur = ReturnType<typeof setTimeout>;

export interface HoteVeille {
  /** Demande au serveur un événement sur ce flux. */
  demanderSigne(flux: string): Promise<unknown>;
  /** Le flux est mort ; `aussitot` : le rouvrir sans attendre. */
  couper(aussitot: boolean): void;
  verifier(): void;
}

/** Le flux est-il encore vivant ? Un réseau mobile le coupe souvent sans le dire. */
export class VeilleFlux {
  /** Période des signes de vie du serveur ; 0 quand il n'en annonce pas. */
  private vieMs = 0;
  private recus = 0;
  private dernierSigne = 0;
  private tour = 0;
  private garde: Minuteur | undefined;
  private sonde: Minuteur | undefined;
  private readonly hote: HoteVeille;

  constructor(hote: HoteVeille) {
    this.hote = hote;
  }

  /** Un événement est arrivé, ou le flux vient de s'ouvrir. */
  noterSigne(pret: boolean): void {
    this.recus++;
    this.dernierSigne = Date.now();
    clearTimeout(this.garde);
    const periode = this.vieMs || (pret ? 0 : VIE_AVANT_PRET_MS);
    if (periode) this.garde = setTimeout(() => this.hote.couper(false), delaiVie(periode));
  }

  noterPeriode(vie: unknown): void {
    this.vieMs = typeof vie === 'number' && vie > 0 ? vie : 0;
    this.noterSigne(true);
  }

  /** Trop longtemps muet : couper ; dans le doute, demander un signe. */
  examiner(flux: string | null): void {
    const muet = Date.now() - this.dernierSigne;
    if (this.vieMs && muet > delaiVie(this.vieMs)) this.hote.couper(true);
    else this.sonder(flux);
  }

  sonder(flux: string | null): void {
    if (!flux || this.sonde) return;
    const { recus, tour } = this;
    this.sonde = setTimeout(() => {
      this.sonde = undefined;
      if (recus === this.recus) this.hote.couper(true);
    }, ATTENTE_SONDE_MS);
    this.hote.demanderSigne(flux).catch((cause: unknown) => {
      if (tour !== this.tour) return;
      const erreur = enErreurApi(cause);
      const inconnu = erreur.code === 'not-found';
      // Tout autre échec laisse conclure l'attente du signe.
      if (!sessionPerdue(erreur) && !inconnu && erreur.statut !== 404) return;
      this.oublierSonde();
      if (inconnu) this.hote.couper(true);
      else if (sessionPerdue(erreur)) this.hote.verifier();
    });
  }

  arreter(): void {
    this.tour++;
    clearTimeout(this.garde);
    this.oublierSonde();
  }

  private oublierSonde(): void {
    clearTimeout(this.sonde);
    this.sonde = undefined;
  }
}
