/*
 * Checks that screens tell a list still awaited from one that was refused. `tenu` stands for the
 * space and its lists: a test opens it, mounts a screen, answers or refuses list by list, and
 * reads the text displayed. The first table takes screens that must end on the loading or refusal
 * text; the second, screens that stay up and offer to ask again for what is missing.
 */
import { type Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { CarteMessages } from './carte-messages';
import { MaCarte } from '../carte/ma-carte';
import { MesCotisations } from '../cotisations/mes-cotisations';
import { Profil } from '../profil/profil';
import { MesEvenements } from '../evenements/mes-evenements';
import { TontineMembre } from '../tontine/tontine-membre';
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
  // Change detection has to run before each reading, otherwise the text would date from before the
  // answer or the refusal.
  const dit = () => {
    monte.detectChanges();
    return new EcranMonte(monte).dit();
  };
  // The `$` requires the loading text to come last, so a message about an empty list displayed
  // after it would fail the test.
  expect(dit()).toMatch(/Chargement…$/);
  tenu.refuser(liste);
  expect(dit()).toMatch(/Chargement impossible.*Réessayer$/);
});

it.each<{ ecran: Type<unknown>; liste: string }>([
  { ecran: Profil, liste: 'evenements' },
  { ecran: MesCotisations, liste: 'paiements' },
  { ecran: MesEvenements, liste: 'paiements' },
  { ecran: TontineMembre, liste: 'cotisations' },
  { ecran: TontineMembre, liste: 'paiements' },
])('$ecran.name, sans $liste : le reste se montre, et ce qui manque se redemande', (cas) => {
  tenu.ouvrir({}, { type: 'tontine' });
  const monte = TestBed.createComponent(cas.ecran);
  const vue = new EcranMonte(monte);
  const dit = () => {
    monte.detectChanges();
    return vue.dit();
  };
  dit();
  // The other lists of these four answer with nothing in them, which leaves the refused one as the
  // sole cause of the notice.
  for (const autre of ['cotisations', 'evenements', 'paiements', 'tontines'])
    if (autre !== cas.liste) tenu.repondre(autre, []);
  tenu.refuser(cas.liste);
  expect(dit()).toContain("Cette page n'est pas à jour.");
  // The `!` makes the test fail at once if there is no retry button. The answer is given after the
  // click, and the button must then be gone.
  vue.bouton('Réessayer')!.click();
  tenu.repondre(cas.liste, []);
  expect(dit()).not.toContain('Réessayer');
});
