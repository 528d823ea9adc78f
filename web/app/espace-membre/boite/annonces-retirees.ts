import { vientDuServeur } from '@commun/donnees/ecoutes';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { sansPaiements } from '@commun/regles/messages/boite';
import type { MessageMembre } from '../../etat/membre/boite-membre';
import type { EspaceMembre } from '../../etat/membre/espace-membre';

/** L'événement dont parle ce message a été annulé. À lire dans un calcul : il suit les deux listes. */
export function annonceRetiree(e: EspaceMembre, { envoi, groupeId }: MessageMembre): boolean {
  const { docs, erreur } = e.listes.evenements;
  const id = envoi?.evenementId;
  // La boite reçoit aussi les messages de ses autres groupes, dont les événements ne sont pas ici.
  if (!id || groupeId !== e.groupeId || erreur() || !vientDuServeur(docs())) return false;
  return !dejaLa(docs()).some((evenement) => evenement.id === id);
}

/** Ceux que l'accueil montre : ni les paiements, ni ce qui n'aura pas lieu. */
export function messagesAccueil(e: EspaceMembre): MessageMembre[] {
  return sansPaiements(e.messages()).filter((message) => !annonceRetiree(e, message));
}
