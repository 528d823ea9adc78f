import { CUSTOM_ELEMENTS_SCHEMA } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { EtatFinancier } from './etat-financier';

it('l’année dont le dernier mouvement est supprimé laisse la place à l’année en cours', async () => {
  TestBed.overrideComponent(EtatFinancier, {
    remove: { imports: [EnteteGestion] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  await TestBed.compileComponents();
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
  lu();
  vue.toucher('2062');
  expect(lu()).toEqual(['2062', 'Relevé 2062']);
  tenue.repondre('entrees', []);
  expect(lu()).toEqual(['2026', 'Relevé 2026']);
  tenue.fermer();
});
