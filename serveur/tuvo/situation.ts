// Où en sont les membres, d'après les comptes. Rien n'est filtré ici selon la personne : c'est à
// l'assistant de ne demander que ce qu'elle peut savoir.
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { MOIS } from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import {
  grilleDesMois,
  moisPayesPar,
  paiementsDeLExercice,
  statutCotisation,
} from '../../commun/regles/personnes/statuts.ts';
import { enumerer } from '../../commun/regles/textes/enumerer.ts';
import { pluriel } from '../../commun/regles/textes/pluriel.ts';
import type { Tontine, TourTontine } from '../../commun/regles/tontine/enregistrements.ts';
import { nomTontine, tontinesActives, tontinesAVerser } from '../../commun/regles/tontine/liste.ts';
import { deMois } from '../../commun/regles/tontine/mois-tontine.ts';
import { membreEnRetardTontine } from '../../commun/regles/tontine/ponctualite.ts';
import { tourCourant } from '../../commun/regles/tontine/tours.ts';
import { tontineDuGroupe, versementsDuTour } from '../../commun/regles/tontine/versements.ts';
import type { Payeurs } from './demandes.ts';
import { type GroupeLu, demanderQui, enumererDebut } from './groupe-lu.ts';

/**
 * Each public method answers with finished French text built from one GroupeLu. parTours sends
 * payeurs, de and deSoi to the tontine turns; otherwise they count months of cotisation. The
 * private helpers return an empty string for "nothing owed", and the callers turn it into an "à
 * jour" sentence.
 */
export class Situation {
  readonly #lu: GroupeLu;

  constructor(lu: GroupeLu) {
    this.#lu = lu;
  }

  retards(aJour = false): string {
    const enRetard = this.#lu.fonctions.tontine
      ? this.#enRetardTontine()
      : this.#enRetardCotisation();
    // enRetard(m) !== aJour serves both questions: with aJour false it keeps members who are late,
    // with true those who are not.
    const membres = this.#lu.membres().filter((m) => enRetard(m) !== aJour);
    if (!membres.length) {
      return aJour
        ? 'Personne n’est à jour.'
        : 'Personne n’est en retard : tous les membres sont à jour.';
    }
    const noms = enumererDebut(membres.map(nomComplet));
    return `${pluriel(membres.length, 'membre')} ${aJour ? 'à jour' : 'en retard'} : ${noms}.`;
  }

  /**
   * Reads the cotisations once and returns a test to run on each member. Any status other than
   * 'en-retard' counts as up to date in retards.
   */
  #enRetardCotisation() {
    const cotisations = this.#lu.cotisations();
    return (m: Membre) =>
      statutCotisation(m, cotisations, this.#lu.exercice, this.#lu.groupe, this.#lu.maintenant) ===
      'en-retard';
  }

  #enRetardTontine() {
    const tontines = this.#lu.tontines();
    return (m: Membre) => membreEnRetardTontine(tontines, m.id, this.#lu.maintenant);
  }

