import { DestroyRef, Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import type { Changement, Envoi, Retour } from '@commun/regles/actions';
import type { SaisieVersement } from '@commun/regles/tontine/actions';
import { entreesCaisseTontines, sortiesCaisseTontines } from '@commun/regles/tontine/caisse';
import { tontineComplete } from '@commun/regles/tontine/enregistrements';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { ClientDonnees } from './client-donnees';
import { EnvoisArgent, type Feuille } from './envois-argent';
import { FonctionsServeur } from './fonctions-serveur';
import { Signataires } from './signataires';

/** Les tontines du groupe que les écrans demandent. Le serveur seul les écrit, par `agir`. */
@Injectable({ providedIn: 'root' })
export class TontinesGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly argent = inject(EnvoisArgent);
  private readonly signataires = inject(Signataires);

  private readonly _demandes = signal<ReadonlyMap<string, number>>(new Map());
  /** Combien d'écrans suivent chaque groupe. */
  readonly demandes = this._demandes.asReadonly();
  /** Le dernier groupe demandé : en passant à un autre, l'ancien écran tient encore le sien. */
  readonly groupeId = computed(() => [...this.demandes().keys()].at(-1) ?? null);

  private readonly ecoute = this.k.ecouterSelon(() => {
    const groupeId = this.groupeId();
    return groupeId && this.k.connecte()
      ? { collection: 'tontines', filtres: [['groupeId', '==', groupeId]] }
      : null;
  });

  /** `undefined` tant que le groupe suivi n'a pas répondu. */
  readonly tontines = computed((): Tontine[] | undefined => {
    const groupeId = this.groupeId();
    if (!groupeId) return undefined;
    const duGroupe = this.ecoute.docs()?.filter((t) => t.groupeId === groupeId);
    return this.signataires.nommer(duGroupe?.map(tontineComplete));
  });
  /** La même liste, pour `<w-suivi>` et `calculSur`. */
  readonly docs = this.tontines;
  readonly erreur = this.ecoute.erreur;
  readonly reessayer = this.ecoute.reessayer;
  readonly entreesCaisse = computed(() => entreesCaisseTontines(this.tontines()));
  readonly sortiesCaisse = computed(() => sortiesCaisseTontines(this.tontines()));

  /** `undefined` tant que la liste charge, `null` quand cette tontine n'existe pas. */
  tontine(id: string | null | undefined): Tontine | null | undefined {
    const tontines = this.tontines();
    return tontines && (tontines.find((t) => t.id === id) ?? null);
  }

  /** Suit le groupe que donne `source` tant que l'appelant vit ; à appeler pendant sa construction. */
  suivre(source: () => string | null | undefined, fin = inject(DestroyRef)): void {
    let suivi = '';
    const passerA = (groupeId: string) => {
      if (groupeId === suivi) return;
      const demandes = new Map(this._demandes());
      compter(demandes, suivi, -1);
      compter(demandes, groupeId, 1);
      suivi = groupeId;
      this._demandes.set(demandes);
    };
    effect(() => {
      const groupeId = source() ?? '';
      untracked(() => passerA(groupeId));
    });
    fin.onDestroy(() => passerA(''));
  }

  /** Demande un changement au serveur ; la fiche changée revient par la liste. */
  agir<A extends Changement<'tontine'>>(
    action: A,
    donnees: Envoi<'tontine', A> & { groupeId?: string },
  ): Promise<Retour<'tontine', A>> {
    return this.serveur.agir('tontine', action, { groupeId: this.groupeId(), ...donnees });
  }

  /** Enregistre un versement, une seule fois (`EnvoisArgent`). */
  verser(feuille: Feuille, saisie: SaisieVersement): Promise<void> {
    const { tontineId, membreId } = saisie;
    // Un nouveau cycle ne montre plus les versements du précédent : ceux-là ne lui manquent pas.
    const finis = this.tontine(tontineId)?.historique.length || '';
    const recoit = { fiche: `${tontineId}${finis}/${membreId}`, rang: this.nbVersements(saisie) };
    const envoi = { groupeId: this.groupeId(), ...saisie };
    return this.argent.envoyer(feuille, recoit, 'tontine', 'verser', envoi);
  }

  /** Combien la liste en montre de ce membre, tous tours compris. */
  nbVersements({ tontineId, membreId }: Pick<SaisieVersement, 'tontineId' | 'membreId'>): number {
    const tours = this.tontine(tontineId)?.tours ?? [];
    const verses = tours.flatMap(({ versements = [] }) => versements);
    return verses.filter((versement) => versement.membreId === membreId).length;
  }

  /** La suite est une nouvelle demande, même identique à une autre restée sans réponse. */
  oublier(): void {
    this.serveur.oublier('tontine');
  }
}

function compter(demandes: Map<string, number>, groupeId: string, pas: number): void {
  if (!groupeId) return;
  const nombre = (demandes.get(groupeId) ?? 0) + pas;
  if (nombre > 0) demandes.set(groupeId, nombre);
  else demandes.delete(groupeId);
}
