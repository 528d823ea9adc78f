/*
 * Tests the membership link card against a fake management space and a fake server whose answers
 * are released by hand. The group is a signal that tests replace to simulate switching, while
 * `demandes` keeps every request in call order. Answering them late or in reverse shows whether a
 * reply lands on the right group. The remaining cases cover the treasurer's view, the number of
 * places and regeneration.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Groupe } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { CarteAdhesion } from './carte-adhesion';

const HEURE = 3_600_000;
/**
 * An active link for 50 people that runs for 12 hours from now; `lienId` tells one link from
 * another.
 */
const adhesion = (lienId: string, inscrits = 0) => ({
  actif: true,
  lienId,
  inscrits,
  plafond: 50,
  creeMs: Date.now(),
  expireMs: Date.now() + 12 * HEURE,
});

let groupe: ReturnType<typeof signal<Groupe>>;
/** Les demandes en cours, dans l'ordre. */
let demandes: { corps: object; repondre: (recu: object) => void }[];

/**
 * Starts each test with a fresh group and an empty request list. `estAdmin` separates the
 * administrator, who manages the link, from the treasurer, who shares it.
 */
function ouvrir(estAdmin: boolean, premier: Groupe) {
  groupe = signal(premier);
  demandes = [];
  const g = {
    estAdmin,
    groupe,
    groupeId: () => groupe().id,
    lectureSeule: signal(false),
  };
  // The promise stays pending until the test calls `repondre`, so the order of answers is chosen
  // freely.
  const appel = (_m: string, _c: string, corps: object) =>
    new Promise((repondre) => demandes.push({ corps, repondre }));
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: ClientDonnees, useValue: { appel, session: () => null } },
    ],
  });
  const ecran = TestBed.createComponent(CarteAdhesion);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  const bouton = (texte: string) => vue.bouton(texte);
  // The timer lets pending promise callbacks run first; then the component settles and is rendered
  // again. Without it, an assertion could read the screen from before the answer.
  const passer = async () => {
    await new Promise((fini) => setTimeout(fini));
    await ecran.whenStable();
    ecran.detectChanges();
  };
  return { hote: vue.hote, bouton, passer };
}

it('ne donne jamais le lien d’un groupe sous le nom d’un autre', async () => {
  const ecrire = vi.fn<(texte: string) => Promise<void>>(() => Promise.resolve());
  vi.stubGlobal('navigator', { clipboard: { writeText: ecrire } });
  const { bouton, passer } = ouvrir(false, { id: 'a', nom: 'Groupe A', adhesion: adhesion('la') });
  groupe.set({ id: 'b', nom: 'Groupe B', adhesion: adhesion('lb') });
  await passer();
  // The answers come in reverse: B's first, then the late one for A, which must not replace B's
  // address under B's name.
  demandes[1]!.repondre({ actif: true, lien: 'https://w.sn/b' });
  demandes[0]!.repondre({ actif: true, lien: 'https://w.sn/a' });
  await passer();
  bouton('Copier')!.click();
  expect(ecrire.mock.calls[0]![0]).toMatch(/Groupe B.*https:\/\/w\.sn\/b\n/);

  // Un groupe sans lien, puis retour au précédent : son adresse est redemandée avant de partager.
  groupe.set({ id: 'c', nom: 'Groupe C' });
  // Group C has no link and so sends no request, which is why the next one is `demandes[2]`.
  await passer();
  groupe.set({ id: 'b', nom: 'Groupe B', adhesion: adhesion('lb') });
  await passer();
  // B's address was received earlier, yet sharing waits for the new answer.
  expect(bouton('Partager')!.disabled).toBe(true);
  demandes[2]!.repondre({ actif: true, lien: 'https://w.sn/b' });
  await passer();
  expect(bouton('Partager')!.disabled).toBe(false);
  vi.unstubAllGlobals();
});

