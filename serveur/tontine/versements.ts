// L'argent que les participants mettent dans une tontine.
import type { Champs } from '../../commun/regles/documents.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { LotVersement } from '../../commun/regles/tontine/actions.ts';
import type { Tontine } from '../../commun/regles/tontine/enregistrements.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
import { MODES_VERSEMENT_TONTINE } from '../../commun/regles/tontine/saisie.ts';
import { tontineDuGroupe, versementsParTour } from '../../commun/regles/tontine/versements.ts';
import { estFiche } from '../champs.ts';
import { unMontant } from '../formes.ts';
import { texte } from '../lecture.ts';
import { illisible } from '../refus.ts';
import { uneFois } from '../une-fois.ts';
import {
  changerTour,
  moisDuCorps,
  refuser,
  reserveAuxAdministrateurs,
  tourOuvert,
  type Geste,
  type Suite,
} from './geste.ts';

export interface Versement {
  membreId: string;
  lot: readonly LotVersement[];
  mode: string;
  parNom: string;
  /** AAAA-MM-JJ. */
  date: string;
}

/** La tontine avec ce versement ; refuse le lot entier dès qu'un de ses mois ne peut le recevoir. */
export function ajouterVersement(tontine: Tontine, versement: Versement): Tontine {
  const { membreId, lot, mode, parNom, date } = versement;
  if (tontineDuGroupe(tontine)) {
    throw refuser('Les versements de cette tontine sont les cotisations mensuelles du groupe.');
  }
  if (!tontine.participants.includes(membreId)) {
    throw refuser('Ce membre ne participe pas à cette tontine.');
  }
  const parts = new Map(versementsParTour(tontine, membreId).map((p) => [p.mois, p]));
  return lot.reduce((suite, { mois, montant }) => {
    const { versements = [] } = tourOuvert(suite, mois);
    // Un autre responsable a pu l'enregistrer entre-temps.
    const dejaVerse = parts.get(mois);
    if (dejaVerse?.paye && dejaVerse.verse > 0)
      throw refuser(`${moisEnClair(mois)} est déjà versé.`, 'deja-paye');
    const nouveau = { id: idAleatoire(), membreId, montant, date, mode, parNom };
    return changerTour(suite, mois, { versements: [...versements, nouveau] });
  }, tontine);
}

export function verser({ tontine, corps, parNom, maintenant, magasin }: Geste): Suite {
  const versement = {
    membreId: texte(corps, 'membreId'),
    lot: lireLot(corps),
    mode: lireMode(corps),
    parNom,
    date: dateIso(maintenant),
  };
  const enregistrer = () => ({ tontine: ajouterVersement(tontine, versement) });
  return uneFois(magasin, tontine.id, corps, enregistrer) ?? {};
}

export function annulerVersement(geste: Geste): Suite {
  reserveAuxAdministrateurs(geste);
  const { tontine, corps } = geste;
  const { mois, versements = [] } = tourOuvert(tontine, moisDuCorps(geste));
  const restants = versements.filter((v) => v.id !== corps['versementId']);
  if (restants.length === versements.length) throw refuser('Ce versement est déjà annulé.');
  return { tontine: changerTour(tontine, mois, { versements: restants }) };
}

export function lireMode(corps: Champs): string {
  const mode = texte(corps, 'mode');
  if (!MODES_VERSEMENT_TONTINE.includes(mode)) throw refuser('Choisissez le mode de paiement.');
  return mode;
}

/** Un mois seul, ou plusieurs dans `lot`. */
function lireLot(corps: Champs): LotVersement[] {
  const lignes: unknown = corps['lot'] ?? [corps];
  if (!Array.isArray(lignes) || !lignes.length) throw illisible();
  const lot = lignes.map((ligne: unknown) => {
    if (!estFiche(ligne)) throw illisible();
    const montant = ligne['montant'];
    if (!unMontant(montant)) throw refuser('Indiquez le montant versé.');
    return { mois: texte(ligne, 'mois'), montant };
  });
  if (new Set(lot.map((l) => l.mois)).size < lot.length) throw illisible();
  return lot;
}
