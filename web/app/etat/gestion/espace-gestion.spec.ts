/*
 * Runs the real `EspaceGestion` against a fake server and hand-held subscriptions, to check which
 * group opens, when its lists count as known, and what gets written. Requests go through the
 * stubbed `fetch`, whereas lists go through `suivis`, so a test decides when a list answers, is
 * refused or stays silent. `ouvrir` stores a session, creates the space and waits for its profile;
 * `ouvrirGroupe` adds the answers for the group and its administrators. Throughout, `undefined`
 * means not known yet, while `null` or an empty list is a settled answer. Signals can be read at
 * once, but subscriptions follow a change of group after `TestBed.tick()`.
 */
import 'fake-indexeddb/auto';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FauxServeur } from '@commun/donnees/essais/faux-serveur';
import { SuivisTenus } from '@commun/donnees/essais/suivis-tenus';
import type { Champs } from '@commun/regles/documents';
import type { Role } from '@commun/regles/enregistrements';
import { MesGroupes } from '../../partage/mes-groupes';
import { EspaceGestion } from './espace-gestion';

/**
 * An empty page for the catch-all route, so that navigation succeeds whatever the address.
 */
@Component({ template: '' })
class Page {}

/** Les listes et les documents que l'espace suit en ce moment. */
let suivis: SuivisTenus;
let serveur: FauxServeur;

const suivies: SuivisTenus['de'] = (collection, valeur) => suivis.de(collection, valeur);
/**
 * Answers a followed list, then ticks so that effects depending on it have run before the next
 * expectation. `valeur` narrows the choice to the subscription made for that value, such as a
 * group id or a status.
 */
function repondre(collection: string, docs: Champs[], valeur?: string): void {
  suivis.repondre(collection, docs, valeur);
  TestBed.tick();
}

/** Ce qui fut écrit, hors la fiche de l'appareil. */
const ecrits = (collection?: string) =>
  serveur.ecritures.filter((op) =>
    collection ? op.collection === collection : op.collection !== 'sessions',
  );

/** L'espace d'Awa dans le groupe « g », une fois son profil connu. */
async function ouvrir(role: Role, profil: Champs = {}): Promise<EspaceGestion> {
  const session = { jeton: 'j', uid: 'awa', role, groupeId: 'g' };
  // The session has to be stored before anything is injected: `CompteGerant` reads it once,
  // untracked, when it is built, and keeps its role and uid from then on.
  localStorage.setItem('wonsara_session', JSON.stringify(session));
  serveur.reponses['v2/moi'] = () => [200, { uid: 'awa', profil: { prenom: 'Awa', ...profil } }];
  TestBed.configureTestingModule({
    providers: [EspaceGestion, provideRouter([{ path: '**', component: Page }])],
  });
  // Replaced before the space exists, otherwise its first subscriptions would escape `suivis` and
  // no test could answer them.
  vi.spyOn(TestBed.inject(ClientDonnees), 'abonner').mockImplementation(suivis.abonner);
  const g = TestBed.inject(EspaceGestion);
  // `charger` sets an empty profile even when the request fails, so this wait also ends after a
  // failure; the test on the lost profile relies on it.
  await vi.waitUntil(() => g.profil());
  TestBed.tick();
  return g;
}
/** Le trésorier d'un groupe qui a répondu. */
async function ouvrirGroupe(role: Role = 'tresorier', groupe: Champs = {}): Promise<EspaceGestion> {
  const g = await ouvrir(role);
  repondre('groupes', [{ id: 'g', nom: 'Dahira', clientUid: 'chef', ...groupe }]);
  // Administrators count among the members, so `membres` would stay `undefined` without this
  // answer, even an empty one.
  repondre('admins', []);
  return g;
}

beforeEach(() => {
  suivis = new SuivisTenus();
  localStorage.clear();
  serveur = new FauxServeur();
  vi.stubGlobal('fetch', serveur.fetch);
});
afterEach(() => {
  // Destroying the space first clears its pending profile retry and its subscriptions while the
  // fake `fetch` is still in place.
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
});

