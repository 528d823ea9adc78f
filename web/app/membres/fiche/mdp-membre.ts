/*
 * Drives the dialog that helps a member get a password, either by answering the request they made
 * or by sending a first access. Answers to a request go through DemandesMdp, and first sendings
 * through PremierAcces. Asynchronous actions share one ActionEnCours, which supplies the busy
 * state and the error text to the template. The dialog never removes itself: it emits `fermer` and
 * the host takes it away.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { Modale } from '@commun/kit/modale';
import type { DemandeMdp } from '@commun/regles/acces/demandes-mdp';
import type { Membre } from '@commun/regles/enregistrements';
import { dateHeure } from '@commun/regles/mois/dates-fr';
import { premierAcces, vieDuLien } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import { numeroComplet, telAffiche } from '@commun/regles/personnes/telephone';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { DemandesMdp } from '../demandes-mdp/demandes-mdp';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { PremierAcces } from './premier-acces';

/**
 * Le mot de passe d'un membre, qu'il choisit toujours lui-même : lui envoyer un lien, ou dire comment il
 * le retrouve. Son hôte le retire à `fermer` :
 *
 *   <w-mdp-membre dessus [compte]="membre" (fermer)="ouvert.set(null)" />
 */
@Component({
  selector: 'w-mdp-membre',
  imports: [Fond, Icone, LogoWhatsapp, Modale],
  templateUrl: './mdp-membre.html',
  styles: `
    .w-dialogue {
      h2,
      h2 + p {
        overflow-wrap: anywhere;
      }
    }
    footer > .w-btn {
      padding-inline: 14px;
      font-size: 15px;

      &:last-child {
        flex: 1;
      }
    }
  `,
})
export class MdpMembre {
  readonly compte = input.required<Membre>();
  readonly fermer = output<void>();

  private readonly e = inject(EspaceGestion);
  private readonly acces = new PremierAcces();
  /**
   * Optional: without this service, no request is found and the dialog still opens.
   */
  private readonly demandes = inject(DemandesMdp, { optional: true });

  /**
   * Shared by sending, refusing and the first link, so one busy state covers all three.
   */
  private readonly envoi = new ActionEnCours();
  protected readonly enCours = this.envoi.enCours;
  protected readonly erreur = this.envoi.erreur;

  protected readonly nom = computed(() => nomComplet(this.compte()));
  /**
   * Keeps the first word only: ' Marie Claire ' gives 'Marie'. A missing or blank first name gives
   * 'Le membre', so sentences still have a subject.
   */
  protected readonly prenom = computed(
    () => (this.compte().prenom ?? '').trim().split(/\s+/)[0] || 'Le membre',
  );
  /**
   * Empty when the number is incomplete.
   */
  protected readonly tel = computed(() =>
    numeroComplet(this.compte()) ? telAffiche(this.compte(), true) : '',
  );
  /** Il a demandé un nouveau mot de passe, et attend. */
  protected readonly demande = computed(() => this.demandes?.attenteDe(String(this.compte().id)));
  /** Il n'en a jamais choisi, ou pas depuis sa nomination : ce qu'on lui envoie. */
  protected readonly premier = computed(() =>
    premierAcces(this.compte(), this.e.fonctions().tontine),
  );
  protected readonly vie = computed(() => vieDuLien(this.compte()));

  /**
   * The leading space is part of the result, so a request without a date leaves no gap in the
   * sentence.
   */
  protected quand({ creeMs }: DemandeMdp): string {
    return creeMs ? ` le ${dateHeure(creeMs)}` : '';
  }

  protected envoyer(demande: DemandeMdp): Promise<void> {
    return this.traiter(() => this.demandes?.envoyer(demande));
  }

  protected refuser(demande: DemandeMdp): Promise<void> {
    return this.traiter(() => this.demandes?.refuser(demande));
  }

  /**
   * The account is read once, before the wait, so the link goes to the member shown at the time of
   * the press. The dialog closes only if `faire` reports success.
   */
  protected async envoyerNeuf(): Promise<void> {
    const compte = this.compte();
    const envoye = await this.envoi.faire(() => this.acces.envoyerLien(compte), texteErreurCompte);
    if (envoye) this.fermer.emit();
  }

  /**
   * Nothing to wait for here: the message is opened in another application and the dialog closes
   * at once.
   */
  protected envoyerFiche(): void {
    this.acces.envoyerFiche(this.compte());
    this.fermer.emit();
  }

  /**
   * Ignores a request to close while an action is running, so its outcome can still be shown.
   */
  protected fermerSiLibre(): void {
    if (!this.enCours()) this.fermer.emit();
  }

  /** Se referme quand c'est fait ; sinon, dit pourquoi. */
  private async traiter(action: () => Promise<boolean> | undefined): Promise<void> {
    const fait = await this.envoi.faire(async () => {
      // DemandesMdp signals failure by returning false, whereas `faire` needs an exception to see
      // one. Throwing converts the first into the second, with the service's own message. An
      // undefined result, as when the service is absent, also counts as a failure.
      if (!(await action())) throw new Error(this.demandes?.erreur());
    });
    if (fait) this.fermer.emit();
  }
}
