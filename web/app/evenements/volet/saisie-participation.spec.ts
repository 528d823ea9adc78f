/*
 * Tests entering a contribution, above all what happens when a submission got no clear answer from
 * the server. The first group starts from such a failed attempt, then checks whether the next one
 * repeats the same write or adds a new one, by counting the writes sent and the distinct ids and
 * data among them. The other two tests cover the suggested amount and the member search. A bare
 * host component supplies the event signal and the injection context, and a fake server gives the
 * answers.
 */
import { Component, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { submit } from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import type { Reponse } from '@commun/donnees/essais/faux-serveur';
import type { Evenement } from '@commun/regles/enregistrements';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { SaisieParticipation } from './saisie-participation';

const MAGAL: Evenement = { id: 'magal', groupeId: 'g', nom: 'Magal', date: '2026-06-20' };

@Component({ template: '' })
class Volet {
  /**
   * A signal, so a test can change the event while the entry is in progress.
   */
  readonly evenement = signal(MAGAL);
  readonly s = new SaisieParticipation(this.evenement, new ActionEnCours());
}

// Tombé en la faisant, le serveur ne dit pas si elle est passée.
const SANS_REPONSE: Reponse = [500, { code: 'panne', erreur: 'Panne' }];

describe('une participation restée sans réponse', () => {
  let tenue: GestionTenue;
  let volet: ComponentFixture<Volet>;

  beforeEach(async () => {
    tenue = new GestionTenue();
    await tenue.ouvrir();
    tenue.remplir({ members: [{ id: 'khady', prenom: 'Khady' }], evenements: [{ ...MAGAL }] });
    tenue.serveur.reponses['bd/ecrire'] = () => SANS_REPONSE;
    volet = TestBed.createComponent(Volet);
    volet.detectChanges();
    // The first attempt is sent while the server answers 500, so its outcome stays unknown. The
    // next line restores normal answers for the test itself.
    await participer(1500);
    tenue.serveur.reponses['bd/ecrire'] = () => [200, {}];
  });
  afterEach(() => tenue.fermer());

  /** Ce que la personne lit ; vide quand c'est enregistré. */
  async function participer(montant: number): Promise<string> {
    const { s } = volet.componentInstance;
    s.taper('Khady');
    s.choisir({ id: 'khady', libelle: 'Khady' });
    // Set after the member is chosen, so the amount under test is the one submitted whatever had
    // been suggested.
    s.f.montant().value.set(montant);
    return envoyer();
  }
  async function envoyer(): Promise<string> {
    const { s } = volet.componentInstance;
    // Submits the form as it stands; called alone, it replays the last entry without touching any
    // field.
    await submit(s.f);
    return s.envoi.erreur();
  }
  function rouvrir(): void {
    // Destroying the host discards its SaisieParticipation, so what the new one knows of the
    // earlier attempt must come from outside the component.
    volet.destroy();
    volet = TestBed.createComponent(Volet);
  }
  const ecrites = (voulue: string) =>
    tenue.ecrites().filter(({ collection }) => collection === voulue);
  /** Combien de lignes au journal, et de versements, sous des ids différents. */
  const distincts = () => [
    new Set(ecrites('journal').map(({ id }) => id)).size,
    new Set(ecrites('evenements').map(({ data }) => JSON.stringify(data))).size,
  ];

  it.each([
    { cas: 'volet rouvert', montant: 1500, rouvert: true },
    { cas: 'volet rouvert', montant: 2000, rouvert: true },
    { cas: 'le même membre choisi de nouveau', montant: 1500, rouvert: false },
  ])(
    '$cas : enregistrée, elle se dit d’abord ; $montant FCFA s’y ajoutent ensuite',
    async ({ montant, rouvert }) => {
      if (rouvert) rouvrir();
      // The server now says the document exists: the attempt without an answer had in fact gone
      // through.
      tenue.serveur.reponses['bd/get'] = () => [200, { exists: true, version: 1, data: {} }];
      expect(await participer(montant)).toMatch(/^Votre saisie précédente était bien enregistrée/);
      // Still one write of each kind, the one from the setup: this submission merely reported the
      // earlier success.
      expect([ecrites('evenements').length, ecrites('rappels').length]).toEqual([1, 1]);
      expect(await participer(montant)).toBe('');
      expect([ecrites('evenements').length, ecrites('rappels').length]).toEqual([2, 2]);
      // Two ids in the journal and two different event updates: the second contribution is a new
      // one, even for the same member and amount.
      expect(distincts()).toEqual([2, 2]);
    },
  );

  it('envoyée de nouveau sans y toucher, c’est un second essai', async () => {
    // The retry succeeds with the same id and the same data as the first attempt, hence one
    // distinct value of each although two writes were sent.
    expect([await envoyer(), ...distincts()]).toEqual(['', 1, 1]);
  });

  it('annulée depuis, elle ne se dit pas enregistrée au second essai', async () => {
    const recue = { id: 'p', membreId: 'khady', montant: 1500 };
    // The contribution appears in the event, then disappears, as when someone cancels it. Change
    // detection runs after each state so that both are seen, not just the last.
    for (const contributions of [[recue], []]) {
      volet.componentInstance.evenement.set({ ...MAGAL, contributions });
      volet.detectChanges();
    }
    tenue.serveur.reponses['bd/get'] = () => [200, { exists: true, version: 1, data: {} }];
    expect(await envoyer()).toMatch(/^Votre saisie précédente était bien enregistrée/);
    // After the notice, sending again makes a new contribution with its own id; reusing the
    // earlier one would give 1 and 1.
    expect([await envoyer(), ...distincts()]).toEqual(['', 2, 2]);
  });

  it('jamais arrivée, elle repart telle quelle : les deux ne compteraient qu’une fois', async () => {
    rouvrir();
    // Here the server has no trace of the first attempt, so there is nothing to announce.
    tenue.serveur.reponses['bd/get'] = () => [200, { exists: false, version: 0, data: {} }];
    expect(await participer(1500)).toBe('');
    // Two writes were sent but they share one id and one content, so a late arrival of the first
    // would not count twice.
    expect([ecrites('evenements').length, ...distincts()]).toEqual([2, 1, 1]);
  });
});

it('un montant demandé qui change se propose aussitôt, sauf à qui a commencé sa saisie', async () => {
  const tenue = new GestionTenue();
  await tenue.ouvrir();
  const volet = TestBed.createComponent(Volet);
  const { evenement, s } = volet.componentInstance;
  const demander = (montant: number) => {
    evenement.set({ ...MAGAL, montant });
    volet.detectChanges();
    return s.f.montant().value();
  };
  // While nothing has been entered, the amount follows the event: 2500, then 4000.
  expect([demander(2500), demander(4000)]).toEqual([2500, 4000]);
  s.taper('Kha');
  // Typing part of a name counts as having begun, so 4000 stays although the event now asks for
  // 5000.
  expect(demander(5000)).toBe(4000);
  s.taper('');
  // The search text is empty again, so it is the amount set by hand that must hold against the new
  // 6000.
  s.f.montant().value.set(1000);
  expect(demander(6000)).toBe(1000);
  tenue.fermer();
});

it('deux membres du même nom se distinguent par leur numéro, qui les trouve', async () => {
  const tenue = new GestionTenue();
  await tenue.ouvrir();
  const awa = { prenom: 'Awa', nom: 'Diop' };
  const members = [
    { ...awa, id: 'a', matricule: 'M1', tel: '77 000 00 00', identifiant: 'awa.sow' },
    { ...awa, id: 'b', tel: '771234567' },
    { ...awa, id: 'c' },
  ];
  tenue.remplir({ members });
  const { s } = TestBed.createComponent(Volet).componentInstance;
  const trouves = (texte: string) => {
    s.taper(texte);
    return s.options().map(({ libelle }) => libelle);
  };
  // The label takes the matricule when there is one, even if a phone number exists, then the phone
  // number, then the name alone.
  expect(trouves('awa')).toEqual(['Awa Diop · M1', 'Awa Diop · 77 123 45 67', 'Awa Diop']);
  // Ce que sa ligne ne montre pas ne la trouve pas.
  expect(trouves('sow')).toEqual([]);
  // Digits match with or without spaces, in full or in part. The first member's phone number is
  // not on his line, so it plays no part in the search.
  expect(['771234567', '77 12'].map(trouves)).toEqual(Array(2).fill(['Awa Diop · 77 123 45 67']));
  tenue.fermer();
});
