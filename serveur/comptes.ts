// Les comptes de connexion : mots de passe hachés, jetons signés, connexions fermées pour de bon.
import { randomBytes, scrypt, timingSafeEqual, type ScryptOptions } from 'node:crypto';
import { promisify } from 'node:util';
import { jwtVerify, SignJWT, errors } from 'jose';
import { APPAREIL_DECONNECTE, CODE_APPAREIL_DECONNECTE } from '../commun/regles/acces/appareils.ts';
import { HEURE_SERVEUR } from '../commun/regles/documents.ts';
import { JOUR_MS } from '../commun/regles/mois/durees.ts';
import { Appelant, type Identite } from './appelant.ts';
import { HACHAGES_EN_ATTENTE_MAX, HACHAGES_MAX } from './bornes.ts';
import type { Horloge } from './horloge.ts';
import type { Magasin } from './magasin.ts';
import { refusRepris, repartANeuf, type MotifNomme, type MotifRepris } from './motif-nomme.ts';
import { Refus } from './refus.ts';
import { tourDeRole } from './tour-de-role.ts';

const VIE_JETON_MS = 30 * JOUR_MS;
/** Le temps qu'un appareil déconnecté apprenne pourquoi, avant que ses demandes soient refusées. */
const SURSIS_MS = 1_000;

export type EtatCompte = 'actif' | 'desactive' | 'supprime';
export type MotifFin = 'desactivation' | 'suppression' | 'revocation' | MotifNomme | MotifRepris;

/** Ce que reçoit l'application quand une session s'ouvre. */
export interface SessionOuverte {
  jeton: string;
  uid: string;
  role: string;
  groupeId: string;
}

/** Des connexions qui finissent : toutes celles d'un compte, une seule, ou toutes sauf une. */
export interface Fin {
  uid: string;
  s?: string;
  sauf?: string;
  code: string;
  motif?: MotifFin;
}

export interface Compte {
  uid: string;
  mdp: string | null;
  etat: EtatCompte;
  /** Les comptes d'une même personne, un par groupe, portent l'uid du premier. */
  personne: string;
}

const calculer = promisify<string, Buffer, number, ScryptOptions, Buffer>(scrypt);
const hachages = tourDeRole(HACHAGES_MAX, HACHAGES_EN_ATTENTE_MAX, () => {
  return new Refus(503, 'unavailable', 'Trop de connexions à la fois : réessayez dans un instant');
});
const hacher = (mdp: string, sel: Buffer) =>
  hachages.faire(() => calculer(normaliser(mdp), sel, 32, reglages));
/** À appeler avant de compter un essai : celui que le serveur n'a pas le temps de lire n'en est pas un. */
export const exigerTempsDeLire = hachages.exigerPlace;
let reglages: ScryptOptions = {};

/**
 * Pour les essais seuls, et avant toute base : ils hachent des milliers de mots de passe qui ne
 * protègent personne. Un mot de passe gardé ainsi ne s'ouvre plus sans ce réglage.
 */
export function hacherSansProteger(): void {
  reglages = { N: 2 };
}

/** Au-delà d'aucun vrai mot de passe : ranger les accents d'un texte sans fin arrêterait le serveur. */
const MDP_LU_MAX = 1000;
const normaliser = (mdp: string): string => mdp.slice(0, MDP_LU_MAX).normalize();

export async function hacherMdp(mdp: string): Promise<string> {
  const sel = randomBytes(16);
  const h = await hacher(mdp, sel);
  return `${sel.toString('base64url')}.${h.toString('base64url')}`;
}

export async function mdpCorrespond(mdp: string, garde: string): Promise<boolean> {
  const [sel = '', h = ''] = garde.split('.');
  const attendu = Buffer.from(h, 'base64url');
  const calcule = await hacher(mdp, Buffer.from(sel, 'base64url'));
  return attendu.length === calcule.length && timingSafeEqual(attendu, calcule);
}

const SESSION_FERMEE = 'Votre session a été fermée';
const revoque = () => new Refus(401, 'auth/id-token-revoked', SESSION_FERMEE);

export class Comptes {
  readonly #magasin: Magasin;
  readonly #horloge: Horloge;
  readonly #cle: Uint8Array;
  readonly #surFin = new Set<(fin: Fin) => void>();
  /** Connexions refermées depuis un instant, à qui elles sont, et la fin de leur sursis. */
  readonly #sursis = new Map<string, { uid: string; fin: number }>();
  /** Quand chaque compte a changé de mot de passe, depuis que le serveur tourne. */
  readonly #mdpChange = new Map<string, number>();
  /** Comparé quand personne ne correspond, pour que la réponse prenne le même temps. */
  readonly #leurre = hacherMdp(randomBytes(12).toString('hex'));

