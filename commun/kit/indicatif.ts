import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { PAYS } from '@commun/regles/personnes/pays';
import { INDICATIF_DEFAUT, chercherPays } from '@commun/regles/personnes/telephone';
import { Icone } from './icone';

let nombre = 0;

/**
 * L'indicatif d'un numéro, et la liste des pays où le chercher. Son bouton a un `tabindex` : sans lui,
 * Safari ne lui donne pas le focus au toucher, et le numéro semblerait quitté.
 */
@Component({
  selector: 'w-indicatif',
  imports: [Icone],
  templateUrl: './indicatif.html',
  styleUrl: './indicatif.css',
  host: {
    '(document:click)': 'quitterVers($event.target)',
    '(focusout)': 'quitterVers($event.relatedTarget)',
  },
})
export class Indicatif {
  readonly ind = input(INDICATIF_DEFAUT);
  readonly desactive = input(false, { transform: booleanAttribute });
  /** L'indicatif du pays choisi. */
  readonly choisi = output<string>();

  protected readonly idListe = `indicatifs-${++nombre}`;
  protected readonly ouverte = signal(false);
  private readonly recherche = signal('');
  protected readonly trouves = computed(() => chercherPays(PAYS, this.recherche(), this.ind()));
  /** Rang de la ligne en avant ; les flèches le changent, une autre recherche le reprend. */
  protected readonly actif = linkedSignal(() => this.trouves().actif);

  protected readonly pays = computed(() => PAYS.find((pays) => pays.c === this.ind())?.n ?? '');
  protected readonly libelle = computed(() => {
    const nom = this.pays() && ` (${this.pays()})`;
    return `Indicatif du pays : +${this.ind()}${nom}. Changer`;
  });

  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injector = inject(Injector);
  private readonly bouton = viewChild.required<ElementRef<HTMLElement>>('bouton');
  private readonly champ = viewChild<ElementRef<HTMLElement>>('champ');

  protected basculer(): void {
    if (this.ouverte()) this.refermer();
    else this.ouvrir();
  }

  protected chercher(texte: string): void {
    this.recherche.set(texte);
    this.montrerActif();
  }

  protected surTouche(evenement: KeyboardEvent): void {
    const { vus } = this.trouves();
    const pas = { ArrowDown: 1, ArrowUp: -1 }[evenement.key];
    if (pas) {
      if (vus.length) this.actif.update((rang) => (rang + pas + vus.length) % vus.length);
      this.montrerActif();
    } else if (evenement.key === 'Enter') {
      const pays = vus[this.actif()];
      if (pays) this.choisir(pays.c);
    } else if (evenement.key === 'Escape') {
      this.refermer();
    } else return;
    // Ni le formulaire ni le volet qui porte ce champ ne doivent prendre la touche pour eux.
    evenement.preventDefault();
    evenement.stopPropagation();
  }

  protected choisir(code: string): void {
    this.ouverte.set(false);
    this.choisi.emit(code);
    (this.hote.nextElementSibling as HTMLElement | null)?.focus({ preventScroll: true });
  }

  /** Un clic ou le focus parti ailleurs ; rien quand seul le clavier de l'écran s'est refermé. */
  protected quitterVers(ou: EventTarget | null): void {
    if (this.ouverte() && ou && !this.hote.contains(ou as Node)) this.ouverte.set(false);
  }

  private ouvrir(): void {
    this.recherche.set('');
    this.actif.set(this.trouves().actif);
    this.ouverte.set(true);
    this.apresDessin(() => {
      this.champ()?.nativeElement.focus({ preventScroll: true });
      // Au bas d'un volet, la liste s'ouvrirait sous le bord.
      this.hote.querySelector('.volant')?.scrollIntoView({ block: 'nearest' });
    });
    this.montrerActif();
  }

  private refermer(): void {
    this.ouverte.set(false);
    this.bouton().nativeElement.focus({ preventScroll: true });
  }

  private montrerActif(): void {
    this.apresDessin(() => this.hote.querySelector('.actif')?.scrollIntoView({ block: 'nearest' }));
  }

  private apresDessin(faire: () => void): void {
    afterNextRender(faire, { injector: this.injector });
  }
}
