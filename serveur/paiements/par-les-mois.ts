// Un responsable enregistre à la main des mois qu'un paiement en ligne attendait : ils le règlent. Annulés,
// il attend de nouveau.
import { contributionsDe } from '../../commun/regles/argent/montants.ts';
import { libelleMoyen } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Champs } from '../../commun/regles/documents.ts';
import { debutAnneeDe, exerciceCourant, exerciceDe } from '../../commun/regles/mois/mois.ts';
import { estCarte } from '../../commun/regles/personnes/statuts.ts';
import type {
  TontineStockee,
  VersementTontine,
} from '../../commun/regles/tontine/enregistrements.ts';
import { lireGroupe } from '../annuaire.ts';
import { texte } from '../lecture.ts';
import type { Changement, Magasin } from '../magasin.ts';
import { lireTontine } from '../tontine/geste.ts';
import { moisVerses } from '../tontine/versements.ts';
import {
  attendreDeNouveau,
  enAttenteDe,
  moisCommuns,
  payesDe,
  reglesParCeMois,
  remplacerLesAutres,
  retient,
  type ObjetPaye,
} from './en-attente.ts';
import { ecartPour, payesDeuxFois, versesParMois, type PaiementGarde } from './livres.ts';
import { changerStatut, lirePaiement, parLien } from './reglement.ts';

/** Un mois reçu en main propre, et par qui. */
interface Recu extends ObjetPaye {
  membreId: string;
  /**
   * Label of how the money came in, compared with the `lib` of a payment's `moyen` to rank the
   * candidates.
   */
  mode: string;
  /**
   * Who recorded the month; copied into the payment's `verification` when this month settles it.
   */
  par: string;
  parNom: string;
}

/** Jamais deux paiements réglés pour les mêmes mois. */
export function reglerParLesMois(
  magasin: Magasin,
  maintenant: number,
  changements: readonly Changement[],
): void {
  const recus = changements.flatMap((changement) => recusDe(magasin, maintenant, changement));
  // Grouping by member is needed because moisCommuns compares the fund, the year and the months,
  // but not the member.
  for (const [membreId, siens] of Map.groupBy(recus, (recu) => recu.membreId)) {
    const recuPour = (paiement: PaiementGarde) =>
      siens.find((recu) => moisCommuns(recu, paiement).length);
    // D'abord le plus sûr : prouvé, ou du moyen qu'a noté le responsable.
    const poids = (p: PaiementGarde) =>
      (p.preuve ? 2 : 0) + Number(libelleMoyen(p.moyen).lib === recuPour(p)?.mode);
    // The changes must already be in the store, since toutEnregistre reads the totals there; a
    // payment covered only in part keeps waiting. Weights run from 0 to 3: a proven payment with
    // another mode (2) goes before an unproven one with the right mode (1).
    const regles = enAttenteDe(magasin, membreId)
      .filter((paiement) => recuPour(paiement) && toutEnregistre(magasin, paiement))
      .sort((a, b) => poids(b) - poids(a));
    for (const paiement of regles) {
      const { id } = paiement;
      // The list was built before the loop, and an earlier turn may since have marked this payment
      // 'remplace' through remplacerLesAutres, so its status is read again.
      if (lirePaiement(magasin, id)?.statut !== 'en_attente') continue;
      if (parLien(paiement)) {
        const { par, parNom } = recuPour(paiement)!;
        // reglesParCeMois looks for `auto` to find the payments to reopen when the month is
        // cancelled. Without it, this one would stay settled.
        const verification = { leMs: maintenant, enregistreMs: maintenant, auto: true };
        changerStatut(magasin, id, 'paye', { ...verification, par, parNom });
        // A month that another online payment settled also counts as recorded, but that was
        // different money. For 3000 over three months with one paid online already, the gap is
        // 3000 × 1 / 3 = 1000.
        const ecart = ecartPour(paiement, payesDeuxFois(magasin, paiement));
        if (ecart)
          magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { ecart } }]);
        remplacerLesAutres(magasin, paiement);
        // Sa page peut encore prendre l'argent : la passerelle seule dit si elle l'a pris.
      } else if (!retient(paiement)) changerStatut(magasin, id, 'remplace');
    }
  }
  for (const changement of changements) {
    attendreDeNouveau(magasin, privesDe(magasin, maintenant, changement));
  }
}

