// Les phrases qu'une action manquée montre à la personne.
import { ERREUR_MUETTE } from './erreur-muette.ts';

const PHRASES_COMPTE = new Map<unknown, string>([
  ['permission-denied', "Action refusée : vous n'avez pas les droits nécessaires"],
  ['identifiant-pris', 'Cet identifiant est déjà utilisé par un autre compte'],
  ['auth/email-already-exists', 'Ce matricule existe déjà'],
  ['email-already-in-use', 'Ce matricule existe déjà'],
]);

/** La phrase à montrer quand une action sur un membre ou un compte a échoué. */
export function texteErreurCompte(erreur: unknown): string {
  const { code, message } = (erreur ?? {}) as { code?: unknown; message?: unknown };
  const texte = PHRASES_COMPTE.get(code) ?? message;
  const dite = typeof texte === 'string' && texte !== ERREUR_MUETTE ? texte : '';
  return dite || 'Enregistrement impossible';
}

const SIMPLE_REFUS =
  /^(accès refusé|permission[- ]denied|missing or insufficient permissions)\.?$/i;

/** Ce qu'une erreur du serveur apprend à la personne ; vide quand elle ne dit que « refusé ». */
export function nettoyerErreurServeur(texte?: string | null): string {
  const propre = (texte ?? '').replace(/[<>]/g, '').trim();
  return SIMPLE_REFUS.test(propre) ? '' : propre.slice(0, 200);
}
