import { DestroyRef, Injectable, computed, inject, signal } from '@angular/core';
import { Router } from '@angular/router';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { erreurReseau } from '@commun/donnees/erreur-api';
import { ReglagesPublics } from '@commun/donnees/reglages-publics';
import { CLES_STOCKAGE, ecrireCle } from '@commun/donnees/stockage';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { marquerErreurs } from '@commun/kit/directives/erreurs-champ';
import { ecranAuMoins } from '@commun/kit/largeur-ecran';
import type { SaisieConnexion } from '@commun/regles/acces/acces';
import {
  type DemandeInscription,
  type ErreurCreation,
  type OptionsSaisie,
  type ValeursCreation,
  corpsCreation,
  erreursCreation,
  saisieDuCompte,
  valeursCreation,
} from '@commun/regles/acces/inscription';
import { Acces } from '../../partage/acces';
import { JetonAntiRobot } from '../jeton-anti-robot';

const FONCTION = '/.netlify/functions/inscription';

/** Ce que le serveur demande à l'inscription. */
interface ReglagesInscription {
  /** Clé de la vérification anti-robot ; vide : aucune. */
  turnstile?: string;
}

/** Une visite de la page d'inscription : tout ce qui y est tapé vit et meurt avec elle. */
@Injectable()
export class EtatInscription extends JetonAntiRobot {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly acces = inject(Acces);
  private readonly routeur = inject(Router);
  private readonly page = inject(DestroyRef);
  private readonly large = ecranAuMoins(1025);

  readonly v = signal(valeursCreation());
  readonly etape = signal<'formulaire' | 'fin'>('formulaire');
  /** Partie montrée quand l'écran n'en tient qu'une : le groupe, puis son responsable. */
  readonly partie = signal<'groupe' | 'resp'>('groupe');
  readonly mobile = computed(() => !this.large());
  /** Le groupe se crée sous le compte ouvert, avec son mot de passe. */
  readonly memeCompte = signal(false);
  readonly nomUnique = signal(false);
  /** Renvoyée telle quelle, elle dit au serveur que c'est encore la même demande. */
  readonly t0 = Date.now();
  /** Champ que seul un robot remplit. */
  readonly siteWeb = signal('');

  readonly reglagesInscription = signal<ReglagesInscription | null>(null);
  readonly erreurReglages = signal<string | null>(null);

  private readonly creation = new ActionEnCours();
  readonly envoi = this.creation.enCours;
  readonly erreur = this.creation.erreur;
  /** De quoi se connecter au groupe créé. */
  readonly fin = signal<SaisieConnexion | null>(null);

  constructor() {
    super();
    // Les textes changés pendant que la personne remplit sa demande lui arrivent.
    this.page.onDestroy(inject(ReglagesPublics).ouvrir());
    void this.preremplir();
  }

  async charger(): Promise<ReglagesInscription | null> {
    try {
      const reglages: ReglagesInscription = await this.k.appel('GET', FONCTION);
      this.cleTurnstile.set(reglages.turnstile ?? '');
      this.reglagesInscription.set(reglages);
      this.erreurReglages.set(null);
      return reglages;
    } catch (erreur) {
      if (!this.reglagesInscription()) this.erreurReglages.set(texteErreurAppel(erreur));
      return null;
    }
  }

  maj<C extends keyof ValeursCreation>(champ: C, valeur: ValeursCreation[C]): void {
    this.v.update((v) => ({ ...v, [champ]: valeur }));
    this.erreur.set('');
  }

  optionsSaisie(): Required<OptionsSaisie> {
    return { memeCompte: this.memeCompte(), nomUnique: this.nomUnique() };
  }

  haut(): void {
    scrollTo({ top: 0 });
  }

  /** Passe au responsable quand l'écran ne montre que le groupe ; sinon, envoie. */
  suivant(): void {
    const debut = this.mobile() && this.partie() === 'groupe' && !this.memeCompte();
    const portee = debut ? 'groupe' : 'tout';
    if (this.signaler(erreursCreation(this.v(), this.optionsSaisie(), portee))) return;
    if (!debut) return void this.envoyer();
    this.erreur.set('');
    this.partie.set('resp');
    this.haut();
  }

  /** Marque les champs faux ; ce qui n'a pas de champ à l'écran se dit sous le formulaire. */
  signaler(erreurs: readonly ErreurCreation[]): boolean {
    if (!erreurs.length) return false;
    this.erreur.set('');
    const ailleurs = marquerErreurs(
      erreurs.map(({ champ, message }) => ({ id: `insc_${champ}`, message })),
    );
    if (ailleurs.length) this.erreur.set(ailleurs.map((e) => e.message).join(' '));
    return true;
  }

  retour(): void {
    if (this.envoi()) return;
    this.erreur.set('');
    if (this.mobile() && this.partie() === 'resp') {
      this.partie.set('groupe');
      this.haut();
    } else {
      void this.routeur.navigateByUrl('/connexion');
    }
  }

  async envoyer(): Promise<void> {
    if (this.envoi()) return;
    const { tel, email, identifiant: connu } = this.v();
    const demande: DemandeInscription = {
      ...corpsCreation(this.v(), this.optionsSaisie()),
      site_web: this.siteWeb(),
      t0: this.t0,
      turnstile: this.jetonTurnstile(),
    };
    const fait = await this.creation.faire(async () => {
      const { code, identifiant } = await this.serveur.agir('inscription', '', demande);
      // Sans matricule, un portail de réseau public a répondu à la place du serveur.
      if (!code) throw erreurReseau();
      ecrireCle(CLES_STOCKAGE.code, code);
      if (this.page.destroyed) return;
      this.v.update((v) => ({ ...v, mdp: '', mdp2: '' }));
      this.fin.set({ code, identifiant: tel.trim() || email.trim() || identifiant || connu });
      this.etape.set('fin');
      this.haut();
    });
    if (!fait) this.nouveauJetonTurnstile();
  }

  seConnecter(code: string, identifiant: string): void {
    void this.acces.versConnexion({ code, identifiant });
  }

  /** Reprend le compte ouvert, s'il a un mot de passe à lui. */
  private async preremplir(): Promise<void> {
    const uid = this.k.session()?.uid;
    if (!uid) return;
    try {
      const { profil = {} } = await this.k.moi();
      if (profil.mdpProvisoire === true || this.k.session()?.uid !== uid) return;
      const { nomUnique, saisie } = saisieDuCompte(profil);
      const connus = Object.entries(saisie).filter(([, valeur]) => valeur);
      this.v.update((v) => ({ ...v, ...Object.fromEntries(connus) }));
      this.nomUnique.set(nomUnique);
      this.memeCompte.set(true);
    } catch {
      // Le formulaire du visiteur suffit.
    }
  }
}
