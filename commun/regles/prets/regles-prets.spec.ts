/*
 * Checks the loan rules end to end on fixed dates, so no result depends on the day the tests run.
 * Most cases share one loan of 105 000 in three parts of 35 000, and vary the amount repaid, the
 * status or the day. Settings, simulation and requests are checked first, then the follow-up of
 * instalments, the cash totals and the sorting built on them.
 */
import type { Pret } from './enregistrements.ts';
import { mouvementsDates, resumePrets, trierPrets } from './bilan.ts';
import {
  echeancier,
  erreurDemande,
  reglagesAEnregistrer,
  reglagesPrets,
  simuler,
  texteTaux,
} from './conditions.ts';
import {
  erreurRemboursement,
  etatsEcheances,
  pretOuvertDu,
  prochaineEcheance,
  retardPret,
  statutLisible,
} from './suivi.ts';

/**
 * Without an offset the text is read as local time, and mid-morning keeps the day and month the
 * same in whatever zone the tests run.
 */
const le = (jour: string) => new Date(`${jour}T10:00:00`);
const conditions = (prets: object) => reglagesPrets({ prets: { ...prets } });

/** 105 000 en trois fois, de mai à juillet 2025. */
const pret = (rembourse: number, champs: Partial<Pret> = {}): Pret => ({
  id: 'p',
  membreId: 'awa',
  statut: 'accorde',
  montant: 100_000,
  total: 105_000,
  debut: '2025-05',
  echeancier: echeancier(105_000, 3, '2025-05'),
  remboursements: [{ id: 'r', montant: rembourse, date: '2025-05-20' }],
  ...champs,
});

it('borne les conditions du groupe', () => {
  expect(reglagesPrets(null)).toEqual({
    actif: true,
    tauxActif: false,
    taux: 0,
    tauxMode: 'total',
    montantMax: 0,
    dureeMax: 12,
  });
  // Out-of-range values are brought back to the nearest bound: a rate of 150 becomes 100, a
  // ceiling of -1 becomes 0.
  expect(conditions({ tauxActif: true, taux: 150, montantMax: -1 })).toMatchObject({
    tauxActif: true,
    taux: 100,
    montantMax: 0,
  });
  // 48 months is cut to 36 and -5 raised to 1, but 0 counts as not set and gives the default of
  // 12.
  const durees = [48, 0, -5].map((dureeMax) => conditions({ dureeMax }).dureeMax);
  expect(durees).toEqual([36, 12, 1]);
  // An active rate of 0 reads as no interest, yet the form to be saved keeps the switch on.
  expect(conditions({ tauxActif: true, taux: 0 }).tauxActif).toBe(false);
  expect(reglagesAEnregistrer({ tauxActif: true, taux: 0 }).tauxActif).toBe(true);
});

it('simule un prêt : intérêts, parts égales, reste sur la dernière', () => {
  // In the default mode the rate applies once: 5 % of 100 000 is 5 000 whatever the duration.
  // Three parts from November end in January of the next year.
  const uneFois = conditions({ tauxActif: true, taux: 5 });
  expect(simuler(100_000, 3, '2025-11', uneFois)).toMatchObject({
    interets: 5000,
    total: 105_000,
    mensualite: 35_000,
    fin: '2026-01',
  });
  // By the month the rate is multiplied by the duration: 2 % × 3 months × 100 000 = 6 000.
  const parMois = conditions({ tauxActif: true, taux: 2, tauxMode: 'mensuel' });
  expect(simuler(100_000, 3, '2025-05', parMois).interets).toBe(6000);
  const parts = (total: number, duree: number) =>
    echeancier(total, duree, '2025-05').map((e) => e.montant);
  // Parts are rounded down and the last takes what is left: 100 001 - 2 × 33 333 = 33 335. The
  // parts must add up to the total, even when the first ones are 0; a duration of 0 still gives
  // one part.
  expect([parts(100_001, 3), parts(2, 3), parts(9, 0)]).toEqual([
    [33_333, 33_333, 33_335],
    [0, 0, 2],
    [9],
  ]);
  expect(simuler(1000, 2, 'mai', uneFois)).toMatchObject({ fin: 'mai' });
});

const demande = { montant: 50_000, duree: 3, debut: '2025-05', motif: 'Rentrée des enfants' };