/** Les paiements réglés par un mois ou un don qui vient de s'annuler. */
function privesDe(
  magasin: Magasin,
  maintenant: number,
  { collection, avant, apres }: Changement,
): PaiementGarde[] {
  if (collection === 'cotisations' && avant && !apres) {
    // A payment reopens only if its months are no longer covered. If a month needs 1000 and other
    // entries still add up to 1000 after the deletion, it stays settled.
    return moisRecu(magasin, maintenant, avant)
      .flatMap((mois) => reglesParCeMois(magasin, mois))
      .filter((paiement) => !toutEnregistre(magasin, paiement));
  }
  // Un événement supprimé n'a plus de dons : il n'en a annulé aucun.
  if (collection !== 'evenements' || !avant || !apres) return [];
  // Gifts are compared by id alone, so one that was edited but kept its id is not seen as
  // cancelled.
  const restent = new Set(contributionsDe(apres).map(({ id }) => id));
  // The test on `id` matters: a gift without one would equal the undefined `don` of ordinary
  // payments and reopen them all for that member.
  return contributionsDe(avant)
    .filter(({ id }) => id && !restent.has(id))
    .flatMap(({ id, membreId = '' }) =>
      payesDe(magasin, membreId).filter((paiement) => paiement.don === id),
    );
}

/** Inscrit par un autre paiement en ligne, un mois ne dit pas que celui-ci a été reçu. */
function moisRecu(magasin: Magasin, maintenant: number, cotisation: Champs): Recu[] {
  if (estCarte(cotisation)) return [];
  // `inscrire` stores the payment's id in `cle`, so a key that names an existing payment marks an
  // entry that came from online.
  if (magasin.lire('paiements', texte(cotisation, 'cle')).exists) return [];
  const groupeId = texte(cotisation, 'groupeId');
  const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
  // moisCommuns requires equal years, so `annee` must be the group's financial year for the
  // entry's date, which need not be the calendar year.
  const courant = exerciceCourant(new Date(maintenant), debut);
  return [
    {
      type: 'cotisation',
      groupeId,
      annee: exerciceDe(texte(cotisation, 'date'), courant, debut),
      mois: [texte(cotisation, 'mois')],
      membreId: texte(cotisation, 'membreId'),
      mode: texte(cotisation, 'type'),
      par: texte(cotisation, 'tresorierId'),
      parNom: texte(cotisation, 'tresorier'),
    },
  ];
}

function recusDe(
  magasin: Magasin,
  maintenant: number,
  { collection, id: tontineId, avant, apres }: Changement,
): Recu[] {
  // Only a newly created entry counts as received; editing an existing one settles nothing.
  if (collection === 'cotisations' && !avant && apres) {
    return moisRecu(magasin, maintenant, apres);
  }
  if (collection !== 'tontines' || !apres) return [];
  const groupeId = texte(apres, 'groupeId');
  // For a tontine just created, `avant` is null and gives an empty set, so all its payments made
  // by hand are new.
  const connus = new Set(versementsDe(avant).map(({ versement }) => versement.id));
  return versementsDe(apres)
    .filter(({ versement: { id, paiementId } }) => !connus.has(id) && !paiementId)
    .map(({ mois, versement: { membreId, mode = '', par = '', parNom = '' } }) => ({
      type: 'tontine',
      groupeId,
      tontineId,
      mois: [mois],
      membreId,
      mode,
      par,
      parNom,
    }));
}

/**
 * Accepts null, missing `tours` and missing `versements`, each giving an empty list. Every payment
 * keeps the month of its round, which it does not carry itself.
 */
function versementsDe(fiche: Champs | null): { mois: string; versement: VersementTontine }[] {
  const { tours = [] } = (fiche ?? {}) as Partial<TontineStockee>;
  return tours.flatMap(({ mois, versements = [] }) =>
    versements.map((versement) => ({ mois, versement })),
  );
}

/** Une somme plus petite ne règle rien. */
function toutEnregistre(magasin: Magasin, paiement: PaiementGarde): boolean {
  const { type, groupeId, membreId, tontineId = '', annee = 0, montant, mois = [] } = paiement;
  // `every` is true on an empty list, so without this line a payment that names no month would
  // pass as fully recorded.
  if (!mois.length) return false;
  if (type === 'tontine') {
    const verses = moisVerses(lireTontine(magasin, tontineId), membreId);
    return mois.every((m) => verses.has(m));
  }
  const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
  const verses = versesParMois(magasin, paiement, annee, debut);
  // Entries for one month are added up, but a surplus does not carry over. With 3000 for three
  // months each needs 1000: 400 + 600 is enough, while 1500, 1000 and 500 fail on the last.
  return mois.every((m) => (verses.get(m) ?? 0) >= montant / mois.length);
}
