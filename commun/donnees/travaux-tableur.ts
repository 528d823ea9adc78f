// Ce que l'atelier des classeurs sait faire, hors de la page : elle ne se fige jamais.
import { classeurGroupe } from '@commun/regles/classeur/classeur-groupe';
import type { DonneesClasseur } from '@commun/regles/classeur/donnees';
import { ecrireClasseur, lirePremiereFeuille } from './tableur-xlsx';

type Listes = Omit<DonneesClasseur, 'groupe'>;
export type NomListe = keyof Listes;

/**
 * Filled by `recevoir`, emptied by `ecrireGroupe`: a group's batches must all arrive under one
 * number before its workbook is requested.
 */
const dossiers = new Map<number, Partial<Record<NomListe, unknown[]>>>();

const travaux = {
  lire: lirePremiereFeuille,
  ecrire: ecrireClasseur,

  /** Les listes d'un groupe arrivent par lots : copier 100 000 fiches d'un coup figerait la page. */
  recevoir: (dossier: number, liste: NomListe, lot: readonly unknown[]): void => {
    const listes = dossiers.get(dossier) ?? {};
    dossiers.set(dossier, listes);
    // Batches append in arrival order: 4,500 members sent as 2,000, 2,000 and 500 form one list.
    // An empty batch still creates its list, so an empty list reaches `classeurGroupe` as `[]`,
    // not `undefined`.
    (listes[liste] ??= []).push(...lot);
  },

  ecrireGroupe: (dossier: number, groupe: DonneesClasseur['groupe'], maintenant: Date) => {
    const listes = dossiers.get(dossier) as unknown as Listes;
    // Forgotten before composing, so a failure below does not keep the lists in memory.
    dossiers.delete(dossier);
    const { nomFichier, feuilles } = classeurGroupe({ groupe, ...listes }, maintenant);
    return { nomFichier, octets: ecrireClasseur(feuilles) };
  },
};

export type Travaux = typeof travaux;

export interface Demande {
  id: number;
  travail: keyof Travaux;
  donnees: unknown[];
}
export interface Reponse {
  id: number;
  resultat?: unknown;
  erreur?: string;
}

/**
 * A thrown error becomes a reply under the same id, which settles the waiting promise. Even an
 * empty `erreur` means failure, since the page compares it with `undefined`.
 */
export function repondre({ id, travail, donnees }: Demande): Reponse {
  try {
    const faire = travaux[travail] as (this: void, ...donnees: unknown[]) => unknown;
    return { id, resultat: faire(...donnees) };
  } catch (erreur) {
    return { id, erreur: erreur instanceof Error ? erreur.message : '' };
  }
}
