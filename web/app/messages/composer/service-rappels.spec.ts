/*
 * Runs the reminder service against an in-memory document server, hand-made signals for the
 * group's lists, and a frozen clock. The tests cover who receives a message, what the device
 * remembers per group, the image attached to an event, an event requested from elsewhere, and
 * sends that are interrupted and then taken up again. The signals and the server are renewed
 * before each test, but they and localStorage outlive a call to ouvrir(), so calling it twice in
 * one test behaves like reloading the page.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { ServeurDocuments } from '@commun/donnees/essais/serveur-documents';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { Cotisation, Evenement, Membre } from '@commun/regles/enregistrements';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { type NoteEnvoi, ServiceRappels } from './service-rappels';
import { WaChoix } from './wa-choix';

/**
 * Months count from 0, so this is 10 March 2026, local time. Starting at noon, adding whole days
 * lands on the expected date even if the clocks shift by an hour.
 */
const MIDI = new Date(2026, 2, 10, 12);
const membre = (id: string, champs: Partial<Membre> = {}): Membre => ({
  id,
  prenom: id,
  nom: 'Diop',
  matricule: id,
  montant: 1000,
  groupeId: 'g',
  ...champs,
});
/**
 * Awa has a phone number and Binta has none, which lets the WhatsApp tests tell who can be written
 * to.
 */
const AWA = membre('awa', { tel: '77 123 45 67', indicatif: '221' });
const BINTA = membre('binta');
const GAMOU = { id: 'gamou', nom: 'Gamou', date: '2026-03-20' } as Evenement;
const IMAGE = 'data:image/jpeg;base64,AA==';

let serveur: ServeurDocuments;
let cotisations: ReturnType<typeof signal<Cotisation[] | undefined>>;
let commissions: ReturnType<typeof signal<{ id: string; nom: string }[] | undefined>>;
let refusCommissions: ReturnType<typeof signal<unknown>>;
let evenements: ReturnType<typeof signal<Evenement[]>>;
let fonctions: ReturnType<typeof signal<{ tontine: boolean; evenements?: boolean }>>;
let minute: ReturnType<typeof signal<number>>;
let groupeId: ReturnType<typeof signal<string>>;
const ouvrirFenetre = vi.fn();

function ouvrir(): ServiceRappels {
  TestBed.resetTestingModule();
  const liste = (docs: () => unknown) => ({ docs, erreur: () => null, reessayer: () => undefined });
  const membres = signal([AWA, BINTA]);
  const g = {
    uid: 'moi',
    lectureSeuleRole: false,
    nomTresorier: () => 'Moi',
    // One journal entry per call: together with the sent message, that makes a batch of 2 writes.
    ligneJournal: (_type: string, texte: string, _qui: object, id = idAleatoire()) => [
      { collection: 'journal', id, type: 'set', creer: true, data: { texte } },
    ],
    lectureSeule: signal(false),
    textes: signal(null),
    anCot: signal(2026),
    minute,
    groupe: signal({ id: 'g', nom: 'Dahira' }),
    groupeId,
    fonctions,
    membres,
    cotisations,
    evenements,
    commissions,
    listes: {
      membres: liste(membres),
      cotisations: liste(cotisations),
      evenements: liste(evenements),
      commissions: { ...liste(commissions), erreur: refusCommissions },
    },
    ecrire: serveur.ecrire,
  };
  // Only awa has a registered device.
  const jetons = liste(() => [{ membreId: 'awa' }]);
  TestBed.configureTestingModule({
    providers: [
      ServiceRappels,
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: { ...serveur, ecouterSelon: () => jetons } },
      { provide: TontinesGroupe, useValue: { suivre: () => undefined } },
    ],
  });
  const c = TestBed.inject(ServiceRappels);
  // Runs the service's effect, which loads the group's stored choice. Before that the service has
  // no group id, and keeping a choice would do nothing.
  TestBed.tick();
  return c;
}
const note = (): NoteEnvoi => ({
  titre: 'Événement',
  texte: 'Bonjour {prenom}',
  nb: 2,
  portee: 'groupe',
  cible: null,
  ligne: (alertes) => `${alertes} alerté`,
});
const ids = (membres: readonly Membre[]) => membres.map(({ id }) => id);

