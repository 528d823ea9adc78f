/*
 * Holds the form for the accounts that receive a group's online payments, and moves it between
 * screen and server. Opening a group triggers charger, which fills f and etat; changer edits f;
 * enregistrer sends a snapshot, asks for a password when the server wants one, then clears the
 * keys now held there. envoi lets one save run at a time, and the lecture counter discards replies
 * belonging to an earlier read. It must be constructed in an injection context, because of inject
 * and effect.
 */
import { computed, effect, inject, signal, untracked } from '@angular/core';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import type { Retour } from '@commun/regles/actions';
import {
  LIBELLES_MOYENS,
  MOYEN_OM_LIEN,
  MOYEN_WAVE_LIEN,
} from '@commun/regles/argent/moyens-paiement';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import {
  type ComptesEncaissement,
  type EtatEncaissement,
  FORMULAIRE_VIDE,
  type FormulaireEncaissement,
  WAVE_SANS_LIEN,
  avecWavesSansLien,
  comptesAEnregistrer,
  formulaireDe,
  sansClesGardees,
  waveSansLien,
} from './formulaire-encaissement';

/**
 * Counts sends, the first included: four sends leave room for three password prompts.
 */
const ESSAIS_MDP = 4;
const DESTINATION =
  "Vous changez où arrive l'argent des membres (numéro ou lien Wave, RIB ou clés). Tous les administrateurs et trésoriers du groupe en seront prévenus.";

/**
 * The two entries after the spread replace the shared labels for those methods.
 */
const LIBELLES: Readonly<Record<string, string>> = {
  ...LIBELLES_MOYENS,
  [MOYEN_WAVE_LIEN]: 'Wave du groupe (lien)',
  [MOYEN_OM_LIEN]: 'Orange Money du groupe',
};

type Enregistre = Retour<'groupe-secrets', 'enregistrer'>;

