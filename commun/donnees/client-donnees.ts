import { DestroyRef, Injectable, InjectionToken, effect, inject, untracked } from '@angular/core';
import type { Injector, Signal } from '@angular/core';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import type { IdentiteAppareil } from '@commun/regles/acces/appareils';
import type {
  ChampsDe,
  Collections,
  DocumentDe,
  Ecriture,
  Exacte,
  ListeDe,
  NomCollection,
  VersionAttendue,
} from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { Champs, DocumentBrut, SpecRequete } from '@commun/regles/documents';
import type { Membre } from '@commun/regles/enregistrements';
import type { Savoir } from '@commun/regles/savoirs';
import { motifRevocation } from '@commun/regles/acces/motifs-session';
import { CleEnvoi } from './cle-envoi';
import { Compte } from './compte';
import type { Menage, OptionsAppel, SessionDonnee } from './compte';
import { Ecoutes } from './ecoutes';
import type { DocSuivi, Ecoute, EcouteArretable, EcouteDoc } from './ecoutes';
import { ErreurApi, SESSION_FERMEE, erreurReseau, mdpRefuse } from './erreur-api';
import { EtatReseau } from './etat-reseau';
import { FluxTempsReel } from './flux-temps-reel';
import type { Recu } from './protocole-flux';
import { LecturesCopiees } from './lectures-copiees';
import { SecretSansReponse } from './secret-sans-reponse';
import { rangerSession, sessionGardee } from './session';
import type { Session } from './session';
import { SessionsAppareil, idAppareil } from './sessions-appareil';
import type { SignatureComplete } from './sessions-appareil';
import { transmettre } from './transport';
import type { Methode } from './transport';
import { suivrePage } from './vie-de-la-page';

/** Adresse du serveur ; vide sur le web : celle de la page. */
export const ADRESSE_SERVEUR = new InjectionToken<string>('ADRESSE_SERVEUR', {
  providedIn: 'root',
  factory: () => '',
});

/** Le profil du compte, tel que le serveur le donne. */
export type Profil = Partial<Membre> & { proprietaire?: boolean; clientUid?: string };

export interface ReponseMoi {
  uid: string;
  profil?: Profil;
}

/** Entre le garde d'un espace et sa coquille, il ne passe que le temps de la créer. */
const ENTREE_MS = 5_000;

/** L'unique client du serveur : la session, les appels, les documents et leurs écoutes. */
@Injectable({ providedIn: 'root' })
export class ClientDonnees {
  readonly base = inject(ADRESSE_SERVEUR);

  private readonly reseau = new EtatReseau(
    () => void this.essayerReseau().catch(() => undefined),
    () => this.flux.reveiller(),
  );
  private readonly compte = new Compte({
    adresse: (chemin) => this.url(chemin),
    noterReseau: (joint) => this.reseau.noter(joint),
    idAppareil,
    appareilDeconnecte: (session) => this.appareil.deconnecter(session),
    lacherAppareil: () => this.appareil.arreter(),
    oublierCopie: (uid) => void this.lectures.memoire.effacer(uid),
    fermerFlux: () => {
      this.flux.fermer();
      this.flux.oublier();
      this.ecoutes.lacher();
    },
    rouvrirFlux: () => this.flux.reveiller(),
  });
  private readonly flux = new FluxTempsReel({
    adresseFlux: () => {
      const jeton = this.compte.actuelle?.jeton;
      return jeton ? this.url(`/api/flux?jeton=${encodeURIComponent(jeton)}`) : null;
    },
    // Le flux surveille lui-même ses demandes.
    appel: (chemin, corps) => this.appel('POST', chemin, corps, { delai: Infinity }),
    verifierSession: () => this.compte.renouveler(),
    sessionFinie: ({ code, message }) =>
      this.compte.terminer(code === 'compte-desactive' ? message : SESSION_FERMEE),
    motifServeur: (motif) => this.noterMotifServeur(motif),
  });
  private readonly lectures = new LecturesCopiees(
    () => this.compte.actuelle?.uid ?? null,
    this.flux,
    this.reseau,
  );
  private readonly appareil = new SessionsAppareil(this.compte, {
    requete: (spec) => this.requete(spec),
    ecrire: (ops) => this.ecrire(ops),
    lire: (collection, id) => this.lire(collection, id),
    suivre: (collection, id, sur) => this.flux.abonner({ collection, id }, sur, () => undefined),
  });
  private readonly cleMdp = new CleEnvoi();
  private readonly mdp = new SecretSansReponse();
  private dernierMoi: { uid: string | undefined; le: number; recu: ReponseMoi } | null = null;
  private readonly ecoutes = new Ecoutes(
    (spec, sur, err) => this.abonner(spec, sur, err),
    () => this.compte.actuelle?.uid ?? null,
  );

