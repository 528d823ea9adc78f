/*
 * Checks which images count as a poster, how long a poster stays visible, and which picture each
 * event ends up with. The dates are fixed around one local noon, so results don't depend on the
 * day of the run. The last test chains the poster map into the image choice, as posters take
 * precedence over images sent in messages.
 */
import {
  affichesParEvenement,
  expirationAffiche,
  imageAfficheValide,
  imagesDesEvenements,
} from './affiches.ts';

const MIDI = new Date(2026, 2, 10, 12);
const HEURE = 3_600_000;
const entete = 'data:image/png;base64,';

// The length limit covers the whole data address, prefix included: 700,000 characters pass,
// 700,001 fail.
it.each([
  ['photo', `${entete}AAA=`, true],
  ['700 000 caractères', entete.padEnd(700_000, 'A'), true],
  ['un de trop', entete.padEnd(700_001, 'A'), false],
  ['GIF', 'data:image/gif;base64,AAAA', false],
  ['dessin qui peut porter un script', 'data:image/svg+xml;base64,AAAA', false],
  ['espace dans le contenu', `${entete}AA AA`, false],
  ['adresse du réseau', 'https://exemple.sn/a.png', false],
  ['rien', undefined, false],
])('affiche, %s : %s', (_cas, valeur, attendu) => {
  expect(imageAfficheValide(valeur)).toBe(attendu);
});

it("se voit trois jours après l'événement, une heure au moins", () => {
  const ms = MIDI.getTime();
  const fin = new Date(2026, 2, 23, 23, 59, 59, 999).getTime();
  expect(expirationAffiche({ date: '2026-03-20' }, ms)).toBe(fin);
  // March 1 plus three days is already over by March 10, so the one-hour minimum applies.
  expect(expirationAffiche({ date: '2026-03-01' }, ms)).toBe(ms + HEURE);
  expect(expirationAffiche({ date: '?' }, ms)).toBe(ms + 30 * 24 * HEURE);
});

it("une image envoyée sans nom d'événement n'illustre que le prochain, s'il n'a pas d'affiche", () => {
  const evenements = [
    { id: 'loin', date: '2026-05-01' },
    { id: 'proche', date: '2026-03-12' },
    { id: 'passe', date: '2026-03-01' },
    { id: 'nomme', date: '2026-06-01' },
  ];
  const messages = [
    { envoi: null },
    { envoi: { image: 'libre' } },
    { envoi: { image: 'sienne', evenementId: 'nomme' } },
  ];
  const images = (affiches?: ReadonlyMap<string, string>) =>
    Object.fromEntries(imagesDesEvenements(messages, evenements, MIDI, affiches));
  expect(images()).toEqual({ proche: 'libre', nomme: 'sienne' });
  const affiches = affichesParEvenement([
    { id: 'proche', image: `${entete}AAAA` },
    { id: 'loin', image: 'illisible' },
  ]);
  // The unreadable poster never enters the map, and `loin` can't borrow `libre`, which is reserved
  // for the next event.
  expect(images(affiches)).toEqual({ proche: `${entete}AAAA`, nomme: 'sienne' });
});
