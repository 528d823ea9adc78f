/*
 * Supplies the French help texts the guide gives about the settings page, as plain data with no
 * logic. One entry groups a welcome message, a guided visit and a list of questions with their
 * answers. The visit is an ordered list: lancerVisite starts at index 0 and the guide keeps a
 * position in the steps, so moving a step here changes when it is shown. GuideTuvo.contenu
 * combines the guide's own texts with those the platform has redone, so a reader may see other
 * words than these. Many answers quote button and section names between « », so a label renamed on
 * screen must be renamed here too.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The key is the page id, the same word pagesPermises returns for this page. Using satisfies
 * checks the entry against PageTuvo yet keeps the exact key, so reading an absent page is a
 * compile error, which a plain Record annotation would let through. The welcome text announces 10
 * steps and visite holds ten, from matricule to donnees: adding or removing one means correcting
 * that number by hand. In faq, r is a string for a plain answer and an array for steps to follow
 * in order. The mots are lower case without accents, such as defaut or echeance; keep new ones in
 * that form.
 */
export const PAGES_REGLAGES = {
  reglages: {
    nom: 'Réglages',
    bienvenue: {
      titre: 'Les réglages du groupe',
      texte:
        'Décidez ici comment marche votre groupe. Vos autres groupes ne changent pas. Je vous montre en 10 étapes ?',
    },
    visite: [
      {
        cible: 'matricule',
        titre: 'Le matricule du groupe',
        texte:
          'Vos membres en ont besoin pour se connecter. Touchez le logo WhatsApp pour le leur envoyer.',
      },
      {
        cible: 'infos',
        titre: 'Les infos du groupe',
        texte:
          'Son nom, le jour limite pour payer et le mot de passe de départ des nouveaux membres.',
      },
      {
        cible: 'paiement',
        titre: 'Le paiement en ligne',
        texte:
          "Vos membres peuvent payer depuis l'application. Choisissez comment : Wave, Orange Money et d'autres.",
      },
      {
        cible: 'whatsapp',
        titre: 'Les messages WhatsApp',
        texte:
          "Les messages automatiques arrivent dans l'application. Choisissez ceux qui partent aussi sur WhatsApp.",
      },
      {
        cible: 'annee',
        titre: "L'année des cotisations",
        texte: "Le mois où l'année commence, et si les mois se paient dans l'ordre.",
      },
      {
        cible: 'natures',
        titre: "Les sortes d'entrées",
        texte:
          "Dons, ventes, locations : ce que l'application vous propose quand vous notez de l'argent reçu.",
      },
      {
        cible: 'prets',
        titre: 'Les prêts aux membres',
        texte:
          "Si le groupe prête de l'argent, dites combien, pour combien de temps et à quel taux.",
      },
      {
        cible: 'import',
        titre: 'La liste Excel de vos membres',
        texte: 'Votre liste est déjà dans un fichier Excel ? Ajoutez tout le monde en une fois.',
      },
      {
        cible: 'tuvo',
        titre: 'Tuvo, le guide',
        texte: "C'est moi ! Dites ici si je reste avec votre groupe.",
      },
      {
        cible: 'donnees',
        titre: 'Les données du groupe',
        texte:
          'Gardez une copie de tout dans un fichier Excel. On peut aussi y supprimer son compte.',
      },
    ],
    faq: [
      {
        q: "Qu'est-ce que le groupe principal ?",
        r: "Celui de vos groupes qui s'ouvre en premier sur un nouvel appareil. Pour le choisir, sur un téléphone, touchez « Menu » et descendez sous vos groupes.",
        mots: 'plusieurs groupes changer defaut premier ouvrir choisir',
      },
      {
        q: 'Comment supprimer mon compte ou le groupe ?',
        r: [
          "Gardez d'abord une copie : touchez « Exporter les données (Excel) ».",
          'Touchez « Supprimer mon compte ». Seul le créateur du groupe peut continuer.',
          'Donnez le groupe à un autre responsable. Si vous êtes seul, le groupe ferme.',
          'Écrivez votre mot de passe et confirmez.',
        ],
        mots: 'effacer fermer quitter partir arreter ceder remplacer',
      },
      {
        q: 'Comment donner le matricule du groupe aux membres ?',
        r: [
          'Cherchez « Matricule du groupe » sur cette page.',
          'Touchez le logo WhatsApp à côté.',
          'Choisissez la discussion de votre groupe et envoyez.',
        ],
        mots: 'code partager envoyer connexion identifiant whatsapp inviter',
      },
      {
        q: 'Comment changer le message envoyé au groupe ?',
        r: [
          'Touchez le nom du groupe, en haut (« Modifier le message envoyé au groupe » sur un ordinateur).',
          "Changez le texte. Il s'enregistre tout seul.",
          "Touchez « Partager sur WhatsApp » pour l'envoyer.",
        ],
        mots: 'texte modifier whatsapp invitation matricule ecrire',
      },
      {
        q: 'Notre année ne commence pas en janvier. Que faire ?',
        r: 'Dans « Année des cotisations », un administrateur choisit le bon mois. Les mois déjà payés gardent leur nom, mais des retards peuvent apparaître.',
        mots: 'debut exercice mois calendrier date octobre changer',
      },
      {
        q: "Peut-on payer les mois dans n'importe quel ordre ?",
        r: "Oui, si un administrateur coupe « Cocher les mois précédents » dans « Année des cotisations ». Sinon, toucher un mois coche aussi les mois impayés d'avant.",
        mots: 'libre sauter avance precedents cocher cotisation',
      },
      {
        q: 'Comment changer la couleur du groupe ?',
        r: 'Un administrateur touche une des pastilles de « Couleur du groupe ». Sur un ordinateur, elles sont dans « Apparence ». Tout le groupe voit la nouvelle couleur.',
        mots: 'apparence theme vert bleu style design',
      },
      {
        q: 'Comment changer le jour limite pour payer ?',
        r: [
          'Dans « Infos du groupe », cherchez la date limite.',
          'Écrivez le jour du mois, de 1 à 28.',
          'Touchez « Enregistrer les infos ».',
        ],
        mots: 'date echeance retard delai mensuelle cotisation fin',
      },
      {
        q: 'Quel est le mot de passe des nouveaux membres ?',
        r: "Touchez l'œil dans « Infos du groupe » pour le lire. Il ouvre le compte des membres, dans une tontine aussi, puis chacun choisit le sien. Un trésorier, un superviseur ou un administrateur n'entre pas avec lui : il touche « Mot de passe oublié ? » à la connexion.",
        mots: 'mdp code secret depart defaut provisoire perdu',
      },
      {
        q: 'Comment importer des membres depuis Excel ?',
        r: [
          'Ouvrez « Importer des membres (Excel) ». Sur un ordinateur, touchez « Importer un fichier ».',
          'Touchez « Télécharger le modèle » et remplissez-le : une ligne par membre.',
          'Touchez « Choisir un fichier Excel » et prenez ce fichier.',
          'Vérifiez la liste, puis touchez « Importer ».',
        ],
        mots: 'fichier liste tableau ajouter plusieurs charger csv',
      },
      {
        q: 'Comment activer le paiement en ligne ?',
        r: [
          'Un administrateur ouvre « Paiement en ligne des cotisations ».',
          'Il active un moyen, « Wave du groupe » par exemple, et remplit ses cases.',
          'Tout en bas, il coche la case qui propose « Je cotise » aux membres.',
          'Il touche « Enregistrer ».',
        ],
        mots: 'wave orange money om paypal carte virement encaisser marche pas',
      },
      {
        q: 'Comment revoir les présentations de Tuvo ?',
        r: 'Dans « Tuvo, le guide », touchez « Revoir les présentations sur cet appareil ». Je vous présenterai de nouveau chaque page.',
        mots: 'visite guide aide tutoriel recommencer bulle',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
