// Les saisies que l'assistant prépare : la personne les ouvre, les vérifie, et les enregistre elle-même.
import { carteDeLAnnee, moisSautes } from '../../commun/regles/argent/cotiser.ts';
import { formatMontant, lireMontant } from '../../commun/regles/argent/montants.ts';
import { modesPaiementGroupe } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import {
  MOIS,
  etiquetteExercice,
  moisDeLExercice,
  rangDansExercice,
  dateIso,
} from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { moisPayesPar, paiementsDeLExercice } from '../../commun/regles/personnes/statuts.ts';
import { enumerer } from '../../commun/regles/textes/enumerer.ts';
import type { Depense, Versement } from './comprendre.ts';
import { type GroupeLu, enumererDebut } from './groupe-lu.ts';
import { membresNommes } from './membres-nommes.ts';

/** Une phrase, et les saisies que la personne pourra ouvrir. Rien n'est écrit ici. */
export interface Reponse {
  texte: string;
  propositions?: object[];
}

export const DICTER_DEPENSE = 'Dites-moi le montant et le motif : « Dépense 5 000 transport ».';
const DICTER_VERSEMENT =
  'Dites-moi qui a payé, quel mois et comment : « Awa Diop a payé mars en espèces ».';

export const VERSER_AU_TOUR =
  'Dans une tontine, le versement se note au tour : ouvrez « Tontine », touchez la vôtre, puis ' +
  '« Cotiser » à côté du nom.';

/** Ce qu'on répond quand un mot de la phrase pourrait tout changer : rien n'est préparé. */
export const SANS_PREPARER = {
  defaire:
    'Je n’ai rien préparé. Pour enlever une dépense ou un versement, l’administrateur le touche dans ' +
    'la liste, puis touche la croix rouge. Ensuite, notez-le de nouveau s’il le faut.',
  flou: `Je n’ai pas tout compris, alors je n’ai rien préparé. Une personne à la fois. ${DICTER_VERSEMENT}`,
  'flou-depense':
    'Je n’ai pas tout compris, alors je n’ai rien préparé. Dites-moi une seule dépense, avec la somme ' +
    'payée en tout : « Dépense 5 000 transport ».',
  'jour-flou':
    'Je ne suis pas sûr du jour, alors je n’ai rien préparé. Une dépense se note à son jour : « hier », ' +
    '« le 5 mars ». Une cotisation s’enregistre à la date d’aujourd’hui : dites-la sans le jour.',
} as const;

export class Preparation {
  readonly #lu: GroupeLu;

  constructor(lu: GroupeLu) {
    this.#lu = lu;
  }

