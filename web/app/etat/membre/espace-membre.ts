/*
 * L'état de l'espace membre : `inject(EspaceMembre)` dans toute page et tout volet de /m.
 *
 *   Qui        uid, groupeId, membre, groupe ; lectureSeule (désactiver ce qui écrit), horsLigne,
 *              groupeSupprime ; idsLies, lies (les personnes pour qui il paie), parent (qui paie pour lui)
 *   Le groupe  typeGroupe, fonctions, debutAnnee, anCot, libAn(), moisLibres
 *   Ses listes cotisations (avec celles de ses liés : les trier par `membreId`), evenements :
 *              `undefined` avant la réponse ; `pret`, `erreur`
 *              listes.cotisations… : les mêmes, pour `<w-suivi>` et `calculSur` qui savent leur refus ;
 *              refusées, elles sont vides : commencer par là
 *   Payer      moisAPayer, moisEnVerification, moisEnCours ; anneeVue, cotiseMode, cotiseChoix,
 *              commencerCotise() (un écran passe par `JeCotise`), annulerCotise()
 *   La boîte   messages, nonLus, pastille, marquerLu(), toutMarquerLu(), vision, ouvrirVisionneuse(), toucherCloche()
 *   Le temps   aujourdhui et jourIso (changent à minuit), minute
 *   Les pages  page, retour
 *   Le reste   imagesEvenements, affiche ; recusAConfirmer, repondreRecu() ; historique()
 */
import { Injectable, computed, inject } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { dejaLa } from '@commun/donnees/listes-suivies';
import type { Session } from '@commun/donnees/session';
import { VisionneuseAffiche } from '@commun/kit/visionneuse-affiche';
import { affichesParEvenement, imagesDesEvenements } from '@commun/regles/evenements/affiches';
import {
  type HistoriqueVersements,
  donneesHistorique,
} from '@commun/regles/fichiers/pdf-historique';
import { pageMembreDe, retourMembreDe } from '@commun/regles/groupe/pages-membre';
import { etiquetteExercice, dateIso } from '@commun/regles/mois/mois';
import { liesDe, parentDe } from '@commun/regles/personnes/lies';
import { filter, map } from 'rxjs';
import { heureParJour, heureParMinute } from '../../partage/horloges';
import { RecusSuivis, type SourceRecus } from '../../partage/recus-suivis';
import { ReglagesGroupe } from '../../partage/reglages-groupe';
import { BoiteMembre } from './boite-membre';
import { ChoixMois } from './choix-mois';
import { Cloche } from './cloche';
import { ListesMembre } from './listes-membre';

const SANS_SESSION: Session = { jeton: '', uid: '', role: 'membre', groupeId: '' };

/** La coquille en fournit un, qui vit autant qu'elle ; chaque matière a sa petite classe. */
@Injectable()
export class EspaceMembre implements SourceRecus {
  private readonly k = inject(ClientDonnees);

  /** L'heure, renouvelée à chaque minute. */
  readonly minute = heureParMinute();
  /** L'heure, renouvelée à minuit : ce qui en dépend ne se refait qu'une fois par jour. */
  readonly aujourdhui = heureParJour();
  readonly jourIso = computed(() => dateIso(new Date(this.aujourdhui())));

  // ——— Qui est là

  // Changer de compte ou de groupe rouvre toute l'application.
  readonly session = this.k.session() ?? SANS_SESSION;
  /** L'id de son compte, et de sa fiche. */
  readonly uid = this.session.uid;
  readonly groupeId = this.session.groupeId || '';

  readonly listes = new ListesMembre(this.uid, this.groupeId);
  readonly membre = this.listes.membre;
  readonly groupe = this.listes.groupe;
  readonly pret = this.listes.pret;
  readonly erreur = this.listes.erreur;

  private readonly reglages = new ReglagesGroupe(this.groupe, this.aujourdhui);
  readonly typeGroupe = this.reglages.typeGroupe;
  readonly fonctions = this.reglages.fonctions;
  readonly debutAnnee = this.reglages.debutAnnee;
  readonly anCot = this.reglages.anCot;
  readonly moisLibres = this.reglages.moisLibres;
  readonly groupeSupprime = this.reglages.groupeSupprime;

  readonly horsLigne = this.k.horsLigne;
  /** On lit tout, mais rien ne s'enregistre. */
  readonly lectureSeule = computed(
    () => this.groupeSupprime() || this.listes.desactive() || this.horsLigne(),
  );

