/*
 * Signs a person in with a group code, an identifier and a password. The constructor fills the
 * fields from a link, a prefill or what the device remembers, and may submit by itself. envoyer()
 * stops on a running wait or an empty field, then entrer() opens the session, obtains a device
 * place, stores what the next visit needs and navigates. A thrown error goes to refuser(), which
 * puts the message on the fields concerned or on the page. The session is open before devices are
 * counted, so giving up there has to close it.
 */
import { Location } from '@angular/common';
import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { ActivatedRoute, Router, RouterLink } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { estNatif } from '@commun/donnees/pont-natif';
import { estInstallee } from '@commun/donnees/sessions-appareil';
import { lireParOuEntrer, type Session } from '@commun/donnees/session';
import { CLES_STOCKAGE, ecrireCle, lireCle } from '@commun/donnees/stockage';
import { TextesApp } from '@commun/donnees/textes-app';
import {
  effacerErreurChamp,
  marquerChampFaux,
  marquerErreurs,
} from '@commun/kit/directives/erreurs-champ';
import { Valeur } from '@commun/kit/directives/valeur';
import { IconeDepart } from '@commun/kit/icone-depart';
import { Txt } from '@commun/kit/txt';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import {
  ERREURS_IDENTIFIANTS,
  type SaisieConnexion,
  accesDuLien,
  formaterCode,
  imposerAttente,
  noterEchec,
  preremplissage,
} from '@commun/regles/acces/acces';
import { MAX_APPAREILS } from '@commun/regles/acces/appareils';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { Acces, type PrefillConnexion } from '../../partage/acces';
import { ecrireAccesRapide, lireAccesRapide } from '../../partage/cet-appareil';
import { ElementManquant } from '../../partage/element-manquant';
import { HaloOr } from '../../plateforme/halo';
import { prechargerEntrees } from '../../plateforme/prechargement';
import { Verrou } from '../../verrou/verrou';
import { AccesCadre } from '../cadre-acces';
import { saisirCodeGroupe } from '../saisir-code-groupe';
import { EssaisManques } from './essais-manques';
import { GuideInstallation } from './guide-installation';
import { LimiteAppareils } from './limite-appareils';
import { PlaceAppareil } from './place-appareil';

/**
 * These names are also the DOM ids that champ() looks up, so the template must use the same ones.
 */
const CHAMPS = ['matricule', 'identifiant', 'mdp'] as const;
type Champ = (typeof CHAMPS)[number];

/**
 * 900 seconds, the 15 minutes announced in the message for too many requests.
 */
const TROP_D_ESSAIS_S = 900;
/** La page d'abord : le code des espaces attend qu'elle soit là. */
const ESPACES_MS = 500;

/**
 * Keyed by error code; refuser() adds `autre` for the codes that are not listed.
 */
const MESSAGES: Readonly<Record<string, string>> = {
  'auth/invalid-credential': 'Téléphone, e-mail ou mot de passe incorrect',
  'groupe-inconnu': 'Matricule du groupe inconnu',
  'groupe-requis': 'Indiquez le matricule de votre groupe',
  'groupe-archive': "Ce groupe a été supprimé : il n'est plus possible de s'y connecter",
  'compte-archive': "Ce compte a été supprimé : il n'est plus possible de s'y connecter",
  'compte-desactive': 'Ce compte a été désactivé',
  'no-profile': 'Aucun profil pour ce compte',
  'auth/too-many-requests': "Trop d'essais : réessayez dans 15 minutes",
  reseau: 'Pas de connexion au serveur : vérifiez votre réseau',
};

/** La page de connexion, par laquelle entre tout le monde. */
@Component({
  selector: 'w-connexion',
  imports: [
    ChampMdp,
    AccesCadre,
    ElementManquant,
    GuideInstallation,
    HaloOr,
    IconeDepart,
    LimiteAppareils,
    RouterLink,
    Txt,
    Valeur,
    VoirMdp,
  ],
  templateUrl: './connexion.html',
  styleUrl: './connexion.css',
  host: {
    '(document:click)': 'clicAilleurs($event)',
    '(document:keydown.escape)': 'aide.set(false)',
  },
})
export class Connexion {
  private readonly k = inject(ClientDonnees);
  private readonly acces = inject(Acces);
  private readonly routeur = inject(Router);
  protected readonly verrou = inject(Verrou);
  protected readonly textes = inject(TextesApp);

