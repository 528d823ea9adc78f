import { type DestroyRef, Injectable, inject, signal } from '@angular/core';
import { AvisCourant } from './avis';

export interface Demande {
  titre: string;
  texte?: string;
  /** « Confirmer » sans précision. */
  bouton?: string;
  /** L'action ne se rattrape pas. */
  danger?: boolean;
}

export interface DemandeDialogue extends Demande {
  /** Le dialogue demande le mot de passe. */
  mdp?: boolean;
  resoudre: (oui: boolean, texte?: string) => void;
}

/**
 * Les questions d'une page. Chaque page fournit le sien et pose un `<w-boites />` :
 *
 *   providers: [Dialogues]
 *   if (await this.dialogues.demander({ titre: 'Supprimer ?', bouton: 'Supprimer', danger: true }))
 */
@Injectable()
export class Dialogues {
  private readonly avis = inject(AvisCourant);
  private readonly _confirmation = signal<DemandeDialogue | null>(null);

  private boites = 0;

  /** Un `<w-boites />` montre les questions tant qu'il vit. */
  montrer(fin: DestroyRef): void {
    this.boites++;
    fin.onDestroy(() => this.boites--);
  }

  /** La question ouverte ; une seule à la fois. */
  readonly confirmation = this._confirmation.asReadonly();

  /** Vrai quand la personne confirme ; faux si elle renonce ou si une autre question arrive. */
  async demander(demande: Demande): Promise<boolean> {
    return (await this.ouvrir(demande)).oui;
  }

  /** Le mot de passe tapé, ou rien. */
  async motDePasse(demande: Demande): Promise<string | null> {
    const { oui, texte } = await this.ouvrir({ ...demande, mdp: true });
    return oui && texte ? texte : null;
  }

  dire(texte: string, erreur = false): void {
    if (erreur) this.avis.erreur(texte, 5_000);
    else this.avis.succes(texte);
  }

  private ouvrir(
    demande: Omit<DemandeDialogue, 'resoudre'>,
  ): Promise<{ oui: boolean; texte: string }> {
    // Sans elles, la question attendrait pour toujours une réponse que personne ne peut donner.
    if (!this.boites) {
      throw new Error('Il manque <w-boites /> au gabarit de la page qui fournit ce Dialogues');
    }
    this._confirmation()?.resoudre(false);
    return new Promise((repondre) => {
      const question: DemandeDialogue = {
        ...demande,
        resoudre: (oui, texte = '') => {
          // Une réponse tardive ne ferme pas la question qui l'a remplacée.
          if (this._confirmation() === question) this._confirmation.set(null);
          repondre({ oui, texte });
        },
      };
      this._confirmation.set(question);
    });
  }
}
