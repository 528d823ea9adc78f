/*
 * Turns a group's raw lists into what the members screen shows: filter counts, rows, and a
 * subtitle. Members are sorted once into a base list, each gets a state computed from
 * contributions or tontines, then the search text, the state and the commission narrow the list,
 * and only the rows on screen are fully described. Everything is a chain of signals, so a change
 * recomputes only the steps that read it. Chips and filters read the same precomputed states,
 * which keeps their numbers in agreement with the rows.
 */
import { computed, inject, linkedSignal, signal } from '@angular/core';
import { type Suivie, dejaLa } from '@commun/donnees/listes-suivies';
import { TontinesGroupe } from '@commun/donnees/tontines';
import type { Membre } from '@commun/regles/enregistrements';
import { debutDuJour } from '@commun/regles/mois/mois';
import {
  chercheMembres,
  commissionsDuMembre,
  nomCommission,
  profilNormalise,
  trierMembres,
} from '@commun/regles/personnes/membres';
import { paiementCarte, statutCotisation } from '@commun/regles/personnes/statuts';
import { pluriel } from '@commun/regles/textes/pluriel';
import { tontinesAVerser, tontinesDuMembre } from '@commun/regles/tontine/liste';
import { etoilesPonctualite, membreEnRetardTontine } from '@commun/regles/tontine/ponctualite';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { type ApercuMembre, type PointMembre, apercuMembre } from './apercu-membre';
import { hautDAbord } from './haut-d-abord';
import { ParEtapes } from './suite-liste';

/**
 * The empty string means no state filter. The card and star values are tested against other fields
 * of a member's point than its state.
 */
export type EtatCherche =
  '' | 'a-jour' | 'en-retard' | 'carte-payee' | 'carte-non-payee' | 'etoiles5';

export type VueComptes = 'admin' | 'tresorier' | 'superviseur' | 'desactive';

/** Le choix « Sans commission ». */
export const SANS_COMMISSION = '__aucune';

/**
 * Fallback for a member with no computed point: the empty state is counted neither as up to date
 * nor as late.
 */
const RIEN: PointMembre = { etat: '', carte: false, tontine: null };
/** Les lignes, ou les tuiles, qu'un écran montre. */
const A_L_ECRAN = 8;
const ordre = new Intl.Collator('fr');

/**
 * Les membres cherchés, filtrés, rangés et décrits. Une lettre tapée ne refait que la recherche : où en
 * est chacun se calcule une fois par jour ou par versement, et seules les lignes montrées se décrivent.
 */
export class TriMembres {
  private readonly g = inject(EspaceGestion);
  private readonly tontinesGroupe = inject(TontinesGroupe);

  readonly q = signal('');
  /** Un autre groupe s'ouvre sans filtre : il n'a peut-être pas celui-là. */
  readonly etat = linkedSignal<unknown, EtatCherche>({
    source: this.g.groupeId,
    computation: () => '',
  });
  /** Retirée du groupe, la commission choisie ne filtre plus : la liste de choix ne la montre plus. */
  readonly comm = linkedSignal<readonly { id: string }[], string>({
    // The arrow is needed because the commissions field is initialised further down: passing it
    // directly here would hand over undefined.
    source: () => this.commissions(),
    // Runs again whenever the commissions change and keeps the previous choice if it still exists.
    // With 'c1' chosen, a new list holding only 'c2' gives ''. The "no commission" choice is not
    // an id, so it survives any list.
    computation: (commissions, avant) => {
      const choix = avant?.value ?? '';
      return choix === SANS_COMMISSION || commissions.some(({ id }) => id === choix) ? choix : '';
    },
  });

  readonly estTontine = this.g.parTours;
  /** Sans elles, tout le monde paraîtrait à jour, ou en retard. */
  readonly avec = computed((): readonly Suivie[] => [
    ...this.g.listes.essentielles,
    ...(this.estTontine() ? [this.tontinesGroupe] : []),
  ]);
  private readonly avecCarte = computed(() => this.g.fonctions().carteMembre);
  /**
   * The source ticks by the minute, but two Date objects for the same day are different
   * references. Comparing their times keeps the old value until the day changes; without it, all
   * the points would be recomputed each minute.
   */
  private readonly aujourdhui = computed(() => debutDuJour(new Date(this.g.minute())), {
    equal: (a, b) => a.getTime() === b.getTime(),
  });

  private readonly base = computed(() => trierMembres(dejaLa(this.g.membres())));
  /**
   * Independent of the search text, so typing never recomputes a state. The signals read inside
   * pointDe become dependencies of this map, which is rebuilt as a whole when one of them changes.
   */
  private readonly points = computed(
    () => new Map(this.base().map((m) => [m.id, this.pointDe(m)] as const)),
  );

