import { signal } from '@angular/core';
import type { DocumentBrut, SpecRequete } from '@commun/regles/documents';
import { DemandesGroupees } from './demandes-groupees';
import {
  CODES_SESSION_FINIE,
  ErreurApi,
  enErreurApi,
  erreurPassagere,
  sessionPerdue,
} from './erreur-api';
import { type CopieListe, ListeRecue, partArrivee } from './liste-recue';
import { delaiReprise, lireEvenement } from './protocole-flux';
import type { Evenement, Recu } from './protocole-flux';
import { SavoirsServeur } from './savoirs-serveur';
import { VeilleFlux } from './veille-flux';

const ATTENTE_REPONSE_MS = 6_000;
const ACTUALISER_MS = 8_000;

/** Ce que le flux demande à son propriétaire. */
export interface HoteFlux {
  /** Adresse du flux avec le jeton ; `null` sans session. */
  adresseFlux(): string | null;
  appel(chemin: string, corps: unknown): Promise<unknown>;
  /** Demande un jeton frais ; échoue quand la session n'est plus valable. */
  verifierSession(): Promise<void>;
  sessionFinie(erreur: ErreurApi): void;
  motifServeur(motif: string): void;
}

export interface OptionsFlux {
  source?: typeof EventSource;
  hasard?: () => number;
  /** Écouter le retour du réseau et de la page. */
  environnement?: boolean;
}

interface Abonne {
  spec: SpecRequete;
  sur: (recu: DocumentBrut | DocumentBrut[]) => void;
  err: (erreur: ErreurApi) => void;
  /** Seulement d'une écoute par changements. */
  liste: ListeRecue | null;
  /** La dernière liste entière que `sur` a reçue. */
  servie?: DocumentBrut[] | null | undefined;
  /** Présente tant que la réponse n'est pas venue. */
  attente?: Minuteur | undefined;
}

type Minuteur = ReturnType<typeof setTimeout>;

/** Toutes les écoutes de l'application sur un seul flux, qui se surveille et se rouvre de lui-même. */
export class FluxTempsReel {
  private readonly ecoutes = new Map<string, Abonne>();
  private numero = 0;
  private src: EventSource | null = null;
  private id: string | null = null;
  private essais = 0;
  private enVerification = false;
  private reprise: Minuteur | undefined;
  private readonly _arrivee = signal<number | null>(null);
  /** Ce qui est là des longues listes attendues, sur cent ; `null` quand aucune n'est en route. */
  readonly arrivee = this._arrivee.asReadonly();
  private rafraichi: { reste: Set<string>; finir: () => void } | null = null;

  private readonly veille = new VeilleFlux({
    demanderSigne: (flux) => this.hote.appel('/api/flux/signe', { flux }),
    couper: (aussitot) => this.coupure(aussitot),
    verifier: () => void this.verifier(),
  });
  readonly savoirs = new SavoirsServeur();
  private readonly demandes: DemandesGroupees;
  private readonly hote: HoteFlux;
  private readonly Source: typeof EventSource | undefined;
  private readonly hasard: () => number;
  private readonly environnement = new AbortController();

  constructor(hote: HoteFlux, options: OptionsFlux = {}) {
    this.hote = hote;
    this.demandes = new DemandesGroupees(
      (chemin, corps) => hote.appel(chemin, corps),
      () => this.savoirs.connus?.has('abonner-ensemble') === true,
    );
    this.Source = options.source ?? globalThis.EventSource;
    this.hasard = options.hasard ?? Math.random;
    if (options.environnement === false) return;
    const { signal } = this.environnement;
    window.addEventListener('online', () => this.reveiller(), { signal });
    document.addEventListener(
      'visibilitychange',
      () => {
        if (document.visibilityState === 'visible') this.reveiller();
      },
      { signal },
    );
  }

  get pret(): boolean {
    return !!this.src && !!this.id;
  }

  /** Écoute un document ou une liste, à partir de sa copie si elle est donnée ; rend de quoi arrêter. */
  abonner<S extends SpecRequete>(
    spec: S,
    sur: (recu: Recu<S>) => void,
    err: (erreur: ErreurApi) => void,
    copie?: CopieListe,
  ): () => void {
    const ab = `a${++this.numero}`;
    const abonne: Abonne = {
      spec,
      sur: sur as Abonne['sur'],
      err,
      liste: 'diff' in spec && spec.diff ? new ListeRecue(copie) : null,
    };
    this.ecoutes.set(ab, abonne);
    if (!this.hote.adresseFlux()) {
      queueMicrotask(() => {
        if (this.ecoutes.get(ab) === abonne)
          err(new ErreurApi('permission-denied', 'Session requise'));
      });
    } else if (this.src) void this.envoyer(ab);
    else if (!this.reprise && !this.enVerification) this.ouvrir();
    return () => {
      if (this.retirer(ab) && this.id) {
        this.hote.appel('/api/flux/desabonner', { flux: this.id, ab }).catch(() => undefined);
      }
      if (!this.ecoutes.size) this.fermer();
    };
  }

