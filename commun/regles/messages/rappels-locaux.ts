// Les rappels d'événement que l'appareil du membre donne lui-même, quand le serveur ne s'en charge pas.
import { dateNumerique, heureLisible, jourEnToutesLettres } from '../mois/dates-fr.ts';
import { doitEncoreCotiser, jourLimiteEvenement } from '../evenements/echeances.ts';
import type { Evenement, Membre } from '../enregistrements.ts';
import { dateLocale, debutDuJour, joursAvant, dateIso } from '../mois/mois.ts';
import { contributionDuMembre, formatMontant, lireMontant } from '../argent/montants.ts';
import {
  heureRappelsEvenement,
  rappelsEvenementAuto,
  reglesRappelAuto,
  texteRappelAuto,
} from './rappels-auto.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/** Les notifications 7000 à 7999 de l'appareil sont réservées à ces rappels. */
export const ID_PREMIER_RAPPEL_LOCAL = 7000;
/**
 * Applies twice: to each event while its reminders are built, which keeps a date in 9999 from
 * looping for millions of days, and to the merged list of all events.
 */
export const MAX_RAPPELS_LOCAUX = 60;

export interface RappelLocal {
  /**
   * Rank in the sorted list, starting at 7000. The same reminder can get another number at the
   * next computation, so it does not identify an event; `evt` does.
   */
  id: number;
  /** Id de l'événement. */
  evt: string;
  at: Date;
  titre: string;
  texte: string;
}

type GroupeRappels = Parameters<typeof rappelsEvenementAuto>[0];

/** La phrase qui dit au membre comment il sera prévenu. */
export function texteRappelsEvenement(
  groupe: GroupeRappels,
  verse: number,
  evenement: Evenement,
  maintenant = dateJuste(),
): string {
  // Only an explicit `false` silences an event; a missing setting means reminders are on.
  if (evenement.rappels === false) return '';
  const limite = dateNumerique(jourLimiteEvenement(evenement));
  if (rappelsEvenementAuto(groupe)) {
    const rythme = texteRappelAuto(reglesRappelAuto(groupe).evenement);
    // With the server in charge, the wording depends on whether the member still owes something:
    // 1000 paid out of 5000 keeps the deadline sentence, 5000 out of 5000 switches to a plain
    // reminder of the date.
    return doitEncoreCotiser(evenement, verse, maintenant)
      ? `un rappel ${rythme} jusqu'au ${limite}, et la veille de l'événement`
      : `un rappel de la date ${rythme}, et la veille de l'événement`;
  }
  const heure = heureLisible(heureRappelsEvenement(groupe));
  // On the device any non-zero payment, even a partial one, moves the member to the three-day
  // rhythm, matching the step in `rappelsDeLEvenement`.
  return verse
    ? `un rappel tous les 3 jours à ${heure} jusqu'au jour de l'événement, et la veille`
    : `un rappel chaque jour à ${heure} jusqu'au ${limite}, et la veille de l'événement`;
}

/** Les rappels à programmer sur l'appareil, le plus proche d'abord. */
export function notificationsEvenements(
  membre: Pick<Membre, 'id'>,
  groupe: GroupeRappels,
  evenements: readonly Evenement[],
  maintenant = dateJuste(),
): RappelLocal[] {
  // The extra millisecond excludes a reminder due at this very instant: at 12:00:00.000 with a
  // 12:00 reminder, the first one programmed is tomorrow's.
  return rappelsDepuis(new Date(maintenant.getTime() + 1), membre, groupe, evenements);
}

/** Sur le web, rien ne se programme d'avance : les rappels d'aujourd'hui dont l'heure est venue. */
export function rappelsDuJour(
  membre: Pick<Membre, 'id'>,
  groupe: GroupeRappels,
  evenements: readonly Evenement[],
  maintenant = dateJuste(),
): (RappelLocal & { cle: string })[] {
  const aujourdhui = dateIso(maintenant);
  // Starting from midnight brings back the hours already gone by today; the filter then drops what
  // is still to come. `cle` joins member, event and day, so it stays the same all day, unlike
  // `id`.
  return rappelsDepuis(debutDuJour(maintenant), membre, groupe, evenements)
    .filter(({ at }) => at <= maintenant && dateIso(at) === aujourdhui)
    .map((rappel) => ({ ...rappel, cle: `${membre.id}|${rappel.evt}|${aujourdhui}` }));
}

