/*
 * Checks how password requests are announced, filtered, sent and refused, on a test record opened
 * for member m1. The helper builds DemandesMdp inside that record's injection context and runs its
 * effects; tests then answer the watched lists or the server calls, and read the signals or the
 * current notice. Teardown resets the test bed, stubbed globals and spies between cases.
 */
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { AvisCourant } from '@commun/kit/avis';
import { actionsDemandeMdp } from '@commun/regles/acces/demandes-mdp';
import { FicheOuverte } from '../fiche/essais/fiche-ouverte';
import { DemandesMdp } from './demandes-mdp';

/**
 * The id also serves as uid and last name, so m2 reads "Modou m2" in the expected texts. Expiry is
 * one minute ahead, which keeps the request current during a test.
 */
const demande = (id: string, champs = {}) => ({
  id,
  uid: id,
  prenom: 'Modou',
  nom: id,
  statut: 'attente',
  tel: '77 123 45 67',
  creeMs: 1,
  expireMs: Date.now() + 60_000,
  ...champs,
});

afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

async function suivre(role: 'tresorier' | 'superviseur' = 'tresorier') {
  const fiche = await FicheOuverte.de('m1', { role, membres: [{ id: 'm1', prenom: 'Modou' }] });
  const demandes = TestBed.runInInjectionContext(() => new DemandesMdp());
  // Runs the constructor's effect once before a list has been answered.
  TestBed.tick();
  return { fiche, demandes, avis: () => TestBed.inject(AvisCourant).avis()?.texte };
}

it('annonce celles qui arrivent, pas celles qui étaient là', async () => {
  const { fiche, demandes, avis } = await suivre();
  fiche.repondre('demandesMdp', [demande('m1')]);
  expect([demandes.nb(), avis()]).toEqual([1, undefined]);
  // Of the three, m1 is known from the first answer and awa is left out, so m2 gives the notice
  // and the count is 2.
  fiche.repondre('demandesMdp', [demande('m1'), demande('m2'), demande('awa')]);
  expect(avis()).toBe('Modou m2 a oublié son mot de passe : envoyez-lui un lien');
  // La sienne ne se montre pas à elle-même.
  expect(demandes.nb()).toBe(2);
});

it('n’annonce pas comme nouvelles celles d’une liste d’abord refusée', async () => {
  const { fiche, demandes, avis } = await suivre();
  // While the list is in error nothing is recorded as seen. Had the refusal counted as an empty
  // first list, m1 would be announced as new afterwards.
  fiche.suivis.de('demandesMdp')[0]!.refuser(new ErreurApi('reseau', 'Coupure'));
  TestBed.tick();
  fiche.repondre('demandesMdp', [demande('m1')]);
  expect([demandes.nb(), avis()]).toEqual([1, undefined]);
});

it('suit la fiche du membre : le numéro ajouté depuis mène à « Envoyer », et qui est supprimé s’en va', async () => {
  const { fiche, demandes } = await suivre();
  fiche.repondre('demandesMdp', [demande('m1', { tel: null }), demande('m2')]);
  const proposees = () => demandes.visibles().map((d) => actionsDemandeMdp(d).envoyer);
  expect(proposees()).toEqual([null, 'Envoyer le lien par WhatsApp']);
  const modou = { id: 'm1', prenom: 'Modou', tel: '771234567' };
  // The requests themselves do not change here: the member list alone gives m1 a number and
  // removes the request of m2.
  fiche.repondre('members', [modou, { id: 'm2', supprime: true }]);
  expect(proposees()).toEqual(['Envoyer le lien par WhatsApp']);
  expect(demandes.nb()).toBe(1);
});

it('un échec se dit, referme la fenêtre de WhatsApp et laisse la demande', async () => {
  const { fiche, demandes } = await suivre();
  // Stands in for the window that open returns. Its opener starts as an object, so the final null
  // check proves that the link was cut.
  const fenetre = {
    opener: {},
    document: document.implementation.createHTMLDocument(),
    location: { replace: vi.fn() },
    close: vi.fn(),
  };
  vi.stubGlobal('open', () => fenetre);
  const erreur = 'Cette demande a expiré, ou a déjà été traitée';
  fiche.serveur.reponses['mdp-oublie'] = () => [409, { code: 'demande-traitee', erreur }];
  expect(await demandes.envoyer(demande('m1') as never)).toBe(false);
  expect([demandes.erreur(), demandes.enCours()]).toEqual([erreur, null]);
  expect(fenetre.close).toHaveBeenCalled();

  fiche.serveur.reponses['mdp-oublie'] = () => [
    200,
    { numero: '221771234567', prenom: 'Modou', lien: 'https://exemple.sn/reinit/x' },
  ];
  expect(await demandes.envoyer(demande('m1') as never)).toBe(true);
  // The number comes from the server's reply. Being the first recorded call, it also shows that
  // the failed attempt navigated nowhere.
  expect(fenetre.location.replace.mock.calls[0]?.[0]).toContain('wa.me/221771234567');
  expect(fenetre.opener).toBeNull();
});

it('un superviseur n’en suit aucune', async () => {
  const { fiche, demandes } = await suivre('superviseur');
  // Not merely hidden: the list is not even subscribed to for this role.
  expect(fiche.suivis.de('demandesMdp')).toEqual([]);
  expect(demandes.nb()).toBe(0);
});

it.each([
  [{ auJournal: true }, []],
  [{}, ['Demande de mot de passe de Modou m1 refusée']],
])('un refus que le serveur dit noter ainsi, %o, s’écrit ici : %s', async (recu, lignes) => {
  const { fiche, demandes } = await suivre();
  fiche.serveur.reponses['mdp-oublie'] = () => [200, recu];
  expect(await demandes.refuser(demande('m1') as never)).toBe(true);
  // refuser does not wait for the journal write, so the test polls until the expected number of
  // lines is there; with none expected it goes on at once.
  await vi.waitUntil(() => fiche.ecrits('journal').length === lignes.length);
  expect(fiche.ecrits('journal').map(({ texte }) => texte)).toEqual(lignes);
});
