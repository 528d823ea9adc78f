/*
 * Checks where each address finally leads, depending on the role, a provisional password and
 * prefilled sign-in fields. The real route table is used with its guards, but its screens are
 * replaced by empty components and its services by small fakes. Each case sets up the test module,
 * navigates once and compares the router's final URL, so chains of redirects are tested as a
 * whole.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { type Route, Router, RouterOutlet, provideRouter } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Acces } from './partage/acces';
import { ROUTES } from './routes';

/**
 * Has a dot in the middle, unlike the table's "sanspoint" value, which is not taken for a reset
 * key and stays in the query string.
 */
const CLE = 'abcdef.0123456789abcdef';

@Component({ imports: [RouterOutlet], template: '<router-outlet />' })
class Blanc {}

/** Les réglages, pendant qu'un import y crée des membres. */
@Component({ template: '' })
class EnImport {
  /**
   * Holds the person back every time, so the outcome of leaving depends only on the destination
   * the guard examines.
   */
  readonly retient = () => true;
}

/** Les vraies adresses et leurs gardes, sans leurs écrans. */
const sansEcran = ({ loadComponent, children, ...route }: Route): Route => ({
  ...route,
  ...(loadComponent && { component: route.path === 'reglages' ? EnImport : Blanc }),
  ...(children && { children: children.map(sansEcran) }),
});

/**
 * Returns the address reached, not the one requested. Without a role there is no session, and both
 * session signals agree on that.
 */
async function ouvrir(
  adresse: string,
  role?: string,
  { provisoire = false, prefill = false } = {},
) {
  const session = role ? { jeton: 'j', uid: 'u', role, groupeId: 'g' } : null;
  TestBed.configureTestingModule({
    providers: [
      provideRouter(ROUTES.map(sansEcran)),
      {
        provide: ClientDonnees,
        useValue: {
          session: signal(session),
          connecte: signal(!!session),
          horsLigne: signal(false),
        },
      },
      {
        provide: Acces,
        useValue: {
          prefill: signal(prefill ? { code: 'DAH-1' } : null),
          estProvisoire: () => Promise.resolve(provisoire),
        },
      },
    ],
  });
  const banc = await RouterTestingHarness.create();
  // A rejected navigation does not fail the test here; the address where the router ended up is
  // what gets judged.
  await banc.navigateByUrl(adresse).catch(() => undefined);
  return TestBed.inject(Router).url;
}

// Each row gives the address, the role and the arrival. Rows with unusable parameters, such as an
// empty "oubli", check that the query survives the redirect.
it.each([
  ['/', undefined, '/connexion'],
  ['/?code=DAH-1', undefined, '/connexion?code=DAH-1'],
  ['/', 'membre', '/m/accueil'],
  ['/', 'tresorier', '/g/accueil'],
  [`/?reinit=${CLE}`, 'membre', `/reinit/${CLE}`],
  ['/?reinit=sanspoint', 'membre', '/m/accueil?reinit=sanspoint'],
  ['/?rappel=abc', undefined, '/connexion?rappel=abc'],
  ['/?rappel=abcdefghij0123456789', undefined, '/rappel/abcdefghij0123456789'],
  ['/#inscription', undefined, '/inscription'],
  ['/?oubli=1', undefined, '/oubli'],
  ['/?oubli=', undefined, '/connexion?oubli='],
  ['/g/membres', 'membre', '/m/accueil'],
  ['/m/profil', 'tresorier', '/m/profil'],
  ['/g/membres', undefined, '/connexion'],
  ['/connexion', 'admin', '/g/accueil'],
  ['/reinit', undefined, '/oubli'],
  ['/mdp-provisoire', 'membre', '/m/accueil'],
  ['/inconnu/x', 'superviseur', '/g/accueil'],
])('%s, en %s, mène à %s', async (adresse, role, arrivee) => {
  expect(await ouvrir(adresse, role)).toBe(arrivee);
});

it('garde un mot de passe provisoire hors des espaces', async () => {
  expect(await ouvrir('/m/cotisations', 'membre', { provisoire: true })).toBe('/mdp-provisoire');
});

it('laisse la page de connexion à qui vient avec des champs remplis', async () => {
  expect(await ouvrir('/connexion', 'admin', { prefill: true })).toBe('/connexion');
});

it('un import en cours retient la personne dans les réglages, pas dans une session finie', async () => {
  await ouvrir('/g/reglages', 'tresorier');
  const routeur = TestBed.inject(Router);
  await routeur.navigateByUrl('/g/membres');
  expect(routeur.url).toBe('/g/reglages');
  await routeur.navigateByUrl('/m/profil');
  expect(routeur.url).toBe('/m/profil');
});
