/*
 * Runs the four sending layers against a scripted fetch and a fake clock, to prove that a lost
 * answer neither doubles nor hides a write. Each test queues answers by path, starts the work
 * through sortDe, which lets the retry delays elapse, then judges both the outcome and the
 * requests that the fake server recorded. Keys and ids in those requests are the real evidence:
 * the same one twice means one operation sent again, a new one means a second operation. Resetting
 * TestBed in the middle of a test stands for a page reload, since the services are rebuilt while
 * the browser storage stays.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import type { Champs } from '@commun/regles/documents';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { ActionEnCours } from './action-en-cours';
import { EcrituresArgent } from './ecritures-argent';
import { EnvoisArgent } from './envois-argent';
import { FausseSource } from './essais/fausse-source';
import { FauxServeur, type Reponse } from './essais/faux-serveur';
import { FonctionsServeur } from './fonctions-serveur';

/**
 * The fake server records the request before it turns this null into a network failure, so a lost
 * send still counts in demandes.
 */
const PERDUE = null;
const PRISE: Reponse = [409, { code: 'already-exists', erreur: 'Cet enregistrement existe déjà' }];
const CHANGEE: Reponse = [409, { code: 'aborted', erreur: 'Réessayez' }];

let serveur: FauxServeur;
/**
 * The async variant lets promise callbacks run between timers, so a retry scheduled by an earlier
 * retry also fires. One minute covers the 1.5 + 3 + 4.5 = 9 seconds of waits checked further down.
 */
const passer = (ms = 60_000) => vi.advanceTimersByTimeAsync(ms);
/** Le sort d'un travail, une fois toutes ses attentes passées. */
async function sortDe<T>(travail: Promise<T>): Promise<T | string> {
  // The catch is attached before the clock moves; otherwise a rejection during passer() would be
  // reported as unhandled. Success gives the value, failure gives only its code.
  const sort = travail.catch((cause: unknown) => (cause as { code: string }).code);
  await passer();
  return sort;
}
/** Répond à cette adresse par chacune de ces réponses, puis par des succès. */
function repondre(chemin: string, ...reponses: Reponse[]): void {
  // Tests the length and not the value taken, because a queued PERDUE is itself null and would be
  // mistaken for an empty queue.
  serveur.reponses[chemin] = () => (reponses.length ? reponses.shift()! : [200, {}]);
}
/**
 * A null gives exists: false, while {} is an existing document without fields. Version 3 is the
 * one the deletion tests expect to find in their preconditions.
 */
const garde = (data: object | null, version = 3): Reponse => [
  200,
  { exists: data !== null, version, data: data ?? {} },
];

beforeEach(() => {
  // Only the timers and the date are faked; setImmediate and microtasks stay real, so asynchronous
  // work that relies on them goes on without moving the clock.
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
  });
  localStorage.clear();
  serveur = new FauxServeur();
  vi.stubGlobal('fetch', serveur.fetch);
  vi.stubGlobal('EventSource', FausseSource);
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

