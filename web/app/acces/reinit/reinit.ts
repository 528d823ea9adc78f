import { Location } from '@angular/common';
import { Component, computed, effect, inject, input, signal, untracked } from '@angular/core';
import { Title } from '@angular/platform-browser';
import { RouterLink } from '@angular/router';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import type { CompteOubli } from '@commun/regles/acces/actions';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Icone } from '@commun/kit/icone';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { cleReinitValide } from '../../partage/depart';
import { HaloOr } from '../../plateforme/halo';
import { AccesCadre } from '../cadre-acces';
import { ChangementMdp, lireCompte } from '../changement-mdp';
import { MdpChange } from '../mdp-change';
import { NouveauMdp } from '../nouveau-mdp';

const LIEN_FAUX = "Ce lien n'est pas valable : demandez-en un nouveau.";
const JAMAIS_ENTRE =
  'Vous pouvez quand même entrer : recevez un code sur WhatsApp, puis choisissez votre mot de passe.';
const CREATION = 'Créez votre mot de passe';
const CHANGEMENT = 'Nouveau mot de passe';

/** La page d'un lien personnel : choisir son premier mot de passe, ou un nouveau. */
@Component({
  selector: 'w-reinit',
  imports: [AccesCadre, HaloOr, Icone, MdpChange, NouveauMdp, RouterLink],
  templateUrl: './reinit.html',
  styles: '.ac-msg { margin-top: 16px; }',
})
export class Reinit {
  private readonly serveur = inject(FonctionsServeur);
  protected readonly changement = new ChangementMdp();

  /** La clé du lien ; absente dès que la page l'a retirée de son adresse. */
  readonly cle = input<string>();
  /** La clé du dernier lien ouvert. */
  private jeton = '';
  /** Absent tant que le serveur regarde le lien, `null` si le lien ne vaut plus rien. */
  protected readonly compte = signal<CompteOubli | null | undefined>(undefined);
  /** Le lien sert à choisir un premier mot de passe. */
  protected readonly activation = signal(false);
  protected readonly erreurLien = signal('');
  /** Le lien est peut-être bon : sa clé n'est plus que dans cette page. */
  protected readonly sansReponse = signal(false);
  /** Le lien est mort, et la personne n'est jamais entrée : le matricule de son groupe, sinon rien. */
  protected readonly groupe = signal('');

  protected readonly titre = computed(() => {
    if (this.compte() === null && !this.sansReponse()) return 'Lien expiré ou déjà utilisé';
    return this.activation() ? CREATION : CHANGEMENT;
  });

  constructor() {
    const [adresse, titrePage] = [inject(Location), inject(Title)];
    // L'application installée peut donner un second lien à la page ouverte.
    effect(() => {
      const cle = this.cle();
      if (cle === undefined) return;
      // La clé ne reste ni dans l'adresse ni dans l'historique, que d'autres peuvent lire.
      adresse.replaceState('/reinit');
      untracked(() => void this.verifier(cle));
    });
    effect(() => {
      const titre = this.activation() ? CREATION : CHANGEMENT;
      titrePage.setTitle(`${titre} — ${NOM_PRODUIT}`);
    });
  }

  private async verifier(cle: string): Promise<void> {
    this.jeton = cle;
    this.changement.recommencer();
    this.compte.set(undefined);
    this.activation.set(false);
    this.sansReponse.set(false);
    if (!cleReinitValide(cle)) return this.refuser(LIEN_FAUX);
    try {
      const recu = await this.serveur.lire('mdp-oublie', 'verifier', { jeton: cle });
      // Un autre lien s'est ouvert : le compte de celui-ci ne doit pas prendre sa place.
      if (cle !== this.jeton) return;
      this.activation.set(recu.activation === true);
      this.compte.set(lireCompte(recu));
    } catch (cause) {
      const { code } = enErreurApi(cause);
      const groupe = code === 'cle-perimee' ? await this.groupeDe(cle) : '';
      if (cle !== this.jeton) return;
      this.sansReponse.set(code === 'reseau');
      this.refuser(groupe ? JAMAIS_ENTRE : texteErreurAppel(cause), groupe);
    }
  }

  protected reessayer(): void {
    void this.verifier(this.jeton);
  }

  private async groupeDe(jeton: string): Promise<string> {
    try {
      return (await this.serveur.lire('mdp-oublie', 'groupe-du-lien', { jeton })).code ?? '';
    } catch {
      // « Mot de passe oublié » reste proposé.
      return '';
    }
  }

  private refuser(raison: string, groupe = ''): void {
    this.erreurLien.set(raison);
    this.groupe.set(groupe);
    this.compte.set(null);
  }

  protected enregistrer(mdp: string, formulaire: NouveauMdp): void {
    const identifiant = this.compte()?.identifiant ?? '';
    void this.changement.changer(this.jeton, mdp, formulaire, { code: '', identifiant });
  }
}
