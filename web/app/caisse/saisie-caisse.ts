import { DestroyRef, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcrituresArgent, SAISIE_PRECEDENTE } from '@commun/donnees/ecritures-argent';
import { ECRITURE_IMPOSSIBLE, texteErreurAppel } from '@commun/donnees/texte-erreur';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import type { ChampsDe, Ecriture } from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import { autresListesCaisse, caisseDuGroupe } from '../etat/gestion/autres-mouvements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { Plateforme } from '../plateforme/plateforme';

const ERREUR_MS = 4_000;

/** Ce que partagent les volets d'une dépense et d'une entrée : la caisse, l'envoi et ce qui l'empêche. */
export class SaisieCaisse {
  private readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly k = inject(ClientDonnees);
  private readonly plateforme = inject(Plateforme);
  private readonly fin = inject(DestroyRef);
  private readonly autresListes = autresListesCaisse();

  /** `undefined` tant qu'une de ses listes manque. */
  private readonly caisse = caisseDuGroupe();
  /** Celles que le serveur refuse. */
  private readonly refusees = computed(() =>
    [...this.g.listes.essentielles, ...this.autresListes].filter((liste) => liste.erreur()),
  );
  readonly refusee = computed(() => this.refusees().length > 0);

  private readonly _erreur = signal('');
  readonly erreur = this._erreur.asReadonly();
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    this.fin.onDestroy(() => clearTimeout(this.minuteur));
  }

  /** La caisse une fois `mouvement` enregistré ; `undefined` tant qu'elle n'est pas connue. */
  caisseApres(mouvement: number): number | undefined {
    const caisse = this.caisse();
    return caisse === undefined ? undefined : caisse - this.dejaCompte() + mouvement;
  }

  /** Ce qu'on n'en sait pas n'est jamais un zéro. */
  texteCaisseApres(mouvement: number): string {
    const apres = this.caisseApres(mouvement);
    if (apres !== undefined) return formatMontant(apres);
    return this.refusee() ? 'Chargement impossible' : 'Chargement…';
  }

  /** Ce que les listes comptent déjà de la saisie envoyée d'ici. */
  private dejaCompte(): number {
    const id = this.argent.envoyee(this)?.id;
    const siens = (fiches: readonly { id: string; montant?: number }[] | undefined) =>
      sommeMontants(fiches?.filter((fiche) => fiche.id === id));
    return siens(this.g.entrees()) - siens(this.g.depenses());
  }

  redemander(): void {
    for (const liste of this.refusees()) liste.reessayer();
  }

  /** Le groupe où écrire ; rien, et l'écran dit pourquoi, quand cette personne ne le peut pas. */
  groupePermis(): string | null {
    const groupeId = this.g.groupeId();
    if (this.g.lectureSeuleRole) this.dire("Action réservée à l'administrateur ou au trésorier");
    else if (!groupeId) this.dire("Choisissez d'abord un groupe");
    else return groupeId;
    return null;
  }

  /**
   * Vrai quand la fiche est au serveur, une seule fois ; sinon l'écran dit ce qui s'est passé.
   * `journal` la raconte, dans le même lot ; `ensuite` prévient, dès que l'on sait la fiche enregistrée.
   */
  async enregistrer<C extends 'depenses' | 'entrees'>(
    collection: C,
    groupeId: string,
    saisi: ChampsDe<C>,
    journal: string,
    { auteur, ensuite }: { auteur?: ChampsDe<C>; ensuite?: () => void } = {},
  ): Promise<boolean> {
    this.dire('');
    const data = { createdAt: HEURE_SERVEUR, groupeId, ...saisi, ...auteur };
    const operations = (nouvelId: () => string): Ecriture[] => [
      { collection, id: nouvelId(), type: 'set', creer: true, data },
      ...this.g.ligneJournal('ajout', journal, { groupeId }),
    ];
    try {
      const emploi = `${collection}/${groupeId}`;
      await this.argent.creerSaisie(emploi, saisi, operations, this, ensuite);
      if (this.partie()) this.plateforme.succes(`${journal}. C’est enregistré`);
      return true;
    } catch (cause) {
      const texte = texteErreurAppel(cause, ECRITURE_IMPOSSIBLE);
      if (this.partie()) this.plateforme.erreur(`${journal}. ${texte}`);
      // Celle-là change ce que la personne va faire : elle reste.
      else this.dire(texte, texte === SAISIE_PRECEDENTE ? Infinity : ERREUR_MS);
      return false;
    }
  }

  /** Elle a changé de page pendant l'envoi : l'issue se dit quand même, mais pas à un autre compte. */
  private partie(): boolean {
    return this.fin.destroyed && this.k.session()?.uid === this.g.uid;
  }

  dire(texte: string, duree = ERREUR_MS): void {
    clearTimeout(this.minuteur);
    this._erreur.set(texte);
    if (texte && duree < Infinity) this.minuteur = setTimeout(() => this._erreur.set(''), duree);
  }
}
