// Qui, dans un fichier de membres, est déjà là : dans le groupe, ou plus haut dans le fichier.
import type { Membre } from '../enregistrements.ts';
import { nomComplet } from './noms.ts';
import { numeroComplet } from './telephone.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

export const ETATS_LIGNE_IMPORT = {
  creer: { couleur: 'vert', libelle: 'À créer' },
  cree: { couleur: 'vert', libelle: '✓ Créé' },
  existe: { couleur: 'bleu', libelle: 'Déjà inscrit' },
  vide: { couleur: '', libelle: 'Ligne vide' },
  erreur: { couleur: 'rouge', libelle: 'Erreur' },
} as const;

export interface LigneImport {
  /** Numéro dans la feuille, titres compris. */
  ligne: number;
  mat: string;
  /** Avec une colonne de nom entier : tout le nom. */
  prenom: string;
  nom: string;
  mensuel: number;
  /** La carte de membre est marquée payée. */
  carte: boolean;
  /** Par id de colonne ajoutée ; présent quand le fichier en a. */
  champs?: Record<string, string>;
  tel?: string;
  indicatif?: string;
  anciennete?: string;
  alertes: string[];
  statut: keyof typeof ETATS_LIGNE_IMPORT;
}

/** Les personnes déjà dans le groupe. */
export interface Inscrits {
  /** Toutes les fiches, supprimées comprises. */
  membres: readonly Membre[];
  admins: readonly Membre[];
}

const comparable = (texte?: string | number) =>
  String(texte ?? '')
    .trim()
    .toLowerCase();

/** Prénom et nom, pour reconnaître une personne, dans toutes les écritures. */
const cleNom = ({ prenom, nom }: Pick<Membre, 'prenom' | 'nom'>): string =>
  normaliserRecherche(`${prenom ?? ''} ${nom ?? ''}`)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

class Inscrit {
  readonly nom: string;
  readonly numero: string;
  readonly matricules: readonly string[];
  /** Une ligne du fichier est déjà cette personne. */
  pris = false;
  readonly fiche: Membre;

  constructor(fiche: Membre, admin: boolean) {
    this.fiche = fiche;
    this.nom = cleNom(fiche);
    this.numero = numeroComplet(fiche);
    const { matricule, adminId, id } = fiche;
    this.matricules = (admin ? [matricule, adminId, id] : [matricule])
      .map(comparable)
      .filter(Boolean);
  }
}

/** Une fiche sans nom n'est pas celle d'une autre personne. */
const memeNom = (ligne: LigneImport) => {
  const cherche = cleNom(ligne);
  return ({ nom }: Inscrit) => !nom || nom === cherche;
};

function ranger<T>(liste: readonly T[], cles: (element: T) => readonly string[]) {
  const ranges = new Map<string, T[]>();
  for (const element of liste) {
    for (const cle of new Set(cles(element))) {
      if (cle) ranges.set(cle, [...(ranges.get(cle) ?? []), element]);
    }
  }
  return (cle: string): readonly T[] => ranges.get(cle) ?? [];
}

/** Les deux fiches d'un responsable sont une seule personne : celle d'administrateur compte. */
function inscritsUniques({ membres, admins }: Inscrits): Inscrit[] {
  const idsAdmins = new Set(admins.flatMap(({ id, adminId }) => [id, adminId]));
  const autres = membres.filter(({ id }) => !idsAdmins.has(id));
  return [
    ...autres.filter(({ supprime }) => !supprime).map((fiche) => new Inscrit(fiche, false)),
    ...admins.filter(({ supprime }) => !supprime).map((fiche) => new Inscrit(fiche, true)),
  ];
}

/** Reconnaît les lignes d'un même fichier, l'ensemble d'abord : chaque personne n'y est qu'une fois. */
export class Reconnaissance {
  private readonly parNom: (nom: string) => readonly Inscrit[];
  private readonly parNumero: (numero: string) => readonly Inscrit[];
  private readonly parMatricule: (matricule: string) => readonly Inscrit[];
  /** La colonne de matricules ne fait que compter les lignes. */
  readonly compteLesLignes: boolean;

