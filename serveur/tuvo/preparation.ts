// Les saisies que l'assistant prépare : la personne les ouvre, les vérifie, et les enregistre elle-même.
import {
  carteDeLAnnee,
  cotisationPossible,
  dateDansExercice,
  moisSautes,
} from '../../commun/regles/argent/cotiser.ts';
import { formatMontant, formatNombre, lireMontant } from '../../commun/regles/argent/montants.ts';
import { MODE_ESPECES, modesPaiementGroupe } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Evenement, Membre } from '../../commun/regles/enregistrements.ts';
import { dateEnChiffres } from '../../commun/regles/mois/dates-fr.ts';
import {
  MOIS,
  anneeCivileDuMois,
  etiquetteExercice,
  moisDeLExercice,
  rangDansExercice,
  dateIso,
} from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { moisPayesPar, paiementsDeLExercice } from '../../commun/regles/personnes/statuts.ts';
import { telAffiche } from '../../commun/regles/personnes/telephone.ts';
import { enumerer } from '../../commun/regles/textes/enumerer.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';
import type { Depense, Versement } from './demandes.ts';
import { type GroupeLu, demanderQui } from './groupe-lu.ts';
import { membresNommes } from './membres-nommes.ts';

/** Une phrase, et les saisies que la personne pourra ouvrir. Rien n'est écrit ici. */
export interface Reponse {
  /**
   * Set on every reply, whether it refuses, asks for something missing, or announces a prepared
   * entry.
   */
  texte: string;
  /**
   * Absent when the reply only explains or asks. Only preparer fills it, with a single entry.
   */
  propositions?: object[];
}

const EXEMPLE_DEPENSE = '« Dépense 5 000 transport »';
/**
 * Begins with a space because it is appended to a sentence that is already complete.
 */
const SI_DEPENSE = ` Pour une dépense : ${EXEMPLE_DEPENSE}.`;
export const DICTER_DEPENSE = `Dites-moi le montant et le motif : ${EXEMPLE_DEPENSE}.`;
export const DICTER_VERSEMENT =
  'Dites-moi qui a payé, quel mois et comment : « Awa Diop a payé mars en espèces ».';

export const VERSER_AU_TOUR =
  'Dans une tontine, le versement se note au tour : ouvrez « Tontine », touchez la vôtre, puis ' +
  '« Cotiser » à côté du nom.';

const A_LA_MAIN =
  'Ou notez-la vous-même : page « Dépenses », bouton « + » ou « Nouvelle dépense ».';

/** Ce qu'on répond quand un mot de la phrase pourrait tout changer : rien n'est préparé. */
export const SANS_PREPARER = {
  defaire:
    'Je n’ai rien préparé. Pour enlever une dépense ou un versement, l’administrateur le touche dans ' +
    'la liste, puis touche la croix rouge. Ensuite, notez-le de nouveau s’il le faut.',
  flou: `Je n’ai pas tout compris, alors je n’ai rien préparé. Une personne à la fois. ${DICTER_VERSEMENT}`,
  'flou-depense':
    'Je n’ai pas tout compris, alors je n’ai rien préparé. Dites-moi une seule dépense, avec la somme ' +
    `payée en tout : ${EXEMPLE_DEPENSE}. ${A_LA_MAIN}`,
  'jour-flou':
    'Je ne suis pas sûr du jour, alors je n’ai rien préparé. Une dépense se note à son jour : « hier », ' +
    '« le 5 mars ». Une cotisation s’enregistre à la date d’aujourd’hui : dites-la sans le jour.',
  'paye-quoi':
    `Est-ce une dépense, ou la cotisation d’un membre ? Dites ${EXEMPLE_DEPENSE}, ou « Awa Diop a payé ` +
    'mars en espèces ».',
  habitude:
    'Je n’ai rien préparé. Pour noter un paiement, dites son mois : « Awa Diop a payé mars ». Ce qu’un ' +
    'membre paie chaque mois se change dans sa fiche, page « Membres ».',
  'en-lettres': 'Je n’ai rien préparé : écrivez la somme en chiffres, par exemple « 5 000 ».',
} as const;

/**
 * Each request goes through a chain of checks, and the first one that fails gives the reply. Both
 * public methods return null when the group has the feature switched off, a bare sentence when
 * something is missing or contradictory, and an entry to confirm only once every check has passed.
 * The order of the checks therefore decides which sentence the person reads.
 */
export class Preparation {
  readonly #lu: GroupeLu;

  constructor(lu: GroupeLu) {
    this.#lu = lu;
  }

