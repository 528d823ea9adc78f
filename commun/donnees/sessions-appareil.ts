import {
  ACTIVITE_MS,
  APPAREIL_DECONNECTE,
  fichesARanger,
  type FicheAppareil,
  type IdentiteAppareil,
  type LieuConnexion,
  type SignatureAppareil,
} from '@commun/regles/acces/appareils';
import { decrireAppareil } from '@commun/regles/acces/signature-appareil';
import type { DonneesDe, Ecriture, FiltreDe, ListeDe } from '@commun/regles/collections';
import { HEURE_SERVEUR, type DocumentBrut, enFiches, msHorodatage } from '@commun/regles/documents';
import { cleIndice } from '@commun/regles/acces/motifs-session';
import { CLES_VERROU, avecEntree, lireTable } from '@commun/regles/acces/verrou';
import type { Compte } from './compte';
import { contreditHorloge, noterHeureServeur } from './horloge-appareil';
import { estNatif } from './pont-natif';
import { sessionGardee, type Session } from './session';
import { ecrireCle, lireCle } from './stockage';
import { versB64u } from '@commun/regles/textes/base64';

const CLE_APPAREIL = 'dunevarosi_appareil';
const ENTRE_DEUX_RETOURS_MS = 120_000;
const MARQUE_RECENTE_MS = 60_000;
const SUPPRESSIONS_MAX = 200;
/** Le plus long aller-retour qui dise encore l'heure. */
const MESURE_MS = 60_000;

export interface SignatureComplete extends SignatureAppareil {
  installee: boolean;
  natif: boolean;
}

/** Ce que la fiche demande au client de données. */
export interface AccesDocuments {
  requete(spec: ListeDe<'sessions'>): Promise<DocumentBrut[]>;
  ecrire(ops: Ecriture[]): Promise<void>;
  lire(collection: 'sessions', id: string): Promise<DocumentBrut>;
  /** Suit un document sur le flux, sans copie sur l'appareil. */
  suivre(collection: string, id: string, sur: (doc: DocumentBrut) => void): () => void;
}

/** Identifiant de cet appareil, fait au premier besoin. */
export function idAppareil(): string {
  const connu = lireCle(CLE_APPAREIL);
  if (connu) return connu;
  const neuf = versB64u(crypto.getRandomValues(new Uint8Array(12)));
  ecrireCle(CLE_APPAREIL, neuf);
  return neuf;
}

/** L'application tourne-t-elle installée, et non dans un onglet ? */
export function estInstallee(): boolean {
  try {
    return (
      estNatif() ||
      matchMedia('(display-mode: standalone)').matches ||
      (navigator as { standalone?: boolean }).standalone === true
    );
  } catch {
    return false;
  }
}

/** La fiche de cet appareil dans `sessions` : les autres appareils du compte la voient, et peuvent la révoquer. */
export class SessionsAppareil {
  private suivi: { sid: string; arreter: () => void } | null = null;
  private ouverture = false;
  /** La dernière fiche créée ici, même si son compte ne la connaît pas encore. */
  private creation: { sid: string; faite: Promise<unknown> } | null = null;
  private dernierVu = 0;
  private mesure = false;
  private _signature: Promise<SignatureComplete> | undefined;
  private readonly compte: Compte;
  private readonly documents: AccesDocuments;

  constructor(compte: Compte, documents: AccesDocuments) {
    this.compte = compte;
    this.documents = documents;
    // Partir pendant que la fiche se crée : elle se retire avant que le jeton soit rendu.
    compte.menages.add(() => this.creation?.faite);
  }

  /** À appeler à chaque changement de session. */
  suivre(session: Session | null): void {
    if (!session) {
      this.arreter();
      return;
    }
    const { sid } = session;
    if (!sid) {
      void this.ouvrir();
      return;
    }
    if (this.suivi?.sid === sid) return;
    this.arreter();
    const arreterEcoute = this.documents.suivre('sessions', sid, (doc) => this.surFiche(sid, doc));
    const minuteur = setInterval(() => this.marquerActivite(true), ACTIVITE_MS);
    this.suivi = {
      sid,
      arreter: () => {
        clearInterval(minuteur);
        arreterEcoute();
      },
    };
    if (Date.now() - this.dernierVu > MARQUE_RECENTE_MS) this.marquerActivite(true);
  }

