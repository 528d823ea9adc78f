import { enErreurApi, sessionPerdue } from './erreur-api';
import { delaiVie } from './protocole-flux';

const ATTENTE_SONDE_MS = 4_000;
const VIE_AVANT_PRET_MS = 25_000;
/** De combien l'attente s'allonge après une coupure pour silence, et combien de fois. */
const PATIENCE = { fois: 4, max: 2 };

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
  /** Coupures pour silence depuis que le flux a avancé. */
  private silences = 0;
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
    if (!periode) return;
    this.garde = setTimeout(() => this.couperMuet(false), delaiVie(periode) * this.patience());
  }

  /** Chaque écoute a sa réponse entière, ou l'une en a reçu une part : le flux avance, même lent. */
  noterAvance(): void {
    if (!this.silences) return;
    this.silences = 0;
    this.noterSigne(true);
  }

  noterPeriode(vie: unknown): void {
    this.vieMs = typeof vie === 'number' && vie > 0 ? vie : 0;
    this.noterSigne(true);
  }

  /** Trop longtemps muet : couper ; dans le doute, demander un signe. */
  examiner(flux: string | null): void {
    const muet = Date.now() - this.dernierSigne;
    if (this.vieMs && muet > delaiVie(this.vieMs) * this.patience()) this.couperMuet(true);
    else this.sonder(flux);
  }

  sonder(flux: string | null): void {
    if (!flux || this.sonde) return;
    const { recus, tour } = this;
    this.sonde = setTimeout(() => {
      this.sonde = undefined;
      if (recus === this.recus) this.couperMuet(true);
    }, ATTENTE_SONDE_MS * this.patience());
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

  private couperMuet(aussitot: boolean): void {
    this.silences++;
    this.hote.couper(aussitot);
  }

  /**
   * Rien ne se voit d'une grande liste tant qu'elle n'est pas arrivée entière. Sur un réseau lent,
   * la couper aussi tôt à chaque fois la reprendrait de zéro, sans fin.
   */
  private patience(): number {
    return PATIENCE.fois ** Math.min(this.silences, PATIENCE.max);
  }

  private oublierSonde(): void {
    clearTimeout(this.sonde);
    this.sonde = undefined;
  }
}
