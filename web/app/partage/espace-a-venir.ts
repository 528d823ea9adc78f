/*
 * Wraps the child routes in an account bar with the group name, sound choice, security and
 * sign-out, and runs the entry steps of the session when it is created. The session supplies both
 * the group document to listen to and the role that picks the entry path. Effects then copy the
 * group name into the lock and lead to /connexion when the account is no longer connected.
 */
import { ChangeDetectionStrategy, Component, computed, effect, inject } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Icone } from '@commun/kit/icone';
import type { Groupe } from '@commun/regles/enregistrements';
import { MesGroupes } from '../acces/groupes/mes-groupes';
import { Sons } from '../plateforme/sons/sons';
import { VeilleCompte } from '../verrou/compte/veille-compte';
import { Verrou } from '../verrou/verrou';

const estResponsable = (role: unknown): boolean => role === 'admin' || role === 'tresorier';

/** Tient la place des deux espaces : l'entrée, la sortie et la sécurité y sont déjà celles qu'ils auront. */
@Component({
  selector: 'w-espace-a-venir',
  imports: [Icone, RouterOutlet],
  template: `
    <nav class="w-page" aria-label="Compte">
      <b>{{ groupe()?.nom }}</b>
      <button
        type="button"
        class="w-rond"
        [attr.aria-label]="libelleSon() + ' — choisir'"
        [title]="libelleSon()"
        (click)="son.ouvrir()"
      >
        <w-icone [nom]="son.actif() ? 'volume' : 'volume-off'" />
      </button>
      <button type="button" class="lien-btn" (click)="verrou.ouvrirSecurite()">Sécurité</button>
      <button type="button" class="lien-btn" (click)="verrou.quitter()">Se déconnecter</button>
    </nav>
    <router-outlet />
  `,
  styles: `
    nav {
      display: flex;
      flex-wrap: wrap;
      align-items: center;
      padding-top: var(--e4);
    }
    b {
      flex: 1 1 15em;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EspaceAVenir {
  protected readonly verrou = inject(Verrou);
  protected readonly son = inject(Sons);
  private readonly k = inject(ClientDonnees);

  /**
   * Null while the session has no group, so readers of groupe() must accept an empty value.
   */
  protected readonly groupe = this.k.ecouterDocSelon<Groupe>(() => {
    const id = this.k.session()?.groupeId;
    return id ? { collection: 'groupes', id } : null;
  });

  protected readonly libelleSon = computed(
    () => `Son des clics : ${this.son.actif() ? this.son.nomDuSon() : 'coupé'}`,
  );

  constructor() {
    const routeur = inject(Router);
    effect(() => this.verrou.groupeNom.set(this.groupe()?.nom ?? ''));
    effect(() => {
      if (!this.k.connecte()) void routeur.navigateByUrl('/connexion');
    });
    inject(VeilleCompte).demarrer();
    // Read once, outside any effect: a role that changes later does not replay the entry while
    // this instance lives.
    const role = this.k.session()?.role;
    if (role === 'membre') this.verrou.entreeMembre();
    // A membre goes through both tests: entreeMembre above, then the else branch, which looks for
    // another group where they are admin or tresorier.
    if (estResponsable(role)) this.verrou.entreeGestion();
    else {
      // Injected before the promise, because inject() throws once the constructor has returned.
      const groupes = inject(MesGroupes);
      void groupes.charger().then(() => {
        const gere = groupes.autres().some((groupe) => estResponsable(groupe.role));
        this.verrou.noterLienResponsable(gere);
      });
    }
  }
}
