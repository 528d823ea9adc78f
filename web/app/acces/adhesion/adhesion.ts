/*
 * Leads a person from an invitation link to an account: form, received code, password, end.
 * `continuer` sends the form and moves on to the code, or straight to the password when the server
 * wants no code. `verifierCode` exchanges the code for a proof, which `inscrire` attaches to the
 * registration. These three share `envoi`, so that only one of their requests runs at a time. A
 * refusal that the form can correct brings the person back to the first step.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { Location } from '@angular/common';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, RouterLink } from '@angular/router';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { AntiRobot } from '@commun/kit/captcha';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { Icone } from '@commun/kit/icone';
import { jetonValide } from '@commun/regles/acces/acces';
import { jetonLien } from '@commun/regles/acces/invitation';
import type { Envoi } from '@commun/regles/actions';
import { Acces, type PrefillConnexion } from '../../partage/acces';
import { retourTelephone } from '../../partage/retour-telephone';
import { HaloOr } from '../../plateforme/halo';
import { AccesCadre } from '../cadre-acces';
import { CODE_FAUX, CodeRecu } from '../code-recu';
import { FocusArrivee } from '../focus-arrivee';
import { JetonAntiRobot } from '../jeton-anti-robot';
import { NouveauMdp } from '../nouveau-mdp';
import { PREMIER_CHOIX, PremierChoix } from '../premier-choix';
import { SaisieCode } from '../saisie-code';
import { FormulaireAdhesion } from './formulaire-adhesion';
import { InvitationRecue } from './invitation-recue';
import { CHAMP_EMAIL, CHAMP_NOM, CHAMP_TEL, PersonneInvitee } from './personne-invitee';

/**
 * Only the steps the person goes through: the error and the loading come from the state of the
 * link, in `etape`.
 */
type Etape = 'formulaire' | 'code' | 'mdp' | 'fin';

/** Refus qui parlent d'un champ du formulaire. */
const CHAMPS_REFUSES: Readonly<Record<string, string>> = {
  'deja-membre': CHAMP_TEL,
  'email-pris': CHAMP_EMAIL,
};
/** Refus de l'inscription qui se corrigent dans le formulaire. */
const RETOURS = ['deja-membre', 'email-pris', 'identifiant-pris', 'preuve', 'groupe-plein'];

/** Devenir membre d'un groupe par son lien d'invitation. */
@Component({
  selector: 'w-adhesion',
  imports: [
    AccesCadre,
    AntiRobot,
    FormulaireAdhesion,
    HaloOr,
    Icone,
    NouveauMdp,
    RouterLink,
    SaisieCode,
  ],
  templateUrl: './adhesion.html',
  styleUrl: './adhesion.css',
})
export class Adhesion {
  protected readonly acces = inject(Acces);
  private readonly vie = inject(DestroyRef);
  private readonly focus = new FocusArrivee();

  protected readonly invitation = new InvitationRecue();
  /**
   * Built from the invitation, so it must be declared after it: fields are initialised in order.
   */
  protected readonly personne = new PersonneInvitee(this.invitation);
  protected readonly recu = new CodeRecu();
  protected readonly robot = new JetonAntiRobot();

  private readonly avancee = signal<Etape>('formulaire');
  /**
   * The link comes before the progress made: if a request reveals that it has expired, the error
   * replaces the current step, even the password one, without `avancee` changing.
   */
  protected readonly etape = computed(() => {
    if (this.invitation.codeErreur()) return 'erreur';
    return this.invitation.groupe() ? this.avancee() : 'chargement';
  });
  /** L'étape peut envoyer une demande que le serveur n'accepte pas d'un robot. */
  protected readonly verifie = computed(() => {
    // At the password step, a robot token goes with the registration only when there is no proof,
    // which is the case of a group without WhatsApp codes.
    const etape = this.etape();
    return (
      etape === 'formulaire' || etape === 'code' || (etape === 'mdp' && !this.invitation.whatsapp())
    );
  });
  protected readonly envoi = signal(false);
  /** Ce qui ne se dit sous aucun champ du formulaire. */
  protected readonly message = signal('');
  protected readonly erreurMdp = signal('');
  /** Le compte créé. */
  protected readonly fin = signal<PrefillConnexion | null>(null);
  /** Il attend qu'un responsable l'accepte. */
  protected readonly aAccepter = signal(false);
  protected readonly premierChoix = signal('');
  /**
   * The type leaves out `jeton` because `InvitationRecue.agir` adds the one of the current link.
   */
  private readonly premier = new PremierChoix<Omit<Envoi<'adhesion', 'inscrire'>, 'jeton'>>();

