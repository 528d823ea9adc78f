// Tout ce que l'application sait de la voix de l'appareil. Sans reconnaissance, pas de micro.
import { estNatif } from '@commun/donnees/pont-natif';

export interface ResultatsVoix {
  results: ArrayLike<ArrayLike<{ transcript?: string }>>;
}

export interface ErreurVoix {
  error?: string;
  message?: string;
}

/** Ce dont le guide se sert dans la reconnaissance vocale du navigateur. */
export interface Reconnaissance {
  lang: string;
  interimResults: boolean;
  continuous: boolean;
  maxAlternatives: number;
  onaudiostart: (() => void) | null;
  onresult: ((e: ResultatsVoix) => void) | null;
  onerror: ((e: ErreurVoix) => void) | null;
  onend: (() => void) | null;
  start(): void;
  stop(): void;
  abort(): void;
}

type Fabrique = new () => Reconnaissance;

/** Dans la coque native, elle existe mais n'entend rien : la dictée du clavier la remplace. */
export function reconnaissanceVoix(): Fabrique | null {
  if (typeof window === 'undefined' || estNatif()) return null;
  const w = window as { SpeechRecognition?: Fabrique; webkitSpeechRecognition?: Fabrique };
  return w.SpeechRecognition ?? w.webkitSpeechRecognition ?? null;
}

export const peutParler = (): boolean =>
  'speechSynthesis' in globalThis && 'SpeechSynthesisUtterance' in globalThis;
