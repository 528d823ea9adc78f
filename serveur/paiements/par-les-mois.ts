// Un responsable enregistre à la main des mois qu'un paiement en ligne attendait : ils le règlent.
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
  enAttenteDe,
  moisCommuns,
  remplacerLesAutres,
  retient,
  type ObjetPaye,
} from './en-attente.ts';
import { ecartPour, moisEnregistres, payesDeuxFois, type PaiementGarde } from './livres.ts';
import { changerStatut, lirePaiement, parLien } from './reglement.ts';

/** Un mois reçu en main propre, et par qui. */
interface Recu extends ObjetPaye {
  membreId: string;
  mode: string;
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
  for (const [membreId, siens] of Map.groupBy(recus, (recu) => recu.membreId)) {
    const recuPour = (paiement: PaiementGarde) =>
      siens.find((recu) => moisCommuns(recu, paiement).length);
    // D'abord le plus sûr : prouvé, ou du moyen qu'a noté le responsable.
    const poids = (p: PaiementGarde) =>
      (p.preuve ? 2 : 0) + Number(libelleMoyen(p.moyen).lib === recuPour(p)?.mode);
    const regles = enAttenteDe(magasin, membreId)
      .filter((paiement) => recuPour(paiement) && toutEnregistre(magasin, paiement))
      .sort((a, b) => poids(b) - poids(a));
    for (const paiement of regles) {
      const { id } = paiement;
      if (lirePaiement(magasin, id)?.statut !== 'en_attente') continue;
      if (parLien(paiement)) {
        const { par, parNom } = recuPour(paiement)!;
        const verification = { leMs: maintenant, enregistreMs: maintenant, auto: true };
        changerStatut(magasin, id, 'paye', { ...verification, par, parNom });
        const ecart = ecartPour(paiement, payesDeuxFois(magasin, paiement));
        if (ecart)
          magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { ecart } }]);
        remplacerLesAutres(magasin, paiement);
        // Sa page peut encore prendre l'argent : la passerelle seule dit si elle l'a pris.
      } else if (!retient(paiement)) changerStatut(magasin, id, 'remplace');
    }
  }
}

/** Inscrits par un autre paiement en ligne, des mois ne disent pas que celui-ci a été reçu. */
function recusDe(
  magasin: Magasin,
  maintenant: number,
  { collection, id: tontineId, avant, apres }: Changement,
): Recu[] {
  if (collection === 'cotisations' && !avant && apres && !estCarte(apres)) {
    if (magasin.lire('paiements', texte(apres, 'cle')).exists) return [];
    const groupeId = texte(apres, 'groupeId');
    const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
    const courant = exerciceCourant(new Date(maintenant), debut);
    return [
      {
        type: 'cotisation',
        groupeId,
        annee: exerciceDe(texte(apres, 'date'), courant, debut),
        mois: [texte(apres, 'mois')],
        membreId: texte(apres, 'membreId'),
        mode: texte(apres, 'type'),
        par: texte(apres, 'tresorierId'),
        parNom: texte(apres, 'tresorier'),
      },
    ];
  }
  if (collection !== 'tontines' || !apres) return [];
  const groupeId = texte(apres, 'groupeId');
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

function versementsDe(fiche: Champs | null): { mois: string; versement: VersementTontine }[] {
  const { tours = [] } = (fiche ?? {}) as Partial<TontineStockee>;
  return tours.flatMap(({ mois, versements = [] }) =>
    versements.map((versement) => ({ mois, versement })),
  );
}

function toutEnregistre(magasin: Magasin, paiement: PaiementGarde): boolean {
  const { type, groupeId, membreId, tontineId = '', annee = 0, mois = [] } = paiement;
  const payes =
    type === 'tontine'
      ? moisVerses(lireTontine(magasin, tontineId), membreId)
      : moisEnregistres(magasin, paiement, annee, debutAnneeDe(lireGroupe(magasin, groupeId)));
  return mois.length > 0 && mois.every((m) => payes.has(m));
}
