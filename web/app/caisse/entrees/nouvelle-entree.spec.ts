/*
 * Drives the cash entry form through a simulated management space whose lists can be filled,
 * refused or left unanswered, and checks what the person reads. The first two tests separate a
 * list that is late or refused from one that is empty. The last two hold a write open: in one the
 * list delivers the entry before the server replies, in the other the form is destroyed before a
 * refusal comes back. Each test opens its own space, which is closed afterwards.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { Plateforme } from '../../plateforme/plateforme';
import { NouvelleEntree } from './nouvelle-entree';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

it('ne prend pas une liste qui manque pour une caisse vide', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  const vue = new EcranMonte(ecran);
  // Renders first, then returns the pressed nature followed by the announced total, so one
  // comparison covers both.
  const lu = () => {
    ecran.detectChanges();
    return [...vue.textes('[aria-pressed="true"]'), ...vue.textes('.w-total b')];
  };

  // `entrees` is deliberately left out: with that list unanswered, the form must neither propose
  // the initial deposit nor show a total.
  tenue.remplir({ cotisations: [{ id: 'c', montant: 700 }], prets: [], tontines: [] });
  expect(lu()).toEqual(['Dons', 'Chargement…']);
  tenue.refuser('entrees');
  expect(lu()).toEqual(['Dons', 'Chargement impossible']);
  vue.bouton('Réessayer')!.click();
  tenue.repondre('entrees', []);
  expect(lu()).toEqual(['Dépôt initial', '700 FCFA']);
  // One entry is enough to move the proposal from the initial deposit to gifts. The letter typed
  // in the amount is dropped, so the total is 700 + 300 + 12 500 = 13 500.
  tenue.repondre('entrees', [{ id: 'e', montant: 300 }]);
  vue.taper({ en_mt: '12a500' });
  expect(lu()).toEqual(['Dons', '13 500 FCFA']);
  expect(vue.champ('en_mt').value).toBe('12\u00a0500');
});

it('ne dit pas qu’il n’y a aucun événement quand leur liste est refusée', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  const vue = new EcranMonte(ecran);
  tenue.remplir({ entrees: [] });
  tenue.refuser('evenements');
  ecran.detectChanges();
  vue.bouton('Événement')!.click();
  ecran.detectChanges();
  expect(vue.dit()).toContain('Chargement impossible');
  expect(vue.dit()).not.toContain('Aucun événement');
});

it('envoyée, l’entrée que la liste apporte déjà ne compte pas deux fois, et garde sa nature', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  ecran.autoDetectChanges();
  const vue = new EcranMonte(ecran);
  tenue.remplir({ cotisations: [{ id: 'c', montant: 700 }], entrees: [], prets: [], tontines: [] });
  // This promise never settles, which keeps the write pending for the rest of the test.
  tenue.serveur.reponses['bd/ecrire'] = () => new Promise(() => undefined);
  vue.taper({ en_mt: '5000' });
  vue.bouton('Ajouter')!.click();
  await vi.waitUntil(() => tenue.ecrites().length);
  // The list now holds the very entry being sent, under the same id. The total must be 700 + 5 000
  // = 5 700, not 10 700, and the nature must stay put although the list is no longer empty.
  tenue.repondre('entrees', [{ id: tenue.ecrites()[0]!.id, montant: 5000 }]);
  await ecran.whenStable();
  const lu = [...vue.textes('[aria-pressed="true"]'), ...vue.textes('.w-total b')];
  expect(lu).toEqual(['Dépôt initial', '5 700 FCFA']);
});

it('la personne change de page pendant l’envoi : elle apprend que l’entrée est refusée', async () => {
  await tenue.ouvrir();
  const ecran = TestBed.createComponent(NouvelleEntree);
  ecran.autoDetectChanges();
  const vue = new EcranMonte(ecran);
  // Assigned when the simulated server receives the write, hence the wait on `ecrites` before it
  // is called.
  let refuser!: () => void;
  tenue.serveur.reponses['bd/ecrire'] = () =>
    new Promise((rendre) => (refuser = () => rendre([403, { code: 'permission-denied' }])));
  vue.taper({ en_mt: '5000' });
  vue.bouton('Ajouter')!.click();
  await vi.waitUntil(() => tenue.ecrites().length);
  // The spy is installed before the refusal is released; the message has to come through the
  // platform, since the form is gone by then.
  const erreur = vi.spyOn(TestBed.inject(Plateforme), 'erreur');
  ecran.destroy();
  refuser();
  await vi.waitFor(() => expect(erreur).toHaveBeenCalledOnce());
  expect(erreur.mock.calls[0]![0]).toMatch(
    /^Entrée de caisse \(Dons\) : 5\s000\sFCFA\. Action refusée/,
  );
});
