/*
 * Checks whether a notice stays on screen when another modal layer opens over it. A small host
 * component puts the banner beside two conditional modals, and the two cases differ in whether the
 * notice carries a button or only a sentence.
 */
import { Component, inject, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { AvisCourant } from '@commun/kit/avis';
import { Modale } from '@commun/kit/modale';
import { BandeauPlateforme } from './bandeau-plateforme';

@Component({
  imports: [BandeauPlateforme, Modale],
  template: `
    <w-bandeau-plateforme [verrouille]="false" />
    @if (volet()) {
      <div role="dialog" wModale><button>Fermer</button></div>
    }
    @if (question()) {
      <div role="alertdialog" wModale><button>Oui</button></div>
    }
  `,
})
class Ecran {
  readonly avis = inject(AvisCourant);
  readonly volet = signal(false);
  readonly question = signal(false);
}

it.each([
  {
    quoi: 'un bouton',
    options: { geste: { nom: 'Prévenir', faire: () => undefined } },
    reste: false,
  },
  { quoi: 'une phrase', options: { duree: 5_000 }, reste: true },
])(
  '$quoi, et une question s’ouvre par-dessus : l’avis reste, $reste',
  async ({ options, reste }) => {
    const ecran = TestBed.createComponent(Ecran);
    await ecran.whenStable();
    // The fake clock comes before the notice, so that the banner's interval is created on it and
    // can be advanced by hand.
    vi.useFakeTimers();
    onTestFinished(() => {
      ecran.destroy();
      vi.useRealTimers();
    });
    const { avis, volet, question } = ecran.componentInstance;
    const montrer = () => {
      ecran.detectChanges();
      // 600 ms lets the banner's 250 ms watch tick twice, yet stays well under the 5 000 ms given
      // to the plain sentence.
      vi.advanceTimersByTime(600);
      return !!avis.avis();
    };
    // Le volet dont il parle s'ouvre avec lui.
    avis.succes('Événement modifié', options);
    volet.set(true);
    expect(montrer()).toBe(true);
    question.set(true);
    expect(montrer()).toBe(reste);
  },
);
