/*
 * L'en-tête de toute page de gestion, avant elle et non dedans : il colle en haut de l'écran.
 *
 *   <w-entete-gestion titre="Dépenses">
 *     <button action type="button" class="w-ajout rouge" aria-label="Nouvelle dépense">…</button>
 *   </w-entete-gestion>
 *   <div class="w-page"> … </div>
 *
 * Les boutons marqués `action` ne se montrent que sous 1025 px : au-delà, la page en a un à elle.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, input, output } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { initialesMembre } from '@commun/regles/personnes/noms';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { SonEtSortie } from '../../verrou/son-et-sortie';
import { BandeauDemMdp } from './bandeau-dem-mdp';
import { ClocheGestion } from './cloche-gestion';
import { EspaceGestion } from './espace-gestion';

@Component({
  selector: 'w-entete-gestion',
  imports: [
    BandeauDemMdp,
    ClocheGestion,
    Icone,
    MarqueGroupe,
    NgTemplateOutlet,
    RouterLink,
    SonEtSortie,
  ],
  templateUrl: './entete-gestion.html',
  styleUrl: './entete-gestion.css',
})
export class EnteteGestion {
  protected readonly g = inject(EspaceGestion);
  private readonly routeur = inject(Router);

  readonly titre = input('');
  /** Les pages le donnent ; l'en-tête ne le montre pas. */
  readonly sousTitre = input('');
  /** Avec lui, un bouton de retour, que la page suit par `retour`. */
  readonly retourLibelle = input<string | null>(null);
  readonly retour = output();

  protected readonly accueil = computed(() => this.g.page() === 'accueil');
  /** La page est de celles par où l'on commence : elle montre le groupe, les autres d'où l'on vient. */
  protected readonly racine = computed(
    () => !this.retourLibelle() && this.g.racines().includes(this.g.page()),
  );
  protected readonly libelleRetour = computed(
    () => this.retourLibelle() ?? this.g.retour().libelle,
  );
  protected readonly titreBarre = computed(() => (this.accueil() ? '' : this.titre()));
  protected readonly initiales = computed(() => {
    const moi = this.g.moi();
    return moi ? initialesMembre(moi) : '';
  });

  protected revenir(): void {
    if (this.retourLibelle()) this.retour.emit();
    else this.g.revenir();
  }

  /** Sans texte, la liste entière revient : il faut le lui demander, elle est peut-être déjà ouverte. */
  protected chercher(champ: HTMLInputElement): void {
    const q = champ.value.trim();
    void this.routeur.navigate(['/g/membres'], { queryParams: { q } });
    champ.value = '';
    champ.blur();
  }
}
