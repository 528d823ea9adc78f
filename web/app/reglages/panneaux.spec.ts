/*
 * Mounts the Apparence, AnneeCotisations and WhatsappGroupe panels one at a time on a hand-built
 * management space, with mocked dialogs, server and data client. A test presses a button or
 * changes a list, calls passer to let the promises settle and the view refresh, then checks what
 * reached g.ecrire and what the screen shows. The mocks and signals live at module level and are
 * shared by the tests, so beforeEach clears the mocks and puts the group back.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Cotisation, Groupe } from '@commun/regles/enregistrements';
import { vi } from 'vitest';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { AnneeCotisations } from './annee-cotisations';
import { Apparence } from './apparence';
import { WhatsappGroupe } from './whatsapp-groupe';

const groupe = signal<Groupe>({ id: 'a', nom: 'Jappo' });
/**
 * beforeEach does not reset this list: a test that depends on it has to set docs itself.
 */
const cotisations = listeTenue<Partial<Cotisation>>([]);
const g = {
  groupe,
  listes: { cotisations },
  estAdmin: true,
  anCot: () => 2026,
  moisLibres: () => false,
  groupeId: () => groupe().id,
  // The groups used here have no debutAnnee, so the start month is 0. A written change never comes
  // back into groupe either, which is why '0' stays the true month throughout the year test.
  debutAnnee: () => groupe().debutAnnee ?? 0,
  ecrire: vi.fn(),
  // Returns an array because callers spread it into the same batch as the group update. Only the
  // text and the group id are kept, so the expected journal line stays short.
  ligneJournal: (_type: string, texte: string, { groupeId = '' }) => [
    { collection: 'journal', data: { texte, groupeId } },
  ],
};
const dialogues = { dire: vi.fn(), demander: vi.fn() };
const serveur = { lire: vi.fn() };
/**
 * Shares the g.ecrire mock, so a write is counted whether a panel goes through the space or
 * through the data client.
 */
const k = { lire: vi.fn(), ecrire: g.ecrire };

function ouvrir(panneau: Parameters<typeof TestBed.createComponent>[0]) {
  const ecran = TestBed.createComponent(panneau);
  const passer = async () => {
    // Ten microtask turns let a chain of awaits finish without a timer. The render comes
    // afterwards, so that it shows the state those promises left.
    for (let tour = 0; tour < 10; tour++) await Promise.resolve();
    ecran.detectChanges();
  };
  ecran.detectChanges();
  return { vue: new EcranMonte(ecran), passer };
}

beforeEach(() => {
  // Clears recorded calls and programmed replies alike, so each test sets up the answers it needs.
  // Without it, call counts would carry over from one test to the next.
  vi.resetAllMocks();
  groupe.set({ id: 'a', nom: 'Jappo' });
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: Dialogues, useValue: dialogues },
      { provide: FonctionsServeur, useValue: serveur },
      { provide: ClientDonnees, useValue: k },
    ],
  });
});

it('un ancien accent se lit sous son nom d’aujourd’hui ; le toucher n’écrit rien', async () => {
  // 'rouge' is an accent from an older palette; the panel has to show it as Prune.
  groupe.set({ id: 'a', nom: 'Jappo', accent: 'rouge' });
  const { vue, passer } = ouvrir(Apparence);
  expect(vue.textes('[aria-checked=true]')).toEqual(['Prune']);
  vue.bouton('Prune')!.click();
  expect(g.ecrire).not.toHaveBeenCalled();

  // The refused colour must not stay selected: the choice falls back to Prune and the server's own
  // message is shown as an error.
  g.ecrire.mockRejectedValue(new ErreurApi('permission-denied', 'Refusé'));
  vue.bouton('Nuit')!.click();
  await passer();
  expect(vue.textes('[aria-checked=true]')).toEqual(['Prune']);
  expect(dialogues.dire.mock.calls).toEqual([['Refusé', true]]);
});

it('de deux couleurs touchées vite, la dernière reste', async () => {
  const { vue, passer } = ouvrir(Apparence);
  g.ecrire.mockResolvedValue(undefined);
  // No await between the clicks: Nuit leaves at once, Océan waits, and Prune takes its place
  // before the first write ends. Hence two writes for three clicks, nuit then prune.
  for (const nom of ['Nuit', 'Océan', 'Prune']) vue.bouton(nom)!.click();
  await passer();
  const ecrites = g.ecrire.mock.calls as [{ data: object }[]][];
  expect(ecrites.map(([[op]]) => op?.data)).toEqual([{ accent: 'nuit' }, { accent: 'prune' }]);
});

