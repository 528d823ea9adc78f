/*
 * Checks the summary built for each member of the list and the step-by-step display of long lists,
 * without rendering a component. A builder supplies a complete frame, and each case overrides only
 * the fields it is about. The last test drives ParEtapes through a writable signal to pin down
 * what keeps the reader's place and what returns to the start.
 */
import { signal } from '@angular/core';
import type { Cotisation, Membre } from '@commun/regles/enregistrements';
import { type CadreApercus, type PointMembre, apercuMembre } from './apercu-membre';
import { ParEtapes } from './suite-liste';

const MOIS = ['Janvier', 'Février', 'Mars'];
/**
 * With tontine null, the right to pay depends on whether the year is settled, not on aVerser.
 */
const point: PointMembre = { etat: 'a-jour', carte: true, tontine: null };

/**
 * By default the connected person manages the group without being an administrator, on 20 March
 * 2026 (months count from 0). The overrides are spread last, so they win.
 */
function cadre(change: Partial<CadreApercus> = {}): CadreApercus {
  return {
    uid: 'awa',
    gere: true,
    estAdmin: false,
    lectureSeule: false,
    groupe: { id: 'g' },
    exercice: 2026,
    aujourdhui: new Date(2026, 2, 20),
    cotisations: [],
    avecCarte: true,
    commissions: new Map([['c1', { id: 'c1', nom: 'Commission Finances' }]]),
    tous: [],
    parents: [],
    point: () => point,
    repere: () => '',
    ...change,
  };
}

describe('ce qu’on peut faire d’un membre de la liste', () => {
  const membre: Membre = { id: 'm', montant: 1000 };
  const admin: Membre = { id: 'a', profil: 'admin' };
  // Read-only mode removes cotiser and desactiver but leaves modifier. An administrator's record
  // can be modified only by its owner, which is why the fourth row sets uid to 'a'.
  it.each<[string, Membre, Partial<CadreApercus>, string]>([
    ['un trésorier, d’un membre', membre, {}, 'cotiser modifier'],
    ['un trésorier, d’un administrateur', admin, {}, 'cotiser'],
    ['un administrateur, d’un membre', membre, { estAdmin: true }, 'cotiser modifier desactiver'],
    ['un administrateur, de lui-même', admin, { estAdmin: true, uid: 'a' }, 'cotiser modifier'],
    ['un superviseur, d’un membre', membre, { gere: false }, 'voir'],
    ['un superviseur, d’un administrateur', admin, { gere: false }, ''],
    ['hors ligne', membre, { estAdmin: true, lectureSeule: true }, 'modifier'],
  ])('%s', (_cas, m, change, attendu) => {
    const apercu = apercuMembre(m, cadre(change));
    // The expected strings follow the order of this array, since filter keeps it. An empty string
    // means that none of the four rights is granted.
    const gestes = ['cotiser', 'modifier', 'voir', 'desactiver'] as const;
    expect(gestes.filter((geste) => apercu[geste]).join(' ')).toBe(attendu);
  });
});

it('dit ses mois, ses liens et ses commissions encore là', () => {
  // The link is read in both directions: m lists f, and p lists m. That makes the two links
  // expected below, worded differently in the title.
  const pere: Membre = { id: 'p', prenom: 'Modou Fall', lies: ['m'] };
  const fils: Membre = { id: 'f', prenom: 'Ali' };
  // The commission 'partie' is absent from the frame's map, so it must vanish from comms instead
  // of appearing without a name.
  const membre: Membre = {
    id: 'm',
    montant: 1000,
    lies: ['f'],
    tel: '77 123 45 67',
    indicatif: '221',
    commissions: [{ commissionId: 'c1', role: 'adjoint' }, { commissionId: 'partie' }],
  };
  // Only January is paid. On 20 March that leaves February and March owed, hence payes 1 and
  // retard 2.
  const cotisations = MOIS.slice(0, 1).map((mois, i): Cotisation => ({
    id: `${i}`,
    membreId: 'm',
    mois,
    montant: 1000,
    date: '2026-01-04',
  }));
  const tous = [pere, membre, fils];
  const enRetard: PointMembre = { ...point, etat: 'en-retard' };
  const change = { tous, parents: tous, cotisations, point: () => enRetard };
  expect(apercuMembre(membre, cadre(change))).toMatchObject({
    payes: 1,
    retard: 2,
    bord: 'bord-retard',
    cm: true,
    liens: 2,
    titreLiens: 'Membres liés : Ali · Lié à Modou Fall',
    tel: '77 123 45 67',
    telComplet: '+221 77 123 45 67',
    comms: [{ nom: 'Finances', role: 'Adjoint', cl: 'orange' }],
  });
});

// The steps are 40 rows, then 60 more each time. The second call brings the limit to 160 for 150
// rows, so the remainder stops at 0 instead of going negative.
it('montre une longue liste par étapes, et une autre depuis son début', () => {
  const liste = signal(Array.from({ length: 150 }, (_, i) => ({ id: `${i}` })));
  const etapes = new ParEtapes(liste);
  const montrees = () => [etapes.visibles().length, etapes.reste()];
  expect(montrees()).toEqual([40, 110]);
  etapes.plus();
  // Une fiche change ailleurs.
  liste.update((avant) => [...avant]);
  // The copied array has the same length and the same first id, so the limit stays at 100.
  expect(montrees()).toEqual([100, 50]);
  etapes.plus();
  expect(montrees()).toEqual([150, 0]);
  // Dropping five rows changes both the length and the first id: back to 40 shown, with 145 - 40 =
  // 105 left.
  liste.update((avant) => avant.slice(5));
  expect(montrees()).toEqual([40, 105]);
});