/** L'instant `depuis` compte : un groupe prévenu à minuit doit l'être aussi sur le web. */
function rappelsDepuis(
  depuis: Date,
  membre: Pick<Membre, 'id'>,
  groupe: GroupeRappels,
  evenements: readonly Evenement[],
): RappelLocal[] {
  // Device and server never both remind: once the server handles the group's events, the list is
  // empty.
  if (rappelsEvenementAuto(groupe)) return [];
  const heure = heureRappelsEvenement(groupe);
  // The order of steps matters. Sorting before cutting keeps the nearest reminders across all
  // events, and numbering after the cut gives consecutive ids from 7000 to 7059 at most, inside
  // the reserved range. An event taking place today is still kept, since 0 days remain.
  return evenements
    .filter((e) => e.rappels !== false && joursAvant(e, depuis) >= 0)
    .flatMap((e) => rappelsDeLEvenement(e, contributionDuMembre(e, membre.id), depuis, heure))
    .sort((a, b) => a.at.getTime() - b.at.getTime())
    .slice(0, MAX_RAPPELS_LOCAUX)
    .map((rappel, rang) => ({ id: ID_PREMIER_RAPPEL_LOCAL + rang, ...rappel }));
}

function rappelsDeLEvenement(
  evenement: Evenement,
  verse: number,
  depuis: Date,
  heure: string,
): Omit<RappelLocal, 'id'>[] {
  // Rebuilds the date from its calendar parts instead of adding 24 hours, so the local hour holds
  // across a clock change. A day past the end of the month rolls over: 31 March plus 1 gives 1
  // April.
  const aLHeure = (date: Date, plusJours = 0) => {
    const [heures = 0, minutes = 0] = heure.split(':').map(Number);
    const jour = date.getDate() + plusJours;
    return new Date(date.getFullYear(), date.getMonth(), jour, heures, minutes);
  };
  const jour = dateLocale(evenement.date);
  const limite = jourLimiteEvenement(evenement);
  // Last possible day of the regular series. For an event on the 15th with a deadline on the 12th,
  // it is the 12th for a member who has paid nothing and the 15th for one who has. A deadline
  // after the event is brought back to the event day.
  const dernier = aLHeure(verse || limite > jour ? jour : limite);
  // The three days are counted from the first reminder kept, not from a fixed date, so the days
  // depend on `depuis`.
  const pas = verse ? 3 : 1;
  const texte = verse
    ? `Merci pour votre participation (${formatMontant(verse)}). Préparez-vous : rendez-vous le ${jourEnToutesLettres(jour)}.`
    : `Vous n'avez pas encore cotisé. Date limite : ${dateNumerique(limite)}. ${texteDemande(evenement)}`;

  const rappels: Omit<RappelLocal, 'id'>[] = [];
  const ajouter = (at: Date, quand: string, corps: string) =>
    rappels.push({
      evt: evenement.id,
      at,
      titre: `${evenement.nom ?? ''} — ${quand}`,
      texte: corps,
    });

  // Au-delà du maximum, les suivants seraient coupés de toute façon.
  let at = aLHeure(depuis, aLHeure(depuis) < depuis ? 1 : 0);
  // Starts today, or tomorrow when today's hour is already past. If that first slot falls after
  // `dernier`, the series is empty.
  for (; at <= dernier && rappels.length < MAX_RAPPELS_LOCAUX; at = aLHeure(at, pas))
    ajouter(at, dansCombien(joursAvant(evenement, at)), texte);

  const veille = aLHeure(jour, -1);
  // Compares timestamps because two `Date` objects for the same instant are never `===`. When the
  // series already covers the eve, it keeps its ordinary text and `texteVeille` is not used.
  const dejaPrevu = rappels.some((rappel) => rappel.at.getTime() === veille.getTime());
  if (veille >= depuis && !dejaPrevu) ajouter(veille, 'demain', texteVeille(evenement, verse));
  return rappels;
}

function dansCombien(jours: number): string {
  if (jours === 0) return "c'est aujourd'hui";
  return jours === 1 ? 'demain' : `dans ${jours} jours`;
}

/**
 * A missing, zero or unreadable amount must not print as a demand, so only a positive one is
 * quoted; otherwise participation is announced as free.
 */
function texteDemande({ montant }: Evenement): string {
  const demande = lireMontant(montant);
  return demande > 0 ? `Montant demandé : ${formatMontant(demande)}.` : 'Participation libre.';
}

function texteVeille({ montant }: Evenement, verse: number): string {
  if (verse) return `C'est demain ! Merci pour votre participation (${formatMontant(verse)}).`;
  const demande = lireMontant(montant);
  const rappel = demande > 0 ? ` (montant demandé : ${formatMontant(demande)})` : '';
  return `C'est demain ! Vous n'avez pas encore cotisé${rappel}.`;
}
