/*
 * Keeps the account's 4-digit lock code in step between the server, which decides, and this
 * device, which stores a hashed entry to recognise the code without a network. Operations that
 * call the server take the current uid first, await the answer, then check that this account is
 * still open before they write anything. The signals of EtatVerrou drive the choice screen:
 * changerCode picks its mode and opens it, fermerChoix and bloquer close it.
 */
import { Injectable, inject } from '@angular/core';
import { AvisCourant } from '@commun/kit/avis';
import {
  ESSAIS_CODE_MAX,
  codeRetirable,
  erreurCode,
  hacherCode,
  messageCodeFaux,
  nouveauCode,
} from '@commun/regles/acces/ouvrir-verrou';
import { Acces } from '../partage/acces';
import { CodeServeur } from './code-serveur';
import { type ChoixMode, EtatVerrou } from './etat-verrou';
import { MemoireVerrou } from './memoire-verrou';
import { SortiesVerrou } from './sorties';

const SESSION_FERMEE = 'Session fermée';
const QUATRE_CHIFFRES = 'Le code doit faire exactement 4 chiffres.';
/**
 * Shown when an answer holds neither a result nor an error, which is how CodeServeur reports a
 * server it could not reach.
 */
const HORS_LIGNE = 'Pas de connexion : réessayez dans un instant.';

/**
 * Choisir, changer ou retirer le code du compte. Les opérations du choix rendent la phrase à
 * montrer, vide quand tout s'est bien passé.
 */
@Injectable({ providedIn: 'root' })
export class CodeCompte {
  private readonly avis = inject(AvisCourant);
  private readonly acces = inject(Acces);
  private readonly serveur = inject(CodeServeur);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly sorties = inject(SortiesVerrou);

  async enregistrerCode(code: string, confirmation: string, actuel = ''): Promise<string> {
    const uid = this.etat.compte()?.uid;
    if (!uid) return SESSION_FERMEE;
    const refus = erreurCode(code, confirmation);
    if (refus) return refus;
    const mdp = this.acces.mdpPourCode();
    // One proof at most goes with the new code, and a typed current code wins over the password
    // kept since sign-in. With neither, the object is empty and the server decides alone.
    const preuve = actuel ? { actuel } : mdp ? { mdp } : {};
    const { r, erreur } = await this.serveur.definir(code, preuve);
    // The account may have closed or changed during the call. Without this check, the code would
    // be written under a uid that is no longer open.
    if (!this.etat.estOuvert(uid)) return SESSION_FERMEE;
    // No return here: after bloquer has cleared the local entry and started leaving, control falls
    // through to the return of erreur.message.
    if (erreur?.code === 'bloque') this.bloquer(uid);
    if (erreur?.code === 'code-actuel') {
      return "Pour choisir un nouveau code, reconnectez-vous avec votre mot de passe (« Code oublié ? » sur l'écran du verrou).";
    }
    if (erreur) return erreur.message;
    if (!r) return 'Pas de connexion : le code se choisit en ligne, réessayez dans un instant.';
    if (!r.ok) return "Le code n'a pas pu être enregistré : réessayez.";
    await this.apprendre(uid, code, r.le);
    this.memoire.garderCompte(uid, { code: true });
    // Forgotten only once the code is accepted, so a failed attempt can be repeated with the same
    // password as proof.
    this.acces.oublierMdpPourCode();
    this.fermerChoix('Code enregistré : le même sur tous vos appareils');
    return '';
  }

  /** Le compte a déjà un code : cet appareil l'apprend. */
  async saisirCodeCompte(code: string): Promise<string> {
    const uid = this.etat.compte()?.uid;
    if (!uid) return SESSION_FERMEE;
    if (!/^\d{4}$/.test(code)) return QUATRE_CHIFFRES;
    const { r, erreur } = await this.serveur.verifier(code);
    if (!this.etat.estOuvert(uid)) return SESSION_FERMEE;
    if (!r) return erreur?.message ?? HORS_LIGNE;
    // In both cases there is no code left to recognise, so the open screen switches to choosing a
    // new one. Only the blocked case also returns a sentence.
    if (r.aucun || r.bloque) this.codeOublie();
    if (r.aucun) return '';
    if (r.bloque) return `${ESSAIS_CODE_MAX} codes faux : choisissez un nouveau code.`;
    if (!r.ok) return messageCodeFaux(r.restant ?? 0);
    await this.apprendre(uid, code, r.le);
    this.fermerChoix('Code reconnu : le même que sur vos autres appareils');
    return '';
  }

