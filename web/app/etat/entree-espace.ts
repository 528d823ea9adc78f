import {
  ElementRef,
  type Signal,
  afterRenderEffect,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { rechargerPage } from '@commun/donnees/rechargement';
import { lireSession } from '@commun/donnees/session';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { accentDuGroupe, appliquerAccent } from '@commun/kit/accents';
import { profondeurDefilement } from '@commun/kit/profondeur-defilement';
import type { Groupe } from '@commun/regles/enregistrements';
import { pageAutorisee } from '@commun/regles/groupe/pages-gestion';
import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import { MesGroupes } from '../partage/mes-groupes';
import { RoleDEntree } from '../partage/role-dentree';
import { prechargerEspace, prechargerPages } from '../plateforme/prechargement';
import { IconesGroupe } from '../plateforme/icones-groupe';
import { VeilleCompte } from '../verrou/compte/veille-compte';
import { Verrou } from '../verrou/verrou';

/**
 * Ce que fait toute coquille en s'ouvrant : les couleurs et l'icône du groupe, son nom au verrou, la veille sur le
 * compte, et la sortie quand la session finit ou que le rôle change. À appeler pendant sa création.
 */
export function entrerDansLEspace(groupe: Signal<Groupe | null | undefined>): void {
  const k = inject(ClientDonnees);
  const routeur = inject(Router);
  const verrou = inject(Verrou);
  const icones = inject(IconesGroupe);
  inject(VeilleCompte).demarrer();
  profondeurDefilement();
  effect(() => {
    const ouvert = groupe();
    verrou.groupeNom.set(ouvert?.nom ?? '');
    // Avant la réponse, celles de la dernière visite restent.
    if (ouvert === undefined) return;
    appliquerAccent(accentDuGroupe(ouvert));
    icones.maj(ouvert);
  });
  effect(() => {
    if (!k.connecte()) void routeur.navigateByUrl('/connexion');
  });
  suivreRole(k);
}

/** Les écrans ouverts sont ceux du rôle d'avant : l'application se rouvre dans l'espace du nouveau. */
function suivreRole(k: ClientDonnees): void {
  const avant = inject(RoleDEntree).lu ?? untracked(k.session);
  effect(() => {
    const session = k.session();
    if (!avant || session?.uid !== avant.uid || session.role === avant.role) return;
    const rangee = lireSession();
    // Un autre onglet y a mis un autre compte, ou l'appareil ne range rien : recharger rouvrirait mal.
    if (rangee?.uid === session.uid && rangee.role === session.role) rechargerPage('/');
    else k.terminer('Votre rôle dans le groupe a changé : reconnectez-vous');
  });
}

/**
 * Une page que ce type de groupe n'a pas, ouverte par son adresse ou restée d'un autre groupe, laisse la
 * place à l'accueil. À appeler en créant la coquille.
 */
export function resterAuxPagesPermises(
  espace: {
    groupe: Signal<Groupe | null | undefined>;
    fonctions: Signal<Partial<FonctionsGroupe>>;
    page: Signal<string>;
  },
  accueil: '/g/accueil' | '/m/accueil',
): void {
  const routeur = inject(Router);
  const types = inject(TypesGroupe);
  effect(() => {
    // Le groupe peut arriver avant ce que la plateforme permet à son type.
    if (!espace.groupe() || !types.connus()) return;
    if (!pageAutorisee(espace.fonctions(), espace.page())) void routeur.navigateByUrl(accueil);
  });
}

/** Les pages se préparent une fois la première montrée. */
const PREPARER_MS = 1_200;

/**
 * Prépare le code des pages d'un espace : `pages`, où l'on ira sans doute, dès qu'il est prêt ; toutes
 * les autres bien plus tard, pour les ouvrir hors ligne. Rend ce qui dit quand la première est montrée :
 * le reste ne doit pas lui disputer le réseau. À appeler en créant la coquille.
 */
export function preparerLesPages(
  espace: 'g' | 'm',
  pret: Signal<boolean>,
  pages: () => readonly string[],
): Signal<boolean> {
  const montree = signal(false);
  const routeur = inject(Router);
  prechargerEspace(routeur, espace, inject(ClientDonnees));
  effect((annuler) => {
    if (!pret()) return;
    const minuteur = setTimeout(() => {
      montree.set(true);
      prechargerPages(routeur, espace, pages());
    }, PREPARER_MS);
    annuler(() => clearTimeout(minuteur));
  });
  return montree;
}

/**
 * Sur un écran bas, la colonne défile jusqu'à la page ouverte, sans bouger la page. À appeler en créant la
 * coquille, avec les signaux qui changent ses liens.
 */
export function montrerPageOuverte(...liens: readonly Signal<unknown>[]): void {
  const coquille = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  afterRenderEffect(() => {
    for (const lien of liens) lien();
    const pages = coquille.querySelector('.w-colonne > .pages');
    const ouverte = pages?.querySelector('.on');
    if (!pages || !ouverte) return;
    const [cadre, place] = [pages.getBoundingClientRect(), ouverte.getBoundingClientRect()];
    if (place.top >= cadre.top && place.bottom <= cadre.bottom) return;
    pages.scrollTop += (place.top + place.bottom - cadre.top - cadre.bottom) / 2;
  });
}

/** Qui tient la caisse d'un autre groupe protège aussi cet appareil. À appeler en créant la coquille. */
export async function direResponsable(): Promise<void> {
  const [groupes, verrou] = [inject(MesGroupes), inject(Verrou)];
  await groupes.charger();
  const gere = groupes.autres().some(({ role }) => role === 'admin' || role === 'tresorier');
  verrou.noterLienResponsable(gere);
}
