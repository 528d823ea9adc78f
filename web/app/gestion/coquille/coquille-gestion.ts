import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { ActivatedRoute, NavigationStart, Router, RouterLink, RouterOutlet } from '@angular/router';
import { estConnue } from '@commun/donnees/listes-suivies';
import { TextesApp } from '@commun/donnees/textes-app';
import { HauteurNav } from '@commun/kit/directives/hauteur-nav';
import { Icone } from '@commun/kit/icone';
import { ecranAuMoins } from '@commun/kit/largeur-ecran';
import { Affiche } from '@commun/kit/visionneuse-affiche';
import { LIBELLES_SECTIONS } from '@commun/regles/groupe/pages-gestion';
import { pastilleNombre } from '@commun/regles/messages/messages-envoyes';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { pluriel } from '@commun/regles/textes/pluriel';
import { AccesRapide } from '../../acces/acces-rapide';
import {
  direResponsable,
  entrerDansLEspace,
  montrerPageOuverte,
  preparerLesPages,
  resterAuxPagesPermises,
} from '../../etat/entree-espace';
import { cheminSeul } from '../../partage/chemins';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { codeVenu } from '../../partage/plus-tard';
import { SourceRecus } from '../../partage/recus-suivis';
import { AnnoncesEvenements } from '../../evenements/annonces-evenements';
import { ConfirmerEmail } from '../../membres/confirmer-email';
import { Fiche } from '../../membres/fiche/fiche';
import { RecuPopup } from '../../paiements/recus/recu-popup';
import { RetourPaiementConnecte } from '../../paiements/retour-paiement-connecte';
import { CodeManquant } from '../../partage/code-manquant';
import { Plateforme } from '../../plateforme/plateforme';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { IconesGroupe } from '../../plateforme/icones-groupe';
import { TuvoBouton } from '../../tuvo/bouton/tuvo-bouton';
import { Verrou } from '../../verrou/verrou';
import { BoiteAFaire } from '../a-faire/boite-a-faire';
import { ListeAFaire } from '../a-faire/liste-a-faire';
import { DemandesMdp } from '../../membres/demandes-mdp/demandes-mdp';
import { FenetreDemMdp } from '../../membres/demandes-mdp/fenetre-dem-mdp';
import { type Attente, CLOCHE, MDP_OUBLIES } from '../../etat/gestion/attentes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { DemandeNotifs } from './demande-notifs';
import { suivreAdresseEntree } from './demandes-adresse';
import { finirLesVersements } from './finir-versements';
import { ongletsGestion, partiesDeLaColonne } from './navigation-gestion';

/** Le temps de lire deux noms de groupe. */
const AVIS_MS = 8_000;

/** Les pages d'où revient la fiche de la personne ; ailleurs, « Retour ». */
const RETOURS = ['accueil', 'membres', 'cotisations', 'tontine', 'depenses', 'menu'];

/**
 * L'espace de gestion : l'état que partagent ses pages, la navigation, et ce qui peut s'ouvrir
 * par-dessus chacune d'elles.
 */
@Component({
  selector: 'w-coquille-gestion',
  imports: [
    AccesRapide,
    Affiche,
    BoiteAFaire,
    CodeManquant,
    ConfirmerEmail,
    DemandeNotifs,
    FenetreDemMdp,
    Fiche,
    HauteurNav,
    Icone,
    MarqueGroupe,
    RecuPopup,
    RetourPaiementConnecte,
    RouterLink,
    RouterOutlet,
    TuvoBouton,
  ],
  providers: [
    EspaceGestion,
    { provide: SourceRecus, useExisting: EspaceGestion },
    DemandesMdp,
    { provide: MDP_OUBLIES, useExisting: DemandesMdp },
    ListeAFaire,
    AnnoncesEvenements,
    {
      provide: CLOCHE,
      useFactory: (liste = inject(ListeAFaire)): Attente => ({
        nb: liste.total,
        liste: liste.liste,
        ouvrir: () => liste.ouvrir(),
      }),
    },
  ],
  templateUrl: './coquille-gestion.html',
  styleUrl: './coquille-gestion.css',
  host: {
    '(document:click)': 'fermerChoix($event)',
    '(document:keydown.escape)': 'choixOuvert.set(false)',
  },
})
export class CoquilleGestion {
  protected readonly g = inject(EspaceGestion);
  protected readonly aFaire = inject(ListeAFaire);
  protected readonly demandes = inject(DemandesMdp);
  protected readonly verrou = inject(Verrou);
  private readonly routeur = inject(Router);
  private readonly textes = inject(TextesApp);
  private readonly push = inject(NotificationsPush);
  private readonly icones = inject(IconesGroupe);
  private readonly avis = inject(Plateforme);
  protected readonly marque = NOM_PRODUIT;
  protected readonly compte = pluriel;
  /** La colonne de côté : ses liens coûtent trop à un téléphone, qui ne la montre pas. */
  protected readonly colonne = ecranAuMoins(1025);