  protected readonly essais = new EssaisManques();
  /**
   * Holds the pending question about devices: entrer() waits on it, and finLimite() brings the
   * answer.
   */
  protected readonly place = new PlaceAppareil();

  protected readonly nom = NOM_PRODUIT;
  protected readonly natif = estNatif();
  protected readonly matricule = signal('');
  protected readonly identifiant = signal('');
  protected readonly mdp = signal('');
  protected readonly aide = signal(false);
  /** Place de la flèche de la bulle, sous le bouton qui l'a ouverte. */
  protected readonly fleche = signal(150);
  /**
   * True from submission to the end of navigation; it blocks a second submission and hides the
   * reopening by lock.
   */
  protected readonly envoi = signal(false);
  /**
   * Starts with the reason the last session ended, if there is one; the constructor drops it when
   * the form targets another group.
   */
  protected readonly erreur = signal(this.k.finDeSession());
  protected readonly erreurCode = signal(false);
  protected readonly info = signal<string | null>(null);
  /** Le guide d'installation, ouvert de lui-même ou par son bouton. */
  protected readonly guide = signal<'propose' | 'demande' | null>(null);
  /** L'appareil peut rouvrir, sans mot de passe, la session déjà là ; pas celle qui s'ouvre. */
  protected readonly parVerrou = computed(
    () => !this.envoi() && !!this.k.session() && untracked(() => this.verrou.peutRouvrir()),
  );

  /** Le mot de passe que la personne vient de choisir : il n'est plus provisoire. */
  private choisi = '';
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly minuteurs: ReturnType<typeof setTimeout>[] = [];

  constructor() {
    // Must run first: the prefill completes these values, and the focus and the end-of-session
    // message depend on them.
    this.remplir();
    const prefill = this.acces.prefill();
    if (prefill) {
      // Taken once: left in place, it would fill the form again, or submit it again, on the next
      // visit.
      this.acces.prefill.set(null);
      this.appliquerPrefill(prefill);
    } else if (matchMedia('(pointer: fine)').matches) {
      // Sur une machine lente, la personne a pu commencer à taper : le curseur reste où il est.
      const tape = () => this.hote.contains(document.activeElement);
      // The fields do not exist yet while the constructor runs, so focusing them has to wait.
      this.plusTard(80, () => tape() || this.viser(this.premierVide()));
    }
    // « Mot de passe oublié » changerait celui d'un autre groupe, ou d'une autre personne.
    const vise = lireParOuEntrer()?.matricule;
    // Compared after the link and the prefill have been applied, since either may have changed the
    // group code.
    if (vise && vise !== this.matricule()) this.erreur.set(null);
    this.plusTard(ESPACES_MS, () => prechargerEntrees(this.routeur));
    if (!lireCle(CLES_STOCKAGE.guide) && !estInstallee()) {
      this.plusTard(1200, () => this.proposerGuide());
    }
    // A timer that outlived the page would look for fields that are gone, or open the guide for
    // nobody.
    inject(DestroyRef).onDestroy(() => this.minuteurs.forEach(clearTimeout));
  }

  /** Une fois l'animation d'ouverture finie : le guide s'y mêlerait. */
  private proposerGuide(): void {
    // Looks again every 300 ms until the `intro` class has left the root element.
    if (document.documentElement.classList.contains('intro')) {
      this.plusTard(300, () => this.proposerGuide());
    } else this.guide.set('propose');
  }

  // — Remplir les champs —

  /** Un lien de connexion l'emporte sur ce que l'appareil retient. */
  private remplir(): void {
    // inject() works here only because the constructor calls this method; it would throw if called
    // later.
    const requete = inject(ActivatedRoute).snapshot.queryParamMap;
    const lien = accesDuLien(requete.get('code'), requete.get('id'));
    const retenu = preremplissage(lireAccesRapide(), lireCle(CLES_STOCKAGE.code));
    // Elle était peut-être entrée par un autre de ses groupes : la raison vise celui-ci.
    const nomme = lireParOuEntrer()?.matricule;
    // A link with a code supplies both values, even an empty identifier, so that one person's
    // number is never paired with another group's link. Without one, the remembered pair is used,
    // and the group named by the last session replaces only its code.
    const { code, identifiant } = lien.code ? lien : { ...retenu, ...(nomme && { code: nomme }) };
    this.matricule.set(code);
    this.identifiant.set(identifiant);
    // Le numéro ne reste pas dans l'adresse, que l'on montre et que l'on partage.
    if (requete.keys.length) inject(Location).replaceState('/connexion');
  }

