import { signal } from '@angular/core';
import type { Signal, WritableSignal } from '@angular/core';
import type { SpecRequete } from '@commun/regles/documents';
import type { ErreurApi } from './erreur-api';

/** Revenir sur un écran qu'on vient de quitter ne redemande rien. */
const GARDER_MS = 60_000;

/** Ce qu'une demande a donné, pour tous ceux qui la font. */
export interface EcoutePartagee<V = unknown> {
  readonly valeur: Signal<V | undefined>;
  readonly erreur: Signal<ErreurApi | null>;
  /** Redemande ce qui a été refusé ; sans effet sur ce qui répond. */
  reessayer(): void;
  /** À appeler une fois par `prendre`. */
  rendre(): void;
}

/** Branche une demande sur `valeur` et `erreur`, et rend de quoi l'arrêter. */
export type Branchement<V> = (
  valeur: WritableSignal<V | undefined>,
  erreur: WritableSignal<ErreurApi | null>,
) => () => void;

interface Demande {
  compte: string | null;
  groupe: unknown;
  utilisateurs: number;
  valeur: WritableSignal<unknown>;
  erreur: WritableSignal<ErreurApi | null>;
  brancher: Branchement<unknown>;
  arreter: () => void;
  depart?: ReturnType<typeof setTimeout> | undefined;
}

/**
 * Une seule écoute pour toutes les demandes identiques d'un compte. Elle reste une minute après le
 * dernier qui s'en sert, sauf si le compte ou le groupe a changé entre-temps.
 */
export class EcoutesPartagees {
  private readonly demandes = new Map<string, Demande>();
  private readonly compte: () => string | null;
  /** Celui de la dernière liste demandée. */
  private groupe: unknown;

  constructor(compte: () => string | null) {
    this.compte = compte;
  }

  /** `V` et `brancher` ne dépendent que de `spec`. */
  prendre<V>(spec: SpecRequete, brancher: Branchement<V>): EcoutePartagee<V> {
    const compte = this.compte();
    const groupe = groupeDemande(spec);
    if (groupe !== undefined && groupe !== this.groupe) {
      this.groupe = groupe;
      this.lacher((d) => d.groupe !== undefined && d.groupe !== groupe);
    }
    const cle = JSON.stringify([compte, spec]);
    let demande = this.demandes.get(cle);
    if (!demande) {
      demande = {
        compte,
        groupe,
        utilisateurs: 0,
        valeur: signal<unknown>(undefined),
        erreur: signal<ErreurApi | null>(null),
        brancher: brancher as Branchement<unknown>,
        arreter: () => undefined,
      };
      this.demandes.set(cle, demande);
      demande.arreter = demande.brancher(demande.valeur, demande.erreur);
    } else reessayer(demande);
    demande.utilisateurs++;
    clearTimeout(demande.depart);
    return this.pourUn<V>(cle, demande);
  }

  /** Arrête celles dont plus personne ne se sert. */
  lacher(lesquelles: (demande: Demande) => boolean = () => true): void {
    for (const [cle, demande] of [...this.demandes]) {
      if (!demande.utilisateurs && lesquelles(demande)) this.arreter(cle, demande);
    }
  }

  fermer(): void {
    for (const [cle, demande] of [...this.demandes]) this.arreter(cle, demande);
  }

  private pourUn<V>(cle: string, demande: Demande): EcoutePartagee<V> {
    let rendue = false;
    return {
      valeur: demande.valeur.asReadonly() as Signal<V | undefined>,
      erreur: demande.erreur.asReadonly(),
      reessayer: () => reessayer(demande),
      rendre: () => {
        if (rendue) return;
        rendue = true;
        if (--demande.utilisateurs) return;
        if (this.peutResservir(demande)) {
          demande.depart = setTimeout(() => this.arreter(cle, demande), GARDER_MS);
        } else this.arreter(cle, demande);
      },
    };
  }

  private peutResservir({ compte, groupe, erreur }: Demande): boolean {
    const memeGroupe = groupe === undefined || groupe === this.groupe;
    return compte !== null && compte === this.compte() && memeGroupe && !erreur();
  }

  private arreter(cle: string, demande: Demande): void {
    clearTimeout(demande.depart);
    this.demandes.delete(cle);
    demande.arreter();
  }
}

function reessayer(demande: Demande): void {
  if (!demande.erreur()) return;
  demande.arreter();
  demande.erreur.set(null);
  demande.arreter = demande.brancher(demande.valeur, demande.erreur);
}

function groupeDemande(spec: SpecRequete): unknown {
  if (!('filtres' in spec)) return undefined;
  return spec.filtres?.find(
    ([champ, operateur]) => champ === 'groupeId' && operateur === '==',
  )?.[2];
}
