/*
 * Mounts the sent-messages page on a hand-made EspaceGestion and a test server holding one sending
 * to 500 members, then reads the rendered screen and the stored documents. The list of sendings is
 * known from the start, whereas the members' messages stay unknown until a test sets
 * `rappels.docs`. One test covers read counts and opening, the other a deletion cut halfway and
 * then repeated.
 */
import { signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import { ServeurDocuments } from '@commun/donnees/essais/serveur-documents';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs, DocAvecId } from '@commun/regles/documents';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Envois } from './envois';

const MIDI = Date.UTC(2026, 5, 10, 12);

let serveur: ServeurDocuments;
let fixture: ComponentFixture<Envois>;
let rappels: ReturnType<typeof listeTenue<DocAvecId>>;

async function monter(role = { estAdmin: true }): Promise<EcranMonte> {
  const envois = listeTenue(serveur.de('messagesEnvoyes'));
  rappels = listeTenue();
  const g = {
    ...role,
    uid: 'awa',
    lectureSeule: signal(false),
    groupeId: signal('g'),
    minute: signal(MIDI),
    envois: envois.docs,
    listes: { envois },
    ligneJournal: (type: string, texte: string, complement: Champs) => [
      { collection: 'journal', id: 'j', type: 'set', data: { type, texte, ...complement } },
    ],
    // Answers with the same list whatever collection is asked for; the tests fill it by hand.
    parGroupe: () => rappels,
    ecrire: serveur.ecrire,
  };
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: serveur },
    ],
  });
  fixture = TestBed.createComponent(Envois);
  await fixture.whenStable();
  return new EcranMonte(fixture);
}

const poser = (collection: string, id: string, data: Champs) =>
  serveur.ecrire([{ collection, id, type: 'set', data: { groupeId: 'g', ...data } }]);

beforeEach(async () => {
  serveur = new ServeurDocuments();
  const le = { __ts: MIDI - 3_600_000 };
  await poser('messagesEnvoyes', 'e', {
    type: 'rappel',
    titre: 'Retard',
    texte: 'Bonjour',
    nb: 500,
    portee: 'groupe',
    envoiId: 'v',
    par: 'modou',
    parNom: 'Modou',
    le,
  });
  await poser('rappelsEnvois', 'v', {});
  // Only r0 and r1 are read, which gives the 2/500 expected on screen.
  for (let i = 0; i < 500; i++) await poser('rappels', `r${i}`, { envoiId: 'v', lu: i < 2 });
});
// Dialogs are searched in the whole document, so one left behind could receive the next test's
// click.
afterEach(() => document.querySelectorAll('w-boites').forEach((boites) => boites.remove()));

const confirmer = async () => {
  await fixture.whenStable();
  const boutons = [...document.querySelectorAll<HTMLButtonElement>('w-boites button')];
  boutons.find((b) => b.textContent.includes('Supprimer partout'))!.click();
};

it('dit qui a lu une fois les boites connues, et retient ce qu’on ouvre', async () => {
  const ecran = await monter();
  expect(ecran.dit()).toContain('500 membres · envoi groupé');
  expect(ecran.hote.querySelector('.lecture')).toBeNull();
  rappels.docs.set(serveur.de('rappels'));
  await fixture.whenStable();
  expect(ecran.textes('.lecture')).toEqual(['2/500']);
  expect(ecran.hote.querySelector('.neuf')).not.toBeNull();
  ecran.bouton('Retard')!.click();
  await fixture.whenStable();
  expect(ecran.hote.querySelector('.neuf')).toBeNull();
  // The test server stores the arrayUnion marker as it came, without merging it into a list.
  expect(serveur.de('messagesEnvoyes')[0]?.['vuPar']).toEqual({ __fv: 'arrayUnion', v: ['awa'] });
});

it('supprime partout, et peut recommencer après une coupure au milieu', async () => {
  const ecran = await monter();
  rappels.docs.set(serveur.de('rappels'));
  await fixture.whenStable();
  ecran.bouton('Retard')!.click();
  await vi.waitUntil(() => ecran.bouton('Supprimer partout'));
  // The write that marks the message as opened must land first, or it would shift the rank of the
  // planned failure.
  await vi.waitUntil(() => serveur.de('messagesEnvoyes')[0]?.['vuPar']);
  // Ranks count the writes since the server was created, setup included, so the failure is aimed
  // from the current count: it hits the second write of the deletion.
  serveur.pannes = { [serveur.lots.length + 2]: 'coupure' };
  ecran.bouton('Supprimer partout')!.click();
  await confirmer();
  // The first write took 400 of the 500 messages before the second was cut.
  await vi.waitUntil(() => serveur.de('rappels').length === 100);
  await vi.waitUntil(() => !ecran.hote.querySelector('.retire'));
  // The line of the sending is still there to start again from, and nothing is logged for half a
  // deletion.
  expect(serveur.de('messagesEnvoyes')).toHaveLength(1);
  expect(serveur.de('journal')).toEqual([]);

  ecran.bouton('Supprimer partout')!.click();
  await confirmer();
  await vi.waitUntil(() => serveur.de('journal').length);
  expect(['rappels', 'rappelsEnvois', 'messagesEnvoyes'].flatMap((c) => serveur.de(c))).toEqual([]);
  const texte = 'Rappel « Retard » supprimé (500 membres)';
  expect(serveur.de('journal')).toMatchObject([{ type: 'suppression', texte, cible: null }]);
});
