import { Component, ElementRef, Injector, afterNextRender, inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { reessayer } from '@commun/donnees/ecritures-argent';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { MODE_VIREMENT } from '@commun/regles/argent/moyens-paiement';
import { MOTIF_RECU_MAX, type Recu, phraseRecu } from '@commun/regles/argent/recus';
import { type ReponseRecu, SourceRecus } from '../../partage/recus-suivis';
import { Plateforme } from '../../plateforme/plateforme';

/** Les reçus que la personne confirme ou conteste, un par carte. */
@Component({
  selector: 'w-recus-a-confirmer',
  imports: [Icone, TempsDeVoir],
  templateUrl: './recus-a-confirmer.html',
  styleUrl: './recus-a-confirmer.css',
})
export class RecusAConfirmer {
  private readonly source = inject(SourceRecus);
  private readonly plateforme = inject(Plateforme);
  private readonly injector = inject(Injector);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  protected readonly horsLigne = inject(ClientDonnees).horsLigne;
  protected readonly recus = this.source.recusAConfirmer;
  /** Le reçu dont on écrit la contestation. */
  protected readonly contester = signal<string | null>(null);
  protected readonly motif = signal('');
  private readonly reponse = new ActionEnCours((erreur) => this.plateforme.erreur(erreur));
  protected readonly envoi = this.reponse.enCours;

  protected readonly virement = MODE_VIREMENT;
  protected readonly motifMax = MOTIF_RECU_MAX;

  protected texte(recu: Recu): string {
    return phraseRecu(recu, this.source.debutAnnee?.() ?? 0);
  }

  protected ouvrir(id: string): void {
    this.motif.set('');
    this.contester.set(id);
    // Le bouton touché a disparu : la saisie commence tout de suite.
    const viser = () => this.hote.querySelector('textarea')?.focus();
    afterNextRender(viser, { injector: this.injector });
  }

  protected saisir({ target }: Event): void {
    this.motif.set((target as HTMLTextAreaElement).value);
  }

  protected async repondre({ id, numero }: Recu, reponse: ReponseRecu): Promise<void> {
    const conteste = reponse === 'conteste';
    await this.reponse.faire(async () => {
      const motif = conteste ? this.motif().trim() : '';
      // Sans réponse, la sienne a pu arriver : la redire ne change rien, et le serveur le confirme.
      await reessayer(() => this.source.repondreRecu(id, reponse, motif));
      // Une contestation commencée pour un autre reçu reste à finir.
      if (this.contester() === id) this.contester.set(null);
      this.plateforme.succes(
        conteste
          ? `Reçu n° ${numero} contesté : l'administrateur est prévenu`
          : `Reçu n° ${numero} confirmé, merci`,
      );
    }, 'Envoi impossible : réessayez');
  }
}
