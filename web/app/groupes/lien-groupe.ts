import { computed, inject, linkedSignal, signal, type Signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { chiffresCodeSix, codeSixValide } from '@commun/regles/acces/acces';
import type { CodeEnvoye, CompteProuve, CompteSitue } from '@commun/regles/groupe/actions';
import { MesGroupes } from '../partage/mes-groupes';

/** Une personne reliée au compte ouvert, pour qui il peut agir. */
export interface PersonneLiee {
  uid: string;
  nom: string;
}

/** Le serveur ne peut pas envoyer de code à ce compte : seul son mot de passe le prouvera. */
const SANS_CODE = ['cible-reliee', 'canal-indisponible', 'sans-tel', 'sans-email'];
const AUCUN_COMPTE =
  "Aucun compte avec ce numéro ou cet e-mail dans ce groupe : vérifiez le matricule et le numéro (ou l'e-mail) que ce groupe a pour vous.";

/** Les étapes qui relient au compte ouvert celui que la même personne a dans un autre groupe. */
export class LienGroupe {
  private readonly groupes = inject(MesGroupes);
  /** Pour qui : `null`, soi-même. */
  private readonly pour: Signal<PersonneLiee | null>;

  readonly mode = signal<'identifiants' | 'code'>('identifiants');
  readonly code = signal('');
  readonly identifiant = signal('');
  readonly parEmail = signal(false);
  /** Ce que le serveur a dit d'un compte ne vaut plus dès que la personne en désigne un autre. */
  private readonly designation = computed(() => {
    const identifiant = this.pour() ? '' : this.identifiant();
    return JSON.stringify([this.code(), this.parEmail(), identifiant]);
  });
  /** Le compte que le serveur a trouvé. */
  readonly situe = linkedSignal<string, CompteSitue | null>({
    source: this.designation,
    computation: () => null,
  });
  readonly sansCode = linkedSignal({ source: this.designation, computation: () => false });
  readonly actuelRequis = linkedSignal({ source: this.designation, computation: () => false });
  /** Le mot de passe de l'autre groupe ; l'actuel, au moment de confirmer. */
  readonly mdp = signal('');
  readonly mdpActuel = signal('');
  readonly voir = signal(false);
  readonly envoi = signal<CodeEnvoye | null>(null);
  readonly six = signal('');
  readonly preuve = signal<CompteProuve | null>(null);
  readonly resultat = signal<{ uid: string; pour: PersonneLiee | null } | null>(null);
  private readonly action = new ActionEnCours();
  readonly enCours = this.action.enCours;
  readonly erreur = this.action.erreur;
  readonly bascule = signal(false);

  readonly sixComplet = computed(() => codeSixValide(this.six()));
  readonly trouve = computed(() => !this.pour() && this.situe()?.trouve === true);
  /** Ce que le formulaire demande sous le numéro. */
  readonly etape = computed<'situer' | 'actuel' | 'code' | 'mdp'>(() => {
    if (this.pour()) return 'mdp';
    if (!this.trouve()) return 'situer';
    if (!this.situe()?.mdp) return 'actuel';
    return this.sansCode() ? 'mdp' : 'code';
  });
  /** Le groupe et la personne sont dits ; le serveur n'émet que des matricules à quatre signes. */
  readonly designe = computed(
    () => /^[A-Z]{3}-[A-Z0-9]{4}$/.test(this.code()) && !!this.identifiant().trim(),
  );
  readonly pret = computed(() => {
    const etape = this.etape();
    const actuel = etape === 'actuel' || this.actuelRequis();
    return this.designe() && (etape !== 'mdp' || !!this.mdp()) && (!actuel || !!this.mdpActuel());
  });

  constructor(pour: Signal<PersonneLiee | null>) {
    this.pour = pour;
  }

  // ——— Ce qui se tape

  changerPar(): void {
    this.parEmail.update((oui) => !oui);
    this.identifiant.set('');
    this.erreur.set('');
  }

  saisirSix(texte: string): void {
    this.six.set(chiffresCodeSix(texte));
  }

  // ——— Ce que fait le serveur

  async situer(): Promise<void> {
    const [code, identifiant] = [this.code(), this.identifiant()];
    // La personne a changé de groupe ou de numéro pendant l'appel : la réponse parle d'un autre.
    const encore = () => code === this.code() && identifiant === this.identifiant();
    await this.demander(this.designe(), 'Vérification impossible : réessayez.', {
      faire: () => this.groupes.situer(code, identifiant.trim()),
      siOui: (situe) => {
        if (!encore()) return;
        if (situe.trouve) this.situe.set(situe);
        else this.erreur.set(AUCUN_COMPTE);
      },
      encore,
    });
  }

  /** Relie par un mot de passe, celui de l'autre groupe ou l'actuel. */
  async envoyer(): Promise<void> {
    const [pour, etape] = [this.pour(), this.etape()];
    const actuel = etape === 'actuel' || this.actuelRequis();
    await this.demander(this.pret(), 'Impossible de lier ce groupe : réessayez.', {
      faire: () =>
        this.groupes.rejoindre(this.code(), this.identifiant().trim(), {
          mdp: etape === 'actuel' ? '' : this.mdp(),
          pour: pour?.uid ?? '',
          mdpActuel: actuel ? this.mdpActuel() : '',
        }),
      siOui: ({ lie, uid = '' }) => this.finir(lie, uid, pour),
      siNon: (code) => {
        if (code === 'mdp-actuel-requis') this.actuelRequis.set(true);
        const prouver =
          code === 'mdp-groupe-requis' || (code === 'cible-reliee' && etape === 'actuel');
        if (prouver) this.situe.update((situe) => situe && { ...situe, mdp: true });
        if (code === 'aucun-compte') this.situe.set(null);
      },
    });
  }

  async recevoirCode(): Promise<void> {
    await this.demander(this.designe(), "Le code n'a pas pu être envoyé : réessayez.", {
      faire: () => this.groupes.chercher(this.code(), 'tel', this.identifiant().trim()),
      siOui: (envoi) => {
        this.envoi.set(envoi);
        this.six.set('');
        this.preuve.set(null);
        this.mode.set('code');
      },
      siNon: (code) => {
        if (SANS_CODE.includes(code)) this.sansCode.set(true);
        if (code === 'aucun-compte') this.situe.set(null);
      },
    });
  }

  async verifier(): Promise<void> {
    const ref = this.envoi()?.ref ?? '';
    await this.demander(!!ref && this.sixComplet(), 'Code incorrect : réessayez.', {
      faire: () => this.groupes.verifier(ref, this.six()),
      siOui: (preuve) => {
        // « Modifier » a été touché entre-temps : ce code ne dit plus rien du formulaire.
        if (this.envoi()?.ref !== ref) return;
        this.preuve.set(preuve);
        this.mdp.set('');
      },
    });
  }

  async confirmer(): Promise<void> {
    const { preuve = '' } = this.preuve() ?? {};
    const mdp = this.mdp();
    await this.demander(!!preuve && !!mdp, "Impossible d'ajouter ce groupe : réessayez.", {
      faire: () => this.groupes.rejoindreParPreuve(preuve, { mdp }),
      siOui: ({ lie, uid = '' }) => this.finir(lie, uid, null),
      siNon: (code) => {
        if (code === 'preuve') this.retourFormulaire();
      },
    });
  }

  /** Ouvre le compte que l'on vient de relier. */
  async passer(uid: string): Promise<void> {
    if (this.bascule()) return;
    this.bascule.set(true);
    this.erreur.set('');
    try {
      await this.groupes.basculer(uid);
    } catch (cause) {
      this.erreur.set(texteErreurAppel(cause, 'Ouverture impossible'));
      this.bascule.set(false);
    }
  }

  // ——— Revenir en arrière

  modifier(): void {
    this.erreur.set('');
    this.retourFormulaire();
  }

  private retourFormulaire(): void {
    this.oublierMdp();
    this.envoi.set(null);
    this.six.set('');
    this.preuve.set(null);
    this.mode.set('identifiants');
  }

  /** Repart de rien, sauf le choix entre le numéro et l'e-mail. */
  recommencer(): void {
    this.retourFormulaire();
    this.code.set('');
    this.identifiant.set('');
    this.erreur.set('');
    this.resultat.set(null);
  }

  private oublierMdp(): void {
    this.mdp.set('');
    this.mdpActuel.set('');
    this.voir.set(false);
  }

  private finir(lie: boolean, uid: string, pour: PersonneLiee | null): void {
    if (!lie) throw new ErreurApi('erreur', '');
    this.oublierMdp();
    this.actuelRequis.set(false);
    this.resultat.set({ uid, pour });
    void this.groupes.charger();
  }

  /** Un appel à la fois ; `siNon` suit son refus, qui se lit au-dessus du bouton. */
  private async demander<T>(
    permis: boolean,
    defaut: string,
    appel: {
      faire: () => Promise<T>;
      siOui: (reponse: T) => void;
      siNon?: (code: string) => void;
      encore?: () => boolean;
    },
  ): Promise<void> {
    if (!permis) return;
    await this.action.faire(
      async () => appel.siOui(await appel.faire()),
      (cause) => {
        appel.siNon?.(enErreurApi(cause).code);
        return (appel.encore?.() ?? true) ? texteErreurAppel(cause, defaut) : '';
      },
    );
  }
}
