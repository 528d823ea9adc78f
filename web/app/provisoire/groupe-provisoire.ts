/*
 * Prepares the list of people linked to the signed-in member and hands it to the form that adds a
 * group. The members of the session's group are followed live, the person is found among them by
 * uid, and their links are reduced to an id and a name. The form waits until the members have
 * arrived.
 */
import { ChangeDetectionStrategy, Component, computed, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Membre } from '@commun/regles/enregistrements';
import { liesDe } from '@commun/regles/personnes/lies';
import { nomComplet } from '@commun/regles/personnes/noms';
import { AjouterGroupe } from '../groupes/ajouter-groupe';
import { EnteteMembre } from '../espace-membre/etat/entete-membre';
import { PageProvisoire } from './page-provisoire';

/** Tient la place de la page « Groupes » : on y crée ou on y lie déjà un groupe. */
@Component({
  selector: 'w-groupe-provisoire',
  imports: [EnteteMembre, AjouterGroupe, PageProvisoire],
  template: `
    <w-entete-membre titre="Groupes" />
    <w-page-provisoire>
      @if (lies(); as lies) {
        <w-ajouter-groupe [lies]="lies" />
      }
    </w-page-provisoire>
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class GroupeProvisoire {
  private readonly k = inject(ClientDonnees);

  private readonly membres = this.k.ecouterSelon<Membre>(() => {
    const groupeId = this.k.session()?.groupeId;
    return groupeId ? { collection: 'members', filtres: [['groupeId', '==', groupeId]] } : null;
  });
  /**
   * Undefined while members load, which hides the form; an empty array is truthy and shows it with
   * nobody linked. The test is `!== false`, so a record without `actif` counts as active: of three
   * links with true, no value and false, the first two remain.
   */
  protected readonly lies = computed(() => {
    const membres = this.membres.docs();
    const moi = membres?.find((membre) => membre.id === this.k.session()?.uid);
    return (
      membres &&
      liesDe(moi, membres)
        .filter((lie) => lie.actif !== false)
        .map((lie) => ({ uid: lie.id, nom: nomComplet(lie) }))
    );
  });
}
