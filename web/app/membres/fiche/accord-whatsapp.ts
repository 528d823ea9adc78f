import { computed, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { accordWhatsappDonne, whatsappStoppe } from '@commun/regles/messages/whatsapp';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import type { SocleFiche } from './socle-fiche';

export interface DernierAcces {
  statut: string;
  le: unknown;
  message?: string;
}

/** L'accord du membre pour WhatsApp, et les envois de son accès. */
export class AccordWhatsapp {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);

  /** Le serveur peut envoyer lui-même. */
  readonly waPret = signal(false);
  readonly waEnvoi = signal(false);
  readonly waAvis = signal('');
  readonly waDernier = signal<DernierAcces | null>(null);
  readonly waAccord = computed(() =>
    this.s.nouveau() ? this.s.brouillon().wa : accordWhatsappDonne(this.s.compte()?.whatsapp),
  );
  readonly waStop = computed(() => whatsappStoppe(this.s.compte()?.whatsapp));
  // Restent à écrire : waModifiable, basculerWa, peutEnvoyerAcces, renvoyerAcces,
  // chargerDernierAcces, lienAccesWa, envoyerFicheWa.
  /** À écrire : le lien personnel du membre créé (`socle.cree`), envoyé par WhatsApp. */
  readonly envoyerFicheCree: () => void = () => undefined;

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  async chargerWa(): Promise<void> {
    const groupeId = this.s.e.groupeId() ?? undefined;
    try {
      const { pret } = await this.serveur.lire('whatsapp', 'etat', { groupeId });
      this.waPret.set(pret === true);
    } catch {
      // Sans réponse, le bloc ne se montre pas.
      this.waPret.set(false);
    }
  }

  /** Envoie son accès à un membre ; n'échoue pas, dit ce qu'il en est. */
  async envoyerAcces(uid: string): Promise<{ ok: boolean; message: string }> {
    try {
      const { ok = false, message = '' } = await this.serveur.agir('whatsapp', 'acces', { uid });
      return { ok, message };
    } catch (cause) {
      return { ok: false, message: texteErreurCompte(cause) };
    }
  }
}
