// Le loyer et les salaires d'un petit commerce : ce qui est payé, ce qui reste, ce qui est en retard.
import { formatNombre } from '../argent/montants.ts';
import { dateIso } from '../mois/mois.ts';
import type { Profil } from './business.ts';
import type { Operation } from './operations.ts';
import { dansPeriode, horodatageMs, moisAvecDe, positif } from './valeurs.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type TypeCharge = 'loyer' | 'salaire';
export type StatutCharge = 'aucun' | 'paye' | 'partiel' | 'a-payer' | 'en-retard';

export interface EtatCharge {
  du: number;
  paye: number;
  reste: number;
  statut: StatutCharge;
  texte: string;
}

const MOTS = { loyer: ['Loyer', 'payé'], salaire: ['Salaires', 'payés'] } as const;
/** Les salaires sont dus le même jour partout. */
export const JOUR_SALAIRES = 28;

export function etatCharge(
  operations: readonly Operation[],
  type: TypeCharge,
  montant: unknown,
  jour: number,
  an: number,
  mois: number,
  maintenant = dateJuste(),
): EtatCharge {
  const du = positif(montant);
  const paye = operations
    .filter((op) => op.type === type && dansPeriode(op.date, an, mois))
    .reduce((total, op) => total + positif(op.montant), 0);
  const reste = Math.max(0, du - paye);
  const [mot, regle] = MOTS[type];
  const etat = (statut: StatutCharge, texte: string) => ({ du, paye, reste, statut, texte });

  if (du === 0) return etat(paye ? 'paye' : 'aucun', '');
  if (reste === 0) return etat('paye', `${mot} ${moisAvecDe(mois)} ${regle}`);
  const ecart = an * 12 + mois - (maintenant.getFullYear() * 12 + maintenant.getMonth());
  const somme = formatNombre(reste);
  if (ecart < 0 || (ecart === 0 && maintenant.getDate() > jour)) {
    return etat('en-retard', `${mot} en retard : ${somme} à payer`);
  }
  return paye
    ? etat('partiel', `${mot} : ${somme} restent à payer`)
    : etat('a-payer', `${mot} à payer avant le ${jour}`);
}

export interface ChargeEnRetard {
  cle: string;
  titre: string;
  detail: string;
  action: 'business';
  bouton: string;
  ton: 'rouge';
  /** AAAA-MM, pour le mois d'avant. */
  mois?: string;
}

/** Les lignes « à faire » du mois passé, puis celles du mois en cours. */
export function chargesEnRetard(
  profil: Profil,
  operations: readonly Operation[] | null | undefined,
  maintenant = dateJuste(),
): ChargeEnRetard[] {
  if (!profil?.configureLe || !operations) return [];
  const charges: [TypeCharge, number, number][] = [];
  if (positif(profil.loyer)) charges.push(['loyer', positif(profil.loyer), profil.jourLoyer || 5]);
  if (profil.forme === 'employes' && positif(profil.salaires)) {
    charges.push(['salaire', positif(profil.salaires), JOUR_SALAIRES]);
  }
  const debutDuMois = new Date(maintenant.getFullYear(), maintenant.getMonth(), 1);
  const moisPasse = new Date(maintenant.getFullYear(), maintenant.getMonth() - 1, 1);

  const lignes = (debut: Date, passe: boolean): ChargeEnRetard[] =>
    charges.flatMap(([type, montant, jour]) => {
      const [an, m] = [debut.getFullYear(), debut.getMonth()];
      const etat = etatCharge(operations, type, montant, jour, an, m, maintenant);
      if (etat.statut !== 'en-retard') return [];
      const mois = dateIso(debut).slice(0, 7);
      const nomme = `${MOTS[type][0]} ${moisAvecDe(m)} en retard : ${formatNombre(etat.reste)} à payer`;
      const ligne = {
        cle: `business-${type}`,
        titre: etat.texte,
        detail: 'Enregistrez le paiement dans Business',
        action: 'business',
        bouton: 'Payer',
        ton: 'rouge',
      } as const;
      return [passe ? { ...ligne, cle: `${ligne.cle}-${mois}`, titre: nomme, mois } : ligne];
    });

  const ouvert = existaitAvant(profil, operations, debutDuMois);
  return [...(ouvert ? lignes(moisPasse, true) : []), ...lignes(debutDuMois, false)];
}

/** Un commerce ouvert ce mois-ci ne doit rien pour le mois passé. */
function existaitAvant(
  profil: NonNullable<Profil>,
  operations: readonly Operation[],
  debutDuMois: Date,
): boolean {
  const configure = horodatageMs(profil.configureLe);
  const premierJour = dateIso(debutDuMois);
  return (
    (configure > 0 && configure < debutDuMois.getTime()) ||
    operations.some(({ date = '' }) => date >= '2000' && date < premierJour)
  );
}
