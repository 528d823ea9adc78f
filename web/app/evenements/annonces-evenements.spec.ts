/*
 * Runs the announcement service against a fake document server and a fake clock stopped at noon.
 * Before each test a due event is written and the shared signals are renewed; ouvrir then builds
 * the service on them, and passer moves the clock so that its one-second check runs. Server
 * contents and local storage outlive a second ouvrir, which therefore plays a page reload. Tests
 * break a chosen write batch, age the list or switch group or account, then look at the boxes, the
 * journal and what the person was told.
 */
import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { ServeurDocuments } from '@commun/donnees/essais/serveur-documents';
import type { Champs } from '@commun/regles/documents';
import type { Evenement } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { Plateforme } from '../plateforme/plateforme';
import { AnnoncesEvenements } from './annonces-evenements';

const MIDI = new Date(2026, 5, 10, 12);
/**
 * Due exactly now, and the check accepts prevueMs equal to the current time, so the first tick
 * sends it.
 */
const prevue = { statut: 'prevue', prevueMs: MIDI.getTime() };

let serveur: ServeurDocuments;
/** Celle d'un téléphone qui dormait ; à défaut, celle du serveur. */
let liste: unknown[] | null;
let succes: ReturnType<typeof vi.fn>;
let erreur: ReturnType<typeof vi.fn>;
let pret: ReturnType<typeof signal<boolean>>;
let refusee: ReturnType<typeof signal<unknown>>;
let groupe: ReturnType<typeof signal<{ id: string; nom: string }>>;

/** L'espace d'une trésorière, qui montre à chaque instant ce que tient le serveur. */
function ouvrir(nb = 500): AnnoncesEvenements {
  // Destroys the service of an earlier call, which stops its timer; two of them would otherwise
  // check side by side.
  TestBed.resetTestingModule();
  // Member 0 is the admin, whom the announcement leaves out: 500 members make 499 recipients, and
  // 3 make m1 and m2.
  const membres = Array.from({ length: nb }, (_, i) => ({
    id: `m${i}`,
    prenom: `P${i}`,
    groupeId: 'g',
    profil: i ? 'membre' : 'admin',
  }));
  const vivant = (lire: () => unknown) => Object.assign(lire, {});
  const g = {
    uid: 'awa',
    estGestion: true,
    nomTresorier: () => 'Awa Diop',
    ligneJournal: (_type: string, texte: string, _qui: object, id: string) => [
      { collection: 'journal', id, type: 'set', creer: true, data: { texte } },
    ],
    lectureSeule: signal(false),
    fonctions: signal({ evenements: true }),
    pret,
    groupe,
    groupeTextes: groupe,
    evenements: vivant(() => liste ?? serveur.de('evenements')),
    membres: computed(() => (groupe().id === 'g' ? membres : [])),
    membresTous: computed(() => (groupe().id === 'g' ? membres : [])),
    listes: { membres: { erreur: refusee } },
  };
  TestBed.configureTestingModule({
    providers: [
      AnnoncesEvenements,
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: serveur },
      { provide: Plateforme, useValue: { succes, erreur } },
    ],
  });
  return TestBed.inject(AnnoncesEvenements);
}

const creer = (annonce: Champs = prevue) =>
  serveur.ecrire([
    {
      collection: 'evenements',
      id: 'gamou',
      type: 'set',
      creer: true,
      data: { groupeId: 'g', nom: 'Gamou', date: '2026-06-20', montant: 5000, annonce },
    },
  ]);
const gamou = () => serveur.de('evenements')[0] as unknown as Evenement;
const annonce = () => gamou().annonce;
const boites = () => serveur.de('rappels').map(({ membreId }) => membreId);
/**
 * The async form lets pending promises run between timers, which a sending made of several awaits
 * needs.
 */
const passer = (secondes: number) => vi.advanceTimersByTimeAsync(secondes * 1000);

beforeEach(async () => {
  vi.useFakeTimers({ now: MIDI });
  // Every test uses the event id gamou, so a sending kept by one test could be resumed by the
  // next.
  localStorage.clear();
  serveur = new ServeurDocuments();
  [succes, erreur] = [vi.fn(), vi.fn()];
  liste = null;
  [pret, refusee] = [signal(true), signal(null)];
  groupe = signal({ id: 'g', nom: 'Dahira' });
  await creer();
});
afterEach(() => {
  // The service goes first, while the fake clock that created its interval is still there to clear
  // it.
  TestBed.resetTestingModule();
  vi.useRealTimers();
});

