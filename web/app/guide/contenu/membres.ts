/*
 * Supplies the French help texts for the member list, the commissions, a member's own yearly card
 * and the new-member form, as plain data with no logic. Each page pairs a welcome and a guided
 * visit with a set of questions and answers. The exported object is spread into the PAGES table of
 * index.ts, which picks pages by id in the order of AIDES, so moving a page here does not move it
 * in the help. The order inside a visit or a question list does carry through, because the same
 * arrays are passed on by reference. Nothing is copied, so changing a page at run time would
 * change the shared default.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The satisfies check at the end tests each page against PageTuvo yet keeps the exact keys, which
 * lets index.ts prove at compile time that no IdAide is missing. Annotating the constant as
 * Record<string, PageTuvo> would lose those keys and break that proof. The number of steps is
 * typed by hand in the welcome text: v-membre says 8 and its visit runs from identite to creer, 8
 * entries, so adding a step means editing the sentence too. A cible such as liste, commission or
 * creer recurs on two pages, so it identifies a step only together with its page id.
 */
export const PAGES_MEMBRES = {
  membres: {
    nom: 'Membres',
    bienvenue: {
      titre: 'La page Membres',
      texte:
        'Toutes les personnes de votre groupe, et où en sont leurs paiements. Je vous montre en 6 étapes ?',
    },
    visite: [
      {
        cible: 'ajouter',
        titre: 'Un nouveau membre',
        texte: "Touchez ce bouton quand quelqu'un entre dans le groupe.",
      },
      {
        cible: 'recherche',
        titre: 'La recherche',
        texte: 'Écrivez un nom, un matricule ou un numéro de téléphone.',
      },
      {
        cible: 'filtres',
        titre: 'Les filtres',
        texte: 'Touchez un filtre pour ne voir que ces membres. Le chiffre dit combien ils sont.',
      },
      {
        cible: 'commission',
        titre: 'Par commission',
        texte: 'Choisissez une commission pour ne voir que ses membres.',
      },
      {
        cible: 'liste',
        titre: 'Un membre',
        texte: 'Son nom, et où il en est de ses paiements. Ouvrez sa fiche pour tout savoir.',
      },
      {
        cible: 'cotiser-ligne',
        titre: 'Sa cotisation',
        texte: "Ce membre vous donne de l'argent ? Touchez ce bouton doré pour l'enregistrer.",
      },
    ],
    faq: [
      {
        q: 'Comment ajouter un membre ?',
        r: [
          'En haut, touchez la personne avec un « + » (« Ajouter un membre » sur un ordinateur).',
          'Écrivez son prénom, son nom, son téléphone et sa cotisation.',
          'Touchez « Créer le membre ».',
        ],
        mots: 'nouveau inscrire creer personne inscription arrivee',
      },
      {
        q: 'Comment encaisser depuis la liste ?',
        r: [
          'Cherchez le membre et touchez son bouton doré, avec des pièces.',
          'Choisissez les mois et le mode de paiement.',
          'Touchez « Cotiser » en bas.',
        ],
        mots: 'payer cotisation argent sous recevoir versement especes wave',
      },
      {
        q: 'Comment voir les membres en retard ?',
        r: "Touchez « En retard », sous la recherche. Une tontine n'a pas ce filtre : regardez les étoiles de chacun.",
        mots: 'impaye dette retardataires doivent filtre rouge',
      },
      {
        q: 'Comment trouver un membre avec son numéro ?',
        r: 'Écrivez son numéro de téléphone dans la recherche, en haut. Son matricule marche aussi.',
        mots: 'chercher recherche telephone matricule portable nom',
      },
      {
        q: 'Qui a payé la carte de membre ?',
        r: 'Sous la recherche, touchez « Carte payée ». Pour voir les autres, touchez « Carte non payée ».',
        mots: 'cm annuelle prix adhesion filtre',
      },
      {
        q: 'Comment nommer un trésorier ou un superviseur ?',
        r: [
          'Un administrateur ouvre la fiche du membre (puis le crayon, sur un téléphone).',
          'Dans « Profil », il choisit « Trésorier(e) » ou « Superviseur ».',
          'Il touche « Valider ».',
        ],
        mots: 'role profil droit responsable changer de donner poste',
      },
      {
        q: 'Comment désactiver un membre ?',
        r: [
          'Un administrateur ouvre la fiche du membre.',
          'Tout en bas, il touche « Désactiver ce membre ».',
          'Il confirme. Les paiements du membre restent dans les comptes.',
        ],
        mots: 'supprimer enlever retirer quitter partir exclure bloquer',
      },
      {
        q: 'Où retrouver un membre désactivé ?',
        r: 'Un administrateur touche « Désactivés », au bout des filtres. De là, il peut le faire revenir.',
        mots: 'reactiver ancien disparu revenir supprime retour',
      },
      {
        q: "Que veut dire le « D » près d'un nom ?",
        r: 'Ce membre demande à changer le montant de sa cotisation. Ouvrez sa fiche, puis touchez « Valider » ou « Rejeter ».',
        mots: 'lettre rond orange demande montant marque signe',
      },
    ],
  },
  commissions: {
    nom: 'Commissions',
    bienvenue: {
      titre: 'Les commissions',
      texte:
        'Les équipes de votre groupe, avec leur responsable et leurs membres. Je vous montre en 3 étapes ?',
    },
    visite: [
      {
        cible: 'liste',
        titre: 'Les commissions du groupe',
        texte: 'Chacune avec son responsable, son adjoint et le nombre de ses membres.',
      },
      {
        cible: 'commission',
        titre: 'Une commission',
        texte: 'Touchez-la pour voir qui en fait partie, et le rôle de chacun.',
      },
      {
        cible: 'creer',
        titre: 'Une nouvelle commission',
        texte: 'Donnez-lui un nom ici. Vous y mettrez les membres ensuite, depuis leur fiche.',
      },
    ],
    faq: [
      {
        q: 'Comment créer une commission ?',
        r: [
          'Sur un téléphone, touchez le + en haut. Sur un ordinateur, le formulaire est déjà là.',
          'Écrivez son nom.',
          'Touchez « Créer ».',
        ],
        mots: 'nouvelle equipe ajouter bureau cellule groupe',
      },
      {
        q: 'Comment mettre un membre dans une commission ?',
        r: [
          'Dans « Membres », ouvrez sa fiche. Sur un téléphone, touchez ensuite le crayon en haut.',
          'Descendez à « Commissions ». Choisissez la commission, puis son poste.',
          'Touchez le + à côté.',
        ],
        mots: 'ajouter personne equipe entrer affecter integrer',
      },
      {
        q: "Comment changer le responsable ou l'adjoint ?",
        r: 'Ouvrez la fiche de la personne. Sur un téléphone, touchez le crayon en haut. Dans « Commissions », changez son poste.',
        mots: 'chef president remplacer role poste nommer',
      },
      {
        q: "Comment voir les membres d'une commission ?",
        r: "Touchez la commission : ses membres s'affichent, le responsable en premier.",
        mots: 'liste equipe qui composition personnes',
      },
      {
        q: 'Comment écrire à une commission ?',
        r: "Dans « Messages », touchez « Les deux » et choisissez le modèle « Message à une commission ». Touchez le logo WhatsApp d'un membre, et finissez le message avant de l'envoyer.",
        mots: 'message whatsapp envoyer prevenir convoquer reunion',
      },
    ],
  },
  'm-carte': {
    nom: 'Ma carte',
    bienvenue: {
      titre: 'Ma carte de membre',
      texte: "Votre carte de l'année, toujours avec vous. Je vous montre en 3 étapes ?",
    },
    visite: [
      {
        cible: 'carte',
        titre: 'Votre carte',
        texte: "Votre nom, votre groupe et l'année. Montrez-la aux événements du groupe.",
      },
      {
        cible: 'infos',
        titre: 'Vos informations',
        texte:
          'Depuis quand vous êtes membre, votre cotisation de chaque mois et le jour où vous avez payé la carte.',
      },
      {
        cible: 'mois-payes',
        titre: 'Vos mois payés',
        texte: 'Combien de mois vous avez payés cette année, sur douze.',
      },
    ],
    faq: [
      {
        q: 'Pourquoi je ne vois pas ma carte ?',
        r: "Elle apparaît quand vous avez payé la carte de membre de l'année. Payez-la à votre trésorier : dès qu'il l'enregistre, la carte s'ajoute à vos pages.",
        mots: 'absente disparue manque trouver payer cm',
      },
      {
        q: 'Comment présenter ma carte ?',
        r: 'Ouvrez cette page et montrez votre écran. Rien à imprimer.',
        mots: 'montrer evenement entree preuve imprimer controle',
      },
      {
        q: "Le nombre de mois payés n'est pas le bon. Que faire ?",
        r: "Seuls les paiements enregistrés pour cette année comptent. S'il en manque un, dites-le à votre trésorier et montrez-lui votre preuve.",
        mots: 'erreur faux manquant cotisation compte corriger',
      },
      {
        q: 'Faut-il payer la carte chaque année ?',
        r: 'Oui. Elle vaut pour une année. La nouvelle apparaît quand vous la payez.',
        mots: 'renouveler annuelle prix duree valable expire',
      },
    ],
  },
  'v-membre': {
    nom: 'Nouveau membre',
    bienvenue: {
      titre: 'Ajouter un membre',
      texte:
        'Les cases avec une étoile suffisent. Le reste peut attendre. Je vous montre le formulaire en 8 étapes ?',
    },
    visite: [
      {
        cible: 'identite',
        titre: 'Le prénom et le nom',
        texte: 'Écrivez les deux, le prénom en premier.',
      },
      {
        cible: 'telephone',
        titre: 'Le téléphone',
        texte:
          "Il sert au membre pour se connecter, et à vous pour lui écrire sur WhatsApp. Vérifiez l'indicatif du pays.",
      },
      {
        cible: 'email',
        titre: "L'e-mail",
        texte:
          'Vous pouvez le laisser vide. Avec lui, un mot de passe oublié se retrouve sans vous.',
      },
      {
        cible: 'matricule',
        titre: 'Le matricule et le profil',
        texte:
          "Le matricule est le numéro du membre dans le groupe : l'application en propose un. Le profil dit ce qu'il a le droit de faire.",
      },
      {
        cible: 'cotisation',
        titre: 'Sa place dans le groupe',
        texte:
          "Sa cotisation de chaque mois, si votre groupe en demande une, et l'année où il est entré.",
      },
      {
        cible: 'commissions',
        titre: 'Ses commissions',
        texte: "S'il fait partie d'une équipe, choisissez-la avec son poste, puis touchez le +.",
      },
      {
        cible: 'lies',
        titre: 'Ses membres liés',
        texte: 'Sa famille, par exemple : vous pourrez encaisser pour tous en une seule fois.',
      },
      {
        cible: 'creer',
        titre: 'Le bouton doré',
        texte:
          "Touchez ce bouton pour finir. L'application vous aide ensuite à lui donner son accès.",
      },
    ],
    faq: [
      {
        q: 'Quel mot de passe lui donner ?',
        r: "Rien à inventer : le mot de passe de départ est écrit en bas du formulaire. Il ouvre le compte d'un membre, dans une tontine aussi, et il choisit le sien. Un trésorier, un superviseur ou un administrateur n'entre pas avec lui : il touche « Mot de passe oublié ? » à la connexion.",
        mots: 'mdp code secret provisoire depart defaut',
      },
      {
        q: 'Comment le nouveau membre se connecte-t-il ?',
        r: [
          'Une fois le membre créé, touchez « Envoyer sa fiche » (parfois, elle part toute seule).',
          'Il reçoit un lien sur WhatsApp et choisit son mot de passe.',
          'Ensuite, il entre avec le matricule du groupe, son téléphone et son mot de passe.',
        ],
        mots: 'connexion entrer acces compte ouvrir whatsapp lien',
      },
      {
        q: 'Un membre a oublié son mot de passe. Que faire ?',
        r: "Il touche « Mot de passe oublié ? » sur l'écran de connexion. S'il a un e-mail, il y reçoit un code. Sinon, vous êtes prévenu et vous lui envoyez un lien.",
        mots: 'mdp perdu oubli code reinitialiser bloque',
      },
      {
        q: "Comment changer l'e-mail ou le numéro d'un membre ?",
        r: "Corrigez-le dans sa fiche (le crayon, sur un téléphone). Si le membre a déjà choisi son mot de passe, il doit dire oui. Seul un administrateur peut changer l'e-mail.",
        mots: 'modifier telephone mail adresse corriger nouveau erreur',
      },
      {
        q: 'Le matricule est-il obligatoire ?',
        r: "Non. L'application en propose un : gardez-le, changez-le ou effacez-le. Deux membres ne peuvent pas avoir le même.",
        mots: 'numero identifiant code vide facultatif',
      },
      {
        q: 'Qui choisit le profil du membre ?',
        r: 'Un administrateur, ici ou plus tard sur la fiche. Un trésorier ne peut pas le changer.',
        mots: 'role droit tresorier superviseur admin responsable',
      },
      {
        q: 'Comment ajouter plusieurs membres ?',
        r: 'Après chaque membre, touchez « Ajouter un autre ». Pour une longue liste, allez dans « Réglages » et importez un fichier Excel.',
        mots: 'beaucoup liste import excel plusieurs vite',
      },
      {
        q: 'Comment prendre un numéro dans mes contacts ?',
        r: 'Au-dessus du numéro, touchez « Importer un contact » et choisissez la personne.',
        mots: 'repertoire carnet telephone copier importer',
      },
      {
        q: 'Pourquoi je ne vois pas « Importer un contact » ?',
        r: "Votre appareil ne laisse pas l'application lire vos contacts. Écrivez le numéro vous-même, ou collez-le.",
        mots: 'repertoire carnet absent manque iphone bouton',
      },
      {
        q: "L'application dit que ce numéro est déjà pris. Pourquoi ?",
        r: "Un autre membre l'a déjà, et son nom est écrit : la personne est peut-être déjà inscrite. Seuls des membres liés peuvent avoir le même numéro.",
        mots: 'doublon telephone existe deux fois famille erreur',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
