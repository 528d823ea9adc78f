import { DestroyRef, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { AvisCourant } from '@commun/kit/avis';
import type { Paiement } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { DecisionPaiement } from '../../etat/gestion/paiements-a-verifier';
import type { QuestionArgent } from './meme-argent';

/** Le temps qu'un paiement décidé garde sa place, et dise sa décision. */
const DECISION_LUE_MS = 2_000;

/** Valider ou refuser un paiement, et dire ce qu'il en est advenu. */
export class DecisionsPaiements {
  private readonly k = inject(ClientDonnees);
  private readonly g = inject(EspaceGestion);
  private readonly avis = inject(AvisCourant);
  private readonly _enCours = signal<ReadonlySet<string>>(new Set());
  /** Ids des paiements dont la décision part. */
  readonly enCours = this._enCours.asReadonly();

  private readonly fin = inject(DestroyRef);
  private readonly questions = signal<readonly QuestionArgent[]>([]);
  /** À poser par l'écran, avec `<w-meme-argent>` ; les autres attendent leur tour. */
  readonly question = computed(() => this.questions()[0]);

  constructor() {
    this.fin.onDestroy(() => this.questions().forEach(({ repondre }) => repondre(null)));
  }

  /** « Validé », « Refusé » ; vide tant que rien n'est décidé d'ici. */
  issue({ id }: Paiement): string {
    const decision = this.g.paiements.decisions().get(id);
    return decision ? { valider: 'Validé', refuser: 'Refusé' }[decision] : '';
  }

  /** Vrai quand le serveur a pris cette décision, ou l'avait déjà. */
  async decider(paiement: Paiement, action: DecisionPaiement, motif = ''): Promise<boolean> {
    const { id, membreNom } = paiement;
    if (this._enCours().has(id) || this.g.lectureSeule()) return false;
    this._enCours.update((ids) => new Set(ids).add(id));
    // Dès maintenant : la liste apprend parfois la décision avant cette réponse.
    const laisserPartir = this.g.paiements.tenir(paiement);
    try {
      const recu = await this.envoyer(paiement, action, motif);
      if (!recu) {
        laisserPartir();
        return false;
      }
      const { message } = recu;
      const fait =
        action === 'valider'
          ? `Paiement de ${membreNom || 'ce membre'} validé`
          : 'Paiement refusé : le membre est prévenu';
      this.avis.succes(message || fait);
      this.g.noterPaiementDecide(id, action);
      setTimeout(laisserPartir, DECISION_LUE_MS);
      return true;
    } catch (cause) {
      laisserPartir();
      const reseau = 'Pas de connexion au serveur : réessayez';
      this.avis.erreur(texteErreurAppel(cause, { reseau, autre: 'Action impossible' }));
      return false;
    } finally {
      this._enCours.update((ids) => new Set([...ids].filter((autre) => autre !== id)));
    }
  }

  /** Rien quand le responsable renonce : un don noté depuis est peut-être ce même argent. */
  private async envoyer(paiement: Paiement, action: DecisionPaiement, motif: string) {
    const { id, type } = paiement;
    const demande =
      action === 'valider' && type === 'evenement' && (await this.k.sait('meme-argent'));
    if (!demande) return this.g.decidePaiementWave(id, action, motif);
    const autres: string[] = [];
    for (;;) {
      const recu = await this.g.decidePaiementWave(id, action, motif, { autres });
      const don = recu.memeArgent;
      if (!don) return recu;
      const meme = await this.demander({ paiement, don });
      if (meme === null) return null;
      if (meme) return this.g.decidePaiementWave(id, action, motif, { don: don.id });
      autres.push(don.id);
    }
  }

  private async demander(question: Omit<QuestionArgent, 'repondre'>): Promise<boolean | null> {
    // L'écran est quitté : personne ne répondrait.
    if (this.fin.destroyed) return null;
    const meme = await new Promise<boolean | null>((repondre) =>
      this.questions.update((autres) => [...autres, { ...question, repondre }]),
    );
    this.questions.update((autres) => autres.slice(1));
    return meme;
  }
}
