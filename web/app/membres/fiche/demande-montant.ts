import { computed, signal } from '@angular/core';
import {
  actionDemandeMontant,
  demandeMontantDe,
  erreurDemandeMontant,
  nouvelleDemandeMontant,
} from '@commun/regles/argent/moyens-paiement';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import { EFFACER_CHAMP } from '@commun/regles/documents';
import type { DemandeMontant as Demande } from '@commun/regles/enregistrements';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import type { SocleFiche } from './socle-fiche';

/** Un responsable qui ne fait que lire demande un autre montant pour lui-même. */
export class DemandeMontant {
  private readonly s: SocleFiche;

  readonly montantSaisi = signal<number | null>(null);
  readonly avisDemande = signal('');
  readonly envoiDemande = signal(false);
  readonly montantDemande = computed(
    () => this.montantSaisi() ?? lireMontant(this.s.compte()?.montant),
  );
  /** Sa demande qui attend une réponse. */
  readonly demandeSoi = computed(() =>
    this.s.qui.soiMembre() ? demandeMontantDe(this.s.compte()) : null,
  );
  readonly actionDemande = computed(() =>
    actionDemandeMontant(this.s.compte() ?? {}, this.montantDemande()),
  );

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  async demanderMontant(): Promise<void> {
    const compte = this.s.compte();
    if (this.envoiDemande() || !compte || !this.s.qui.soiMembre()) return;
    const montant = this.montantDemande();
    const erreur = erreurDemandeMontant(compte, montant);
    if (erreur) {
      this.avisDemande.set(`⚠ ${erreur}`);
      return;
    }
    await this.ecrireDemande(
      nouvelleDemandeMontant(compte, montant),
      `Demande envoyée : ${formatNombre(montant)} FCFA par mois — en attente de validation`,
    );
  }

  annulerDemande(): Promise<void> {
    return this.ecrireDemande(null, 'Demande annulée');
  }

  private async ecrireDemande(demande: Demande | null, texte: string): Promise<void> {
    const compte = this.s.compte();
    if (this.envoiDemande() || !compte || !this.s.qui.persoModifiable()) return;
    const data = { demandeMontant: demande ?? EFFACER_CHAMP };
    this.envoiDemande.set(true);
    try {
      await this.s.e.ecrire([{ collection: 'members', id: compte.id, type: 'update', data }]);
      this.montantSaisi.set(null);
      this.avisDemande.set(`✓ ${texte}`);
    } catch (cause) {
      this.avisDemande.set(`⚠ ${texteErreurCompte(cause)}`);
    } finally {
      this.envoiDemande.set(false);
    }
  }
}
