/*
 * Builds the data of the management menu from the signals of the management space. Tiles come from
 * `tuilesMenu`, sorted into two titled parts, and are computed again when the group's type, its
 * functions or the guide change. The person's groups are turned into rows for the shared group
 * list, with the open one marked.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { libelleDuProfil } from '@commun/regles/personnes/membres';
import { GroupesDuMenu, type LigneSienne } from '../../groupes/groupes-du-menu';
import { PartiesMenu } from '../../etat/menu/parties-menu';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { SuppressionCompte } from '../../verrou/compte/suppression-compte';
import { Verrou } from '../../verrou/verrou';
import { ClocheGestion } from '../../etat/gestion/cloche-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { tuilesMenu } from './tuiles-menu';

/** Les pages que la barre d'onglets n'a pas, les réglages de la personne, et ses groupes. */
@Component({
  selector: 'w-menu-gestion',
  imports: [
    Boites,
    ClocheGestion,
    GroupesDuMenu,
    Icone,
    MarqueGroupe,
    NgTemplateOutlet,
    PartiesMenu,
    Suivi,
    SuppressionCompte,
  ],
  providers: [Dialogues],
  templateUrl: './menu-gestion.html',
  styleUrl: './menu-gestion.css',
})
export class MenuGestion {
  protected readonly g = inject(EspaceGestion);
  private readonly guide = inject(GuideTuvo);
  protected readonly verrou = inject(Verrou);

  protected readonly parties = computed(() => {
    const tuiles = tuilesMenu({
      gere: this.g.estGestion,
      tontine: this.g.estTontine(),
      guide: this.guide.actif(),
      fonctions: this.g.fonctions(),
    });
    // A part left without tiles is removed, so its title does not stand over nothing.
    return [
      { titre: 'Suivi', tuiles: tuiles.suivi },
      { titre: 'Administration', tuiles: tuiles.administration },
    ].filter((partie) => partie.tuiles.length);
  });

  /**
   * Stays undefined until the groups are known, which differs from an empty list. Group `a` gets
   * the key `g:a`. The role comes from the session, so it is the same on every row, and `on` is
   * true for the row whose id is the open group's.
   */
  protected readonly siennes = computed(() =>
    this.g.groupes()?.map(({ id, nom = '', logo, accent, code, type }): LigneSienne => ({
      cle: `g:${id}`,
      groupeId: id,
      nom,
      logo,
      accent,
      code,
      type,
      poste: true,
      role: libelleDuProfil(this.g.role),
      on: id === this.g.groupeId(),
    })),
  );

  /**
   * An arrow function keeps `this`, so it can be handed over as a value and called later.
   */
  protected readonly historique = () => this.g.historiqueMoi();
}
