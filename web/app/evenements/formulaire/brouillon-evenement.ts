import { type Signal, type WritableSignal, computed, linkedSignal } from '@angular/core';
import { lireMontant } from '@commun/regles/argent/montants';
import type { Evenement } from '@commun/regles/enregistrements';
import { dateLimiteDe, limiteSelon } from '@commun/regles/evenements/echeances';
import { champsEvenement } from '@commun/regles/evenements/evenements';

interface Saisie {
  nom: string;
  date: string;
  limite: string;
  /** 0 : participation libre. */
  montant: number;
  prevenir: boolean;
}

/** Ce que le formulaire enregistre d'un événement. */
export type ChampsSaisis = ReturnType<typeof champsEvenement> & { rappels: boolean };

/**
 * Un événement en cours de saisie. Ce que la personne n'a pas touché suit l'événement tel qu'il est
 * maintenant : un autre a pu le reporter pendant qu'elle en corrige le nom.
 */
export class BrouillonEvenement {
  private readonly garde: Signal<ChampsSaisis>;
  private readonly depart: Signal<Saisie>;
  readonly saisie: WritableSignal<Saisie>;
  /** La date limite tapée ici, même pas encore permise ; `null` tant que personne n'y a touché. */
  private limiteTapee: string | null = null;

  /** Un nouvel événement n'a que sa date. */
  constructor(evenement: () => Partial<Evenement>) {
    this.garde = computed(() => champsDe(evenement()));
    this.depart = computed(() => {
      const { dateLimite, rappels, ...champs } = this.garde();
      const limite = limiteSelon(champs.date, dateLimiteDe({ date: champs.date, dateLimite }));
      return { ...champs, limite, prevenir: rappels };
    });
    this.saisie = linkedSignal<Saisie, Saisie>({
      source: this.depart,
      computation: (depart, avant) =>
        avant ? this.suivre(avant.value, avant.source, depart) : depart,
    });
  }

  /**
   * Au clavier, la date passe par des jours que personne n'a choisis. La date limite se refait donc à
   * chaque fois depuis celle qu'on a choisie, et non depuis ce que le jour d'avant en avait laissé.
   */
  changerDate(): void {
    this.saisie.update((saisie) => this.limiter(saisie, this.depart()));
  }

  changerLimite(): void {
    this.limiteTapee = this.saisie().limite;
  }

  champs(): ChampsSaisis {
    const { limite: dateLimite, prevenir: rappels, ...champs } = this.saisie();
    return { ...champsEvenement({ ...champs, dateLimite }), rappels };
  }

  /** Ce qui diffère de l'événement tel qu'il est gardé. */
  changements(): Partial<ChampsSaisis> {
    const garde = this.garde();
    const cles = Object.keys(garde) as (keyof ChampsSaisis)[];
    const champs = this.champs();
    return Object.fromEntries(
      cles.filter((cle) => champs[cle] !== garde[cle]).map((cle) => [cle, champs[cle]]),
    );
  }

  private suivre(saisie: Saisie, avant: Saisie, depart: Saisie): Saisie {
    const touches = Object.entries(saisie).filter(
      ([cle, valeur]) => valeur !== avant[cle as keyof Saisie],
    );
    const suivie: Saisie = { ...depart, ...Object.fromEntries(touches) };
    // Ce qu'elle est en train de taper ne se réécrit pas sous ses doigts.
    return this.limiteTapee === null
      ? this.limiter(suivie, depart)
      : { ...suivie, limite: saisie.limite };
  }

  private limiter(saisie: Saisie, { date, limite }: Saisie): Saisie {
    if (!saisie.date) return saisie;
    const choisie = this.limiteTapee ?? (limite < date ? limite : null);
    return { ...saisie, limite: limiteSelon(saisie.date, choisie) };
  }
}

function champsDe({ nom = '', date = '', ...e }: Partial<Evenement>): ChampsSaisis {
  const montant = lireMontant(e.montant);
  const champs = champsEvenement({ nom, date, montant, dateLimite: e.dateLimite || date });
  return { ...champs, rappels: e.rappels !== false };
}
