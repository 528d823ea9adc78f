/*
 * Checks the group creation form from typed values to request body: field errors, name splitting,
 * prefilling from an open account, and the wording of the group name field. The error cases start
 * from one valid entry and change a few fields, so an unexpected message points to the changed
 * field. Options tell whether the group is created under an open account, and whether that account
 * keeps the full name in `prenom`.
 */
import {
  corpsCreation,
  erreursCreation,
  libelleNomGroupe,
  nombreMembres,
  saisieDuCompte,
  valeursCreation,
  type OptionsSaisie,
  type ValeursCreation,
} from './inscription.ts';

const MDP = 'tabaski-21';
/**
 * Must pass every check unchanged, or the table below would report unrelated errors. The spaces
 * around the group name are kept to show that the request sends it as typed.
 */
const bonne: ValeursCreation = {
  ...valeursCreation(),
  nomGroupe: ' Dahira Nour ',
  membres: '45',
  prenom: 'Anne-Marie',
  nom: 'Ndiaye',
  tel: '70 123 45 67',
  email: 'awa@exemple.sn',
  mdp: MDP,
  mdp2: MDP,
};
const nomFaux = 'Votre vrai prénom et votre vrai nom.';
const emailFaux = "Cet e-mail n'est pas valide (exemple : awa.ndiaye@exemple.com).";
const telFaux = 'Votre numéro de téléphone : 6 chiffres au moins.';
const memeCompte = { memeCompte: true };
/**
 * With `nomUnique`, `prenom` is split on its last word and `nom` is ignored, so name errors all
 * land on `prenom`.
 */
const nomUnique = { memeCompte: true, nomUnique: true };

// Each row gives the expected errors, the changed fields and the options; an empty string means no
// error. Two faulty names give a single message, on the first. Under an open account the password
// is not checked, and a missing phone passes only if an `identifiant` is present: « awa » passes,
// while the empty one from `bonne` does not.
it.each<[string, Partial<ValeursCreation>, OptionsSaisie?]>([
  ['', {}],
  ['nomGroupe: Nom du dahira : 3 caractères au moins.', { nomGroupe: '  ab ' }],
  ['nomGroupe: Nom du groupe : 3 caractères au moins.', { nomGroupe: '', type: 'gie' }],
  [
    "nomGroupe: Un groupe ne peut pas s'appeler « Wonsara » : choisissez un autre nom.",
    { nomGroupe: 'Équipe Wonsara' },
  ],
  ['membres: Indiquez le nombre de membres.', { membres: '-3' }],
  ['prenom: Votre prénom. | nom: Votre nom.', { prenom: ' ', nom: '' }],
  [`prenom: ${nomFaux}`, { prenom: 'awa.ndiaye', nom: 'a@b' }],
  [`nom: ${nomFaux}`, { nom: 'awa_ndiaye' }],
  [`tel: ${telFaux} | email: Votre e-mail.`, { tel: '70 12', email: ' ' }],
  [`email: ${emailFaux}`, { email: 'awa@exemple' }],
  ['mdp: Le mot de passe ne doit contenir ni votre nom ni votre numéro', { mdp: 'Ndiaye2026' }],
  ['mdp2: Les deux mots de passe ne sont pas identiques.', { mdp2: `${MDP} ` }],
  // Les fautes du haut de la page passent avant le mot de passe.
  ['prenom: Votre prénom.', { prenom: '', mdp: '1' }],
  // Sous un compte ouvert
  ['', { tel: '', identifiant: 'awa', email: '', mdp: '' }, memeCompte],
  [`tel: ${telFaux}`, { tel: '', mdp: '' }, memeCompte],
  [`email: ${emailFaux}`, { email: 'awa', mdp: '' }, memeCompte],
  ['', { prenom: 'Awa Marie Ndiaye', nom: '' }, nomUnique],
  ['prenom: Votre prénom et votre nom (deux mots au moins).', { prenom: 'Awa' }, nomUnique],
  [`prenom: ${nomFaux}`, { prenom: 'Awa n.diaye', nom: '' }, nomUnique],
])('« %s »', (attendu, champs, options = {}) => {
  // Joining in order also checks the sequence of errors, not just their presence.
  const erreurs = erreursCreation({ ...bonne, ...champs }, options);
  expect(erreurs.map((e) => `${e.champ}: ${e.message}`).join(' | ')).toBe(attendu);
});

it('ne contrôle que la première partie tant qu’elle est seule à l’écran', () => {
  const vide = valeursCreation();
  // The « groupe » scope returns before names, phone, e-mail and password are looked at, so their
  // empty values raise nothing.
  const champs = erreursCreation(vide, {}, 'groupe').map((e) => e.champ);
  expect(champs).toEqual(['nomGroupe', 'membres']);
});

it('envoie des nombres, et le nom entier en deux', () => {
  const saisie = { ...bonne, membres: '12 personnes', prixCarte: '', prenom: 'Awa  Marie Ndiaye' };
  expect(nombreMembres(saisie)).toBe(12);
  // The e-mail is trimmed but the group name is not. An empty card price becomes 0, the double
  // space in the name collapses, and `mdp` is left out because the account keeps its own.
  expect(corpsCreation({ ...saisie, email: ' awa@exemple.sn ' }, nomUnique)).toEqual({
    groupe: { type: 'dahira', nom: ' Dahira Nour ', prixCarte: 0, jourLimite: 5, membres: 12 },
    admin: {
      prenom: 'Awa Marie',
      nom: 'Ndiaye',
      tel: '70 123 45 67',
      indicatif: '221',
      email: 'awa@exemple.sn',
      identifiant: '',
    },
    memeCompte: true,
  });
  expect(corpsCreation(bonne, {}).admin.mdp).toBe(MDP);
});

it('reprend du compte ce qui peut servir', () => {
  const profil = { prenom: ' Awa Ndiaye ', indicatif: '+33', email: 'AWA@Exemple.sn' };
  // An empty `nom` beside a filled `prenom` sets `nomUnique`. The identifier is lowered, then
  // stripped: « É!Awa.N » becomes « é!awa.n », then « awa.n », since accented letters are removed
  // rather than converted.
  expect(saisieDuCompte({ ...profil, identifiant: 'É!Awa.N' })).toEqual({
    nomUnique: true,
    saisie: {
      prenom: 'Awa Ndiaye',
      nom: '',
      tel: '',
      indicatif: '33',
      email: 'awa@exemple.sn',
      identifiant: 'awa.n',
    },
  });
  // Unusable values come back empty instead of failing: « A1 » becomes « a1 », under the
  // three-character minimum, and the dialling code falls back to the default.
  expect(saisieDuCompte({ email: 'awa', identifiant: 'A1' }).saisie).toMatchObject({
    indicatif: '221',
    email: '',
    identifiant: '',
  });
});

it('nomme le champ du nom dans les mots du type', () => {
  const textes = { 'inscription.nom-tontine': 'Votre tontine' };
  expect(libelleNomGroupe({ id: 'tontine' }, false, textes).libelle).toBe('Votre tontine');
  expect(libelleNomGroupe({ id: 'gie', nom: ' GIE ' }).exemple).toBe('Ex. GIE de Pikine');
  // Without a type name to insert, the example falls back to the dahira one.
  expect(libelleNomGroupe({ id: 'gie' }).exemple).toBe(libelleNomGroupe({ id: 'dahira' }).exemple);
  // The personal flag wins over the type's id and name.
  expect(libelleNomGroupe({ id: 'gie', nom: 'GIE' }, true).libelle).toBe('Nom de votre espace');
});
