import { Injectable, computed, inject, signal } from '@angular/core';
import { ClientDonnees, type Profil } from '@commun/donnees/client-donnees';
import type { Role } from '@commun/regles/enregistrements';
import { codeObligatoire as estGestionnaire, nomBio } from '@commun/regles/acces/verrou';
import { ReglagesRetenus } from '../plateforme/reglages-retenus';

/** L'écran de verrou montré. */
export interface EtatEcranVerrou {
  uid: string;
  mode: 'bio' | 'code' | 'reprendre';
  aBio: boolean;
  aCode: boolean;
  /** L'appareil doit encore créer sa clé : la créer rouvre l'application. */
  aCreer: boolean;
  /** Vides jusqu'à l'arrivée du profil. */
  nom: string;
  ini: string;
  /** Matricule du groupe. */
  code: string;
}

export interface PropositionVerrou {
  prenom: string;
  gestion: boolean;
  /** Le compte a déjà la biométrie ailleurs : il ne reste qu'à l'activer ici. */
  compte?: true;
}

/** Choisir un code neuf, saisir celui du compte, ou le changer. */
export type ChoixMode = 'choisir' | 'saisir' | 'changer';

export interface CompteVerrou {
  uid: string;
  role: Role;
  /** Administrateur ou trésorier, ici ou dans un autre groupe du compte. */
  gestion: boolean;
}

/** Ce que le verrou montre et ce qu'il sait du compte ouvert ; ses services le partagent. */
@Injectable({ providedIn: 'root' })
export class EtatVerrou {
  private readonly k = inject(ClientDonnees);
  private readonly retenus = inject(ReglagesRetenus);

  readonly ecran = signal<EtatEcranVerrou | null>(null);
  readonly proposition = signal<PropositionVerrou | null>(null);
  readonly choixCode = signal(false);
  readonly choixMode = signal<ChoixMode>('choisir');
  readonly codeObligatoire = signal(false);
  readonly securite = signal(false);
  readonly decision = signal(false);
  readonly aide = signal('');
  readonly lienResponsable = signal(false);
  /** La personne vient de taper son mot de passe, et n'est pas encore entrée dans un espace. */
  connexionParMdp = false;

  /** Nom de la biométrie de cet appareil. */
  readonly bio = nomBio(
    navigator.userAgent,
    navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1,
  );

  /** Posés par les réglages du compte : y écrire `bio`, et attendre qu'ils soient arrivés. */
  surBio = (bio: boolean): void => this.retenus.noter({ bio });
  reglagesPrets: (() => Promise<void>) | null = null;

  readonly compte = computed<CompteVerrou | null>(() => {
    const session = this.k.session();
    if (!session) return null;
    const { uid, role } = session;
    return { uid, role, gestion: estGestionnaire(role) || this.lienResponsable() };
  });

  /** À redemander après chaque attente : la session a pu finir, ou passer à un autre compte. */
  estOuvert(uid: string): boolean {
    return this.compte()?.uid === uid;
  }

  private profil: { uid: string; p: Profil } | null = null;

  /** Le profil du compte ; vide quand il ne peut pas être lu. */
  async profilDe(uid: string): Promise<Profil> {
    if (this.profil?.uid === uid) return this.profil.p;
    try {
      const recu = await this.k.moi();
      if (recu.uid !== uid) return {};
      this.profil = { uid, p: recu.profil ?? {} };
      return this.profil.p;
    } catch {
      return {};
    }
  }

  /** Le profil déjà lu, sans rien attendre : la clé se crée dans le geste de la personne. */
  profilConnu(uid: string): Profil {
    return this.profil?.uid === uid ? this.profil.p : {};
  }

  /** La session est finie : plus rien du compte ne reste à l'écran. */
  toutFermer(): void {
    this.ecran.set(null);
    this.proposition.set(null);
    this.choixCode.set(false);
    this.codeObligatoire.set(false);
    this.securite.set(false);
    this.lienResponsable.set(false);
    this.connexionParMdp = false;
    this.profil = null;
  }
}

export const nomDuProfil = ({ prenom = '', nom = '' }: Profil): string =>
  `${prenom} ${nom}`.replace(/\s+/g, ' ').trim();
