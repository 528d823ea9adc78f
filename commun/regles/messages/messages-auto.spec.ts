/*
 * Checks how automatic texts are chosen, filled in and addressed. Platform replacements are tried
 * against the built-in templates, then the rendered sentences are compared whole, so a change to a
 * default wording can fail these cases. The last case covers who gets notified rather than what is
 * written.
 */
import type { Membre } from '../enregistrements.ts';
import {
  appliquerTextesMessages,
  autresResponsables,
  rendreMessageAuto,
  rendreMessageEvenement,
  rendrePartageGroupe,
  texteModeleWa,
  texteNotifDepense,
} from './messages-auto.ts';
import { MODELES_WA } from './modeles.ts';

const AWA = { prenom: 'Awa', nom: 'Diop' };

// Only a valid string replaces the template: markup, a variable not allowed for this family and a
// non-string each bring back the built-in text.
it.each([
  ['Bonjour {prenom} !', 'Bonjour {prenom} !'],
  ['Bonjour <b>', MODELES_WA.retard.texte],
  ['Il vous reste {montant}', MODELES_WA.retard.texte],
  [12, MODELES_WA.retard.texte],
])('le remplacement « %s » d’un modèle', (texte, attendu) => {
  expect(texteModeleWa('retard', { wa: { retard: texte } })).toBe(attendu);
});

// The group's own "cotisation" and "carte" texts are ignored. The platform supplies the first, the
// second falls back to the default, and the unknown key is dropped.
it('suit les textes de la plateforme, et du groupe ne garde que celui de partage', () => {
  const stocke = { cotisation: 'du groupe', carte: 'du groupe', partageGroupe: 'Venez' };
  const auto = { cotisation: 'Merci {prenom} pour {mois}', inconnu: 'Bonjour' };
  const groupe = appliquerTextesMessages({ nom: 'Dahira', messagesAuto: stocke }, { auto });
  expect(groupe?.messagesAuto).toEqual({ cotisation: auto.cotisation, partageGroupe: 'Venez' });
  expect(rendreMessageAuto('cotisation', AWA, groupe, { mois: 'mars' })).toBe(
    'Merci Awa pour mars',
  );
  expect(rendreMessageAuto('carte', AWA, groupe)).toMatch(/^Bonjour Awa, votre carte de membre/);
});

it('annonce un événement libre, dont la limite est le jour même', () => {
  const gamou = { nom: 'Gamou', date: '2026-03-14', montant: 0 };
  expect(rendreMessageEvenement('evenement', { nom: 'Dahira' }, AWA, {}, gamou)).toBe(
    'Bonjour Awa, Dahira vous annonce « Gamou » le samedi 14 mars. Date limite de cotisation : 14/03/2026. Montant demandé : libre.',
  );
});

// The group name itself contains "{lien}". It must stay as written, and must not count as the
// link's placeholder.
it('place toujours le lien dans le texte de partage', () => {
  const valeurs = { groupe: 'Les {lien}', lien: 'https://exemple.sn' };
  expect(rendrePartageGroupe(' {groupe} {type}!', valeurs)).toBe(
    'Les {lien} !\nhttps://exemple.sn',
  );
  expect(rendrePartageGroupe('', valeurs)).toContain('votre compte ici : https://exemple.sn\n');
  // "{groupe}" takes 8 of the 800 characters kept, leaving 792 letters; the placeholder at the end
  // is cut off, so the link is appended instead.
  const long = rendrePartageGroupe('{groupe}' + 'a'.repeat(900) + '{lien}', valeurs);
  expect(long).toBe('Les {lien}' + 'a'.repeat(792) + '\nhttps://exemple.sn');
});

it('décrit une dépense aux autres responsables', () => {
  const depense = { evenement: ' Bâche ', montant: 12500, categorie: 'Matériel' };
  expect(texteNotifDepense('depenseAjout', depense, 'Awa Diop')).toBe(
    'Dépense ajoutée : Bâche, 12\u00a0500\u00a0FCFA (Matériel), par Awa Diop',
  );
  expect(texteNotifDepense('depenseSuppr', {})).toBe(
    'Dépense supprimée : sans motif, 0\u00a0FCFA, par un responsable',
  );
});

// Only "t" remains, once: both "moi" records are the acting person, and the others are inactive,
// deleted or of another profile.
it('prévient chaque responsable une fois, sauf celui qui agit', () => {
  const membres: Membre[] = [
    { id: 'moi', profil: 'admin' },
    { id: 'moi', profil: 'tresorier' },
    { id: 't', profil: 'tresorier' },
    { id: 't', profil: 'tresorier' },
    { id: 'parti', profil: 'admin', actif: false },
    { id: 'supprime', profil: 'admin', supprime: true },
    { id: 's', profil: 'superviseur' },
  ];
  expect(autresResponsables(membres, 'moi').map((m) => m.id)).toEqual(['t']);
});
