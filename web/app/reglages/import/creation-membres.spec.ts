import {
  EnvironmentInjector,
  createEnvironmentInjector,
  runInInjectionContext,
} from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FausseSource } from '@commun/donnees/essais/fausse-source';
import { FauxServeur } from '@commun/donnees/essais/faux-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { analyserImport } from '@commun/regles/personnes/import-membres';
import { vi } from 'vitest';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { CreationMembres } from './creation-membres';

/**
 * With the card function on and a price of 2000, a line marked 'oui' in the last column owes a
 * card.
 */
const groupe = { id: 'g', nom: 'Jappo', prixCarte: 2000 };
const g = {
  uid: 'awa',
  groupe: () => groupe,
  groupeTextes: () => groupe,
  groupeId: () => 'g',
  fonctions: () => ({ carteMembre: true }),
  // Together with a year start of 0, this gives the label 2026 found in the card's id and alerts.
  anCot: () => 2026,
  debutAnnee: () => 0,
  nomTresorier: () => 'Awa Fall',
  journaliser: vi.fn(),
  notifierMembre: vi.fn(),
};
const dialogues = { dire: vi.fn(), demander: vi.fn() };
let serveur: FauxServeur;
let volet: EnvironmentInjector;

/**
 * Each import lives in its own child injector, so a test can destroy that alone, as leaving the
 * page would, and keep TestBed running.
 */
function ouvrir(...rows: string[][]): CreationMembres {
  volet = createEnvironmentInjector([], TestBed.inject(EnvironmentInjector));
  const creation = runInInjectionContext(volet, () => new CreationMembres());
  const titres = ['Matricule', 'Prénom', 'Nom', 'Carte membre'];
  creation.montrer(analyserImport([titres, ...rows], { membres: [], admins: [] }));
  return creation;
}
/**
 * Started without awaiting: the waits between retries rest on faked timers, so the clock has to be
 * moved forward before the promise can settle.
 */
async function importer(creation: CreationMembres): Promise<void> {
  const fini = creation.importer();
  await vi.advanceTimersByTimeAsync(60_000);
  await fini;
}
/**
 * Statuses in file order, the state from which a second run resumes.
 */
const etats = (creation: CreationMembres) => creation.lignes().map(({ statut }) => statut);
const ecrits = (collection: string) =>
  serveur.ecritures.filter((op) => op.collection === collection).map((op) => op.data ?? {});

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00Z') });
  // Resetting also wipes the mocks' behaviour, so the yes to the confirmation has to be set after
  // it.
  vi.resetAllMocks();
  dialogues.demander.mockResolvedValue(true);
  serveur = new FauxServeur();
  // Only the group's password record exists; reads in other collections answer that there is
  // nothing.
  serveur.reponses['bd/get'] = ({ collection }) => {
    const exists = collection === 'motsDePasse';
    return [200, { exists, version: 1, data: exists ? { mdp: 'jappo-2026' } : {} }];
  };
  vi.stubGlobal('fetch', serveur.fetch);
  vi.stubGlobal('EventSource', FausseSource);
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: Dialogues, useValue: dialogues },
    ],
  });
});
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('s’arrête à la limite du serveur, puis reprend sans refaire ni oublier personne', async () => {
  let comptes = 0;
  // With a limit of 1, Awa gets m1, Modou meets the 429 and Adja is not attempted, which leaves
  // two lines still to create.
  let limite = 1;
  serveur.reponses['auth/creer'] = () =>
    comptes >= limite
      ? [429, { code: 'auth/too-many-requests', erreur: 'Trop de comptes' }]
      : [200, { uid: `m${++comptes}`, jeton: 'j' }];
  const creation = ouvrir(
    ['1', 'Awa', 'Diop', ''],
    ['2', 'Modou', 'Kane', ''],
    ['3', 'Adja', 'Sy', ''],
  );
  await importer(creation);
  expect(etats(creation)).toEqual(['cree', 'creer', 'creer']);
  expect(creation.progression()?.texte).toContain('1 créé — import interrompu');

  limite = 9;
  await importer(creation);
  expect(etats(creation)).toEqual(['cree', 'cree', 'cree']);
  // Each number once and in file order: the second run neither repeats Awa nor skips Modou, the
  // line that was refused.
  expect(ecrits('members').map((fiche) => fiche['matricule'])).toEqual(['1', '2', '3']);
  expect(g.journaliser.mock.calls.map(([, texte]) => texte as string)).toEqual([
    'Import Excel : 1 membre créé (import interrompu)',
    'Import Excel : 2 membres créés',
  ]);
});

