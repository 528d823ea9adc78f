/*
 * Runs each person through both the displayed name and the initials, since the two treat missing
 * parts differently.
 */
import type { Membre } from '../enregistrements.ts';
import { initialesMembre, nomComplet } from './noms.ts';

// Without a surname, the last given name supplies the final initial. A matricule can replace the
// name but never the initials.
it.each([
  [{ prenom: 'Awa', nom: 'Diop' }, 'Awa Diop', 'AD'],
  [{ prenom: ' Awa ', nom: '' }, 'Awa', 'A'],
  [{ prenom: 'Awa Marie', nom: 'Diop' }, 'Awa Marie Diop', 'AMD'],
  [{ prenom: 'Awa  Diop', nom: ' ' }, 'Awa  Diop', 'AD'],
  [{ prenom: 'Awa Marie Fatou', nom: 'Diop' }, 'Awa Marie Fatou Diop', 'AMD'],
  [{ prenom: 'Awa Marie Fatou Diop' }, 'Awa Marie Fatou Diop', 'AMD'],
  [{ prenom: 'élodie', nom: "n'Diaye" }, "élodie n'Diaye", 'ÉN'],
  [{ matricule: 'M-12' }, 'M-12', '?'],
  [{}, '—', '?'],
])('%o : %s, %s', (personne, nom, initiales) => {
  expect(nomComplet(personne)).toBe(nom);
  expect(initialesMembre(personne as Membre)).toBe(initiales);
});
