/*
 * Shows a group's loans in three tabs, and the panel of the loan that is open. The constructor
 * hands the group's signal to the store; the list it gives back feeds the counts, the opening tab,
 * the sorted rows and the open loan, all derived again when it changes. Tab, open loan and request
 * form are linked signals: they can be set by hand, and a change of their source, mostly the group
 * id, resets them. The open loan is kept as an id, so its record is looked up afresh in the
 * current list.
 */
import { Component, computed, inject, linkedSignal, untracked } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Cascade } from '@commun/kit/directives/cascade';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import { jourEtMoisAbrege } from '@commun/regles/mois/dates-fr';
import { MOIS_MINUSCULES, dateIso } from '@commun/regles/mois/mois';
import { initialesMembre } from '@commun/regles/personnes/noms';
import { type OngletPrets, dansOnglet, resumePrets, trierPrets } from '@commun/regles/prets/bilan';
import { reglagesPrets, texteTaux } from '@commun/regles/prets/conditions';
import type { Pret } from '@commun/regles/prets/enregistrements';
import { moisCourt } from '@commun/regles/prets/mois-prets';
import { avancement, prochaineEcheance, resteDu, statutLisible } from '@commun/regles/prets/suivi';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { heureParJour } from '../partage/horloges';
import { DemandePret } from './demande-pret';
import { VoletPret } from './volet-pret';

interface Onglet {
  id: OngletPrets;
  nom: string;
  vide: string;
}

const ONGLETS: readonly Onglet[] = [
  { id: 'demandes', nom: 'Demandes', vide: 'Aucune demande en attente.' },
  { id: 'encours', nom: 'En cours', vide: 'Aucun prêt en cours.' },
  { id: 'termines', nom: 'Terminés', vide: 'Aucun prêt terminé.' },
];

/** Ce qu'une ligne dit d'un prêt à cette date. */
function ligne(p: Pret, date: Date) {
  // With no next instalment the row is not late and its month is blank; a missing or zero
  // demandeMs likewise leaves the request date blank.
  const prochaine = prochaineEcheance(p, date);
  return {
    p,
    statut: statutLisible(p, date),
    reste: resteDu(p),
    avance: avancement(p),
    initiales: initialesMembre({ prenom: p.membreNom ?? '' }),
    enRetard: prochaine?.enRetard ?? false,
    quand: prochaine ? moisCourt(prochaine.mois) : '',
    demande: p.demandeMs ? jourEtMoisAbrege(dateIso(new Date(p.demandeMs))) : '',
  };
}

/** Les prêts du groupe : les demandes à décider, ce qui se rembourse, ce qui est fini. */
@Component({
  selector: 'w-prets-gestion',
  imports: [
    ...[Boites, Cascade, Choix, DemandePret, EnteteGestion, Fleches, Icone, RouterLink, Suivi],
    VoletPret,
  ],
  providers: [Dialogues],
  templateUrl: './prets-gestion.html',
  styleUrl: './prets-gestion.css',
})
export class PretsGestion {
  protected readonly g = inject(EspaceGestion);
  protected readonly store = inject(PretsGroupe);
  private readonly route = inject(ActivatedRoute);
  private readonly routeur = inject(Router);

  private readonly heure = heureParJour();
  private readonly date = computed(() => new Date(this.heure()));
  protected readonly moisCourant = computed(() => MOIS_MINUSCULES[this.date().getMonth()]);

  protected readonly reglages = computed(() => this.g.groupe()?.prets ?? null);
  protected readonly r = computed(() => reglagesPrets(this.g.groupe()));
  protected readonly taux = computed(() => texteTaux(this.r()));
  /**
   * New requests are shut by either cause: a read-only space, or loans not active in the group's
   * settings.
   */
  protected readonly ferme = computed(() => this.g.lectureSeule() || !this.r().actif);

  // ——— Les listes

  private readonly prets = computed(() => dejaLa(this.store.prets()));
  protected readonly res = computed(() => resumePrets(this.prets(), this.date()));
  protected readonly onglets = computed(() =>
    ONGLETS.map((onglet) => ({
      ...onglet,
      nb: this.prets().filter((p) => dansOnglet(p, onglet.id)).length,
    })),
  );
  /** Une liste qui se coupe garde ce qu'elle avait. */
  private readonly arrives = computed(() => {
    // Gives false until the list has loans or is known, then the group id. That string stays equal
    // while loans come and go, so what depends on it is not recomputed at each update.
    return (this.prets().length > 0 || estConnue(this.store)) && this.g.groupeId();
  });
  /** Sans demande à décider, la page s'ouvre sur ce qui se rembourse ; ensuite, rien ne la déplace. */
  protected readonly onglet = linkedSignal<unknown, OngletPrets>({
    source: this.arrives,
    computation: () => {
      // Read untracked, or a change in the counts would rerun this and undo the tab chosen by
      // hand. With 0 requests and 1 loan in progress it gives 'encours'; with 0 and 0, or 1 and 1,
      // it gives 'demandes'.
      const { demandes, enCours } = untracked(this.res);
      return !demandes && enCours ? 'encours' : 'demandes';
    },
  });
  protected readonly rang = computed(() => ONGLETS.findIndex(({ id }) => id === this.onglet()));
  protected readonly vide = computed(() => ONGLETS[this.rang()]?.vide);
  protected readonly lignes = computed(() =>
    trierPrets(this.prets(), this.onglet(), this.date()).map((p) => ligne(p, this.date())),
  );

  // ——— Les volets

  /** L'adresse peut nommer un prêt : il s'ouvre quand il arrive. Changer de groupe le ferme. */
  private readonly ouvert = linkedSignal<string | null, string | null>({
    source: this.g.groupeId,
    // The address is read while no earlier group id was seen, at the first run or after a null
    // one. Going from one group to another finds the earlier id and gives null, so a loan of the
    // old group is not looked for in the new one.
    computation: (_, avant) =>
      avant?.source ? null : this.route.snapshot.queryParamMap.get('pret'),
  });
  /**
   * Null while the id matches nothing in the list: a loan named by the address waits here until it
   * arrives.
   */
  protected readonly pretOuvert = computed(
    () => this.prets().find(({ id }) => id === this.ouvert()) ?? null,
  );
  protected readonly demandeOuverte = linkedSignal({
    source: this.g.groupeId,
    // Written over whatever was set as soon as the group id changes.
    computation: () => false,
  });

  protected readonly nombre = formatNombre;

  constructor() {
    this.store.suivre(this.g.groupeId);
  }

  protected ouvrir(id: string): void {
    this.ouvert.set(id);
  }

  protected fermerVolet(): void {
    this.ouvert.set(null);
    // The null drops pret from the address and merge keeps the other parameters. Left there, it
    // could be read again by the linked signal above after a null group id. Replacing the entry
    // keeps the Back button from returning to the open loan.
    void this.routeur.navigate([], {
      relativeTo: this.route,
      queryParams: { pret: null },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }
}
