/*
 * Draws the three tabs of the messages pages and the sentence beside them. The parent says which
 * tab is open; the tabs themselves are plain router links, so the open tab is never stored here.
 * People whose role is read-only get no tabs, just the sentence.
 */
import { Component, computed, inject, input } from '@angular/core';
import { RouterLink } from '@angular/router';
import { Icone } from '@commun/kit/icone';
import { pastilleNombre } from '@commun/regles/messages/messages-envoyes';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

export type OngletMessages = 'envoyer' | 'auto' | 'envoyes';

/** Les trois onglets des messages, et la phrase qui présente celui qui est ouvert. */
@Component({
  selector: 'w-onglets-messages',
  imports: [Icone, RouterLink],
  template: `
    @if (!g.lectureSeuleRole) {
      <nav class="w-pilules" aria-label="Messages" style="--n: 3" [style.--i]="rang()">
        @for (o of onglets; track o.cle) {
          <a
            replaceUrl
            [routerLink]="o.page"
            [queryParams]="o.requete"
            [attr.aria-current]="o.cle === actif() ? 'page' : null"
          >
            <w-icone class="des-768" [nom]="o.icone" [taille]="18" />
            {{ o.nom }}
            @if (o.cle === 'envoyes' && g.envoisNonVus()) {
              <span
                class="w-pastille-nb"
                [attr.aria-label]="g.envoisNonVus() + ' pas encore ouverts'"
              >
                {{ pastille(g.envoisNonVus()) }}
              </span>
            }
          </a>
        }
      </nav>
    }
    @if (sousTitre()) {
      <p class="w-discret">{{ sousTitre() }}</p>
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
      gap: var(--e3);
      margin-bottom: var(--e4);
    }
    p {
      order: -1;
      margin-top: -8px;
      text-align: center;
      text-wrap: balance;
    }
    @media (min-width: 768px) {
      p {
        text-align: left;
      }
      nav {
        max-width: 520px;
      }
    }
    /* La phrase est à côté des onglets : rien ne bouge quand elle s'efface. */
    @media (min-width: 1025px) {
      :host {
        display: grid;
        grid-template-columns: repeat(2, minmax(0, 1fr));
        align-items: center;
        gap: var(--e5);
      }
      nav {
        max-width: none;
      }
      p {
        order: 0;
        margin: 0;
      }
    }
  `,
})
export class OngletsMessages {
  protected readonly g = inject(EspaceGestion);

  /**
   * Required: both the highlighted link and the position of the pill marker are derived from it.
   */
  readonly actif = input.required<OngletMessages>();
  readonly sousTitre = input('');

  /**
   * The first two tabs share one page and differ by the query parameter alone, so the value 'auto'
   * must stay the one that page looks for. The literal types kept by "as const" let the template
   * compare each key with the open tab.
   */
  protected readonly onglets = [
    { cle: 'envoyer', nom: 'Envoyer', icone: 'send', page: '/g/rappels', requete: {} },
    {
      cle: 'auto',
      nom: 'Automatique',
      icone: 'clock',
      page: '/g/rappels',
      requete: { onglet: 'auto' },
    },
    { cle: 'envoyes', nom: 'Envoyés', icone: 'message', page: '/g/messages', requete: {} },
  ] as const;
  /**
   * Zero-based position handed to the style sheet as --i: 'auto' gives 1. The --n: 3 written in
   * the template has to follow the length of the list above.
   */
  protected readonly rang = computed(() =>
    this.onglets.findIndex(({ cle }) => cle === this.actif()),
  );
  /**
   * A template can only reach members of its class, so the imported function is exposed here.
   */
  protected readonly pastille = pastilleNombre;
}
