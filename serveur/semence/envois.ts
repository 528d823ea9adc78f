// Ce que les responsables ont envoyé aux membres ces derniers jours, et leurs rappels automatiques.
import { champsTraceEnvoi, type TraceEnvoi } from '../../commun/regles/messages/trace-envoi.ts';
import { JOUR_MS, HEURE_MS } from '../../commun/regles/mois/durees.ts';
import type { Graine } from './graine.ts';
import type { Tresorier } from './dahira.ts';

/**
 * The two added fields only drive the seeding; the loop in semerEnvois takes them out before the
 * trace is built.
 */
interface EnvoiSeme extends Omit<TraceEnvoi, 'groupeId' | 'par' | 'parNom'> {
  /** Heures depuis l'envoi. */
  ilYA: number;
  /** Part des destinataires qui ont lu. */
  lus?: number;
}

/**
 * The placeholders in braces are not filled in here: the text goes into the members' inbox
 * messages as it stands.
 */
const RETARD =
  'Bonjour {prenom}, ici {groupe}. Il vous reste {nb_mois_retard} mois de cotisation à régler pour {annee}, soit {montant_du} (dernier mois payé : {dernier_mois}). Merci de régulariser auprès du trésorier.';

/** `membres` : ceux dont la boite reçoit ces messages. */
export function semerEnvois(
  g: Graine,
  groupeId: string,
  auteur: Tresorier,
  membres: readonly { id: string; nom: string }[],
): void {
  const [premier, second] = membres;
  // Two of the messages are addressed to one person each, so with fewer than two members nothing
  // is written.
  if (!premier || !second) return;
  const envois: EnvoiSeme[] = [
    { type: 'rappel', titre: 'Rappel des cotisations en retard', texte: RETARD, ilYA: 1, lus: 0.4 },
    {
      type: 'activite',
      titre: 'Cotisation enregistrée',
      cible: premier,
      ilYA: 2,
      lus: 1,
      texte: `Bonjour ${premier.nom}, votre cotisation a été enregistrée. Merci !`,
    },
    {
      type: 'annonce',
      titre: 'Nouvel événement « Ziarra de Tivaouane »',
      ilYA: 17,
      texte: 'Bonjour {prenom}, Dahira Nouroul Houda vous annonce « Ziarra de Tivaouane ».',
      lus: 0.5,
    },
    {
      type: 'whatsapp',
      titre: 'Carte de membre',
      cible: second,
      ilYA: 19,
      texte: `Bonjour ${second.nom}, la carte de membre est à 1 000 FCFA. Merci !`,
    },
    {
      type: 'rappel',
      titre: 'Événement à venir',
      image: true,
      ilYA: 96,
      lus: 1,
      texte: "Bonjour {prenom}, {groupe} vous rappelle l'événement « {evenement} ».",
    },
  ];
  for (const { ilYA, lus, ...envoi } of envois) {
    const quand = new Date(g.aujourdhui.getTime() - ilYA * HEURE_MS);
    const creeLe = { __ts: quand.getTime() };
    const a = envoi.cible ? [envoi.cible] : membres;
    // A missing `lus` means the message leaves a trace but reaches no inbox, as with the WhatsApp
    // one. Test for undefined, not for zero: a share of 0 would still be delivered, unread by all.
    const envoiId = lus === undefined ? null : g.id();
    const trace = champsTraceEnvoi(
      {
        ...envoi,
        envoiId,
        groupeId,
        nb: a.length,
        portee: envoi.cible ? 'individuel' : 'groupe',
        par: auteur.id,
        parNom: `${auteur.prenom} ${auteur.nom}`,
      },
      quand,
    );
    g.poser('messagesEnvoyes', g.id(), { ...trace, le: creeLe });
    if (!envoiId) continue;
    // The 30 days count from the sending, not from today: a message sent 96 hours ago has 26 days
    // left.
    const commun = { groupeId, creeLe, expireLe: { __ts: quand.getTime() + 30 * JOUR_MS } };
    g.poser('rappelsEnvois', envoiId, { ...commun, image: null, evenementId: null });
    for (const [rang, { id: membreId }] of a.entries()) {
      // The first in the list are the readers, without any draw: with 18 recipients and 0.4, the
      // bound is 7.2, so ranks 0 to 7 have read it, eight people.
      const lu = rang < a.length * (lus ?? 0);
      g.poser('rappels', g.id(), { ...commun, envoiId, membreId, texte: envoi.texte, lu });
    }
  }
}

/** Chaque dimanche à midi ; le dernier envoi date de dimanche. */
export function rappelsAuto(aujourdhui: Date): object {
  const dimanche = new Date(aujourdhui);
  // getDay gives 0 on a Sunday, and the 7 then goes back a full week. The result is thus always
  // before today: on a Wednesday it goes back 3 days.
  dimanche.setDate(dimanche.getDate() - (dimanche.getDay() || 7));
  dimanche.setHours(12, 0, 0, 0);
  const regle = {
    actif: true,
    heure: '12:00',
    recurrence: 'semaine',
    jours: [0],
    jourMois: 6,
    debut: '',
  };
  // toISOString gives the UTC date. Starting from local noon keeps it equal to the local Sunday as
  // long as the time zone is less than twelve hours from UTC.
  const dernier = {
    dernierEnvoi: dimanche.toISOString().slice(0, 10),
    dernierLe: { __ts: dimanche.getTime() },
  };
  // Both kinds of reminder share the same rule and last date; only the number sent differs. The
  // caller spreads this object into the group's record.
  return {
    rappelAuto: { cotisation: regle, evenement: regle },
    rappelAutoEtat: { cotisation: { ...dernier, nb: 9 }, evenement: { ...dernier, nb: 21 } },
  };
}
