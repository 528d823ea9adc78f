import { DestroyRef, Directive, ElementRef, type OnInit, inject, input } from '@angular/core';
import { parImage } from './par-image';

let pages = 0;

/** Une page ou un cadre dont les lignes s'arrêtent sous l'en-tête, et qui connaît ses tableaux. */
@Directive({
  selector: '[wAimant]',
  host: { class: 'w-aimant', '[class.w-aimant-conteneur]': 'wAimant() === "conteneur"' },
})
export class Aimant implements OnInit {
  /** « conteneur » pour un cadre qui défile dans la page ; vide pour la page elle-même. */
  readonly wAimant = input<'' | 'conteneur'>('');

  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly fin = inject(DestroyRef);
  private readonly mesurer = parImage(() => this.marquerTableaux());
  private readonly suivis = new WeakSet<Element>();
  private readonly tailles =
    typeof ResizeObserver === 'function' ? new ResizeObserver(this.mesurer) : null;

  ngOnInit(): void {
    if (this.wAimant() !== 'conteneur') this.fin.onDestroy(aimanterPage());
    if (!this.tailles) return;
    this.suivre(this.hote);
    this.fin.onDestroy(() => this.tailles?.disconnect());
  }

  /** Observer deux fois le même élément le ferait mesurer sans fin. */
  private suivre(element: Element): void {
    if (this.suivis.has(element)) return;
    this.suivis.add(element);
    this.tailles?.observe(element);
  }

  /** Un tableau plus large que son cadre doit pouvoir défiler de côté. */
  private marquerTableaux(): void {
    const cadres = [...this.hote.querySelectorAll<HTMLElement>('.w-cadre-tableau')];
    const mesures = cadres.map((cadre) => {
      const tableau = cadre.querySelector('table');
      if (!tableau) return false;
      this.suivre(tableau);
      const { paddingLeft, paddingRight } = getComputedStyle(cadre);
      const place = cadre.clientWidth - parseFloat(paddingLeft) - parseFloat(paddingRight);
      return tableau.offsetWidth > place + 1;
    });
    cadres.forEach((cadre, rang) => cadre.classList.toggle('w-deborde', mesures[rang]));
  }
}

function aimanterPage(): () => void {
  const { classList } = document.documentElement;
  if (pages++ === 0) classList.add('w-aimant-actif');
  if (!document.querySelector('body > .w-ancre-haut')) document.body.prepend(ancre('w-ancre-haut'));
  if (!document.querySelector('body > .w-ancre-bas')) document.body.append(ancre('w-ancre-bas'));
  return () => {
    if (--pages === 0) classList.remove('w-aimant-actif');
  };
}

/** Sans ces repères, la page aimantée ne reviendrait jamais tout en haut ni tout en bas. */
function ancre(classe: string): HTMLElement {
  const repere = document.createElement('div');
  repere.className = classe;
  repere.setAttribute('aria-hidden', 'true');
  return repere;
}
