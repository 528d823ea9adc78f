import {
  Component,
  ElementRef,
  input,
  linkedSignal,
  model,
  output,
  viewChild,
} from '@angular/core';
import { saisirTel } from '@commun/kit/saisir-tel';
import { PAYS, type Pays } from '@commun/regles/personnes/pays';
import { INDICATIF_DEFAUT, normaliserSaisieTel } from '@commun/regles/personnes/telephone';

/**
 * Le numéro de téléphone des pages publiques : la liste des pays, puis le numéro national. Le
 * libellé vise `ident` :
 *
 *   <div class="ac-champ">
 *     <label for="oubTel">Numéro WhatsApp *</label>
 *     <w-ligne-tel ident="oubTel" [(indicatif)]="indicatif" [(tel)]="tel" />
 *   </div>
 */
@Component({
  selector: 'w-ligne-tel',
  template: `
    <div class="ac-tel">
      <span class="ac-ind">
        <select #liste aria-label="Indicatif du pays" (change)="choisirInd(liste.selectedIndex)">
          @for (p of listePays; track p.n) {
            <option [value]="p.c" [selected]="p === pays()">+{{ p.c }} {{ p.n }}</option>
          }
        </select>
        <b aria-hidden="true">+{{ indicatif() }}</b>
      </span>
      <input
        #numero
        type="tel"
        inputmode="tel"
        spellcheck="false"
        placeholder="70 123 45 67"
        [id]="ident()"
        [attr.autocomplete]="autocomplete()"
        [value]="tel()"
        (input)="saisir()"
        (blur)="quitte.emit()"
      />
    </div>
  `,
  styles: ':host { display: contents; }',
})
export class LigneTel {
  readonly ident = input.required<string>();
  readonly autocomplete = input('off');
  readonly indicatif = model(INDICATIF_DEFAUT);
  /** Le numéro national, groupé comme il se lit dans son pays. */
  readonly tel = model('');
  /** La personne a fini d'écrire dans le champ. */
  readonly quitte = output<void>();

  protected readonly listePays = PAYS;
  /** Le pays montré ; plusieurs partagent parfois un indicatif. */
  protected readonly pays = linkedSignal<string, Pays | undefined>({
    source: this.indicatif,
    computation: (code, avant) =>
      avant?.value?.c === code ? avant.value : PAYS.find((p) => p.c === code),
  });
  private readonly numero = viewChild.required<ElementRef<HTMLInputElement>>('numero');

  protected saisir(): void {
    const lu = saisirTel(this.numero().nativeElement, this.indicatif());
    if (!lu.trouve) return;
    this.indicatif.set(lu.ind);
    this.tel.set(lu.tel);
  }

  protected choisirInd(rang: number): void {
    const pays = PAYS[rang];
    if (!pays) return;
    const champ = this.numero().nativeElement;
    champ.value = normaliserSaisieTel(champ.value, pays.c).tel;
    this.indicatif.set(pays.c);
    this.pays.set(pays);
    this.tel.set(champ.value);
  }
}
