import { computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type Suivie, dejaLa, listeTiree, premiereErreur } from '@commun/donnees/listes-suivies';
import { Signataires, signee } from '@commun/donnees/signataires';
import type { Membre } from '@commun/regles/enregistrements';
import { reperesHomonymes } from '@commun/regles/personnes/homonymes';
import { membresDuGroupe, personnesDuGroupe } from '@commun/regles/personnes/membres-du-groupe';
import type { GroupeOuvert } from './groupe-ouvert';

/** Les listes du groupe ouvert, suivies une seule fois pour tout l'espace. */
export class ListesGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly ouvert: GroupeOuvert;

  /** Ceux que tient le compte. */
  readonly groupes;
  readonly membresTous;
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
  readonly admins = this.k.ecouterSelon(() => {
    const clientUid = this.ouvert.clientUid();
    return clientUid ? { collection: 'admins', filtres: [['clientUid', '==', clientUid]] } : null;
  });
  readonly client = this.k.ecouterDocSelon(() => {
    const id = this.ouvert.clientUid();
    return id ? { collection: 'clients', id } : null;
  });
  readonly membres;
  /** Par id, ce qui distingue ceux qui portent le même nom. */
  readonly reperes = computed(() =>
    reperesHomonymes(
      personnesDuGroupe(dejaLa(this.membresTous.docs()), dejaLa(this.membres.docs())),
    ),
  );

  /** Ce que presque tout écran montre. */
  readonly essentielles: readonly Suivie[];
  readonly pret = computed(
    () =>
      this.ouvert.groupe() !== undefined &&
      !!this.admins.docs() &&
      this.essentielles.every(({ docs }) => docs()),
  );
  /** Pourquoi l'une manque : ses sommes ne valent rien. */
  readonly erreur = computed(() => this.ouvert.erreur() ?? premiereErreur(this.essentielles));

  constructor(ouvert: GroupeOuvert) {
    this.ouvert = ouvert;
    this.groupes = ouvert.liste;
    this.membresTous = ouvert.suivre('members');
    // Sans les administrateurs, ceux qui cotisent aussi manqueraient aux comptes. Refusés, ils n'en sont pas.
    const admins: Suivie<Membre> = { ...this.admins, erreur: signal(null) };
    this.membres = listeTiree([this.membresTous, admins], (fiches, duCompte) =>
      membresDuGroupe(ouvert.id() ?? '', fiches, duCompte),
    );
    // Avec les parties : elles ont reçu de l'argent, et décidé.
    inject(Signataires).suivre(() => [
      ...dejaLa(this.membres.docs()),
      ...dejaLa(this.membresTous.docs()),
    ]);
    this.cotisations = ouvert.suivre('cotisations');
    this.depenses = ouvert.suivre('depenses');
    this.evenements = ouvert.suivre('evenements');
    this.entrees = signee(ouvert.suivre('entrees'));
    this.commissions = ouvert.suivre('commissions');
    this.journal = signee(ouvert.suivre('journal', this.journalDemande));
    this.envois = ouvert.suivre('messagesEnvoyes');
    this.recus = ouvert.suivre('recus');
    this.essentielles = [this.membresTous, this.cotisations, this.depenses, this.evenements];
    // Sur une ligne lente, une image pèse autant que les chiffres de cinq ans : elle vient après eux.
    this.affiches = ouvert.suivre('affichesEvenements', () => this.pret() || undefined);
  }
}
