import {
  Component,
  DestroyRef,
  type OnInit,
  booleanAttribute,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { FormField, FormRoot, form, maxLength } from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { EnvoisArgent, type Feuille } from '@commun/donnees/envois-argent';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Faits } from '@commun/kit/faits';
import { montrerErreurs } from '@commun/kit/formulaire';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { formatNombre } from '@commun/regles/argent/montants';
import { dateAbregee } from '@commun/regles/mois/dates-fr';
import { dateLocale, dateIso } from '@commun/regles/mois/mois';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { initialesMembre } from '@commun/regles/personnes/noms';
import { MODES_PRET, MOTIF_MAX, reporter, texteTauxPret } from '@commun/regles/prets/conditions';
import type { Pret, RemboursementPret } from '@commun/regles/prets/enregistrements';
import { moisLisible } from '@commun/regles/prets/mois-prets';
import {
  avancement,
  erreurRemboursement,
  estVerse,
  etatsEcheances,
  peutDecider,
  prochaineEcheance,
  remboursePret,
  resteDu,
  statutLisible,
} from '@commun/regles/prets/suivi';
import { jourDuPret } from '@commun/regles/prets/bilan';
import { Echeancier } from './echeancier';
import { annulesDepuis } from '../partage/annules-depuis';
import { FocusArme } from '../partage/focus-arme';

const PHRASE = {
  reseau: 'Pas de connexion internet',
  autre: 'Action impossible pour le moment.',
};

/** Un prêt, et tout ce qui se fait dessus. La fiche vient du serveur ; le volet n'y change rien lui-même. */
@Component({
  selector: 'w-volet-pret',
  imports: [Faits, Echeancier, FocusArme, FormField, FormRoot, Icone, Montant, TempsDeVoir, Volet],
  templateUrl: './volet-pret.html',
  styleUrl: './volet-pret.css',
})
export class VoletPret implements OnInit {
  private readonly serveur = inject(FonctionsServeur);
  private readonly argent = inject(EnvoisArgent);
  private readonly dialogues = inject(Dialogues, { optional: true });
  private readonly vie = inject(DestroyRef);
  private readonly volet = viewChild.required(Volet);

  /** La fiche suivie : une décision prise ailleurs se voit ici. */
  readonly p = input.required<Pret>();
  /** Ce qui distingue l'emprunteur d'un autre du même nom : un responsable seul le lit. */
  readonly repere = input('');
  readonly uid = input.required<string>();
  /** Décide, et enregistre les remboursements. */
  readonly gestion = input(false, { transform: booleanAttribute });
  /** Annule un remboursement. */
  readonly admin = input(false, { transform: booleanAttribute });
  readonly lectureSeule = input(false, { transform: booleanAttribute });
  readonly retour = input('Prêts');
  readonly ferme = output();

  // ——— Le prêt

  protected readonly moi = computed(() => this.p().membreId === this.uid());
  protected readonly statut = computed(() => statutLisible(this.p()));
  protected readonly initiales = computed(() =>
    initialesMembre({ prenom: this.p().membreNom ?? '' }),
  );
  protected readonly qui = computed(() =>
    avecRepere(this.p().membreNom || 'ce membre', this.repere()),
  );
  protected readonly verse = computed(() => estVerse(this.p()));
  protected readonly avance = computed(() => avancement(this.p()));
  protected readonly rembourse = computed(() => remboursePret(this.p()));
  protected readonly reste = computed(() => resteDu(this.p()));
  protected readonly prochaine = computed(() => prochaineEcheance(this.p()));
  protected readonly echeances = computed(() => {
    const p = this.p();
    if (p.statut === 'demande') return p.echeancier ?? [];
    return this.verse() ? etatsEcheances(p) : [];
  });
  protected readonly remboursements = computed(() =>
    [...(this.p().remboursements ?? [])].reverse(),
  );
  protected readonly decision = computed(() =>
    this.verse() || this.p().statut === 'refuse' ? this.p().decision : null,
  );

