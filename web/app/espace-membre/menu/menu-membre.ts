import { Component, computed, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { Icone } from '@commun/kit/icone';
import { GroupesDuMenu, type LigneSienne } from '../../groupes/groupes-du-menu';
import { PartiesMenu } from '../../etat/menu/parties-menu';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { MesGroupes } from '../../partage/mes-groupes';
import { Verrou } from '../../verrou/verrou';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { tuilesMembre } from './tuiles-membre';

/** Les pages que la barre d'onglets n'a pas, les groupes de la personne, et la sortie. */
@Component({
  selector: 'w-menu-membre',
  imports: [EnteteMembre, GroupesDuMenu, Icone, PartiesMenu, RouterLink],
  templateUrl: './menu-membre.html',
  styleUrl: './menu-membre.css',
})
export class MenuMembre {
  protected readonly e = inject(EspaceMembre);
  protected readonly verrou = inject(Verrou);
  private readonly guide = inject(GuideTuvo);
  private readonly types = inject(TypesGroupe);
  private readonly groupes = inject(MesGroupes);

  protected readonly parties = computed(() =>
    tuilesMembre({
      fonctions: this.e.fonctions(),
      supprime: this.e.groupeSupprime(),
      guide: this.guide.actif(),
    }),
  );

  /** Le groupe ouvert ; ceux de ses autres comptes suivent. */
  protected readonly siennes = computed((): LigneSienne[] => {
    const groupe = this.e.groupe();
    const { nom = '', logo, accent, code, type } = groupe ?? {};
    const desactive = this.e.membre()?.actif === false;
    return [
      {
        cle: 'ici',
        groupeId: this.e.groupeId,
        logo,
        accent,
        code,
        type,
        nom: groupe === undefined ? '…' : nom,
        role: desactive ? 'Membre · désactivé' : 'Membre',
        poste: false,
        on: true,
      },
    ];
  });
  protected readonly lienRejoindre = computed(() => (this.e.groupeSupprime() ? '' : '/m/groupe'));
  /** Relié au compte d'un autre, il lie un groupe, mais n'en crée pas d'ici. */
  protected readonly lienCreer = computed(() =>
    this.e.parent() ? null : this.lienRejoindre() || null,
  );

  /** L'espace qu'il peut ouvrir seul quand son groupe ferme. */
  protected readonly typeBusiness = computed(() => {
    if (!this.e.groupeSupprime() || this.e.parent() || this.groupes.attendus()) return undefined;
    return this.types.proposes().find(({ fonctions: f }) => !f.membres && f.business);
  });
}
