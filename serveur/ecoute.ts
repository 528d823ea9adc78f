import { once } from 'node:events';
import type { Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { createAdaptorServer } from '@hono/node-server';
import type { Serveur } from './application.ts';

export interface Ecoute {
  port: number;
  arreter(): Promise<void>;
}

/** Ce qui répond aux demandes ; les essais mettent parfois quelque chose devant le serveur. */
export interface Ecoutable {
  app: Pick<Serveur['app'], 'fetch'>;
}

/** Ouvre le serveur sur l'adresse locale seulement ; le port 0 en prend un libre. */
export async function ecouter(serveur: Ecoutable, port = 0): Promise<Ecoute> {
  const http = createAdaptorServer({ fetch: serveur.app.fetch }) as Server;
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