beforeEach(() => {
  // The clock is frozen before the minute signal and the service are created, so that both agree
  // on the day.
  vi.useFakeTimers({ now: MIDI });
  vi.stubGlobal('open', ouvrirFenetre);
  localStorage.clear();
  serveur = new ServeurDocuments();
  [cotisations, evenements] = [signal<Cotisation[] | undefined>([]), signal([GAMOU])];
  refusCommissions = signal(null);
  [fonctions, groupeId] = [signal({ tontine: false }), signal('g')];
  [commissions, minute] = [signal([{ id: 'k', nom: 'Khassida' }]), signal(MIDI.getTime())];
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.clearAllMocks();
});

it('n’écrit à personne tant que les cotisations manquent : tous paraîtraient en retard', () => {
  cotisations.set(undefined);
  const c = ouvrir();
  expect(c.destinataires()).toEqual([]);
  // An empty array means loaded with nothing in it, whereas undefined means not loaded yet. Only
  // the first lets recipients through.
  cotisations.set([]);
  expect(ids(c.destinataires())).toEqual(['awa', 'binta']);
});

it('retrouve le choix du groupe, et les envois WhatsApp du jour seulement', () => {
  let c = ouvrir();
  expect([c.modele(), c.dest(), c.canal()]).toEqual(['retard', 'en-retard', 'app']);
  c.choisirModele('evenement');
  c.choisirCanal('deux');
  // Writing twice to awa opens two windows but records a single send. Binta, without a number, is
  // dropped before any window opens.
  c.envoyerWa(AWA);
  c.envoyerWa(AWA);
  c.envoyerWa(BINTA);
  expect(ouvrirFenetre.mock.calls.map(([adresse]) => new URL(adresse as string).pathname)).toEqual([
    '/221771234567',
    '/221771234567',
  ]);
  // Le message et sa ligne au journal, du même coup.
  expect(serveur.lots).toEqual([2]);

  c = ouvrir();
  // The model and recipients come back, but the channel returns to 'app' although 'deux' was
  // stored: loading a group resets it on purpose or not at all elsewhere.
  expect([c.modele(), c.dest(), c.canal()]).toEqual(['evenement', 'tous', 'app']);
  expect([c.envoyes(), c.suivant()]).toEqual([['awa'], undefined]);
  vi.setSystemTime(MIDI.getTime() + 86_400_000);
  // Une page restée ouverte la nuit commence une nouvelle liste avec l'envoi suivant.
  c.envoyerWa(AWA);
  // The old list is emptied before the duplicate check, so awa counts as new and a second batch is
  // written. In the reverse order she would pass for already contacted.
  expect([c.envoyes(), serveur.lots]).toEqual([['awa'], [2, 2]]);
  vi.setSystemTime(MIDI.getTime() + 2 * 86_400_000);
  expect(ouvrir().envoyes()).toEqual([]);
});

it('recoche tout le monde quand les destinataires changent, et quitte une commission supprimée', () => {
  const c = ouvrir();
  c.cocher('awa', false);
  expect([ids(c.coches()), c.toutCoche()]).toEqual([['binta'], 'partie']);
  // Changing recipients clears the unticked members, since they were chosen for another audience.
  // Picking the same model again further down leaves the recipients as they are, so awa stays
  // unticked.
  c.choisirDest('tous');
  expect([c.modele(), c.toutCoche()]).toEqual(['evenement', 'tous']);
  c.cocher('awa', false);
  c.choisirModele('evenement');
  expect(c.toutCoche()).toBe('partie');
  c.choisirModele('commission');
  expect([c.dest(), c.destNom()]).toEqual(['c:k', 'Khassida']);
  // While the list is loading, the choice is kept but nobody can be written to.
  commissions.set(undefined);
  TestBed.tick();
  expect([c.dest(), c.destinataires()]).toEqual(['c:k', []]);
  // Une liste refusée se lit vide : la commission existe peut-être encore.
  refusCommissions.set(new Error('refusée'));
  commissions.set([]);
  TestBed.tick();
  expect([c.dest(), c.destinataires()]).toEqual(['c:k', []]);
  // With the error gone, the same empty list now proves that the commission no longer exists, and
  // the choice moves to everyone.
  refusCommissions.set(null);
  TestBed.tick();
  expect(c.dest()).toBe('tous');
});

