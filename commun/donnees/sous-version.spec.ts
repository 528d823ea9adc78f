/*
 * Checks that modifierSousVersion can be run again after a lost response: the document takes the
 * change once more, while the journal line created in the same batch stays single.
 */
import type { ClientDonnees } from './client-donnees';
import { ServeurDocuments } from './essais/serveur-documents';
import { modifierSousVersion } from './sous-version';

it('refait après une réponse perdue, change encore le document, mais ne le raconte qu’une fois', async () => {
  const serveur = new ServeurDocuments();
  const groupe = { collection: 'groupes', id: 'g' } as const;
  await serveur.ecrire([{ ...groupe, type: 'set', creer: true, data: { nom: 'Jappo' } }]);
  const data = { groupeId: 'g', texte: 'Jour limite : le 8' };
  const ligne = [{ collection: 'journal', id: 'j', type: 'set', creer: true, data }] as const;
  const changer = () =>
    modifierSousVersion(
      serveur as unknown as ClientDonnees,
      groupe,
      () => ({ jourLimite: 8 }),
      () => ligne,
    );
  serveur.pannes = { 2: 'reponse-perdue' };
  await expect(changer()).rejects.toMatchObject({ code: 'reseau' });
  // Entre les deux essais, un autre responsable l'a changé.
  await serveur.ecrire([{ ...groupe, type: 'update', data: { jourLimite: 5 } }]);
  // Line 'j' is already there, so the batch fails with 'already-exists'. The loop reads the group
  // again and writes without `ligne`, taking jourLimite from 5 back to 8.
  await changer();
  expect([serveur.de('groupes'), serveur.de('journal')]).toMatchObject([
    [{ jourLimite: 8 }],
    [data],
  ]);
});
