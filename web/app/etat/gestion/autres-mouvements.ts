import { type Signal, computed, inject } from '@angular/core';
import { type Suivie, calculSur, estConnue } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { type AutresMouvements, soldeCaisse } from '@commun/regles/argent/caisse';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { EspaceGestion } from './espace-gestion';

/** Les listes d'argent que ce groupe utilise en plus des cotisations, des dépenses et des événements. */
export function autresListesCaisse(): Signal<Suivie[]> {
  const espace = inject(EspaceGestion);
  const prets = inject(PretsGroupe);
  const tontines = inject(TontinesGroupe);
  // En changeant de groupe, ces deux-là tiennent un instant encore les listes du précédent.
  const duGroupe = (liste: Suivie & { groupeId: Signal<string | null> }): Suivie => ({
    erreur: liste.erreur,
    reessayer: liste.reessayer,
    docs: computed(() => (liste.groupeId() === espace.groupeId() ? liste.docs() : undefined)),
  });
  const [listePrets, listeTontines] = [duGroupe(prets), duGroupe(tontines)];
  return computed(() => {
    const utilise = espace.fonctions();
    return [
      ...(utilise.depenses ? [espace.listes.entrees] : []),
      ...(utilise.prets ? [listePrets] : []),
      ...(utilise.tontine ? [listeTontines] : []),
    ];
  });
}

/**
 * L'argent de la caisse qui ne vient ni des cotisations, ni des événements, ni des dépenses.
 * `undefined` tant qu'une liste que le groupe utilise n'a pas répondu, ou a été refusée : la caisse
 * n'est alors pas connue. À appeler pendant la construction d'un écran.
 */
export function autresMouvementsCaisse(): Signal<Required<AutresMouvements> | undefined> {
  const espace = inject(EspaceGestion);
  const prets = inject(PretsGroupe);
  const tontines = inject(TontinesGroupe);
  const listes = autresListesCaisse();
  return computed(() => {
    if (!listes().every(estConnue)) return undefined;
    return {
      entrees: prets.entreesCaisse() + tontines.entreesCaisse() + sommeMontants(espace.entrees()),
      sorties: prets.sortiesCaisse() + tontines.sortiesCaisse(),
    };
  });
}

/** Ce que le groupe a en caisse, toutes années ensemble ; `undefined` tant qu'une liste manque. */
export function caisseDuGroupe(): Signal<number | undefined> {
  const { listes } = inject(EspaceGestion);
  const { cotisations, depenses, evenements } = listes;
  const autres = autresMouvementsCaisse();
  const solde = calculSur([cotisations, depenses, evenements], (cots, deps, evts) =>
    soldeCaisse(cots, deps, evts, autres()),
  );
  return computed(() => autres() && solde());
}

/** Suit les prêts et les tontines du groupe ouvert, s'il en a, tant que l'écran en construction vit. */
export function suivrePretsEtTontines(): void {
  const { fonctions, groupeId } = inject(EspaceGestion);
  inject(PretsGroupe).suivre(() => (fonctions().prets ? groupeId() : null));
  inject(TontinesGroupe).suivre(() => (fonctions().tontine ? groupeId() : null));
}
