/*
 * Tests the notification component against a hand-made ServiceRappels, with the confirmation
 * dialog answered yes at once. A shared helper performs one send and returns the message shown,
 * the question asked and the note the component built for the log. The tests vary who is ticked,
 * how the send ends, and what changes while the question is open.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { Dialogues } from '@commun/kit/dialogues';
import type { Membre } from '@commun/regles/enregistrements';
import { ErreurFonctionRappel } from '../envoi-rappels';
import { type NoteEnvoi, ServiceRappels } from './service-rappels';
import { WaNotification } from './wa-notification';

/**
 * The id doubles as first name, so the full name expected for the first one is "awa Diop".
 */
const membres = ['awa', 'binta', 'cheikh'].map((id) => ({ id, prenom: id, nom: 'Diop' }));

/**
 * Envoie à ces membres, et rend ce qui est dit, puis ce que retiendront le journal et les envois.
 * `obstacle` : ce qui survient pendant la question.
 */
async function envoyer(
  coches: string[],
  notifier: () => Promise<unknown>,
  { connus = true, obstacle = '' } = {},
) {
  const groupeId = signal('g');
  const dire = vi.fn();
  // Stays undefined if the component stops before sending, so the note returned by the helper has
  // a value only in tests where the send is reached.
  let note: NoteEnvoi | undefined;
  const c = {
    bloque: signal(false),
    obstacle: signal(''),
    imagePermise: signal(false),
    imageActive: signal(null),
    destinataires: signal(membres),
    coches: signal(membres.filter((m) => coches.includes(m.id))),
    appareilsConnus: signal(connus),
    appareils: signal(new Set(['awa'])),
    modeleNom: () => 'Carte',
    destNom: () => 'En retard',
    texte: () => '{prenom} !',
    e: { groupeId },
    // Stands in for the real send: it calls the component's note builder with the members sent to,
    // keeps the result for the assertions, then ends as the test's own notifier does.
    notifier(envoyes: Membre[], noter: (pour: readonly Membre[]) => NoteEnvoi) {
      note = noter(envoyes);
      return notifier();
    },
  };
  const demander = vi.fn((_question: unknown) => {
    // The obstacle appears while the question is pending, before the yes is returned, so the
    // component must look at it again after the answer.
    c.obstacle.set(obstacle);
    return Promise.resolve(true);
  });
  TestBed.configureTestingModule({
    providers: [
      { provide: ServiceRappels, useValue: c },
      { provide: Dialogues, useValue: { dire, demander } },
    ],
  });
  const ecran = TestBed.createComponent(WaNotification);
  await ecran.componentInstance.notifier();
  const question = (demander.mock.calls[0]?.[0] as { texte: string }).texte;
  // The first call to the dialog's dire, as its argument list: a success has the text alone, a
  // failure has true after it.
  return { dit: dire.mock.calls[0], question, note: note! };
}

it('retient à qui va un envoi à un seul, et le choix d’un envoi à tous', async () => {
  const resultat = { notifies: 1, echecs: 0, envoiId: 'e', image: false };
  const seul = await envoyer(['awa'], () => Promise.resolve(resultat));
  expect(seul.dit).toEqual(['Notification envoyée à 1 membre']);
  const cible = { id: 'awa', nom: 'awa Diop' };
  expect(seul.note).toMatchObject({ cible, nb: 1, portee: 'individuel' });

  // Needed between two sends in one test, because TestBed refuses new providers once a component
  // has been created.
  TestBed.resetTestingModule();
  const { note } = await envoyer(['awa', 'binta', 'cheikh'], () => Promise.resolve(resultat));
  // The group line keeps the two counts apart: 3 members were sent the message, while the 1 passed
  // in is the number alerted on their phone.
  expect(note.ligne(1)).toMatch(/à 3 membres \(1 alerté sur leur téléphone\) \(En retard\)$/);
  // The note keeps the text with its {prenom} placeholder rather than one member's version, and
  // has no single target.
  expect(note).toMatchObject({ texte: '{prenom} !', cible: null, nb: 3, portee: 'groupe' });
});

it('dit que les messages sont déposés quand les téléphones n’ont pas sonné, et rien d’un envoi refusé', async () => {
  const deux = ['awa', 'binta'];
  // This error type means the messages were stored but the phone alert failed, so the wording must
  // differ from the plain API refusal tested below.
  const muet = await envoyer(deux, () => Promise.reject(new ErreurFonctionRappel('Panne', 'e2')));
  expect(muet.dit).toEqual([expect.stringContaining("n'a pas pu partir"), true]);

  TestBed.resetTestingModule();
  const refus = await envoyer(deux, () =>
    Promise.reject(new ErreurApi('permission-denied', 'Non')),
  );
  expect(refus.dit).toEqual([expect.stringMatching(/^Accès refusé/), true]);
});

it('n’envoie rien d’un événement annulé pendant la question', async () => {
  const notifier = vi.fn();
  await envoyer(['awa'], notifier, { obstacle: 'Aucun événement à venir' });
  // The dialog still answers yes here, so it is the obstacle set during the question that must
  // hold back the send.
  expect(notifier).not.toHaveBeenCalled();
});

it('ne dit de personne qu’il a coupé ses notifications tant qu’on ne le sait pas', async () => {
  const resultat = { notifies: 1, echecs: 0, envoiId: 'e', image: false };
  const deux = ['awa', 'binta'];
  const connus = await envoyer(deux, () => Promise.resolve(resultat));
  // Of the two ticked, awa has a device and binta does not, hence the count of 1.
  expect(connus.question).toContain("1 n'a pas activé les notifications");
  TestBed.resetTestingModule();
  // Same members and devices, but the device list is marked as not yet known, so the absence of
  // binta from it proves nothing and the question must not mention it.
  const inconnus = await envoyer(deux, () => Promise.resolve(resultat), { connus: false });
  expect(inconnus.question).not.toContain('pas activé');
});
