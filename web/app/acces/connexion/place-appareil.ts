import { DestroyRef, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import {
  type GroupeAppareil,
  type IdentiteAppareil,
  MAX_APPAREILS,
  autresAppareils,
  doubleARemplacer,
} from '@commun/regles/acces/appareils';
import { enFiches } from '@commun/regles/documents';

/** Un compte n'est ouvert que sur quelques appareils : le nouveau attend qu'une place se libère. */
export class PlaceAppareil {
  private readonly k = inject(ClientDonnees);
  private readonly vie = inject(DestroyRef);
  private readonly _limite = signal<GroupeAppareil[] | null>(null);
  /** Les appareils parmi lesquels la personne doit choisir. */
  readonly limite = this._limite.asReadonly();
  private repondre: ((oui: boolean) => void) | undefined;

  constructor() {
    // Quitter la page, c'est renoncer : la session ne doit pas rester ouverte sur un appareil de trop.
    this.vie.onDestroy(() => this.finLimite(false));
  }

  /** Vrai quand la connexion peut continuer ici. Ce qui ne se lit pas n'empêche personne d'entrer. */
  async placePourAppareil(uid: string): Promise<boolean> {
    let autres: GroupeAppareil[];
    let moi: IdentiteAppareil;
    try {
      const [docs, identite] = await Promise.all([
        this.k.requete({ collection: 'sessions', filtres: [['uid', '==', uid]] }),
        this.k.moiAppareil(),
      ]);
      moi = identite;
      autres = autresAppareils(enFiches(docs), moi);
    } catch {
      return true;
    }
    if (autres.length < MAX_APPAREILS) return true;
    const ancien = doubleARemplacer(autres, moi);
    if (ancien && (await this.deconnecter(ancien))) return true;
    if (this.vie.destroyed) return false;
    return new Promise((repondre) => {
      this.repondre = repondre;
      this._limite.set(autres);
    });
  }

  finLimite(oui: boolean): void {
    this._limite.set(null);
    this.repondre?.(oui);
    this.repondre = undefined;
  }

  private async deconnecter({ ids }: GroupeAppareil): Promise<boolean> {
    try {
      await Promise.all(ids.map((id) => this.k.revoquerSession(id)));
      return true;
    } catch {
      return false;
    }
  }
}