  /** Le serveur a vu le code juste ; à joindre à l'inscription. */
  private preuve = '';

  constructor() {
    // Must be called from the constructor: `inject` and `takeUntilDestroyed` without argument need
    // the injection context.
    this.suivreAdresse();
    this.vie.onDestroy(() => (this.preuve = ''));
    retourTelephone(
      () => ['code', 'mdp'].includes(this.etape()),
      // Une inscription partie aboutit d'abord : sa réponse dit où la personne va.
      () => this.envoi() || this.retourFormulaire(),
    );
  }

  /** Un autre lien peut arriver pendant que la page est ouverte : l'application installée le lui donne. */
  private suivreAdresse(): void {
    const adresse = inject(Location);
    let premiere = true;
    inject(ActivatedRoute)
      .fragment.pipe(takeUntilDestroyed())
      .subscribe((fragment) => {
        // The first value goes through even without a token, so that `ouvrir` can fall back on the
        // link kept by the tab. Later values without one are ignored, otherwise they would restart
        // a form being filled in.
        const jeton = jetonLien(fragment) || jetonLien(location.hash);
        if (!jeton && !premiere) return;
        premiere = false;
        // Le jeton invite dans le groupe : il ne reste ni à l'écran, ni dans l'historique.
        if (jeton) adresse.replaceState('/adhesion');
        void this.ouvrir(jeton);
      });
  }

  /** Sans jeton, le lien que l'onglet a retenu. */
  protected async ouvrir(jeton = ''): Promise<void> {
    // The proof, the code and the step reached belong to the previous link: nothing of them may
    // carry over to the new one.
    this.preuve = '';
    this.recu.oublier();
    this.message.set('');
    this.avancee.set('formulaire');
    await this.invitation.ouvrir(jeton);
    // Read after the wait, since the key arrives with the server's answer about the link.
    this.robot.cleTurnstile.set(this.invitation.turnstile);
    this.focus.viser(CHAMP_NOM);
  }

  // — Dire qui l'on est, et recevoir un code —

  protected async continuer(renvoi = false): Promise<void> {
    if (this.envoi() || this.robot.verification()) return;
    // Pour un renvoi, le formulaire a déjà été contrôlé, et n'est plus là pour montrer une faute.
    const defaut = renvoi ? null : this.personne.defaut();
    if (defaut) return this.signaler(defaut.message, defaut.id);
    this.envoi.set(true);
    this.message.set('');
    try {
      const corps = { ...this.personne.corps(), ...this.robot.prendre() };
      const { sansCode, ref } = await this.invitation.agir('demander', corps);
      // The empty proof records that no code was asked for. Returning from here still runs the
      // `finally`, which frees `envoi`.
      if (sansCode === true) return this.choisirMdp('');
      if (typeof ref !== 'string' || !jetonValide(ref)) {
        throw new ErreurApi('erreur', "Le code n'a pas pu être envoyé : réessayez.");
      }
      this.recu.attendre(ref, renvoi);
      this.avancee.set('code');
      this.focus.viser('adhOtp');
    } catch (cause) {
      const texte = texteErreurAppel(cause);
      // A failed resend finds the person at the code step, so the text goes there. Otherwise the
      // refusal picks the field: `deja-membre` points to the phone number, and an unlisted code
      // gives no id, so the text goes to the bottom of the form.
      if (this.etape() === 'code') this.recu.erreurCode.set(texte);
      else this.signaler(texte, CHAMPS_REFUSES[enErreurApi(cause).code]);
    } finally {
      this.envoi.set(false);
    }
  }

