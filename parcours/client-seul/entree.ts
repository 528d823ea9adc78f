// Le client de données sans écran, posé sur la page pour que les parcours le manient.
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { ClientDonnees } from '@commun/donnees/client-donnees';

declare global {
  interface Window {
    w: ClientDonnees;
  }
}

const application = await createApplication();
window.w = application.injector.get(ClientDonnees);
