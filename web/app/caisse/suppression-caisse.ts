import { effect, inject, signal, untracked } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { compteEncoreOuvert, pourCeCompte } from '@commun/donnees/ce-compte';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { estConnue } from '@commun/donnees/listes-suivies';
import type { LigneJournal } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { attendre } from '../partage/attendre';
import { Plateforme } from '../plateforme/plateforme';

/** Le temps que la ligne s'en aille. */
const DEPART_MS = 260;

const SUPPRESSION_IMPOSSIBLE = {
  'permission-denied': "Suppression réservée à l'administrateur",
  autre: 'Suppression impossible',
};

export interface ASupprimer {
  collection: 'depenses' | 'entrees' | 'cotisations';
  fiche: { id: string; cle?: unknown };
  /** Ce que la personne lit, et ce que retient le journal. */
  dit: string;
  journal: string;
  /** La personne concernée. */
  cible?: LigneJournal['cible'];
  /** Ce qui suit une suppression faite d'ici. */
  ensuite?: () => void;
}

/** Supprimer une écriture de caisse en deux touches : sa ligne s'arme, puis s'en va. */
export class SuppressionCaisse {
  private readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly plateforme = inject(Plateforme);
  private readonly pourCeCompte = pourCeCompte();
  /** Ce qu'il a supprimé ne se dit pas à un autre compte. */
  private readonly encoreOuvert = compteEncoreOuvert();

  private readonly _arme = signal<string | null>(null);
  private readonly envoi = new ActionEnCours((erreur) => {
    if (this.encoreOuvert()) this.plateforme.erreur(erreur);
  });
  /** La ligne armée, et celle qui s'en va. */
  readonly arme = this._arme.asReadonly();
  readonly retire = this.envoi.sujet;

  /** Demandées au serveur, qui n'a pas répondu : la liste dira si elles sont faites. */
  private readonly incertaines = signal<readonly (ASupprimer & { groupeId: string | null })[]>([]);

  constructor() {
    effect(() => {
      const groupeId = this.g.groupeId();
      const faites = this.incertaines().filter((s) => {
        const liste = this.g.listes[s.collection];
        if (s.groupeId !== groupeId || !estConnue(liste)) return false;
        return !liste.docs()!.some(({ id }) => id === s.fiche.id);
      });
      if (!faites.length || !this.encoreOuvert()) return;
      untracked(() => {
        this.incertaines.update((toutes) => toutes.filter((s) => !faites.includes(s)));
        for (const faite of faites) this.conclure(faite);
      });
    });
  }

  /** Une seconde touche désarme. */
  armer(ligne: string): void {
    this._arme.update((armee) => (armee === ligne ? null : ligne));
  }

  desarmer(): void {
    this._arme.set(null);
  }

  async supprimer(ligne: string, quoi: ASupprimer): Promise<void> {
    const groupeId = this.g.groupeId();
    const { collection, fiche, cible } = quoi;
    const journal = this.g.ligneJournal('suppression', quoi.journal, cible ? { cible } : {});
    const action = async () => {
      await attendre(DEPART_MS);
      const supprimee = this.pourCeCompte(() =>
        this.argent.supprimer(collection, fiche, [], journal),
      );
      const issue = await supprimee.catch((cause: unknown) => {
        this.oublier(quoi);
        if (enErreurApi(cause).code === 'reseau')
          this.incertaines.update((s) => [...s, { ...quoi, groupeId }]);
        throw cause;
      });
      this._arme.set(null);
      const dIci = issue === 'ok' || this.incertaines().some((s) => s.fiche.id === fiche.id);
      this.oublier(quoi);
      if (!this.encoreOuvert()) return;
      if (dIci) this.conclure(quoi);
      else this.plateforme.montrerAvis('Quelqu’un venait déjà de la supprimer');
    };
    await this.envoi.faire(action, SUPPRESSION_IMPOSSIBLE, ligne);
  }

  private oublier({ fiche }: ASupprimer): void {
    this.incertaines.update((toutes) => toutes.filter((s) => s.fiche.id !== fiche.id));
  }

  private conclure({ dit, ensuite }: ASupprimer): void {
    this.plateforme.succes(dit);
    ensuite?.();
  }
}
