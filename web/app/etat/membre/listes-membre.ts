import { computed, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { DocSuivi, Ecoute } from '@commun/donnees/ecoutes';
import { dejaLa, listeTiree } from '@commun/donnees/listes-suivies';
import { Signataires } from '@commun/donnees/signataires';
import type { Recu } from '@commun/regles/argent/recus';
import type { Collections, FiltreDe, NomCollection } from '@commun/regles/collections';
import type { Filtre } from '@commun/regles/documents';
import type {
  Cotisation,
  Evenement,
  Groupe,
  Membre,
  MessageBoite,
  Paiement,
} from '@commun/regles/enregistrements';
import type { AfficheEvenement } from '@commun/regles/evenements/affiches';

/** Ce qu'une requête `in` accepte. */
const LIES_MAX = 30;

/** Le même contenu, dans le même ordre : rien à refaire. */
export const memeContenu = (a: Iterable<string>, b: Iterable<string>): boolean =>
  JSON.stringify([...a]) === JSON.stringify([...b]);

/** Ce qui concerne le membre, suivi une seule fois pour tout l'espace. */
export class ListesMembre {
  private readonly k = inject(ClientDonnees);
  private readonly uid: string;
  private readonly groupeId: string;

  /** La sienne, seule dans sa liste. */
  readonly fiche: Ecoute<Membre>;
  readonly membre = computed(() => {
    const fiches = this.fiche.docs();
    return fiches && (fiches[0] ?? null);
  });
  readonly groupe: DocSuivi<Groupe>;
  /** Les siennes, sans celles de ses liés ; refusées avec sa fiche, qui dit ce qu'il doit. */
  readonly siennes: Ecoute<Cotisation>;
  readonly evenements: Ecoute<Evenement>;
  readonly messages: Ecoute<MessageBoite>;
  readonly affiches: Ecoute<AfficheEvenement>;
  readonly paiementsEnAttente: Ecoute<Paiement>;
  readonly recus: Ecoute<Recu>;
  /** Les personnes du groupe ; aucune pour un membre désactivé. */
  readonly membres: Ecoute<Membre>;
  /** Celles des personnes pour qui il paie. */
  readonly desLies: Ecoute<Cotisation>;
  /** Les siennes, puis celles de ses liés. */
  readonly cotisations: Ecoute<Cotisation>;

  readonly desactive = computed(() => this.membre()?.actif === false);
  readonly idsLies = computed(
    () => {
      const lies: unknown = this.membre()?.lies;
      return Array.isArray(lies) ? lies.map(texteDe).filter(Boolean).slice(0, LIES_MAX) : [];
    },
    { equal: memeContenu },
  );

  readonly pret = computed(
    () =>
      this.membre() !== undefined &&
      this.groupe() !== undefined &&
      !!this.siennes.docs() &&
      !!this.evenements.docs(),
  );
  /** Pourquoi l'une des listes que presque tout écran montre manque. */
  readonly erreur = computed(() => this.siennes.erreur() ?? this.evenements.erreur());

  constructor(uid: string, groupeId: string) {
    this.uid = uid;
    this.groupeId = groupeId;
    const duGroupe: Filtre<'groupeId'> = ['groupeId', '==', groupeId];
    const duMembre: Filtre<'membreId'> = ['membreId', '==', uid];

    this.fiche = this.k.ecouterFicheSelon(() => (uid ? { collection: 'members', id: uid } : null));
    this.groupe = this.document('groupes', groupeId);
    const siennes = this.suivre('cotisations', () => [duGroupe, duMembre]);
    this.siennes = listeTiree([siennes, this.fiche], (docs) => [...docs]);
    this.evenements = this.suivre('evenements', () => [duGroupe]);
    this.messages = this.suivre('rappels', () => [duMembre]);
    // Sur une ligne lente, une image pèse autant que tout le reste : elle vient après.
    this.affiches = this.suivre('affichesEvenements', () => (this.pret() ? [duGroupe] : undefined));
    this.paiementsEnAttente = this.suivre('paiements', () => [
      duMembre,
      ['statut', '==', 'en_attente'],
    ]);
    this.recus = this.suivre('recus', () => [duMembre]);
    this.membres = this.suivre('members', () => (this.desactive() ? null : [duGroupe]));
    inject(Signataires).suivre(() => dejaLa(this.membres.docs()));
    this.desLies = this.suivre('cotisations', () => {
      const ids = this.desactive() ? [] : this.idsLies();
      return ids.length ? [duGroupe, ['membreId', 'in', ids]] : null;
    });
    this.cotisations = listeTiree([this.siennes], (docs) => {
      // Quelqu'un peut se compter parmi ses propres liés.
      const lies = dejaLa(this.desLies.docs()).filter((c) => String(c.membreId) !== uid);
      return [...docs, ...lies];
    });
  }

  private document<C extends NomCollection>(collection: C, id: string): DocSuivi<Collections[C]> {
    return this.k.ecouterDocSelon(() => (id ? { collection, id } : null));
  }

  /** Sans filtres, ou sans compte ni groupe, il n'y a rien à demander : la liste est vide. */
  private suivre<C extends NomCollection>(
    collection: C,
    filtres: () => FiltreDe<C>[] | null | undefined,
  ): Ecoute<Collections[C]> {
    return this.k.ecouterSelon(() => {
      const voulus = this.uid && this.groupeId ? filtres() : null;
      return voulus && { collection, filtres: voulus };
    });
  }
}

const texteDe = (id: unknown): string =>
  typeof id === 'string' || typeof id === 'number' ? String(id) : '';
