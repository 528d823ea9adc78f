// Ce qui rouvre le verrou : le code à 4 chiffres et la biométrie. Sans verrou fermé, rien ne le charge.
import { deB64u, versB64u } from '../textes/base64.ts';
import type { EntreeCode } from './verrou.ts';

export const ESSAIS_CODE_MAX = 3;
export const ITERATIONS_CODE = 150_000;
export const CODES_INTERDITS: readonly string[] = [
  ...Array.from({ length: 10 }, (_, n) => String(n).repeat(4)),
  ...['1234', '4321', '0123', '9876'],
];

export function chiffresCode(texte: string): string {
  return texte.replace(/\D/g, '').slice(0, 4);
}

/** Pourquoi ce code est refusé ; vide quand il convient. */
export function erreurCode(code: string, confirmation: string): string {
  if (!/^\d{4}$/.test(code)) return 'Le code doit faire exactement 4 chiffres.';
  if (CODES_INTERDITS.includes(code)) {
    return 'Code trop facile à deviner : choisissez-en un autre.';
  }
  return code === confirmation ? '' : 'Les deux codes ne sont pas identiques.';
}

/** Empreinte d'un code, la même sur tous les appareils pour un même sel. */
export async function hacherCode(code: string, sel: string): Promise<string> {
  const cle = await crypto.subtle.importKey(
    'raw',
    new TextEncoder().encode(code),
    'PBKDF2',
    false,
    ['deriveBits'],
  );
  const bits = await crypto.subtle.deriveBits(
    { name: 'PBKDF2', hash: 'SHA-256', salt: deB64u(sel), iterations: ITERATIONS_CODE },
    cle,
    256,
  );
  return versB64u(new Uint8Array(bits));
}

export async function nouveauCode(code: string, le = Date.now()): Promise<EntreeCode> {
  const sel = versB64u(crypto.getRandomValues(new Uint8Array(16)));
  return { sel, h: await hacherCode(code, sel), essais: 0, le };
}

/** Ce qu'on dit d'un code faux ; à 0 essai restant, il faut revenir au mot de passe. */
export function messageCodeFaux(restant: number): string {
  if (restant > 0) return `Code incorrect — encore ${restant} essai${restant > 1 ? 's' : ''}.`;
  return `${ESSAIS_CODE_MAX} codes faux : reconnectez-vous avec votre mot de passe`;
}

/** Après un code faux : l'entrée à garder, ou aucune quand il faut revenir au mot de passe. */
export function apresCodeFaux(entree: EntreeCode): {
  entree: EntreeCode | null;
  restant: number;
  message: string;
} {
  const essais = (Number(entree.essais) || 0) + 1;
  const restant = Math.max(0, ESSAIS_CODE_MAX - essais);
  return {
    entree: restant ? { ...entree, essais } : null,
    restant,
    message: messageCodeFaux(restant),
  };
}

export function codeRetirable({ gestion, bio }: { gestion: boolean; bio: boolean }): boolean {
  return !gestion || bio;
}

export function nomBioTitre(nom: string): string {
  return nom.startsWith('votre ') ? 'Empreinte' : nom;
}

export function iconeBio(nom: string): 'visage' | 'empreinte' {
  return nom.includes('Face ID') ? 'visage' : 'empreinte';
}
