import {
  Component,
  DestroyRef,
  type ElementRef,
  Injector,
  effect,
  inject,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import {
  NavigationCancel,
  NavigationEnd,
  NavigationError,
  NavigationStart,
  Router,
  RouterOutlet,
} from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ECRAN_NON_CHARGE } from '@commun/donnees/erreurs-attendues';
import { rechargerPage, reserverSecours } from '@commun/donnees/rechargement';
import { estRechargementVoulu } from '@commun/donnees/stockage';
import { appliquerAccent } from '@commun/kit/accents';
import { IconeDepart } from '@commun/kit/icone-depart';
import { dansUnEspace } from './partage/chemins';
import { chargerSansHate, codeVenu } from './partage/plus-tard';
import { Accompagnement } from './plateforme/accompagnement';
import { Animations } from './plateforme/animations';
import { BandeauPlateforme } from './plateforme/bandeau-plateforme';
import { NavigationRetour } from './plateforme/navigation-retour';
import { Plateforme } from './plateforme/plateforme';
import type { ReglagesCompte } from './verrou/compte/reglages-compte';
import { CoucheVerrou } from './verrou/couche-verrou';
import { Verrou } from './verrou/verrou';

const DELAI_BARRE_MS = 400;

/** Composant racine : démarre les services de l'application et rattrape les écrans non chargés. */
@Component({
  selector: 'app-root',
  imports: [Accompagnement, RouterOutlet, IconeDepart, BandeauPlateforme, CoucheVerrou],
  templateUrl: './racine.html',
  styleUrl: './racine.css',
})
export class Racine {
  protected readonly k = inject(ClientDonnees);
  protected readonly verrou = inject(Verrou);
  private readonly routeur = inject(Router);

  /** Le premier écran est montré. */
  private readonly ouverte = signal(false);
  protected readonly accompagnement = codeVenu(
    () => import('./plateforme/accompagnement'),
    this.ouverte,
  );
  /** Chemin de l'écran dont le code ne s'est pas chargé. */
  readonly indisponible = signal<string | null>(null);
  /** La barre de progression est montrée. */
  readonly attente = signal(false);
  readonly avecRetour = signal(false);

  private readonly reessai = viewChild<ElementRef<HTMLElement>>('reessai');
  private minuteurBarre?: ReturnType<typeof setTimeout>;

  constructor() {
    this.suivreNavigation();
    // Les services de l'application, dans cet ordre : les derniers s'appuient sur les premiers.
    inject(Plateforme).demarrer();
    this.verrou.demarrer();
    inject(Animations);
    this.tenirReglages();
    inject(NavigationRetour).brancher();
    // Le réseau perdu, l'application doit encore se fermer, et se rouvrir.
    const connectee = () => this.ouverte() && this.k.connecte();
    codeVenu(() => import('./verrou/couche-verrou'), connectee);
    this.rouvrirAuRetourDuReseau();
    // L'écran d'avant est encore dessous : le clavier ne doit pas y rester.
    effect(() => this.reessai()?.nativeElement.focus());
  }

  recharger(): void {
    rechargerPage();
  }

  reessayer(chemin: string): void {
    if (this.horsLigne()) void this.routeur.navigateByUrl(chemin);
    else rechargerPage(chemin);
  }

  private horsLigne(): boolean {
    return this.k.horsLigne() || navigator.onLine === false;
  }

  private suivreNavigation(): void {
    let voiles = true;
    const abonnement = this.routeur.events.subscribe((e) => {
      if (e instanceof NavigationStart) this.annoncerAttente();
      const finie = e instanceof NavigationEnd;
      if (!finie && !(e instanceof NavigationCancel) && !(e instanceof NavigationError)) return;
      clearTimeout(this.minuteurBarre);
      this.attente.set(false);
      if (finie) {
        this.indisponible.set(null);
        // Hors des deux espaces, l'écran garde la couleur du produit.
        if (!dansUnEspace(e.urlAfterRedirects)) appliquerAccent('foret');
      }
      if (e instanceof NavigationError) this.rattraper(e);
      if (voiles && !(e instanceof NavigationCancel)) {
        voiles = false;
        requestAnimationFrame(() => {
          // Une page qui va se recharger est encore vide sous son voile.
          if (!estRechargementVoulu()) leverVoiles();
          // Après la première image : ce code ne la retarde pas.
          setTimeout(() => {
            this.ouverte.set(true);
            void installerGestes();
          });
        });
      }
    });
    inject(DestroyRef).onDestroy(() => abonnement.unsubscribe());
  }

  private annoncerAttente(): void {
    clearTimeout(this.minuteurBarre);
    this.minuteurBarre = setTimeout(() => this.attente.set(true), DELAI_BARRE_MS);
  }

  /** Un écran non chargé : recharger une fois, sinon expliquer. */
  private rattraper({ error, url }: NavigationError): void {
    const texte = error instanceof Error ? error.message : String(error);
    if (!ECRAN_NON_CHARGE.test(texte)) return;
    if (!this.horsLigne() && reserverSecours()) {
      rechargerPage(url);
      return;
    }
    // Un espace dont la session est finie ne se montre plus.
    const ouvert = this.k.connecte() || !dansUnEspace(this.routeur.url);
    this.avecRetour.set(this.routeur.navigated && ouvert);
    this.indisponible.set(url);
  }

  /** Les réglages du compte : leur code ne sert qu'une fois connecté. */
  private tenirReglages(): void {
    const injecteur = inject(Injector);
    const charger = () => import('./verrou/compte/reglages-compte');
    let venus: Promise<ReglagesCompte> | undefined;
    effect(() => {
      if (!this.k.connecte()) return;
      venus ??= chargerSansHate(charger).then((m) => injecteur.get(m.ReglagesCompte));
    });
    this.verrou.reglagesPrets = async () => (await venus)?.prets();
  }

  private rouvrirAuRetourDuReseau(): void {
    let avant: boolean | undefined;
    effect(() => {
      const horsLigne = this.k.horsLigne();
      const revenu = avant === true && !horsLigne;
      avant = horsLigne;
      const chemin = untracked(this.indisponible);
      if (revenu && chemin) void this.routeur.navigateByUrl(chemin);
    });
  }
}

/** Sans eux, tout se touche et se tape encore : leur absence ne se signale pas, elle se répare. */
const installerGestes = () =>
  chargerSansHate(() => import('./plateforme/gestes')).then((m) => m.installerGestes());

/** Les voiles du démarrage : le premier écran est là, ou son échec est dit. */
function leverVoiles(): void {
  document.documentElement.classList.remove('reprise', 'patienter', 'patienter-long');
}
