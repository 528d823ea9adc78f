/*
 * Removes a contribution from an event, together with the journal lines that record it. A line is
 * first armed by its key; annuler then waits for the line to leave, writes, disarms and reports
 * through the callback. Payments with an id are removed by value, while older ones need a read of
 * the current list to take out a single copy. It must be created in an injection context.
 */
import { inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { compteEncoreOuvert } from '@commun/donnees/ce-compte';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { contributionsDe, formatMontant } from '@commun/regles/argent/montants';
import type { Ecriture } from '@commun/regles/collections';
import type { ValeurChamp } from '@commun/regles/documents';
import type { ContributionEvenement, Evenement } from '@commun/regles/enregistrements';
import {
  type ChercherMembre,
  nbPareils,
  nomDuMembre,
  sansUn,
} from '@commun/regles/evenements/participants';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { attendre } from '../../partage/attendre';

/** Le temps que la ligne s'en aille. */
const DEPART_MS = 260;

const REFUS = {
  'permission-denied': 'Action refusée : vos droits ne permettent pas cette opération',
  autre: 'Opération impossible',
};

/** Annuler un versement en deux touches : sa ligne s'arme, puis s'en va. */
export class RetraitVersement {
  private readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly chercher: ChercherMembre;
  private readonly dire: (texte: string, erreur: boolean) => void;

  private readonly _arme = signal<string | null>(null);
  private readonly retrait = new ActionEnCours((erreur) => this.dire(erreur, true));
  /** La clé de la ligne armée, et de celle qui s'en va. */
  readonly arme = this._arme.asReadonly();
  /**
   * The key given to faire, which tells the view which line is leaving.
   */
  readonly retire = this.retrait.sujet;

  constructor(chercher: ChercherMembre, dire: (texte: string, erreur: boolean) => void) {
    this.chercher = chercher;
    const encoreOuvert = compteEncoreOuvert();
    // The answer may come after the account has been closed; the message is then dropped.
    this.dire = (texte, erreur) => {
      if (encoreOuvert()) dire(texte, erreur);
    };
  }

  /** Une seconde touche désarme. */
  armer(cle: string): void {
    this._arme.update((armee) => (armee === cle ? null : cle));
  }

  async annuler(evenement: Evenement, versement: ContributionEvenement, cle: string) {
    const membre = this.chercher(versement.membreId);
    const nom = nomDuMembre(membre);
    const montant = formatMontant(versement.montant);
    const texte = `Participation de ${nom} à « ${evenement.nom ?? ''} » annulée (${montant})`;
    // When the member cannot be found, the journal line is written without a target rather than
    // with a false one.
    const cible = membre && { id: String(membre.id), nom };
    const journal = this.g.ligneJournal('suppression', texte, cible ? { cible } : {});
    const action = async () => {
      // The wait belongs to the action, so it is covered by the same tracking as the write itself.
      await attendre(DEPART_MS);
      await this.retirer(evenement.id, versement, journal);
      // Reached once the write has succeeded; if it throws, the line remains armed and no success
      // is announced.
      this._arme.set(null);
      this.dire(`Participation de ${nom} annulée (${montant})`, false);
    };
    await this.retrait.faire(action, REFUS, cle);
  }

  private async retirer(
    id: string,
    versement: ContributionEvenement,
    journal: readonly Ecriture[],
  ): Promise<void> {
    // The new contributions and the journal lines form one list of writes, passed in a single
    // call.
    const ecrire = (contributions: ValeurChamp | ContributionEvenement[]): Ecriture[] => [
      { collection: 'evenements', id, type: 'update', data: { contributions } },
      ...journal,
    ];
    // An id makes the payment unlike the others, so removal by value takes out just that one.
    if (versement.id) {
      return this.argent.ecrire(ecrire({ __fv: 'arrayRemove', v: [versement] }));
    }
    // Sans id, deux versements du même jour sont pareils : le retrait les emporterait tous.
    let reste: number | undefined;
    await this.argent.changer('evenements', id, (garde) => {
      const liste = contributionsDe(garde);
      const nb = nbPareils(liste, versement);
      // Set on the first pass and kept if the callback runs again. With 3 identical payments reste
      // is 2; a second pass that finds 2 sees that the removal has been done and returns null.
      // Finding none gives -1, raised to 0, and nothing is written either.
      reste ??= nb - 1;
      return nb > Math.max(0, reste) ? ecrire(sansUn(liste, versement)) : null;
    });
  }
}
