import { Component, booleanAttribute, computed, inject, input, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import type { Membre } from '@commun/regles/enregistrements';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { PersonneLiee } from './lien-groupe';
import { RejoindreGroupe } from './rejoindre-groupe';

type Onglet = 'creer' | 'rejoindre';

/**
 * Un groupe de plus : le créer, ou lier celui où l'on a déjà un compte. La page peut apporter sa
 * propre création, que voit le responsable du compte :
 *
 *   <w-ajouter-groupe [proprietaire]="officiel()" [garderCreer]="!!cree()" [lies]="lies()">
 *     <section creer>…</section>
 *   </w-ajouter-groupe>
 *
 * Qui est lui-même relié au compte d'un autre n'en crée pas d'ici : il lie le sien (`lierSeulement`).
 */
@Component({
  selector: 'w-ajouter-groupe',
  imports: [Fleches, Icone, RejoindreGroupe],
  templateUrl: './ajouter-groupe.html',
  styleUrl: './ajouter-groupe.css',
})
export class AjouterGroupe {
  /** L'onglet de création montre le contenu `creer` de la page, au lieu de mener à l'inscription. */
  readonly proprietaire = input(false, { transform: booleanAttribute });
  /** Un groupe vient d'être créé : sa confirmation reste seule à l'écran. */
  readonly garderCreer = input(false, { transform: booleanAttribute });
  readonly lierSeulement = input(false, { transform: booleanAttribute });
  /** Les personnes reliées à ce compte. */
  readonly lies = input<readonly Membre[]>([]);

  private readonly routeur = inject(Router);
  private readonly choix = signal<Onglet>('creer');
  protected readonly onglet = computed(() => {
    if (this.garderCreer()) return 'creer';
    return this.lierSeulement() ? 'rejoindre' : this.choix();
  });
  /** Pour qui le lien se fait ; personne : pour soi. */
  protected readonly pourQui = signal<PersonneLiee | null>(null);
  /**
   * Celles pour qui il peut lier un groupe : les autres ont choisi leur mot de passe, et le font
   * elles-mêmes. Celle pour qui il vient de le faire reste, avec ce qu'il en lit.
   */
  protected readonly personnes = computed(() =>
    this.lies()
      .filter(
        ({ id, actif, mdpProvisoire }) =>
          actif !== false && (mdpProvisoire === true || id === this.pourQui()?.uid),
      )
      .map((lie): PersonneLiee => ({ uid: lie.id, nom: nomComplet(lie) })),
  );

  constructor() {
    // La cloche y mène aussi depuis cette page, déjà ouverte.
    const { queryParamMap } = inject(ActivatedRoute);
    queryParamMap.pipe(takeUntilDestroyed()).subscribe((requete) => {
      if (requete.get('onglet') === 'rejoindre') this.choix.set('rejoindre');
    });
  }

  protected choisir(onglet: Onglet): void {
    this.choix.set(onglet);
  }

  protected creer(): void {
    void this.routeur.navigateByUrl('/inscription');
  }
}
