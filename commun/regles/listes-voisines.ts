// Une grande liste suivie est refaite à chaque changement, presque toujours pareille à la précédente :
// ce qu'on en a tiré se reprend, et seule la part qui diffère se relit.

/** Où deux listes diffèrent : elles sont pareilles avant `debut`, et après leurs fins. */
export interface PartDifferente {
  debut: number;
  finAvant: number;
  finApres: number;
}

/** Compare les objets eux-mêmes : un enregistrement changé en est un nouveau. */
export function partDifferente(
  avant: readonly unknown[],
  apres: readonly unknown[],
): PartDifferente {
  let debut = 0;
  const plusCourte = Math.min(avant.length, apres.length);
  while (debut < plusCourte && avant[debut] === apres[debut]) debut++;
  let [finAvant, finApres] = [avant.length, apres.length];
  while (finAvant > debut && finApres > debut && avant[finAvant - 1] === apres[finApres - 1]) {
    finAvant--;
    finApres--;
  }
  return { debut, finAvant, finApres };
}

/** Au-delà d'un dixième de la liste, tout relire va aussi vite. */
const PART_MAX = 0.1;

/**
 * Ce que `faire` tire d'une liste, gardé avec elle. Quand la suivante en diffère de peu, `ajuster` le
 * met à jour au lieu de tout relire ; il rend faux quand il ne le peut pas, sans y avoir touché. La liste
 * ni ses enregistrements ne doivent changer sur place.
 */
export function tireDeListe<E, R extends object>(
  faire: (liste: readonly E[]) => R,
  ajuster: (tire: R, retires: readonly E[], ajoutes: readonly E[], liste: readonly E[]) => boolean,
): (liste: readonly E[]) => R {
  const tires = new WeakMap<readonly E[], R>();
  // Faible : la liste d'un compte fermé ne reste pas en mémoire.
  let derniere: WeakRef<readonly E[]> | undefined;

  const reprendre = (liste: readonly E[]): R | undefined => {
    const avant = derniere?.deref();
    const tire = avant && tires.get(avant);
    if (!tire) return undefined;
    const { debut, finAvant, finApres } = partDifferente(avant, liste);
    if (finAvant + finApres - 2 * debut > liste.length * PART_MAX) return undefined;
    const [retires, ajoutes] = [avant.slice(debut, finAvant), liste.slice(debut, finApres)];
    if (!ajuster(tire, retires, ajoutes, liste)) return undefined;
    tires.delete(avant);
    return tire;
  };

  return (liste) => {
    let tire = tires.get(liste);
    if (!tire) {
      tire = reprendre(liste) ?? faire(liste);
      tires.set(liste, tire);
      derniere = new WeakRef(liste);
    }
    return tire;
  };
}
