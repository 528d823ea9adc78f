import { type Signal, computed, inject } from '@angular/core';
import { type Suivie } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { AutresMouvements } from '@commun/regles/argent/caisse';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { EspaceGestion } from './espace-gestion';

/**
 * L'argent de la caisse qui ne vient ni des cotisations, ni des événements, ni des dépenses.
 * `undefined` tant qu'une liste que le groupe utilise n'a pas répondu, ou a été refusée : la caisse
 * n'est alors pas connue. À appeler pendant la construction d'un écran.
 */
export function autresMouvementsCaisse(): Signal<Required<AutresMouvements> | undefined> {
  const espace = inject(EspaceGestion);
  const prets = inject(PretsGroupe);
  const tontines = inject(TontinesGroupe);
  return computed(() => {
    const utilise = espace.fonctions();
    // En changeant de groupe, ces deux-là tiennent un instant encore les listes du précédent.
    const suivi = espace.groupeId();
    if (utilise.prets && prets.groupeId() !== suivi) return undefined;
    if (utilise.tontine && tontines.groupeId() !== suivi) return undefined;
    const listes: Suivie[] = [
      ...(utilise.depenses ? [espace.listes.entrees] : []),
      ...(utilise.prets ? [prets] : []),
      ...(utilise.tontine ? [tontines] : []),
    ];
    if (listes.some((liste) => liste.erreur() || !liste.docs())) return undefined;
    return {
      entrees:
        prets.entreesCaisse() + tontines.entreesCaisse() + sommeMontants(espace.entrees() ?? []),
      sorties: prets.sortiesCaisse() + tontines.sortiesCaisse(),
    };
  });
}
