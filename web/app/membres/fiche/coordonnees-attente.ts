import { computed, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import type { Membre } from '@commun/regles/enregistrements';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import type { SocleFiche } from './socle-fiche';

/** Un changement qui attend la personne, tel qu'il se lit. */
export interface ChangementEnAttente {
  champ: 'email' | 'tel';
  id: string;
  /** La nouvelle adresse, ou le nouveau numéro avec son indicatif ; vide : à retirer. */
  valeur: string;
  parNom: string;
  parRole: string;
  leMs: number;
  expireMs: number;
}

interface Propositions {
  email: { email: string };
  tel: { tel: string; indicatif: string };
}

/** Son adresse et son numéro ouvrent son compte : une fois son mot de passe choisi, elle confirme. */
export function confirmationRequise(
  fiche: Membre | null | undefined,
  soi: boolean,
  champ: 'email' | 'tel' = 'email',
): boolean {
  if (!fiche || soi || fiche.mdpProvisoire === true) return false;
  return champ === 'email' || /\d/.test(fiche.tel ?? '');
}

/** Les changements d'adresse et de numéro qu'un responsable propose, et qui attendent la personne. */
export class CoordonneesAttente {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);

  readonly erreurEmail = signal('');
  readonly envoiCoord = signal(false);
  // À lire de `emailAttente` et `telAttente`, avec leur échéance.
  readonly attenteEmail = computed((): ChangementEnAttente | null => null);
  readonly attenteTel = computed((): ChangementEnAttente | null => null);
  readonly texteAttenteEmail = computed((): { valeur: string; suite: string } | null => null);
  readonly texteAttenteTel = computed((): { valeur: string; suite: string } | null => null);

  private file: Promise<unknown> = Promise.resolve();

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  /** Les propositions partent l'une après l'autre, dans l'ordre. */
  proposer<C extends keyof Propositions>(
    champ: C,
    donnees: Propositions[C],
    element?: HTMLElement,
  ): void {
    const [compte, groupeId] = [this.s.compte(), this.s.e.groupeId()];
    if (!compte || !groupeId) return;
    const envoi = { uid: compte.id, groupeId, ...donnees };
    this.file = this.s.sauvegardes.suivre(
      this.file.then(() => this.envoyerProposition(champ, envoi, element)),
    );
  }

  /** À écrire : une question, puis `coordonnees` « annuler ». */
  readonly demanderAnnulation: (changement: ChangementEnAttente | null) => void = () => undefined;

  private async envoyerProposition(
    champ: keyof Propositions,
    envoi: { uid: string; groupeId: string } & Partial<Propositions['email'] & Propositions['tel']>,
    element?: HTMLElement,
  ): Promise<void> {
    this.envoiCoord.set(true);
    this.s.sauvegardes.dire('Envoi de la demande…');
    const { email = '', tel = '', indicatif = '', ...qui } = envoi;
    try {
      if (champ === 'email') {
        await this.serveur.agir('coordonnees', 'proposer-email', { ...qui, email });
      } else {
        await this.serveur.agir('coordonnees', 'proposer-tel', { ...qui, tel, indicatif });
      }
      this.s.sauvegardes.dire('✓ Demande envoyée');
    } catch (cause) {
      this.s.sauvegardes.dire('');
      if (champ === 'email') this.erreurEmail.set(texteErreurCompte(cause));
      else if (element) marquerChampFaux(element, texteErreurCompte(cause));
    } finally {
      this.envoiCoord.set(false);
    }
  }
}
