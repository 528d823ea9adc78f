import { InjectionToken, type Signal, computed, inject } from '@angular/core';
import type { Ecoute } from '@commun/donnees/ecoutes';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { signee } from '@commun/donnees/signataires';
import { type Recu, recusAConfirmerDe, recusContestesDe } from '@commun/regles/argent/recus';

export type ReponseRecu = 'confirme' | 'conteste';

/** Ce que l'espace ouvert donne à la demande de confirmation des reçus. */
export interface SourceRecus {
  recusAConfirmer: Signal<Recu[]>;
  repondreRecu: (recuId: string, reponse: ReponseRecu, motif?: string) => Promise<unknown>;
  debutAnnee?: Signal<number>;
}
export const SourceRecus = new InjectionToken<SourceRecus>('SourceRecus');

/** Les reçus que suit un espace, et ceux que la personne `uid` doit encore confirmer. */
export class RecusSuivis {
  private readonly serveur = inject(FonctionsServeur);

  readonly parId: Signal<ReadonlyMap<string, Recu>>;
  readonly contestes: Signal<Recu[]>;
  readonly aConfirmer: Signal<Recu[]>;

  /** `heure` décide des reçus échus. */
  constructor(recus: Pick<Ecoute<Recu>, 'docs'>, uid: string, heure: () => number) {
    const { docs } = signee(recus);
    this.parId = computed(() => new Map(docs()?.map((recu) => [String(recu.id), recu])));
    this.contestes = computed(() => recusContestesDe(dejaLa(docs())));
    this.aConfirmer = computed(() => recusAConfirmerDe(dejaLa(docs()), uid, heure()));
  }

  repondre(recuId: string, reponse: ReponseRecu, motif = ''): Promise<unknown> {
    return this.serveur.agir('recu', 'repondre', { recuId, reponse, motif });
  }
}
