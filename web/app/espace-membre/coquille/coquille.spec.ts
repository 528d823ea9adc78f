/*
 * Mounts the member shell on a chosen page and checks its tabs, its redirection, its frozen state
 * and the page header's bell. `ouvrir` prepares the space, navigates, then creates the shell;
 * later changes go through `aller` or `tenu.repondre`, followed by `detectChanges` before the
 * screen is read again.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { Coquille } from './coquille';

let tenu: EspaceTenu;
let montee: ComponentFixture<Coquille>;
let ecran: EcranMonte;

async function ouvrir(page: string, groupe: Champs = {}, membre: Champs = {}): Promise<void> {
  tenu.ouvrir(membre, groupe);
  // Navigation comes before creation, so the shell starts with the requested page already open.
  await aller(page);
  montee = TestBed.createComponent(Coquille);
  ecran = new EcranMonte(montee);
  montee.detectChanges();
}
const aller = (page: string) => TestBed.inject(Router).navigateByUrl(`/m/${page}`);
const onglets = () => ecran.textes('.w-tabbar a');

beforeEach(() => void (tenu = new EspaceTenu()));
afterEach(() => tenu.fermer());

it('ne montre que les pages du type de groupe, et quitte celle qu’il n’a pas', async () => {
  await ouvrir('evenements?evt=1', { type: 'tontine' });
  // `evenements` is missing although it is the open page: this type of group doesn't have it.
  // `Carte` is missing because nothing is paid.
  expect(onglets()).toEqual(['Accueil', 'Cotisations', 'Menu']);
  const routeur = TestBed.inject(Router);
  tenu.repondre('parametres', [], 'typesGroupe');
  // The redirection is asynchronous, and the address it lands on no longer carries `evt=1`.
  await vi.waitUntil(() => routeur.url === '/m/accueil');
  await aller('paiements?q=1#haut');
  montee.detectChanges();
  // `paiements` is allowed, so its query and fragment stay intact. It has no tab of its own and
  // lights up Menu.
  expect([routeur.url, ecran.textes('.w-tabbar .on')]).toEqual(['/m/paiements?q=1#haut', ['Menu']]);
});

it('montre la carte dès qu’elle est payée', async () => {
  await ouvrir('accueil');
  expect(onglets()).not.toContain('Carte');
  // What marks this contribution as the card payment is its `mois`, which holds a label instead of
  // a month.
  const carte = { id: 'c', membreId: 'awa', mois: 'Carte de membre', date: '2026-06-02' };
  tenu.repondre('cotisations', [carte]);
  montee.detectChanges();
  expect(onglets()).toContain('Carte');
});

it('fige toutes les pages d’un membre désactivé, sauf le menu', async () => {
  await ouvrir('accueil', {}, { actif: false });
  const figee = () => ecran.hote.querySelector('main')!.classList.contains('w-fige');
  expect(figee()).toBe(true);
  await aller('menu');
  montee.detectChanges();
  // The member is still deactivated; only the change of page lifts the freeze.
  expect(figee()).toBe(false);
});

it.each([
  {
    page: 'notifications',
    nb: 10,
    barre: 'Accueil',
    pastille: '9+',
    nom: '10 nouvelles notifications',
  },
  { page: 'tontine', nb: 1, barre: 'Menu', pastille: '1', nom: '1 nouvelle notification' },
  { page: 'cotisations', nb: 0, barre: 'Dahira', pastille: '0', nom: 'Mes notifications' },
])('l’en-tête de $page, avec $nb messages', async ({ page, nb, barre, pastille, nom }) => {
  await ouvrir(page);
  tenu.repondre(
    'rappels',
    Array.from({ length: nb }, (_, n) => ({ id: `r${n}`, texte: 'Salam' })),
  );
  // The header is mounted on its own, apart from the shell, and reads the same simulated space.
  const entete = TestBed.createComponent(EnteteMembre);
  entete.componentRef.setInput('titre', 'Titre');
  entete.detectChanges();
  const vue = new EcranMonte(entete);
  expect(vue.textes('.w-entete-barre > :is(.nom, .lien-btn)')).toEqual([barre]);
  const cloche = vue.hote.querySelector('.outils a')!;
  // Above 9 the badge is capped at `9+`, while the accessible name keeps the exact number. At 0
  // the badge still holds the text `0`, but the name no longer mentions new messages.
  expect([cloche.textContent.trim(), cloche.getAttribute('aria-label')]).toEqual([pastille, nom]);
});
