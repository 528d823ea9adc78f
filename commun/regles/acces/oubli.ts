// Retrouver un compte dont le mot de passe est oublié : contrôles, demandes au serveur, messages.
import type { QuiOublie } from './actions.ts';
import { codeGroupeValide, emailValide, formaterCode } from './acces.ts';

export interface FormulaireOubli {
  /** Matricule du groupe, tel qu'il est tapé. */
  code: string;
  /**
   * Which of the two means identifies the account; the other field may hold leftover text and is
   * not checked by verifierOubli.
   */
  par: 'email' | 'tel';
  email: string;
  tel: string;
  indicatif: string;
}

/** Le compte existe, n'existe pas dans ce groupe, ou le groupe n'existe pas. */
export type EtatExistence = 'oui' | 'non' | 'groupe';

export const MESSAGE_NON_MEMBRE =
  "Désolé, vous n'êtes pas membre de ce groupe. Contactez l'administrateur ou le trésorier du groupe : il vous enverra un lien d'accès pour créer votre compte.";

/**
 * Both request bodies go through here, so the server gets the same spelling of the code whichever
 * question is asked.
 */
const codeEnvoye = ({ code }: FormulaireOubli): string => code.trim().toUpperCase();

/** Ce qui manque encore ; vide quand la demande peut partir. */
export function verifierOubli(saisie: FormulaireOubli): string {
  const { code, par, email, tel } = saisie;
  if (!codeGroupeValide(code)) return 'Saisissez le matricule du groupe (ex. DAH-7K3M)';
  if (par === 'email') return emailValide(email) ? '' : 'Saisissez une adresse e-mail valide';
  // Counts digits only, so spaces do not help: '70 12' has 4 and is refused.
  return tel.replace(/\D/g, '').length < 6 ? 'Saisissez votre numéro WhatsApp' : '';
}

/**
 * `canal` is where the answer goes; email or tel is how the account is found. A phone number can
 * therefore go with the 'email' channel.
 */
export function corpsDemande(
  saisie: FormulaireOubli,
  parWhatsapp = false,
): QuiOublie & { canal: 'email' | 'whatsapp' } {
  const { par, email, tel, indicatif } = saisie;
  const demande = { action: 'demander', code: codeEnvoye(saisie) };
  // Tested before `par`, so the phone is sent whatever the form selected. Pass true only for a
  // form validated with `par` set to 'tel'.
  if (parWhatsapp) return { ...demande, canal: 'whatsapp', tel, indicatif };
  if (par === 'email') return { ...demande, canal: 'email', email: email.trim() };
  return { ...demande, canal: 'email', tel, indicatif };
}

/**
 * Sends only the chosen means, so an unused field never reaches the server.
 */
export function corpsExiste(saisie: FormulaireOubli): QuiOublie {
  const { par, email, tel, indicatif } = saisie;
  const question = { action: 'existe', code: codeEnvoye(saisie) };
  return par === 'email' ? { ...question, email: email.trim() } : { ...question, indicatif, tel };
}

export function etatExistence(
  reponse?: { groupe?: unknown; existe?: unknown } | null,
): EtatExistence {
  // Only a strict true counts. A null or malformed answer is therefore reported as an unknown
  // group, and `existe` is looked at only once the group is confirmed.
  if (reponse?.groupe !== true) return 'groupe';
  return reponse.existe === true ? 'oui' : 'non';
}

export function messageIntrouvable(
  etat: Exclude<EtatExistence, 'oui'>,
  saisie: FormulaireOubli,
): string {
  // Formatted for display, so the person sees the group code in its usual form and not as typed.
  const code = formaterCode(saisie.code);
  if (etat === 'groupe') {
    return `Le matricule ${code} ne correspond à aucun groupe. Vérifiez-le.`;
  }
  return saisie.par === 'email'
    ? `Cet e-mail n'est enregistré dans aucun compte du groupe ${code}. Vérifiez-le, ou essayez avec votre numéro WhatsApp.`
    : `Ce numéro n'est enregistré dans aucun compte du groupe ${code}. Vérifiez-le, ou essayez avec votre e-mail.`;
}
