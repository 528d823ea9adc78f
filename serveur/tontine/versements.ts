// L'argent que les participants mettent dans une tontine.
import type { Champs } from '../../commun/regles/documents.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { lireMontant } from '../../commun/regles/argent/montants.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { LotVersement } from '../../commun/regles/tontine/actions.ts';
import type { Tontine, VersementTontine } from '../../commun/regles/tontine/enregistrements.ts';
import { moisEnClair } from '../../commun/regles/tontine/mois-tontine.ts';
import { MODES_VERSEMENT_TONTINE } from '../../commun/regles/tontine/saisie.ts';
import { tontineDuGroupe, versementsParTour } from '../../commun/regles/tontine/versements.ts';
import { estFiche } from '../champs.ts';
import { unMontant } from '../formes.ts';
import { texte } from '../lecture.ts';
import { attendreDeNouveau, reglesParCeMois } from '../paiements/en-attente.ts';
import { illisible } from '../refus.ts';
import { uneFois } from '../une-fois.ts';
import {
  changerTour,
  moisDuCorps,
  refuser,
  reserveAuxAdministrateurs,
  tourDe,
  tourOuvert,
  type Geste,
  type Suite,
} from './geste.ts';

/**
 * Payments into a tontine are recorded and cancelled here, whether noted by hand or received
 * online. One payment covers one person and a lot of months, and becomes a separate entry in the
 * round of each month. A payment noted by hand is refused as a whole if one month cannot take it,
 * whereas money received online is sorted between finished cycles, open months and months already
 * paid. Both ways share the same test of what is paid and the same final step that adds the
 * entries.
 */
export interface Versement extends Omit<VersementTontine, 'id' | 'montant'> {
  lot: readonly LotVersement[];
}

/** Les tours de ce cycle où ce membre a déjà versé sa part. */
export const moisVerses = (tontine: Tontine, membreId: string): Set<string> =>
  new Set(
    versementsParTour(tontine, membreId)
      .filter(({ paye, verse }) => paye && verse > 0)
      .map(({ mois }) => mois),
  );

/** La tontine avec ce versement ; refuse le lot entier dès qu'un de ses mois ne peut le recevoir. */
function ajouterVersement(tontine: Tontine, versement: Versement): Tontine {
  exigerParticipant(tontine, versement.membreId);
  const verses = moisVerses(tontine, versement.membreId);
  for (const { mois } of versement.lot) {
    // Called only for its refusals: a month outside the cycle, or a pot already handed over.
    // ajouter runs once every month has passed, so no lot is half recorded.
    tourOuvert(tontine, mois);
    // Un autre responsable a pu l'enregistrer entre-temps.
    if (verses.has(mois)) throw refuser(`${moisEnClair(mois)} est déjà versé.`, 'deja-paye');
  }
  return ajouter(tontine, versement);
}

/**
 * L'argent d'un paiement en ligne est déjà parti : une cagnotte remise ne l'arrête pas, il reste dans la
 * caisse ; un cycle fini le compte avec ce qu'il a reçu. `deja` : les mois versés entre-temps, laissés
 * tels quels.
 */
export function recevoirPaiement(
  tontine: Tontine,
  versement: Versement,
): { suite: Tontine; deja: LotVersement[] } {
  const { lot, membreId } = versement;
  // Both ends of the cycle are included. Months are compared as text, which follows the calendar
  // when they are written year first with a two-digit month.
  const cycleDe = (mois: string) =>
    tontine.historique.find(({ debut, fin }) => debut <= mois && mois <= fin);
  const passes = lot.filter(({ mois }) => cycleDe(mois));
  const presents = lot.filter(({ mois }) => !cycleDe(mois));
  // A payment that concerns finished cycles alone skips this test, so its payer may have left the
  // participants since.
  if (presents.length) exigerParticipant(tontine, membreId);
  const verses = moisVerses(tontine, membreId);
  const nouveaux = presents.filter(({ mois }) => !verses.has(mois));
  const historique = tontine.historique.map((cycle) => {
    // A finished cycle has no payment list left, so only its total grows: 50 000 and a late 10 000
    // give 60 000. Cycles are compared by reference, which works because cycleDe searches the same
    // historique array.
    const siens = passes.filter(({ mois }) => cycleDe(mois) === cycle);
    return siens.length
      ? { ...cycle, verse: lireMontant(cycle.verse) + sommeMontants(siens) }
      : cycle;
  });
  // Take a lot with one month of a finished cycle, one already paid and one unpaid: the first
  // raises an archived total, the second comes back in deja, the third becomes an entry. With no
  // unpaid month, the rounds stay as they were.
  return {
    suite: ajouter({ ...tontine, historique }, { ...versement, lot: nouveaux }),
    deja: presents.filter(({ mois }) => verses.has(mois)),
  };
}

