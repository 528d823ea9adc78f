import { inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';

/**
 * Exécute une action quand l'adresse de l'écran la demande (`?nouveau=…`), puis vide la requête
 * sans ajouter d'étape à l'historique : revenir en arrière ne la relance pas.
 * À appeler pendant la création de l'écran. Une valeur qu'il n'`accepte` pas reste dans l'adresse.
 */
export function surParametreUrl<V extends string>(
  nom: string,
  action: (valeur: V, parametres: URLSearchParams) => void,
  accepte = (_valeur: string): _valeur is V => true,
): void {
  const route = inject(ActivatedRoute);
  const routeur = inject(Router);
  let vivant = true;
  route.queryParamMap.pipe(takeUntilDestroyed()).subscribe({
    next: (requete) => {
      const valeur = requete.get(nom);
      if (valeur === null || !accepte(valeur)) return;
      const parametres = new URLSearchParams();
      for (const cle of requete.keys) parametres.set(cle, requete.get(cle) ?? '');
      setTimeout(() => {
        if (!vivant) return;
        action(valeur, parametres);
        void routeur.navigate([], {
          relativeTo: route,
          queryParams: Object.fromEntries(requete.keys.map((cle) => [cle, null])),
          queryParamsHandling: 'merge',
          replaceUrl: true,
        });
      });
    },
    complete: () => (vivant = false),
  });
}
