/*
 * Holds the page where a message is composed or the automatic reminders are set. The address
 * decides which of the two tabs is shown, and may also name an event, which is passed on to the
 * composing service. The help sentence comes back at each tab change and fades after a delay. The
 * dialogs and the composing service are provided here, so they live as long as the page.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute } from '@angular/router';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Suivi } from '@commun/kit/suivi';
import { AIDE_CANAUX, CANAUX_ENVOI } from '@commun/regles/messages/destinataires';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ServiceRappels } from '../composer/service-rappels';
import { WaChoix } from '../composer/wa-choix';
import { WaListe } from '../composer/wa-liste';
import { OngletsMessages } from '../onglets-messages';
import { WaReglesAuto } from '../regles-auto/wa-regles-auto';

const AIDE_MS = 12_000;
const PRECISIONS = { app: 'boîte et alerte', deux: 'app + WhatsApp' } as const;

/** Écrire aux membres, ou régler les rappels qui partent seuls. */
@Component({
  selector: 'w-rappels',
  imports: [
    Boites,
    Choix,
    EnteteGestion,
    Fleches,
    OngletsMessages,
    Suivi,
    WaChoix,
    WaListe,
    WaReglesAuto,
  ],
  providers: [Dialogues, ServiceRappels],
  templateUrl: './rappels.html',
  styleUrl: './rappels.css',
})
export class Rappels {
  protected readonly g = inject(EspaceGestion);
  protected readonly c = inject(ServiceRappels);
  /**
   * Typed as possibly undefined because no initial value is given, hence the optional calls below.
   */
  private readonly requete = toSignal(inject(ActivatedRoute).queryParamMap);

  /**
   * Anything other than 'auto', including a missing parameter, opens the composing tab.
   */
  protected readonly onglet = computed(() =>
    this.requete()?.get('onglet') === 'auto' ? 'auto' : 'envoyer',
  );
  private readonly aide = signal(true);
  protected readonly sousTitre = computed(() => {
    if (!this.aide()) return '';
    return this.onglet() === 'auto'
      ? 'Rappels automatiques envoyés par le serveur'
      : 'Un message personnalisé pour chaque membre, par WhatsApp ou dans l’application';
  });

  /**
   * Each channel value must have its entry in PRECISIONS.
   */
  protected readonly canaux = CANAUX_ENVOI.map(([v, l]) => ({ v, l, precision: PRECISIONS[v] }));
  protected readonly explication = computed(() => AIDE_CANAUX[this.c.canal()]);

  constructor() {
    effect(() => {
      const [id, groupeId] = ['evt', 'groupeEvt'].map((nom) => this.requete()?.get(nom));
      // Passer par l'autre onglet vide l'adresse : le message en cours parle encore de lui.
      if (id && groupeId) this.c.demande.set({ id, groupeId });
    });
    // Reading the tab, though its value is unused, is what makes the effect run again when it
    // changes.
    effect((fin) => {
      this.onglet();
      this.aide.set(true);
      const minuteur = setTimeout(() => this.aide.set(false), AIDE_MS);
      // Without this, changing tab after 10 seconds would let the old timer hide the new sentence
      // 2 seconds later.
      fin(() => clearTimeout(minuteur));
    });
  }
}