it('une coupure brève ne se voit pas ; une longue arrête, et ne laisse personne en erreur', async () => {
  // Two calls go unanswered (2, then 1) and the third finds 0 and succeeds, all within the retries
  // for the first member.
  let coupes = 2;
  let comptes = 0;
  serveur.reponses['auth/creer'] = () =>
    coupes-- > 0 ? null : [200, { uid: `m${++comptes}`, jeton: 'j' }];
  const creation = ouvrir(['1', 'Awa', 'Diop'], ['2', 'Modou', 'Kane'], ['3', 'Adja', 'Sy']);
  // The first member's own write brings the cut, and 99 lost calls outlast the retries. The second
  // line must then stay 'creer' rather than turn into an error.
  serveur.reponses['bd/ecrire'] = () => {
    // Le réseau tombe après le premier membre.
    coupes = 99;
    return [200, {}];
  };
  await importer(creation);
  expect(etats(creation)).toEqual(['cree', 'creer', 'creer']);
  expect(creation.progression()?.texte).toContain('une fois la connexion revenue');
});

it('quitter la page arrête l’import : relancé ailleurs, il ne fait personne deux fois', async () => {
  // The page goes away while the first account is being answered. That member is finished, and the
  // flag is seen before the second one starts.
  serveur.reponses['auth/creer'] = () => {
    volet.destroy();
    return [200, { uid: 'm1', jeton: 'j' }];
  };
  await importer(ouvrir(['1', 'Awa', 'Diop'], ['2', 'Modou', 'Kane']));
  expect(ecrits('members')).toHaveLength(1);
  expect(dialogues.dire).toHaveBeenLastCalledWith('Import interrompu après 1 membres', true);
});

it('une carte qui ne s’écrit pas laisse le membre créé, se dit, et se reprend seule', async () => {
  let coupe = true;
  serveur.reponses['auth/creer'] = () => [200, { uid: 'm1', jeton: 'j' }];
  // Only writes that mention the card's collection are lost, so the member's own record gets
  // through.
  serveur.reponses['bd/ecrire'] = ({ ops }) =>
    coupe && JSON.stringify(ops).includes('"cotisations"') ? null : [200, {}];
  const creation = ouvrir(['1', 'Awa', 'Diop', 'oui']);
  await importer(creation);
  expect(etats(creation)).toEqual(['cree']);
  expect(creation.lignes()[0]?.alertes.at(-1)).toContain('carte 2026 payée, mais pas enregistrée');
  // The member is told about the card only once it is stored.
  expect(g.notifierMembre).not.toHaveBeenCalled();

  coupe = false;
  await importer(creation);
  expect(creation.lignes()[0]?.alertes.join()).not.toContain('carte 2026');
  // No line is left to create, so the second run deals with the card alone: still one member
  // written, and nothing owed.
  expect([ecrits('members').length, creation.cartesDues().size]).toEqual([1, 0]);
  // A Set ignores how often an id was sent. What counts is that the retry aimed at the same card
  // id and did not make a second one.
  expect(new Set(serveur.ecritures.map(({ id }) => id))).toEqual(
    new Set(['m1', 'cot_g_m1_2026_carte']),
  );
  expect(g.notifierMembre).toHaveBeenCalledTimes(1);
});
