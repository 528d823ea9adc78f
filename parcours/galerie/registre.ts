/*
 * Lists the component classes that make up the gallery, in display order, and sets the type each
 * must satisfy. The array holds the classes themselves and no instances, so a reader can take the
 * title and sentence without creating the component, then render it. The imports follow the
 * alphabet; the array alone sets the order.
 */
import type { Type } from '@angular/core';
import { AfficheEvenement } from './planches/affiche';
import { Annonces } from './planches/annonces';
import { AvisEnPlace } from './planches/avis-en-place';
import { Boutons } from './planches/boutons';
import { Cahier } from './planches/cahier';
import { Cartes } from './planches/cartes';
import { Champs } from './planches/champs';
import { Choix } from './planches/choix';
import { Comptes } from './planches/comptes';
import { Couleurs } from './planches/couleurs';
import { Dates } from './planches/dates';
import { Filtres } from './planches/filtres';
import { Lettres } from './planches/lettres';
import { ListesSuivies } from './planches/listes-suivies';
import { MiseEnPage } from './planches/mise-en-page';
import { Mois } from './planches/mois';
import { Mouvements } from './planches/mouvements';
import { OutilsDeListe } from './planches/outils-colles';
import { Paiement } from './planches/paiement';
import { Paroles } from './planches/paroles';
import { Ronds } from './planches/ronds';
import { Saisies } from './planches/saisies';
import { Telephone } from './planches/telephone';
import { Tuiles } from './planches/tuiles';
import { Vide } from './planches/vide';
import { Volets } from './planches/volets';

/** Un groupe d'éléments : son titre, une phrase, et le composant qui les montre tous. */
export interface Planche extends Type<unknown> {
  /**
   * Planche describes the class and not its instances, so this is met by a static member. A
   * component that lacks titre or aide is refused by the compiler when it is added to the list.
   */
  readonly titre: string;
  readonly aide: string;
}

/** Dans l'ordre de la page. Une planche de plus : un fichier dans `planches/`, et sa ligne ici. */
export const PLANCHES: readonly Planche[] = [
  Couleurs,
  Lettres,
  Boutons,
  Ronds,
  Tuiles,
  Champs,
  Telephone,
  Saisies,
  Choix,
  Filtres,
  AvisEnPlace,
  Cartes,
  Cahier,
  Comptes,
  Dates,
  Mois,
  Paiement,
  Vide,
  ListesSuivies,
  Paroles,
  MiseEnPage,
  OutilsDeListe,
  Annonces,
  Volets,
  AfficheEvenement,
  Mouvements,
];