  arreter(): void {
    this.suivi?.arreter();
    this.suivi = null;
  }

  /** Dit au compte que cet appareil sert ; sans forcer, au plus toutes les deux minutes. */
  marquerActivite(forcer = false): void {
    const sid = this.compte.actuelle?.sid;
    if (!sid || (!forcer && Date.now() - this.dernierVu < ENTRE_DEUX_RETOURS_MS)) return;
    this.dernierVu = Date.now();
    this.maj(sid, { vuLe: HEURE_SERVEUR }).catch(() => undefined);
  }

  maj(sid: string, data: DonneesDe<'sessions'>): Promise<void> {
    return this.documents.ecrire([{ collection: 'sessions', id: sid, type: 'update', data }]);
  }

  signature(): Promise<SignatureComplete> {
    return (this._signature ??= decrireCetAppareil());
  }

  async moi(): Promise<IdentiteAppareil> {
    const { appareil, navigateur, type } = await this.signature();
    return {
      sid: this.compte.actuelle?.sid ?? null,
      appareilId: idAppareil(),
      signature: { appareil, navigateur, type },
    };
  }

  revoquer(id: string, motif: string): Promise<void> {
    return this.maj(id, {
      revoquee: true,
      revoqueeLe: HEURE_SERVEUR,
      motif,
      revoqueePar: this.compte.actuelle?.uid ?? null,
    });
  }

  /** Déconnecte les appareils d'un compte, sauf ceux-là ; un échec n'arrête pas les suivants. */
  async revoquerToutes(uid: string, motif: string, sauf: (sid: string) => boolean): Promise<void> {
    const fiches = await this.fichesDe(uid).catch(() => []);
    const autres = fiches.filter((x) => !x.revoquee && !sauf(x.id));
    await Promise.allSettled(autres.map((x) => this.revoquer(x.id, motif)));
  }

  /** Cette fiche est celle de l'appareil qui est ici. */
  estIci(sid: string): boolean {
    return sid === this.compte.actuelle?.sid || sid === this.creation?.sid;
  }

  /** Le compte a déconnecté cet appareil : il ne s'ouvre plus d'un doigt ni d'un code court. */
  deconnecter({ uid }: Session): void {
    oublierDeverrouillage(uid);
    this.compte.terminer(APPAREIL_DECONNECTE);
  }

  private surFiche(sid: string, doc: DocumentBrut): void {
    const session = this.compte.actuelle;
    if (session?.sid !== sid) return;
    if (!doc.exists) void this.ouvrir(true);
    else if (doc.data['revoquee'] === true) this.deconnecter(session);
    else if (contreditHorloge(doc.data['vuLe'])) void this.mesurerHorloge(sid);
  }

  /**
   * La dernière activité est loin : elle est ancienne, ou l'appareil se trompe de date. Le serveur
   * date la fiche que l'on écrit, et c'est l'heure qu'il est.
   */
  private async mesurerHorloge(sid: string): Promise<void> {
    if (this.mesure) return;
    this.mesure = true;
    try {
      const debut = Date.now();
      await this.maj(sid, { vuLe: HEURE_SERVEUR });
      const { data } = await this.documents.lire('sessions', sid);
      const vuLe = msHorodatage(data['vuLe']);
      // Endormi entre les deux, l'appareil lirait une heure passée.
      if (vuLe && Math.abs(Date.now() - debut) < MESURE_MS) noterHeureServeur(vuLe);
    } catch {
      // La prochaine marque d'activité refera la mesure.
    } finally {
      this.mesure = false;
    }
  }

  /** Crée la fiche de cet appareil ; `remplacer` : l'ancienne vient d'être supprimée. */
  private async ouvrir(remplacer = false): Promise<void> {
    const session = this.compte.actuelle;
    if (this.ouverture || !session || (session.sid && !remplacer)) return;
    this.ouverture = true;
    try {
      await this.creerFiche(session, remplacer);
    } catch {
      // L'application se passe de la fiche ; le prochain changement de session la retentera.
    } finally {
      this.ouverture = false;
    }
    // Une autre connexion est arrivée entre-temps : à son tour.
    if (!this.memeConnexion(session)) void this.ouvrir();
  }

