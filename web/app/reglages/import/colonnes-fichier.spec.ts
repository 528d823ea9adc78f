import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ColonnesFichier } from './colonnes-fichier';

it('une colonne ajoutée dont la réponse s’est perdue n’est pas refusée au second essai', async () => {
  let groupe: Champs = {};
  let perdue = true;
  const k = {
    lire: () => Promise.resolve({ exists: true, data: groupe, version: 1 }),
    ecrire: ([op]: OperationEcriture[]) => {
      groupe = { ...groupe, ...op!.data };
      const perd = perdue;
      perdue = false;
      return perd ? Promise.reject(erreurReseau()) : Promise.resolve();
    },
  };
  const g = { groupeId: () => 'g', groupe: () => groupe, fonctions: () => ({}) };
  TestBed.configureTestingModule({
    providers: [
      { provide: ClientDonnees, useValue: k },
      { provide: EspaceGestion, useValue: g },
    ],
  });
  const colonnes = TestBed.runInInjectionContext(() => new ColonnesFichier());
  const ajouter = (nom: string) => {
    colonnes.nouvelle.set(nom);
    return colonnes.ajouter();
  };
  expect(await ajouter('Quartier')).toBeNull();
  expect(await ajouter('Quartier')).toBe('Quartier');
  expect(groupe['colonnesMembres']).toHaveLength(1);
  expect([await ajouter('quartier'), colonnes.erreur()]).toEqual([
    null,
    'La colonne « quartier » existe déjà',
  ]);
});