it('annonce l’événement à chaque membre, une fois, et le raconte', async () => {
  ouvrir(3);
  // Long enough for many checks and for the 60-second retry, so a second sending would show.
  await passer(120);
  expect(annonce()).toMatchObject({ statut: 'envoyee', par: 'awa' });
  expect(boites()).toEqual(['m1', 'm2']);
  expect(serveur.de('messagesEnvoyes')).toMatchObject([
    { titre: 'Nouvel événement « Gamou »', nb: 2, envoiId: annonce()?.envoiId },
  ]);
  // The stored copy keeps the {prenom} placeholder, and \s accepts whichever space separates the
  // thousands.
  expect(serveur.de('messagesEnvoyes')[0]?.['texte']).toMatch(
    /^Bonjour \{prenom\}.*Gamou.*5\s000/s,
  );
  expect(succes).toHaveBeenCalledExactlyOnceWith('Annonce de « Gamou » envoyée à 2 membres', 4_000);
});

it('dit l’événement tel que le serveur le tient, pas tel qu’un téléphone endormi le montre', async () => {
  // Taken before the update, so the service goes on seeing the old name and date.
  liste = serveur.de('evenements');
  const data = { nom: 'Grand Gamou', date: '2026-07-04' };
  await serveur.ecrire([{ collection: 'evenements', id: 'gamou', type: 'update', data }]);
  ouvrir(2);
  await passer(5);
  // End of the third day after 4 July: the expiry also follows the date read while reserving.
  const expireLe = { __ts: new Date(2026, 6, 7, 23, 59, 59, 999).getTime() };
  const texte = expect.stringMatching(/« Grand Gamou » le samedi 4 juillet/) as string;
  expect(serveur.de('rappels')).toMatchObject([{ texte, expireLe }]);
  expect(serveur.de('messagesEnvoyes')).toMatchObject([
    { titre: 'Nouvel événement « Grand Gamou »', texte },
  ]);
});

it('n’annonce pas un événement rangé depuis dans le passé', async () => {
  liste = serveur.de('evenements');
  const data = { date: '2025-06-20' };
  await serveur.ecrire([{ collection: 'evenements', id: 'gamou', type: 'update', data }]);
  ouvrir(2);
  // The stale list still shows a future date, so the service tries again every 10 seconds or so;
  // each reservation reads the past date and writes nothing.
  await passer(30);
  expect([annonce(), boites()]).toEqual([prevue, []]);
});

it('attend la liste des membres avant de réserver', async () => {
  pret.set(false);
  const annonces = ouvrir();
  await passer(5);
  pret.set(true);
  // Set without moving the clock, so no check can run between the list becoming ready and its
  // refusal.
  refusee.set(new Error('refusée'));
  await annonces.envoyer('gamou');
  expect(annonce()).toEqual(prevue);
  refusee.set(null);
  // One tick is enough, because an unknown member list sets no retry delay.
  await passer(1);
  expect(boites()).toHaveLength(499);
});

it('un autre groupe ouvert pendant la réservation ne change ni les membres ni leur message', async () => {
  // Bound before the spy replaces it, so that the replacement can still do the real read.
  const lire = serveur.lire.bind(serveur);
  vi.spyOn(serveur, 'lire').mockImplementation((collection, id) => {
    // From here the member list is empty. The first names below survive only because the service
    // took the member records before reserving.
    groupe.set({ id: 'autre', nom: 'Autre' });
    return lire(collection, id);
  });
  ouvrir(3);
  await passer(5);
  expect(serveur.de('rappels')).toMatchObject([
    { membreId: 'm1', prenom: 'P1', groupeId: 'g', texte: expect.stringContaining('P1') as string },
    { membreId: 'm2', prenom: 'P2', groupeId: 'g' },
  ]);
});

// Les lots écrits : 1 l'événement, 2 la réservation, 3 et 4 les messages, 5 la ligne du journal.
describe.each([2, 3, 4, 5])('le réseau tombe au lot %i', (lot) => {
  it.each([
    { panne: 'coupure', recharger: false },
    { panne: 'reponse-perdue', recharger: true },
  ] as const)('$panne : chacun reçoit l’annonce une fois', async ({ panne, recharger }) => {
    serveur.pannes = { [lot]: panne };
    ouvrir();
    await passer(5);
    if (recharger) ouvrir();
    // A failed attempt waits 60 seconds, so 70 covers the retry. A reloaded service has lost that
    // delay and resumes at its first check.
    await passer(70);
    // The set shows that nobody is missed, the length below that nobody is served twice.
    expect(new Set(boites()).size).toBe(499);
    expect(boites()).toHaveLength(499);
    expect(serveur.de('rappelsEnvois')).toHaveLength(1);
    expect(serveur.de('messagesEnvoyes')).toHaveLength(1);
    expect(serveur.de('journal')).toMatchObject([
      { texte: "Annonce de l'événement « Gamou » envoyée à 499 membres" },
    ]);
    expect(succes).toHaveBeenCalledOnce();
    // At batch 5 the messages are already delivered and success announced, so the failure stays
    // silent.
    expect(erreur).toHaveBeenCalledTimes(lot === 5 ? 0 : 1);
  });
});

