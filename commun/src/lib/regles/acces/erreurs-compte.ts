const TEXTES = new Map<unknown, string>([
  ['permission-denied', "Action refusée : vous n'avez pas les droits nécessaires"],
  ['identifiant-pris', 'Cet identifiant est déjà utilisé par un autre compte'],
  ['auth/email-already-exists', 'Ce matricule existe déjà'],
  ['email-already-in-use', 'Ce matricule existe déjà'],
]);

/** La phrase à montrer quand une action sur un membre ou un compte a échoué. */
export function texteErreurCompte(erreur: unknown): string {
  const { code, message } = (erreur ?? {}) as { code?: unknown; message?: unknown };
  const texte = TEXTES.get(code) ?? message;
  return typeof texte === 'string' && texte ? texte : 'Enregistrement impossible';
}
