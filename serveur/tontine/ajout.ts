// De nouveaux participants dans un cycle commencé : la majorité des autres doit les accepter.
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import type { DemandeAjout, Tontine } from '../../commun/regles/tontine/enregistrements.ts';
import { moisSuivant, premierMoisDu } from '../../commun/regles/tontine/mois-tontine.ts';
import { MAX_PARTICIPANTS_TONTINE } from '../../commun/regles/tontine/saisie.ts';
import { decompteVote, doitVoter, modeModification } from '../../commun/regles/tontine/votes.ts';
import { interdit } from '../refus.ts';
import { avecArrivants, lireIds, toursDe } from './cycle.ts';
import { refuser, type Geste, type Suite } from './geste.ts';
import { aTous } from './tours.ts';

/**
 * Newcomers enter a running cycle in three steps: a request opens a ballot of 7 days, each answer
 * is counted, and an accepted request is then applied. The request lives in tontine.demande, and
 * modeModification tells from the tontine and the date which step is open. Opening and voting both
 * count through depouiller, so one yes can already settle a small ballot. Nothing is written to
 * the store here: each step returns a Suite with a changed copy.
 */
const DUREE_VOTE_MS = 7 * JOUR_MS;

export function demanderAjout(geste: Geste): Suite {
  const { tontine, corps, qui, parNom, maintenant, magasin } = geste;
  // The new request replaces tontine.demande as a whole, so without this test a ballot in progress
  // would lose its votes.
  if (modeModification(tontine, maintenant) !== 'demande') {
    throw refuser('Une demande est déjà en cours, ou la tontine est verrouillée.');
  }
  const nouveaux = arrivants(tontine, corps['nouveaux']);
  // Empty noms make the result hold the newcomers' names alone, since avecArrivants adds to a copy
  // of what it receives. Membership of the group is checked here too; the shares are dropped and
  // worked out again by appliquerAjout.
  const { noms } = avecArrivants(magasin, { ...tontine, noms: {} }, nouveaux);
  const votants = tontine.participants;
  const demande: DemandeAjout = {
    statut: 'vote',
    votants,
    // Qui demande un ajout est d'accord avec lui.
    votes: votants.includes(qui.uid) ? { [qui.uid]: 'oui' } : {},
    expireMs: maintenant.getTime() + DUREE_VOTE_MS,
    nouveaux,
    noms,
    par: qui.uid,
    parNom,
  };
  const suivante = depouiller(tontine, demande);
  const proposes = Object.values(noms).join(', ');
  return {
    tontine: suivante,
    reponse: { statut: suivante.demande?.statut },
    avis: aTous(tontine, `${parNom} propose d'ajouter ${proposes}. Donnez votre accord, ou non.`),
  };
}

export function voter({ tontine, corps, qui, maintenant }: Geste): Suite {
  const { demande } = tontine;
  const choix = corps['choix'];
  if (choix !== 'oui' && choix !== 'non') throw refuser('Répondez par oui ou par non.');
  // Un second essai de la même réponse, après une coupure, n'a plus rien à faire.
  if (demande?.votes?.[qui.uid] === choix) return { reponse: { statut: demande.statut } };
  // The repeat of an identical answer must be handled before this test, which may refuse someone
  // who has already voted.
  if (!demande || !doitVoter(tontine, qui.uid, maintenant)) {
    throw refuser('Ce vote est terminé, ou vous avez déjà répondu.');
  }
  const votes = { ...demande.votes, [qui.uid]: choix } as DemandeAjout['votes'];
  const suivante = depouiller(tontine, { ...demande, votes });
  return { tontine: suivante, reponse: { statut: suivante.demande?.statut } };
}

/** La demande acceptée ou refusée dès qu'une majorité s'est prononcée. */
function depouiller(tontine: Tontine, demande: DemandeAjout): Tontine {
  // With a threshold of 3, three yes accept, three no refuse, and two of each leave the ballot
  // open. A refusal also locks the tontine; an acceptance does not.
  const { oui, non, seuil } = decompteVote(demande);
  if (oui >= seuil) return { ...tontine, demande: { ...demande, statut: 'acceptee' } };
  if (non < seuil) return { ...tontine, demande };
  return { ...tontine, demande: { ...demande, statut: 'refusee' }, verrouillee: true };
}

export function appliquerAjout({ tontine, corps, qui, maintenant, magasin }: Geste): Suite {
  const { demande, tours, participants } = tontine;
  if (modeModification(tontine, maintenant) !== 'appliquer' || !demande) {
    throw refuser("Cet ajout n'a pas l'accord des participants.");
  }
  if (qui.role !== 'admin' && demande.par !== qui.uid) throw interdit();
  const nouveaux = arrivants(tontine, corps['nouveaux']);
  // A subset is enough: with A and B accepted, B alone passes, but A with C is refused. The
  // request is cleared below, so a person left out needs a new ballot.
  if (!nouveaux.every((id) => demande.nouveaux?.includes(id))) {
    throw refuser("Un de ces membres n'a pas été accepté par les participants.");
  }
  // The two months serve different ends: arrivee is recorded for each newcomer in arrivees, while
  // suite is the month of the first added round. Two newcomers get rounds at suite and the month
  // after.
  const arrivee = premierMoisDu(tontine, maintenant);
  const suite = moisSuivant(tontine, maintenant);
  return {
    tontine: {
      ...tontine,
      ...avecArrivants(magasin, tontine, nouveaux),
      participants: [...participants, ...nouveaux],
      tours: [...tours, ...toursDe(suite, nouveaux.length)],
      arrivees: {
        ...tontine.arrivees,
        ...Object.fromEntries(nouveaux.map((id) => [id, arrivee])),
      },
      demande: null,
      verrouillee: true,
    },
  };
}

/**
 * With participants A and B, the input B, C, C gives C alone. A malformed list reads as empty and
 * meets the same refusal. The maximum is tested on the total, after duplicates are gone.
 */
function arrivants({ participants }: Tontine, valeur: unknown): string[] {
  const nouveaux = [...new Set(lireIds(valeur))].filter((id) => !participants.includes(id));
  if (!nouveaux.length) throw refuser('Choisissez au moins un nouveau participant.');
  if (participants.length + nouveaux.length > MAX_PARTICIPANTS_TONTINE) {
    throw refuser(`${MAX_PARTICIPANTS_TONTINE} participants au plus.`);
  }
  return nouveaux;
}
