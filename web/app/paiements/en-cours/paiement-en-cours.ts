import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  untracked,
  viewChild,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { InstructionsOm } from '@commun/kit/etapes-orange-money';
import { Icone } from '@commun/kit/icone';
import { LogoMode } from '@commun/kit/logo-mode';
import { type ObjetPaiement, PreuvePaiement } from '@commun/kit/preuve-paiement';
import {
  direEcart,
  estRefuse,
  quoiPaye,
  texteDecision,
  texteRemplacement,
} from '@commun/regles/argent/decisions-paiement';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import { MOYEN_OM_LIEN, libelleMoyen } from '@commun/regles/argent/moyens-paiement';
import { DUREE_SUIVI_PAIEMENT_MS } from '@commun/regles/argent/paiements-suivis';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import type { Paiement } from '@commun/regles/enregistrements';
import { dateHeureCourte } from '@commun/regles/mois/dates-fr';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { EnVue } from '../../partage/en-vue';
import { ouvrirApres } from '../../partage/ouvrir-apres';
import { OUVERTURE_WAVE, PaiementsSuivis } from './paiements-suivis';

export type SelonPaiement = (paiement: Paiement) => boolean;

interface Etat {
  titre: string;
  icone: NomIcone;
  ton: string;
}

const A_PROUVER: Etat = { titre: 'Paiement en cours', icone: 'clock', ton: 'or' };
const PROUVE: Etat = { titre: 'En vérification', icone: 'clock', ton: 'orange' };
const ISSUES: ReadonlyMap<unknown, Etat> = new Map([
  ['paye', { titre: 'Paiement validé', icone: 'coche', ton: 'vert' }],
  ['refuse', { titre: 'Paiement refusé', icone: 'close', ton: 'rouge' }],
  ['remplace', { titre: 'Paiement remplacé', icone: 'refresh', ton: 'gris' }],
]);

/** Au passé : un administrateur a pu l'annuler depuis. */
const REGLE: Readonly<Record<ObjetPaiement, string>> = {
  cotisation: 'Vos mois ont été marqués payés.',
  evenement: 'Votre versement a été ajouté à l’événement.',
  tontine: 'Votre versement a été ajouté à la tontine.',
};

/** Un paiement par lien : de quoi le finir, puis ce qu'il est devenu. */
@Component({
  selector: 'w-paiement-en-cours',
  imports: [EnVue, Icone, InstructionsOm, LogoMode, PreuvePaiement, TempsDeVoir],
  templateUrl: './paiement-en-cours.html',
  styleUrl: './paiement-en-cours.css',
  host: { '[hidden]': '!vue()' },
})
export class PaiementEnCours {
  readonly id = input.required<string>();
  /** Le bloc ne se montre qu'où l'on paie ce qu'il règle. */
  readonly pour = input.required<SelonPaiement>();
  /** Premier mois de l'exercice du groupe. */
  readonly debut = input(0);
  /** Refusé, peut-il se payer de nouveau d'ici ? */
  readonly payable = input.required<SelonPaiement>();
  /** Ce qu'il règle est passé : il se prouve encore, et ne se paie plus. */
  readonly clos = input<SelonPaiement>(() => false);
  /** Ce qu'il règle l'est déjà, en espèces peut-être : le payer serait donner en plus. */
  readonly versee = input<SelonPaiement>(() => false);
  /** Refusé, le membre veut payer de nouveau. */
  readonly payer = output<Paiement>();

  private readonly k = inject(ClientDonnees);
  private readonly injecteur = inject(Injector);
  private readonly suite = viewChild<ElementRef<HTMLElement>>('suite');
  protected readonly suivis = inject(PaiementsSuivis);
  protected readonly acces = new ActionEnCours();
  protected readonly retrait = new ActionEnCours();

