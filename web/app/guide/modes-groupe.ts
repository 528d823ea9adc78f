/** Ce que le groupe décide du guide, face au réglage général de la plateforme. */
export type ModeTuvo = 'suivre' | 'actif' | 'inactif';

export const MODES_TUVO_GROUPE: readonly { id: ModeTuvo; nom: string; aide: string }[] = [
  {
    id: 'suivre',
    nom: 'Suivre le réglage général',
    aide: "Tuvo est proposé si la plateforme l'a activé.",
  },
  {
    id: 'actif',
    nom: 'Toujours activé',
    aide: "Tuvo reste proposé aux membres du groupe, même s'il est coupé pour toute l'application.",
  },
  { id: 'inactif', nom: 'Désactivé', aide: "Tuvo n'apparaît plus pour personne dans ce groupe." },
];

export function modeTuvoGroupe(valeur: unknown): ModeTuvo {
  return valeur === 'actif' || valeur === 'inactif' ? valeur : 'suivre';
}

export function tuvoActifGroupe(general: boolean, reglage: unknown): boolean {
  const mode = modeTuvoGroupe(reglage);
  return mode === 'suivre' ? general : mode === 'actif';
}

/** Un groupe dont la suppression est demandée n'a plus besoin de guide. */
export function tuvoAffiche(general: boolean, reglage: unknown, groupeSupprime: boolean): boolean {
  return !groupeSupprime && tuvoActifGroupe(general, reglage);
}
