import { inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Ecoute } from '@commun/donnees/ecoutes';
import type { Commission } from '@commun/regles/enregistrements';
import { EspaceMembre } from '../etat/espace-membre';

/** Les commissions du groupe, tant que l'écran les veut ; à appeler pendant sa construction. */
export function suivreCommissions(voulues: () => boolean = () => true): Ecoute<Commission> {
  const { groupeId } = inject(EspaceMembre);
  return inject(ClientDonnees).ecouterSelon<Commission>(() =>
    groupeId && voulues()
      ? { collection: 'commissions', filtres: [['groupeId', '==', groupeId]] }
      : null,
  );
}
