/*
 * Drives the member's page, the request form and the loan panel through their rendered text and
 * buttons, with EspaceTenu standing in for the data and the server. Each test opens the space,
 * mounts a component through monter, then answers or withholds server replies to fix the order of
 * events. Most of the cases turn on money sent without a reply: the same sending must leave again
 * with the same envoiId, and a different one must get its own. The variables tenu, monte and ecran
 * are shared, and monter replaces the last two when a test mounts a second time.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { Dialogues } from '@commun/kit/dialogues';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../etat/membre/essais/espace-tenu';
import { DemandePret } from './demande-pret';
import { PretsMembre } from './prets-membre';
import { VoletPret } from './volet-pret';

const ASSOCIATION = { type: 'association', prets: { tauxActif: true, taux: 5 } };
// 105 000 à rendre en trois fois, dès ce mois de juin 2026.
const PRET: Champs = {
  id: 'p',
  membreId: 'modou',
  membreNom: 'Modou Fall',
  statut: 'accorde',
  duree: 3,
  montant: 100_000,
  interets: 5000,
  total: 105_000,
  mensualite: 35_000,
  demandeMs: 1,
  echeancier: ['2026-06', '2026-07', '2026-08'].map((mois) => ({ mois, montant: 35_000 })),
};
/**
 * One full instalment: three of them make the 105 000 due. Only the id tells two of these apart.
 */
const rendu = (id: string) => ({ id, montant: 35_000, date: '2026-06-10', mode: 'Espèces' });

let tenu: EspaceTenu;
let monte: ComponentFixture<unknown>;
let ecran: EcranMonte;

beforeEach(() => {
  tenu = new EspaceTenu();
  // DOM simulations such as jsdom do not implement scrollIntoView, so a call to it would throw.
  Element.prototype.scrollIntoView = vi.fn();
});
afterEach(() => tenu.fermer());

function monter(fixture: ComponentFixture<unknown>, entrees: Champs = {}): void {
  monte = fixture;
  // Inputs go in before the first detection: a required input read before it is set throws, and
  // VoletPret reads p as it initialises.
  for (const [nom, valeur] of Object.entries(entrees)) monte.componentRef.setInput(nom, valeur);
  ecran = new EcranMonte(monte);
  monte.detectChanges();
}
async function attendre(condition: () => unknown): Promise<void> {
  await vi.waitUntil(() => {
    // Conditions read the rendered page, so it must be refreshed at each poll or they would keep
    // seeing the old text.
    monte.detectChanges();
    return condition();
  });
}
/**
 * Simulations and real requests both use this path; tests that need one kind look at the action in
 * the body.
 */
const envois = () => tenu.serveur.demandes.filter(({ chemin }) => chemin === 'pret');

describe('la page du membre', () => {
  const ouvrir = () => {
    tenu.ouvrir({}, ASSOCIATION);
    monter(TestBed.createComponent(PretsMembre));
  };

  it('ne propose un prêt qu’une fois sûre qu’il n’en a pas', () => {
    ouvrir();
    expect(ecran.bouton('Demander un prêt')).toBeUndefined();
    tenu.refuser('prets');
    monte.detectChanges();
    expect(ecran.textes('[role=alert]')[0]).toContain('Chargement impossible');
    // A failed load does not prove that there is no loan, so the offer stays hidden.
    expect(ecran.bouton('Demander un prêt')).toBeUndefined();
  });

  it('ouvre le prêt dont parle un avis, même depuis cette page', async () => {
    ouvrir();
    const siens = ['ancien', 'autre'].map((id) => ({ ...PRET, id, membreId: 'awa' }));
    tenu.repondre('prets', siens);
    await TestBed.inject(Router).navigateByUrl('/m/prets?pret=ancien');
    await attendre(() => ecran.hote.querySelector('w-volet-pret'));
    // Once the loan is open its parameter leaves the address, which lets a later notice name the
    // same loan again.
    await vi.waitUntil(() => TestBed.inject(Router).url === '/m/prets');
  });

  it('montre le prêt ouvert, et l’offre quand il n’y en a plus', () => {
    ouvrir();
    // One instalment of 35 000 paid out of 105 000 leaves 70 000; June is covered, so July comes
    // next.
    tenu.repondre('prets', [{ ...PRET, membreId: 'awa', remboursements: [rendu('a')] }]);
    monte.detectChanges();
    expect(ecran.textes('.mon-pret')[0]).toMatch(
      /En cours.*70.000.*35.000 remboursés sur 105.000 FCFA.*prochaine : 35.000 FCFA en juillet 2026/,
    );
    // A settled loan is no longer open: it moves to the earlier loans and the offer takes its
    // place.
    tenu.repondre('prets', [{ ...PRET, membreId: 'awa', statut: 'solde' }]);
    monte.detectChanges();
    expect(ecran.textes('.offre li')).toEqual(['5 % une fois', "Jusqu'à 12 mois pour rembourser"]);
    expect(ecran.textes('.precedents .w-etiquette')).toEqual(['Remboursé']);
  });
});