describe('FonctionsServeur', () => {
  const cles = () =>
    serveur.demandes.filter((d) => d.chemin === 'tontine').map((d) => d.corps['envoiId']);
  // Only moisB varies, so two calls with the same argument are the same entry and any other value
  // is a different one.
  const echanger = (moisB = '2026-05') =>
    sortDe(
      TestBed.inject(FonctionsServeur).agir('tontine', 'echanger', {
        tontineId: 't',
        moisA: '2026-04',
        moisB,
        membreA: 'awa',
        membreB: 'ibra',
      }),
    );

  // A 502 with an HTML body leaves the outcome as unknown as a lost answer, so the key must serve
  // again. A 409 carrying a code, or a 200, settles the matter, and the next attempt needs a fresh
  // key.
  it.each([
    { cas: 'réponse perdue', reponse: PERDUE, meme: true },
    { cas: 'relais en panne', reponse: [502, '<html>'], meme: true },
    { cas: 'refus du serveur', reponse: [409, { code: 'pris', erreur: 'Non' }], meme: false },
    { cas: 'succès', reponse: [200, {}], meme: false },
  ] as const)('$cas : la clé est la même au second essai : $meme', async ({ reponse, meme }) => {
    // The copy turns the readonly tuple into a mutable Reponse; null passes through untouched.
    repondre('tontine', reponse && [...reponse]);
    await echanger();
    await echanger();
    const [premiere, seconde] = cles();
    expect(premiere).toHaveLength(20);
    expect(premiere === seconde).toBe(meme);
  });

  // Requests by index: 0 and 2 are the same entry, with another one at 1 between them, and share a
  // key. Request 3 is lost, 4 is the successful withdrawal, and 5 repeats 3 under a new key,
  // because that success made the pending one stale.
  it('une clé par saisie ; une autre action réussie les périme', async () => {
    repondre('tontine', PERDUE, PERDUE);
    await echanger();
    await echanger('2026-06');
    await echanger();
    expect(cles()[2]).toBe(cles()[0]);
    repondre('tontine', PERDUE);
    await echanger();
    await sortDe(
      TestBed.inject(FonctionsServeur).agir('tontine', 'retirer', {
        tontineId: 't',
        mois: '2026-04',
      }),
    );
    await echanger();
    expect(cles()[5]).not.toBe(cles()[3]);
  });

  it('ce qui ne change rien ne porte pas de clé', async () => {
    const demande = { groupeId: 'g', montant: 5000, duree: 2, debut: '2026-04', motif: '' };
    await sortDe(TestBed.inject(FonctionsServeur).lire('pret', 'simuler', demande));
    // The whole body is compared, so a stray envoiId on a read would fail here.
    expect(serveur.demandes.at(-1)?.corps).toEqual({ action: 'simuler', ...demande });
  });
});

