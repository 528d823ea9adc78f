import { setImmediate as laisserPasser } from 'node:timers/promises';

/** Fait au plus `max` travaux à la fois ; les suivants attendent leur tour, `attenteMax` au plus. */
export function tourDeRole(max: number, attenteMax: number, complet: () => Error) {
  const attendent: (() => void)[] = [];
  let enCours = 0;
  /** Refuse quand un travail de plus n'aurait pas de place. */
  const exigerPlace = () => {
    if (enCours >= max && attendent.length >= attenteMax) throw complet();
  };
  const faire = async <T>(travail: () => Promise<T>): Promise<T> => {
    exigerPlace();
    if (enCours < max) enCours++;
    // Celui qui finit donne sa place : personne ne la prend entre-temps.
    else await new Promise<void>((venir) => attendent.push(venir));
    try {
      return await travail();
    } finally {
      const suivant = attendent.shift();
      if (suivant) suivant();
      else enCours--;
    }
  };
  return { faire, exigerPlace };
}

/** Les travaux d'une même personne, l'un après l'autre ; entre deux, le serveur répond aux autres. */
export function tourParPersonne() {
  const derniers = new Map<string, Promise<unknown>>();
  return <T>(uid: string, travail: () => T): Promise<T> => {
    const fait = (derniers.get(uid) ?? Promise.resolve()).then(travail);
    const passer = () => laisserPasser();
    const fini = fait.then(passer, passer).then(() => {
      if (derniers.get(uid) === fini) derniers.delete(uid);
    });
    derniers.set(uid, fini);
    return fait;
  };
}
