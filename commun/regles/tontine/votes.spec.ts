/*
 * Follows a request to add participants from its ballot to what may then be changed in the
 * tontine. The helpers build one request with four voters, one yes and one no, and place it in a
 * one-tour tontine; `FIN` is the end of the vote, against which each moment is compared.
 */
import { tontineComplete, type DemandeAjout, type TourTontine } from './enregistrements.ts';
import { decompteVote, doitVoter, modeModification, seuilVote } from './votes.ts';

const FIN = 1000;
const demande = (statut: DemandeAjout['statut']): DemandeAjout => ({
  statut,
  votants: ['a', 'b', 'c', 'd'],
  votes: { a: 'oui', b: 'non' },
  expireMs: FIN,
});
const tontine = (
  statut?: DemandeAjout['statut'],
  tour?: Partial<TourTontine>,
  verrouillee = false,
) =>
  tontineComplete({
    id: 't',
    verrouillee,
    demande: statut && demande(statut),
    tours: [{ mois: '2026-03', ...tour }],
  });

it('compte les voix et la majorité', () => {
  // Even with no voters one voice is needed; 4 voters need 3, since 2 would be a tie.
  expect([0, 4, 5].map(seuilVote)).toEqual([1, 3, 3]);
  expect(decompteVote(demande('vote'))).toEqual({ oui: 1, non: 1, attente: 2, total: 4, seuil: 3 });
});

it('ne demande plus de voix à qui a répondu, ni après la fin du vote', () => {
  const t = tontine('vote');
  // 'a' has answered and 'z' is not a voter. At `FIN` exactly the vote is still open.
  expect(['a', 'c', 'z'].map((id) => doitVoter(t, id, FIN))).toEqual([false, true, false]);
  expect(doitVoter(t, 'c', FIN + 1)).toBe(false);
});

// The last case is both accepted and locked: the lock wins.
it.each([
  { cas: 'pas commencée', t: tontine(), mode: 'libre' },
  { cas: 'commencée', t: tontine(undefined, { membreId: 'a' }), mode: 'demande' },
  { cas: 'vote ouvert', t: tontine('vote', { membreId: 'a' }), mode: 'vote' },
  {
    cas: 'vote expiré',
    t: tontine('vote', { membreId: 'a' }),
    maintenant: FIN + 1,
    mode: 'demande',
  },
  { cas: 'ajout accepté', t: tontine('acceptee', { membreId: 'a' }), mode: 'appliquer' },
  { cas: 'verrouillée', t: tontine('acceptee', {}, true), mode: 'verrouillee' },
])('modification d’une tontine $cas : $mode', ({ t, maintenant = FIN, mode }) => {
  expect(modeModification(t, maintenant)).toBe(mode);
});
