import { type WritableSignal, linkedSignal, signal, untracked } from '@angular/core';
import { msHorodatage } from '@commun/regles/documents';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { type Ecart, corrigerHorloge, heureJuste } from '@commun/regles/mois/heure-juste';
import { ecrireJson, lireJson } from './stockage';

const CLE = 'wonsara_ecart_horloge';

const garde = lireJson<Ecart>(CLE);
if (garde) corrigerHorloge(garde);

/** Change quand l'appareil apprend qu'il s'est trompé de date. */
const corrections = signal(0);

/** Cette heure du serveur est à plus d'un jour de la nôtre. */
export function contreditHorloge(serveur: unknown): boolean {
  const ms = msHorodatage(serveur);
  return ms > 0 && Math.abs(ms - heureJuste()) > JOUR_MS;
}

/** L'heure que le serveur donne à l'instant. Moins d'un jour d'écart : celle de l'appareil suffit. */
export function noterHeureServeur(serveur: number): void {
  const le = Date.now();
  const ms = serveur - le;
  const ecart = Math.abs(ms) > JOUR_MS ? { ms, le } : null;
  corrigerHorloge(ecart ?? { ms: 0, le });
  ecrireJson(CLE, ecart);
  corrections.update((n) => n + 1);
}

/** L'heure juste, à renouveler au rythme voulu ; une correction la renouvelle aussitôt. */
export function heureARenouveler(): WritableSignal<number> {
  const heure = linkedSignal({ source: corrections, computation: () => heureJuste() });
  // L'heure de maintenant, et non celle de la première lecture.
  untracked(heure);
  return heure;
}
