import { computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { type SaisieConnexion, formaterCode } from '@commun/regles/acces/acces';
import {
  type EtatExistence,
  type FormulaireOubli,
  corpsExiste,
  etatExistence,
  messageIntrouvable,
  verifierOubli,
} from '@commun/regles/acces/oubli';
import {
  INDICATIF_DEFAUT,
  lireTelephone,
  normaliserSaisieTel,
} from '@commun/regles/personnes/telephone';

const PAUSE_MS = 700;

export interface MessageOubli {
  texte: string;
  attention: boolean;
}

/** Qui a oublié son mot de passe : son groupe, et son e-mail ou son numéro. */
export class IdentiteOubli {
  private readonly serveur = inject(FonctionsServeur);
  /** Première connexion : par le numéro, sans demander d'abord si le compte existe. */
  readonly premiere: boolean;

  readonly code = signal('');
  readonly par = signal<FormulaireOubli['par']>('email');
  readonly tel = signal('');
  readonly indicatif = signal(INDICATIF_DEFAUT);
  readonly email = signal('');
  readonly saisie = computed<FormulaireOubli>(() => ({
    code: this.code(),
    par: this.par(),
    email: this.email(),
    tel: this.tel(),
    indicatif: this.indicatif(),
  }));

  /**
   * Le serveur connaît-il ce compte ? `null` tant que la saisie est incomplète, `libre` quand il n'a
   * pas pu répondre : la demande peut partir quand même.
   */
  readonly connu = linkedSignal<FormulaireOubli, EtatExistence | 'attente' | 'libre' | null>({
    source: this.saisie,
    computation: (saisie) => (verifierOubli(saisie) ? null : 'attente'),
  });
  readonly inconnu = computed(() => {
    const connu = this.connu();
    return connu === 'non' || connu === 'groupe' ? messageIntrouvable(connu, this.saisie()) : '';
  });

  /** Ce qui s'est dit de l'envoi ; changer un champ l'efface, sauf à la première connexion. */
  readonly message = linkedSignal<unknown, MessageOubli | null>({
    source: () => (this.premiere ? null : this.saisie()),
    computation: () => null,
  });
  /** La ligne sous le formulaire : l'envoi d'abord, sinon ce que l'on sait du compte. */
  readonly etat = computed<MessageOubli | null>(() => {
    const message = this.message();
    if (message?.texte) return message;
    if (this.inconnu()) return { texte: this.inconnu(), attention: true };
    const enCours = !this.premiere && this.connu() === 'attente';
    return enCours ? { texte: 'Vérification du compte…', attention: false } : null;
  });

  /** Repart de ce qui était tapé à la connexion. */
  constructor(premiere: boolean, { code, identifiant }: SaisieConnexion) {
    this.premiere = premiere;
    this.code.set(formaterCode(code));
    if (identifiant.includes('@')) {
      this.email.set(identifiant);
    } else if (identifiant.replace(/\D/g, '').length >= 6) {
      const { ind, num, tel } = normaliserSaisieTel(identifiant, INDICATIF_DEFAUT);
      // Trop long pour ce pays, il vient d'un autre : entier, il reste à choisir lequel.
      const entier = lireTelephone(identifiant, INDICATIF_DEFAUT).num === num;
      this.tel.set(entier ? tel : identifiant);
      this.indicatif.set(ind);
      this.par.set('tel');
    }
    if (premiere) this.par.set('tel');
    else this.verifierExistence();
  }

  private verifierExistence(): void {
    effect((surChangement) => {
      const saisie = this.saisie();
      if (verifierOubli(saisie)) return;
      let derniere = true;
      const demander = async () => {
        const etat = await this.serveur
          .lire('mdp-oublie', 'existe', corpsExiste(saisie))
          .then(etatExistence, () => 'libre' as const);
        if (derniere) this.connu.set(etat);
      };
      const minuteur = setTimeout(() => void demander(), PAUSE_MS);
      surChangement(() => {
        derniere = false;
        clearTimeout(minuteur);
      });
    });
  }
}
