/*
 * Mounts the bar chart at two widths with a fake ResizeObserver and compares the amounts written
 * above the bars and along the axis.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GraphiqueBarres } from './graphique-barres';

afterEach(() => vi.unstubAllGlobals());

// At 296 px, 240 remain for six months, 40 each: « 170,5 k » would take 7 × 5.5 + 3 = 41.5, hence
// « 171 k ».
it.each([
  { ecran: 'un téléphone', largeur: 296, valeurs: ['900', '35 k', '1,5 k', '171 k', '12,5 M'] },
  {
    ecran: 'un ordinateur',
    largeur: 480,
    valeurs: ['900', '35 000', '1 500', '170 500', '12 450 000'],
  },
])('sur $ecran, chaque montant tient au-dessus de sa barre', ({ largeur, valeurs }) => {
  document.documentElement.classList.add('w-anim-off');
  vi.stubGlobal('ResizeObserver', function (voir: (vus: object[]) => void) {
    // Answers as soon as it is observed, so the size is known before the first rendering.
    const observe = () => voir([{ contentRect: { width: largeur, height: 160 } }]);
    return { observe, disconnect: () => undefined };
  });
  const ecran = TestBed.createComponent(GraphiqueBarres);
  const series = [900, 35_000, 1500, 170_500, 12_450_000, 0].map((cot, m) => {
    return { a: 2026, m, court: `${m}`, nom: `${m}`, cot, dep: 0 };
  });
  ecran.componentRef.setInput('series', series);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  expect(vue.textes('.valeur')).toEqual(valeurs);
  expect(vue.textes('.axe')).toEqual(['0', '5 M', '10 M', '15 M']);
});
