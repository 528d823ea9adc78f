/*
 * A dropdown menu for choosing recipients, with a base view and a second view listing the
 * commissions. Opening or switching view sets the signals, then waits for the render before moving
 * focus to an option. A choice goes to ServiceRappels and closes the menu, while the host
 * listeners handle arrow keys, Escape, and clicks or focus that land elsewhere.
 */
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  signal,
  viewChild,
} from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { ServiceRappels } from './service-rappels';

type Vue = 'base' | 'commissions';

/** À qui écrire : un menu, et dedans la liste des commissions. */
@Component({
  selector: 'w-wa-destinataires',
  imports: [Icone],
  templateUrl: './wa-destinataires.html',
  styleUrl: './wa-destinataires.css',
  host: {
    class: 'w-menu',
    '(document:click)': 'quitterVers($event.target)',
    '(focusout)': 'quitterVers($event.relatedTarget)',
    '(keydown)': 'surTouche($event)',
  },
})
export class WaDestinataires {
  protected readonly c = inject(ServiceRappels);
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly bouton = viewChild.required<ElementRef<HTMLElement>>('bouton');

  protected readonly ouvert = signal(false);
  protected readonly vue = signal<Vue>('base');
  /** D'où arrive la vue : de droite (1), de gauche (-1), ou nulle part à l'ouverture. */
  protected readonly sens = signal<-1 | 0 | 1>(0);

  protected readonly base = computed(() => this.c.choixDest().filter((o) => !o.commission));
  protected readonly comms = computed(() => this.c.choixDest().filter((o) => o.commission));
  protected readonly libelle = this.c.destNom;
  /**
   * A commission is recognised by the "c:" prefix of the current choice; for other choices the
   * label is empty, which callers can test as false.
   */
  protected readonly commissionChoisie = computed(() =>
    this.c.dest().startsWith('c:') ? this.libelle() : '',
  );

  ouvrir(): void {
    // The same button toggles: a call while the menu is open closes it.
    if (this.ouvert()) return this.fermer();
    this.sens.set(0);
    // Opens straight on the commissions when one is selected, provided the list has some;
    // otherwise the view would have no commission to focus.
    this.vue.set(this.commissionChoisie() && this.comms().length ? 'commissions' : 'base');
    this.ouvert.set(true);
    this.viser();
  }

  aller(vue: Vue): void {
    this.sens.set(vue === 'commissions' ? 1 : -1);
    this.vue.set(vue);
    this.viser();
  }

  fermer(rendreFocus = false): void {
    this.ouvert.set(false);
    // Focus goes back to the button after a choice or Escape. When the user has clicked or tabbed
    // elsewhere the flag stays false, so focus is not pulled back from where they went.
    if (rendreFocus) this.bouton().nativeElement.focus({ preventScroll: true });
  }

  choisir(dest: string): void {
    this.c.choisirDest(dest);
    this.fermer(true);
  }

  protected surTouche(touche: KeyboardEvent): void {
    if (!this.ouvert()) return;
    // Other keys give undefined here, and so fall through to the Escape test or return untouched.
    const pas = { ArrowDown: 1, ArrowUp: -1 }[touche.key];
    if (pas) {
      const options = this.options();
      const ici = options.indexOf(document.activeElement as HTMLElement);
      // The remainder wraps downwards and at() accepts negative indexes. With 5 options, Down from
      // 4 gives 5 % 5 = 0, the first; Up from 0 gives -1, the last.
      options.at((ici + pas) % options.length)?.focus();
    } else if (touche.key === 'Escape') this.fermer(true);
    else return;
    // Reached for handled keys alone: it stops the page from scrolling on arrows and keeps Escape
    // from also acting on an enclosing element.
    touche.preventDefault();
    touche.stopPropagation();
  }

  /** Une touche ou le focus ailleurs ; rien quand l'option touchée vient de laisser place à d'autres. */
  protected quitterVers(ou: EventTarget | null): void {
    // A focusout with no new target passes null, which is not a Node, so the menu stays open. An
    // element already removed from the page is ignored too, since contains() would wrongly report
    // it as outside.
    const dehors = ou instanceof Node && ou.isConnected && !this.hote.contains(ou);
    if (this.ouvert() && dehors) this.fermer();
  }

  private options(): HTMLElement[] {
    return [...this.hote.querySelectorAll<HTMLElement>('[role=option]')];
  }

  /** Le focus va au choix en cours, ou au premier. */
  private viser(): void {
    const focus = () => {
      const options = this.options();
      const choisie = options.find((o) => o.getAttribute('aria-selected') === 'true');
      (choisie ?? options[0])?.focus({ preventScroll: true });
    };
    // The options of the new view exist only after the next render. The injector is passed because
    // this runs from event handlers, outside an injection context.
    afterNextRender(focus, { injector: this.injector });
  }
}
