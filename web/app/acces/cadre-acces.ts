import { Component, ViewEncapsulation, input } from '@angular/core';
import { IconeDepart } from '@commun/kit/icone-depart';
import { ARGUMENTAIRE_DEFAUT } from '@commun/regles/acces/argumentaire';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { NOM_PRODUIT, SLOGAN } from '@commun/regles/produit';
import { AccesStyles, AccesStylesPlus } from './styles-acces';

/**
 * Le cadre des pages publiques : une colonne sombre sur téléphone ; dès 1025 px, la marque à gauche
 * et la page sur fond clair. Les pages se composent avec ses classes `ac-…` et ses rôles de couleur
 * `--ac-…` : elles changent de thème toutes ensemble.
 *
 *   <w-acces-cadre>
 *     <div class="ac-top">…</div>
 *     <h1 class="ac-titre">Mot de passe oublié</h1>
 *     <div class="ac-carte">…</div>
 *     <div class="ac-bas"><button class="w-btn w-btn-or w-btn-plein" wHaloOr>…</button></div>
 *   </w-acces-cadre>
 */
@Component({
  selector: 'w-acces-cadre',
  imports: [AccesStyles, AccesStylesPlus, IconeDepart],
  templateUrl: './cadre-acces.html',
  styleUrl: './cadre-acces.css',
  // Les rôles et les classes valent pour tout ce que le cadre contient, composants compris.
  encapsulation: ViewEncapsulation.None,
  host: { '[class.large]': 'large()' },
})
export class AccesCadre {
  /** Colonne large, pour une page de deux colonnes. */
  readonly large = input(false);
  /** Ce que dit le panneau de la marque. */
  readonly panneau = input(ARGUMENTAIRE_DEFAUT);

  protected readonly nom = NOM_PRODUIT;
  protected readonly slogan = SLOGAN;
  protected readonly annee = dateJuste().getFullYear();
}
