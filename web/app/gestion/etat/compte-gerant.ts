import { computed, inject, signal, untracked } from '@angular/core';
import { ClientDonnees, type Profil } from '@commun/donnees/client-donnees';
import type { Session } from '@commun/donnees/session';

const SANS_SESSION: Session = { jeton: '', uid: '', role: 'membre', groupeId: '' };

/** La personne qui gère, et ce que son rôle lui permet. */
export class CompteGerant {
  private readonly k = inject(ClientDonnees);

  readonly session = untracked(this.k.session) ?? SANS_SESSION;
  readonly uid = this.session.uid;
  readonly role = this.session.role;
  readonly estAdmin = this.role === 'admin';
  readonly estGestion = this.estAdmin || this.role === 'tresorier';
  readonly lectureSeuleRole = this.role === 'superviseur';

  private readonly _profil = signal<Profil | null>(null);
  readonly profil = this._profil.asReadonly();
  /** Un administrateur de tout le compte, pas d'un seul de ses groupes. */
  readonly officiel = computed(() => {
    const profil = this.profil();
    return this.estAdmin && !!profil && (profil.proprietaire === true || !profil.groupeId);
  });
  readonly clientUid = computed(() => {
    const profil = this.profil();
    return profil && String(profil.clientUid ?? '');
  });
  readonly nom = computed(() => {
    const { prenom = '', nom = '' } = this.profil() ?? {};
    return `${prenom} ${nom}`.trim();
  });

  constructor() {
    this.k.moi().then(
      ({ profil }) => this._profil.set(profil ?? {}),
      // Sans profil, un administrateur ne tient aucun groupe ; les autres gardent celui de la session.
      () => this._profil.set({}),
    );
  }

  nomTresorier(): string {
    return this.nom() || 'Administrateur';
  }
}
