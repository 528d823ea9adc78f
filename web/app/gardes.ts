import { inject } from '@angular/core';
import {
  type ActivatedRouteSnapshot,
  type CanActivateFn,
  type CanDeactivateFn,
  type ParamMap,
  RedirectCommand,
  Router,
} from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Session } from '@commun/donnees/session';
import { Acces } from './partage/acces';
import { espaceDe } from './partage/chemins';
import { cheminDeDepart } from './partage/depart';
import { RoleDEntree } from './partage/role-dentree';

const enRecord = (requete: ParamMap): Record<string, string | undefined> =>
  Object.fromEntries(requete.keys.map((cle) => [cle, requete.get(cle) ?? undefined]));

/** Adresse de départ : l'écran d'un lien, sinon l'espace du compte, sinon la connexion. */
export const gardeRacine: CanActivateFn = (route) => {
  const routeur = inject(Router);
  const session = inject(ClientDonnees).session();
  const depart = cheminDeDepart(enRecord(route.queryParamMap), route.fragment);
  if (depart) return routeur.parseUrl(depart);
  return routeur.createUrlTree([session ? espaceDe(session.role) : '/connexion'], {
    queryParams: route.queryParams,
  });
};

/** Connexion et premier accès : inutiles à qui est connecté, sauf si un autre écran les a préparés. */
export const gardeConnexion: CanActivateFn = () => {
  const session = inject(ClientDonnees).session();
  return !session || inject(Acces).prefill() ? true : vers(espaceDe(session.role));
};

export const gardeConnecte: CanActivateFn = () => !!compteOuvert() || vers('/connexion');

export const gardeGestion: CanActivateFn = () => {
  const session = compteOuvert();
  if (!session) return vers('/connexion');
  return session.role === 'membre' ? vers('/m') : true;
};

export const gardeProvisoire: CanActivateFn = async (route) => {
  const provisoire = vers('/mdp-provisoire');
  devancerCode(route);
  return (await inject(Acces).estProvisoire()) ? provisoire : true;
};

export const gardeMdpProvisoire: CanActivateFn = async () => {
  const session = inject(ClientDonnees).session();
  if (!session) return vers('/connexion');
  const espace = vers(espaceDe(session.role));
  return (await inject(Acces).estProvisoire()) || espace;
};

/**
 * Un envoi qui s'arrêterait avec son écran y retient la personne : la barre d'onglets reste sous le
 * doigt. Hors de la gestion, elle part quand même : sa session a pu finir.
 */
export const gardeEnvoi: CanDeactivateFn<{ retient: () => boolean } | null> = (
  page,
  _route,
  _etat,
  suivant,
) => !suivant.url.startsWith('/g/') || !page?.retient();

/** L'espace s'ouvre d'après son rôle, et saura ainsi qu'il a changé depuis. */
function compteOuvert(): Session | null {
  const session = inject(ClientDonnees).session();
  inject(RoleDEntree).lu = session;
  return session;
}

/** Le code de l'espace et de son écran arrive pendant que le serveur répond au garde. */
function devancerCode(route: ActivatedRouteSnapshot | null): void {
  for (; route; route = route.firstChild) {
    const charger = route.routeConfig?.loadComponent as (() => Promise<unknown>) | undefined;
    // Le routeur le redemande ensuite, et c'est lui qui dit s'il manque.
    charger?.().catch(() => undefined);
  }
}

function vers(chemin: string): RedirectCommand {
  return new RedirectCommand(inject(Router).parseUrl(chemin));
}
