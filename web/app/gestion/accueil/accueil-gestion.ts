import { Component, ElementRef, computed, effect, inject, signal, viewChild } from '@angular/core';
import { calculSur, dejaLa } from '@commun/donnees/listes-suivies';
import { PretsGroupe } from '@commun/donnees/prets';
import { TontinesGroupe } from '@commun/donnees/tontines';
import { Cascade } from '@commun/kit/directives/cascade';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import { apercuPaiementsEnAttente } from '@commun/regles/argent/paiements-suivis';
import { syntheseAnnee } from '@commun/regles/argent/synthese-annee';
import {
  recettesDuMois,
  repartitionAnnee,
  resumeSixMois,
  retardsEtDemandes,
  serieSixMois,
  statsMois,
} from '@commun/regles/argent/tableau-de-bord';
import { retardsDesTontines } from '@commun/regles/messages/retard-tontine';
import { jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { mouvementsDates } from '@commun/regles/prets/bilan';
import { moisDus } from '@commun/regles/personnes/statuts';
import { statsTontineMois } from '@commun/regles/tontine/caisse';
import { aTontinePropre } from '@commun/regles/tontine/liste';
import { nbEnRetardTontine } from '@commun/regles/tontine/ponctualite';
import { CarteAdhesion } from '../../groupes/carte-adhesion';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { CodeManquant } from '../../partage/code-manquant';
import { heureParJour } from '../../partage/horloges';
import { pageLibre } from '../../partage/page-libre';
import { GraphiqueBarres } from '../../partage/graphiques/graphique-barres';
import { GraphiqueLignes } from '../../partage/graphiques/graphique-lignes';
import { PaiementsAValider } from '../../paiements/a-valider/paiements-a-valider';
import { AccueilPerso } from '../../perso/accueil-perso';
import { VoletPaiements } from '../../paiements/a-valider/volet-paiements';
import { autresListesCaisse, autresMouvementsCaisse } from '../../etat/gestion/autres-mouvements';
import { EnteteGestion } from '../../etat/gestion/entete-gestion';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { AFaire } from './a-faire';
import { ActionsRapides } from './actions-rapides';
import { CarteCaisse } from './carte-caisse';
import { CarteCotisationsMois } from './carte-cotisations-mois';
import { CarteDepensesMois } from './carte-depenses-mois';
import { CarteEvenementGestion } from './carte-evenement-gestion';
import { CartePretsGestion } from './carte-prets-gestion';
import { CarteTontineGestion } from './carte-tontine-gestion';
import { demandesEntree, tachesAccueil } from './taches-accueil';

/** La carte « À faire » est un coup d'œil : elle part d'elle-même, la cloche garde la liste. */
const COUP_D_OEIL_MS = 4600;
const SORTIE_MS = 400;
/** Sous le verrou, un dialogue ou l'accueil de Tuvo, il n'a rien vu : son temps repart du début. */
const PAS_MS = 200;

/** Le tableau de bord : ce que contient la caisse, qui est en retard, et quoi faire. */
@Component({
  selector: 'w-accueil',
  imports: [
    // Seul, hors des listes : son code ne se charge que pour qui le voit.
    AccueilPerso,
    ...[AFaire, ActionsRapides, CarteAdhesion, CarteCaisse, CarteCotisationsMois],
    ...[CarteDepensesMois, CarteEvenementGestion, CartePretsGestion, CarteTontineGestion],
    ...[
      Cascade,
      CodeManquant,
      EnteteGestion,
      GraphiqueBarres,
      GraphiqueLignes,
      PaiementsAValider,
      Suivi,
      VoletPaiements,
    ],
  ],
  templateUrl: './accueil-gestion.html',
  styleUrl: './accueil-gestion.css',
})
export class AccueilGestion {
  protected readonly g = inject(EspaceGestion);
  private readonly tontines = inject(TontinesGroupe);
  private readonly prets = inject(PretsGroupe);
  private readonly guide = inject(GuideTuvo);
  private readonly autres = autresMouvementsCaisse();

  protected readonly nombre = formatNombre;

  private readonly heure = heureParJour();
  protected readonly jour = computed(() => new Date(this.heure()));
  /** « Samedi 19 décembre 2026 » */
  protected readonly dateDuJour = computed(() => {
    const texte = `${jourEnToutesLettres(this.jour())} ${this.jour().getFullYear()}`;
    return texte.charAt(0).toUpperCase() + texte.slice(1);
  });

  protected readonly gestion = !this.g.lectureSeuleRole;
  protected readonly lectureSeule = this.g.lectureSeule;
  private readonly fonctions = this.g.fonctions;
  protected readonly entreesDepenses = computed(() => this.g.typeGroupe().id !== 'tontine');
  protected readonly perso = computed(
    () => this.fonctions().financesPerso && !this.fonctions().membres,
  );

  /** Sans elles, des montants restent « … ». */
  private readonly autresListes = autresListesCaisse();
  protected readonly complements = computed(() => [
    ...this.autresListes,
    this.g.paiements.enAttente,
  ]);

  // ——— Les listes que la page attend : rien ne se montre avant elles

  protected readonly membres = computed(() => dejaLa(this.g.membres()));
  private readonly cots = computed(() => dejaLa(this.g.cotisations()));
  private readonly deps = computed(() => dejaLa(this.g.depenses()));
  protected readonly evs = computed(() => dejaLa(this.g.evenements()));
  protected readonly avecEvenements = computed(
    () => this.fonctions().evenements && this.evs().length > 0,
  );

  // ——— Les tontines

  protected readonly tontine = this.g.parTours;
  private readonly listeTontines = computed(() =>
    this.fonctions().tontine && !this.tontines.erreur() ? this.tontines.tontines() : undefined,
  );
  /** `null` : le groupe ne se suit pas par ses tontines ; `undefined` : elles ne sont pas là. */
  protected readonly encaisse = computed(() => {
    if (!this.tontine()) return null;
    const tontines = this.listeTontines();
    return tontines && statsTontineMois(tontines, this.cots(), this.jour());
  });
  protected readonly remis = computed(() => {
    if (!this.tontine()) return null;
    return this.listeTontines() && this.tontines.sortiesCaisse();
  });
  private readonly retardTontine = computed(() => {
    const tontines = this.listeTontines();
    if (!aTontinePropre(tontines)) return null;
    const ids = this.membres().map(({ id }) => String(id));
    return nbEnRetardTontine(tontines, ids, this.jour());
  });

  // ——— Les chiffres

  protected readonly caisse = computed(() => {
    const autres = this.autres();
    if (!autres) return undefined;
    const [membres, groupe] = [this.membres(), this.g.groupe()];
    const listes = [this.cots(), this.deps(), this.evs()] as const;
    const synthese = syntheseAnnee(membres, ...listes, groupe, this.jour(), autres);
    const enRetard = this.retardTontine();
    // Ce retard est celui des tours : les cotisations échues n'en disent rien.
    return enRetard === null ? synthese : { ...synthese, enRetard, manque: 0 };
  });
  /** Un prêt rendu y est une autre entrée, comme mois par mois. */
  protected readonly legende = calculSur([this.g.listes.entrees], (entrees) => {
    if (!this.autres()) return undefined;
    const rendus = mouvementsDates(dejaLa(this.prets.docs())).filter((m) => m.sens === 'entree');
    const listes = [this.cots(), this.evs(), this.deps()] as const;
    return repartitionAnnee(...listes, [...entrees, ...rendus], this.jour());
  });
  protected readonly entreesMois = calculSur([this.g.listes.entrees], (entrees) => {
    const jour = this.jour();
    const [mois, prec] = [0, 1].map((avant) => {
      const premier = new Date(jour.getFullYear(), jour.getMonth() - avant, 1);
      const [annee, numero] = [premier.getFullYear(), premier.getMonth()];
      return recettesDuMois(this.cots(), this.evs(), entrees, annee, numero);
    }) as [number, number];
    return { mois, prec };
  });
  protected readonly mois = computed(() =>
    statsMois(this.membres(), this.cots(), this.deps(), this.jour(), this.g.debutAnnee()),
  );
  protected readonly series = computed(() =>
    serieSixMois(this.cots(), this.deps(), this.jour(), this.g.debutAnnee()),
  );
  protected readonly resume = computed(() => resumeSixMois(this.series()));
  /** Les mêmes mois avec tout ce qui est entré, comme le dit la carte du mois. */
  protected readonly mouvements = calculSur([this.g.listes.entrees], (entrees) => {
    const series = this.series().map((mois) => ({
      ...mois,
      cot: recettesDuMois(this.cots(), this.evs(), entrees, mois.a, mois.m),
    }));
    return { series, ...resumeSixMois(series) };
  });

  // ——— À faire

  protected readonly aValider = computed(
    () => this.g.estGestion && apercuPaiementsEnAttente(this.g.paiementsAValider()).total > 0,
  );
  protected readonly voletPaiements = signal(false);

  protected readonly taches = computed(() => {
    if (!this.gestion) return [];
    const [membres, groupe] = [this.membres(), this.g.groupe()];
    const { retard, demandes } = retardsEtDemandes(membres, this.cots(), groupe, this.jour());
    // Les chiffres comptent aussi qui a versé tard, mais tout, ou ne doit encore aucun mois : le rappel, non.
    const { enRetard } = retardsDesTontines(this.listeTontines(), this.jour());
    const retardataires = enRetard
      ? membres.filter(({ id }) => enRetard(String(id))).length
      : moisDus(this.g.anCot(), groupe, this.jour()) && retard;
    // Tant que les tontines manquent, on ne sait pas encore lequel des deux retards compte.
    const inconnu = this.fonctions().tontine && !this.listeTontines();
    const aucune = { inscriptions: 0, reintegrations: 0 };
    return tachesAccueil({
      // La liste contient toujours les administrateurs du compte.
      sansMembre: membres.every(({ profil }) => profil === 'admin'),
      enRetard: inconnu || this.g.seul() ? 0 : retardataires,
      retardTontine: !!enRetard,
      montants: demandes,
      ...(this.g.estAdmin ? demandesEntree(dejaLa(this.g.membresTous())) : aucune),
    });
  });
  private readonly afaireVu = signal(true);
  protected readonly afaireSortie = signal(false);
  protected readonly afaire = computed(() => this.afaireVu() && this.taches().length > 0);
  private readonly carteAFaire = viewChild<AFaire, ElementRef<HTMLElement>>('carteAFaire', {
    read: ElementRef,
  });

  protected readonly adhesion = computed(
    () =>
      this.gestion &&
      this.fonctions().membres &&
      (this.g.estAdmin || this.g.groupe()?.adhesion?.actif === true),
  );

  /** Le bas de la page, une fois les chiffres peints ; d'emblée quand on y revient. */
  protected readonly bas = signal(this.g.pret());

  constructor() {
    effect(() => {
      if (this.g.pret()) requestAnimationFrame(() => setTimeout(() => this.bas.set(true)));
    });
    this.compterLeCoupDOeil();
  }

  /** « À faire » s'en va une fois vu : les chiffres sont là, et rien ne couvre la page. */
  private compterLeCoupDOeil(): void {
    const refusee = () => this.autresListes.some((liste) => liste.erreur());
    const posee = computed(() => this.g.pret() && (!!this.caisse() || refusee()));
    effect((annuler) => {
      if (!posee()) return;
      let minuteur: ReturnType<typeof setTimeout>;
      const ensuite = (ms: number, faire: () => void) => (minuteur = setTimeout(faire, ms));
      let vue = 0;
      const compter = (): void => {
        const libre = pageLibre() && !this.guide.bulle();
        vue = libre ? vue + PAS_MS : 0;
        if (vue < COUP_D_OEIL_MS) {
          ensuite(PAS_MS, compter);
          return;
        }
        this.replierAFaire();
        ensuite(SORTIE_MS, () => this.afaireVu.set(false));
      };
      ensuite(PAS_MS, compter);
      annuler(() => clearTimeout(minuteur));
    });
  }

  /** Une hauteur « auto » ne se replie pas en douceur : la sienne se fixe d'abord. */
  private replierAFaire(): void {
    const carte = this.carteAFaire()?.nativeElement;
    if (carte) carte.style.maxHeight = `${carte.offsetHeight}px`;
    requestAnimationFrame(() => this.afaireSortie.set(true));
  }
}
