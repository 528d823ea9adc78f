// L'historique des versements qu'un membre emporte en PDF quand il quitte un groupe.
import { dateEnChiffres } from '../mois/dates-fr.ts';
import {
  type Couleur,
  couperTexte,
  EcrivainPdf,
  HAUTEUR_PAGE,
  LARGEUR_PAGE,
} from './ecrivain-pdf.ts';
import type { Cotisation, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { dateLocale, MOIS, dateIso } from '../mois/mois.ts';
import { contributionsDe, lireMontant } from '../argent/montants.ts';
import { pourNomDeFichier } from './noms-fichiers.ts';
import { NOM_PRODUIT, SLOGAN } from '../produit.ts';
import { estCarte } from '../personnes/statuts.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export interface LigneVersement {
  /** AAAA-MM-JJ */
  date: string;
  libelle: string;
  /**
   * Empty when the payment has no `type`; the PDF then shows a dash.
   */
  mode: string;
  /**
   * Rounded to a whole number; `ajouter` drops zero and negative amounts.
   */
  montant: number;
}

/** Les versements d'une année civile. */
export interface AnneeVersements {
  annee: number;
  cotisations: LigneVersement[];
  participations: LigneVersement[];
  totalCotisations: number;
  totalParticipations: number;
}

export interface HistoriqueVersements {
  groupe: string;
  membre: string;
  matricule: string;
  /** AAAA-MM-JJ */
  etabliLe: string;
  /**
   * In ascending order, holding just the years with at least one kept payment; empty when there is
   * none.
   */
  annees: AnneeVersements[];
  totalCotisations: number;
  totalParticipations: number;
  total: number;
}

/**
 * The fields shared by a contribution to an event and a monthly payment, loosely typed because
 * `ajouter` checks the day and reads the amount itself.
 */
type Versement = { date?: string; montant?: unknown; type?: string };
type Rubrique = 'cotisations' | 'participations';

const total = (lignes: readonly LigneVersement[]) => lignes.reduce((s, l) => s + l.montant, 0);
/**
 * Compares labels by French rules, so "Événement" sorts among the E's and not after Z, as a plain
 * code comparison would put it.
 */
const ordreFrancais = new Intl.Collator('fr');

/**
 * Filters both sources down to one member, files each payment under its year through `ajouter`,
 * then sorts and sums. The yearly totals are summed from the kept lines and the overall totals
 * from the yearly ones, so the figures agree with the detail.
 */
export function donneesHistorique(
  membre: Pick<Membre, 'id' | 'prenom' | 'nom' | 'matricule'>,
  groupe: Pick<Groupe, 'nom'> | null | undefined,
  cotisations: readonly Cotisation[],
  evenements: readonly Evenement[],
  date = dateJuste(),
): HistoriqueVersements {
  const parAnnee = new Map<number, Record<Rubrique, LigneVersement[]>>();
  const ajouter = (rubrique: Rubrique, libelle: string, versement: Versement) => {
    // Keeps the ten leading characters: "2025-11-02T10:00:00Z" gives "2025-11-02", with no time
    // zone conversion. A missing date becomes the text "undefined", which does not match.
    const jour = /^\d{4}-\d{2}-\d{2}/.exec(String(versement.date))?.[0];
    // Rounding comes before any sum, so a total equals the sum of the amounts shown on its lines.
    const montant = Math.round(lireMontant(versement.montant));
    if (!jour || montant <= 0) return;
    const annee = Number(jour.slice(0, 4));
    const lignes = parAnnee.get(annee) ?? { cotisations: [], participations: [] };
    // The first payment of a year stores the new record; later ones put the same object back, so
    // the push below lands in the map either way.
    parAnnee.set(annee, lignes);
    lignes[rubrique].push({ date: jour, libelle, mode: String(versement.type ?? ''), montant });
  };
  // Both ids are compared as text, so 12 and "12" name the same member.
  const estDuMembre = (v: { membreId?: string }) => String(v.membreId) === String(membre.id);

  for (const c of cotisations.filter(estDuMembre)) {
    const mois = (c.mois || 'mois').toLowerCase();
    ajouter('cotisations', estCarte(c) ? 'Carte de membre' : `Cotisation de ${mois}`, c);
  }
  for (const evenement of evenements) {
    for (const c of contributionsDe(evenement).filter(estDuMembre)) {
      ajouter('participations', evenement.nom || 'Événement', c);
    }
  }

  // AAAA-MM-JJ dates sort chronologically as plain text. On the same day the label decides: "Carte
  // de membre" comes before "Cotisation de octobre".
  const parDate = (a: LigneVersement, b: LigneVersement) =>
    a.date === b.date ? ordreFrancais.compare(a.libelle, b.libelle) : a.date < b.date ? -1 : 1;
  const annees = [...parAnnee]
    .sort(([a], [b]) => a - b)
    .map(([annee, lignes]) => ({
      annee,
      cotisations: lignes.cotisations.sort(parDate),
      participations: lignes.participations.sort(parDate),
      totalCotisations: total(lignes.cotisations),
      totalParticipations: total(lignes.participations),
    }));
  const totalCotisations = annees.reduce((s, a) => s + a.totalCotisations, 0);
  const totalParticipations = annees.reduce((s, a) => s + a.totalParticipations, 0);
  return {
    groupe: groupe?.nom ?? '',
    membre: [membre.prenom, membre.nom]
      .map((mot) => (mot ?? '').trim())
      .filter(Boolean)
      .join(' '),
    matricule: String(membre.matricule ?? ''),
    etabliLe: dateIso(date),
    annees,
    totalCotisations,
    totalParticipations,
    total: totalCotisations + totalParticipations,
  };
}

