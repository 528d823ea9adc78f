/*
 * Presents each tracked payment as a card, lets a manager approve or refuse it, and tells the
 * server which ones were really looked at. The same list feeds the computed cards and an effect
 * that prepares captures and starts a viewing delay. A map of what was already reported stops list
 * updates from reporting the same state twice, while a second map keeps freshly decided cards
 * marked as new. Refusing uses one shared reason field, tied to the card whose id is in refus.
 */
import {
  Component,
  DestroyRef,
  computed,
  effect,
  inject,
  output,
  signal,
  untracked,
} from '@angular/core';
import { AvisCourant } from '@commun/kit/avis';
import { EnFinDePage } from '@commun/kit/directives/en-fin-de-page';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { objetPaiement, texteDecision } from '@commun/regles/argent/decisions-paiement';
import { formatMontant } from '@commun/regles/argent/montants';
import { nomFournisseur, nonVuPar, paiementDecide } from '@commun/regles/argent/paiements-suivis';
import { msHorodatage } from '@commun/regles/documents';
import type { Paiement } from '@commun/regles/enregistrements';
import { dateHeureCourte } from '@commun/regles/mois/dates-fr';
import { Valeur } from '@commun/kit/directives/valeur';
import { pageVue } from '../../partage/page-libre';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { DecisionPaiement } from '../../etat/gestion/paiements-a-verifier';
import { CapturesPaiement } from './captures';
import { DecisionsPaiements } from './decisions';
import { MemeArgent } from './meme-argent';

/** Le temps de regarder : plus court, un paiement n'a pas été vu. */
const VU_APRES_MS = 1500;

/**
 * 0 stands for "not decided yet". It serves both as the version of a payment in the two maps and
 * as a false value when filtering decided ones.
 */
const decideLe = (paiement: Paiement) => paiement.verification?.leMs ?? 0;

/** Dans la boite « À faire » : chaque paiement par lien, comparé au compte du groupe, puis décidé. */
@Component({
  selector: 'w-paiements-wave',
  imports: [EnFinDePage, Icone, MemeArgent, Suivi, TempsDeVoir, Valeur],
  templateUrl: './paiements-wave.html',
  styleUrl: './paiements-wave.css',
})
export class PaiementsWave {
  readonly retour = output<void>();

  protected readonly g = inject(EspaceGestion);
  private readonly avis = inject(AvisCourant);
  private readonly preuves = new CapturesPaiement();
  private readonly decisions = new DecisionsPaiements();

  protected readonly liste = this.g.paiements.enAttente;
  protected readonly images = this.preuves.images;
  protected readonly enCours = this.decisions.enCours;
  protected readonly question = this.decisions.question;
  protected readonly issue = (paiement: Paiement) => this.decisions.issue(paiement);
  protected readonly bloque = this.g.lectureSeule;
  /** Le paiement dont on écrit le refus. */
  protected readonly refus = signal<string | null>(null);
  protected readonly motif = signal('');

  /** Vues déjà dites au serveur, avec la décision qu'elles montraient. */
  private readonly vusEnvoyes = new Map<string, number>();
  /** Décisions nouvelles à l'ouverture : elles le restent tant que l'écran est là. */
  private readonly neufs = signal<ReadonlyMap<string, number>>(new Map());

  protected readonly cartes = computed(() =>
    this.g.wavesSuivis().map((paiement) => {
      const creeMs = msHorodatage(paiement.creeLe);
      const decide = paiementDecide(paiement);
      // neuf has two sources: unseen according to the record, or noted as new by this screen under
      // the same decision time. The second keeps the mark once the record says the payment was
      // seen.
      return {
        paiement,
        decide,
        refuse: paiement.verification?.decision === 'refuse',
        decision: decide ? texteDecision(paiement.verification) : '',
        neuf:
          nonVuPar(paiement, this.g.uid) ||
          (decide && this.neufs().get(paiement.id) === decideLe(paiement)),
        montant: formatMontant(paiement.montant ?? 0),
        fournisseur: nomFournisseur(paiement),
        objet: `${objetPaiement(paiement, this.g.debutAnnee())}${creeMs ? `\u00a0· ${dateHeureCourte(creeMs)}` : ''}`,
      };
    }),
  );

  constructor() {
    const minuteurs = new Set<ReturnType<typeof setTimeout>>();
    // Reports a group of ids after the delay. If the page is not in view by then, it starts
    // another full delay with the same ids, and so on until it is.
    const direVus = (ids: string[]) => {
      const minuteur = setTimeout(() => {
        // Removed first, so the set holds only timers still pending, including the one a new round
        // may add.
        minuteurs.delete(minuteur);
        // Sous le verrou ou derrière une autre application, personne ne les a vus.
        if (!pageVue()) return direVus(ids);
        // Sans réponse, ils restent à voir : la prochaine ouverture le redira.
        this.g.voirPaiementsWave(ids).catch(() => undefined);
      }, VU_APRES_MS);
      minuteurs.add(minuteur);
    };
    effect(() => {
      const suivis = this.g.wavesSuivis();
      // preparer and noterVus read and write other state; untracked leaves the list as the only
      // trigger.
      untracked(() => {
        this.preuves.preparer(suivis);
        const ids = this.noterVus(suivis);
        if (ids.length) direVus(ids);
      });
    });
    // Leaving before the delay ends cancels the report, so those payments are not declared seen.
    inject(DestroyRef).onDestroy(() => minuteurs.forEach(clearTimeout));
  }

  /**
   * Returns the ids to report and records them at once, before the delay runs, so that a list
   * update in between does not schedule them again. A payment recorded at 0 and later decided at
   * 5000 differs from its entry, so it is reported anew if still unseen.
   */
  private noterVus(suivis: readonly Paiement[]): string[] {
    const vus = suivis.filter(
      (p) => nonVuPar(p, this.g.uid) && this.vusEnvoyes.get(p.id) !== decideLe(p),
    );
    for (const p of vus) this.vusEnvoyes.set(p.id, decideLe(p));
    // Undecided payments give 0 and drop out here: only decisions need to be remembered as new.
    const decides = vus.filter(decideLe).map((p) => [p.id, decideLe(p)] as const);
    if (decides.length) this.neufs.update((neufs) => new Map([...neufs, ...decides]));
    return vus.map(({ id }) => id);
  }

  protected async charger(id: string): Promise<void> {
    // A returned value is the message explaining why the capture could not be shown.
    const manque = await this.preuves.charger(id);
    if (manque) this.avis.erreur(manque);
  }

  protected agrandir(image: string): void {
    this.g.afficheGrande.ouvrir(image, '', 'Capture du paiement');
  }

  protected ouvrirRefus(id: string): void {
    // The reason field is shared by all cards, so text typed for another payment must not carry
    // over.
    this.motif.set('');
    this.refus.set(id);
  }

  protected async decider(paiement: Paiement, action: DecisionPaiement): Promise<void> {
    // Only a refusal carries a reason; text left in the field is not sent with any other action.
    const motif = action === 'refuser' ? this.motif().trim() : '';
    const decide = await this.decisions.decider(paiement, action, motif);
    // Un autre refus a pu s'ouvrir pendant l'envoi.
    if (decide && this.refus() === paiement.id) this.refus.set(null);
  }
}
