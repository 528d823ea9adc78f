/** Une saisie que l'assistant a préparée, et que la personne vérifie. */
export type PropositionTuvo = PropositionCotisation | PropositionCarte | PropositionDepense;

interface PourMembre {
  membreId: string;
  nom: string;
  matricule: string;
  annee: number;
  mode: string;
  /** AAAA-MM-JJ, ici et plus bas. */
  date: string;
}

export interface PropositionCotisation extends PourMembre {
  type: 'cotisation';
  mois: string[];
  montantParMois: number;
  total: number;
}

export interface PropositionCarte extends PourMembre {
  type: 'carte';
  montant: number;
}

export interface PropositionDepense {
  type: 'depense';
  motif: string;
  montant: number;
  categorie: string;
  date: string;
}

/** Ce que le formulaire de cotisation est prêt à enregistrer. */
export interface SaisieCotisation {
  personnes: readonly string[];
  mois: readonly string[];
  annee: number;
  montants: readonly number[];
  mode: string;
}

/** Le formulaire dit exactement ce qui fut préparé : on peut l'enregistrer sans le relire. */
export function conformeProposition(
  p: PropositionCotisation,
  { personnes, mois, annee, montants, mode }: SaisieCotisation,
): boolean {
  return (
    personnes.length === 1 &&
    personnes[0] === String(p.membreId) &&
    annee === p.annee &&
    mode === p.mode &&
    mois.length === p.mois.length &&
    p.mois.every((m) => mois.includes(m)) &&
    montants.length === 1 &&
    montants[0] === p.montantParMois
  );
}
