/** Les éléments de même clé, chacun dans l'ordre de la liste ; `Map.groupBy` manque aux vieux téléphones. */
export function grouperPar<T, C>(liste: Iterable<T>, cle: (element: T) => C): Map<C, T[]> {
  const groupes = new Map<C, T[]>();
  for (const element of liste) {
    const sienne = cle(element);
    const groupe = groupes.get(sienne);
    if (groupe) groupe.push(element);
    else groupes.set(sienne, [element]);
  }
  return groupes;
}