  /** Ferme le flux ; les écoutes restent inscrites pour le prochain. */
  fermer(): void {
    this.src?.close();
    this.src = null;
    this.id = null;
    clearTimeout(this.reprise);
    this.reprise = undefined;
    this.veille.arreter();
    for (const abonne of this.ecoutes.values()) cesserAttente(abonne);
  }

  /** Redemande tout en entier au prochain flux : un autre compte s'ouvre. */
  oublier(): void {
    for (const { liste } of this.ecoutes.values()) liste?.oublier();
    this.noterArrivee();
  }

  /** Ferme pour de bon, avec son propriétaire. */
  detruire(): void {
    this.environnement.abort();
    this.ecoutes.clear();
    this.rafraichi?.finir();
    this.fermer();
  }

  /** Vérifie un flux douteux, rouvre un flux fermé. */
  reveiller(): void {
    if (!this.utile()) return;
    if (this.src) this.veille.examiner(this.id);
    else if (!this.enVerification) {
      this.essais = 0;
      void this.verifier();
    }
  }

  /**
   * Redemande une réponse à toutes les écoutes ; se résout quand elles ont répondu (vrai),
   * ou après 8 s (faux).
   */
  actualiser(): Promise<boolean> {
    if (!this.utile()) return Promise.resolve(true);
    this.rafraichi?.finir();
    return new Promise((resoudre) => {
      const finir = () => {
        clearTimeout(limite);
        if (this.rafraichi === rafraichi) this.rafraichi = null;
        resoudre(!rafraichi.reste.size);
      };
      const limite = setTimeout(finir, ACTUALISER_MS);
      const rafraichi = { reste: new Set(this.ecoutes.keys()), finir };
      this.rafraichi = rafraichi;
      this.essais = 0;
      // Ce qui est connu reste : le serveur en donne la suite, avec de quoi vérifier que rien ne manque.
      void this.verifier();
    });
  }

  private utile(): boolean {
    return this.ecoutes.size > 0 && !!this.hote.adresseFlux();
  }

  private retirer(ab: string): boolean {
    cesserAttente(this.ecoutes.get(ab));
    const present = this.ecoutes.delete(ab);
    this.repondu(ab);
    return present;
  }

  private repondu(ab: string): void {
    if (this.rafraichi?.reste.delete(ab) && !this.rafraichi.reste.size) this.rafraichi.finir();
    this.noterArrivee();
    const attendue = [...this.ecoutes.values()].some((abonne) => abonne.attente);
    if (this.id && !attendue) this.veille.noterAvance();
  }

  private noterArrivee(): void {
    this._arrivee.set(partArrivee(this.ecoutes.values()));
  }

  // — Ouverture et événements —

  private ouvrir(): void {
    const adresse = this.hote.adresseFlux();
    if (this.src || !adresse || !this.Source) return;
    const src = new this.Source(adresse);
    this.src = src;
    this.veille.noterSigne(false);
    const sur = (type: string, agir: (e: Evenement) => void) =>
      src.addEventListener(type, (message: MessageEvent<string>) => {
        if (src !== this.src) return;
        this.veille.noterSigne(!!this.id);
        const evenement = lireEvenement(message.data);
        if (evenement) agir(evenement);
      });
    sur('vie', () => undefined);
    sur('pret', (e) => this.surPret(e));
    sur('snap', (e) => this.surReponse(e, e.docs ?? []));
    sur('doc', (e) => e.doc && this.surReponse(e, e.doc));
    sur('chg', (e) => this.surChangement(e));
    sur('part', (e) => this.surPart(e));
    sur('suite', (e) => this.surSuite(e));
    sur('erreur', (e) => this.surErreur(e));
    src.onerror = () => {
      if (src === this.src) this.coupure(false);
    };
  }

  private surPret(e: Evenement): void {
    this.id = typeof e.flux === 'string' || typeof e.flux === 'number' ? `${e.flux}` || null : null;
    this.essais = 0;
    this.veille.noterPeriode(e.vie);
    this.savoirs.noter(e.sait);
    for (const ab of this.ecoutes.keys()) void this.envoyer(ab);
  }

  private surReponse({ ab = '' }: Evenement, recu: DocumentBrut | DocumentBrut[]): void {
    const abonne = this.ecoutes.get(ab);
    if (!abonne) return;
    cesserAttente(abonne);
    if (Array.isArray(recu)) abonne.liste?.recevoirEntiere(recu);
    abonne.servie = abonne.liste?.entiere;
    abonne.sur(recu);
    this.repondu(ab);
  }