  /** Le compte ouvert, ou `null`. */
  readonly session = this.compte.session;
  readonly connecte = this.compte.connecte;
  /** Pourquoi la dernière session s'est terminée ; la page de connexion le montre. */
  readonly finDeSession = this.compte.finDeSession;
  readonly horsLigne = this.reseau.horsLigne;
  /** À faire à chaque départ volontaire, avant que le jeton soit rendu. */
  readonly menages: Set<Menage> = this.compte.menages;

  constructor() {
    this.brancherPage();
    void this.lectures.memoire.purger(this.compte.actuelle?.uid ?? null);
    this.compte.renouveler().catch(() => undefined);
    effect(() => {
      const session = this.session();
      untracked(() => this.appareil.suivre(session));
    });
  }

  // — Appels —

  url(chemin: string): string {
    return this.base + chemin;
  }

  /** Un appel du serveur, avec le jeton du compte. Toute erreur est une `ErreurApi`. */
  appel<T = Champs>(
    methode: Methode,
    chemin: string,
    corps?: unknown,
    options?: OptionsAppel,
  ): Promise<T> {
    return this.compte.appel<T>(methode, chemin, corps, options);
  }

  // — Compte —

  /** Ouvre une session, gardée sur l'appareil ou le temps de l'onglet. */
  connexion(code: string, id: string, mdp: string, garder = true): Promise<Session> {
    return this.compte.connexion(code, id, mdp, garder);
  }

  /** Passe à un autre compte de la même personne. */
  basculer(uid: string): Promise<Session> {
    return this.compte.basculer(uid);
  }

  /** Prend la session qu'une réponse du serveur vient de donner. */
  adopter(session: SessionDonnee): Promise<Session> {
    return this.compte.adopter(session);
  }

  async moi(): Promise<ReponseMoi> {
    const uid = this.compte.actuelle?.uid;
    const recu = await this.lectures.avecMemoire<ReponseMoi>('moi', null, () =>
      this.appel('GET', '/api/v2/moi', undefined, { delai: 15_000 }),
    );
    this.dernierMoi = { uid, le: Date.now(), recu };
    return recu;
  }

  /** Le même, que le garde de l'espace vient peut-être d'obtenir. */
  moiEnEntrant(): Promise<ReponseMoi> {
    const { uid, le, recu } = this.dernierMoi ?? {};
    const recent = recu && uid === this.compte.actuelle?.uid && Date.now() - le! < ENTREE_MS;
    return recent ? Promise.resolve(recu) : this.moi();
  }

  renouveler(): Promise<void> {
    return this.compte.renouveler();
  }

  /** Garde la session sur l'appareil, ou seulement le temps de l'onglet. */
  garderSession(garder: boolean): void {
    const session = this.compte.actuelle;
    if (!session || sessionGardee() === garder) return;
    rangerSession(session, garder);
    if (session.sid) this.appareil.maj(session.sid, { garde: garder }).catch(() => undefined);
  }

  /** Quitte le compte ; `raison` se lira sur la page de connexion. */
  deconnexion(raison: string | null = null): Promise<void> {
    return this.compte.deconnexion(raison);
  }

