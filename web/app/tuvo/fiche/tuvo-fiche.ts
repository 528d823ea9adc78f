/*
 * Runs the help sheet: it works out which page or panel is on screen, offers its tour and
 * questions, searches the help, and hands typed or spoken questions to the guide service. Most of
 * what it shows is computed from GuideTuvo, the inputs and the typed text, so it follows a page
 * change by itself. Closing by fermer leaves time for the exit animation, while going to another
 * page closes at once, navigates, then asks the guide to open the sheet again.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Router } from '@angular/router';
import { TextesApp } from '@commun/donnees/textes-app';
import { sansAnimation } from '@commun/kit/directives/mouvement';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { TuvoConversation } from '../conversation/tuvo-conversation';
import { SilenceTuvo } from '../conversation/silence-tuvo';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { type IdAide, type IdPage, cheminPage, estVolet } from '../../guide/pages-tuvo';
import { chercherFaq } from '../../guide/textes-aide';
import { etapesVisibles } from '../visite/cibles';
import { QuestionsTuvo, type QuestionPlacee } from './questions-tuvo';

/**
 * Skipped when animations are off; otherwise the guide closes the sheet only after this delay.
 */
const SORTIE_MS = 240;
/** La page d'arrivée se montre, puis l'aide revient par-dessus. */
const ROUVRIR_MS = 280;

/** La fenêtre du guide : la visite de la page, ses questions, et l'assistant du groupe. */
@Component({
  selector: 'w-tuvo-fiche',
  imports: [Icone, Modale, QuestionsTuvo, SilenceTuvo, TuvoConversation],
  templateUrl: './tuvo-fiche.html',
  styleUrl: './tuvo-fiche.css',
})
export class TuvoFiche {
  protected readonly guide = inject(GuideTuvo);
  protected readonly textes = inject(TextesApp);
  private readonly router = inject(Router);
  private readonly champ = viewChild<ElementRef<HTMLInputElement>>('champ');
  /**
   * Required, so the button must be in the template under no condition: focus falls back on it.
   */
  private readonly croix = viewChild.required<ElementRef<HTMLButtonElement>>('croix');

  readonly gestion = input(false);
  /**
   * The code here compares it only with superviseur, who loses the reglages page and has a fixed
   * address for messages.
   */
  readonly role = input('membre');
  /** Le texte de la question à déplier en ouvrant. */
  readonly question = input<string>();

  // ——— Ce qui est tapé

  protected readonly longueur = 500;
  protected readonly terme = signal('');
  /**
   * Dictated words are shown without entering terme, so they do not start a search while being
   * heard.
   */
  protected readonly saisie = computed(() =>
    this.guide.ecoute() ? this.guide.dictee() : this.terme(),
  );
  /**
   * Spaces around the text do not count: " a " has length 1 and is no search, "ab" is one.
   */
  protected readonly enRecherche = computed(() => this.terme().trim().length >= 2);

  // ——— La page à l'écran

  private readonly pages = computed(() =>
    this.guide
      .pagesPermises(this.gestion())
      .filter((id) => id !== 'reglages' || this.role() !== 'superviseur'),
  );
  /**
   * Panels are checked one by one, pages against the filtered list. A superviseur on reglages
   * therefore gets null, as if no help were asked for.
   */
  private readonly idOuvert = computed(() => {
    const { guide } = this;
    const id = guide.aide();
    if (!id) return null;
    const permise = estVolet(id)
      ? guide.aidePermise(this.gestion(), id)
      : this.pages().includes(id);
    return permise ? id : null;
  });
  protected readonly dansVolet = computed(() => estVolet(this.idOuvert()));
  /**
   * Null without a permitted page, undefined when the guide has no text for it; readers must
   * accept both.
   */
  protected readonly pageOuverte = computed(() => {
    const id = this.idOuvert();
    return id && this.guide.contenu().pages[id];
  });
  /** Les textes du guide sont arrivés. */
  protected readonly connu = computed(() => Object.keys(this.guide.contenu().pages).length > 0);
  /** Change avec la page dessous : ses listes arrivent parfois après l'aide. */
  private readonly dessous = signal({});
  /**
   * Reading dessous makes the steps recompute when the DOM below changes, which signals cannot
   * see. suivrePage sets a new object each time, so the signal notices every write.
   */
  protected readonly etapes = computed(() => {
    this.dessous();
    return etapesVisibles(this.pageOuverte()?.visite ?? []);
  });
  /**
   * The defaults give an empty list while the page has no content.
   */
  protected readonly questions = computed((): QuestionPlacee[] => {
    const page = this.idOuvert();
    const { nom = '', faq = [] } = this.pageOuverte() ?? {};
    return page ? faq.map((question) => ({ page, nom, question, autre: false })) : [];
  });
  protected readonly autres = computed(() =>
    this.dansVolet()
      ? []
      : this.pages()
          .filter((id) => id !== this.idOuvert())
          .map((id) => ({ id, nom: this.nomDe(id) })),
  );

