/*
 * Runs the journal of receipts. Contributions, events and cash entries are merged into one
 * journal, which is narrowed in steps: year, month and search first, then genre; the list and its
 * total come from the last step, while the tiles read the full journal. Adding starts from the
 * ajout signal, which opens either the cash entry or the choice of a member. Member sheets open
 * through ouvert, set by a touch, a choice or the address.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, computed, inject, linkedSignal, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationSkipped, Router } from '@angular/router';
import { dejaLa, estLa } from '@commun/donnees/listes-suivies';
import { Aimant } from '@commun/kit/directives/aimant';
import { Choix } from '@commun/kit/directives/choix';
import { OutilsColles } from '@commun/kit/directives/outils-colles';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Recherche } from '@commun/kit/recherche';
import { Suivi } from '@commun/kit/suivi';
import {
  collecteEtAttendu,
  cotisationPossible,
  moisEnRetardCourant,
} from '@commun/regles/argent/cotiser';
import {
  type GenreEntree,
  type LigneJournalEntrees,
  anneesDuJournal,
  chiffresTuiles,
  filtrerGenre,
  filtrerPeriode,
  journalEntrees,
  pastillesGenres,
  totalLignes,
} from '@commun/regles/argent/journal-entrees';
import { formatMontant, formatNombre } from '@commun/regles/argent/montants';
import { lireNatures } from '@commun/regles/argent/natures';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { MOIS, anneeDe, numeroMoisDe } from '@commun/regles/mois/mois';
import { parMatricule } from '@commun/regles/personnes/membres';
import { personnesDuGroupe } from '@commun/regles/personnes/membres-du-groupe';
import { distinctUntilChanged, filter, map, merge } from 'rxjs';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Fiche } from '../../membres/fiche/fiche';
import { CodeManquant } from '../../partage/code-manquant';
import { surParametreUrl } from '../../partage/parametre-url';
import { Plateforme } from '../../plateforme/plateforme';
import { SuppressionCaisse } from '../suppression-caisse';
import { CotisationsChoix, type MembreACotiser } from './cotisations-choix';
import { CotisationsTuiles } from './cotisations-tuiles';
import { EntreesJournal } from './entrees-journal';
import { NouvelleEntree } from './nouvelle-entree';

/** Le journal des entrées : tout ce que le groupe a reçu, et de quoi noter la suite. */
@Component({
  selector: 'w-cotisations',
  imports: [
    Aimant,
    Choix,
    CodeManquant,
    CotisationsChoix,
    CotisationsTuiles,
    EnteteGestion,
    EntreesJournal,
    Fiche,
    Icone,
    NgTemplateOutlet,
    NouvelleEntree,
    OutilsColles,
    Recherche,
    Suivi,
  ],
  templateUrl: './cotisations.html',
  styleUrl: './cotisations.css',
})
export class Cotisations {
  protected readonly g = inject(EspaceGestion);
  private readonly routeur = inject(Router);
  private readonly route = inject(ActivatedRoute);
  private readonly plateforme = inject(Plateforme);
  protected readonly suppression = new SuppressionCaisse();
  protected readonly large = ecranLarge();

  protected readonly nombre = formatNombre;
  protected readonly nomsMois = MOIS;

  // ——— Les droits

  protected readonly gestion = !this.g.lectureSeuleRole;
  /**
   * Computed, so the right to delete is withdrawn as soon as the group turns read-only; gestion,
   * above, is read once.
   */
  protected readonly admin = computed(() => this.g.estAdmin && !this.g.lectureSeule());
  /** De nouvelles ; celles d'avant comptent toujours. */
  protected readonly avecEntrees = computed(() => this.g.fonctions().depenses);
  protected readonly libAjout = computed(() =>
    this.avecEntrees() ? 'Nouvelle entrée' : 'Cotiser',
  );

  // ——— Les listes : sans l'une d'elles, tous les totaux seraient faux

  protected readonly avec = [
    this.g.listes.membres,
    this.g.listes.depenses,
    this.g.listes.evenements,
    this.g.listes.entrees,
  ];
  private readonly cots = computed(() => dejaLa(this.g.cotisations()));
  protected readonly actifs = computed(() => dejaLa(this.g.membres()));
  /** Toutes les fiches, et les administrateurs qui n'en ont pas. */
  private readonly tous = computed(() =>
    personnesDuGroupe(dejaLa(this.g.membresTous()), this.actifs()),
  );
  /**
   * Ids are turned into strings because toucher looks up a line's membreId, a string, in this set.
   */
  protected readonly idsMembres = computed(() => new Set(this.tous().map(({ id }) => String(id))));

  /**
   * The common source of the lines, the years offered, the genre pills and the tiles. It is not
   * filtered, so that each of them can apply its own limits.
   */
  private readonly journal = computed(() =>
    journalEntrees({
      cotisations: this.cots(),
      evenements: dejaLa(this.g.evenements()),
      entrees: dejaLa(this.g.entrees()),
      membres: this.tous(),
      natures: lireNatures(this.g.groupe()?.naturesEntree),
      debut: this.g.debutAnnee(),
    }),
  );

