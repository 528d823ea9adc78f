/*
 * Builds the rows of the groups menu from two sources: those the host passes in `siennes`, and
 * those `MesGroupes` loads for the person's other accounts. `cibles` pairs each row with the
 * account and group it opens, and `lignes` adds the main-group mark for display. The list
 * component gives back only a key, which `cible` resolves to that pair. A row of the open account
 * is handed to the host through `ouvrir`, while another account's row starts an account switch.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { MesGroupes } from '../partage/mes-groupes';
import { ListeGroupes, type LigneGroupe } from './liste-groupes';

/** Un groupe du compte ouvert, que son espace connaît déjà. */
export type LigneSienne = Omit<LigneGroupe, 'relie' | 'principal'> & { groupeId: string };

/**
 * La liste des groupes dans le menu d'un espace : ceux du compte ouvert, donnés par l'espace, puis
 * ceux des autres comptes de la personne, qu'elle ouvre d'ici.
 */
@Component({
  selector: 'w-groupes-du-menu',
  imports: [ListeGroupes],
  template: `
    <w-liste-groupes
      [lignes]="lignes()"
      [complete]="!!groupes.liste()"
      [lienCreer]="groupes.attendus() ? null : lienCreer()"
      [lienRejoindre]="groupes.attendus() ? '' : lienRejoindre()"
      (choisir)="choisir($event)"
      (principalChoisi)="definirPrincipal($event)"
    />
    @if (groupes.attendus()) {
      <p class="w-chargement" role="status">Chargement de vos autres groupes…</p>
    } @else if (groupes.erreur()) {
      <div class="w-note rouge" role="alert">
        <div>{{ groupes.erreur() }}</div>
        @if (!groupes.liste()) {
          <button type="button" class="w-btn" (click)="groupes.charger()">Réessayer</button>
        }
      </div>
    }
  `,
  styles: `
    .w-note {
      margin-top: var(--e3);
    }
  `,
})
export class GroupesDuMenu {
  private readonly k = inject(ClientDonnees);
  protected readonly groupes = inject(MesGroupes);

  readonly siennes = input.required<readonly LigneSienne[]>();
  readonly lienCreer = input<string | null>(null);
  readonly lienRejoindre = input('');
  /** Un groupe du compte ouvert vient d'être touché. */
  readonly ouvrir = output<string>();

  /**
   * Raised during an account switch: the other accounts' rows turn inactive and `choisir` ignores
   * further touches.
   */
  private readonly bascule = signal(false);

  /** Chaque ligne, avec le compte et le groupe qu'elle ouvre. */
  private readonly cibles = computed(() => {
    const uid = this.k.session()?.uid ?? '';
    // Stays false until the list has loaded, then applies to all rows of the open account alike.
    const relie = !!this.groupes.liste()?.some((groupe) => groupe.ici && groupe.rejoint);
    const siennes = this.siennes().map(({ groupeId, ...ligne }) => {
      return { uid, groupeId, ligne: { ...ligne, relie } };
    });
    const autres = this.groupes.autres().map((groupe) => {
      const { uid, groupeId, logo, accent, code, role, roleNom, etat, rejoint } = groupe;
      // A group `x` of account `u2` gets the key `u:u2|x`. The `u:` prefix is what `choisir`
      // tests, and the account in the key keeps apart two accounts of the same group.
      const ligne: LigneGroupe = {
        cle: `u:${uid}|${groupeId}`,
        nom: groupe.groupeNom,
        logo,
        accent,
        code,
        poste: role !== 'membre',
        relie: rejoint,
        role: roleNom + (etat === 'desactive' ? ' · désactivé' : ''),
        inactif: etat === 'quitte' || this.bascule(),
      };
      return { uid, groupeId, ligne };
    });
    return [...siennes, ...autres];
  });
  protected readonly lignes = computed(() => {
    const principal = this.groupes.principal();
    return this.cibles().map(({ uid, groupeId, ligne }): LigneGroupe => {
      // Both account and group must match, since two accounts can belong to one group. Without a
      // known main group, `principal?.uid` is undefined and no row matches.
      const estPrincipal = principal?.uid === uid && principal.groupeId === groupeId;
      return { ...ligne, principal: estPrincipal };
    });
  });

  constructor() {
    // Not awaited: the rows of `siennes` show at once, whatever the server does.
    void this.groupes.charger();
  }

  protected async choisir(cle: string): Promise<void> {
    const cible = this.cible(cle);
    if (!cible || this.bascule()) return;
    if (!cle.startsWith('u:')) {
      this.ouvrir.emit(cible.groupeId);
      return;
    }
    // Lowered again only on failure; after a successful call the rows stay blocked.
    this.bascule.set(true);
    try {
      await this.groupes.basculer(cible.uid, '/', cible.groupeId);
    } catch (cause) {
      this.groupes.erreur.set(texteErreurAppel(cause, 'Ouverture impossible'));
      this.bascule.set(false);
    }
  }

  protected async definirPrincipal(cle: string): Promise<void> {
    const cible = this.cible(cle);
    if (!cible) return;
    try {
      await this.groupes.definirPrincipal(cible.uid, cible.groupeId);
      // Removes the message left by an earlier failure.
      this.groupes.erreur.set('');
    } catch (cause) {
      // Reloads first and writes the message after, so that nothing the reload does to `erreur`
      // can hide the refusal.
      await this.groupes.charger();
      this.groupes.erreur.set(texteErreurAppel(cause, 'Groupe principal non enregistré'));
    }
  }

  private cible(cle: string) {
    // Searches `cibles` rather than `lignes`, which no longer carries the account and group. A key
    // whose row has since disappeared gives undefined, and both callers then stop.
    return this.cibles().find(({ ligne }) => ligne.cle === cle);
  }
}
