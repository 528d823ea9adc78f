/*
 * Filters the candidates given by the parent as the person types, and emits the id of the one
 * picked by click or by Enter. Three signals drive it: the text, whether the list is open, and the
 * index of the targeted option. `chercher` resets all three together, after typing, clearing or
 * picking. The focus never needs to leave the field, as the keyboard moves a target instead of the
 * focus.
 */
import {
  Component,
  type ElementRef,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { Icone } from '@commun/kit/icone';
import type { Membre } from '@commun/regles/enregistrements';
import { membreContient } from '@commun/regles/personnes/membres';
import { correspondRecherche } from '@commun/regles/textes/recherche';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { initiales } from './saisie-tontine';

/**
 * Most options listed at once. With 80 candidates and an empty field, the first 30 show and typing
 * reaches the others.
 */
const MONTRES = 30;

/**
 * The parent prepares the name and the distinguishing mark; `m` is the full record, searched only
 * when there is a mark.
 */
interface Candidat {
  id: string;
  m: Membre;
  nom: string;
  /** Ce qui le distingue d'un autre du même nom. */
  repere: string;
}

/** Chercher un membre du groupe à ajouter ; le champ garde le focus pour le suivant. */
@Component({
  selector: 'w-chercher-participant',
  imports: [Icone, Valeur],
  template: `
    <div class="w-menu">
      <div class="w-recherche">
        <w-icone nom="search" [taille]="20" />
        <input
          #champ
          type="text"
          role="combobox"
          placeholder="Rechercher un membre à ajouter"
          aria-label="Rechercher un membre à ajouter"
          aria-autocomplete="list"
          aria-controls="ft-membres"
          autocomplete="off"
          spellcheck="false"
          [attr.aria-expanded]="ouvert()"
          [attr.aria-activedescendant]="ouvert() && trouves().length ? 'ft-m' + vise() : null"
          [wValeur]="texte()"
          (input)="chercher(champ.value)"
          (focus)="ouvert.set(true)"
          (blur)="ouvert.set(false)"
          (keydown)="clavier($event)"
        />
        @if (texte()) {
          <button
            type="button"
            class="w-rond"
            title="Effacer"
            aria-label="Effacer"
            (mousedown)="$event.preventDefault()"
            (click)="chercher('')"
          >
            <w-icone nom="close" [taille]="18" />
          </button>
        }
      </div>
      @if (ouvert() && (trouves().length || texte())) {
        <!-- Appuyer sur la liste laisse le focus au champ : elle reste ouverte jusqu'au choix. -->
        <div
          id="ft-membres"
          class="w-options"
          role="listbox"
          aria-label="Membres du groupe"
          (mousedown)="$event.preventDefault()"
        >
          @for (m of trouves(); track m.id) {
            <button
              type="button"
              role="option"
              tabindex="-1"
              [id]="'ft-m' + $index"
              [class.vise]="$index === vise()"
              [attr.aria-selected]="$index === vise()"
              (click)="prendre(m)"
            >
              <span class="w-avatar">{{ initiales(m.nom) }}</span>
              <span class="nom">
                {{ m.nom }}
                @if (m.repere) {
                  <span class="w-discret">{{ m.repere }}</span>
                }
                @if (m.id === uid) {
                  <span class="w-discret">vous</span>
                }
              </span>
              <w-icone nom="plus" [taille]="20" />
            </button>
          } @empty {
            <p role="option" aria-selected="false" aria-disabled="true">
              Aucun membre du groupe ne correspond.
            </p>
          }
        </div>
      }
    </div>
  `,
  styles: `
    .nom {
      flex: 1;
      min-width: 0;
      text-align: left;
    }
  `,
})
export class ChercherParticipant {
  readonly candidats = input.required<readonly Candidat[]>();
  readonly choisi = output<string>();

  protected readonly uid = inject(EspaceGestion).uid;
  private readonly champ = viewChild.required<ElementRef<HTMLInputElement>>('champ');
  protected readonly texte = signal('');
  protected readonly ouvert = signal(false);
  /**
   * Index into `trouves`, also used to build the option ids that `aria-activedescendant` points
   * to.
   */
  protected readonly vise = signal(0);
  protected readonly trouves = computed(() => {
    // Spaces alone count as no search and leave the whole list.
    const cherche = this.texte().trim();
    const candidats = this.candidats();
    // « Mat. 8 » se tape comme il se lit ; « mat », c'est Matar.
    const chiffre = /\d/.test(cherche);
    // The mark is joined to the name only when the search holds a digit. "mat 8" can then match a
    // mark such as "Mat. 8", while "mat" is not compared with the marks here, where it would match
    // every one of that form. The record itself is a second chance, for candidates that have a
    // mark.
    const convient = ({ nom, m, repere }: Candidat) =>
      correspondRecherche(chiffre ? `${nom} ${repere}` : nom, cherche) ||
      (!!repere && membreContient(m, cherche));
    // Cut after filtering: a match in 35th place among the candidates is still found.
    return (cherche ? candidats.filter(convient) : candidats).slice(0, MONTRES);
  });
  protected readonly initiales = initiales;

  protected chercher(texte: string): void {
    this.texte.set(texte);
    // The old index would point to someone else in the new results; back at 0, Enter takes the
    // first.
    this.vise.set(0);
    // Set by hand because a field that already has the focus fires no new focus event.
    this.ouvert.set(true);
    this.champ().nativeElement.focus();
  }

  protected prendre({ id }: Candidat): void {
    this.choisi.emit(id);
    // Clears the text and reopens the list, ready for the next pick.
    this.chercher('');
  }

  protected clavier(touche: KeyboardEvent): void {
    // Undefined for any key other than the two arrows, which sends it to the tests below.
    const pas = { ArrowDown: 1, ArrowUp: -1 }[touche.key];
    const trouves = this.trouves();
    if (pas) {
      this.ouvert.set(true);
      // Holds the target within the list, without wrapping: among 3 options, down from index 2
      // gives 3, brought back to 2.
      this.vise.update((i) => Math.min(trouves.length - 1, Math.max(0, i + pas)));
    } else if (touche.key === 'Enter') {
      // With the list closed or no option targeted, Enter picks nobody.
      const vise = this.ouvert() && trouves[this.vise()];
      if (vise) this.prendre(vise);
    } else return;
    // Reached only for the arrows and Enter. It keeps the arrows from moving the caret and Enter
    // from submitting a surrounding form; other keys have already returned and type as usual.
    touche.preventDefault();
  }
}
