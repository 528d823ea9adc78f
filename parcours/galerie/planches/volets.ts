/*
 * Opens panels, questions, a password request and a confirmation, and writes the answers to the
 * first two kinds of dialogue in an output line. Signals decide what is on screen: a panel or
 * confirmation exists while its signal is set, and its closing event resets it. Questions go
 * instead through Dialogues, whose promises bring the answer back.
 */
import { Component, inject, signal } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Confirmation, type DemandeConfirmation } from '@commun/kit/confirmation';
import { Dialogues } from '@commun/kit/dialogues';
import { Volet } from '@commun/kit/volet';

/**
 * Dialogues is provided here, so this class and the children that inject it share one instance of
 * their own. Annuler calls volet.quitter() and does not touch ouvert: the panel goes through its
 * own way out, and the page reacts to ferme.
 */
@Component({
  selector: 'g-volets',
  imports: [Boites, Confirmation, Volet],
  providers: [Dialogues],
  template: `
    <button type="button" class="w-btn" (click)="ouvert.set(true)">Ouvrir un volet</button>
    <button type="button" class="w-btn" (click)="demander()">Poser une question</button>
    <button type="button" class="w-btn" (click)="motDePasse()">Demander le mot de passe</button>
    <button type="button" class="w-btn" (click)="confirmer()">Confirmer une action</button>
    <output class="w-discret">{{ reponse() }}</output>
    <w-boites />
    @if (confirmation(); as demande) {
      <w-confirmation [demande]="demande" (fermer)="confirmation.set(null)" />
    }

    @if (ouvert()) {
      <w-volet
        #volet
        titre="Cheikh Ahmadou Bamba Mbacké Fall"
        [sousTitre]="envoi() ? 'Envoi en cours' : 'Matricule 023'"
        retour="Membres"
        [retenu]="envoi()"
        [reculer]="etapeAvant"
        (ferme)="ouvert.set(false)"
      >
        <label class="w-champ"><span>Prénom Nom</span><input value="Cheikh Fall" /></label>
        <label class="rang" style="min-height: 44px">
          <input type="checkbox" [checked]="envoi()" (change)="envoi.set(!envoi())" /> Envoi en
          cours
        </label>
        <p class="rang">
          Étape {{ etape() }}
          <button type="button" class="lien-btn" (click)="etape.set(2)">Suivante</button>
          <button type="button" class="lien-btn" (click)="second.set(true)">
            Volet par-dessus
          </button>
        </p>
        <ul class="w-liste">
          @for (rang of rangs; track rang) {
            <li class="w-ligne">
              <div>
                <b>Versement {{ rang }}</b>
              </div>
              <b class="w-montant">12 450 000 <small>FCFA</small></b>
            </li>
          }
        </ul>
        <footer class="t-pied">
          <button type="button" class="w-btn" (click)="volet.quitter()">Annuler</button>
          <button type="button" class="w-btn w-btn-or" (click)="demander()">
            Cotiser 15 000 FCFA
          </button>
        </footer>
        @if (second()) {
          <w-volet titre="Reçu n° 214" centre (ferme)="second.set(false)"
            >Versé le 12 mars 2026.</w-volet
          >
        }
      </w-volet>
    }
  `,
})
export class Volets {
  static readonly titre = 'Volets et dialogues';
  static readonly aide = 'Le volet pour voir ou saisir, le dialogue pour une question.';

  private readonly dialogues = inject(Dialogues);
  /**
   * Numbers 1 to 30, enough rows to make the panel scroll.
   */
  protected readonly rangs = Array.from({ length: 30 }, (_, rang) => rang + 1);
  protected readonly ouvert = signal(false);
  protected readonly second = signal(false);
  /**
   * Feeds three places at once: the checkbox, the subtitle and retenu on the panel.
   */
  protected readonly envoi = signal(false);
  /**
   * Kept by the page and not by the panel, so the step survives a closing that does not reset it.
   */
  protected readonly etape = signal(1);
  protected readonly reponse = signal('');
  protected readonly confirmation = signal<DemandeConfirmation | null>(null);

  /**
   * An arrow function, because the template hands it over as a value and this must still be the
   * page. The step is read before it is reset: from 2 it returns true and goes to 1; from 1 it
   * returns false and nothing changes.
   */
  protected readonly etapeAvant = () => {
    const reste = this.etape() > 1;
    this.etape.set(1);
    return reste;
  };

  /**
   * Called from the page and from inside the panel, so the question can also be seen above an open
   * panel.
   */
  protected async demander(): Promise<void> {
    const oui = await this.dialogues.demander({
      titre: 'Supprimer cette entrée ?',
      texte: 'Don « Famille Diagne » du 21/02/2026 : 100 000 FCFA sortira de la caisse.',
      bouton: 'Supprimer',
      danger: true,
    });
    this.reponse.set(oui ? 'Supprimée' : 'Gardée');
  }

  protected async motDePasse(): Promise<void> {
    const mdp = await this.dialogues.motDePasse({
      titre: 'Confirmez que c’est bien vous',
      bouton: 'Continuer',
    });
    // Shows the length and not the password: six letters give « 6 signes ». Null and an empty
    // string both count as no password.
    this.reponse.set(mdp ? `${mdp.length} signes` : 'Aucun mot de passe');
  }

  protected confirmer(): void {
    // Local to this call, so each opening starts again at zero and fails once.
    let essais = 0;
    this.confirmation.set({
      titre: 'Désactiver ce membre ?',
      texte: 'Il ne pourra plus se connecter ; ses versements restent.',
      bouton: 'Désactiver',
      danger: true,
      ok: async () => {
        await new Promise((finir) => setTimeout(finir, 400));
        // The first try waits 400 ms and rejects with a code; the second sees 1 and resolves. This
        // lets both the error and the success be seen in one dialogue.
        if (essais++ === 0) throw Object.assign(new Error(), { code: 'permission-denied' });
      },
    });
  }
}
