// Ce que le groupe envoie aussi sur WhatsApp, l'accord du membre, et le compte du mois.
import type { AccordWhatsapp } from '../enregistrements.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export type TypeWhatsapp = 'acces' | 'recus' | 'rappels' | 'waveRefuse';

/** Les envois que le groupe a réglés ; un type absent garde son réglage de départ. */
export type ReglagesWhatsapp = Readonly<Record<string, boolean>> | null | undefined;

/**
 * Holds the starting value of each type, which `typeWhatsappActif` reads. Changing a `defaut`
 * therefore changes the behaviour of every group that has not saved that setting.
 */
export const TYPES_WHATSAPP: readonly {
  id: TypeWhatsapp;
  nom: string;
  aide: string;
  defaut: boolean;
}[] = [
  {
    id: 'acces',
    nom: 'Accès des nouveaux membres',
    aide: 'Lien pour choisir leur mot de passe, valable 72 heures.',
    defaut: true,
  },
  {
    id: 'recus',
    nom: 'Reçus des versements',
    aide: "Coupé par défaut : le reçu arrive dans l'application. Activé : aussi sur WhatsApp.",
    defaut: false,
  },
  {
    id: 'rappels',
    nom: 'Rappels de cotisation',
    aide: "Coupé par défaut : le rappel arrive dans l'application. Activé : aussi sur WhatsApp, un par membre et par mois.",
    defaut: false,
  },
  {
    id: 'waveRefuse',
    nom: 'Paiement Wave non retrouvé',
    aide: "Coupé par défaut : l'alerte arrive dans l'application. Activé : aussi sur WhatsApp.",
    defaut: false,
  },
];

export function typesWhatsappProposes(): typeof TYPES_WHATSAPP {
  return TYPES_WHATSAPP;
}

export function typeWhatsappActif(reglages: ReglagesWhatsapp, id: TypeWhatsapp): boolean {
  const actifAuDepart = TYPES_WHATSAPP.find((type) => type.id === id)?.defaut;
  // The default decides which explicit value counts. A type on by default is turned off only by
  // `false`; one off by default is turned on only by `true`. With `null` settings, 'acces' is on
  // and 'recus' is off.
  return actifAuDepart ? reglages?.[id] !== false : reglages?.[id] === true;
}

export function accesWhatsappActif(reglages: ReglagesWhatsapp): boolean {
  return typeWhatsappActif(reglages, 'acces');
}

/**
 * True as soon as one of the two is on; both are off by default, so a group without settings gets
 * `false`.
 */
export function recusOuRappelsWhatsapp(reglages: ReglagesWhatsapp): boolean {
  return typeWhatsappActif(reglages, 'recus') || typeWhatsappActif(reglages, 'rappels');
}

/** Les quatre réglages à enregistrer, celui de `id` inversé. */
export function basculerTypeWhatsapp(
  reglages: ReglagesWhatsapp,
  id: TypeWhatsapp,
): Record<TypeWhatsapp, boolean> {
  // Here `!==` acts as an exclusive or: comparing with `true` inverts the chosen type, comparing
  // with `false` leaves the others as they are. From `{ acces: false }` and 'recus', `recus`
  // becomes true and `acces` stays false. Types absent from the settings are written out with
  // their default.
  const actif = (type: TypeWhatsapp) => typeWhatsappActif(reglages, type) !== (type === id);
  return {
    acces: actif('acces'),
    recus: actif('recus'),
    rappels: actif('rappels'),
    waveRefuse: actif('waveRefuse'),
  };
}

/**
 * Strict comparison: a missing record, a missing field or a truthy text all count as no consent.
 */
export function accordWhatsappDonne(accord: Partial<AccordWhatsapp> | null | undefined): boolean {
  return accord?.accord === true;
}

export function accordWhatsappGestion(
  accord: boolean,
  aLaCreation = false,
  maintenant = heureJuste(),
): AccordWhatsapp {
  // `source` records where the answer came from; `accord` may be `false` here too, so a recorded
  // refusal also carries its time and origin.
  return { accord, le: maintenant, source: aLaCreation ? 'creation' : 'gestion' };
}

export function accordWhatsappProfil(accord: boolean, maintenant = heureJuste()): AccordWhatsapp {
  return { accord, le: maintenant, source: 'profil' };
}

/** Le membre a répondu STOP sur WhatsApp. */
export function whatsappStoppe(accord: Partial<AccordWhatsapp> | null | undefined): boolean {
  // Looks at the source alone, whatever `accord` holds.
  return accord?.source === 'stop';
}

/** Où en est le dernier message d'accès envoyé à un membre. */
export const LIBELLES_ENVOI_WA: Readonly<Record<string, string>> = {
  attente: "en cours d'envoi",
  envoye: 'envoyé',
  remis: 'remis',
  lu: 'lu',
  echec: 'non remis',
  bloque: 'non envoyé',
};

export interface CompteurWhatsapp {
  texte: string;
  /**
   * 'plein' once the quota is reached, 'proche' from 85 % of it, 'ok' below.
   */
  niveau: 'ok' | 'proche' | 'plein';
  /** Part du plafond, de 0 à 1. */
  part: number;
}

export function compteurWhatsappMois(utilises: unknown, quota: unknown): CompteurWhatsapp {
  // Text that is not a number, a missing value or a negative one becomes 0, and decimals are
  // rounded: 12.6 counts as 13.
  const entier = (valeur: unknown) => Math.max(0, Math.round(Number(valeur) || 0));
  const envoyes = entier(utilises);
  const plafond = entier(quota);
  // A zero quota gives a full share instead of a division by zero. Going over is capped at 1,
  // while the text keeps the real figures: 60 sent out of 50 reads "60 / 50" with a share of 1.
  const part = plafond ? Math.min(1, envoyes / plafond) : 1;
  return {
    texte: `${envoyes} / ${plafond} message${plafond > 1 ? 's' : ''} ce mois`,
    niveau: envoyes >= plafond ? 'plein' : part >= 0.85 ? 'proche' : 'ok',
    part,
  };
}
