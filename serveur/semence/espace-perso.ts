import type { Graine } from './graine.ts';

const MOUVEMENTS = [
  { sens: 'entree', categorie: 'Salaire', libelle: 'Salaire', montant: 285_000, jour: 1 },
  { sens: 'depense', categorie: 'Logement', libelle: 'Loyer', montant: 90_000, jour: 3 },
  {
    sens: 'depense',
    categorie: 'Alimentation',
    libelle: 'Marché du mois',
    montant: 62_500,
    jour: 4,
  },
  { sens: 'depense', categorie: 'Factures', libelle: 'Électricité', montant: 14_300, jour: 9 },
  {
    sens: 'depense',
    categorie: 'Famille',
    libelle: 'Envoi à la famille',
    montant: 40_000,
    jour: 12,
  },
  { sens: 'depense', categorie: 'Transport', libelle: '', montant: 18_000, jour: 20 },
];

/** Six mois d'entrées et de dépenses d'une seule personne. */
export function semerEspacePerso(g: Graine, groupeId: string, par: string): void {
  for (let n = 5; n >= 0; n--) {
    const mois = g.moisAvant(n);
    for (const { jour, ...mouvement } of MOUVEMENTS) {
      const ecart = new Date(mois.getFullYear(), mois.getMonth(), jour).getTime();
      const jours = Math.round((ecart - g.aujourdhui.getTime()) / 86_400_000);
      if (jours > 0) continue;
      const date = g.jour(jours);
      const champs = { ...mouvement, groupeId, date, par, createdAt: g.heure(date) };
      g.poser('financesPerso', g.id(), champs);
    }
  }
}
