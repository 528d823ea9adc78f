/*
 * Exercises RecusAConfirmer through its rendered buttons, with the receipt source, client and
 * platform replaced by stubs. Fake timers control when pending answers and retries move forward,
 * while noter plays the server by removing a receipt from the shared signal. Both tests hinge on
 * the order between that removal and the end of the answer.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Recu } from '@commun/regles/argent/recus';
import { SourceRecus } from '../../partage/recus-suivis';
import { Plateforme } from '../../plateforme/plateforme';
import { RecusAConfirmer } from './recus-a-confirmer';

function monter() {
  const recus = signal<Recu[]>([
    { id: 'a', numero: 1, total: 2000 },
    { id: 'b', numero: 2, total: 3000 },
  ]);
  const repondreRecu = vi.fn(() => Promise.resolve({}));
  const avis = { succes: vi.fn(), erreur: vi.fn() };
  TestBed.configureTestingModule({
    providers: [
      { provide: SourceRecus, useValue: { recusAConfirmer: recus, repondreRecu } },
      { provide: ClientDonnees, useValue: { horsLigne: signal(false) } },
      { provide: Plateforme, useValue: avis },
    ],
  });
  const ecran = TestBed.createComponent(RecusAConfirmer);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  /** La liste du groupe dit que le serveur a noté la réponse. */
  const noter = (id: string) => {
    // A new array is needed for the signal to notify; the detectChanges that follows redraws the
    // cards.
    recus.update((liste) => liste.filter((recu) => recu.id !== id));
    ecran.detectChanges();
  };
  return { vue, noter, repondreRecu, avis };
}

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it('confirmer un reçu garde la contestation que l’on écrit pour un autre', async () => {
  const { vue, noter, repondreRecu } = monter();
  vue.toucher('Je conteste');
  const motif = () => vue.hote.querySelector('textarea');
  motif()!.value = 'Rien remis';
  motif()!.dispatchEvent(new Event('input'));
  vue.toucher('Je confirme');
  // The reason sent is empty although text has been typed: that text belongs to receipt a, and a
  // confirmation never carries it.
  expect(repondreRecu).toHaveBeenCalledWith('b', 'confirme', '');
  // Advancing by zero lets the resolved promises run, so the answer completes before receipt b
  // leaves the list.
  await vi.advanceTimersByTimeAsync(0);
  noter('b');
  expect(motif()?.value).toBe('Rien remis');
});

it('une réponse notée dont le retour s’est perdu ne passe pas pour un échec', async () => {
  const { vue, noter, repondreRecu, avis } = monter();
  // Only the first call fails; a repeated call gets the default resolved answer.
  repondreRecu.mockRejectedValueOnce(erreurReseau());
  vue.toucher('Je confirme');
  // The card disappears while the answer is still pending. The success message can still name
  // receipt 1 because repondre took its number at the start.
  noter('a');
  await vi.advanceTimersByTimeAsync(10_000);
  expect(avis.erreur).not.toHaveBeenCalled();
  expect(avis.succes).toHaveBeenCalledWith('Reçu n° 1 confirmé, merci');
});
