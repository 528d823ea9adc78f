/*
 * Checks how member records and administrators merge into one sorted list, then how that list
 * overrides the records when people who left are kept.
 */
import { membresDuGroupe, personnesDuGroupe } from './membres-du-groupe.ts';

it('réunit les membres actifs et les administrateurs du groupe, les matricules absents à la fin', () => {
  const fiches = [
    { id: 'm10', matricule: '10' },
    { id: 'm2', matricule: '2' },
    { id: 'parti', actif: false },
    { id: 'chef', profil: 'admin', matricule: '1', champs: { taille: 'L' }, email: 'chef@w.sn' },
  ];
  const admins = [
    { id: 'chef', champs: { taille: 'M', ville: 'Thiès' }, montants: { g: 5000 }, montant: 1000 },
    { id: 'ailleurs', groupeId: 'autre' },
  ];
  const membres = membresDuGroupe('g', fiches, admins);
  // The administrator entry carries no matricule, and the "1" on chef's member record is not
  // copied over, so chef sorts last.
  expect(membres.map((m) => m.id)).toEqual(['m2', 'm10', 'chef']);
  expect(membres[2]).toMatchObject({
    profil: 'admin',
    montant: 5000,
    champs: { taille: 'L', ville: 'Thiès' },
    email: 'chef@w.sn',
  });
  // Son montant de membre date d'avant sa nomination.
  expect(personnesDuGroupe(fiches, membres).map(({ id, montant }) => [id, montant])).toEqual([
    ['m10', undefined],
    ['m2', undefined],
    ['parti', undefined],
    ['chef', 5000],
  ]);
});

// The fallback uses `??`, so an empty string counts as an answer; `||` would bring the old address
// back.
it('l’e-mail qu’un administrateur a retiré ne revient pas de sa fiche de membre', () => {
  const fiches = [{ id: 'chef', profil: 'admin', email: 'ancien@w.sn' }];
  expect(membresDuGroupe('g', fiches, [{ id: 'chef', email: '' }])[0]?.email).toBe('');
});
