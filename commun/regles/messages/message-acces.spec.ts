/*
 * Checks the access message in its two forms, with a provisional password and with a personal
 * link, including what it says when fields are absent. The texts are compared line by line, so
 * wording and order both count.
 */
import { messageAcces } from './message-acces.ts';

it('donne tout ce qu’il faut pour entrer avec un mot de passe provisoire', () => {
  const message = messageAcces({
    prenom: ' Awa ',
    groupe: 'Dahira Keur Salam',
    code: 'dah7k3m',
    tel: '70 123 45 67',
    mdp: 'kora-4821',
    lien: 'https://w.test/connexion',
  });
  expect(message.split('\n')).toEqual([
    'Bonjour Awa,',
    "Voici vos accès à l'application Wonsara du groupe « Dahira Keur Salam » :",
    '• Matricule du groupe : DAH-7K3M',
    '• Pour vous connecter : votre numéro de téléphone 70 123 45 67',
    '• Mot de passe provisoire : kora-4821 (vous en choisirez un à vous à la première connexion)',
    'Connectez-vous ici : https://w.test/connexion',
  ]);
});

it('reste juste quand presque tout manque', () => {
  const lignes = messageAcces({ lien: 'L' }).split('\n');
  // With no phone number the sign-in line must end without a trailing space.
  expect(lignes.slice(0, 4)).toEqual([
    'Bonjour à vous,',
    "Voici vos accès à l'application Wonsara :",
    '• Matricule du groupe : (demandez-le au trésorier)',
    '• Pour vous connecter : votre numéro de téléphone',
  ]);
  // The personal link takes precedence: the password supplied with it must not appear in the
  // message.
  const perso = messageAcces({ perso: 'https://w.test/reinit/x', mdp: 'secret-1', tel: '' });
  expect(perso).toContain('\nhttps://w.test/reinit/x\n');
  expect(perso).toMatch(/puis votre numéro de téléphone\.$/);
  expect(perso).not.toContain('secret-1');
});
