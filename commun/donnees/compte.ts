import { computed, signal, untracked } from '@angular/core';
import { CODE_APPAREIL_DECONNECTE } from '@commun/regles/acces/appareils';
import { CODE_NOMME, MOTIF_SUPPRIME } from '@commun/regles/acces/motifs-session';
import type { Ecriture } from '@commun/regles/collections';
import type { Champs } from '@commun/regles/documents';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';
import { CODES_SESSION_FINIE, ErreurApi, SESSION_FERMEE, enErreurApi } from './erreur-api';
import {
  actualiserSessionRangee,
  lireParOuEntrer,
  lireSession,
  oublierSession,
  oublierToutesSessions,
  rangerParOuEntrer,
  rangerSession,
  sessionGardee,
} from './session';
import type { Session } from './session';
import { oublierDernierAcces } from './stockage';
import { transmettre } from './transport';
import type { Methode } from './transport';

export interface OptionsAppel {
  /** Millisecondes laissées à toute la réponse, voir `transmettre`. */
  delai?: number;
  /** Un 401 ne ferme pas la session : il parle d'autre chose que du jeton. */
  garderSession?: boolean;
}

/** Ce qu'une réponse du serveur donne d'une session. */
export type SessionDonnee = Pick<Session, 'jeton' | 'uid' | 'role' | 'groupeId'>;

/** Un ménage à faire en quittant un compte ; `ecrire` porte encore ses droits. */
export type Menage = (session: Session, ecrire: (ops: Ecriture[]) => Promise<void>) => unknown;

/** Ce que le compte demande au reste du client. */
export interface EntourageCompte {
  adresse(chemin: string): string;
  noterReseau(joint: boolean): void;
  idAppareil(): string;
  /** Le serveur refuse cette session parce que son appareil a été déconnecté. */
  appareilDeconnecte(session: Session): void;
  /** Ne plus suivre la fiche de cet appareil. */
  lacherAppareil(): void;
  oublierCopie(uid: string): void;
  fermerFlux(): void;
  rouvrirFlux(): void;
}

const DEPART_MS = 8_000;

/** Le compte ouvert : ses appels, son entrée, son départ. */
export class Compte {
  private readonly _session = signal<Session | null>(lireSession());
  readonly session = this._session.asReadonly();
  readonly connecte = computed(() => this._session() !== null);
  private readonly _finDeSession = signal(lireParOuEntrer()?.phrase ?? null);
  readonly finDeSession = this._finDeSession.asReadonly();
  readonly menages = new Set<Menage>();

  /** Motif donné par le serveur juste avant de refuser le jeton. */
  private motifServeur: string | null = null;
  private finRetenue = false;
  private finEnAttente: { raison: string | null } | null = null;
  private readonly autour: EntourageCompte;

  constructor(autour: EntourageCompte) {
    this.autour = autour;
  }

  /** La session à cet instant, sans la suivre. */
  get actuelle(): Session | null {
    return untracked(this._session);
  }

  async appel<T = Champs>(
    methode: Methode,
    chemin: string,
    corps?: unknown,
    { delai, garderSession }: OptionsAppel = {},
  ): Promise<T> {
    const session = this.actuelle;
    try {
      return await this.demander<T>(methode, chemin, corps, delai);
    } catch (cause) {
      const { code, statut, message, matricule } = enErreurApi(cause);
      const refuse = CODES_SESSION_FINIE.includes(code) || (statut === 401 && !garderSession);
      // Le refus d'un ancien jeton ne ferme pas la session qui l'a remplacé.
      if (refuse && session && this.actuelle?.jeton === session.jeton) {
        if (code === CODE_APPAREIL_DECONNECTE) this.autour.appareilDeconnecte(session);
        else if (code === CODE_NOMME) {
          this.terminer(message);
          // Déjà entrée par un autre onglet, elle n'a plus à le lire.
          if (!lireSession()) rangerParOuEntrer({ phrase: message, matricule });
        } else this.terminer(SESSION_FERMEE);
      }
      throw cause;
    }
  }

  /** Ouvre une session. Un échec laisse intacte celle qui serait déjà ouverte. */
  async connexion(code: string, id: string, mdp: string, garder: boolean): Promise<Session> {
    const recue = await this.demander<SessionDonnee>('POST', '/api/v2/connexion', {
      code,
      id: id.trim(),
      mdp,
      appareilId: this.autour.idAppareil(),
    });
    exigerSession(recue);
    void this.quitterAppareil();
    return this.prendre(recue, garder);
  }

  async basculer(uid: string): Promise<Session> {
    const corps = { action: 'basculer', uid };
    return this.adopter(await this.appel('POST', '/.netlify/functions/espace', corps));
  }

  async adopter(recue: SessionDonnee): Promise<Session> {
    exigerSession(recue);
    // Le serveur peut fermer l'ancienne session pendant l'échange : ce n'est pas un départ.
    this.finRetenue = true;
    try {
      const gardee = sessionGardee();
      // Avant d'effacer la fiche de l'appareil : un autre onglet la refait aussitôt, et remettrait
      // son compte à la place de celui-ci.
      rangerSession(sansFiche(recue), gardee);
      await this.quitterAppareil();
      const session = this.prendre(recue, gardee);
      this.finEnAttente = null;
      return session;
    } finally {
      this.retenirFin(false);
    }
  }

