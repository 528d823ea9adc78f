import { DestroyRef, computed, inject, signal, untracked } from '@angular/core';
import { ClientDonnees, type Profil } from '@commun/donnees/client-donnees';
import { type ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import type { Session } from '@commun/donnees/session';
import { Signataires } from '@commun/donnees/signataires';

const NOUVEL_ESSAI_MS = 10_000;
const SANS_SESSION: Session = { jeton: '', uid: '', role: 'membre', groupeId: '' };

/** La personne qui gère, et ce que son rôle lui permet. */
export class CompteGerant {
  private readonly k = inject(ClientDonnees);
  private readonly signataires = inject(Signataires);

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
  /** Elle-même, sous son nom d'aujourd'hui : le profil garde celui qu'elle avait en entrant. */
  readonly moi = computed(
    () => this.signataires.personnes().find(({ id }) => id === this.uid) ?? this.profil(),
  );
  readonly nom = computed(() => {
    const { prenom = '', nom = '' } = this.moi() ?? {};
    return `${prenom} ${nom}`.trim();
  });

  /** Sans profil, un administrateur ne tient aucun groupe : voici pourquoi il manque. */
  readonly erreur = signal<ErreurApi | null>(null);

  private essai: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.essai));
    void this.charger();
  }

  /** Redemande tout de suite le profil qui manque. */
  reessayer(): void {
    if (!this.erreur()) return;
    this.erreur.set(null);
    this._profil.set(null);
    void this.charger();
  }

  nomTresorier(): string {
    return this.nom() || 'Administrateur';
  }

  private async charger(): Promise<void> {
    clearTimeout(this.essai);
    try {
      const { profil } = await this.k.moiEnEntrant();
      this._profil.set(profil ?? {});
      this.erreur.set(null);
    } catch (cause) {
      // Les autres rôles gardent le groupe de la session.
      this._profil.set({});
      if (this.estAdmin) this.erreur.set(enErreurApi(cause));
      this.essai = setTimeout(() => void this.charger(), NOUVEL_ESSAI_MS);
    }
  }
}
