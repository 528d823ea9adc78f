/*
 * Types each sample into a mounted field through an input event, then checks both the number that
 * reaches the bound signal and the text the field shows once regrouped.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Montant } from './montant';

@Component({ imports: [Montant], template: `<input wMontant [(value)]="somme" />` })
class Ecran {
  readonly somme = signal(0);
}

it.each([
  ['12450000', 12_450_000, '12 450 000'],
  ['7.000', 7000, '7 000'],
  ['5 000,00 FCFA', 5000, '5 000'],
  ['5000.50', 5000, '5 000'],
  ['', 0, ''],
])('« %s » vaut %s', (tape, vaut, montre) => {
  const ecran = TestBed.createComponent(Ecran);
  ecran.detectChanges();
  const champ = (ecran.nativeElement as HTMLElement).querySelector('input')!;
  champ.value = tape;
  champ.dispatchEvent(new Event('input'));
  ecran.detectChanges();
  // Non-breaking spaces become plain ones first, so the expected texts can use ordinary spaces.
  expect([ecran.componentInstance.somme(), champ.value.replaceAll('\u00a0', ' ')]).toEqual([
    vaut,
    montre,
  ]);
});
