/*
 * Runs DonneesPerso against a fake server and a fake open group, to check what it writes and when
 * it refuses. Each test supplies its own ecrire and appel, then inspects the batches sent. The
 * first follows a linked withdrawal and entry through a lost response, an edit and a conflict; the
 * second protects a business already set up elsewhere.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { listeTenue } from '@commun/donnees/essais/liste-tenue';
import type { OperationEcriture, SpecDocument } from '@commun/regles/documents';
import { businessVide } from '@commun/regles/perso/business';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { DonneesPerso } from './donnees-perso';

afterEach(() => vi.useRealTimers());

/**
 * serveur supplies the calls a test cares about. ecouterFicheSelon comes after the spread, so the
 * business is « Wax Awa » in both tests.
 */
function monter(serveur: object): DonneesPerso {
  const liste = listeTenue([]);
  const k = {
    session: () => ({ uid: 'awa' }),
    ecouterSelon: () => liste,
    ...serveur,
    ecouterFicheSelon: () => ({ ...liste, docs: signal([{ id: 'g', nom: 'Wax Awa' }]) }),
  };
  const g = {
    uid: 'awa',
    estAdmin: true,
    groupeId: signal('g'),
    groupe: signal({}),
    fonctions: signal({ financesPerso: true, business: true }),
    lectureSeule: signal(false),
    listes: { membresTous: liste },
  };
  TestBed.configureTestingModule({
    providers: [
      DonneesPerso,
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: k },
    ],
  });
  return TestBed.inject(DonneesPerso);
}

it('verse le retrait et son entrée dans un même lot, une seule fois malgré une réponse perdue', async () => {
  vi.useFakeTimers();
  // Keyed by collection and id, like a server: writing the same record twice leaves one entry.
  const gardes = new Map<string, OperationEcriture>();
  const lots: OperationEcriture[][] = [];
  const ecrire = (ops: OperationEcriture[]) => {
    lots.push(ops);
    for (const op of ops) gardes.set(`${op.collection}/${op.id}`, op);
    // The first batch is stored above and then rejected, as when a write arrives but its response
    // is lost.
    return lots.length === 1 ? Promise.reject(erreurReseau()) : Promise.resolve();
  };
  const lire = (_: string, __: string, { collection, id }: SpecDocument) => {
    const garde = gardes.get(`${collection}/${id}`);
    return Promise.resolve({ exists: !!garde, version: 1, data: garde?.data ?? {} });
  };
  const d = monter({ ecrire, appel: lire });

  const verse = d.verserDansFinances(20_000, '2026-03-08', '', {});
  // Moves the fake clock past the wait before the second attempt; without it the promise would
  // stay pending.
  await vi.advanceTimersByTimeAsync(1_500);
  await verse;

  // Two batches went out, yet two records remain, not four: the retry reused the same ids.
  expect(lots).toHaveLength(2);
  expect([...gardes.values()]).toMatchObject([
    { collection: 'operationsBusiness', creer: true, data: { type: 'retrait', montant: 20_000 } },
    {
      collection: 'financesPerso',
      creer: true,
      data: { sens: 'entree', montant: 20_000, libelle: 'Retrait de Wax Awa' },
    },
  ]);
  const [retrait, entree] = [...gardes.values()];
  // Each record's lien holds the other's id, which lets later changes reach both.
  expect([retrait!.data!['lien'], entree!.data!['lien']]).toEqual([entree!.id, retrait!.id]);

  const vu = { id: entree!.id, lien: retrait!.id, groupeId: 'g' };
  const saisie = { montant: 25_000, categorie: 'Business', libelle: '', date: '2026-03-09' };
  // The form asks for a « depense », but a linked movement must stay an « entree ».
  await d.modifierMouvement(vu, { sens: 'depense', ...saisie });
  expect(lots[2]).toMatchObject([
    { id: entree!.id, type: 'update', data: { sens: 'entree', montant: 25_000 } },
    { id: retrait!.id, type: 'update', data: { montant: 25_000, date: '2026-03-09' } },
  ]);

  // La feuille d'un autre appareil, ouverte avant ce changement, ne le défait pas.
  const ailleurs = { ...vu, majLe: 1 };
  // The stored majLe, 2, is neither the 1 this sheet saw nor a time sent from here, so the change
  // must be refused.
  gardes.set(`financesPerso/${vu.id}`, { ...entree!, data: { majLe: 2 } });
  const change = d.modifierMouvement(ailleurs, { sens: 'entree', ...saisie });
  await expect(change).rejects.toThrow('rouvrez-le');
  // Still three: the refusal came before any write.
  expect(lots).toHaveLength(3);
});

it('ne remplace jamais un commerce qu’un autre appareil vient de mettre en place', async () => {
  const ecrire = vi.fn<() => Promise<void>>();
  const garde = { exists: true, version: 3, data: { nom: 'Wax Awa', configureLe: 5 } };
  // The stored business has a configureLe and another name, so it cannot pass for an earlier send
  // of the same form.
  const d = monter({ ecrire, appel: () => Promise.resolve(garde) });
  const saisie = { ...businessVide(), nom: 'Autre boutique', activite: 'Commerce' };
  await expect(d.enregistrerBusiness(saisie, true)).rejects.toThrow('déjà en place');
  expect(ecrire).not.toHaveBeenCalled();
});