  /** Sous son champ quand il est à l'écran, sinon au bas du formulaire. */
  private signaler(texte: string, id?: string): void {
    const marque = !!id && marquerChampFaux(id, texte);
    this.message.set(marque ? '' : texte);
    if (marque) document.getElementById(id)?.focus();
  }

  protected renvoyer(): void {
    if (!this.recu.attente()) void this.continuer(true);
  }

  protected async verifierCode(): Promise<void> {
    // While a request is running, `essayer` is not even called.
    const essai = this.envoi() ? null : this.recu.essayer();
    if (!essai) return;
    this.envoi.set(true);
    try {
      const corps = { ...this.personne.corps(), ...essai };
      const { preuve } = await this.invitation.agir('verifier-code', corps);
      // An answer without a proof counts as a wrong code, and the person stays on this step.
      if (typeof preuve !== 'string' || !preuve) throw new ErreurApi('code-faux', CODE_FAUX);
      this.recu.oublier();
      this.choisirMdp(preuve);
    } catch (cause) {
      this.recu.erreurCode.set(texteErreurAppel(cause));
    } finally {
      this.envoi.set(false);
    }
  }

  protected retourFormulaire(): void {
    this.recu.oublier();
    this.avancee.set('formulaire');
    this.focus.viser(CHAMP_TEL);
  }

  // — Choisir son mot de passe, et créer le compte —

  private choisirMdp(preuve: string): void {
    this.preuve = preuve;
    this.erreurMdp.set('');
    this.avancee.set('mdp');
  }

  protected async inscrire(mdp: string, formulaire: NouveauMdp): Promise<void> {
    if (this.envoi()) return;
    // Copied before the wait, because opening another link or leaving the page empties the field
    // while the request is running.
    const { preuve } = this;
    if (this.invitation.whatsapp() && !preuve) return this.retourFormulaire();
    this.envoi.set(true);
    this.erreurMdp.set('');
    try {
      const corps = this.personne.corps();
      const whatsapp = this.personne.wa() && this.invitation.waRecus();
      const { recu, pris } = await this.premier.envoyer(
        { ...corps, whatsapp, mdp, ...(preuve && { preuve }) },
        (choix) =>
          this.invitation.agir('inscrire', { ...choix, ...(!preuve && this.robot.prendre()) }),
        (cause, avant) => enErreurApi(cause).code === 'deja-membre' && avant.tel === corps.tel,
      );
      this.invitation.oublier();
      this.preuve = '';
      // The link and the proof are forgotten even if the page was left meanwhile, but the move to
      // the login page must not happen then.
      if (this.vie.destroyed) return;
      formulaire.vider();
      const fin = {
        code: recu.code ?? '',
        identifiant: recu.identifiant || this.personne.tel(),
      };
      // An account waiting for approval cannot sign in yet, so neither the password nor `auto` is
      // passed on.
      const entree = recu.attente === true ? fin : { ...fin, mdp: pris, auto: true };
      this.fin.set(entree);
      this.aAccepter.set(recu.attente === true);
      // The password retained may be that of an earlier attempt; when it differs from the one just
      // typed, the end step is shown to say so instead of going straight to the login.
      this.premierChoix.set(pris === mdp ? '' : PREMIER_CHOIX);
      if (this.aAccepter() || this.premierChoix()) this.avancee.set('fin');
      else await this.acces.versConnexion(entree);
    } catch (cause) {
      this.refuser(enErreurApi(cause));
    } finally {
      this.envoi.set(false);
    }
  }

  private refuser(erreur: ErreurApi): void {
    const texte = texteErreurAppel(erreur);
    // What the form cannot correct is shown under the password, and the proof is kept for another
    // try.
    if (!RETOURS.includes(erreur.code)) return this.erreurMdp.set(texte);
    this.preuve = '';
    this.avancee.set('formulaire');
    const id = CHAMPS_REFUSES[erreur.code];
    this.message.set(id ? '' : texte);
    // The form is not back on screen yet, so marking the field waits. `groupe-plein` has no field:
    // its text was already set as the general message above.
    if (id) this.focus.ensuite(() => this.signaler(texte, id));
  }
}
