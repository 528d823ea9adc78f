/*
 * Shows a confirmation dialog and the banner's messages side by side, all as fixed markup: no
 * button has a handler and no state is kept. The dialog sits in a 300 px frame, and the banner is
 * a bare element whose messages are laid out in a grid by the styles below.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * The transform on .pose makes it the containing block of its position: fixed descendants; without
 * it they would be placed against the window and cover the other sheets. The banner's messages are
 * handled the other way: position: static puts them back in the flow, one per grid row, and
 * translate: none cancels any shift that would move them off their row. The column is minmax(0,
 * 1fr) rather than 1fr so that it may become narrower than its content, which lets the long notice
 * wrap on a small screen.
 */
@Component({
  selector: 'g-annonces',
  imports: [Icone],
  // Le bandeau de l'application, montré ici sans ses services.
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  template: `
    <div class="pose demi">
      <div class="w-fond-flou">
        <div class="w-dialogue" role="alertdialog" aria-label="Supprimer cette entrée ?">
          <h2>Supprimer cette entrée ?</h2>
          <p>Don « Famille Diagne » du 21/02/2026 : 100 000 FCFA sortira de la caisse.</p>
          <footer>
            <button type="button" class="w-btn">Annuler</button
            ><button type="button" class="w-btn w-btn-danger">Supprimer</button>
          </footer>
        </div>
      </div>
    </div>
    <w-bandeau-plateforme class="demi">
      <div class="version hors">
        <w-icone nom="wifi-off" [taille]="16" /> Pas de connexion internet
      </div>
      <div class="version">
        <w-icone nom="refresh" [taille]="16" /> Nouvelle version
        <button type="button" class="w-btn">Mettre à jour</button
        ><button type="button" class="w-rond" aria-label="Plus tard">
          <w-icone nom="close" [taille]="16" />
        </button>
      </div>
      <div class="avis vu succes">
        <w-icone nom="coche" [taille]="16" /> Cotisation enregistrée — 15 000 FCFA
      </div>
      <div class="avis vu erreur">
        <svg
          width="16"
          height="16"
          viewBox="0 0 24 24"
          fill="none"
          stroke="currentColor"
          stroke-width="2"
          stroke-linejoin="round"
          aria-hidden="true"
        >
          <path d="M12 4 2.5 20h19L12 4ZM12 10v4.5M12 17.3v.01" />
        </svg>
        Le serveur ne répond pas : réessayez dans un instant
      </div>
      <div class="avis vu succes">
        <w-icone nom="coche" [taille]="16" />
        <span>
          Événement modifié — l'affiche n'a pas pu être enregistrée : réessayez par « Modifier »
        </span>
        <button type="button" class="w-btn">Prévenir les membres</button>
      </div>
      <div class="avis vu">Refaites le geste retour pour quitter Wonsara</div>
    </w-bandeau-plateforme>
  `,
  styles: `
    /* Un repère pour les éléments fixes : ils restent dans leur cadre. */
    .pose {
      position: relative;
      height: 300px;
      overflow: hidden;
      border-radius: 16px;
      background: var(--accent-soft);
      transform: translateZ(0);
    }
    w-bandeau-plateforme {
      display: grid;
      isolation: isolate;
      grid-template-columns: minmax(0, 1fr);
      gap: 12px;
      justify-items: start;
    }
    w-bandeau-plateforme :is(.version, .avis) {
      position: static;
      max-width: 100%;
      translate: none;
    }
  `,
})
export class Annonces {
  /**
   * Static, so a heading can be read from the class itself, before any instance exists.
   */
  static readonly titre = 'Dialogues et avis';
  static readonly aide = 'Le bouton dit l’action, jamais « OK ».';
}
