/*
 * Frames all the member's pages: it provides their shared state, computes the navigation and
 * starts the work done on entering the space. The tabs are derived from the group's allowed pages
 * and the card payment, then reduced for the bottom bar. The constructor hands signals to the
 * entry helpers, so that they can follow values still loading at that moment. Push registration
 * runs on the side and holds nothing up.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { ActivatedRoute, RouterLink, RouterOutlet } from '@angular/router';
import { HauteurNav } from '@commun/kit/directives/hauteur-nav';
import { Icone } from '@commun/kit/icone';
import { ecranAuMoins } from '@commun/kit/largeur-ecran';
import { Affiche } from '@commun/kit/visionneuse-affiche';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import { pageAutorisee } from '@commun/regles/groupe/pages-gestion';
import { paiementCarte } from '@commun/regles/personnes/statuts';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { AccesRapide } from '../../acces/acces-rapide';
import {
  direResponsable,
  entrerDansLEspace,
  montrerPageOuverte,
  preparerLesPages,
  resterAuxPagesPermises,
} from '../../etat/entree-espace';
import { DemandeNotifs } from '../../gestion/coquille/demande-notifs';
import { ConfirmerEmail } from '../../membres/confirmer-email';
import { RappelPreuve } from '../../paiements/rappel-preuve';
import { RecuPopup } from '../../paiements/recus/recu-popup';
import { RetourPaiementConnecte } from '../../paiements/retour-paiement-connecte';
import { CodeManquant } from '../../partage/code-manquant';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { codeVenu } from '../../partage/plus-tard';
import { SourceRecus } from '../../partage/recus-suivis';
import { NotificationsPush } from '../../plateforme/notifs-push';
import { TuvoBouton } from '../../tuvo/bouton/tuvo-bouton';
import { Verrou } from '../../verrou/verrou';
import { Visionneuse } from '../boite/visionneuse';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { RappelsEvenements } from '../evenements/rappels-evenements';

/**
 * One navigation entry, with a long name and a shorter one for the narrow bar.
 */
interface Onglet {
  /** La page, après `/m/`. */
  lien: string;
  nom: string;
  /** Son nom dans la barre du bas. */
  court: string;
  icone: NomIcone;
}

/**
 * The order here is the order shown, since the later filters keep it. Each `lien` is also the key
 * checked by `pageAutorisee` and compared with the open page, so it has to match the route.
 */
const ONGLETS: readonly Onglet[] = [
  { lien: 'accueil', nom: 'Accueil', court: 'Accueil', icone: 'home' },
  { lien: 'cotisations', nom: 'Mes cotisations', court: 'Cotisations', icone: 'coins' },
  { lien: 'evenements', nom: 'Événements', court: 'Événements', icone: 'calendar' },
  { lien: 'carte', nom: 'Ma carte', court: 'Carte', icone: 'card' },
  { lien: 'notifications', nom: 'Notifications', court: 'Notifications', icone: 'bell' },
  { lien: 'menu', nom: 'Menu', court: 'Menu', icone: 'menu-points' },
];

/** Celles qui montrent au membre ses cotisations en cours de paiement. */
const PAGES_EN_COURS = ['accueil', 'cotisations', 'paiements'];

/** L'espace d'un membre : son état, sa navigation, et ce qui peut s'ouvrir par-dessus toutes ses pages. */
@Component({
  selector: 'w-coquille-membre',
  imports: [
    AccesRapide,
    Affiche,
    CodeManquant,
    ConfirmerEmail,
    DemandeNotifs,
    HauteurNav,
    Icone,
    MarqueGroupe,
    RappelPreuve,
    RecuPopup,
    RetourPaiementConnecte,
    RouterLink,
    RouterOutlet,
    TuvoBouton,
    Visionneuse,
  ],
  providers: [EspaceMembre, RappelsEvenements, { provide: SourceRecus, useExisting: EspaceMembre }],
  templateUrl: './coquille.html',
  styleUrl: './coquille.css',
})
export class Coquille {
  /**
   * Provided by this component, so the pages in its outlet share this one instance, and it goes
   * away with the shell. `SourceRecus` is an alias of the same instance, not a second state.
   */
  protected readonly e = inject(EspaceMembre);
  protected readonly verrou = inject(Verrou);
  private readonly push = inject(NotificationsPush);
  protected readonly marque = NOM_PRODUIT;
  /** La colonne de côté : ses liens coûtent trop à un téléphone, qui ne la montre pas. */
  protected readonly colonne = ecranAuMoins(1025);

