/*
 * Exercises the event rules in three stages: checking and building what was typed, the amounts
 * each member paid, then the sorted and filtered lists. Date-dependent functions receive a fixed
 * noon, or its milliseconds, so expected days and countdowns do not move with the real clock.
 * Cases start from a valid input and override a field or two, which ties each message to its
 * cause.
 */
import {
  badgeCourtEvenement,
  champsEvenement,
  couleurBarre,
  decompteAnnonce,
  effectifEvenement,
  erreurEvenement,
  erreurVersementEvenement,
  evenementsFiltres,
  evenementsOrdonnes,
  evenementsSelonPeriode,
  limiteDepassee,
  nouveauVersementEvenement,
  nouvelEvenement,
  pourcentageVerse,
  resteAVerser,
  trierEvenements,
  versementsParMembre,
} from './evenements.ts';

/**
 * Months count from zero, so this is 10 March 2026 in local time. That day is "today" in all the
 * cases below.
 */
const MIDI = new Date(2026, 2, 10, 12);
/**
 * Valid as it stands: the limit may equal the event day. The spaces around the name are there to
 * be trimmed.
 */
const saisie = { nom: ' Magal ', montant: '', date: '2026-03-10', dateLimite: '2026-03-10' };

describe('saisie', () => {
  it.each([
    [{}, null],
    [{ nom: '  ' }, "Veuillez saisir le nom et la date de l'événement"],
    [{ dateLimite: '' }, 'Indiquez la date limite de cotisation'],
    [{ date: '0202-03-10', dateLimite: '0202-03-10' }, "Vérifiez l'année : 202"],
    [{ dateLimite: '0002-03-10' }, "Vérifiez l'année : 2"],
    [{ date: '12026-03-10' }, "Vérifiez l'année : 12026"],
    [
      { dateLimite: '2026-03-11' },
      "La date limite doit précéder (ou égaler) la date de l'événement",
    ],
  ])('événement %o : %s', (champs, attendu) => {
    expect(erreurEvenement({ ...saisie, ...champs })).toBe(attendu);
  });

  // Leading digits are kept and the rest ignored; text without a number gives 0, and a negative
  // amount is raised to 0.
  it.each([
    ['1500 FCFA', 1500],
    ['abc', 0],
    ['-20', 0],
    [null, 0],
  ])('montant demandé « %s » : %d', (montant, attendu) => {
    expect(champsEvenement({ ...saisie, montant }).montant).toBe(attendu);
  });

  it("annonce l'événement dix minutes plus tard, sauf s'il est passé", () => {
    const ms = MIDI.getTime();
    const evenement = nouvelEvenement('g', saisie, ms);
    expect(evenement).toMatchObject({ groupeId: 'g', nom: 'Magal', contributions: [] });
    expect(decompteAnnonce(evenement, ms)).toBe('10:00');
    // 61.2 seconds remain. They round up to 62, hence one minute and two seconds.
    expect(decompteAnnonce(evenement, ms + 600_000 - 61_200)).toBe('01:02');
    expect(decompteAnnonce(evenement, ms + 700_000)).toBe('00:00');
    // The day before MIDI is already past, so the announcement is cancelled and carries no planned
    // time.
    const hier = nouvelEvenement('g', { ...saisie, date: '2026-03-09' }, ms);
    expect(hier.annonce).toEqual({ statut: 'annulee' });
  });

  it('un versement a un membre, un montant et un jour, et un id à lui', () => {
    const versement = { membreId: 'm', montant: '500', date: '2026-03-10', type: 'Wave' };
    expect(erreurVersementEvenement({ ...versement, montant: '0' })).toBe(
      'Saisissez le montant versé',
    );
    const an26 = { ...versement, date: '0026-03-10' };
    expect(erreurVersementEvenement(an26)).toBe("Vérifiez l'année : 26");
    expect(erreurVersementEvenement(versement)).toBeNull();
    const cree = nouveauVersementEvenement(versement, 'Awa', 'u1');
    expect(cree).toMatchObject({ montant: 500, tresorier: 'Awa', tresorierId: 'u1' });
    // After the "p" come the time in base 36, eight characters today, and four random ones: twelve
    // at least.
    expect(cree.id).toMatch(/^p[0-9a-z]{12,}$/);
    expect(nouveauVersementEvenement(versement, 'Awa', 'u1').id).not.toBe(cree.id);
  });
});