describe('EnvoisArgent', () => {
  const FEUILLE = {};
  // The default sheet is one shared object, and sheets are told apart by identity: passing another
  // object, even an equal one, counts as reopening the sheet.
  const verser = (rang = 0, feuille: object = FEUILLE, montant = 5000) =>
    sortDe(
      TestBed.inject(EnvoisArgent).envoyer(feuille, { fiche: 't/awa', rang }, 'tontine', 'verser', {
        tontineId: 't',
        membreId: 'awa',
        mode: 'Wave',
        mois: '2026-04',
        montant,
      }),
    );
  const envois = () =>
    serveur.demandes.flatMap(({ corps }) => (corps['action'] === 'verser' ? [corps] : []));
  /** Ce que le serveur a enregistré, par clé. */
  let notes: Map<unknown, Champs>;

  /** Le premier envoi arrive, ou non, et sa réponse se perd ; le serveur ne fait rien deux fois. */
  function perdreLePremier(arrive = true): void {
    // Mimics a server that remembers keys. The counter covers every request on this path,
    // cancellations included, so only the very first answer is lost. With arrive at false that
    // request leaves no trace; otherwise it is noted although the caller sees a network failure.
    notes = new Map();
    let recus = 0;
    serveur.reponses['tontine'] = (corps) => {
      const perdu = recus++ === 0;
      if (perdu && !arrive) return PERDUE;
      const corriges = (corps['corrige'] ?? []) as string[];
      // Comes before the noting: a correction that names a recorded key is refused and must not
      // add an entry of its own. Setting an existing key again leaves the size unchanged, which is
      // how a plain resend stays single.
      if (corriges.some((cle) => notes.has(cle))) {
        return [409, { code: 'envoi-precedent', erreur: 'Déjà enregistrée' }];
      }
      if (corps['action'] === 'verser') notes.set(corps['envoiId'], corps);
      return perdu ? PERDUE : [200, {}];
    };
  }

  // The record now shows one payment, so rang goes from 0 to 1, yet the sheet is the same one and
  // takes up its pending send with the same key and body. Once that succeeds, the third call is a
  // new payment, hence two notes.
  it('repart à l’identique, même quand une autre action réussit et que la fiche le montre', async () => {
    perdreLePremier();
    expect(await verser()).toBe('reseau');
    const annulation = { tontineId: 't', mois: '2026-04', versementId: 'v' };
    await TestBed.inject(FonctionsServeur).agir('tontine', 'annuler-versement', annulation);
    expect(await verser(1)).toBeUndefined();
    expect(envois()[1]).toEqual(envois()[0]);
    // Sa réponse est connue : le suivant en est un autre.
    await verser(1);
    expect(notes.size).toBe(2);
  });

  // `vus` : combien la fiche en montrait à l'ouverture ; `rang` : à l'envoi.
  it.each([
    { cas: 'la fiche ne le montre pas encore', dit: 'precedente' },
    { cas: 'la fiche ne l’a montré qu’après', rang: 1, dit: 'precedente' },
    { cas: 'la page s’est rechargée', rechargee: true, dit: 'precedente' },
    { cas: 'des semaines ont passé', rechargee: true, jours: 29, dit: 'precedente' },
    { cas: 'la somme est corrigée', montant: 6000, dit: 'precedente' },
    { cas: 'corrigée, la première jamais arrivée', montant: 6000, arrive: false },
    { cas: 'la fiche le montrait : une autre demi-part', vus: 1, rang: 1, nb: 2 },
  ])('feuille rouverte. $cas : $dit', async (cas) => {
    // nb is how many payments the server should hold after the reopened sheet's first send. It is
    // 2 only where the sheet opened with vus at 1: the pending send dates from rang 0, and 0 >= 1
    // is false, so it is left alone and a second payment leaves.
    const { vus = 0, rang = 0, montant = 5000, nb = 1, jours = 0 } = cas;
    perdreLePremier(cas.arrive);
    await verser();
    // Moves the date without firing timers. The 29 days stay just inside the 30 for which a
    // pending send is kept.
    vi.setSystemTime(Date.now() + jours * JOUR_MS);
    // The rebuilt service has lost its sheet ids, so the pending send must be recognised from what
    // the device kept.
    if (cas.rechargee) TestBed.resetTestingModule();
    const rouverte = { vus };
    // The cases without dit expect undefined, the value of a successful send. In the corrected
    // case, 6000 names the key of the 5000; the server knows it and refuses, so the size stays at
    // 1.
    expect(await verser(rang, rouverte, montant)).toBe(cas.dit);
    expect(notes.size).toBe(nb);
    // After the warning nothing is pending any more, so the same sheet sending the same sum is a
    // deliberate new payment and adds one.
    expect(await verser(rang, rouverte, montant)).toBeUndefined();
    expect(notes.size).toBe(nb + 1);
  });

  it.each<{ cas: string; reponse: Reponse; dit: string }>([
    { cas: 'sans réponse', reponse: PERDUE, dit: 'reseau' },
    { cas: 'refusé, la session finie', reponse: [401, { code: 'finie' }], dit: 'finie' },
  ])('le second essai $cas ne fait pas oublier le premier', async ({ reponse, dit }) => {
    perdreLePremier();
    await verser();
    const { reponses } = serveur;
    // Keeps the remembering handler aside with its counter already past the first request, so the
    // 7000 sent at the end gets a real answer and not a lost one.
    const ensuite = reponses['tontine']!;
    // Tries the same sum, then a corrected one, because they take different paths: the first
    // reuses the key, the second makes a new key that names the old one. Neither failure may drop
    // the first key, or the final 7000 would be recorded as a second payment.
    for (const montant of [5000, 6000]) {
      reponses['tontine'] = () => reponse;
      expect(await verser(0, FEUILLE, montant)).toBe(dit);
    }
    reponses['tontine'] = ensuite;
    expect(await verser(0, FEUILLE, 7000)).toBe('precedente');
    expect(notes.size).toBe(1);
  });
});

