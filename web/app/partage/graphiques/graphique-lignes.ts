/*
 * Draws two curves, entries and expenses, on one shared scale, and uncovers them from left to
 * right. The element's size and the series give the frame, then the points, from which the curves,
 * the filled area and the dots are all derived. The animated progress moves nothing vertically: it
 * widens a clipping rectangle, and the template adds the dots that this edge has reached. Without
 * enough room, or with fewer than two months, nothing is drawn.
 */
import { Component, computed, input } from '@angular/core';
import { progressionAnimee } from '@commun/kit/directives/mouvement';
import { formatNombre } from '@commun/regles/argent/montants';
import type { MoisSerie } from '@commun/regles/argent/tableau-de-bord';
import { cadreGraphique, tailleSuivie } from './cadre-graphique';

const MARGES = { droite: 22, haut: 30, bas: 28 };

let instances = 0;

/**
 * The first point moves the pen, the others draw a line to it: [46, 30] and [91.66, 80] give «
 * M46.0 30.0L91.7 80.0 ».
 */
const chemin = (points: readonly (readonly [number, number])[]) =>
  points.map(([x, y], i) => `${i ? 'L' : 'M'}${x.toFixed(1)} ${y.toFixed(1)}`).join('');

/** Ce qui entre et ce qui sort, mois après mois. */
@Component({
  selector: 'w-graphique-lignes',
  template: `
    @if (dessin(); as d) {
      <svg
        role="img"
        aria-label="Entrées et dépenses sur les 6 derniers mois"
        [attr.width]="taille().largeur"
        [attr.height]="taille().hauteur"
      >
        <defs>
          <linearGradient x1="0" y1="0" x2="0" y2="1" [id]="id + '-fond'">
            <stop stop-opacity=".28" />
            <stop offset="1" stop-opacity="0" />
          </linearGradient>
          <clipPath [id]="id + '-vu'">
            <rect x="0" y="0" [attr.width]="d.vu" [attr.height]="taille().hauteur" />
          </clipPath>
        </defs>
        <circle class="entre" r="4.5" cy="12" [attr.cx]="d.legende" />
        <text y="16" [attr.x]="d.legende + 9">Entrées</text>
        <circle class="sort" r="4.5" cy="12" [attr.cx]="d.legende + 78" />
        <text y="16" [attr.x]="d.legende + 87">Dépenses</text>
        @for (t of d.cadre.ticks; track $index) {
          <path class="grille" [attr.d]="'M' + d.cadre.gauche + ' ' + t.y + 'h' + d.cadre.w" />
          <text class="axe" [attr.x]="d.cadre.gauche - 8" [attr.y]="t.y + 3.5">
            {{ t.montant }}
          </text>
        }
        <g [attr.clip-path]="'url(#' + id + '-vu)'">
          <path [attr.d]="d.aire" [attr.fill]="'url(#' + id + '-fond)'" />
          <path class="trait entre" [attr.d]="d.entrees" />
          <path class="trait sort" [attr.d]="d.depenses" />
        </g>
        @for (p of d.points; track p.cle) {
          @if (p.x <= d.vu) {
            <circle class="entre" r="4.5" [attr.cx]="p.x" [attr.cy]="p.yCot">
              <title>{{ p.titreCot }}</title>
            </circle>
            <circle class="sort" r="4.5" [attr.cx]="p.x" [attr.cy]="p.yDep">
              <title>{{ p.titreDep }}</title>
            </circle>
          }
          <text class="mois" [attr.x]="p.x" [attr.y]="d.cadre.base + 18">{{ p.court }}</text>
        }
      </svg>
    }
  `,
  styleUrl: './graphiques.css',
})
export class GraphiqueLignes {
  /** Du plus ancien au mois en cours ; `cot` entre, `dep` sort. */
  readonly series = input.required<readonly MoisSerie[]>();

  /**
   * Must stay a field initializer or move to the constructor, since tailleSuivie calls inject().
   */
  protected readonly taille = tailleSuivie();
  // Deux graphiques d'une même page ne doivent pas partager leur dégradé.
  protected readonly id = `w-lignes-${++instances}`;
  private readonly avance = progressionAnimee(850);

  protected readonly dessin = computed(() => {
    const serie = this.series();
    // Covers both series, so that neither curve leaves the frame; the 0 keeps the result finite
    // for an empty series.
    const max = Math.max(0, ...serie.flatMap(({ cot, dep }) => [cot, dep]));
    // Two months at least: the horizontal step divides by length − 1, which would be zero for a
    // single one.
    const cadre = serie.length > 1 ? cadreGraphique(this.taille(), MARGES, max) : null;
    if (!cadre) return null;
    const { largeur } = this.taille();
    // Read after the early return, so a chart with no frame does not depend on the animation.
    const avance = this.avance();
    // The first point sits on the left edge and the last on the right: at 298 px wide, 230 remain,
    // and six months fall 46 px apart, from 46 to 276.
    const points = serie.map(({ a, nom, court, cot, dep }, i) => ({
      cle: `${a}-${nom}`,
      court,
      x: cadre.gauche + (i / (serie.length - 1)) * cadre.w,
      yCot: cadre.base - cadre.haut(cot),
      yDep: cadre.base - cadre.haut(dep),
      titreCot: `${nom} ${a} — Entrées : ${formatNombre(cot)} FCFA`,
      titreDep: `${nom} ${a} — Dépenses : ${formatNombre(dep)} FCFA`,
    }));
    const entrees = chemin(points.map(({ x, yCot }) => [x, yCot]));
    // The area drops from the last point to the base, goes back to the left edge and closes under
    // the first point. For « vu », at 298 px and half the progress, 40 + 242 × 0.5 = 161, so the
    // dots at 46, 92 and 138 show; at 1 the whole width is uncovered.
    return {
      cadre,
      points,
      entrees,
      depenses: chemin(points.map(({ x, yDep }) => [x, yDep])),
      aire: `${entrees}V${cadre.base}H${cadre.gauche}Z`,
      vu: avance === 1 ? largeur : cadre.gauche - 6 + (cadre.w + 12) * avance,
      legende: largeur - 172,
    };
  });
}
