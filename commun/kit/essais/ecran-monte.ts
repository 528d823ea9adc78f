import type { ComponentFixture } from '@angular/core/testing';

/** Où un mot peut se couper ne se lit pas. */
const lisible = (element: Element): string =>
  element.textContent.replaceAll('\u200b', '').replace(/\s+/g, ' ').trim();

/** Un écran monté pour un essai, tel que la personne le lit et s'en sert. L'essai attend à sa façon. */
export class EcranMonte {
  readonly hote: HTMLElement;
  private readonly ecran: ComponentFixture<unknown>;

  constructor(ecran: ComponentFixture<unknown>) {
    this.ecran = ecran;
    this.hote = ecran.nativeElement as HTMLElement;
  }

  dit(): string {
    return lisible(this.hote);
  }

  textes(selecteur: string): string[] {
    return Array.from(this.hote.querySelectorAll(selecteur), lisible);
  }

  /** Le premier bouton dont le texte contient celui-ci. */
  bouton(texte: string): HTMLButtonElement | undefined {
    const boutons = Array.from(this.hote.querySelectorAll('button'));
    return boutons.find((bouton) => lisible(bouton).includes(texte));
  }

  /** Touche ce bouton, et laisse l'écran y répondre. */
  toucher(texte: string): void {
    this.bouton(texte)!.click();
    this.ecran.detectChanges();
  }

  champ(id: string): HTMLInputElement {
    return this.hote.querySelector<HTMLInputElement>(`#${id}`)!;
  }

  /** Remplit des champs, nommés par leur id. */
  taper(valeurs: Record<string, string>): void {
    for (const [id, valeur] of Object.entries(valeurs)) {
      const champ = this.champ(id);
      champ.value = valeur;
      champ.dispatchEvent(new Event('input'));
    }
  }
}
