/** Ce que le travailleur attend du navigateur ; les essais lui en donnent un faux. */
export interface Portee {
  readonly location: { readonly href: string; readonly origin: string };
  readonly caches: CacheStorage;
  readonly registration: Pick<ServiceWorkerRegistration, 'showNotification'>;
  /** `maxActions` : combien de boutons une notification peut porter. */
  readonly Notification?: { readonly maxActions?: number };
  readonly clients: {
    matchAll(choix: { type: 'window'; includeUncontrolled: true }): Promise<readonly Fenetre[]>;
    openWindow(adresse: string): Promise<unknown>;
  };
  fetch(requete: Request): Promise<Response>;
  importScripts(adresse: string): void;
  addEventListener<N extends keyof Evenements>(
    nom: N,
    ecouteur: (evenement: Evenements[N]) => void,
  ): void;
}

export interface Fenetre {
  focus?(): Promise<unknown>;
  navigate?(adresse: string): Promise<Fenetre | null>;
  postMessage(message: unknown): void;
}

export interface Evenement {
  /** Garde le travailleur en vie jusqu'à la fin de ce travail. */
  waitUntil(travail: Promise<unknown>): void;
  stopImmediatePropagation(): void;
}

export interface EvenementRequete extends Evenement {
  readonly request: Request;
  respondWith(reponse: Response | Promise<Response>): void;
}

export interface EvenementPush extends Evenement {
  readonly data: { json(): unknown; text(): string } | null;
}

export interface EvenementTouche extends Evenement {
  /** Le bouton touché ; vide pour la notification elle-même. */
  readonly action: string;
  readonly notification: { readonly data?: unknown; close(): void };
}

export interface Evenements {
  install: Evenement;
  activate: Evenement;
  fetch: EvenementRequete;
  push: EvenementPush;
  notificationclick: EvenementTouche;
}
