/*
 * Mounts VoletTontine over a hand-made store, with the router provided and the management space
 * and platform replaced by plain objects. The tontines live in one signal; a test sets that signal
 * to imitate a change arriving from the server, calls detectChanges, then reads the screen. The
 * cases follow what must survive such a change and what must not: an open entry, the announced
 * month, the note on a late share and the right to edit.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { type TourTontine, tontineComplete } from '@commun/regles/tontine/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import { VoletTontine } from './volet-tontine';

// Un cycle en retard : le tour courant est le premier qui reste à remettre.
const TOURS: TourTontine[] = [
  { mois: '2020-01', membreId: 'a', versements: [{ id: 'v', membreId: 'a', montant: 1000 }] },
  { mois: '2020-02', membreId: 'b' },
];
/**
 * The override goes into January alone: rang is 0 for the first tour, so the ternary leaves
 * February as it stands. tontine(REMIS) thus gives a January already handed over and moves the
 * current tour to February.
 */
const tontine = (janvier: Partial<TourTontine> = {}) =>
  tontineComplete({
    id: 't',
    nom: 'Natt',
    source: 'tontine',
    mode: 'tirage' as const,
    montant: 1000,
    participants: ['a', 'b'],
    noms: { a: 'Awa', b: 'Binta' },
    tours: TOURS.map((tour, rang) => (rang ? tour : { ...tour, ...janvier })),
  });
const REMIS = { statut: 'remis', remis: { montant: 1000, le: 1, parNom: 'Awa' } };

function ouvrir({ estAdmin = true } = {}) {
  // One signal serves as both tontines and docs, so a single set() reaches every reader of the
  // store.
  const tontines = signal([tontine()]);
  // Without an implementation this returns undefined, so a test that goes as far as the server
  // must supply one first.
  const agir = vi.fn<(action: string, donnees: object) => Promise<object>>();
  const store = {
    tontines,
    docs: tontines,
    agir,
    oublier: () => 0,
    nbVersements: () => 0,
    erreur: signal(null),
    reessayer: () => 0,
    tontine: () => tontines()[0],
  };
  const g = {
    uid: 'chef',
    estAdmin,
    lectureSeuleRole: false,
    lectureSeule: signal(false),
    groupe: signal({ id: 'g' }),
    groupeId: signal('g'),
    cotisations: signal([]),
    repere: () => '',
    listes: { cotisations: { docs: signal([]), erreur: signal(null), reessayer: () => 0 } },
  };
  const plateforme = {
    succes: vi.fn<(dit: string) => void>(),
    erreur: vi.fn<(dit: string) => void>(),
  };
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      { provide: EspaceGestion, useValue: g },
      { provide: TontinesGroupe, useValue: store },
      { provide: Plateforme, useValue: plateforme },
    ],
  });
  const monte = TestBed.createComponent(VoletTontine);
  // The input is required: it must be set before the first detectChanges, since reading it earlier
  // throws.
  monte.componentRef.setInput('tontineId', 't');
  const ecran = new EcranMonte(monte);
  monte.detectChanges();
  return { monte, ecran, tontines, agir, plateforme };
}

it('un versement tapé reste quand un autre arrive, et ne part pas pour le tour suivant', () => {
  const { monte, ecran, tontines } = ouvrir();
  ecran.toucher('Cotiser');
  // A new object for the same current month: January is still to be handed over, so the form being
  // filled in must stay.
  tontines.set([tontine({ versements: [] })]);
  monte.detectChanges();
  expect(ecran.bouton('✓ Enregistrer')).toBeDefined();
  // January is now handed over and February becomes current. A form still open here would record
  // January's entry against the wrong month.
  tontines.set([tontine(REMIS)]);
  monte.detectChanges();
  expect(ecran.dit()).toContain('Versements de février 2020');
  expect(ecran.bouton('✓ Enregistrer')).toBeUndefined();
});

it('dit la remise même quand la liste la montre avant la réponse', async () => {
  const { monte, ecran, tontines, agir, plateforme } = ouvrir();
  // The list changes and is rendered before the promise resolves, so the panel has already moved
  // on to February when the answer comes. The message must still name January.
  agir.mockImplementation(async () => {
    tontines.set([tontine(REMIS)]);
    monte.detectChanges();
    return Promise.resolve({ montant: 1000 });
  });
  ecran.toucher('remettre la cagnotte');
  ecran.toucher('✓ Confirmer');
  await vi.waitUntil(() => plateforme.succes.mock.calls.length);
  // The unescaped dot accepts whichever single character separates the thousands.
  expect(plateforme.succes.mock.calls[0]![0]).toMatch(/^Cagnotte de Janvier 2020 remise : 1.000 /);
});

it('dit, au mois déplié, pourquoi une part en retard ne se note plus', () => {
  const { monte, ecran, tontines } = ouvrir();
  tontines.set([tontine(REMIS)]);
  monte.detectChanges();
  ecran.toucher('Les tirages');
  ecran.hote.querySelector<HTMLElement>('[data-mois="2020-01"]')!.click();
  monte.detectChanges();
  // Awa's 1000 is in and Binta's January share is missing, so exactly one note is expected.
  expect(ecran.textes('w-tours-tontine .w-note')).toEqual([
    'La cagnotte de janvier est remise : un administrateur peut annuler la remise pour noter cette part.',
  ]);
});

it('le crayon ne se propose pas à qui ne peut pas ajouter les participants acceptés', () => {
  const { monte, ecran, tontines } = ouvrir({ estAdmin: false });
  const crayon = () => !!ecran.hote.querySelector('[aria-label="Modifier la tontine"]');
  expect(crayon()).toBe(true);
  // With estAdmin false, an accepted request leaves the pencil to its proposer: 'autre' gives
  // false, while 'chef', the uid given to the space, gives true.
  for (const par of ['autre', 'chef']) {
    const demande = { statut: 'acceptee' as const, par, nouveaux: ['c'], votants: ['a', 'b'] };
    tontines.set([{ ...tontine(), demande }]);
    monte.detectChanges();
    // Pairing the proposer with the result makes a failure say which case broke.
    expect([par, crayon()]).toEqual([par, par === 'chef']);
  }
});
