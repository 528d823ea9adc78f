import {
  Component,
  ElementRef,
  booleanAttribute,
  input,
  linkedSignal,
  model,
  output,
  viewChild,
} from '@angular/core';
import {
  INDICATIF_DEFAUT,
  grouperChiffres,
  lireTelephone,
  normaliserSaisieTel,
  telEtIndicatif,
  telInternational,
} from '@commun/regles/personnes/telephone';
import { Indicatif } from './indicatif';
import { saisirTel } from './saisir-tel';

/** Ce qu'une fiche garde d'un numéro. */
export interface DetailTel {
  indicatif: string;
  /** Chiffres nationaux, groupés comme ils se lisent dans le pays. */
  tel: string;
}

interface Saisie {
  /** Dernière valeur lue ou rendue : elle n'est pas relue. */
  valeur: string;
  ind: string;
  texte: string;
}

/**
 * Un numéro de téléphone et son pays. Le libellé se lie au champ par `ident` :
 *
 *   <div class="w-champ">
 *     <label for="tel">Téléphone</label>
 *     <w-tel ident="tel" [(valeur)]="numero" />
 *   </div>
 */
@Component({
  selector: 'w-tel',
  imports: [Indicatif],
  template: `
    <w-indicatif [ind]="saisie().ind" [desactive]="desactive()" (choisi)="changerPays($event)" />
    <input
      #numero
      type="tel"
      class="w-tel-num"
      inputmode="tel"
      autocomplete="off"
      spellcheck="false"
      [attr.id]="ident() || null"
      [attr.name]="nom() || null"
      [attr.aria-label]="libelle() || null"
      [placeholder]="exemple()"
      [disabled]="desactive()"
      [value]="saisie().texte"
      (input)="saisir()"
      (blur)="quitte.emit()"
    />
  `,
  styleUrl: './champ-tel.css',
})
export class Tel {
  /** Le numéro sous sa forme internationale, « +221 70 123 45 67 » ; vide sans chiffres. */
  readonly valeur = model('');
  /** Le pays d'un numéro écrit sans indicatif. */
  readonly indDefaut = input(INDICATIF_DEFAUT);
  readonly ident = input('');
  readonly nom = input('');
  /** Nom accessible, quand aucun libellé ne vise le champ. */
  readonly libelle = input('');
  readonly exemple = input('70 123 45 67');
  readonly desactive = input(false, { transform: booleanAttribute });

  readonly detail = output<DetailTel>();
  readonly quitte = output<void>();

  protected readonly saisie = linkedSignal<{ valeur: string; defaut: string }, Saisie>({
    source: () => ({ valeur: this.valeur(), defaut: this.indDefaut() }),
    computation({ valeur, defaut }, avant) {
      if (avant?.value.valeur === valeur) return avant.value;
      const { ind, num } = lireTelephone(valeur, defaut);
      return { valeur, ind, texte: grouperChiffres(num, ind) };
    },
  });

  private readonly numero = viewChild.required<ElementRef<HTMLInputElement>>('numero');

  protected saisir(): void {
    const champ = this.numero().nativeElement;
    const lu = saisirTel(champ, this.saisie().ind);
    if (lu.trouve) this.rendre(lu.tel, lu.ind);
    else this.attendreIndicatif(champ.value);
  }

  /** « + » seul : le numéro d'avant n'y est plus, et le nouveau n'en est pas encore un. */
  private attendreIndicatif(texte: string): void {
    const { valeur, ind } = this.saisie();
    this.saisie.set({ valeur: '', ind, texte });
    if (!valeur) return;
    this.valeur.set('');
    this.detail.emit({ indicatif: ind, tel: '' });
  }

  protected changerPays(ind: string): void {
    const champ = this.numero().nativeElement;
    this.rendre(normaliserSaisieTel(champ.value, ind).tel, ind);
    champ.dispatchEvent(new Event('change', { bubbles: true }));
  }

  private rendre(tel: string, ind: string): void {
    // Le texte tapé peut changer sans que son numéro change : un chiffre en trop, un blanc effacé.
    this.numero().nativeElement.value = tel;
    const valeur = telInternational(tel, ind);
    this.saisie.set({ valeur, ind, texte: tel });
    this.valeur.set(valeur);
    this.detail.emit({ indicatif: tel ? telEtIndicatif(tel, ind).indicatif : ind, tel });
  }
}
