import { Injectable, Injector, inject } from '@angular/core';
import { type ActivatedRouteSnapshot, BaseRouteReuseStrategy, Router } from '@angular/router';

/**
 * `navigateByUrl(adresse, DE_NEUF)` : un lien venu d'ailleurs ouvre sa page comme au premier jour, même
 * si elle est déjà à l'écran. Sinon, celle qui lit son adresse en s'ouvrant n'en saurait rien : ni le
 * paiement dont on revient, ni le matricule d'un lien de connexion.
 */
export const DE_NEUF = { info: 'de-neuf', onSameUrlNavigation: 'reload' } as const;

@Injectable({ providedIn: 'root' })
export class PagesGardees extends BaseRouteReuseStrategy {
  // Le routeur demande cette classe pour se construire.
  private readonly injecteur = inject(Injector);

  override shouldReuseRoute(suite: ActivatedRouteSnapshot, ici: ActivatedRouteSnapshot): boolean {
    const navigation = this.injecteur.get(Router).currentNavigation();
    const deNeuf = navigation?.extras.info === DE_NEUF.info && suite.routeConfig !== null;
    return !deNeuf && super.shouldReuseRoute(suite, ici);
  }
}
