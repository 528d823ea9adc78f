import { type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { CarteMessages } from './carte-messages';
import { MaCarte } from '../carte/ma-carte';
import { CommissionsMembre } from '../commissions/commissions-membre';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';

let tenu: EspaceTenu;
beforeEach(() => void (tenu = new EspaceTenu()));
afterEach(() => tenu.fermer());

it.each<{ ecran: Type<unknown>; liste: string }>([
  { ecran: CarteMessages, liste: 'rappels' },
  { ecran: MaCarte, liste: 'cotisations' },
  { ecran: CommissionsMembre, liste: 'commissions' },
])('$liste : ni vide avant la réponse, ni attendue après un refus', ({ ecran, liste }) => {
  tenu.ouvrir();
  const monte = TestBed.createComponent(ecran);
  const dit = () => {
    monte.detectChanges();
    return new EcranMonte(monte).dit();
  };
  expect(dit()).toMatch(/Chargement…$/);
  tenu.refuser(liste);
  expect(dit()).toMatch(/Chargement impossible.*Réessayer$/);
});
