/** Deux onglets du même appareil partagent ce qu'il garde : un seul fait ce travail, l'autre passe. */
export async function dansUnSeulOnglet(nom: string, travail: () => Promise<void>): Promise<void> {
  // Absent hors d'une page sûre, et des vieux navigateurs.
  const verrous = navigator.locks as LockManager | undefined;
  if (!verrous) return travail();
  await verrous.request(nom, { ifAvailable: true }, (verrou) => (verrou ? travail() : undefined));
}
