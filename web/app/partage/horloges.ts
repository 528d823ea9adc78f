import { DestroyRef, type Signal, computed, inject } from '@angular/core';
import { heureARenouveler } from '@commun/donnees/horloge-appareil';
import { horloge } from '@commun/kit/horloge';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { moisCle } from '@commun/regles/mois/cles-mois';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { debutDuJour } from '@commun/regles/mois/mois';

const SECONDE_MS = 1000;

/** L'heure en millisecondes, renouvelée à chaque minute tant que l'appelant vit. */
export function heureParMinute(): Signal<number> {
  return horloge(60 * SECONDE_MS);
}

/** La date, renouvelée seulement quand le mois change : ce qui en dépend ne se recalcule qu'alors. */
export function dateParMois(): Signal<Date> {
  const heure = heureParMinute();
  return computed(() => new Date(heure()), { equal: (a, b) => moisCle(a) === moisCle(b) });
}

/** L'heure en millisecondes, renouvelée une seconde après chaque minuit tant que l'appelant vit. */
export function heureParJour(): Signal<number> {
  const heure = heureARenouveler();
  let minuteur: ReturnType<typeof setTimeout>;
  const attendreMinuit = () => {
    const minuit = debutDuJour();
    minuit.setDate(minuit.getDate() + 1);
    minuteur = setTimeout(suivre, minuit.getTime() + SECONDE_MS - heureJuste());
  };
  const suivre = () => {
    clearTimeout(minuteur);
    if (debutDuJour().getTime() !== debutDuJour(new Date(heure())).getTime())
      heure.set(heureJuste());
    attendreMinuit();
  };
  attendreMinuit();
  // Les minuteurs s'arrêtent quand le téléphone dort.
  document.addEventListener('visibilitychange', suivre, { signal: jusquaLaFin() });
  inject(DestroyRef).onDestroy(() => clearTimeout(minuteur));
  return heure.asReadonly();
}
