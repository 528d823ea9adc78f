import type { Type } from '@angular/core';
import { AfficheEvenement } from './planches/affiche';
import { Annonces } from './planches/annonces';
import { AvisEnPlace } from './planches/avis-en-place';
import { Boutons } from './planches/boutons';
import { Cahier } from './planches/cahier';
import { Cartes } from './planches/cartes';
import { Champs } from './planches/champs';
import { Choix } from './planches/choix';
import { Couleurs } from './planches/couleurs';
import { Filtres } from './planches/filtres';
import { Lettres } from './planches/lettres';
import { ListesSuivies } from './planches/listes-suivies';
import { Mois } from './planches/mois';
import { Mouvements } from './planches/mouvements';
import { OutilsDeListe } from './planches/outils-colles';
import { Paiement } from './planches/paiement';
import { Ronds } from './planches/ronds';
import { Telephone } from './planches/telephone';
import { Tuiles } from './planches/tuiles';
import { Vide } from './planches/vide';
import { Volets } from './planches/volets';

/** Un groupe d'éléments : son titre, une phrase, et le composant qui les montre tous. */
export interface Planche extends Type<unknown> {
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
  Choix,
  Filtres,
  AvisEnPlace,
  Cartes,
  Cahier,
  Mois,
  Paiement,
  Vide,
  ListesSuivies,
  OutilsDeListe,
  Annonces,
  Volets,
  AfficheEvenement,
  Mouvements,
];
