import {
  Component,
  DestroyRef,
  ElementRef,
  booleanAttribute,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { sansAnimation } from './directives/mouvement';
import { Icone } from './icone';
import { Modale, type Sortie, nombreModales } from './modale';

/** Durée de la sortie des volets dans la feuille de style. */
const SORTIE_MS = 240;

/**
 * Le cadre de tous les volets : il monte du bas sur téléphone, s'ouvre à droite dès 768 px.
 * Créé à l'ouverture, retiré par son hôte à `ferme` :
 *
 *   <w-volet titre="Paiements à valider" retour="Accueil" (ferme)="ferme.emit()">
 *     … le contenu, seul à défiler …
 *     <footer class="t-pied"> … </footer>
 *   </w-volet>
 *
 * - L'en-tête est le même partout. Un élément `.t-marque` (icône, logo) se pose devant le titre ; un
 *   bouton porte l'attribut `outil` ; `.t-titre` et `.t-sous` remplacent le titre et la ligne dessous.
 *   Un élément `.t-tete` remplace tout l'en-tête.
 * - Avec `libre`, le contenu n'est pas enveloppé : il apporte ses onglets et son propre `.t-corps`.
 * - Un `w-boites`, un `w-confirmation` ou un autre volet écrit dedans s'ouvre bien par-dessus ;
 *   tout autre élément aussi, avec l'attribut `dessus`.
 * - Largeur, dès 768 px : `style="--l-volet: 540px"` ; avec `centre`, une fenêtre au milieu ; avec
 *   `haut`, un panneau sous la cloche, pas plus haut que son contenu.
 */
@Component({
  selector: 'w-volet',
  imports: [Icone, Modale],
  templateUrl: './volet.html',
  styleUrl: './volet.css',
})
export class Volet {
  readonly titre = input('');
  readonly sousTitre = input('');
  /** Texte du bouton retour, sur téléphone ; vide, le volet garde sa croix. */
  readonly retour = input('');
  /** Nom lu à voix haute du bouton retour, quand son texte ne suffit pas, et de la croix. */
  readonly nomRetour = input('');
  readonly nomCroix = input('Fermer');
  /** Nom du volet lu à voix haute, quand ce n'est pas le titre. */
  readonly libelle = input('');
  /** Un envoi est en cours : la personne ne peut pas fermer. */
  readonly retenu = input(false, { transform: booleanAttribute });
  /** L'étape d'avant, pour le bouton et le geste retour ; vrai quand il y en avait une. */
  readonly reculer = input<() => boolean>(() => false);
  readonly libre = input(false, { transform: booleanAttribute });
  /** Dès 768 px, une fenêtre au milieu de l'écran plutôt qu'un panneau à droite. */
  readonly centre = input(false, { transform: booleanAttribute });
  /** Dès 768 px, un panneau en haut à droite ; sur téléphone, une feuille un peu plus basse. */
  readonly haut = input(false, { transform: booleanAttribute });

  /** Le volet est parti : son hôte le retire. */
  readonly ferme = output<void>();

  protected readonly sortie = signal(false);
  // Un volet ouvert depuis un autre le couvre, où qu'il soit dans la page.
  protected readonly niveau = `calc(var(--z-volet) + ${1 + nombreModales()})`;

  /** Sans barre d'onglets au-dessus de lui, le volet va jusqu'au bas de l'écran. */
  protected readonly placeOnglets = document.querySelector('.w-tabbar') ? null : '8px';

  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      clearTimeout(this.minuteur);
      // L'envoi qui finit après le départ de l'écran n'a plus rien à fermer.
      this.sortie.set(true);
    });
  }

  /** La personne veut fermer : croix, fond, Échap. */
  quitter(): void {
    if (!this.retenu()) this.fermer();
  }

  /** Ferme dans tous les cas, avec le mouvement de sortie. */
  fermer(): void {
    if (this.sortie()) return;
    // Le champ en cours de saisie enregistre sa valeur en perdant le focus.
    const actif = document.activeElement;
    if (actif instanceof HTMLElement && this.hote.contains(actif)) actif.blur();
    this.sortie.set(true);
    if (sansAnimation()) this.ferme.emit();
    else this.minuteur = setTimeout(() => this.ferme.emit(), SORTIE_MS);
  }

  /** Une étape en arrière, ou la sortie quand il n'y en a pas. */
  revenir(): void {
    if (this.retenu() || this.sortie()) return;
    if (!this.reculer()()) this.fermer();
  }

  protected surSortie(par: Sortie): void {
    if (par === 'retour') this.revenir();
    else this.quitter();
  }
}