/**
 * Each part is cut to 40 characters after cleaning. Without a usable name the member becomes
 * "membre", and an empty group is left out along with its underscore.
 */
export function nomFichierHistorique(historique: HistoriqueVersements): string {
  const membre = pourNomDeFichier(historique.membre).slice(0, 40) || 'membre';
  const groupe = pourNomDeFichier(historique.groupe).slice(0, 40);
  return `Historique-${membre}${groupe && `_${groupe}`}.pdf`;
}

const VERT: Couleur = [0.08, 0.25, 0.18];
const GRIS: Couleur = [0.42, 0.45, 0.43];
const GRIS_FILET: Couleur = [0.85, 0.88, 0.86];
const ENCRE: Couleur = [0.1, 0.12, 0.11];

const GAUCHE = 48;
const DROITE = LARGEUR_PAGE - GAUCHE;
/**
 * Lowest position for the body. The footer rule sits at `HAUTEUR_PAGE - 44`, so 20 units stay free
 * above it.
 */
const BAS = HAUTEUR_PAGE - 64;
const HAUT = GAUCHE + 6;
const COLONNE_LIBELLE = GAUCHE + 68;
const COLONNE_MODE = 372;

/**
 * Puts a space wherever the digits that follow form complete groups of three: 1234567 gives "1 234
 * 567" and 500 stays as it is.
 */
const chiffresPdf = (montant: number) =>
  String(Math.round(montant)).replace(/\B(?=(\d{3})+$)/g, ' ');
const enFcfa = (montant: number) => `${chiffresPdf(montant)} FCFA`;

/**
 * "2026-03-01" gives "1er mars 2026"; other days keep their plain number.
 */
function dateEnToutesLettres(jour: string): string {
  const date = dateLocale(jour);
  const quantieme = date.getDate() === 1 ? '1er' : date.getDate();
  return `${quantieme} ${MOIS[date.getMonth()]?.toLowerCase()} ${date.getFullYear()}`;
}

/** Le document s'écrit de haut en bas : chaque ligne descend, puis se pose. */
class PageHistorique {
  private readonly pdf: EcrivainPdf;
  /**
   * Height of the next text or rule, growing downwards. Writing does not change it, so several
   * columns can share one line.
   */
  private y = HAUT;

  constructor(titre: string) {
    this.pdf = new EcrivainPdf(titre);
    this.pdf.page();
  }

  descendre(hauteur: number): this {
    this.y += hauteur;
    return this;
  }

  /**
   * Only tests the space and moves nothing; ending exactly on `BAS` still fits.
   */
  reste(hauteur: number): boolean {
    return this.y + hauteur <= BAS;
  }

  nouvellePage(): void {
    this.pdf.page();
    this.y = HAUT;
  }

  /** Passe à la page suivante quand il ne reste pas cette hauteur. */
  garder(hauteur: number): void {
    if (!this.reste(hauteur)) this.nouvellePage();
  }

  ecrire(texte: string, corps: number, couleur: Couleur, gras = false, x = GAUCHE): this {
    this.pdf.texte(texte, x, this.y, { corps, couleur, gras });
    return this;
  }

  aDroite(texte: string, corps: number, couleur: Couleur, gras = false): this {
    this.pdf.texte(texte, DROITE, this.y, { corps, couleur, gras, droite: true });
    return this;
  }

  filet(couleur = GRIS_FILET, epaisseur?: number): void {
    this.pdf.filet(GAUCHE, DROITE, this.y, { couleur, epaisseur });
  }

  /**
   * Adds the footers last, because "Page 1 / 3" needs the final number of pages. The `page` option
   * sends each footer to its own page instead of the current one. To be called once the body is
   * complete.
   */
  terminer(): Uint8Array<ArrayBuffer> {
    const { pdf } = this;
    for (let page = 1; page <= pdf.nbPages; page++) {
      const pied = { corps: 8, couleur: GRIS, page };
      pdf.filet(GAUCHE, DROITE, HAUTEUR_PAGE - 44, { couleur: GRIS_FILET, page });
      pdf.texte(`${NOM_PRODUIT} — ${SLOGAN}`, GAUCHE, HAUTEUR_PAGE - 30, pied);
      const numero = `Page ${page} / ${pdf.nbPages}`;
      pdf.texte(numero, DROITE, HAUTEUR_PAGE - 30, { ...pied, droite: true });
    }
    return pdf.octets();
  }
}

