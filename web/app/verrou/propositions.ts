import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { AvisCourant } from '@commun/kit/avis';
import { securiteADemander } from '@commun/regles/acces/verrou';
import { noterAccesRapide } from '../partage/noter-acces-rapide';
import { Biometrie } from './biometrie';
import { CodeServeur } from './code-serveur';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou, estMarque, marquer } from './memoire-verrou';

/** Marque de l'onglet : l'invitation à activer les notifications a déjà paru. */
export const CLE_NOTIFS_DEMANDE = 'wonsara_notifs_demande';
const REFUS = 'wonsara_verrou_non_';
const PLUS_TARD = 'wonsara_code_plus_tard_';
/** L'espace s'installe d'abord. */
const DELAI_MS = 900;

/** À l'entrée d'un espace : proposer la biométrie, et tenir les responsables à une sécurité. */
@Injectable({ providedIn: 'root' })
export class Propositions {
  private readonly k = inject(ClientDonnees);
  private readonly avis = inject(AvisCourant);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly biometrie = inject(Biometrie);
  private readonly serveur = inject(CodeServeur);

  private attendues = 0;

  entree(): void {
    const compte = this.etat.compte();
    if (!compte) return;
    const apresMdp = this.etat.connexionParMdp;
    this.etat.connexionParMdp = false;
    if (apresMdp) marquer(CLE_NOTIFS_DEMANDE, false, 'session');
    if (compte.role === 'membre') {
      if (!apresMdp) return;
      void noterAccesRapide(this.k, true);
      this.deciderBientot(true);
      return;
    }
    const { gestion, uid } = compte;
    const { bio, code } = this.memoire.ici(uid);
    if (apresMdp || securiteADemander({ gestion, bio, code })) this.deciderBientot(apresMdp);
  }

  /** Le compte est-il responsable d'un autre groupe ? */
  noterLienResponsable(oui: boolean): void {
    if (this.etat.lienResponsable() === oui) return;
    this.etat.lienResponsable.set(oui);
    const compte = this.etat.compte();
    if (!oui || !compte || compte.role === 'admin' || compte.role === 'tresorier') return;
    const { uid } = compte;
    if (this.etat.ecran() || this.memoire.ici(uid).code || this.codeRemis(uid)) return;
    this.deciderBientot(false);
  }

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
    if (apresMdp && this.memoire.ici(uid).bioACreer) {
      this.etat.proposition.set({ ...proposition, compte: true });
      return;
    }
    if (role === 'membre' && (apresMdp || !gestion)) return;
    const refusee = !gestion && estMarque(REFUS + uid);
    const sansSecurite = !this.memoire.cleIci(uid) && !this.memoire.codeDe(uid) && !refusee;
    const codeDu = gestion && sansSecurite && !this.codeRemis(uid);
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
    if (compte?.uid !== uid || this.memoire.codeDe(uid)) return;
    this.etat.choixMode.set(r?.defini ? 'saisir' : 'choisir');
    this.etat.codeObligatoire.set(compte.gestion);
    this.etat.choixCode.set(true);
  }

  plusTardCode(): void {
    this.remettre(this.etat.codeObligatoire());
    this.etat.choixCode.set(false);
  }

  /** Un responsable a remis sa sécurité à plus tard, dans cet onglet. */
  codeRemis(uid: string): boolean {
    return estMarque(PLUS_TARD + uid, 'session');
  }

  private remettre(oui: boolean | undefined): void {
    const uid = this.etat.compte()?.uid;
    if (oui && uid) marquer(PLUS_TARD + uid, true, 'session');
  }

  private deciderBientot(apresMdp: boolean): void {
    this.attendues++;
    this.etat.decision.set(true);
    setTimeout(() => {
      void this.proposer(apresMdp).finally(() => this.etat.decision.set(--this.attendues > 0));
    }, DELAI_MS);
  }
}
