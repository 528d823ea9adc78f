import { inject } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { AssistantTuvo, type MessageTuvo } from './assistant-tuvo';
import { contenuFusionne } from './contenu-fusionne';
import { OreilleTuvo } from './oreille-tuvo';
import type { ContenuTuvo, IdAide } from './pages-tuvo';
import { VoixTuvo } from './voix-tuvo';

/** Ce que la suite demande au guide qui la charge. */
interface Guide {
  voixClavier: boolean;
  readonly champVoulu: { set(voulu: boolean): void };
  aide(): IdAide | null;
  contenu(): ContenuTuvo;
  feuille(): unknown;
  ouvrirFeuille(): void;
  panneauVoix(): boolean;
  ecoute(): boolean;
  demander(texte: string, options: { voix?: boolean; page?: string }): Promise<MessageTuvo | null>;
}

/** Ce que le guide charge après la page : ses textes, sa voix, son oreille, et l'assistant. */
export class SuiteTuvo {
  private readonly serveur = inject(FonctionsServeur);
  private readonly guide: Guide;
  /** Le numéro du dernier tour de parole, toutes conversations confondues. */
  private numero = 0;

  readonly voix = new VoixTuvo();
  readonly oreille: OreilleTuvo;

  constructor(guide: Guide) {
    this.guide = guide;
    this.oreille = new OreilleTuvo({
      taire: () => this.voix.taire(),
      demander: (texte) => void this.demanderParVoix(texte),
      versLeClavier: () => {
        guide.voixClavier = true;
        guide.champVoulu.set(true);
      },
      versLeChamp: () => {
        if (guide.panneauVoix()) guide.ouvrirFeuille();
        guide.champVoulu.set(!!guide.feuille());
      },
    });
  }

  contenu(plateforme: unknown): ContenuTuvo {
    return contenuFusionne(plateforme);
  }

  assistantDe(groupeId: string): AssistantTuvo {
    return new AssistantTuvo(this.serveur, groupeId, () => ++this.numero);
  }

  private async demanderParVoix(texte: string): Promise<void> {
    const { guide } = this;
    const aide = guide.aide();
    const page = (aide && guide.contenu().pages[aide]?.nom) ?? '';
    const reponse = await guide.demander(texte, { voix: true, page });
    const montree = guide.feuille() || guide.panneauVoix();
    // La personne a repris la parole : le micro entendrait la réponse.
    if (reponse && !reponse.erreur && montree && !guide.ecoute()) this.voix.parler(reponse.texte);
  }
}
