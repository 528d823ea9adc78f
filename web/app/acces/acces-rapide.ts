import { Component, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { garderSessionParDefaut } from '@commun/donnees/stockage';
import { lireAccesRapide } from '../partage/cet-appareil';
import { sessionDuMembre } from '../partage/noter-acces-rapide';

/**
 * Posé dans l'espace d'un membre, il applique son choix à chaque entrée : rester connecté sur cet
 * appareil, ou seulement le temps de l'onglet. Sans choix, la session reste comme la connexion l'a
 * rangée.
 */
@Component({
  selector: 'w-acces-rapide',
  template: '',
})
export class AccesRapide {
  constructor() {
    const k = inject(ClientDonnees);
    const session = sessionDuMembre(k);
    if (!session) return;
    const acces = lireAccesRapide();
    if (garderSessionParDefaut(acces, session.uid, estInstallee())) k.garderSession(true);
    else if (acces?.rapide === false && String(acces.uid) === session.uid) k.garderSession(false);
  }
}
