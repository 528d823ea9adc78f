// Cotiser : ids des cotisations, mois et cartes encore à payer, choix des mois, ce qui peut se
// retirer. Un mois est payé quand une cotisation de la personne porte son nom dans l'exercice ; qui est
// en retard se lit dans `personnes/statuts.ts`.
import { decroissant, sommeMontants, trierParDateEtRang } from './ecritures.ts';
import type { Cotisation, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { grouperPar } from '../grouper.ts';
import { slugifier } from '../personnes/identite.ts';
import { liesDe } from '../personnes/lies.ts';
import { anneeReglee, moisEnRetard } from '../personnes/membres.ts';
import {
  MOIS,
  anneeDe,
  debutAnneeDe,
  exerciceCourant,
  exerciceDe,
  moisDeLExercice,
  rangDansExercice,
  dateIso,
} from '../mois/mois.ts';
import { contributionsDuMembre, lireMontant } from './montants.ts';
import {
  estCarte,
  moisPayesPar,
  paiementCarte,
  paiementsDeLExercice,
  quandEcrite,
} from '../personnes/statuts.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type Cotisations = readonly Cotisation[];
type Personne = Pick<Membre, 'id'>;

/**
 * L'id d'une cotisation dit son groupe, son membre, son exercice et son mois : enregistrer deux fois
 * le même mois vise le même document, et le second essai est refusé.
 */
export function idCotisation(
  cotisation: Pick<Cotisation, 'groupeId' | 'membreId' | 'date' | 'mois' | 'nature'>,
  maintenant = dateJuste(),
  debut = 0,
): string {
  const { groupeId, membreId, date, mois } = cotisation;
  const exercice = debut
    ? exerciceDe(date, exerciceCourant(maintenant, debut), debut)
    : date?.slice(0, 4) || maintenant.getFullYear();
  const part = estCarte(cotisation) ? 'carte' : slugifier(mois ?? '');
  return ['cot', groupeId, membreId, exercice, part]
    .map((partie) => String(partie).replaceAll('/', '-'))
    .join('_');
}

/**
 * L'id où l'enregistrer. Après un changement du premier mois de l'année, celui de `idCotisation` garde
 * parfois le même mois d'un autre exercice : le premier rang libre est alors le sien, pour tous.
 */
export function idAEnregistrer(
  cotisation: Parameters<typeof idCotisation>[0],
  garde: (id: string) => Pick<Cotisation, 'date'> | null | undefined,
  maintenant = dateJuste(),
  debut = 0,
): string {
  const exercice = ({ date }: Pick<Cotisation, 'date'>) =>
    exerciceDe(date, exerciceCourant(maintenant, debut), debut);
  const dUnAutre = (id: string) => {
    const fiche = garde(id);
    return !!fiche && exercice(fiche) !== exercice(cotisation);
  };
  const premier = idCotisation(cotisation, maintenant, debut);
  let id = premier;
  for (let rang = 2; dUnAutre(id); rang++) id = `${premier}_${rang}`;
  return id;
}

// --- Ce qui reste à payer ---

export function carteDeLAnnee(
  cotisations: Cotisations,
  membreId: string,
  exercice: number,
  debut = 0,
): Cotisation | undefined {
  return paiementCarte({ id: membreId }, cotisations, exercice, debut);
}

/** Le membre, puis les personnes actives pour qui il paie. */
export function membreEtLies(membre: Membre, membres: readonly Membre[]): Membre[] {
  return [membre, ...liesDe(membre, membres).filter((lie) => lie.actif !== false)];
}

/** Qui paie pour ce membre ; contrairement à celui de `lies.ts`, peut être le membre lui-même. */
export function payeurDe(membre: Personne, membres: readonly Membre[]): Membre | undefined {
  const id = String(membre.id);
  return membres.find((m) => !m.supprime && m.lies?.some((lie) => String(lie) === id));
}

const enActivite = (membre: Membre | null | undefined): membre is Membre =>
  !!membre && !membre.supprime && membre.actif !== false;

export function cotisationPossible(
  membre: Membre | null | undefined,
  membres: readonly Membre[],
  cotisations: Cotisations,
  exercice: number,
  permis: boolean,
  debut = 0,
): boolean {
  return (
    permis && enActivite(membre) && !anneeReglee(membre, membres, cotisations, exercice, debut)
  );
}

export interface CarteDUnePersonne {
  p: Membre;
  payee: boolean;
}

export function cartesDesPersonnes(
  membre: Membre,
  membres: readonly Membre[],
  cotisations: Cotisations,
  exercice: number,
  debut = 0,
): CarteDUnePersonne[] {
  return membreEtLies(membre, membres).map((p) => ({
    p,
    payee: !!carteDeLAnnee(cotisations, p.id, exercice, debut),
  }));
}

export function cartePossible(
  membre: Membre | null | undefined,
  membres: readonly Membre[],
  cotisations: Cotisations,
  prixCarte: number | null | undefined,
  exercice: number,
  permis: boolean,
  debut = 0,
): boolean {
  return (
    permis &&
    enActivite(membre) &&
    lireMontant(prixCarte) > 0 &&
    cartesDesPersonnes(membre, membres, cotisations, exercice, debut).some((c) => !c.payee)
  );
}

const moisPayes = (personne: Personne, cotisations: Cotisations, exercice: number, debut: number) =>
  moisPayesPar(paiementsDeLExercice(cotisations, personne.id, exercice, debut));

/** Le premier mois de l'exercice qu'une de ces personnes n'a pas payé. */
export function premierMoisImpaye(
  personnes: readonly Personne[],
  cotisations: Cotisations,
  exercice: number,
  debut = 0,
): string | undefined {
  const payes = personnes.map((p) => moisPayes(p, cotisations, exercice, debut));
  return moisDeLExercice(debut).find((mois) => payes.some((siens) => !siens.has(mois)));
}

export function moisEnRetardCourant(
  membre: Pick<Membre, 'id' | 'montant'>,
  cotisations: Cotisations,
  groupe: Pick<Groupe, 'debutAnnee' | 'jourLimite'> | null | undefined,
  maintenant = dateJuste(),
): number {
  const exercice = exerciceCourant(maintenant, debutAnneeDe(groupe));
  return moisEnRetard(membre, cotisations, exercice, groupe, maintenant);
}

// --- Enregistrer ---

/** Date proposée pour un versement : aujourd'hui, ou le jour de l'exercice le plus proche. */
export function dateDansExercice(exercice: number, maintenant = dateJuste(), debut = 0): string {
  const courant = exerciceCourant(maintenant, debut);
  if (exercice === courant) return dateIso(maintenant);
  // Le jour 0 d'un mois est le dernier du mois d'avant.
  return dateIso(
    exercice < courant ? new Date(exercice + 1, debut, 0) : new Date(exercice, debut, 1),
  );
}

export interface PaiementDuMois {
  /** Ids des personnes qui ont payé le mois. */
  ont: string[];
  tous: boolean;
  /** Certaines, mais pas toutes. */
  partie: boolean;
}

export function quiAPayeLeMois(
  personnes: readonly Personne[],
  cotisations: Cotisations,
  mois: string,
  exercice: number,
  debut = 0,
): PaiementDuMois {
  const ont = personnes
    .filter((p) => moisPayes(p, cotisations, exercice, debut).has(mois))
    .map((p) => p.id);
  const tous = ont.length === personnes.length;
  return { ont, tous, partie: ont.length > 0 && !tous };
}

export interface LigneAEnregistrer<P extends Personne = Membre> {
  p: P;
  montant: number;
  mois: string;
}

/** Une ligne par personne et par mois ; les mois déjà payés sont écartés. */
export function lignesAEnregistrer<P extends Personne>(
  personnes: readonly { p: P; montant: number }[],
  mois: readonly string[],
  exercice: number,
  cotisations: Cotisations,
  debut = 0,
): { lignes: LigneAEnregistrer<P>[]; ecartes: LigneAEnregistrer<P>[]; total: number } {
  const lignes: LigneAEnregistrer<P>[] = [];
  const ecartes: LigneAEnregistrer<P>[] = [];
  for (const { p, montant } of personnes) {
    const payes = moisPayes(p, cotisations, exercice, debut);
    for (const m of mois) (payes.has(m) ? ecartes : lignes).push({ p, montant, mois: m });
  }
  return { lignes, ecartes, total: sommeMontants(lignes) };
}

/**
 * Les mois choisis après un toucher. Dans l'ordre, un mois entraîne tous ceux d'avant qui restent à
 * payer, et emporte ceux d'après quand on l'enlève.
 */
export function choisirMois(
  choisis: ReadonlySet<string>,
  mois: string,
  dejaPaye: (mois: string) => boolean,
  debut = 0,
  ordreLibre = false,
): Set<string> {
  const suite = new Set(choisis);
  const ordre = moisDeLExercice(debut);
  const rang = ordre.indexOf(mois);
  if (rang < 0) return suite;
  if (choisis.has(mois)) {
    for (const m of ordreLibre ? [mois] : ordre.slice(rang)) suite.delete(m);
  } else {
    for (const m of ordreLibre ? [mois] : ordre.slice(0, rang + 1)) if (!dejaPaye(m)) suite.add(m);
  }
  return suite;
}

/** Les mois laissés de côté avant le dernier choisi. */
export function moisSautes(
  choisis: ReadonlySet<string>,
  dejaPaye: (mois: string) => boolean,
  debut = 0,
): string[] {
  const ordre = moisDeLExercice(debut);
  const dernier = ordre.map((mois) => choisis.has(mois)).lastIndexOf(true);
  return ordre.slice(0, Math.max(0, dernier)).filter((m) => !choisis.has(m) && !dejaPaye(m));
}

// --- Ce qu'un membre a payé ---

/** Place du mois d'une cotisation dans l'exercice ; −1 pour une carte. */
function rangDuMois(cotisation: Cotisation, debut: number): number {
  const mois = estCarte(cotisation) ? -1 : MOIS.indexOf(cotisation.mois ?? '');
  return mois < 0 ? -1 : rangDansExercice(mois, debut);
}

/**
 * Ce qu'un administrateur peut retirer à un membre sans laisser de trou : le dernier mois payé, les
 * mois enregistrés deux fois, les cartes. Tout, quand les mois se paient dans le désordre.
 */
export function cotisationsRetirables(
  siennes: Cotisations,
  maintenant = dateJuste(),
  debut = 0,
  ordreLibre = false,
): Set<string> {
  if (ordreLibre) return new Set(siennes.map((c) => c.id));
  const courant = exerciceCourant(maintenant, debut);
  const retirables = new Set<string>();
  const parMois = new Map<number, string[]>();
  for (const c of siennes) {
    const rang = rangDuMois(c, debut);
    if (rang < 0) {
      retirables.add(c.id);
      continue;
    }
    const cle = exerciceDe(c.date, courant, debut) * 12 + rang;
    parMois.set(cle, [...(parMois.get(cle) ?? []), c.id]);
  }
  const dernier = Math.max(...parMois.keys());
  for (const [cle, ids] of parMois)
    if (cle === dernier || ids.length > 1) for (const id of ids) retirables.add(id);
  return retirables;
}

export interface CotisationsParAnnee {
  annees: { annee: number; liste: Cotisation[]; total: number }[];
  /** Combien de mois sont payés plusieurs fois, et les ids des versements en trop. */
  doublons: number;
  enDouble: Set<string>;
}

/**
 * Par mois payé plusieurs fois dans l'année, les versements en trop : ceux sans lesquels il reste payé.
 * Jamais une carte : changer le premier mois de l'année en réunit parfois deux, chacune due.
 */
function versementsEnTrop(annee: Cotisations, du: number): Cotisation[][] {
  const mensuelles = annee.filter((c) => rangDuMois(c, 0) >= 0);
  return [...grouperPar(mensuelles, (c) => c.mois).values()]
    .filter((versements) => versements.length > 1)
    .map((versements) => {
      const total = sommeMontants(versements);
      return versements.filter((c) => total - lireMontant(c.montant) >= du);
    })
    .filter((enTrop) => enTrop.length);
}

/** `du` : ce que la personne paie par mois. */
export function cotisationsParAnnee(
  siennes: Cotisations,
  maintenant = dateJuste(),
  debut = 0,
  du = 0,
): CotisationsParAnnee {
  const courant = exerciceCourant(maintenant, debut);
  const parAnnee = new Map<number, Cotisation[]>();
  for (const c of trierParDateEtRang(siennes)) {
    const annee = exerciceDe(c.date, courant, debut);
    const liste = parAnnee.get(annee);
    if (liste) liste.push(c);
    else parAnnee.set(annee, [c]);
  }
  const annees = [...parAnnee]
    .sort(([a], [b]) => b - a)
    .map(([annee, liste]) => ({
      annee,
      liste: liste.sort(
        (a, b) =>
          decroissant(a.date?.slice(0, 10), b.date?.slice(0, 10)) ||
          quandEcrite(b) - quandEcrite(a) ||
          rangDuMois(b, debut) - rangDuMois(a, debut),
      ),
      total: sommeMontants(liste),
    }));
  const enTrop = annees.flatMap(({ liste }) => versementsEnTrop(liste, du));
  const enDouble = new Set(enTrop.flat().map((c) => c.id));
  return { annees, doublons: enTrop.length, enDouble };
}

export interface Participation {
  cle: string;
  evenementId: string;
  evenement: string;
  date: string;
  montant: number;
  mode: string;
  tresorier?: string;
  tresorierId?: string;
}

/** Ce que le membre a versé aux événements, le plus récent d'abord. */
export function participationsDuMembre(
  evenements: readonly Evenement[],
  membreId: string,
): { liste: Participation[]; total: number } {
  const liste = evenements
    .flatMap((evenement) =>
      contributionsDuMembre(evenement, membreId).map((v) => ({ evenement, ...v })),
    )
    .filter(({ versement }) => lireMontant(versement.montant) > 0)
    .map(({ evenement, versement: c, place }) => ({
      cle: `${evenement.id}-${c.id ?? place}`,
      evenementId: evenement.id,
      evenement: evenement.nom || 'Événement',
      date: c.date ?? '',
      montant: lireMontant(c.montant),
      mode: c.type ?? '',
      tresorier: c.tresorier,
      tresorierId: c.tresorierId,
    }))
    .sort((a, b) => decroissant(a.date, b.date) || decroissant(a.cle, b.cle));
  return { liste, total: sommeMontants(liste) };
}

// --- Le groupe entier ---

/**
 * Collecté et attendu, par année civile ; sans `annee`, toutes celles où l'on a cotisé. Ce que
 * versent les anciens membres et les cartes s'attend du seul fait d'être payé.
 */
export function collecteEtAttendu(
  cotisations: Cotisations,
  membres: readonly Membre[],
  annee?: number | null,
  maintenant = dateJuste(),
): { collecte: number; attendu: number } {
  const courante = maintenant.getFullYear();
  const annees = new Set([annee ?? courante]);
  const actifs = new Set(membres.map((m) => String(m.id)));
  let collecte = 0;
  let horsMois = 0;
  for (const c of cotisations) {
    const sienne = anneeDe(c.date, courante);
    if (annee == null) annees.add(sienne);
    else if (sienne !== annee) continue;
    const montant = lireMontant(c.montant);
    collecte += montant;
    if (estCarte(c) || !actifs.has(String(c.membreId))) horsMois += montant;
  }
  let mois = 0;
  for (const a of annees) {
    if (a < courante) mois += 12;
    else if (a === courante) mois += maintenant.getMonth() + 1;
  }
  return { collecte, attendu: mois * sommeMontants(membres) + horsMois };
}
