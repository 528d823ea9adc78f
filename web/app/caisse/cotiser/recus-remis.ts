/*
 * Creates the receipt for payments already recorded, and lets an administrator settle the
 * contested ones. `creerRecu` asks the server, falls back on the group's list when the call fails,
 * and returns a receipt ready to display. A decision takes two steps: `decider` places a request
 * in `confirmation`, and its `ok` callback sends the choice. The class calls `inject` while it is
 * being built, so it must be created in an injection context.
 */
import { computed, inject, signal, untracked } from '@angular/core';
import { pourCeCompte } from '@commun/donnees/ce-compte';
import { estPassager, reessayer } from '@commun/donnees/ecritures-argent';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import { formatMontant, lireMontant } from '@commun/regles/argent/montants';
import type { Recu } from '@commun/regles/argent/recus';
import type { Membre } from '@commun/regles/enregistrements';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { nomComplet } from '@commun/regles/personnes/noms';
import { estCarte } from '@commun/regles/personnes/statuts';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import type { Cotisant } from './cotisant';
import { messageErreur } from './message-erreur';
import type { LignePayee, RecuCree, Versement } from './versement';

export type DecisionRecu = 'annule' | 'maintenu';

/** Les reçus des versements remis en main propre : les créer, suivre et trancher les contestés. */
export class RecusRemis {
  private readonly serveur = inject(FonctionsServeur);
  private readonly pourCeCompte = pourCeCompte();
  private readonly plateforme = inject(Plateforme);
  private readonly g: EspaceGestion;
  private readonly c: Cotisant;

  readonly recuCree = signal<RecuCree | null>(null);
  readonly confirmation = signal<DemandeConfirmation | null>(null);

  constructor(g: EspaceGestion, cotisant: Cotisant) {
    this.g = g;
    this.c = cotisant;
  }

  /** Le reçu créé, tel que le membre y répond. */
  readonly recuDirect = computed(() => this.g.recusParId().get(this.recuCree()?.id ?? ''));
  /**
   * A family receipt is listed for its payer and also for each member who has a line on it.
   */
  readonly contestes = computed(() => {
    const id = String(this.c.m()?.id);
    return this.g
      .recusContestes()
      .filter((r) => String(r.membreId) === id || r.lignes?.some((l) => String(l.membreId) === id));
  });

  /**
   * Nobody gets a receipt from their own account. An absent `actif` counts as active, since
   * `false` alone excludes, and the person must still be among the group's members.
   */
  recevable(p: Membre | null | undefined): boolean {
    return (
      !!p &&
      this.g.fonctions().recus &&
      String(p.id) !== this.g.uid &&
      p.actif !== false &&
      !p.supprime &&
      this.c.tous().some(({ id }) => String(id) === String(p.id))
    );
  }

  /** `null` : il n'y en aura pas. `undefined` : le serveur n'a pas répondu, il se redemandera. */
  async creerRecu(
    { payeur, groupeDuRecu: groupeId }: Versement,
    lignes: readonly LignePayee[],
  ): Promise<RecuCree | null | undefined> {
    const membreId = String(payeur.id);
    // The order is kept from the lines, and `dejaCree` looks up the first id.
    const cotisationIds = lignes.map(({ id }) => id);
    const donnees = { groupeId, membreId, cotisationIds };
    let recu: { id: string; numero: number; total: number };
    // Un mois annulé puis payé de nouveau a le même id : la réponse d'avant lui donnerait l'ancien reçu.
    this.serveur.oublier('recu', 'creer');
    try {
      // Les mêmes versements donnent le même reçu : le redemander n'en crée pas un second.
      recu = await reessayer(() =>
        this.pourCeCompte(() => this.serveur.agir('recu', 'creer', donnees)),
      );
    } catch (cause) {
      // The list is consulted before the error is judged: a receipt already attached to the
      // payment wins over any failure, passing or final.
      const existant = this.dejaCree(cotisationIds);
      if (!existant) {
        // A passing failure stays silent and returns `undefined` so that the caller can try again;
        // a final one is announced and returns `null`.
        if (estPassager(cause)) return undefined;
        this.plateforme.erreur(
          `Versement enregistré, mais le reçu n'a pas pu être créé : ${messageErreur(cause)}`,
        );
        return null;
      }
      recu = existant;
    }
    // Lines are built from the saved records, and the payment mode is taken from the first of
    // them.
    return {
      id: recu.id,
      numero: recu.numero,
      total: recu.total,
      mode: lignes[0]?.fiche.type ?? '',
      destinataire: payeur,
      creeMs: heureJuste(),
      lignes: lignes.map(({ id, p, fiche }) => ({
        cotisationId: id,
        membreId: String(p.id),
        nom: nomComplet(p),
        mois: fiche.mois,
        nature: estCarte(fiche) ? 'carte' : 'mensuelle',
        date: fiche.date,
        montant: lireMontant(fiche.montant),
      })),
    };
  }

  /** Le reçu que ces versements portent déjà dans la liste du groupe : seule sa réponse s'est perdue. */
  private dejaCree(ids: readonly string[]): { id: string; numero: number; total: number } | null {
    // Read without tracking, so that an effect leading here doesn't run again whenever these lists
    // change.
    return (
      untracked(() => {
        // The first payment speaks for all of them, as they were sent for one receipt. If its
        // record or its receipt isn't in the lists, the result is `null`.
        const recuId = this.g.cotisations()?.find(({ id }) => id === ids[0])?.recuId;
        const recu = this.g.recusParId().get(recuId ?? '');
        return recu && { ...recu, numero: Number(recu.numero), total: lireMontant(recu.total) };
      }) ?? null
    );
  }

  /** Demande confirmation ; réservé à un administrateur. */
  decider(recu: Recu, decision: DecisionRecu): void {
    // Anyone else, or a read-only session, gets no dialog and no message.
    if (!this.g.estAdmin || this.g.lectureSeule()) return;
    // Nothing reaches the server until the dialog runs this callback.
    const ok = () => this.envoyerDecision(recu, decision);
    this.confirmation.set(
      decision === 'annule'
        ? {
            titre: `Annuler les versements du reçu n° ${recu.numero} ?`,
            texte: `${formatMontant(recu.total)} sortent de la caisse et des totaux. Le membre a contesté ce reçu.`,
            bouton: 'Annuler les versements',
            danger: true,
            ok,
          }
        : {
            titre: `Maintenir le reçu n° ${recu.numero} ?`,
            texte: 'Les versements restent comptés. La décision est notée au journal.',
            bouton: 'Maintenir',
            ok,
          },
    );
  }

  async envoyerDecision({ id: recuId, numero }: Recu, decision: DecisionRecu): Promise<void> {
    // Awaited before the success message: if the server refuses, the error goes to the caller and
    // no success is announced.
    await this.serveur.agir('recu', 'decider', { recuId, decision });
    this.plateforme.succes(
      decision === 'annule'
        ? `Reçu n° ${numero} : versements annulés`
        : `Reçu n° ${numero} maintenu`,
    );
  }
}