  private async creerFiche(session: Session, remplacer: boolean): Promise<void> {
    const { uid } = session;
    const sid = `s${Date.now().toString(36)}${Math.random().toString(36).slice(2, 10)}`;
    const garde = sessionGardee();
    const signature = await this.signature();
    if (!remplacer) await this.rangerAnciennes(uid).catch(() => undefined);
    if (!this.memeConnexion(session)) return;
    const { appareil, navigateur, type, installee } = signature;
    const data = {
      appareil,
      navigateur,
      type,
      installee,
      garde,
      uid,
      appareilId: idAppareil(),
      creeLe: HEURE_SERVEUR,
      vuLe: HEURE_SERVEUR,
    };
    const faite = this.ecrireFiche({ ...session, sid }, data);
    this.creation = { sid, faite: faite.catch(() => undefined) };
    await faite;
    if (!this.memeConnexion(session)) return;
    this.dernierVu = Date.now();
    this.compte.completer({ sid });
    // Le choix de garder la session a pu être fait pendant la création.
    if (sessionGardee() !== garde) this.maj(sid, { garde: !garde }).catch(() => undefined);
    await this.situer(sid);
  }

  /** Le même compte a pu se reconnecter : une fiche ne déconnecte que la connexion qui l'a écrite. */
  private memeConnexion({ uid, jeton }: Session): boolean {
    const { actuelle } = this.compte;
    return !!actuelle && cleIndice(actuelle.uid, actuelle.jeton) === cleIndice(uid, jeton);
  }

  /** Le compte a pu partir entre-temps : sa fiche compterait un appareil qui n'existe pas. */
  private async ecrireFiche(
    session: Session & { sid: string },
    data: DonneesDe<'sessions'>,
  ): Promise<void> {
    try {
      await this.documents.ecrire([
        { collection: 'sessions', id: session.sid, type: 'set', creer: true, data },
      ]);
    } finally {
      if (!this.memeConnexion(session)) await this.compte.supprimerFiche(session);
    }
  }

  private async situer(sid: string): Promise<void> {
    const lieu = await this.compte.appel<LieuConnexion>('GET', '/.netlify/functions/lieu');
    if ((lieu.ville || lieu.pays) && this.compte.actuelle?.sid === sid)
      await this.maj(sid, { lieu });
  }

  private async rangerAnciennes(uid: string): Promise<void> {
    const ids = fichesARanger(await this.fichesDe(uid), await this.moi()).slice(
      0,
      SUPPRESSIONS_MAX,
    );
    if (!ids.length) return;
    await this.documents.ecrire(ids.map((id) => ({ collection: 'sessions', id, type: 'delete' })));
  }

  private async fichesDe(uid: string): Promise<FicheAppareil[]> {
    const filtres: FiltreDe<'sessions'>[] = [['uid', '==', String(uid)]];
    return enFiches(await this.documents.requete({ collection: 'sessions', filtres }));
  }
}

function oublierDeverrouillage(uid: string): void {
  for (const cle of [CLES_VERROU.bio, CLES_VERROU.code]) {
    ecrireCle(cle, JSON.stringify(avecEntree(lireTable(lireCle(cle)), uid, null)));
  }
}

interface NavigateurBavard {
  userAgentData?: { getHighEntropyValues(noms: string[]): Promise<{ model?: string }> };
}

async function decrireCetAppareil(): Promise<SignatureComplete> {
  const natif = estNatif();
  let modele = '';
  try {
    const indices = (navigator as NavigateurBavard).userAgentData;
    modele = (await indices?.getHighEntropyValues(['model']))?.model ?? '';
  } catch {
    // Le navigateur garde le modèle pour lui.
  }
  const ipadTactile = navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1;
  const description = decrireAppareil(navigator.userAgent, { ipadTactile, modele, natif });
  return { ...description, installee: estInstallee(), natif };
}
