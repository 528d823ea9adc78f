// La boite d'une membre : un rappel avec son affiche, un reçu, et ce qu'elle a déjà lu.
import { readFileSync } from 'node:fs';
import type { Evenement } from '../../commun/regles/enregistrements.ts';
import { avecId } from '../../commun/regles/documents.ts';
import { prochainEvenement } from '../../commun/regles/evenements/echeances.ts';
import { dateCourteFr, dateLongueFr } from '../../commun/regles/mois/dates-fr.ts';
import { JOUR_MS, HEURE_MS } from '../../commun/regles/mois/durees.ts';
import type { Magasin } from '../magasin.ts';
import type { Graine } from './graine.ts';

/**
 * Only these two fields are read: `id` addresses each message to its reader, and `prenom` goes
 * both into the greeting and into the stored record.
 */
interface Personne {
  id: string;
  prenom: string;
}

/** À appeler une fois les événements écrits : le prochain reçoit son affiche. */
export function semerMessages(
  g: Graine,
  magasin: Magasin,
  groupe: { id: string; nom: string },
  { id: membreId, prenom }: Personne,
): void {
  const evenements = magasin
    .chercher({ collection: 'evenements', filtres: [['groupeId', '==', groupe.id]] })
    .map((d) => avecId<Evenement>(d));
  const evenement = prochainEvenement(evenements, g.aujourdhui);
  // With no event to announce, the function stops before writing anything, so the receipt and
  // contribution messages further down are skipped too.
  if (!evenement) return;
  const maintenant = g.aujourdhui.getTime();
  // Takes an offset from the seed's current time: negative for the past, positive for the future.
  const heure = (ms: number) => ({ __ts: maintenant + ms });
  const fichier = readFileSync(new URL('./affiche-evenement.webp', import.meta.url));
  const image = `data:image/webp;base64,${fichier.toString('base64')}`;
  const duGroupe = { groupeId: groupe.id, groupeNom: groupe.nom };
  // The poster and the sending record share these two times, so both start one hour ago and lapse
  // together in 15 days.
  const quand = { creeLe: heure(-HEURE_MS), expireLe: heure(15 * JOUR_MS) };

  const affiche = { groupeId: groupe.id, image, majLe: quand.creeLe, expireLe: quand.expireLe };
  // Stored under the event's own id, so the poster can be found from the event without a search.
  g.poser('affichesEvenements', evenement.id, affiche);
  const envoi = { ...duGroupe, ...quand, image, evenementId: evenement.id };
  // The id given back here ties the member's reminder to the sending that carries the image.
  const envoiId = g.poser('rappelsEnvois', g.id(), envoi);

  // `champs` is spread last and so replaces the defaults: a message counts as read and belongs to
  // no sending unless the caller says otherwise. `ilYA` is an age in milliseconds. Expiry runs
  // from now, not from creation, so even the message aged 18 days still has 20 days left.
  const message = (texte: string, ilYA: number, champs: object) =>
    g.poser('rappels', g.id(), {
      ...duGroupe,
      membreId,
      prenom,
      envoiId: null,
      lu: true,
      texte: `Bonjour ${prenom}, ${texte}`,
      creeLe: heure(-ilYA),
      expireLe: heure(20 * JOUR_MS),
      ...champs,
    });
  // An event without its own deadline shows its date as the deadline.
  const limite = dateCourteFr(evenement.dateLimite ?? evenement.date);
  message(
    `${groupe.nom} vous rappelle l'événement « ${evenement.nom} » le ${dateLongueFr(evenement.date)}.\nDate limite de participation : ${limite}. Merci !`,
    HEURE_MS,
    { envoiId, lu: false, expireLe: quand.expireLe },
  );
  message('votre versement de 2 000 FCFA attend votre confirmation. Merci !', 16 * HEURE_MS, {
    type: 'recu',
    lu: false,
  });
  message('votre participation de 2 000 FCFA a été enregistrée. Merci !', 2 * JOUR_MS, {
    type: 'participation',
  });
  message('votre cotisation de janvier a été enregistrée. Merci !', 7 * JOUR_MS, {
    type: 'cotisation',
  });
  message('votre carte de membre a été enregistrée. Merci !', 18 * JOUR_MS, { type: 'carte' });
}
