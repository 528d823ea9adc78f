import { computed, inject, signal } from '@angular/core';
import type { Ecoute } from '@commun/donnees/ecoutes';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { signee } from '@commun/donnees/signataires';
import type { Retour } from '@commun/regles/actions';
import type { DonsReconnus } from '@commun/regles/argent/actions';
import {
  DUREE_SUIVI_PAIEMENT_MS,
  aVerifierPar,
  paiementsSuivis,
} from '@commun/regles/argent/paiements-suivis';
import { type Filtre, msHorodatage } from '@commun/regles/documents';
import type { Paiement } from '@commun/regles/enregistrements';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { debutDuJour } from '@commun/regles/mois/mois';
import type { CompteGerant } from './compte-gerant';
import type { GroupeOuvert } from './groupe-ouvert';

/** Ce que le serveur accepte en un appel. */
const VUS_PAR_APPEL = 50;
const TYPES: Filtre<'type'> = ['type', 'in', ['cotisation', 'evenement', 'tontine']];

export type DecisionPaiement = 'valider' | 'refuser';

/** Les paiements par lien du groupe, que ses responsables vérifient. */
export class PaiementsAVerifier {
  private readonly serveur = inject(FonctionsServeur);
  private readonly compte: CompteGerant;
  private readonly groupe: GroupeOuvert;

  /** Ce qui attend une décision ; `erreur` dit pourquoi la liste manque. */
  readonly enAttente: Ecoute<Paiement>;
  /** Ceux des trois derniers jours. */
  readonly decides: Ecoute<Paiement>;
  /** L'argent reçu que les comptes du groupe n'ont pas pu prendre. */
  readonly ecarts: Ecoute<Paiement>;
  private readonly heure: () => number;

  /** Ceux qu'on décide ici, tels qu'ils étaient : parti, un paiement ferait glisser le suivant sous le doigt. */
  private readonly tenus = signal<ReadonlyMap<string, Paiement>>(new Map());
  /** Les plus anciens d'abord. */
  readonly aVerifier = computed(() => {
    const tenus = this.tenus();
    const ici = [...tenus.values()].filter(({ groupeId }) => groupeId === this.groupe.id());
    const autres = this.aLui(this.enAttente.docs()).filter(({ id }) => !tenus.has(id));
    return [...autres, ...ici].sort((a, b) => msHorodatage(a.creeLe) - msHorodatage(b.creeLe));
  });
  /** Ce qu'on a décidé ici, et la fiche de ce paiement à ce moment. */
  private readonly _decisions = signal<
    ReadonlyMap<string, { decision: DecisionPaiement; fiche: Paiement | undefined }>
  >(new Map());
  /** Ceux dont le changement n'est pas encore revenu : changée, une fiche qui attend attend de nouveau. */
  private readonly enRoute = computed(() => {
    const decisions = this._decisions();
    const memes = this.enAttente.docs()?.filter((p) => decisions.get(p.id)?.fiche === p);
    return new Set(memes?.map(({ id }) => id));
  });
  /** Ce qu'on vient d'en décider ici, par paiement. */
  readonly decisions = computed(
    () =>
      new Map(
        [...this._decisions()]
          .filter(([id]) => this.tenus().has(id) || this.enRoute().has(id))
          .map(([id, { decision }]) => [id, decision]),
      ),
  );
  readonly aValider = computed(() =>
    this.aVerifier().filter(({ id }) => this.tenus().has(id) || !this.enRoute().has(id)),
  );
  /** Avec ceux des trois derniers jours, le nouveau d'abord. */
  readonly suivis = computed(() =>
    paiementsSuivis(
      this.aVerifier(),
      this.aLui(this.decides.docs()),
      this.compte.uid,
      this.heure(),
    ),
  );

  constructor(compte: CompteGerant, groupe: GroupeOuvert, heure: () => number) {
    this.compte = compte;
    this.groupe = groupe;
    this.heure = heure;
    const gere = () => compte.estGestion;
    this.enAttente = groupe.suivre('paiements', gere, () => [
      TYPES,
      ['statut', '==', 'en_attente'],
    ]);
    // Le jour d'ouverture, pas l'heure du moment : la liste se redemanderait à chaque minute, et sa
    // copie hors ligne ne resservirait jamais. `suivis` compte les 72 heures.
    const decides = groupe.suivre('paiements', gere, () => {
      const depuis = debutDuJour(new Date(heureJuste() - DUREE_SUIVI_PAIEMENT_MS)).getTime();
      return [TYPES, ['verification.leMs', '>=', depuis]];
    });
    this.ecarts = groupe.suivre('paiements', gere, () => [['ecart.montant', '>=', 0]]);
    this.decides = signee(decides);
  }

  /** Il garde sa place dans les listes ; rend de quoi le laisser partir. */
  tenir(paiement: Paiement): () => void {
    this.tenus.update((tenus) => new Map(tenus).set(paiement.id, paiement));
    return () => {
      this.tenus.update((tenus) => new Map([...tenus].filter(([id]) => id !== paiement.id)));
    };
  }

  noterDecide(id: string, decision: DecisionPaiement = 'valider'): void {
    const fiche = this.enAttente.docs()?.find((paiement) => paiement.id === id);
    this._decisions.update((decisions) => new Map(decisions).set(id, { decision, fiche }));
  }

  voir(ids: readonly string[]): Promise<Retour<'paiement-groupe', 'vu'>> {
    if (!ids.length) return Promise.resolve({ ok: true, n: 0 });
    const paiementIds = ids.slice(0, VUS_PAR_APPEL);
    return this.serveur.agir('paiement-groupe', 'vu', { paiementIds });
  }

  /** `dons` : ce qu'il sait des dons notés à la main, là où le serveur demande si c'est le même argent. */
  decider(
    paiementId: string,
    action: DecisionPaiement,
    motif = '',
    dons: DonsReconnus = {},
  ): Promise<Retour<'paiement-groupe', 'valider'>> {
    return this.serveur.agir('paiement-groupe', action, { paiementId, motif, ...dons });
  }

  regler(paiementId: string): Promise<Retour<'paiement-groupe', 'regler'>> {
    return this.serveur.agir('paiement-groupe', 'regler', { paiementId });
  }

  private aLui(paiements: readonly Paiement[] = []): Paiement[] {
    return paiements.filter((paiement) => aVerifierPar(paiement, this.compte));
  }
}
