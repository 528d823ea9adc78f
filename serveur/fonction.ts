// La forme d'une fonction serveur. Pour en ajouter une : un fichier à son nom, une ligne dans `index.ts`,
// une autre dans `qui-ne-peut-pas.spec.ts`. Elle vérifie qui l'appelle (`connecte`, `gerantDe`,
// `administrateurDe`), puis lit sa demande avec ses bornes (`lireChamps` de `lecture.ts`) :
//   const { montant, mois } = lireChamps(appel.corps, { montant: unMontant, mois: uneListe(unMois, 12) });
import type { Champs } from '../commun/regles/documents.ts';
import { Appelant } from './appelant.ts';
import type { BoiteEnvois } from './boite.ts';
import type { Comptes } from './comptes.ts';
import type { Horloge } from './horloge.ts';
import { texte } from './lecture.ts';
import type { Limiteur } from './limiteur.ts';
import type { Magasin } from './magasin.ts';
import { interdit, Refus } from './refus.ts';

/** Ce que toute fonction a sous la main. */
export interface Outils {
  magasin: Magasin;
  comptes: Comptes;
  /** Essais manqués, comptés par compte, par numéro ou par adresse. */
  limiteur: Limiteur;
  boite: BoiteEnvois;
  horloge: Horloge;
  /** Dossier de l'application construite ; vide quand le serveur ne la sert pas. */
  dossierSite: string;
  /** Adresse publique de l'application, pour les liens envoyés. */
  adresse: string;
  /** Clé du site pour la vérification anti-robot ; vide : aucune vérification. */
  turnstile: string;
  /** D'où le serveur croit que l'on se connecte. */
  lieu: Champs;
  /** Lots d'erreurs reçus de l'application. */
  erreurs: Champs[];
}

export interface Appel extends Outils {
  corps: Champs;
  parametres: URLSearchParams;
  /** `null` sans jeton, ou avec un jeton qui ne vaut plus : une fonction publique l'ignore. */
  appelant: Appelant | null;
  /** Pourquoi il n'y a pas d'appelant. */
  refus: Refus;
  /** Adresse réseau de la demande, pour freiner celui qui en envoie trop. */
  origine: string;
}

/** Rend la réponse à envoyer : des champs, ou une réponse toute faite. */
export type Fonction = (appel: Appel) => object | void | Promise<object | void>;

export interface Methodes {
  GET?: Fonction;
  POST?: Fonction;
  /** Les opérations que choisit le champ `action`. */
  actions?: readonly string[];
  /** Celles qui reconnaissent elles-mêmes leur clé : leur réponse ne vaut qu'un temps. */
  sansMemoire?: readonly string[];
}

/** La personne connectée ; refuse les autres. Chaque fonction vérifie elle-même qui l'appelle. */
export function connecte({ appelant, refus }: Appel): Appelant {
  if (!appelant) throw refus;
  return appelant;
}

/** Un administrateur ou un trésorier du groupe nommé. */
export function gerantDe(appel: Appel, groupeId: string): Appelant {
  // Relu : son rôle a pu lui être retiré pendant que la fonction attendait.
  const qui = new Appelant(appel.magasin, connecte(appel));
  if (!qui.gere || !qui.estDe(groupeId)) throw interdit();
  return qui;
}

/** Un administrateur du groupe nommé. */
export function administrateurDe(appel: Appel, groupeId: string): Appelant {
  const qui = gerantDe(appel, groupeId);
  if (qui.role !== 'admin') throw interdit();
  return qui;
}

/** Le champ `action` du corps choisit l'opération. */
export function parAction(
  actions: Readonly<Record<string, Fonction>>,
  sansMemoire: readonly string[] = [],
): Methodes {
  return {
    actions: Object.keys(actions),
    sansMemoire,
    POST(appel) {
      const nom = texte(appel.corps, 'action');
      if (!Object.hasOwn(actions, nom)) {
        throw new Refus(400, 'action-inconnue', 'Cette action n’existe pas');
      }
      return actions[nom]?.(appel);
    },
  };
}
