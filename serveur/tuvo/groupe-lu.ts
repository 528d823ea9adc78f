// Ce que l'assistant lit du groupe de la personne, et comment il en nomme les mois.
import { type Filtre, enFiches } from '../../commun/regles/documents.ts';
import type { Cotisation, Groupe, Membre } from '../../commun/regles/enregistrements.ts';
import type { FonctionsGroupe } from '../../commun/regles/groupe/types-groupe.ts';
import {
  MOIS,
  anneeCivileDuMois,
  debutAnneeDe,
  exerciceCourant,
  exerciceDuMois,
  rangDansExercice,
} from '../../commun/regles/mois/mois.ts';
import { membresDuGroupe } from '../../commun/regles/personnes/membres-du-groupe.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { repereDe } from '../../commun/regles/personnes/telephone.ts';
import { enumerer } from '../../commun/regles/textes/enumerer.ts';
import { pluriel } from '../../commun/regles/textes/pluriel.ts';
import { type Tontine, tontineComplete } from '../../commun/regles/tontine/enregistrements.ts';
import { lireGroupe } from '../annuaire.ts';
import { typeDuGroupe } from '../code-groupe.ts';
import type { Magasin } from '../magasin.ts';
import type { Appel } from '../fonction.ts';
import type { Versement } from './demandes.ts';
import { type Nommable, membreDit, nommable } from './membres-nommes.ts';

/** Les membres nommés dans une réponse ; les autres se comptent. */
const MAX_NOMS = 10;

/**
 * The group, its functions and the current instant are read once, at construction. Lists are
 * queried again at each call, except the nameable members, which are cached. An instance kept
 * across writes would therefore mix old and new data.
 */
export class GroupeLu {
  readonly groupe: Groupe;
  readonly fonctions: FonctionsGroupe;
  /** Les versements y vont à un tour, pas à un mois. */
  readonly parTours: boolean;
  /** Un espace personnel : les finances d'une seule personne. */
  readonly pourSoi: boolean;
  readonly maintenant: Date;
  readonly debut: number;
  readonly #magasin: Magasin;
  #nommables?: readonly Nommable[];

  constructor({ magasin, horloge }: Appel, groupeId: string) {
    this.#magasin = magasin;
    this.groupe = lireGroupe(magasin, groupeId);
    const { id, fonctions } = typeDuGroupe(magasin, this.groupe.type);
    this.fonctions = fonctions;
    // Both conditions count: a group of another type with the tontine function on is still not
    // paid by turns.
    this.parTours = id === 'tontine' && fonctions.tontine;
    this.pourSoi = fonctions.financesPerso && !fonctions.membres;
    this.maintenant = new Date(horloge.maintenant());
    this.debut = debutAnneeDe(this.groupe);
  }

  get exercice(): number {
    return exerciceCourant(this.maintenant, this.debut);
  }

  /** En janvier, « décembre » est celui de l'an dernier. */
  exerciceDe({ annee, mois: [premier] }: Pick<Versement, 'annee' | 'mois'>): number {
    // Only the first month named decides, and without one the current exercice is used.
    if (!premier) return this.exercice;
    const mois = MOIS.indexOf(premier);
    if (annee) return exerciceDuMois(annee, mois, this.debut);
    const rang = (m: number) => rangDansExercice(m, this.debut);
    // Without a year, a month more than six ranks ahead is taken as last year's. With a year
    // starting in January: in January, December is 11 ahead and goes back one exercice, while
    // April, 3 ahead, stays. Exactly six ahead also stays.
    return this.exercice - (rang(mois) - rang(this.maintenant.getMonth()) > 6 ? 1 : 0);
  }

  /** « mars et avril » ; « décembre 2025 » quand l'année n'est pas celle d'aujourd'hui. */
  enMots(noms: readonly string[], exercice: number): string {
    const [dernier] = noms.slice(-1);
    // An exercice can span two civil years, so the year shown is that of the last month listed. An
    // empty list gets no year.
    const annee = dernier && anneeCivileDuMois(exercice, dernier, this.debut);
    const suite = annee && exercice !== this.exercice ? ` ${annee}` : '';
    return enumerer(noms.map((m) => m.toLowerCase())) + suite;
  }

  membres(): Membre[] {
    const { id, clientUid } = this.groupe;
    // Admins are tied to clientUid, not to groupeId, so liste can't fetch them. A group without
    // clientUid has none to add.
    const admins = clientUid
      ? this.#magasin.chercher({ collection: 'admins', filtres: [['clientUid', '==', clientUid]] })
      : [];
    return membresDuGroupe(id, this.liste<Membre>('members'), enFiches<Membre>(admins));
  }

  get nommables(): readonly Nommable[] {
    // Computed at first use and then kept, since both name recognition and nommer go through it.
    return (this.#nommables ??= this.membres().map(nommable));
  }

  /** Un membre parti garde son nom : ce n'est pas celui d'un autre. */
  nommer(nom: string): { membre?: Membre; choix: Membre[] } {
    const actifs = this.nommables;
    const ids = new Set(actifs.map(({ membre }) => membre.id));
    const partis = this.liste<Membre>('members').filter(({ id }) => !ids.has(id));
    // The first search includes departed members. If it settles on one of them, choix is empty, so
    // no active member with a similar name is offered. Otherwise the search is repeated among
    // active members only, so departed ones don't make a name ambiguous.
    const { membre } = membreDit([...actifs, ...partis.map(nommable)], nom);
    return membre && !ids.has(membre.id) ? { choix: [] } : membreDit(actifs, nom);
  }

  tontines(): Tontine[] {
    return this.liste<Tontine>('tontines').map(tontineComplete);
  }

  cotisations(membreId?: string): Cotisation[] {
    return this.liste('cotisations', membreId ? [['membreId', '==', membreId]] : []);
  }

  /**
   * The groupeId filter is always added; the caller's filters can only narrow the result within
   * this group.
   */
  liste<T>(collection: string, filtres: Filtre[] = []): (T & { id: string })[] {
    const duGroupe: Filtre = ['groupeId', '==', this.groupe.id];
    return enFiches<T>(this.#magasin.chercher({ collection, filtres: [duGroupe, ...filtres] }));
  }
}

export function enumererDebut(noms: readonly string[]): string {
  // Twelve names give ten and a count of 2; exactly ten are all listed, with no count.
  const reste = noms.length - MAX_NOMS;
  return enumerer(reste > 0 ? [...noms.slice(0, MAX_NOMS), pluriel(reste, 'autre')] : noms);
}

/** Personne, ou plusieurs : ce qu'il faut en dire. */
export function demanderQui(nom: string, trouves: readonly Membre[]): string {
  if (!trouves.length) return `Je ne trouve pas « ${nom} » parmi les membres du groupe.`;
  const noms = enumererDebut(trouves.map(avecRepere));
  return `Qui donc ? ${noms}. Dites son nom entier, son matricule ou son numéro.`;
}

function avecRepere(m: Membre): string {
  // Non-breaking spaces keep a phone number from being split across two lines. With no identifier,
  // the name stands alone, without empty brackets.
  const repere = repereDe(m).replaceAll(' ', '\u00a0');
  return repere ? `${nomComplet(m)} (${m.matricule ? 'mat. ' : ''}${repere})` : nomComplet(m);
}