  async changerMonMdp(actuel: string, nouveau: string): Promise<void> {
    const session = this.compte.actuelle;
    if (!session) throw new ErreurApi('auth/argument-error', 'Session requise');
    const { uid, role } = session;
    const envoyer = (ancien: string) =>
      this.cleMdp.envoyer(JSON.stringify([uid, ancien, nouveau]), (envoiId) =>
        this.appel<Partial<SessionDonnee>>(
          'POST',
          '/api/auth/mdp',
          { actuel: ancien, nouveau, envoiId },
          { garderSession: true },
        ),
      );
    const recue = await this.mdp.changer({ uid, actuel, nouveau }, envoyer, mdpRefuse);
    const avant = this.compte.actuelle;
    if (recue.jeton && avant?.uid === uid) {
      // Ce jeton connaît déjà son rôle d'aujourd'hui : le serveur ne le redirait plus.
      const { jeton, role, groupeId } = { ...avant, ...recue };
      this.compte.completer({ jeton, role, groupeId });
    }
    const data = { mdpMajLe: Date.now(), mdpProvisoire: false };
    const collection = role === 'admin' ? 'admins' : 'members';
    await this.ecrire([{ collection, id: uid, type: 'update', data }]).catch(() => undefined);
    // Une fiche manquante se refait pendant ce temps : la sienne se reconnaît à la fin seulement.
    await this.appareil.revoquerToutes(uid, 'mdp', (sid) => this.appareil.estIci(sid));
  }

  /** Retient la fin de la session, le temps que le serveur en donne une autre ; relâcher l'applique. */
  retenirFin(retenir: boolean): void {
    this.compte.retenirFin(retenir);
  }

  /** Ferme la session sur cet appareil seulement. */
  terminer(raison: string | null): void {
    this.compte.terminer(raison);
  }

  /** Retient le motif que le flux donne avant que le jeton soit refusé. */
  noterMotifServeur(motif: string): void {
    this.compte.noterMotif(motifRevocation(motif, this.compte.actuelle?.jeton ?? ''));
  }

  // — Documents —

  /** Un document ; `exists` est faux quand il manque. */
  lire<C extends NomCollection>(collection: C, id: string): Promise<DocumentBrut<ChampsDe<C>>> {
    const spec = { collection, id };
    return this.lectures.avecMemoire('doc', spec, () => this.appel('POST', '/api/bd/get', spec));
  }

  requete<C extends NomCollection>(spec: ListeDe<C>): Promise<DocumentBrut<ChampsDe<C>>[]> {
    return this.lectures.avecMemoire('requete', spec, async () => {
      const recu = await this.appel<{ docs?: DocumentBrut<ChampsDe<C>>[] }>(
        'POST',
        '/api/bd/requete',
        spec,
      );
      // Sans liste, un portail de réseau public a répondu à la place du serveur.
      if (!recu.docs) throw erreurReseau();
      return recu.docs;
    });
  }

  /**
   * Écrit un lot, entier ou pas du tout ; refusé si un document n'est plus à la version attendue. Le
   * navigateur refait seul une demande coupée : sa clé dit au serveur que c'est la même.
   */
  async ecrire<Op extends Ecriture>(
    ops: readonly Exacte<Op>[],
    preconditions?: VersionAttendue[],
  ): Promise<void> {
    const envoiId = idAleatoire();
    await this.appel('POST', '/api/bd/ecrire', {
      ops,
      ...(preconditions && { preconditions }),
      envoiId,
    });
  }

  // — Écoutes —

  /** Suit une liste jusqu'à `arreter` ou la fin du propriétaire. */
  ecouter<C extends NomCollection>(
    spec: ListeDe<C> | (() => ListeDe<C> | null | undefined),
    fin?: DestroyRef,
  ): EcouteArretable<Collections[C]> {
    return this.ecoutes.ecouter(typeof spec === 'function' ? spec() : spec, fin);
  }

  /**
   * Suit la liste que la fonction demande, et change avec elle. `null` : rien à demander, liste vide ;
   * `undefined` : on ne sait pas encore quoi, la liste n'a pas de valeur.
   */
  ecouterSelon<C extends NomCollection>(
    spec: () => ListeDe<C> | null | undefined,
    injecteur?: Injector,
  ): Ecoute<Collections[C]> {
    return this.ecoutes.ecouterSelon(spec, injecteur);
  }