  // ——— Ce que la personne choisit de voir

  protected readonly q = signal('');
  /** Année civile ; `null` : toutes. */
  protected readonly annee = signal<number | null>(dateJuste().getFullYear());
  /**
   * Null means the whole year: the screen opens on the current year without singling out a month.
   */
  protected readonly iMois = signal<number | null>(null);
  protected readonly genreChoisi = signal<GenreEntree | ''>('');

  protected readonly annees = computed(() => anneesDuJournal(this.journal(), this.annee()));
  /**
   * Genre is left out on purpose: the pills are computed from this result, and filtering by genre
   * here would make the other genres vanish as soon as one was chosen.
   */
  private readonly periode = computed(() =>
    filtrerPeriode(this.journal(), { an: this.annee(), mois: this.iMois(), q: this.q() }),
  );
  protected readonly pastilles = computed(() =>
    pastillesGenres(this.periode(), this.journal(), this.avecEntrees() ? ['entree'] : []),
  );
  /** « Tout » quand le genre choisi n'est plus proposé. */
  protected readonly genre = computed(() => {
    // The choice itself is not erased. If its pill disappears with a change of month, the screen
    // shows everything, and coming back to the first month restores the filter.
    const choisi = this.genreChoisi();
    return this.pastilles().some(({ cle }) => cle === choisi) ? choisi : '';
  });
  protected readonly liste = computed(() => filtrerGenre(this.periode(), this.genre()));
  protected readonly total = computed(() => totalLignes(this.liste()));
  protected readonly aDesEntrees = computed(() => this.liste().some(({ entreeId }) => entreeId));
  /**
   * One string that changes with the filters, using the genre in effect rather than the one
   * chosen. Year 2026, no month, no genre and the search "awa" give "2026|||awa", since join
   * writes null as nothing.
   */
  protected readonly cleFiltre = computed(() =>
    [this.annee(), this.iMois(), this.genre(), this.q()].join('|'),
  );

  /**
   * Index -1 yields undefined when no month is chosen, and filter(Boolean) drops whatever is
   * absent. Year 2026 alone gives "2026"; neither year nor month gives "Toutes les années".
   */
  protected readonly periodeTexte = computed(() => {
    const mois = MOIS[this.iMois() ?? -1];
    return [mois, this.annee()].filter(Boolean).join(' ') || 'Toutes les années';
  });
  protected readonly vide = computed(() => {
    const cherche = this.q().trim();
    return cherche
      ? `Aucune entrée trouvée pour « ${cherche} »`
      : 'Aucune entrée pour cette période';
  });

  /**
   * Search and genre do not count here: the tiles follow the year and month, whatever the list is
   * narrowed to.
   */
  protected readonly tuiles = computed(() =>
    chiffresTuiles(this.journal(), this.annee(), this.iMois()),
  );
  /**
   * With nothing expected the rate is 0, which avoids dividing by zero. 30 000 collected out of 40
   * 000 gives 75; 50 000 out of 40 000 would give 125 and is held at 100, while the amounts
   * themselves stay unchanged.
   */
  protected readonly resume = computed(() => {
    const resume = collecteEtAttendu(this.cots(), this.actifs(), this.annee());
    const part = resume.attendu ? (resume.collecte / resume.attendu) * 100 : 0;
    return { ...resume, taux: Math.min(100, Math.round(part)) };
  });

  // ——— Ajouter

  private readonly ajout = signal(false);
  /** Rien à proposer avant que les listes soient là, ou sans elles : tout le monde paraîtrait à jour. */
  private readonly ajoutPret = computed(
    () => this.ajout() && this.g.listes.essentielles.every(estLa),
  );
  /** « Cotiser », à l'accueil, ouvre l'entrée de caisse : de là, on passe au choix du membre. */
  protected readonly parMembre = linkedSignal({ source: this.ajout, computation: () => false });
  /**
   * Without the cash entry feature, adding goes straight to the choice of a member. With it, the
   * cash entry comes first and parMembre switches to the choice.
   */
  protected readonly choixOuvert = computed(
    () => this.ajoutPret() && (this.parMembre() || !this.avecEntrees()),
  );
  /**
   * Defined as the opposite of choixOuvert once adding is ready, so the two panels cannot be open
   * together.
   */
  protected readonly entreeOuverte = computed(() => this.ajoutPret() && !this.choixOuvert());

  protected readonly choix = computed((): MembreACotiser[] => {
    const [tous, cots, exercice, debut] = [
      this.tous(),
      this.cots(),
      this.g.anCot(),
      this.g.debutAnnee(),
    ];
    // À une tontine, on verse même ses douze cotisations réglées.
    const parTours = this.g.parTours();
    // The sort is stable, so members equally behind keep the order given by parMatricule: with 0,
    // 3 and 3 months, the two at 3 come first, in that order. filter has already made a new array,
    // so sorting does not disturb the source list.
    return parMatricule(this.actifs())
      .filter((m) => parTours || cotisationPossible(m, tous, cots, exercice, true, debut))
      .map((m) => ({ m, retard: moisEnRetardCourant(m, cots, this.g.groupe()) }))
      .sort((a, b) => b.retard - a.retard);
  });

