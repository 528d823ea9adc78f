/*
 * Shows a page for adding a group, handing the form the active people linked to the signed-in
 * member. The session's group selects which members are listened to, and the linked people are
 * derived again whenever those members or the session change.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Membre } from '@commun/regles/enregistrements';
import { liesDe } from '@commun/regles/lies';
import { nomComplet } from '@commun/regles/noms';
import { AjouterGroupe } from '../acces/groupes/ajouter-groupe';

/** Tient la place de la page « Groupes » : on y crée ou on y lie déjà un groupe. */
@Component({
  selector: 'w-groupe-provisoire',
  imports: [AjouterGroupe],
  template: `
    <main class="w-page">
      <h1 class="w-titre-page">Groupes</h1>
      <w-ajouter-groupe [lies]="lies()" />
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
export class GroupeProvisoire {
  private readonly k = inject(ClientDonnees);

  /**
   * Without a group in the session the query is `null`, and `lies` falls back to an empty list
   * while there are no documents.
   */
  private readonly membres = this.k.ecouterSelon<Membre>(() => {
    const groupeId = this.k.session()?.groupeId;
    return groupeId ? { collection: 'members', filtres: [['groupeId', '==', groupeId]] } : null;
  });
  protected readonly lies = computed(() => {
    const membres = this.membres.docs() ?? [];
    const moi = membres.find((membre) => membre.id === this.k.session()?.uid);
    // Only an explicit `false` excludes someone: a record with no `actif` field stays in.
    return liesDe(moi, membres)
      .filter((lie) => lie.actif !== false)
      .map((lie) => ({ uid: lie.id, nom: nomComplet(lie) }));
  });
}
