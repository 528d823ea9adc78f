import { ChangeDetectionStrategy, Component, effect, inject } from '@angular/core';
import { Router, RouterOutlet } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Groupe } from '@commun/regles/enregistrements';
import { MesGroupes } from '../acces/groupes/mes-groupes';
import { VeilleCompte } from '../verrou/compte/veille-compte';
import { Verrou } from '../verrou/verrou';

const estResponsable = (role: unknown): boolean => role === 'admin' || role === 'tresorier';

/** Tient la place des deux espaces : l'entrée, la sortie et la sécurité y sont déjà celles qu'ils auront. */
@Component({
  selector: 'w-espace-a-venir',
  imports: [RouterOutlet],
  template: `
    <nav class="w-page" aria-label="Compte">
      <b>{{ groupe()?.nom }}</b>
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
      flex: 1;
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class EspaceAVenir {
  protected readonly verrou = inject(Verrou);
  private readonly k = inject(ClientDonnees);

  protected readonly groupe = this.k.ecouterDocSelon<Groupe>(() => {
    const id = this.k.session()?.groupeId;
    return id ? { collection: 'groupes', id } : null;
  });

  constructor() {
    const routeur = inject(Router);
    effect(() => this.verrou.groupeNom.set(this.groupe()?.nom ?? ''));
    effect(() => {
      if (!this.k.connecte()) void routeur.navigateByUrl('/connexion');
    });
    inject(VeilleCompte).demarrer();
    const role = this.k.session()?.role;
    if (role === 'membre') this.verrou.entreeMembre();
    if (estResponsable(role)) this.verrou.entreeGestion();
    else {
      const groupes = inject(MesGroupes);
      void groupes.charger().then(() => {
        const gere = groupes.autres().some((groupe) => estResponsable(groupe.role));
        this.verrou.noterLienResponsable(gere);
      });
    }
  }
}