  /** Qui a payé ce mois, ou le tour en cours ; ou ceux qui ne l'ont pas fait. */
  payeurs({ ont, mois }: Payeurs): string {
    if (this.#lu.parTours) return this.#payeursDuTour(ont);
    // Months are ranks from 0, so ?? matters: asked in March about January, 0 stays 0, where ||
    // would replace it with 2.
    const rang = mois ?? this.#lu.maintenant.getMonth();
    const nom = MOIS[rang] ?? '';
    const exercice = this.#lu.exerciceDe({ annee: null, mois: [nom] });
    const cotisations = this.#lu.cotisations();
    // Compares month names, not ranks: nom must be spelled as in MOIS to be found in the set.
    const aPaye = ({ id }: Membre) =>
      moisPayesPar(paiementsDeLExercice(cotisations, id, exercice, this.#lu.debut)).has(nom);
    const membres = this.#lu.membres().filter((m) => aPaye(m) === ont);
    return direPayeurs(membres.map(nomComplet), ont, this.#lu.enMots([nom], exercice));
  }

  #payeursDuTour(ont: boolean): string {
    const { maintenant } = this.#lu;
    // One sentence per tontine. Returning [] makes flatMap drop a tontine with no current turn, or
    // one that tontineDuGroupe accepts.
    const tours = tontinesActives(this.#lu.tontines(), maintenant).flatMap((t) => {
      const tour = tourCourant(t, maintenant);
      if (!tour || tontineDuGroupe(t)) return [];
      const lignes = versementsDuTour(t, null, tour.mois).filter(({ aVerse }) => aVerse === ont);
      const quoi = `le tour ${deMois(tour.mois)} de « ${nomTontine(t)} »`;
      return [
        direPayeurs(
          lignes.map(({ nom }) => nom),
          ont,
          quoi,
        ),
      ];
    });
    return tours.join(' ') || 'Aucune tontine n’est en cours.';
  }

  /** Un autre que celui qui demande. */
  de(nom: string): string {
    const { membre, choix } = this.#lu.nommer(nom);
    if (!membre) return demanderQui(nom, choix);
    const qui = nomComplet(membre);
    if (this.#lu.parTours) {
      // The text from #duAuxTours already ends with its full stop, so none is added after « doit
      // ».
      const manque = this.#duAuxTours(membre.id);
      return manque ? `${qui} doit ${manque}` : `${qui} est à jour.`;
    }
    const { dus, payes } = this.#mois(membre);
    return (dus ? `${qui} doit ${dus}` : `${qui} est à jour.`) + dejaPaye(payes);
  }

  /**
   * The id is written after the spread of fiche, so uid wins over any id the fiche carries.
   */
  deSoi(uid: string, fiche: object): string {
    // Sa fiche de membre du groupe : un administrateur a un montant dans chacun des siens.
    const moi = this.#lu.membres().find(({ id }) => id === uid) ?? { ...fiche, id: uid };
    // Turns give no list of past payments: payes stays empty and dejaPaye then adds nothing.
    const { dus, payes } = this.#lu.parTours
      ? { dus: this.#duAuxTours(uid), payes: '' }
      : this.#mois(moi);
    return (dus ? `Il vous reste à payer ${dus}` : 'Vous êtes à jour. Merci !') + dejaPaye(payes);
  }

  /** « Février et mars : 6 000 FCFA. » : ce qui est en retard, et ce qui est payé. */
  #mois(m: Pick<Membre, 'id' | 'montant'>): { dus: string; payes: string } {
    const { exercice, groupe, maintenant } = this.#lu;
    const cotisations = this.#lu.cotisations(m.id);
    const { cases, du } = grilleDesMois(m, cotisations, exercice, groupe, maintenant);
    const enMots = (choisies: typeof cases) =>
      choisies.length
        ? this.#lu.enMots(
            choisies.map(({ mois }) => mois),
            exercice,
          )
        : '';
    const retards = enMots(cases.filter(({ etat }) => etat === 'retard'));
    // Chosen by money received, not by etat, so a part payment counts here too. Cells with totals
    // 3 000, 0 and 1 000 give two months and a sum of 4 000.
    const payees = cases.filter(({ total }) => total > 0);
    const verse = payees.reduce((somme, { total }) => somme + total, 0);
    // With no late month, retards is '' and && passes it on, which callers read as up to date. The
    // amount is left out when du is not above zero.
    return {
      dus: retards && `${retards}${du > 0 ? ` : ${formatMontant(du)}` : ''}.`,
      payes: verse ? `${enMots(payees)} (${formatMontant(verse)})` : '',
    };
  }

  #duAuxTours(id: string): string {
    const { maintenant } = this.#lu;
    const manques = tontinesAVerser(this.#lu.tontines(), id, maintenant).flatMap((t) => {
      const tour = tourCourant(t, maintenant);
      const manque = tour ? manqueAuTour(t, tour, id) : 0;
      // Someone who paid 6 000 for 5 000 expected gives -1 000: an overpayment is not a debt, and
      // does not reduce what is owed to another tontine.
      if (!tour || manque <= 0) return [];
      // Only [t] is passed, so « en retard » speaks of this tontine and not of a delay in another.
      const enRetard = membreEnRetardTontine([t], id, maintenant) ? ' (en retard)' : '';
      const quoi = `le tour ${deMois(tour.mois)} de « ${nomTontine(t)} »`;
      return [`${formatMontant(manque)} pour ${quoi}${enRetard}`];
    });
    return manques.length ? `${enumerer(manques)}.` : '';
  }
}

/**
 * Starts with a space because it is glued straight after a finished sentence.
 */
const dejaPaye = (mois: string): string => (mois ? ` Déjà payé : ${mois}.` : '');

/**
 * Expected 10 000 and paid 4 000 gives 6 000. A member without a line in this turn owes 0.
 */
function manqueAuTour(tontine: Tontine, { mois }: TourTontine, id: string): number {
  const ligne = versementsDuTour(tontine, null, mois).find((l) => l.id === id);
  return ligne ? ligne.attendu - ligne.verse : 0;
}

/**
 * noms holds those who match ont, so an empty list means opposite things: nobody has paid when ont
 * is true, everyone has when it is false.
 */
function direPayeurs(noms: readonly string[], ont: boolean, quoi: string): string {
  if (!noms.length) {
    return ont ? `Personne n’a encore payé ${quoi}.` : `Tous les membres ont payé ${quoi}.`;
  }
  const verbe = noms.length > 1 ? 'ont' : 'a';
  const payer = ont ? `${verbe} payé` : `n’${verbe} pas payé`;
  return `${pluriel(noms.length, 'membre')} ${payer} ${quoi} : ${enumererDebut(noms)}.`;
}
