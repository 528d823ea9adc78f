/*
 * Checks what a member is offered for an online payment that is waiting or refused: paying again,
 * reopening it, or being told their share is already in. A test opens a member space, mounts the
 * component, feeds it lists of documents as server answers, then reads the rendered text and
 * buttons. Refusals are played in order: the payment is first seen in the pending list, then its
 * own document comes back refused under its id. `tenu` is shared, rebuilt before each test and
 * closed after it.
 */
import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { MesPaiementsEnCours } from './mes-paiements-en-cours';

/**
 * One active online means is enough for `payable` to go on to what is owed. The case with an empty
 * group has none, so its refused payment cannot be paid again.
 */
const EN_LIGNE = { paiementEnLigne: { actif: true, moyens: ['om-lien'] } };
/**
 * Ten days after the 10 June of the tests, so still to come; the passed cases move it to 9 June,
 * the day before.
 */
const A_VENIR = { id: 'a', date: '2026-06-20' };

let tenu: EspaceTenu;
// Le 10 juin 2026.
beforeEach(() => void (tenu = new EspaceTenu()));
afterEach(() => tenu.fermer());

it.each<{ cas: string; evenements: Champs[]; groupe?: Champs; repaye: boolean }>([
  { cas: 'à venir', evenements: [A_VENIR], repaye: true },
  { cas: 'passé', evenements: [{ ...A_VENIR, date: '2026-06-09' }], repaye: false },
  { cas: 'supprimé', evenements: [], repaye: false },
  { cas: 'sans paiement en ligne', evenements: [A_VENIR], groupe: {}, repaye: false },
])('un versement refusé, l’événement $cas', ({ evenements, groupe = EN_LIGNE, repaye }) => {
  // `groupe` falls back to `EN_LIGNE` only when a case leaves it out; the case that gives `{}`
  // really opens a group without online payment.
  tenu.ouvrir({}, groupe);
  tenu.repondre('evenements', evenements);
  const monte = TestBed.createComponent(MesPaiementsEnCours);
  monte.detectChanges();
  const lien = { groupeId: 'g', fournisseur: 'om-lien', moyen: 'om-lien', montant: 1500 };
  const p = { id: 'paiement01234', type: 'evenement', evenementId: 'a', ...lien };
  tenu.repondre('paiements', [{ ...p, statut: 'en_attente' }], 'en_attente');
  monte.detectChanges();
  tenu.repondre('paiements', [{ ...p, statut: 'refuse' }], p.id);
  monte.detectChanges();
  const ecran = new EcranMonte(monte);
  expect(ecran.dit()).toContain('Paiement refusé');
  expect(!!ecran.bouton('Payer')).toBe(repaye);
  // The other three cases have no button to press, so the navigation is checked for the upcoming
  // event alone.
  if (!repaye) return;
  // Navigation is replaced by a resolved promise: the arguments are checked without any route
  // having to exist.
  const aller = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  ecran.toucher('Payer');
  const queryParams = { evt: 'a', cotiser: 1, montant: 1500 };
  expect(aller).toHaveBeenCalledExactlyOnceWith(['/m/evenements'], { queryParams });
});

