/*
 * Runs passwords through the checks against one person whose names and numbers are known, then
 * once without a person. Each row expects the first refusal met, or an empty string.
 */
import { erreurMotDePasse } from './mot-de-passe.ts';

/**
 * The hyphen and the apostrophe matter: they make 'marie' and 'diaye' separate forbidden words.
 */
const personne = { prenom: 'Awa-Marie', nom: "N'Diaye", matricule: '042', identifiant: 'awa.nd' };

it.each([
  ['court1', '8 caractères minimum'],
  ['a1'.repeat(65), '128 caractères au plus'],
  ['bonjour12 ', "Pas d'espace au début ni à la fin"],
  ['sanschiffre', 'Au moins une lettre et un chiffre'],
  ['1234567890', 'Au moins une lettre et un chiffre'],
  ['DahIra123', 'Mot de passe trop courant : choisissez-en un autre'],
  ['xxMARIE99', 'Le mot de passe ne doit contenir ni votre nom ni votre numéro'],
  ['diaye2027', 'Le mot de passe ne doit contenir ni votre nom ni votre numéro'],
  ['jardin042', 'Le mot de passe ne doit contenir ni votre nom ni votre numéro'],
  // « nd » est trop court pour compter.
  ['mandarine7', ''],
  ['été 2027 !', ''],
])('« %s » : %s', (mdp, erreur) => {
  expect(erreurMotDePasse(mdp, personne)).toBe(erreur);
});

it('sans personne, ne regarde que le mot de passe', () => {
  // The same letters and digits are refused above, when the person is given.
  expect(erreurMotDePasse('xxmarie99')).toBe('');
});
