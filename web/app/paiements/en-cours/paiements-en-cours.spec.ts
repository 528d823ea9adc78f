/*
 * Mounts the member's payment blocks over a simulated member space and checks what they say as a
 * payment waits, is denied, proven, decided or reloaded. The tests play the server: a table of
 * replies answers the paiement calls, and arriver delivers the waiting list, then the payment's
 * own record. tenu, monte and ecran are shared and replaced as tests go, so montrer has to run
 * before arriver or any touch. recharger throws away the Angular side but keeps tenu, which leaves
 * what the device stored to carry state across.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { PaiementsEnCours } from './paiements-en-cours';
import { PaiementsSuivis } from './paiements-suivis';

const WAVE = {
  id: 'paiement01234',
  groupeId: 'g',
  type: 'cotisation',
  annee: 2026,
  mois: ['Février', 'Mars'],
  montant: 4000,
  statut: 'en_attente',
  fournisseur: 'wave-lien',
  moyen: 'wave-lien',
};
/**
 * Months count from zero here: 5 is June, hence the « 10 juin » expected in the messages below.
 */
const verification = { leMs: new Date(2026, 5, 10, 8).getTime(), parNom: 'Awa Ndiaye' };

let tenu: EspaceTenu;
let monte: ComponentFixture<PaiementsEnCours>;
let ecran: EcranMonte;

beforeEach(() => {
  tenu = new EspaceTenu();
  Element.prototype.scrollIntoView = vi.fn();
  const ou = {
    attente: true,
    paiementId: WAVE.id,
    url: '/api/guichet/x',
    wave: { numero: '76 0' },
  };
  // Gives the same reply whatever the action, so taking up a payment and withdrawing it both
  // succeed unless a test installs its own reply.
  tenu.serveur.reponses['paiement'] = () => [200, ou];
  tenu.ouvrir();
});
afterEach(() => tenu.fermer());

function montrer(type = 'cotisation', clos = false): void {
  monte = TestBed.createComponent(PaiementsEnCours);
  // Required inputs throw if read before they are set, so all of them are bound before the first
  // detectChanges.
  monte.componentRef.setInput('pour', (p: Champs) => p['type'] === type);
  monte.componentRef.setInput('payable', () => true);
  monte.componentRef.setInput('clos', () => clos);
  ecran = new EcranMonte(monte);
  monte.detectChanges();
}
/** La liste de ceux qui attendent, et la fiche de celui-ci. */
function arriver(p: Champs): void {
  // A decided payment leaves the waiting list but still has a record: the list arrives empty, then
  // the record tells the outcome. Rendering in between lets the list create the block first.
  tenu.repondre('paiements', p['statut'] === 'en_attente' ? [p] : [], 'en_attente');
  monte.detectChanges();
  tenu.repondre('paiements', [p], WAVE.id);
  monte.detectChanges();
}
const demandes = () => tenu.serveur.demandes.filter(({ chemin }) => chemin === 'paiement');
const actions = () => demandes().map(({ corps }) => corps['action']);
const attendre = (vrai: () => unknown) =>
  vi.waitUntil(() => {
    monte.detectChanges();
    return vrai();
  });
/** Comme après un rechargement de la page. */
function recharger(): void {
  // Flushes the effect that writes the followed payments to storage; destroyed before that, the
  // next page might not find them again.
  TestBed.tick();
  monte.destroy();
  TestBed.resetTestingModule();
  tenu.ouvrir();
  montrer();
}

it('retrouve après un rechargement où payer, et ce qu’il faut prouver', async () => {
  montrer();
  arriver(WAVE);
  expect(ecran.dit()).toMatch(/Paiement en cours4.000 FCFAFévrier et mars 2026Pas encore payé/);
  await attendre(() => ecran.dit().includes('Compte : 76 0'));
  const open = vi.fn();
  vi.stubGlobal('open', open);
  ecran.toucher('Rouvrir Wave');
  const page = expect.stringMatching(/guichet\/x$/) as string;
  await attendre(() => open.mock.calls.length > 1);
  expect(open).toHaveBeenLastCalledWith(page, '_blank', 'noopener');
  // Le groupe a pu fermer ce compte entre-temps.
  const reprendre = { action: 'reprendre', paiementId: WAVE.id };
  // Two requests for one payment: the first to show the account, the second on the touch, since
  // retrouver asks again even when the address is already held.
  expect(demandes().map(({ corps }) => corps)).toMatchObject([reprendre, reprendre]);
});

