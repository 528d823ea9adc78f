/*
 * Checks the forgotten-password form: its validation, the two request bodies built from it, and
 * how the server's answer becomes a state and then a message. One filled form serves as the base,
 * and cases override the fields they need.
 */
import {
  corpsDemande,
  corpsExiste,
  etatExistence,
  type FormulaireOubli,
  messageIntrouvable,
  verifierOubli,
} from './oubli.ts';

/**
 * The code is deliberately in lower case with spaces around it: it must pass validation as typed
 * and leave in its clean form.
 */
const saisie: FormulaireOubli = {
  code: ' dah-7k3m ',
  par: 'tel',
  email: 'awa@exemple.sn',
  tel: '70 123 45 67',
  indicatif: '221',
};

it.each([
  ['', {}],
  ['Saisissez le matricule du groupe (ex. DAH-7K3M)', { code: 'DAH-', tel: '' }],
  ['Saisissez votre numéro WhatsApp', { tel: '70 12' }],
  ['Saisissez une adresse e-mail valide', { par: 'email' as const, email: 'awa@' }],
])('contrôle : « %s »', (message, champs) => {
  // The group code is checked first, so the row where both code and phone are wrong reports only
  // the code.
  expect(verifierOubli({ ...saisie, ...champs })).toBe(message);
});

it('ne donne au serveur que le moyen choisi', () => {
  const [code, tel, indicatif, email] = ['DAH-7K3M', '70 123 45 67', '221', 'awa@exemple.sn'];
  const parEmail: FormulaireOubli = { ...saisie, par: 'email', email: ` ${email} ` };
  const demande = { action: 'demander', code };
  expect(corpsDemande(saisie, true)).toEqual({ ...demande, canal: 'whatsapp', tel, indicatif });
  // The phone identifies the account here while the channel stays 'email': the two choices are
  // separate.
  expect(corpsDemande(saisie)).toEqual({ ...demande, canal: 'email', tel, indicatif });
  expect(corpsDemande(parEmail)).toEqual({ ...demande, canal: 'email', email });
  expect(corpsExiste(saisie)).toEqual({ action: 'existe', code, tel, indicatif });
  expect(corpsExiste(parEmail)).toEqual({ action: 'existe', code, email });
});

it('distingue un groupe inconnu d’un compte inconnu', () => {
  // An `existe` without `groupe` still means the group is unknown.
  expect(
    [{ groupe: true, existe: true }, { groupe: true }, { existe: true }, null].map(etatExistence),
  ).toEqual(['oui', 'non', 'groupe', 'groupe']);
  expect(messageIntrouvable('groupe', saisie)).toContain('Le matricule DAH-7K3M ne correspond');
  expect(messageIntrouvable('non', saisie)).toMatch(/^Ce numéro .* essayez avec votre e-mail\.$/);
});
