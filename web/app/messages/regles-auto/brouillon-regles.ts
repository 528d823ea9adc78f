/*
 * Keeps the edited rules of the automatic reminders as a draft and saves them after a short pause.
 * Each change rebuilds the draft and restarts a timer; when it fires, the rules are checked, then
 * written to the group they were edited for. The rules shown come from the draft, else from those
 * just sent, else from the group itself. Leaving the panel or changing group sends a pending draft
 * at once, after the write in progress. Effects drop a draft that no longer differs and plan it
 * again when writing becomes possible.
 */
import { DestroyRef, computed, effect, inject, signal, untracked } from '@angular/core';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { AvisCourant } from '@commun/kit/avis';
import type { Groupe } from '@commun/regles/enregistrements';
import {
  type RappelAuto,
  type RegleRappelAuto,
  type ReglesRappelAuto,
  type TypeRappelAuto,
  erreurReglesRappel,
  rappelAutoAEnregistrer,
  reglesChangees,
  reglesRappelAuto,
  texteReglesAuto,
} from '@commun/regles/messages/rappels-auto';
import { nomComplet } from '@commun/regles/personnes/noms';
import { EcritureEspacee } from '../../etat/gestion/ecriture-espacee';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

const ATTENTE_MS = 800;
const ENREGISTREMENT_IMPOSSIBLE = {
  'permission-denied': "Accès refusé : votre compte n'a pas le droit de faire cette modification",
  autre: 'Enregistrement impossible',
};

/** Les règles en train de changer, et le groupe à qui elles sont. */
interface Brouillon {
  /**
   * Kept with the rules so that a late write still reaches this group once another one is open.
   */
  groupe: Groupe;
  regles: ReglesRappelAuto;
}

/**
 * Serves as a version mark: a different value means the group has come back from the server with
 * newer rules.
 */
const derniereMaj = (groupe: Groupe | null | undefined) =>
  (groupe?.rappelAuto as Partial<RappelAuto> | null | undefined)?.majLe;

/**
 * Les règles des rappels automatiques, qui s'enregistrent seules peu après le dernier changement. Le
 * panneau fermé, le groupe changé ou la page cachée entre-temps, elles partent tout de suite.
 */
export class BrouillonRegles {
  private readonly g = inject(EspaceGestion);
  private readonly avis = inject(AvisCourant);
  private readonly ecritures = new EcritureEspacee();

  private readonly brouillon = signal<Brouillon | null>(null);
  private readonly _etat = signal<{ texte: string; erreur: boolean } | null>(null);
  /** Ce qu'est devenu le dernier enregistrement. */
  readonly etat = this._etat.asReadonly();
  private readonly _envoi = signal(false);
  readonly envoi = this._envoi.asReadonly();

  readonly enregistrees = computed(() => reglesRappelAuto(this.g.groupe()));
  /** Envoyées au serveur : elles valent pour enregistrées jusqu'à ce que le groupe revienne avec elles. */
  private readonly envoyees = signal<Brouillon | null>(null);
  /**
   * The sent rules stand in as long as the open group is the one they were sent for and its majLe
   * has not moved. Comparing with the stale group instead would make a change followed by its
   * reverse look like no change at all.
   */
  private readonly connues = computed(() => {
    const [groupe, envoyees] = [this.g.groupe(), this.envoyees()];
    const enRoute =
      envoyees?.groupe.id === groupe?.id && derniereMaj(envoyees?.groupe) === derniereMaj(groupe);
    return envoyees && enRoute ? envoyees.regles : this.enregistrees();
  });
  readonly regles = computed(() => this.brouillon()?.regles ?? this.connues());
  readonly modifiees = computed(() => reglesChangees(this.brouillon()?.regles, this.connues()));
  readonly bloque = computed(() => this.g.lectureSeuleRole || this.g.lectureSeule());

  /**
   * Defined only while a save is waiting, which is how partir knows whether there is something to
   * send.
   */
  private minuteur: ReturnType<typeof setTimeout> | undefined;
  /**
   * The latest write started, so that a departure can queue behind it.
   */
  private ecriture: Promise<unknown> = Promise.resolve();
  private ferme = false;

  constructor() {
    let groupeId = untracked(this.g.groupeId);
    effect(() => {
      const groupe = this.g.groupe();
      untracked(() => {
        // A group that is momentarily absent does not count as a change: the draft waits.
        if (groupe && groupe.id !== groupeId) {
          groupeId = groupe.id;
          // Must come before the draft is emptied, since partir reads it on the spot.
          this.partir();
          this.brouillon.set(null);
          this._etat.set(null);
        }
      });
    });
    effect(() => {
      const brouillon = this.brouillon();
      // Also runs right after a send: the sent rules become the known ones, so the draft equals
      // them and goes away.
      if (!brouillon || reglesChangees(brouillon.regles, this.connues())) return;
      this.brouillon.set(null);
      // La réponse s'était perdue, pas l'enregistrement.
      if (untracked(this._etat)?.erreur) this._etat.set(null);
    });
    // Le réseau revient : ce qui attendait part.
    effect(() => {
      // The rules are read untracked: the effect answers to the unblocking, not to each edit,
      // which plans its own save.
      if (!this.bloque() && untracked(this.modifiees)) this.planifier();
    });
    inject(DestroyRef).onDestroy(() => {
      // Set before leaving, so that an error met from here on is shown as a notice.
      this.ferme = true;
      this.partir();
    });
  }

