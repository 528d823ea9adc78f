import {
  carteDeLAnnee,
  moisEnRetardCourant,
  moisSautes,
} from '../../commun/regles/argent/cotiser.ts';
import { soldeCaisse } from '../../commun/regles/argent/caisse.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatMontant, lireMontant } from '../../commun/regles/argent/montants.ts';
import { modesPaiementGroupe } from '../../commun/regles/argent/moyens-paiement.ts';
import {
  cotisationsDuMois,
  depensesDuMoisCivil,
} from '../../commun/regles/argent/tableau-de-bord.ts';
import { type Filtre, enFiches } from '../../commun/regles/documents.ts';
import type { Cotisation, Entree, Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import type { FonctionsGroupe } from '../../commun/regles/groupe/types-groupe.ts';
import {
  MOIS,
  anneeCivileDuMois,
  debutAnneeDe,
  etiquetteExercice,
  exerciceCourant,
  exerciceDuMois,
  moisDeLExercice,
  rangDansExercice,
  dateIso,
} from '../../commun/regles/mois/mois.ts';
import { membresDuGroupe } from '../../commun/regles/personnes/membres-du-groupe.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import {
  moisPayesPar,
  paiementsDeLExercice,
  statutCotisation,
} from '../../commun/regles/personnes/statuts.ts';
import { soldeMouvements, totauxMouvements } from '../../commun/regles/perso/mouvements.ts';
import { entreesCaisse, sortiesCaisse } from '../../commun/regles/prets/bilan.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import { enumerer } from '../../commun/regles/textes/enumerer.ts';
import { pluriel } from '../../commun/regles/textes/pluriel.ts';
import {
  entreesCaisseTontines,
  entreesDateesTontines,
  sortiesCaisseTontines,
} from '../../commun/regles/tontine/caisse.ts';
import { deMois } from '../../commun/regles/tontine/mois-tontine.ts';
import { membreEnRetardTontine } from '../../commun/regles/tontine/ponctualite.ts';
import { type Tontine, tontineComplete } from '../../commun/regles/tontine/enregistrements.ts';
import type { EtatAssistant, TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import { lireGroupe } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { typeDuGroupe } from '../code-groupe.ts';
import type { Magasin } from '../magasin.ts';
import type { Appel } from '../fonction.ts';
import type { Depense, Versement } from './comprendre.ts';
import { comprendreLaSuite } from './suite.ts';
import { membresNommes } from './membres-nommes.ts';

/** Une phrase, et les saisies que la personne pourra ouvrir. Rien n'est écrit ici. */
interface Reponse {
  texte: string;
  propositions?: object[];
}

/** Les membres nommés dans une réponse ; les autres se comptent. */
const MAX_NOMS = 10;
const DICTER_DEPENSE = 'Dites-moi le montant et le motif : « Dépense 5 000 transport ».';
const DICTER_VERSEMENT =
  'Dites-moi qui a payé, quel mois et comment : « Awa Diop a payé mars en espèces ».';

const VERSER_AU_TOUR =
  'Dans une tontine, le versement se note au tour : ouvrez « Tontine », touchez la vôtre, puis ' +
  '« Cotiser » à côté du nom.';

/** Ce qu'on répond quand un mot de la phrase pourrait tout changer : rien n'est préparé. */
const SANS_PREPARER = {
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

/** L'assistant de démonstration : quelques règles, et ce que la personne peut lire de son groupe. */
export class Assistant {
  readonly #magasin: Magasin;
  readonly #qui: Appelant;
  readonly #groupe: Groupe;
  readonly #fonctions: FonctionsGroupe;
  /** Les versements y vont à un tour, pas à un mois. */
  readonly #parTours: boolean;
  readonly #maintenant: Date;
  readonly #debut: number;

  constructor({ magasin, horloge }: Appel, qui: Appelant, groupeId: string) {
    this.#magasin = magasin;
    this.#qui = qui;
    this.#groupe = lireGroupe(magasin, groupeId);
    const { id, fonctions } = typeDuGroupe(magasin, this.#groupe.type);
    this.#fonctions = fonctions;
    this.#parTours = id === 'tontine' && fonctions.tontine;
    this.#maintenant = new Date(horloge.maintenant());
    this.#debut = debutAnneeDe(this.#groupe);
  }

  get etat(): EtatAssistant {
    const { tuvoIA: ecrit, tuvoVoix: vocal, cotisationsMensuelles, depenses } = this.#fonctions;
    const peutPreparer = this.#qui.gere && (cotisationsMensuelles || depenses);
    return { disponible: ecrit || vocal, ecrit, vocal, peutPreparer };
  }

  /** `historique` : les tours d'avant, pour qu'une réponse complète la demande qui l'a fait poser. */
  repondre(message: string, historique: readonly TourTuvo[] = []): Reponse {
    const demande = comprendreLaSuite(message, historique, this.#maintenant);
    switch (demande.quoi) {
      case 'cotisation':
      case 'carte':
        return this.#qui.gere ? this.#versement(demande) : this.#reserve();
      case 'depense':
        return this.#qui.gere ? this.#depense(demande) : this.#reserve();
      case 'defaire':
      case 'flou':
      case 'flou-depense':
      case 'jour-flou':
        if (!this.etat.peutPreparer) return this.#qui.gere ? this.#aide() : this.#reserve();
        if (this.#parTours && demande.quoi === 'flou') return { texte: VERSER_AU_TOUR };
        return { texte: SANS_PREPARER[demande.quoi] };
      case 'retards':
        if (!this.#fonctions.membres) return this.#aide();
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

  // ——— Préparer

  #versement(demande: Versement): Reponse {
    const { quoi, nom, mode } = demande;
    const ouverte = quoi === 'carte' ? 'carteMembre' : 'cotisationsMensuelles';
    if (this.#parTours && quoi === 'cotisation') return { texte: VERSER_AU_TOUR };
    if (!this.#fonctions[ouverte]) return this.#aide();
    if (!nom) return { texte: DICTER_VERSEMENT };
    const trouves = membresNommes(this.#membres(), nom);
    const [membre] = trouves;
    if (!membre) {
      // « Awa Diop viendra » : la personne existe, le reste n'est pas compris.
      const connu = nom.split(' ').some((mot) => membresNommes(this.#membres(), mot).length);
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
    const modes = modesPaiementGroupe(this.#groupe);
    if (!modes.includes(mode)) {
      return { texte: `Votre groupe n’a pas « ${mode} ». Il reçoit : ${enumerer(modes)}.` };
    }
    return quoi === 'carte' ? this.#carte(membre, demande) : this.#cotisation(membre, demande);
  }

  #carte(membre: Membre, { annee, mode, montant: dit, question }: Versement): Reponse {
    const exercice = this.#exercice;
    const carte = `carte ${etiquetteExercice(exercice, this.#debut)}`;
    // Une carte s'enregistre à la date du jour : celle d'une autre année ne se prépare pas.
    if (annee && !carte.includes(String(annee))) {
      return { texte: `Je ne prépare que la ${carte}, celle de l’année en cours.` };
    }
    const qui = nomComplet(membre);
    const montant = lireMontant(this.#groupe.prixCarte);
    if (montant <= 0) return { texte: 'Le prix de la carte n’est pas réglé dans votre groupe.' };
    if (carteDeLAnnee(this.#cotisations(membre.id), membre.id, exercice, this.#debut)) {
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
    const cotisations = this.#cotisations(membre.id);
    const exercice = this.#exerciceDe(demande);
    const enMots = (noms: readonly string[]) => this.#enMots(noms, exercice);
    const payes = moisPayesPar(paiementsDeLExercice(cotisations, membre.id, exercice, this.#debut));
    const impayes = moisDeLExercice(this.#debut).filter((m) => !payes.has(m));
    const habituel = lireMontant(membre.montant);
    const { montant, parMois, question } = demande;
    if (!uneSeuleAnnee(demande.mois, this.#debut)) {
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
    const mois = moisDeLExercice(this.#debut).filter((m) => voulus.includes(m));
    const avant = this.#groupe.moisLibres
      ? []
      : moisSautes(new Set(mois), (m) => payes.has(m), this.#debut);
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
    if (!sansDire && (this.#groupe.moisLibres || (parMois && !nombre))) return null;
    const n = nombre || (montant ? montant / habituel : 1);
    return Number.isInteger(n) && n <= impayes.length ? impayes.slice(0, n) : null;
  }

  #depense({ montant, motif, categorie, date }: Depense): Reponse {
    if (!this.#fonctions.depenses) return this.#aide();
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
      date: dateIso(this.#maintenant),
    };
  }

  // ——— Répondre

  #retards(): string {
    const membres = this.#membres();
    const enRetard = this.#fonctions.tontine ? this.#enRetardTontine() : this.#enRetardCotisation();
    const noms = membres.filter(enRetard).map(nomComplet);
    if (!noms.length) return 'Personne n’est en retard : tous les membres sont à jour.';
    return `${pluriel(noms.length, 'membre')} en retard : ${enumererDebut(noms)}.`;
  }

  #enRetardCotisation() {
    const cotisations = this.#cotisations();
    return (m: Membre) =>
      statutCotisation(m, cotisations, this.#exercice, this.#groupe, this.#maintenant) ===
      'en-retard';
  }

  #enRetardTontine() {
    const tontines = this.#tontines();
    return (m: Membre) => membreEnRetardTontine(tontines, m.id, this.#maintenant);
  }

  /** Ce que l'accueil du groupe affiche ; dans un espace personnel, le solde de ses finances. */
  #caisse(): string {
    const { financesPerso, membres } = this.#fonctions;
    if (financesPerso && !membres) {
      return `Il vous reste ${formatMontant(soldeMouvements(this.#liste('financesPerso')))}.`;
    }
    const [prets, tontines] = [this.#liste<Pret>('prets'), this.#tontines()];
    const dons = sommeMontants(this.#liste<Entree>('entrees'));
    const solde = soldeCaisse(
      this.#cotisations(),
      this.#liste('depenses'),
      this.#liste('evenements'),
      {
        entrees: entreesCaisse(prets) + entreesCaisseTontines(tontines) + dons,
        sorties: sortiesCaisse(prets) + sortiesCaisseTontines(tontines),
      },
    );
    return `La caisse du groupe a ${formatMontant(solde)}.`;
  }

  #total(): Reponse {
    const [annee, mois] = this.#moisCivil;
    if (this.#parTours) {
      const ceMois = dateIso(this.#maintenant).slice(0, 7);
      const verses = entreesDateesTontines(this.#tontines()).filter((v) =>
        v.date.startsWith(ceMois),
      );
      return this.#sommeDuMois('versements', sommeMontants(verses));
    }
    if (!this.#fonctions.cotisationsMensuelles) return this.#aide();
    const cotisations = this.#cotisations();
    const total = cotisationsDuMois(cotisations, annee, mois, this.#maintenant, this.#debut);
    return this.#sommeDuMois('cotisations', total);
  }

  #totalDepenses(): Reponse {
    const [annee, mois] = this.#moisCivil;
    const { financesPerso, membres } = this.#fonctions;
    const total =
      financesPerso && !membres
        ? totauxMouvements(this.#liste('financesPerso'), annee, mois).depenses
        : depensesDuMoisCivil(this.#liste('depenses'), annee, mois);
    return this.#sommeDuMois('dépenses', total);
  }

  get #moisCivil(): [number, number] {
    return [this.#maintenant.getFullYear(), this.#maintenant.getMonth()];
  }

  #sommeDuMois(quoi: string, total: number): Reponse {
    const mois = deMois(dateIso(this.#maintenant).slice(0, 7));
    return { texte: `Les ${quoi} ${mois} font ${formatMontant(total)}.` };
  }

  #aJour(): string {
    const { uid, fiche } = this.#qui;
    const moi = { ...fiche, id: uid };
    if (this.#parTours) {
      return this.#enRetardTontine()(moi)
        ? 'Vous êtes en retard dans votre tontine.'
        : 'Vous êtes à jour. Merci !';
    }
    const n = moisEnRetardCourant(moi, this.#cotisations(uid), this.#groupe, this.#maintenant);
    return n ? `Il vous reste ${n} mois de cotisation en retard.` : 'Vous êtes à jour. Merci !';
  }

  /** Les questions que l'application donne en exemple. */
  #expliquer(quoi: 'ici' | 'comment-payer' | 'comment-depenser'): Reponse {
    const { cotisationsMensuelles, depenses, financesPerso, membres } = this.#fonctions;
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

  // ——— Lire

  get #exercice(): number {
    return exerciceCourant(this.#maintenant, this.#debut);
  }

  /** En janvier, « décembre » est celui de l'an dernier. */
  #exerciceDe({ annee, mois: [premier] }: Versement): number {
    if (!premier) return this.#exercice;
    const mois = MOIS.indexOf(premier);
    if (annee) return exerciceDuMois(annee, mois, this.#debut);
    const rang = (m: number) => rangDansExercice(m, this.#debut);
    return this.#exercice - (rang(mois) - rang(this.#maintenant.getMonth()) > 6 ? 1 : 0);
  }

  /** « mars et avril » ; « décembre 2025 » quand l'année n'est pas celle d'aujourd'hui. */
  #enMots(noms: readonly string[], exercice: number): string {
    const [dernier] = noms.slice(-1);
    const annee = dernier && anneeCivileDuMois(exercice, dernier, this.#debut);
    const suite = annee && exercice !== this.#exercice ? ` ${annee}` : '';
    return enumerer(noms.map((m) => m.toLowerCase())) + suite;
  }

  #membres(): Membre[] {
    const { id, clientUid } = this.#groupe;
    const admins = clientUid
      ? this.#magasin.chercher({ collection: 'admins', filtres: [['clientUid', '==', clientUid]] })
      : [];
    return membresDuGroupe(id, this.#liste<Membre>('members'), enFiches<Membre>(admins));
  }

  #tontines(): Tontine[] {
    return this.#liste<Tontine>('tontines').map(tontineComplete);
  }

  #cotisations(membreId?: string): Cotisation[] {
    return this.#liste('cotisations', membreId ? [['membreId', '==', membreId]] : []);
  }

  #liste<T>(collection: string, filtres: Filtre[] = []): (T & { id: string })[] {
    const duGroupe: Filtre = ['groupeId', '==', this.#groupe.id];
    return enFiches<T>(this.#magasin.chercher({ collection, filtres: [duGroupe, ...filtres] }));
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

function enumererDebut(noms: readonly string[]): string {
  const reste = noms.length - MAX_NOMS;
  return enumerer(reste > 0 ? [...noms.slice(0, MAX_NOMS), pluriel(reste, 'autre')] : noms);
}
