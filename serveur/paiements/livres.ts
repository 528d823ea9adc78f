// Ce qu'un paiement confirmé écrit dans les comptes du groupe, une seule fois.
import { idAEnregistrer, dateDansExercice } from '../../commun/regles/argent/cotiser.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { libelleMoyen } from '../../commun/regles/argent/moyens-paiement.ts';
import {
  avecId,
  HEURE_SERVEUR,
  type Filtre,
  type OperationEcriture,
} from '../../commun/regles/documents.ts';
import type { Cotisation, EcartPaiement, Paiement } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe, dateIso } from '../../commun/regles/mois/mois.ts';
import { estCarte, paiementsDeLExercice } from '../../commun/regles/personnes/statuts.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { LotVersement } from '../../commun/regles/tontine/actions.ts';
import type { Tontine } from '../../commun/regles/tontine/enregistrements.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
import { versementsParTour } from '../../commun/regles/tontine/versements.ts';
import { lireGroupe } from '../annuaire.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { ecrireTontine, lireTontine } from '../tontine/geste.ts';
import { recevoirPaiement } from '../tontine/versements.ts';

/** Un paiement tel que le serveur le garde. */
export interface PaiementGarde extends Paiement {
  groupeId: string;
  membreId: string;
  montant: number;
  moyen: string;
  /** Tontine : ce qui revient à chaque mois. */
  lot?: LotVersement[];
  /** Le compte Wave qui reçoit l'argent. */
  compte?: string;
  /** La clé de l'envoi qui l'a ouvert. */
  envoiId?: string;
  /** Le don noté à la main qui est ce même argent. */
  don?: string;
  /** Quand le payeur l'a accepté chez PayPal, en millisecondes : il reste à le prendre. */
  accepteLe?: number;
}

/** Au nom de qui l'argent entre dans les comptes. */
export interface Receveur {
  uid: string;
  nom: string;
}

export const dejaPaye = (message: string) => new Refus(409, 'deja-paye', message);

/** « Mars est déjà enregistré », « Mars, Avril sont déjà enregistrés » */
export const moisDeja = (mois: readonly string[], etat = 'enregistré'): string =>
  mois.length > 1 ? `${mois.join(', ')} sont déjà ${etat}s` : `${mois.join('')} est déjà ${etat}`;

type DeQui = Pick<PaiementGarde, 'groupeId' | 'membreId'>;

function cotisationsDe(
  magasin: Magasin,
  { groupeId, membreId }: DeQui,
  annee: number,
  debut: number,
): readonly Cotisation[] {
  const filtres: Filtre[] = [
    ['groupeId', '==', groupeId],
    ['membreId', '==', membreId],
  ];
  const siennes = magasin.chercher({ collection: 'cotisations', filtres });
  const lues = siennes.map((d) => avecId<Cotisation>(d));
  return paiementsDeLExercice(lues, membreId, annee, debut).filter((c) => !estCarte(c));
}

/** Ce qu'il a versé pour chaque mois de cet exercice ; une carte de membre n'en paie aucun. */
export const versesParMois = (
  magasin: Magasin,
  qui: DeQui,
  annee: number,
  debut: number,
): Map<string, number> =>
  new Map(
    [...Map.groupBy(cotisationsDe(magasin, qui, annee, debut), ({ mois = '' }) => mois)].map(
      ([mois, siennes]) => [mois, sommeMontants(siennes)],
    ),
  );

/**
 * Les mois de ce paiement qu'un autre paiement en ligne a réglés : ce n'est pas le même argent, le membre
 * a payé deux fois.
 */
export function payesDeuxFois(magasin: Magasin, paiement: PaiementGarde): string[] {
  const { type, groupeId, membreId, annee = 0, mois = [] } = paiement;
  if (type === 'tontine') {
    const { tours } = lireTontine(magasin, paiement.tontineId ?? '');
    const enLigne = tours.filter(({ versements = [] }) =>
      versements.some((v) => v.membreId === membreId && v.paiementId),
    );
    return mois.filter((m) => enLigne.some((tour) => tour.mois === m));
  }
  const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
  const enLigne = cotisationsDe(magasin, paiement, annee, debut).filter(
    ({ cle }) => cle && magasin.lire('paiements', cle).exists,
  );
  return mois.filter((m) => enLigne.some((c) => c.mois === m));
}

/** L'argent de ces mois-là, que les comptes ont déjà ou ne peuvent plus recevoir. */
export function ecartPour(
  { type, montant, mois = [], lot = [] }: PaiementGarde,
  deja: readonly string[],
): EcartPaiement | null {
  if (!deja.length) return null;
  if (type !== 'tontine') {
    return { montant: (montant * deja.length) / mois.length, raison: `${moisDeja(deja)}.` };
  }
  const parts = lot.filter((part) => deja.includes(part.mois));
  const noms = deja.map((m) => moisEnClair(m));
  return { montant: sommeMontants(parts), raison: `${moisDeja(noms, 'versé')}.` };
}

/**
 * Inscrit le paiement, et rend ce que les comptes n'en prennent pas, un autre paiement en ligne l'ayant déjà
 * réglé. Un mois enregistré à la main est peut-être ce même argent : refuse alors sans rien écrire, sauf si
 * une passerelle l'a `pris`.
 */
