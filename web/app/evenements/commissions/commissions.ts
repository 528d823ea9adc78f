/*
 * Lists the group's commissions and keeps track of which one is being read. The lines are computed
 * from the commissions and members held by EspaceGestion, so a change in either reaches the list,
 * the side panel and the sheet. Two separate signals remember the choice, and screen width decides
 * which of them a touch fills. Both hold an id rather than a line, which is looked up again on
 * each recomputation.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Aimant } from '@commun/kit/directives/aimant';
import { Cascade } from '@commun/kit/directives/cascade';
import { Icone } from '@commun/kit/icone';
import { ecranAuMoins, ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import type { Membre } from '@commun/regles/enregistrements';
import { lignesCommissions } from '@commun/regles/personnes/lignes-commissions';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Fiche } from '../../membres/fiche/fiche';
import { CreerCommission } from './creer-commission';
import { MembresCommission } from './membres-commission';
import { VoletCommission } from './volet-commission';

/** Les commissions du groupe. La choisie se lit à côté de la liste, ou dans un volet à l'étroit. */
@Component({
  selector: 'w-commissions',
  imports: [
    ...[Aimant, Cascade, CreerCommission, EnteteGestion, Fiche, Icone, MembresCommission],
    ...[Suivi, VoletCommission],
  ],
  templateUrl: './commissions.html',
  styleUrl: './commissions.css',
})
export class Commissions {
  protected readonly g = inject(EspaceGestion);
  protected readonly large = ecranLarge();
  protected readonly bureau = ecranAuMoins(1025);

  protected readonly creerOuvert = signal(false);
  /** Celle que montre le panneau de côté, et celle dont le volet est ouvert. */
  private readonly choisie = signal<string | null>(null);
  protected readonly volet = signal<string | null>(null);
  /** Le membre dont la fiche est ouverte. */
  protected readonly fiche = signal<string | null>(null);

  protected readonly lignes = computed(() =>
    lignesCommissions(dejaLa(this.g.commissions()), dejaLa(this.g.membres())),
  );
  /**
   * With nothing chosen, or when the chosen id has left the list, the first line stands in. On an
   * empty list this is undefined.
   */
  protected readonly choisieBureau = computed(
    () => this.lignes().find(({ cm }) => cm.id === this.choisie()) ?? this.lignes()[0],
  );
  /**
   * No fallback here, unlike the side panel: an id that is null or no longer listed gives
   * undefined.
   */
  protected readonly voletCm = computed(() =>
    this.lignes().find(({ cm }) => cm.id === this.volet()),
  );

  protected readonly membres = (nb: number) => pluriel(nb, 'membre');
  protected readonly gere = ({ profil }: Membre) => profil === 'admin' || profil === 'tresorier';

  protected ouvrir(id: string): void {
    // Only the signal for the current width is set; the other keeps its former value.
    (this.bureau() ? this.choisie : this.volet).set(id);
  }
}
