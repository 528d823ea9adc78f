/*
 * Presents the step where a received code is typed and the account it opens is recognised. The
 * component keeps no state of its own: code and proof live in the LienGroupe received as input,
 * and the summary is derived from its proof.
 */
import { Component, ElementRef, computed, effect, input, viewChild } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { IdConnexion } from '@commun/kit/id-connexion';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { Valeur } from '@commun/kit/directives/valeur';
import type { LienGroupe } from './lien-groupe';

/** Le code reçu, puis ce qu'il ouvre : la personne se reconnaît avant de confirmer. */
@Component({
  selector: 'w-preuve-lien',
  imports: [ChampMdp, Icone, IdConnexion, Valeur, VoirMdp],
  templateUrl: './preuve-lien.html',
  styleUrl: './preuve-lien.css',
})
export class PreuveLien {
  readonly l = input.required<LienGroupe>();

  /** Le compte trouvé, ligne par ligne ; le nom paraît toujours. */
  protected readonly resume = computed(() => {
    const resume = this.l().preuve()?.resume;
    if (!resume) return null;
    const { groupeNom = '', groupeCode = '', prenom = '', nom = '' } = resume;
    const lignes: [string, string | undefined][] = [
      ['Groupe', `${groupeNom} · ${groupeCode}`],
      ['Votre matricule', resume.matricule],
      ['Prénom et nom', `${prenom} ${nom}`.trim() || '—'],
      ['Téléphone', resume.tel],
      ['E-mail', resume.email],
      ['Rôle', resume.role],
    ];
    // Rows without a value are dropped, but the group row keeps its separator and the name row
    // falls back to a dash, so both stay.
    return lignes.filter(([, valeur]) => valeur);
  });
  private readonly suite = viewChild<ElementRef<HTMLElement>>('suite');

  constructor() {
    // The query is undefined until the element is rendered, so the effect runs again and focuses
    // it then.
    effect(() => this.suite()?.nativeElement.focus({ preventScroll: true }));
  }

  protected saisirSix(champ: HTMLInputElement): void {
    this.l().saisirSix(champ.value);
    // Writes back what was kept, so the field never shows rejected characters.
    champ.value = this.l().six();
  }
}
