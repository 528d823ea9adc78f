import { Injectable, effect, inject, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ecrireJson, lireCle } from '@commun/donnees/stockage';
import type { Membre } from '@commun/regles/enregistrements';
import {
  cleIndice,
  empreinte,
  identifiantEffectif,
  motifFinSession,
  rangerIndice,
} from '@commun/regles/acces/motifs-session';
import { lireTable } from '@commun/regles/acces/verrou';

/** Ce que cet appareil a vu de l'identifiant, une empreinte par session. */
const CLE = 'wonsara_indices_compte';

/** Ferme la session quand l'identifiant de connexion du compte n'est plus celui qu'elle a connu. */
@Injectable({ providedIn: 'root' })
export class VeilleCompte {
  private readonly k = inject(ClientDonnees);
  /** Pour un appareil dont le stockage ne garde rien. */
  private derniere: { cle: string; indice: string } | null = null;

  constructor() {
    const fiche = this.k.ecouterDocSelon(() => {
      const session = this.k.session();
      if (!session) return null;
      return { collection: session.role === 'admin' ? 'admins' : 'members', id: session.uid };
    });
    effect(() => {
      const lue = fiche();
      if (lue) untracked(() => this.verifier(lue));
    });
  }

  /** La veille commence dès que le service existe. */
  demarrer(): void {
    // Rien de plus : l'espace qui l'appelle le fait exister.
  }

  private verifier(fiche: Membre): void {
    const session = this.k.session();
    if (!session) return;
    // Un administrateur a son identifiant sur une autre fiche : redevenu membre, il n'en a pas changé.
    const cle = cleIndice(session.uid, session.jeton) + (session.role === 'admin' ? ':admin' : '');
    const table = lireTable(lireCle(CLE));
    const connu = this.connu(table[cle], cle);
    const actuel = empreinte(identifiantEffectif(fiche));
    const vide = empreinte('');
    if (!connu || (connu === vide && actuel !== vide)) {
      this.derniere = { cle, indice: actuel };
      ecrireJson(CLE, rangerIndice(table, cle, actuel));
      return;
    }
    const motif = motifFinSession(fiche, connu);
    if (motif) void this.k.deconnexion(motif);
  }

  private connu(garde: unknown, cle: string): string | null {
    if (typeof garde === 'string') return garde;
    return this.derniere?.cle === cle ? this.derniere.indice : null;
  }
}