describe("chiffres d'un événement", () => {
  const contributions = [
    { id: '1', membreId: 'a', montant: 500, date: '2026-01-02' },
    { id: '2', membreId: 'parti', montant: 300, date: '2026-01-03' },
    { id: '3', membreId: 'a', montant: 200, date: '2026-01-04' },
  ];

  it('groupe les versements par membre, le dernier versement d’abord', () => {
    // Sorted by date, payment 3 comes first and puts "a" ahead of "parti"; its total adds 200 and
    // 500.
    const groupes = versementsParMembre({ contributions });
    expect(groupes.map((g) => [g.membreId, g.total, g.dernier.id])).toEqual([
      ['a', 700, '3'],
      ['parti', 300, '2'],
    ]);
    // Members a and b, plus "parti" who paid but is no longer in the list, make three.
    expect(effectifEvenement({ contributions }, [{ id: 'a' }, { id: 'b' }])).toBe(3);
  });

  // Exactly half is already "jaune", and an overpayment stays at 100 with nothing left to pay.
  // When the amount is 0, a payment of any size completes the event, but no payment still reads as
  // red.
  it.each([
    { montant: 1000, verse: 0, barre: 'rouge', part: 0, reste: 1000, badge: 'Rien versé' },
    { montant: 1000, verse: 400, barre: 'orange', part: 40, reste: 600, badge: 'À cotiser' },
    { montant: 1000, verse: 500, barre: 'jaune', part: 50, reste: 500, badge: 'À cotiser' },
    { montant: 1000, verse: 1500, barre: 'vert', part: 100, reste: 0, badge: '✓ Validé' },
    { montant: 0, verse: 0, barre: 'rouge', part: 0, reste: 0, badge: 'Rien versé' },
    { montant: 0, verse: 100, barre: 'vert', part: 100, reste: 0, badge: '✓ Validé' },
  ])('$verse versés sur $montant', ({ montant, verse, barre, part, reste, badge }) => {
    const evenement = { montant, date: '2026-03-10' };
    expect(couleurBarre(evenement, verse)).toBe(barre);
    expect(pourcentageVerse(evenement, verse)).toBe(part);
    expect(resteAVerser(evenement, verse)).toBe(reste);
    expect(badgeCourtEvenement(evenement, verse, MIDI).libelle).toBe(badge);
  });
});

describe("listes d'événements", () => {
  // Deliberately out of order, with one unreadable date and one event on each side of today's.
  const evenements = ['2025-12-31', '2026-04-01', '?', '2026-03-09', '2026-03-10'].map((date) => ({
    date,
  }));
  const dates = (liste: { date?: string }[]) => liste.map((e) => e.date);

  it("montre d'abord ce qui vient, aujourd'hui compris", () => {
    const ordre = ['2026-03-10', '2026-04-01', '2026-03-09', '2025-12-31'];
    expect(dates(evenementsOrdonnes(evenements, MIDI))).toEqual(ordre);
    // Plain sorting keeps the unreadable date at the very end, while evenementsOrdonnes drops it.
    expect(dates(trierEvenements(evenements, MIDI))).toEqual([...ordre, '?']);
    expect(dates(evenementsSelonPeriode(evenements, 'avenir', MIDI))).toEqual(ordre.slice(0, 2));
    expect(dates(evenementsSelonPeriode(evenements, 'passes', MIDI))).toEqual(ordre.slice(2));
  });

  it('filtre par année et par état', () => {
    expect(dates(evenementsFiltres(evenements, 2026, 'passe', MIDI))).toEqual(['2026-03-09']);
    // No year and no state means no filter, yet the unreadable date is still left out: four of
    // five remain.
    expect(evenementsFiltres(evenements, null, '', MIDI)).toHaveLength(4);
  });

  // Only the first case is late: limit yesterday, event today. In the second the limit is today
  // and still open; in the third the event itself is over.
  it.each([
    ['2026-03-09', '2026-03-10', true],
    ['2026-03-10', '2026-03-12', false],
    ['2026-03-08', '2026-03-09', false],
  ])('limite %s pour le %s', (dateLimite, date, attendu) => {
    expect(limiteDepassee({ dateLimite, date }, MIDI)).toBe(attendu);
  });
});
