import type { Champs, SpecDocument, SpecListe } from '@commun/regles/documents';
import type { ErreurApi } from '../erreur-api';

interface Suivi {
  spec: SpecListe & SpecDocument;
  /** `copie` : celle de l'appareil. */
  recevoir: (recu: unknown, copie?: true) => void;
  refuser: (e: ErreurApi) => void;
}

const brut = ({ id, ...data }: Champs) => ({ id: String(id), exists: true, data });

/**
 * Ce que le client suit en ce moment, et l'essai qui répond à la place du flux :
 *
 *   vi.spyOn(TestBed.inject(ClientDonnees), 'abonner').mockImplementation(suivis.abonner);
 */
export class SuivisTenus {
  private readonly tous: Suivi[] = [];

  readonly abonner = (spec: unknown, recevoir: unknown, refuser: unknown): (() => void) => {
    const suivi = { spec, recevoir, refuser } as Suivi;
    this.tous.push(suivi);
    return () => void this.tous.splice(this.tous.indexOf(suivi), 1);
  };

  /** Les listes et les documents de cette collection ; `valeur` : un id, ou celle d'un filtre. */
  de(collection: string, valeur?: string): Suivi[] {
    return this.tous.filter(
      ({ spec }) =>
        spec.collection === collection &&
        (!valeur || spec.id === valeur || spec.filtres?.some((filtre) => filtre[2] === valeur)),
    );
  }

  repondre(collection: string, docs: Champs[], valeur?: string): void {
    for (const { spec, recevoir } of this.de(collection, valeur))
      recevoir(
        spec.id ? (docs.map(brut)[0] ?? { id: spec.id, exists: false, data: {} }) : docs.map(brut),
      );
  }
}
