import { effect, signal, untracked } from '@angular/core';
import type { ErreurChamp } from '@commun/kit/directives/erreurs-champ';
import {
  MESSAGE_EMAIL_PRIS,
  MESSAGE_NUMERO_PRIS,
  cleTelephone,
  emailNormalise,
  verifierAdhesion,
} from '@commun/regles/acces/invitation';
import { INDICATIF_DEFAUT } from '@commun/regles/personnes/telephone';
import { DejaPris } from './deja-pris';
import type { InvitationRecue } from './invitation-recue';

export const CHAMP_NOM = 'adhNom';
export const CHAMP_TEL = 'adhTel';
export const CHAMP_EMAIL = 'adhEmail';

/** Le champ dont parle un défaut de saisie ; les autres phrases parlent du nom. */
const CHAMPS: Readonly<Record<string, string>> = {
  'Indiquez votre numéro WhatsApp.': CHAMP_TEL,
  'Adresse e-mail invalide.': CHAMP_EMAIL,
};

/** Ce que la personne dit d'elle, et ce que le groupe en connaît déjà. */
export class PersonneInvitee {
  readonly nom = signal('');
  readonly indicatif = signal(INDICATIF_DEFAUT);
  readonly tel = signal('');
  readonly email = signal('');
  /** Elle veut bien recevoir ses reçus et rappels sur WhatsApp. */
  readonly wa = signal(true);

  private readonly numeroPris: DejaPris;
  private readonly emailPris: DejaPris;

  constructor(invitation: InvitationRecue) {
    this.numeroPris = new DejaPris({
      id: CHAMP_TEL,
      message: MESSAGE_NUMERO_PRIS,
      cle: (finie) => cleTelephone(this.tel(), this.indicatif(), finie),
      demander: () =>
        invitation.lireDuLien('verifier-numero', { indicatif: this.indicatif(), tel: this.tel() }),
    });
    this.emailPris = new DejaPris({
      id: CHAMP_EMAIL,
      message: MESSAGE_EMAIL_PRIS,
      cle: (finie) => (finie ? emailNormalise(this.email()) : ''),
      demander: () =>
        invitation.lireDuLien('verifier-email', { email: emailNormalise(this.email()) }),
    });
    effect(() => {
      this.tel();
      this.indicatif();
      untracked(() => this.numeroPris.surveiller(false));
    });
    effect(() => {
      this.email();
      untracked(() => this.emailPris.surveiller(false));
    });
  }

  /** Le numéro est écrit en entier. */
  quitterTel(): void {
    this.numeroPris.surveiller(true);
  }

  quitterEmail(): void {
    this.emailPris.surveiller(true);
  }

  /** Ce qui empêche d'envoyer : une saisie à corriger, ou un compte que le groupe connaît. */
  defaut(): ErreurChamp | null {
    const message = verifierAdhesion({ nom: this.nom(), tel: this.tel(), email: this.email() });
    if (message) return { id: CHAMPS[message] ?? CHAMP_NOM, message };
    this.numeroPris.arreter();
    this.emailPris.arreter();
    if (this.numeroPris.estPris()) return { id: CHAMP_TEL, message: this.numeroPris.message };
    if (this.emailPris.estPris()) return { id: CHAMP_EMAIL, message: this.emailPris.message };
    return null;
  }

  /** Le serveur attend le nom entier sous `prenom`. */
  corps() {
    return {
      prenom: this.nom().trim(),
      indicatif: this.indicatif(),
      tel: this.tel(),
      email: this.email().trim(),
    };
  }
}
