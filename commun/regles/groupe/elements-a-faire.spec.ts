/*
 * Runs `elementsAFaire` on a table of situations and compares the lines it returns, in order, with
 * the expected ones. Each case replaces just the sources it is about, on top of `RIEN`, and the
 * clock is fixed at `MAINTENANT`. A separate test covers the signature of an announcement, on
 * which its read state depends.
 */
import { type SourcesAFaire, elementsAFaire } from './elements-a-faire.ts';

const HEURE_MS = 3_600_000;
/**
 * Far enough from zero for a case to go back 72 hours and still have a positive time.
 */
const MAINTENANT = 100 * HEURE_MS;
const RIEN: SourcesAFaire = {
  avecMembres: true,
  charges: [],
  autresGroupes: [],
  comptesAilleurs: [],
  avisWonsara: [],
  paiements: { attente: 0, decides: 0, nonLus: 0, nouveauMs: 0, derniereDecision: '' },
  contestes: [],
  annonces: [],
  prets: [],
  mdp: 0,
  adhesions: [],
  reactivations: [],
  demandes: [],
  retard: 0,
};
/**
 * The merge is shallow: a case that changes one field of `paiements` must spread `RIEN.paiements`
 * itself, or the other counters would be lost.
 */
const lignes = (sources: Partial<SourcesAFaire>) =>
  elementsAFaire({ ...RIEN, ...sources }, MAINTENANT);

// The two cases on payment methods frame the limit: a change 24 hours old is shown, one exactly 72
// hours old no longer is.
it.each<{ cas: string; sources: Partial<SourcesAFaire>; attendu: object[] }>([
  { cas: 'rien', sources: {}, attendu: [] },
  {
    cas: 'des paiements attendent, tous vus',
    sources: { paiements: { ...RIEN.paiements, attente: 2 } },
    attendu: [
      { titre: '2 paiements Wave / Orange Money à vérifier', bouton: 'Vérifier', lu: true },
    ],
  },
  {
    cas: 'un autre a décidé',
    sources: {
      paiements: { ...RIEN.paiements, decides: 1, nonLus: 1, derniereDecision: 'Validé' },
    },
    attendu: [
      { titre: 'Paiements Wave / Orange Money vérifiés', detail: 'Validé', bouton: 'Voir' },
    ],
  },
  {
    cas: 'les moyens de paiement ont changé hier',
    sources: { changementMoyens: { le: MAINTENANT - 24 * HEURE_MS, nb: 2 } },
    attendu: [{ detail: 'Par un administrateur, 2 changements : vérifiez les numéros et liens' }],
  },
  {
    cas: 'ils ont changé il y a trois jours',
    sources: { changementMoyens: { le: MAINTENANT - 72 * HEURE_MS } },
    attendu: [],
  },
  {
    cas: 'seuls les autres groupes qui attendent',
    sources: {
      autresGroupes: [
        { uid: 'a', groupeId: 'x' },
        { uid: 'b', groupeId: 'asc', groupeNom: 'ASC', wavesAVerifier: 1 },
        // Un même compte peut tenir deux groupes.
        { uid: 'b', groupeId: 'gie', groupeNom: 'GIE', wavesAVerifier: 2 },
      ],
    },
    attendu: [
      { cle: 'paiements-wave-b-asc', titre: '1 paiement Wave à vérifier · ASC', groupeId: 'asc' },
      { cle: 'paiements-wave-b-gie', titre: '2 paiements Wave à vérifier · GIE', groupeId: 'gie' },
    ],
  },
  {
    cas: 'un compte créé ailleurs, sans matricule connu',
    sources: { comptesAilleurs: [{ id: 'r', groupeNom: '', code: '', lu: false }] },
    attendu: [
      {
        titre: 'Compte créé pour vous · autre groupe',
        detail: 'reconnectez-vous avec, ou ajoutez-le à vos groupes',
      },
    ],
  },
  {
    cas: 'ce qui concerne les membres, dans l’ordre',
    sources: { adhesions: ['a'], reactivations: ['b', 'c'], demandes: ['d'], retard: 3 },
    attendu: [
      { titre: '1 inscription à accepter' },
      { titre: '2 demandes de réintégration' },
      { titre: '1 demande de cotisation mensuelle' },
      { titre: '3 membres en retard' },
    ],
  },
  {
    cas: 'personne dans un espace personnel',
    sources: { avecMembres: false, adhesions: ['a'], retard: 3, prets: ['p', 'q'] },
    attendu: [{ titre: '2 demandes de prêt' }],
  },
])('$cas', ({ sources, attendu }) => {
  const recus = lignes(sources);
  // The count is checked on its own; the next check then ignores properties that a case leaves
  // out.
  expect(recus).toHaveLength(attendu.length);
  expect(recus).toMatchObject(attendu);
});

it('garde la signature d’une annonce pendant son décompte', () => {
  // The two calls differ only by the time left. If it entered the signature, each tick would make
  // `rangerAFaire` treat the announcement as new and unread.
  const sigs = ['09:59', '09:58'].map(
    (reste) => lignes({ annonces: [{ id: 'e', nom: 'Magal', reste }] })[0]?.sig,
  );
  expect(sigs).toEqual(['annonce|Magal', 'annonce|Magal']);
});
