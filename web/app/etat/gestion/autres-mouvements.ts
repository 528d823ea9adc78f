import { type Signal, computed, inject } from '@angular/core';
import { type Suivie, calculSur, estConnue } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { type AutresMouvements, soldeCaisse } from '@commun/regles/argent/caisse';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { EspaceGestion } from './espace-gestion';

/**
 * Les listes d'argent du groupe, en plus des cotisations, des dépenses et des événements. Toutes, même
 * quand son type coupe la fonction : ce qui est passé par la caisse y reste compté. Suivies tant que
 * l'écran en construction vit.
 */
export function autresListesCaisse(): readonly Suivie[] {
  suivrePretsEtTontines();
  const espace = inject(EspaceGestion);
  const prets = inject(PretsGroupe);
  const tontines = inject(TontinesGroupe);
  // En changeant de groupe, ces deux-là tiennent un instant encore les listes du précédent.
  const duGroupe = (liste: Suivie & { groupeId: Signal<string | null> }): Suivie => ({
    erreur: liste.erreur,
    reessayer: liste.reessayer,
    docs: computed(() => {
      // Un compte sans groupe n'a rien en caisse, et on le sait.
      if (espace.groupe() === null) return [];
      return liste.groupeId() === espace.groupeId() ? liste.docs() : undefined;
    }),
  });
  return [espace.listes.entrees, duGroupe(prets), duGroupe(tontines)];
}

/**
 * L'argent de la caisse qui ne vient ni des cotisations, ni des événements, ni des dépenses.
 * `undefined` tant qu'une liste n'a pas répondu, ou a été refusée : la caisse n'est alors pas connue. À
 * appeler pendant la construction d'un écran.
 */
export function autresMouvementsCaisse(): Signal<Required<AutresMouvements> | undefined> {
  const espace = inject(EspaceGestion);
  const prets = inject(PretsGroupe);
  const tontines = inject(TontinesGroupe);
  const listes = autresListesCaisse();
  return computed(() => {
    if (!listes.every(estConnue)) return undefined;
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

/**
 * Suit les prêts et les tontines du groupe ouvert, tant que l'écran en construction vit. Ils se demandent
 * avec ses autres listes : la caisse ne se montre pas sans eux.
 */
export function suivrePretsEtTontines(): void {
  const { idDemande } = inject(EspaceGestion);
  inject(PretsGroupe).suivre(idDemande);
  inject(TontinesGroupe).suivre(idDemande);
}
