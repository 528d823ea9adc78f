/*
 * Mounts the management home page on a fake space and checks what it suggests doing, what the cash
 * legend adds up and when the task card leaves. Each test opens the group first, creates the page,
 * then supplies the lists, because the page has to react to data arriving after it. The expected
 * texts are read from the rendered page, not from the component's fields.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { dateIso } from '@commun/regles/mois/mois';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { AnnoncesEvenements } from '../../evenements/annonces-evenements';
import { GuideTuvo } from '../../guide/guide-tuvo';
import { AccueilGestion } from './accueil-gestion';

let tenue: GestionTenue;
beforeEach(() => void (tenue = new GestionTenue()));
afterEach(() => tenue.fermer());

// The only person is the owner, an admin, so the page sees a group without members and offers to
// add some. Being alone also sets the late count to 0.
it('un groupe neuf propose d’ajouter des membres, pas de relancer qui vient de le créer', async () => {
  tenue.fermer();
  tenue = new GestionTenue('admin');
  await tenue.ouvrir({ clientUid: 'c' }, AnnoncesEvenements);
  const ecran = TestBed.createComponent(AccueilGestion);
  tenue.remplir({ admins: [{ id: 'awa', proprietaire: true }] });
  ecran.detectChanges();
  expect(new EcranMonte(ecran).textes('w-a-faire b')).toEqual(['Ajouter vos membres']);
});

it('compte un prêt rendu avec les événements et les autres entrées, comme mois par mois', async () => {
  await tenue.ouvrir({ type: 'association' }, AnnoncesEvenements);
  const ecran = TestBed.createComponent(AccueilGestion);
  const date = dateIso(new Date());
  const remboursements = [{ id: 'r', montant: 700, date }];
  tenue.remplir({
    members: [{ id: 'm', prenom: 'Awa' }],
    entrees: [{ id: 'e', montant: 50, date }],
    prets: [{ id: 'p', statut: 'accorde', montant: 1000, remboursements }],
    tontines: [],
  });
  ecran.detectChanges();
  const legende = new EcranMonte(ecran).textes('w-carte-caisse dl > div');
  // 750 is the 50 of other income plus the 700 repaid; the 1000 lent is not part of it.
  expect(legende.find((part) => part.includes('autres'))).toContain('750');
});

// Both payments carry the same date. 1000 out of 1000 leaves nothing to ask for, while 500 out of
// 1000 still calls for one reminder.
it.each([
  { cas: 'versé tard, mais tout', montant: 1000, relances: [] },
  { cas: 'versé à moitié', montant: 500, relances: ['Relancer 1 membre en retard'] },
])('propose de relancer ceux que le rappel atteindra : $cas', async (cas) => {
  await tenue.ouvrir({ type: 'tontine' }, AnnoncesEvenements);
  const ecran = TestBed.createComponent(AccueilGestion);
  tenue.remplir({ members: [{ id: 'm', prenom: 'Awa' }] });
  const versements = [{ membreId: 'm', montant: cas.montant, date: '2026-06-08' }];
  const tours = [{ mois: '2026-06', versements }];
  const tontine = { groupeId: 'g', source: 'tontine', montant: 1000, participants: ['m'], tours };
  tenue.repondre('tontines', [{ id: 't', ...tontine }]);
  ecran.detectChanges();
  expect(new EcranMonte(ecran).textes('w-a-faire b')).toEqual(cas.relances);
});

it('avant le premier mois dû, ne propose de relancer personne', async () => {
  tenue.fermer();
  // On 3 January no month is due yet, so a member without a payment must not be chased.
  tenue = new GestionTenue('tresorier', new Date(2026, 0, 3, 9));
  await tenue.ouvrir({}, AnnoncesEvenements);
  const ecran = TestBed.createComponent(AccueilGestion);
  tenue.remplir({ members: [{ id: 'sans-montant', prenom: 'Awa' }] });
  ecran.detectChanges();
  expect(new EcranMonte(ecran).textes('w-a-faire b')).toEqual([]);
});

it('« À faire » ne s’en va qu’après avoir été vu : les chiffres posés, et rien par-dessus', async () => {
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe = vi.fn();
      disconnect = vi.fn();
    },
  );
  await tenue.ouvrir({}, AnnoncesEvenements);
  // requestAnimationFrame is not in the faked list, so only the timeouts and the date move with
  // advanceTimersByTime.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: Date.now() });
  const ecran = TestBed.createComponent(AccueilGestion);
  const passer = (ms: number) => {
    ecran.detectChanges();
    vi.advanceTimersByTime(ms);
    ecran.detectChanges();
    return new EcranMonte(ecran).dit().includes('À faire');
  };
  const dialogue = document.createElement('div');
  dialogue.setAttribute('aria-modal', 'true');
  document.body.append(dialogue);
  // These 20 seconds must not count: the figures are not there yet. The next two waits also fail
  // to hide the card, as the modal is still in the page.
  passer(20_000);
  tenue.remplir({ members: [{ id: 'm', prenom: 'Awa', montant: 1000 }] });
  expect(passer(20_000)).toBe(true);
  for (const liste of ['entrees', 'prets', 'tontines']) tenue.repondre(liste, []);
  expect(passer(20_000)).toBe(true);
  dialogue.remove();
  // L'accueil de Tuvo vient par-dessus au milieu : une fois parti, tout le temps de lire revient.
  const { bulle } = TestBed.inject(GuideTuvo);
  expect(passer(4000)).toBe(true);
  // An open bubble puts the viewing time back to 0, so the 4 seconds already seen are lost.
  bulle.set('accueil');
  expect(passer(20_000)).toBe(true);
  bulle.set(null);
  // 4000 ms is under the 4600 needed. 2000 more makes 6000, past 4600 plus the 400 of the exit, so
  // the card is gone.
  expect([passer(4000), passer(2000)]).toEqual([true, false]);
});
