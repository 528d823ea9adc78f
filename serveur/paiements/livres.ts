// Ce qu'un paiement confirmé écrit dans les comptes du groupe, une seule fois.
import { idAEnregistrer, dateDansExercice } from '../../commun/regles/argent/cotiser.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { libelleMoyen } from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId, HEURE_SERVEUR, type OperationEcriture } from '../../commun/regles/documents.ts';
import type { Cotisation, EcartPaiement, Paiement } from '../../commun/regles/enregistrements.ts';
import { debutAnneeDe, dateIso } from '../../commun/regles/mois/mois.ts';
import { moisPayesPar, paiementsDeLExercice } from '../../commun/regles/personnes/statuts.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { LotVersement } from '../../commun/regles/tontine/actions.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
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
  /** Quand le payeur l'a accepté chez PayPal, en millisecondes : il reste à le prendre. */
  accepteLe?: number;
}

/** Au nom de qui l'argent entre dans les comptes. */
export interface Receveur {
  uid: string;
  nom: string;
}

export const deja = (message: string) => new Refus(409, 'deja-paye', message);

/** « Mars est déjà enregistré », « Mars, Avril sont déjà enregistrés » */
export const moisDeja = (mois: readonly string[], etat = 'enregistré'): string =>
  mois.length > 1 ? `${mois.join(', ')} sont déjà ${etat}s` : `${mois.join('')} est déjà ${etat}`;

/** Les mois de cet exercice pour lesquels ce membre a déjà versé. */
export function moisEnregistres(
  magasin: Magasin,
  { groupeId, membreId }: Pick<PaiementGarde, 'groupeId' | 'membreId'>,
  annee: number,
  debut: number,
): Set<string> {
  const cotisations = magasin
    .chercher({
      collection: 'cotisations',
      filtres: [
        ['groupeId', '==', groupeId],
        ['membreId', '==', membreId],
      ],
    })
    .map((d) => avecId<Cotisation>(d));
  return moisPayesPar(paiementsDeLExercice(cotisations, membreId, annee, debut));
}

/**
 * Inscrit le paiement, ou refuse sans rien écrire. `partiel` : l'argent est déjà pris, les mois qui
 * restent à payer s'inscrivent quand même ; rend ce qui ne l'a pas pu, les autres l'étant déjà.
 */
export function inscrire(
  magasin: Magasin,
  paiement: PaiementGarde,
  par: Receveur,
  maintenant: Date,
  partiel = false,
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
    const contributions = { __fv: 'arrayUnion', v: [{ ...recue, ...encaisse }] };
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
    const noms = verses.map((v) => moisEnClair(v.mois));
    if (noms.length && !partiel) throw deja(sortie(noms, mois.length, 'versé'));
    ecrireTontine(magasin, tontine.id, suite);
    return ecart(noms, sommeMontants(verses), 'versé');
  }

  const debut = debutAnneeDe(lireGroupe(magasin, groupeId));
  const payes = moisEnregistres(magasin, paiement, annee, debut);
  const ecartes = mois.filter((m) => payes.has(m));
  if (ecartes.length && !partiel) {
    throw deja(sortie(ecartes, mois.length));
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
  return ecart(ecartes, (montant * ecartes.length) / mois.length);
}

const ecart = (mois: readonly string[], montant: number, etat?: string): EcartPaiement | null =>
  mois.length ? { montant, raison: `${moisDeja(mois, etat)}.` } : null;

/** Ce que le responsable peut faire d'un paiement dont des mois sont déjà dans les comptes. */
function sortie(deja: readonly string[], sur: number, etat?: string): string {
  if (deja.length >= sur) return `${moisDeja(deja, etat)} : ce paiement ne peut pas être validé.`;
  const reste = sur - deja.length > 1 ? 'les autres mois' : 'l’autre mois';
  return `${moisDeja(deja, etat)} : enregistrez ${reste} à la main, ce paiement sera réglé.`;
}
