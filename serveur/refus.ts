/** Une demande refusée : statut HTTP, code lu par l'application, phrase montrée telle quelle. */
export class Refus extends Error {
  readonly statut: number;
  readonly code: string;
  /** Celui du groupe où entrer, quand la phrase le dit. */
  readonly matricule: string;

  constructor(statut: number, code: string, message: string, matricule = '') {
    super(message);
    this.statut = statut;
    this.code = code;
    this.matricule = matricule;
  }
}

/** Une demande mal formée ; jamais un code que l'application prendrait pour une panne passagère. */
export const illisible = (detail = 'Demande illisible') =>
  new Refus(400, 'invalid-argument', detail);

export const interdit = (message = 'Action refusée : vous n’avez pas les droits nécessaires') =>
  new Refus(403, 'permission-denied', message);

/** Un lot qui occuperait le serveur trop longtemps ; l'application n'en fait pas de tels. */
export const tropDeTravail = () =>
  new Refus(413, 'trop-lourd', 'Ces changements sont trop lourds : faites-les en plusieurs fois');
