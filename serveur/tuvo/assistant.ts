/*
 * Turns one message into a text reply for a group member or the owner of a personal space. The
 * message and earlier turns are read into a demand, whose kind picks a branch: payments and
 * expenses go to Preparation, who owes what goes to Situation, and monthly totals and the cash
 * balance are computed here. All three read the group through one shared GroupeLu. What the caller
 * may see or record is decided here from Appelant, before the helper is asked, and a branch with
 * nothing to say falls back to the help text.
 */
import { soldeCaisse } from '../../commun/regles/argent/caisse.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import {
  cotisationsDuMois,
  depensesDuMoisCivil,
} from '../../commun/regles/argent/tableau-de-bord.ts';
import type { Entree } from '../../commun/regles/enregistrements.ts';
import { soldeMouvements, totauxMouvements } from '../../commun/regles/perso/mouvements.ts';
import { entreesCaisse, sortiesCaisse } from '../../commun/regles/prets/bilan.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import {
  entreesCaisseTontines,
  entreesDateesTontines,
  sortiesCaisseTontines,
} from '../../commun/regles/tontine/caisse.ts';
import { deMois, moisTontineDe } from '../../commun/regles/tontine/mois-tontine.ts';
import type { EtatAssistant, TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import type { Appelant } from '../appelant.ts';
import type { Appel } from '../fonction.ts';
import type { Demande, Versement } from './demandes.ts';
import { GroupeLu } from './groupe-lu.ts';
import {
  DICTER_DEPENSE,
  DICTER_VERSEMENT,
  Preparation,
  SANS_PREPARER,
  VERSER_AU_TOUR,
  type Reponse,
} from './preparation.ts';
import { Situation } from './situation.ts';
import { comprendreLaSuite } from './suite.ts';

/** L'assistant de démonstration : quelques règles, et ce que la personne peut lire de son groupe. */
export class Assistant {
  readonly #qui: Appelant;
  readonly #lu: GroupeLu;
  readonly #preparation: Preparation;
  readonly #situation: Situation;

  /**
   * The group is read here, not at the first question. Preparation and Situation get the same
   * GroupeLu, so they work with the same instant and the same cached member names as this class.
   */
  constructor(appel: Appel, qui: Appelant, groupeId: string) {
    this.#qui = qui;
    this.#lu = new GroupeLu(appel, groupeId);
    this.#preparation = new Preparation(this.#lu);
    this.#situation = new Situation(this.#lu);
  }

  /**
   * Preparing takes two things at once: a caller who manages the group, and a group that has
   * monthly contributions or expenses. The help and greeting texts read the same flag, so they
   * don't offer what repondre would refuse.
   */
  get etat(): EtatAssistant {
    const { tuvoIA: ecrit, tuvoVoix: vocal, cotisationsMensuelles, depenses } = this.#lu.fonctions;
    const peutPreparer = this.#qui.gere && (cotisationsMensuelles || depenses);
    return { disponible: ecrit || vocal, ecrit, vocal, peutPreparer };
  }

  /** `historique` : les tours d'avant, pour qu'une réponse complète la demande qui l'a fait poser. */
  repondre(message: string, historique: readonly TourTuvo[] = []): Reponse {
    // À qui ne voit pas les autres, rien ne doit dire qui est du groupe.
    const unNom = (mot: string) =>
      this.#qui.voitTout && this.#lu.nommables.some(({ nom }) => nom.includes(mot));
    // The phrase is read with the instant held by GroupeLu, the one the totals below also use.
    // unNom accepts part of a name, since it tests inclusion.
    const demande = comprendreLaSuite(message, historique, this.#lu.maintenant, unNom);
    // An amount can also arrive in an 'aide' demand: « transport 5 000 » carries somme without
    // being a recognised expense.
    const argent = DE_L_ARGENT.has(demande.quoi) || ('somme' in demande && demande.somme);
    // This has to run before the switch: in a personal space a 'depense' would otherwise reach the
    // group's preparation. Questions about contributions get the same explanation.
    if (this.#lu.pourSoi && argent) return this.#expliquer('comment-depenser');
    switch (demande.quoi) {
      case 'cotisation':
      case 'carte':
        // A question is handled before the gere check, because asking whether someone paid records
        // nothing; only preparing a payment is kept for managers.
        if (demande.question) return this.#aPaye(demande);
        if (!this.#qui.gere) return this.#reserve();
        return this.#preparation.versement(demande) ?? this.#aide();
      case 'depense':
        if (!this.#qui.gere) return this.#reserve();
        return this.#preparation.depense(demande) ?? this.#aide();
      case 'defaire':
      case 'flou':
      case 'flou-depense':
      case 'jour-flou':
      case 'paye-quoi':
      case 'habitude':
      case 'en-lettres':
        // peutPreparer is false for two different reasons. A manager whose group has neither
        // contributions nor expenses gets the help text; anyone else is told who records the
        // money.
        if (!this.etat.peutPreparer) return this.#qui.gere ? this.#aide() : this.#reserve();
        // The anchors matter: 'flou' and 'habitude' are about members' payments, which here go to
        // a turn, while 'flou-depense' must keep its own reply below.
        if (this.#lu.parTours && /^(?:flou|habitude)$/.test(demande.quoi))
          return { texte: VERSER_AU_TOUR };
        return { texte: SANS_PREPARER[demande.quoi] };
      case 'retards':
        return this.#desMembres(() => this.#situation.retards(demande.aJour));
      case 'payeurs':
        return this.#desMembres(() => this.#situation.payeurs(demande));
      case 'a-jour':
        // An empty name means the person speaking, so no right to see other members is needed.
        if (!demande.nom) return this.#deSoi();
        return this.#desMembres(() => this.#situation.de(demande.nom));
      case 'total':
        return this.#qui.voitTout ? this.#total(demande.mois) : this.#aide();
      case 'total-depenses':
        return this.#qui.voitTout ? this.#totalDepenses(demande.mois) : this.#aide();
      case 'caisse':
        return this.#qui.voitTout ? { texte: this.#caisse() } : this.#aide();
      case 'ici':
      case 'comment-payer':
      case 'comment-depenser':
      case 'comment-noter':
        return this.#expliquer(demande.quoi);
      default:
        if (demande.poli) return this.#accueillir();
        // Here only an amount was understood. Someone who can prepare is asked what was paid; for
        // others the help text is enough.
        if (demande.somme && this.etat.peutPreparer) return { texte: SANS_PREPARER['paye-quoi'] };
        return this.#aide();
    }
  }

  /**
   * Ce que doivent les autres, pour qui le voit dans l'application ; à tout autre, ce qu'il doit lui-même,
   * et la même réponse quel que soit le nom : elle ne dit pas qui est du groupe.
   */
  #desMembres(dire: () => string): Reponse {
    // Without dues there is nothing to owe, so even a manager gets the help text here.
    if (!this.#cotise) return this.#aide();
    // dire runs only once voitTout is known to hold; for other callers the name is never looked
    // up, which keeps the reply the same whether or not it exists.
    if (this.#qui.voitTout) return { texte: dire() };
    const { texte } = this.#deSoi();
    return { texte: `${texte} Des autres membres, je ne parle qu’aux responsables du groupe.` };
  }

  #deSoi(): Reponse {
    // Checked again because 'a-jour' without a name comes here directly, not through #desMembres.
    if (!this.#cotise) return this.#aide();
    return { texte: this.#situation.deSoi(this.#qui.uid, this.#qui.fiche) };
  }

  /** On y doit de l'argent au groupe, par mois ou par tour. */
  get #cotise(): boolean {
    const { membres, cotisationsMensuelles } = this.#lu.fonctions;
    return membres && (cotisationsMensuelles || this.#lu.parTours);
  }

  /** « Awa a payé mars ? » */
  #aPaye(demande: Versement): Reponse {
    const { quoi, nom } = demande;
    // In a group paid by turns a contribution has no month to check, so the member's overall
    // situation answers instead. A question about a card still goes to the preparation. Callers
    // without voitTout also take this path, and #desMembres then answers with their own situation.
    if (!this.#qui.voitTout || (this.#lu.parTours && quoi === 'cotisation'))
      return this.#desMembres(() => this.#situation.de(nom));
    return this.#preparation.versement(demande) ?? this.#aide();
  }

  /** Ce que l'accueil du groupe affiche ; dans un espace personnel, le solde de ses finances. */
  #caisse(): string {
    if (this.#lu.pourSoi) {
      return `Il vous reste ${formatMontant(soldeMouvements(this.#lu.liste('financesPerso')))}.`;
    }
    const [prets, tontines] = [this.#lu.liste<Pret>('prets'), this.#lu.tontines()];
    const dons = sommeMontants(this.#lu.liste<Entree>('entrees'));
    // Loans, tontines and gifts are folded into one pair of flows. With 10 000 back from loans, 5
    // 000 from tontines and 2 000 in gifts, entrees is 17 000. Gifts have no outgoing side. A new
    // source of money must be added here, or the balance given will leave it out.
    const solde = soldeCaisse(
      this.#lu.cotisations(),
      this.#lu.liste('depenses'),
      this.#lu.liste('evenements'),
      {
        entrees: entreesCaisse(prets) + entreesCaisseTontines(tontines) + dons,
        sorties: sortiesCaisse(prets) + sortiesCaisseTontines(tontines),
      },
    );
    return `La caisse du groupe a ${formatMontant(solde)}.`;
  }

  #total(dit: number | null): Reponse {
    const debut = this.#debutDuMois(dit);
    // Tested before cotisationsMensuelles, since a group paid by turns may not have that function
    // and would otherwise get the help text. Payments are kept by date prefix, so v.date must
    // begin with the same form of month as the key from moisTontineDe.
    if (this.#lu.parTours) {
      const cle = moisTontineDe(debut);
      const verses = entreesDateesTontines(this.#lu.tontines()).filter((v) =>
        v.date.startsWith(cle),
      );
      return sommeDuMois('versements', debut, sommeMontants(verses));
    }
    if (!this.#lu.fonctions.cotisationsMensuelles) return this.#aide();
    const cotisations = this.#lu.cotisations();
    const [annee, mois] = [debut.getFullYear(), debut.getMonth()];
    const total = cotisationsDuMois(cotisations, annee, mois, this.#lu.maintenant, this.#lu.debut);
    return sommeDuMois('cotisations', debut, total);
  }

  #totalDepenses(dit: number | null): Reponse {
    const debut = this.#debutDuMois(dit);
    const [annee, mois] = [debut.getFullYear(), debut.getMonth()];
    // A personal space keeps income and expenses together in financesPerso, so only the depenses
    // part of its totals is used; a group has a separate collection.
    const total = this.#lu.pourSoi
      ? totauxMouvements(this.#lu.liste('financesPerso'), annee, mois).depenses
      : depensesDuMoisCivil(this.#lu.liste('depenses'), annee, mois);
    return sommeDuMois('dépenses', debut, total);
  }

  /** Le dernier mois de ce nom ; sans nom, celui en cours. */
  #debutDuMois(dit: number | null): Date {
    const [annee, mois] = [this.#lu.maintenant.getFullYear(), this.#lu.maintenant.getMonth()];
    // Months run from 0 to 11. In March 2026 (2), « novembre » is 10, later than 2, so it gives 1
    // November 2025; « février » (1) stays in 2026. The ?? is needed because January is 0, which
    // || would replace with the current month.
    return new Date(dit !== null && dit > mois ? annee - 1 : annee, dit ?? mois, 1);
  }

  /** Les questions que l'application donne en exemple. */
  #expliquer(quoi: 'ici' | 'comment-payer' | 'comment-depenser' | 'comment-noter'): Reponse {
    const { cotisationsMensuelles, depenses } = this.#lu.fonctions;
    // Answered before the gere check below, because paying concerns ordinary members too.
    if (quoi === 'comment-payer') {
      if (!cotisationsMensuelles) return this.#aide();
      return {
        texte:
          'Sur l’accueil de votre espace membre, touchez « Payer » ou « Je cotise », choisissez les ' +
          'mois, puis touchez « Valider ». Sans ces boutons, payez votre trésorier : il l’enregistre.',
      };
    }
    if (this.#lu.pourSoi) {
      return {
        texte:
          'Sur l’accueil, touchez « Dépense » ou « Entrée », écrivez le montant, choisissez la ' +
          'catégorie, puis touchez « Ajouter ». Votre solde se calcule tout seul.',
      };
    }
    if (quoi === 'ici') return this.#aide();
    // Past this point the replies explain how to dictate an entry, which only managers can do.
    if (!this.#qui.gere) return depenses ? this.#reserve() : this.#aide();
    if (quoi === 'comment-noter') {
      if (this.#lu.parTours) return { texte: VERSER_AU_TOUR };
      return cotisationsMensuelles ? { texte: DICTER_VERSEMENT } : this.#aide();
    }
    return depenses ? { texte: DICTER_DEPENSE } : this.#aide();
  }

  #reserve(): Reponse {
    return { texte: 'L’administrateur et le trésorier enregistrent l’argent du groupe.' };
  }

  /** « Bonjour », « merci », « laisse tomber ». */
  #accueillir(): Reponse {
    return {
      texte: this.etat.peutPreparer
        ? 'Je vous écoute. Dites-moi ce qu’un membre a payé, ou une dépense, et je la prépare. Demandez-moi aussi qui est en retard.'
        : 'Je vous écoute.',
    };
  }

  #aide(): Reponse {
    // The sentence starts with its own space, so the text joins up correctly whether it is present
    // or empty.
    const ici = this.etat.peutPreparer
      ? ' Je prépare une cotisation, une carte ou une dépense, et je dis qui est en retard.'
      : '';
    return {
      texte:
        `Je ne sais pas encore répondre à cela.${ici} Pour le reste, cherchez dans l’aide de la page : ` +
        // Le panneau de la voix n'a que « Conversation » : le second bouton est derrière.
        'ouvrez la conversation, puis touchez « Nouvelle question ».',
    };
  }
}

/**
 * This constant and the set below are declared after the class, which works because they are read
 * only when a method runs, once the module has loaded.
 */
const sommeDuMois = (quoi: string, debut: Date, total: number): Reponse => ({
  texte: `Les ${quoi} ${deMois(moisTontineDe(debut))} font ${formatMontant(total)}.`,
});

/** Dans un espace personnel, la personne les note elle-même. */
const DE_L_ARGENT: ReadonlySet<Demande['quoi']> = new Set([
  ...(['cotisation', 'carte', 'depense', 'defaire', 'flou', 'flou-depense'] as const),
  ...(['jour-flou', 'paye-quoi', 'habitude', 'en-lettres'] as const),
]);