describe('un paiement sans capture', () => {
  const suite = vi.fn();
  const question = /Avez-vous payé ces 4.000 FCFA \?/;
  beforeEach(() => {
    suite.mockClear();
    montrer();
    arriver(WAVE);
  });

  it('« Pas payé » demande d’abord, puis le retire', async () => {
    ecran.toucher('Pas payé');
    expect(ecran.dit()).toMatch(question);
    ecran.toucher('Oui, payé');
    expect([question.test(ecran.dit()), !!ecran.bouton('Continuer')]).toEqual([false, false]);
    ecran.toucher('Pas payé');
    ecran.toucher('Non, pas payé');
    await attendre(() => !ecran.dit());
    expect(actions().at(-1)).toBe('retirer');
  });

  it('la réponse perdue, « Non » se redit ; refusé, il dit pourquoi et s’arrête', async () => {
    const reponses: [number, object][] = [
      [503, {}],
      [409, { code: 'preuve-jointe', erreur: 'Votre preuve est jointe' }],
    ];
    // Withdrawals alone use up the queue; the block's requests to take up the payment would
    // otherwise swallow a refusal.
    tenu.serveur.reponses['paiement'] = ({ action }) =>
      action === 'retirer' ? reponses.shift()! : [200, {}];
    TestBed.inject(PaiementsSuivis).demanderSiPaye(WAVE.id, suite);
    monte.detectChanges();
    for (const dit of [/impossible|Erreur/i, /Votre preuve est jointe/]) {
      ecran.toucher('Non, pas payé');
      await attendre(() => dit.test(ecran.textes('[role=alert]').join()));
    }
    // retirer awaits the server before it notes anything or runs the follow-up, so both refusals
    // leave the question open for another try.
    expect(suite).not.toHaveBeenCalled();
  });

  it.each<{ cas: string; p: Champs; continue: boolean }>([
    { cas: 'prouvé', p: { preuve: { le: 1 } }, continue: true },
    { cas: 'validé', p: { statut: 'paye', verification }, continue: false },
    { cas: 'refusé', p: { statut: 'refuse', verification }, continue: false },
  ])('$cas pendant la question, elle se retire', ({ p, continue: fait }) => {
    TestBed.inject(PaiementsSuivis).demanderSiPaye(WAVE.id, suite);
    monte.detectChanges();
    expect(ecran.dit()).toMatch(question);
    // Proven, the payment keeps en_attente and stays listed, so the service's effect sees the
    // proof and runs suite once. Paid or refused, it leaves the list and the question is dropped
    // without running suite.
    arriver({ ...WAVE, ...p });
    expect(ecran.dit()).not.toMatch(question);
    expect(suite).toHaveBeenCalledTimes(Number(fait));
  });

  it('retiré pendant que sa réponse est en route, la suite vient une fois', async () => {
    let repondre: (r: [number, object]) => void = () => undefined;
    tenu.serveur.reponses['paiement'] = () => new Promise((fini) => (repondre = fini));
    TestBed.inject(PaiementsSuivis).demanderSiPaye(WAVE.id, suite);
    monte.detectChanges();
    ecran.toucher('Non, pas payé');
    await attendre(() => actions().includes('retirer'));
    arriver({ ...WAVE, statut: 'annule' });
    expect([ecran.dit(), suite.mock.calls.length]).toEqual(['', 0]);
    repondre([200, {}]);
    // The question vanished with the record, but retirer had kept its own copy before awaiting,
    // and runs suite from that.
    await attendre(() => suite.mock.calls.length);
    expect(suite).toHaveBeenCalledOnce();
  });

  it('pour ce qui est passé : sa capture ou « Pas payé », et plus d’argent', () => {
    monte.destroy();
    montrer('cotisation', true);
    arriver(WAVE);
    expect([!!ecran.bouton('Rouvrir Wave'), !!ecran.bouton('Pas payé')]).toEqual([false, true]);
    expect(ecran.dit()).toContain("Joindre la capture d'écran");
  });

  it('là où le serveur ne sait ni le redire ni le retirer, l’appareil s’en souvient', async () => {
    // Without these abilities retrouver falls back on the reply noted by ouvrir, and retirer notes
    // the answer on the device without calling the server.
    tenu.savoirs.clear();
    const suivis = () => TestBed.inject(PaiementsSuivis);
    suivis().ouvrir(WAVE, { url: '/api/guichet/y', wave: { numero: '77 1' } });
    await vi.waitUntil(() => localStorage.getItem('wonsara_paiements_dits_awa'));
    recharger();
    arriver(WAVE);
    await attendre(() => ecran.dit().includes('Compte : 77 1'));
    ecran.toucher('Pas payé');
    ecran.toucher('Non, pas payé');
    await attendre(() => !ecran.dit());
    recharger();
    arriver(WAVE);
    expect([ecran.dit(), suivis().enAttente()]).toEqual(['', []]);
    // Redemandé, le serveur rend le même paiement : il attend de nouveau.
    suivis().ouvrir(WAVE, {});
    monte.detectChanges();
    expect(ecran.dit()).toContain('Paiement en cours');
    expect(actions().filter((action) => action === 'retirer')).toEqual([]);
  });
});