it('l’année ne change qu’après l’accord, quand des mois sont déjà payés', async () => {
  // undefined means the contributions are not loaded yet, which differs from an empty list.
  cotisations.docs.set(undefined);
  const { vue, passer } = ouvrir(AnneeCotisations);
  const debut = vue.hote.querySelector('select')!;
  const choisir = async (mois: string) => {
    debut.value = mois;
    debut.dispatchEvent(new Event('change'));
    await passer();
  };
  // On ne sait pas encore si des mois sont payés.
  await choisir('3');
  // Nothing was written, and the list went back to month 0 instead of keeping the refused 3.
  expect([g.ecrire.mock.calls.length, debut.value]).toEqual([0, '0']);
  // A membership card is not a paid month, so this change is written without asking.
  cotisations.docs.set([{ mois: 'Carte de membre', nature: 'carte' }]);
  await choisir('3');
  expect(g.ecrire).toHaveBeenCalledTimes(1);
  expect(dialogues.demander).not.toHaveBeenCalled();

  // An entry for a real month does count as paid, so the next change has to be confirmed first.
  cotisations.docs.set([{ mois: 'Mars' }]);
  dialogues.demander.mockResolvedValue(false);
  await choisir('9');
  // Still the single write from the previous step: answering no sends nothing and restores the
  // list.
  expect([g.ecrire.mock.calls.length, debut.value]).toEqual([1, '0']);
  // Accordé, mais pas écrit : la liste montre de nouveau le vrai mois.
  dialogues.demander.mockResolvedValue(true);
  // The 'reseau' code is what gives the connection sentence expected below.
  g.ecrire.mockRejectedValue(new ErreurApi('reseau', ''));
  await choisir('9');
  expect(debut.value).toBe('0');
  expect(dialogues.dire).toHaveBeenLastCalledWith('Pas de connexion au serveur : réessayez', true);
});

it('une couleur touchée pendant un envoi reste à son groupe, même quitté', async () => {
  const { vue, passer } = ouvrir(Apparence);
  let finir!: () => void;
  // Holds the first write open until finir is called; later calls to the mock return at once.
  g.ecrire.mockReturnValueOnce(new Promise<void>((rendre) => (finir = rendre)));
  vue.bouton('Nuit')!.click();
  vue.bouton('Prune')!.click();
  // The group changes while Nuit is being sent and Prune is waiting. Prune must still go to group
  // a, where it was chosen, and only Océan to group b.
  groupe.set({ id: 'b', nom: 'Keur Salam' });
  await passer();
  vue.bouton('Océan')!.click();
  finir();
  await passer();
  const ecrites = g.ecrire.mock.calls as [{ id: string; data: object }[]][];
  expect(ecrites.map(([[op]]) => [op?.id, op?.data])).toEqual([
    ['a', { accent: 'nuit' }],
    ['a', { accent: 'prune' }],
    ['b', { accent: 'ocean' }],
  ]);
});

it('régler un message WhatsApp écrit les quatre tels que le serveur les garde, et le note au journal du même coup', async () => {
  // The server read fails, so the panel shows no figure for the month, yet its settings must
  // remain usable.
  serveur.lire.mockRejectedValue(new ErreurApi('reseau', ''));
  // Un autre administrateur vient de couper les accès.
  k.lire.mockResolvedValue({ exists: true, version: 1, data: { whatsapp: { acces: false } } });
  const { vue, passer } = ouvrir(WhatsappGroupe);
  await passer();
  expect(vue.dit()).not.toContain('ce mois-ci');
  const bouton = vue.bouton('Reçus des versements')!;
  bouton.focus();
  bouton.click();
  TestBed.tick();
  // Éteint pendant l'envoi, il perdrait le focus.
  expect([bouton.disabled, bouton.ariaDisabled]).toEqual([false, 'true']);
  await passer();
  // One call holding both operations, so the setting and its journal line succeed or fail
  // together. acces stays false because it comes from the fresh read, recus is the one switched
  // on, and the two others are filled in as false.
  const [[ops]] = g.ecrire.mock.calls as [[{ data: object }[]]];
  expect(ops.map(({ data }) => data)).toEqual([
    { whatsapp: { acces: false, recus: true, rappels: false, waveRefuse: false } },
    { texte: 'Messages WhatsApp — Reçus des versements : activé', groupeId: 'a' },
  ]);
});