describe('la demande', () => {
  const reponses: ((r: [number, unknown] | null) => void)[] = [];
  beforeEach(() => {
    reponses.length = 0;
    // Replies are held back and kept in order of request, so a test can answer the second before
    // the first. The array is emptied rather than replaced because the closures share it.
    tenu.serveur.reponses['pret'] = () => new Promise((fini) => reponses.push(fini));
    // The form is mounted alone here, without the page that provides Dialogues, so it gets its
    // own.
    TestBed.overrideComponent(DemandePret, { add: { providers: [Dialogues] } });
    tenu.ouvrir();
    monter(TestBed.createComponent(DemandePret), { groupeId: 'g', reglages: { dureeMax: 10 } });
  });
  const repondre = (n: number, total: number) =>
    reponses[n]!([200, { simulation: { montant: 1, total, echeancier: [] } }]);
  const remplir = () => {
    ecran.taper({ 'dp-montant': '10000', 'dp-motif': 'Tabaski' });
    ecran.toucher('Continuer');
  };

  it('s’arrête au premier défaut, et propose les durées du groupe', () => {
    // One franc under the minimum of 500.
    ecran.taper({ 'dp-montant': '499', 'dp-motif': 'Tabaski' });
    ecran.toucher('Continuer');
    expect(ecran.textes('[role=alert]')).toEqual(["Le montant doit être d'au moins 500 FCFA."]);
    remplir();
    expect(ecran.textes('[role=radio]').join(' ')).toBe(
      '1 mois 2 mois 3 mois 4 mois 6 mois 9 mois 10 mois',
    );
  });

  it('n’envoie que les chiffres du serveur pour la demande affichée', async () => {
    remplir();
    ecran.toucher('Continuer');
    // No reply has come yet, and the instalments already add up: 3 333 + 3 333 + 3 334 = 10 000,
    // the last one taking the remainder.
    expect(ecran.textes('w-echeancier b')).toEqual(['3 333 FCFA', '3 333 FCFA', '3 334 FCFA']);
    ecran.toucher('Retour');
    ecran.toucher('2 mois');
    ecran.toucher('Continuer');
    await attendre(() => reponses.length === 2);
    // La réponse pour trois mois arrive après coup.
    repondre(0, 99_999);
    // Lets the callbacks of the late reply run first; checked at once, the absence of 99 999 would
    // prove nothing.
    await new Promise((fini) => setTimeout(fini));
    monte.detectChanges();
    expect(ecran.dit()).not.toContain('99 999');
    expect(ecran.bouton('Envoyer la demande')!.disabled).toBe(true);
    repondre(1, 10_500);
    await attendre(() => !ecran.bouton('Envoyer la demande')!.disabled);
    expect(ecran.textes('.w-total dd')[0]).toMatch(/^10.500/);

    // Les conditions changent pendant la lecture : il faut de nouveaux chiffres.
    monte.componentRef.setInput('reglages', { dureeMax: 10, tauxActif: true, taux: 7 });
    await attendre(() => reponses.length === 3);
    // The figures on screen were worked out without the 7 % rate, so sending is locked until the
    // third reply.
    expect(ecran.bouton('Envoyer la demande')!.disabled).toBe(true);
  });

  it('dit l’échec d’un envoi déjà refermé, et n’y mêle pas la demande suivante', async () => {
    const envoyer = async () => {
      remplir();
      // Counted before the touch, so that the wait ends on this request's simulation and not on an
      // earlier one.
      const deja = reponses.length;
      ecran.toucher('Continuer');
      await attendre(() => reponses.length > deja);
      repondre(reponses.length - 1, 10_000);
      await attendre(() => !ecran.bouton('Envoyer la demande')!.disabled);
      ecran.toucher('Envoyer la demande');
      await vi.waitUntil(() => envois().at(-1)?.corps['action'] === 'demander');
      return envois().at(-1)!.corps['envoiId'];
    };
    // Taken from the component's injector while it is still mounted, since the message is expected
    // after its destruction.
    const dire = vi.spyOn(monte.debugElement.injector.get(Dialogues), 'dire');
    const premier = await envoyer();
    monte.destroy();
    // A null reply plays a lost connection, here after the form is gone.
    reponses.at(-1)!(null);
    await vi.waitUntil(() => dire.mock.calls.length);
    expect(dire).toHaveBeenCalledWith('Pas de connexion internet', true);

    monter(TestBed.createComponent(DemandePret), { groupeId: 'g' });
    // Same amount and same reason, but a new form is a new request and must carry another envoiId.
    expect(await envoyer()).not.toBe(premier);
  });
});

