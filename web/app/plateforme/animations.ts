import { Injectable, effect, inject, signal } from '@angular/core';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import type { ReglageAnim } from '@commun/regles/acces/regles-compte';
import { ReglagesRetenus } from './reglages-retenus';

const CLE_ACTIF = 'wonsara_anim_actif';
const CLE_STYLE = 'wonsara_anim_style';

export const STYLES = [
  { id: 'fluide', nom: 'Fluide', desc: 'Doux et élastique (conseillé)' },
  { id: 'dynamique', nom: 'Dynamique', desc: 'Plus de rebond, plus vivant' },
  { id: 'discrete', nom: 'Discrète', desc: 'Mouvements courts, sans rebond' },
] as const;

const estStyle = (id: string): boolean => STYLES.some((style) => style.id === id);

/** Le mouvement de l'application : présent ou non, et son style. La feuille de style lit la racine. */
@Injectable({ providedIn: 'root' })
export class Animations {
  private readonly retenus = inject(ReglagesRetenus);

  private readonly _actif = signal(lireCle(CLE_ACTIF) !== '0');
  private readonly _style = signal<string>(styleGarde());
  readonly actif = this._actif.asReadonly();
  readonly style = this._style.asReadonly();
  /** Appelé après chaque changement fait ici ; les réglages du compte s'y branchent. */
  surReglage = (anim: ReglageAnim): void => this.retenus.noter({ anim });

  constructor() {
    effect(() => {
      const racine = document.documentElement;
      racine.dataset['anim'] = this.style();
      racine.classList.toggle('w-anim-off', !this.actif());
    });
  }

  nomDuStyle(id = this.style()): string {
    return (STYLES.find((style) => style.id === id) ?? STYLES[0]).nom;
  }

  basculer(): void {
    this.garderActif(!this.actif());
    this.surReglage({ actif: this.actif(), style: this.style() });
  }

  /** Choisit un style, et rend le mouvement s'il était coupé. */
  choisir(style: string): void {
    this.garderStyle(style);
    if (!this.actif()) this.garderActif(true);
    this.surReglage({ actif: true, style });
  }

  /** Prend la valeur du compte ; un style inconnu de cette version est ignoré. */
  appliquer({ actif, style }: ReglageAnim): void {
    if (estStyle(style) && style !== this.style()) this.garderStyle(style);
    if (actif !== this.actif()) this.garderActif(actif);
  }

  private garderActif(actif: boolean): void {
    this._actif.set(actif);
    ecrireCle(CLE_ACTIF, actif ? '1' : '0');
  }

  private garderStyle(style: string): void {
    this._style.set(style);
    ecrireCle(CLE_STYLE, style);
  }
}

function styleGarde(): string {
  const garde = lireCle(CLE_STYLE);
  return estStyle(garde) ? garde : STYLES[0].id;
}
