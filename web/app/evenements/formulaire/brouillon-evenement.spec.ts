/*
 * Checks how an event draft behaves while someone types and while the stored event changes
 * underneath. Each test opens a draft on a writable signal, types through the same calls a form
 * would make, and replaces the signal's value to play another person's edit. The limit date gets
 * the closest attention, since it follows the event date in some cases and holds firm in others.
 */
import { signal } from '@angular/core';
import type { Evenement } from '@commun/regles/enregistrements';
import { BrouillonEvenement } from './brouillon-evenement';

/**
 * The limit equals the event date, which the draft treats as no separate choice: it then moves
 * with the date.
 */
const GAMOU: Evenement = {
  id: 'gamou',
  nom: 'Gamou',
  montant: 5000,
  date: '2026-03-31',
  dateLimite: '2026-03-31',
  rappels: true,
};

function ouvrir(champs: Partial<Evenement> = {}) {
  const evenement = signal<Partial<Evenement>>({ ...GAMOU, ...champs });
  const brouillon = new BrouillonEvenement(evenement);
  // Values are split on a space, so a leading space types an empty value first, as when a field is
  // cleared.
  const taper = (champ: 'date' | 'limite', valeurs: string) => {
    for (const valeur of valeurs.split(' ')) {
      // The value goes in before the change call, because both methods read it back from saisie.
      brouillon.saisie.update((saisie) => ({ ...saisie, [champ]: valeur }));
      if (champ === 'date') brouillon.changerDate();
      else brouillon.changerLimite();
    }
    return brouillon.saisie().limite;
  };
  return { evenement, brouillon, taper };
}

// Le navigateur dit chaque chiffre tapé : « 30 » passe par le 3, et « 2026 » par l'an 2.
it.each([
  { cas: 'elle suit l’événement', gardee: '2026-03-31', date: '2026-03-03 2026-03-30', dit: '30' },
  { cas: 'aussi plus tard', gardee: '2026-03-31', date: '2026-04-15', dit: '2026-04-15' },
  { cas: 'sans année à demi tapée', gardee: '', date: '0002-03-30 2026-03-30', dit: '30' },
  { cas: 'un champ vidé au passage', gardee: '', date: ' 2026-03-30', dit: '30' },
  {
    cas: 'fixée plus tôt, elle reste',
    gardee: '2026-03-20',
    date: '2026-03-03 2026-03-30',
    dit: '20',
  },
  { cas: 'sauf après l’événement', gardee: '2026-03-20', date: '2026-03-10', dit: '10' },
  { cas: 'illisible, elle ne compte pas', gardee: '0002-03-20', date: '2026-03-30', dit: '30' },
])('la date de l’événement change : $cas', ({ gardee, date, dit }) => {
  // With a limit kept at the 20th, typing the 3rd pulls it down to the 3rd, then the 30th brings
  // back the 20th, not the 3rd.
  expect(ouvrir({ dateLimite: gardee }).taper('date', date)).toMatch(new RegExp(`${dit}$`));
});

it('la date limite tapée n’est jamais réécrite, et se garde quand l’événement bouge', () => {
  const { evenement, brouillon, taper } = ouvrir();
  expect(taper('limite', '2026-04-02')).toBe('2026-04-02');
  evenement.set({ ...GAMOU, montant: 6000 });
  expect(brouillon.saisie()).toMatchObject({ limite: '2026-04-02', montant: 6000 });
  // The 1st caps the typed limit for a moment; at the 10th, the typed 2nd returns.
  expect(taper('date', '2026-04-01 2026-04-10')).toBe('2026-04-02');
});

it('ne change que ce que la personne a touché ; le reste suit l’événement', () => {
  const { evenement, brouillon } = ouvrir();
  expect(brouillon.changements()).toEqual({});
  brouillon.saisie.update((saisie) => ({ ...saisie, nom: 'Grand Gamou ' }));
  // Un autre le reporte pendant ce temps.
  evenement.set({ ...GAMOU, date: '2026-04-18', dateLimite: '2026-04-10', rappels: false });
  expect(brouillon.saisie()).toMatchObject({
    nom: 'Grand Gamou ',
    date: '2026-04-18',
    limite: '2026-04-10',
    prevenir: false,
  });
  // The trailing space is gone because changes are compared after champs(), and the dates moved by
  // the other person are not counted as changes.
  expect(brouillon.changements()).toEqual({ nom: 'Grand Gamou' });
});
