import type { Type } from '@angular/core';
import { type Route, type Routes } from '@angular/router';
import { adresseReinit, gardeReinit } from './acces/reinit/adresse-reinit';
import {
  gardeConnecte,
  gardeConnexion,
  gardeEnvoi,
  gardeGestion,
  gardeMdpProvisoire,
  gardeProvisoire,
  gardeRacine,
} from './gardes';

/*
 * Ajouter un écran : un dossier dans celui de son domaine, puis son chargement à sa ligne, ici.
 *
 *   ecran('depenses', 'Dépenses', () =>
 *     import('./caisse/depenses/depenses').then((m) => m.Depenses),
 *   ),
 *
 * En gestion, sa ligne dans `commun/regles/groupe/pages-gestion.ts` dit son nom, son icône, qui l'ouvre, et où la
 * colonne et le menu le montrent. Celui d'un membre a sa tuile dans `espace-membre/menu/tuiles-membre.ts`.
 * En gestion encore, il prend l'état commun par `inject(EspaceGestion)` : le groupe ouvert, ses personnes,
 * `parGroupe` pour suivre une liste, `ecrire` et `journaliser` pour la changer. Un écran entier à
 * lire d'abord : `groupes/nouveau-groupe.ts`. Son formulaire est le modèle des suivants : un signal
 * tient la saisie, `form()` ses règles et son envoi, `[formField]` lie chaque champ, et
 * `montrerErreurs` (`kit/formulaire.ts`) mène au premier champ faux. Un champ seul, qui agit pendant
 * qu'on le tape (recherche, filtre, motif), se lie à son signal : `<input [(wValeur)]="recherche" />`.
 *
 * Les éléments communs (listes, choix, montants, dates…) sont en tête de `commun/styles/index.css`.
 *
 * Une liste qui charge, ou que le serveur refuse, n'est pas une liste vide : `<w-suivi>` montre la
 * différence et propose de réessayer, et un total reste « … » tant qu'une de ses listes manque.
 *
 *   readonly depenses = this.g.listes.depenses;
 *   readonly total = calculSur([this.depenses], (depenses) => sommeMontants(depenses));
 *
 *   {{ montantConnu(total()) }}
 *   <w-suivi [liste]="depenses" vide="Aucune dépense">
 *     @for (d of depenses.docs(); track d.id) { … }
 *   </w-suivi>
 *
 * Quand son absence ne fait rien dire de faux, `dejaLa` prend ce qui est là : `?? []` est refusé.
 */

type Chargement = () => Promise<Type<unknown>>;

/** Un écran, dont le code arrive à la première entrée, avec la feuille de style de tous les écrans. */
const ecran = (path: string, titre: string, charger: Chargement): Route => ({
  path,
  title: `${titre} — Wonsara`,
  loadComponent: async () => {
    const [composant] = await Promise.all([charger(), import('./partage/feuille-ecrans')]);
    return composant;
  },
});

function mdpOublie() {
  return import('./acces/mdp-oublie/mdp-oublie').then((m) => m.MdpOublie);
}

const accueil: Route = { path: '', pathMatch: 'full', redirectTo: 'accueil' };

const ecransMembre: Routes = [
  accueil,
  ecran('accueil', 'Accueil', () =>
    import('./espace-membre/accueil/accueil').then((m) => m.Accueil),
  ),
  ecran('cotisations', 'Mes cotisations', () =>
    import('./espace-membre/cotisations/mes-cotisations').then((m) => m.MesCotisations),
  ),
  ecran('evenements', 'Événements', () =>
    import('./espace-membre/evenements/mes-evenements').then((m) => m.MesEvenements),
  ),
  ecran('carte', 'Ma carte', () => import('./espace-membre/carte/ma-carte').then((m) => m.MaCarte)),
  ecran('notifications', 'Notifications', () =>
    import('./espace-membre/boite/notifications').then((m) => m.Notifications),
  ),
  ecran('profil', 'Mon profil', () =>
    import('./espace-membre/profil/profil').then((m) => m.Profil),
  ),
  ecran('menu', 'Menu', () => import('./espace-membre/menu/menu-membre').then((m) => m.MenuMembre)),
  ecran('commissions', 'Commissions', () =>
    import('./espace-membre/commissions/commissions-membre').then((m) => m.CommissionsMembre),
  ),
  ecran('paiements', 'Mes paiements', () =>
    import('./espace-membre/paiements/paiements-membre').then((m) => m.PaiementsMembre),
  ),
  ecran('groupe', 'Groupes', () =>
    import('./espace-membre/groupe/groupe-membre').then((m) => m.GroupeMembre),
  ),
  ecran('prets', 'Mes prêts', () => import('./prets/prets-membre').then((m) => m.PretsMembre)),
  ecran('tontine', 'Tontine', () =>
    import('./espace-membre/tontine/tontine-membre').then((m) => m.TontineMembre),
  ),
];

