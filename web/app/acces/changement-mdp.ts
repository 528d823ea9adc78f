import { DestroyRef, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { texteErreurAppel } from '@commun/donnees/stockage';
import type { SaisieConnexion } from '@commun/regles/acces/acces';
import { Acces } from '../partage/acces';
import type { NouveauMdp } from './nouveau-mdp';

/** La fonction serveur des mots de passe à choisir. */
export const MDP_OUBLIE = '/.netlify/functions/mdp-oublie';

/** Ce que le serveur dit du compte dont le mot de passe change. */
export interface CompteOubli {
  prenom: string;
  identifiant: string;
  nom: string;
  matricule: string;
}

/** Toute valeur reçue, en texte ; vide quand elle manque. */
export const enTexte = (valeur: unknown): string => (typeof valeur === 'string' ? valeur : '');

export function lireCompte(recu: Record<string, unknown>): CompteOubli {
  const [prenom, identifiant] = [enTexte(recu['prenom']), enTexte(recu['identifiant'])];
  return { prenom, identifiant, nom: enTexte(recu['nom']), matricule: enTexte(recu['matricule']) };
}

/** Pose le mot de passe choisi avec la clé d'un code ou d'un lien, puis connecte la personne. */
export class ChangementMdp {
  private readonly k = inject(ClientDonnees);
  private readonly acces = inject(Acces);
  private readonly vie = inject(DestroyRef);

  readonly envoi = signal(false);
  /** Refus du serveur ; la clé reste bonne pour un autre mot de passe. */
  readonly erreur = signal('');
  /** Le mot de passe est changé, et la page encore là : de quoi remplir la connexion. */
  readonly fait = signal<SaisieConnexion | null>(null);

  private essai = 0;

  /** Un autre lien remplace celui-ci : ce que le serveur répond encore au premier ne se montre plus. */
  recommencer(): void {
    this.essai++;
    this.envoi.set(false);
    this.erreur.set('');
    this.fait.set(null);
  }

  /** `connu` complète ce que le serveur ne répéterait pas. */
  async changer(
    jeton: string,
    mdp: string,
    formulaire: NouveauMdp,
    connu: SaisieConnexion,
  ): Promise<void> {
    if (this.envoi() || !jeton) return;
    this.envoi.set(true);
    this.erreur.set('');
    const { essai } = this;
    const encore = () => essai === this.essai && !this.vie.destroyed;
    try {
      const recu = await this.k.appel('POST', MDP_OUBLIE, { action: 'changer', jeton, mdp });
      if (!encore()) return;
      formulaire.vider();
      const fait = {
        code: enTexte(recu['code']) || connu.code,
        identifiant: enTexte(recu['identifiant']) || connu.identifiant,
      };
      // Le formulaire reste en envoi jusqu'à l'arrivée de la connexion, qui continue seule.
      if (fait.code && fait.identifiant)
        await this.acces.versConnexion({ ...fait, mdp, auto: true });
      this.fait.set(fait);
    } catch (cause) {
      if (encore()) this.erreur.set(texteErreurAppel(cause));
    } finally {
      if (encore()) this.envoi.set(false);
    }
  }

  seConnecter(): void {
    const fait = this.fait();
    if (fait) void this.acces.versConnexion(fait);
  }
}
