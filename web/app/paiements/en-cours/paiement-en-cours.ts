import { Component, computed, effect, inject, input, output, untracked } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { InstructionsOm } from '@commun/kit/etapes-orange-money';
import { Icone } from '@commun/kit/icone';
import { LogoMode } from '@commun/kit/logo-mode';
import { type ObjetPaiement, PreuvePaiement } from '@commun/kit/preuve-paiement';
import {
  direEcart,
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
import { ouvrirAdresse, ouvrirApres } from '../../partage/ouvrir-apres';
import { PaiementsSuivis } from './paiements-suivis';

/** Ce que règle un paiement : ces champs, et ces valeurs. */
export type ObjetSuivi = Partial<Pick<Paiement, 'groupeId' | 'type' | 'evenementId' | 'tontineId'>>;

export type Payable = (refuse: Paiement) => boolean;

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

const REGLE: Readonly<Record<ObjetPaiement, string>> = {
  cotisation: 'Vos mois sont marqués payés.',
  evenement: 'Votre versement est ajouté à l’événement.',
  tontine: 'Votre versement est ajouté à la tontine.',
};

/** Un paiement par lien : de quoi le finir, puis ce qu'il est devenu. */
@Component({
  selector: 'w-paiement-en-cours',
  imports: [EnVue, Icone, InstructionsOm, LogoMode, PreuvePaiement],
  templateUrl: './paiement-en-cours.html',
  styleUrl: './paiement-en-cours.css',
  host: { '[hidden]': '!vue()' },
})
export class PaiementEnCours {
  readonly id = input.required<string>();
  /** Le bloc ne se montre que pour ce qu'il règle. */
  readonly pour = input.required<ObjetSuivi>();
  /** Premier mois de l'exercice du groupe. */
  readonly debut = input(0);
  /** Refusé, peut-il se payer de nouveau d'ici ? */
  readonly payable = input.required<Payable>();
  /** Refusé, le membre veut payer de nouveau. */
  readonly payer = output<Paiement>();

  private readonly k = inject(ClientDonnees);
  protected readonly suivis = inject(PaiementsSuivis);
  protected readonly acces = new ActionEnCours();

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
    if (!p || !memeObjet(p, this.pour())) return null;
    const attend = p.statut === 'en_attente';
    const etat = attend ? (p.preuve ? PROUVE : A_PROUVER) : ISSUES.get(p.statut);
    if (!etat) return null;
    const ecart = direEcart(p);
    const pour = p.type as ObjetPaiement;
    return {
      ...etat,
      ...(ecart && { titre: ecart.titre, ton: 'orange' }),
      p,
      attend,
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
  protected readonly ou = computed(() => this.suivis.ouPayer(this.id()));

  /** Le compte Wave, tel que sa page le nomme : le membre vérifie à qui il paie. */
  protected readonly compte = computed(() => {
    const { titulaire, numero } = this.ou()?.wave ?? {};
    return [titulaire, numero?.replaceAll(' ', '\u00a0')].filter(Boolean).join(', ');
  });

  protected readonly adresse = (ou = this.ou()) => (ou ? this.suivis.adresse(ou) : '');
  protected readonly quand = dateHeureCourte;
  protected readonly remplacement = texteRemplacement;

  constructor() {
    // Où payer se redemande dès qu'il faut le montrer, et quand la connexion revient.
    effect(() => {
      const vue = this.vue();
      if (!vue?.attend || vue.preuveLe || this.replie() || this.k.horsLigne()) return;
      untracked(() => this.retrouver());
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
    const adresse = this.adresse();
    if (adresse) ouvrirAdresse(adresse, 'fenetre');
    else {
      this.acces.lacher();
      void this.acces.faire(() =>
        ouvrirApres('fenetre', async (aller) => {
          aller(this.adresse(await this.suivis.retrouver(this.id())));
        }),
      );
    }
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
}

const memeObjet = (p: Paiement, pour: ObjetSuivi): boolean =>
  Object.entries(pour).every(([champ, valeur]) => p[champ as keyof ObjetSuivi] === valeur);

/** Ce que le membre doit encore lire. Validé en entier depuis longtemps, il l'a vu dans ses mois. */
function aDire(p: Paiement | null): boolean {
  if (p?.statut === 'en_attente') return true;
  if (!p || !ISSUES.has(p.statut)) return false;
  const age = heureJuste() - (p.verification?.leMs ?? heureJuste());
  return p.statut !== 'paye' || !!p.ecart || age < DUREE_SUIVI_PAIEMENT_MS;
}
