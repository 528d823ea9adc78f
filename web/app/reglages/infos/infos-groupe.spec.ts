/*
 * Tests the group information screen through its fields: typing, leaving a field, pressing the
 * button, and changes arriving from elsewhere. The group and the starting password are signals, so
 * a test can play another device by setting them. Time is fake and saves are mocks, which lets a
 * test hold a save open and act in the meantime. The data passed to g.ecrire shows which fields
 * were written, and for which group.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { OperationEcriture } from '@commun/regles/documents';
import type { Groupe } from '@commun/regles/enregistrements';
import { vi } from 'vitest';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { IconesGroupe } from '../../plateforme/icones-groupe';
import { InfosGroupe } from './infos-groupe';

const DEPART: Groupe = { id: 'a', nom: 'Jappo', prixCarte: 2000, jourLimite: 5 };
const groupe = signal<Groupe>(DEPART);
const g = {
  groupe,
  // Derived from the same signal as the group, so a single set() switches both together.
  groupeId: () => groupe().id,
  uid: 'moi',
  estAdmin: true,
  lectureSeuleRole: false,
  // The second group is there for the duplicate name case.
  groupes: () => [DEPART, { id: 'b', nom: 'Keur Salam' }],
  fonctions: () => ({ carteMembre: true }),
  journaliser: vi.fn(),
  ligneJournal: (_type: string, texte: string) => [{ collection: 'journal', data: { texte } }],
  ecrire: vi.fn<(ops: OperationEcriture[]) => Promise<void>>(),
};
const dialogues = { dire: vi.fn() };
const serveur = { agir: vi.fn() };
const depart = signal<{ id: string; mdp: string } | null | undefined>(undefined);
/**
 * Two sources for the password: lire answers the one-time read, while ecouterDocSelon returns the
 * live signal that tests change.
 */
const k = { lire: vi.fn(), ecouterDocSelon: () => depart };

function ouvrir() {
  const ecran = TestBed.createComponent(InfosGroupe);
  const vue = new EcranMonte(ecran);
  const passer = async () => {
    // One millisecond fires the zero-delay timers and lets settled promises run their
    // continuations; the screen is then rendered with the result.
    await vi.advanceTimersByTimeAsync(1);
    ecran.detectChanges();
  };
  const quitter = async (id: string, valeur: string) => {
    vue.taper({ [id]: valeur });
    // Typing alone does not save. The change event is what tells the screen that the field was
    // left.
    vue.champ(id).dispatchEvent(new Event('change'));
    await passer();
  };
  ecran.detectChanges();
  return { vue, passer, quitter, fermer: () => ecran.destroy() };
}

beforeEach(() => {
  vi.useFakeTimers();
  // Comes before the default answers below, since it would wipe them.
  vi.resetAllMocks();
  groupe.set(DEPART);
  depart.set(undefined);
  g.ecrire.mockResolvedValue();
  // With zero accounts changed, MdpNouveaux shows no message and logs nothing, so it adds no noise
  // to tests about something else.
  serveur.agir.mockResolvedValue({ ok: true, appliques: 0 });
  k.lire.mockResolvedValue({ exists: true, data: { mdp: 'dahira2026' } });
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: Dialogues, useValue: dialogues },
      { provide: FonctionsServeur, useValue: serveur },
      { provide: ClientDonnees, useValue: k },
      { provide: IconesGroupe, useValue: { verifies: new Set() } },
    ],
  });
});
afterEach(() => vi.useRealTimers());

it('le nom tapé avant l’arrivée du mot de passe s’enregistre, sans y toucher', async () => {
  let arriver!: (lu: unknown) => void;
  // The read stays pending until arriver() is called, so that the name is typed before the
  // password is known.
  k.lire.mockReturnValue(new Promise((rendre) => (arriver = rendre)));
  const { vue, passer, quitter } = ouvrir();
  vue.taper({ cfg_nom: 'Jappo bi' });
  arriver({ exists: true, data: { mdp: 'dahira2026' } });
  await passer();
  await quitter('cfg_nom', 'Jappo bi');
  expect(vue.dit()).toContain('✓ Enregistré automatiquement');
  expect(vue.champ('cfg_mdpDefaut').value).toBe('dahira2026');
  // flat(2) removes the call and argument levels, leaving the operations themselves. No
  // 'motsDePasse' among them proves that the password was not written.
  expect(g.ecrire.mock.calls.flat(2).map(({ collection }) => collection)).toEqual([
    'groupes',
    'journal',
  ]);
  expect(serveur.agir).not.toHaveBeenCalled();
});

it('suit le mot de passe de départ changé sur un autre appareil, sauf pendant qu’on en tape un', async () => {
  const { vue, passer } = ouvrir();
  await passer();
  const champ = vue.champ('cfg_mdpDefaut');
  // The id has to match the displayed group, otherwise the value is ignored.
  depart.set({ id: 'groupe_a', mdp: 'nouveau2026' });
  await passer();
  expect(champ.value).toBe('nouveau2026');
  vue.taper({ cfg_mdpDefaut: 'le mien' });
  depart.set({ id: 'groupe_a', mdp: 'encore2026' });
  await passer();
  expect(champ.value).toBe('le mien');
});

