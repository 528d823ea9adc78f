/*
 * Turns a downward drag from the top of the page into a data refresh, combined with a search for a
 * new application version. Document-level touch listeners feed a small state machine: a touch
 * records the starting point, moves settle the direction and the distance, and the release either
 * launches the refresh or puts the disc away. The signals for state and distance drive the label
 * and the disc position. While a refresh runs or its result is shown, new touches change nothing.
 */
import { Component, computed, effect, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Icone } from '@commun/kit/icone';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import { attendre } from '../partage/attendre';
import { adresseCourante, dansUnEspace } from '../partage/chemins';
import { Plateforme } from './plateforme';
import { Vibration } from './vibration';

/**
 * Compared with the disc's travel, which is half the finger's: the finger must go down 128 px to
 * arm the refresh, and the disc stops at 110 once it has gone 220 px.
 */
const PRET_PX = 64;
const DISTANCE_MAX = 110;
const DIRECTION_PX = 8;
const CHARGE_MIN_MS = 600;
const FINI_MS = 650;
/** Où reste le disque pendant l'actualisation. */
const ATTENTE_PX = 72;

const SANS_TIRER =
  'input, textarea, select, [contenteditable], [role="dialog"], .w-tabbar, [data-sans-tirer]';

/**
 * A release launches the refresh only from 'pret'. The states 'charge' and 'fini' count as busy
 * and shut out gestures.
 */
type Etat = 'repos' | 'tire' | 'pret' | 'charge' | 'fini';

/** Tirer la page depuis son haut redemande les données, et installe une nouvelle version s'il y en a une. */
@Component({
  selector: 'w-tirer-actualiser',
  imports: [Icone],
  templateUrl: './tirer-actualiser.html',
  styleUrl: './tirer-actualiser.css',
})
export class TirerActualiser {
  private readonly k = inject(ClientDonnees);
  private readonly plateforme = inject(Plateforme);
  private readonly vibration = inject(Vibration);
  private readonly routeur = inject(Router);

  protected readonly etat = signal<Etat>('repos');
  protected readonly distance = signal(0);
  /** Une nouvelle version s'installe : la page va se recharger. */
  protected readonly maj = signal(false);

  private readonly occupe = computed(() => this.etat() === 'charge' || this.etat() === 'fini');
  protected readonly descente = computed(() => (this.occupe() ? ATTENTE_PX : this.distance()));
  protected readonly libelle = computed(() => {
    if (this.etat() === 'charge') {
      return this.maj() ? 'Mise à jour de l’application…' : 'Actualisation…';
    }
    return this.etat() === 'fini' ? 'À jour' : 'Tirer pour actualiser';
  });

  private depart: { x: number; y: number } | null = null;
  /**
   * Once true, it holds until the next touch, so a later sideways drift no longer cancels the
   * pull.
   */
  private vertical = false;

  constructor() {
    this.vibration.brancher();
    // Passive listeners cannot block the browser's default action, so its own pull gesture is held
    // back by the overscroll style set below.
    const options = { passive: true, signal: jusquaLaFin() };
    document.addEventListener('touchstart', (e) => this.poser(e), options);
    document.addEventListener('touchmove', (e) => this.tirer(e), options);
    document.addEventListener('touchend', () => this.lacher(), options);
    document.addEventListener(
      'touchcancel',
      () => {
        this.depart = null;
        this.annuler();
      },
      options,
    );
    // Le navigateur a le même geste, qui rechargerait toute la page.
    effect(() => {
      const espace = dansUnEspace(adresseCourante(this.routeur));
      document.documentElement.style.overscrollBehaviorY = espace ? 'contain' : '';
    });
  }

  private poser({ touches, target }: TouchEvent): void {
    // Every new touch first wipes the previous gesture. A second finger also arrives here, with
    // two touches, and so abandons the pull in progress.
    this.depart = null;
    this.annuler();
    const [doigt] = touches;
    if (!doigt || touches.length > 1 || this.occupe() || !this.permis(target)) return;
    this.depart = { x: doigt.clientX, y: doigt.clientY };
    this.vertical = false;
  }

  private tirer({ touches: [doigt] }: TouchEvent): void {
    if (!this.depart || !doigt || this.occupe()) return;
    const dx = Math.abs(doigt.clientX - this.depart.x);
    const dy = doigt.clientY - this.depart.y;
    if (!this.vertical) {
      // The first axis to pass 8 px decides. With dx 12 and dy 5 the gesture is dropped for good;
      // with dx 3 and dy 9 it becomes a pull.
      if (dx > DIRECTION_PX && dx > Math.abs(dy)) this.depart = null;
      else if (dy > DIRECTION_PX) this.vertical = true;
    }
    if (!this.depart || !this.vertical) return;
    // The starting point is kept, so a finger that goes back above it and then down again resumes
    // the same pull.
    if (dy <= 0 || scrollY > 0) {
      this.annuler();
      return;
    }
    this.distance.set(Math.min(DISTANCE_MAX, 0.5 * dy));
    this.etat.set(this.distance() >= PRET_PX ? 'pret' : 'tire');
  }

  private lacher(): void {
    if (!this.depart) return;
    this.depart = null;
    if (this.etat() === 'pret') void this.lancer();
    else this.annuler();
  }

  private annuler(): void {
    // A refresh under way must not lose its display because of a stray touch; only the end of
    // lancer puts the disc away then.
    if (!this.occupe()) this.ranger();
  }

  private ranger(): void {
    this.etat.set('repos');
    this.distance.set(0);
  }

  private async lancer(): Promise<void> {
    this.etat.set('charge');
    this.vibration.tic();
    // Started before the requests, so the 600 ms include them: if they take 200 ms, about 400
    // remain to wait; if they take 900, none.
    const minimum = attendre(CHARGE_MIN_MS);
    // Each failure becomes false on its own, so a failed version search does not hide a successful
    // refresh, nor the reverse.
    const [frais, version] = await Promise.all([
      this.k.actualiser().catch(() => false),
      this.plateforme.chercherVersion().catch(() => false),
    ]);
    if (version) {
      this.maj.set(true);
      await this.plateforme.mettreAJour();
      // Leaves without tidying up: the state stays 'charge', which keeps the update label shown
      // and further pulls shut out.
      return;
    }
    await minimum;
    if (frais && !this.k.horsLigne()) {
      this.etat.set('fini');
      await attendre(FINI_MS);
    } else if (this.k.connecte()) {
      // « À jour » serait faux : rien de neuf n'est arrivé.
      this.plateforme.erreur(texteErreurAppel({ code: 'reseau' }));
    }
    this.ranger();
  }

  /** Un tirer peut-il commencer sur cet élément ? */
  private permis(cible: EventTarget | null): boolean {
    if (!dansUnEspace(this.routeur.url) || scrollY > 0) return false;
    if (document.documentElement.classList.contains('w-bloque')) return false;
    if (document.querySelector('[aria-modal="true"], w-proposer-verrou')) return false;
    if (!(cible instanceof Element) || cible.closest(SANS_TIRER)) return false;
    // Inside a list that is already scrolled, dragging down must scroll it back up, so each
    // ancestor below the body is checked. The page's own scroll is covered by scrollY above.
    for (let e: Element | null = cible; e && e !== document.body; e = e.parentElement) {
      if (e.scrollTop > 0 && /auto|scroll/.test(getComputedStyle(e).overflowY)) return false;
    }
    return true;
  }
}
