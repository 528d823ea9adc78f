/*
 * Lists the group's commissions and highlights those the member belongs to. Two followed lists,
 * commissions and members, are merged by `listeTiree` into the rows that the template shows
 * through `w-suivi`. A deactivated member gets a message instead, and the commissions are then not
 * listened to at all.
 */
import { Component, computed, inject } from '@angular/core';
import { listeTiree } from '@commun/donnees/listes-suivies';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { suivreCommissions } from './commissions-suivies';
import { commissionsVuesPar } from './lignes-commissions';

/** Les commissions du groupe, et ce que le membre y fait. */
@Component({
  selector: 'w-commissions-membre',
  imports: [EnteteMembre, Icone, Suivi],
  template: `
    <w-entete-membre titre="Commissions" />
    <div class="w-page">
      @if (desactive()) {
        <div class="w-vide">
          Votre compte est désactivé : les commissions du groupe ne sont plus visibles.
        </div>
      } @else {
        <w-suivi [liste]="lignes" vide="Aucune commission dans ce groupe pour le moment.">
          <ul>
            @for (l of lignes.docs(); track l.id) {
              <li class="w-carte" [class.mienne]="l.monRole">
                <span class="ti or"><w-icone nom="tag" [taille]="20" /></span>
                <div>
                  <b>{{ l.nom }}</b>
                  @if (l.monRole) {
                    <span class="w-etiquette vert">{{ l.monRole }}</span>
                  }
                  <p class="w-discret w-fil">
                    <span>Responsable : {{ l.responsable || '—' }}</span
                    ><span><i>·</i>Adjoint : {{ l.adjoint || '—' }}</span
                    ><span><i>·</i>{{ pluriel(l.nb, 'membre') }}</span>
                  </p>
                </div>
              </li>
            }
          </ul>
        </w-suivi>
      }
    </div>
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(min(100%, 400px), 1fr));
      gap: var(--e3);
    }
    li {
      display: flex;
      gap: var(--e3);
    }
    .mienne {
      border-color: var(--btn-or-bord);
    }
    .ti {
      width: 40px;
      height: 40px;
      border-radius: 13px;
    }
    li > div {
      min-width: 0;
    }
    b {
      margin-right: var(--e2);
    }
  `,
})
export class CommissionsMembre {
  private readonly e = inject(EspaceMembre);
  /**
   * Only an explicit `false` deactivates. While the member is still loading this stays false, so
   * the page shows the list and its loading state rather than the deactivation message.
   */
  protected readonly desactive = computed(() => this.e.membre()?.actif === false);
  /**
   * Three answers matter to `suivreCommissions`: `undefined` while the member is unknown keeps the
   * list loading, `false` for no member or a deactivated one stops the listening, `true` starts
   * it. Turning `undefined` into `false` would lose the difference between waiting and having
   * nothing to ask for.
   */
  private readonly commissions = suivreCommissions(() => {
    const membre = this.e.membre();
    return membre === undefined ? undefined : !!membre && !this.desactive();
  });

  /**
   * The member list is needed as well, since the names of those in charge and the head count come
   * from the members, not from the commissions.
   */
  protected readonly lignes = listeTiree(
    [this.commissions, this.e.listes.membres],
    (commissions, membres) => {
      // Without a member there is no one to build the rows for, so the list is empty.
      const moi = this.e.membre();
      return moi ? commissionsVuesPar(moi, commissions, membres) : [];
    },
  );
  /**
   * A template only sees members of its class, so the imported function is exposed here.
   */
  protected readonly pluriel = pluriel;
}
