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

/** Ce que fait d'affilée celui dont vient le tour, en millisecondes : un écran et ses vingt listes. */
const TOUR_MS = 10;

/** Les connexions nouvelles entrent une par une, à chaque passage : après un long tour, il en faut plusieurs. */
const PASSAGES = 50;

/**
 * Un travail à la fois, et le serveur répond entre deux. Chaque personne passe à son tour, ses travaux dans
 * l'ordre : mille demandes de l'une n'en font attendre qu'une aux autres. Ce qui suit l'attente se fait
 * aussitôt, et d'une traite.
 */
export function chacunSonTour(): (uid: string) => Promise<void> {
  const files = new Map<string, (() => void)[]>();
  const servir = async () => {
    // Qui revient dans la table y est servi après les autres.
    for (const [uid, file] of files) {
      const debut = performance.now();
      do {
        file.shift()?.();
        await laisserPasser();
      } while (file.length && performance.now() - debut < TOUR_MS);
      if (performance.now() - debut >= TOUR_MS)
        for (let passage = 0; passage < PASSAGES; passage++) await laisserPasser();
      files.delete(uid);
      if (file.length) files.set(uid, file);
    }
  };
  return (uid) =>
    new Promise((venir) => {
      const file = files.get(uid);
      if (file) return void file.push(venir);
      const libre = !files.size;
      files.set(uid, [venir]);
      if (libre) void servir();
    });
}
