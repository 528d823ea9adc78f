/*
 * Submits a small two-field form and checks what a refusal does to the page. Each test mounts the
 * form, fires a submit event and waits for it to settle. One lets the messages appear under the
 * fields, the other hands them to a callback; accepted values pile up in a list the tests can
 * read.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { FormField, FormRoot, form, required } from '@angular/forms/signals';
import { montrerErreurs } from './formulaire';

@Component({
  imports: [FormField, FormRoot],
  template: `
    <form [formRoot]="f">
      <label class="w-champ"><span>Motif</span><input id="motif" [formField]="f.motif" /></label>
      <label class="w-champ"
        ><span>Montant</span><input id="montant" type="number" [formField]="f.montant"
      /></label>
    </form>
  `,
})
class Essai {
  readonly dire = signal<((message: string) => void) | undefined>(undefined);
  readonly envoyes: unknown[] = [];
  /**
   * The reason is filled and the amount is null, so a first submit fails on the amount alone.
   */
  readonly saisie = signal({ motif: 'Don', montant: null as number | null });
  readonly f = form(
    this.saisie,
    (champ) => {
      required(champ.motif, { message: 'Donnez un motif' });
      required(champ.montant, { message: 'Donnez un montant' });
    },
    {
      submission: {
        action: (f) => {
          this.envoyes.push(f().value());
          return Promise.resolve();
        },
        // The callback is read at the moment of refusal, so a test can set it after mounting.
        onInvalid: (f) => montrerErreurs(f, this.dire()),
      },
    },
  );
}

function ouvrir() {
  const vue = TestBed.createComponent(Essai);
  const hote = vue.nativeElement as HTMLElement;
  // Only an element attached to the document can take focus, which the first test checks.
  document.body.append(hote);
  vue.detectChanges();
  const envoyer = async () => {
    hote.querySelector('form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await vue.whenStable();
  };
  return { essai: vue.componentInstance, hote, envoyer };
}

describe('montrerErreurs', () => {
  it('pose le message sous le champ faux et y mène, jusqu’à la prochaine saisie', async () => {
    const { essai, hote, envoyer } = ouvrir();
    await envoyer();
    const montant = hote.querySelector<HTMLInputElement>('#montant')!;
    expect(document.activeElement).toBe(montant);
    expect(hote.querySelector('[role=alert]')?.textContent).toBe('Donnez un montant');
    expect(essai.envoyes).toEqual([]);

    montant.value = '5000';
    montant.dispatchEvent(new Event('input'));
    // The alert must go on input alone, before any new submit.
    expect(hote.querySelector('[role=alert]')).toBeNull();
    await envoyer();
    expect(essai.envoyes).toEqual([{ motif: 'Don', montant: 5000 }]);
  });

  it('laisse l’écran dire la première erreur', async () => {
    const { essai, hote, envoyer } = ouvrir();
    const dits: string[] = [];
    essai.dire.set((message) => dits.push(message));
    essai.saisie.set({ motif: '', montant: null });
    await envoyer();
    expect(dits).toEqual(['Donnez un motif']);
    // Both fields are marked though only the first message is announced, and no text is placed
    // under them.
    expect(hote.querySelectorAll('.w-champ-faux')).toHaveLength(2);
    expect(hote.querySelector('[role=alert]')).toBeNull();
  });
});
