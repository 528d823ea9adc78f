/*
 * Steps through the upcoming events one at a time, with what the member has paid into them.
 * `liste` filters the space's events at today's date, `diapos` holds the position in that list,
 * and `diapo` joins the event found there with the member into one object for the template.
 * Separately, `activer` turns reminders on and, where push has no obstacle, registers the device
 * too.
 */
import { Component, computed, inject } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Barre } from '@commun/kit/directives/barre';
import { Diaporama } from '@commun/kit/directives/diaporama';
import { Icone } from '@commun/kit/icone';
import { formatNombre } from '@commun/regles/argent/montants';
import { evenementsAVenir } from '@commun/regles/evenements/echeances';
import { texteRappelsEvenement } from '@commun/regles/messages/rappels-locaux';
import { jourEnToutesLettres, jourEtMois } from '@commun/regles/mois/dates-fr';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { Plateforme } from '../../plateforme/plateforme';
import { JourAffiche } from '../../evenements/jour-affiche';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { RappelsEvenements } from '../evenements/rappels-evenements';
import { BoutonCotiser } from './bouton-cotiser';
import { evenementAccueil } from './evenement-membre';
import { Passages } from './passages';

const DUREE_AVIS_MS = 2500;

/** Les événements qui viennent, l'un après l'autre, et ce que le membre y a versé. */
@Component({
  selector: 'w-carte-evenement',
  imports: [Barre, BoutonCotiser, Icone, JourAffiche, Passages],
  templateUrl: './carte-evenement-membre.html',
  styleUrls: ['./diapo.css', './carte-evenement-membre.css'],
})
export class CarteEvenementMembre {
  protected readonly e = inject(EspaceMembre);
  protected readonly rappels = inject(RappelsEvenements);
  private readonly push = inject(NotificationsPush);
  private readonly avis = inject(Plateforme);

  protected readonly liste = computed(() =>
    evenementsAVenir(dejaLa(this.e.evenements()), new Date(this.e.aujourdhui())),
  );
  /**
   * Both arguments are functions, so the slideshow can read the length of the list as it is now,
   * not as it was at construction.
   */
  protected readonly diapos = new Diaporama(
    () => this.liste().length,
    () => !!this.e.vision(),
  );
  /**
   * Null while the member is not loaded, and when no event stands at the index, as with an empty
   * list. The template must handle that case.
   */
  protected readonly diapo = computed(() => {
    const [membre, evenement] = [this.e.membre(), this.liste()[this.diapos.index()]];
    if (!membre || !evenement) return null;
    const vue = evenementAccueil(this.e, membre, evenement);
    const maintenant = new Date(this.e.aujourdhui());
    return {
      ...vue,
      quand: `${jourEnToutesLettres(vue.date)} ${vue.date.getFullYear()}`,
      auPlusTard: jourEtMois(vue.limite),
      rappels: texteRappelsEvenement(this.e.groupe(), vue.verse, evenement, maintenant),
    };
  });
  protected readonly nombre = formatNombre;

  protected async activer(): Promise<void> {
    const accorde = await this.rappels.demander();
    // The permission was obtained through the reminders, so the push signal is set by hand to
    // agree with it. The registration is not awaited, and the notice below speaks of the reminders
    // alone.
    if (accorde && !this.push.obstacle()) {
      this.push.permission.set('granted');
      void this.push.inscrire(this.e.uid, this.e.groupeId);
    }
    const texte = accorde ? 'Rappels activés' : 'Notifications non autorisées';
    this.avis.montrerAvis(texte, DUREE_AVIS_MS);
  }
}