// La coupure tient jusqu'à ce que le compte change : ses essais suivants partent sous l'autre.
it.each([
  { avant: 'les messages', lot: 3 },
  { avant: 'les alertes', lot: 0 },
  { avant: 'la ligne au journal', lot: 5 },
])('un autre compte s’ouvre avant $avant : revenu, le sien finit l’annonce', async ({ lot }) => {
  // Lot 0 breaks no batch: there the alert call fails instead.
  if (lot) serveur.pannes = { [lot]: 'coupure' };
  else serveur.reponseAlerte = erreurReseau();
  ouvrir();
  await passer(1);
  serveur.session.set(lot === 5 ? null : { uid: 'ibra' });
  // Forgets what was said before the switch, so that the check below covers only the time under
  // the other session.
  [succes, erreur].forEach((dit) => dit.mockClear());
  serveur.reponseAlerte = { notifies: 1 };
  await passer(30);
  expect([succes, erreur].flatMap((dit) => dit.mock.calls)).toEqual([]);

  serveur.session.set({ uid: 'awa' });
  // Counted before the return, so any increase comes from the resumed sending.
  const sonnees = serveur.alertes.length;
  ouvrir();
  await passer(5);
  expect(boites()).toHaveLength(499);
  expect(serveur.alertes.length).toBeGreaterThan(sonnees);
  expect(serveur.de('journal')).toHaveLength(1);
});

it('un envoi refusé rend l’annonce, que l’on peut alors annuler', async () => {
  // Batch 3 is the first with messages. Refused, it leaves no trace of the sending on the server,
  // which is the condition for giving the announcement back.
  serveur.pannes = { 3: 'refus' };
  const annonces = ouvrir();
  await passer(5);
  expect(annonce()).toMatchObject({ statut: 'prevue' });
  // Given back about one second after noon, it is due 60 seconds later, near 12:01:01, hence the
  // margin of 59.
  expect(annonce()?.prevueMs).toBeGreaterThan(MIDI.getTime() + 59_000);
  expect(await annonces.annuler(gamou())).toBe('annulee');
  expect(serveur.de('journal')).toMatchObject([
    { texte: "Annonce de l'événement « Gamou » annulée" },
  ]);
  // Goes well past that new due time, to show that the cancellation holds.
  await passer(300);
  expect(annonce()?.statut).toBe('annulee');
  expect(boites()).toEqual([]);
  expect(erreur).toHaveBeenCalledOnce();
});

it('le groupe fermé pendant l’envoi, son refus ne couvre pas ce que dit le suivant', async () => {
  const lire = serveur.lire.bind(serveur);
  vi.spyOn(serveur, 'lire').mockImplementation((collection, id) => {
    groupe.set({ id: 'autre', nom: 'Autre' });
    return lire(collection, id);
  });
  serveur.pannes = { 3: 'refus' };
  ouvrir();
  await passer(5);
  expect(boites()).toEqual([]);
  // The failure is told only while the group that started the sending is still open.
  expect(erreur).not.toHaveBeenCalled();
});

it('un refus au milieu des messages ne rend pas l’annonce : elle finit d’ici', async () => {
  // Batch 3 is already stored, so the service finds its sending on the server, keeps the status
  // and completes it at the retry.
  serveur.pannes = { 4: 'refus' };
  ouvrir();
  await passer(5);
  expect(annonce()?.statut).toBe('envoyee');
  await passer(70);
  expect(boites()).toHaveLength(499);
});

it('« Ne pas envoyer » n’efface pas l’envoi d’un autre appareil', async () => {
  const annonces = ouvrir();
  const data = { 'annonce.statut': 'envoyee', 'annonce.envoiId': 'autre' };
  // No tick has run since ouvrir, so this service has reserved nothing yet.
  await serveur.ecrire([{ collection: 'evenements', id: 'gamou', type: 'update', data }]);
  expect(await annonces.annuler(gamou())).toBe('envoyee');
  // The id autre matches no sending kept here, so the checks never take it for one to resume.
  await passer(120);
  expect(annonce()).toMatchObject({ statut: 'envoyee', envoiId: 'autre' });
  expect(boites()).toEqual([]);
});
