import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FausseSource } from '@commun/donnees/essais/fausse-source';
import { FauxServeur, type Reponse } from '@commun/donnees/essais/faux-serveur';
import type { Champs } from '@commun/regles/documents';
import type { Cotisation, Groupe, Membre } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { RepriseVersements } from './reprise-versements';
import { SaisieCotisations } from './saisie-cotisations';

/**
 * As an answer, it means the request gets no reply; the fake server still keeps the write it
 * received.
 */
const PERDUE = null;
const groupe = { id: 'g', nom: 'Dahira', prixCarte: 1000 } as Groupe;
const membre = (id: string, prenom: string, champs: Partial<Membre> = {}): Membre => ({
  id,
  prenom,
  nom: 'Diop',
  groupeId: 'g',
  montant: 2000,
  ...champs,
});
/**
 * The link brings the second member into the payer's form, so both are ticked at first: 2000 a
 * month for one and 1000 for the other.
 */
const KHADY = membre('khady', 'Khady', { lies: ['pape'] });
const PAPE = membre('pape', 'Pape', { montant: 1000 });

let serveur: FauxServeur;
let cotisations: ReturnType<typeof signal<Cotisation[]>>;
let moisLibres: ReturnType<typeof signal<boolean>>;
let dits: string[];
/** Qui reçoit quel avis, une fois écrit. */
let avertis: [membreId: string, type: string][];

/** Un mois de 2026 déjà payé. */
const paye = (membreId: string, mois: string, champs: Partial<Cotisation> = {}): Cotisation => ({
  id: `${membreId}-${mois}`,
  groupeId: 'g',
  membreId,
  mois,
  date: '2026-01-05',
  ...champs,
});

/**
 * Can be called again in one test, after a module reset, to act as a reopened page: the list
 * signals live outside it and keep their content.
 */
function ouvrir(): SaisieCotisations {
  const faux = {
    uid: 'awa',
    estAdmin: true,
    lectureSeuleRole: false,
    recusContestes: signal([]),
    minute: signal(Date.now()),
    anCot: signal(2026),
    debutAnnee: signal(0),
    moisLibres,
    groupe: signal(groupe),
    groupeTextes: signal(groupe),
    groupes: signal([groupe]),
    membresTous: signal([KHADY, PAPE]),
    membres: signal([KHADY, PAPE]),
    cotisations,
    fonctions: signal({ recus: true, carteMembre: true }),
    recusParId: signal(new Map()),
    pret: signal(true),
    erreur: signal(null),
    lectureSeule: signal(false),
    modesPaiement: signal(['Wave', 'Espèces']),
    groupeId: () => 'g',
    debutAnneeDu: () => 0,
    nomTresorier: () => 'Awa Fall',
    // The operation creates under the id it is given, so writing the same journal line twice meets
    // an existing document instead of adding another.
    ligneJournal: (_type: string, texte: string, _qui: object, id: string) => [
      { collection: 'journal', id, type: 'set', creer: true, data: { texte } },
    ],
    // The written notice and the alert are separate: `avertis` grows when `alerter` is called, not
    // when the operations are built.
    avisMembre: (p: Membre, type: string, texte: string, _groupe: Groupe, id: string) => ({
      ops: [{ collection: 'rappels', id, type: 'set', creer: true, data: { texte } }],
      alerter: () => void avertis.push([p.id, type]),
    }),
  };
  // Amounts are formatted with no-break spaces; they become plain ones so that the expected texts
  // can be typed normally. Successes and errors land in the same list.
  const dire = (texte: string) => void dits.push(texte.replaceAll('\u00a0', ' '));
  TestBed.configureTestingModule({
    providers: [
      SaisieCotisations,
      provideRouter([]),
      { provide: EspaceGestion, useValue: faux },
      { provide: Plateforme, useValue: { succes: dire, erreur: dire, montrerAvis: dire } },
    ],
  });
  const c = TestBed.inject(SaisieCotisations);
  // The member comes first: the form opens on the months due for whoever is selected.
  c.membreId.set('khady');
  c.afficherFormCot();
  return c;
}