  /** La page de paiement ramène ici avec son issue dans l'adresse. */
  protected readonly adresse = inject(ActivatedRoute).snapshot.queryParamMap;
  protected readonly paiementRevenu = signal(this.adresse.has('paiement'));

  /** Change quand la page doit repartir de zéro, avec tout ce qu'elle avait d'ouvert. */
  protected readonly passage = signal(0);

  /** Le choix du groupe est déroulé. */
  protected readonly choixOuvert = signal(false);

  protected readonly parties = computed(() =>
    partiesDeLaColonne(this.g.fonctions(), this.g.lectureSeuleRole),
  );
  protected readonly onglets = computed(() =>
    ongletsGestion(this.g.fonctions(), this.g.estTontine()).map((onglet) => ({
      ...onglet,
      nom: this.textes.t(`navigation.${onglet.page}`),
    })),
  );
  /** Une page hors de la barre d'onglets éclaire le menu, d'où l'on y va. */
  protected readonly ongletOuvert = computed(() =>
    this.g.racines().includes(this.g.page()) ? this.g.page() : 'menu',
  );
  /** « Messages » a deux pages : en écrire, et lire les envoyés. */
  protected readonly lienOuvert = computed(() =>
    this.g.page() === 'messages' && this.g.estGestion ? 'rappels' : this.g.page(),
  );
  protected readonly pastilleEnvois = computed(() =>
    pastilleNombre(this.g.envoisNonVus(), estConnue(this.g.listes.envois)),
  );
  protected readonly retourProfil = computed(() =>
    RETOURS.includes(this.g.page()) ? LIBELLES_SECTIONS[this.g.page()]! : 'Retour',
  );

  protected readonly montree = preparerLesPages('g', this.g.pret, () => [
    ...this.g.racines().filter((page) => page !== this.g.page()),
    'evenements',
  ]);

  // Ce que personne ne demande doit venir quand même, fût-ce au second essai.
  protected readonly recus = codeVenu(
    () => import('../../paiements/recus/recu-popup'),
    () => this.g.recusAConfirmer().length > 0,
  );
  protected readonly confirmer = codeVenu(() => import('../../membres/confirmer-email'));
  protected readonly tuvo = codeVenu(() => import('../../tuvo/bouton/tuvo-bouton'));

  constructor() {
    entrerDansLEspace(this.g.groupe);
    montrerPageOuverte(this.colonne, this.parties, this.lienOuvert);
    resterAuxPagesPermises(this.g, '/g/accueil');
    suivreAdresseEntree(this.g, this.aFaire);
    // Dès l'entrée : les annonces prévues partent de n'importe quelle page.
    inject(AnnoncesEvenements);
    this.fermerEnPartant();
    this.suivreLeGroupe();
    finirLesVersements(this.g);
    if (this.g.estGestion) this.verrou.entreeGestion();
    else void direResponsable();
  }

  /** Un clic ailleurs que sur le choix du groupe le referme. */
  protected fermerChoix({ target }: Event): void {
    const sien = '#choix-groupe, [aria-controls="choix-groupe"]';
    if (!(target instanceof Element && target.closest(sien))) this.choixOuvert.set(false);
  }

  /** Ce qui est ouvert par-dessus une page part avec elle. */
  private fermerEnPartant(): void {
    this.routeur.events.pipe(takeUntilDestroyed()).subscribe((e) => {
      if (!(e instanceof NavigationStart)) return;
      // La même page, dont seule la requête change.
      if (cheminSeul(e.url) === cheminSeul(this.routeur.url)) return;
      this.fermerLesCouches();
    });
  }

  private fermerLesCouches(): void {
    this.g.profilOuvert.set(false);
    this.demandes.fiche.set(null);
    this.demandes.ouverte.set(false);
    this.aFaire.fermer();
  }

  private suivreLeGroupe(): void {
    // Fermé par un autre : une saisie commencée pour lui s'écrirait dans les livres du suivant.
    effect(() => {
      const ferme = this.g.groupeFerme();
      if (ferme) untracked(() => this.changerDePage(ferme.nom ?? ''));
    });
    // Un logo changé ailleurs, ou avant que les icônes existent.
    effect(() => {
      const groupe = this.g.groupe();
      if (groupe && this.g.estGestion) untracked(() => void this.icones.verifier(groupe));
    });
    effect(() => {
      const id = this.g.groupeId();
      if (id) void this.inscrirePush(id);
    });
  }

  private changerDePage(ferme: string): void {
    this.fermerLesCouches();
    this.passage.update((n) => n + 1);
    const suivant = this.g.groupe()?.nom;
    const suite = suivant ? ` Vous êtes maintenant dans « ${suivant} ».` : '';
    this.avis.erreur(`« ${ferme} » n'est plus ouvert pour vous.${suite}`, AVIS_MS);
  }

  /** L'adresse de l'appareil change avec le temps : chaque entrée la redonne au serveur. */
  private async inscrirePush(groupeId: string): Promise<void> {
    await this.push.pret;
    if (this.g.groupeId() !== groupeId) return;
    if (this.push.permission() === 'granted' && !this.push.obstacle()) {
      await this.push.inscrire(this.g.uid, groupeId);
    }
  }
}