it('joint l’image au seul événement pour qui elle fut choisie, et en fait son affiche', async () => {
  // With an end of 0, validity falls back to one day after the image was attached. This one is
  // still good, while the copy for group h, dated 0, has expired and is erased as group g's image
  // is read.
  const image = { data: IMAGE, nom: 'e.jpg', le: MIDI.getTime(), evt: 'gamou', jusqua: 0 };
  localStorage.setItem('dunevarosi_wa_image_g', JSON.stringify(image));
  localStorage.setItem('dunevarosi_wa_image_h', JSON.stringify({ ...image, le: 0 }));
  const c = ouvrir();
  expect(localStorage.getItem('dunevarosi_wa_image_h')).toBeNull();
  // The image is kept, but the default late-payment model cannot carry it.
  expect(c.imageActive()).toBeNull();
  c.choisirModele('evenement');
  expect(c.imageActive()?.data).toBe(IMAGE);

  serveur.reponseAlerte = { notifies: 1 };
  const resultat = await c.notifier(c.coches(), note);
  expect(resultat).toMatchObject({ notifies: 1, image: true });
  expect(serveur.de('messagesEnvoyes')).toMatchObject([
    { type: 'rappel', titre: 'Événement', nb: 2, image: true, envoiId: resultat.envoiId },
  ]);
  expect(serveur.de('journal')).toMatchObject([{ texte: '1 alerté' }]);
  expect(serveur.de('rappelsEnvois')).toMatchObject([{ image: IMAGE, evenementId: 'gamou' }]);
  // The first 14 characters are enough to show that each member receives a text with their own
  // first name, not the note's template.
  expect(serveur.de('rappels').map(({ texte }) => String(texte).slice(0, 14))).toEqual([
    'Bonjour awa, D',
    'Bonjour binta,',
  ]);
  expect(serveur.de('affichesEvenements')).toMatchObject([{ id: 'gamou', image: IMAGE }]);

  // Magal, on 12 March, comes before Gamou on the 20th and becomes the event spoken of. The image
  // belongs to Gamou, so it is no longer active.
  evenements.set([{ ...GAMOU, id: 'magal', date: '2026-03-12' }, GAMOU]);
  expect(c.imageActive()).toBeNull();
});

it('parle de l’événement demandé, même si un autre vient avant, jusqu’à ce que le modèle soit repris', async () => {
  evenements.set([{ ...GAMOU, id: 'magal', nom: 'Magal', date: '2026-03-12' }, GAMOU]);
  const c = ouvrir();
  c.cocher('awa', false);
  c.demande.set({ id: 'gamou', groupeId: 'g' });
  TestBed.tick();
  // The request overrides the model and recipients, and also ticks awa again: what was unticked
  // for another message does not carry over.
  expect([c.modele(), c.dest(), c.toutCoche()]).toEqual(['evenement', 'tous', 'tous']);
  expect(c.message(AWA)).toContain('« Gamou » le vendredi 20 mars');
  c.choisirDest('c:k');
  await c.notifier([AWA], note);
  expect(serveur.de('rappelsEnvois')).toMatchObject([{ evenementId: 'gamou' }]);
  // À un seul, on garde le message qu'il a reçu.
  expect(serveur.de('messagesEnvoyes')).toMatchObject([{ texte: c.message(AWA) }]);

  evenements.set([{ ...GAMOU, id: 'magal', nom: 'Magal', date: '2026-03-12' }]);
  // A requested event that disappears blocks sending instead of silently giving way to Magal.
  // Choosing the model again drops the request, and the next event takes over.
  expect(c.obstacle()).toBe("Cet événement n'est plus à venir");
  c.choisirModele('evenement');
  expect([c.obstacle(), c.evenement()?.id]).toEqual(['', 'magal']);
});

