/*
 * Follows the collections of the open group and derives from them what the screens need first. The
 * group handed to the constructor creates the lists through `suivre`, two of them under a
 * condition. The administrators and the client follow the group's `clientUid` instead, and
 * `membres` joins the member records with those administrators. `pret` and `erreur` look at the
 * same four essential lists, so a screen can tell loading from refusal.
 */
import { computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Recu } from '@commun/regles/argent/recus';
import type {
  Commission,
  Cotisation,
  Depense,
  Entree,
  Evenement,
  LigneJournal,
  Membre,
  MessageEnvoye,
} from '@commun/regles/enregistrements';
import type { AfficheEvenement } from '@commun/regles/evenements/affiches';
import type { GroupeOuvert } from './groupe-ouvert';
import { membresDuGroupe } from './membres-du-groupe';

/** Les listes du groupe ouvert, suivies une seule fois pour tout l'espace. */
export class ListesGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly ouvert: GroupeOuvert;

  readonly fiches;
  readonly cotisations;
  readonly depenses;
  readonly evenements;
  readonly affiches;
  readonly entrees;
  readonly commissions;
  readonly journal;
  readonly envois;
  readonly recus;

  readonly journalDemande = signal(false);

  /** Les administrateurs du compte qui possède le groupe. */
  readonly admins = this.k.ecouterSelon<Membre>(() => {
    // Field initialisers run before the constructor body, so `ouvert` is still unset when this
    // field is built; it can only be read inside the callback. Without a `clientUid` the query is
    // null.
    const clientUid = this.ouvert.groupe()?.clientUid;
    return clientUid ? { collection: 'admins', filtres: [['clientUid', '==', clientUid]] } : null;
  });
  readonly client = this.k.ecouterDocSelon<{ indicatif?: string }>(() => {
    const id = this.ouvert.groupe()?.clientUid;
    return id ? { collection: 'clients', id } : null;
  });
  readonly membres = computed(() => {
    const fiches = this.fiches.docs();
    // Undefined until the member records answer. The administrators count as an empty list
    // meanwhile, so members can show first and the result is computed again when they arrive.
    return fiches && membresDuGroupe(this.ouvert.id() ?? '', fiches, this.admins.docs() ?? []);
  });

  /** Le groupe et ce que presque tout écran montre. */
  readonly pret = computed(
    () => this.ouvert.groupe() !== undefined && this.essentielles().every(({ docs }) => docs()),
  );
  /** La première qui manque parce qu'elle a été refusée : ses sommes ne valent rien. */
  readonly erreur = computed(
    () =>
      this.ouvert.erreur() ??
      this.essentielles()
        .find(({ erreur }) => erreur())
        ?.erreur() ??
      null,
  );

  constructor(ouvert: GroupeOuvert, avecEntrees: () => boolean) {
    this.ouvert = ouvert;
    this.fiches = ouvert.suivre<Membre>('members');
    this.cotisations = ouvert.suivre<Cotisation>('cotisations');
    this.depenses = ouvert.suivre<Depense>('depenses');
    this.evenements = ouvert.suivre<Evenement>('evenements');
    this.affiches = ouvert.suivre<AfficheEvenement>('affichesEvenements');
    this.entrees = ouvert.suivre<Entree>('entrees', avecEntrees);
    this.commissions = ouvert.suivre<Commission>('commissions');
    this.journal = ouvert.suivre<LigneJournal>('journal', this.journalDemande);
    this.envois = ouvert.suivre<MessageEnvoye>('messagesEnvoyes');
    this.recus = ouvert.suivre<Recu>('recus');
  }

  /**
   * Shared by `pret` and `erreur`: a refused `commissions`, for instance, neither holds back the
   * first nor fills the second.
   */
  private essentielles() {
    return [this.fiches, this.cotisations, this.depenses, this.evenements];
  }
}
