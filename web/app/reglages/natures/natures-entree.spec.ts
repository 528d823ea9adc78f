/*
 * Drives the real NaturesEntree component through its DOM, with the group space, the dialogues and
 * the data client replaced by fakes. Two states are kept apart on purpose: `fiche` is what the
 * server holds, `groupe` is what this device has received. A write changes only `fiche` unless a
 * test also sets `groupe`, which lets the tests play late answers, lost answers and changes from
 * elsewhere.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi, erreurReseau } from '@commun/donnees/erreur-api';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import type { Groupe, NatureEntree } from '@commun/regles/enregistrements';
import { vi } from 'vitest';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { NaturesEntree } from './natures-entree';

/**
 * With no naturesEntree saved, the screen starts from the six default natures that the counts
 * below rely on.
 */
const groupe = signal<Groupe>({ id: 'a', nom: 'Jappo' });
const g = {
  groupe,
  groupeId: () => groupe().id,
  estAdmin: true,
  // This entry travels as the second operation of the write, after the group itself.
  ligneJournal: (_type: string, texte: string) => [{ collection: 'journal', data: { texte } }],
};
const dialogues = { dire: vi.fn(), demander: vi.fn() };
/** Ce que tient le serveur ; l'essai y écrit aussi, comme le ferait un autre appareil. */
let fiche: Champs;
/**
 * `fiche` is read at call time, so each read returns the latest state, including what a test has
 * just put there.
 */
const k = {
  lire: vi.fn(() => Promise.resolve({ exists: true, data: fiche, version: 1 })),
  ecrire: vi.fn<(ops: OperationEcriture[]) => Promise<void>>(),
};
const idsEcrits = () => (fiche['naturesEntree'] as { id: string }[]).map(({ id }) => id);

function ouvrir() {
  const ecran = TestBed.createComponent(NaturesEntree);
  document.body.append(ecran.nativeElement as HTMLElement);
  const passer = async () => {
    // Saves are chains of promises; forty microtask turns let them advance without a real delay,
    // and this still works under fake timers.
    for (let tour = 0; tour < 40; tour++) await Promise.resolve();
    ecran.detectChanges();
  };
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  // Same order as a browser when an edited field is left: change, then blur. These events are only
  // dispatched, so the field keeps the real focus.
  const nommer = async (champ: HTMLInputElement, nom: string) => {
    champ.value = nom;
    champ.dispatchEvent(new Event('change'));
    champ.dispatchEvent(new Event('blur'));
    await passer();
  };
  // Looked up again at each call, since rows come and go. Despite the `!`, an absent row gives
  // null, which the tests check.
  const proposer = (nom: string) =>
    vue.hote.querySelector<HTMLButtonElement>(`[aria-label="Proposer ${nom}"]`)!;
  return { vue, passer, nommer, proposer };
}

beforeEach(() => {
  vi.clearAllMocks();
  fiche = {};
  groupe.set({ id: 'a', nom: 'Jappo' });
  k.ecrire.mockImplementation(([op]) => {
    // Only the first operation, the group, is merged; the journal entry is not stored.
    fiche = { ...fiche, ...(op as { data: Champs }).data };
    return Promise.resolve();
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: Dialogues, useValue: dialogues },
      { provide: ClientDonnees, useValue: k },
    ],
  });
});

it('deux changements rapides, et celui d’un autre appareil, restent tous', async () => {
  const { vue, nommer, proposer } = ouvrir();
  // Changed after the screen opened and without touching `groupe`: the screen does not know
  // Tombola, so it survives only if each write starts again from what the server holds.
  fiche = { naturesEntree: [{ id: 'p-abcd', nom: 'Tombola', icone: 'tag', actif: true }] };
  proposer('Dons').click();
  await nommer(vue.champ('nat_vente'), 'Vente de bissap');
  const ecrites = fiche['naturesEntree'] as { id: string; nom: string; actif: boolean }[];
  expect(ecrites.find(({ id }) => id === 'don')?.actif).toBe(false);
  expect(ecrites.find(({ id }) => id === 'vente')?.nom).toBe('Vente de bissap');
  expect(idsEcrits()).toContain('p-abcd');
  // Second operation of the first write. The « » of the message become straight quotes in the
  // journal, and the spaces inside them stay.
  expect(k.ecrire.mock.calls[0]?.[0][1]?.data).toEqual({
    texte: 'Natures des entrées : " Dons " masquée dans " Nouvelle entrée "',
  });
});

