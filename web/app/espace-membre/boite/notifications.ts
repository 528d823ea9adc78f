/*
 * Shows the member's messages in two groups, new and read, derived from the shared `EspaceMembre`.
 * One computed value first prepares each message for display (icon, title, time, withdrawn or
 * not), then splits the result, so a change in the messages or the day rebuilds both groups
 * together.
 */
import { Component, computed, inject } from '@angular/core';
import { estNatif } from '@commun/donnees/pont-natif';
import { Cascade } from '@commun/kit/directives/cascade';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { heureMessage, iconeMessage, titreMessage } from '@commun/regles/messages/boite';
import { InterrupteurNotifs } from '../../plateforme/interrupteur-notifs';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { annonceRetiree } from './annonces-retirees';

/** La boite du membre : les nouvelles, puis ce qu'il a déjà lu. */
@Component({
  selector: 'w-notifications',
  imports: [Cascade, EnteteMembre, Icone, InterrupteurNotifs, Suivi],
  templateUrl: './notifications.html',
  styleUrl: './notifications.css',
})
export class Notifications {
  protected readonly e = inject(EspaceMembre);
  protected readonly natif = estNatif();

  /** Nouvelles et lues ; une rubrique vide ne se montre pas. */
  protected readonly rubriques = computed(() => {
    // Taken once, so that all the messages are dated against the same day.
    const jour = new Date(this.e.aujourdhui());
    const messages = this.e.messages().map((m) => {
      const [icone, couleur] = iconeMessage(m.type);
      const image = m.envoi?.image;
      return {
        ...m,
        icone,
        couleur,
        image,
        titre: titreMessage(m),
        retiree: annonceRetiree(this.e, m),
        le: heureMessage(m.creeLe, jour),
      };
    });
    // `false` comes first, which puts new messages on top. Filtering keeps the order: c new, b
    // read, a new gives [c, a] then [b].
    return [false, true]
      .map((lues) => ({ lues, messages: messages.filter(({ lu }) => lu === lues) }))
      .filter((rubrique) => rubrique.messages.length);
  });
}
