/*
 * Checks that a column which was stored, but whose reply got lost, counts as added on the second
 * try instead of being refused as a duplicate.
 */
import { TestBed } from '@angular/core/testing';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { ColonnesFichier } from './colonnes-fichier';

it('une colonne ajoutée dont la réponse s’est perdue n’est pas refusée au second essai', async () => {
  const tenue = new GestionTenue();
  await tenue.ouvrir();
  let groupe: Champs = {};
  let perdue = true;
  tenue.serveur.reponses['bd/get'] = () => [200, { exists: true, data: groupe, version: 1 }];
  tenue.serveur.reponses['bd/ecrire'] = ({ ops }) => {
    // Stored before the reply is decided, so the column exists even when the answer is dropped.
    groupe = { ...groupe, ...(ops as OperationEcriture[])[0]!.data };
    tenue.repondre('groupes', [{ id: 'g', ...groupe }]);
    const perd = perdue;
    perdue = false;
    // Only the first write loses its reply.
    return perd ? null : [200, {}];
  };
  const colonnes = TestBed.runInInjectionContext(() => new ColonnesFichier());
  const ajouter = (nom: string) => {
    colonnes.nouvelle.set(nom);
    return colonnes.ajouter();
  };
  expect(await ajouter('Quartier')).toBeNull();
  expect(await ajouter('Quartier')).toBe('Quartier');
  expect(groupe['colonnesMembres']).toHaveLength(1);
  // The success above cleared the remembered send, so the same name in lower case is now a real
  // duplicate.
  expect([await ajouter('quartier'), colonnes.erreur()]).toEqual([
    null,
    'La colonne « quartier » existe déjà',
  ]);
  tenue.fermer();
});
