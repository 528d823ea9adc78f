import { cyrb53 } from '@commun/regles/hachage';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { enErreurApi } from './erreur-api';

/**
 * Les clés des envois dont on ne sait pas encore s'ils ont réussi. Un nouvel essai de la même saisie
 * garde la même clé, et le serveur ne la traite qu'une fois ; après sa réponse, elle en reçoit une neuve.
 */
export class CleEnvoi {
  private readonly cles = new Map<string, string>();

  /** Envoie cette saisie, écrite comme un texte, avec sa clé. */
  async envoyer<T>(saisie: string, envoi: (envoiId: string) => Promise<T>): Promise<T> {
    // Une saisie peut porter un mot de passe : seule son empreinte reste en mémoire.
    const empreinte = empreinteDe(saisie);
    const envoiId = this.cles.get(empreinte) ?? idAleatoire();
    this.cles.set(empreinte, envoiId);
    try {
      const recu = await envoi(envoiId);
      this.cles.delete(empreinte);
      return recu;
    } catch (cause) {
      if (aRefuse(cause)) this.cles.delete(empreinte);
      else this.cles.set(empreinte, envoiId);
      throw cause;
    }
  }

  /** Ce qui vient de changer permet de refaire la même chose exprès. */
  oublier(): void {
    this.cles.clear();
  }
}

/** De quoi reconnaître un texte sans le garder. */
export const empreinteDe = (texte: string): string => `${cyrb53(texte)}-${cyrb53(texte, 1)}`;

/** Le serveur lui-même a refusé : rien n'est fait. Un relais en panne, lui, ne dit pas ce qu'il en est. */
export function aRefuse(cause: unknown): boolean {
  const { code, statut } = enErreurApi(cause);
  return statut >= 400 && statut < 500 && code !== 'erreur';
}
