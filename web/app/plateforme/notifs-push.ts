import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import {
  type GreffonNotifications,
  essayerNatif,
  estLocal,
  estNatif,
  greffons,
  nomPlateforme,
  retirerEcoute,
} from '@commun/donnees/pont-natif';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { ecrireCle, heureServeur, lireCle } from '@commun/donnees/stockage';
import type { Ecriture } from '@commun/regles/collections';
import { idRappelValide } from '../partage/depart';
import { hacherSha256 } from '../partage/empreinte';
import { abonnement, abonner, adresseNative, texteEchec } from './adresse-push';
import { estIOS } from './appareil';
import {
  type ConseilPush,
  type InscriptionPush,
  type PermissionPush,
  conseilPush,
  obstacleDe,
} from './conseil-push';

/** La dernière adresse que la coque native a fait écrire d'ici. */
const CLE_NATIF = 'wonsara_jeton_natif';
const APPAREIL_MAX = 160;
const ERREUR_MAX = 300;
const CANAL = {
  id: 'wonsara',
  name: 'Wonsara',
  description: 'Rappels, messages et paiements',
  importance: 4,
  visibility: 1,
};

type Ecrire = (ops: Ecriture[]) => Promise<void>;

/** Pour qui cet appareil s'inscrit, et d'où. */
interface Tentative {
  uid: string;
  membreId: string;
  groupeId: string | null;
  appareil: string;
  installee: boolean;
}

const arret = (etape: string): InscriptionPush => ({ ok: false, etape, erreur: null });
const effacement = (id: string): Ecriture => ({
  collection: 'jetonsPush',
  id,
  type: 'delete',
});

