/*
 * Shows the palette as swatches, one for each listed CSS variable, with its meaning and its name.
 * The colours are read through var() and not copied, so a swatch follows its variable when that
 * changes.
 */
import { Component } from '@angular/core';

/**
 * A variable that is not defined leaves its swatch transparent, with only the border to be seen,
 * so the name in small must match the one in the style. The bare i, b and small selectors stay
 * within this component, since Angular scopes its styles. The grid fits as many columns of at
 * least 132 px as it can: a list 420 px wide takes three, 3 × 132 plus two gaps of 12.
 */
@Component({
  selector: 'g-couleurs',
  template: `
    <ul class="echantillons">
      <li><i style="background:var(--accent)"></i><b>Accent</b><small>--accent</small></li>
      <li>
        <i style="background:var(--accent-dark)"></i><b>Accent sombre</b
        ><small>--accent-dark</small>
      </li>
      <li>
        <i style="background:var(--accent-light)"></i><b>Accent clair</b
        ><small>--accent-light</small>
      </li>
      <li>
        <i style="background:var(--accent-soft)"></i><b>Accent doux</b><small>--accent-soft</small>
      </li>
      <li><i style="background:var(--gold)"></i><b>À faire</b><small>--gold</small></li>
      <li><i style="background:var(--ok)"></i><b>Payé</b><small>--ok</small></li>
      <li><i style="background:var(--red)"></i><b>En retard, sorti</b><small>--red</small></li>
      <li>
        <i style="background:var(--part-orange)"></i><b>À moitié</b><small>--part-orange</small>
      </li>
      <li><i style="background:var(--violet)"></i><b>Événement</b><small>--violet</small></li>
      <li><i style="background:var(--bleu)"></i><b>Nouveau</b><small>--bleu</small></li>
      <li><i style="background:var(--text)"></i><b>Texte</b><small>--text</small></li>
      <li><i style="background:var(--muted)"></i><b>Texte discret</b><small>--muted</small></li>
      <li><i style="background:var(--bord-fort)"></i><b>Contour</b><small>--bord-fort</small></li>
      <li><i style="background:var(--bg)"></i><b>Page</b><small>--bg</small></li>
    </ul>
  `,
  styles: `
    .echantillons {
      display: grid;
      flex: 1;
      grid-template-columns: repeat(auto-fill, minmax(132px, 1fr));
      gap: 12px;
    }
    i {
      display: block;
      height: 52px;
      border: 1px solid var(--bord);
      border-radius: 10px;
    }
    b {
      display: block;
      margin-top: 6px;
      font-size: 14px;
    }
    small {
      color: var(--muted);
      font-size: 12px;
    }
  `,
})
export class Couleurs {
  static readonly titre = 'Couleurs';
  static readonly aide =
    'Chacune a un sens. L’accent suit le groupe, les autres ne changent jamais.';
}
