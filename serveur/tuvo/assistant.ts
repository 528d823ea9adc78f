import { moisEnRetardCourant } from '../../commun/regles/argent/cotiser.ts';
import { soldeCaisse } from '../../commun/regles/argent/caisse.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import {
  cotisationsDuMois,
  depensesDuMoisCivil,
} from '../../commun/regles/argent/tableau-de-bord.ts';
import type { Entree, Membre } from '../../commun/regles/enregistrements.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { statutCotisation } from '../../commun/regles/personnes/statuts.ts';
import { soldeMouvements, totauxMouvements } from '../../commun/regles/perso/mouvements.ts';
import { entreesCaisse, sortiesCaisse } from '../../commun/regles/prets/bilan.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import { pluriel } from '../../commun/regles/textes/pluriel.ts';
import {
  entreesCaisseTontines,
  entreesDateesTontines,
  sortiesCaisseTontines,
} from '../../commun/regles/tontine/caisse.ts';
import { deMois } from '../../commun/regles/tontine/mois-tontine.ts';
import { membreEnRetardTontine } from '../../commun/regles/tontine/ponctualite.ts';
import type { EtatAssistant, TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import type { Appelant } from '../appelant.ts';
import type { Appel } from '../fonction.ts';
import { GroupeLu, enumererDebut } from './groupe-lu.ts';
import {
  DICTER_DEPENSE,
  Preparation,
  SANS_PREPARER,
  VERSER_AU_TOUR,
  type Reponse,
} from './preparation.ts';
import { comprendreLaSuite } from './suite.ts';

/** L'assistant de démonstration : quelques règles, et ce que la personne peut lire de son groupe. */
export class Assistant {
  readonly #qui: Appelant;
  readonly #lu: GroupeLu;
  readonly #preparation: Preparation;

  constructor(appel: Appel, qui: Appelant, groupeId: string) {
    this.#qui = qui;
    this.#lu = new GroupeLu(appel, groupeId);
    this.#preparation = new Preparation(this.#lu);
  }

  get etat(): EtatAssistant {
    const { tuvoIA: ecrit, tuvoVoix: vocal, cotisationsMensuelles, depenses } = this.#lu.fonctions;
    const peutPreparer = this.#qui.gere && (cotisationsMensuelles || depenses);
    return { disponible: ecrit || vocal, ecrit, vocal, peutPreparer };
  }

  /** `historique` : les tours d'avant, pour qu'une réponse complète la demande qui l'a fait poser. */
  repondre(message: string, historique: readonly TourTuvo[] = []): Reponse {
    const demande = comprendreLaSuite(message, historique, this.#lu.maintenant);
    switch (demande.quoi) {
      case 'cotisation':
      case 'carte':
        if (!this.#qui.gere) return this.#reserve();
        return this.#preparation.versement(demande) ?? this.#aide();
      case 'depense':
        if (!this.#qui.gere) return this.#reserve();
        return this.#preparation.depense(demande) ?? this.#aide();
      case 'defaire':
      case 'flou':
      case 'flou-depense':
      case 'jour-flou':
        if (!this.etat.peutPreparer) return this.#qui.gere ? this.#aide() : this.#reserve();
        if (this.#lu.parTours && demande.quoi === 'flou') return { texte: VERSER_AU_TOUR };
        return { texte: SANS_PREPARER[demande.quoi] };
      case 'retards':
        if (!this.#lu.fonctions.membres) return this.#aide();
        return { texte: this.#qui.voitTout ? this.#retards() : this.#aJour() };
      case 'total':
        return this.#qui.voitTout ? this.#total() : this.#aide();
      case 'total-depenses':
        return this.#qui.voitTout ? this.#totalDepenses() : this.#aide();
      case 'caisse':
        return this.#qui.voitTout ? { texte: this.#caisse() } : this.#aide();
      case 'a-jour':
        return { texte: this.#aJour() };
      case 'ici':
      case 'comment-payer':
      case 'comment-depenser':
        return this.#expliquer(demande.quoi);
      default:
        return this.#aide();
    }
  }

  #retards(): string {
    const membres = this.#lu.membres();
    const enRetard = this.#lu.fonctions.tontine
      ? this.#enRetardTontine()
      : this.#enRetardCotisation();
    const noms = membres.filter(enRetard).map(nomComplet);
    if (!noms.length) return 'Personne n’est en retard : tous les membres sont à jour.';
    return `${pluriel(noms.length, 'membre')} en retard : ${enumererDebut(noms)}.`;
  }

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

  /** Ce que l'accueil du groupe affiche ; dans un espace personnel, le solde de ses finances. */
  #caisse(): string {
    const { financesPerso, membres } = this.#lu.fonctions;
    if (financesPerso && !membres) {
      return `Il vous reste ${formatMontant(soldeMouvements(this.#lu.liste('financesPerso')))}.`;
    }
    const [prets, tontines] = [this.#lu.liste<Pret>('prets'), this.#lu.tontines()];
    const dons = sommeMontants(this.#lu.liste<Entree>('entrees'));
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

  #total(): Reponse {
    const [annee, mois] = this.#moisCivil;
    if (this.#lu.parTours) {
      const ceMois = dateIso(this.#lu.maintenant).slice(0, 7);
      const verses = entreesDateesTontines(this.#lu.tontines()).filter((v) =>
        v.date.startsWith(ceMois),
      );
      return this.#sommeDuMois('versements', sommeMontants(verses));
    }
    if (!this.#lu.fonctions.cotisationsMensuelles) return this.#aide();
    const cotisations = this.#lu.cotisations();
    const total = cotisationsDuMois(cotisations, annee, mois, this.#lu.maintenant, this.#lu.debut);
    return this.#sommeDuMois('cotisations', total);
  }

  #totalDepenses(): Reponse {
    const [annee, mois] = this.#moisCivil;
    const { financesPerso, membres } = this.#lu.fonctions;
    const total =
      financesPerso && !membres
        ? totauxMouvements(this.#lu.liste('financesPerso'), annee, mois).depenses
        : depensesDuMoisCivil(this.#lu.liste('depenses'), annee, mois);
    return this.#sommeDuMois('dépenses', total);
  }

  get #moisCivil(): [number, number] {
    return [this.#lu.maintenant.getFullYear(), this.#lu.maintenant.getMonth()];
  }

  #sommeDuMois(quoi: string, total: number): Reponse {
    const mois = deMois(dateIso(this.#lu.maintenant).slice(0, 7));
    return { texte: `Les ${quoi} ${mois} font ${formatMontant(total)}.` };
  }

  #aJour(): string {
    const { uid, fiche } = this.#qui;
    const moi = { ...fiche, id: uid };
    if (this.#lu.parTours) {
      return this.#enRetardTontine()(moi)
        ? 'Vous êtes en retard dans votre tontine.'
        : 'Vous êtes à jour. Merci !';
    }
    const n = moisEnRetardCourant(
      moi,
      this.#lu.cotisations(uid),
      this.#lu.groupe,
      this.#lu.maintenant,
    );
    return n ? `Il vous reste ${n} mois de cotisation en retard.` : 'Vous êtes à jour. Merci !';
  }

  /** Les questions que l'application donne en exemple. */
  #expliquer(quoi: 'ici' | 'comment-payer' | 'comment-depenser'): Reponse {
    const { cotisationsMensuelles, depenses, financesPerso, membres } = this.#lu.fonctions;
    if (quoi === 'comment-payer') {
      if (!cotisationsMensuelles) return this.#aide();
      return {
        texte:
          'Sur l’accueil de votre espace membre, touchez « Payer » ou « Je cotise », choisissez les ' +
          'mois, puis touchez « Valider ». Sans ces boutons, payez votre trésorier : il l’enregistre.',
      };
    }
    if (financesPerso && !membres) {
      return {
        texte:
          'Sur l’accueil, touchez « Dépense » ou « Entrée », écrivez le montant, choisissez la ' +
          'catégorie, puis touchez « Ajouter ». Votre solde se calcule tout seul.',
      };
    }
    if (quoi === 'ici' || !depenses) return this.#aide();
    return this.#qui.gere ? { texte: DICTER_DEPENSE } : this.#reserve();
  }

  #reserve(): Reponse {
    return { texte: 'L’administrateur et le trésorier enregistrent l’argent du groupe.' };
  }

  #aide(): Reponse {
    const ici = this.etat.peutPreparer;
    return {
      texte: ici
        ? 'Je ne sais pas encore répondre à cela. Je prépare une cotisation, une carte ou une dépense, ' +
          'et je dis qui est en retard. Pour le reste, touchez « Nouvelle question » et cherchez dans l’aide de la page.'
        : 'Je ne sais pas encore répondre à cela : touchez « Nouvelle question » et cherchez dans l’aide de la page.',
    };
  }
}