it('celle qu’un autre ajoute pendant qu’on enregistre se voit aussi', async () => {
  const { passer, proposer } = ouvrir();
  // The group received no longer matches the list our write started from, so the screen must take
  // the group's version, which holds both changes.
  k.ecrire.mockImplementationOnce(([op]) => {
    const naturesEntree = [
      ...((op as { data: Champs }).data['naturesEntree'] as NatureEntree[]),
      { id: 'p-abcd', nom: 'Tombola', icone: 'tag', actif: true },
    ] as NatureEntree[];
    // Le flux apporte les deux changements avant notre réponse.
    groupe.set({ id: 'a', nom: 'Jappo', naturesEntree });
    return Promise.resolve();
  });
  proposer('Dons').click();
  await passer();
  expect(proposer('Dons').getAttribute('aria-checked')).toBe('false');
  expect(proposer('Tombola')).not.toBeNull();
});

it('une nature s’ajoute une fois nommée ; sans nom, elle ne laisse rien', async () => {
  const { vue, passer, nommer } = ouvrir();
  const ajouter = async () => {
    vue.bouton('Ajouter une nature')!.click();
    await passer();
    return vue.hote.querySelector<HTMLInputElement>('[placeholder="Nom de la nature"]')!;
  };
  // A blank name drops the draft: six rows remain and nothing is written.
  await nommer(await ajouter(), ' ');
  expect([vue.textes('li').length, k.ecrire.mock.calls.length]).toEqual([6, 0]);

  const champ = await ajouter();
  expect(document.activeElement).toBe(champ);
  // Differs from "Dons" only by case, so it is refused, but the draft and its text stay for
  // another try.
  await nommer(champ, 'DONS');
  expect(vue.textes('[role=alert]')).toEqual(['« DONS » existe déjà.']);
  expect(champ.value).toBe('DONS');
  await nommer(champ, 'Tombola');
  expect(vue.textes('[role=alert]')).toEqual([]);
  expect(idsEcrits()).toHaveLength(7);
  expect(dialogues.dire).toHaveBeenLastCalledWith('Nature « Tombola » ajoutée');
});

it('refusé par le serveur ou par la règle, tout revient comme c’était', async () => {
  const { vue, passer, nommer, proposer } = ouvrir();
  // Rejected once only: a second attempt would succeed and keep "Aumônes", so this also checks
  // that a refusal is not retried.
  k.ecrire.mockRejectedValueOnce(new ErreurApi('permission-denied', 'Non'));
  await nommer(vue.champ('nat_don'), 'Aumônes');
  expect(vue.champ('nat_don').value).toBe('Dons');
  expect(dialogues.dire).toHaveBeenLastCalledWith(
    "Réglage réservé à l'administrateur du groupe",
    true,
  );
  const noms = ['Dépôt initial', 'Dons', 'Événement', 'Ventes', 'Locations', 'Autres'];
  // Six clicks without waiting: the saves queue up, five pass, and the sixth is refused because it
  // would leave no nature proposed.
  for (const nom of noms) proposer(nom).click();
  await passer();
  await passer();
  expect(vue.dit()).toContain('Gardez au moins une nature proposée.');
  expect(proposer('Autres').getAttribute('aria-checked')).toBe('true');
});

it('arrivé sans réponse, un changement se voit, et se refait sans « existe déjà »', async () => {
  vi.useFakeTimers();
  const { vue, passer, nommer } = ouvrir();
  vue.bouton('Ajouter une nature')!.click();
  await passer();
  // The write reaches the server and the group comes back with it, yet the answer is lost each
  // time.
  k.ecrire.mockImplementation(([op]) => {
    fiche = { ...fiche, ...(op as { data: Champs }).data };
    groupe.set({ id: 'a', nom: 'Jappo', ...fiche });
    return Promise.reject(erreurReseau());
  });
  const champ = vue.hote.querySelector<HTMLInputElement>('[placeholder="Nom de la nature"]')!;
  await nommer(champ, 'Tombola');
  // Runs through the waits between attempts without really waiting.
  await vi.advanceTimersByTimeAsync(9_000);
  await passer();
  vi.useRealTimers();
  // The first attempt and three retries. The nature was added on the first, and seven ids rather
  // than ten show that repeating the change does not duplicate it.
  expect(k.ecrire).toHaveBeenCalledTimes(4);
  expect(idsEcrits()).toHaveLength(7);
  expect(vue.bouton('Ajouter une nature')!.disabled).toBe(false);
  expect(vue.hote.querySelector('[aria-label="Proposer Tombola"]')).not.toBeNull();
  expect(vue.textes('[role=alert]')).toEqual([]);
});
