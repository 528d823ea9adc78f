/*
 * Exercises the whole member space against a held server: each test opens the space, then delivers
 * or refuses its lists by hand, and reads the resulting signals. Time is held too, so tests move
 * the clock to reach an expiry or a new exercise. The helpers share two variables, renewed for
 * each test, and the space exists only after ouvrir().
 */
import { TestBed } from '@angular/core/testing';
import type { Champs } from '@commun/regles/documents';
import { Plateforme } from '../../plateforme/plateforme';
import type { EspaceMembre } from './espace-membre';
import { EspaceTenu } from './essais/espace-tenu';

let tenu: EspaceTenu;
let e: EspaceMembre;
const ouvrir = (membre?: Champs, groupe?: Champs) => void (e = tenu.ouvrir(membre, groupe));
const repondre: EspaceTenu['repondre'] = (...reponse) => tenu.repondre(...reponse);
const ecrits = () => tenu.serveur.ecritures.filter(({ collection }) => collection === 'rappels');
/**
 * The 2000 matches the amount ouvrir() gives Awa by default, so an unchanged versement covers its
 * month.
 */
const versement = (mois: string, champs: Champs = {}): Champs => ({
  id: `c-${mois}`,
  membreId: 'awa',
  mois,
  montant: 2000,
  date: '2026-03-02',
  ...champs,
});

beforeEach(() => void (tenu = new EspaceTenu()));
afterEach(() => tenu.fermer());

describe('les mois à payer', () => {
  const preuve = { le: 1 };
  const enAttente = (champs: Champs) => ({
    id: 'p',
    type: 'cotisation',
    statut: 'en_attente',
    groupeId: 'g',
    annee: 2026,
    preuve,
    ...champs,
  });

  it('ne se proposent qu’une fois connu tout ce qui est payé ou en vérification', () => {
    ouvrir();
    repondre('cotisations', [versement('Janvier'), versement('Février', { montant: 500 })]);
    e.commencerCotise();
    // Payments have not answered yet, so no month is offered and commencerCotise() returns without
    // entering the mode.
    expect([e.moisAPayer(), e.cotiseMode()]).toEqual([[], false]);

    repondre('paiements', [
      enAttente({ mois: ['Mars'] }),
      enAttente({ id: 'sans-preuve', mois: ['Avril'], preuve: null }),
      enAttente({ id: 'ailleurs', mois: ['Mai'], groupeId: 'autre' }),
      enAttente({ id: 'avant', mois: ['Juin'], annee: 2025 }),
    ]);
    // Only the first payment counts: the others lack proof, belong to another group, or concern
    // 2025.
    expect([...e.moisEnVerification()]).toEqual(['Mars']);
    // Janvier is paid and Mars is being verified; Février, though only 500 was paid, is not
    // offered either.
    expect(e.moisAPayer().slice(0, 3)).toEqual(['Avril', 'Mai', 'Juin']);
    e.commencerCotise();
    expect([e.cotiseMode(), [...e.cotiseChoix()]]).toEqual([true, ['Avril']]);
  });

  it.each(['cotisations', 'paiements'])('aucun quand la liste %s est refusée', (liste) => {
    ouvrir();
    // The other list does answer, so the refusal alone keeps the months closed.
    for (const nom of ['cotisations', 'paiements'])
      if (nom === liste) tenu.refuser(nom);
      else repondre(nom, []);
    e.commencerCotise();
    expect([e.moisAPayer(), e.cotiseMode()]).toEqual([[], false]);
  });
});

it('les liés : trente au plus, sans les partis, leurs versements après les siens et une seule fois', () => {
  // 36 ids: awa, then l0 to l34. The cut at 30 stops at l28, so l34 is dropped although its record
  // arrives.
  const lies = ['awa', ...Array.from({ length: 35 }, (_, n) => `l${n}`)];
  ouvrir({ lies });
  const fiches = [{ id: 'l0' }, { id: 'l1', actif: false }, { id: 'l2', supprime: true }];
  repondre('members', [{ id: 'awa', lies }, ...fiches, { id: 'l34' }], 'g');
  expect(e.lies().map(({ id }) => id)).toEqual(['awa', 'l0']);
  // Two listeners follow the cotisations; the one whose second filter is an 'in' belongs to the
  // liés.
  const [desLies] = tenu.suivis
    .de('cotisations')
    .filter(({ spec }) => spec.filtres?.[1]?.[1] === 'in');
  expect(desLies?.spec.filtres?.[1]?.[2]).toHaveLength(30);

  repondre('cotisations', [versement('Mars')], 'awa');
  const brut = ({ id, ...data }: Champs) => ({ id, exists: true, data });
  // Awa is among her own liés, so her Mars comes back in this list too and must appear once.
  const siens = [versement('Mars'), versement('Mai', { id: 'c2', membreId: 'l0' })];
  desLies?.recevoir(siens.map(brut));
  TestBed.tick();
  expect(e.cotisations()?.map(({ id }) => id)).toEqual(['c-Mars', 'c2']);
});

