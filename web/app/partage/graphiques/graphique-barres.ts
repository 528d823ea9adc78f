import { Component, computed, input } from '@angular/core';
import { progressionAnimee } from '@commun/kit/directives/mouvement';
import { formatNombre } from '@commun/regles/argent/montants';
import { type MoisSerie, montantCourt } from '@commun/regles/argent/tableau-de-bord';
import { cadreGraphique, tailleSuivie } from './cadre-graphique';

const MARGES = { droite: 10, haut: 24, bas: 28 };
const LARGEUR_MAX = 40;
/** Un petit montant se voit encore. */
const HAUTEUR_MIN = 8;
const RAYON = 6;
/** Plus étroit, un mois n'a que la place du montant court. */
const PLACE_MONTANT = 64;
/** Ce que prend un signe d'un montant, et l'écart avec le montant d'à côté. */
const SIGNE = 5.5;
const ECART = 3;
/** Un montant entier n'a presque que des chiffres, plus larges et moins serrés. */
const SIGNE_ENTIER = 6.5;

/** Entier, sinon court, sinon court et sans décimale : le premier qui tient au-dessus de sa barre. */
function montantDansSaPlace(montant: number, place: number): string {
  const unite = [1_000_000, 1000].find((u) => montant >= u) ?? 1;
  const rond = montantCourt(Math.round(montant / unite) * unite);
  const ecritures = [montantCourt(montant), rond];
  const entier = formatNombre(montant);
  if (place >= PLACE_MONTANT && entier.length * SIGNE_ENTIER + ECART <= place) return entier;
  return ecritures.find(({ length }) => length * SIGNE + ECART <= place) ?? rond;
}

/** Les cotisations de chaque mois, le mois en cours en dernier et plus sombre. */
@Component({
  selector: 'w-graphique-barres',
  template: `
    @if (dessin(); as d) {
      <svg
        role="img"
        aria-label="Évolution des cotisations sur les 6 derniers mois"
        [attr.width]="taille().largeur"
        [attr.height]="taille().hauteur"
      >
        @for (t of d.cadre.ticks; track $index) {
          <path class="grille" [attr.d]="'M' + d.cadre.gauche + ' ' + t.y + 'h' + d.cadre.w" />
          <text class="axe" [attr.x]="d.cadre.gauche - 8" [attr.y]="t.y + 3.5">
            {{ t.montant }}
          </text>
        }
        @for (b of d.barres; track b.cle) {
          <rect
            [class]="b.vide ? 'vide' : 'barre'"
            [class.courant]="$last"
            [attr.x]="b.x"
            [attr.y]="b.y"
            [attr.width]="b.largeur"
            [attr.height]="b.hauteur"
            [attr.rx]="b.rayon"
          >
            <title>{{ b.titre }}</title>
          </rect>
          @if (b.valeur) {
            <text class="valeur" [class.serre]="d.serre" [attr.x]="b.centre" [attr.y]="b.y - 8">
              {{ b.valeur }}
            </text>
          }
          <text class="mois" [attr.x]="b.centre" [attr.y]="taille().hauteur - 8">
            {{ b.court }}
          </text>
        }
      </svg>
    }
  `,
  styleUrl: './graphiques.css',
})
export class GraphiqueBarres {
  /** Du plus ancien au mois en cours. */
  readonly series = input.required<readonly MoisSerie[]>();

  protected readonly taille = tailleSuivie();
  private readonly avance = progressionAnimee(700);

  protected readonly dessin = computed(() => {
    const serie = this.series();
    const max = Math.max(0, ...serie.map(({ cot }) => cot));
    const cadre = serie.length ? cadreGraphique(this.taille(), MARGES, max) : null;
    if (!cadre) return null;
    const avance = this.avance();
    const place = cadre.w / serie.length;
    const serre = place < PLACE_MONTANT;
    const largeur = Math.min(place / 2, LARGEUR_MAX);
    const barres = serie.map(({ a, nom, court, cot }, i) => {
      const vide = cot <= 0;
      const pleine = Math.max(cadre.haut(cot), HAUTEUR_MIN) * avance;
      const hauteur = vide ? cadre.h : Math.max(0, pleine);
      const centre = cadre.gauche + i * place + place / 2;
      return {
        cle: `${a}-${nom}`,
        vide,
        court,
        centre,
        largeur,
        hauteur,
        x: centre - largeur / 2,
        y: cadre.base - hauteur,
        rayon: Math.min(RAYON, hauteur / 2),
        valeur: !vide && avance === 1 ? montantDansSaPlace(cot, place) : '',
        titre: `${nom} ${a} : ${vide ? 'aucune cotisation' : `${formatNombre(cot)} FCFA`}`,
      };
    });
    return { cadre, barres, serre };
  });
}