/** Les notifications sur cet appareil : la permission, l'adresse donnée au serveur, et ce qui bloque. */
@Injectable({ providedIn: 'root' })
export class NotificationsPush {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);

  /** Un écran peut y noter l'accord que la personne vient de donner autrement. */
  readonly permission = signal<PermissionPush>('default');
  private readonly _inscription = signal<InscriptionPush | null>(null);
  readonly inscription = this._inscription.asReadonly();
  /** Avance quand un compte coupe ou rétablit ses notifications ici. */
  private readonly choix = signal(0);
  /** Tenue une fois la permission connue. */
  readonly pret: Promise<void>;

  constructor() {
    const natif = this.pushNatif();
    this.permission.set(this.lirePermission());
    this.pret = natif
      ? essayerNatif(() => natif.verifier?.()).then((r) => this.noterNative(r?.receive))
      : Promise.resolve();
    if (natif) this.ouvrirRappelsTouches(natif);
    // Sinon un téléphone prêté montrerait encore les montants de la personne d'avant.
    const partir = async (_: unknown, ecrire: Ecrire) => {
      this._inscription.set(null);
      await this.retirerAdresse(ecrire);
      // La personne suivante, déjà là, a pu reprendre l'adresse.
      if (this.k.session()) return;
      // Hors ligne, le serveur n'en a rien su et enverrait encore : l'appareil ne reçoit plus.
      if (natif) await natif.desinscrire?.();
      else await (await abonnement())?.unsubscribe();
    };
    this.k.menages.add(partir);
    inject(DestroyRef).onDestroy(() => this.k.menages.delete(partir));
  }

  /** Ce qui rend les notifications impossibles ici ; vide quand rien ne l'empêche. */
  obstacle(): string {
    return obstacleDe({
      natif: estNatif(),
      greffon: this.pushNatif() !== null,
      serviceWorker: 'serviceWorker' in navigator,
      notifications: 'Notification' in globalThis,
      pushManager: 'PushManager' in globalThis,
    });
  }

  /** La personne a coupé les notifications de ce compte sur cet appareil. */
  coupees(uid: string): boolean {
    this.choix();
    return lireCle(cleCoupees(uid)) === '1';
  }

  /** Les notifications de ce compte arrivent-elles ici ? */
  actives(uid: string): boolean {
    if (estNatif() && !this.pushNatif()) return true;
    if (this.permission() !== 'granted' || this.obstacle() || this.coupees(uid)) return false;
    return this.inscription()?.ok !== false;
  }

  bandeau(): ConseilPush | null {
    return conseilPush({
      obstacle: this.obstacle(),
      permission: this.permission(),
      inscription: this.inscription(),
      ios: estIOS(),
      installee: estInstallee(),
    });
  }

  /** Demande la permission, si la personne n'a jamais répondu. */
  async demander(): Promise<PermissionPush> {
    const natif = this.pushNatif();
    if (natif) {
      if (this.permission() === 'default') {
        const reponse = await essayerNatif(() => natif.demander?.());
        if (reponse) this.noterNative(reponse.receive);
      }
      return this.permission();
    }
    if (!this.obstacle() && this.lirePermission() === 'default') {
      // Un refus de demander laisse la permission comme elle est.
      await Notification.requestPermission().catch(() => undefined);
    }
    this.permission.set(this.lirePermission());
    return this.permission();
  }

  /** Rétablit les notifications du compte ici, et inscrit l'appareil. */
  async activer(uid: string, groupeId?: string | null): Promise<InscriptionPush> {
    this.noterCoupees(uid, false);
    const obstacle = this.obstacle();
    if (obstacle) return arret(obstacle);
    const permission = await this.demander();
    if (permission !== 'granted') return arret(`permission-${permission}`);
    return this.inscrire(uid, groupeId);
  }

  /** Donne au serveur l'adresse de cet appareil. Ne lève jamais : l'échec est dans la réponse. */
  async inscrire(membreId: string, groupeId?: string | null): Promise<InscriptionPush> {
    const uid = this.k.session()?.uid ?? '';
    const refus = this.refusDe(uid);
    if (refus) return arret(refus);
    const tentative: Tentative = {
      uid,
      membreId: String(membreId),
      groupeId: groupeId ? String(groupeId) : null,
      appareil: navigator.userAgent.slice(0, APPAREIL_MAX),
      installee: estInstallee(),
    };
    this.permission.set(this.lirePermission());
    const permission = this.permission();
    const obstacle = this.obstacle();
    if (obstacle) return this.noterEtape(tentative, obstacle);
    if (permission !== 'granted') return this.noterEtape(tentative, `permission-${permission}`);
    try {
      const natif = this.pushNatif();
      const etape = natif
        ? await this.inscrireNatif(tentative, natif)
        : await this.inscrireWeb(tentative);
      return this.noterEtape(tentative, etape);
    } catch (cause) {
      return this.noterEtape(tentative, 'erreur', texteEchec(cause).slice(0, ERREUR_MAX));
    }
  }

  /** Coupe les notifications de ce compte sur cet appareil. */
  async couper(uid: string): Promise<void> {
    this.noterCoupees(uid, true);
    this._inscription.set(null);
    try {
      await this.retirerAdresse((ops) => this.k.ecrire(ops));
      await this.pushNatif()?.desinscrire?.();
    } catch {
      // La marque suffit : cet appareil ne s'inscrira plus.
    }
  }

  private pushNatif(): GreffonNotifications | null {
    return greffons().Notifications ?? null;
  }

  private noterNative(reponse: string | undefined): void {
    this.permission.set(reponse === 'granted' || reponse === 'denied' ? reponse : 'default');
  }

  private lirePermission(): PermissionPush {
    if (this.pushNatif()) return this.permission();
    return 'Notification' in globalThis ? Notification.permission : 'absente';
  }

  private noterCoupees(uid: string, coupees: boolean): void {
    ecrireCle(cleCoupees(uid), coupees ? '1' : null);
    this.choix.update((n) => n + 1);
  }

  /** Pourquoi cet appareil ne s'inscrit pas pour ce compte ; vide quand il le peut. */
  private refusDe(uid: string): string {
    if (!uid || this.k.session()?.uid !== uid) return 'session';
    return this.coupees(uid) ? 'coupees' : '';
  }

  private ouvrirRappelsTouches(natif: GreffonNotifications): void {
    const ecoute = essayerNatif(() =>
      natif.ecouter?.('pushNotificationActionPerformed', (e) => {
        const rappel = e?.notification?.data?.rappel;
        if (typeof rappel !== 'string' || !idRappelValide(rappel)) return;
        void this.routeur.navigate(['/rappel', rappel]);
      }),
    );
    inject(DestroyRef).onDestroy(() => void retirerEcoute(ecoute));
  }

  private async inscrireNatif(
    tentative: Tentative,
    greffon: GreffonNotifications,
  ): Promise<string> {
    const natif = nomPlateforme() === 'ios' ? 'ios' : 'android';
    if (natif === 'android') {
      const etat = await greffons().EtatPush?.pret?.();
      if (etat?.pret !== true) return 'firebase-absent';
      await essayerNatif(() => greffon.creerCanal?.(CANAL));
    }
    const jeton = await adresseNative(greffon);
    if (!jeton) return 'jeton-vide';
    const id = await this.ranger(tentative, JSON.stringify({ natif, jeton }), { natif });
    const ancien = lireCle(CLE_NATIF);
    if (ancien && ancien !== id) await this.k.ecrire([effacement(ancien)]).catch(() => undefined);
    ecrireCle(CLE_NATIF, id);
    return 'ok';
  }

  private async inscrireWeb(tentative: Tentative): Promise<string> {
    if (estLocal() && !(await navigator.serviceWorker.getRegistration())) return 'serveur-local';
    const abonne = await abonner(async () => {
      const { cle } = await this.k.appel<{ cle: string }>('GET', '/api/push/cle');
      return cle;
    });
    const adresse = JSON.stringify(abonne);
    if (!adresse) return 'jeton-vide';
    await this.ranger(tentative, adresse);
    return 'ok';
  }

  private async ranger(
    { uid, membreId, groupeId, appareil, installee }: Tentative,
    token: string,
    natif: { natif?: string } = {},
  ): Promise<string> {
    const id = await hacherSha256(token);
    const appareilId = this.k.idAppareil();
    const data = {
      token,
      membreId,
      uid,
      groupeId,
      appareil,
      appareilId,
      installee,
      ...natif,
      majLe: heureServeur(),
    };
    // La personne a pu partir, ou couper, pendant que l'appareil cherchait son adresse.
    if (!this.refusDe(uid)) {
      await this.k.ecrire([{ collection: 'jetonsPush', id, type: 'set', data }]);
    }
    return id;
  }

  /** Retient l'issue, et la laisse au serveur pour comprendre les appareils muets. */
  private noterEtape(
    { uid, membreId, groupeId, appareil, installee }: Tentative,
    etape: string,
    erreur: string | null = null,
  ): InscriptionPush {
    const refus = this.refusDe(uid);
    if (refus) return arret(refus);
    const inscription = { ok: etape === 'ok', etape, erreur };
    this._inscription.set(inscription);
    if (etape !== 'serveur-local') {
      const permission = this.permission();
      const data = {
        membreId,
        groupeId,
        etape,
        erreur,
        appareil,
        installee,
        permission,
        le: heureServeur(),
      };
      this.k
        .ecrire([{ collection: 'diagnosticsPush', id: uid, type: 'set', data }])
        .catch(() => undefined);
    }
    return inscription;
  }

  /** Le serveur n'a plus où joindre cet appareil. */
  private async retirerAdresse(ecrire: Ecrire): Promise<void> {
    if (this.pushNatif()) {
      const id = lireCle(CLE_NATIF);
      if (id) await ecrire([effacement(id)]);
      ecrireCle(CLE_NATIF, null);
      return;
    }
    const abonne = await abonnement();
    if (abonne) await ecrire([effacement(await hacherSha256(JSON.stringify(abonne)))]);
  }
}

const cleCoupees = (uid: string): string => `wonsara_notifs_coupees_${uid}`;
