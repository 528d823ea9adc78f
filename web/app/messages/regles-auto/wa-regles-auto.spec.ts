/*
 * Tests the automatic rules panel through its buttons and text, with a fake group space and a
 * frozen clock. The fake write records the rules it receives and can be made to fail. The group
 * does not change after a write unless a test sets it, which reproduces the delay before the
 * server's version comes back. Time moves only through the helpers, so the 800 ms wait before a
 * save is stepped over on purpose.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { OperationEcriture } from '@commun/regles/documents';
import type { Groupe, Membre } from '@commun/regles/enregistrements';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { WaReglesAuto } from './wa-regles-auto';

/**
 * Months count from zero: this is Tuesday 10 March 2026 at 9 in the morning. The expected dates
 * all follow from it.
 */
const MARDI = new Date(2026, 2, 10, 9);
/**
 * Shared by every test in the file, so a test that fills a list must not count on it being empty
 * later.
 */
const liste = listeTenue([]);
const [membres, tontines] = [listeTenue<Membre>(), listeTenue<Tontine>()];
const fonctions = signal({ tontine: false });

let ecrits: OperationEcriture[];
let panne: Error | null;
let groupe: ReturnType<typeof signal<Groupe>>;
let lignes: string[];
let fixture: ComponentFixture<WaReglesAuto>;
let ecran: EcranMonte;

/** La règle des cotisations, telle qu'elle fut écrite la dernière fois. */
const derniere = () => {
  // Takes the last recorded write, and assumes there is one.
  const { id, data } = ecrits.at(-1)!;
  return { id, regles: data!['rappelAuto'] as Record<string, Record<string, unknown>> };
};
/**
 * The async variant also lets pending promises settle, so a wait of 0 is enough to let a click
 * take effect.
 */
const passer = (ms: number) => vi.advanceTimersByTimeAsync(ms);
const toucher = async (texte: string) => {
  ecran.bouton(texte)!.click();
  await passer(0);
};

beforeEach(async () => {
  vi.useFakeTimers({ now: MARDI });
  [ecrits, panne, lignes] = [[], null, []];
  // Both rules start alike: every Sunday at noon, day 0 being Sunday.
  const regle = { actif: true, heure: '12:00', recurrence: 'semaine', jours: [0] };
  groupe = signal<Groupe>({ id: 'g', rappelAuto: { cotisation: regle, evenement: regle } });
  const g = {
    uid: 'awa',
    profil: signal({ prenom: 'Awa', nom: 'Fall' }),
    groupe,
    ligneJournal: (_type: string, texte: string) => [{ collection: 'journal', data: { texte } }],
    groupeId: () => groupe().id,
    minute: signal(MARDI.getTime()),
    fonctions,
    lectureSeule: signal(false),
    lectureSeuleRole: false,
    membres: membres.docs,
    cotisations: liste.docs,
    evenements: liste.docs,
    listes: { membres, cotisations: liste, evenements: liste },
    ecrire: async (ops: OperationEcriture[]) => {
      // Gives up its turn once, so that the write ends later than the call, as a real one does.
      await Promise.resolve();
      const [regles, ...journal] = ops;
      // Recorded before the failure is thrown: ecrits counts attempts, whereas lignes receives the
      // journal texts of successful writes alone.
      ecrits.push(regles!);
      if (panne) throw panne;
      lignes.push(...journal.map(({ data }) => String(data?.['texte'])));
    },
  };
  membres.docs.set([]);
  fonctions.set({ tontine: false });
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: TontinesGroupe, useValue: { ...tontines, suivre: () => undefined } },
    ],
  });
  fixture = TestBed.createComponent(WaReglesAuto);
  fixture.autoDetectChanges();
  await passer(0);
  ecran = new EcranMonte(fixture);
});
afterEach(() => vi.useRealTimers());

// The second click at 500 ms restarts the wait, so the save falls at 1300 ms, and by 1400 ms there
// is one write holding both days. Once the group returns with days 0, 1 and 4, the next send after
// Tuesday 10 is Thursday 12.
it('enregistre seul après le dernier changement, et montre ce qui suit', async () => {
  expect(ecran.dit()).toContain('Prochain envoi : dimanche 15 mars à 12 h.');
  await toucher('L');
  await passer(500);
  await toucher('J');
  expect(ecran.dit()).toContain('Modifications non enregistrées.');
  await passer(900);
  expect(ecrits).toHaveLength(1);
  expect(derniere().regles['cotisation']).toMatchObject({ jours: [0, 1, 4], heure: '12:00' });
  expect(ecran.dit()).toContain('✓ Enregistré automatiquement');
  groupe.set({ id: 'g', rappelAuto: derniere().regles });
  await passer(0);
  expect(ecran.dit()).toContain('Prochain envoi : jeudi 12 mars à 12 h.');
});