  private readonly reconnues = new Set<LigneImport>();
  private readonly matriculesLus = new Set<string>();
  private readonly numerosLus = new Map<string, LigneImport>();

  constructor(inscrits: Inscrits, lignes: readonly LigneImport[]) {
    const uniques = inscritsUniques(inscrits);
    this.parNom = ranger(uniques, ({ nom }) => [nom]);
    this.parNumero = ranger(uniques, ({ numero }) => [numero]);
    this.parMatricule = ranger(uniques, ({ matricules }) => matricules);
    this.compteLesLignes = this.compte(lignes);
    if (this.compteLesLignes) for (const ligne of lignes) ligne.mat = '';
    this.apparier(lignes);
  }

  /** La ligne est une personne déjà là : dans le groupe (`''`), ou à une ligne du fichier, qui se dit. */
  dejaLa(ligne: LigneImport): string | null {
    const numero = numeroComplet(ligne);
    const premiere = this.numerosLus.get(numero);
    if (this.reconnues.has(ligne)) {
      if (numero && !premiere) this.numerosLus.set(numero, ligne);
      return '';
    }
    const meme = premiere && cleNom(premiere) === cleNom(ligne);
    return meme ? `même personne qu'à la ligne ${premiere.ligne}` : null;
  }

  /** Ce qui empêche de créer cette personne ; sinon, son matricule et son numéro sont à elle. */
  refus(ligne: LigneImport): string {
    const matricule = comparable(ligne.mat);
    const [titulaire] = this.parMatricule(matricule);
    if (titulaire) return `matricule déjà donné à ${nomComplet(titulaire.fiche)}`;
    if (this.matriculesLus.has(matricule)) return 'matricule en double dans le fichier';
    const numero = numeroComplet(ligne);
    const [joint] = this.parNumero(numero);
    if (joint) return `téléphone déjà donné à ${nomComplet(joint.fiche)}`;
    const lu = this.numerosLus.get(numero);
    if (lu) return `téléphone déjà donné à ${nomComplet(lu)}, ligne ${lu.ligne}`;
    if (matricule) this.matriculesLus.add(matricule);
    if (numero) this.numerosLus.set(numero, ligne);
    return '';
  }

  homonyme(ligne: LigneImport): Membre | undefined {
    return this.parNom(cleNom(ligne))[0]?.fiche;
  }

  /** 1, 2, 3… quand ces numéros sont ici, pour la plupart, ceux d'autres personnes. */
  private compte(lignes: readonly LigneImport[]): boolean {
    if (lignes.length < 2 || !lignes.every(({ mat }, rang) => Number(mat) === rang + 1)) {
      return false;
    }
    let autres = 0;
    for (const ligne of lignes) {
      const titulaires = this.parMatricule(comparable(ligne.mat));
      if (!titulaires.length) continue;
      autres += titulaires.some(memeNom(ligne)) ? -1 : 1;
    }
    return autres > 0;
  }

  private apparier(lignes: readonly LigneImport[]): void {
    const reconnaitre = (ligne: LigneImport, inscrit?: Inscrit) => {
      if (!inscrit) return;
      inscrit.pris = true;
      this.reconnues.add(ligne);
    };
    for (const ligne of lignes) {
      const duMemeNom = memeNom(ligne);
      const parNumero = this.parNumero(numeroComplet(ligne)).find(duMemeNom);
      const parMatricule = this.parMatricule(comparable(ligne.mat)).find(duMemeNom);
      reconnaitre(ligne, parNumero ?? parMatricule);
    }
    // Sans matricule, le nom suffit si les numéros ne disent pas le contraire.
    const numerosPris = new Set<string>();
    for (const aucunNumero of [true, false]) {
      for (const ligne of lignes) {
        const numero = numeroComplet(ligne);
        if (ligne.mat || this.reconnues.has(ligne) || numerosPris.has(numero)) continue;
        const libre = this.parNom(cleNom(ligne)).find(
          (inscrit) =>
            !inscrit.pris &&
            (aucunNumero ? !numero && !inscrit.numero : !numero || !inscrit.numero),
        );
        reconnaitre(ligne, libre);
        if (libre && numero) numerosPris.add(numero);
      }
    }
  }
}
