import { computed, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Suivie } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { bilanPaiementsSuivis } from '@commun/regles/argent/decisions-paiement';
import type { Champs } from '@commun/regles/documents';
import type { MessageBoite } from '@commun/regles/enregistrements';
import { annoncePrevue } from '@commun/regles/evenements/evenements';
import type { AvisWonsara, CompteAilleurs } from '@commun/regles/groupe/elements-a-faire';
import { messagesVisibles } from '@commun/regles/messages/boite';
import { debutDuJour } from '@commun/regles/mois/mois';
import type { ProfilBusiness } from '@commun/regles/perso/business';
import { chargesEnRetard } from '@commun/regles/perso/charges';
import type { OperationBusiness } from '@commun/regles/perso/operations';
import { demandeMontantDe } from '@commun/regles/personnes/membres';
import { statutCotisation } from '@commun/regles/personnes/statuts';
import { aTontinePropre } from '@commun/regles/tontine/liste';
import { nbEnRetardTontine } from '@commun/regles/tontine/ponctualite';
import { MesGroupes } from '../../partage/mes-groupes';
import { MDP_OUBLIES } from '../../etat/gestion/attentes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

type Avis = MessageBoite & { compte?: { groupeNom?: string; code?: string } | null };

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

  private readonly avis = this.k.ecouterSelon<Avis>(() =>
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
  private readonly avisValables = computed(() =>
    messagesVisibles(this.avis.docs(), this.g.minute()),
  );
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
  private readonly commerce = this.k.ecouterDocSelon<ProfilBusiness & Champs>(() => {
    const id = this.commerceId();
    return id ? { collection: 'business', id } : null;
  });
  private readonly operations = this.k.ecouterSelon<OperationBusiness>(() => {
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
  readonly charges = computed(() => {
    if (!this.commerceId()) return [];
    // Refusée, la liste est vide : tout paraîtrait en retard.
    const operations = this.operations.erreur() ? null : this.operations.docs();
    return chargesEnRetard(this.commerce(), operations, new Date(this.jour()));
  });

  // ——— Le groupe

  readonly paiements = computed(() => bilanPaiementsSuivis(this.g.wavesSuivis(), this.g.uid));
  readonly autresGroupes = this.mesGroupes.autres;
  readonly contestes = computed(() => this.g.recusContestes().length);
  readonly annoncees = computed(() => (this.g.evenements() ?? []).filter(annoncePrevue));
  readonly prets = computed(() =>
    this.g.fonctions().prets
      ? this.pretsGroupe
          .prets()
          .filter(({ statut, membreId }) => statut === 'demande' && membreId !== this.g.uid).length
      : 0,
  );
  readonly mdp = this.mdpOublies.nb;

  private readonly desactives = computed(() =>
    this.g.estAdmin
      ? (this.g.membresTous() ?? []).filter(({ actif, supprime }) => actif === false && !supprime)
      : [],
  );
  readonly adhesions = computed(
    () => this.desactives().filter(({ adhesionAttente }) => adhesionAttente).length,
  );
  readonly reactivations = computed(
    () => this.desactives().filter(({ demandeReactivation }) => demandeReactivation).length,
  );
  readonly demandes = computed(() => (this.g.membres() ?? []).filter(demandeMontantDe).length);

  /**
   * Les administrateurs cotisent aussi, et leur liste arrive après les autres : compté sans eux, puis
   * avec, un retard déjà lu redeviendrait nouveau à chaque ouverture.
   */
  private readonly adminsConnus = computed(
    () => !this.g.groupe()?.clientUid || !!this.g.listes.admins.docs(),
  );
  readonly retard = computed(() => {
    if (!this.adminsConnus()) return 0;
    const [membres, cotisations] = [this.g.membres(), this.g.cotisations()];
    // Sans les cotisations, tout le monde paraîtrait en retard ; refusées, elles sont vides.
    const connues = cotisations && !this.g.listes.cotisations.erreur();
    if (!membres || !connues || !this.g.fonctions().membres) return 0;
    const jour = new Date(this.jour());
    if (this.g.fonctions().tontine) {
      const tontines = this.tontinesGroupe.tontines();
      if (!tontines || this.tontinesGroupe.erreur()) return 0;
      if (aTontinePropre(tontines)) {
        return nbEnRetardTontine(
          tontines,
          membres.map(({ id }) => id),
          jour,
        );
      }
    }
    const [exercice, groupe] = [this.g.anCot(), this.g.groupe()];
    return membres.filter(
      (membre) => statutCotisation(membre, cotisations, exercice, groupe, jour) === 'en-retard',
    ).length;
  });

  /** Toutes les listes ont répondu : ce qui manque n'existe plus. */
  readonly complet = computed(() => {
    const { fonctions, listes, paiements } = this.g;
    const suivies: Suivie[] = [listes.recus, paiements.enAttente, this.avis];
    if (fonctions().prets) suivies.push(this.pretsGroupe);
    if (fonctions().tontine) suivies.push(this.tontinesGroupe);
    if (this.commerceId()) suivies.push(this.operations);
    return (
      this.g.pret() &&
      !this.g.erreur() &&
      !!this.mesGroupes.liste() &&
      this.adminsConnus() &&
      (!this.commerceId() || this.commerce() !== undefined) &&
      suivies.every(({ docs, erreur }) => docs() && !erreur())
    );
  });

  constructor() {
    const si = (fonction: 'prets' | 'tontine') => () =>
      this.g.fonctions()[fonction] ? this.g.groupeId() : null;
    this.pretsGroupe.suivre(si('prets'));
    this.tontinesGroupe.suivre(si('tontine'));
  }
}
