import type { Savoir } from '@commun/regles/savoirs';
import { erreurReseau } from './erreur-api';

/** Au-delà, un geste échoue : il ne part pas plus tard, sans la personne. */
const ATTENTE_MS = 20_000;

/** Ce que le serveur a dit savoir faire de plus, à l'ouverture du dernier flux. */
export class SavoirsServeur {
  /** `null` tant qu'il n'a rien dit ; vide quand il ne sait rien de plus. */
  connus: ReadonlySet<unknown> | null = null;
  private dit: () => void = () => undefined;
  private readonly premiers = new Promise<void>((dit) => (this.dit = dit));

  noter(sait: unknown): void {
    this.connus = new Set(Array.isArray(sait) ? sait : []);
    this.dit();
  }

  sait(savoir: Savoir): Promise<boolean> {
    return new Promise((dire, tard) => {
      void this.premiers.then(() => dire(this.connus?.has(savoir) === true));
      setTimeout(() => tard(erreurReseau()), ATTENTE_MS);
    });
  }
}