it('« Fermer » ne fait que replier ; prouvé, il n’y a plus rien à faire', () => {
  montrer();
  arriver(WAVE);
  ecran.hote.querySelector<HTMLElement>('[title=Fermer]')?.click();
  monte.detectChanges();
  expect(ecran.dit()).toMatch(/^Paiement en cours4.000 FCFA par Wave$/);
  ecran.hote.querySelector<HTMLElement>('[title=Ouvrir]')?.click();
  arriver({ ...WAVE, preuve: { le: verification.leMs } });
  expect(ecran.dit()).toMatch(/En vérification.*Capture envoyée.*Rien d’autre à faire/);
  expect(ecran.bouton('Rouvrir Wave')).toBeUndefined();
});

// Each row gives the fields laid over WAVE and the text they must produce. The status annule
// covers two cases: with a refuse decision it reads as refused, without one it was withdrawn and
// nothing is shown.
it.each<{ cas: string; p: Champs; dit: RegExp }>([
  { cas: 'validé', p: { statut: 'paye', verification }, dit: /Paiement validé.*par Awa Ndiaye/ },
  {
    cas: 'validé, un mois payé deux fois',
    p: { statut: 'paye', ecart: { montant: 2000, raison: 'Mars est déjà enregistré.' } },
    dit: /Payé, en partie enregistré.*Mars est déjà enregistré\..*ces 2.000 FCFA/,
  },
  {
    cas: 'refusé',
    p: { statut: 'refuse', verification: { ...verification, motif: 'Rien reçu' } },
    dit: /Paiement refusé.*« Rien reçu » Awa Ndiaye, le 10 juin/,
  },
  {
    cas: 'refusé par un autre serveur',
    p: { statut: 'annule', verification: { ...verification, decision: 'refuse' } },
    dit: /Paiement refusé.*Awa Ndiaye/,
  },
  { cas: 'remplacé', p: { statut: 'remplace' }, dit: /remplacé.*se règlent par un autre paiement/ },
  {
    cas: 'remplacé par un autre que l’on sait',
    p: {
      statut: 'remplace',
      remplacePar: { moyen: 'om-lien', creeLe: { __ts: verification.leMs } },
    },
    dit: /se règlent par votre paiement Orange Money du 10 juin\./,
  },
  { cas: 'retiré', p: { statut: 'annule' }, dit: /^$/ },
])('$cas, il le dit une fois sorti de la liste, et encore après un rechargement', ({ p, dit }) => {
  montrer();
  // Seen waiting first, so that its id is followed; the later empty list does not remove it from
  // suivis.
  arriver(WAVE);
  arriver({ ...WAVE, ...p });
  expect(ecran.dit()).toMatch(dit);

  recharger();
  arriver({ ...WAVE, ...p });
  expect(ecran.dit()).toMatch(dit);
  ecran.hote.querySelector<HTMLElement>('[title=Fermer]')?.click();
  monte.detectChanges();
  // On a decided payment « Fermer » forgets it instead of folding it.
  expect([ecran.dit(), TestBed.inject(PaiementsSuivis).ids()]).toEqual(['', []]);
});

it('ne montre que ce que la page demande, et rien d’une passerelle', () => {
  montrer('evenement');
  arriver(WAVE);
  expect(ecran.dit()).toBe('');
  monte.destroy();
  montrer();
  arriver({ ...WAVE, id: 'carte01234567', fournisseur: 'paytech' });
  // The first id was followed although the page filter hid it. The paytech one is not a payment by
  // link and does not enter the list.
  expect(TestBed.inject(PaiementsSuivis).ids()).toEqual([WAVE.id]);
});
