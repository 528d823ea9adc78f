import { heureDeLaListe } from '@commun/donnees/ecoutes';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { evenementDisparu, sansPaiements } from '@commun/regles/messages/boite';
import type { MessageMembre } from '../../etat/membre/boite-membre';
import type { EspaceMembre } from '../../etat/membre/espace-membre';

/** L'événement dont parle ce message a été annulé. À lire dans un calcul : il suit les deux listes. */
export function annonceRetiree(e: EspaceMembre, message: MessageMembre): boolean {
  const { docs, erreur } = e.listes.evenements;
  // La boite reçoit aussi les messages de ses autres groupes, dont les événements ne sont pas ici.
  if (erreur() || message.groupeId !== e.groupeId) return false;
  return evenementDisparu(message, dejaLa(docs()), heureDeLaListe(docs()));
}

/** Ceux que l'accueil montre : ni les paiements, ni ce qui n'aura pas lieu. */
export function messagesAccueil(e: EspaceMembre): MessageMembre[] {
  return sansPaiements(e.messages()).filter((message) => !annonceRetiree(e, message));
}