export function inscrire(
  magasin: Magasin,
  paiement: PaiementGarde,
  par: Receveur,
  maintenant: Date,
  pris = false,
): EcartPaiement | null {
  const { type, groupeId, membreId, montant, moyen, annee = 0, mois = [] } = paiement;
  const mode = libelleMoyen(moyen).lib;
  const encaisse = { type: mode, tresorier: par.nom, tresorierId: par.uid };

  if (type === 'evenement') {
    const id = paiement.evenementId ?? '';
    const evenement = magasin.champs('evenements', id);
    if (!evenement) {
      const nom = paiement.evenementNom ?? '';
      throw new Refus(409, 'evenement', `L’événement « ${nom} » n’existe plus.`);
    }
    const recue = { id: `p${idAleatoire(12)}`, membreId, montant, date: dateIso(maintenant) };
    const contributions = {
      __fv: 'arrayUnion',
      v: [{ ...recue, ...encaisse, paiementId: paiement.id }],
    };
    magasin.ecrire([{ collection: 'evenements', id, type: 'update', data: { contributions } }]);
    return null;
  }

  if (type === 'tontine') {
    const tontine = lireTontine(magasin, paiement.tontineId ?? '');
    const { suite, deja: verses } = recevoirPaiement(tontine, {
      membreId,
      lot: paiement.lot ?? [],
      date: dateIso(maintenant),
      mode,
      par: par.uid,
      parNom: par.nom,
      paiementId: paiement.id,
    });
    const ecartes = verses.map((v) => v.mois);
    if (!pris) {
      refuserSiEntame(tontine, paiement);
      refuserSiALaMain(paiement, ecartes, sansDoubles(magasin, paiement, ecartes));
    }
    ecrireTontine(magasin, tontine.id, suite);
    return ecartPour(paiement, ecartes);
  }

  const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
  const payes = versesParMois(magasin, paiement, annee, debut);
  const ecartes = mois.filter((m) => payes.has(m));
  if (!pris) {
    const aLaMain = sansDoubles(magasin, paiement, ecartes);
    const entame = aLaMain.find((m) => payes.get(m)! < montant / mois.length);
    if (entame) throw dejaEntame(entame, payes.get(entame)!);
    refuserSiALaMain(paiement, ecartes, aLaMain);
  }
  const date = dateDansExercice(annee, maintenant, debut);
  const garde = (id: string) => magasin.champs('cotisations', id) as Cotisation | null;
  const ops = mois
    .filter((m) => !payes.has(m))
    .map((m): OperationEcriture => {
      const cotisation = { groupeId, membreId, date, mois: m };
      return {
        collection: 'cotisations',
        id: idAEnregistrer(cotisation, garde, maintenant, debut),
        type: 'set',
        creer: true,
        data: {
          ...cotisation,
          ...encaisse,
          montant: montant / mois.length,
          cle: paiement.id,
          createdAt: HEURE_SERVEUR,
        },
      };
    });
  if (ops.length) magasin.ecrire(ops);
  return ecartPour(paiement, ecartes);
}

/** Ceux qu'aucun autre paiement en ligne n'a réglés. */
function sansDoubles(magasin: Magasin, paiement: PaiementGarde, deja: readonly string[]): string[] {
  const doubles = deja.length ? payesDeuxFois(magasin, paiement) : [];
  return deja.filter((m) => !doubles.includes(m));
}

/** Un responsable en a noté une partie : peut-être ce même argent. */
const dejaEntame = (mois: string, montant: number) =>
  dejaPaye(
    `${mois} a déjà ${formatMontant(montant)} notés à la main : un administrateur peut les annuler, puis valider.`,
  );

/** La part a reçu de l'argent depuis que ce paiement s'est ouvert. Remise, plus rien ne s'y annule. */
function refuserSiEntame(tontine: Tontine, { membreId, lot = [] }: PaiementGarde): void {
  const tours = versementsParTour(tontine, membreId);
  for (const { mois, montant } of lot) {
    const { verse, part, paye, remis } = tours.find((tour) => tour.mois === mois) ?? {};
    if (!verse || paye || remis || verse + montant <= part!) continue;
    throw dejaEntame(moisEnClair(mois), verse);
  }
}

/** Dit aussi ce que le responsable peut faire de ce paiement. */
function refuserSiALaMain(
  { type, mois = [] }: PaiementGarde,
  deja: readonly string[],
  aLaMain: readonly string[],
): void {
  if (!aLaMain.length) return;
  const tontine = type === 'tontine';
  const noms = tontine ? aLaMain.map((m) => moisEnClair(m)) : aLaMain;
  const dit = moisDeja(noms, tontine ? 'versé' : 'enregistré');
  const restants = mois.length - deja.length;
  if (!restants) throw dejaPaye(`${dit} : ce paiement ne peut pas être validé.`);
  const reste = restants > 1 ? 'les autres mois' : 'l’autre mois';
  throw dejaPaye(`${dit} : enregistrez ${reste} à la main, ce paiement sera réglé.`);
}
