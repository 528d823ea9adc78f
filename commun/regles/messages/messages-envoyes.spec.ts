/*
 * Covers two sides of sent messages: how long they are kept, and whether members have read them.
 * The retention cases share one list measured from a fixed noon, and the reading cases share one
 * set of mailbox messages, so expected results depend on those two fixtures. Recipient wording is
 * checked last.
 */
import type { MessageBoite, MessageEnvoye } from '../enregistrements.ts';
import {
  cochesLecture,
  envoisAEffacer,
  envoisConserves,
  envoisPerimes,
  nbEnvoisNonVus,
  rappelsDuMessage,
  texteDestinataires,
} from './messages-envoyes.ts';

const MIDI = new Date(2026, 2, 10, 12);

describe('conservation', () => {
  const ilYA = (jours: number) => ({ __ts: MIDI.getTime() - jours * 86_400_000 });
  // One row per way of dating a send: exactly at the limit, one day past it, device time only,
  // month only, and an impossible month that leaves no date at all.
  const envois: MessageEnvoye[] = [
    { id: 'limite', le: ilYA(366), par: 'moi' },
    { id: 'périmé', le: ilYA(367) },
    { id: 'hors ligne', leLocal: '2026-03-09T10:00:00.000Z', vuPar: ['moi'] },
    { id: 'au mois', mois: '2025-12' },
    { id: 'sans heure', mois: '2025-13' },
  ];

  // The limit is strict, so a send exactly 366 days old is kept and one of 367 days is expired.
  it('garde 366 jours, du plus récent au plus ancien, les envois sans heure en tête', () => {
    const gardes = envoisConserves(envois, 366, MIDI).map((e) => e.id);
    expect(gardes).toEqual(['sans heure', 'hors ligne', 'au mois', 'limite']);
    expect(envoisPerimes(envois, 366, MIDI).map((e) => e.id)).toEqual(['périmé']);
  });

  // The clock says 2035, yet the count starts from "hier", one day before noon. The cut-off is
  // thus 367 days before noon: "périmé" sits exactly on it and stays, "vieux" at 368 goes.
  it('le ménage ne croit pas l’horloge de l’appareil', () => {
    vi.useFakeTimers({ now: new Date(2035, 0, 1) });
    const log = [{ id: 'hier', le: ilYA(1) }, ...envois, { id: 'vieux', le: ilYA(368) }];
    expect(envoisAEffacer(log, 366).map((e) => e.id)).toEqual(['vieux']);
    // With no server time in the list there is no reference date, so nothing is erased, however
    // old the month.
    expect(envoisAEffacer([{ id: 'au mois', mois: '2020-01' }], 366)).toEqual([]);
    vi.useRealTimers();
  });

  // The two left are "au mois" and "sans heure": one of the others was sent by me, one is expired
  // and one was opened.
  it('compte ceux que je n’ai ni envoyés ni ouverts', () => {
    expect(nbEnvoisNonVus(envois, 'moi', MIDI)).toBe(2);
  });
});

describe('lecture', () => {
  const boites: MessageBoite[] = [
    { id: 'a', envoiId: 'e1', membreId: 'm1', texte: 'Merci', lu: true },
    { id: 'b', envoiId: 'e1', membreId: 'm2', texte: 'Merci' },
    { id: 'c', envoiId: 'e1', membreId: 'm3', texte: 'Merci' },
    { id: 'd', membreId: 'm1', texte: 'Merci', lu: true },
    { id: 'e', membreId: 'm1', texte: 'Autre' },
  ];

  // The id list keeps its own order and skips "x", which has no message. The text case finds only
  // "d", because "a" has the same member and text but belongs to a send.
  it.each([
    { cas: 'par envoi', envoi: { type: 'rappel', envoiId: 'e1' }, ids: ['a', 'b', 'c'] },
    { cas: 'par ids', envoi: { type: 'activite', rappelIds: ['d', 'x', 'b'] }, ids: ['d', 'b'] },
    {
      cas: 'par texte',
      envoi: { type: 'activite', cible: { id: 'm1' }, texte: 'Merci' },
      ids: ['d'],
    },
    { cas: 'WhatsApp', envoi: { type: 'whatsapp', envoiId: 'e1' }, ids: [] },
  ])('retrouve les messages $cas', ({ envoi, ids }) => {
    expect(rappelsDuMessage({ id: 'j', ...envoi }, boites).map((m) => m.id)).toEqual(ids);
  });

  // Two ticks mean everyone has read; the count appears only while some, but not all, have.
  it.each([
    [{ type: 'rappel', envoiId: 'e1' }, 1, '1/3', 'lu par 1/3'],
    [{ type: 'activite', rappelIds: ['d'] }, 2, '', 'lu par le membre'],
    [{ type: 'activite', rappelIds: ['e'] }, 1, '', 'pas lu par le membre'],
    [{ type: 'activite', rappelIds: ['a', 'd'] }, 2, '', 'lu par tous'],
    [{ type: 'activite', rappelIds: ['x'] }, 0, '', 'expiré'],
    [{ type: 'whatsapp' }, 1, '', 'envoyé'],
  ])('coches de %o', (envoi, coches, compte, texte) => {
    const lu = coches === 2;
    expect(cochesLecture({ id: 'j', ...envoi }, boites)).toEqual({ coches, lu, compte, texte });
  });
});

it.each([
  [{ portee: 'individuel', cible: { nom: 'Awa' } }, 'à Awa'],
  [{ portee: 'selection', nb: 3 }, '3 membres · sélection'],
  [{ nb: 1 }, '1 membre · envoi groupé'],
])('destinataires de %o', (envoi, texte) => {
  expect(texteDestinataires({ id: 'j', ...envoi })).toBe(texte);
});
