/*
 * Chooses between offering biometrics, requesting a code and staying silent, then carries out the
 * person's answer. The choice rests on the account's role and duties, what this device already
 * holds, and earlier refusals or postponements. Results are published as signals in `EtatVerrou`.
 * Because the session may change during any wait, the methods compare the account again before
 * they publish.
 */
import { Injectable, inject } from '@angular/core';
import { AvisCourant } from '@commun/kit/avis';
import { Biometrie } from './biometrie';
import { CodeServeur } from './code-serveur';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou, estMarque, marquer } from './memoire-verrou';

const REFUS = 'wonsara_verrou_non_';

/** Propose la biométrie, et tient les responsables à une sécurité. */
@Injectable({ providedIn: 'root' })
export class Propositions {
  private readonly avis = inject(AvisCourant);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly biometrie = inject(Biometrie);
  private readonly serveur = inject(CodeServeur);

  async proposer(apresMdp = true): Promise<void> {
    const uid = this.etat.compte()?.uid;
    if (!uid || this.etat.ecran()) return;
    const { prenom, nom, mdpProvisoire } = await this.etat.profilDe(uid);
    if (mdpProvisoire) return;
    await this.etat.reglagesPrets?.();
    const disponible = await this.memoire.sonderBio();
    // Le compte a pu changer pendant ces attentes.
    const compte = this.etat.compte();
    if (compte?.uid !== uid) return;

    const { role, gestion } = compte;
    const proposition = { prenom: prenom || nom || '', gestion };
    // Read after `sonderBio`, which has just refreshed the stored reader mark that `ici` relies
    // on.
    if (apresMdp && this.memoire.ici(uid).bioACreer) {
      this.etat.proposition.set({ ...proposition, compte: true });
      return;
    }
    // A member goes further in one case: responsible elsewhere and entering without a password.
    // Then both sides of the inner test are false and the code below applies.
    if (role === 'membre' && (apresMdp || !gestion)) return;
    // A stored refusal counts only while the account has no management duties; gaining them makes
    // the security due again.
    const refusee = !gestion && estMarque(REFUS + uid);
    const sansSecurite = !this.memoire.cleIci(uid) && !this.memoire.codeDe(uid) && !refusee;
    const codeDu = gestion && sansSecurite && !this.memoire.codeRemis(uid);
    // A manager without a reader falls through to the code. A supervisor without one gets nothing,
    // since `codeDu` requires `gestion`. After a password login, a postponed request still allows
    // the biometric offer, but not the code.
    if ((apresMdp || codeDu) && sansSecurite && disponible) this.etat.proposition.set(proposition);
    else if (codeDu) await this.proposerCode();
  }

  async terminerActivation(activer: boolean): Promise<void> {
    const uid = this.etat.compte()?.uid;
    if (!uid) return;
    if (activer && !this.memoire.cleIci(uid)) await this.biometrie.activerBio(true);
    this.etat.proposition.set(null);
    const compte = this.etat.compte();
    if (compte?.uid !== uid) return;
    // The stored key decides, not the outcome of the call: if activation left none and no code
    // works here, everyone but a plain member without duties is sent to the code.
    if (this.memoire.cleIci(uid)) this.avis.montrer('Verrou activé sur cet appareil', 3_000);
    else if (!this.memoire.ici(uid).code && (compte.gestion || compte.role !== 'membre')) {
      await this.proposerCode();
    }
  }

  refuserTout(): void {
    this.etat.proposition.set(null);
    const compte = this.etat.compte();
    if (!compte) return;
    if (compte.gestion) void this.proposerCode();
    else marquer(REFUS + compte.uid);
  }

  fermerProposition(): void {
    this.etat.proposition.set(null);
    this.remettre(this.etat.compte()?.gestion);
  }

  async proposerCode(): Promise<void> {
    const uid = this.etat.compte()?.uid;
    if (!uid || this.memoire.codeDe(uid)) return;
    const { r } = await this.serveur.etat();
    const compte = this.etat.compte();
    // Checked again after the server's answer: a code may have been saved on this device
    // meanwhile.
    if (compte?.uid !== uid || this.memoire.codeDe(uid)) return;
    // Without an answer from the server, `r?.defini` is not true and the person is asked to choose
    // a new code.
    this.etat.choixMode.set(r?.defini ? 'saisir' : 'choisir');
    this.etat.codeObligatoire.set(compte.gestion);
    this.etat.choixCode.set(true);
  }

  plusTardCode(): void {
    // Only a compulsory code is remembered as postponed; an optional one just closes.
    this.remettre(this.etat.codeObligatoire());
    this.etat.choixCode.set(false);
  }

  private remettre(oui: boolean | undefined): void {
    const uid = this.etat.compte()?.uid;
    if (oui && uid) this.memoire.remettreCode(uid);
  }
}
