/*
 * Checks how login names, e-mail addresses and matricules are normalised, compared and handed out.
 * The login cases share one set of records, where a name can be held through different fields and
 * where the record being edited must not block itself. The remaining cases cover what is refused
 * as an e-mail, the internal addresses that stand in for one, and the numbering of matricules.
 */
import {
  adresseInterne,
  adresseInterneAleatoire,
  cleIdentifiant,
  decouperNom,
  genererIdentifiant,
  identifiantConnexion,
  identifiantPris,
  lireEmail,
  matriculeUtilise,
  prochainMatricule,
} from './identite.ts';
import { DOMAINE_INTERNE } from '../produit.ts';

describe('identifiant de connexion', () => {
  // The last record is neither an admin nor given a login name, so its bare id does not count as
  // taken, although it is still what `identifiantConnexion` falls back on.
  const fiches = [
    { id: '1', identifiant: 'Elan-Vert.l-ile' },
    { id: '2', matricule: 'A7', adminId: 'chef' },
    { id: 'Patron', admin: true },
    { id: 'simple' },
  ];

  it('prend le premier nom libre', () => {
    expect(genererIdentifiant('Élan Vert', "L'Île", [])).toBe('elan-vert.l-ile');
    // Record 1 holds the same name in other capitals. Comparison is in lower case, so the base is
    // taken and the numbering starts at 2.
    expect(genererIdentifiant('Élan Vert', "L'Île", fiches)).toBe('elan-vert.l-ile2');
    expect(genererIdentifiant('Élan Vert', "L'Île", fiches, '1')).toBe('elan-vert.l-ile');
    // Neither argument leaves a letter or digit, so the base falls back to « membre », itself
    // taken here.
    expect(genererIdentifiant(' ', '!', [{ id: '3', identifiant: 'membre' }])).toBe('membre2');
  });

  it.each([
    [' A7 ', true],
    ['CHEF', true],
    ['patron', true],
    ['simple', false],
    [' ', false],
  ])('« %s » pris : %s', (id, pris) => {
    expect(identifiantPris(id, null, fiches)).toBe(pris);
  });

  it('ignore la fiche en cours, et se lit par ordre de préférence', () => {
    expect(identifiantPris('a7', '2', fiches)).toBe(false);
    expect([...fiches, null].map(identifiantConnexion)).toEqual([
      'Elan-Vert.l-ile',
      'A7',
      'Patron',
      'simple',
      '',
    ]);
    expect([cleIdentifiant('Awa', 'g1'), cleIdentifiant('Awa')]).toEqual(['g1__awa', 'awa']);
  });

  it('garde le premier et le dernier mots d’un nom', () => {
    expect(['Awa', ' Awa  Marie Ndiaye ', ''].map(decouperNom)).toEqual([
      ['Awa', ''],
      ['Awa', 'Ndiaye'],
      ['', ''],
    ]);
  });
});

it.each([
  [' Awa@Exemple.SN ', 'awa@exemple.sn', true],
  ['', '', true],
  ['awa@exemple', 'awa@exemple', false],
  ['a wa@exemple.sn', 'a wa@exemple.sn', false],
  [`x@${DOMAINE_INTERNE}`, `x@${DOMAINE_INTERNE}`, false],
  [`${'a'.repeat(190)}@b.sn`, `${'a'.repeat(190)}@b.sn`, false],
])('e-mail « %s »', (texte, email, valide) => {
  expect(lireEmail(texte)).toEqual({ email, erreur: valide ? '' : 'Adresse e-mail invalide' });
});

it('invente des adresses internes que personne ne peut choisir', () => {
  // An accented letter is dropped here, not turned into its plain form: « É » disappears while the
  // dot and underscore stay.
  expect(adresseInterne(' Awa.É_7! ')).toBe(`awa._7@${DOMAINE_INTERNE}`);
  const adresses = [adresseInterneAleatoire(), adresseInterneAleatoire()];
  expect(adresses[0]).not.toBe(adresses[1]);
  // An empty `erreur` would mean a valid e-mail; its absence shows that both generated addresses
  // are refused as personal ones.
  expect(adresses.map((a) => lireEmail(a).erreur)).not.toContain('');
});

// Freed numbers come first: of 3 and 2, 2 is still in use, so 3 wins over 6. In the third case «
// 010 » counts as 10, which rules out the proposed « 10 »; « 0 » and a ten-digit text are no
// usable numbers, so the answer is 10 + 1.
it.each([
  { utilises: ['1', '2', '5', 'A12'], proposes: ['3', '2'], prochain: '3' },
  { utilises: ['1', '2', '5', 'A12'], proposes: [], prochain: '6' },
  { utilises: ['010'], proposes: ['10', '0', '1234567890'], prochain: '11' },
  { utilises: [], proposes: undefined, prochain: '1' },
])('après $utilises, libérés $proposes : $prochain', ({ utilises, proposes, prochain }) => {
  expect(prochainMatricule(utilises, proposes)).toBe(prochain);
});

it('trouve un matricule déjà porté', () => {
  const membres = [
    { id: 'a', matricule: ' 7 ' },
    { id: 'b', matricule: '8', supprime: true },
  ];
  const admins = [{ id: 'c', matricule: '9' }];
  // `sauf` is the id of the record being edited, which may keep its own matricule.
  const pris = (m: string, sauf?: string) => matriculeUtilise(m, membres, admins, sauf);
  expect([pris('7'), pris('7', 'a'), pris('8'), pris('9'), pris('')]).toEqual([
    true,
    false,
    false,
    true,
    false,
  ]);
});
