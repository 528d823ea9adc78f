import { DestroyRef, effect, inject, signal, untracked } from '@angular/core';
import { ActivatedRoute, Router } from '@angular/router';
import type { ListeAFaire } from '../a-faire/liste-a-faire';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';

const BOITE_MS = 400;
const GROUPES_MS = 15_000;

/**
 * Ce que demande l'adresse par laquelle on entre : `?verifier=wave` ouvre les paiements à vérifier,
 * `?verifier=argent` l’argent reçu qui n’est pas dans les comptes, `?groupe=…` choisit un groupe.
 * À appeler en créant la coquille.
 */
export function suivreAdresseEntree(g: EspaceGestion, aFaire: ListeAFaire): void {
  const requete = inject(ActivatedRoute).snapshot.queryParamMap;
  const retirer = retraits();
  const minuteurs: ReturnType<typeof setTimeout>[] = [];
  inject(DestroyRef).onDestroy(() => minuteurs.forEach(clearTimeout));

  const verifier = requete.get('verifier');
  if (g.estGestion && (verifier === 'wave' || verifier === 'argent')) {
    const ouvrir = () => {
      aFaire.ouvrir();
      aFaire.onglet.set('afaire');
      if (verifier === 'wave') aFaire.vue.set('paiements-wave');
      retirer('verifier');
    };
    minuteurs.push(setTimeout(ouvrir, BOITE_MS));
  }

  const groupe = requete.get('groupe') ?? '';
  if (!/^[\w-]{1,64}$/.test(groupe)) return;
  const finir = () => {
    clearTimeout(limite);
    suivi.destroy();
    retirer('groupe');
  };
  const suivi = effect(() => {
    const groupes = g.groupes();
    if (!groupes?.length) return;
    untracked(() => {
      if (groupes.some(({ id }) => id === groupe)) g.ouvrirGroupe(groupe);
      finir();
    });
  });
  const limite = setTimeout(finir, GROUPES_MS);
  minuteurs.push(limite);
}

/**
 * Retire des paramètres de l'adresse, une fois l'écran ouvert : deux navigations s'annuleraient. Celle de la
 * page, qui retire les siens, peut encore annuler celle-ci : elle se refait tant qu'il en reste.
 */
function retraits(): (nom: string) => void {
  const routeur = inject(Router);
  const noms = signal<readonly string[]>([]);
  effect(() => {
    if (!noms().length || routeur.currentNavigation()) return;
    const presents = routeur.parseUrl(routeur.url).queryParamMap;
    const restent = noms().filter((nom) => presents.has(nom));
    const queryParams = Object.fromEntries(restent.map((nom) => [nom, null]));
    untracked(() => {
      if (!restent.length) return noms.set([]);
      void routeur.navigate([], { queryParams, queryParamsHandling: 'merge', replaceUrl: true });
    });
  });
  return (nom) => noms.update((avant) => [...avant, nom]);
}
