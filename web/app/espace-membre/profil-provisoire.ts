/*
 * Shows a profile page reduced to its title and the provisional account block, which receives the
 * group document named by the session.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Groupe } from '@commun/regles/enregistrements';
import { MonCompteProvisoire } from '../verrou/compte/mon-compte-provisoire';

/** Tient la place du profil d'un membre. */
@Component({
  selector: 'w-profil-provisoire',
  imports: [MonCompteProvisoire],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Mon profil</h1>
      <w-mon-compte-provisoire plein [groupe]="groupe()" />
    </main>
  `,
  styles: `
    main {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e5);
      max-width: 640px;
      padding-block: var(--e5);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class ProfilProvisoire {
  private readonly k = inject(ClientDonnees);
  protected readonly groupe = this.k.ecouterDocSelon<Groupe>(() => {
    // Without a session, or with one that names no group, `null` is returned instead of a document
    // to listen to, and the block is rendered all the same.
    const id = this.k.session()?.groupeId;
    return id ? { collection: 'groupes', id } : null;
  });
}
