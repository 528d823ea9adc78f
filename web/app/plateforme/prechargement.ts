import type { Route, Router } from '@angular/router';
import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { quandOisif } from '../partage/plus-tard';
import { swActif } from './appareil';

const PREMIER_MS = 12_000;
const ECART_MS = 700;
const SANS_TRAVAILLEUR = { attente: 10_000, essais: 6 };
const HORS_LIGNE_MS = 30_000;

/** Les espaces déjà préparés depuis l'ouverture de l'application, par chaque fonction. */
const entiers = new Set<string>();
const partiels = new Set<string>();

type Chargement = () => unknown;

/** Garde hors ligne toutes les pages d'un espace, une à une, bien après son ouverture. */
export function prechargerEspace(routeur: Router, espace: string, k: ClientDonnees): void {
  if (entiers.has(espace) || !swActif() || economise()) return;
  entiers.add(espace);
  const reste = pagesDe(routeur, espace).map(chargementDe);
  let essais = 0;
  const avancer = () => {
    if (!reste.length) return;
    if (!navigator.serviceWorker.controller) {
      // Sans lui, ce qui se charge ne se garde pas.
      if (essais++ < SANS_TRAVAILLEUR.essais) setTimeout(avancer, SANS_TRAVAILLEUR.attente);
    } else if (k.horsLigne()) setTimeout(avancer, HORS_LIGNE_MS);
    else {
      void charger(reste.shift()!);
      setTimeout(avancer, ECART_MS);
    }
  };
  setTimeout(avancer, PREMIER_MS);
}

/** Charge les pages où l'on ira sans doute, quand l'appareil n'a rien d'autre à faire. */
export function prechargerPages(routeur: Router, espace: string, pages: readonly string[]): void {
  if (partiels.has(espace) || economise() || navigator.onLine === false) return;
  partiels.add(espace);
  const connues = pagesDe(routeur, espace);
  enchainer(pages.flatMap((page) => connues.find(({ path }) => path === page) ?? []));
}

/**
 * Charge l'entrée des deux espaces pendant que la personne tape de quoi se connecter : il n'y aura
 * plus qu'à ouvrir le sien.
 */
export function prechargerEntrees(routeur: Router): void {
  if (economise() || navigator.onLine === false) return;
  const reste = ['m', 'g'].flatMap((espace) => [
    ...routeur.config.filter(({ path }) => path === espace),
    ...pagesDe(routeur, espace).filter(({ path }) => path === 'accueil'),
  ]);
  enchainer(reste);
}

/** L'une après l'autre, quand l'appareil n'a rien d'autre à faire. */
function enchainer(reste: Route[]): void {
  const page = reste.shift();
  if (page) quandOisif(() => void charger(chargementDe(page)).then(() => enchainer(reste)));
}

const pagesDe = (routeur: Router, espace: string): Route[] =>
  routeur.config
    .find(({ path }) => path === espace)
    ?.children?.filter(({ loadComponent }) => loadComponent) ?? [];

const chargementDe = (page: Route) => page.loadComponent as Chargement;

/** Ce qui manque se demandera en y allant. */
const charger = async (page: Chargement): Promise<void> => {
  try {
    await page();
  } catch {
    // Le routeur dira lui-même qu'un écran ne se charge pas.
  }
};

/** La personne a demandé à son navigateur de ménager ses données. */
const economise = (): boolean =>
  (navigator as { connection?: { saveData?: boolean } }).connection?.saveData === true;
