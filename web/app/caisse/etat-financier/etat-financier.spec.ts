/*
 * Mounts the whole financial page on a simulated management space and checks which year it shows.
 * One test removes the last movement of the selected year; the other records an entry dated in
 * another year and expects the page to follow.
 */
import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { EtatFinancier } from './etat-financier';

// The real header is taken out of the component, and the schema lets its tag remain in the
// template as an unknown element.
beforeEach(async () => {
  TestBed.overrideComponent(EtatFinancier, {
    remove: { imports: [EnteteGestion] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  await TestBed.compileComponents();
});

it('l’année dont le dernier mouvement est supprimé laisse la place à l’année en cours', async () => {
  const tenue = new GestionTenue('admin');
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(EtatFinancier);
  const vue = new EcranMonte(ecran);
  const lu = () => {
    ecran.detectChanges();
    return [
      ...vue.textes('[aria-label="Période"] [aria-pressed="true"]'),
      ...vue.textes('w-ef-releve h2'),
    ];
  };
  tenue.remplir({
    admins: [],
    prets: [],
    tontines: [],
    entrees: [{ id: 'e', date: '2062-01-05', montant: 500 }],
  });
  // A first render is needed so that the 2062 button exists before it is pressed.
  lu();
  vue.toucher('2062');
  expect(lu()).toEqual(['2062', 'Relevé 2062']);
  tenue.repondre('entrees', []);
  expect(lu()).toEqual(['2026', 'Relevé 2026']);
  tenue.fermer();
});

it('une entrée notée pour une autre année se voit aussitôt : la page y passe', async () => {
  const tenue = new GestionTenue('admin');
  await tenue.ouvrir({ type: 'dahira' });
  const ecran = TestBed.createComponent(EtatFinancier);
  ecran.autoDetectChanges();
  const vue = new EcranMonte(ecran);
  tenue.remplir({ admins: [], prets: [], tontines: [], entrees: [] });
  await ecran.whenStable();
  vue.toucher('Entrée');
  vue.taper({ en_mt: '5000', en_date: '2025-11-02' });
  vue.toucher('Ajouter');
  await vi.waitUntil(() => tenue.ecrites().length);
  // Waits for the sending label to disappear, so the form has finished before the list answers.
  await vi.waitUntil(() => !vue.bouton('Enregistrement…'));
  const [{ id } = { id: '' }] = tenue.ecrites();
  // The list answers with the id that was written, as the same entry coming back.
  tenue.repondre('entrees', [{ id, date: '2025-11-02', montant: 5000, nature: 'don' }]);
  await ecran.whenStable();
  expect(vue.textes('w-ef-releve h2')).toEqual(['Relevé 2025']);
  tenue.fermer();
});
