/*
 * Takes a name, checks it, and writes a new commission together with its journal line. The typed
 * name lives in a signal that is emptied only after a successful write, so a failure leaves it
 * ready for another try. A name whose write has not been confirmed is remembered apart, which lets
 * that retry pass the duplicate check. When the form was opened by the person, the field takes the
 * focus once it is really in the page.
 */
import {
  Component,
  ElementRef,
  afterEveryRender,
  booleanAttribute,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import { LONGUEUR_NOM } from '@commun/regles/textes/longueurs';
import { Valeur } from '@commun/kit/directives/valeur';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';

const REFUS = {
  'permission-denied': 'Action refusée : vos droits ne le permettent pas',
  autre: 'Création impossible',
};

/** Nommer une nouvelle commission. Le nom reste tant qu'elle n'est pas créée. */
@Component({
  selector: 'w-creer-commission',
  imports: [Valeur],
  template: `
    <form class="w-carte" (submit)="creer($event)">
      <h2>Créer une commission</h2>
      <div>
        <input
          #champ
          placeholder="Ex. Commission sociale"
          aria-label="Nom de la commission"
          [maxLength]="longueur"
          autocomplete="off"
          [disabled]="g.lectureSeule()"
          [(wValeur)]="nom"
          [attr.aria-invalid]="!!envoi.erreur() || null"
          [attr.aria-describedby]="envoi.erreur() ? 'cc-erreur' : null"
        />
        <button
          type="submit"
          class="w-btn w-btn-or"
          [disabled]="envoi.enCours() || g.lectureSeule()"
        >
          Créer
        </button>
      </div>
      @if (envoi.erreur(); as erreur) {
        <p id="cc-erreur" class="w-msg-champ" role="alert">{{ erreur }}</p>
      }
    </form>
  `,
  styles: `
    :host {
      display: block;
    }
    form > div {
      display: flex;
      gap: var(--e2);
    }
    input {
      flex: 1;
      min-width: 0;
    }
    @media (min-width: 768px) {
      form {
        display: grid;
        grid-template-columns: auto minmax(0, 1fr);
        align-items: center;
        column-gap: var(--e5);
      }
      h2 {
        margin: 0;
      }
      .w-msg-champ {
        grid-column: 2;
      }
    }
  `,
})
export class CreerCommission {
  /** Ouverte par la personne : elle vient taper un nom. */
  readonly arrivee = input(false, { transform: booleanAttribute });

  protected readonly longueur = LONGUEUR_NOM;
  protected readonly g = inject(EspaceGestion);
  private readonly ecritures = inject(EcrituresArgent);
  private readonly plateforme = inject(Plateforme);
  private readonly champ = viewChild.required<ElementRef<HTMLInputElement>>('champ');

  protected readonly nom = signal('');
  protected readonly envoi = new ActionEnCours();
  /** Le dernier nom resté sans réponse : la commission qui le porte est peut-être déjà celle-ci. */
  private sansReponse = '';

  /**
   * The callback runs after renders until it finds the field connected, then destroys itself. The
   * focus is therefore given once at most, and later renders do not pull it back while the person
   * is elsewhere. arrivee is read at that moment only.
   */
  constructor() {
    // Tant que la liste charge, la page ne montre pas encore ce formulaire : son champ attend d'y être.
    const venue = afterEveryRender(() => {
      const champ = this.champ().nativeElement;
      if (!champ.isConnected) return;
      venue.destroy();
      if (this.arrivee()) champ.focus();
    });
  }

  /**
   * The parameter envoi is the submit event; this.envoi is the running action.
   */
  protected async creer(envoi: Event): Promise<void> {
    envoi.preventDefault();
    // Pressing Enter can submit without the button, so the conditions are checked again here.
    if (!this.g.estGestion || this.g.lectureSeule() || this.envoi.enCours()) return;
    const nom = this.nom().trim();
    const groupeId = this.g.groupeId();
    const refus = this.refus(nom, groupeId);
    // Also wipes the message of the previous attempt, since an accepted name gives an empty
    // string.
    this.envoi.erreur.set(refus);
    if (refus || !groupeId) return;
    await this.envoi.faire(async () => {
      const texte = `Commission « ${nom} » créée`;
      const data = { createdAt: HEURE_SERVEUR, groupeId, nom };
      this.sansReponse = nom;
      // Le même nom garde son id jusqu'au succès : une réponse perdue n'en crée pas une seconde.
      await this.ecritures.creerSaisie(`commissions/${groupeId}`, nom, (nouvelId) => [
        { collection: 'commissions', id: nouvelId(), type: 'set', creer: true, data },
        ...this.g.ligneJournal('ajout', texte, { groupeId }),
      ]);
      // Reached only when the write succeeded; a throw above leaves the name remembered for the
      // retry.
      this.sansReponse = '';
      this.plateforme.succes(texte);
      // The field stays editable during the write. If « Sociale » was sent and « Santé » typed
      // meanwhile, « Santé » is kept.
      if (this.nom().trim() === nom) this.nom.set('');
    }, REFUS);
  }

  private refus(nom: string, groupeId: string | null): string {
    if (!nom) return 'Veuillez saisir le nom de la commission';
    if (!groupeId) return "Sélectionnez d'abord un groupe";
    const prise = this.g
      .commissions()
      ?.some((cm) => (cm.nom ?? '').toLowerCase() === nom.toLowerCase());
    // Duplicates ignore case, but the exemption does not: after an unanswered « Sociale », sending
    // « Sociale » again passes even if the list already shows it, while « sociale » is refused. A
    // list that is not there yet refuses nothing.
    return prise && nom !== this.sansReponse ? 'Cette commission existe déjà dans ce groupe' : '';
  }
}
