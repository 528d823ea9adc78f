/*
 * Tests the conversation component against a stub guide whose turns and thinking flag are writable
 * signals, so a case can change them and render again. Clicks on the rendered buttons are checked
 * through two spies. Signals and spies are shared by the whole file and put back before each case.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GuideTuvo, type MessageTuvo } from '../../guide/guide-tuvo';
import type { PropositionTuvo } from '../../guide/proposition-tuvo';
import { TuvoConversation } from './tuvo-conversation';

/**
 * Proposals differ only by amount, which tells the two cards apart in the expected calls.
 */
const depense = (montant: number): PropositionTuvo => ({
  type: 'depense',
  motif: 'Eau',
  montant,
  categorie: 'Autre',
  date: '2026-03-10',
});
const tours: MessageTuvo[] = [
  { id: 1, role: 'user', texte: 'Qui est en retard ?' },
  { id: 2, role: 'assistant', texte: 'Pas de connexion au serveur : réessayez.', erreur: true },
  { id: 3, role: 'user', texte: 'Deux dépenses' },
  {
    id: 4,
    role: 'assistant',
    texte: 'C’est prêt.',
    propositions: [depense(15_000), depense(500)],
  },
];
const preparer = vi.fn();
const parler = vi.fn();
const conversation = signal<readonly MessageTuvo[]>(tours);
const reflechit = signal(false);

function monter(dernier = false) {
  // No case changes these two, so plain functions are enough in place of signals.
  const [debutAnnee, enregistrees] = [() => 0, () => new Set()];
  const dits = { conversation, reflechit, debutAnnee, enregistrees };
  const guide = { ...dits, preparer, parler, peutParler: true };
  TestBed.configureTestingModule({ providers: [{ provide: GuideTuvo, useValue: guide }] });
  const montee = TestBed.createComponent(TuvoConversation);
  // Set before the first detectChanges, so the first render already uses the chosen mode.
  montee.componentRef.setInput('dernier', dernier);
  montee.detectChanges();
  return { ecran: new EcranMonte(montee), maj: () => montee.detectChanges() };
}

beforeEach(() => {
  vi.clearAllMocks();
  // clearAllMocks does not touch signals, and the last case changes both.
  conversation.set(tours);
  reflechit.set(false);
});

it('ouvre une saisie une seule fois, et laisse les autres à faire', () => {
  const { ecran, maj } = monter();
  ecran.bouton('Enregistrer · 15 000 FCFA')!.click();
  maj();
  // The whole call list is compared, so a second call for the same click would fail too.
  expect(preparer.mock.calls).toEqual([[depense(15_000), true]]);
  const cartes = ecran.textes('.proposition');
  expect(cartes.map((carte) => carte.includes('Ouvert pour enregistrement.'))).toEqual([
    true,
    false,
  ]);
  // The call expected next carries 500, so this button belongs to the second card, still usable
  // after the first was opened.
  ecran.bouton("Vérifier d'abord")!.click();
  expect(preparer).toHaveBeenLastCalledWith(depense(500), false);
});

it('ne lit pas une erreur à voix haute', () => {
  const { ecran } = monter();
  const ecouter = ecran.hote.querySelectorAll<HTMLElement>('[aria-label="Écouter la réponse"]');
  for (const bouton of ecouter) bouton.click();
  // Two turns are replies, but clicking every listen button speaks only the one without erreur.
  expect(parler.mock.calls).toEqual([['C’est prêt.']]);
});

it('ne garde que le dernier échange dans le panneau de la voix', () => {
  const { ecran, maj } = monter(true);
  // The last user turn is at index 2, so the slice starts at id 3 and drops the first question and
  // its error.
  expect(ecran.textes('.moi')).toEqual(['Deux dépenses']);
  // The new question is now the last turn, so the slice holds it alone, followed by the waiting
  // text.
  conversation.set([...tours, { id: 5, role: 'user', texte: 'Et Awa ?' }]);
  reflechit.set(true);
  maj();
  expect(ecran.dit()).toBe('Et Awa ? Tuvo réfléchit…');
});
