import type { ObjetPaiement } from '@commun/kit/preuve-paiement';
import { lireMontant } from '@commun/regles/argent/montants';
import { parLien } from '@commun/regles/argent/moyens-paiement';
import type { Paiement } from '@commun/regles/enregistrements';
import { lireMoment } from '@commun/regles/mois/dates-fr';

/** Un paiement que la capture peut prouver. */
export interface ChoixPreuve {
  id: string;
  libelle: string;
  montant: number;
  /** Quand il a été lancé, en millisecondes ; 0 si on ne le sait pas. */
  le: number;
  pour: ObjetPaiement;
  /** Heure de la preuve qu'il a déjà. */
  deja: number | null;
}

const OBJETS: ReadonlyMap<string | undefined, string> = new Map<ObjetPaiement, string>([
  ['cotisation', 'Cotisation'],
  ['evenement', 'Participation'],
  ['tontine', 'Tontine'],
]);

const enMs = (moment: unknown): number => lireMoment(moment)?.getTime() ?? 0;

/** Ceux qu'un responsable vérifie : d'abord sans preuve, puis les plus récents. */
export function choixPreuve(paiements: readonly Paiement[]): ChoixPreuve[] {
  return [...new Map(paiements.map((p) => [p.id, p])).values()]
    .filter((p) => OBJETS.has(p.type) && parLien(p))
    .map((p) => ({
      id: p.id,
      libelle: p.libelle || (OBJETS.get(p.type) ?? ''),
      montant: lireMontant(p.montant),
      le: enMs(p.creeLe),
      pour: p.type as ObjetPaiement,
      deja: enMs(p.preuve?.le) || null,
    }))
    .sort((a, b) => Number(!!a.deja) - Number(!!b.deja) || b.le - a.le);
}
