/*
 * Puts Boites and Confirmation in one page and answers their questions as a person would, by
 * button or Escape. Dialogues hands back a promise that the answer given in Boites settles, while
 * Confirmation runs the action itself and closes once it succeeds. A Dialogues that no w-boites is
 * showing has to reject and not hang.
 */
import { Component, inject, signal } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { AvisCourant } from './avis';
import { Boites } from './boites';
import { Confirmation, type DemandeConfirmation } from './confirmation';
import { Dialogues } from './dialogues';

/**
 * Dialogues is provided here so that the page and its w-boites share one instance.
 */
@Component({
  imports: [Boites, Confirmation],
  providers: [Dialogues],
  template: `
    <w-boites />
    @if (confirmation(); as demande) {
      <w-confirmation [demande]="demande" (fermer)="confirmation.set(null)" />
    }
  `,
})
class Page {
  readonly dialogues = inject(Dialogues);
  readonly confirmation = signal<DemandeConfirmation | null>(null);
}

let ecran: ComponentFixture<Page>;
let page: HTMLElement;

const bouton = (texte: string) =>
  [...page.querySelectorAll('button')].find((b) => b.textContent?.trim() === texte)!;
const echap = () =>
  document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', cancelable: true }));

beforeEach(async () => {
  ecran = TestBed.createComponent(Page);
  page = ecran.nativeElement as HTMLElement;
  document.body.append(page);
  await ecran.whenStable();
});

it('sans <w-boites /> pour la montrer, une question le dit au lieu d’attendre', async () => {
  // The new module's Dialogues is not the one the page's w-boites registered with.
  TestBed.resetTestingModule().configureTestingModule({ providers: [Dialogues] });
  const question = TestBed.inject(Dialogues).demander({ titre: 'Partir ?' });
  await expect(question).rejects.toThrow('<w-boites />');
});

it('ne garde qu’une question : la nouvelle répond non à la précédente', async () => {
  const { dialogues } = ecran.componentInstance;
  const premiere = dialogues.demander({ titre: 'Supprimer Awa ?' });
  // Kept to answer late: its true must neither change the no already given nor close the second
  // question.
  const ancienne = dialogues.confirmation();
  const seconde = dialogues.demander({ titre: 'Supprimer Ibrahima ?' });
  await expect(premiere).resolves.toBe(false);
  ancienne?.resoudre(true);
  await ecran.whenStable();
  expect(page.querySelector('h2')?.textContent).toBe('Supprimer Ibrahima ?');
  bouton('Confirmer').click();
  await expect(seconde).resolves.toBe(true);
});

// Spaces around a password are kept. An empty field gives null even with Continue, the same result
// as giving up.
it.each([
  { cas: 'tapé', tape: ' secret ', geste: () => bouton('Continuer').click(), rendu: ' secret ' },
  { cas: 'vide', tape: '', geste: () => bouton('Continuer').click(), rendu: null },
  { cas: 'abandonné par Échap', tape: 'secret', geste: echap, rendu: null },
])('mot de passe $cas', async ({ tape, geste, rendu }) => {
  const reponse = ecran.componentInstance.dialogues.motDePasse({
    titre: 'Vous ?',
    bouton: 'Continuer',
  });
  // Boites empties the field when the question opens, so the text has to go in afterwards.
  // confirmer reads the element directly, so no input event is needed.
  await ecran.whenStable();
  page.querySelector<HTMLInputElement>('#bx-mdp')!.value = tape;
  geste();
  await expect(reponse).resolves.toBe(rendu);
});

it('dit une erreur 5 s, un succès le temps habituel', () => {
  const avis = TestBed.inject(AvisCourant);
  const [erreur, succes] = [vi.spyOn(avis, 'erreur'), vi.spyOn(avis, 'succes')];
  ecran.componentInstance.dialogues.dire('Raté', true);
  ecran.componentInstance.dialogues.dire('Fait');
  expect(erreur).toHaveBeenCalledWith('Raté', 5000);
  expect(succes).toHaveBeenCalledWith('Fait');
});

it('reste ouverte et retenue pendant l’action, puis dit pourquoi elle a échoué', async () => {
  // Assigned when ok is first called, at the click on Renommer, so the test decides when the
  // action ends.
  let echouer!: (raison: unknown) => void;
  const ok = vi.fn(() => new Promise((_, rejeter) => (echouer = rejeter)));
  ecran.componentInstance.confirmation.set({ titre: 'T', texte: 't', bouton: 'Renommer', ok });
  await ecran.whenStable();
  bouton('Renommer').click();
  await ecran.whenStable();
  expect(bouton('Un instant…').disabled).toBe(true);
  // While the action runs, neither Escape nor Annuler may close the question.
  echap();
  bouton('Annuler').click();
  expect(ecran.componentInstance.confirmation()).not.toBeNull();

  echouer({ code: 'identifiant-pris' });
  await ecran.whenStable();
  expect(page.querySelector('[role="alert"]')?.textContent).toBe(
    'Cet identifiant est déjà utilisé par un autre compte',
  );
  // The question is still open after the failure, so the same button can try again, this time with
  // success.
  ok.mockResolvedValue(undefined);
  bouton('Renommer').click();
  await vi.waitFor(() => expect(ecran.componentInstance.confirmation()).toBeNull());
  expect(ok).toHaveBeenCalledTimes(2);
});

it('sans <w-boites />, dit ce qui manque au lieu d’attendre une réponse', async () => {
  // This instance is apart from the page's own: a w-boites on screen serves only the Dialogues it
  // was given.
  const dialogues = TestBed.runInInjectionContext(() => new Dialogues());
  await expect(dialogues.demander({ titre: 'Supprimer ?' })).rejects.toThrow('<w-boites />');
});
