// Une association : ses cotisations, ses événements, et l'argent qu'elle prête à ses membres.
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { reglagesPrets, simuler } from '../../commun/regles/prets/conditions.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import { moisDe, moisPlus } from '../../commun/regles/prets/mois-prets.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { semerDahira, type Tresorier } from './dahira.ts';
import type { Graine } from './graine.ts';

const MEMBRES = 14;
const MOIS = 8;

/**
 * Read by position in both functions below, so the order matters. The fourth has no loan in
 * `semerAssociation`; it gets one in `semerAutresPrets`.
 */
const BENEFICIAIRES = [
  { id: 'demoPretEnCours00001', prenom: 'Rokhaya', nom: 'Sané' },
  { id: 'demoPretEnRetard0001', prenom: 'Alioune', nom: 'Badji' },
  { id: 'demoPretDemande00001', prenom: 'Astou', nom: 'Diagne' },
  { id: 'demoPretNomLong00001', prenom: 'Cheikh Ahmadou Bamba', nom: 'Mbacké Fall' },
];

/**
 * Also the terms under which the seeded loans are computed, and those stay within them: the
 * largest asks for 500_000, equal to `montantMax`, and the longest runs 12 months, equal to
 * `dureeMax`.
 */
export const CONDITIONS_PRETS = {
  actif: true,
  tauxActif: true,
  taux: 5,
  tauxMode: 'total',
  montantMax: 500_000,
  dureeMax: 12,
};

export function semerAssociation(
  g: Graine,
  id: string,
  responsable: Tresorier,
  montant: number,
): void {
  // The members come first: the loans below point to the borrowers' ids passed here in `connus`.
  semerDahira(g, {
    id,
    taille: MEMBRES,
    mois: MOIS,
    tresorier: responsable,
    administrateurs: [{ id: responsable.id, montant }],
    connus: BENEFICIAIRES.map(({ id: membreId, ...champs }) => ({
      id: membreId,
      champs: { ...champs, montant: 5000, mdpProvisoire: false },
    })),
    commissions: ['Bureau', 'Commission Micro-crédit'],
    evenements: [
      { nom: 'Assemblée générale', jours: -60, montant: 1000 },
      { nom: 'Sortie à Popenguine', jours: 40, montant: 5000 },
    ],
  });
  const [enCours, enRetard, demande] = BENEFICIAIRES;
  const poser = poserPret(g, id, nomComplet(responsable));
  poser(enCours!, '1', {
    montant: 200_000,
    duree: 6,
    depuis: 2,
    rembourses: 2,
    motif: 'Agrandir ma boutique',
  });
  // First instalment two months ago and one payment out of three: last month's has none, hence the
  // delay. The loan above, with two payments out of six, covers both past months.
  poser(enRetard!, '2', {
    montant: 90_000,
    duree: 3,
    depuis: 2,
    rembourses: 1,
    motif: 'Réparer ma pirogue',
  });
  poser(demande!, '3', { montant: 150_000, duree: 5, motif: 'Frais de scolarité' });
}

/** Les demandes d'une responsable et d'un nom long, et ce qui est fini. Après toutes les autres fiches, que le hasard garde ainsi les mêmes. */
export function semerAutresPrets(g: Graine, groupeId: string, responsable: Tresorier): void {
  const poser = poserPret(g, groupeId, nomComplet(responsable));
  const [rokhaya, alioune, , cheikh] = BENEFICIAIRES;
  poser(responsable, 'A1', {
    montant: 60_000,
    duree: 3,
    motif: 'Achat d’une machine à coudre',
  });
  poser(cheikh!, '4', {
    montant: 500_000,
    duree: 10,
    heures: 150,
    motif: 'Réfection de la toiture de la maison familiale avant l’hivernage',
  });
  // Paid three times out of three, so it ends as `solde`: first instalment seven months ago, last
  // one five months ago.
  poser(rokhaya!, '1', {
    montant: 75_000,
    duree: 3,
    depuis: 7,
    rembourses: 3,
    motif: 'Frais médicaux',
  });
  poser(rokhaya!, '1', {
    montant: 400_000,
    duree: 12,
    depuis: 4,
    statut: 'refuse',
    reponse: 'Caisse insuffisante ce mois-ci',
    motif: 'Achat d’un terrain à Keur Massar avec la famille',
  });
  poser(alioune!, '2', {
    montant: 40_000,
    duree: 2,
    depuis: 5,
    statut: 'annule',
    motif: 'Tabaski',
  });
}

interface PretSeme {
  montant: number;
  duree: number;
  /** Mois écoulés depuis la première échéance ; absent, la demande attend. */
  depuis?: number;
  /** Échéances payées. */
  rembourses?: number;
  /** Heures depuis une demande qui attend. */
  heures?: number;
  statut?: 'refuse' | 'annule';
  /**
   * Goes into `decision.motif`, the answer given; the loan's own `motif` is the borrower's reason.
   */
  reponse?: string;
  motif: string;
}

const poserPret =
  (g: Graine, groupeId: string, parNom: string) =>
  (
    emprunteur: Pick<Membre, 'id' | 'prenom' | 'nom'>,
    matricule: string,
    {
      montant,
      duree,
      depuis = -1,
      rembourses = 0,
      heures = 2,
      statut,
      reponse = '',
      motif,
    }: PretSeme,
  ) => {
    // With `depuis` 2 the loan starts two months back; with the default -1 the sign turns, and a
    // waiting request starts next month.
    const debut = moisPlus(moisDe(g.aujourdhui), -depuis);
    // `fin` is taken out so that spreading `calcule` into the record does not store it.
    const { fin: _, ...calcule } = simuler(
      montant,
      duree,
      debut,
      reglagesPrets({ prets: CONDITIONS_PRETS }),
    );
    // L'argent a été remis le mois d'avant la première échéance.
    const verse = g.moisAvant(depuis + 1).getTime() + 9 * JOUR_MS;
    const attend = depuis < 0;
    const accorde = !attend && !statut;
    // `verse` anchors the dates: asked three days before, decided one day before. A refused loan
    // keeps a decision but has no payout; a cancelled one has neither. Without `statut`, 3
    // repayments of 3 give `solde`, 2 of 6 give `accorde`. Repayment `i` falls in month `depuis -
    // i`: with `depuis` 2, two months ago, then last month.
    const pret: Omit<Pret, 'id'> = {
      groupeId,
      membreId: emprunteur.id,
      membreNom: nomComplet(emprunteur),
      matricule,
      motif,
      ...calcule,
      statut: statut ?? (attend ? 'demande' : rembourses < duree ? 'accorde' : 'solde'),
      demandeMs: attend ? g.aujourdhui.getTime() - heures * 3_600_000 : verse - 3 * JOUR_MS,
      ...(!attend &&
        statut !== 'annule' && {
          decision: { le: verse - JOUR_MS, parNom, motif: reponse },
        }),
      ...(accorde && { versement: { mode: 'Wave', le: verse } }),
      remboursements: calcule.echeancier.slice(0, rembourses).map((echeance, i) => ({
        id: g.id(),
        montant: echeance.montant,
        mode: 'Espèces',
        parNom,
        date: dateIso(new Date(g.moisAvant(depuis - i).getTime() + JOUR_MS)),
      })),
    };
    // The repayments have already taken their ids from `g.id()`; the loan's comes last, so adding
    // a repayment shifts the order in which ids are handed out.
    g.poser('prets', g.id(), { ...pret });
  };