  constructor(magasin: Magasin, horloge: Horloge) {
    this.#magasin = magasin;
    this.#horloge = horloge;
    magasin.base.exec(`
      CREATE TABLE IF NOT EXISTS comptes (
        uid TEXT PRIMARY KEY, mdp TEXT, etat TEXT NOT NULL DEFAULT 'actif', personne TEXT NOT NULL
      ) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS comptes_personne ON comptes (personne);
      CREATE TABLE IF NOT EXISTS connexions (
        s TEXT PRIMARY KEY, uid TEXT NOT NULL, revoqueeLe INTEGER
      ) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS connexions_uid ON connexions (uid);
      CREATE TABLE IF NOT EXISTS appareils (sid TEXT PRIMARY KEY, s TEXT NOT NULL) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS lignees (s TEXT PRIMARY KEY, premiere TEXT NOT NULL) WITHOUT ROWID;
      CREATE INDEX IF NOT EXISTS lignees_premiere ON lignees (premiere);
      CREATE TABLE IF NOT EXISTS reprises (
        s TEXT PRIMARY KEY, uid TEXT NOT NULL, motif TEXT NOT NULL
      ) WITHOUT ROWID;
    `);
    let cle = magasin.lireReglage('cle-jetons');
    if (!cle) magasin.ecrireReglage('cle-jetons', (cle = randomBytes(32).toString('base64url')));
    this.#cle = Buffer.from(cle, 'base64url');
  }

  /** Prévenu de chaque fin de session, avant que la réponse ne parte. */
  surFin(prevenir: (fin: Fin) => void): void {
    this.#surFin.add(prevenir);
  }

  // ——— Comptes

  compte(uid: string): Compte | null {
    const ligne = this.#magasin.requete('SELECT * FROM comptes WHERE uid = ?').get(uid);
    return (ligne as Compte | undefined) ?? null;
  }

  /** Ouvre un compte ; sans mot de passe, il attend sa première connexion. */
  creer(uid: string, { mdp = null, personne = uid }: { mdp?: string | null; personne?: string }) {
    this.#magasin
      .requete('INSERT INTO comptes (uid, mdp, personne) VALUES (?, ?, ?)')
      .run(uid, mdp, personne);
  }

  /** Un compte qui n'a servi à personne. */
  effacer(uid: string): void {
    this.fermer({ uid, code: 'auth/user-not-found', motif: 'suppression' });
    this.#magasin.requete('DELETE FROM comptes WHERE uid = ?').run(uid);
  }

  /** Les comptes de la même personne, celui-ci compris. */
  delaPersonne(uid: string): Compte[] {
    return this.#magasin
      .requete(
        `SELECT * FROM comptes WHERE personne = (SELECT personne FROM comptes WHERE uid = ?)
         AND etat = 'actif' ORDER BY uid`,
      )
      .all(uid) as unknown as Compte[];
  }

  /** Les deux personnes n'en font qu'une : tous leurs comptes vont ensemble. */
  relier(uid: string, avec: string): void {
    this.#magasin
      .requete(
        `UPDATE comptes SET personne = (SELECT personne FROM comptes WHERE uid = ?2)
         WHERE personne = (SELECT personne FROM comptes WHERE uid = ?1)`,
      )
      .run(uid, avec);
  }

  /** Ce compte redevient seul ; s'il était le premier, `autre` prend sa place. */
  separer(uid: string, autre: string): void {
    this.#magasin.requete('UPDATE comptes SET personne = ? WHERE personne = ?').run(autre, uid);
    this.#magasin.requete('UPDATE comptes SET personne = uid WHERE uid = ?').run(uid);
  }

