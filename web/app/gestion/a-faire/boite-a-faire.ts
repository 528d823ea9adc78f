/*
 * Drives the bell's box: its tabs, the view shown inside the to-do tab, and what happens when an
 * item is pressed. Tab and view live in the injected list, not here, so this component only moves
 * them. Pressing an item marks it as read, then either changes the view inside the box, switches
 * to another account, or closes the box and navigates.
 */
import { Component, inject, signal } from '@angular/core';
import { type Params, Router } from '@angular/router';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import type { ElementAFaire } from '@commun/regles/groupe/elements-a-faire';
import { Envois } from '../../messages/envois/envois';
import { ArgentARapprocher } from '../../paiements/a-valider/argent-a-rapprocher';
import { PaiementsWave } from '../../paiements/a-valider/paiements-wave';
import { MesGroupes } from '../../partage/mes-groupes';
import { InterrupteurNotifs } from '../../plateforme/interrupteur-notifs';
import { Plateforme } from '../../plateforme/plateforme';
import { MDP_OUBLIES } from '../../etat/gestion/attentes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ListeAFaire, type OngletCloche } from './liste-a-faire';

/** La boîte de la cloche : ce qu'il reste à faire, et les messages envoyés. */
@Component({
  selector: 'w-boite-a-faire',
  imports: [
    ...[ArgentARapprocher, Choix, Envois, Fleches, Icone, InterrupteurNotifs],
    ...[PaiementsWave, Suivi, Volet],
  ],
  templateUrl: './boite-a-faire.html',
  styleUrl: './boite-a-faire.css',
})
export class BoiteAFaire {
  protected readonly l = inject(ListeAFaire);
  protected readonly g = inject(EspaceGestion);
  private readonly mdpOublies = inject(MDP_OUBLIES);
  private readonly mesGroupes = inject(MesGroupes);
  private readonly plateforme = inject(Plateforme);
  private readonly routeur = inject(Router);

  /** La liste revient des notifications : elle glisse, et pas à l'ouverture. */
  protected readonly glisse = signal(false);
  private readonly bascule = new ActionEnCours((erreur) => this.plateforme.erreur(erreur, 5_000));

  /** Le retour de l'appareil ramène d'abord à la liste. */
  protected readonly reculer = (): boolean => {
    // True only when there was an inner view to leave, which tells the caller that the back
    // gesture has been used up; on the list itself it returns false and changes nothing.
    const dedans = this.l.onglet() === 'afaire' && this.l.vue() !== 'liste';
    if (dedans) this.l.vue.set('liste');
    return dedans;
  };

  protected choisir(onglet: OngletCloche): void {
    // Done before the test for an unchanged tab, so pressing the to-do tab again from an inner
    // view returns to the list.
    if (onglet === 'afaire') this.l.vue.set('liste');
    if (onglet === this.l.onglet()) return;
    this.glisse.set(true);
    this.l.onglet.set(onglet);
  }

  protected agir({ cle, action, uid, groupeId, rappelId, mois }: ElementAFaire): void {
    // Comes first so that every path below, including those that return early, leaves the item
    // read.
    this.l.marquerLu(cle);
    if (action === 'paiements-wave') return this.l.vue.set('paiements-wave');
    // Without an account id nothing is opened, and the box stays as it is.
    if (action === 'paiements-wave-autre') return void (uid && this.basculer(uid, groupeId));
    // Someone who is not an administrator is sent to the notifications tab instead of the payment
    // settings.
    if (action === 'moyens-paiement' && !this.g.estAdmin) return this.choisir('notifs');

    // Only actions that leave the box get this far; the returns above keep it open.
    this.l.fermer();
    if (rappelId) this.l.avisLu(rappelId);
    switch (action) {
      case 'avis':
        return;
      case 'mdp':
        return this.mdpOublies.ouvrir();
      case 'moyens-paiement':
        return this.aller('reglages', { vue: 'paiement' });
      case 'reactivations':
        return this.aller('membres', { vue: 'desactive' });
      case 'rejoindre':
        return this.aller('nouveau-groupe', { onglet: 'rejoindre' });
      default:
        // Any other action is itself the page name under the management space, with the month
        // added when the item has one.
        return this.aller(action, mois ? { mois } : {});
    }
  }

  private aller(page: string, queryParams: Params): void {
    void this.routeur.navigate(['/g', page], { queryParams });
  }

  /** Les paiements d'un autre groupe se vérifient dans le compte qui le tient. */
  private basculer(uid: string, groupeId?: string): Promise<boolean> {
    // The box closes only after the switch has succeeded, so after a failure the person still has
    // the list in front of them.
    return this.bascule.faire(async () => {
      await this.mesGroupes.basculer(uid, '/g/accueil?verifier=wave', groupeId);
      this.l.fermer();
    }, 'Ouverture de ce groupe impossible');
  }
}
