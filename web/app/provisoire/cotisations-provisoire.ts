/*
 * Lists the members and opens one member's sheet on its contributions tab. The open member lives
 * in the `membre` query parameter rather than in a field: opening and closing are navigations, and
 * the sheet follows the parameter. Whether the sheet goes straight to paying is kept apart, in a
 * local signal that a reload resets.
 */
import { ChangeDetectionStrategy, Component, computed, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Suivi } from '@commun/kit/suivi';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { EspaceGestion } from '../gestion/etat/espace-gestion';
import { Fiche } from '../membres/fiche/fiche';

/** Tient la place du journal des entrées : choisir un membre, et cotiser pour lui. */
@Component({
  selector: 'w-cotisations-provisoire',
  imports: [Fiche, Suivi],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Cotisations</h1>
      <w-suivi [liste]="g.listes.membres" vide="Aucun membre">
        <ul class="w-liste">
          @for (m of g.membres(); track m.id) {
            <li class="w-ligne">
              <span class="w-avatar" aria-hidden="true">{{ initiales(m) }}</span>
              <div>
                <b
                  ><button type="button" class="w-etendu" (click)="ouvrir(m.id, false)">
                    {{ nom(m) }}
                  </button></b
                >
                <small>{{ m.matricule }}</small>
              </div>
              <button
                type="button"
                class="w-btn w-btn-or"
                [attr.aria-label]="'Cotiser pour ' + nom(m)"
                (click)="ouvrir(m.id, true)"
              >
                Cotiser
              </button>
            </li>
          }
        </ul>
      </w-suivi>
    </main>
    @if (membreId(); as id) {
      <w-fiche
        retour="Cotisations"
        ongletDepart="cotisations"
        [compteId]="id"
        [cotiserDirect]="direct()"
        (fermer)="fermer()"
      />
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CotisationsProvisoire {
  protected readonly g = inject(EspaceGestion);
  private readonly router = inject(Router);
  private readonly route = inject(ActivatedRoute);
  /**
   * Without an initial value the signal's type includes undefined, hence the `?.` where it is
   * read.
   */
  private readonly requete = toSignal(this.route.queryParamMap);

  /**
   * Null when the parameter is absent, which removes the sheet from the template.
   */
  protected readonly membreId = computed(() => this.requete()?.get('membre'));
  /**
   * Starts true, so an address that already carries `membre` opens the sheet in direct mode,
   * without passing through `ouvrir`.
   */
  protected readonly direct = signal(true);
  protected readonly nom = nomComplet;
  protected readonly initiales = initialesMembre;

  protected ouvrir(membre: string, direct: boolean): void {
    // Set before navigating: the sheet is created once the parameter changes, and must find the
    // right mode by then.
    this.direct.set(direct);
    this.aller(membre);
  }

  protected fermer(): void {
    this.aller(null);
  }

  private aller(membre: string | null): void {
    // An empty command list stays on the current route. A null `membre` is dropped from the
    // address, and replaceUrl adds no history entry, so Back leaves the page instead of stepping
    // through the sheets opened.
    void this.router.navigate([], {
      ...{ relativeTo: this.route, queryParams: { membre }, replaceUrl: true },
    });
  }
}
