import { computed, effect, inject, signal, untracked } from '@angular/core';
import type { DemandeMdp } from '@commun/regles/acces/demandes-mdp';
import { dateHeure } from '@commun/regles/mois/dates-fr';
import { premierAcces } from '@commun/regles/personnes/nomination';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { DemandesMdp } from '../demandes-mdp/demandes-mdp';
import { lireMdpGroupe } from './compte-connexion';
import type { SocleFiche } from './socle-fiche';

/** Le mot de passe du membre, qu'il choisit lui-même, et celui de départ du groupe. */
export class MdpFiche {
  private readonly s: SocleFiche;
  private readonly demandes = inject(DemandesMdp, { optional: true });

  readonly mdpOuvert = signal(false);
  /** Celui que reçoit un nouveau membre ; vide tant qu'il n'est pas lu. */
  readonly mdpGroupe = signal('');

  /** Sa demande qui attend un responsable. */
  readonly demandeMdp = computed((): DemandeMdp | null => {
    const compte = this.s.compte();
    return compte && this.s.qui.peutMdpAutre()
      ? (this.demandes?.attenteDe(compte.id) ?? null)
      : null;
  });
  readonly texteDemandeMdp = computed(() => {
    const demande = this.demandeMdp();
    return demande
      ? `Le ${dateHeure(demande.creeMs ?? heureJuste())}, par « Mot de passe oublié ». Envoyez-lui le lien pour qu'il choisisse son nouveau mot de passe.`
      : '';
  });
  readonly libelleMdp = computed(() => {
    if (this.demandeMdp()) return 'Modifier le mot de passe';
    const compte = this.s.compte();
    const quoi = compte && premierAcces(compte, this.s.qui.avecTours());
    return quoi ? (quoi === 'lien' ? 'Envoyer le lien' : 'Envoyer sa fiche') : 'Sur demande';
  });

  constructor(socle: SocleFiche) {
    this.s = socle;
    effect(() => {
      const [groupeId, montree] = [socle.e.groupeId(), socle.montree()];
      untracked(() => {
        this.mdpGroupe.set('');
        if (groupeId && montree && socle.qui.gestion) void this.charger(groupeId);
      });
    });
  }

  /** Lu à l'ouverture, ou au moment d'en avoir besoin. */
  async mdpDepart(groupeId: string): Promise<string> {
    return this.mdpGroupe() || lireMdpGroupe(this.s.k, groupeId);
  }

  private async charger(groupeId: string): Promise<void> {
    try {
      const mdp = await lireMdpGroupe(this.s.k, groupeId);
      if (this.s.e.groupeId() === groupeId) this.mdpGroupe.set(mdp);
    } catch {
      // La création le redemandera, et dira alors pourquoi il manque.
    }
  }
}