  protected readonly decidable = computed(
    () => this.gestion() && peutDecider(this.p(), this.uid()),
  );
  protected readonly remboursable = computed(
    () => this.gestion() && !this.moi() && this.p().statut === 'accorde',
  );
  protected readonly annulable = computed(() => this.moi() && this.p().statut === 'demande');

  // ——— La saisie

  protected readonly modes = MODES_PRET;
  protected readonly aujourdhui = dateIso();
  private readonly saisie = signal({
    /** Tapé, ou déjà envoyé ; sinon, c'est ce qui est dû à la prochaine échéance. */
    montant: null as number | null,
    date: this.aujourdhui,
    /** Pour remettre l'argent, puis pour le recevoir. */
    mode: MODES_PRET[0]!,
    motifRefus: '',
  });
  protected readonly f = form(this.saisie, (champ) => maxLength(champ.motifRefus, MOTIF_MAX), {
    submission: {
      action: () => this.rembourser(),
      onInvalid: (f) => {
        this.action.erreur.set('');
        montrerErreurs(f);
      },
    },
  });
  protected readonly montant = computed(
    () => this.saisie().montant ?? this.prochaine()?.montant ?? 0,
  );
  /** La fiche d'avant le remboursement enregistré : tant qu'elle est là, le suivant se tromperait de reste. */
  private readonly depassee = signal<Pret | null>(null);
  protected readonly aJour = computed(() => this.depassee() !== this.p());
  /** Ceux que la fiche montrait au premier essai. */
  private avant: ReadonlySet<string> = new Set();
  /** Combien la fiche en montrait à l'ouverture, ou quand le dernier s'est enregistré. */
  private readonly vus = signal(0);
  private readonly annules = annulesDepuis(() => this.p().remboursements ?? []);
  /** Ce qui est tapé de nouveau n'est pas un second essai : la liste, au-dessus, montre peut-être le premier. */
  private readonly feuille = computed((): Feuille => {
    this.annules();
    return { ...this.saisie(), vus: this.vus() };
  });
  protected readonly choisi = signal<string | null>(null);

  protected readonly action = new ActionEnCours();
  private readonly statutAgi = signal<Pret['statut']>(undefined);
  /** La fiche a changé d'état : ce que l'on croyait manqué est fait, ou n'a plus de sens. */
  protected readonly erreur = computed(() =>
    this.statutAgi() === this.p().statut ? this.action.erreur() : '',
  );
  protected readonly bloque = computed(() => this.action.enCours() || this.lectureSeule());

  protected readonly nombre = formatNombre;
  protected readonly dateCourte = dateAbregee;
  protected readonly jourDuPret = jourDuPret;
  protected readonly moisLisible = moisLisible;
  protected readonly texteTaux = texteTauxPret;

  ngOnInit(): void {
    this.avant = new Set(this.ids());
    this.vus.set(this.avant.size);
  }

  /** « 2 févr. 2026 » ; un texte qui n'est pas un jour reste tel quel. */
  protected jour(date = ''): string {
    return /^\d{4}-\d{2}-\d{2}$/.test(date) ? dateAbregee(dateLocale(date).getTime()) : date;
  }

  protected remise(mode: string): string {
    if (mode === 'Espèces') return 'remis en espèces';
    return `remis par ${mode === 'Virement Bancaire' ? 'virement bancaire' : mode}`;
  }

  // ——— Les gestes

  protected async decider(decision: 'accorder' | 'refuser'): Promise<void> {
    const { id: pretId, montant, total, duree } = this.p();
    // « Fatou Diop, Mat. 12, sera prévenu ».
    const nom = this.qui() + (this.repere() && ',');
    const somme = formatNombre(montant);
    const { mode, motifRefus } = this.saisie();
    const motif = motifRefus.trim();
    const accorde = decision === 'accorder';
    const { debut } = reporter(this.p());
    const premier = debut ? `, à partir de ${moisLisible(debut).toLowerCase()}` : '';
    const question = accorde
      ? {
          titre: `Accorder ${somme} FCFA ?`,
          texte: `Le prêt de ${nom} est accordé : ${somme} FCFA sortent de la caisse (${mode.toLowerCase()}). Remboursement : ${formatNombre(total)} FCFA en ${duree} mois${premier}.`,
          bouton: 'Accorder',
        }
      : {
          titre: 'Refuser ce prêt ?',
          texte: `${nom} sera prévenu${motif ? ' avec votre motif' : ''}.`,
          bouton: 'Refuser',
          danger: true,
        };
    // Un autre responsable a pu décider pendant que la question était ouverte.
    if (!(await this.confirmer(question)) || !this.decidable()) return;
    const fait = await this.agir(
      () => this.serveur.agir('pret', 'decider', { pretId, decision, mode, motif }),
      accorde ? 'Prêt accordé' : 'Prêt refusé',
    );
    if (fait) this.f.motifRefus().value.set('');
  }