  ecouterDoc<C extends NomCollection>(
    collection: C,
    id: string,
    fin?: DestroyRef,
  ): EcouteDoc<Collections[C]> {
    return this.ecoutes.ecouterDoc(collection, id, fin);
  }

  ecouterDocSelon<C extends NomCollection>(
    ref: () => DocumentDe<C> | null | undefined,
    injecteur?: Injector,
  ): DocSuivi<Collections[C]> {
    return this.ecoutes.ecouterDocSelon(ref, injecteur);
  }

  ecouterFicheSelon<C extends NomCollection>(
    ref: () => DocumentDe<C> | null | undefined,
    injecteur?: Injector,
  ): Ecoute<Collections[C]> {
    return this.ecoutes.ecouterFicheSelon(ref, injecteur);
  }

  /** L'écoute de base : le flux, doublé de la copie de l'appareil. */
  abonner<S extends SpecRequete>(
    spec: S,
    sur: (recu: Recu<S>) => void,
    err: (erreur: ErreurApi) => void,
  ): () => void {
    return this.lectures.abonner(spec, sur, err);
  }

  /** Vrai quand le serveur a dit savoir faire cela ; attend un peu qu'il ait parlé. */
  sait(savoir: Savoir): Promise<boolean> {
    return this.flux.savoirs.sait(savoir);
  }

  /** Vérifie le flux, au retour de la page par exemple. */
  reveiller(): void {
    this.flux.reveiller();
  }

  /** Redemande tout ; se résout quand chaque écoute a répondu (vrai), ou après 8 s (faux). */
  actualiser(): Promise<boolean> {
    this.ecoutes.lacher();
    return this.flux.actualiser();
  }

  /** Ce qui est là des longues listes attendues, sur cent ; `null` quand aucune n'est en route. */
  get arrivee(): Signal<number | null> {
    return this.flux.arrivee;
  }

  // — Appareils du compte —

  idAppareil(): string {
    return idAppareil();
  }

  signatureAppareil(): Promise<SignatureComplete> {
    return this.appareil.signature();
  }

  /** De quoi reconnaître cet appareil parmi ceux du compte. */
  moiAppareil(): Promise<IdentiteAppareil> {
    return this.appareil.moi();
  }

  /** Déconnecte un appareil ; il l'apprend par sa fiche. */
  revoquerSession(id: string, motif = 'appareil'): Promise<void> {
    return this.appareil.revoquer(id, motif);
  }

  revoquerSessions(uid: string, motif: string, sauf?: string | null): Promise<void> {
    return this.appareil.revoquerToutes(uid, motif, (sid) => sid === sauf);
  }

  private noterFermeture(): void {
    const { sid, jeton } = this.compte.actuelle ?? {};
    if (!sid) return;
    const data = { fermeLe: HEURE_SERVEUR };
    const corps = { ops: [{ collection: 'sessions', id: sid, type: 'update', data }] };
    const envoi = { corps, jeton, survivre: true };
    transmettre('POST', this.url('/api/bd/ecrire'), envoi).catch(() => undefined);
  }

  private async essayerReseau(): Promise<void> {
    if (this.compte.actuelle) await this.compte.renouveler();
    else await this.appel('GET', '/api/auth/moi', undefined, { delai: 8_000, garderSession: true });
  }

  private brancherPage(): void {
    const { memoire } = this.lectures;
    const arreter = suivrePage({
      visible: () => {
        this.appareil.marquerActivite();
        if (this.horsLigne()) this.reseau.sonder();
      },
      cachee: () => void memoire.vider(),
      quittee: () => {
        void memoire.vider();
        this.noterFermeture();
      },
      restauree: () => this.appareil.marquerActivite(true),
      reseauPerdu: () => this.reseau.noter(false),
      reseauRevenu: () => this.reseau.sonder(),
    });
    if (this.horsLigne()) this.reseau.noter(false);
    inject(DestroyRef).onDestroy(() => {
      arreter();
      this.appareil.arreter();
      this.ecoutes.fermer();
      this.reseau.fermer();
      this.flux.detruire();
    });
  }
}