it('quitter un champ n’écrase pas le jour qu’un autre appareil vient de changer', async () => {
  const { vue, passer, quitter } = ouvrir();
  vue.taper({ cfg_nom: 'Jappo bi' });
  // The other device changes the name as well: the typed name must win, and the new day must not
  // be sent back.
  groupe.set({ ...DEPART, nom: 'Autre', jourLimite: 12 });
  await passer();
  await quitter('cfg_nom', 'Jappo bi');
  // Sa fiche a pu ne pas encore arriver ici : seul ce qui fut tapé s'écrit.
  expect(g.ecrire.mock.calls.flat(2)[0]?.data).toEqual({ nom: 'Jappo bi' });
});

it('ce qui change pendant un envoi part aussi, même le groupe ou la page quittés', async () => {
  const { passer, quitter, fermer } = ouvrir();
  await passer();
  const finir: (() => void)[] = [];
  // Each save stays open until its own function in finir is called.
  g.ecrire.mockImplementation(() => new Promise((rendre) => finir.push(rendre)));
  await quitter('cfg_nom', 'Jappo bi');
  await quitter('cfg_prixCarte', '3000');
  // The price was asked for while the first save was open. Leaving the group sets it aside for
  // group a, together with the name, which still counts as typed because its save has not
  // finished.
  groupe.set({ ...DEPART, id: 'c', nom: 'Xaalis' });
  await passer();
  await quitter('cfg_jourLimite', '9');
  // The day typed in group c is also waiting, and destroying the page sets it aside in turn.
  fermer();
  // Saves run one after another: finishing one starts the next, so finir[1] does not exist until
  // finir[0] has been called.
  for (let envoi = 0; envoi < 3; envoi++) {
    finir[envoi]!();
    await vi.advanceTimersByTimeAsync(1);
  }
  const ecrites = g.ecrire.mock.calls.map(([[op]]) => [op?.id, op?.data]);
  expect(ecrites).toEqual([
    ['a', { nom: 'Jappo bi' }],
    ['a', { nom: 'Jappo bi', prixCarte: 3000 }],
    ['c', { jourLimite: 9 }],
  ]);
});

// Each value breaks one rule: the name equals 'Keur Salam' once trimmed and lowercased, an empty
// price parses to NaN, 29 is above 28, and 'court7' has only 6 characters.
it.each([
  { champ: 'cfg_nom', valeur: ' keur salam ', dit: 'Un autre groupe porte déjà ce nom' },
  { champ: 'cfg_prixCarte', valeur: '', dit: 'Saisissez le prix de la carte de membre' },
  { champ: 'cfg_jourLimite', valeur: '29', dit: 'un jour de 1 à 28' },
  { champ: 'cfg_mdpDefaut', valeur: 'court7', dit: 'Mot de passe par défaut : 8 caractères' },
])('$champ « $valeur » est refusé : $dit', async ({ champ, valeur, dit }) => {
  const { vue, passer, quitter } = ouvrir();
  await passer();
  await quitter(champ, valeur);
  expect(vue.dit()).toContain(dit);
  expect(g.ecrire).not.toHaveBeenCalled();
});

it('le bouton touché en quittant un champ enregistre aussi, et donne le mot de passe', async () => {
  const { vue, passer } = ouvrir();
  await passer();
  let finir!: () => void;
  // Only the first save is held open; the later one uses the default answer set in beforeEach.
  g.ecrire.mockReturnValueOnce(new Promise((rendre) => (finir = rendre)));
  vue.taper({ cfg_prixCarte: '3000' });
  vue.champ('cfg_prixCarte').dispatchEvent(new Event('change'));
  await passer();
  // The automatic save is still running, so this press is remembered and carried out after it.
  vue.bouton('Enregistrer les infos')!.click();
  // The first answer leaves 5 accounts, which calls for a second request; that one leaves 0. The
  // total announced is 20 + 5 = 25.
  serveur.agir
    .mockResolvedValueOnce({ ok: true, appliques: 20, traites: 20, reste: 5 })
    .mockResolvedValueOnce({ ok: true, appliques: 5, traites: 5, reste: 0 });
  finir();
  await passer();
  await passer();
  // Le bouton n'avait plus rien à écrire, que sa ligne au journal.
  expect(g.ecrire.mock.calls.map((lot) => lot.flat().map(({ collection }) => collection))).toEqual([
    ['groupes', 'journal'],
    ['journal'],
  ]);
  expect(dialogues.dire).toHaveBeenLastCalledWith(
    'Mot de passe par défaut donné à 25 comptes jamais connectés',
  );
});
