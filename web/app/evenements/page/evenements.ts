/*
 * Runs the events page: it holds the list state, decides whether an event sheet or a form lies on
 * top, and brings their results back into the page. URL parameters can open either of them, the
 * sheet waiting until the space is ready. Opening one clears the other, so the two signals are not
 * both filled. After a save, the list and the calendar move to the event's date, then a success
 * message appears, sometimes with a shortcut for writing to the members.
 */
import { Component, effect, inject, signal, untracked, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { compteEncoreOuvert } from '@commun/donnees/ce-compte';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import type { Evenement } from '@commun/regles/enregistrements';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { surParametreUrl } from '../../partage/parametre-url';
import { Plateforme } from '../../plateforme/plateforme';
import { CalendrierEvenements } from '../calendrier/calendrier-evenements';
import { type EvenementEnregistre, FormEvenement } from '../formulaire/form-evenement';
import { VoletEvenement } from '../volet/volet-evenement';
import { AnnoncesPrevues } from './annonces-prevues';
import { CartesEvenements } from './cartes-evenements';
import { ListeEvenements, type VueMobile } from './liste-evenements';
import { TableauEvenements } from './tableau-evenements';

const CLE_CALENDRIER = 'wonsara_evt_cal';
const ERREUR_MS = 5_000;

interface FicheOuverte {
  id: string;
  /** Elle s'ouvre sur la saisie d'une participation. */
  participer: boolean;
}

interface FormulaireOuvert {
  edition: Evenement | null;
  /** Le jour proposé, AAAA-MM-JJ. */
  date: string | null;
  /**
   * Remembers that the edited event's sheet was open, so that closing the form brings it back.
   */
  depuisVolet: boolean;
}

/** Les événements du groupe ; une fiche ou un formulaire s'ouvre par-dessus, jamais les deux. */
@Component({
  selector: 'w-evenements',
  imports: [
    ...[Aimant, AnnoncesPrevues, CalendrierEvenements, CartesEvenements, Cascade, Choix],
    ...[EnteteGestion, Fleches, FormEvenement, Icone, OutilsColles, Suivi, TableauEvenements],
    VoletEvenement,
  ],
  templateUrl: './evenements.html',
  styleUrl: './evenements.css',
})
export class Evenements {
  protected readonly g = inject(EspaceGestion);
  private readonly plateforme = inject(Plateforme);
  private readonly routeur = inject(Router);
  private readonly encoreOuvert = compteEncoreOuvert();
  protected readonly l = new ListeEvenements();
  protected readonly large = ecranLarge();
  private readonly calendrier = viewChild(CalendrierEvenements);

  protected readonly vues: readonly (readonly [VueMobile, string])[] = [
    ['avenir', 'À venir'],
    ['passes', 'Passés'],
    ['cal', 'Calendrier'],
  ];
  /**
   * Any stored value other than '1', or none at all, starts with the calendar hidden.
   */
  protected readonly calVisible = signal(lireCle(CLE_CALENDRIER) === '1');

  protected readonly volet = signal<FicheOuverte | null>(null);
  protected readonly form = signal<FormulaireOuvert | null>(null);
  /** Demandée par l'adresse, avant que les listes soient là. */
  private readonly voletDemande = signal<FicheOuverte | null>(null);

  constructor() {
    // A creation request is handled at once, since an empty form needs no list; the 'evt'
    // parameter below is merely stored for the effect.
    surParametreUrl('creer', (_, parametres) => this.creer(parametres.get('date')));
    surParametreUrl('evt', (id, parametres) =>
      this.voletDemande.set({ id, participer: parametres.get('participer') === '1' }),
    );
    // Runs again when a request arrives or when the space becomes ready, whichever comes last. The
    // request is emptied before the sheet opens, so it is served once; untracked keeps whatever is
    // read while opening from becoming a dependency of the effect.
    effect(() => {
      const demande = this.voletDemande();
      if (!demande || !this.g.pret()) return;
      untracked(() => {
        this.voletDemande.set(null);
        this.ouvrir(demande.id, demande.participer);
      });
    });
  }

  protected ouvrir(id: string, participer = false): void {
    this.form.set(null);
    this.volet.set({ id, participer });
  }

  protected fermerVolet(dit: string | null): void {
    this.volet.set(null);
    if (dit) this.plateforme.succes(dit);
  }

  protected creer(date: string | null = null): void {
    // For a manager in a writable space this expression is false and the form opens; otherwise it
    // holds the text to show.
    const refus = !this.g.estGestion
      ? "Action réservée à l'administrateur"
      : this.g.lectureSeule() && this.g.texteLectureSeule();
    if (refus) return this.plateforme.erreur(refus, ERREUR_MS);
    this.volet.set(null);
    this.form.set({ edition: null, date, depuisVolet: false });
  }

  protected modifierEvt(id: string): void {
    const edition = this.l.tous().find((e) => e.id === id);
    if (!edition || !this.g.estGestion || this.g.lectureSeule()) return;
    // Must be read before the sheet is cleared on the next line. It is true just when the open
    // sheet shows this same event, not another one.
    const depuisVolet = this.volet()?.id === id;
    this.volet.set(null);
    this.form.set({ edition, date: null, depuisVolet });
  }

  protected fermerForm(enregistre: EvenementEnregistre | null): void {
    // The state is copied before being cleared, because the return to the sheet depends on it.
    // That return happens whether or not something was saved; a null result then stops here, with
    // no move and no message.
    const form = this.form();
    this.form.set(null);
    if (form?.depuisVolet && form.edition) this.ouvrir(form.edition.id);
    if (!enregistre) return;
    const { id, date, dit, reporte } = enregistre;
    // Rangé hors de ce que la page montre, il passerait pour perdu, et se saisirait une seconde fois.
    this.l.montrer(date);
    // The calendar may not be rendered, in which case there is nothing to move.
    this.calendrier()?.allerAu(date);
    // The shortcut is offered for a postponed event, and provided the group has the messages
    // function.
    const prevenir = reporte && this.g.fonctions().messages;
    this.plateforme.succes(dit, prevenir ? { geste: this.prevenir(id) } : {});
  }

  /** Écrire aux membres à propos de cet événement, même si un autre vient avant lui. */
  private prevenir(id: string) {
    // The group is fixed when the message is shown, since the person may switch group before
    // pressing the button. On pressing, a closed account does nothing, another group gives an
    // error, and the same group leads to the page with the event in its parameters.
    const groupeId = this.g.groupeId();
    const faire = () => {
      if (!this.encoreOuvert()) return;
      if (this.g.groupeId() === groupeId)
        void this.routeur.navigate(['/g/rappels'], {
          queryParams: { evt: id, groupeEvt: groupeId },
        });
      else this.plateforme.erreur("Cet événement est celui d'un autre groupe", ERREUR_MS);
    };
    return { nom: 'Prévenir les membres', faire };
  }

  protected choisirAnnee({ target }: Event): void {
    const { value } = target as HTMLSelectElement;
    // The empty option means no year filter. It is tested first because Number('') would give 0, a
    // year.
    this.l.annee.set(value ? Number(value) : null);
  }

  /** Il garde son mois tant qu'il est caché, et revient au mois courant en reparaissant. */
  protected basculerCal(): void {
    this.calVisible.update((visible) => !visible);
    ecrireCle(CLE_CALENDRIER, this.calVisible() ? '1' : '0');
    // Runs after the toggle, so it applies when the calendar has just become visible, not when it
    // is being hidden.
    if (this.calVisible()) this.calendrier()?.aujourdhui();
  }
}
