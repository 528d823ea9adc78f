import {
  DestroyRef,
  Injectable,
  Injector,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { EcouteDoc } from '@commun/donnees/ecoutes';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { type TypeDeGroupe, cheminImageTuvo } from '@commun/regles/groupe/types-groupe';
import type { PropositionTuvo } from './proposition-tuvo';

/** Au-delà, la personne est passée à autre chose : rien ne se remplit plus tout seul. */
const VALIDITE_MS = 10_000;

type Jeton = symbol;
/** Les pages dont la visite a été vue, ou remise à plus tard. */
type Vues = Readonly<Record<string, true>>;

const cleVues = (uid: string) => `wonsara_tuvo_vues_${uid}`;

/**
 * Le guide de l'application. Les écrans lui disent quel volet est ouvert (`suivreVolet`), et prennent
 * les saisies qu'il a préparées (`attendPour`, `prendre`). Ses boutons ne se montrent que s'il est
 * `actif` : le bouton flottant l'allume, et donne le type du groupe.
 */
@Injectable({ providedIn: 'root' })
export class GuideTuvo {
  private readonly router = inject(Router);
  private readonly injecteur = inject(Injector);

  private uid = '';
  private readonly reglages = signal<EcouteDoc<{ actif?: unknown }> | null>(null);
  readonly branche = computed(() => this.reglages() !== null);
  /** La plateforme propose le guide, tant qu'elle n'a pas dit le contraire. */
  readonly general = computed(() => this.reglages()?.doc()?.actif !== false);
  private readonly _vues = signal<Vues>({});
  readonly vues = this._vues.asReadonly();

  readonly actif = signal(false);
  readonly typeGroupe = signal<TypeDeGroupe | null>(null);
  readonly imageIcone = computed(() => cheminImageTuvo(this.typeGroupe()?.tuvo.icone, 'icone'));
  /** La feuille d'aide ouverte, et la question à y déplier. */
  readonly feuille = signal<{ question?: string } | null>(null);

  private readonly declares = signal<ReadonlyMap<Jeton, string>>(new Map());
  /** Les volets ouverts, le dernier ouvert à la fin. */
  readonly volets = computed(() => [...this.declares().values()], {
    equal: (a, b) => a.join('|') === b.join('|'),
  });

  private aRemplir: { p: PropositionTuvo; auto: boolean; le: number } | null = null;

  /** Suit les réglages de la plateforme pour ce compte, tant que vit celui qui appelle. */
  brancher(uid: string, cycle: DestroyRef): void {
    this.reglages()?.arreter();
    const suivi = this.injecteur
      .get(ClientDonnees)
      .ecouterDoc<{ actif?: unknown }>('parametres', 'tuvo');
    this.reglages.set(suivi);
    this.uid = uid;
    const vues = lireJson<Vues>(cleVues(uid));
    this._vues.set(vues && typeof vues === 'object' ? vues : {});
    cycle.onDestroy(() => {
      // Un autre a branché le guide depuis : c'est à lui de l'arrêter.
      if (this.reglages() !== suivi) return;
      suivi.arreter();
      this.reglages.set(null);
    });
  }

  marquerVue(page: string): void {
    if (page && !this._vues()[page]) this.retenirVues({ ...this._vues(), [page]: true });
  }

  /** Sur cet appareil, pour ce compte : chaque page se présentera de nouveau. */
  oublierVues(): void {
    this.retenirVues({});
  }

  private retenirVues(vues: Vues): void {
    this._vues.set(vues);
    if (this.uid) ecrireJson(cleVues(this.uid), vues);
  }

  ouvrirFeuille(question?: string): void {
    this.feuille.set({ question });
  }

  fermerFeuille(): void {
    this.feuille.set(null);
  }

  /** Sans `id`, le volet de ce jeton est fermé. */
  poserVolet(jeton: Jeton, id?: string | null): void {
    this.declares.update((avant) => {
      const apres = new Map(avant);
      if (id) apres.set(jeton, id);
      else apres.delete(jeton);
      return apres;
    });
  }

  // ——— Les saisies préparées

  /** Ouvre l'écran qui prendra la saisie ; `auto` : l'enregistrer sans attendre si tout concorde. */
  async preparer(p: PropositionTuvo, auto: boolean): Promise<void> {
    const preparee = { p, auto, le: Date.now() };
    this.aRemplir = preparee;
    this.fermerFeuille();
    const adresse =
      p.type === 'depense'
        ? '/g/depenses?nouvelle=1'
        : `/g/cotisations?membre=${encodeURIComponent(p.membreId)}`;
    const arrive = await this.router.navigateByUrl(adresse).catch(() => false);
    if (arrive === false && this.aRemplir === preparee) this.aRemplir = null;
  }

  /** Une cotisation ou une carte est préparée pour ce membre. */
  attendPour(membreId: string): boolean {
    const p = this.valide()?.p;
    return !!p && p.type !== 'depense' && p.membreId === String(membreId);
  }

  /** Donne la saisie préparée, une seule fois. */
  prendre<T extends PropositionTuvo['type']>(
    type: T,
    membreId?: string,
  ): { p: Extract<PropositionTuvo, { type: T }>; auto: boolean } | null {
    const preparee = this.valide();
    if (preparee?.p.type !== type) return null;
    const { p, auto } = preparee;
    if (membreId && p.type !== 'depense' && p.membreId !== String(membreId)) return null;
    this.aRemplir = null;
    return { p: p as Extract<PropositionTuvo, { type: T }>, auto };
  }

  private valide() {
    return this.aRemplir && Date.now() - this.aRemplir.le <= VALIDITE_MS ? this.aRemplir : null;
  }
}

/** À appeler en construisant un volet : `suivreVolet(() => 'v-depense')`. Rien : il est fermé. */
export function suivreVolet(volet: () => string | null | undefined): void {
  const guide = inject(GuideTuvo);
  const jeton = Symbol('volet');
  effect(() => {
    const id = volet();
    untracked(() => guide.poserVolet(jeton, id));
  });
  inject(DestroyRef).onDestroy(() => guide.poserVolet(jeton));
}