  /** Sa propre fiche : décidé, il a quitté la liste de ceux qui attendent. */
  private readonly fiche = this.k.ecouterDocSelon(() => ({
    collection: 'paiements',
    id: this.id(),
  }));
  private readonly p = computed(() => {
    const { enAttente, neuf } = this.suivis;
    return this.fiche() ?? [...enAttente(), neuf()].find((p) => p?.id === this.id());
  });
  protected readonly vientDeSOuvrir = computed(() => this.suivis.neuf()?.id === this.id());
  protected readonly vue = computed(() => {
    const p = this.p();
    if (!p || !this.pour()(p)) return null;
    const attend = p.statut === 'en_attente';
    const issue = issueDe(p);
    const etat = attend ? (p.preuve ? PROUVE : A_PROUVER) : ISSUES.get(issue);
    if (!etat) return null;
    const ecart = direEcart(p);
    const pour = p.type as ObjetPaiement;
    return {
      ...etat,
      ...(ecart && { titre: ecart.titre, ton: 'orange' }),
      p,
      attend,
      issue,
      clos: attend && this.clos()(p),
      versee: attend && this.versee()(p),
      pour,
      om: p.fournisseur === MOYEN_OM_LIEN,
      moyen: libelleMoyen(p.moyen ?? '').lib,
      montant: formatNombre(lireMontant(p.montant)),
      quoi: quoiPaye(p, this.debut()),
      preuveLe: Number(p.preuve?.le) || null,
      regle: ecart?.raison ?? REGLE[pour],
      decision: ecart?.suite ?? texteDecision(p.verification),
    };
  });
  protected readonly replie = computed(() => !!this.vue()?.attend && this.suivis.replie(this.id()));
  /** L'a-t-il fait ? Sans elle, le bloc dit comment le finir. */
  protected readonly question = computed(() => {
    const question = this.suivis.question();
    return question?.id === this.id() ? question : null;
  });
  protected readonly ou = computed(() => this.suivis.ouPayer(this.id()));

  /** Le compte Wave, tel que sa page le nomme : le membre vérifie à qui il paie. */
  protected readonly compte = computed(() => {
    const { titulaire, numero } = this.ou()?.wave ?? {};
    return [titulaire, numero?.replaceAll(' ', '\u00a0')].filter(Boolean).join(', ');
  });

  protected readonly adresse = (ou = this.ou()) => (ou ? this.suivis.adresse(ou) : '');
  protected readonly quand = dateHeureCourte;
  protected readonly remplacement = texteRemplacement;

  /** Il montre où payer. */
  private readonly aPayer = computed(() => {
    const vue = this.vue();
    return !!vue?.attend && !vue.preuveLe && !vue.clos && !this.replie();
  });

  constructor() {
    // Se redemande dès qu'il faut le montrer, et quand la connexion revient.
    effect(() => {
      if (!this.aPayer() || this.k.horsLigne()) return;
      untracked(() => {
        // Il vient de l'apprendre.
        if (!this.vientDeSOuvrir() || !this.ou()) this.retrouver();
      });
    });
    effect(() => {
      const fiche = this.fiche();
      if (fiche !== undefined && !aDire(fiche)) untracked(() => this.suivis.oublier(this.id()));
    });
  }

  protected retrouver(): void {
    void this.acces.faire(() => this.suivis.retrouver(this.id()));
  }

  /** Appelé dans le toucher même : le navigateur n'ouvre de fenêtre qu'à ce moment. */
  protected rouvrir(): void {
    this.acces.lacher();
    void this.acces.faire(() =>
      ouvrirApres(
        'fenetre',
        async (aller) => {
          const adresse = this.adresse(await this.suivis.retrouver(this.id()));
          // Sans elle, le bloc dit que le groupe n'a plus de compte.
          if (adresse) aller(adresse);
        },
        OUVERTURE_WAVE,
      ),
    );
  }

  protected demander(): void {
    this.suivis.demanderSiPaye(this.id());
    this.garderFocus();
  }

  protected direPaye(): void {
    this.suivis.ditPaye();
    this.garderFocus();
  }

  /** Sans capture : le bloc laisse la place à ce qu'il voulait faire. */
  protected continuer(): void {
    this.suivis.replier(this.id(), true);
    this.suivis.continuer();
  }

  protected retirer(): void {
    void this.retrait.faire(() => this.suivis.retirer(this.id()));
  }

  /** Un paiement qui attend se replie seulement ; décidé, il se range. */
  protected fermer(attend: boolean): void {
    if (attend) this.suivis.replier(this.id(), !this.replie());
    else this.suivis.oublier(this.id());
  }

  protected repayer(p: Paiement): void {
    this.suivis.oublier(p.id);
    this.payer.emit(p);
  }

  /** Ce qu'on vient de toucher disparaît : le clavier ne doit pas repartir du début de la page. */
  private garderFocus(): void {
    const focus = () => this.suite()?.nativeElement.focus({ preventScroll: true });
    afterNextRender(focus, { injector: this.injecteur });
  }
}

const issueDe = (p: Paiement) => (estRefuse(p) ? 'refuse' : p.statut);

/** Ce que le membre doit encore lire. Validé en entier depuis longtemps, il l'a vu dans ses mois. */
function aDire(p: Paiement | null): boolean {
  if (p?.statut === 'en_attente') return true;
  if (!p || !ISSUES.has(issueDe(p))) return false;
  const age = heureJuste() - (p.verification?.leMs ?? heureJuste());
  return p.statut !== 'paye' || !!p.ecart || age < DUREE_SUIVI_PAIEMENT_MS;
}
