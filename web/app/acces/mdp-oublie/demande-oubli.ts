/*
 * Edits an IdentiteOubli that the parent owns, so what was typed outlives this form. `envoyer`
 * carries no value, because the parent reads the identity from that same object.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { Choix } from '@commun/kit/directives/choix';
import { Fleches } from '@commun/kit/directives/fleches';
import { Valeur } from '@commun/kit/directives/valeur';
import { EnVue } from '../../partage/en-vue';
import { HaloOr } from '../../plateforme/halo';
import { LigneTel } from '../ligne-tel';
import { saisirCodeGroupe } from '../saisir-code-groupe';
import type { IdentiteOubli } from './identite-oubli';

/** Le formulaire où la personne dit son groupe, et son e-mail ou son numéro. */
@Component({
  selector: 'w-demande-oubli',
  imports: [Choix, EnVue, Fleches, HaloOr, LigneTel, Valeur],
  templateUrl: './demande-oubli.html',
  styleUrl: './demande-oubli.css',
})
export class DemandeOubli {
  protected readonly textes = inject(TextesApp);

  readonly qui = input.required<IdentiteOubli>();
  /** La demande peut partir : le bouton se montre. */
  readonly pret = input(false);
  readonly eteint = input(false);
  readonly bouton = input('');
  readonly envoyer = output<void>();

  /**
   * A first connection is tested before the chosen field: it gives `oubli.info-premiere` even
   * though `par` is then 'tel'.
   */
  protected readonly info = computed(() => {
    const { premiere, par } = this.qui();
    if (premiere) return 'oubli.info-premiere';
    return par() === 'email' ? 'oubli.info-code' : 'oubli.info-gerant';
  });

  /**
   * Setting the code changes `saisie`, which restarts the account check outside a first
   * connection.
   */
  protected saisirCode(champ: HTMLInputElement): void {
    const { code } = this.qui();
    code.set(saisirCodeGroupe(champ, code()));
  }

  /**
   * The message is cleared by hand because, on a first connection, changing a field does not clear
   * it.
   */
  protected choisirPar(par: 'email' | 'tel'): void {
    this.qui().par.set(par);
    this.qui().message.set(null);
  }
}