describe('le groupe ouvert', () => {
  // Given out of order, with one group awaiting deletion: an administrator should see « a » then «
  // b », and not « z ».
  const groupes = [
    { id: 'b', nom: 'Béthio', clientUid: 'c' },
    { id: 'a', nom: 'Alwar', clientUid: 'c' },
    { id: 'z', nom: 'Zikr', clientUid: 'c', suppression: { statut: 'demandee' } },
  ];

  it('attend le groupe principal quand celui de l’appareil n’est pas du compte', async () => {
    localStorage.setItem('wonsara_groupe', 'autre');
    let lister: () => void = () => undefined;
    const principal = { uid: 'awa', groupeId: 'b' };
    // The answer is held back until `lister()` is called, which leaves time to look at the state
    // between the list of groups and the main group.
    serveur.reponses['espace'] = () =>
      new Promise((fini) => (lister = () => fini([200, { groupes: [], principal }])));
    const g = await ouvrir('admin', { proprietaire: true, clientUid: 'c' });
    expect([g.groupe(), g.pret()]).toEqual([undefined, false]);
    repondre('groupes', groupes);
    expect(g.groupes()?.map(({ id }) => id)).toEqual(['a', 'b']);
    // Celles du groupe de l'appareil étaient déjà demandées : elles ne se montrent pas.
    suivies('cotisations', 'autre')[0]!.recevoir([]);
    TestBed.tick();
    // The remembered group is known to be lost, yet the space does not fall back on « a »: it
    // stays undecided until the main group is known, and hides the contributions already received
    // for « autre ».
    expect([g.choixPerdu(), g.groupe(), g.cotisations()]).toEqual([true, undefined, undefined]);
    lister();
    await vi.waitUntil(() => g.groupeId() === 'b');
    TestBed.tick();
    // The old group's subscription is gone, and the new group's list is `undefined`, not empty,
    // because nobody has answered it yet.
    expect([suivies('cotisations', 'autre'), g.cotisations()]).toEqual([[], undefined]);
  });

  it('garde le premier groupe quand la liste du compte a échoué, même une fois l’erreur lue', async () => {
    localStorage.setItem('wonsara_groupe', 'autre');
    // With no main group to be learnt from the server, the first of the sorted list, « a », opens
    // instead of waiting forever.
    serveur.reponses['espace'] = () => [500, {}];
    const g = await ouvrir('admin', { proprietaire: true, clientUid: 'c' });
    repondre('groupes', groupes);
    await vi.waitUntil(() => g.groupeId() === 'a');
    // Clearing the message must not reopen the question: a choice that depended on the error still
    // being there would send the space back to waiting.
    TestBed.inject(MesGroupes).erreur.set('');
    expect(g.groupeId()).toBe('a');
  });

  it('n’en change pas quand le principal change, qu’un groupe neuf tarde, ou qu’un autre se rouvre', async () => {
    localStorage.setItem('wonsara_groupe', 'autre');
    let principal = { uid: 'awa', groupeId: 'b' };
    // The closure reads `principal` at the time of the request, so reassigning it below changes
    // the next answer.
    serveur.reponses['espace'] = () => [200, { groupes: [], principal }];
    const g = await ouvrir('admin', { proprietaire: true, clientUid: 'c' });
    repondre('groupes', groupes);
    await vi.waitUntil(() => g.groupeId() === 'b');
    // Ticks before reading, since the open group is settled across successive states; returns the
    // open group, then the one that closed under the user.
    const ou = () => {
      TestBed.tick();
      return [g.groupeId(), g.groupeFerme()?.id];
    };
    ou();
    principal = { uid: 'awa', groupeId: 'a' };
    await TestBed.inject(MesGroupes).definirPrincipal('awa', 'a');
    // The main group is now « a », but it only guides the opening: someone working in « b » stays
    // there.
    expect(ou()).toEqual(['b', undefined]);
    // Créé, il s'ouvre dès que la liste l'apporte.
    g.ouvrirGroupe('neuf');
    // Asked for before the list contains it, « neuf » is awaited without leaving « b » or being
    // reported as closed.
    expect(ou()).toEqual(['b', undefined]);
    const neuf = { id: 'neuf', nom: 'Neuf', clientUid: 'c' };
    repondre('groupes', [...groupes, neuf]);
    expect(ou()).toEqual(['neuf', undefined]);
    repondre('groupes', groupes);
    // This time the open group itself vanishes from the list: the space moves to « a » and names «
    // neuf » as closed.
    expect(ou()).toEqual(['a', 'neuf']);
    repondre('groupes', [...groupes, neuf]);
    // Its return does not pull the user back; the page would otherwise change group under their
    // hands a second time.
    expect(ou()).toEqual(['a', 'neuf']);
  });

  it('ne montre rien d’un groupe dans un autre, ni un total avant les quatre listes', async () => {
    const g = await ouvrir('admin', { clientUid: 'c' });
    repondre('groupes', groupes);
    g.ouvrirGroupe('a');
    TestBed.tick();
    for (const liste of ['members', 'cotisations', 'depenses']) repondre(liste, [{ id: '1' }], 'a');
    // Three lists out of four have answered. A total computed now would lack the events, so `pret`
    // stays false.
    expect(g.pret()).toBe(false);
    repondre('evenements', [], 'a');
    // Les administrateurs comptent parmi les membres.
    expect([g.pret(), g.membres()]).toEqual([false, undefined]);
    repondre('admins', []);
    expect([g.pret(), g.cotisations()?.length]).toEqual([true, 1]);

    g.ouvrirGroupe('b');
    // Read before any tick: the values of « a » must disappear with the change itself, not once
    // the subscriptions have moved.
    expect([g.pret(), g.cotisations(), g.membres()]).toEqual([false, undefined, undefined]);
    TestBed.tick();
    expect(suivies('cotisations', 'a')).toEqual([]);
    expect(localStorage.getItem('wonsara_groupe')).toBe('b');
  });

  it('dit qu’une liste est refusée, au lieu de la montrer vide', async () => {
    const g = await ouvrirGroupe();
    expect(g.erreur()).toBeNull();
    suivies('cotisations')[0]!.refuser(new ErreurApi('permission-denied', 'Non'));
    TestBed.tick();
    expect(g.erreur()?.message).toBe('Non');

    // Les administrateurs, eux, ont répondu : seuls, ils passeraient pour tout le groupe.
    repondre('admins', [{ id: 'chef', groupeId: 'g' }]);
    suivies('members')[0]!.refuser(new ErreurApi('permission-denied', 'Non'));
    // The administrator « chef » is known, but a refused member list gives an empty result with
    // its error, not a group of one.
    expect([g.membres(), g.listes.membres.erreur()?.message]).toEqual([[], 'Non']);
  });

  it('ne fait pas emporter, à qui quitte le groupe, un historique sans ses versements refusés', async () => {
    const g = await ouvrirGroupe();
    for (const liste of ['members', 'evenements']) repondre(liste, [{ id: 'awa' }]);
    suivies('cotisations')[0]!.refuser(new ErreurApi('permission-denied', 'Non'));
    // The person is found and the refused contributions read as an empty list, which is truthy; it
    // is the check on `erreur()` in `historiqueMoi` that yields `null` instead of a history
    // without payments.
    expect([g.membres()?.length, g.historiqueMoi()]).toEqual([1, null]);
  });

  it('ne prend pas un groupe refusé pour un groupe vide, et le redemande avec ses listes', async () => {
    const g = await ouvrir('tresorier');
    suivies('groupes')[0]!.refuser(new ErreurApi('permission-denied', 'Non'));
    TestBed.tick();
    // The expense list was not refused itself: it carries the error of the group it depends on, so
    // a page showing that list alone still says why it is empty.
    expect([g.groupe(), g.listes.depenses.erreur()?.message]).toEqual([null, 'Non']);
    // Retrying from the list goes back up to the group, without which there would be nothing to
    // follow.
    g.listes.depenses.reessayer();
    repondre('groupes', [{ id: 'g', nom: 'Dahira' }]);
    expect([g.groupeId(), g.listes.depenses.erreur()]).toEqual(['g', null]);
  });

  it('redemande le profil dont la réponse s’est perdue : sans lui, aucun groupe', async () => {
    // Timeouts alone are faked, to cross the ten-second retry without waiting for it.
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    try {
      const perdue = new ErreurApi('reseau', 'Pas de connexion internet');
      const moi = vi.spyOn(ClientDonnees.prototype, 'moi');
      // Two losses in a row, for the first load and the manual retry; the third call reaches the
      // fake server.
      moi.mockRejectedValueOnce(perdue).mockRejectedValueOnce(perdue);
      const g = await ouvrir('admin', { clientUid: 'c' });
      expect([g.groupe(), g.erreur()?.code]).toEqual([null, 'reseau']);
      // « Réessayer » ne l'attend pas : le groupe n'est alors ni refusé, ni absent.
      g.listes.depenses.reessayer();
      // `reessayer` resets both the error and the profile, so the group goes from `null`, none,
      // back to `undefined`, not known yet.
      expect([g.groupe(), g.erreur()]).toEqual([undefined, null]);
      await vi.waitUntil(() => g.erreur());
      // The second failure armed a new timer of 10 000 ms; reaching it triggers the load that
      // succeeds.
      await vi.advanceTimersByTimeAsync(10_000);
      TestBed.tick();
      repondre('groupes', [groupes[1]!]);
      expect([g.groupeId(), g.erreur()]).toEqual(['a', null]);
    } finally {
      vi.useRealTimers();
    }
  });

  it('sans groupe, tout est vide et prêt', async () => {
    const g = await ouvrir('admin');
    // No list has answered here, yet everything is settled: without a group there is nothing to
    // wait for.
    expect([g.groupe(), g.membres(), g.cotisations(), g.pret()]).toEqual([null, [], [], true]);
    g.journaliser('ajout', 'Membre ajouté');
    expect(ecrits()).toEqual([]);
    // A group just created is not the open one yet, so its id is given explicitly; without it the
    // line above wrote nothing.
    g.journaliser('ajout', 'Groupe créé', { groupeId: 'neuf' });
    await vi.waitFor(() =>
      expect(ecrits('journal')).toMatchObject([{ data: { groupeId: 'neuf' } }]),
    );
  });

  it('garde au trésorier le groupe en cours de suppression, en lecture seule', async () => {
    const g = await ouvrirGroupe('tresorier', { suppression: { statut: 'demandee' } });
    // An administrator's list drops such a group, but a treasurer has no other to go to: it stays
    // open, and `lectureSeule` follows from `groupeSupprime`.
    expect([g.groupeId(), g.lectureSeule()]).toEqual(['g', true]);
    expect(g.texteLectureSeule()).toMatch(/^Suppression du groupe demandée/);
  });
});

