import { signal } from '@angular/core';
import { texteParle } from './dictee';
import { peutParler } from './voix-navigateur';

/** Lit les réponses à voix haute, une à la fois. */
export class VoixTuvo {
  private readonly _parle = signal(false);
  readonly parle = this._parle.asReadonly();
  /** Les signes tardifs d'une lecture arrêtée ne disent rien de la suivante. */
  private lecture: SpeechSynthesisUtterance | null = null;

  parler(texte: string): void {
    if (!peutParler() || !texte) return;
    this.taire();
    const lecture = new SpeechSynthesisUtterance(texteParle(texte));
    lecture.lang = 'fr-FR';
    const francaise = speechSynthesis.getVoices().find(({ lang }) => /^fr([-_]|$)/i.test(lang));
    if (francaise) lecture.voice = francaise;
    const dire = (parle: boolean) => () => {
      if (this.lecture === lecture) this._parle.set(parle);
    };
    lecture.onstart = dire(true);
    lecture.onend = lecture.onerror = dire(false);
    this.lecture = lecture;
    speechSynthesis.speak(lecture);
  }

  taire(): void {
    this.lecture = null;
    this._parle.set(false);
    if (peutParler()) speechSynthesis.cancel();
  }
}