it('renvoie un remboursement resté sans réponse tel quel, même quand la fiche le montre déjà', async () => {
  tenu.ouvrir();
  let reponse: [number, unknown] | null = null;
  tenu.serveur.reponses['pret'] = () => reponse;
  const p = { ...PRET, remboursements: [rendu('a')] };
  monter(TestBed.createComponent(VoletPret), { p, uid: 'awa', gestion: true });
  const montant = () => ecran.champ('vp-montant').value.replace(/\s/g, '');
  ecran.toucher('Remboursement');
  await attendre(() => ecran.textes('[role=alert]')[0] === 'Pas de connexion internet');

  // Le serveur l'avait compté, et un autre responsable en a reçu une partie de plus.
  const partiel = { ...rendu('c'), montant: 30_000 };
  monte.componentRef.setInput('p', { ...p, remboursements: [rendu('a'), rendu('b'), partiel] });
  monte.detectChanges();
  expect(montant()).toBe('35000');
  reponse = [200, {}];
  ecran.toucher('Remboursement');
  // The retry passes although 35 000 exceeds the remainder, as a second attempt skips that check.
  // Success then empties the typed amount and the field falls back on the 5 000 due.
  await attendre(() => montant() === '5000');
  const [premier, second] = envois().map(({ corps }) => corps);
  // The whole body is compared, envoiId included, so that the server can recognise the first
  // sending.
  expect(second).toEqual(premier);

  // Le suivant est un autre remboursement, et se mesure au reste.
  ecran.taper({ 'vp-montant': '5001' });
  ecran.toucher('Remboursement');
  expect(ecran.textes('[role=alert]')[0]).toMatch(/Le reste à rembourser est de 5.000 FCFA/);
  expect(envois()).toHaveLength(2);
});

