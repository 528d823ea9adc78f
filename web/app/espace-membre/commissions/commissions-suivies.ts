import { inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Ecoute } from '@commun/donnees/ecoutes';
import type { Commission } from '@commun/regles/enregistrements';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/**
 * Les commissions du groupe, tant que l'écran les veut ; à appeler pendant sa construction. La liste se
 * charge encore tant que `voulues` ne sait pas.
 */
export function suivreCommissions(
  voulues: () => boolean | undefined = () => true,
): Ecoute<Commission> {
  const { groupeId } = inject(EspaceMembre);
  return inject(ClientDonnees).ecouterSelon(() => {
    const oui = groupeId ? voulues() : false;
    if (!oui) return oui === false ? null : undefined;
    return { collection: 'commissions', filtres: [['groupeId', '==', groupeId]] };
  });
}
