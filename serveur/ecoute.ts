import { once } from 'node:events';
import { createServer, type ServerResponse } from 'node:http';
import type { AddressInfo } from 'node:net';
import { getRequestListener } from '@hono/node-server';
import type { Serveur } from './application.ts';

export interface Ecoute {
  port: number;
  arreter(): Promise<void>;
}

/** Ce qui répond aux demandes ; les essais mettent parfois quelque chose devant le serveur. */
export interface Ecoutable {
  app: Pick<Serveur['app'], 'fetch'>;
}

/**
 * Tout navigateur dit d'avance ce qu'il envoie. Un envoi sans taille peut venir en millions de morceaux d'un
 * octet, qui occupent le serveur et la mémoire avant que personne ne les lise.
 */
function refuserSansTaille(reponse: ServerResponse): void {
  const refus = { code: 'sans-taille', erreur: 'Cet envoi ne dit pas sa taille' };
  const entetes = { 'Content-Type': 'application/json', Connection: 'close' };
  reponse.writeHead(411, entetes).end(JSON.stringify(refus));
  reponse.socket?.destroySoon();
}

/** Ouvre le serveur sur l'adresse locale seulement ; le port 0 en prend un libre. */
export async function ecouter(serveur: Ecoutable, port = 0): Promise<Ecoute> {
  const repondre = getRequestListener(serveur.app.fetch);
  const http = createServer((demande, reponse) => {
    if (demande.headers['transfer-encoding']) refuserSansTaille(reponse);
    else void repondre(demande, reponse);
  });
  http.listen(port, '127.0.0.1');
  await once(http, 'listening');
  return {
    port: (http.address() as AddressInfo).port,
    async arreter() {
      const ferme = once(http, 'close');
      http.close();
      http.closeAllConnections();
      await ferme;
    },
  };
}