  /** Les personnes pour qui il paie, en trente au plus. */
  readonly idsLies = this.listes.idsLies;
  readonly lies = computed(() =>
    liesDe({ lies: this.idsLies() }, dejaLa(this.listes.membres.docs())).filter(
      ({ actif }) => actif !== false,
    ),
  );
  /** Le membre qui paie pour lui. */
  readonly parent = computed(() => parentDe(this.membre(), dejaLa(this.listes.membres.docs())));

  // ——— Ce qu'il verse

  readonly cotisations = this.listes.cotisations.docs;
  readonly evenements = this.listes.evenements.docs;

  private readonly mois = new ChoixMois(this.listes, this.reglages, this.groupeId, {
    heure: this.aujourdhui,
    lectureSeule: this.lectureSeule,
  });
  readonly moisEnVerification = this.mois.enVerification;
  /** D'un paiement par lien déjà commencé : on peut encore les payer autrement. */
  readonly moisEnCours = this.mois.enCours;
  /** Ceux de l'exercice en cours ; aucun tant qu'on ne sait pas ce qui est déjà payé. */
  readonly moisAPayer = this.mois.aPayer;
  /** L'exercice que montrent les grilles. */
  readonly anneeVue = this.mois.anneeVue;
  /** Il choisit des mois à payer en ligne, et lesquels. */
  readonly cotiseMode = this.mois.choisit;
  readonly cotiseChoix = this.mois.choix;

  private readonly recus = new RecusSuivis(this.listes.recus, this.uid, this.minute);
  readonly recusAConfirmer = this.recus.aConfirmer;

  // ——— Sa boîte

  private readonly cloche = new Cloche(this.uid, this.groupeId);
  private readonly boite = new BoiteMembre(this.listes.messages);
  readonly envois = this.boite.envois;
  readonly lusIci = this.boite.lusIci;
  readonly messages = this.boite.messages;
  readonly nonLus = this.boite.nonLus;
  readonly pastille = this.boite.pastille;
  /** Le message que la visionneuse doit ouvrir ; sans id, le premier non lu. */
  readonly vision = this.boite.vision;

  /** L'affiche de chaque événement à venir, sinon l'image d'un message qui l'annonce. */
  readonly imagesEvenements = computed(() =>
    imagesDesEvenements(
      this.messages(),
      dejaLa(this.evenements()),
      new Date(this.aujourdhui()),
      affichesParEvenement(this.listes.affiches.docs()),
    ),
  );
  readonly affiche = inject(VisionneuseAffiche).ouverte;

  // ——— Les pages

  private readonly adresse = toSignal(
    inject(Router).events.pipe(
      filter((evenement) => evenement instanceof NavigationEnd),
      map(({ urlAfterRedirects }) => urlAfterRedirects),
    ),
    { initialValue: inject(Router).url },
  );
  readonly page = computed(() => pageMembreDe(this.adresse()));
  /** Où ramène l'en-tête ; `null` sur les pages par où l'on commence. */
  readonly retour = computed(() => retourMembreDe(this.page()));

  /** « 2025 », ou « 2025-2026 » quand l'exercice ne commence pas en janvier. */
  libAn(annee: number): string {
    return etiquetteExercice(annee, this.debutAnnee());
  }

  /** Ses propres versements, par année ; `null` tant qu'une liste manque. Se passe tel quel. */
  readonly historique = (): HistoriqueVersements | null => {
    const { siennes, evenements } = this.listes;
    const [membre, cotisations, participations] = [
      this.membre(),
      siennes.docs(),
      evenements.docs(),
    ];
    if (!membre || !cotisations || !participations) return null;
    if (siennes.erreur() || evenements.erreur()) return null;
    return donneesHistorique(membre, this.groupe(), cotisations, participations);
  };

  repondreRecu: RecusSuivis['repondre'] = (id, reponse, motif) =>
    this.recus.repondre(id, reponse, motif);

  /** Entre dans le choix des mois : ceux qu'il veut, sinon le premier à payer, sont déjà choisis. */
  commencerCotise(voulus?: readonly string[]): void {
    this.mois.commencer(voulus);
  }

  annulerCotise(): void {
    this.mois.annuler();
  }

  marquerLu(id: string): void {
    this.boite.marquerLu(id);
  }

  toutMarquerLu(): void {
    this.boite.toutMarquerLu();
  }

  ouvrirVisionneuse(id: string | null = null): void {
    this.toucherCloche();
    this.vision.set({ id });
  }

  /** Un toucher de la cloche est le bon moment pour proposer les notifications de cet appareil. */
  toucherCloche(): void {
    void this.cloche.toucher();
  }
}