it('l’événement demandé attend dans son groupe pendant qu’un autre s’ouvre', () => {
  evenements.set([{ ...GAMOU, id: 'magal', date: '2026-03-12' }, GAMOU]);
  const c = ouvrir();
  c.demande.set({ id: 'gamou', groupeId: 'g' });
  // On returning to g, the stored choice is loaded first and the request applied after it. The
  // other way round, loading would overwrite the request.
  const vus = ['h', 'g'].map((id) => {
    groupeId.set(id);
    TestBed.tick();
    return [c.modele(), c.evenement()?.id];
  });
  expect(vus).toEqual([
    ['retard', 'magal'],
    ['evenement', 'gamou'],
  ]);
  // Demandé une fois, ce choix n'est pas celui qu'on retrouve demain, même après un envoi.
  c.choisirCanal('deux');
  c.envoyerWa(AWA);
  // While a requested event is being spoken of, saving keeps the previously stored model and
  // recipients, here none, so the defaults return. The send to awa is still remembered.
  const apres = ouvrir();
  expect([apres.modele(), apres.dest(), apres.envoyes()]).toEqual(['retard', 'en-retard', ['awa']]);
});

it('sans événement à venir, ce modèle ne part pas, par WhatsApp non plus', () => {
  // The event was the day before, so nothing is upcoming. Writing to everyone selects the event
  // model and is blocked; going back to late members selects a model that can leave, and one
  // window opens.
  evenements.set([{ ...GAMOU, date: '2026-03-09' }]);
  const c = ouvrir();
  c.choisirDest('tous');
  c.envoyerWa(AWA);
  expect([c.obstacle(), ouvrirFenetre.mock.calls]).toEqual(['Aucun événement à venir', []]);
  c.choisirDest('en-retard');
  c.envoyerWa(AWA);
  expect([c.obstacle(), ouvrirFenetre.mock.calls.length]).toEqual(['', 1]);
});

it('le champ « Modèle » montre celui qui sert, même quand ce n’est pas celui qu’on y prend', () => {
  fonctions.set({ tontine: false, evenements: false });
  commissions.set([]);
  const c = ouvrir();
  const monte = TestBed.createComponent(WaChoix);
  monte.detectChanges();
  const champ = (monte.nativeElement as HTMLElement).querySelector('select')!;
  champ.value = 'carte';
  champ.dispatchEvent(new Event('change'));
  expect([c.modele(), champ.value]).toEqual(['carte', 'carte']);
  // Sans commission à qui écrire, ce serait à tous ; et sans événement, on n'écrit pas à tous.
  champ.value = 'commission';
  champ.dispatchEvent(new Event('change'));
  // The browser has already put 'commission' in the field, so reading 'retard' shows that the
  // field was set back to the model in use.
  expect([c.modele(), c.dest(), champ.value]).toEqual(['retard', 'en-retard', 'retard']);
});

it('quitter le compte avant les alertes ne les perd pas : le même message les fait à son retour', async () => {
  const c = ouvrir();
  serveur.reponseAlerte = erreurReseau();
  // Catching at once turns the failure into a value, so the rejection is never left unhandled
  // while the timers advance.
  const fini = c.notifier(c.coches(), note).catch((cause: unknown) => cause);
  await vi.advanceTimersByTimeAsync(1_000);
  // The session ends while the alerts are still failing on the network, after the messages were
  // deposited.
  serveur.session.set(null);
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await fini).toMatchObject({ aReprendre: true });

  serveur.session.set({ uid: 'awa' });
  serveur.reponseAlerte = { notifies: 2 };
  const revenu = ouvrir();
  expect(await revenu.notifier(revenu.coches(), note)).toMatchObject({ notifies: 2 });
  // Two messages and not four: the second send reuses what was deposited and only makes the
  // missing alerts. The journal likewise holds a single line, with the final count.
  expect(serveur.de('rappels')).toHaveLength(2);
  expect(serveur.de('journal')).toMatchObject([{ texte: '2 alerté' }]);
});
