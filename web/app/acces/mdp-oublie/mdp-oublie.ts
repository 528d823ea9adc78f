/*
 * Moves a person through the steps held in `etape`, where 'choix' appears only when several
 * accounts answer to the same code. `envoyer` asks for a code, `verifierCode` trades it for a
 * token kept in `jeton`, and `changer` spends that token through ChangementMdp. The typed identity
 * lives in IdentiteOubli and the awaited code in CodeRecu, so going back a step keeps the first
 * and forgets the second. `envoi` is shared by the request and the verification, so neither starts
 * while the other is running.
 */
import { Component, DestroyRef, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import type { CompteOubli, CompteRouvert } from '@commun/regles/acces/actions';
import type { Retour } from '@commun/regles/actions';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { TextesApp } from '@commun/donnees/textes-app';
import { AntiRobot } from '@commun/kit/captcha';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { ecranAuMoins } from '@commun/kit/largeur-ecran';
import { accesDuLien, codeGroupeValide, jetonValide } from '@commun/regles/acces/acces';
import { MESSAGE_NON_MEMBRE, corpsDemande, verifierOubli } from '@commun/regles/acces/oubli';
import { Acces } from '../../partage/acces';
import { cleReinitValide } from '../../partage/depart';
import { retourTelephone } from '../../partage/retour-telephone';
import { HaloOr } from '../../plateforme/halo';
import { AccesCadre } from '../cadre-acces';
import { ChangementMdp, enTexte, lireCompte } from '../changement-mdp';
import { CODE_FAUX, CodeRecu } from '../code-recu';
import { FocusArrivee } from '../focus-arrivee';
import { JetonAntiRobot } from '../jeton-anti-robot';
import { MdpChange } from '../mdp-change';
import { NouveauMdp } from '../nouveau-mdp';
import { SaisieCode } from '../saisie-code';
import { DemandeOubli } from './demande-oubli';
import { IdentiteOubli } from './identite-oubli';

/**
 * Mot de passe oublié, et première connexion (`premiere` dans les données de la route) : la personne
 * dit qui elle est, tape le code reçu, choisit son mot de passe et se retrouve connectée.
 */
@Component({
  selector: 'w-mdp-oublie',
  imports: [
    AccesCadre,
    AntiRobot,
    HaloOr,
    Icone,
    DemandeOubli,
    MdpChange,
    NouveauMdp,
    RouterLink,
    SaisieCode,
    TempsDeVoir,
  ],
  templateUrl: './mdp-oublie.html',
  styleUrl: './mdp-oublie.css',
})
export class MdpOublie {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly routeur = inject(Router);
  private readonly vie = inject(DestroyRef);
  private readonly focus = new FocusArrivee();
  protected readonly textes = inject(TextesApp);

  /**
   * Set in the constructor, because it depends on the route data and `qui` depends on it in turn.
   */
  protected readonly premiere: boolean;
  protected readonly qui: IdentiteOubli;
  protected readonly recu = new CodeRecu();
  protected readonly robot = new JetonAntiRobot();
  protected readonly changement = new ChangementMdp();
  protected readonly large = ecranAuMoins(1025);

  protected readonly etape = signal<'demande' | 'code' | 'choix' | 'mdp'>('demande');
  protected readonly envoi = signal(false);
  /** Le dernier envoi a échoué, et peut réussir une autre fois. */
  protected readonly erreurEnvoi = signal(false);
  /** Le serveur peut envoyer un message WhatsApp. */
  protected readonly whatsapp = signal(false);
  /** La demande est chez les responsables du groupe. */
  protected readonly envoye = signal('');
  protected readonly infoEnvoi = signal('');
  /** Son e-mail ne lui sert peut-être plus : le code peut venir au numéro qu'elle a donné. */
  protected readonly aussiWhatsapp = signal(false);
  /** Elle l'y a reçu : les suivants y viennent aussi. */
  protected readonly surWhatsapp = signal(false);
  protected readonly choix = signal<CompteRouvert[]>([]);
  protected readonly compte = signal<CompteOubli>(lireCompte({}));
  /**
   * Written only by `choisirMdp` and emptied when the page is destroyed. It is no signal because
   * nothing displayed derives from it.
   */
  private jeton = '';

  /**
   * No account check runs on a first connection, so waiting for its answer would block the form
   * for good. Otherwise null, 'attente', 'non' and 'groupe' all hold the request back.
   */
  protected readonly pret = computed(
    () => this.premiere || ['oui', 'libre'].includes(this.qui.connu() ?? ''),
  );
  protected readonly libChanger = computed(() =>
    this.qui.par() === 'email' ? "Changer d'e-mail" : 'Changer de numéro',
  );
  /**
   * The order matters: a retry in progress must read "Envoi…" although `erreurEnvoi` is still true
   * from the failure before it.
   */
  protected readonly bouton = computed(() => {
    if (this.envoi()) return 'Envoi…';
    if (this.robot.verification()) return 'Vérification…';
    if (this.erreurEnvoi()) return 'Réessayer';
    return this.premiere ? 'Se connecter' : this.textes.t('oubli.bouton-code');
  });

  constructor() {
    const { data, queryParamMap } = inject(ActivatedRoute).snapshot;
    this.premiere = data['premiere'] === true;
    const tape = inject(Acces).saisieConnexion();
    // The code in the link is read only for a first connection, where it takes precedence over the
    // one typed at sign-in.
    const lien = this.premiere ? accesDuLien(queryParamMap.get('code')).code : '';
    this.qui = new IdentiteOubli(this.premiere, { ...tape, code: lien || tape.code });
    void this.lireCanaux();
    this.focus.viser(this.premierVide());
    this.vie.onDestroy(() => (this.jeton = ''));
    // The phone's return is taken over only on the code step, where it goes back to the request.
    // On the other steps it keeps its usual effect.
    retourTelephone(
      () => this.etape() === 'code',
      () => this.changerNumero(),
    );
  }

  /**
   * Any failure leaves `whatsapp` false, so a first connection is also sent to the sign-in page
   * when the channels could not be read.
   */
  private async lireCanaux(): Promise<void> {
    try {
      const canaux = await this.serveur.lire('mdp-oublie', 'canaux', {});
      this.whatsapp.set(canaux.whatsapp === true);
      this.robot.cleTurnstile.set(enTexte(canaux.turnstile));
    } catch {
      // L'envoi dira lui-même que le serveur ne répond pas.
    }
    // Sans WhatsApp, une première connexion n'a rien à proposer.
    if (!this.premiere || this.whatsapp() || this.vie.destroyed) return;
    const code = this.qui.code();
    // Replaces the history entry, since going back to this page would only redirect again.
    await this.routeur.navigate(['/connexion'], {
      queryParams: code ? { code } : {},
      replaceUrl: true,
    });
  }

  // — Dire qui l'on est —

  private champDuCompte(): string {
    return this.qui.par() === 'email' ? 'oubEmail' : 'oubTel';
  }

  /**
   * `par` holds 'email' or 'tel', which are also the names of the two signals, hence the double
   * access. Null means that nothing is left to fill in.
   */
  private premierVide(): string | null {
    if (!this.qui.code()) return 'oubCode';
    return this.qui[this.qui.par()]() ? null : this.champDuCompte();
  }

  // — Demander un code —

  protected async envoyer(
    renvoi = false,
    parWhatsapp = this.premiere || this.surWhatsapp(),
  ): Promise<void> {
    // A first connection can only go through WhatsApp, so without it there is nothing to send.
    if (this.envoi() || (this.premiere && !this.whatsapp())) return;
    const saisie = this.qui.saisie();
    const manque = verifierOubli(saisie);
    // Must come before the `pret` test: an incomplete entry leaves `connu` at null, so `pret`
    // would stop the request without telling the person what is missing.
    if (manque) return this.signaler(manque);
    if (!this.pret() || this.robot.verification()) return;
    this.envoi.set(true);
    this.qui.message.set(null);
    try {
      // Un appareil où la personne est déjà entrée reçoit toujours son code.
      const appareilId = this.k.idAppareil();
      const demande = { ...corpsDemande(saisie, parWhatsapp), appareilId };
      // The anti-robot token serves only once, so it is taken after every test that could still
      // give up the request.
      const corps = { ...demande, ...this.robot.prendre() };
      const reponse = await this.serveur.agir('mdp-oublie', 'demander', corps);
      this.suivreDemande(reponse, renvoi);
      // Remembered only after success: if WhatsApp refuses, the next resend keeps the previous
      // channel.
      if (reponse.ok) this.surWhatsapp.set(parWhatsapp);
    } catch (cause) {
      this.expliquer(enErreurApi(cause));
    } finally {
      this.envoi.set(false);
    }
  }

  /**
   * An invalid group code is blamed before the account field. When the field cannot be marked, the
   * reason goes to the line under the form instead.
   */
  private signaler(manque: string): void {
    this.qui.message.set(null);
    const id = codeGroupeValide(this.qui.code()) ? this.champDuCompte() : 'oubCode';
    if (marquerChampFaux(id, `${manque}.`)) document.getElementById(id)?.focus();
    else this.qui.message.set({ texte: manque, attention: true });
  }

  /**
   * Three outcomes: a refusal keeps the current step, a code with a valid reference opens the code
   * step, and any other success means that the request went to the group's managers. A code
   * announced with a malformed `ref` also takes this last path, since it could not be checked
   * later.
   */
  private suivreDemande(reponse: Retour<'mdp-oublie', 'demander'>, renvoi: boolean): void {
    const { ok, code, ref = '', message = '', indisponible, whatsapp } = reponse;
    this.erreurEnvoi.set(false);
    if (!ok) {
      if (indisponible) this.whatsapp.set(false);
      this.qui.message.set({ texte: message, attention: true });
      if (this.etape() === 'code') this.recu.erreurCode.set(message || 'Envoi impossible.');
    } else if (code && jetonValide(ref)) {
      this.recu.attendre(ref, renvoi);
      this.aussiWhatsapp.set(whatsapp === true);
      this.infoEnvoi.set(
        message || 'Un code à 6 chiffres vient de vous être envoyé. Il est valable 10 minutes.',
      );
      this.etape.set('code');
      this.focus.viser('oubOtp');
    } else {
      this.recu.oublier();
      this.etape.set('demande');
      this.envoye.set(message || 'Votre demande a été transmise aux responsables de votre groupe.');
    }
  }

  private expliquer(erreur: ErreurApi): void {
    const arrete = erreur.code === 'stop';
    if (arrete) {
      this.whatsapp.set(false);
      this.aussiWhatsapp.set(false);
    }
    // Trying again can help with 'reseau', so the button offers it, but not with 'stop' or a code
    // such as 'numero-inconnu', where the same entry would fail again.
    this.erreurEnvoi.set(!arrete && !erreur.code.endsWith('-inconnu'));
    const texte =
      this.premiere && erreur.code === 'numero-inconnu'
        ? MESSAGE_NON_MEMBRE
        : texteErreurAppel(erreur);
    if (this.etape() === 'code') this.recu.erreurCode.set(texte);
    else this.qui.message.set({ texte, attention: true });
  }

  /**
   * Keeps the current channel, and does nothing while the wait after the last code is running.
   */
  protected renvoyer(): void {
    if (!this.recu.attente()) void this.envoyer(true);
  }

  /** Sans attendre : rien n'est encore parti à ce numéro. */
  protected recevoirSurWhatsapp(): void {
    void this.envoyer(true, true);
  }

  /**
   * The WhatsApp choice held for the previous entry. Left on, it would also send the code for a
   * newly typed e-mail that way.
   */
  protected changerNumero(): void {
    this.surWhatsapp.set(false);
    this.recu.oublier();
    this.etape.set('demande');
    this.focus.viser(this.champDuCompte());
  }

  // — Vérifier le code —

  protected async verifierCode(): Promise<void> {
    // `essayer` is not even called during a send, so no attempt is used up for nothing. It gives a
    // falsy value when there is nothing to submit.
    const essai = this.envoi() ? null : this.recu.essayer();
    if (!essai) return;
    this.envoi.set(true);
    try {
      const recu = await this.serveur.agir('mdp-oublie', 'verifier-code', essai);
      // Accounts without a valid token could not change their password, so they are dropped before
      // counting. With two left the person chooses; with one or none, the `jeton` of the answer
      // itself is used.
      const comptes = (recu.comptes ?? []).filter((c) => cleReinitValide(c.jeton));
      if (comptes.length > 1) {
        this.recu.oublier();
        this.choix.set(comptes as CompteRouvert[]);
        this.etape.set('choix');
        return;
      }
      const jeton = recu.jeton ?? '';
      // Thrown here so that an unusable answer is shown through the same catch as a refusal from
      // the server.
      if (!cleReinitValide(jeton)) throw new ErreurApi('code-faux', CODE_FAUX);
      // The code has done its work and must be forgotten before the next call: if `verifier`
      // fails, sending it again would be pointless and a new one has to be requested.
      this.recu.oublier();
      this.choisirMdp(
        jeton,
        lireCompte(await this.serveur.lire('mdp-oublie', 'verifier', { jeton })),
      );
    } catch (cause) {
      this.recu.erreurCode.set(texteErreurAppel(cause));
    } finally {
      this.envoi.set(false);
    }
  }

  /**
   * Each account carries its own token and details, so unlike the single-account path this needs
   * no further call.
   */
  protected choisirCompte(compte: CompteRouvert): void {
    this.choix.set([]);
    this.choisirMdp(compte.jeton, lireCompte({ ...compte }));
  }

  // — Choisir le mot de passe —

  private choisirMdp(jeton: string, compte: CompteOubli): void {
    this.jeton = jeton;
    this.compte.set(compte);
    this.changement.erreur.set('');
    this.etape.set('mdp');
  }

  protected changer(mdp: string, formulaire: NouveauMdp): void {
    // The identifier comes from the account the server returned, not from what was typed, which
    // may be an e-mail.
    const connu = { code: this.qui.code(), identifiant: this.compte().identifiant };
    void this.changement.changer(this.jeton, mdp, formulaire, connu);
  }
}