/** Les comptes où arrive l'argent du groupe ouvert : lus, enregistrés et testés au serveur. */
export class Encaissement {
  private readonly g = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);
  private readonly dialogues = inject(Dialogues);
  private readonly lectureSeule: () => boolean;

  readonly f = signal<FormulaireEncaissement>(FORMULAIRE_VIDE);
  /** Ce que le serveur a dit ; `null` tant qu'il ne l'a pas fait. */
  readonly etat = signal<EtatEncaissement | null>(null);
  readonly erreur = signal('');
  readonly note = signal<{ texte: string; erreur: boolean } | null>(null);
  readonly envoi = signal<'auto' | 'main' | null>(null);
  readonly autorises = computed(() => this.etat()?.autorises);

  /** Change à chaque lecture : la réponse d'une autre ne vaut plus rien. */
  private lecture = 0;
  /**
   * Set when an automatic save is asked for during another, and read when an automatic one ends
   * well.
   */
  private aReprendre = false;

  constructor(lectureSeule: () => boolean) {
    this.lectureSeule = lectureSeule;
    effect(() => {
      const groupeId = this.g.groupeId();
      // untracked keeps signals read while loading out of the effect, which would otherwise reload
      // the form when they change.
      if (groupeId) untracked(() => void this.charger(groupeId));
    });
  }

  changer(partie: Partial<FormulaireEncaissement>): void {
    this.f.update((f) => ({ ...f, ...partie }));
  }

  /** Vrai quand le formulaire montre ce que le serveur garde de ce groupe. */
  async charger(groupeId: string): Promise<boolean> {
    const lecture = ++this.lecture;
    // With etat empty, enregistrer refuses to run, so the previous group's form cannot be saved
    // into this one while the read is pending.
    this.etat.set(null);
    this.erreur.set('');
    this.note.set(null);
    try {
      const etat = await this.serveur.lire('groupe-secrets', 'lire', { groupeId });
      if (lecture !== this.lecture) return false;
      this.f.set(formulaireDe(etat));
      this.etat.set(etat);
      return true;
    } catch (cause) {
      if (lecture === this.lecture) {
        this.erreur.set(texteErreurAppel(cause, 'Le serveur ne répond pas'));
      }
      return false;
    }
  }

  /**
   * Un champ quitté s'enregistre de lui-même, sans bloquer le suivant où l'on tape déjà : ce qui change
   * pendant un enregistrement part juste après lui.
   */
  async enregistrer(auto: boolean): Promise<void> {
    const [groupeId, etat] = [this.g.groupeId(), this.etat()];
    // Until a read has succeeded the form does not reflect the group, and saving it could
    // overwrite real accounts with blanks.
    if (!groupeId || !etat || this.lectureSeule()) return;
    if (this.envoi()) {
      this.aReprendre ||= auto;
      return;
    }
    // Both are taken before the wait: the counter tells whether another read has started since,
    // and the snapshot tells retenir which values really left.
    const lecture = this.lecture;
    const envoye = this.f();
    this.aReprendre = false;
    this.envoi.set(auto ? 'auto' : 'main');
    let garde: Enregistre | null = null;
    let echec = '';
    try {
      garde = await this.envoyer(groupeId, comptesAEnregistrer(envoye, etat));
    } catch (cause) {
      echec = texteErreurAppel(cause, 'Enregistrement impossible');
    }
    // Released before the staleness check, or a change of group during a save would leave later
    // saves blocked.
    this.envoi.set(null);
    // Un autre groupe est ouvert : ce qui suit ne parlerait plus du sien.
    if (lecture !== this.lecture) return;
    if (echec) return this.direEchec(echec, auto);
    if (!garde) return this.renoncer(groupeId);
    this.retenir(garde, envoye);
    this.note.set({ texte: auto ? '✓ Enregistré automatiquement' : '✓ Enregistré', erreur: false });
    this.direSansLien();
    if (!auto) {
      this.dialogues.dire(bilan(garde));
      // Kept before the reload replaces the form, so that accounts still lacking a link, which
      // were not sent, can be put back.
      const avant = this.f();
      if (!(await this.charger(groupeId))) return;
      this.f.update((f) => avecWavesSansLien(f, avant));
      // charger cleared the note, so the reminder is given again.
      this.direSansLien();
    } else if (this.aReprendre) await this.enregistrer(true);
  }

  async tester(fournisseur: 'paytech' | 'paypal'): Promise<void> {
    const groupeId = this.g.groupeId();
    if (!groupeId) return;
    const f = this.f();
    const cles: Record<string, string> =
      fournisseur === 'paytech'
        ? { apiKey: f.ptCle, apiSecret: f.ptSecret }
        : { clientId: f.ppId, secret: f.ppSecret, webhookId: f.ppWebhook, env: f.ppEnv };
    this.dialogues.dire('Test en cours…');
    try {
      const demande = { groupeId, fournisseur, cles };
      const { ok, message, erreur } = await this.serveur.lire('groupe-secrets', 'tester', demande);
      // Used when the server sends no message of its own.
      const sinon = ok ? 'Connexion réussie' : `Échec : ${erreur || 'clés refusées'}`;
      this.dialogues.dire(message || sinon, !ok);
    } catch (cause) {
      this.dialogues.dire(texteErreurAppel(cause, 'Test impossible'), true);
    }
  }

  /** Rien quand la personne n'a pas donné son mot de passe. */
  private async envoyer(
    groupeId: string,
    comptes: ComptesEncaissement,
  ): Promise<Enregistre | null> {
    // Un autre responsable a pu les changer depuis un envoi resté sans réponse.
    this.serveur.oublier('groupe-secrets', 'enregistrer');
    let mdp: string | null = null;
    // No end condition: the loop leaves by a reply, a thrown error or a declined prompt. A
    // required password, then a wrong one, then the right one makes three sends; a refusal on the
    // fourth is thrown.
    for (let essai = 1; ; essai++) {
      try {
        // A null mdp spreads to nothing, so the first send has no such field.
        const demande = { groupeId, ...comptes, ...(mdp && { mdp }) };
        return await this.serveur.agir('groupe-secrets', 'enregistrer', demande);
      } catch (cause) {
        const { code } = enErreurApi(cause);
        const demande = code === 'mdp-requis' || code === 'mdp-incorrect';
        if (!demande || essai === ESSAIS_MDP) throw cause;
        mdp = await this.dialogues.motDePasse({
          titre: 'Confirmez avec votre mot de passe',
          texte: code === 'mdp-incorrect' ? 'Mot de passe incorrect : réessayez.' : DESTINATION,
          bouton: 'Confirmer',
        });
        if (!mdp) return null;
      }
    }
  }

  /** Les clés sont au serveur : elles ne repartiront plus d'ici. */
  private retenir({ paytech, paypal }: Enregistre, envoye: FormulaireEncaissement): void {
    // Un serveur qui n'en dit rien a gardé les clés venues au complet.
    const gardees = {
      paytech: paytech?.configure ?? !!(envoye.ptCle && envoye.ptSecret),
      paypal: paypal?.configure ?? !!(envoye.ppId && envoye.ppSecret),
    };
    // With a silent server, a lone ptCle gives false and stays in the form, while a complete pair
    // is cleared.
    this.f.update((f) => sansClesGardees(f, envoye, gardees));
    this.etat.update(
      (etat) => etat && { ...etat, ...(paytech && { paytech }), ...(paypal && { paypal }) },
    );
  }

  private direSansLien(): void {
    // Éteint, il n'attend rien.
    const attendu = this.f().waves.some((compte) => compte.actif && waveSansLien(compte));
    // Replaces the success note, so it has to run after that one is set.
    if (attendu) this.note.set({ texte: WAVE_SANS_LIEN, erreur: true });
  }

  private direEchec(texte: string, auto: boolean): void {
    this.note.set({ texte: `⚠ ${texte}`, erreur: true });
    if (!auto) this.dialogues.dire(texte, true);
  }

  private async renoncer(groupeId: string): Promise<void> {
    await this.charger(groupeId);
    const texte = 'Modification non enregistrée (mot de passe non confirmé)';
    // Written after charger, which clears the note, and skipped if another group was opened
    // meanwhile.
    if (this.g.groupeId() === groupeId) this.note.set({ texte, erreur: true });
  }
}

function bilan({ actif, moyens }: Enregistre): string {
  if (!actif) return 'Paiement en ligne enregistré (désactivé)';
  // A method without a label appears under its own code.
  return `Paiement en ligne activé : ${moyens.map((m) => LIBELLES[m] ?? m).join(', ')}`;
}
