// Une fiche d'appareil, telle que la lit la personne.
import { msHorodatage, type Horodatage } from '../documents.ts';
import { dateJuste } from '../mois/heure-juste.ts';
import type { FicheAppareil } from './appareils.ts';

const MINUTE = 60_000;

export function nomAppareil(x: FicheAppareil): string {
  return [x.appareil || 'Appareil', x.navigateur].filter(Boolean).join(' · ');
}

/** « aujourd'hui à 14:05 », sinon « le 3 janv. à 14:05 ». */
export function dateHeureAppareil(
  heure: Horodatage | null | undefined,
  maintenant = dateJuste(),
  avecLe = true,
): string {
  const ms = msHorodatage(heure);
  if (!ms) return '';
  const date = new Date(ms);
  const moment = date.toLocaleTimeString('fr-FR', { hour: '2-digit', minute: '2-digit' });
  // Compares calendar days in local time, not a 24-hour gap: 23:50 read at 00:10 already shows its
  // date.
  if (date.toDateString() === maintenant.toDateString()) return `aujourd'hui à ${moment}`;
  const jour = date.toLocaleDateString('fr-FR', { day: 'numeric', month: 'short' });
  return `${avecLe ? 'le ' : ''}${jour} à ${moment}`;
}

export function activiteAppareil(
  x: FicheAppareil,
  sid: string | null | undefined,
  maintenant = dateJuste(),
): string {
  // The current session wins before its time is read, so it shows as active even without vuLe.
  if (sid && x.id === sid) return 'actif maintenant';
  const vu = msHorodatage(x.vuLe);
  if (!vu) return '';
  // Rounded to the nearest minute: 89 s gives 1, « à l'instant », and 90 s gives 2. A vuLe
  // slightly ahead of the clock gives a negative number and also reads « à l'instant ».
  const minutes = Math.round((maintenant.getTime() - vu) / MINUTE);
  if (minutes < 2) return "actif à l'instant";
  if (minutes < 60) return `actif il y a ${minutes} min`;
  return `actif ${dateHeureAppareil(x.vuLe, maintenant)}`;
}

/**
 * Built on first use, then shared by later calls.
 */
let nomsDePays: Intl.DisplayNames | undefined;

export function lieuAppareil(x: FicheAppareil): string {
  const { ville, region, pays, paysNom } = x.lieu ?? {};
  // A region named like its town is dropped, to avoid « Dakar, Dakar ».
  const parts = [ville, region === ville ? '' : region, nomDePays(pays) || paysNom];
  return parts.filter(Boolean).join(', ') || 'Lieu inconnu';
}

function nomDePays(code: string | undefined): string | undefined {
  if (!code) return undefined;
  try {
    nomsDePays ??= new Intl.DisplayNames('fr', { type: 'region', fallback: 'none' });
    // A well-formed but unknown code gives undefined because of fallback 'none'; a malformed one
    // throws. Either way lieuAppareil falls back to paysNom.
    return nomsDePays.of(code);
  } catch {
    return undefined; // code mal formé
  }
}
