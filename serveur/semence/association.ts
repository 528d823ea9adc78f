// Une association : ses cotisations, ses événements, et l'argent qu'elle prête à ses membres.
import { reglagesPrets, simuler } from '../../commun/src/lib/regles/prets/conditions.ts';
import { dateIso } from '../../commun/src/lib/regles/argent/ecritures.ts';
import type { Membre } from '../../commun/src/lib/regles/enregistrements.ts';
import type { Pret } from '../../commun/src/lib/regles/prets/enregistrements.ts';
import { moisDe, moisPlus } from '../../commun/src/lib/regles/prets/mois-prets.ts';
import { nomComplet } from '../../commun/src/lib/regles/personnes/noms.ts';
import { semerDahira, type Tresorier } from './dahira.ts';
import type { Graine } from './graine.ts';

const MEMBRES = 14;
const MOIS = 8;

const BENEFICIAIRES = [
  { id: 'demoPretEnCours00001', prenom: 'Rokhaya', nom: 'Sané' },
  { id: 'demoPretEnRetard0001', prenom: 'Alioune', nom: 'Badji' },
  { id: 'demoPretDemande00001', prenom: 'Astou', nom: 'Diagne' },
];

export const CONDITIONS_PRETS = {
  ...{ actif: true, tauxActif: true, taux: 5, tauxMode: 'total' },
  ...{ montantMax: 500_000, dureeMax: 12 },
};

export function semerAssociation(
  g: Graine,
  id: string,
  responsable: Tresorier,
  montant: number,
): void {
  semerDahira(g, {
    ...{ id, taille: MEMBRES, mois: MOIS, tresorier: responsable },
    administrateurs: [{ id: responsable.id, montant }],
    connus: BENEFICIAIRES.map(({ id: membreId, ...champs }) => ({
      id: membreId,
      champs: { ...champs, montant: 5000 },
    })),
    commissions: ['Bureau', 'Commission Micro-crédit'],
    evenements: [
      { nom: 'Assemblée générale', jours: -60, montant: 1000 },
      { nom: 'Sortie à Popenguine', jours: 40, montant: 5000 },
    ],
  });
  semerPrets(g, id, nomComplet(responsable));
}

function semerPrets(g: Graine, groupeId: string, parNom: string): void {
  const reglages = reglagesPrets({ prets: CONDITIONS_PRETS });
  const courant = moisDe(g.aujourdhui);
  const poser = (
    emprunteur: Pick<Membre, 'id' | 'prenom' | 'nom'>,
    matricule: string,
    [somme, mois, depuis, rembourses]: [number, number, number, number],
    motif: string,
  ) => {
    const debut = moisPlus(courant, -depuis);
    const { montant, duree, taux, tauxMode, interets, total, mensualite, echeancier } = simuler(
      somme,
      mois,
      debut,
      reglages,
    );
    const accorde = depuis >= 0;
    // L'argent a été remis le mois d'avant la première échéance.
    const verse = g.moisAvant(depuis + 1).getTime() + 9 * 86_400_000;
    const pret: Omit<Pret, 'id'> = {
      ...{ groupeId, membreId: emprunteur.id, membreNom: nomComplet(emprunteur), matricule },
      ...{ statut: accorde ? 'accorde' : 'demande', motif, montant, duree, debut },
      ...{ taux, tauxMode, interets, total, mensualite, echeancier },
      demandeMs: accorde ? verse - 3 * 86_400_000 : g.aujourdhui.getTime() - 7_200_000,
      ...(accorde && {
        decision: { le: verse - 86_400_000, parNom, motif: '' },
        versement: { mode: 'Wave', le: verse },
        remboursements: echeancier.slice(0, rembourses).map((echeance, i) => ({
          ...{ id: g.id(), montant: echeance.montant, mode: 'Espèces', parNom },
          date: dateIso(new Date(g.moisAvant(depuis - i).getTime() + 86_400_000)),
        })),
      }),
    };
    g.poser('prets', g.id(), { ...pret });
  };
  const [enCours, enRetard, demande] = BENEFICIAIRES;
  poser(enCours!, '1', [200_000, 6, 2, 2], 'Agrandir ma boutique');
  poser(enRetard!, '2', [90_000, 3, 2, 1], 'Réparer ma pirogue');
  poser(demande!, '3', [150_000, 5, -1, 0], 'Frais de scolarité');
}
