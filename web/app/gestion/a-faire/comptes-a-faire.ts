/*
 * Derives what awaits the managers of the open group: notices, payments, loans, membership
 * requests, late fees and business charges. Listeners and shared lists feed computed values, and
 * optional features yield empty results when they are off. Counts that would be wrong with a list
 * missing wait for all their lists. The same sources also tell whether the picture is complete,
 * which error to show and what to retry, so a new count needs its list added there too.
 */
import { computed, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import {
  type Suivie,
  calculSur,
  dejaLa,
  estConnue,
  premiereErreur,
} from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { bilanPaiementsSuivis } from '@commun/regles/argent/decisions-paiement';
import { annoncePrevue } from '@commun/regles/evenements/evenements';
import type { AvisWonsara, CompteAilleurs } from '@commun/regles/groupe/elements-a-faire';
import { messagesVisibles } from '@commun/regles/messages/boite';
import { debutDuJour } from '@commun/regles/mois/mois';
import { chargesEnRetard } from '@commun/regles/perso/charges';
import { demandeMontantDe } from '@commun/regles/personnes/membres';
import { moisDus, statutCotisation } from '@commun/regles/personnes/statuts';
import { aTontinePropre } from '@commun/regles/tontine/liste';
import { nbEnRetardTontine } from '@commun/regles/tontine/ponctualite';
import { MesGroupes } from '../../partage/mes-groupes';
import { MDP_OUBLIES } from '../../etat/gestion/attentes';
import { suivrePretsEtTontines } from '../../etat/gestion/autres-mouvements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

const ids = (fiches: readonly { id: string }[]) => fiches.map(({ id }) => id);

/** Ce qui attend les responsables du groupe ouvert, compté sur ses listes. */
export class ComptesAFaire {
  private readonly k = inject(ClientDonnees);
  private readonly g = inject(EspaceGestion);
  private readonly mesGroupes = inject(MesGroupes);
  private readonly pretsGroupe = inject(PretsGroupe);
  private readonly tontinesGroupe = inject(TontinesGroupe);
  private readonly mdpOublies = inject(MDP_OUBLIES);

  /** Le jour, et non l'heure : rien ne se recompte à chaque minute. */
  private readonly jour = computed(() => debutDuJour(new Date(this.g.minute())).getTime());

  // ——— Les avis adressés à la personne

  private readonly avis = this.k.ecouterSelon(() =>
    this.g.estGestion
      ? {
          collection: 'rappels',
          filtres: [
            ['membreId', '==', this.g.uid],
            ['type', 'in', ['compte', 'wonsara']],
          ],
        }
      : null,
  );
  /**
   * Reads the minute on purpose, unlike the counts based on the day: which notices are visible is
   * worked out again as time passes.
   */
  private readonly avisValables = computed(() =>
    messagesVisibles(this.avis.docs(), this.g.minute()),
  );
  /**
   * The group name attached to the account comes before the notice's own, and the empty string
   * stands in when both are missing. The read mark becomes a strict boolean.
   */
  readonly comptesAilleurs = computed(() =>
    this.avisValables()
      .filter(({ type }) => type === 'compte')
      .map(({ id, compte, groupeNom, lu }): CompteAilleurs => ({
        id,
        groupeNom: compte?.groupeNom || groupeNom || '',
        code: compte?.code ?? '',
        lu: !!lu,
      })),
  );
  readonly avisWonsara = computed(() =>
    this.avisValables()
      .filter(({ type }) => type === 'wonsara')
      .map(({ id, titre = '', texte = '', lu }): AvisWonsara => ({ id, titre, texte, lu: !!lu })),
  );

  // ——— Le commerce d'une personne

  private readonly commerceId = computed(() =>
    this.g.estAdmin && this.g.fonctions().business ? this.g.groupeId() : null,
  );
  /**
   * Follows the same id as the operations below: when the person is not an administrator or the
   * feature is off, both requests are null.
   */
  private readonly commerce = this.k.ecouterFicheSelon(() => {
    const id = this.commerceId();
    return id ? { collection: 'business', id } : null;
  });
  /**
   * Limited to rent and salary operations, the ones used to decide whether a charge is late.
   */
  private readonly operations = this.k.ecouterSelon(() => {
    const id = this.commerceId();
    if (!id) return null;
    return {
      collection: 'operationsBusiness',
      filtres: [
        ['groupeId', '==', id],
        ['type', 'in', ['loyer', 'salaire']],
      ],
    };
  });
  // Sans les opérations, tout paraîtrait en retard.
  private readonly chargesConnues = calculSur(
    [this.commerce, this.operations],
    ([commerce], operations) => chargesEnRetard(commerce, operations, new Date(this.jour())),
  );
  /**
   * Other code gets a plain list here, while the unknown state stays in the private value above.
   */
  readonly charges = computed(() => dejaLa(this.chargesConnues()));

  // ——— Le groupe

  readonly paiements = computed(() => bilanPaiementsSuivis(this.g.wavesSuivis(), this.g.uid));
  /** Des paiements en ligne manquent aux comptes. */
  readonly aRapprocher = computed(() => dejaLa(this.g.paiements.ecarts.docs()).length > 0);
  readonly autresGroupes = this.mesGroupes.autres;
  readonly contestes = computed(() => ids(this.g.recusContestes()));
  readonly annoncees = computed(() => dejaLa(this.g.evenements()).filter(annoncePrevue));
  /**
   * A manager's own loan request is left out of their list, and with the feature off the result is
   * empty without reading the loans.
   */
  readonly prets = computed(() =>
    this.g.fonctions().prets
      ? ids(
          dejaLa(this.pretsGroupe.prets()).filter(
            ({ statut, membreId }) => statut === 'demande' && membreId !== this.g.uid,
          ),
        )
      : [],
  );
  readonly mdp = this.mdpOublies.nb;

  /**
   * The test is strict: a member whose active flag is missing is not treated as deactivated.
   * Deleted members are excluded, and anyone but an administrator gets an empty list.
   */
  private readonly desactives = computed(() =>
    this.g.estAdmin
      ? dejaLa(this.g.membresTous()).filter(({ actif, supprime }) => actif === false && !supprime)
      : [],
  );
  /**
   * Shares its base with the reactivations below; a member carrying both marks would appear in
   * both lists.
   */
  readonly adhesions = computed(() =>
    ids(this.desactives().filter(({ adhesionAttente }) => adhesionAttente)),
  );
  readonly reactivations = computed(() =>
    ids(this.desactives().filter(({ demandeReactivation }) => demandeReactivation)),
  );
  readonly demandes = computed(() => ids(dejaLa(this.g.membres()).filter(demandeMontantDe)));

  /** Sans les cotisations, tout le monde paraîtrait en retard. */
  private readonly retardCotisations = calculSur(
    [this.g.listes.membres, this.g.listes.cotisations],
    (membres, cotisations) => {
      // Built from the day signal, so lateness is recomputed when the day changes and not at each
      // tick of the minute.
      const jour = new Date(this.jour());
      const [exercice, groupe] = [this.g.anCot(), this.g.groupe()];
      // Sans montant à lui, un membre est en retard avant même le premier mois dû : rien à relancer.
      if (!moisDus(exercice, groupe, jour)) return 0;
      return membres.filter(
        (membre) => statutCotisation(membre, cotisations, exercice, groupe, jour) === 'en-retard',
      ).length;
    },
  );
  /** `null` : les retards du groupe sont ceux de ses cotisations. */
  private readonly retardTontine = calculSur(
    [this.g.listes.membres, this.tontinesGroupe],
    (membres, tontines) => {
      // Only members of the open list are passed on to the lateness count.
      const ids = membres.map(({ id }) => id);
      return aTontinePropre(tontines)
        ? nbEnRetardTontine(tontines, ids, new Date(this.jour()))
        : null;
    },
  );
  /**
   * Null and undefined differ here. Null means the group has no tontine of its own, so late fees
   * are counted instead; undefined means a list is still missing, and the result is 0 for now.
   * With 3 late in the tontine and 5 late in fees, the answer is 3.
   */
  readonly retard = computed(() => {
    const { membres, tontine } = this.g.fonctions();
    if (!membres || this.g.seul()) return 0;
    const retard = tontine ? this.retardTontine() : null;
    return (retard === null ? this.retardCotisations() : retard) ?? 0;
  });

  // ——— Ce que l'on sait

  private readonly sources = computed((): readonly Suivie[] => {
    // Optional lists join only when their feature is on. Were they always included, a list that is
    // never requested could keep the whole from being complete.
    const { fonctions, listes, paiements } = this.g;
    return [
      ...[listes.groupes, ...listes.essentielles, listes.membres, listes.recus],
      ...[
        paiements.enAttente,
        paiements.decides,
        paiements.ecarts,
        this.mesGroupes.suivie,
        this.avis,
      ],
      ...(this.mdpOublies.liste ? [this.mdpOublies.liste] : []),
      ...(fonctions().prets ? [this.pretsGroupe] : []),
      ...(fonctions().tontine ? [this.tontinesGroupe] : []),
      ...(this.commerceId() ? [this.commerce, this.operations] : []),
    ];
  });
  /** Toutes les listes ont répondu : ce qui manque n'existe plus. */
  readonly complet = computed(() => this.sources().every(estConnue));
  /**
   * Covers the same sources as the completeness test, so a failing list outside the active
   * features is not reported.
   */
  readonly erreur = computed(() => premiereErreur(this.sources()));

  reessayer(): void {
    // Retries each current source, not only the one whose error is shown, since several may have
    // failed together.
    for (const source of this.sources()) source.reessayer();
  }

  constructor() {
    // Called during construction, where injection is available.
    suivrePretsEtTontines();
  }
}
