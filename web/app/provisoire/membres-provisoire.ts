/*
 * Lists the members with their profile label and opens a sheet over the list, either for one of
 * them or for a new one. A single local signal drives the sheet: the buttons set it, the template
 * reads it, and the sheet's `fermer` event clears it. Nothing goes into the address, so a reload
 * comes back to the bare list.
 */
import { ChangeDetectionStrategy, Component, inject, signal } from '@angular/core';
import { Suivi } from '@commun/kit/suivi';
import { libelleDuProfil } from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { BandeauDemMdp } from '../gestion/etat/bandeau-dem-mdp';
import { EspaceGestion } from '../gestion/etat/espace-gestion';
import { Fiche } from '../membres/fiche/fiche';

/** Tient la place de la liste des membres : ouvrir une fiche, ou en ajouter une. */
@Component({
  selector: 'w-membres-provisoire',
  imports: [BandeauDemMdp, Fiche, Suivi],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Membres</h1>
      <w-bandeau-dem-mdp />
      <button type="button" class="w-btn w-btn-or" (click)="fiche.set('nouveau')">
        Ajouter un membre
      </button>
      <w-suivi [liste]="g.listes.membres" vide="Aucun membre">
        <ul class="w-liste">
          @for (m of g.membres(); track m.id) {
            <li class="w-ligne">
              <span class="w-avatar" aria-hidden="true">{{ initiales(m) }}</span>
              <div>
                <b
                  ><button type="button" class="w-etendu" (click)="fiche.set(m.id)">
                    {{ nom(m) }}
                  </button></b
                >
                <small>{{ profil(m.profil) }}</small>
              </div>
            </li>
          }
        </ul>
      </w-suivi>
    </main>
    @if (fiche(); as id) {
      <w-fiche [compteId]="id === 'nouveau' ? null : id" (fermer)="fiche.set(null)" />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MembresProvisoire {
  protected readonly g = inject(EspaceGestion);
  /**
   * Three states: null for closed, 'nouveau' for an addition, otherwise a member id. The template
   * turns 'nouveau' into a null compteId, so the word is reserved and cannot serve as an id.
   */
  protected readonly fiche = signal<string | null>(null);
  /**
   * Templates reach class members, not imports, so the imported functions are exposed as fields.
   */
  protected readonly nom = nomComplet;
  protected readonly initiales = initialesMembre;
  protected readonly profil = libelleDuProfil;
}
