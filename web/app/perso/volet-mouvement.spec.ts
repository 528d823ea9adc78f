/*
 * Checks two promises of the movement sheet: the balance counts a movement once even if the list
 * delivers it before the reply, and an entry dated in another month brings the page to that month.
 * The first test mounts the sheet alone on a small fake; the second goes through the whole
 * finances page on a `GestionTenue`.
 */
import { CUSTOM_ELEMENTS_SCHEMA, computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { type MouvementPerso, soldeMouvements } from '@commun/regles/perso/mouvements';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { DonneesPerso } from './donnees-perso';
import { FinancesPerso } from './finances-perso';
import { VoletMouvement } from './volet-mouvement';

// Both cases must show 500: a new movement gives 0 + 500, a corrected one 300 − 300 + 500.
it.each([
  { cas: 'nouveau', existant: null, avant: [] },
  { cas: 'modifié', existant: { montant: 300 }, avant: [{ montant: 300 }] },
])(
  '$cas, un mouvement que la liste apporte avant la réponse ne compte qu’une fois',
  async (cas) => {
    const commun = { id: 'm', sens: 'entree', categorie: 'Salaire', date: '2026-03-12' } as const;
    const docs = signal<MouvementPerso[]>(cas.avant.map((m) => ({ ...commun, ...m })));
    const d = {
      lectureSeule: signal(false),
      devise: signal('FCFA'),
      mouvements: docs,
      solde: computed(() => soldeMouvements(docs())),
      fmt: String,
      // For a new movement this is the sole link to the listed copy, since `existant` is null.
      envoyee: () => 'm',
    };
    TestBed.configureTestingModule({ providers: [{ provide: DonneesPerso, useValue: d }] });
    const ecran = TestBed.createComponent(VoletMouvement);
    ecran.componentRef.setInput('sensInitial', 'entree');
    ecran.componentRef.setInput('existant', cas.existant && { ...commun, ...cas.existant });
    ecran.autoDetectChanges();
    const vue = new EcranMonte(ecran);
    const solde = async () => {
      await ecran.whenStable();
      return vue.textes('.w-total b');
    };
    vue.taper({ mv_mt: '500' });
    expect(await solde()).toEqual(['500']);
    // The balance itself is now 500, so the listed copy has to be subtracted: 500 − 500 + 500.
    docs.set([{ ...commun, montant: 500 }]);
    expect(await solde()).toEqual(['500']);
  },
);

it('un mouvement noté pour un autre mois se voit aussitôt', async () => {
  // The header is dropped from the imports, and the schema lets Angular accept its tag as an
  // unknown element. The override has to come before the component is created.
  TestBed.overrideComponent(FinancesPerso, {
    remove: { imports: [EnteteGestion] },
    add: { schemas: [CUSTOM_ELEMENTS_SCHEMA] },
  });
  const tenue = new GestionTenue('admin');
  await tenue.ouvrir({ type: 'personnel' });
  const ecran = TestBed.createComponent(FinancesPerso);
  ecran.autoDetectChanges();
  const vue = new EcranMonte(ecran);
  tenue.remplir({ financesPerso: [], operationsBusiness: [], business: [] });
  await ecran.whenStable();
  vue.toucher('Dépense');
  vue.taper({ mv_mt: '500', mv_date: '2025-10-08' });
  // The click would do nothing on a disabled button, so the test waits for it to be enabled.
  await vi.waitUntil(() => !vue.bouton('Ajouter')!.disabled);
  vue.toucher('Ajouter');
  await vi.waitUntil(() => vue.dit().includes('Solde · Oct 2025'));
  tenue.fermer();
});
