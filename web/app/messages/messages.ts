/*
 * Shows the page of sent messages: the header, the tabs and the list, with one subtitle computed
 * here and given to both header and tabs. The subtitle follows the group's clock and its list of
 * sent messages, so it updates by itself when either changes.
 */
import { Component, computed, inject } from '@angular/core';
import { envoisConserves, joursConservationEnvois } from '@commun/regles/messages/messages-envoyes';
import { MOIS } from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { Envois } from './envois/envois';
import { OngletsMessages } from './onglets-messages';

/** Ce qui a été envoyé aux membres ; un superviseur n'a que cette page des messages. */
@Component({
  selector: 'w-messages',
  imports: [EnteteGestion, Envois, OngletsMessages],
  template: `
    <w-entete-gestion titre="Messages" [sousTitre]="sousTitre()" />
    <div class="w-page">
      <w-onglets-messages data-tuvo="onglets" actif="envoyes" [sousTitre]="sousTitre()" />
      <w-envois />
    </div>
  `,
})
export class Messages {
  private readonly g = inject(EspaceGestion);

  protected readonly sousTitre = computed(() => {
    const aujourdhui = new Date(this.g.minute());
    const mois = `${MOIS[aujourdhui.getMonth()]} ${aujourdhui.getFullYear()}`;
    const envois = this.g.envois();
    // Until the list has arrived, or when it failed, the month stands alone: a count of zero would
    // be misleading. An empty list that did arrive is counted normally.
    if (!envois || this.g.listes.envois.erreur()) return mois;
    const { length } = envoisConserves(envois, joursConservationEnvois, aujourdhui);
    return `${mois} — ${pluriel(length, 'envoi')} · effacés après ${joursConservationEnvois} jours`;
  });
}
