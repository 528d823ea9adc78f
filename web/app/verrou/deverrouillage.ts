import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { COLLECTION_REGLAGES, lireReglages } from '@commun/regles/acces/regles-compte';
import { apresCodeFaux, messageCodeFaux } from '@commun/regles/acces/ouvrir-verrou';
import { Biometrie } from './biometrie';
import { demanderCleAppareil } from './cle-appareil';
import { CodeCompte } from './code-compte';
import { CodeServeur } from './code-serveur';
import { type EtatEcranVerrou, EtatVerrou } from './etat-verrou';
import { MemoireVerrou } from './memoire-verrou';
import { ReglagesRecus } from './reglages-recus';
import { SortiesVerrou } from './sorties';

const ANNULE = 'Déverrouillage annulé : touchez « Déverrouiller » pour réessayer';

/** Rouvre l'écran de verrou, par la clé de l'appareil ou par le code du compte. */
@Injectable({ providedIn: 'root' })
export class Deverrouillage {
  private readonly k = inject(ClientDonnees);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly reglages = inject(ReglagesRecus);
  private readonly biometrie = inject(Biometrie);
  private readonly code = inject(CodeCompte);
  private readonly serveur = inject(CodeServeur);
  private readonly sorties = inject(SortiesVerrou);

  /** Une seule demande à l'appareil à la fois. */
  private enCours = false;

  /** `silencieux` : sans geste de la personne, un refus ne se dit pas. */
  async deverrouiller(silencieux = false): Promise<void> {
    const uid = this.etat.ecran()?.uid;
    if (!uid) return;
    const cle = this.memoire.bioDe(uid);
    if (!cle && !this.memoire.ici(uid).bioACreer) return this.sorties.parMdp();
    if (this.enCours) return;
    this.enCours = true;
    try {
      if (cle) await this.demanderCle(uid, cle.id, silencieux);
      else await this.creerCle(uid);
    } finally {
      this.enCours = false;
    }
  }

  /** Vrai quand le code a rouvert l'application. */
  async verifierCode(code: string): Promise<boolean> {
    const uid = this.etat.ecran()?.uid;
    if (!uid) return false;
    if (!this.memoire.ici(uid).code) return this.versMotDePasse();

    const connu = await this.code.correspondIci(uid, code);
    if (connu) {
      const { r } = await this.serveur.etat();
      if (!this.estMontre(uid)) return false;
      const entree = this.memoire.codeDe(uid);
      // Sans réponse du serveur, l'appareil juge seul.
      if (typeof r?.defini !== 'boolean' || (r.defini && r.le === entree?.srv)) {
        return this.ouvrirParCode(uid);
      }
      if (!r.defini) return this.rendreCode(uid, code);
    }

    const { r, erreur } = await this.serveur.verifier(code);
    if (!this.estMontre(uid)) return false;
    if (r?.ok) {
      await this.code.apprendre(uid, code, r.le);
      return this.ouvrir();
    }
    if (r?.bloque) {
      this.memoire.ecrireCode(uid, null);
      this.memoire.garderCompte(uid, { code: false });
      return this.versMotDePasse(messageCodeFaux(0));
    }
    if (r?.restant !== undefined) return this.refuser(this.phraseCodeFaux(r.restant, connu));
    if (connu && !erreur) return this.ouvrirParCode(uid);
    if (this.memoire.codeDe(uid)) return this.compterFaux(uid);
    if (r?.aucun) return this.codeRetire(uid);
    return this.refuser(
      erreur?.message ??
        'Pas de connexion internet : sur cet appareil, votre code se vérifie en ligne la première fois.',
    );
  }

  private async demanderCle(uid: string, id: string, silencieux: boolean): Promise<void> {
    try {
      await demanderCleAppareil(id);
      if (this.estMontre(uid)) this.ouvrir();
    } catch (erreur) {
      if (silencieux) return;
      const annule = (erreur as Error).name === 'NotAllowedError';
      this.etat.aide.set(
        annule ? ANNULE : 'Le déverrouillage a échoué : réessayez, ou utilisez votre mot de passe',
      );
    }
  }