const ecransGestion: Routes = [
  accueil,
  ecran('accueil', 'Accueil', () =>
    import('./gestion/accueil/accueil-gestion').then((m) => m.AccueilGestion),
  ),
  ecran('menu', 'Menu', () => import('./gestion/menu/menu-gestion').then((m) => m.MenuGestion)),
  ecran('membres', 'Membres', () => import('./membres/liste/membres').then((m) => m.Membres)),
  ecran('comptes', 'Comptes', () => import('./membres/comptes/comptes').then((m) => m.Comptes)),
  ecran('commissions', 'Commissions', () =>
    import('./evenements/commissions/commissions').then((m) => m.Commissions),
  ),
  ecran('cotisations', 'Cotisations', () =>
    import('./caisse/entrees/cotisations').then((m) => m.Cotisations),
  ),
  ecran('depenses', 'Dépenses', () => import('./caisse/depenses/depenses').then((m) => m.Depenses)),
  ecran('etat-financier', 'État financier', () =>
    import('./caisse/etat-financier/etat-financier').then((m) => m.EtatFinancier),
  ),
  ecran('evenements', 'Événements', () =>
    import('./evenements/page/evenements').then((m) => m.Evenements),
  ),
  ecran('rappels', 'Messages', () => import('./messages/rappels/rappels').then((m) => m.Rappels)),
  ecran('journal', 'Journal', () => import('./caisse/journal/journal').then((m) => m.Journal)),
  ecran('messages', 'Messages', () => import('./messages/messages').then((m) => m.Messages)),
  {
    ...ecran('reglages', 'Réglages', () => import('./reglages/reglages').then((m) => m.Reglages)),
    canDeactivate: [gardeEnvoi],
  },
  ecran('prets', 'Prêts', () => import('./prets/prets-gestion').then((m) => m.PretsGestion)),
  ecran('tontine', 'Tontine', () =>
    import('./tontine/gestion/tontine-gestion').then((m) => m.TontineGestion),
  ),
  ecran('finances', 'Mes finances', () =>
    import('./perso/finances-perso').then((m) => m.FinancesPerso),
  ),
  ecran('business', 'Business', () =>
    import('./perso/livre/business-perso').then((m) => m.BusinessPerso),
  ),
  ecran('nouveau-groupe', 'Créer un groupe', () =>
    import('./groupes/nouveau-groupe').then((m) => m.NouveauGroupe),
  ),
];

export const ROUTES: Routes = [
  { path: '', pathMatch: 'full', canActivate: [gardeRacine], children: [] },
  {
    path: 'connexion',
    title: 'Wonsara — Gestion des Cotisations',
    canActivate: [gardeConnexion],
    loadComponent: () => import('./acces/connexion/connexion').then((m) => m.Connexion),
  },
  {
    ...ecran('acces', 'Première connexion', mdpOublie),
    canActivate: [gardeConnexion],
    data: { premiere: true },
  },
  ecran('oubli', 'Mot de passe oublié', mdpOublie),
  {
    matcher: adresseReinit,
    canActivate: [gardeReinit],
    loadComponent: () => import('./acces/reinit/reinit').then((m) => m.Reinit),
  },
  ecran('partage-preuve', 'Joindre une preuve', () =>
    import('./paiements/partage-preuve/partage-preuve').then((m) => m.PartagePreuve),
  ),
  ecran('rappel/:id', 'Message du trésorier', () =>
    import('./espace-membre/rappel-public/rappel-public').then((m) => m.RappelPublic),
  ),
  ecran('cm/:jeton', 'Carte de visite', () =>
    import('./acces/carte-visite/carte-visite').then((m) => m.CarteVisitePublique),
  ),
  ecran('adhesion', 'Adhésion à un groupe', () =>
    import('./acces/adhesion/adhesion').then((m) => m.Adhesion),
  ),
  ecran('inscription', 'Créer votre groupe', () =>
    import('./acces/inscription/inscription').then((m) => m.Inscription),
  ),
  {
    ...ecran('mdp-provisoire', 'Choisissez votre mot de passe', () =>
      import('./acces/mdp-provisoire/mdp-provisoire').then((m) => m.MdpProvisoire),
    ),
    canActivate: [gardeMdpProvisoire],
  },
  {
    path: 'm',
    canActivate: [gardeConnecte, gardeProvisoire],
    loadComponent: () => import('./espace-membre/coquille/coquille').then((m) => m.Coquille),
    children: ecransMembre,
  },
  {
    path: 'g',
    canActivate: [gardeGestion, gardeProvisoire],
    loadComponent: () =>
      import('./gestion/coquille/coquille-gestion').then((m) => m.CoquilleGestion),
    children: ecransGestion,
  },
  { path: '**', redirectTo: '' },
];
