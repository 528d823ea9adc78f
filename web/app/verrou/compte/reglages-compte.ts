import { Injectable, computed, effect, inject, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import {
  ATTENTE_ECHO_MS,
  type Attendus,
  CLES_ECRITES,
  COLLECTION_REGLAGES,
  type ReglagesEcrits,
  lireReglages,
  sansEchos,
} from '@commun/regles/acces/regles-compte';
import { attendre } from '../../partage/attendre';
import { Animations } from '../../plateforme/animations';
import { type AttenteReglages, ReglagesRetenus } from '../../plateforme/reglages-retenus';
import { Sons } from '../../plateforme/sons/sons';
import { Vibration } from '../../plateforme/vibration';
import { ReglagesRecus } from '../reglages-recus';
import { Verrou } from '../verrou';

/** Avant de renvoyer un changement que le réseau a perdu, de plus en plus tard. */
const REPRISE_MS = { premiere: 3_000, max: 60_000 };
const PRETS_MAX_MS = 1_500;
const PRETS_REGARD_MS = 60;

/** Tient le son, les animations, la vibration et la biométrie d'accord sur tous les appareils du compte. */
@Injectable({ providedIn: 'root' })
export class ReglagesCompte {
  private readonly k = inject(ClientDonnees);
  private readonly sons = inject(Sons);
  private readonly animations = inject(Animations);
  private readonly vibration = inject(Vibration);
  private readonly verrou = inject(Verrou);
  private readonly recus = inject(ReglagesRecus);
  private readonly retenus = inject(ReglagesRetenus);

  private readonly uid = computed(() => this.k.session()?.uid);
  private readonly doc = this.k.ecouterDocSelon(() => {
    const id = this.uid();
    return id ? { collection: COLLECTION_REGLAGES, id } : null;
  });

  private envoi = false;
  private reprise: ReturnType<typeof setTimeout> | undefined;
  private avantReprise = REPRISE_MS.premiere;
  private attendus: Attendus = {};
  private attendusDe = '';
  /** Le compte dont les réglages sont déjà arrivés. */
  private recuPour = '';
  private relecture: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    this.relireRetenus();
    this.sons.surReglage = (son) => this.ecrire({ son });
    this.animations.surReglage = (anim) => this.ecrire({ anim });
    this.vibration.surReglage = (vibration) => this.ecrire({ vibration });
    this.verrou.surBio = (bio) => this.ecrire({ bio });

    effect(() => {
      const [uid, doc] = [this.uid(), this.doc()];
      untracked(() => this.recevoir(uid, doc));
    });
    effect(() => {
      if (this.uid() && !this.k.horsLigne()) untracked(() => void this.envoyer());
    });
  }

  /** Se résout quand les réglages du compte sont arrivés, ou après 1,5 s. */
  async prets(): Promise<void> {
    const uid = this.uid();
    const limite = performance.now() + PRETS_MAX_MS;
    while (uid && uid === this.uid() && uid !== this.recuPour && performance.now() < limite) {
      await attendre(PRETS_REGARD_MS);
    }
  }

  /** Retient un changement fait sur cet appareil, et l'envoie dès que possible. */
  ecrire(partiel: ReglagesEcrits): void {
    this.retenus.noter(partiel);
    void this.envoyer();
  }

  private recevoir(uid: string | undefined, doc: object | null | undefined): void {
    clearTimeout(this.relecture);
    if (!uid || doc === undefined) return;
    const recus = lireReglages(doc);
    const retenus = this.retenus.attente;
    const attente = retenus?.uid === uid ? retenus.r : {};
    const { reglages, attendus } = sansEchos(recus, attente, this.attendusPour(uid), Date.now());
    this.attendus = attendus;
    if (reglages.son) this.sons.appliquer(reglages.son);
    if (reglages.anim) this.animations.appliquer(reglages.anim);
    if (reglages.vibration !== undefined) this.vibration.appliquer(reglages.vibration);

    const bioConnue = !('bio' in attente) && !attendus.bio;
    const bio = bioConnue ? recus.bio : undefined;
    this.recus.noter(uid, { bio, bioConnue, code: recus.code });
    this.recuPour = uid;

    // Ce qui ressemblait à un écho venait peut-être d'un autre appareil : rien d'autre ne le redira.
    if (Object.keys(attendus).length) {
      this.relecture = setTimeout(() => this.recevoir(uid, doc), ATTENTE_ECHO_MS + 1);
    }
  }

  private async envoyer(): Promise<void> {
    const { attente } = this.retenus;
    if (!attente || attente.uid !== this.uid() || this.envoi) return;
    this.envoi = true;
    clearTimeout(this.reprise);
    const { uid, r } = attente;
    const avant = this.doc();
    const data = { ...r, majLe: HEURE_SERVEUR };
    try {
      await this.k.ecrire([
        { collection: COLLECTION_REGLAGES, id: uid, type: 'set', merge: true, data },
      ]);
      if (uid === this.uid()) this.attendreEchos(uid, r);
      this.retirerDeLAttente(attente);
      this.avantReprise = REPRISE_MS.premiere;
      // Le document envoyé revient souvent avant la réponse : le relire lève l'attente.
      if (this.doc() !== avant) this.recevoir(this.uid(), this.doc());
    } catch (erreur) {
      // Sans réseau, le changement attend ; refusé par le serveur, il ne passera jamais.
      const { code } = erreur as { code?: string };
      if (code && code !== 'reseau') this.retirerDeLAttente(attente);
      else this.reprendrePlusTard();
    }
    this.envoi = false;
    if (this.retenus.attente !== attente && !this.k.horsLigne()) void this.envoyer();
  }

  /** Une requête perdue ne met pas l'application hors ligne : rien d'autre ne la renverrait. */
  private reprendrePlusTard(): void {
    this.reprise = setTimeout(() => {
      if (!this.k.horsLigne()) void this.envoyer();
    }, this.avantReprise);
    this.avantReprise = Math.min(2 * this.avantReprise, REPRISE_MS.max);
  }

  private attendreEchos(uid: string, envoyes: ReglagesEcrits): void {
    const attendus = this.attendusPour(uid);
    const fin = Date.now() + ATTENTE_ECHO_MS;
    for (const cle of CLES_ECRITES) {
      if (cle in envoyes) attendus[cle] = { v: JSON.stringify(envoyes[cle]), fin };
    }
  }

  private attendusPour(uid: string): Attendus {
    if (uid !== this.attendusDe) {
      this.attendus = {};
      this.attendusDe = uid;
    }
    return this.attendus;
  }

  /** Ne garde que ce qui a encore changé pendant l'envoi. */
  private retirerDeLAttente(envoyee: AttenteReglages): void {
    const { attente } = this.retenus;
    if (attente?.uid !== envoyee.uid) return;
    const { uid, r } = attente;
    const restent = CLES_ECRITES.filter(
      (cle) => cle in r && JSON.stringify(r[cle]) !== JSON.stringify(envoyee.r[cle]),
    );
    const reste = Object.fromEntries(restent.map((cle) => [cle, r[cle]]));
    this.retenus.garder(restent.length ? { uid, r: reste } : null);
  }

  /** Ce que l'appareil gardait a pu être abîmé, ou écrit par une autre version. */
  private relireRetenus(): void {
    const { attente } = this.retenus;
    if (!attente) return;
    const { uid } = attente;
    const r = lireReglages(attente.r);
    delete r.code;
    this.retenus.garder(typeof uid === 'string' ? { uid, r } : null);
  }
}