  changer(type: TypeRappelAuto, changement: Partial<RegleRappelAuto>): void {
    const groupe = this.g.groupe();
    if (!groupe || this.bloque()) return;
    // Starts from the rules on screen, draft included, so quick changes add up instead of
    // replacing one another.
    const regles = this.regles();
    const regle = { ...regles[type], ...changement };
    this.brouillon.set({ groupe, regles: { ...regles, [type]: regle } });
    this.planifier();
  }

  /** N'attend plus : la personne s'en va. */
  partir(): void {
    if (!this.minuteur) return;
    this.oublierMinuteur();
    // Captured now, because the caller may clear the draft before the previous write ends.
    const brouillon = this.brouillon();
    void this.ecriture.then(() => this.ecrire(brouillon, true));
  }

  /** `seul` : l'enregistrement automatique, qui n'interrompt personne. */
  enregistrer(seul: boolean): void {
    this.oublierMinuteur();
    // One save at a time: while a write is under way, the request is put off by ATTENTE_MS.
    if (this.envoi()) return this.planifier();
    if (seul && !this.modifiees()) return;
    void this.ecrire(this.brouillon(), seul);
  }

  private planifier(): void {
    // Restarting the wait groups the changes: edits at 0 and 500 ms give a single save at 1300 ms.
    this.oublierMinuteur();
    this.minuteur = setTimeout(() => this.enregistrer(true), ATTENTE_MS);
  }

  private oublierMinuteur(): void {
    clearTimeout(this.minuteur);
    this.minuteur = undefined;
  }

  private ecrire(brouillon: Brouillon | null, seul: boolean): Promise<void> {
    const ecriture = this.ecrireMaintenant(brouillon, seul);
    this.ecriture = ecriture;
    return ecriture;
  }

  private async ecrireMaintenant(brouillon: Brouillon | null, seul: boolean): Promise<void> {
    const ouvert = this.g.groupe();
    // The draft's own group is used only when another is open; otherwise the open one, which is
    // more recent.
    const groupe = brouillon && brouillon.groupe.id !== ouvert?.id ? brouillon.groupe : ouvert;
    if (!groupe) return;
    // While the panel is open, the draft stays and leaves once unblocked. Once closed, nothing
    // will retry it, so the person is told.
    if (this.bloque()) {
      if (this.ferme) this.echouer(this.g.texteLectureSeule(), seul);
      return;
    }
    // The known rules describe the open group, so for another group the base is read from its own
    // record.
    const avant = groupe === ouvert ? this.connues() : reglesRappelAuto(groupe);
    // With no draft, a save asked for by hand writes the known rules again.
    const regles = brouillon?.regles ?? avant;
    const faute = erreurReglesRappel(regles);
    if (faute) return this.echouer(faute, seul);

    const profil = this.g.profil();
    const auteur = {
      uid: this.g.uid,
      nom: profil && (profil.prenom || profil.nom) ? nomComplet(profil) : '',
      fuseau: Intl.DateTimeFormat().resolvedOptions().timeZone,
    };
    const rappelAuto = rappelAutoAEnregistrer(regles, avant, auteur);
    this._envoi.set(true);
    // Telles qu'elles partent, avec leur semaine de départ : le changement suivant ne doit pas la décaler.
    const { cotisation, evenement } = rappelAuto;
    this.envoyees.set({ groupe, regles: { cotisation, evenement } });
    const texte = texteReglesAuto(regles);
    try {
      const data = { rappelAuto };
      await this.ecritures.ecrire(
        [{ collection: 'groupes', id: groupe.id, type: 'update', data }],
        { texte, groupeId: groupe.id, seul },
      );
    } catch (cause) {
      // The rules did not arrive, so they must stop passing for saved. The effect has meanwhile
      // dropped the draft, which is restored unless a newer one exists.
      this.envoyees.set(null);
      // Changées de nouveau pendant l'envoi, elles restent comme la personne les veut.
      if (groupe.id === this.g.groupe()?.id) this.brouillon.update((b) => b ?? brouillon);
      return this.echouer(texteErreurAppel(cause, ENREGISTREMENT_IMPOSSIBLE), seul);
    } finally {
      this._envoi.set(false);
    }
    this._etat.set({
      texte: seul ? '✓ Enregistré automatiquement' : '✓ Enregistré',
      erreur: false,
    });
    if (!seul) this.avis.succes(texte);
  }

  private echouer(texte: string, seul: boolean): void {
    this._etat.set({ texte: `⚠ ${texte}`, erreur: true });
    // Le panneau fermé, sa ligne d'état ne se lit plus.
    if (!seul || this.ferme) this.avis.erreur(texte, 5_000);
  }
}