it('un membre désactivé lit seulement les siens', () => {
  ouvrir({ lies: ['l'], actif: false });
  repondre('members', [{ id: 'l' }, { id: 'papa', lies: ['awa'] }], 'g');
  expect([e.lectureSeule(), e.lies(), e.parent()]).toEqual([true, [], null]);
  // The liés' cotisations are not even requested for a deactivated member.
  expect(tenu.suivis.de('cotisations', 'l')).toEqual([]);
  repondre('cotisations', []);
  repondre('evenements', []);
  expect([e.pret(), e.cotisations()]).toEqual([true, []]);
});

it('un reçu échu n’est plus à confirmer dès la minute suivante', () => {
  ouvrir();
  // Expires between two ticks of the minute clock, so the receipt leaves at the next one.
  const expireMs = Date.now() + 30_000;
  repondre('recus', [{ id: 'r', membreId: 'awa', statut: 'attente', expireMs, creeMs: 1 }]);
  expect(e.recusAConfirmer()).toHaveLength(1);
  vi.advanceTimersByTime(60_000);
  expect(e.recusAConfirmer()).toEqual([]);
});

it('un nouvel exercice ramène à lui, et oublie les mois choisis dans l’ancien', () => {
  // Months count from 0: this is 31 August, one minute before the exercise that starts in
  // September (8).
  vi.setSystemTime(new Date(2026, 7, 31, 23, 59));
  ouvrir({}, { debutAnnee: 8 });
  repondre('cotisations', []);
  repondre('paiements', []);
  expect([e.anCot(), e.libAn(2025)]).toEqual([2025, '2025-2026']);
  e.commencerCotise();
  // A year picked by hand must also give way when the exercise changes.
  e.anneeVue.set(2024);
  vi.setSystemTime(new Date(2026, 8, 1, 0, 0, 2));
  // Moving the system time fires no timer by itself; this event makes the clocks read the time
  // again.
  document.dispatchEvent(new Event('visibilitychange'));
  expect([e.anneeVue(), e.cotiseMode(), e.cotiseChoix().size]).toEqual([2026, false, 0]);
});

describe('la boîte', () => {
  const message = (id: string, creeLe: number, champs: Champs = {}) => ({
    id,
    membreId: 'awa',
    texte: id,
    creeLe: { __ts: creeLe },
    ...champs,
  });

  it('annonce le plus récent des nouveaux, jamais ceux de l’ouverture', () => {
    ouvrir();
    const montrer = vi.spyOn(TestBed.inject(Plateforme), 'montrerAvis');
    repondre('rappels', [message('a', 1)]);
    // The first delivery only records the known ids.
    expect(montrer).not.toHaveBeenCalled();
    const long = 'x'.repeat(71);
    // The newest of all, but already read, so c is announced instead of d.
    const lu = message('d', 9, { lu: true });
    repondre('rappels', [message('a', 1), message('b', 2), message('c', 3, { texte: long }), lu]);
    expect(montrer.mock.calls).toEqual([[`Message du trésorier — ${'x'.repeat(70)}…`, 4000]]);
  });

  it('compte les non lus, garde la marque d’ici quand son écriture échoue, et lit chaque envoi une fois', async () => {
    // Every write fails, so the read marks can only come from those kept on this device.
    tenu.serveur.reponses['bd/ecrire'] = () => [500, {}];
    tenu.serveur.reponses['bd/get'] = ({ id }) => [
      200,
      { id, exists: id === 'e1', data: { image: 'affiche' } },
    ];
    ouvrir();
    const expire = message('vieux', 9, { expireLe: { __ts: Date.now() - 1 } });
    // Two envois for three messages, and the second delivery repeats e1: two reads must suffice.
    const recus = [message('a', 1, { envoiId: 'e1' }), message('b', 2, { envoiId: 'e2' }), expire];
    repondre('rappels', recus);
    repondre('rappels', [...recus, message('c', 3, { envoiId: 'e1', lu: true })]);
    await vi.waitUntil(() => e.envois().size === 2);
    expect(e.messages().map(({ id, envoi }) => [id, envoi])).toEqual([
      ['c', { image: 'affiche' }],
      ['b', {}],
      ['a', { image: 'affiche' }],
    ]);
    expect(tenu.serveur.chemins().filter((chemin) => chemin === 'bd/get')).toHaveLength(2);
    expect(e.nonLus()).toBe(2);
    e.marquerLu('inconnu');
    e.toutMarquerLu();
    e.toutMarquerLu();
    // c arrived already read, and the second toutMarquerLu() finds nothing unread, so only b and a
    // are written, once each.
    expect([e.nonLus(), ecrits().map(({ id }) => id)]).toEqual([0, ['b', 'a']]);
  });
});
