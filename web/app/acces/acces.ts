import { Injectable, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';

/** Champs qu'un autre écran demande à la page de connexion de montrer remplis. */
export interface PrefillConnexion {
  code: string;
  identifiant: string;
  mdp?: string;
  auto?: boolean;
  message?: string;
}

/** Mémoire de la connexion, partagée entre les écrans d'accès et les gardes. */
@Injectable({ providedIn: 'root' })
export class Acces {
  private readonly w = inject(ClientDonnees);
  readonly prefill = signal<PrefillConnexion | null>(null);
  private readonly provisoires = new Map<string, boolean>();

  /** Le compte a-t-il encore un mot de passe provisoire ? Sans réponse du serveur, non. */
  async estProvisoire(): Promise<boolean> {
    const uid = this.w.session()?.uid;
    if (!uid) return false;
    const connu = this.provisoires.get(uid);
    if (connu !== undefined) return connu;
    try {
      const { profil } = await this.w.moi();
      const provisoire = profil?.['mdpProvisoire'] === true;
      this.provisoires.set(uid, provisoire);
      return provisoire;
    } catch {
      return false;
    }
  }

  /** Le mot de passe vient d'être choisi : les gardes laissent entrer. */
  marquerChoisi(uid: string): void {
    this.provisoires.set(uid, false);
  }
}
