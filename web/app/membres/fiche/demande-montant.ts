import { computed, linkedSignal, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import {
  actionDemandeMontant,
  erreurDemandeMontant,
  nouvelleDemandeMontant,
} from '@commun/regles/argent/moyens-paiement';
import { formatNombre, lireMontant } from '@commun/regles/argent/montants';
import type { Ecriture } from '@commun/regles/collections';
import { EFFACER_CHAMP } from '@commun/regles/documents';
import type { DemandeMontant as Demande, Membre } from '@commun/regles/enregistrements';
import { demandeMontantDe } from '@commun/regles/personnes/membres';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';

/** Qui demande : sa fiche, et de quoi l'écrire. */
export interface Demandeur {
  compte: () => Membre | null | undefined;
  /** C'est sa propre fiche de membre. */
  soiMembre: () => boolean;
  persoModifiable: () => boolean;
  ecrire: (ops: Ecriture[]) => Promise<unknown>;
}

interface Suivie {
  /** Ce qu'on vient d'envoyer ; sans montant, c'est une annulation. */
  partie: { montant?: number; texte: string } | null;
  /** Celui qui attend sur la fiche. */
  montant: number | undefined;
}

/** Une personne demande un autre montant pour elle-même ; un responsable décidera. */
export class DemandeMontant {
  private readonly qui: Demandeur;

  readonly montantSaisi = signal<number | null>(null);
  private readonly avis = signal('');
  private readonly envoi = new ActionEnCours((erreur) => this.avis.set(`⚠ ${erreur}`));
  readonly envoiDemande = this.envoi.enCours;
  readonly montantDemande = computed(
    () => this.montantSaisi() ?? lireMontant(this.qui.compte()?.montant),
  );
  /** Sa demande qui attend une réponse. */
  readonly demandeSoi = computed(() =>
    this.qui.soiMembre() ? demandeMontantDe(this.qui.compte()) : null,
  );
  private readonly partie = signal<Suivie['partie']>(null);
  /**
   * Ce qui est parti, d'après la fiche. La réponse peut se perdre : la fiche montre alors que c'est
   * arrivé. Décidée ailleurs ensuite, la demande n'a plus rien à dire.
   */
  private readonly suite = linkedSignal<Suivie, 'partie' | 'arrivee' | 'close'>({
    source: () => ({ partie: this.partie(), montant: this.demandeSoi()?.montant }),
    computation: ({ partie, montant }, avant) => {
      if (partie && partie.montant === montant) return 'arrivee';
      return avant?.source.partie === partie && avant.value !== 'partie' ? 'close' : 'partie';
    },
  });
  readonly avisDemande = computed(() => {
    const suite = this.suite();
    if (suite === 'close') return '';
    return suite === 'arrivee' ? `✓ ${this.partie()?.texte}` : this.avis();
  });
  readonly actionDemande = computed(() =>
    actionDemandeMontant(this.qui.compte() ?? {}, this.montantDemande()),
  );

  constructor(qui: Demandeur) {
    this.qui = qui;
  }

  async demanderMontant(): Promise<void> {
    const compte = this.qui.compte();
    if (this.envoiDemande() || !compte || !this.qui.soiMembre()) return;
    const montant = this.montantDemande();
    const erreur = erreurDemandeMontant(compte, montant);
    if (erreur) {
      this.partie.set(null);
      this.avis.set(`⚠ ${erreur}`);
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
    const compte = this.qui.compte();
    if (!compte || !this.qui.persoModifiable()) return;
    const data = { demandeMontant: demande ?? EFFACER_CHAMP };
    this.avis.set('');
    this.partie.set({ ...(demande && { montant: demande.montant }), texte });
    await this.envoi.faire(async () => {
      await this.qui.ecrire([{ collection: 'members', id: compte.id, type: 'update', data }]);
      this.montantSaisi.set(null);
      this.avis.set(`✓ ${texte}`);
    }, texteErreurCompte);
  }
}
