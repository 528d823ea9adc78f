/*
 * Brings together what a member sees on arriving: dues, the next month payable online, the next
 * event and the latest message. Everything derives from the signals of EspaceMembre, so an answer
 * from the server or a change of day recomputes the values concerned. The one action, payer,
 * starts a contribution and hands over to the contributions page.
 */
import { Component, computed, inject } from '@angular/core';
import { Router } from '@angular/router';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Chargement } from '@commun/kit/chargement';
import { Cascade } from '@commun/kit/directives/cascade';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import { libelleMoyen, moyensEnLigneDuMembre } from '@commun/regles/argent/moyens-paiement';
import { evenementsAVenir } from '@commun/regles/evenements/echeances';
import { moisDeLExercice, rangDansExercice } from '@commun/regles/mois/mois';
import { titreMessage } from '@commun/regles/messages/boite';
import { CodeManquant } from '../../partage/code-manquant';
import { messagesAccueil } from '../boite/annonces-retirees';
import { EtatCotisations } from '../cotisations/etat-cotisations';
import { JeCotise } from '../cotisations/je-cotise';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { PaiementsSuivis } from '../../paiements/en-cours/paiements-suivis';
import { MesPaiementsEnCours } from '../paiements/mes-paiements-en-cours';
import { BandeauDesactive } from './bandeau-desactive';
import { BandeauGroupeSupprime } from './bandeau-groupe-supprime';
import { BandeauNotif } from './bandeau-notif';
import { CarteEvenementMembre } from './carte-evenement-membre';
import { CarteMesCotisations } from './carte-mes-cotisations';
import { CarteMessages } from './carte-messages';
import { CartePretsMembre } from './carte-prets-membre';
import { CarteTontineMembre } from './carte-tontine-membre';
import { evenementAccueil } from './evenement-membre';
import { MesLies } from './mes-lies';
import { TuileEvenement } from './tuile-evenement';

/** L'accueil d'un membre : où il en est, ce qu'il peut payer, et ce que le groupe lui dit. */
@Component({
  selector: 'w-accueil-membre',
  imports: [
    Faits,
    BandeauDesactive,
    BandeauGroupeSupprime,
    BandeauNotif,
    CarteEvenementMembre,
    CarteMesCotisations,
    CarteMessages,
    CartePretsMembre,
    CarteTontineMembre,
    Cascade,
    Chargement,
    CodeManquant,
    EnteteMembre,
    EtatCotisations,
    Icone,
    MesLies,
    MesPaiementsEnCours,
    Suivi,
    TuileEvenement,
  ],
  templateUrl: './accueil.html',
  styleUrl: './accueil.css',
})
export class Accueil {
  protected readonly e = inject(EspaceMembre);
  private readonly routeur = inject(Router);
  protected readonly suivis = inject(PaiementsSuivis);
  private readonly cotiser = new JeCotise();
  protected readonly large = ecranLarge();

  /** Sans elles, il manque un paiement à faire, un message ou une personne, sans que rien ne le montre. */
  protected readonly complements = computed(() => {
    // Linked members count when that function is on, and messages on a narrow screen alone; a list
    // left out here is not reported as missing.
    const { paiementsEnAttente, messages, membres } = this.e.listes;
    const lies = this.e.fonctions().membresLies ? [membres] : [];
    return [paiementsEnAttente, ...lies, ...(this.large() ? [] : [messages])];
  });

  /** Le premier mois qu'il peut payer d'ici ; pendant un paiement, seulement s'il en doit d'autres. */
  protected readonly jeCotise = computed(() => {
    // Null while the member is unknown, when no online means is open to them, or when no month
    // qualifies.
    const membre = this.e.membre();
    const moyens = moyensEnLigneDuMembre(this.e.groupe(), membre);
    const [enCours, debut] = [this.e.moisEnCours(), this.e.debutAnnee()];
    const ceMois = rangDansExercice(new Date(this.e.aujourdhui()).getMonth(), debut);
    // With a year starting in January, June has rank 5: a pending payment limits the choice to the
    // first 6 months, January to June. With none pending, all 12 are open, so paying ahead is
    // possible.
    const proposes = moisDeLExercice(debut).slice(0, enCours.size ? ceMois + 1 : 12);
    // The first match wins, so the order of moisAPayer decides which month is offered. Months in a
    // pending payment are skipped to avoid paying them twice.
    const prochain = this.e
      .moisAPayer()
      .find((mois) => !enCours.has(mois) && proposes.includes(mois));
    if (!membre || !moyens.length || !prochain) return null;
    // Several means can share a label; the Set keeps one of each, in order of first appearance.
    return {
      prochain,
      mensuel: lireMontant(membre.montant),
      moyens: [...new Set(moyens.map((moyen) => libelleMoyen(moyen).lib))].join(', '),
    };
  });
  /**
   * Null until the member is known, when the events function is off, or when nothing is coming up.
   * Otherwise the first upcoming event is prepared for this member.
   */
  protected readonly prochain = computed(() => {
    const membre = this.e.membre();
    if (!membre || !this.e.fonctions().evenements) return null;
    const date = new Date(this.e.aujourdhui());
    // The day comes from the space, as in jeCotise, so both agree on what today is.
    const [premier] = evenementsAVenir(dejaLa(this.e.evenements()), date);
    return premier ? evenementAccueil(this.e, membre, premier) : null;
  });
  /**
   * Undefined when there is no message to show.
   */
  protected readonly dernier = computed(() => messagesAccueil(this.e)[0]);

  protected readonly nombre = formatNombre;
  protected readonly titre = titreMessage;

  /**
   * In read-only mode nothing starts and the page stays put. Otherwise commencer runs before the
   * navigation, so the contribution is already begun when the contributions page opens.
   */
  protected payer(): void {
    if (this.e.lectureSeule()) return;
    this.cotiser.commencer();
    void this.routeur.navigateByUrl('/m/cotisations');
  }
}