function exigerParticipant(tontine: Tontine, membreId: string): void {
  if (tontineDuGroupe(tontine)) {
    throw refuser('Les versements de cette tontine sont les cotisations mensuelles du groupe.');
  }
  if (!tontine.participants.includes(membreId)) {
    throw refuser('Ce membre ne participe pas à cette tontine.');
  }
}

/**
 * Each month gets its own id, so annulerVersement can remove one month of a lot and leave the
 * others. The reduction hands each step the tontine already changed by the previous one.
 */
const ajouter = (tontine: Tontine, { lot, ...versement }: Versement): Tontine =>
  lot.reduce((suite, { mois, montant }) => {
    // tourDe accepts a round whose pot is handed over, which recevoirPaiement relies on; a month
    // outside the cycle still throws.
    const { versements = [] } = tourDe(suite, mois);
    const nouveau = { id: idAleatoire(), ...versement, montant };
    return changerTour(suite, mois, { versements: [...versements, nouveau] });
  }, tontine);

export function verser({ tontine, corps, qui, parNom, maintenant, magasin }: Geste): Suite {
  const versement = {
    membreId: texte(corps, 'membreId'),
    lot: lireLot(corps),
    mode: lireMode(corps),
    par: qui.uid,
    parNom,
    date: dateIso(maintenant),
  };
  const enregistrer = () => ({ tontine: ajouterVersement(tontine, versement) });
  // The recording is passed as a function so that uneFois decides whether it runs. When nothing
  // comes back, the empty Suite leaves the tontine unchanged.
  return uneFois(magasin, tontine.id, corps, enregistrer) ?? {};
}

export function annulerVersement(geste: Geste): Suite {
  reserveAuxAdministrateurs(geste);
  const { tontine, corps, magasin } = geste;
  // Once the pot is handed over, its payments are fixed: annulerRemise has to reopen the round
  // first.
  const { mois, versements = [] } = tourOuvert(tontine, moisDuCorps(geste));
  const annule = versements.find((v) => v.id === corps['versementId']);
  if (!annule) throw refuser('Ce versement est déjà annulé.');
  const suite = changerTour(tontine, mois, { versements: versements.filter((v) => v !== annule) });
  const { id: tontineId, groupeId = '' } = tontine;
  const { membreId, paiementId } = annule;
  // Notée à la main, cette part avait pu régler un paiement en ligne.
  if (!paiementId && !moisVerses(suite, membreId).has(mois)) {
    // The test just above looks at the tontine after the removal: if another entry still covers
    // the share, no online payment goes back to waiting.
    const part = { type: 'tontine', groupeId, tontineId, mois: [mois], membreId };
    attendreDeNouveau(magasin, reglesParCeMois(magasin, part));
  }
  return { tontine: suite };
}

/**
 * Handovers use this as well as payments. There is no default: an absent or unknown mode is
 * refused.
 */
export function lireMode(corps: Champs): string {
  const mode = texte(corps, 'mode');
  if (!MODES_VERSEMENT_TONTINE.includes(mode)) throw refuser('Choisissez le mode de paiement.');
  return mode;
}

/** Un mois seul, ou plusieurs dans `lot`. */
function lireLot(corps: Champs): LotVersement[] {
  // Without lot, the body itself serves as the single line, with its own mois and montant. A lot
  // sent empty is refused, not read as a single month.
  const lignes: unknown = corps['lot'] ?? [corps];
  if (!Array.isArray(lignes) || !lignes.length) throw illisible();
  const lot = lignes.map((ligne: unknown) => {
    if (!estFiche(ligne)) throw illisible();
    const montant = ligne['montant'];
    if (!unMontant(montant)) throw refuser('Indiquez le montant versé.');
    return { mois: texte(ligne, 'mois'), montant };
  });
  // ajouterVersement reads the paid months once, before its loop, so a month named twice would
  // pass there and be recorded twice.
  if (new Set(lot.map((l) => l.mois)).size < lot.length) throw illisible();
  return lot;
}