  private async rembourser(): Promise<void> {
    const p = this.p();
    const { date, mode } = this.saisie();
    const envoi = { pretId: p.id, montant: this.montant(), date, mode };
    // Ce qui part reste dans le champ, quoi que devienne la prochaine échéance.
    this.f.montant().value.set(envoi.montant);
    const feuille = this.feuille();
    const recoit = { fiche: p.id, rang: this.ids().length };
    const second = this.argent.attend(feuille, recoit);
    // Déjà enregistré peut-être : le serveur le sait, le nouveau reste ne le dit pas.
    const erreur = second ? null : erreurRemboursement(envoi.montant, p);
    if (erreur) {
      this.statutAgi.set(p.statut);
      this.action.erreur.set(erreur);
      return;
    }
    if (!second) this.avant = new Set(this.ids());
    // La fiche suivie le compte peut-être déjà.
    const compte = () => this.ids().some((id) => !this.avant.has(id));
    const fait = await this.agir(
      () => this.argent.envoyer(feuille, recoit, 'pret', 'rembourser', envoi),
      () =>
        this.reste() > (compte() ? 0 : envoi.montant)
          ? 'Remboursement enregistré'
          : 'Prêt entièrement remboursé',
    );
    if (!fait) return;
    this.vus.set(this.ids().length);
    this.f.montant().value.set(null);
    if (!compte()) this.depassee.set(this.p());
  }

  private ids(): string[] {
    return (this.p().remboursements ?? []).map(({ id }) => id);
  }

  protected async annulerRemboursement({ id, montant, date }: RemboursementPret): Promise<void> {
    const oui = await this.confirmer({
      titre: 'Annuler ce remboursement ?',
      texte: `${formatNombre(montant)} FCFA du ${this.jour(date)} sortent des remboursements (et de la caisse).`,
      bouton: 'Annuler le remboursement',
      danger: true,
    });
    if (!oui) return;
    const corps = { pretId: this.p().id, remboursementId: id };
    const fait = await this.agir(
      () => this.serveur.agir('pret', 'annuler-remboursement', corps),
      'Remboursement annulé',
    );
    if (fait) this.choisi.set(null);
  }

  protected async annuler(): Promise<void> {
    const oui = await this.confirmer({
      titre: 'Annuler votre demande ?',
      texte: 'Vous pourrez en faire une nouvelle ensuite.',
      bouton: 'Annuler la demande',
      danger: true,
    });
    if (!oui || !this.annulable()) return;
    const fait = await this.agir(
      () => this.serveur.agir('pret', 'annuler', { pretId: this.p().id }),
      'Demande annulée',
    );
    if (fait && !this.vie.destroyed) this.volet().fermer();
  }

  private async confirmer(question: Parameters<Dialogues['demander']>[0]): Promise<boolean> {
    return this.dialogues ? this.dialogues.demander(question) : true;
  }

  private async agir(
    faire: () => Promise<unknown>,
    dit: string | (() => string),
  ): Promise<boolean> {
    this.statutAgi.set(this.p().statut);
    const fait = await this.action.faire(faire, PHRASE);
    if (fait) this.dialogues?.dire(typeof dit === 'string' ? dit : dit());
    // Le volet s'est fermé entre-temps : l'échec se dit ailleurs.
    else if (this.vie.destroyed) this.dialogues?.dire(this.action.erreur(), true);
    return fait;
  }
}