  /** `null` : ce groupe ne fait pas cela. */
  versement(demande: Versement): Reponse | null {
    const { quoi, nom, mode } = demande;
    const ouverte = quoi === 'carte' ? 'carteMembre' : 'cotisationsMensuelles';
    if (this.#lu.parTours && quoi === 'cotisation') return { texte: VERSER_AU_TOUR };
    if (!this.#lu.fonctions[ouverte]) return null;
    if (!nom) return { texte: DICTER_VERSEMENT };
    const trouves = membresNommes(this.#lu.membres(), nom);
    const [membre] = trouves;
    if (!membre) {
      // « Awa Diop viendra » : la personne existe, le reste n'est pas compris.
      const connu = nom.split(' ').some((mot) => membresNommes(this.#lu.membres(), mot).length);
      return {
        texte: connu
          ? SANS_PREPARER.flou
          : `Je ne trouve pas « ${nom} » parmi les membres du groupe.`,
      };
    }
    if (trouves.length > 1) {
      const noms = enumererDebut(trouves.map(avecMatricule));
      return { texte: `Qui donc ? ${noms}. Dites son nom entier ou son matricule.` };
    }
    const modes = modesPaiementGroupe(this.#lu.groupe);
    if (!modes.includes(mode)) {
      return { texte: `Votre groupe n’a pas « ${mode} ». Il reçoit : ${enumerer(modes)}.` };
    }
    return quoi === 'carte' ? this.#carte(membre, demande) : this.#cotisation(membre, demande);
  }

  #carte(membre: Membre, { annee, mode, montant: dit, question }: Versement): Reponse {
    const exercice = this.#lu.exercice;
    const carte = `carte ${etiquetteExercice(exercice, this.#lu.debut)}`;
    // Une carte s'enregistre à la date du jour : celle d'une autre année ne se prépare pas.
    if (annee && !carte.includes(String(annee))) {
      return { texte: `Je ne prépare que la ${carte}, celle de l’année en cours.` };
    }
    const qui = nomComplet(membre);
    const montant = lireMontant(this.#lu.groupe.prixCarte);
    if (montant <= 0) return { texte: 'Le prix de la carte n’est pas réglé dans votre groupe.' };
    if (carteDeLAnnee(this.#lu.cotisations(membre.id), membre.id, exercice, this.#lu.debut)) {
      return { texte: `La ${carte} de ${qui} est déjà payée.` };
    }
    if (question) return { texte: `La ${carte} de ${qui} n’est pas encore payée.` };
    if (dit && dit !== montant) {
      return { texte: `La ${carte} coûte ${formatMontant(montant)}, pas ${formatMontant(dit)}.` };
    }
    return preparer(`la ${carte} de ${qui}`, {
      type: 'carte',
      ...this.#pour(membre, exercice, mode),
      montant,
    });
  }

  #cotisation(membre: Membre, demande: Versement): Reponse {
    const qui = nomComplet(membre);
    const cotisations = this.#lu.cotisations(membre.id);
    const exercice = this.#lu.exerciceDe(demande);
    const enMots = (noms: readonly string[]) => this.#lu.enMots(noms, exercice);
    const payes = moisPayesPar(
      paiementsDeLExercice(cotisations, membre.id, exercice, this.#lu.debut),
    );
    const impayes = moisDeLExercice(this.#lu.debut).filter((m) => !payes.has(m));
    const habituel = lireMontant(membre.montant);
    const { montant, parMois, question } = demande;
    if (!uneSeuleAnnee(demande.mois, this.#lu.debut)) {
      return { texte: 'Ces mois sont sur deux années : dites-moi une année à la fois.' };
    }
    const voulus = demande.mois.length
      ? demande.mois
      : this.#moisRegles(demande, impayes, habituel);
    const deja = voulus?.filter((m) => payes.has(m)) ?? [];
    if (question && voulus) {
      const dus = voulus.filter((m) => !payes.has(m));
      const oui = deja.length ? `${qui} a payé ${enMots(deja)}. ` : '';
      return { texte: (oui + (dus.length ? `${qui} n’a pas payé ${enMots(dus)}.` : '')).trim() };
    }
    if (!impayes.length) return { texte: `${qui} a déjà payé toute l’année.` };
    if (!voulus?.length) {
      return { texte: `Pour quels mois ${qui} a-t-il payé ? Dites-moi aussi la somme.` };
    }
    if (deja.length) {
      const reste = deja.length < voulus.length ? ' Dites-moi les autres mois, et leur somme.' : '';
      return { texte: `${qui} a déjà payé ${enMots(deja)}.${reste}` };
    }
    const mois = moisDeLExercice(this.#lu.debut).filter((m) => voulus.includes(m));
    const avant = this.#lu.groupe.moisLibres
      ? []
      : moisSautes(new Set(mois), (m) => payes.has(m), this.#lu.debut);
    if (avant.length) {
      return { texte: `${qui} doit d’abord ${enMots(avant)} : les mois se paient dans l’ordre.` };
    }
    const dit = parMois ? montant : montant / mois.length;
    if (!Number.isInteger(dit)) {
      return { texte: `Combien pour chaque mois ? ${formatMontant(montant)} ne se partage pas.` };
    }
    const montantParMois = dit || habituel;
    if (montantParMois <= 0) return { texte: `Quel montant ${qui} a-t-il payé ?` };
    return preparer(`la cotisation de ${qui} pour ${enMots(mois)}`, {
      type: 'cotisation',
      ...this.#pour(membre, exercice, demande.mode),
      mois,
      montantParMois,
      total: montantParMois * mois.length,
    });
  }

  /** « Awa a payé 10 000 », « trois mois » : les premiers mois dus, quand ils tombent juste. */
  #moisRegles({ montant, parMois, nombre }: Versement, impayes: string[], habituel: number) {
    const sansDire = !nombre && !montant;
    if (!sansDire && (this.#lu.groupe.moisLibres || (parMois && !nombre))) return null;
    const n = nombre || (montant ? montant / habituel : 1);
    return Number.isInteger(n) && n <= impayes.length ? impayes.slice(0, n) : null;
  }

  depense({ montant, motif, categorie, date }: Depense): Reponse | null {
    if (!this.#lu.fonctions.depenses) return null;
    if (montant <= 0 || !motif) {
      return { texte: DICTER_DEPENSE };
    }
    return preparer(`la dépense « ${motif} »`, {
      type: 'depense',
      motif,
      montant,
      categorie,
      date,
    });
  }

  #pour(membre: Membre, annee: number, mode: string) {
    const { id: membreId, matricule = '' } = membre;
    return {
      membreId,
      nom: nomComplet(membre),
      matricule,
      annee,
      mode,
      date: dateIso(this.#lu.maintenant),
    };
  }
}

const preparer = (quoi: string, proposition: object): Reponse => ({
  texte: `J’ai préparé ${quoi}. Vérifiez, puis enregistrez.`,
  propositions: [proposition],
});

/** « Novembre à février » passe d'une année à l'autre, quand elle commence en janvier. */
function uneSeuleAnnee(mois: readonly string[], debut: number): boolean {
  const rangs = mois.map((m) => rangDansExercice(MOIS.indexOf(m), debut));
  return !rangs.some((rang, i) => rang === 0 && rangs[i - 1] === 11);
}

const avecMatricule = (m: Membre) =>
  m.matricule ? `${nomComplet(m)} (mat. ${m.matricule})` : nomComplet(m);