describe('ActionEnCours', () => {
  it('fait une action à la fois, et dit son échec', async () => {
    const dites: string[] = [];
    const envoi = new ActionEnCours((erreur) => dites.push(erreur));
    // Receives the reject function of the pending promise, so the test decides when the action
    // fails.
    let finir: (cause: unknown) => void = () => {};
    const premiere = envoi.faire(
      () => new Promise((_, refuser) => (finir = refuser)),
      'Création impossible',
      'a',
    );
    const autre = vi.fn();
    // While the first action runs, a second is turned away with false, its function is not called,
    // and the subject remains that of the first.
    expect([await envoi.faire(autre), autre.mock.calls.length, envoi.sujet()]).toEqual([
      false,
      0,
      'a',
    ]);
    finir({ code: 'erreur', message: 'Erreur' });
    // Array items are evaluated in order, so the state is read after the first action has settled.
    // The text given to faire replaces the message of the cause.
    expect([await premiere, envoi.enCours(), envoi.erreur()]).toEqual([
      false,
      false,
      'Création impossible',
    ]);
    // A plain value works as well as a promise, and a success clears the previous error.
    expect([await envoi.faire(() => 1), envoi.erreur()]).toEqual([true, '']);
    await envoi.faire(
      () => Promise.reject(new Error('Trop tard')),
      (cause) => `⚠ ${(cause as Error).message}`,
    );
    // The callback gets the text as displayed, once per failure; the success in between added
    // nothing.
    expect(dites).toEqual(['Création impossible', '⚠ Trop tard']);
  });

  // The released action fails after its successor has started. It must resolve to false without
  // clearing the successor's busy state or showing its own error.
  it('lâchée, ne montre plus rien et laisse la place', async () => {
    const envoi = new ActionEnCours();
    let finir: (cause: unknown) => void = () => {};
    const tard = envoi.faire(() => new Promise((_, refuser) => (finir = refuser)));
    envoi.lacher();
    const suivante = envoi.faire(() => new Promise(() => {}));
    finir({ code: 'x', message: 'Trop tard' });
    expect([await tard, envoi.enCours(), envoi.erreur()]).toEqual([false, true, '']);
    void suivante;
  });
});

