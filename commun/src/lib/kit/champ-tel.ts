import {
  ChangeDetectionStrategy,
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
} from '@commun/regles/telephone';
import { Indicatif } from './indicatif';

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

const chiffresDe = (texte: string): string => texte.replace(/\D/g, '');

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
  changeDetection: ChangeDetectionStrategy.OnPush,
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
    const texte = champ.value;
    const avantCurseur = chiffresDe(texte.slice(0, champ.selectionStart ?? texte.length)).length;
    const lu = normaliserSaisieTel(texte, this.saisie().ind);
    if (!lu.trouve) {
      // « + » ou « +3 » : l'indicatif n'est pas fini.
      this.saisie.update((saisie) => ({ ...saisie, texte }));
      return;
    }
    this.rendre(lu.tel, lu.ind);
    if (document.activeElement !== champ) return;
    const rang = avantCurseur - chiffresOtesDevant(chiffresDe(texte), lu.num);
    const place = placeApresChiffre(lu.tel, rang);
    champ.setSelectionRange(place, place);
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

/** Indicatif ou zéro de tête : les chiffres tombés à la fin ne déplacent pas le curseur. */
function chiffresOtesDevant(tapes: string, gardes: string): number {
  return tapes.endsWith(gardes) ? tapes.length - gardes.length : Math.max(0, tapes.indexOf(gardes));
}

function placeApresChiffre(texte: string, rang: number): number {
  let place = 0;
  for (let vus = 0; vus < rang && place < texte.length; place++) {
    if (texte[place] !== ' ') vus++;
  }
  return place;
}
