import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  input,
  output,
  signal,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/stockage';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { type GroupeAppareil, MAX_APPAREILS } from '@commun/regles/acces/appareils';
import { ligneAppareil } from '../../partage/ligne-appareil';

/** Le compte est ouvert sur assez d'appareils : en déconnecter un, ou renoncer. */
@Component({
  selector: 'w-limite-appareils',
  imports: [Fond, Icone, Modale],
  templateUrl: './limite-appareils.html',
  styleUrl: './limite-appareils.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class LimiteAppareils {
  private readonly k = inject(ClientDonnees);
  private readonly vie = inject(DestroyRef);

  readonly liste = input.required<GroupeAppareil[]>();
  /** Vrai quand une place s'est libérée, faux quand la personne renonce. */
  readonly fini = output<boolean>();

  protected readonly max = MAX_APPAREILS;
  /** Clé de l'appareil en cours de déconnexion. */
  protected readonly enCours = signal<string | null>(null);
  protected readonly erreur = signal<string | null>(null);
  private readonly liberes = signal<readonly string[]>([]);
  protected readonly restants = computed(() =>
    this.liste().filter(({ cle }) => !this.liberes().includes(cle)),
  );
  protected readonly aLiberer = computed(() =>
    Math.max(1, this.restants().length - MAX_APPAREILS + 1),
  );
  protected readonly lignes = computed(() =>
    this.restants().map((groupe) => ligneAppareil(groupe)),
  );

  protected async liberer({ cle, ids }: GroupeAppareil): Promise<void> {
    this.enCours.set(cle);
    this.erreur.set(null);
    try {
      await Promise.all(ids.map((id) => this.k.revoquerSession(id)));
      this.liberes.update((cles) => [...cles, cle]);
      // Un autre appareil, déconnecté au même moment, a pu déjà libérer la place.
      if (this.restants().length < MAX_APPAREILS && !this.vie.destroyed) this.fini.emit(true);
    } catch (cause) {
      this.erreur.set(texteErreurAppel(cause));
    } finally {
      this.enCours.set(null);
    }
  }
}
