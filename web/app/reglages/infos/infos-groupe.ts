/*
 * Assembles the group information card from two helpers: SaisieInfos holds the typed fields and
 * their saving, LogoDuGroupe the change of logo. Both are created as field initialisers because
 * they call inject(), which needs the injection context of the component.
 */
import { Component, booleanAttribute, computed, inject, input, linkedSignal } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { VoirMdp } from '@commun/kit/voir-mdp';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ChampCle } from '../../paiements/encaissement/champ-cle';
import { PiedReglage } from '../../partage/pied-reglage';
import { ChampAide } from './champ-aide';
import { LogoDuGroupe } from './logo-du-groupe';
import { SaisieInfos } from './saisie-infos';

/** L'identité du groupe et ses règles de base : nom, logo, carte, date limite, mot de passe de départ. */
@Component({
  selector: 'w-infos-groupe',
  imports: [ChampAide, ChampCle, Icone, PiedReglage, VoirMdp],
  templateUrl: './infos-groupe.html',
  styleUrl: './infos-groupe.css',
  host: { class: 'w-carte' },
})
export class InfosGroupe {
  protected readonly g = inject(EspaceGestion);

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly bloque = computed(() => this.lectureSeule() || this.g.lectureSeuleRole);
  /**
   * Receives the signal itself rather than its value, so that a change in rights is seen at each
   * save. bloque must therefore be declared above.
   */
  protected readonly saisie = new SaisieInfos(this.bloque);
  protected readonly logo = new LogoDuGroupe();
  /**
   * Can be set by hand, but falls back to false whenever the group id changes, so a true chosen
   * for one group does not carry over to the next.
   */
  protected readonly voir = linkedSignal({ source: this.g.groupeId, computation: () => false });

  protected choisirLogo(champ: HTMLInputElement): void {
    // Taken before the field is emptied, which also clears its file list.
    const fichier = champ.files?.[0];
    // Vidé, il laisse reprendre le même fichier.
    champ.value = '';
    if (fichier && !this.bloque()) void this.logo.choisir(fichier);
  }
}