it('revient d’où l’on vient', async () => {
  const g = await ouvrirGroupe();
  const router = TestBed.inject(Router);
  for (const page of ['accueil', 'comptes', 'journal'])
    await router.navigateByUrl(`/g/${page}?q=1`);
  // The query string is not part of the page name: « comptes?q=1 » is remembered as « comptes ».
  expect(g.retour()).toEqual({ page: 'comptes', libelle: 'Comptes' });
  g.revenir();
  await vi.waitUntil(() => g.page() === 'comptes');
  // Going back consumes a step. If « journal » had been added to the history instead, the button
  // would lead there and the user would go round in circles.
  expect(g.retour().libelle).toBe('Accueil');
});

describe('les paiements à vérifier', () => {
  // A pending payment through a Wave link, made by another member at instant 1; a test states just
  // what differs.
  const paiement = (id: string, champs: Champs = {}) => ({
    id,
    statut: 'en_attente',
    fournisseur: 'wave-lien',
    membreId: 'm',
    creeLe: { __ts: 1 },
    ...champs,
  });

  it('laissent au trésorier ceux des autres, et cachent ce qu’il vient de décider', async () => {
    const g = await ouvrirGroupe();
    const recus = [
      paiement('tard', { creeLe: { __ts: 9 } }),
      paiement('tot'),
      paiement('mien', { membreId: 'awa' }),
      paiement('carte', { fournisseur: 'carte' }),
    ];
    repondre('paiements', recus, 'en_attente');
    g.noterPaiementDecide('tot');
    const ids = [g.paiementsWave(), g.paiementsAValider(), g.wavesSuivis()].map((liste) =>
      liste.map(({ id }) => id),
    );
    // Both « mien », her own, and « carte », another provider, are left out, and the rest are
    // sorted by creation: 1 before 9. Deciding « tot » removes it from those to validate, while
    // the followed list keeps it.
    expect(ids).toEqual([['tot', 'tard'], ['tard'], ['tot', 'tard']]);
  });

  it('gardent leur place tant qu’on les tient, même partis de la liste', async () => {
    const g = await ouvrirGroupe();
    const [tot, tard] = [
      paiement('tot', { groupeId: 'g' }),
      paiement('tard', { creeLe: { __ts: 9 } }),
    ];
    repondre('paiements', [tot, tard], 'en_attente');
    const ids = () => g.paiementsAValider().map(({ id }) => id);
    // `tenir` returns the function that lets go. While held, a payment stays in view even after it
    // is decided and gone from the server's list.
    const laisserPartir = g.paiements.tenir(tot);
    // Held too, but from another group: it must not slip into this one's list.
    const dAilleurs = paiement('autre', { groupeId: 'autre' });
    const oublier = g.paiements.tenir(dAilleurs);
    g.noterPaiementDecide('tot');
    repondre('paiements', [tard], 'en_attente');
    // « tot » keeps first place, so the rows do not shift under someone still looking at it.
    expect(ids()).toEqual(['tot', 'tard']);
    laisserPartir();
    oublier();
    expect(ids()).toEqual(['tard']);
  });

  it.each([{ tenu: false }, { tenu: true }])(
    'reviennent attendre quand ce qui les avait réglés s’annule, $tenu',
    async ({ tenu }) => {
      const g = await ouvrirGroupe();
      const p = paiement('p', { groupeId: 'g' });
      repondre('paiements', [p], 'en_attente');
      const laisserPartir = tenu ? g.paiements.tenir(p) : () => undefined;
      g.noterPaiementDecide('p');
      const nb = () => g.paiementsAValider().length;
      // Once decided, the payment remains visible only if held: 1 when `tenu`, otherwise 0.
      expect(nb()).toBe(Number(tenu));
      // A fresh copy still pending means the decision did not last, so the local note of it must
      // be dropped.
      repondre('paiements', [{ ...p }], 'en_attente');
      laisserPartir();
      // Counted after letting go, so the 1 comes from the list and not from the hold; the empty
      // `decisions` confirms that nothing masks it any more.
      expect([nb(), g.paiements.decisions().size]).toEqual([1, 0]);
    },
  );

  it('ne se suivent pas pour un superviseur, ni ne se redemandent à chaque minute', async () => {
    // `Date` is faked with the interval, because the shared clock must really move forward by a
    // minute.
    vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
    try {
      await ouvrirGroupe('superviseur');
      expect(suivies('paiements')).toEqual([]);
      // Destroys the supervisor's space, so that its session does not carry over into the
      // treasurer's.
      TestBed.resetTestingModule();
      const g = await ouvrirGroupe();
      const avant = [...suivies('paiements')];
      const minute = g.minute();
      vi.advanceTimersByTime(60_000);
      TestBed.tick();
      expect(g.minute()).toBe(minute + 60_000);
      // Three subscriptions before and the same three after: the minute is read for display and
      // must not be a reason to subscribe again.
      expect([avant.length, suivies('paiements')]).toEqual([3, avant]);
    } finally {
      vi.useRealTimers();
    }
  });

  it('se marquent vus par cinquante', async () => {
    const g = await ouvrirGroupe();
    expect(await g.voirPaiementsWave([])).toEqual({ ok: true, n: 0 });
    await g.voirPaiementsWave(Array.from({ length: 80 }, (_, n) => `p${n}`));
    const appels = serveur.demandes.filter(({ chemin }) => chemin === 'paiement-groupe');
    // Eighty ids give a single request with the first batch of 50; the call does not loop over the
    // other 30.
    expect(appels.map(({ corps }) => (corps['paiementIds'] as string[]).length)).toEqual([50]);
  });
});

