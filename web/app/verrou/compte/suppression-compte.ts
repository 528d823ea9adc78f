import {
  Component,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { CandidatReprise, GroupeSuivant, RoleSuppression } from '@commun/regles/acces/actions';
import type { Envoi, Retour } from '@commun/regles/actions';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { reessayer } from '@commun/donnees/ecritures-argent';
import { ErreurApi, enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { enregistrerFichier } from '@commun/donnees/fichiers';
import { Icone } from '@commun/kit/icone';
import { IdConnexion } from '@commun/kit/id-connexion';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { Volet } from '@commun/kit/volet';
import { MOTIF_SUPPRIME } from '@commun/regles/acces/motifs-session';
import type { HistoriqueVersements } from '@commun/regles/fichiers/pdf-historique';
import { Valeur } from '@commun/kit/directives/valeur';
import { EnVue } from '../../partage/en-vue';
import { ApresSuppression } from './apres-suppression';

/** « Supprimer mon compte » : dit ce qui va se passer, demande les choix et le mot de passe. */
@Component({
  selector: 'w-suppression-compte',
  imports: [ChampMdp, EnVue, Icone, IdConnexion, VoirMdp, Valeur, Volet],
  templateUrl: './suppression-compte.html',
  styleUrl: './suppression-compte.css',
})
export class SuppressionCompte {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly apres = inject(ApresSuppression);

  /** Un bouton plein, à la place du lien. */
  readonly plein = input(false, { transform: booleanAttribute });
  readonly groupeId = input('');
  readonly groupeNom = input('');
  /** Les versements du membre, remis en PDF avant la suppression ; `null` tant qu'ils manquent. */
  readonly historique = input<(() => HistoriqueVersements | null) | null>(null);
  /** Dans l'espace des membres, le serveur n'a rien à dire du rôle. */
  readonly roleConnu = input<RoleSuppression | null>(null);
  /** Le compte reste ouvert ailleurs ; `cle` : qui a reçu le groupe, vide s'il est fermé. */
  readonly groupeFerme = output<{ cle: string }>();
  /** La personne renonce sans que le serveur ait répondu : son compte est peut-être déjà supprimé. */
  readonly sansReponse = output<{ cle: string }>();

  protected readonly role = signal<RoleSuppression>('aucun');
  protected readonly candidats = signal<readonly CandidatReprise[]>([]);
  protected readonly cible = signal('');
  protected readonly principal = signal(false);
  protected readonly suites = signal<readonly GroupeSuivant[]>([]);
  protected readonly suite = signal('');
  readonly fenetre = signal(false);
  protected readonly motif = signal('');
  protected readonly mdp = signal('');
  protected readonly voir = signal(false);
  protected readonly erreur = signal('');
  readonly enCours = signal(false);
  private historiqueRemis = false;
  private incertain = false;

  protected readonly choisirSuite = computed(() => this.principal() && this.suites().length > 0);
  protected readonly incomplet = computed(
    () =>
      !this.mdp() ||
      (this.candidats().length > 0 && !this.cible()) ||
      (this.choisirSuite() && !this.suite()),
  );
  private readonly demande = computed(() => {
    const groupeId = this.groupeId();
    return groupeId ? { groupeId } : {};
  });

  constructor() {
    effect(() => {
      this.demande();
      this.roleConnu();
      untracked(() => void this.charger());
    });
  }

  protected readonly cle = cleDe;

  ouvrir(): void {
    this.historiqueRemis = false;
    this.incertain = false;
    this.voir.set(false);
    for (const champ of [this.erreur, this.motif, this.mdp, this.cible]) champ.set('');
    this.fenetre.set(true);
    void this.charger();
  }

  /** La fenêtre est partie. */
  protected fermer(): void {
    this.fenetre.set(false);
    this.mdp.set('');
    this.erreur.set('');
    if (this.incertain) this.sansReponse.emit({ cle: this.nomCible() });
  }

  async charger(): Promise<void> {
    const connu = this.roleConnu();
    if (connu) {
      this.role.set(connu);
      return;
    }
    const demande = this.demande();
    let etat: Retour<'compte-suppression', 'etat'>;
    try {
      etat = await this.serveur.lire('compte-suppression', 'etat', demande, SANS_FERMER);
    } catch (cause) {
      // La fenêtre ouverte garde ce qu'elle annonce : d'autres conséquences y seraient fausses.
      if (this.fenetre()) this.erreur.set(texteErreurAppel(cause));
      else this.role.set('aucun');
      return;
    }
    if (demande !== this.demande()) return;
    const { role = 'aucun', candidats = [], principal = false, suites = [] } = etat;
    this.role.set(role);
    this.candidats.set(candidats);
    this.cible.update((uid) => (candidats.some((candidat) => candidat.uid === uid) ? uid : ''));
    this.principal.set(principal);
    this.suites.set(suites);
    const cles = suites.map(cleDe);
    this.suite.update((choisie) => (cles.includes(choisie) ? choisie : (cles[0] ?? '')));
  }

  async supprimer(): Promise<void> {
    if (this.enCours() || this.incomplet()) return;
    this.enCours.set(true);
    this.erreur.set('');
    try {
      if (this.role() !== 'titulaire') await this.remettreHistorique();
      // Le serveur ferme ce compte avant de répondre : ce n'est pas encore un départ, et l'appareil
      // a encore à l'oublier.
      this.k.retenirFin(true);
      const choix = this.choix();
      const reponse = await reessayer(() => {
        // Le flux a dit que le compte n'est plus : rien à redemander.
        if (this.k.finDeSession() === MOTIF_SUPPRIME) throw new ErreurApi('supprime', '');
        return this.serveur.agir('compte-suppression', 'supprimer', choix, SANS_FERMER);
      });
      this.incertain = false;
      this.fermer();
      const cle = this.nomCible();
      if (await this.apres.continuer(reponse)) this.groupeFerme.emit({ cle });
    } catch (cause) {
      const { code } = enErreurApi(cause);
      this.incertain = !aRefuse(cause);
      // Les responsables ou les groupes ont changé entre-temps : ses choix se refont.
      if (code === 'suite-inconnue' || code === 'cible-inconnue') await this.charger();
      this.erreur.set(texteErreurAppel(cause, 'Suppression impossible pour le moment'));
    } finally {
      this.k.retenirFin(false);
      this.enCours.set(false);
    }
  }

  /** Le PDF vient avant la réponse du serveur : un compte fermé ne lit plus ses versements. */
  private async remettreHistorique(): Promise<void> {
    if (this.historiqueRemis) return;
    try {
      const donnees = this.historique()?.();
      if (!donnees) return;
      const { nomFichierHistorique, pdfHistorique } =
        await import('@commun/regles/fichiers/pdf-historique');
      const pdf = new Blob([pdfHistorique(donnees)], { type: 'application/pdf' });
      await enregistrerFichier(pdf, nomFichierHistorique(donnees));
      this.historiqueRemis = true;
    } catch {
      // La personne a demandé à partir : un fichier manqué ne la retient pas.
    }
  }

  /** Qui reçoit le groupe. */
  private nomCible(): string {
    return this.candidats().find(({ uid }) => uid === this.cible())?.nom ?? '';
  }

  private choix(): Envoi<'compte-suppression', 'supprimer'> {
    const suite = this.suites().find((groupe) => cleDe(groupe) === this.suite());
    return {
      ...this.demande(),
      mdp: this.mdp(),
      motif: this.motif().trim(),
      ...(this.cible() && { cible: this.cible() }),
      ...(this.principal() && suite && { suite: { uid: suite.uid, groupeId: suite.groupeId } }),
    };
  }
}

/** Un mot de passe refusé ne ferme pas la session. */
const SANS_FERMER = { garderSession: true };

const cleDe = ({ uid, groupeId }: GroupeSuivant): string => `${uid}|${groupeId}`;
