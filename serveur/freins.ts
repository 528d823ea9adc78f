// Ce qui retient les robots et les curieux sur les actions ouvertes à tous.
import type { Appel } from './fonction.ts';
import { texte } from './lecture.ts';
import { Refus } from './refus.ts';

const MAX_INCONNUS = 40;

type Questions = Pick<Appel, 'limiteur' | 'origine'>;
/** `origine` : l'adresse d'un inconnu, ou le compte d'une personne connectée. */
const inconnus = (origine: string) => `inconnus/${origine}`;

/**
 * Refuse une demande sans jeton anti-robot quand le serveur en attend un. Sur une machine locale,
 * aucun service ne juge ce jeton : sa présence suffit.
 */
export function exigerHumain({ turnstile, corps }: Appel): void {
  if (!turnstile || texte(corps, 'turnstile')) return;
  throw new Refus(400, 'anti-robot', 'La vérification anti-robot a échoué : réessayez.');
}

/** « Ce numéro a-t-il un compte ? » : trop de réponses « non » arrêtent celui qui les cherche. */
export function verifierQuestions({ limiteur, origine }: Questions): void {
  limiteur.verifier(inconnus(origine), MAX_INCONNUS);
}

export const questionsEpuisees = ({ limiteur, origine }: Questions): boolean =>
  limiteur.epuise(inconnus(origine), MAX_INCONNUS);

export function noterInconnu({ limiteur, origine }: Questions): void {
  limiteur.noterEchec(inconnus(origine));
}
