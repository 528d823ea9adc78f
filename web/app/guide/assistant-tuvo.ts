import { computed, signal } from '@angular/core';
import type { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import type { EtatAssistant, TourTuvo } from '@commun/regles/tuvo/actions';
import type { PropositionTuvo } from './proposition-tuvo';
import { nettoyerPropositions } from './nettoyer-propositions';

export const MAX_MESSAGE_TUVO = 500;
const TOURS_HISTORIQUE = 8;
const LONGUEUR_TOUR = 1_200;
const ETAT_MS = 5 * 60_000;
/** Passé ce temps, la réponse est perdue : la personne doit pouvoir redemander. */
const DELAI_MS = 60_000;

const ECHEC = {
  reseau: 'Pas de connexion au serveur : réessayez.',
  autre: 'Tuvo ne répond pas pour le moment : réessayez.',
};

/** Un tour de parole. */
export interface MessageTuvo extends TourTuvo {
  id: number;
  /** Dit à voix haute, ou réponse à une question qui l'était. */
  voix?: boolean;
  propositions?: readonly PropositionTuvo[];
  /** Le texte dit pourquoi la réponse manque. */
  erreur?: true;
}

/** L'assistant d'un groupe : un autre groupe a le sien, et ce qui arrive ici trop tard y reste. */
export class AssistantTuvo {
  private readonly serveur: Pick<FonctionsServeur, 'lire'>;
  private readonly groupeId: string;
  private readonly numeroter: () => number;

  private readonly _etat = signal<EtatAssistant | null>(null);
  readonly etat = this._etat.asReadonly();
  private etatLe = 0;
  private readonly _conversation = signal<readonly MessageTuvo[]>([]);
  readonly conversation = this._conversation.asReadonly();
  /** La question qui attend sa réponse. */
  private readonly question = signal<MessageTuvo | null>(null);
  readonly reflechit = computed(() => this.question() !== null);

  constructor(serveur: Pick<FonctionsServeur, 'lire'>, groupeId: string, numeroter: () => number) {
    this.serveur = serveur;
    this.groupeId = groupeId;
    this.numeroter = numeroter;
  }

  async chargerEtat(sansAttendre = false): Promise<void> {
    if (!sansAttendre && this.etat() && Date.now() - this.etatLe < ETAT_MS) return;
    this.etatLe = Date.now();
    try {
      this._etat.set(await this.serveur.lire('tuvo-ia', 'etat', { groupeId: this.groupeId }));
    } catch {
      // Le prochain appel redemandera ; d'ici là, rien ne change à l'écran.
      this.etatLe = 0;
    }
  }

  /** Rend la réponse ; rien si la question n'est pas partie, ou si la conversation a recommencé. */
  async demander(
    texte: string,
    { voix = false, page = '' }: { voix?: boolean; page?: string },
  ): Promise<MessageTuvo | null> {
    const message = texte.trim().slice(0, MAX_MESSAGE_TUVO);
    if (!message || this.reflechit()) return null;
    const historique = this.historique();
    const question = this.ajouter({ role: 'user', texte: message, voix });
    this.question.set(question);
    const reponse = await this.repondre({ message, historique, page, ...(voix && { voix }) }, voix);
    if (this.question() !== question) return null;
    this.question.set(null);
    return this.ajouter(reponse);
  }

  private async repondre(
    demande: { message: string; historique: TourTuvo[]; page: string; voix?: true },
    voix: boolean,
  ): Promise<Omit<MessageTuvo, 'id'>> {
    const { groupeId } = this;
    try {
      const recu = await this.serveur.lire(
        'tuvo-ia',
        'demander',
        { groupeId, ...demande },
        { delai: DELAI_MS },
      );
      const reponse = typeof recu.texte === 'string' ? recu.texte : '';
      const propositions = nettoyerPropositions(recu.propositions);
      return { role: 'assistant', texte: reponse, voix, propositions };
    } catch (erreur) {
      // L'assistant n'est peut-être plus offert.
      void this.chargerEtat(true);
      return { role: 'assistant', texte: texteErreurAppel(erreur, ECHEC), erreur: true };
    }
  }

  /** Les derniers tours, le plus ancien d'abord. */
  private historique(): TourTuvo[] {
    return this.conversation()
      .filter(({ texte, erreur }) => !erreur && texte.trim())
      .slice(-TOURS_HISTORIQUE)
      .map(({ role, texte }) => ({ role, texte: texte.slice(0, LONGUEUR_TOUR) }));
  }

  /** La réponse attendue n'aurait plus sa question : elle ne s'y ajoutera pas. */
  recommencer(): void {
    this.question.set(null);
    this._conversation.set([]);
  }

  private ajouter(tour: Omit<MessageTuvo, 'id'>): MessageTuvo {
    const message = { id: this.numeroter(), ...tour };
    this._conversation.update((avant) => [...avant, message]);
    return message;
  }
}
