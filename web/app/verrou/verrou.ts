import { Injectable, computed, effect, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { espaceDe } from '../partage/chemins';
import { EntreeVerrou } from './entree-verrou';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou } from './memoire-verrou';
import { SortiesVerrou } from './sorties';
import { Veille } from './veille';
import { Verrouillage } from './verrouillage';

/** Ce qu'a un compte pour rouvrir l'application, vu de cet appareil. */
export interface EtatSecurite {
  uid: string;
  /** Cet appareil a sa clé. */
  bio: boolean;
  /** Il ne l'a pas, mais un autre appareil du compte l'a. */
  bioCompte: boolean;
  code: boolean;
  /** Un responsable sans clé ici ne peut pas retirer son code. */
  codeObligatoire: boolean;
}

/**
 * Le verrou de l'application : il la ferme quand la personne s'absente, et la rouvre par la
 * sécurité de l'appareil ou par le code à 4 chiffres du compte. Chaque métier a son fichier ; les
 * autres écrans ne connaissent que celui-ci, et ceux du verrou appellent les métiers qu'ils montrent :
 * leur code ne vient qu'avec eux.
 */
@Injectable({ providedIn: 'root' })
export class Verrou {
  private readonly routeur = inject(Router);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly veille = inject(Veille);
  private readonly verrouillage = inject(Verrouillage);
  private readonly sorties = inject(SortiesVerrou);
  private readonly entree = inject(EntreeVerrou);

  readonly ecran = this.etat.ecran.asReadonly();
  readonly proposition = this.etat.proposition.asReadonly();
  readonly choixCode = this.etat.choixCode.asReadonly();
  readonly choixMode = this.etat.choixMode.asReadonly();
  readonly codeObligatoire = this.etat.codeObligatoire.asReadonly();
  /** Une proposition se décide : les autres invitations attendent. */
  readonly decision = this.etat.decision.asReadonly();
  readonly aide = this.etat.aide.asReadonly();
  readonly passage = this.sorties.passage;
  readonly versionCompte = this.memoire.versionCompte;
  /** Le dialogue « Sécurité » est ouvert. */
  readonly securite = this.etat.securite;
  /** Nom du groupe ouvert, posé par les espaces. */
  readonly groupeNom = signal('');
  readonly bio = this.etat.bio;

  private readonly _actif = signal(false);
  /** Le verrou a eu quelque chose à montrer depuis l'ouverture de la page. */
  readonly actif = this._actif.asReadonly();

  constructor() {
    const montre = computed(
      () => !!this.ecran() || !!this.proposition() || this.choixCode() || this.securite(),
    );
    effect(() => {
      if (montre()) this._actif.set(true);
    });
  }

  set surBio(ecrire: (bio: boolean) => void) {
    this.etat.surBio = ecrire;
  }
  set reglagesPrets(attendre: () => Promise<void>) {
    this.etat.reglagesPrets = attendre;
  }

  demarrer(): void {
    this.veille.demarrer();
  }

  // — Ce que les espaces et la connexion disent au verrou —

  noterConnexionParMdp(): void {
    this.etat.connexionParMdp = true;
  }
  entreeGestion(): void {
    this.entree.entree();
  }
  entreeMembre(): void {
    this.entree.entree();
  }
  noterLienResponsable(oui: boolean): void {
    this.entree.noterLienResponsable(oui);
  }

  // — L'écran de verrou —

  /** Le compte resté ouvert peut-il se rouvrir ici sans mot de passe ? */
  peutRouvrir(): boolean {
    const uid = this.etat.compte()?.uid;
    if (!uid) return false;
    const { bio, code } = this.memoire.ici(uid);
    return bio || code;
  }
  rouvrir(): void {
    const compte = this.etat.compte();
    if (!compte) return;
    this.verrouillage.afficher(compte.uid, this.memoire.ici(compte.uid).bio);
    void this.routeur.navigateByUrl(espaceDe(compte.role));
  }
  modeCode(versCode: boolean): void {
    this.etat.aide.set('');
    this.etat.ecran.update(
      (ecran) => ecran && { ...ecran, mode: versCode && ecran.aCode ? 'code' : 'bio' },
    );
  }
  reprendre(): void {
    this.sorties.ouvert();
  }
  parMdp(): Promise<void> {
    return this.sorties.parMdp();
  }
  /** `raison` : ce que dira la page de connexion. */
  quitter(raison: string | null = null): Promise<void> {
    return this.sorties.quitter(raison);
  }

  // — Le dialogue « Sécurité » —

  ouvrirSecurite(): void {
    const uid = this.etat.compte()?.uid;
    if (!uid) return;
    // Une clé créée d'ici portera le nom de la personne.
    void this.etat.profilDe(uid);
    this.securite.set(true);
  }
  etatSecurite(): EtatSecurite | null {
    const compte = this.etat.compte();
    if (!compte) return null;
    const { uid, gestion } = compte;
    const bio = this.memoire.cleIci(uid);
    return {
      uid,
      bio,
      bioCompte: !bio && this.memoire.securiteCompte(uid).bio,
      code: this.memoire.ici(uid).code,
      codeObligatoire: gestion && !bio,
    };
  }
}