  private appliquerPrefill({ code, identifiant, mdp, auto }: PrefillConnexion): void {
    if (code) this.matricule.set(formaterCode(code));
    if (identifiant) this.identifiant.set(identifiant);
    this.plusTard(60, () => this.viser(identifiant ? 'mdp' : 'matricule'));
    // Automatic sending needs all three values; the code and the identifier may also come from
    // remplir().
    if (!auto || !mdp || !this.matricule() || !this.identifiant()) return;
    // Kept so that entrer() can recognise this password, even if the person edits the field before
    // a later attempt.
    this.choisi = mdp;
    this.mdp.set(mdp);
    // Qui vient de choisir son mot de passe n'attend pas pour les essais de l'ancien.
    this.essais.majEssais(null);
    // Delayed until construction is over, because envoyer() looks up the fields in the page.
    this.plusTard(0, () => void this.envoyer());
  }

  protected saisirMatricule(champ: HTMLInputElement): void {
    this.matricule.set(saisirCodeGroupe(champ, this.matricule()));
    this.erreurCode.set(false);
  }

  /**
   * First missing value in form order; with code and identifier known, the password is next.
   */
  private premierVide(): Champ {
    if (!this.matricule()) return 'matricule';
    return this.identifiant() ? 'mdp' : 'identifiant';
  }

  protected viser(champ: Champ): void {
    this.champ(champ).focus({ preventScroll: true });
  }

  /**
   * The `!` relies on a rendered template: called too early, this gives null and the caller fails.
   */
  private champ(id: Champ): HTMLInputElement {
    return this.hote.querySelector<HTMLInputElement>(`#${id}`)!;
  }

  // — Aide et liens —

  protected basculerAide({ currentTarget }: Event): void {
    const { offsetLeft, offsetWidth } = currentTarget as HTMLElement;
    // Centre of the button less 5 px, never under 8: a button at 100, 40 wide, gives 115; one at
    // 0, 20 wide, gives 5, raised to 8.
    this.fleche.set(Math.max(8, offsetLeft + offsetWidth / 2 - 5));
    this.aide.update((ouverte) => !ouverte);
  }

  protected clicAilleurs({ target }: Event): void {
    // The document also receives clicks made inside the help area; without this test they would
    // close the bubble being used.
    if (!(target as Element).closest('.aide, .bulle')) this.aide.set(false);
  }

  /** La page du mot de passe oublié repart de ce qui est déjà tapé. */
  protected versOubli(): void {
    const identifiant = this.identifiant().trim();
    // Left in the shared service, because this component and its signals disappear with the page.
    this.acces.saisieConnexion.set({ code: this.matricule(), identifiant });
  }

  // — Se connecter —

  protected async envoyer(): Promise<void> {
    // Guards against a double click or a repeated Enter while a sign-in is running.
    if (this.envoi()) return;
    // Called before attente() is read, so that the test below sees the current wait; a blocked
    // attempt never reaches the server.
    this.essais.demarrerAttente();
    if (this.essais.attente()) return;
    // The identifier is trimmed, so spaces alone count as empty; the password is sent exactly as
    // typed.
    const saisie = { code: this.matricule(), identifiant: this.identifiant().trim() };
    if (this.manque(saisie)) return;
    this.envoi.set(true);
    this.erreur.set(null);
    this.info.set(null);
    // Marks from the previous attempt go away before the new answer, which may concern another
    // field.
    for (const id of CHAMPS) effacerErreurChamp(this.champ(id));
    try {
      await this.entrer(saisie);
    } catch (cause) {
      this.refuser(enErreurApi(cause));
    } finally {
      // Also runs when entrer() returns early after a refused device, so the form can be used
      // again.
      this.envoi.set(false);
    }
  }

  /** Marque les champs vides. */
  private manque({ code, identifiant }: SaisieConnexion): boolean {
    const vides = [
      { id: 'matricule', valeur: code, message: 'Indiquez le matricule de votre groupe.' },
      {
        id: 'identifiant',
        valeur: identifiant,
        message: 'Saisissez votre téléphone ou votre e-mail.',
      },
      { id: 'mdp', valeur: this.mdp(), message: 'Saisissez votre mot de passe.' },
    ].filter(({ valeur }) => !valeur);
    if (!vides.length) return false;
    // An older page message would compete with those now shown under the fields.
    this.erreur.set(null);
    this.erreurCode.set(!code);
    marquerErreurs(vides, this.hote);
    return true;
  }