  /** Avant un changement ; « bloque » : la personne est déjà renvoyée à son mot de passe. */
  async verifierCodeActuel(code: string): Promise<string> {
    const uid = this.etat.compte()?.uid;
    if (!uid) return SESSION_FERMEE;
    const { r, erreur } = await this.serveur.verifierActuel(code);
    if (!this.etat.estOuvert(uid)) return SESSION_FERMEE;
    if (!r) return erreur?.message ?? HORS_LIGNE;
    if (r.ok) return '';
    // The server holds no code to compare with, so the entry stored on this device judges instead.
    if (r.aucun) return (await this.correspondIci(uid, code)) ? '' : 'Code incorrect.';
    if (!r.bloque) return messageCodeFaux(r.restant ?? 0);
    this.bloquer(uid);
    // A marker for the caller, not a sentence to show: bloquer has already displayed the notice.
    return 'bloque';
  }

  codeOublie(): void {
    this.etat.choixMode.set('choisir');
  }

  async changerCode(): Promise<void> {
    const uid = this.etat.compte()?.uid;
    if (!uid) return;
    let mode: ChoixMode = 'changer';
    // A device that knows the code can go straight to changing it. Otherwise the server says
    // whether one exists: it is then typed in ('saisir'), or else chosen ('choisir').
    if (!this.memoire.codeDe(uid)) {
      const { r } = await this.serveur.etat();
      if (!this.etat.estOuvert(uid)) return;
      mode = r?.defini ? 'saisir' : 'choisir';
    }
    this.etat.choixMode.set(mode);
    this.etat.codeObligatoire.set(false);
    this.etat.choixCode.set(true);
  }

  async retirerCode(): Promise<void> {
    const compte = this.etat.compte();
    if (!compte) return;
    const { uid, gestion } = compte;
    if (!codeRetirable({ gestion, bio: this.memoire.cleIci(uid) })) {
      this.avis.montrer(
        "Administrateur et trésorier : gardez au moins une sécurité (activez Face ID ou l'empreinte avant de retirer le code)",
        4_000,
      );
      return;
    }
    const { r, erreur } = await this.serveur.retirer();
    if (!this.etat.estOuvert(uid)) return;
    if (!r) {
      this.avis.montrer(erreur?.message ?? HORS_LIGNE, 3_500);
      return;
    }
    // Local memory changes only after the server has answered, so a failed removal leaves the code
    // working here.
    this.memoire.ecrireCode(uid, null);
    this.memoire.garderCompte(uid, { code: false });
    this.avis.montrer('Code à 4 chiffres retiré de tous vos appareils');
  }

  /** Garde de quoi reconnaître ce code ici, même sans réseau. */
  async apprendre(uid: string, code: string, srv: number | undefined): Promise<void> {
    const entree = await nouveauCode(code);
    this.memoire.ecrireCode(uid, srv === undefined ? entree : { ...entree, srv });
  }

  /** Ce code est-il celui que cet appareil connaît ? */
  async correspondIci(uid: string, code: string): Promise<boolean> {
    // Hashes the typed code with the stored salt and compares it with the stored hash. With no
    // entry, the result is false and nothing is hashed.
    const entree = this.memoire.codeDe(uid);
    try {
      return !!entree && (await hacherCode(code, entree.sel)) === entree.h;
    } catch {
      // Une entrée abîmée ne reconnaît aucun code.
      return false;
    }
  }

  private fermerChoix(avis: string): void {
    this.etat.choixCode.set(false);
    this.etat.codeObligatoire.set(false);
    this.avis.montrer(avis, 3_500);
  }

  private bloquer(uid: string): void {
    this.memoire.ecrireCode(uid, null);
    this.etat.choixCode.set(false);
    this.avis.montrer(messageCodeFaux(0), 3_500);
    // Not awaited, so the caller can return its sentence while the exit goes on.
    void this.sorties.quitter();
  }
}