it('garde à chaque groupe son lien, créé ou désactivé pendant que l’on change', async () => {
  const { hote, bouton, passer } = ouvrir(true, { id: 'a', nom: 'Groupe A' });
  const [a, b] = [adhesion('la'), adhesion('lb')].map((lien) => ({ adhesion: lien }));
  bouton('Créer le lien')!.click();
  // Le nouveau lien arrive par le groupe avant la réponse.
  groupe.set({ id: 'a', ...a });
  await passer();
  // `demandes[0]` is the creation request; its answer carries the address, which makes copying
  // possible.
  demandes[0]!.repondre({ lien: 'https://w.sn/a' });
  await passer();
  expect(bouton('Copier')!.disabled).toBe(false);
  groupe.set({ id: 'b', ...b });
  await passer();
  expect(bouton('Copier')!.disabled).toBe(true);

  bouton('Désactiver')!.click();
  await passer();
  // The last button of the confirmation dialogue is the one that confirms; the deactivation
  // request leaves only then.
  hote.querySelector<HTMLButtonElement>('[role=alertdialog] button:last-of-type')!.click();
  await passer();
  groupe.set({ id: 'a', ...a });
  await passer();
  // B's deactivation is still pending, and must not block the button of A.
  expect(bouton('Désactiver')!.disabled).toBe(false);
  // The last request is the reading of A's address after the return; the one before it is B's
  // deactivation, answered afterwards with an empty object. That late answer must not remove A's
  // link.
  demandes.at(-1)!.repondre({ actif: true, lien: 'https://w.sn/a' });
  await passer();
  demandes.at(-2)!.repondre({});
  await passer();
  expect(bouton('Copier')!.disabled).toBe(false);
});

it('une trésorière partage le lien, et ne voit rien quand il n’y en a pas', async () => {
  const { hote, bouton, passer } = ouvrir(false, { id: 'a', adhesion: adhesion('la', 49) });
  // 50 places less 49 registered leaves 1, hence the singular.
  expect(hote.textContent).toMatch(/1\s+place restante\s+49 \/ 50 inscrits/);
  expect(bouton('Régénérer')).toBeUndefined();
  groupe.set({ id: 'a', adhesion: { ...adhesion('la'), actif: false } });
  await passer();
  // For someone who cannot create a link, an inactive one leaves nothing to show, so the whole
  // section goes.
  expect(hote.querySelector('section')).toBeNull();
});

// An empty field gives 50 places, 1000 is brought down to 500, and 2.5 is rounded to 3.
it.each([
  ['', 50],
  ['1000', 500],
  ['2.5', 3],
])('crée un lien pour « %s » personnes', async (saisie, places) => {
  const { hote, bouton, passer } = ouvrir(true, { id: 'a' });
  const nombre = hote.querySelector('input')!;
  nombre.value = saisie;
  // Setting `value` from code fires no event, so the component learns of the entry only through
  // this one.
  nombre.dispatchEvent(new Event('input'));
  await passer();
  bouton('Créer le lien')!.click();
  // Comparing the whole array also proves that a single request was sent.
  expect(demandes.map((d) => d.corps)).toMatchObject([
    { action: 'creer', groupeId: 'a', heures: 12, places },
  ]);
});

it('régénère avec la durée et les places du lien, après confirmation', async () => {
  // 168 hours make the 7 days read in the dialogue. Both values differ from the 12 hours and 50
  // places of a new link, so falling back on those would fail the test.
  const lien = { ...adhesion('la'), plafond: 120, expireMs: Date.now() + 168 * HEURE };
  const { hote, bouton, passer } = ouvrir(true, { id: 'a', adhesion: lien });
  bouton('Régénérer')!.click();
  await passer();
  const dialogue = hote.querySelector('[role=alertdialog]')!;
  expect(dialogue.textContent).toContain('Le nouveau lien : 7 jours, 120 personnes au plus.');
  dialogue.querySelector<HTMLButtonElement>('button:last-of-type')!.click();
  await passer();
  // The last request is taken because reading the current link's address may have sent one before
  // it.
  expect(demandes.at(-1)!.corps).toMatchObject({ action: 'creer', heures: 168, places: 120 });
});
