// Les montants, leur écriture, et ce que les membres versent aux événements.
import type { ContributionEvenement, Evenement } from '../enregistrements.ts';

/** Un montant gardé en nombre ou en texte ; 0 quand il est illisible. */
export function lireMontant(valeur: unknown): number {
  const nombre = Number(valeur);
  return Number.isFinite(nombre) ? nombre : 0;
}

/** « 1 234 567,89 », avec des espaces insécables. */
export function formatNombre(valeur: unknown): string {
  const nombre = lireMontant(valeur);
  const absolu = Math.round(Math.abs(nombre) * 100) / 100;
  const [entiers = '', decimales] = String(absolu).split('.');
  const groupes = entiers.replace(/\B(?=(\d{3})+$)/g, '\u00a0');
  // Le signe se décide après l'arrondi : −0,001 s'écrit 0.
  const signe = nombre < 0 && absolu > 0 ? '\u2212' : '';
  return signe + groupes + (decimales ? `,${decimales}` : '');
}

export function formatMontant(valeur: unknown, devise = 'FCFA'): string {
  return `${formatNombre(valeur)}\u00a0${devise}`;
}

/** Un montant tiré de listes suivies : « … » tant qu'il n'est pas connu, jamais zéro. */
export function montantConnu(valeur: number | null | undefined, devise?: string): string {
  return valeur === undefined || valeur === null ? '…' : formatMontant(valeur, devise);
}

export function contributionsDe(
  evenement?: Pick<Evenement, 'contributions'> | null,
): ContributionEvenement[] {
  const liste = evenement?.contributions;
  return Array.isArray(liste) ? liste : [];
}

export function totalContributions(evenement?: Pick<Evenement, 'contributions'> | null): number {
  return contributionsDe(evenement).reduce((total, c) => total + lireMontant(c.montant), 0);
}

/** Ce que le membre a versé à l'événement. */
export function contributionDuMembre(
  evenement: Pick<Evenement, 'contributions'> | null | undefined,
  membreId: string,
): number {
  return contributionsDe(evenement).reduce(
    (total, c) =>
      String(c.membreId) === String(membreId) ? total + lireMontant(c.montant) : total,
    0,
  );
}
