/*
 * Tests the group list alone, fed through its inputs: the split into two tabs, the single action
 * offered under the list, and the main-group selector. `montrer` sets the three inputs and waits
 * for the render, so that each check reads a settled page.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { ListeGroupes, type LigneGroupe } from './liste-groupes';

/**
 * `champs` is spread last, so a test states only what differs from an active, managed group.
 */
const ligne = (cle: string, champs: Partial<LigneGroupe> = {}): LigneGroupe => ({
  cle,
  nom: `Groupe ${cle}`,
  code: 'DAH-1234',
  poste: true,
  role: 'Administrateur',
  ...champs,
});
const GERE = ligne('a');
const MEMBRE = ligne('b', { poste: false, role: 'Membre' });

let ecran: ComponentFixture<ListeGroupes>;
let vue: EcranMonte;

async function montrer(lignes: LigneGroupe[], creer: string | null = '/creer', lier = '/lier') {
  ecran.componentRef.setInput('lignes', lignes);
  ecran.componentRef.setInput('lienCreer', creer);
  ecran.componentRef.setInput('lienRejoindre', lier);
  await ecran.whenStable();
}

beforeEach(() => {
  // The list contains router links, which need a router even with no routes.
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  ecran = TestBed.createComponent(ListeGroupes);
  vue = new EcranMonte(ecran);
});

it('sépare ce que l’on gère de ce dont on est membre, et propose l’action qui convient', async () => {
  await montrer([GERE, MEMBRE]);
  expect(vue.textes('[role=tab]')).toEqual(['Groupes gérés 1', 'Groupes membre 1']);
  expect(vue.textes('.w-ligne b, a')).toEqual(['Groupe a', 'Créer un groupe']);
  vue.hote.querySelector<HTMLElement>('[role=tab]:last-child')!.click();
  await ecran.whenStable();
  expect(vue.textes('.w-ligne b, a')).toEqual(['Groupe b', 'Lier un groupe']);
  // The `onglet` parameter is added by the list itself; the test gave only `/lier`.
  expect(vue.hote.querySelector('a')?.getAttribute('href')).toBe('/lier?onglet=rejoindre');
});

// In order: an open member group selects the member tab, hence linking; a single kind of group has
// no tabs, hence the combined wording; no creation page leaves linking; neither page leaves no
// action.
it.each<[string, LigneGroupe[], string | null, string, string[]]>([
  ['un groupe de membre ouvert', [GERE, { ...MEMBRE, on: true }], '/c', '/l', ['Lier un groupe']],
  ['une seule sorte de groupes', [GERE], '/c', '/l', ['Créer ou lier un groupe']],
  ['sans création', [GERE], null, '/l', ['Lier un groupe']],
  ['ni création ni lien', [GERE], null, '', []],
])('%s', async (_, lignes, creer, lier, action) => {
  await montrer(lignes, creer, lier);
  expect(vue.textes('a')).toEqual(action);
});

it('revient au groupe principal du serveur quand un choix est refusé', async () => {
  const lignes = [GERE, ligne('c', { principal: true }), ligne('d', { inactif: true })];
  await montrer(lignes);
  const choix = vue.hote.querySelector('select')!;
  // Three rows but two options: the inactive `d` cannot become the main group. `c` is selected
  // because it carries `principal`.
  expect([choix.value, choix.options.length]).toEqual(['c', 2]);
  const choisis: string[] = [];
  ecran.componentInstance.principalChoisi.subscribe((cle) => choisis.push(cle));
  choix.value = 'a';
  choix.dispatchEvent(new Event('change'));
  // Hors ligne, aucune liste ne revient.
  expect([choisis, choix.value]).toEqual([['a'], 'c']);
  // A copy of the array with the same rows, as when the server sends back an unchanged list: the
  // selector must still show `c`.
  await montrer([...lignes]);
  expect(choix.value).toBe('c');
});