// The unanswered repayment is the one that shows up as b. If a is cancelled, b still stands and
// nothing is said; if b is cancelled, the retry must say that the earlier entry had been recorded.
it.each([
  { cas: 'un autre', restent: ['b'], dit: /^$/ },
  { cas: 'celui-là', restent: ['a'], dit: /^Votre saisie précédente était bien/ },
])(
  'sans réponse, puis $cas annulé : renvoyé tel quel, il dit ce qu’il en est',
  async ({ restent, dit }) => {
    tenu.ouvrir();
    tenu.serveur.reponses['pret'] = () => null;
    const p = { ...PRET, remboursements: [rendu('a')] };
    monter(TestBed.createComponent(VoletPret), { p, uid: 'awa', gestion: true });
    ecran.toucher('Remboursement');
    await attendre(() => ecran.textes('[role=alert]')[0] === 'Pas de connexion internet');
    // The record passes through both lists in turn. Going straight to the last one would hide that
    // b had come and gone.
    for (const ids of [['a', 'b'], restent]) {
      monte.componentRef.setInput('p', { ...p, remboursements: ids.map(rendu) });
      monte.detectChanges();
    }
    tenu.serveur.reponses['pret'] = () => [200, {}];
    ecran.toucher('Remboursement');
    await attendre(() => envois().length === 2 && !ecran.bouton('Remboursement')!.disabled);
    expect(ecran.textes('[role=alert]').join()).toMatch(dit);
  },
);

it('attend la fiche à jour avant un autre remboursement', async () => {
  tenu.ouvrir();
  tenu.serveur.reponses['pret'] = () => [200, {}];
  monter(TestBed.createComponent(VoletPret), { p: PRET, uid: 'awa', gestion: true });
  ecran.toucher('Remboursement');
  await vi.waitUntil(() => envois().length);
  // A reply has been given but p is unchanged, so the panel still holds the remainder from before
  // the repayment. The second touch must send nothing.
  await new Promise((fini) => setTimeout(fini, 20));
  ecran.toucher('Remboursement');
  await new Promise((fini) => setTimeout(fini, 20));
  expect(envois()).toHaveLength(1);
  // A new record, even for the same loan, is what unlocks the button.
  monte.componentRef.setInput('p', { ...PRET, remboursements: [rendu('a')] });
  await attendre(() => !ecran.bouton('Remboursement')!.disabled);
});

describe('rouvert avant que la fiche montre un remboursement resté sans réponse', () => {
  const ouvrir = (remboursements: Champs[]) => {
    const entrees = { p: { ...PRET, remboursements }, uid: 'awa', gestion: true };
    monter(TestBed.createComponent(VoletPret), entrees);
  };
  const rembourser = async () => {
    const deja = envois().length;
    await attendre(() => !ecran.bouton('Remboursement')!.disabled);
    ecran.toucher('Remboursement');
    // The button comes back only when the action is over, so the caller does not act on a sending
    // still under way.
    await attendre(() => envois().length > deja && !ecran.bouton('Remboursement')!.disabled);
    return envois().at(-1)!.corps['envoiId'];
  };

  it('le même ne compte qu’une fois ; touché encore, c’en est un autre', async () => {
    tenu.ouvrir();
    tenu.serveur.reponses['pret'] = () => null;
    ouvrir([]);
    const premier = await rembourser();
    monte.destroy();

    tenu.serveur.reponses['pret'] = () => [200, {}];
    // Reopened on the same empty list, the panel starts from the same count of repayments seen, so
    // its entry matches the one left unanswered. The repayment that shows up next does not change
    // that count, which was fixed at opening.
    ouvrir([]);
    monte.componentRef.setInput('p', { ...PRET, remboursements: [rendu('a')] });
    expect(await rembourser()).toBe(premier);
    expect(ecran.textes('[role=alert]')[0]).toMatch(/^Votre saisie précédente était bien/);
    ecran.toucher('Remboursement');
    await vi.waitUntil(() => envois().length === 3);
    // Success updated the count of repayments seen, so the same amount on the same day is now a
    // different entry and gets its own envoiId.
    expect(envois()[2]!.corps['envoiId']).not.toBe(premier);
  });
});