  /** Le compte a la biométrie ailleurs : créer la clé d'ici, c'est déjà reconnaître la personne. */
  private async creerCle(uid: string): Promise<void> {
    const issue = await this.biometrie.creerCle(uid);
    if (!this.estMontre(uid)) return;
    if (issue === 'ok') this.ouvrir();
    else if (issue === 'annule') this.etat.aide.set(ANNULE);
    else if (this.memoire.ici(uid).code) {
      this.changerEcran(
        { aBio: false, aCreer: false, mode: 'code' },
        "La sécurité de cet appareil n'est pas disponible : saisissez votre code.",
      );
    }
    // Rien n'a pu être vérifié : seul le mot de passe rouvre.
    else await this.sorties.parMdp();
  }

  /**
   * Le serveur ne connaît plus ce code. Il l'a perdu, et l'appareil le lui rend ; ou le compte l'a
   * retiré ailleurs, et l'appareil l'oublie sans le faire revenir.
   */
  private async rendreCode(uid: string, code: string): Promise<boolean> {
    const { data } = await this.k.lire(COLLECTION_REGLAGES, uid).catch(() => ({ data: null }));
    if (!this.estMontre(uid)) return false;
    if (data) this.reglages.noter(uid, { code: lireReglages(data).code, bioConnue: false });
    if (data && this.memoire.codeDe(uid)) {
      const { r } = await this.serveur.definir(code, {});
      if (!this.estMontre(uid)) return false;
      const entree = this.memoire.codeDe(uid);
      if (entree && r?.le !== undefined) this.memoire.ecrireCode(uid, { ...entree, srv: r.le });
    }
    return this.ouvrirParCode(uid);
  }

  /** Le compte n'a plus de code, et cet appareil n'en a jamais connu. */
  private codeRetire(uid: string): boolean {
    this.memoire.garderCompte(uid, { code: false });
    // Sans code ni biométrie, rien n'a pu être vérifié.
    if (!this.memoire.ici(uid).bio) return this.versMotDePasse();
    this.changerEcran(
      { aCode: false, mode: 'bio' },
      'Votre code a été retiré : déverrouillez avec cet appareil.',
    );
    return false;
  }

  private compterFaux(uid: string): boolean {
    const entree = this.memoire.codeDe(uid);
    if (!entree) return false;
    const apres = apresCodeFaux(entree);
    this.memoire.ecrireCode(uid, apres.entree);
    if (apres.entree) return this.refuser(apres.message);
    // La page de connexion le dit et le garde : un avis couvrirait le champ du mot de passe.
    return this.versMotDePasse(apres.message);
  }

  private ouvrirParCode(uid: string): boolean {
    const entree = this.memoire.codeDe(uid);
    if (entree) this.memoire.ecrireCode(uid, { ...entree, essais: 0 });
    return this.ouvrir();
  }

  private ouvrir(): boolean {
    this.sorties.ouvert();
    return true;
  }

  private refuser(aide: string): boolean {
    this.etat.aide.set(aide);
    return false;
  }

  private versMotDePasse(raison: string | null = null): boolean {
    void this.sorties.parMdp(raison);
    return false;
  }

  private changerEcran(changements: Partial<EtatEcranVerrou>, aide: string): void {
    this.etat.ecran.update((ecran) => ecran && { ...ecran, ...changements });
    this.etat.aide.set(aide);
  }

  /** Après une attente : la personne est-elle encore devant ce verrou ? */
  private estMontre(uid: string): boolean {
    return this.etat.ecran()?.uid === uid;
  }

  private phraseCodeFaux(restant: number, connu: boolean): string {
    if (!connu) return messageCodeFaux(restant);
    const s = restant > 1 ? 's' : '';
    return `Votre code a changé sur un autre appareil : saisissez le nouveau (encore ${restant} essai${s}).`;
  }
}
