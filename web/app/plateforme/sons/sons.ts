import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import { jusquaLaFin } from '@commun/kit/jusqua-la-fin';
import type { ReglageSon } from '@commun/regles/acces/regles-compte';
import { ReglagesRetenus } from '../reglages-retenus';
import { SONS } from './presets';
import { programmer, programmerCran } from './synthese';

const CLE_ACTIF = 'dunevarosi_son';
const CLE_TYPE = 'dunevarosi_son_type';
const ECART_MS = 45;
/** Un son programmé à l'instant même perdrait son attaque. */
const AVANCE_S = 0.001;

/** Ce qui sonne à l'appui ; jamais un champ où l'on tape. */
const SONORES = [
  ...['button', 'a[href]', 'label', 'summary', 'tr[tabindex]', 'li[tabindex]'],
  ...['button', 'link', 'tab', 'radio', 'checkbox', 'option'].map((role) => `[role="${role}"]`),
  ...['checkbox', 'radio', 'file'].map((type) => `input[type="${type}"]`),
  ...['[aria-expanded][tabindex]', '[data-son]'],
].join();
const MUETS = [
  ...[':disabled', '[aria-disabled="true"]', '[data-sans-son]', '[data-sans-son] *'],
  ...['.t-fond', '.fond', '.dlg-fond', '.tiroir-fond', '.sheet-fond', '.modal-overlay'],
].join();

const sonDe = (id: string) => SONS.find((son) => son.id === id);

/** Le petit son de chaque appui, et le volet où on le choisit. */
@Injectable({ providedIn: 'root' })
export class Sons {
  private readonly fin = inject(DestroyRef);
  private readonly retenus = inject(ReglagesRetenus);

  private readonly _actif = signal(lireCle(CLE_ACTIF) !== 'off');
  private readonly _type = signal((sonDe(lireCle(CLE_TYPE)) ?? SONS[0]).id);
  private readonly _voletOuvert = signal(false);
  readonly actif = this._actif.asReadonly();
  readonly type = this._type.asReadonly();
  readonly voletOuvert = this._voletOuvert.asReadonly();
  /** Appelé après chaque changement fait ici ; les réglages du compte s'y branchent. */
  surReglage = (son: ReglageSon): void => this.retenus.noter({ son });

  private audio: AudioContext | null = null;
  private dernier = 0;
  private branche = false;
  /** Le guide écoute la voix : un son le tromperait. */
  private muet = false;

  ouvrir(): void {
    this._voletOuvert.set(true);
  }

  fermer(): void {
    this._voletOuvert.set(false);
  }

  nomDuSon(id = this.type()): string {
    return (sonDe(id) ?? SONS[0]).nom;
  }

  /** Ce que disent les boutons qui ouvrent ce choix. */
  libelle(): string {
    return `Son des clics : ${this.actif() ? this.nomDuSon() : 'coupé'}`;
  }

  /** Peut-on sonner ? Deux appuis trop proches ne font qu'un son. */
  garde(): boolean {
    const maintenant = performance.now();
    if (!this.actif() || maintenant - this.dernier < ECART_MS) return false;
    this.dernier = maintenant;
    return true;
  }

  /** Un appui. */
  clic(): void {
    if (this.garde()) this.jouer(this.type());
  }

  /** Joue ce son tout de suite, même quand les clics sont coupés. */
  jouer(id: string): void {
    const { voix } = sonDe(id) ?? SONS[0];
    this.sonner((contexte, t) => voix.forEach((v) => programmer(contexte, t, v)));
  }

  /** Fait entendre un son ; l'appui qui l'a demandé se tait. */
  ecouter(id: string): void {
    this.dernier = performance.now();
    this.jouer(id);
  }

  /** Un cran de molette ; le retard est en millisecondes. */
  cran(volume = 0.05, frequence = 2600, retard = 0): void {
    this.sonner((contexte, t) => programmerCran(contexte, t + retard / 1000, volume, frequence));
  }

  /** Une liste à choisir s'ouvre. */
  roulette(): void {
    if (!this.garde()) return;
    [0, 28, 54, 78].forEach((retard, i) => this.cran(0.055 - 0.01 * i, 2700 - 120 * i, retard));
  }

  /** Une valeur y est choisie. */
  choix(): void {
    if (this.garde()) this.cran(0.06, 2200);
  }

  basculer(): void {
    this.garderActif(!this.actif());
    if (this.actif()) {
      this.dernier = 0;
      this.clic();
    }
    this.surReglage({ actif: this.actif(), type: this.type() });
  }

  /** Choisit un son, le fait entendre, et rend les clics s'ils étaient coupés. */
  choisir(id: string): void {
    if (!sonDe(id)) return;
    this.garderType(id);
    if (!this.actif()) this.garderActif(true);
    this.ecouter(id);
    this.surReglage({ actif: true, type: id });
  }

  /** Prend la valeur du compte ; un son inconnu de cette version est ignoré. */
  appliquer({ actif, type }: ReglageSon): void {
    if (sonDe(type) && type !== this.type()) this.garderType(type);
    if (actif !== this.actif()) this.garderActif(actif);
  }

  taire(muet: boolean): void {
    this.muet = muet;
    if (muet && this.audio?.state === 'running') this.audio.suspend().catch(() => undefined);
  }

  brancher(): void {
    if (this.branche) return;
    this.branche = true;
    const signal = jusquaLaFin(this.fin);
    // Le contexte audio se prépare dès le premier toucher : le premier clic ne l'attend pas.
    document.addEventListener('pointerdown', () => this.actif() && this.contexte(), {
      once: true,
      passive: true,
      signal,
    });
    const surClic = ({ target }: Event) => target instanceof Element && this.surClic(target);
    document.addEventListener('click', surClic, { capture: true, signal });
    const surChoix = ({ target }: Event) => target instanceof HTMLSelectElement && this.choix();
    document.addEventListener('change', surChoix, { capture: true, signal });
  }

  private surClic(cible: Element): void {
    if (cible.closest('select')) {
      this.roulette();
      return;
    }
    const element = cible.closest(SONORES);
    if (element && !element.matches(MUETS)) this.clic();
  }

  /** Un appareil sans son, ou qui le refuse, reste muet sans gêner personne. */
  private sonner(programme: (contexte: AudioContext, t: number) => void): void {
    try {
      const contexte = this.contexte();
      if (contexte) programme(contexte, contexte.currentTime + AVANCE_S);
    } catch {
      // L'appui a quand même eu son effet.
    }
  }

  private contexte(): AudioContext | null {
    if (this.muet) return null;
    this.audio ??= nouveauContexte();
    if (this.audio && this.audio.state !== 'running') this.audio.resume().catch(() => undefined);
    return this.audio;
  }

  private garderActif(actif: boolean): void {
    this._actif.set(actif);
    ecrireCle(CLE_ACTIF, actif ? 'on' : 'off');
  }

  private garderType(type: string): void {
    this._type.set(type);
    ecrireCle(CLE_TYPE, type);
  }
}

function nouveauContexte(): AudioContext | null {
  try {
    const ancien = (globalThis as { webkitAudioContext?: typeof AudioContext }).webkitAudioContext;
    return new (globalThis.AudioContext ?? ancien)();
  } catch {
    return null;
  }
}