/**
 * Draws one table: heading, rows, then a total. It starts from the current height of `page` and
 * leaves it on the total line, so sections follow one another without passing positions around.
 */
function ecrireSection(
  page: PageHistorique,
  titre: string,
  colonne: string,
  lignes: readonly LigneVersement[],
): void {
  if (!lignes.length) return;
  // Takes 18 + 15 + 5 = 38 units. It is used again after each page break, so the columns stay
  // labelled.
  const tete = (texte: string) => {
    page.descendre(18).ecrire(texte, 10.5, ENCRE, true);
    page
      .descendre(15)
      .ecrire('Date', 8.5, GRIS)
      .ecrire(colonne, 8.5, GRIS, false, COLONNE_LIBELLE)
      .ecrire('Mode', 8.5, GRIS, false, COLONNE_MODE)
      .aDroite('Montant (FCFA)', 8.5, GRIS);
    page.descendre(5).filet();
  };
  // The heading (38), one row (15) and the total (6 + 14) need 73 units, so a section with a
  // single row is never split. Lower this and a heading could be left alone at the foot of a page.
  page.garder(74);
  tete(titre);
  for (const ligne of lignes) {
    // A row moves down 15 units; the test must come before the move, or the row would be written
    // below `BAS`.
    if (!page.reste(16)) {
      page.nouvellePage();
      tete(`${titre} (suite)`);
    }
    // Leaves 372 - 116 - 10 = 246 units, so a long label stops 10 units before the mode column.
    // The size given here must match the one used to write it.
    const libelle = couperTexte(ligne.libelle, COLONNE_MODE - COLONNE_LIBELLE - 10, 9.5);
    page
      .descendre(15)
      .ecrire(dateEnChiffres(ligne.date), 9.5, ENCRE)
      .ecrire(libelle, 9.5, ENCRE, false, COLONNE_LIBELLE)
      .ecrire(couperTexte(ligne.mode || '—', 96, 9.5), 9.5, GRIS, false, COLONNE_MODE)
      .aDroite(chiffresPdf(ligne.montant), 9.5, ENCRE);
  }
  // The rule and the total take 6 + 14 = 20 units, so both stay on the same page.
  page.garder(22);
  page.descendre(6).filet();
  const nombre = `${lignes.length} versement${lignes.length > 1 ? 's' : ''}`;
  page
    .descendre(14)
    .ecrire(`Total — ${nombre}`, 9.5, ENCRE, true, COLONNE_LIBELLE)
    .aDroite(chiffresPdf(total(lignes)), 9.5, ENCRE, true);
}

/**
 * Writes the title block and overall totals, then one block per year, and lets `terminer` add the
 * footers and return the bytes. Amounts come from `historique` already filtered and rounded; empty
 * names are replaced here by "Groupe" and "Membre".
 */
export function pdfHistorique(historique: HistoriqueVersements): Uint8Array<ArrayBuffer> {
  const { membre, matricule, annees, totalCotisations, totalParticipations } = historique;
  const page = new PageHistorique(`Historique des versements — ${membre}`);
  const largeur = DROITE - GAUCHE;

  page
    .ecrire(NOM_PRODUIT, 11, VERT, true)
    .aDroite(`Document établi le ${dateEnToutesLettres(historique.etabliLe)}`, 9, GRIS);
  page.descendre(30).ecrire('Historique de mes versements', 19, VERT, true);
  const groupe = couperTexte(historique.groupe || 'Groupe', largeur, 12, true);
  page.descendre(22).ecrire(groupe, 12, ENCRE, true);
  // An empty `matricule` yields an empty string, so neither the dot nor the word is printed.
  const personne = (membre || 'Membre') + (matricule && ` · matricule ${matricule}`);
  page.descendre(16).ecrire(couperTexte(personne, largeur, 11), 11, ENCRE);
  page.descendre(14).filet();
  page
    .descendre(22)
    .ecrire('Total versé', 11, GRIS)
    .aDroite(enFcfa(historique.total), 15, VERT, true);
  const detail = `Cotisations : ${enFcfa(totalCotisations)}   ·   Événements : ${enFcfa(totalParticipations)}`;
  page.descendre(16).ecrire(detail, 9.5, GRIS);
  page.descendre(10);
  if (!annees.length) {
    page.descendre(24).ecrire('Aucun versement enregistré dans ce groupe.', 11, ENCRE);
  }

  for (const annee of annees) {
    // Asks for more than the 36 units of the year heading, so that it does not start at the very
    // foot of a page.
    page.garder(94);
    page
      .descendre(30)
      .ecrire(String(annee.annee), 15, VERT, true)
      .aDroite(enFcfa(annee.totalCotisations + annee.totalParticipations), 11, VERT, true);
    page.descendre(6).filet(VERT, 1.2);
    ecrireSection(page, 'Cotisations', 'Cotisation', annee.cotisations);
    ecrireSection(page, 'Participations aux événements', 'Événement', annee.participations);
  }
  return page.terminer();
}