  async renouveler(): Promise<void> {
    const avant = this.actuelle;
    if (!avant) return;
    const recue = await this.appel<Partial<SessionDonnee>>('GET', '/api/auth/moi', undefined, {
      delai: 15_000,
    });
    // Son rôle a pu lui être donné ou retiré depuis qu'elle est connectée.
    const { jeton, role = avant.role, groupeId = avant.groupeId } = recue;
    if (!jeton || this.actuelle?.jeton !== avant.jeton) return;
    this.completer({ jeton, role, groupeId });
    this.motifServeur = null;
  }

  /** La même session, avec un jeton neuf, un autre rôle ou la fiche de cet appareil. */
  completer(champs: Partial<Omit<Session, 'uid'>>): void {
    const avant = this.actuelle;
    if (!avant) return;
    const session = { ...avant, ...champs };
    actualiserSessionRangee(session);
    this._session.set(session);
  }

  /** Retient la fin de la session, le temps que le serveur en donne une autre ; relâcher l'applique. */
  retenirFin(retenir: boolean): void {
    this.finRetenue = retenir;
    const fin = this.finEnAttente;
    if (retenir || !fin) return;
    this.finEnAttente = null;
    this.terminer(fin.raison);
  }

  noterMotif(motif: string | null): void {
    if (motif) this.motifServeur = motif;
  }

  terminer(raison: string | null): void {
    const session = this.actuelle;
    if (!session) return;
    if (this.finRetenue) {
      this.finEnAttente = { raison };
      return;
    }
    const motif = this.motifServeur;
    this.motifServeur = null;
    this.autour.oublierCopie(session.uid);
    this.autour.lacherAppareil();
    this.autour.fermerFlux();
    oublierSession(session);
    const fin = motif && raison === SESSION_FERMEE ? motif : raison;
    // La page de connexion ne propose plus le numéro ni le groupe d'un compte qui n'est plus.
    if (fin === MOTIF_SUPPRIME) oublierDernierAcces();
    this._finDeSession.set(fin);
    this._session.set(null);
  }

  /** Quitte le compte : ici d'abord, puis auprès du serveur, qui peut ne pas répondre. */
  async deconnexion(raison: string | null): Promise<void> {
    const session = this.actuelle;
    if (!session) return;
    this.terminer(raison);
    // Sur un appareil partagé, partir, c'est partir de tout.
    if (!this.actuelle) oublierToutesSessions();
    const ecrire = (ops: Ecriture[]) => this.enPartant(session, '/api/bd/ecrire', { ops });
    await Promise.all([
      this.supprimerFiche(session),
      ...[...this.menages].map((menage) => auPlus(DEPART_MS, () => menage(session, ecrire))),
    ]);
    await this.enPartant(session, '/api/auth/deconnexion', {});
  }

  private async demander<T>(
    methode: Methode,
    chemin: string,
    corps?: unknown,
    delai?: number,
  ): Promise<T> {
    try {
      const envoi = { corps, delai, jeton: this.actuelle?.jeton };
      const reponse = await transmettre(methode, this.autour.adresse(chemin), envoi);
      this.autour.noterReseau(true);
      return reponse as T;
    } catch (cause) {
      this.autour.noterReseau(enErreurApi(cause).statut !== 0);
      throw cause;
    }
  }

  private prendre(recue: SessionDonnee, gardee: boolean): Session {
    const avant = this.actuelle;
    const session = sansFiche(recue);
    if (avant && avant.uid !== session.uid) this.autour.oublierCopie(avant.uid);
    rangerSession(session, gardee);
    rangerParOuEntrer(null);
    this._finDeSession.set(null);
    this.motifServeur = null;
    // Le flux ouvert porte l'ancien compte : ses écoutes doivent passer au nouveau.
    if (avant) this.autour.fermerFlux();
    this._session.set(session);
    if (avant) this.autour.rouvrirFlux();
    return session;
  }

  private async quitterAppareil(): Promise<void> {
    const session = this.actuelle;
    if (!session?.sid) return;
    this.autour.lacherAppareil();
    await this.supprimerFiche(session);
  }

  /** Retire la fiche d'un appareil, avec les droits de la session qui part. */
  async supprimerFiche(session: Session): Promise<void> {
    if (!session.sid) return;
    const ops = [{ collection: 'sessions', id: session.sid, type: 'delete' }];
    await this.enPartant(session, '/api/bd/ecrire', { ops });
  }

  /** Requête directe avec les droits d'un compte que l'on quitte ; son échec ne concerne plus personne. */
  private async enPartant(session: Session, chemin: string, corps: unknown): Promise<void> {
    const envoi = { corps, jeton: session.jeton, delai: DEPART_MS };
    await transmettre('POST', this.autour.adresse(chemin), envoi).catch(() => undefined);
  }
}

/** Une réponse sans jeton vient d'ailleurs que du serveur (portail d'un réseau public). */
function exigerSession(recue: Partial<SessionDonnee>): void {
  if (!recue.jeton || !recue.uid) throw new ErreurApi('erreur', ERREUR_MUETTE);
}

/** La session telle que le serveur la donne : la fiche de l'appareil reste à créer. */
const sansFiche = ({ jeton, uid, role, groupeId }: SessionDonnee): Session => ({
  jeton,
  uid,
  role,
  groupeId,
});

/** Attend une action, mais pas plus longtemps ; son échec est sans suite. */
function auPlus(delai: number, agir: () => unknown): Promise<void> {
  return new Promise((resoudre) => {
    const minuteur = setTimeout(resoudre, delai);
    Promise.resolve()
      .then(agir)
      .catch(() => undefined)
      .finally(() => {
        clearTimeout(minuteur);
        resoudre();
      });
  });
}
