import {
  DestroyRef,
  Injectable,
  Injector,
  computed,
  effect,
  inject,
  runInInjectionContext,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { EcouteDoc } from '@commun/donnees/ecoutes';
import { estNatif } from '@commun/donnees/pont-natif';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { pageAutorisee } from '@commun/regles/groupe/pages-gestion';
import { type TypeDeGroupe, cheminImageTuvo } from '@commun/regles/groupe/types-groupe';
import type { EtatAssistant } from '@commun/regles/tuvo/actions';
import { chargerSansHate, quandOisif } from '../partage/plus-tard';
import type { MessageTuvo } from './assistant-tuvo';
import { SaisiePreparee } from './saisie-preparee';
import type { SuiteTuvo } from './suite-tuvo';
import { peutParler, reconnaissanceVoix } from './voix-navigateur';
import {
  type ContenuTuvo,
  type EtapeTuvo,
  type IdAide,
  type IdPage,
  PAGES_GESTION,
  PAGES_MEMBRE,
  PAGE_DU_VOLET,
  estVolet,
  pageDeUrl,
} from './pages-tuvo';
import type { PropositionTuvo } from './proposition-tuvo';

export type { EtatAssistant, MessageTuvo };

/** Une visite en cours : les étapes montrées, et la place de celle qui l'est. */
export interface VisiteTuvo {
  page: string;
  etapes: readonly EtapeTuvo[];
  i: number;
}

type Jeton = symbol;
/** Les pages dont la visite a été vue, ou remise à plus tard. */
type Vues = Readonly<Partial<Record<string, true>>>;

const SANS_CONTENU: ContenuTuvo = { pages: {} };
const cleVues = (uid: string) => `wonsara_tuvo_vues_${uid}`;

/**
 * Le guide de l'application. Les écrans lui disent quel volet est ouvert (`suivreVolet`), et prennent
 * les saisies qu'il a préparées (`attendPour`, `prendre`). Le bouton flottant le branche, l'allume
 * (`actif`) et lui dit le groupe.
 *
 * Les premiers écrans le connaissent tous : il ne garde ici que ce qu'ils demandent. Ses textes, son
 * oreille, sa voix et l'assistant (`guide/suite-tuvo`) se chargent quand l'appareil n'a rien à faire.
 */
@Injectable({ providedIn: 'root' })
export class GuideTuvo {
  private readonly router = inject(Router);
  private readonly injecteur = inject(Injector);
  private readonly fin = inject(DestroyRef);

  private readonly suite = signal<SuiteTuvo | null>(null);
  private chargement = false;

  constructor() {
    this.router.events.pipe(takeUntilDestroyed()).subscribe((e) => {
      if (!(e instanceof NavigationEnd)) return;
      const avant = this.page();
      this._url.set(e.urlAfterRedirects);
      // Retour du navigateur : la visite montrait une page qui n'est plus là.
      if (this.page() !== avant) this.visite.set(null);
      this.fermerVoix();
    });
  }

  // ——— Le compte et la plateforme

  uid = '';
  private readonly reglages = signal<EcouteDoc<{ actif?: unknown; contenu?: unknown }> | null>(
    null,
  );
  readonly branche = computed(() => this.reglages() !== null);
  /** La plateforme propose le guide, tant qu'elle n'a pas dit le contraire. */
  readonly general = computed(() => this.reglages()?.doc()?.actif !== false);
  /** Ce que le guide dit de chaque page : ses propres textes, et ceux que la plateforme a refaits. */
  readonly contenu = computed(
    () => this.suite()?.contenu(this.reglages()?.doc()?.contenu) ?? SANS_CONTENU,
  );

  readonly actif = signal(false);
  readonly typeGroupe = signal<TypeDeGroupe | null>(null);
  /** Le premier mois de l'année du groupe, de 0 à 11. */
  readonly debutAnnee = signal(0);
  /** L'espace d'une seule personne. */
  readonly perso = computed(() => {
    const fonctions = this.typeGroupe()?.fonctions;
    return fonctions?.membres === false && fonctions.financesPerso;
  });
  readonly imageIcone = computed(() => cheminImageTuvo(this.typeGroupe()?.tuvo.icone, 'icone'));
  readonly imageDebout = computed(() => cheminImageTuvo(this.typeGroupe()?.tuvo.debout, 'debout'));

  /** Suit les réglages de la plateforme pour ce compte, tant que vit celui qui appelle. */
  brancher(uid: string, cycle: DestroyRef): void {
    this.reglages()?.arreter();
    const suivi = this.injecteur.get(ClientDonnees).ecouterDoc('parametres', 'tuvo');
    this.reglages.set(suivi);
    this.uid = uid;
    const vues = lireJson<Vues>(cleVues(uid));
    this._vues.set(vues && typeof vues === 'object' ? vues : {});
    const verrouille = () => this.toutFermer();
    addEventListener('wonsara:verrou', verrouille);
    cycle.onDestroy(() => {
      removeEventListener('wonsara:verrou', verrouille);
      // Un autre a branché le guide depuis : c'est à lui de l'arrêter.
      if (this.reglages() !== suivi) return;
      suivi.arreter();
      this.reglages.set(null);
      this.toutFermer();
      this.poserGroupe(null);
    });
    this.chargerSuite();
  }

  private chargerSuite(): void {
    if (this.chargement) return;
    this.chargement = true;
    quandOisif(() => {
      void chargerSansHate(() => import('./suite-tuvo')).then(({ SuiteTuvo }) => {
        if (this.fin.destroyed) return;
        this.suite.set(runInInjectionContext(this.injecteur, () => new SuiteTuvo(this)));
        void this.chargerIA();
      });
    });
  }

  // ——— La page et les volets ouverts

  private readonly _url = signal(this.router.url);
  /** L'adresse du dernier écran ouvert. */
  readonly url = this._url.asReadonly();
  readonly page = computed<IdPage | null>(() => {
    const page = pageDeUrl(this.url());
    return page === 'accueil' && this.perso() ? 'p-accueil' : page;
  });

  private readonly declares = signal<ReadonlyMap<Jeton, string>>(new Map());
  /** Les volets ouverts, le dernier ouvert à la fin. */
  readonly volets = computed(() => [...this.declares().values()], {
    equal: (a, b) => a.join('|') === b.join('|'),
  });
  /** Ce dont on veut de l'aide : le dernier volet que le guide connaît, sinon la page. */
  readonly aide = computed<IdAide | null>(
    () => [...this.volets()].reverse().find(estVolet) ?? this.page(),
  );

  /** Sans `id`, le volet de ce jeton est fermé. */
  poserVolet(jeton: Jeton, id?: string | null): void {
    this.declares.update((avant) => {
      const apres = new Map(avant);
      if (id) apres.set(jeton, id);
      else apres.delete(jeton);
      return apres;
    });
  }

  /** Les pages de cet espace que le type du groupe ouvre. */
  pagesPermises(gestion: boolean): IdPage[] {
    const pages: readonly IdPage[] = gestion ? PAGES_GESTION : PAGES_MEMBRE;
    const cachee = this.perso() ? 'accueil' : null;
    return pages.filter((id) => id !== cachee && this.ouverte(id.replace(/^m-/, '')));
  }

  aidePermise(gestion: boolean, id: IdAide | null | undefined): id is IdAide {
    if (!id) return false;
    if (estVolet(id)) return gestion && this.ouverte(PAGE_DU_VOLET[id]);
    return this.pagesPermises(gestion).includes(id);
  }

  private ouverte(page: string): boolean {
    return pageAutorisee(this.typeGroupe()?.fonctions, page);
  }

  // ——— Les visites vues

  private readonly _vues = signal<Vues>({});
  readonly vues = this._vues.asReadonly();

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

  // ——— Ce qu'il montre par-dessus la page : une seule chose à la fois

  /** La page dont la bulle de bienvenue est montrée. */
  readonly bulle = signal<IdAide | null>(null);
  private readonly _feuille = signal<{ question?: string } | null>(null);
  /** La feuille d'aide ouverte, et la question à y déplier. */
  readonly feuille = this._feuille.asReadonly();
  /** La visite change elle-même d'étape. */
  readonly visite = signal<VisiteTuvo | null>(null);
  private readonly _panneauVoix = signal(false);
  readonly panneauVoix = this._panneauVoix.asReadonly();

  /** Une écoute en cours dans le panneau de la voix continue dans la feuille. */
  ouvrirFeuille(question?: string): void {
    this.montrer({ feuille: { question } });
  }

  fermerFeuille(): void {
    this._feuille.set(null);
    this.seTaire();
  }

  lancerVisite(page: string, etapes: readonly EtapeTuvo[]): void {
    this.fermerVoix();
    this.montrer({ visite: { page, etapes, i: 0 } });
  }

  /** Sa page ne se présentera plus d'elle-même. */
  finirVisite(): void {
    const visite = this.visite();
    this.visite.set(null);
    if (visite) this.marquerVue(visite.page);
  }

  ouvrirVoix(): void {
    this.montrer({ voix: true });
  }

  fermerVoix(): void {
    if (!this._panneauVoix()) return;
    this._panneauVoix.set(false);
    this.seTaire();
  }

  toutFermer(): void {
    this.montrer({});
    this.seTaire();
  }

  private montrer(quoi: {
    feuille?: { question?: string };
    visite?: VisiteTuvo;
    voix?: boolean;
  }): void {
    this.bulle.set(null);
    this._feuille.set(quoi.feuille ?? null);
    this.visite.set(quoi.visite ?? null);
    this._panneauVoix.set(quoi.voix ?? false);
  }

  private seTaire(): void {
    this.taire();
    this.annulerEcoute();
  }

  // ——— Parler et écouter

  /** L'appareil sait lire un texte à voix haute. */
  readonly peutParler = peutParler();
  readonly parle = computed(() => this.suite()?.voix.parle() ?? false);
  /** Une écoute est en cours. */
  readonly ecoute = computed(() => this.suite()?.oreille.ecoute() ?? false);
  /** Ce qui est entendu jusqu'ici. */
  readonly dictee = computed(() => this.suite()?.oreille.dictee() ?? '');
  /** Le silence qui finira la phrase : `n` change chaque fois qu'il recommence, pendant `ms`. */
  readonly silence = computed(() => this.suite()?.oreille.silence() ?? null);
  /** La prochaine question tapée vient de la dictée du clavier : sa réponse se lira à voix haute. */
  voixClavier = false;
  /** La feuille d'aide doit mener à son champ. */
  readonly champVoulu = signal(false);

  get peutEcouter(): boolean {
    return reconnaissanceVoix() !== null;
  }

  /** Dans la coque native, la dictée du clavier sert d'oreille. */
  get voixPossible(): boolean {
    return this.peutEcouter || estNatif();
  }

  parler(texte: string): void {
    this.suite()?.voix.parler(texte);
  }

  taire(): void {
    this.suite()?.voix.taire();
  }

  /** Écoute ; ou, pendant l'écoute, envoie ce qui fut entendu. */
  basculerEcoute(): void {
    this.suite()?.oreille.basculer();
  }

  finirEcoute(): void {
    this.suite()?.oreille.finir();
  }

  /** Rien de ce qui fut entendu n'est envoyé. */
  annulerEcoute(): void {
    this.suite()?.oreille.annuler();
    this.voixClavier = false;
    this.champVoulu.set(false);
  }

  // ——— L'assistant du groupe

  private readonly gid = signal('');
  private readonly assistant = computed(() => {
    const groupeId = this.gid();
    return groupeId ? this.suite()?.assistantDe(groupeId) : undefined;
  });
  /** Ce qu'il offre dans ce groupe ; rien tant que le serveur ne l'a pas dit. */
  readonly ia = computed<EtatAssistant | null>(() => this.assistant()?.etat() ?? null);
  readonly conversation = computed<readonly MessageTuvo[]>(
    () => this.assistant()?.conversation() ?? [],
  );
  /** Une question attend sa réponse. */
  readonly reflechit = computed(() => this.assistant()?.reflechit() ?? false);

  /** Un autre groupe a sa propre conversation, et rien de préparé. */
  poserGroupe(groupeId: string | null | undefined): void {
    const id = String(groupeId ?? '');
    if (id === this.gid()) return;
    this.gid.set(id);
    this.saisie.oublier();
  }

  /** Demande ce que l'assistant offre, une fois toutes les cinq minutes. */
  async chargerIA(sansAttendre = false): Promise<void> {
    await this.assistant()?.chargerEtat(sansAttendre);
  }

  /** Rend la réponse ; rien si la question n'est pas partie, ou si le groupe a changé depuis. */
  async demander(
    texte: string,
    options: { voix?: boolean; page?: string } = {},
  ): Promise<MessageTuvo | null> {
    const assistant = this.assistant();
    const reponse = await assistant?.demander(texte, options);
    return (assistant === this.assistant() && reponse) || null;
  }

  nouvelleConversation(): void {
    this.assistant()?.recommencer();
    this.taire();
  }

  // ——— Les saisies préparées

  private readonly saisie = new SaisiePreparee();
  private readonly _enregistrees = signal<ReadonlySet<PropositionTuvo>>(new Set());
  /** Celles que l'on sait enregistrées : leur carte ne les propose plus. */
  readonly enregistrees = this._enregistrees.asReadonly();

  noterEnregistree(p: PropositionTuvo): void {
    this._enregistrees.update((avant) => new Set(avant).add(p));
  }

  /** Ouvre l'écran qui prendra la saisie ; `auto` : l'enregistrer sans attendre si tout concorde. */
  async preparer(p: PropositionTuvo, auto: boolean): Promise<void> {
    const preparee = this.saisie.poser(p, auto);
    this.fermerFeuille();
    this.fermerVoix();
    const adresse =
      p.type === 'depense'
        ? '/g/depenses?nouvelle=1'
        : `/g/cotisations?membre=${encodeURIComponent(p.membreId)}`;
    const arrive = await this.router.navigateByUrl(adresse).catch(() => false);
    // Déjà à cette adresse, le routeur ne bouge pas : l'écran ouvert prend la saisie.
    if (arrive === false && this.router.url !== adresse) this.saisie.oublier(preparee);
  }

  /** Une cotisation ou une carte est préparée pour ce membre. */
  attendPour(membreId: string): boolean {
    return this.saisie.attendPour(membreId);
  }

  /** Donne la saisie préparée, une seule fois. */
  prendre<T extends PropositionTuvo['type']>(type: T, membreId?: string) {
    return this.saisie.prendre(type, membreId);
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
