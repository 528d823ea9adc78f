import { Component, ElementRef, input, output, viewChild } from '@angular/core';
import { EnVue } from '../partage/en-vue';
import { HaloOr } from '../plateforme/halo';
import type { CodeRecu } from './code-recu';

/** Le champ d'un code reçu et ses boutons, dans le cadre des pages publiques. */
@Component({
  selector: 'w-saisie-code',
  imports: [EnVue, HaloOr],
  templateUrl: './saisie-code.html',
  styleUrl: './saisie-code.css',
})
export class SaisieCode {
  readonly recu = input.required<CodeRecu>();
  /** Id du champ. */
  readonly ident = input.required<string>();
  readonly libelle = input('Code à 6 chiffres');
  /** Bouton qui revient au numéro ou à l'adresse. */
  readonly libChanger = input('Changer de numéro');
  /** Un appel est en cours. */
  readonly envoi = input(false);
  /** La vérification anti-robot n'a pas encore donné de jeton : aucun nouveau code ne peut partir. */
  readonly verification = input(false);

  /** Six chiffres viennent d'être tapés, ou la personne demande de les vérifier. */
  readonly valider = output<void>();
  readonly renvoyer = output<void>();
  readonly changer = output<void>();

  private readonly champ = viewChild.required<ElementRef<HTMLInputElement>>('champ');

  protected saisirOtp(): void {
    const champ = this.champ().nativeElement;
    const aVerifier = this.recu().saisir(champ.value);
    const chiffres = this.recu().codeSaisi();
    if (champ.value !== chiffres) champ.value = chiffres;
    if (aVerifier) this.valider.emit();
  }
}
