import { Injectable, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { SaisieConnexion } from '@commun/regles/acces/acces';
import { espaceDe } from './chemins';

/** Ce qu'un autre écran demande à la page de connexion de montrer rempli. */
export interface PrefillConnexion extends SaisieConnexion {
  /** Le mot de passe que la personne vient de choisir. */
  mdp?: string;
  /** Se connecter aussitôt, avec ce mot de passe. */
  auto?: boolean;
}

const GARDE_MDP_MS = 600_000;

/** Un mot de passe gardé en mémoire vive, pour peu de temps. */
class MdpGarde {
  private garde: { v: string; jusqua: number } | null = null;

  noter(mdp: string): void {
    this.garde = { v: mdp, jusqua: Date.now() + GARDE_MDP_MS };
  }

  lire(): string | null {
    if (this.garde && this.garde.jusqua < Date.now()) this.garde = null;
    return this.garde?.v ?? null;
  }

  oublier(): void {
    this.garde = null;
  }
}

/** Mémoire de la connexion, partagée entre les écrans d'accès, les gardes et le verrou. Rien n'est écrit. */
@Injectable({ providedIn: 'root' })
export class Acces {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);

  /** Tant qu'il est là, la page de connexion s'ouvre même à qui est connecté. */
  readonly prefill = signal<PrefillConnexion | null>(null);
  /** Ce qui était tapé à la connexion quand la personne a touché « Mot de passe oublié ? ». */
  readonly saisieConnexion = signal<SaisieConnexion>({ code: '', identifiant: '' });

  /** La page d'un message lu sans session : elle s'ouvre après la connexion. */
  pageVoulue = '';

  // Deux copies : le choix du mot de passe et celui du code du verrou s'en servent chacun une fois.
  private readonly mdp = new MdpGarde();
  private readonly mdpCode = new MdpGarde();
  private readonly provisoires = new Map<string, boolean>();

  /** Ouvre la page de connexion, remplie, même à qui est déjà connecté. */
  async versConnexion(prefill: PrefillConnexion | null): Promise<void> {
    this.prefill.set(prefill);
    // Un écran qui ne se charge pas est expliqué par la racine.
    await this.routeur.navigateByUrl('/connexion').catch(() => undefined);
  }

  /** Ouvre l'espace du compte, à la page voulue si elle en est. */
  async entrer(role: string): Promise<void> {
    const espace = espaceDe(role);
    const page = this.pageVoulue.startsWith(`${espace}/`) ? this.pageVoulue : espace;
    // Un espace qui ne se charge pas est expliqué par la racine.
    await this.routeur.navigateByUrl(page).catch(() => undefined);
    // Un mot de passe provisoire se change d'abord : la page attend encore.
    if (!(await this.estProvisoire())) this.pageVoulue = '';
  }

  /** Garde dix minutes le mot de passe qui vient d'ouvrir une session. */
  noterMdpConnexion(mdp: string): void {
    this.mdp.noter(mdp);
    this.mdpCode.noter(mdp);
  }

  /** Pour remplacer un mot de passe provisoire sans le retaper. */
  mdpConnexion(): string | null {
    return this.mdp.lire();
  }

  oublierMdpConnexion(): void {
    this.mdp.oublier();
  }

  /** Pour le premier code du verrou. */
  mdpPourCode(): string | null {
    return this.mdpCode.lire();
  }

  oublierMdpPourCode(): void {
    this.mdpCode.oublier();
  }

  /** Le compte a-t-il encore un mot de passe provisoire ? Sans réponse du serveur, non. */
  async estProvisoire(): Promise<boolean> {
    const uid = this.k.session()?.uid;
    if (!uid) return false;
    const connu = this.provisoires.get(uid);
    if (connu === false) this.oublierMdpConnexion();
    if (connu !== undefined) return connu;
    try {
      const { profil } = await this.k.moi();
      const provisoire = profil?.mdpProvisoire === true;
      this.provisoires.set(uid, provisoire);
      if (!provisoire) this.oublierMdpConnexion();
      return provisoire;
    } catch {
      // Rien n'est retenu : la question sera reposée à la prochaine navigation.
      return false;
    }
  }

  /** Le compte a choisi son mot de passe : les gardes laissent entrer. */
  marquerChoisi(uid: string): void {
    this.provisoires.set(uid, false);
    this.oublierMdpConnexion();
  }
}