// Ten milliseconds is far below the normal wait, so the write seen here comes from the departure
// itself. The further five seconds show that no leftover timer writes a second time.
it.each([
  { cas: 'le panneau se ferme', partir: () => fixture.destroy() },
  { cas: 'un autre groupe s’ouvre', partir: () => groupe.set({ id: 'autre' }) },
])('$cas juste après le dernier geste : rien ne se perd', async ({ partir }) => {
  await toucher('L');
  partir();
  await passer(10);
  expect(derniere()).toMatchObject({ id: 'g', regles: { cotisation: { jours: [0, 1] } } });
  await passer(5_000);
  expect(ecrits).toHaveLength(1);
});

// The group still holds day 0 alone throughout. The second click returns to that same value, yet
// it must be written, because the rules already sent contain days 0 and 1.
it('un jour remis avant que le groupe revienne avec le premier changement s’enregistre aussi', async () => {
  await toucher('L');
  await passer(900);
  await toucher('L');
  await passer(900);
  expect(derniere().regles['cotisation']).toMatchObject({ jours: [0] });
});

// Changing the recurrence on 10 March moves the start from the 4th to the 10th. The later day
// change must keep the 10th even though the group in memory still says the 4th.
it('une semaine sur deux garde sa semaine de départ, même retouchée avant que le groupe revienne', async () => {
  const regle = { actif: true, heure: '12:00', recurrence: 'semaine', jours: [0] };
  const avant = { ...regle, debut: '2026-03-04' };
  groupe.set({ id: 'g', rappelAuto: { cotisation: avant, evenement: avant } });
  await passer(0);
  const recurrence = [...ecran.hote.querySelectorAll('select')][1]!;
  recurrence.value = '2semaines';
  recurrence.dispatchEvent(new Event('change'));
  await passer(900);
  await toucher('L');
  await passer(900);
  expect(ecrits).toHaveLength(2);
  expect(derniere().regles['cotisation']).toMatchObject({ jours: [0, 1], debut: '2026-03-10' });
});

it('dans un groupe qui a sa tontine, compte en retard qui lui doit une part échue', async () => {
  membres.docs.set(['awa', 'binta', 'coumba'].map((id) => ({ id, montant: 1000 })));
  await passer(0);
  // Without the tontine feature, the three members have no contribution recorded and all count as
  // late.
  expect(ecran.dit()).toContain('aux membres en retard : 3 aujourd');
  fonctions.set({ tontine: true });
  await passer(0);
  // The feature is on but its list has not arrived: the count shows as pending, not as zero.
  expect(ecran.dit()).toContain('aux membres en retard : … aujourd');
  const versements = [{ membreId: 'awa', montant: 500 }];
  const tontine = { source: 'tontine', montant: 500, participants: ['awa', 'binta'], montants: {} };
  // Awa has paid 500 for February and Binta has not; Coumba does not take part, and the April
  // round is not due in March. One member is left.
  const tours = [{ mois: '2026-02', versements }, { mois: '2026-04' }];
  tontines.docs.set([{ ...tontine, id: 't', tours, debut: '2026-02' } as unknown as Tontine]);
  await passer(0);
  expect(ecran.dit()).toContain('aux membres en retard : 1 aujourd');
});

// Unticking Sunday leaves no day, so the rule is refused before any write. Saturday makes it valid
// but the write fails, which keeps the changes marked as unsaved. The button then succeeds, and
// the single journal line shows that the failed attempt left none.
it('une règle sans jour ne s’enregistre pas, et un échec se reprend au bouton', async () => {
  await toucher('D');
  await passer(900);
  expect(ecran.dit()).toContain('⚠ Cotisation mensuelle : cochez au moins un jour');
  expect(ecrits).toEqual([]);
  panne = erreurReseau();
  await toucher('S');
  await passer(900);
  expect(ecran.dit()).toMatch(/Modifications non enregistrées\. ?⚠/);
  panne = null;
  await toucher('Enregistrer les règles');
  await passer(0);
  expect(derniere().regles['cotisation']).toMatchObject({ jours: [6] });
  expect(ecran.dit()).toContain('✓ Enregistré');
  expect(lignes).toHaveLength(1);
});
