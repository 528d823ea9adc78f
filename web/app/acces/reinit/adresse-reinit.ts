import { inject } from '@angular/core';
import { type CanActivateFn, Router, type UrlMatcher } from '@angular/router';

/**
 * `/reinit/CLE`, puis `/reinit` : la page retire la clé de son adresse et reste la même. Sans cela,
 * un retour du téléphone, ou une couche qui se ferme, la remplacerait et perdrait la clé.
 */
export const adresseReinit: UrlMatcher = (segments) => {
  const [page, cle] = segments;
  if (page?.path !== 'reinit' || segments.length > 2) return null;
  return { consumed: segments, ...(cle && { posParams: { cle } }) };
};

/** Sans clé, il n'y a que la page déjà ouverte ; qui y revient ou la recharge en demande une. */
export const gardeReinit: CanActivateFn = (route) => {
  const routeur = inject(Router);
  const ouverte = /^\/reinit(\/|$)/.test(routeur.url);
  return ouverte || route.paramMap.has('cle') || routeur.parseUrl('/oubli');
};
