// Le loyer et les salaires d'un petit commerce : ce qui est payé, ce qui reste, ce qui est en retard.
import { formatNombre } from '../argent/montants.ts';
import { decalerCleMois, moisCle } from '../mois/cles-mois.ts';
import { dateJuste } from '../mois/heure-juste.ts';
import type { AncienneCharge, Profil, ProfilBusiness, TypeCharge } from './business.ts';
import type { Operation } from './operations.ts';
import { dansPeriode, horodatageMs, moisAvecDe, positif } from './valeurs.ts';

export type StatutCharge = 'aucun' | 'paye' | 'partiel' | 'a-payer' | 'en-retard';

export interface EtatCharge {
  du: number;
  paye: number;
  reste: number;
  statut: StatutCharge;
  texte: string;
}

const MOTS = { loyer: ['Loyer', 'payé'], salaire: ['Salaires', 'payés'] } as const;
const TYPES = ['loyer', 'salaire'] as const;
/** Les salaires sont dus le même jour partout. */
const JOUR_SALAIRES = 28;

type Charges = Pick<ProfilBusiness, 'forme' | 'loyer' | 'jourLoyer' | 'salaires'>;

const jourDe = (type: TypeCharge, { jourLoyer }: Charges) =>
  type === 'loyer' ? jourLoyer || 5 : JOUR_SALAIRES;

const montantActuel = (type: TypeCharge, { forme, loyer, salaires }: Charges) =>
  positif(type === 'loyer' ? loyer : forme === 'employes' && salaires);

/** Le montant qui valait ce mois-là : l'actuel, sauf avant un changement gardé. */
function montantDu(profil: ProfilBusiness, type: TypeCharge, mois: string): number {
  const suivantes = (profil.anciennesCharges ?? []).filter(
    (ancienne) => ancienne.type === type && mois < ancienne.avant,
  );
  const [premiere] = suivantes.sort((a, b) => a.avant.localeCompare(b.avant));
  return premiere ? positif(premiere.montant) : montantActuel(type, profil);
}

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

/** Le premier mois du commerce : celui de sa mise en place, ou de la première charge notée. */
function moisDebut(
  profil: ProfilBusiness,
  operations: readonly Operation[],
  maintenant: Date,
): string {
  const configure = horodatageMs(profil.configureLe);
  const notees = operations
    .filter(({ type, date = '' }) => (type === 'loyer' || type === 'salaire') && date >= '2000')
    .map(({ date = '' }) => date.slice(0, 7));
  return [moisCle(configure > 0 ? new Date(configure) : maintenant), ...notees].sort()[0]!;
}

/** Le loyer et les salaires que ce mois devait ; rien avant que le commerce existe. */
export function chargesDuMois(
  profil: Profil,
  operations: readonly Operation[],
  an: number,
  mois: number,
  maintenant = dateJuste(),
): (EtatCharge & { type: TypeCharge })[] {
  const cle = moisCle(new Date(an, mois, 1));
  if (!profil || cle < moisDebut(profil, operations, maintenant)) return [];
  return TYPES.map((type) => ({
    type,
    ...etatCharge(
      operations,
      type,
      montantDu(profil, type, cle),
      jourDe(type, profil),
      an,
      mois,
      maintenant,
    ),
  })).filter(({ du }) => du > 0);
}

/** Au moins un mois, depuis celui-là, a payé ce montant en entier. */
const dejaRegle = (
  operations: readonly Operation[],
  charge: TypeCharge,
  montant: number,
  depuis: string,
): boolean => {
  const payes = new Map<string, number>();
  for (const { type, date = '', montant: paye } of operations) {
    if (type !== charge || date < depuis) continue;
    const mois = date.slice(0, 7);
    payes.set(mois, (payes.get(mois) ?? 0) + positif(paye));
  }
  return [...payes.values()].some((paye) => paye >= montant);
};

/**
 * Ce que les charges étaient avant ce changement. Un nouveau montant vaut dès ce mois-ci ; plus élevé,
 * il attend le suivant quand ce mois est déjà réglé, ou son jour passé : personne ne doit la différence.
 * Moins élevé, il corrige aussi les mois d'avant quand aucun n'a jamais payé l'ancien : une faute de frappe.
 */
export function anciennesCharges(
  profil: ProfilBusiness,
  change: Charges,
  operations: readonly Operation[],
  maintenant = dateJuste(),
): AncienneCharge[] {
  const ceMois = moisCle(maintenant);
  return TYPES.flatMap((type) => {
    const siennes = (profil.anciennesCharges ?? []).filter((ancienne) => ancienne.type === type);
    const montant = montantActuel(type, change);
    if (montant === montantActuel(type, profil)) return siennes;
    const du = montantDu(profil, type, ceMois);
    const passees = siennes.filter(({ avant }) => avant <= ceMois);
    if (montant > 0 && montant < du) {
      if (!dejaRegle(operations, type, du, passees.at(-1)?.avant ?? '')) return passees;
    }
    const jour = jourDe(type, change);
    const [an, mois] = [maintenant.getFullYear(), maintenant.getMonth()];
    const { reste } = etatCharge(operations, type, du, jour, an, mois, maintenant);
    const clos = (du > 0 && reste === 0) || maintenant.getDate() > jour;
    const depuis = montant > du && clos ? decalerCleMois(ceMois, 1) : ceMois;
    const avant = montantDu(profil, type, decalerCleMois(depuis, -1));
    return [
      ...siennes.filter((ancienne) => ancienne.avant < depuis),
      { type, montant: avant, avant: depuis },
    ];
  });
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
  return [-1, 0].flatMap((ecart) => {
    const debut = new Date(maintenant.getFullYear(), maintenant.getMonth() + ecart, 1);
    const [an, m, mois] = [debut.getFullYear(), debut.getMonth(), moisCle(debut)];
    return chargesDuMois(profil, operations, an, m, maintenant)
      .filter(({ statut }) => statut === 'en-retard')
      .map(({ type, texte, reste }): ChargeEnRetard => {
        const ligne = {
          cle: `business-${type}`,
          titre: texte,
          detail: 'Enregistrez le paiement dans Business',
          action: 'business',
          bouton: 'Payer',
          ton: 'rouge',
        } as const;
        if (!ecart) return ligne;
        const titre = `${MOTS[type][0]} ${moisAvecDe(m)} en retard : ${formatNombre(reste)} à payer`;
        return { ...ligne, cle: `${ligne.cle}-${mois}`, titre, mois };
      });
  });
}
