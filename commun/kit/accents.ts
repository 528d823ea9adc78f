import { ecrireCle } from '../donnees/stockage';

export const ACCENTS = ['foret', 'ocean', 'nuit', 'prune', 'petrole', 'ardoise', 'noir'] as const;

export type Accent = (typeof ACCENTS)[number];

export const NOMS_ACCENTS: Readonly<Record<Accent, string>> = {
  foret: 'Forêt',
  ocean: 'Océan',
  nuit: 'Nuit',
  prune: 'Prune',
  petrole: 'Pétrole',
  ardoise: 'Ardoise',
  noir: 'Noir',
};

// La feuille de style porte les palettes ; ces valeurs-ci colorent le navigateur et les pastilles.
const COULEURS: Readonly<Record<Accent, string>> = {
  foret: '#1F5C44',
  ocean: '#1E4FA3',
  nuit: '#3B3F9E',
  prune: '#5B2E8C',
  petrole: '#0F6672',
  ardoise: '#46546A',
  noir: '#24272B',
};

/** Accents d'avant, que des groupes portent encore. */
const ANCIENS = new Map<unknown, Accent>([
  ['braise', 'ardoise'],
  ['rouge', 'prune'],
  ['jaune', 'petrole'],
]);

export function accentValide(valeur: unknown): Accent {
  return ACCENTS.find((accent) => accent === valeur) ?? ANCIENS.get(valeur) ?? 'foret';
}

export function accentDuGroupe(groupe: { accent?: unknown } | null | undefined): Accent {
  return accentValide(groupe?.accent);
}

export function couleurAccent(valeur: unknown): string {
  return COULEURS[accentValide(valeur)];
}

/** Donne à la page les couleurs d'un accent, et le retient sur l'appareil. */
export function appliquerAccent(valeur: unknown): void {
  const accent = accentValide(valeur);
  ecrireCle('dunevarosi_accent', accent);
  if (typeof document === 'undefined') return;
  const racine = document.documentElement;
  if (accent === 'foret') racine.removeAttribute('data-accent');
  else racine.setAttribute('data-accent', accent);
  document
    .querySelector('meta[name="theme-color"]')
    ?.setAttribute('content', couleurAccent(accent));
}