  /**
   * A predicate rather than a list, because the deactivated members, counted separately, must go
   * through the same search.
   */
  private readonly convient = computed(() => chercheMembres(this.q()));
  private readonly cherches = computed(() => this.base().filter(this.convient()));

  readonly commissions = computed(() =>
    dejaLa(this.g.commissions())
      .map(({ id, nom = '' }) => ({ id, nom, court: nomCommission(nom) }))
      .sort((a, b) => ordre.compare(a.court, b.court)),
  );
  private readonly commissionsParId = computed(
    () => new Map(dejaLa(this.g.commissions()).map((c) => [c.id, c])),
  );

  // ——— Les filtres, et leurs nombres

  /** Chaque lettre les recompte : les membres cherchés ne se parcourent qu'une fois. */
  private readonly nombres = computed(() => {
    const nb = { 'a-jour': 0, 'en-retard': 0, carte: 0, etoiles5: 0 };
    const profils = { admin: 0, tresorier: 0, superviseur: 0, membre: 0 };
    for (const m of this.cherches()) {
      const { etat, carte, tontine } = this.point(m);
      // 'termine' is counted as up to date, and an empty state is counted nowhere, so the two
      // numbers may add up to less than the total.
      if (etat) nb[etat === 'termine' ? 'a-jour' : etat]++;
      if (carte) nb.carte++;
      if (tontine?.note === 5) nb.etoiles5++;
      profils[profilNormalise(m)]++;
    }
    return { ...nb, tous: this.cherches().length, profils };
  });

  readonly chips = computed(() => {
    const { tous, carte, ...nb } = this.nombres();
    const chip = (cle: EtatCherche, nom: string, nb: number, classe = '') => ({
      cle,
      nom,
      classe,
      nb,
    });
    // Tontine points never carry a card, so these groups get the star filter in place of the
    // payment ones.
    if (this.estTontine()) {
      return [chip('', 'Tous', tous), chip('etoiles5', '5 étoiles', nb.etoiles5)];
    }
    // Unpaid cards are deduced from the total: 10 members found with 3 paid cards give 7. Like the
    // other numbers, they follow the search but ignore the chosen state and commission.
    return [
      chip('', 'Tous', tous),
      chip('a-jour', 'À jour', nb['a-jour']),
      chip('en-retard', 'En retard', nb['en-retard'], 'rouge'),
      ...(this.avecCarte()
        ? [
            chip('carte-payee', 'Carte payée', carte, 'or'),
            chip('carte-non-payee', 'Carte non payée', tous - carte, 'or'),
          ]
        : []),
    ];
  });
  readonly chipsComptes = computed((): { cle: VueComptes; nom: string; nb: number }[] => {
    const { profils } = this.nombres();
    const profil = (cle: Exclude<VueComptes, 'desactive'>, nom: string) => ({
      cle,
      nom,
      nb: profils[cle],
    });
    const [admins, tresoriers] = [profil('admin', 'Admins'), profil('tresorier', 'Trésoriers')];
    // Only an explicit false counts as deactivated; a member without the field is not included.
    // Deleted members are left out even if they are also inactive.
    const partis = dejaLa(this.g.membresTous()).filter((m) => !m.supprime && m.actif === false);
    const nb = partis.filter(this.convient()).length;
    return [
      ...(this.estTontine()
        ? [tresoriers, admins]
        : [admins, tresoriers, profil('superviseur', 'Superviseurs')]),
      { cle: 'desactive', nom: 'Désactivés', nb },
    ];
  });

  // ——— La liste