  async verifierMdp(uid: string, mdp: string): Promise<boolean> {
    const garde = this.compte(uid)?.mdp;
    const juste = await mdpCorrespond(mdp, garde ?? (await this.#leurre));
    // Changé pendant le calcul, l'ancien n'ouvre plus rien.
    return juste && !!garde && this.compte(uid)?.mdp === garde;
  }

  /** Pose un mot de passe haché, ou retire le sien, et ferme les connexions du compte, `sauf` celle-là. */
  changerMdp(
    uid: string,
    mdp: string | null,
    { sauf, motif = 'revocation' }: { sauf?: string | undefined; motif?: MotifFin } = {},
  ): void {
    this.#magasin.requete('UPDATE comptes SET mdp = ? WHERE uid = ?').run(mdp, uid);
    this.#mdpChange.set(uid, this.#horloge.maintenant());
    // Un appareil déconnecté à l'instant agirait encore, avec le rôle que la personne vient de recevoir.
    for (const [s, sursis] of this.#sursis) if (sursis.uid === uid) this.#sursis.delete(s);
    const fin = { uid, code: 'auth/id-token-revoked', motif };
    this.fermerAvecSuites({ ...fin, ...(sauf && { sauf }) });
  }

  /** Vrai si ce compte a changé de mot de passe depuis moins de `ms`. */
  mdpRecent(uid: string, ms: number): boolean {
    const le = this.#mdpChange.get(uid);
    return le !== undefined && this.#horloge.maintenant() - le < ms;
  }

  changerEtat(uid: string, etat: EtatCompte): void {
    this.#magasin.requete('UPDATE comptes SET etat = ? WHERE uid = ?').run(etat, uid);
    if (etat === 'desactive') {
      this.fermer({ uid, code: 'auth/user-disabled', motif: 'desactivation' });
    } else if (etat === 'supprime') {
      this.fermer({ uid, code: 'auth/user-not-found', motif: 'suppression' });
    }
  }

  // ——— Connexions

  /**
   * Ouvre une nouvelle connexion ; `groupeId` choisit parmi les groupes du compte. `depuis` : la
   * connexion qui passe à ce compte sans mot de passe ; déconnecté, son appareil les perdra toutes.
   */
  async ouvrir(uid: string, groupeId?: string, depuis?: Identite): Promise<SessionOuverte> {
    const s = randomBytes(12).toString('base64url');
    // Le sursis d'un appareil déconnecté ne lui en ouvre pas une autre.
    if (depuis && !this.#vivante(depuis.s)) throw revoque();
    this.#magasin.requete('INSERT INTO connexions (s, uid) VALUES (?, ?)').run(s, uid);
    if (depuis) {
      const premiere = this.#premiere(depuis.s);
      this.#magasin.requete('INSERT INTO lignees (s, premiere) VALUES (?, ?)').run(s, premiere);
    }
    const qui = new Appelant(this.#magasin, { uid, s, groupeId: groupeId ?? '' });
    return this.#session(qui, groupeId ?? [...qui.groupes][0] ?? '');
  }

  /** Un jeton neuf pour la même connexion ; l'ancien reste bon, d'autres onglets s'en servent. */
  renouveler(qui: Appelant): Promise<SessionOuverte> {
    // Redevenu simple membre, un administrateur n'a plus que le groupe de sa fiche.
    const [sien = qui.groupeId] = qui.groupes;
    return this.#session(qui, qui.estDe(qui.groupeId) ? qui.groupeId : sien);
  }

  async #session(qui: Appelant, groupeId: string): Promise<SessionOuverte> {
    const maintenant = this.#horloge.maintenant();
    const { uid, role, s } = qui;
    const jeton = await new SignJWT({ uid, role, groupeId, s })
      .setProtectedHeader({ alg: 'HS256' })
      .setExpirationTime(Math.floor((maintenant + VIE_JETON_MS) / 1000))
      .sign(this.#cle);
    return { jeton, uid, role, groupeId };
  }

  /** Qui porte ce jeton ; refuse un jeton faux, trop vieux ou d'une connexion fermée. */
  async lireJeton(jeton: string, sonTour?: (uid: string) => Promise<void>): Promise<Appelant> {
    let identite: Identite;
    try {
      const options = { algorithms: ['HS256'], currentDate: new Date(this.#horloge.maintenant()) };
      identite = (await jwtVerify<Identite>(jeton, this.#cle, options)).payload;
    } catch (erreur) {
      if (!(erreur instanceof errors.JOSEError)) throw erreur;
      const expire = erreur instanceof errors.JWTExpired;
      throw expire ? new Refus(401, 'auth/id-token-expired', SESSION_FERMEE) : revoque();
    }
    const { uid, s } = identite;
    await sonTour?.(uid);
    const compte = this.compte(uid);
    if (compte?.etat === 'desactive') {
      throw new Refus(401, 'auth/user-disabled', 'Ce compte a été désactivé');
    }
    if (compte?.etat !== 'actif') {
      throw new Refus(401, 'auth/user-not-found', 'Ce compte a été supprimé');
    }
    if (!this.#ouverte(uid, s)) throw this.#raison(s) ?? revoque();
    return new Appelant(this.#magasin, identite);
  }

  #ouverte(uid: string, s: string): boolean {
    const connexion = this.#magasin
      .requete('SELECT revoqueeLe FROM connexions WHERE s = ? AND uid = ?')
      .get(s, uid);
    if (!connexion) return false;
    return connexion['revoqueeLe'] === null || (this.#sursis.get(s)?.fin ?? 0) > performance.now();
  }

  /** L'application était peut-être fermée quand sa connexion a fini : on lui dit encore pourquoi. */
  #raison(s: string): Refus | null {
    const reprise = this.#magasin.requete('SELECT uid, motif FROM reprises WHERE s = ?').get(s);
    const ligne = this.#magasin.requete('SELECT sid FROM appareils WHERE s = ?').get(s);
    const fiche = ligne && this.#magasin.champs('sessions', String(ligne['sid']));
    const fin = reprise ?? (fiche?.['revoquee'] === true ? fiche : null);
    if (!fin) return null;
    const [uid, motif] = [String(fin['uid']), fin['motif'] ?? 'appareil'];
    if (motif === 'appareil') {
      return new Refus(401, CODE_APPAREIL_DECONNECTE, APPAREIL_DECONNECTE);
    }
    const compte = this.compte(uid);
    // Parti depuis de ce groupe, il n'a plus par où y entrer.
    if (!repartANeuf(motif) || compte?.etat !== 'actif') return null;
    return refusRepris(this.#magasin, uid, motif, !!compte.mdp);
  }

  /** Ferme des connexions pour de bon, et prévient leurs flux. */
  fermer(fin: Fin): void {
    const { uid, s = null, sauf = null } = fin;
    this.#magasin
      .requete(
        `UPDATE connexions SET revoqueeLe = ?1
         WHERE uid = ?2 AND revoqueeLe IS NULL AND (?3 IS NULL OR s = ?3) AND (?4 IS NULL OR s <> ?4)`,
      )
      .run(this.#horloge.maintenant(), uid, s, sauf);
    this.#prevenir(fin);
  }

  /** Ferme ces connexions, et celles que leur appareil a ouvertes en passant d'un compte à l'autre. */
  fermerAvecSuites(fin: Fin): void {
    const { uid, s, sauf } = fin;
    const gardee = sauf && this.#premiere(sauf);
    const fermees = this.#magasin
      .requete('SELECT s FROM connexions WHERE uid = ? AND revoqueeLe IS NULL')
      .all(uid)
      .map((connexion) => connexion['s'] as string)
      .filter((une) => (s ? une === s : une !== sauf));
    this.fermer(fin);
    for (const premiere of new Set(fermees.map((une) => this.#premiere(une)))) {
      if (premiere === gardee) continue;
      fermees.push(...this.#fermerLignee(premiere, fin.motif ? 'mdp' : 'appareil'));
    }
    if (repartANeuf(fin.motif)) for (const une of fermees) this.#noterReprise(une, uid, fin.motif);
  }

  /** Rend les connexions qu'elle vient de fermer. */
  #fermerLignee(premiere: string, motif: 'appareil' | 'mdp'): string[] {
    const restent = this.#magasin
      .requete(
        `SELECT s, uid FROM connexions WHERE revoqueeLe IS NULL
         AND (s = ?1 OR s IN (SELECT s FROM lignees WHERE premiere = ?1))`,
      )
      .all(premiere) as unknown as { s: string; uid: string }[];
    for (const { s, uid } of restent) {
      this.fermer({ uid, s, code: 'auth/id-token-revoked' });
      this.#retirerFiche(s, motif);
    }
    return restent.map(({ s }) => s);
  }

  /**
   * À côté de la connexion, le compte qui l'a fait finir. Pas sur la fiche de l'appareil : il montrait
   * peut-être un autre groupe de la personne, dont les administrateurs la lisent.
   */
  #noterReprise(s: string, uid: string, motif: string): void {
    this.#magasin
      .requete('INSERT OR REPLACE INTO reprises (s, uid, motif) VALUES (?, ?, ?)')
      .run(s, uid, motif);
  }

  /** L'appareil ne compte plus parmi ceux du compte. */
  #retirerFiche(s: string, motif: string): void {
    const sid = this.#magasin.requete('SELECT sid FROM appareils WHERE s = ?').get(s)?.['sid'];
    if (typeof sid !== 'string' || !this.#magasin.lire('sessions', sid).exists) return;
    const data = { revoquee: true, revoqueeLe: HEURE_SERVEUR, motif };
    this.#magasin.ecrire([{ collection: 'sessions', id: sid, type: 'update', data }]);
  }

  /** La connexion, ouverte par un mot de passe, dont celle-ci descend. */
  #premiere(s: string): string {
    const ligne = this.#magasin.requete('SELECT premiere FROM lignees WHERE s = ?').get(s);
    return (ligne?.['premiere'] as string | undefined) ?? s;
  }

  #vivante(s: string): boolean {
    const ligne = this.#magasin.requete('SELECT revoqueeLe FROM connexions WHERE s = ?').get(s);
    return ligne?.['revoqueeLe'] === null;
  }

  #prevenir(fin: Fin): void {
    for (const prevenir of this.#surFin) prevenir(fin);
  }

  // ——— Appareils : chaque fiche `sessions` tient à la connexion qui l'a écrite.

  lierAppareil(sid: string, s: string): void {
    // Une connexion ne tient qu'à sa dernière fiche : en révoquer un reste n'y touche pas.
    this.#magasin.requete('DELETE FROM appareils WHERE s = ?').run(s);
    this.#magasin.requete('INSERT OR REPLACE INTO appareils (sid, s) VALUES (?, ?)').run(sid, s);
  }

  oublierAppareil(sid: string): void {
    this.#magasin.requete('DELETE FROM appareils WHERE sid = ?').run(sid);
  }

  /**
   * L'appareil est déconnecté : sa connexion ne vaudra plus jamais rien. Son flux ouvert vient de
   * lui porter la nouvelle ; il garde un instant pour la dire avant d'être coupé. `siennes` : les
   * connexions venues de cet appareil ; celles de ce compte qui n'ont plus de fiche partent avec lui.
   */
  revoquerAppareil(sid: string, uid: string, siennes: readonly string[] = []): void {
    for (const s of siennes) {
      const fiche = this.#magasin.requete('SELECT sid FROM appareils WHERE s = ?').get(s);
      if (!fiche) this.fermerAvecSuites({ uid, s, code: 'auth/id-token-revoked' });
    }
    this.#revoquerConnexion(sid);
  }

  /**
   * Entré par leur mot de passe dans les autres groupes de la personne, l'appareil reviendrait par eux.
   * `venues` : les connexions venues de lui ; `sauf` : celle qui le déconnecte, et ses suites.
   */
  fermerAilleurs(sid: string, uid: string, venues: readonly string[], sauf: string): void {
    const autres = new Set(this.delaPersonne(uid).map((compte) => compte.uid));
    autres.delete(uid);
    const celle = this.#magasin.requete('SELECT s FROM appareils WHERE sid = ?').get(sid)?.['s'];
    // Celle que l'on révoque emporte déjà ses suites, après avoir dit pourquoi.
    const gardees = [sauf, String(celle)].map((s) => this.#premiere(s));
    for (const s of venues) {
      const de = this.#magasin.requete('SELECT uid FROM connexions WHERE s = ?').get(s)?.['uid'];
      const premiere = this.#premiere(s);
      if (autres.has(String(de)) && !gardees.includes(premiere)) {
        this.#fermerLignee(premiere, 'appareil');
      }
    }
  }

  #revoquerConnexion(sid: string): void {
    const ligne = this.#magasin
      .requete('SELECT c.s, c.uid FROM appareils a JOIN connexions c ON c.s = a.s WHERE a.sid = ?')
      .get(sid) as { s: string; uid: string } | undefined;
    if (!ligne) return;
    const { s, uid } = ligne;
    const { changes } = this.#magasin
      .requete('UPDATE connexions SET revoqueeLe = ? WHERE s = ? AND revoqueeLe IS NULL')
      .run(this.#horloge.maintenant(), s);
    // Déjà fermée (mot de passe changé) : pas de sursis, il la rouvrirait un instant.
    if (changes === 0) return;
    this.#fermerLignee(this.#premiere(s), 'appareil');
    this.#sursis.set(s, { uid, fin: performance.now() + SURSIS_MS });
    setTimeout(() => {
      this.#sursis.delete(s);
      this.#prevenir({ uid, s, code: 'auth/id-token-revoked' });
    }, SURSIS_MS).unref();
  }
}