  /** `null` : ce groupe ne fait pas cela. */
  versement(demande: Versement): Reponse | null {
    const { quoi, nom, mode } = demande;
    const ouverte = quoi === 'carte' ? 'carteMembre' : 'cotisationsMensuelles';
    // Tested before the feature flag, so a group that pays by turns gets directions to the right
    // page instead of null. A card request is not concerned and carries on.
    if (this.#lu.parTours && quoi === 'cotisation') {
      return { texte: VERSER_AU_TOUR + (demande.sansVerbe ? SI_DEPENSE : '') };
    }
    if (!this.#lu.fonctions[ouverte]) return null;
    if (!nom) return { texte: DICTER_VERSEMENT };
    // Either one member is found, or choix holds the possible candidates, which demanderQui
    // receives to word the question.
    const { membre, choix } = this.#lu.nommer(nom);
    if (!membre) {
      // « Awa Diop viendra » : la personne existe, le reste n'est pas compris.
      const connu = nom.split(' ').some((mot) => membresNommes(this.#lu.nommables, mot).length);
      if (!choix.length && connu) return { texte: SANS_PREPARER.flou };
      // « Note 5 000 pour le transport », « loyer nov 5 000 »
      const peutEtre = !choix.length && (demande.sansVerbe || !demande.mois.length);
      // With no candidate, and either no verb or no month, the words may have described an
      // expense, so the expense example is added to the question.
      return { texte: demanderQui(nom, choix) + (peutEtre ? SI_DEPENSE : '') };
    }
    const modes = modesPaiementGroupe(this.#lu.groupe);
    // An empty mode passes: #pour later fills in MODE_ESPECES, and supposee says so in the
    // sentence.
    if (mode && !modes.includes(mode)) {
      return { texte: `Votre groupe n’a pas « ${mode} ». Il reçoit : ${enumerer(modes)}.` };
    }
    return quoi === 'carte' ? this.#carte(membre, demande) : this.#cotisation(membre, demande);
  }

  #carte(membre: Membre, { annee, mode, montant: dit, question }: Versement): Reponse {
    const exercice = this.#lu.exercice;
    // This label serves both in the sentences and in the year test below: a year is accepted when
    // its digits appear in the label. With no year given, the card is the current one.
    const carte = `carte ${etiquetteExercice(exercice, this.#lu.debut)}`;
    // Une carte s'enregistre à la date du jour : celle d'une autre année ne se prépare pas.
    if (annee && !carte.includes(String(annee))) {
      return { texte: `Je ne prépare que la ${carte}, celle de l’année en cours.` };
    }
    const qui = nomComplet(membre);
    const montant = lireMontant(this.#lu.groupe.prixCarte);
    if (montant <= 0) return { texte: 'Le prix de la carte n’est pas réglé dans votre groupe.' };
    // Checked before the question and the amount, so a card already paid gets the same answer
    // whether the person asks about it or reports it again.
    if (carteDeLAnnee(this.#lu.cotisations(membre.id), membre.id, exercice, this.#lu.debut)) {
      return { texte: `La ${carte} de ${qui} est déjà payée.` };
    }
    if (question) return { texte: `La ${carte} de ${qui} n’est pas encore payée.` };
    // An amount of 0 means none was said, and the group's price is used. Any other figure must
    // equal that price.
    if (dit && dit !== montant) {
      return { texte: `La ${carte} coûte ${formatMontant(montant)}, pas ${formatMontant(dit)}.` };
    }
    return preparer(`la ${carte} de ${qui}${supposee(mode)}`, {
      type: 'carte',
      ...this.#pour(membre, exercice, mode),
      montant,
    });
  }

  #cotisation(membre: Membre, demande: Versement): Reponse {
    const qui = nomComplet(membre);
    const cotisations = this.#lu.cotisations(membre.id);
    // The year comes from the request and may differ from the current one. Paid months, unpaid
    // months and the prepared entry all use this same year.
    const exercice = this.#lu.exerciceDe(demande);
    const enMots = (noms: readonly string[]) => this.#lu.enMots(noms, exercice);
    const payes = moisPayesPar(
      paiementsDeLExercice(cotisations, membre.id, exercice, this.#lu.debut),
    );
    const impayes = moisDeLExercice(this.#lu.debut).filter((m) => !payes.has(m));
    const habituel = lireMontant(membre.montant);
    const quelsMois = `Pour quels mois est le paiement de ${qui} ?`;
    const { montant, parMois, question, nie, donne } = demande;
    if (!uneSeuleAnnee(demande.mois, this.#lu.debut)) {
      return { texte: 'Ces mois sont sur deux années : dites-moi une année à la fois.' };
    }
    // Named months win. Otherwise #moisRegles deduces them from the amount or the count, and gives
    // null when it cannot.
    const voulus = demande.mois.length
      ? demande.mois
      : this.#moisRegles(demande, impayes, habituel);
    const deja = voulus?.filter((m) => payes.has(m)) ?? [];
    // A question is answered from the payments already recorded and stops here, before any check
    // that belongs to a new payment.
    if (question && voulus) {
      const dus = voulus.filter((m) => !payes.has(m));
      const dit = [
        deja.length ? `${qui} a payé ${enMots(deja)}.` : '',
        dus.length ? `${qui} n’a pas payé ${enMots(dus)}.` : '',
        // Dit et non demandé : la personne croit peut-être l'avoir noté, ou veut l'enlever.
        nie ? (deja.length ? SANS_PREPARER.defaire : 'Je n’ai rien préparé.') : '',
      ];
      return { texte: dit.filter(Boolean).join(' ') };
    }
    if (donne && !demande.mois.length && !demande.nombre) {
      const don =
        'Un don se note dans « Cotisations », avec le bouton « + » ou « Nouvelle entrée ».';
      return { texte: `${quelsMois} ${don}` };
    }
    // Must come before the « déjà payé » replies below: in December, a « janvier » already paid
    // may mean next year's, and those replies would hide that.
    const fermee = this.#anneeFermee(membre, demande, exercice, deja);
    if (fermee) return { texte: fermee };
    if (!impayes.length) return { texte: `${qui} a déjà payé toute l’année.` };
    if (!voulus?.length) {
      return { texte: quelsMois };
    }
    if (deja.length) {
      // The sum given covered all the months named, so it no longer fits the remaining ones and
      // has to be asked again.
      const reste = deja.length < voulus.length ? ' Dites-moi les autres mois, et leur somme.' : '';
      return { texte: `${qui} a déjà payé ${enMots(deja)}.${reste}` };
    }
    // Puts the months back in the order of the group's year and keeps each one once, so a month
    // said twice does not distort the division below.
    const mois = moisDeLExercice(this.#lu.debut).filter((m) => voulus.includes(m));
    // Groups with moisLibres accept months in any order. Elsewhere, an earlier month left unpaid
    // blocks the entry.
    const avant = this.#lu.groupe.moisLibres
      ? []
      : moisSautes(new Set(mois), (m) => payes.has(m), this.#lu.debut);
    if (avant.length) {
      return { texte: `${qui} doit d’abord ${enMots(avant)} : les mois se paient dans l’ordre.` };
    }
    // Son montant d'un mois, pour deux mois : en tout, ou chacun ?
    if (mois.length > 1 && !parMois && montant === habituel && habituel) {
      return { texte: `Combien pour chaque mois ? Vous dites ${formatMontant(montant)}.` };
    }
    // 10 000 for two months gives 5 000 each; 10 000 for three does not divide evenly and leads to
    // a question. With no amount, the result is 0, which passes the integer test and lets the
    // member's usual amount take over.
    const dit = parMois ? montant : montant / mois.length;
    if (!Number.isInteger(dit)) {
      return { texte: `Combien pour chaque mois ? ${formatMontant(montant)} ne se partage pas.` };
    }
    const montantParMois = dit || habituel;
    if (montantParMois <= 0) return { texte: `Quel montant pour ${enMots(mois)} ?` };
    return preparer(`la cotisation de ${qui} pour ${enMots(mois)}${supposee(demande.mode)}`, {
      type: 'cotisation',
      ...this.#pour(membre, exercice, demande.mode),
      mois,
      montantParMois,
      total: montantParMois * mois.length,
    });
  }

  /**
   * En décembre, « janvier » déjà payé est celui de l'an prochain : il ne se paie qu'une fois réglée l'année
   * en cours, et à partir de son premier jour.
   */
  #anneeFermee(
    membre: Membre,
    { annee, mois }: Versement,
    exercice: number,
    deja: string[],
  ): string {
    const { debut, maintenant } = this.#lu;
    // Only the first month named decides. When none is named, deja is empty, because deduced
    // months are taken from the unpaid ones, so prochain stays false.
    const [premier = ''] = mois;
    // How many months the named one lies behind today, within the group's year. If that year
    // starts in January, « janvier » said in December gives 11 - 0 = 11, above 6, so next year is
    // meant; « novembre » gives 1 and stays in the current year.
    const ecart =
      rangDansExercice(maintenant.getMonth(), debut) -
      rangDansExercice(MOIS.indexOf(premier), debut);
    const prochain = !annee && deja.length > 0 && ecart > 6;
    // An empty string means nothing blocks, and #cotisation goes on.
    if (!prochain && exercice <= this.#lu.exercice) return '';
    const suivant = this.#lu.exercice + 1;
    const dit = `${premier} ${anneeCivileDuMois(suivant, premier, debut)}`;
    const [personnes, cotisations] = [this.#lu.membres(), this.#lu.cotisations()];
    const ouverte = cotisationPossible(
      membre,
      personnes,
      cotisations,
      this.#lu.exercice,
      true,
      debut,
    );
    // When next year was only guessed, the person is asked to repeat the month with its year. When
    // the year was already explicit, the entry may proceed.
    if (ouverte) {
      const deja = `${nomComplet(membre)} a déjà payé ${premier.toLowerCase()}.`;
      return prochain ? `${deja} Pour l’année prochaine, dites « ${dit.toLowerCase()} ».` : '';
    }
    const jour = dateEnChiffres(dateDansExercice(suivant, maintenant, debut));
    return `${dit} n’est pas encore ouvert : il se note à partir du ${jour}.`;
  }

  /**
   * « Awa a payé 10 000 », « trois mois » : les premiers mois dus, quand ils tombent juste. « Awa a payé » ne
   * dit ni lesquels, ni combien.
   */
  #moisRegles({ montant, parMois, nombre }: Versement, impayes: string[], habituel: number) {
    // With free months, nothing says which ones are being paid. An amount per month without a
    // count does not say how many.
    if (this.#lu.groupe.moisLibres || (parMois && !nombre)) return null;
    // With a usual amount of 5 000, 10 000 gives 2, so the first two unpaid months; 12 500 gives
    // 2.5, so null. A usual amount of 0 gives Infinity or NaN, which the next line also rejects,
    // as it does a count above the unpaid months.
    const n = nombre || montant / habituel;
    return n > 0 && Number.isInteger(n) && n <= impayes.length ? impayes.slice(0, n) : null;
  }

  depense({ montant, motif, categorie, date, paye }: Depense): Reponse | null {
    if (!this.#lu.fonctions.depenses) return null;
    if (montant <= 0 || !motif) return { texte: DICTER_DEPENSE };
    // A member's name as the motive says who received the money, not what it was for.
    if (membresNommes(this.#lu.nommables, motif).length) {
      return {
        texte: `« ${motif} » est un membre : à quoi l’argent a-t-il servi ? ${DICTER_DEPENSE}`,
      };
    }
    // « J'ai payé le gamou » : sa propre participation, peut-être.
    const [tete = ''] = normaliserRecherche(motif).split(/[^a-z]+/);
    // The events are looked up only when paye is set; otherwise the list is empty and the test
    // below lets the expense through.
    const evenements = paye ? this.#lu.liste<Evenement>('evenements') : [];
    if (
      evenements.some(({ nom }) =>
        normaliserRecherche(nom)
          .split(/[^a-z]+/)
          .includes(tete),
      )
    ) {
      return {
        texte:
          `« ${motif} » est un événement du groupe : une participation se note dans « Événements ». ` +
          `Si c’est une dépense, dites « Dépense ${formatNombre(montant)} ${motif} ».`,
      };
    }
    return preparer(`la dépense « ${motif} »`, {
      type: 'depense',
      motif,
      montant,
      categorie,
      date,
    });
  }

  /**
   * Fields common to cards and contributions. The date is always today's, even for a month long
   * past.
   */
  #pour(membre: Membre, annee: number, mode: string) {
    const { id: membreId, matricule = '' } = membre;
    // Sans matricule, il distingue deux personnes du même nom.
    const numero = matricule ? '' : telAffiche(membre).replaceAll(' ', '\u00a0');
    return {
      membreId,
      nom: [nomComplet(membre), numero].filter(Boolean).join(' · '),
      matricule,
      annee,
      mode: mode || MODE_ESPECES,
      date: dateIso(this.#lu.maintenant),
    };
  }
}

const preparer = (quoi: string, proposition: object): Reponse => ({
  texte: `J’ai préparé ${quoi}. Vérifiez, puis enregistrez.`,
  propositions: [proposition],
});

/** Sans le moyen, l'argent est compté en espèces : la personne doit le savoir. */
const supposee = (mode: string): string => (mode ? '' : ', payée en espèces');

/** « Novembre à février » passe d'une année à l'autre, quand elle commence en janvier. */
function uneSeuleAnnee(mois: readonly string[], debut: number): boolean {
  // Months must arrive in the order they were said: only a last month followed directly by a first
  // one counts as crossing. With a year starting in January, November to February gives 10, 11, 0,
  // 1 and is refused; starting in October, it gives 1, 2, 3, 4 and passes.
  const rangs = mois.map((m) => rangDansExercice(MOIS.indexOf(m), debut));
  return !rangs.some((rang, i) => rang === 0 && rangs[i - 1] === 11);
}
