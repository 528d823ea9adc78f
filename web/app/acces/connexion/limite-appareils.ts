/*
 * Lets a person free a place on an account open on too many devices. Choosing a device revokes its
 * sessions, adds its key to the freed ones and so removes it from the list derived from the input,
 * which itself is left untouched. Once fewer devices than the maximum remain, the parent is told
 * that sign-in can go on.
 */
import { Component, DestroyRef, computed, inject, input, output, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { type GroupeAppareil, MAX_APPAREILS } from '@commun/regles/acces/appareils';
import { ligneAppareil } from '../../partage/ligne-appareil';

/** Le compte est ouvert sur assez d'appareils : en déconnecter un, ou renoncer. */
@Component({
  selector: 'w-limite-appareils',
  imports: [Fond, Icone, Modale],
  templateUrl: './limite-appareils.html',
  styleUrl: './limite-appareils.css',
})
export class LimiteAppareils {
  private readonly k = inject(ClientDonnees);
  private readonly vie = inject(DestroyRef);

  readonly liste = input.required<GroupeAppareil[]>();
  /** Vrai quand une place s'est libérée, faux quand la personne renonce. */
  readonly fini = output<boolean>();

  protected readonly max = MAX_APPAREILS;
  /** Son sujet : la clé de l'appareil. */
  protected readonly deconnexion = new ActionEnCours();
  private readonly liberes = signal<readonly string[]>([]);
  protected readonly restants = computed(() =>
    this.liste().filter(({ cle }) => !this.liberes().includes(cle)),
  );
  /**
   * The extra one makes room for the device signing in: with a maximum of 3 and 4 devices left, 4
   * - 3 + 1 = 2 must go. The result never falls below 1.
   */
  protected readonly aLiberer = computed(() =>
    Math.max(1, this.restants().length - MAX_APPAREILS + 1),
  );
  protected readonly lignes = computed(() =>
    this.restants().map((groupe) => ligneAppareil(groupe)),
  );

  protected async liberer({ cle, ids }: GroupeAppareil): Promise<void> {
    // A device can hold several sessions, and its place is free only once all of them are revoked;
    // one rejection fails the whole batch.
    const revoquer = () => Promise.all(ids.map((id) => this.k.revoquerSession(id)));
    if (!(await this.deconnexion.faire(revoquer, undefined, cle))) return;
    this.liberes.update((cles) => [...cles, cle]);
    // `restants` already reflects the key just added, since computed signals refresh on read. The
    // destroyed check matters because the revocation may outlast the component.
    if (this.restants().length < MAX_APPAREILS && !this.vie.destroyed) this.fini.emit(true);
  }
}
