import { Location } from '@angular/common';
import {
  ChangeDetectionStrategy,
  Component,
  DestroyRef,
  computed,
  inject,
  signal,
} from '@angular/core';
import { Title } from '@angular/platform-browser';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/stockage';
import { Icone } from '@commun/kit/icone';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { cleReinitValide } from '../../partage/depart';
import { HaloOr } from '../../plateforme/halo';
import { AccesCadre } from '../cadre-acces';
import { ChangementMdp, type CompteOubli, MDP_OUBLIE, lireCompte } from '../changement-mdp';
import { MdpChange } from '../mdp-change';
import { NouveauMdp } from '../nouveau-mdp';

const LIEN_FAUX = "Ce lien n'est pas valable : demandez-en un nouveau.";

/** La page d'un lien personnel : choisir son premier mot de passe, ou un nouveau. */
@Component({
  selector: 'w-reinit',
  imports: [AccesCadre, HaloOr, Icone, MdpChange, NouveauMdp, RouterLink],
  templateUrl: './reinit.html',
  styles: '.ac-msg { margin-top: 16px; }',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class Reinit {
  private readonly k = inject(ClientDonnees);
  private readonly titrePage = inject(Title);
  private readonly vie = inject(DestroyRef);
  protected readonly changement = new ChangementMdp();

  private readonly cle = inject(ActivatedRoute).snapshot.paramMap.get('cle') ?? '';
  /** Absent tant que le serveur regarde le lien, `null` si le lien ne vaut plus rien. */
  protected readonly compte = signal<CompteOubli | null | undefined>(undefined);
  /** Le lien sert à choisir un premier mot de passe. */
  protected readonly activation = signal(false);
  protected readonly erreurLien = signal('');

  protected readonly titre = computed(() => {
    if (this.compte() === null) return 'Lien expiré ou déjà utilisé';
    return this.activation() ? 'Créez votre mot de passe' : 'Nouveau mot de passe';
  });

  constructor() {
    // La clé ne reste ni dans l'adresse ni dans l'historique, que d'autres peuvent lire.
    inject(Location).replaceState('/reinit');
    void this.verifier();
  }

  private async verifier(): Promise<void> {
    if (!cleReinitValide(this.cle)) return this.refuser(LIEN_FAUX);
    try {
      const recu = await this.k.appel('POST', MDP_OUBLIE, { action: 'verifier', jeton: this.cle });
      // Le titre serait celui d'une autre page.
      if (this.vie.destroyed) return;
      this.activation.set(recu['activation'] === true);
      if (this.activation()) this.titrePage.setTitle(`Créez votre mot de passe — ${NOM_PRODUIT}`);
      this.compte.set(lireCompte(recu));
    } catch (cause) {
      this.refuser(texteErreurAppel(cause));
    }
  }

  private refuser(raison: string): void {
    this.erreurLien.set(raison);
    this.compte.set(null);
  }

  protected enregistrer(mdp: string, formulaire: NouveauMdp): void {
    const identifiant = this.compte()?.identifiant ?? '';
    void this.changement.changer(this.cle, mdp, formulaire, { code: '', identifiant });
  }
}