  /** Un morceau d'une longue liste : les écrans l'attendent entière. */
  private surPart(e: Evenement): void {
    const { ab = '' } = e;
    const abonne = this.ecoutes.get(ab);
    if (!abonne?.liste) return;
    abonne.liste.recevoirPart(e);
    if (abonne.liste.rattraper()) void this.envoyer(ab);
    else this.attendre(ab, abonne);
    this.veille.noterAvance();
    this.noterArrivee();
  }

  private surSuite(e: Evenement): void {
    const { ab = '' } = e;
    const abonne = this.ecoutes.get(ab);
    if (!abonne?.liste) return;
    if (!abonne.liste.recevoirSuite(e)) {
      void this.envoyer(ab);
      return;
    }
    cesserAttente(abonne);
    servirListe(abonne);
    this.repondu(ab);
  }

  private surChangement(e: Evenement): void {
    const { ab = '' } = e;
    const abonne = this.ecoutes.get(ab);
    if (!abonne) return;
    // Sans réponse, un changement ne se fusionne avec rien : la redemander.
    if (!abonne.liste?.commencee) {
      void this.envoyer(ab);
      return;
    }
    abonne.liste.changer(e);
    servirListe(abonne);
  }

  private surErreur({ ab = '', code = '', message = '', motif }: Evenement): void {
    if (CODES_SESSION_FINIE.includes(code)) {
      if (motif) this.hote.motifServeur(motif);
      void this.verifier();
      return;
    }
    const abonne = this.ecoutes.get(ab);
    if (!abonne) return;
    this.retirer(ab);
    abonne.err(new ErreurApi(code, message));
  }

  // — Appels —

  /** Abonne une écoute sur le flux ouvert. */
  private async envoyer(ab: string): Promise<void> {
    const abonne = this.ecoutes.get(ab);
    const flux = this.id;
    if (!abonne || !flux) return;
    const actuel = () => this.ecoutes.get(ab) === abonne;
    abonne.liste?.attendre();
    this.noterArrivee();
    this.attendre(ab, abonne);
    const copie = abonne.liste?.retrouver();
    if (copie) {
      await copie;
      if (!actuel() || this.id !== flux) return;
    }
    try {
      const demande = { ab, ...abonne.spec, ...abonne.liste?.reprise };
      await this.demandes.faire(flux, demande, () => actuel() && this.id === flux);
    } catch (cause) {
      const erreur = enErreurApi(cause);
      // Le refus d'un ancien flux, d'un autre compte peut-être, ne dit rien du nouveau.
      if (!actuel() || this.id !== flux) return;
      if (sessionPerdue(erreur)) void this.verifier();
      else if (erreurPassagere(erreur)) this.coupure(false);
      else {
        this.retirer(ab);
        abonne.err(erreur);
      }
    }
  }

  /** Sans rien pour cette écoute d'ici là, le flux est peut-être mort. */
  private attendre(ab: string, abonne: Abonne): void {
    const flux = this.id;
    clearTimeout(abonne.attente);
    abonne.attente = setTimeout(() => {
      if (this.ecoutes.get(ab) === abonne && this.id === flux) this.veille.sonder(flux);
    }, ATTENTE_REPONSE_MS);
  }

  // — Coupure et reprise —

  private coupure(aussitot: boolean): void {
    this.fermer();
    if (!this.utile()) return;
    if (aussitot) {
      this.essais = 0;
      void this.verifier();
    } else this.planifierReprise();
  }

  private planifierReprise(): void {
    this.reprise ??= setTimeout(
      () => {
        this.reprise = undefined;
        void this.verifier();
      },
      delaiReprise(this.essais++, this.hasard()),
    );
  }

  /** Un jeton frais d'abord, puis un nouveau flux. */
  private async verifier(): Promise<void> {
    this.fermer();
    const adresse = this.hote.adresseFlux();
    if (!adresse || !this.ecoutes.size || this.enVerification) return;
    this.enVerification = true;
    try {
      await this.hote.verifierSession();
      this.enVerification = false;
    } catch (cause) {
      this.enVerification = false;
      const erreur = enErreurApi(cause);
      const actuelle = this.hote.adresseFlux();
      if (!actuelle) return;
      // Le refus d'un ancien jeton ne dit rien de la session qui l'a remplacé.
      if (actuelle === adresse) {
        if (sessionPerdue(erreur)) this.hote.sessionFinie(erreur);
        else this.planifierReprise();
        return;
      }
    }
    if (this.ecoutes.size) this.ouvrir();
  }
}

function cesserAttente(abonne: Abonne | undefined): void {
  clearTimeout(abonne?.attente);
  if (abonne) abonne.attente = undefined;
}

/** La liste entière, si elle a changé depuis la dernière fois. */
function servirListe(abonne: Abonne): void {
  const entiere = abonne.liste?.entiere;
  if (!entiere || entiere === abonne.servie) return;
  abonne.servie = entiere;
  abonne.sur(entiere);
}
