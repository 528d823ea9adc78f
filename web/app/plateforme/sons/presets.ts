/*
 * Holds the click sounds as plain data; playing them is up to Sons, which passes each voice to
 * programmer. A voice with a souffle field becomes filtered noise, any other an oscillator note
 * gliding from de to vers. The list is typed as non-empty because Sons falls back on its first
 * entry when an id is unknown, so the order also decides the default sound.
 */
import type { Voix } from './synthese';

/**
 * All voices count from the same instant, shifted only by their own retard. In declic, one burst
 * of noise starts at 0 and another at 22 ms, hence the double click.
 */
export interface Son {
  /**
   * Saved on the device and sent with the account settings: after a renaming, a stored choice
   * would fall back on the first sound. It must stay unique, as the lookup stops at the first
   * match.
   */
  id: string;
  /**
   * Shown as it is in the button label, as in "Son des clics : Goutte".
   */
  nom: string;
  desc: string;
  /** Jouées ensemble. */
  voix: readonly Voix[];
}

/** Les sons au choix, dans l'ordre où on les propose. */
export const SONS: readonly [Son, ...Son[]] = [
  {
    id: 'declic',
    nom: 'Déclic',
    desc: "Le double déclic d'un interrupteur",
    voix: [
      { souffle: 4200, volume: 0.06, duree: 8 },
      { souffle: 3000, volume: 0.045, duree: 10, retard: 22 },
      { de: 2400, volume: 0.03, attaque: 1, duree: 20 },
    ],
  },
  {
    id: 'tic',
    nom: 'Tic',
    desc: 'Un tic bref et doux',
    voix: [
      { de: 1650, vers: 900, glisse: 40, volume: 0.085, attaque: 3, duree: 60 },
      { souffle: 3500, volume: 0.045, duree: 12 },
    ],
  },
  {
    id: 'goutte',
    nom: 'Goutte',
    desc: "Une goutte d'eau qui tombe",
    voix: [{ de: 520, vers: 1350, glisse: 35, volume: 0.09, attaque: 2, duree: 70 }],
  },
  {
    id: 'pop',
    nom: 'Pop',
    desc: 'Un pop rond, façon bulle',
    voix: [
      { de: 1100, vers: 240, glisse: 30, volume: 0.1, attaque: 1, duree: 50 },
      { souffle: 1800, filtre: 'lowpass', volume: 0.02, duree: 10 },
    ],
  },
  {
    id: 'verre',
    nom: 'Verre',
    desc: 'Une touche légère sur un verre',
    voix: [
      { de: 2637, volume: 0.05, attaque: 1, duree: 140 },
      { de: 3951, volume: 0.025, attaque: 1, duree: 90 },
    ],
  },
  {
    id: 'cristal',
    nom: 'Cristal',
    desc: 'Un tintement aigu et clair',
    voix: [
      { de: 3520, volume: 0.035, attaque: 1, duree: 220 },
      { onde: 'triangle', de: 5274, volume: 0.015, attaque: 1, duree: 120 },
      { de: 1760, volume: 0.02, attaque: 1, duree: 100 },
    ],
  },
  {
    id: 'bois',
    nom: 'Bois',
    desc: 'Un petit coup sur du bois',
    voix: [
      { de: 820, vers: 760, volume: 0.09, attaque: 1, duree: 45 },
      { souffle: 1600, filtre: 'bandpass', q: 6, volume: 0.06, duree: 20 },
    ],
  },
  {
    id: 'clavier',
    nom: 'Clavier',
    desc: 'Une touche de clavier mécanique',
    voix: [
      { souffle: 2600, filtre: 'bandpass', q: 1.5, volume: 0.07, duree: 18 },
      { de: 160, vers: 90, volume: 0.07, attaque: 1, duree: 35 },
    ],
  },
  {
    id: 'feutre',
    nom: 'Feutré',
    desc: 'Un toucher sourd et discret',
    voix: [
      { de: 480, vers: 330, volume: 0.07, attaque: 2, duree: 40 },
      { souffle: 900, filtre: 'lowpass', volume: 0.05, duree: 20 },
    ],
  },
  {
    id: 'bip',
    nom: 'Bip',
    desc: 'Un bip numérique très court',
    voix: [{ onde: 'square', de: 1760, volume: 0.02, attaque: 1, duree: 35 }],
  },
];