  // ——— La recherche

  protected readonly resultats = computed(() => {
    const ici = this.idOuvert();
    // The open panel goes in front so that its own questions are searched too. ici has already
    // passed the permission check, so adding it brings in nothing forbidden.
    const pages = ici && estVolet(ici) ? [ici, ...this.pages()] : this.pages();
    return chercherFaq(this.guide.contenu(), this.terme(), pages, ici).map(
      ({ page, question }): QuestionPlacee => ({
        page,
        question,
        nom: this.nomDe(page),
        autre: page !== ici,
      }),
    );
  });
  /**
   * 1 gives "1 réponse dans l'aide", 2 gives "2 réponses dans l'aide", and 0 the sentence without
   * a number.
   */
  protected readonly nbResultats = computed(() => {
    const nb = this.resultats().length;
    return nb ? `${nb} réponse${nb > 1 ? 's' : ''} dans l'aide` : "Aucune réponse dans l'aide";
  });

  // ——— L'assistant du groupe

  protected readonly ia = computed(() => this.guide.ia()?.disponible === true);
  /**
   * A missing setting counts as allowed: only an explicit false turns writing off. ia() comes
   * first because the status may not be loaded yet.
   */
  protected readonly ecrit = computed(() => this.ia() && this.guide.ia()?.ecrit !== false);
  private readonly vocal = computed(() => this.ia() && this.guide.ia()?.vocal !== false);
  protected readonly micro = computed(() => this.vocal() && this.guide.voixPossible);
  /**
   * Even with writing off, the field is kept for voice when the guide cannot listen, since the
   * question is then dictated through the keyboard.
   */
  protected readonly champIA = computed(
    () => this.ecrit() || (this.vocal() && !this.guide.peutEcouter),
  );
  /**
   * The first match wins: a group type without members gets no idea about contributions, even in
   * management. An unknown type falls through to the next tests.
   */
  protected readonly idees = computed(() => {
    if (this.guide.typeGroupe()?.fonctions.membres === false)
      return ['Que puis-je faire ici ?', 'Comment ajouter une dépense ?'];
    if (!this.gestion())
      return ['Suis-je à jour de mes cotisations ?', 'Comment payer ma cotisation ?'];
    const saisie = this.guide.ia()?.peutPreparer ? ['Enregistrer une cotisation'] : [];
    return ['Qui est en retard ce mois-ci ?', ...saisie, 'Total des cotisations du mois'];
  });