it.each<{ cas: string; autres: Champs[]; repaye: boolean }>([
  { cas: 'toujours dus', autres: [], repaye: true },
  { cas: 'qu’un autre paiement règle déjà', autres: [{ id: 'autre012345678' }], repaye: false },
])('des mois refusés, $cas', ({ autres, repaye }) => {
  tenu.ouvrir({}, EN_LIGNE);
  tenu.repondre('cotisations', []);
  const monte = TestBed.createComponent(MesPaiementsEnCours);
  const lien = { groupeId: 'g', fournisseur: 'om-lien', moyen: 'om-lien', montant: 2000 };
  const mois = { type: 'cotisation', annee: 2026, mois: ['Avril'], statut: 'en_attente' };
  const p = { id: 'paiement01234', ...lien, ...mois };
  // Two pending lists follow each other. The first holds the payment itself; the second no longer
  // does, and is either empty or holds another payment that copies its fields, April included,
  // under a different id.
  for (const liste of [[p], autres.map((autre) => ({ ...p, ...autre }))]) {
    tenu.repondre('paiements', liste, 'en_attente');
    monte.detectChanges();
  }
  const verification = { leMs: Date.now(), decision: 'refuse' };
  tenu.repondre('paiements', [{ ...p, statut: 'refuse', verification }], p.id);
  monte.detectChanges();
  const ecran = new EcranMonte(monte);
  expect(ecran.dit()).toContain('Paiement refusé');
  // Compared as a pair, because the button and the advice to pay again must appear or vanish
  // together.
  expect([!!ecran.bouton('Payer'), ecran.dit().includes('payez de nouveau')]).toEqual([
    repaye,
    repaye,
  ]);
});

it.each<{ cas: string; evenements: Champs[]; groupe?: Champs; paye: boolean }>([
  { cas: 'à venir', evenements: [A_VENIR], paye: true },
  { cas: 'passé', evenements: [{ ...A_VENIR, date: '2026-06-09' }], paye: false },
  { cas: 'supprimé', evenements: [], paye: false },
  {
    cas: 'd’un groupe qui se ferme',
    evenements: [A_VENIR],
    groupe: { suppression: { statut: 'demandee' } },
    paye: false,
  },
])('un versement sans capture, l’événement $cas', ({ evenements, groupe = {}, paye }) => {
  tenu.ouvrir({}, EN_LIGNE);
  const lien = { groupeId: 'g', fournisseur: 'wave-lien', moyen: 'wave-lien', montant: 1500 };
  const p = { id: 'paiement01234', type: 'evenement', evenementId: 'a', ...lien };
  const monte = TestBed.createComponent(MesPaiementsEnCours);
  tenu.repondre('paiements', [{ ...p, statut: 'en_attente' }], 'en_attente');
  monte.detectChanges();
  const ecran = new EcranMonte(monte);
  // Tant que la liste n'est pas là, rien ne dit qu'il n'existe plus.
  expect(!!ecran.bouton('Rouvrir Wave')).toBe(true);
  tenu.repondre('evenements', evenements);
  // The group is answered again with `EN_LIGNE` merged in, so the closing group still has its
  // online means: only its requested deletion can explain the missing button.
  tenu.repondre('groupes', [{ id: 'g', ...EN_LIGNE, ...groupe }]);
  monte.detectChanges();
  // Saying it was not paid stays possible in all four cases, even when Wave can no longer be
  // reopened.
  expect([!!ecran.bouton('Rouvrir Wave'), !!ecran.bouton('Pas payé')]).toEqual([paye, true]);
});

it.each(['wave-lien', 'om-lien'])('sa part notée en espèces, un %s qui attend le dit', (moyen) => {
  tenu.ouvrir({}, EN_LIGNE);
  const p = { id: 'paiement01234', groupeId: 'g', fournisseur: moyen, moyen, montant: 1500 };
  const don = { type: 'evenement', evenementId: 'a', statut: 'en_attente' };
  const monte = TestBed.createComponent(MesPaiementsEnCours);
  tenu.repondre('paiements', [{ ...p, ...don }], 'en_attente');
  const ecran = new EcranMonte(monte);
  // The same mounted screen goes through both amounts: 500 out of a share of 1500 says nothing
  // yet, 1500 makes the message appear.
  for (const [montant, versee] of [
    [500, false],
    [1500, true],
  ] as const) {
    const contributions = [{ membreId: 'awa', montant, date: '2026-06-10' }];
    tenu.repondre('evenements', [{ ...A_VENIR, montant: 1500, contributions }]);
    monte.detectChanges();
    expect(ecran.dit().includes('Votre part est déjà versée')).toBe(versee);
  }
});
