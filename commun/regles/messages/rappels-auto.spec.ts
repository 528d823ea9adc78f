/*
 * Covers the life of a reminder rule: reading it from the group in its present or older form,
 * finding its sending days, putting it into words, checking a draft and preparing what is saved.
 * Most cases start from one weekly Sunday rule and change a field or two. Dates are built in local
 * time and the current moment is passed in, so results do not depend on the day the tests run.
 */
import {
  erreurReglesRappel,
  heureRappelsEvenement,
  jourDeRappel,
  prochainRappel,
  rappelAutoAEnregistrer,
  type RegleRappelAuto,
  reglesChangees,
  reglesRappelAuto,
  texteRappelAuto,
} from './rappels-auto.ts';

/**
 * Also the expected result of reading a group with no settings, hence `jourMois` 6: the day after
 * the group's default limit day.
 */
const DIMANCHE: RegleRappelAuto = {
  actif: true,
  heure: '12:00',
  recurrence: 'semaine',
  jours: [0],
  jourMois: 6,
  debut: '',
};
const REGLES = { cotisation: { ...DIMANCHE, actif: false }, evenement: DIMANCHE };
/**
 * Stores the rule under `evenement`, which makes the reader take the present form; `groupe`
 * supplies the fields it falls back on.
 */
const evenement = (regle: Record<string, unknown>, groupe = {}) =>
  reglesRappelAuto({ ...groupe, rappelAuto: { evenement: regle } }).evenement;

describe('lecture', () => {
  it('rappelle les événements le dimanche à midi tant que rien n’est réglé', () => {
    expect(reglesRappelAuto({ heureRappels: '18:00' })).toEqual(REGLES);
    // Saving one type leaves the other on its default, so events remain active.
    expect(reglesRappelAuto({ rappelAuto: { cotisation: { actif: true } } }).evenement.actif).toBe(
      true,
    );
  });

  // Minutes are dropped and an hour outside 0–23 becomes noon. The group's 18:30 serves only when
  // the rule has no hour, not when its hour is invalid.
  it.each([
    ['07:30', '07:00'],
    ['24:00', '12:00'],
    ['midi', '12:00'],
    [undefined, '18:00'],
  ])('heure %s', (heure, lue) => {
    expect(evenement({ heure }, { heureRappels: '18:30' }).heure).toBe(lue);
  });

  it('écarte les jours impossibles et borne le jour du mois', () => {
    // 7 is no weekday, the repeated 1 is kept once and '3' is converted to a number.
    expect(evenement({ jours: [7, 1, 1, '3'] }).jours).toEqual([1, 3]);
    // The day after 28 would be 29, which is capped at 28.
    expect(evenement({}, { jourLimite: 28 }).jourMois).toBe(28);
    expect(evenement({ jourMois: 31 }).jourMois).toBe(28);
  });

  // In the older form, contributions also need a `dest` or `modele`, while events follow `actif`
  // unless switched off. 'oui' is not true, so it activates nothing.
  it.each([
    { auto: { actif: true }, actifs: [false, true] },
    { auto: { actif: true, dest: 'en-retard' }, actifs: [true, true] },
    { auto: { actif: true, modele: 'retard', cotisations: false }, actifs: [false, true] },
    { auto: { actif: true, evenements: false }, actifs: [false, false] },
    { auto: { actif: 'oui', dest: 'tous' }, actifs: [false, false] },
  ])('ancienne forme $auto', ({ auto, actifs }) => {
    const regles = reglesRappelAuto({ rappelAuto: auto });
    expect([regles.cotisation.actif, regles.evenement.actif]).toEqual(actifs);
  });

  it('garde les minutes de l’heure des événements', () => {
    expect(heureRappelsEvenement({ heureRappels: '07:30' })).toBe('07:30');
    expect(heureRappelsEvenement({ rappelAuto: { heure: '25:00' } })).toBe('12:00');
  });
});

// The week of 11 March runs from Monday 9 to Sunday 15. Two weeks later come 23 and 29, and two
// weeks earlier Sunday 1 March closes a sending week.
it('envoie une semaine sur deux, celle du début comprise, et de même avant lui', () => {
  // Le 11 mars 2026 est un mercredi.
  const regle = {
    ...DIMANCHE,
    recurrence: '2semaines' as const,
    jours: [1, 0],
    debut: '2026-03-11',
  };
  const envois = Array.from({ length: 31 }, (_, i) => new Date(2026, 2, i + 1))
    .filter((jour) => jourDeRappel(regle, jour))
    .map((jour) => jour.getDate());
  expect(envois).toEqual([1, 9, 15, 23, 29]);
});

