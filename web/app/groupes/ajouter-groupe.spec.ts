import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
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
  await page.navigateByUrl('/groupe?onglet=rejoindre');
  expect(choisi()).toContain('Lier un groupe');
});
