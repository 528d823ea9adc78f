import { signal } from '@angular/core';
import { texteErreurAppel } from './texte-erreur';
import type { PhraseErreur } from './texte-erreur';

/** Ce qu'un échec donne à lire : la phrase de l'action, ou de quoi la tirer de sa cause. */
type Phrase = PhraseErreur | ((cause: unknown) => string);

/**
 * Une action à la fois, et sa phrase quand elle échoue :
 *
 *   protected readonly envoi = new ActionEnCours();
 *
 *   creer(): Promise<boolean> {
 *     return this.envoi.faire(async () => {
 *       const { code } = await this.serveur.agir('gestion', 'creer-groupe', this.saisie());
 *       this.fermer.emit(code);
 *     }, 'Création impossible');
 *   }
 *
 *   <button [disabled]="envoi.enCours()" (click)="creer()">…</button>
 *   @if (envoi.erreur(); as erreur) { <p role="alert">{{ erreur }}</p> }
 *
 * `action` part tout de suite, dans le geste : elle peut ouvrir une fenêtre (`ouvrirApres`). Elle
 * reçoit de quoi demander, après une attente, si elle n'a pas été lâchée.
 *
 * Un écran sans place pour `erreur` la fait dire ailleurs, une seule fois :
 *
 *   private readonly envoi = new ActionEnCours((texte) => this.plateforme.erreur(texte));
 */
export class ActionEnCours {
  private readonly _enCours = signal(false);
  private readonly _sujet = signal<string | null>(null);
  readonly enCours = this._enCours.asReadonly();
  /** La ligne de la liste que l'action concerne, quand l'écran la donne. */
  readonly sujet = this._sujet.asReadonly();
  /** La phrase du dernier échec ; l'écran la vide ou y met ce qui manque à la saisie. */
  readonly erreur = signal('');

  private tour = 0;
  private readonly dire: ((erreur: string) => void) | undefined;

  constructor(dire?: (erreur: string) => void) {
    this.dire = dire;
  }

  /** Vrai quand l'action a réussi ; faux si elle échoue, si une autre court, ou si elle est lâchée. */
  async faire(
    action: (encore: () => boolean) => unknown,
    phrase?: Phrase,
    sujet: string | null = null,
  ): Promise<boolean> {
    if (this._enCours()) return false;
    const tour = ++this.tour;
    this._enCours.set(true);
    this._sujet.set(sujet);
    this.erreur.set('');
    try {
      await action(() => tour === this.tour);
      return tour === this.tour;
    } catch (cause) {
      const defaut = estDefaut(cause);
      if (tour === this.tour) this.montrer(defaut ? null : cause, phrase);
      if (defaut) reportError(cause);
      return false;
    } finally {
      if (tour === this.tour) this.liberer();
    }
  }

  /** Le groupe, le compte ou le panneau a changé : ce qui court encore ne se montrera plus. */
  lacher(): void {
    this.tour++;
    this.liberer();
    this.erreur.set('');
  }

  private montrer(cause: unknown, phrase?: Phrase): void {
    const texte = typeof phrase === 'function' ? phrase(cause) : texteErreurAppel(cause, phrase);
    this.erreur.set(texte);
    this.dire?.(texte);
  }

  private liberer(): void {
    this._enCours.set(false);
    this._sujet.set(null);
  }
}

/** Une faute du programme : son texte n'apprend rien à la personne, et la phrase la cacherait. */
const estDefaut = (cause: unknown): boolean =>
  cause instanceof TypeError || cause instanceof ReferenceError || cause instanceof RangeError;