  // ——— La fiche d'un membre, sur ses cotisations

  protected readonly ouvert = signal<{ id: string; cotiser: boolean } | null>(null);
  /** Une au plus. Chaque demande a la sienne : le guide peut en faire une par-dessus une fiche ouverte. */
  protected readonly fiches = computed(() => [this.ouvert()].filter((o) => o !== null));

  constructor() {
    const membre = this.route.queryParamMap.pipe(map((requete) => requete.get('membre')));
    // Le guide prépare une autre saisie du même membre : l'adresse ne change pas, la demande si.
    const redemande = this.routeur.events.pipe(
      filter((e) => e instanceof NavigationSkipped),
      map(() => this.route.snapshot.queryParamMap.get('membre')),
    );
    // distinctUntilChanged covers the parameter alone: a change elsewhere in the address does not
    // reopen the sheet. Repeated requests join after it, otherwise the same id would be dropped as
    // a duplicate.
    merge(membre.pipe(distinctUntilChanged()), redemande)
      .pipe(takeUntilDestroyed())
      .subscribe((id) => {
        // A new object even for the same id: the signal sees a change, and the sheet can be
        // replaced. An id that is absent closes nothing; that is left to fermerVolet.
        if (id) this.ouvert.set({ id, cotiser: true });
      });
    surParametreUrl('cotiser', (valeur) => valeur === '1' && this.ajouter());
  }

  protected ajouter(): void {
    // Checked here because the address can also lead to this method, without passing by a button.
    if (this.gestion && !this.g.lectureSeule()) this.ajout.set(true);
  }

  /** Ce qui est choisi cacherait l'entrée que la personne vient de noter : elle la taperait de nouveau. */
  protected montrer(date: string): void {
    // `an &&` leaves null as it is: with all years shown, the new entry is already within the
    // period.
    this.annee.update((an) => an && anneeDe(date, an));
    this.iMois.update((mois) => (mois === null ? null : numeroMoisDe(date)));
    this.q.set('');
    // Compares the genre in effect: a filter on 'entree' would show the new entry and is kept,
    // while another one would hide it and is cleared.
    if (this.genre() !== 'entree') this.genreChoisi.set('');
  }

  /**
   * Returning ajout to false also resets parMembre, which is linked to it, so the next addition
   * starts from the first step.
   */
  protected finAjout(dit?: string): void {
    this.ajout.set(false);
    if (dit) this.plateforme.succes(dit);
  }

  protected ouvrir(id: string): void {
    this.ouvert.set({ id, cotiser: false });
  }

  /**
   * Closes the choice of a member before opening the sheet, this time ready to contribute, whereas
   * ouvrir only consults it.
   */
  protected cotiserPour(id: string): void {
    this.ajout.set(false);
    this.ouvert.set({ id, cotiser: true });
  }

  protected fermerVolet(): void {
    this.ouvert.set(null);
    // The parameter must go too: while it remains, asking for the same member again would not
    // count as a change. Other parameters are kept by the merge, and replacing the address avoids
    // a step back that would reopen the sheet.
    if (!this.route.snapshot.queryParamMap.has('membre')) return;
    void this.routeur.navigate([], {
      relativeTo: this.route,
      queryParams: { membre: null },
      queryParamsHandling: 'merge',
      replaceUrl: true,
    });
  }

  // ——— Les lignes

  protected toucher(ligne: LigneJournalEntrees): void {
    // A cash entry leads to no sheet: touching it arms its deletion for an administrator and does
    // nothing for others.
    if (ligne.entreeId) {
      if (this.admin()) this.suppression.armer(ligne.cle);
      return;
    }
    // Touching another kind of line cancels a deletion that was armed, so it does not stay pending
    // behind the sheet or page that opens.
    this.suppression.desarmer();
    const { membreId = '', evenementId: evt } = ligne;
    // The member comes before the event when a line has both; the event serves when the member is
    // not among the known people.
    if (this.idsMembres().has(membreId)) this.ouvrir(membreId);
    else if (evt) void this.routeur.navigate(['/g/evenements'], { queryParams: { evt } });
  }

  protected supprimer({ cle, entreeId, titre, detail, poste }: LigneJournalEntrees): void {
    // The journal line is a display form, so the stored record is fetched by its id. If the list
    // is not there yet, or no longer holds the entry, nothing is deleted.
    const entree = this.g.entrees()?.find(({ id }) => id === entreeId);
    if (!entree || !this.admin()) return;
    const somme = formatMontant(entree.montant);
    // The title is added only when it differs from the detail, to avoid needless repetition: a
    // poste "Don" with the title "Bâches" gives "Entrée de caisse (Don) « Bâches »".
    const quoi = `Entrée de caisse (${poste})${titre === detail ? '' : ` « ${titre} »`}`;
    // Identified by cle, the same key toucher arms, while the record to delete travels in fiche.
    void this.suppression.supprimer(cle, {
      collection: 'entrees',
      fiche: entree,
      dit: `Entrée supprimée — ${somme}`,
      journal: `${quoi} du ${dateEnChiffres(entree.date)} supprimée (${somme})`,
    });
  }
}
