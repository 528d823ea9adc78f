import { Injector, effect, inject, runInInjectionContext } from '@angular/core';
import { VersementsGardes } from '../../caisse/cotiser/versements-gardes';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Un versement resté sans réponse, même avant un rechargement, aura son reçu. Son code ne vient qu'alors. */
export function finirLesVersements(g: EspaceGestion): void {
  const injecteur = inject(Injector);
  const gardes = inject(VersementsGardes);
  let reprise: object | null = null;
  effect(() => {
    // Le code a pu manquer, faute de réseau : la minute suivante le redemande.
    g.minute();
    if (reprise || !g.pret() || !gardes.du(g.uid, g.groupeId()).size) return;
    void import('../../caisse/cotiser/reprise-versements')
      .then(({ RepriseVersements }) => {
        reprise ??= runInInjectionContext(injecteur, () => new RepriseVersements());
      })
      .catch(() => undefined);
  });
}
