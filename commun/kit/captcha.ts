import {
  Component,
  DestroyRef,
  ElementRef,
  Injectable,
  InjectionToken,
  effect,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';

/** Adresse du script de Turnstile ; l'origine doit être celle que le serveur autorise. */
export const SCRIPT_ANTI_ROBOT = new InjectionToken<string>('SCRIPT_ANTI_ROBOT', {
  providedIn: 'root',
  factory: () => 'https://challenges.cloudflare.com/turnstile/v0/api.js',
});

/** Ce que l'application demande au script de Turnstile. */
interface Turnstile {
  render(zone: HTMLElement, options: Record<string, unknown>): string | undefined;
  reset(id: string): void;
  remove(id: string): void;
}

const present = (): Turnstile | undefined => (globalThis as { turnstile?: Turnstile }).turnstile;

/** Le script, chargé une fois pour toute l'application. */
@Injectable({ providedIn: 'root' })
class ScriptAntiRobot {
  private readonly adresse = inject(SCRIPT_ANTI_ROBOT);
  private attente: Promise<Turnstile> | null = null;

  charger(): Promise<Turnstile> {
    const turnstile = present();
    if (turnstile) return Promise.resolve(turnstile);
    return (this.attente ??= new Promise((reussir, echouer) => {
      const script = document.createElement('script');
      script.async = true;
      script.src = `${this.adresse}?render=explicit`;
      script.onload = () => {
        const charge = present();
        if (charge) reussir(charge);
        else echouer(new Error('Turnstile indisponible'));
      };
      script.onerror = () => {
        this.attente = null;
        script.remove();
        echouer(new Error('Vérification anti-robot injoignable'));
      };
      document.head.append(script);
    }));
  }
}

/**
 * La vérification anti-robot des demandes publiques. L'écran garde le dernier jeton, l'envoie une
 * fois, puis augmente `remise` pour en recevoir un neuf.
 */
@Component({
  selector: 'w-turnstile',
  template: `<div #zone [class.dessinee]="dessinee()"></div>`,
  styles: `
    :host {
      display: flex;
      justify-content: center;
    }
    div {
      max-width: 100%;
      overflow: hidden;
    }
    .dessinee {
      margin: 4px 0 12px;
    }
  `,
})
export class AntiRobot {
  /** Clé du site ; vide, rien n'est chargé. */
  readonly cle = input('');
  readonly remise = input(0);
  readonly action = input('inscription');
  /** Un jeton, ou un texte vide quand le dernier ne vaut plus rien. */
  readonly jeton = output<string>();

  protected readonly dessinee = signal(false);
  private readonly script = inject(ScriptAntiRobot);
  private readonly fin = inject(DestroyRef);
  private readonly zone = viewChild.required<ElementRef<HTMLElement>>('zone');
  private widget: { turnstile: Turnstile; id: string } | undefined;

  constructor() {
    effect(() => {
      if (this.cle()) void this.dessiner();
    });
    effect(() => {
      if (this.remise() <= 0) return;
      this.rendre('');
      this.widget?.turnstile.reset(this.widget.id);
    });
    this.fin.onDestroy(() => this.widget?.turnstile.remove(this.widget.id));
  }

  private async dessiner(): Promise<void> {
    try {
      const turnstile = await this.script.charger();
      if (this.widget || this.fin.destroyed || !this.cle()) return;
      const zone = this.zone().nativeElement;
      const id = turnstile.render(zone, {
        sitekey: this.cle(),
        appearance: 'interaction-only',
        theme: 'auto',
        language: 'fr',
        action: this.action(),
        callback: (jeton: string) => this.rendre(jeton),
        'expired-callback': () => this.rendre(''),
        'error-callback': () => this.rendre(''),
      });
      if (id) this.widget = { turnstile, id };
      this.suivreHauteur(zone);
    } catch {
      // Sans jeton, l'écran garde son bouton éteint.
      this.rendre('');
    }
  }

  private rendre(jeton: string): void {
    if (!this.fin.destroyed) this.jeton.emit(jeton);
  }

  /** Le plus souvent, rien n'est à cocher : la zone ne prend alors aucune place. */
  private suivreHauteur(zone: HTMLElement): void {
    if (typeof ResizeObserver !== 'function') return;
    const tailles = new ResizeObserver(() => this.dessinee.set(zone.clientHeight > 0));
    tailles.observe(zone);
    this.fin.onDestroy(() => tailles.disconnect());
  }
}
