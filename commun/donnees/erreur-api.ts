import { CODE_APPAREIL_DECONNECTE } from '@commun/regles/acces/appareils';
import { CODE_NOMME } from '@commun/regles/acces/motifs-session';
import { ERREUR_MUETTE } from '@commun/regles/textes/erreur-muette';

/** L'erreur de tout appel ou écoute du serveur ; `message` est en français et se montre tel quel. */
export class ErreurApi extends Error {
  override readonly name = 'ErreurApi';
  readonly code: string;
  /** Statut HTTP de la réponse ; 0 quand il n'y en a pas eu. */
  readonly statut: number;
  /** Celui du groupe où entrer, quand `message` le dit. */
  readonly matricule: string;

  constructor(code: string, message: string, statut = 0, matricule = '') {
    super(message);
    this.code = code;
    this.statut = statut;
    this.matricule = matricule;
  }
}

/** Motif d'une fin de session que le serveur n'explique pas mieux. */
export const SESSION_FERMEE = 'Votre session a été fermée';

/** Codes qui disent que le jeton ne vaut plus rien, quel que soit l'appel. */
export const CODES_SESSION_FINIE: readonly string[] = [
  'auth/id-token-revoked',
  'auth/id-token-expired',
  'auth/user-disabled',
  'auth/user-not-found',
  CODE_APPAREIL_DECONNECTE,
  CODE_NOMME,
];

const CODES_PASSAGERS = ['reseau', 'erreur', 'unavailable', 'not-found', 'aborted'];

export function erreurReseau(): ErreurApi {
  return new ErreurApi('reseau', 'Pas de connexion internet');
}

export function sessionPerdue(e: ErreurApi): boolean {
  return e.statut === 401 || CODES_SESSION_FINIE.includes(e.code) || e.code === 'compte-desactive';
}

/** Une erreur que le flux surmonte seul, en se rouvrant. */
export function erreurPassagere(e: ErreurApi): boolean {
  if (sessionPerdue(e)) return false;
  return (
    e.statut === 0 ||
    e.statut === 404 ||
    e.statut === 408 ||
    e.statut >= 500 ||
    CODES_PASSAGERS.includes(e.code)
  );
}

/** Toute valeur lancée, vue comme une `ErreurApi`. */
export function enErreurApi(cause: unknown): ErreurApi {
  return cause instanceof ErreurApi ? cause : new ErreurApi('erreur', ERREUR_MUETTE);
}

/** Le mot de passe actuel n'est pas celui-là. */
export const mdpRefuse = (cause: unknown): boolean =>
  /wrong-password|invalid-credential|invalid-login-credentials/.test(enErreurApi(cause).code);
