import { aRefuse } from './cle-envoi';

/** Un mot de passe ou un code que son titulaire remplace. */
export interface NouveauSecret {
  uid: string;
  actuel: string;
  nouveau: string;
}

/**
 * Le dernier secret envoyé sans réponse a peut-être déjà remplacé l'actuel. La personne qui en choisit
 * alors un autre retape le même actuel : refusé, il s'essaie une fois sous sa nouvelle forme. Rien n'est écrit.
 */
export class SecretSansReponse {
  private envoye: NouveauSecret | null = null;

  /** Celui qui a peut-être remplacé cet actuel. */
  remplacant(uid: string, actuel: string): string | null {
    const { envoye } = this;
    return envoye?.uid === uid && envoye.actuel === actuel ? envoye.nouveau : null;
  }

  /** `envoyer` reçoit l'actuel à donner ; `refuse` dit si un échec parle de lui. */
  async changer<T>(
    secret: NouveauSecret,
    envoyer: (actuel: string) => Promise<T>,
    refuse: (cause: unknown) => boolean,
  ): Promise<T> {
    const remplacant = this.remplacant(secret.uid, secret.actuel);
    try {
      return await this.suivre(secret, envoyer(secret.actuel));
    } catch (cause) {
      if (remplacant === null || !refuse(cause)) throw cause;
      try {
        return await this.suivre(secret, envoyer(remplacant));
      } catch (autre) {
        if (!refuse(autre)) throw autre;
        this.envoye = null;
        throw cause;
      }
    }
  }

  private async suivre<T>(secret: NouveauSecret, envoi: Promise<T>): Promise<T> {
    try {
      const recu = await envoi;
      this.envoye = null;
      return recu;
    } catch (cause) {
      if (!aRefuse(cause)) this.envoye = secret;
      throw cause;
    }
  }
}
