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
  tenu.serveur.reponses['paiement'] = () => [200, ou];
  tenu.ouvrir();
});
afterEach(() => tenu.fermer());

function montrer(pour: Champs = { groupeId: 'g' }): void {
  monte = TestBed.createComponent(PaiementsEnCours);
  monte.componentRef.setInput('pour', pour);
  monte.componentRef.setInput('payable', () => true);
  ecran = new EcranMonte(monte);
  monte.detectChanges();
}
/** La liste de ceux qui attendent, et la fiche de celui-ci. */
function arriver(p: Champs): void {
  tenu.repondre('paiements', p['statut'] === 'en_attente' ? [p] : [], 'en_attente');
  monte.detectChanges();
  tenu.repondre('paiements', [p], WAVE.id);
  monte.detectChanges();
}
const demandes = () => tenu.serveur.demandes.filter(({ chemin }) => chemin === 'paiement');

it('retrouve après un rechargement où payer, et ce qu’il faut prouver', async () => {
  montrer();
  arriver(WAVE);
  expect(ecran.dit()).toMatch(/Paiement en cours4.000 FCFAFévrier et mars 2026Pas encore payé/);
  await vi.waitUntil(() => {
    monte.detectChanges();
    return ecran.dit().includes('Compte : 76 0');
  });
  expect(demandes().map(({ corps }) => corps)).toMatchObject([
    { action: 'reprendre', paiementId: WAVE.id },
  ]);
  const open = vi.fn();
  vi.stubGlobal('open', open);
  ecran.toucher('Rouvrir Wave');
  expect(open).toHaveBeenCalledWith(expect.stringMatching(/guichet\/x$/), '_blank', 'noopener');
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
  arriver(WAVE);
  arriver({ ...WAVE, ...p });
  expect(ecran.dit()).toMatch(dit);

  TestBed.tick();
  monte.destroy();
  TestBed.resetTestingModule();
  tenu.ouvrir();
  montrer();
  arriver({ ...WAVE, ...p });
  expect(ecran.dit()).toMatch(dit);
  ecran.hote.querySelector<HTMLElement>('[title=Fermer]')?.click();
  monte.detectChanges();
  expect([ecran.dit(), TestBed.inject(PaiementsSuivis).ids()]).toEqual(['', []]);
});

it('ne montre que ce que la page demande, et rien d’une passerelle', () => {
  montrer({ type: 'evenement' });
  arriver(WAVE);
  expect(ecran.dit()).toBe('');
  monte.destroy();
  montrer();
  arriver({ ...WAVE, id: 'carte01234567', fournisseur: 'paytech' });
  expect(TestBed.inject(PaiementsSuivis).ids()).toEqual([WAVE.id]);
});
