import {
  Component,
  ElementRef,
  computed,
  effect,
  input,
  untracked,
  viewChild,
} from '@angular/core';
import { Tel } from '@commun/kit/champ-tel';
import { Icone } from '@commun/kit/icone';
import { IdConnexion } from '@commun/kit/id-connexion';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { Valeur } from '@commun/kit/directives/valeur';
import { saisirCodeGroupe } from '../acces/saisir-code-groupe';
import { LienGroupe, type PersonneLiee } from './lien-groupe';
import { PreuveLien } from './preuve-lien';

/** Relie au compte ouvert celui que la même personne a dans un autre groupe. */
@Component({
  selector: 'w-rejoindre-groupe',
  imports: [ChampMdp, Icone, IdConnexion, PreuveLien, Tel, Valeur, VoirMdp],
  templateUrl: './rejoindre-groupe.html',
  styleUrl: './rejoindre-groupe.css',
})
export class RejoindreGroupe {
  /** La personne reliée pour qui l'on agit ; personne : pour soi. */
  readonly pour = input<PersonneLiee | null>(null);

  protected readonly l = new LienGroupe(this.pour);
  protected readonly champIdentifiant = computed(() => {
    const possessif = this.pour() ? 'Son' : 'Votre';
    return `${possessif} ${this.l.parEmail() ? 'e-mail' : 'numéro de téléphone'} dans ce groupe`;
  });
  private readonly suite = viewChild<ElementRef<HTMLElement>>('suite');

  constructor() {
    // Une autre personne : rien de ce qui a été tapé pour la précédente ne la concerne.
    let qui = untracked(this.pour)?.uid ?? '';
    effect(() => {
      const uid = this.pour()?.uid ?? '';
      if (uid === qui) return;
      qui = uid;
      untracked(() => this.l.recommencer());
    });
    // Le bouton touché part avec son étape : le focus va à ce qui la remplace.
    effect(() => this.suite()?.nativeElement.focus({ preventScroll: true }));
  }

  protected saisirCode(champ: HTMLInputElement): void {
    this.l.code.set(saisirCodeGroupe(champ, this.l.code()));
  }

  protected soumettre(): void {
    const etape = this.l.etape();
    if (etape === 'situer') void this.l.situer();
    else if (etape === 'code') void this.l.recevoirCode();
    else void this.l.envoyer();
  }
}
