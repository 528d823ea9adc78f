// Les montants, leur écriture, et ce que les membres versent aux événements.
import type { ContributionEvenement, Evenement } from '../enregistrements.ts';

/** Un montant gardé en nombre ou en texte ; 0 quand il est illisible. */
export function lireMontant(valeur: unknown): number {
  const nombre = Number(valeur);
  return Number.isFinite(nombre) ? nombre : 0;
}

/** Ceux d'une somme tapée, ou collée d'un relevé : « 5 000,00 » et « 5.000 » font tous deux cinq mille. */
export const chiffresDeSomme = (texte: string): string =>
  texte.replace(/[.,]\d{1,2}\D*$/, '').replace(/\D/g, '');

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

/** En très gros texte, une caisse passe à la ligne entre ses milliers plutôt que de perdre un zéro. */
export const nombreSecable = (valeur: number): string =>
  formatNombre(valeur).replaceAll('\u00a0', '\u00a0\u200b');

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

/** Un versement, et sa place dans la liste : les fiches anciennes n'ont pas d'autre id. */
export interface VersementPlace {
  versement: ContributionEvenement;
  place: number;
}

const AUCUN: readonly VersementPlace[] = Object.freeze([]);
// Rangé par liste, qui ne change jamais en place : les pages demandent chaque membre tour à tour.
const parMembre = new WeakMap<readonly ContributionEvenement[], Map<string, VersementPlace[]>>();

/** Les versements du membre à cet événement, dans l'ordre où ils ont été écrits. */
export function contributionsDuMembre(
  evenement: Pick<Evenement, 'contributions'> | null | undefined,
  membreId: string,
): readonly VersementPlace[] {
  const liste = contributionsDe(evenement);
  let index = parMembre.get(liste);
  if (!index) {
    index = new Map();
    for (const [place, versement] of liste.entries()) {
      const id = String(versement.membreId);
      const siens = index.get(id);
      if (siens) siens.push({ versement, place });
      else index.set(id, [{ versement, place }]);
    }
    parMembre.set(liste, index);
  }
  return index.get(String(membreId)) ?? AUCUN;
}

/** Ce que le membre a versé à l'événement. */
export function contributionDuMembre(
  evenement: Pick<Evenement, 'contributions'> | null | undefined,
  membreId: string,
): number {
  return contributionsDuMembre(evenement, membreId).reduce(
    (total, { versement }) => total + lireMontant(versement.montant),
    0,
  );
}
