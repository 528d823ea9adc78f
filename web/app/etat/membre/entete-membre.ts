/*
 * L'en-tête de toute page d'un membre, avant elle et non dedans : il colle en haut de l'écran.
 *
 *   <w-entete-membre titre="Mes paiements" />
 *   <div class="w-page"> … </div>
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { SonEtSortie } from '../../verrou/son-et-sortie';
import { EspaceMembre } from './espace-membre';

@Component({
  selector: 'w-entete-membre',
  imports: [Icone, MarqueGroupe, NgTemplateOutlet, RouterLink, SonEtSortie],
  templateUrl: './entete-membre.html',
  styleUrl: './entete-membre.css',
})
export class EnteteMembre {
  protected readonly e = inject(EspaceMembre);

  readonly titre = input.required<string>();
  /** Une phrase sous le titre. */
  readonly sousTitre = input('');

  protected readonly libNotifs = computed(() => {
    const n = this.e.nonLus();
    if (!n) return 'Mes notifications';
    return n > 1 ? `${n} nouvelles notifications` : '1 nouvelle notification';
  });
  protected readonly initiales = computed(() => {
    const membre = this.e.membre();
    return membre ? initialesMembre(membre) : '';
  });
  protected readonly nom = computed(() => {
    const membre = this.e.membre();
    return membre ? nomComplet(membre) : '';
  });
}