  /** La page de paiement ramène ici avec son issue dans l'adresse. */
  protected readonly adresse = inject(ActivatedRoute).snapshot.queryParamMap;
  /**
   * Read once from the address at creation; a later navigation doesn't set it again.
   */
  protected readonly paiementRevenu = signal(this.adresse.has('paiement'));

  /**
   * False while the member or the contributions are loading, so the Carte tab appears once the
   * payment is known instead of showing and then vanishing.
   */
  private readonly cartePayee = computed(() => {
    const [membre, cotisations] = [this.e.membre(), this.e.cotisations()];
    if (!membre || !cotisations) return false;
    return !!paiementCarte(membre, cotisations, this.e.anCot(), this.e.debutAnnee());
  });
  /**
   * `carte` needs both the group's permission and the payment; the other tabs need only the
   * permission.
   */
  protected readonly onglets = computed(() =>
    ONGLETS.filter(
      ({ lien }) =>
        pageAutorisee(this.e.fonctions(), lien) && (lien !== 'carte' || this.cartePayee()),
    ),
  );
  /**
   * Notifications is left out of the bottom bar only; `onglets` still has it. A tontine group
   * without a paid card ends up with Accueil, Cotisations and Menu.
   */
  protected readonly ongletsBas = computed(() =>
    this.onglets().filter(({ lien }) => lien !== 'notifications'),
  );
  /** Une page du menu éclaire le menu. */
  protected readonly ouvert = computed(() =>
    this.e.retour()?.libelle === 'Menu' ? 'menu' : this.e.page(),
  );

  protected readonly enCours = computed(() => PAGES_EN_COURS.includes(this.e.page()));

  /**
   * Strictly `false`: a member still loading, or without the field, isn't treated as deactivated.
   */
  private readonly desactive = computed(() => this.e.membre()?.actif === false);
  /**
   * The menu stays usable even for a deactivated member or a deleted group, who would otherwise
   * have no working page left.
   */
  protected readonly fige = computed(
    () => (this.desactive() || this.e.groupeSupprime()) && this.e.page() !== 'menu',
  );

  // Ce que personne ne demande doit venir quand même, fût-ce au second essai.
  protected readonly recus = codeVenu(
    () => import('../../paiements/recus/recu-popup'),
    () => this.e.recusAConfirmer().length > 0,
  );
  /**
   * Three modules joined in one promise: they are ready together, or not at all if one fails to
   * load. Unlike `recus`, no condition is passed.
   */
  protected readonly demandes = codeVenu(() =>
    Promise.all([
      import('../../paiements/rappel-preuve'),
      import('../../membres/confirmer-email'),
      import('../../gestion/coquille/demande-notifs'),
    ]),
  );
  protected readonly tuvo = codeVenu(() => import('../../tuvo/bouton/tuvo-bouton'));

  /**
   * Runs within the injection context, which the `inject` call here requires; helpers that inject
   * must likewise be called directly and not after an `await`.
   */
  constructor() {
    // Il se programme de lui-même.
    inject(RappelsEvenements);
    // The signal itself is passed, not its value: the group may not have arrived yet.
    entrerDansLEspace(this.e.groupe);
    montrerPageOuverte(this.colonne, this.onglets, this.ouvert);
    // The second argument is where a member lands when the open page isn't allowed for the group.
    resterAuxPagesPermises(this.e, '/m/accueil');
    // Not awaited: the shell shows without waiting for the push service.
    void this.inscrirePush();
    this.verrou.entreeMembre();
    void direResponsable();
    // Links are given as a function, so they are read when needed and take in tabs that appear
    // after construction, such as the card.
    preparerLesPages('m', this.e.pret, () => this.onglets().map(({ lien }) => lien));
  }

  /** L'adresse de l'appareil change avec le temps : chaque entrée la redonne au serveur. */
  private async inscrirePush(): Promise<void> {
    // The permission and the obstacle are read only after the service is ready. Registration then
    // goes ahead only if permission is already granted, so merely entering doesn't ask the member
    // for it.
    await this.push.pret;
    if (this.push.permission() === 'granted' && !this.push.obstacle())
      await this.push.inscrire(this.e.uid, this.e.groupeId);
  }
}
