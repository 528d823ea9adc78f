import { Injectable, computed, inject, linkedSignal, signal, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { type Suivie, dejaLa } from '@commun/donnees/listes-suivies';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { CLES_STOCKAGE, ecrireCle, rechargementVoulu } from '@commun/donnees/stockage';
import { AvisCourant } from '@commun/kit/avis';
import type {
  CodeEnvoye,
  CompteLie,
  CompteProuve,
  CompteSitue,
  GroupeDuCompte,
  LiensFinis,
} from '@commun/regles/groupe/actions';
import type { GroupePrincipal } from '@commun/regles/groupe/groupe-choisi';
import { cheminDuSite } from './chemins';
import { pageLibre } from './page-libre';

/** Ce que la personne lit quand son menu a perdu des groupes sans qu'elle l'ait demandé. */
const LIENS_FINIS: Readonly<Record<LiensFinis, string>> = {
  tous: 'Vos autres groupes ne sont plus reliés à celui-ci : « Lier un groupe » les relie de nouveau.',
  un: "Un de vos groupes n'est plus relié à celui-ci : « Lier un groupe » le relie de nouveau.",
};

const COUVERT_MS = 500;
const pageLisible = () => pageLibre() && !document.documentElement.classList.contains('intro');

/**
 * Les groupes d'une même personne : un compte par groupe, que le serveur relie entre eux. Ils se
 * chargent à la demande (`charger`) ; passer de l'un à l'autre rouvre toute l'application.
 */
@Injectable({ providedIn: 'root' })
export class MesGroupes {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);
  private readonly uid = computed(() => this.k.session()?.uid ?? '');

  // Un autre compte s'ouvre : ce que l'on savait de celui d'avant ne vaut plus.
  private readonly _liste = linkedSignal<string, GroupeDuCompte[] | undefined>({
    source: this.uid,
    computation: () => undefined,
  });
  private readonly _principal = linkedSignal<string, GroupePrincipal | null>({
    source: this.uid,
    computation: () => null,
  });

  /** Sans valeur tant que le serveur n'a pas répondu pour ce compte. */
  readonly liste = this._liste.asReadonly();
  readonly principal = this._principal.asReadonly();
  /** Pourquoi la liste manque ; les menus y disent aussi ce qu'ils n'ont pas pu faire. */
  readonly erreur = linkedSignal({ source: this.uid, computation: () => '' });
  /** Les groupes des autres comptes de la personne, quand ils sont là. */
  readonly autres = computed(() => dejaLa(this.liste()).filter((groupe) => !groupe.ici));

  private aDire: ReturnType<typeof setTimeout> | undefined;
  private readonly enCours = signal<{ uid: string; fin: Promise<void> } | null>(null);
  private readonly refus = linkedSignal<string, ErreurApi | null>({
    source: this.uid,
    computation: () => null,
  });
  /** La même liste, qui sait son refus et se redemande. */
  readonly suivie: Suivie<GroupeDuCompte> = {
    docs: this.liste,
    erreur: computed(() => (this.enCours() ? null : this.refus())),
    reessayer: () => void this.charger(),
  };
  /** Les autres groupes pousseront ce qui les suit : ce qui se touche ne s'y montre qu'après eux. */
  readonly attendus = computed(() => !this.liste() && !this.suivie.erreur());

  /** N'échoue jamais : lire ensuite `liste` et `erreur`. */
  charger(): Promise<void> {
    const uid = untracked(this.uid);
    const avant = untracked(this.enCours);
    if (avant?.uid === uid) return avant.fin;
    const appel = { uid, fin: this.lister(uid) };
    this.enCours.set(appel);
    void appel.fin.then(() => {
      if (untracked(this.enCours) === appel) this.enCours.set(null);
    });
    return appel.fin;
  }

  private async lister(uid: string): Promise<void> {
    const encore = () => untracked(this.uid) === uid;
    try {
      const recu = await this.serveur.lire('espace', 'lister', {});
      if (!encore()) return;
      const { groupes = [], principal = null, liensFinis } = recu;
      this._liste.set(groupes);
      this._principal.set(principal);
      this.refus.set(null);
      this.erreur.set('');
      clearTimeout(this.aDire);
      if (liensFinis) this.direLiensFinis(liensFinis, encore);
    } catch (cause) {
      if (!encore()) return;
      this.refus.set(enErreurApi(cause));
      this.erreur.set(texteErreurAppel(cause, 'Liste des groupes indisponible'));
    }
  }

  /** La liste arrive souvent sous l'animation d'ouverture, ou sous le verrou : cela attend de pouvoir se lire. */
  private direLiensFinis(quoi: LiensFinis, encore: () => boolean): void {
    if (!encore()) return;
    if (this.avis.avis() || !pageLisible()) {
      this.aDire = setTimeout(() => this.direLiensFinis(quoi, encore), COUVERT_MS);
      return;
    }
    this.avis.montrer(LIENS_FINIS[quoi]);
    // Sans réponse, la prochaine liste le redira.
    this.serveur.lire('espace', 'liens-lus', {}).catch(() => undefined);
  }

  // ——— Relier un compte que la personne a dans un autre groupe

  situer(code: string, identifiant: string): Promise<CompteSitue> {
    return this.serveur.lire('espace', 'rejoindre-situer', { code, identifiant }, SANS_FERMER);
  }

  /** Envoie un code à 6 chiffres au numéro ou à l'adresse de ce compte. */
  chercher(code: string, par: 'tel' | 'email', identifiant = ''): Promise<CodeEnvoye> {
    const compte = { code, par, ...remplis({ identifiant }) };
    return this.serveur.agir('espace', 'rejoindre-chercher', compte, SANS_FERMER);
  }

  verifier(ref: string, code: string): Promise<CompteProuve> {
    return this.serveur.agir('espace', 'rejoindre-verifier', { ref, code }, SANS_FERMER);
  }

  /** `mdp` : celui de l'autre groupe ; `pour` : la personne reliée dont c'est le compte. */
  rejoindre(
    code: string,
    identifiant: string,
    { mdp = '', pour = '', mdpActuel = '' } = {},
  ): Promise<CompteLie> {
    const compte = { code, identifiant, ...remplis({ mdp, pour, mdpActuel }) };
    return this.serveur.agir('espace', 'rejoindre', compte, SANS_FERMER);
  }

  /** La preuve d'un code juste suffit ; `mdp` est alors le mot de passe actuel. */
  rejoindreParPreuve(preuve: string, champs: { mdp: string }): Promise<CompteLie> {
    return this.serveur.agir('espace', 'rejoindre', { preuve, ...champs }, SANS_FERMER);
  }

  // ——— Choisir, retirer, ouvrir

  async definirPrincipal(uid: string, groupeId: string): Promise<void> {
    // Un autre appareil a pu en choisir un autre depuis un envoi resté sans réponse.
    this.serveur.oublier('espace', 'principal');
    const { principal = null } = await this.serveur.agir('espace', 'principal', { uid, groupeId });
    this._principal.set(principal);
  }

  async retirer(uid: string): Promise<void> {
    await this.serveur.agir('espace', 'retirer', { uid });
    await this.charger();
  }

  /** Ouvre l'application dans un autre compte de la personne : la page se recharge à `chemin`. */
  async basculer(uid: string, chemin = '/', groupeId = ''): Promise<void> {
    await this.k.basculer(uid);
    this.rouvrir(groupeId, chemin);
  }

  /** Recharge l'application, dans ce groupe du compte ouvert. */
  rouvrir(groupeId: string, chemin = '/'): void {
    if (/^[\w-]{1,128}$/.test(groupeId)) ecrireCle(CLES_STOCKAGE.groupe, groupeId);
    rechargementVoulu();
    location.assign(cheminDuSite(chemin, location.origin));
  }
}

/** Un mot de passe refusé pour l'autre compte ne ferme pas la session de celui-ci. */
const SANS_FERMER = { garderSession: true };

const remplis = <C extends Record<string, string>>(champs: C): Partial<C> =>
  Object.fromEntries(Object.entries(champs).filter(([, valeur]) => valeur)) as Partial<C>;