/** Enregistre, toutes les attentes passées. */
async function enregistrer(c: SaisieCotisations): Promise<void> {
  // The promise is kept aside and the clock moved before awaiting it; awaiting at once would hang
  // on retry delays that the fake clock never lets pass.
  const fini = c.enregistrer();
  await vi.advanceTimersByTimeAsync(60_000);
  await fini;
}
/**
 * Counts requests, not receipts: a repeated request for the same receipt appears again.
 */
const recus = () => serveur.demandes.filter(({ chemin }) => chemin === 'recu');
/** Les lignes du journal, telles que le serveur les a reçues. */
const journal = () =>
  serveur.ecritures
    .filter((op) => op.collection === 'journal')
    .map(({ data }) => String(data?.['texte']).replaceAll('\u00a0', ' '));

beforeEach(() => {
  // The frozen clock falls in the year used by the test payments, so the form opens on that year.
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00Z') });
  // Clears what an earlier test kept in the browser, which could otherwise be taken up again here.
  localStorage.clear();
  [dits, avertis] = [[], []];
  cotisations = signal<Cotisation[]>([]);
  moisLibres = signal(false);
  serveur = new FauxServeur();
  serveur.reponses['recu'] = () => [200, { id: 'r1', numero: 7, total: 1 }];
  // Bound to the server just created: a test that replaces the server must stub `fetch` again.
  vi.stubGlobal('fetch', serveur.fetch);
  vi.stubGlobal('EventSource', FausseSource);
});
afterEach(() => {
  // Destroys the services and their effects while the fakes are still in place.
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('un seul reçu pour la famille ; chacun a sa ligne au journal, et les liés leur avis', async () => {
  cotisations.set([paye('khady', 'Janvier')]);
  const c = ouvrir();
  c.form.basculerMois('Mars');
  // Choosing March pulls in January and February, which are still due for at least one of the two.
  expect(c.form.recapGauche()).toBe('2 personnes × 3 mois');
  expect(c.form.ecartesTexte()).toBe('Khady Diop — Janvier 2026');
  await enregistrer(c);
  // Two people and three months make six, less the January already paid: five ids in a single
  // request.
  expect(recus().map(({ corps }) => (corps['cotisationIds'] as string[]).length)).toEqual([5]);
  expect(journal()).toEqual([
    'Cotisation de Khady Diop : Février, Mars (4 000 FCFA) — reçu n° 7',
    'Cotisation de Pape Diop : Janvier, Février, Mars (3 000 FCFA)',
  ]);
  // The linked member is told of the contribution; the payer hears through the receipt.
  expect(avertis).toEqual([
    ['pape', 'cotisation'],
    ['khady', 'recu'],
  ]);
  // Two months at 2000 and three at 1000 give 7000.
  expect([dits, c.mode()]).toEqual([['5 cotisations enregistrées — 7 000 FCFA'], 'recu']);
});

it('un arrêt au milieu dit combien sont passées ; elles ont leur reçu', async () => {
  const c = ouvrir();
  c.form.basculerPersonne('pape', false);
  c.form.basculerMois('Mars');
  // The first month is accepted and the second refused; the last answer is never removed, so each
  // retry meets the same refusal.
  const reponses: Reponse[] = [
    [200, {}],
    [503, { code: 'unavailable', erreur: 'En pause' }],
  ];
  // The queue is for contributions alone: journal lines and notices succeed, or they would use up
  // its answers.
  serveur.reponses['bd/ecrire'] = ({ ops }) =>
    (ops as Champs[])[0]?.['collection'] === 'cotisations'
      ? reponses.length > 1
        ? reponses.shift()!
        : reponses[0]!
      : [200, {}];
  await enregistrer(c);
  const dit =
    'Seulement 1 enregistrée sur 3 : En pause. Les autres mois ne sont pas enregistrés, réessayez.';
  // The same sentence is expected twice, since this partial stop is reported two times.
  expect(dits).toEqual([dit, dit]);
  expect(recus()).toHaveLength(1);
  // Just January's 2000 reaches the journal, and it does carry the receipt number.
  expect(journal()).toEqual(['Cotisation de Khady Diop : Janvier (2 000 FCFA) — reçu n° 7']);
});

it('le montant changé après une réponse perdue : c’est celui qui est en caisse qui compte', async () => {
  const c = ouvrir();
  c.form.basculerPersonne('pape', false);
  serveur.reponses['bd/ecrire'] = () => PERDUE;
  // The read that could settle the doubt is lost as well, so the form can't claim that anything
  // was saved.
  serveur.reponses['bd/get'] = () => PERDUE;
  await enregistrer(c);
  expect(dits).toEqual(['Pas de connexion au serveur : réessayez']);

  // Le premier envoi était arrivé.
  const [premier] = serveur.ecritures.filter((op) => op.collection === 'cotisations');
  // The second attempt meets the existing record, and the read then returns the data of the first
  // one.
  serveur.reponses['bd/ecrire'] = () => [409, { code: 'already-exists', erreur: 'Existe' }];
  serveur.reponses['bd/get'] = () => [200, { exists: true, version: 1, data: premier?.data }];
  c.form.changerMontant('khady', 9000);
  await enregistrer(c);
  // 9000 was typed, but the stored record says 2000, and both the message and the journal follow
  // the record.
  expect(dits.at(-1)).toBe('1 cotisation enregistrée — 2 000 FCFA');
  expect(journal()).toEqual(['Cotisation de Khady Diop : Janvier (2 000 FCFA) — reçu n° 7']);
});

it('la page fermée avant le reçu : rouverte, elle le demande pour les mêmes versements, une seule fois', async () => {
  const c = ouvrir();
  serveur.reponses['recu'] = () => PERDUE;
  // Deliberately not awaited: the page closes while the receipt request is still without an
  // answer.
  void c.enregistrer();
  await vi.advanceTimersByTimeAsync(1_000);
  TestBed.resetTestingModule();
  // Pending retries die with the page; left alone, they would ask for the receipt from a page that
  // no longer exists.
  vi.clearAllTimers();
  // One request has gone out and the journal is empty, since its lines wait for the receipt
  // number.
  expect([recus().length, journal()]).toEqual([1, []]);

  serveur.reponses['recu'] = () => [200, { id: 'r1', numero: 7, total: 1 }];
  const ecrites = serveur.ecritures.filter((op) => op.collection === 'cotisations');
  // The first reopening must finish the work; the second sees the same list and must find nothing
  // left to do.
  for (const rouverture of ['première', 'seconde']) {
    ouvrir();
    TestBed.runInInjectionContext(() => new RepriseVersements());
    TestBed.tick();
    // Reopening alone asks for nothing on the first round: the count moves once the list shows the
    // payments.
    expect([rouverture, recus().length]).toEqual([rouverture, rouverture === 'première' ? 1 : 2]);
    // Le mois de Pape, un autre l'a payé entre-temps.
    cotisations.set(
      ecrites.map(({ id, data }) => ({
        id,
        ...(data as Partial<Cotisation>),
        ...(data?.['membreId'] === 'pape' && { cle: 'autre' }),
      })),
    );
    // Runs the effect on the new list; the linked member's record has another key, so it isn't
    // taken for ours.
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(1_000);
    TestBed.resetTestingModule();
  }
  // Two ids before the page closed, then one, as the linked member's month now belongs to someone
  // else's payment.
  expect(recus().map(({ corps }) => (corps['cotisationIds'] as string[]).length)).toEqual([2, 1]);
  expect(journal()).toEqual(['Cotisation de Khady Diop : Janvier (2 000 FCFA) — reçu n° 7']);
});

// The switch happens at two moments: while the record itself is unanswered, and while its receipt
// is.
it.each(['bd/ecrire', 'recu'])(
  'un autre compte s’ouvre pendant « %s » : revenu, le sien finit le versement',
  async (chemin) => {
    const c = ouvrir();
    c.form.basculerPersonne('pape', false);
    serveur.reponses[chemin] = () => PERDUE;
    const fini = c.enregistrer();
    // Long enough for the request to leave, too short for its retries to end.
    await vi.advanceTimersByTimeAsync(1_000);
    // Arrivé, sans sa réponse.
    const ecrites = serveur.ecritures.filter((op) => op.collection === 'cotisations');
    const ibra = { jeton: 'i', uid: 'ibra', role: 'tresorier', groupeId: 'autre' } as const;
    await TestBed.inject(ClientDonnees).adopter(ibra);
    const refus: Reponse = [403, { code: 'permission-denied', erreur: 'Action refusée' }];
    // From here on the server answers as it would to the other account, which has no right to this
    // payment.
    for (const refuse of ['bd/ecrire', 'bd/get', 'recu']) serveur.reponses[refuse] = () => refus;
    await vi.advanceTimersByTimeAsync(60_000);
    await fini;
    // A refusal meant for the other account must not be shown as the outcome of this payment.
    expect(dits.filter((dit) => dit.includes('refusée'))).toEqual([]);
    TestBed.resetTestingModule();
    // Session storage is emptied for the return to the first account, while local storage is left
    // as it was.
    sessionStorage.clear();

    // A new server starts with empty records, so the counts below cover the resumed work alone.
    serveur = new FauxServeur();
    serveur.reponses['recu'] = () => [200, { id: 'r1', numero: 7, total: 2000 }];
    vi.stubGlobal('fetch', serveur.fetch);
    ouvrir();
    TestBed.runInInjectionContext(() => new RepriseVersements());
    // The record was written before the switch; showing it in the list is what triggers the
    // resumption.
    cotisations.set(ecrites.map(({ id, data }) => ({ id, ...(data as Partial<Cotisation>) })));
    TestBed.tick();
    await vi.advanceTimersByTimeAsync(1_000);
    expect(recus()).toHaveLength(1);
    expect(journal()).toEqual(['Cotisation de Khady Diop : Janvier (2 000 FCFA) — reçu n° 7']);
  },
);

describe('le réseau tombe pendant un versement de trois mois', () => {
  /** Ce que le serveur a enregistré. */
  let livres: Map<string, Champs>;
  // One entry per receipt, holding its payment ids; its position plus one is the receipt number.
  let recusFaits: string[][];
  // Rebuilds the group's list from the stored documents, whose keys have the form collection/id.
  const enCaisse = (): Cotisation[] =>
    [...livres]
      .filter(([ref]) => ref.startsWith('cotisations/'))
      .map(([ref, data]) => ({ id: ref.split('/')[1]!, ...data }));

  /** Un vrai serveur en petit : une fiche ne se crée qu'une fois, un mois n'est que sur un reçu. */
  function servir(passe: (demande: number) => 'tout' | 'sans réponse' | 'rien'): void {
    // Starts again at zero with each call to `servir`, so a restored network counts its own
    // requests.
    let demandes = 0;
    // « rien » never runs the handler, so nothing is stored; « sans réponse » runs it and stores
    // the data, then hides the result.
    const selon = (faire: (corps: Champs) => Reponse) => (corps: Champs) => {
      const sort = passe(++demandes);
      const reponse = sort === 'rien' ? PERDUE : faire(corps);
      return sort === 'tout' ? reponse : PERDUE;
    };
    serveur.reponses['bd/ecrire'] = selon(({ ops }) => {
      const refs = (ops as Champs[]).map((op) => `${String(op['collection'])}/${String(op['id'])}`);
      // All or nothing: one existing document refuses the whole batch before any of it is stored.
      if (refs.some((ref) => livres.has(ref))) return [409, { code: 'already-exists' }];
      refs.forEach((ref, i) => livres.set(ref, (ops as Champs[])[i]!['data'] as Champs));
      return [200, {}];
    });
    serveur.reponses['bd/get'] = selon(({ collection, id }) => {
      const data = livres.get(`${String(collection)}/${String(id)}`);
      return [200, { exists: !!data, version: 1, data }];
    });
    serveur.reponses['recu'] = selon(({ cotisationIds }) => {
      const ids = cotisationIds as string[];
      // The same ids in the same order give back the same receipt; a set that merely overlaps an
      // earlier one is refused.
      const deja = recusFaits.findIndex((faits) => faits.some((id) => ids.includes(id)));
      if (deja >= 0 && String(recusFaits[deja]) !== String(ids)) return [409, { code: 'recu' }];
      // `push` returns the new length, which is the number of the receipt just added.
      const numero = deja >= 0 ? deja + 1 : recusFaits.push(ids);
      return [200, { id: `r${numero}`, numero, total: 2000 * ids.length }];
    });
  }

  /** La coupure tombe à cette demande, arrivée sans réponse, ou jamais partie. Il n'y en a que six. */
  const pannes = [1, 2, 3, 4, 5, 6, 7].flatMap((etape) =>
    (['sans réponse', 'rien'] as const).flatMap((sort) =>
      [true, false].map((insiste) => ({ etape, sort, insiste })),
    ),
  );
  // Seven steps, two kinds of cut and two behaviours make 28 cases; with the seventh step, the six
  // requests all go through.
  it.each(pannes)(
    'demande $etape, $sort, et la personne insiste : $insiste',
    async ({ etape, sort, insiste }) => {
      livres = new Map();
      recusFaits = [];
      // With step 3 and « sans réponse », requests 1 and 2 are answered, the third is carried out
      // in silence, and later ones never arrive.
      servir((n) => (n < etape ? 'tout' : n === etape ? sort : 'rien'));
      const c = ouvrir();
      c.form.basculerPersonne('pape', false);
      c.form.basculerMois('Mars');
      await enregistrer(c);
      // Le réseau revient ; la liste, elle, n'a pas encore bougé.
      servir(() => 'tout');
      // The person saves the same three months again while the list still shows none of them, so
      // the form can't know which ones arrived.
      if (insiste) {
        c.afficherFormCot();
        c.form.basculerPersonne('pape', false);
        c.form.basculerMois('Mars');
        await enregistrer(c);
      }
      TestBed.runInInjectionContext(() => new RepriseVersements());
      // The second pass repeats the list and the wait with nothing new: it must not add a receipt,
      // a journal line or a notice.
      for (let fois = 0; fois < 2; fois++) {
        cotisations.set(enCaisse());
        TestBed.tick();
        await vi.advanceTimersByTimeAsync(60_000);
      }
      const payes = enCaisse().map(({ id }) => id);
      const moisPayes = enCaisse().map((fiche) => fiche.mois);
      // Without a second attempt, a cut within the first three requests can leave months unsaved,
      // so the total is checked in the other cases.
      if (insiste || etape > 3) expect(payes).toHaveLength(3);
      // Comparing sorted lists shows both that no paid month lacks a receipt and that none is on
      // two.
      expect(recusFaits.flat().sort()).toEqual(payes.sort());
      const notes = [...livres].filter(([ref]) => ref.startsWith('journal/'));
      const mois = notes.flatMap(([, { texte }]) => String(texte).match(/Janvier|Février|Mars/g));
      // Each saved month is named exactly once across the journal, however many lines it took.
      expect(mois.sort()).toEqual(moisPayes.sort());
      const avis = [...livres.keys()].filter((ref) => ref.startsWith('rappels/'));
      // One stored notice and one alert per receipt, even when the work was spread over several
      // attempts.
      expect([avis.length, avertis.length]).toEqual([recusFaits.length, recusFaits.length]);
      // Recovery must stay quiet: the person isn't told that their own payment was already made or
      // that its receipt failed.
      expect(dits.filter((dit) => /Déjà payé|pas pu être créé/.test(dit))).toEqual([]);
    },
  );
});

it('l’année réglée ailleurs pendant la saisie : la personne apprend que rien n’est écrit', async () => {
  const c = ouvrir();
  const mois = c.form.grille().map((k) => k.mois);
  // Set after the form has opened: the months were still due when the choice was made, and both
  // people are now paid up for the year.
  cotisations.set(['khady', 'pape'].flatMap((id) => mois.map((m) => paye(id, m))));
  await enregistrer(c);
  expect(serveur.ecritures.filter((op) => op.collection === 'cotisations')).toEqual([]);
  // The form closes back to the history, since nothing remains to enter.
  expect([dits, c.mode()]).toEqual([
    ["Rien n’a été enregistré. Année 2026 réglée : rien à cotiser avant l'année prochaine"],
    'histo',
  ]);
});

it.each([
  {
    cas: 'un mois sauté',
    // Sets the signal directly: going through `basculerMois` would select January and February
    // too, and no gap would be left.
    faire: (c: SaisieCotisations) => c.form.moisChoisis.set(new Set(['Mars'])),
    dit: "Cotisez d'abord Janvier, Février : les mois se paient dans l'ordre",
  },
  {
    cas: 'personne',
    faire: (c: SaisieCotisations) =>
      ['khady', 'pape'].forEach((id) => c.form.basculerPersonne(id, false)),
    dit: 'Cochez au moins une personne',
  },
  {
    cas: 'un montant vidé',
    // A zero counts as a typed amount and doesn't fall back on the member's usual one.
    faire: (c: SaisieCotisations) => c.form.changerMontant('pape', 0),
    dit: 'Saisissez le montant de chaque personne cochée',
  },
])('refuse $cas, le formulaire ouvert', async ({ faire, dit }) => {
  const c = ouvrir();
  faire(c);
  await enregistrer(c);
  // The refusal is said once and the form stays open, ready to be corrected.
  expect([dits, c.mode()]).toEqual([[dit], 'cotiser']);
});

it('la carte d’un lié dit qui l’a payée', async () => {
  // The payer already has a card, so ticking all the cards leaves the linked member's alone to
  // pay.
  cotisations.set([paye('khady', 'Carte de membre', { nature: 'carte' })]);
  const c = ouvrir();
  c.ouvrirCM();
  c.cartes.toutCocherCM();
  const fini = c.enregistrerCM();
  await vi.advanceTimersByTimeAsync(60_000);
  await fini;
  // The journal names both the holder and the payer because they differ; the message to the person
  // names just the holder.
  const texte = 'Carte de membre 2026 de Pape Diop (1 000 FCFA) payée par Khady Diop — reçu n° 7';
  expect(journal()).toEqual([texte]);
  expect(dits).toEqual(['Carte de membre 2026 de Pape Diop payée — 1 000 FCFA']);
});

it.each([
  { cas: 'conforme', mode: 'Wave', dit: '2 cotisations enregistrées — 5 000 FCFA' },
  {
    cas: 'd’un mode que le groupe n’a pas',
    mode: 'Orange Money',
    dit: 'Vérifiez la cotisation préparée par Tuvo, puis touchez « Cotiser ».',
  },
])('la saisie préparée par le guide, $cas', async ({ mode, dit }) => {
  const c = ouvrir();
  void TestBed.inject(GuideTuvo).preparer(
    {
      type: 'cotisation',
      membreId: 'khady',
      nom: '',
      matricule: '',
      annee: 2026,
      mode,
      date: '2026-03-10',
      mois: ['Janvier', 'Février'],
      montantParMois: 2500,
      total: 5000,
    },
    true,
  );
  // True in both cases: the proposal has been taken in hand, whether it was saved or is waiting to
  // be checked.
  expect(c.appliquerTuvo()).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  // Two months at the proposed 2500 give 5000, not the member's usual 2000 a month; the linked
  // person is left out.
  expect(dits).toEqual([dit]);
  // A journal line exists just when the proposal was saved at once, and it then says who prepared
  // it.
  expect(journal().map((texte) => texte.endsWith(' — préparée par Tuvo'))).toEqual(
    mode === 'Wave' ? [true] : [],
  );
  // A proposal serves once: asking again finds nothing and can't pay a second time.
  expect(c.appliquerTuvo()).toBe(false);
});

it('dans une tontine, dit que la saisie préparée n’est pas enregistrée', () => {
  const c = ouvrir();
  const pour = { membreId: 'khady', nom: '', matricule: '', date: '2026-03-10', mode: 'Wave' };
  // With no proposal waiting, the refusal says nothing.
  c.refuserTuvo();
  expect(dits).toEqual([]);
  void TestBed.inject(GuideTuvo).preparer(
    { type: 'carte', ...pour, annee: 2026, montant: 1000 },
    true,
  );
  c.refuserTuvo();
  expect(dits).toEqual(['Rien n’a été enregistré : notez ce versement dans la page Tontine.']);
  // The refusal has also used up the proposal, so it can't be applied later.
  expect(c.appliquerTuvo()).toBe(false);
});

it.each([
  { annee: 2026, dit: 'Carte de membre 2026 de Khady Diop payée — 1 000 FCFA' },
  {
    annee: 2025,
    dit: 'Vérifiez la carte de membre préparée par Tuvo, puis enregistrez.',
  },
])('la carte $annee préparée par le guide : seule celle de l’année se paie', async (cas) => {
  const c = ouvrir();
  const pour = { membreId: 'khady', nom: '', matricule: '', date: '2026-03-10', mode: 'Wave' };
  void TestBed.inject(GuideTuvo).preparer(
    { type: 'carte', ...pour, annee: cas.annee, montant: 1000 },
    true,
  );
  // The proposal for another year is accepted as well, but it leads to a form to check rather than
  // a payment.
  expect(c.appliquerTuvo()).toBe(true);
  await vi.advanceTimersByTimeAsync(1_000);
  expect(dits).toEqual([cas.dit]);
});
