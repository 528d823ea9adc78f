/*
 * Drives the loan conditions panel through GestionTenue, which holds the group and records the
 * requests sent. Each test opens the group, types or clicks in the panel, then compares the
 * recorded writes with what the screen shows. ecran and rendre belong to the last panel opened, so
 * ouvrir has to run before the other helpers.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../etat/gestion/essais/gestion-tenue';
import { ReglagesPrets } from './reglages-prets';

let tenue: GestionTenue;
let ecran: EcranMonte;
let rendre: () => void;

beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

async function ouvrir(prets?: object): Promise<void> {
  await tenue.ouvrir({ prets });
  const monte = TestBed.createComponent(ReglagesPrets);
  ecran = new EcranMonte(monte);
  rendre = () => monte.detectChanges();
  rendre();
}

/**
 * Lists the group writes without their author and time. Those two are checked on the way, since
 * the time differs at each run.
 */
const ecrits = () =>
  tenue.ecrites().flatMap(({ collection, data }) => {
    if (collection !== 'groupes') return [];
    const { 'prets.majPar': par, 'prets.majLe': le, ...reste } = data!;
    expect([par, typeof le]).toEqual(['awa', 'number']);
    return [reste];
  });
const journal = () => tenue.ecrites().filter(({ collection }) => collection === 'journal');
/**
 * Setting value from code fires no event, so the change event is sent by hand, as when a person
 * leaves the field.
 */
const changer = async (id: string, valeur: string) => {
  ecran.champ(id).value = valeur;
  ecran.champ(id).dispatchEvent(new Event('change'));
  rendre();
  await suite();
};
/**
 * A zero timeout runs after the promises already queued, so a write has gone through before the
 * view is rendered again.
 */
const suite = async () => {
  await new Promise((fini) => setTimeout(fini));
  rendre();
};

it('n’écrit que ce qui change, deux fois de suite, et le montre aussitôt', async () => {
  await ouvrir();
  expect(ecran.dit()).toMatch(/100.000 FCFA sur 10 mois → total 100.000 FCFA, soit 10.000 FCFA/);
  ecran.bouton("Appliquer un taux d'intérêt")!.click();
  rendre();
  await changer('rp-duree', '6');
  // 5 % of 100,000 is 5,000; the total of 105,000 over 6 months gives 17,500 a month.
  expect(ecran.dit()).toMatch(/sur 6 mois → intérêts 5.000, total 105.000 FCFA, soit 17.500 FCFA/);
  // The second write carries the duration alone: sending the rate again could overwrite another
  // manager's change.
  expect(ecrits()).toEqual([{ 'prets.tauxActif': true, 'prets.taux': 5 }, { 'prets.dureeMax': 6 }]);
  await vi.waitFor(() =>
    expect(journal()[1]?.data!['texte']).toBe('Réglages des prêts : 5 % une fois, 6 mois au plus'),
  );
});

it('ne garde rien d’un enregistrement manqué : la fiche du groupe revient à l’écran', async () => {
  await ouvrir({ montantMax: 50_000 });
  const refus = { code: 'permission-denied', erreur: 'Réservé aux responsables' };
  tenue.serveur.reponses['bd/ecrire'] = () => [403, refus];
  // The letter is dropped, leaving 70000000000; the first nine digits are kept, which makes
  // 700,000,000.
  ecran.champ('rp-montant').value = '7a0000000000';
  ecran.champ('rp-montant').dispatchEvent(new Event('change'));
  rendre();
  // The dots in the pattern match whatever character separates the thousands.
  expect(ecran.champ('rp-montant').value).toMatch(/^700.000.000$/);
  await vi.waitFor(() => {
    rendre();
    expect(ecran.textes('[role=status]')).toEqual(['⚠ Réservé aux responsables']);
  });
  // The typed amount gives way to the 50,000 of the group's record.
  expect(ecran.champ('rp-montant').value).toMatch(/^50.000$/);
  // Refusé avec sa ligne au journal : elle ne le raconte pas.
  const lots = tenue.serveur.demandes.filter(({ chemin }) => chemin === 'bd/ecrire');
  expect(lots.at(-1)?.corps['ops']).toMatchObject([
    { collection: 'groupes' },
    { collection: 'journal' },
  ]);
  await changer('rp-duree', '3');
  // Index 1, because the refused amount is still recorded as the first write.
  expect(ecrits()[1]).toEqual({ 'prets.dureeMax': 3 });
});

it.each([
  ['2,5', 2.5, '2,5'],
  ['150', 100, '100'],
  ['1.2.3', 0, '0'],
])('lit le taux « %s »', async (tape, taux, montre) => {
  // Starting from 100, the '150' case leaves the rate unchanged once capped, so it also checks
  // that the field itself is rewritten.
  await ouvrir({ tauxActif: true, taux: 100 });
  await changer('rp-taux', tape);
  expect(ecrits()).toEqual([{ 'prets.taux': taux }]);
  expect(ecran.champ('rp-taux').value).toBe(montre);
});
