// Les jours de retard de chacun, et les étoiles qui en découlent.
import { lireMontant } from '../argent/montants.ts';
import { decroissant } from '../argent/ecritures.ts';
import { dateIso } from '../mois/mois.ts';
import type { Tontine, TourTontine } from './enregistrements.ts';
import { dateVersement } from './caisse.ts';
import { seVerse, tontinesAVerser, tontinesDuMembre, type ListeTontines } from './liste.ts';
import { dateLimiteTour, decalerJours, joursEntre } from './mois-tontine.ts';
import { estRemis, tourCourant } from './tours.ts';
import { doitSaPart, partDuMembre, tontineDuGroupe } from './versements.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export interface Ponctualite {
  /** De 0 à 5, par demies. */
  note: number;
  pleines: number;
  demie: boolean;
  vides: number;
  /** Jours de retard comptés. */
  retard: number;
  /** Tours comptés. */
  tours: number;
}

/** Jours entre la date limite et le jour où la part du tour a été complète, ou aujourd'hui. */
export function joursDeRetard(
  tontine: Tontine,
  tour: TourTontine,
  membreId: string,
  maintenant = dateJuste(),
): number {
  if (!doitSaPart(tontine, membreId, tour.mois)) return 0;
  const limite = dateLimiteTour(tontine, tour.mois);
  const aujourdhui = dateIso(maintenant);
  if (aujourdhui <= limite && !estRemis(tour)) return 0;
  const part = partDuMembre(tontine, membreId);
  if (part <= 0) return 0;
  const regle = jourRegle(tour, membreId, part) ?? aujourdhui;
  return Math.max(0, joursEntre(limite, regle));
}

function jourRegle(tour: TourTontine, membreId: string, part: number): string | undefined {
  let verse = 0;
  return (tour.versements ?? [])
    .filter((v) => v.membreId === membreId)
    .map((v) => ({ date: dateVersement(tour, v), montant: lireMontant(v.montant) }))
    .sort((a, b) => decroissant(b.date, a.date))
    .find((v) => (verse += v.montant) >= part)?.date;
}

/** Chaque jour de retard de l'année écoulée retire une demi-étoile. */
export function etoilesPonctualite(
  tontines: ListeTontines,
  membreId: string,
  maintenant = dateJuste(),
): Ponctualite {
  const aujourdhui = dateIso(maintenant);
  const depuis = decalerJours(aujourdhui, -365);
  let tours = 0;
  let retard = 0;
  for (const tontine of tontinesDuMembre(tontines, membreId)) {
    if (tontineDuGroupe(tontine)) continue;
    // Notée en cours de route, elle ne sait pas quand les parts d'avant ont été versées.
    const creee = tontine.creeMs ? dateIso(new Date(tontine.creeMs)) : '';
    for (const tour of tontine.tours) {
      const limite = dateLimiteTour(tontine, tour.mois);
      if (limite < depuis || limite < creee || limite >= aujourdhui) continue;
      if (!doitSaPart(tontine, membreId, tour.mois)) continue;
      tours++;
      retard += joursDeRetard(tontine, tour, membreId, maintenant);
    }
  }
  const note = Math.max(0, 5 - 0.5 * retard);
  const pleines = Math.floor(note);
  const demie = note - pleines >= 0.5;
  return { note, pleines, demie, vides: 5 - pleines - (demie ? 1 : 0), retard, tours };
}

/** « 4,5 sur 5 » */
export function texteNote({ note }: Pick<Ponctualite, 'note'>): string {
  return `${String(note).replace('.', ',')} sur 5`;
}

export function membreEnRetardTontine(
  tontines: ListeTontines,
  membreId: string,
  maintenant = dateJuste(),
): boolean {
  return tontinesAVerser(tontines, membreId, maintenant).some((t) =>
    enRetardAuTour(t, tourCourant(t, maintenant), membreId, maintenant),
  );
}

/** Combien de ces membres sont en retard ; le tour courant se cherche une fois par tontine. */
export function nbEnRetardTontine(
  tontines: ListeTontines,
  membres: readonly string[],
  maintenant = dateJuste(),
): number {
  const enRetard = new Set<string>();
  for (const tontine of tontines ?? []) {
    if (!seVerse(tontine, maintenant)) continue;
    const tour = tourCourant(tontine, maintenant);
    for (const id of tontine.participants)
      if (enRetardAuTour(tontine, tour, id, maintenant)) enRetard.add(id);
  }
  return membres.filter((id) => enRetard.has(id)).length;
}

function enRetardAuTour(
  tontine: Tontine,
  tour: TourTontine | null,
  membreId: string,
  maintenant: Date,
): boolean {
  return !!tour && joursDeRetard(tontine, tour, membreId, maintenant) > 0;
}
