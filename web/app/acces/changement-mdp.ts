import { DestroyRef, inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { CompteOubli } from '@commun/regles/acces/actions';
import type { SaisieConnexion } from '@commun/regles/acces/acces';
import { Acces, type PrefillConnexion } from '../partage/acces';
import type { NouveauMdp } from './nouveau-mdp';
import { PremierChoix } from './premier-choix';

/** Toute valeur reçue, en texte ; vide quand elle manque. */
export const enTexte = (valeur: unknown): string => (typeof valeur === 'string' ? valeur : '');

export function lireCompte(recu: Partial<CompteOubli>): CompteOubli {
  const [prenom, identifiant] = [enTexte(recu.prenom), enTexte(recu.identifiant)];
  return { prenom, identifiant, nom: enTexte(recu.nom), matricule: enTexte(recu.matricule) };
}

/** Pose le mot de passe choisi avec la clé d'un code ou d'un lien, puis connecte la personne. */
export class ChangementMdp {
  private readonly serveur = inject(FonctionsServeur);
  private readonly acces = inject(Acces);
  private readonly vie = inject(DestroyRef);

  private readonly action = new ActionEnCours();
  readonly envoi = this.action.enCours;
  /** Refus du serveur ; la clé reste bonne pour un autre mot de passe. */
  readonly erreur = this.action.erreur;
  /** Le mot de passe est changé, et la page encore là : de quoi remplir la connexion. */
  readonly fait = signal<PrefillConnexion | null>(null);
  /** C'est un premier choix, resté sans réponse, qui vaut : la personne vient d'en taper un autre. */
  readonly premierChoix = signal(false);
  private readonly premier = new PremierChoix<{ jeton: string; mdp: string }>();

  /** Un autre lien remplace celui-ci : ce que le serveur répond encore au premier ne se montre plus. */
  recommencer(): void {
    this.action.lacher();
    this.fait.set(null);
    this.premierChoix.set(false);
  }

  /** `connu` complète ce que le serveur ne répéterait pas. */
  async changer(
    jeton: string,
    mdp: string,
    formulaire: NouveauMdp,
    connu: SaisieConnexion,
  ): Promise<void> {
    if (!jeton) return;
    await this.action.faire(async (encore) => {
      const { recu, pris } = await this.premier.envoyer(
        { jeton, mdp },
        (choix) => this.serveur.agir('mdp-oublie', 'changer', choix),
        (cause, avant) => enErreurApi(cause).code === 'cle-perimee' && avant.jeton === jeton,
      );
      if (!encore() || this.vie.destroyed) return;
      formulaire.vider();
      const fait = {
        code: enTexte(recu.code) || connu.code,
        identifiant: enTexte(recu.identifiant) || connu.identifiant,
      };
      const complet = { ...fait, mdp: pris, auto: true };
      if (pris !== mdp) {
        // Entrer sans un mot lui ferait retenir le mauvais.
        this.premierChoix.set(true);
        this.fait.set(fait.code && fait.identifiant ? complet : fait);
        return;
      }
      // Le formulaire reste en envoi jusqu'à l'arrivée de la connexion, qui continue seule.
      if (fait.code && fait.identifiant) await this.acces.versConnexion(complet);
      this.fait.set(fait);
    });
  }

  seConnecter(): void {
    const fait = this.fait();
    if (fait) void this.acces.versConnexion(fait);
  }
}