it.each([
  ['tresorier', 'Mat. 12'],
  // Dans une tontine, tout membre l'est : aucun n'y lit le numéro d'un autre.
  ['superviseur', ''],
] as const)('ce qui distingue deux homonymes : un %s lit « %s »', async (role, attendu) => {
  const g = await ouvrirGroupe(role);
  // Empty before the members answer: with no list, no namesake is known.
  expect(g.repere('a')).toBe('');
  const fatou = { groupeId: 'g', prenom: 'Fatou', nom: 'Diop', tel: '77 123 45 67' };
  // The second Fatou is inactive and still counts as a namesake, since former members keep
  // appearing in past records.
  repondre('members', [
    { ...fatou, id: 'a', matricule: '12' },
    { ...fatou, id: 'b', actif: false },
  ]);
  expect(g.repere('a')).toBe(attendu);
});

describe('le journal et les avis', () => {
  it('dit qui a agi et décidé sous son nom d’aujourd’hui, pas celui qu’il avait pris', async () => {
    const g = await ouvrirGroupe('tresorier');
    const faux = { groupeId: 'g', par: 'modou', parNom: 'Le Président' };
    const noms = () => [g.journal()?.[0]?.parNom, g.recusParId().get('r1')?.parNom];
    // The journal stays `undefined` until it is asked for, even if its list were to answer.
    g.demanderJournal();
    TestBed.tick();
    repondre('journal', [{ id: 'j1', texte: 'Dépense', ...faux }]);
    repondre('recus', [{ id: 'r1', ...faux }]);
    // As long as « modou » is not among the known members, the name stored with the line is the
    // one shown.
    expect(noms()).toEqual(['Le Président', 'Le Président']);
    repondre('members', [{ id: 'modou', groupeId: 'g', prenom: 'Modou', nom: 'Sarr' }]);
    expect(noms()).toEqual(['Modou Sarr', 'Modou Sarr']);
  });

  it('signe du nom que la personne porte aujourd’hui, pas de celui qu’elle avait en entrant', async () => {
    const g = await ouvrirGroupe('tresorier');
    // Members have not answered, so `moi` falls back on the profile; below, her member record
    // takes over.
    expect(g.nomTresorier()).toBe('Awa');
    repondre('members', [{ id: 'awa', groupeId: 'g', prenom: 'Awa Ndiaye', nom: '' }]);
    expect([g.nomTresorier(), g.moi()?.prenom]).toEqual(['Awa Ndiaye', 'Awa Ndiaye']);
  });

  const responsables = (n: number) =>
    Array.from({ length: n }, (_, i) => ({ id: `r${i}`, prenom: `R${i}`, profil: 'tresorier' }));

  it('un superviseur n’écrit rien', async () => {
    const g = await ouvrirGroupe('superviseur');
    // There is someone to notify, so the absence of writes comes from the role and not from an
    // empty list of recipients.
    repondre('members', responsables(1));
    g.journaliser('ajout', 'Dépense ajoutée');
    await g.notifierResponsables('depenseAjout', 'Dépense ajoutée');
    expect(await g.notifierMembre({ id: 'm' }, 'cotisation', 'Reçu')).toBeNull();
    expect(ecrits()).toEqual([]);
  });

  it('raconte l’action sans jamais la faire échouer, et sans prévenir son auteur', async () => {
    const g = await ouvrirGroupe();
    // The server refuses the write, yet `journaliser` must not throw: the action it recounts has
    // already taken place.
    serveur.reponses['bd/ecrire'] = () => [500, {}];
    const cible = { id: 'awa', nom: 'Awa' };
    g.journaliser('ajout', 'Cotisation de mars', { cible });
    expect(await g.notifierMembre({ id: 'awa' }, 'cotisation', 'Mars')).toBeNull();
    // The fake server records the attempt even though it fails. A single write is found, so the
    // notice addressed to Awa herself was not even tried.
    expect(ecrits()).toMatchObject([
      {
        creer: true,
        data: { groupeId: 'g', par: 'awa', parNom: 'Awa', parRole: 'tresorier', cible },
      },
    ]);
  });

  it('ne fait pas signer une ligne par un autre compte, ouvert entre-temps', async () => {
    const g = await ouvrirGroupe();
    const ibra = { jeton: 'i', uid: 'ibra', role: 'tresorier', groupeId: 'g' } as const;
    // The device changes account while the space still carries Awa's session, as after a long
    // import.
    await TestBed.inject(ClientDonnees).adopter(ibra);
    g.journaliser('ajout', 'Import Excel : 3 membres créés');
    // An absence cannot be awaited, so one turn of the event loop gives a wrongful write the time
    // to go out.
    await new Promise((fini) => setTimeout(fini));
    expect(ecrits('journal')).toEqual([]);
  });

  it('garde l’avis entier, et le début dans les messages envoyés', async () => {
    const g = await ouvrirGroupe();
    const texte = 'x'.repeat(2500);
    const id = await g.notifierMembre({ id: 'm', prenom: 'Modou' }, 'cotisation', texte);
    // The notice keeps its 2500 characters; the copy among the sent messages stops at 2000 and
    // points to the notice through `rappelIds`.
    expect(ecrits('rappels')).toMatchObject([{ data: { titre: 'Cotisation enregistrée', texte } }]);
    expect(ecrits('messagesEnvoyes')).toMatchObject([
      { data: { texte: texte.slice(0, 2000), cible: { id: 'm', nom: 'Modou' }, rappelIds: [id] } },
    ]);
    expect(serveur.chemins()).toContain('notifier-rappel');
  });

  it('un avis refusé n’alerte personne et ne laisse pas de trace', async () => {
    const g = await ouvrirGroupe();
    serveur.reponses['bd/ecrire'] = () => [403, { code: 'permission-denied' }];
    expect(await g.notifierMembre({ id: 'm' }, 'cotisation', 'Mars')).toBeNull();
    expect(serveur.chemins()).not.toContain('notifier-rappel');
    const lots = serveur.demandes.map(({ corps }) => (corps['ops'] as Champs[] | undefined) ?? []);
    const collections = lots.map((ops) => ops.map((op) => op['collection']));
    // Shows that the notice and its trace were attempted in the same batch: refused together,
    // neither can remain without the other.
    expect(collections).toContainEqual(['rappels', 'messagesEnvoyes']);
  });

  it.each([
    { n: 1, trace: { portee: 'individuel', cible: { id: 'r0', nom: 'R0' }, nb: 1 } },
    { n: 3, trace: { portee: 'selection', cible: null, nb: 3 } },
  ])('prévient $n autre(s) responsable(s) d’un seul envoi', async ({ n, trace }) => {
    const g = await ouvrirGroupe();
    // Awa is a treasurer too but is left out as the author, and « m » has no responsible role: the
    // recipients are exactly the `n` generated.
    repondre('members', [...responsables(n), { id: 'awa', profil: 'tresorier' }, { id: 'm' }]);
    await g.notifierResponsables('depenseAjout', 'Dépense ajoutée');
    expect(ecrits('rappels')).toHaveLength(n);
    // One trace for the whole sending, whatever the number of notices: a single recipient is named
    // in `cible`, whereas three become a selection with no name.
    expect(ecrits('messagesEnvoyes')).toMatchObject([{ data: trace }]);
  });
});