  private readonly filtres = computed(() => {
    const [etat, commission] = [this.etat(), this.comm()];
    if (!etat && !commission) return this.cherches();
    // The two criteria combine: a member must pass both, and an empty criterion lets everyone
    // through.
    return this.cherches().filter(
      (m) => this.aLEtat(m, etat) && this.dansCommission(m, commission),
    );
  });
  readonly vide = computed(() => !this.filtres().length);
  private readonly etapes = new ParEtapes(this.filtres);
  /**
   * Produces a describing function rather than descriptions, so that the cost is paid row by row,
   * as rows come on screen.
   */
  private readonly decrire = computed(() => {
    const { g } = this;
    // Lus ici : ce qui est déjà décrit se refait quand ils changent.
    const points = this.points();
    const tous = dejaLa(g.membresTous());
    const admins = this.base().filter(({ profil }) => profil === 'admin');
    // Built once and shared by all the rows. Its parents list places the non-admins before the
    // admins, and takes the admins from the sorted base list.
    const cadre = {
      uid: g.uid,
      gere: g.estGestion && !g.lectureSeuleRole,
      estAdmin: g.estAdmin,
      lectureSeule: g.lectureSeule(),
      groupe: g.groupe(),
      exercice: g.anCot(),
      aujourdhui: this.aujourdhui(),
      cotisations: dejaLa(g.cotisations()),
      commissions: this.commissionsParId(),
      avecCarte: this.avecCarte(),
      tous,
      parents: [...tous.filter(({ profil }) => profil !== 'admin'), ...admins],
      point: (m: Membre) => points.get(m.id) ?? RIEN,
      repere: g.repere,
    };
    // The cache is keyed by the member object, not by its id, so a replaced record is described
    // afresh. It lives as long as the function around it: a change in any signal read above starts
    // an empty one.
    const decrits = new Map<Membre, ApercuMembre>();
    return (m: Membre) => {
      const apercu = decrits.get(m) ?? apercuMembre(m, cadre);
      decrits.set(m, apercu);
      return apercu;
    };
  });
  private readonly montres = hautDAbord(this.etapes.visibles, A_L_ECRAN);
  readonly visibles = computed(() => this.montres().map(this.decrire()));
  /** Le haut seul est dessiné : sa fin, encore à l'écran, appellerait déjà la suite. */
  readonly reste = computed(() =>
    this.montres().length < this.etapes.visibles().length ? 0 : this.etapes.reste(),
  );

  /**
   * Empty until the space is ready, so that no false total appears. With a search or filter it
   * reads like "3 sur 12 membres"; otherwise it gives the total, plus the number of late members
   * when there are any.
   */
  readonly sousTitre = computed(() => {
    if (!this.g.pret()) return '';
    const total = this.base().length;
    if (this.q().trim() || this.etat() || this.comm()) {
      return `${this.filtres().length} sur ${total} membres`;
    }
    const retard = this.base().filter((m) => this.point(m).etat === 'en-retard').length;
    return pluriel(total, 'membre') + (retard ? ` · ${retard} en retard` : '');
  });

  constructor() {
    // Returning null outside tontine groups means no group is given to follow.
    this.tontinesGroupe.suivre(() => (this.estTontine() ? this.g.groupeId() : null));
  }

  plus(lignes?: number): void {
    this.etapes.plus(lignes);
  }

  /** Au toucher du champ : chaque nom se lit avant la première lettre, qui n'attend plus. */
  preparer(): void {
    this.base().forEach(chercheMembres('…'));
  }

  private readonly point = (m: Membre): PointMembre => this.points().get(m.id) ?? RIEN;

  /**
   * The tontine branch yields only late or up to date, while the other takes its state from the
   * contributions of the current exercise. Both read signals, so calling this inside a computed is
   * what keeps the points current.
   */
  private pointDe(m: Membre): PointMembre {
    const aujourdhui = this.aujourdhui();
    if (this.estTontine()) {
      const tontines = this.tontinesGroupe.tontines();
      return {
        etat: membreEnRetardTontine(tontines, m.id, aujourdhui) ? 'en-retard' : 'a-jour',
        carte: false,
        tontine: {
          nb: tontinesDuMembre(tontines, m.id).length,
          note: etoilesPonctualite(tontines, m.id, aujourdhui).note,
          aVerser: tontinesAVerser(tontines, m.id, aujourdhui).length > 0,
        },
      };
    }
    const [cotisations, exercice] = [dejaLa(this.g.cotisations()), this.g.anCot()];
    return {
      etat: statutCotisation(m, cotisations, exercice, this.g.groupe(), aujourdhui),
      carte: !!paiementCarte(m, cotisations, exercice, this.g.debutAnnee()),
      tontine: null,
    };
  }

  private aLEtat(m: Membre, cherche: EtatCherche): boolean {
    if (!cherche) return true;
    const { etat, carte, tontine } = this.point(m);
    if (cherche === 'etoiles5') return tontine?.note === 5;
    if (cherche === 'carte-payee') return carte;
    if (cherche === 'carte-non-payee') return !carte;
    // Uses the same 'termine' rule as the counts. If the two differed, a chip could announce more
    // members than its filter shows.
    return (etat === 'termine' ? 'a-jour' : etat) === cherche;
  }

  private dansCommission(m: Membre, cherchee: string): boolean {
    if (!cherchee) return true;
    const siennes = commissionsDuMembre(m).map(({ commissionId }) => commissionId);
    // A member whose commission ids are all unknown to the group counts as having none: someone
    // attached only to a removed 'c9' appears under this choice.
    return cherchee === SANS_COMMISSION
      ? !siennes.some((id) => this.commissionsParId().has(id))
      : siennes.includes(cherchee);
  }
}
