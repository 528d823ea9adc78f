/*
 * Frames the routed screens and settles, on entry, how the lock treats the person. The group shown
 * is the one passed in or, failing that, the session's, and the entry function receives it as a
 * signal. The constructor then branches on the session role, and may load the person's other
 * groups to tell the lock whether they manage one of them.
 */
import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Icone } from '@commun/kit/icone';
import type { Groupe } from '@commun/regles/enregistrements';
import { initialesGroupe } from '@commun/regles/groupe/groupe-choisi';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { AccesRapide } from '../acces/acces-rapide';
import { entrerDansLEspace } from '../entree-espace';
import { MesGroupes } from '../partage/mes-groupes';
import { Sons } from '../plateforme/sons/sons';
import { Verrou } from '../verrou/verrou';

const estResponsable = (role: unknown): boolean => role === 'admin' || role === 'tresorier';

/** Tient la place des deux espaces : l'entrée, la sortie et la sécurité y sont déjà celles qu'ils auront. */
@Component({
  selector: 'w-espace-a-venir',
  imports: [AccesRapide, Icone, RouterOutlet],
  templateUrl: './espace-a-venir.html',
  styleUrl: './espace-a-venir.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EspaceAVenir {
  /** Le groupe ouvert, quand ce n'est pas celui de la session. */
  readonly ouvert = input<Groupe | null>();

  protected readonly verrou = inject(Verrou);
  protected readonly son = inject(Sons);
  private readonly k = inject(ClientDonnees);

  /**
   * No group in the session gives null, so no document is asked for; otherwise the id names the
   * one to follow.
   */
  private readonly groupeSession = this.k.ecouterDocSelon<Groupe>(() => {
    const id = this.k.session()?.groupeId;
    return id ? { collection: 'groupes', id } : null;
  });
  /**
   * During construction the input is not bound yet, so a read then falls back to the session's
   * group.
   */
  protected readonly groupe = computed(() => this.ouvert() ?? this.groupeSession());
  protected readonly initiales = computed(() => initialesGroupe(this.groupe()?.nom));
  protected readonly nom = NOM_PRODUIT;

  constructor() {
    entrerDansLEspace(this.groupe);
    const role = this.k.session()?.role;
    // This test stands apart from the next one: a 'membre' runs entreeMembre and then also the
    // `else` below, while an 'admin' or 'tresorier' runs entreeGestion alone.
    if (role === 'membre') this.verrou.entreeMembre();
    if (estResponsable(role)) this.verrou.entreeGestion();
    else {
      // Injected before the promise, because `inject` no longer works inside the `then` callback.
      const groupes = inject(MesGroupes);
      void groupes.charger().then(() => {
        // `autres` is read after loading has finished; earlier, the answer could rest on an
        // incomplete list.
        const gere = groupes.autres().some((groupe) => estResponsable(groupe.role));
        this.verrou.noterLienResponsable(gere);
      });
    }
  }
}