describe('prochain envoi', () => {
  // Le 15 mars 2026 est un dimanche.
  const matin = new Date(2026, 2, 15, 11);
  const mensuelle = { ...DIMANCHE, recurrence: 'mois' as const, jourMois: 28 };

  // It is 11:00 on the 15th: noon is still ahead, unless that day's sending is already recorded,
  // which moves it to the 22nd.
  it.each([
    { cas: 'aujourd’hui', regle: DIMANCHE, jour: new Date(2026, 2, 15, 12) },
    { cas: 'déjà parti', dernier: '2026-03-15', regle: DIMANCHE, jour: new Date(2026, 2, 22, 12) },
    { cas: 'chaque mois', regle: mensuelle, jour: new Date(2026, 2, 28, 12) },
    { cas: 'sans jour', regle: { ...DIMANCHE, jours: [] }, jour: null },
    { cas: 'coupé', regle: { ...DIMANCHE, actif: false }, jour: null },
  ])('$cas', ({ regle, dernier, jour }) => {
    expect(prochainRappel(regle, dernier, matin)).toEqual(jour);
  });
});

it.each([
  [{ recurrence: 'mois' }, 'le 6 de chaque mois à 12 h'],
  [
    { recurrence: '2semaines', jours: [4, 1], heure: '18:00' },
    'une semaine sur deux, le lundi et le jeudi à 18 h',
  ],
  [{ jours: [0, 1, 2, 3, 4, 5, 6] }, 'chaque jour à 12 h'],
  [{ jours: [5, 4, 3, 2, 1] }, 'du lundi au vendredi à 12 h'],
  [{ jours: [0, 1, 3] }, 'chaque lundi, mercredi et dimanche à 12 h'],
] as [Partial<RegleRappelAuto>, string][])('%o se dit « %s »', (regle, texte) => {
  expect(texteRappelAuto({ ...DIMANCHE, ...regle })).toBe(texte);
});

it('refuse une règle active sans jour, et ne voit que les changements qui comptent', () => {
  const avec = (regle: Partial<RegleRappelAuto>) => ({
    ...REGLES,
    evenement: { ...DIMANCHE, ...regle },
  });
  expect(erreurReglesRappel(avec({ jours: [] }))).toBe('Événement : cochez au moins un jour');
  expect(erreurReglesRappel(avec({ jours: [], recurrence: 'mois' }))).toBe('');
  // A weekly rule ignores `jourMois`, and `debut` is never compared.
  expect(reglesChangees(avec({ jourMois: 9, debut: '2026-01-01' }), REGLES)).toBe(false);
  expect(reglesChangees(avec({ jours: [0, 1] }), avec({ jours: [1, 0] }))).toBe(false);
  expect(reglesChangees(avec({ jours: [1] }), REGLES)).toBe(true);
});

it('garde les semaines d’une règle déjà une semaine sur deux, et les fixe à la bascule', () => {
  const quinzaine = {
    ...DIMANCHE,
    recurrence: '2semaines' as const,
    jours: [3, 0],
    debut: '2026-01-07',
  };
  const regles = { cotisation: quinzaine, evenement: quinzaine };
  // Contributions were already every other week and keep 7 January; events were weekly and start
  // from today, 15 March.
  const avant = { cotisation: quinzaine, evenement: DIMANCHE };
  const maintenant = new Date(2026, 2, 15, 11);
  const champ = rappelAutoAEnregistrer(regles, avant, { uid: 'u', nom: 'Awa' }, maintenant);
  const attendue = { ...quinzaine, jours: [0, 3], debut: '2026-03-15' };
  expect(champ).toEqual({
    ...attendue,
    cotisation: { ...attendue, debut: '2026-01-07' },
    evenement: attendue,
    evenements: true,
    cotisations: false,
    fuseau: 'Africa/Dakar',
    majPar: 'u',
    majParNom: 'Awa',
    majLe: maintenant.toISOString(),
  });
  // Read back, the nested rules win over the flat copy stored beside them.
  expect(reglesRappelAuto({ rappelAuto: { ...champ } }).evenement).toEqual(attendue);
});