describe('EcrituresArgent', () => {
  const argent = () => TestBed.inject(EcrituresArgent);
  const cotiser = (montant = 5000) =>
    sortDe(
      argent()
        .creerUnique('cotisations', 'cot_1', { montant })
        .then(({ issue }) => issue),
    );
  const envoyees = () => serveur.ecritures.map(({ id, data }) => ({ id, cle: data?.['cle'] }));
  /** Le serveur rend la fiche avec la clé du premier envoi. */
  const laMienne = () => garde({ cle: envoyees()[0]?.cle });

  // The retry learns that the record exists, which alone does not say who wrote it. The key read
  // back decides: ours gives ok, another gives deja. With no record, or no reading, the error is
  // passed on.
  it.each([
    { cas: 'réponse perdue, la fiche est la nôtre', lue: laMienne, issue: 'ok' },
    { cas: 'quelqu’un d’autre l’a payée', lue: () => garde({ cle: 'autre' }), issue: 'deja' },
    { cas: 'aucune fiche : rien ne prouve rien', lue: () => garde(null), issue: 'aborted' },
    { cas: 'relecture impossible', lue: () => PERDUE, issue: 'reseau' },
  ])('mois payé une fois. $cas : $issue', async ({ lue, issue }) => {
    repondre('bd/ecrire', PERDUE, PRISE);
    // A function and not a fixed answer, because the key to return is known only once the first
    // write has left.
    serveur.reponses['bd/get'] = lue;
    expect(await cotiser()).toBe(issue);
    expect(new Set(envoyees().map((e) => e.cle)).size).toBe(1);
  });

  it('quatre essais, à 1,5, 3 et 4,5 secondes ; la clé sert encore ensuite', async () => {
    // Four losses exhaust the first call. The fifth hits the next one, whose retry then succeeds,
    // so the key is seen to last across calls, even though the data differ.
    repondre('bd/ecrire', PERDUE, PERDUE, PERDUE, PERDUE, PERDUE);
    const issue = argent()
      .creerUnique('cotisations', 'cot_1', {})
      .catch(() => 'perdue');
    const nombres = [];
    // Each pair stops one millisecond short of a delay, then completes it: the count holds at
    // 1,499 and rises at 1,500, and likewise for 3,000 and 4,500.
    for (const ms of [1_499, 1, 2_999, 1, 4_499, 1]) {
      await passer(ms);
      nombres.push(envoyees().length);
    }
    expect([await issue, ...nombres]).toEqual(['perdue', 1, 2, 2, 3, 3, 4]);
    expect(await cotiser()).toBe('ok');
    expect(new Set(envoyees().map((e) => e.cle)).size).toBe(1);
  });

  it('envoyée deux fois en même temps, elle ne compte que pour le premier envoi', async () => {
    repondre('bd/ecrire', PERDUE, [200, {}], PRISE);
    serveur.reponses['bd/get'] = laMienne;
    // Both callers want the same record. Only one may report ok, otherwise a single payment would
    // be announced twice.
    expect(await Promise.all([cotiser(), cotiser()])).toEqual(['ok', 'deja']);
  });

  const FEUILLE = {};
  const prevenir = vi.fn();
  // The id comes from the nouvelId callback, which lets the service hand back the id of an
  // unanswered entry. With creer, writing that id again is refused instead of overwriting the
  // expense.
  const depenser = (montant: number, feuille = FEUILLE) =>
    sortDe(
      argent()
        .creerSaisie(
          'depenses/g',
          [montant],
          (nouvelId) => [
            { collection: 'depenses', id: nouvelId(), type: 'set', creer: true, data: { montant } },
          ],
          feuille,
          prevenir,
        )
        .then(() => 'ok'),
    );
  // One loss for each of the four attempts, so the call gives up with its outcome unknown.
  const sansReponse = () => repondre('bd/ecrire', PERDUE, PERDUE, PERDUE, PERDUE);

  it('la même saisie garde son id, et une fiche déjà là est alors un succès', async () => {
    sansReponse();
    expect(await depenser(5000)).toBe('reseau');
    repondre('bd/ecrire', PRISE);
    expect(await depenser(5000)).toBe('ok');
    expect(new Set(envoyees().map((e) => e.id)).size).toBe(1);
    // Une demande neuve aussi : le navigateur l'a refaite de lui-même.
    repondre('bd/ecrire', PRISE);
    expect(await depenser(5000)).toBe('ok');
  });

  // Before sending 6000, the service looks up the unanswered 5000. If it is there, the call stops
  // at the four earlier writes and says so; if not, the fifth write goes out.
  it.each([
    { enregistree: true, issue: 'precedente', ecrites: 4 },
    { enregistree: false, issue: 'ok', ecrites: 5 },
  ])('saisie corrigée, la précédente enregistrée : $enregistree', async (cas) => {
    sansReponse();
    await depenser(5000);
    repondre('bd/get', garde(cas.enregistree ? {} : null));
    expect(await depenser(6000)).toBe(cas.issue);
    expect(envoyees()).toHaveLength(cas.ecrites);
  });

  it.each([
    { cas: 'une feuille rouverte', rechargee: false },
    { cas: 'la page rechargée', rechargee: true },
  ])('la même saisie dans $cas est une autre dépense', async ({ rechargee }) => {
    // The mock is shared by the tests of this block, so earlier calls must be wiped before
    // counting.
    prevenir.mockClear();
    sansReponse();
    await depenser(1000);
    if (rechargee) TestBed.resetTestingModule();
    repondre('bd/get', garde({}));
    // Kept in a variable because the second call must come from this same sheet: the first tells
    // it about the earlier expense, the second records its own under another id.
    const rouverte = {};
    expect([await depenser(1000, rouverte), envoyees().length]).toEqual(['precedente', 4]);
    expect(prevenir).toHaveBeenCalledTimes(1);
    expect(await depenser(1000, rouverte)).toBe('ok');
    expect(prevenir).toHaveBeenCalledTimes(2);
    expect(new Set(envoyees().map((e) => e.id)).size).toBe(2);
  });

  // The lookup finds nothing, so the new sheet reuses the pending id. Should the first write turn
  // up late, both would target the same record.
  it('la première, jamais arrivée, part avec la seconde feuille : une seule dépense', async () => {
    sansReponse();
    await depenser(1000);
    repondre('bd/get', garde(null));
    expect(await depenser(1000, {})).toBe('ok');
    expect(new Set(envoyees().map((e) => e.id)).size).toBe(1);
  });

  it('une feuille quittée pendant l’envoi : la suivante attend, et sait qu’il est passé', async () => {
    repondre('bd/ecrire', PERDUE);
    // Both start together with the same amount. The first succeeds on its retry, and the second
    // must wait for that result instead of creating a twin.
    expect(await Promise.all([depenser(1000), depenser(1000, {})])).toEqual(['ok', 'precedente']);
  });

  it('la session finit après une réponse perdue : le refus qui suit ne dit rien de la dépense', async () => {
    const session = { jeton: 'j', uid: 'awa', role: 'tresorier', groupeId: 'g' };
    localStorage.setItem('wonsara_session', JSON.stringify(session));
    const finie = [401, { code: 'auth/id-token-revoked', erreur: 'Session finie' }] as Reponse;
    const reponses = [PERDUE, finie];
    // Writes that do not concern expenses are answered with success and take nothing from the
    // queue, so an empty queue at the end proves that the expense met both the loss and the 401.
    serveur.reponses['bd/ecrire'] = ({ ops }) =>
      JSON.stringify(ops).includes('depenses') ? reponses.shift()! : [200, {}];
    // The 401 speaks only for the retry. The first write may have landed, so the outcome stays
    // reseau, meaning unknown, and not a refusal.
    expect([await depenser(1000), reponses]).toEqual(['reseau', []]);
  });

  const annuler = () => sortDe(argent().supprimer('cotisations', { id: 'cot_1', cle: 'k' }));
  // Key k identifies the payment to delete. After a doubtful write the record is read again: gone,
  // or now under key l, means ours was deleted; still k means delete again. If the first read
  // already shows another key or nothing, no write leaves.
  it.each([
    { cas: 'réponse perdue', lues: [{ cle: 'k' }, null], ecrites: [PERDUE], issue: 'ok' },
    {
      cas: 'payée de nouveau entre-temps',
      lues: [{ cle: 'k' }, { cle: 'l' }],
      ecrites: [PERDUE],
      issue: 'ok',
    },
    {
      cas: 'changée juste avant',
      lues: [{ cle: 'k' }, { cle: 'k' }],
      ecrites: [CHANGEE],
      issue: 'ok',
    },
    { cas: 'une autre à sa place', lues: [{ cle: 'l' }], ecrites: [], issue: 'change' },
    { cas: 'déjà supprimée', lues: [null], ecrites: [], issue: 'absente' },
  ])('suppression. $cas : $issue', async ({ lues, ecrites, issue }) => {
    repondre('bd/get', ...lues.map((data) => garde(data)));
    repondre('bd/ecrire', ...ecrites);
    expect(await annuler()).toBe(issue);
    // Each deletion, repeated ones included, must carry the version just read, so that a record
    // changed in between is not erased. The cases without a write skip this loop.
    for (const { corps } of serveur.demandes.filter((d) => d.chemin === 'bd/ecrire')) {
      expect(corps['preconditions']).toEqual([
        { collection: 'cotisations', id: 'cot_1', version: 3 },
      ]);
    }
  });
});
