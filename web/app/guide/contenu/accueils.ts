/*
 * Holds the guide's words for three home pages: the group's home, the home of a personal space,
 * and the home where members follow and pay their own contributions. Each entry joins a welcome
 * message, a visit made of steps, and a list of questions with their answers. The code only builds
 * one constant object, with no calculation. All three pages carry the same displayed name,
 * 'Accueil', so the object's key is what tells them apart. The keys and the 'cible' values are
 * identifiers, while the rest is French text to be read, plus search words.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The welcome text states the number of steps by hand, so it must change with the visit: 10 for
 * 'accueil', 6 for 'p-accueil' and 8 for 'm-accueil'. A target appears once per page but can
 * return on another, as 'navigation' does on all three. Search words are written in lower case
 * without accents. Two answers, on updating the application and on closing a bottom page, are
 * repeated word for word in 'accueil' and 'm-accueil'; a correction must reach both. The internet
 * answers differ in their second sentence. With satisfies, each page is checked while the exact
 * keys stay known.
 */
export const PAGES_ACCUEILS = {
  accueil: {
    nom: 'Accueil',
    bienvenue: {
      titre: 'Bienvenue dans Wonsara',
      texte:
        'Je suis Tuvo, votre guide. Cette page montre la caisse du groupe et ce qui vous attend. Je vous montre en 10 étapes ?',
    },
    visite: [
      {
        cible: 'tontine',
        titre: 'Les tontines',
        texte:
          'Qui reçoit la cagnotte, et ce qui est déjà versé. Touchez la carte pour ouvrir la page Tontine.',
      },
      {
        cible: 'caisse',
        titre: 'La caisse',
        texte:
          "L'argent du groupe aujourd'hui, et d'où il vient. Touchez la carte pour ouvrir l'état financier.",
      },
      {
        cible: 'actions',
        titre: 'Les ajouts rapides',
        texte:
          "Touchez un bouton et notez tout de suite : une entrée d'argent, un nouveau membre, et d'autres encore.",
      },
      {
        cible: 'paiements',
        titre: 'Les paiements à valider',
        texte:
          "Ces membres disent avoir payé en ligne. Vérifiez que l'argent est arrivé, puis touchez « Valider ».",
      },
      {
        cible: 'evenements',
        titre: 'Les événements',
        texte:
          "Le prochain événement, et l'argent déjà reçu pour lui. Touchez son nom pour l'ouvrir.",
      },
      {
        cible: 'mois',
        titre: 'Ce qui est entré ce mois-ci',
        texte: "L'argent reçu depuis le début du mois, et combien de membres ont payé.",
      },
      {
        cible: 'depenses-mois',
        titre: 'Les dépenses du mois',
        texte: "L'argent sorti ce mois-ci. Touchez la carte pour voir chaque dépense.",
      },
      {
        cible: 'graphiques',
        titre: 'Les six derniers mois',
        texte: 'Une barre par mois : plus elle est haute, plus les membres ont cotisé.',
      },
      {
        cible: 'adhesion',
        titre: "Le lien d'adhésion",
        texte:
          "Un lien à envoyer sur WhatsApp : chacun s'inscrit lui-même. Un administrateur accepte ensuite les nouveaux.",
      },
      {
        cible: 'navigation',
        titre: 'Les autres pages',
        texte:
          "D'ici, vous allez d'une page à l'autre. Sur un téléphone, « Menu » ouvre toutes celles qui manquent.",
      },
    ],
    faq: [
      {
        q: "Comment enregistrer la cotisation d'un membre ?",
        r: [
          'Ouvrez « Membres » et cherchez la personne.',
          'Touchez son bouton doré, avec des pièces.',
          'Choisissez les mois et le mode de paiement.',
          'Touchez « Cotiser » en bas.',
        ],
        mots: 'payer paiement versement encaisser noter une argent sous wave especes',
      },
      {
        q: 'Comment relancer les retards ?',
        r: [
          'Ouvrez « Messages ». Sur un téléphone, passez par « Menu ».',
          'Choisissez le modèle « Rappel des cotisations en retard ».',
          'Touchez « Notifier » en bas de la liste.',
        ],
        mots: 'rappel rappeler impaye dette message whatsapp reclamer retardataires',
      },
      {
        q: 'Que montre la carte de la caisse ?',
        r: "En grand, tout l'argent que le groupe a aujourd'hui. En dessous, ce qui est entré et ce qui est sorti. L'étiquette en haut dit s'il y a des retards.",
        mots: 'solde total sous montant combien reste il y a',
      },
      {
        q: 'Où est passée la carte « À faire » ?',
        r: "Elle s'efface après quelques secondes, pour laisser la place. Touchez la cloche en haut : tout ce qui reste à faire y est.",
        mots: 'taches disparu cloche liste afaire notifications',
      },
      {
        q: 'Comment inviter de nouveaux membres ?',
        r: [
          "En bas de l'accueil, cherchez « Lien d'adhésion ».",
          "S'il n'y a pas de lien, l'administrateur touche « Créer le lien ».",
          "Touchez « Partager » pour l'envoyer sur WhatsApp.",
          "Quand quelqu'un s'inscrit, un administrateur ouvre sa fiche et l'accepte.",
        ],
        mots: 'inscription inscrire ajouter un membre des gens partager rejoindre groupe',
      },
      {
        q: "Où sont l'état financier et les réglages ?",
        r: 'Sur un téléphone, touchez « Menu » en bas : ils y sont tous les deux. Sur un ordinateur, ils sont dans la colonne de gauche.',
        mots: 'menu bilan comptes parametres configuration trouver',
      },
      {
        q: 'Que veulent dire les petites flèches du mois ?',
        r: "Elles comparent ce mois-ci au mois dernier : ▲ c'est plus, ▼ c'est moins. En vert, c'est bon signe. En rouge, faites attention : par exemple, les dépenses montent.",
        mots: 'pourcentage hausse baisse comparer fleche vert rouge',
      },
      {
        q: "L'application marche-t-elle sans internet ?",
        r: "Oui, pour lire : vous voyez les informations gardées sur cet appareil. Pour enregistrer un paiement ou une dépense, attendez qu'internet revienne.",
        mots: 'pas de connexion reseau hors ligne wifi coupure',
      },
      {
        q: "Comment mettre l'application à jour ?",
        r: "Sur un téléphone, tirez la page vers le bas depuis le haut, puis lâchez : vous avez les dernières informations, et la nouvelle version s'il y en a une.",
        mots: 'actualiser rafraichir recharger mise nouvelle update',
      },
      {
        q: "Comment fermer ou agrandir une page qui s'ouvre en bas de l'écran ?",
        r: "Sur un téléphone, tirez-la vers le bas pour la fermer, vers le haut pour l'agrandir. Un bouton en haut la ferme aussi.",
        mots: 'volet fenetre glisser croix sortir quitter plein ecran',
      },
      {
        q: 'Mes réglages sont-ils les mêmes sur tous mes appareils ?',
        r: "Oui pour le son, la vibration, les animations et la sécurité : changez-les ici, ils changent partout. Les notifications, elles, s'activent sur chaque appareil.",
        mots: 'telephone ordinateur synchroniser son bruit vibration code empreinte',
      },
    ],
  },
  'p-accueil': {
    nom: 'Accueil',
    bienvenue: {
      titre: 'Bienvenue dans votre espace',
      texte:
        "Votre argent d'un seul regard : ce qui entre, ce qui sort, ce qui reste. Je vous montre votre espace en 6 étapes ?",
    },
    visite: [
      {
        cible: 'caisse',
        titre: 'Votre solde',
        texte: 'Tout ce que vous avez noté comme entré, moins tout ce qui est sorti.',
      },
      {
        cible: 'actions',
        titre: 'Les boutons pour noter',
        texte:
          "Touchez « Entrée » quand vous recevez de l'argent, « Dépense » quand vous en dépensez.",
      },
      {
        cible: 'mois',
        titre: 'Le mois en cours',
        texte:
          'Vos entrées et vos dépenses de ce mois. Touchez une carte pour voir chaque mouvement.',
      },
      {
        cible: 'business',
        titre: 'Votre business',
        texte:
          "Vos ventes, vos charges et votre bénéfice du mois. Touchez la carte pour l'ouvrir, ou pour le créer.",
      },
      {
        cible: 'graphe',
        titre: "Six mois en un coup d'œil",
        texte:
          'En vert, ce qui entre ; en rouge, ce qui sort. En dessous, ce que vous avez mis de côté.',
      },
      {
        cible: 'navigation',
        titre: 'Les autres pages',
        texte:
          "Allez d'ici à vos finances et à votre business. Sur un téléphone, le reste est dans « Menu ».",
      },
    ],
    faq: [
      {
        q: "Comment noter de l'argent reçu ou dépensé ?",
        r: [
          'Touchez « Entrée » ou « Dépense ».',
          'Écrivez le montant et choisissez la catégorie.',
          'Touchez « Ajouter ».',
        ],
        mots: 'ajouter une depense salaire achat sous payer recette',
      },
      {
        q: "L'argent de mon business compte-t-il dans mon solde ?",
        r: "Non, chacun a sa caisse. L'accueil écrit sous votre solde ce que font les deux ensemble.",
        mots: 'commerce boutique total caisse melange ventes',
      },
      {
        q: 'Où sont tous mes mouvements ?',
        r: "Touchez « Mes finances ». L'accueil ne montre que les cinq derniers.",
        mots: 'historique liste tout voir anciens depenses entrees',
      },
      {
        q: 'Qui voit mon argent ?',
        r: "Vous seul. Votre espace personnel n'a pas d'autres membres.",
        mots: 'prive secret confidentiel voir securite personne',
      },
    ],
  },
  'm-accueil': {
    nom: 'Accueil',
    bienvenue: {
      titre: 'Bienvenue dans Wonsara',
      texte:
        'Je suis Tuvo, votre guide. Cette page montre vos cotisations et les nouvelles du groupe. Je vous montre en 8 étapes ?',
    },
    visite: [
      {
        cible: 'etat',
        titre: 'Vos cotisations',
        texte:
          "Vos mois de l'année : en vert, ceux qui sont payés ; en rouge, ceux qui sont en retard.",
      },
      {
        cible: 'je-cotise',
        titre: 'Le paiement de vos mois',
        texte: "Payez votre cotisation d'ici, avec les moyens que votre groupe accepte.",
      },
      {
        cible: 'evenement',
        titre: 'Le prochain événement',
        texte: 'Sa date, ce que le groupe demande et ce que vous avez déjà versé.',
      },
      {
        cible: 'tontine',
        titre: 'Votre tontine',
        texte:
          'Quand vient votre tour, et qui reçoit la cagnotte ce mois-ci. Touchez la carte pour tout voir.',
      },
      {
        cible: 'prets',
        titre: 'Les prêts',
        texte:
          "Votre prêt et ce qui reste à rembourser. Si vous n'en avez pas, touchez la carte pour en demander un.",
      },
      {
        cible: 'messages',
        titre: 'Les messages',
        texte: 'Ce que votre trésorier vous écrit. Touchez un message pour le lire en entier.',
      },
      {
        cible: 'entete',
        titre: "Le haut de l'écran",
        texte: 'La cloche ouvre vos notifications. Le rond avec vos initiales ouvre votre profil.',
      },
      {
        cible: 'navigation',
        titre: 'Les autres pages',
        texte: "Allez d'une page à l'autre. « Menu » ouvre toutes celles qui manquent.",
      },
    ],
    faq: [
      {
        q: 'Comment payer ma cotisation ?',
        r: [
          "Sur l'accueil, touchez « Payer » ou « Je cotise ».",
          'Choisissez les mois à payer, puis touchez « Valider ».',
          "Payez. Si l'application vous demande une capture d'écran du paiement, joignez-la.",
          "Le paiement ne marche pas ? Payez votre trésorier : il l'enregistre.",
        ],
        mots: 'verser argent sous avec wave orange money paiement cotiser ma',
      },
      {
        q: 'Pourquoi me demande-t-on de confirmer un paiement ?',
        r: "Votre trésorier a noté de l'argent reçu de vous. Si c'est juste, touchez « Je confirme ». Sinon, touchez « Je conteste » et dites ce qui ne va pas.",
        mots: 'recu especes remise confirmer contester erreur tresorier',
      },
      {
        q: 'Que veulent dire les cases des mois ?',
        r: 'Vert, le mois est payé. Rouge, il est en retard. Ce que vous devez en tout est écrit dans la page de vos cotisations.',
        mots: 'couleur calendrier annee combien je dois reste dette',
      },
      {
        q: "L'application marche-t-elle sans internet ?",
        r: "Oui, pour lire : vous voyez les informations gardées sur cet appareil. Pour payer ou changer quelque chose, attendez qu'internet revienne.",
        mots: 'pas de connexion reseau hors ligne wifi coupure',
      },
      {
        q: "Comment mettre l'application à jour ?",
        r: "Sur un téléphone, tirez la page vers le bas depuis le haut, puis lâchez : vous avez les dernières informations, et la nouvelle version s'il y en a une.",
        mots: 'actualiser rafraichir recharger mise nouvelle update',
      },
      {
        q: "Comment fermer ou agrandir une page qui s'ouvre en bas de l'écran ?",
        r: "Sur un téléphone, tirez-la vers le bas pour la fermer, vers le haut pour l'agrandir. Un bouton en haut la ferme aussi.",
        mots: 'volet fenetre glisser croix sortir quitter plein ecran',
      },
      {
        q: "Où voir tout ce que j'ai payé ?",
        r: "Dans la page de vos cotisations, cherchez « Mes versements ». Choisissez l'année pour voir les plus anciens.",
        mots: 'historique versements paiements liste anciens total preuve',
      },
      {
        q: 'Comment changer mon mot de passe ?',
        r: [
          "Touchez le rond avec vos initiales, en haut de l'écran.",
          'Descendez à « Sécurité » et touchez « Mot de passe ».',
          "Écrivez l'actuel, puis le nouveau deux fois.",
          'Touchez « Changer mon mot de passe ».',
        ],
        mots: 'mdp code secret modifier profil de passe',
      },
      {
        q: "J'ai oublié mon mot de passe. Que faire ?",
        r: [
          "Sur l'écran de connexion, touchez « Mot de passe oublié ? ».",
          'Donnez le matricule du groupe, puis votre e-mail ou votre numéro WhatsApp.',
          'Vous recevez un code par e-mail, ou un responsable vous envoie un lien sur WhatsApp.',
          'Choisissez votre nouveau mot de passe.',
        ],
        mots: 'mdp perdu oublie connexion bloque code entrer',
      },
      {
        q: 'Comment supprimer mon compte ?',
        r: 'Touchez vos initiales en haut, puis « Supprimer mon compte » tout en bas. Vous recevez la liste de vos versements. Votre fiche reste dans les comptes du groupe.',
        mots: 'quitter partir effacer fermer groupe desinscrire',
      },
      {
        q: 'Pourquoi je ne reçois pas les rappels ?',
        r: 'Touchez la cloche, puis activez « Recevoir les notifications ». Si cela ne marche pas, autorisez les notifications de Wonsara dans les réglages de votre téléphone.',
        mots: 'notifications alerte messages cloche sonner recois',
      },
      {
        q: 'Que sont mes membres liés ?',
        r: "Les personnes pour qui vous cotisez, vos enfants par exemple. L'accueil montre leurs mois. C'est un responsable du groupe qui les lie à vous.",
        mots: 'famille enfant enfants parent epouse mari conjoint',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
