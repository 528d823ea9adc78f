/*
 * Checks the assistant's conversation, its cached state and the cleaning of proposed entries,
 * without a server. A fake reader logs each request and plays back queued answers, so tests assert
 * both what was sent and what the conversation keeps.
 */
import { ErreurApi, erreurReseau } from '@commun/donnees/erreur-api';
import { AssistantTuvo } from './assistant-tuvo';
import { nettoyerPropositions } from './nettoyer-propositions';

/**
 * Emptied in place before each test, since the fake reader and the helpers share this one array.
 */
const demandes: { action: string; corps: Record<string, unknown> }[] = [];
/** Ce que le serveur répondra, dans l'ordre ; rien : il répond « Oui ». */
let reponses: (() => unknown)[] = [];
let assistant: AssistantTuvo;

beforeEach(() => {
  demandes.length = 0;
  reponses = [];
  let n = 0;
  const lire = (_: string, action: string, corps: Record<string, unknown>) => {
    demandes.push({ action, corps });
    // State requests leave the queue alone, so the reload that follows a failure cannot use up an
    // answer meant for a question.
    if (action === 'etat') return Promise.resolve({ disponible: true });
    // Running the queued function inside a promise callback turns its throw into a rejection, as a
    // failed call would be.
    return Promise.resolve().then(reponses.shift() ?? (() => ({ texte: 'Oui' })));
  };
  assistant = new AssistantTuvo({ lire } as never, 'g', () => ++n);
});
afterEach(() => vi.useRealTimers());

const echouer = (erreur: unknown) => () => {
  throw erreur;
};
const textes = () => assistant.conversation().map(({ texte }) => texte);
const questions = () => demandes.filter(({ action }) => action === 'demander');

// After the lost question and five answered ones, twelve turns exist. Dropping the failed reply
// leaves eleven, and the last eight begin at Question 2. The question being asked is not in its
// own history, because that is built before the question is added.
it('envoie la question coupée, et les huit derniers tours sans les échecs', async () => {
  reponses = [echouer(erreurReseau())];
  await assistant.demander('Perdue', {});
  for (let n = 1; n <= 5; n++) await assistant.demander(`Question ${n}`, { page: 'Membres' });
  await assistant.demander(` ${'x'.repeat(600)} `, { voix: true });
  const { message, historique, ...reste } = questions().at(-1)!.corps;
  expect([String(message).length, reste]).toEqual([500, { groupeId: 'g', page: '', voix: true }]);
  expect((historique as { texte: string }[]).map(({ texte }) => texte)).toEqual([
    ...['Question 2', 'Oui', 'Question 3', 'Oui', 'Question 4', 'Oui', 'Question 5', 'Oui'],
  ]);
  // The key is left out rather than sent as false.
  expect(questions()[1]?.corps).not.toHaveProperty('voix');
  expect(await assistant.demander('   ', {})).toBeNull();
});

it.each([
  ['réseau coupé', erreurReseau(), 'Pas de connexion au serveur : réessayez.'],
  ['refus expliqué', new ErreurApi('tuvo', 'Trop de questions.', 429), 'Trop de questions.'],
  ['panne muette', new Error(''), 'Tuvo ne répond pas pour le moment : réessayez.'],
])('%s : le dit à la place de la réponse, et relit ce qui est offert', async (_, erreur, texte) => {
  await assistant.chargerEtat();
  reponses = [echouer(erreur)];
  expect(await assistant.demander('Qui ?', {})).toMatchObject({ texte, erreur: true });
  expect(assistant.reflechit()).toBe(false);
  // The state was loaded just before, so only a forced reload can explain this last request.
  expect(demandes.at(-1)?.action).toBe('etat');
});

// The first question is left pending on purpose. Starting over clears the awaited question, so
// when its answer arrives it no longer matches and is discarded.
it('une question à la fois ; la réponse à une conversation effacée ne revient pas', async () => {
  let repondre!: (reponse: object) => void;
  reponses = [() => new Promise((suite) => (repondre = suite))];
  const tardive = assistant.demander('Première', {});
  expect(await assistant.demander('Seconde', {})).toBeNull();
  expect([textes(), assistant.reflechit()]).toEqual([['Première'], true]);

  assistant.recommencer();
  expect(assistant.reflechit()).toBe(false);
  await assistant.demander('Autre', {});
  repondre({ texte: 'Trop tard' });
  expect(await tardive).toBeNull();
  expect(textes()).toEqual(['Autre', 'Oui']);
});

it('ne redemande son état qu’après cinq minutes', async () => {
  // Only the date is faked; promises and real timers keep running.
  vi.useFakeTimers({ toFake: ['Date'] });
  const demander = async (ms: number, force = false) => {
    vi.advanceTimersByTime(ms);
    await assistant.chargerEtat(force);
    return demandes.length;
  };
  // The second call falls one millisecond short of 300,000 and sends nothing. The forced one sends
  // and restarts the count, so the last, exactly 300,000 later, is due again.
  expect([
    await demander(0),
    await demander(299_999),
    await demander(0, true),
    await demander(300_000),
  ]).toEqual([1, 1, 2, 3]);
});

const pour = { membreId: 'm', nom: 'Awa', matricule: '7', annee: 2026, mode: 'Wave' };
const cotisation = {
  type: 'cotisation',
  ...pour,
  date: '2026-03-10',
  mois: ['Mars', 'Avril'],
  montantParMois: 2000,
  total: 4000,
};
const carte = { type: 'carte', ...pour, date: '2026-03-10', montant: 1000.4 };
const depense = {
  type: 'depense',
  motif: 'Eau',
  montant: 500,
  categorie: 'Autre',
  date: '2026-03-10',
};

// Each row gives what is received and what must remain, null meaning the entry is dropped. A
// contribution's total must equal months times amount: two months at 2000 make 4000. Month names
// are case-sensitive, so 'avril' is ignored, leaving 2000 against a stated 4000. Unknown keys are
// removed without rejecting the entry.
it.each([
  ['complète', cotisation, cotisation],
  ['un total qui manque se calcule', { ...cotisation, total: undefined }, cotisation],
  ['un total qui dit autre chose', { ...cotisation, total: 2000 }, null],
  ['un mois inconnu fausse le total', { ...cotisation, mois: ['Mars', 'avril'] }, null],
  ['aucun mois', { ...cotisation, mois: ['mars'], total: undefined }, null],
  ['année 2000', { ...cotisation, annee: 2000 }, null],
  ['montant en texte', { ...cotisation, montantParMois: '2000' }, null],
  ['carte, montant arrondi', carte, { ...carte, montant: 1000 }],
  ['carte sans mode', { ...carte, mode: '' }, null],
  ['dépense', { ...depense, secret: 1 }, depense],
  ['date en toutes lettres', { ...depense, date: '10 mars' }, null],
  ['genre inconnu', { ...carte, type: 'virement' }, null],
  ['rien', null, null],
])('une saisie proposée : %s', (_, recue, attendue) => {
  expect(nettoyerPropositions([recue])).toEqual(attendue ? [attendue] : []);
});

it('ne regarde que les cinq premières saisies', () => {
  // The cut comes before the cleaning: the empty object takes one of the five places, leaving four
  // expenses out of six.
  expect(nettoyerPropositions([{}, ...Array.from({ length: 6 }, () => depense)])).toHaveLength(4);
  expect(nettoyerPropositions('depense')).toEqual([]);
});