  /**
   * No method here sets it back to false, so a sheet on its way out cannot start closing again.
   */
  protected readonly sortie = signal(false);
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    void this.guide.chargerIA();
    // This call and the next need the constructor's injection context, as they use inject and
    // afterRenderEffect.
    this.suivrePage();
    this.donnerLeFocus();
    // If the sheet goes before its exit timer fires, a late fermerFeuille could close one opened
    // since.
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.minuteur);
      this.guide.annulerEcoute();
    });
  }

  /**
   * Le champ, quand la question se dicte ou se tape au clavier ; sinon la croix, une fois. Lui seul en
   * décide : un second choix ôterait le clavier du téléphone au premier.
   */
  private donnerLeFocus(): void {
    // False until focus has been placed once. After that, ordinary renders leave the focus where
    // the person put it.
    let place = false;
    afterRenderEffect(() => {
      const champ = this.guide.champVoulu() && this.champ()?.nativeElement;
      // A field asked for but not rendered yet leaves champVoulu true here, and the effect runs
      // again when the field appears.
      if (place && !champ) return;
      place = true;
      (champ || this.croix().nativeElement).focus({ preventScroll: true });
      // Uses up the request; the run this triggers finds no field wanted and returns.
      untracked(() => this.guide.champVoulu.set(false));
    });
  }

  private suivrePage(): void {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const observateur = new MutationObserver((changements) => {
      // Changes inside the sheet are ignored: redrawing the steps alters its own DOM and could set
      // off recomputing without end.
      if (changements.some(({ target }) => !hote.contains(target))) this.dessous.set({});
    });
    observateur.observe(document.body, { childList: true, subtree: true });
    inject(DestroyRef).onDestroy(() => observateur.disconnect());
  }

  protected fermer(): void {
    // A second call would start another timer and lose the handle of the first.
    if (this.sortie()) return;
    this.sortie.set(true);
    // Voice and listening stop at once, not after the animation.
    this.guide.taire();
    this.guide.annulerEcoute();
    if (sansAnimation()) this.guide.fermerFeuille();
    else this.minuteur = setTimeout(() => this.guide.fermerFeuille(), SORTIE_MS);
  }

  protected effacer(): void {
    this.terme.set('');
    this.champ()?.nativeElement.focus({ preventScroll: true });
  }

  /** L'aide de la page revient, sans ouvrir le clavier du téléphone par-dessus. */
  protected recommencer(): void {
    this.terme.set('');
    this.croix().nativeElement.focus({ preventScroll: true });
  }

  protected envoyer(evenement: Event): void {
    evenement.preventDefault();
    void this.envoyerTexte(this.terme());
  }

  /** L'exemple touché s'en va : le focus reste dans l'aide. */
  protected proposer(idee: string): void {
    this.croix().nativeElement.focus({ preventScroll: true });
    void this.envoyerTexte(idee);
  }

  /** Une question dictée au clavier vaut une question parlée : sa réponse se lit à voix haute. */
  protected async envoyerTexte(texte: string, parlee = false): Promise<void> {
    const { guide } = this;
    const question = texte.trim();
    // Returns before terme is cleared, so a question typed while another is being answered stays
    // in the field.
    if (!question || guide.reflechit()) return;
    // Read before the reset below: the flag is good for one question only.
    const voix = parlee || guide.voixClavier;
    guide.voixClavier = false;
    this.terme.set('');
    const page = this.pageOuverte()?.nom ?? '';
    const reponse = await guide.demander(question, { voix, page });
    // The sheet may have closed during the wait, so feuille() is read now; a missing reply or an
    // error is not spoken.
    if (voix && reponse && !reponse.erreur && guide.feuille()) guide.parler(reponse.texte);
  }

  protected parler(): void {
    // When the guide cannot listen, the keyboard does the dictating, so the field needs the focus.
    if (!this.guide.peutEcouter) this.champ()?.nativeElement.focus({ preventScroll: true });
    this.guide.basculerEcoute();
    // Drops any pending request, so that donnerLeFocus does not move the focus a second time.
    this.guide.champVoulu.set(false);
  }

  protected visiter(): void {
    const page = this.idOuvert();
    // Passes the steps as computed now, so the tour starts with the same list the sheet holds.
    if (page) this.guide.lancerVisite(page, this.etapes());
  }

  /** Ouvre cette page, puis l'aide par-dessus, avec cette question dépliée. */
  protected async allerA(id: IdAide, question?: string): Promise<void> {
    const { guide, router } = this;
    const pourLire = id === 'messages' && this.role() === 'superviseur';
    // Does not go through fermer, whose delay would hold back the navigation.
    guide.fermerFeuille();
    const chemin = pourLire ? '/g/messages' : cheminPage(id as IdPage);
    // A navigation that does not go through resolves to a falsy value, and the help stays closed.
    if (!(await router.navigateByUrl(chemin))) return;
    const arrivee = guide.url();
    // Kept out of minuteur on purpose of order: the destroy hook clears that one, and this sheet
    // has just been closed.
    setTimeout(() => {
      // Entre-temps, la personne a pu partir ailleurs, ou le groupe se passer du guide.
      if (guide.url() === arrivee && guide.actif()) guide.ouvrirFeuille(question);
    }, ROUVRIR_MS);
  }

  private nomDe(id: IdAide): string {
    // A page without content is labelled by its id, for example prets.
    return this.guide.contenu().pages[id]?.nom ?? id;
  }
}
