import {
  Component,
  DestroyRef,
  Injector,
  afterNextRender,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { ActivatedRoute, Router } from '@angular/router';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { Suivi } from '@commun/kit/suivi';
import { EnteteGestion } from '../etat/gestion/entete-gestion';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { MatriculeGroupe } from '../groupes/matricule-groupe';
import { MessageGroupe } from '../groupes/message-groupe';
import { PaiementEnLigneGroupe } from '../paiements/encaissement/paiement-en-ligne';
import { CodeManquant } from '../partage/code-manquant';
import { retourTelephone } from '../partage/retour-telephone';
import { AnneeCotisations } from './annee-cotisations';
import { Apparence } from './apparence';
import { ExportGroupe } from './export-groupe';
import { ImportMembres } from './import/import-membres';
import { InfosGroupe } from './infos/infos-groupe';
import { MenuReglages, type OuvertureReglage } from './menu-reglages';
import { NaturesEntree } from './natures/natures-entree';
import { ReglagesPermis } from './reglages-permis';
import { ReglagesPrets } from './reglages-prets';
import { SuppressionGroupe } from './suppression-groupe';
import { TuvoGroupe } from './tuvo-groupe';
import { TITRES_REGLAGES, type VueReglages } from './vues-reglages';
import { WhatsappGroupe } from './whatsapp-groupe';

/** Combien de temps la page rappelle qu'elle ne règle qu'un groupe. */
const PORTEE_MS = 10_000;

/**
 * Ce qui ne concerne que le groupe ouvert : un menu et ses vues sur un téléphone, tous les panneaux
 * de front dès 768 px. Chaque panneau écrit lui-même ; la page lui donne `lectureSeule` et ses `Dialogues`.
 */
@Component({
  selector: 'w-reglages',
  imports: [
    ...[AnneeCotisations, Apparence, Boites, EnteteGestion, Icone, MatriculeGroupe, MenuReglages],
    ...[InfosGroupe, MessageGroupe, NaturesEntree, PaiementEnLigneGroupe, ReglagesPrets],
    ...[SuppressionGroupe, TuvoGroupe, WhatsappGroupe],
    ...[CodeManquant, ImportMembres, Suivi],
  ],
  providers: [Dialogues],
  templateUrl: './reglages.html',
  styleUrl: './reglages.css',
})
export class Reglages {
  protected readonly g = inject(EspaceGestion);
  protected readonly dialogues = inject(Dialogues);
  private readonly injecteur = inject(Injector);
  protected readonly permis = new ReglagesPermis();
  protected readonly large = ecranLarge();

  protected readonly titres = TITRES_REGLAGES;
  private readonly depart = viewChild(SuppressionGroupe);
  /** Le groupe ouvert, ou celui que la personne quitte, jusqu'à ce que ce soit dit. */
  private readonly sujet = computed(() => this.depart()?.sujet() ?? this.g.groupeId());
  /** Le réglage ouvert ; il se ferme quand on passe à un autre groupe. */
  protected readonly vue = linkedSignal<string | null, VueReglages | null>({
    source: this.sujet,
    computation: () => null,
  });
  protected readonly importOuvert = signal(false);
  // Par son nom : sa classe n'arrive qu'à l'ouverture.
  private readonly importation = viewChild<{ retient: () => boolean }>('importation');
  protected readonly messageGroupe = signal(false);
  protected readonly exportation = new ExportGroupe();
  protected readonly portee = signal(false);

  protected readonly sousTitre = computed(() => {
    const nom = this.g.groupe()?.nom;
    return nom ? `Réglages du groupe « ${nom} »` : 'Réglages du groupe';
  });

  constructor() {
    const minuterie = setTimeout(() => this.portee.set(true), PORTEE_MS);
    inject(DestroyRef).onDestroy(() => clearTimeout(minuterie));
    retourTelephone(
      () => !this.large() && this.vue() !== null,
      () => this.fermer(),
    );
    this.suivreAdresse();
  }

  /** Vrai, et dit, tant qu'un import crée des membres. */
  retient(): boolean {
    return !!this.importation()?.retient();
  }

  protected ouvrir({ vue, champ }: OuvertureReglage): void {
    this.vue.set(vue);
    scrollTo({ top: 0, behavior: 'instant' });
    if (!champ) return;
    // La vue n'est pas encore à l'écran : un champ caché ne prend pas le focus.
    const viser = () => {
      const element = document.getElementById(champ);
      element?.focus({ preventScroll: true });
      element?.scrollIntoView({ block: 'center' });
    };
    afterNextRender({ read: viser }, { injector: this.injecteur });
  }

  protected fermer(): void {
    this.vue.set(null);
    scrollTo({ top: 0, behavior: 'instant' });
  }

  /** `?vue=paiement` et `?vue=prets` ouvrent leur vue, puis quittent l'adresse. */
  private suivreAdresse(): void {
    const route = inject(ActivatedRoute);
    const routeur = inject(Router);
    const requete = toSignal(route.queryParamMap);
    effect(() => {
      const vue = requete()?.get('vue');
      // Sans sa fiche, on ne sait pas encore ce que ce groupe propose.
      if ((vue !== 'paiement' && vue !== 'prets') || !this.g.groupe()) return;
      untracked(() => {
        if (this.permis[vue]()) this.ouvrir({ vue });
        void routeur.navigate([], {
          relativeTo: route,
          queryParams: { vue: null },
          queryParamsHandling: 'merge',
          replaceUrl: true,
        });
      });
    });
  }
}
