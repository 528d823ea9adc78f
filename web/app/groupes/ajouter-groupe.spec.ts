/*
 * Checks the two things that steer this page from outside: the address and its inputs. The first
 * case goes through a real route, the second sets the inputs directly on the component.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { MesGroupes } from '../partage/mes-groupes';
import { AjouterGroupe } from './ajouter-groupe';

it('déjà ouverte, la page passe à « Lier un groupe » quand on le lui demande', async () => {
  TestBed.configureTestingModule({
    providers: [
      provideRouter([{ path: 'groupe', component: AjouterGroupe }]),
      { provide: MesGroupes, useValue: {} },
    ],
  });
  const page = await RouterTestingHarness.create('/groupe');
  const choisi = () => page.routeNativeElement?.querySelector('[aria-selected=true]')?.textContent;
  expect(choisi()).toContain('Créer un groupe');
  // Only the query changes, so the router keeps the same component instance. Reading the parameter
  // once at construction would miss this; the page has to follow it.
  await page.navigateByUrl('/groupe?onglet=rejoindre');
  expect(choisi()).toContain('Lier un groupe');
});

it('« Pour qui ? » ne propose que ceux qui ne se connectent pas encore eux-mêmes', async () => {
  TestBed.configureTestingModule({
    providers: [provideRouter([]), { provide: MesGroupes, useValue: {} }],
  });
  const ecran = TestBed.createComponent(AjouterGroupe);
  ecran.componentRef.setInput('lierSeulement', true);
  // Only `a` passes: `b` has already chosen a password, and `c` is inactive despite a provisional
  // one. `a` has no `actif` at all, which counts as active.
  ecran.componentRef.setInput('lies', [
    { id: 'a', prenom: 'Sokhna', nom: 'Diop', mdpProvisoire: true },
    { id: 'b', prenom: 'Pape', nom: 'Diop', mdpProvisoire: false },
    { id: 'c', prenom: 'Awa', nom: 'Diop', mdpProvisoire: true, actif: false },
  ]);
  await ecran.whenStable();
  const e = new EcranMonte(ecran);
  expect(e.textes('[role=radio]')).toEqual(['Moi', 'Sokhna Diop']);
  // With `lierSeulement` there is no choice between creating and linking, hence no tabs.
  expect(e.textes('[role=tab]')).toEqual([]);
});