  private async entrer(saisie: SaisieConnexion): Promise<void> {
    // Read once: the field may change during the waits below, and the later steps must deal with
    // the password that was accepted.
    const mdp = this.mdp();
    const session = await this.k.connexion(saisie.code, saisie.identifiant, mdp);
    this.essais.majEssais(null);
    // `choisi` is empty unless a prefill was submitted, and manque() has ruled out an empty
    // password, so an ordinary sign-in does not match. It has to come before estProvisoire(),
    // which asks whether the password is still temporary.
    if (mdp === this.choisi) this.acces.marquerChoisi(session.uid);
    // Le garde de l'espace le demandera : il aura déjà la réponse.
    void this.acces.estProvisoire();
    // May wait for as long as the person takes to choose a device. False means they gave up or
    // left, and the session opened above must then be closed.
    if (!(await this.place.placePourAppareil(session.uid))) {
      this.erreur.set(
        `Connexion annulée : ${MAX_APPAREILS} appareils sont déjà connectés à ce compte`,
      );
      await this.k.deconnexion();
      // Returns without throwing: refuser() is not called, so no failed attempt is counted and the
      // message above stays.
      return;
    }
    // Only reached once a place is granted, so a cancelled sign-in does not replace what the
    // device remembers.
    retenirSurAppareil(session, saisie);
    this.acces.noterMdpConnexion(mdp);
    this.verrou.noterConnexionParMdp();
    // Cleared after the calls that need it, so the password does not stay in the form during
    // navigation.
    this.mdp.set('');
    // Awaited so that `envoi` stays true until navigation ends.
    await this.acces.entrer(session.role);
  }

  private refuser(erreur: ErreurApi): void {
    const { code } = erreur;
    const identifiants = ERREURS_IDENTIFIANTS.test(code);
    // Read before any update: both branches below start from the same count, and if both applied,
    // the imposed wait would win.
    const essais = this.essais.essais();
    if (identifiants) this.essais.majEssais(noterEchec(essais, Date.now()));
    // Matches with or without the `auth/` prefix.
    if (code.includes('too-many-requests')) {
      this.essais.majEssais(imposerAttente(essais, TROP_D_ESSAIS_S, Date.now()));
    }
    const texte = texteErreurAppel(erreur, { ...MESSAGES, autre: 'Connexion impossible' });
    // Both fields are marked, with one text under the password, since the answer does not say
    // which of the two is wrong.
    if (identifiants) {
      marquerChampFaux(this.champ('identifiant'));
      marquerChampFaux(this.champ('mdp'), texte);
    } else if (code === 'groupe-inconnu' || code === 'groupe-requis') {
      this.erreurCode.set(true);
      marquerChampFaux(this.champ('matricule'), texte);
    } else {
      // What no field can correct, such as a disabled account or a lost network, is shown for the
      // whole page.
      this.erreur.set(texte);
    }
  }

  protected finLimite(oui: boolean): void {
    // Releases the sign-in suspended in entrer(): yes lets it continue, no makes it disconnect.
    this.place.finLimite(oui);
    if (oui) this.info.set('Appareil déconnecté : vous pouvez vous connecter ici');
  }

  private plusTard(ms: number, action: () => void): void {
    // Every delay on this page goes through here, so that destruction can cancel them all.
    this.minuteurs.push(setTimeout(action, ms));
  }
}

/** De quoi préremplir la prochaine connexion, et rouvrir le même groupe. */
function retenirSurAppareil(session: Session, { code, identifiant }: SaisieConnexion): void {
  // Everyone leaves their group code; the group id is kept for roles other than `membre`, and the
  // quick access, with its identifier, only for `admin` and `tresorier`. A `membre` therefore
  // finds the code filled in next time, but adds no identifier.
  const { uid, role, groupeId } = session;
  ecrireCle(CLES_STOCKAGE.code, code);
  if (role !== 'membre' && groupeId) ecrireCle(CLES_STOCKAGE.groupe, groupeId);
  if (role === 'admin' || role === 'tresorier') {
    ecrireAccesRapide({ uid, code, identifiant, gestion: true });
  }
}
