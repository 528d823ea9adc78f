/** L'heure du serveur : tout ce qui date, expire ou se compte la demande ici. */
export interface Horloge {
  maintenant(): number;
}

export const horlogeReelle: Horloge = { maintenant: () => Date.now() };

/** Une horloge que les essais règlent et avancent ; elle continue de tourner entre deux gestes. */
export class HorlogeReglable implements Horloge {
  #ecart = 0;

  constructor(depart: number | Date | string = Date.now()) {
    this.regler(depart);
  }

  maintenant(): number {
    return Date.now() + this.#ecart;
  }

  regler(instant: number | Date | string): void {
    this.#ecart = new Date(instant).getTime() - Date.now();
  }

  avancer(ms: number): void {
    this.#ecart += ms;
  }
}