it.each([
  { cas: 'demande complète', change: {}, erreur: null },
  { cas: 'dans douze mois', change: { debut: '2026-05' }, erreur: null },
  { cas: 'dans treize mois', change: { debut: '2026-06' }, erreur: 'dans les 12 mois' },
  { cas: 'mois passé', change: { debut: '2025-04' }, erreur: 'dans le passé' },
  { cas: '499, durée nulle', change: { montant: 499, duree: 0 }, erreur: "d'au moins 500 FCFA" },
  { cas: 'au-delà du plafond', change: { montant: 60_001 }, erreur: 'au plus 60\u00a0000 FCFA' },
  { cas: 'trop long', change: { duree: 13 }, erreur: 'Durée au plus : 12 mois.' },
  { cas: 'motif d’espaces', change: { motif: '  ab  ' }, erreur: 'en quelques mots' },
  { cas: 'balise', change: { motif: '<script>' }, erreur: 'ne doit pas contenir' },
])('demande : $cas', ({ change, erreur }) => {
  // The clock stands on the 31st, a day many months lack, so the twelve-month limit has to be
  // counted in months. The row with two faults, 499 and a duration of 0, expects the message on
  // the amount.
  const message = erreurDemande(
    { ...demande, ...change },
    conditions({ montantMax: 60_000 }),
    le('2025-05-31'),
  );
  if (erreur) expect(message).toContain(erreur);
  else expect(message).toBeNull();
});

it('couvre les échéances dans l’ordre, et dit laquelle vient', () => {
  // 40 000 pays May's 35 000 and 5 000 of June, which leaves 30 000 due in June.
  const p = pret(40_000);
  expect(prochaineEcheance(p, le('2025-06-15'))).toEqual({
    mois: '2025-06',
    montant: 30_000,
    enRetard: false,
  });
  const etats = (jour: string) => etatsEcheances(p, le(jour)).map((e) => e.etat);
  expect(etats('2025-06-15')).toEqual(['paye', 'partiel', 'avenir']);
  // Once July starts, June is late even though part of it is paid: lateness wins over partial
  // payment.
  expect(etats('2025-07-01')).toEqual(['paye', 'retard', 'encours']);
  expect(retardPret(p, le('2025-07-01'))).toEqual({ montant: 30_000, echeances: 1 });
  expect(statutLisible(p, le('2025-07-01')).texte).toBe('En retard');
});

it('accepte exactement le reste dû, pas un franc de plus', () => {
  expect(erreurRemboursement(65_000, pret(40_000))).toBeNull();
  expect(erreurRemboursement(65_001, pret(40_000))).toContain('65\u00a0000 FCFA');
  // The status is tested before the amount, so even 1 franc is refused on a settled loan.
  expect(erreurRemboursement(1, pret(0, { statut: 'solde' }))).toContain('pas en cours');
});

it('compte dans la caisse les prêts versés, soldés compris, et eux seuls', () => {
  const versement = { mode: 'Wave', le: le('2025-05-02').getTime() };
  const prets = [
    pret(40_000, { versement }),
    pret(105_000, { statut: 'solde', debut: '2025-01' }),
    pret(0, { statut: 'refuse' }),
    pret(0, { statut: 'demande' }),
  ];
  // The two loans paid out make 200 000 lent and 40 000 + 105 000 = 145 000 repaid; the refused
  // one and the request add no money.
  expect(resumePrets(prets, le('2025-06-15'))).toEqual({
    demandes: 1,
    enCours: 1,
    encours: 65_000,
    prete: 200_000,
    rembourse: 145_000,
    enRetard: 0,
    aRembourserCeMois: 30_000,
  });
  // The second loan has no payout record, so its outflow is dated the first day of its starting
  // month.
  expect(mouvementsDates(prets)).toEqual([
    { sens: 'sortie', montant: 100_000, date: '2025-05-02' },
    { sens: 'entree', montant: 40_000, date: '2025-05-20' },
    { sens: 'sortie', montant: 100_000, date: '2025-01-01' },
    { sens: 'entree', montant: 105_000, date: '2025-05-20' },
  ]);
});

it('range les prêts en cours par échéance, ceux qui n’en ont plus à la fin', () => {
  const prets = [
    pret(105_000, { id: 'couvert' }),
    pret(40_000, { id: 'juin' }),
    pret(0, { id: 'mai' }),
    pret(0, { id: 'demande', statut: 'demande' }),
  ];
  // The next unpaid month sets the order: May with nothing repaid, June after 40 000, and no month
  // left once 105 000 is covered. The request is left out of this list.
  const ids = trierPrets(prets, 'encours', le('2025-05-01')).map((p) => p.id);
  expect(ids).toEqual(['mai', 'juin', 'couvert']);
  // Both loans are open for the same member; the one with a request time wins over the one that
  // has none.
  expect(pretOuvertDu([{ ...prets[2]!, demandeMs: 2 }, prets[3]!], 'awa')?.id).toBe('mai');
});

it('écrit le taux à la française', () => {
  const taux = (valeurs: object) => texteTaux(conditions(valeurs));
  expect(taux({ tauxActif: true, taux: 2.5, tauxMode: 'mensuel' })).toBe('2,5 % par mois');
  expect(taux({ tauxActif: false, taux: 2.5 })).toBe('Sans intérêt');
});
