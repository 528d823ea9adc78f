/*
 * Checks that `resterAuxPagesPermises` acts only once the group types are known, and then
 * according to the functions they allow.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { resterAuxPagesPermises } from './entree-espace';
import { GestionTenue } from './gestion/essais/gestion-tenue';

it('garde la page ouverte tant que la plateforme n’a pas dit ce que permet le type du groupe', async () => {
  const tenue = new GestionTenue();
  try {
    const g = await tenue.ouvrir();
    const routeur = TestBed.inject(Router);
    TestBed.runInInjectionContext(() => resterAuxPagesPermises(g, '/g/accueil'));
    const permettre = async (prets: boolean) => {
      const types = [{ id: 'dahira', prefixe: 'DAH', nom: 'Dahira', fonctions: { prets } }];
      tenue.repondre('parametres', [{ id: 'typesGroupe', types }], 'typesGroupe');
      // The effect starts its redirect without waiting for it, so the URL is read only when no
      // navigation is pending.
      await vi.waitUntil(() => !routeur.currentNavigation());
      return routeur.url;
    };
    await routeur.navigateByUrl('/g/prets');
    TestBed.tick();
    // Allowed first, then refused: the second answer must move a page already accepted.
    expect(await permettre(true)).toBe('/g/prets');
    expect(await permettre(false)).toBe('/g/accueil');
  } finally {
    tenue.fermer();
  }
});
