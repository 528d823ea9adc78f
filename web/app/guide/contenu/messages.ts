/*
 * Holds the French help for two sides of messaging: the page where a group writes to its members,
 * and the page where a person reads what was received. The sender's visit follows the three tabs
 * it introduces first: choosing and sending, then the automatic reminders, then the sent messages.
 * Both pages reach the help through the spread in index.ts, where AIDES decides their place. The
 * two pages describe the same messages from opposite ends, so a change in how reading, alerts or
 * deletion works may call for new wording in both.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * An answer in r is a list when the reader must act in sequence, as for late payers, and a single
 * string when one or two sentences are enough; keep list entries in the order they are done. The
 * mots strings are lower case without accents and add words the question lacks, such as impaye and
 * dette for members who are late. Some answers state limits that must stay true: « 3/8 » means 3
 * of 8 members have read, two ticks mean all have, and neither reading nor deletion reaches
 * WhatsApp. The welcome's 9 matches the entries from onglets to envois.
 */
export const PAGES_MESSAGES = {
  messages: {
    nom: 'Messages',
    bienvenue: {
      titre: 'Les messages',
      texte:
        'Écrivez à tous vos membres, ou seulement à ceux qui sont en retard. Je vous montre en 9 étapes ?',
    },
    visite: [
      {
        cible: 'onglets',
        titre: 'Les trois onglets',
        texte:
          '« Envoyer » pour écrire, « Automatique » pour les rappels qui partent seuls, « Envoyés » pour voir qui a lu.',
      },
      {
        cible: 'canal',
        titre: 'Application ou WhatsApp',
        texte:
          '« Application » passe seulement par Wonsara. « Les deux » ajoute un bouton WhatsApp à côté de chaque membre.',
      },
      {
        cible: 'destinataires',
        titre: 'Le message et les destinataires',
        texte:
          'Choisissez un modèle, puis ceux qui le reçoivent. Vous voyez le message déjà écrit.',
      },
      {
        cible: 'liste',
        titre: 'La liste des membres',
        texte: 'Ceux qui sont cochés recevront le message. Décochez ceux que vous voulez laisser.',
      },
      {
        cible: 'notifier',
        titre: "L'envoi",
        texte: 'Touchez ce bouton : tous les membres cochés reçoivent le message.',
      },
      {
        cible: 'rappels-types',
        titre: 'Deux sortes de rappels',
        texte: 'Les rappels de cotisation et ceux des événements se règlent chacun de leur côté.',
      },
      {
        cible: 'rappels-regles',
        titre: "Les jours et l'heure",
        texte: "Activez les rappels, puis choisissez l'heure et les jours. Ils partent tout seuls.",
      },
      {
        cible: 'envois-filtres',
        titre: "Les sortes d'envois",
        texte: "Touchez par exemple « Rappels » pour ne voir qu'eux.",
      },
      {
        cible: 'envois',
        titre: 'Les messages envoyés',
        texte: "Touchez un message pour le lire en entier. Deux coches : tout le monde l'a lu.",
      },
    ],
    faq: [
      {
        q: 'Comment écrire à ceux qui sont en retard ?',
        r: [
          "Touchez l'onglet « Envoyer ».",
          'Choisissez le modèle « Rappel des cotisations en retard ».',
          'Vérifiez la liste : seuls les membres en retard y sont.',
          'En bas, touchez « Notifier », puis confirmez.',
        ],
        mots: 'relancer rappel rappeler impaye dette envoyer un message',
      },
      {
        q: 'Comment envoyer des rappels automatiques ?',
        r: [
          "Touchez l'onglet « Automatique ».",
          'Choisissez les cotisations ou les événements.',
          'Activez les rappels.',
          "Choisissez l'heure et les jours, puis touchez « Enregistrer les règles ».",
        ],
        mots: 'programmer planifier seul chaque semaine mois heure jour',
      },
      {
        q: 'Comment savoir qui a lu mon message ?',
        r: "Touchez « Envoyés ». Deux coches veulent dire que tous ont lu, et « 3/8 » que 3 membres sur 8 ont lu. Pour WhatsApp, l'application ne peut pas le savoir.",
        mots: 'lu vu ouvert coche lecture recu',
      },
      {
        q: "Peut-on changer le texte d'un message ?",
        r: "Dans l'application, non : choisissez un autre modèle. Sur WhatsApp, oui : le message s'ouvre déjà écrit, et vous pouvez le changer avant de l'envoyer.",
        mots: 'modifier ecrire texte modele phrase personnaliser',
      },
      {
        q: 'Comment joindre une image ?',
        r: [
          "Touchez l'onglet « Envoyer ».",
          "Choisissez le modèle « Événement à venir ». Il faut un événement qui n'est pas passé.",
          'Touchez « Joindre une image » et choisissez votre photo.',
        ],
        mots: 'photo affiche image envoyer evenement',
      },
      {
        q: "Un membre n'a pas de numéro, que faire ?",
        r: "Il reçoit quand même le message dans l'application. Pour WhatsApp, touchez le téléphone sur sa ligne et ajoutez son numéro.",
        mots: 'telephone whatsapp contact ajouter manque',
      },
      {
        q: "Et si un membre n'a pas activé les notifications ?",
        r: "Son téléphone ne sonne pas, mais le message l'attend dans l'application. Il peut les activer dans sa page Notifications.",
        mots: 'alerte sonnerie recoit pas telephone activer',
      },
      {
        q: 'Comment supprimer un message envoyé ?',
        r: "Dans « Envoyés », l'administrateur touche le message, puis « Supprimer partout ». Il disparaît aussi chez les membres, sauf sur WhatsApp.",
        mots: 'effacer annuler retirer erreur trompe',
      },
    ],
  },

  'm-notifications': {
    nom: 'Notifications',
    bienvenue: {
      titre: 'Vos notifications',
      texte: 'Les rappels, les reçus et les annonces de votre groupe. Je vous montre en 3 étapes ?',
    },
    visite: [
      {
        cible: 'notifs-appareil',
        titre: 'Les alertes sur cet appareil',
        texte: "Activez ce bouton pour être prévenu, même quand l'application est fermée.",
      },
      {
        cible: 'nouvelles',
        titre: 'Les nouvelles',
        texte:
          "Ce que vous n'avez pas encore lu. « Tout marquer lu » les range avec les autres messages.",
      },
      {
        cible: 'liste',
        titre: 'Les messages',
        texte: 'Touchez un message pour le lire en entier.',
      },
    ],
    faq: [
      {
        q: 'Je ne reçois pas de notifications, que faire ?',
        r: [
          "Sur iPhone, ajoutez d'abord Wonsara à l'écran d'accueil.",
          'En haut de cette page, activez le bouton à côté de « Recevoir les notifications ».',
          'Si votre téléphone pose une question, touchez « Autoriser ».',
          'Si vous avez refusé avant, autorisez Wonsara dans les réglages du téléphone.',
        ],
        mots: 'alerte sonnerie activer autoriser bloque iphone telephone rappel',
      },
      {
        q: 'Que veut dire le nombre sur la cloche ?',
        r: "C'est le nombre de messages que vous n'avez pas encore lus.",
        mots: 'chiffre rouge pastille non lu nouveau',
      },
      {
        q: 'Comment lire un message en grand ?',
        r: "Touchez-le : il s'ouvre en entier. S'il a une image, touchez-la pour l'agrandir.",
        mots: 'agrandir ouvrir affiche photo image entier zoom',
      },
      {
        q: 'Un message lu ici est-il lu partout ?',
        r: 'Oui, sur tous les appareils où vous ouvrez votre compte.',
        mots: 'autre telephone ordinateur tablette appareils',
      },
      {
        q: 'Combien de temps un message reste-t-il ?',
        r: 'Souvent 24 heures, et plus longtemps pour un événement ou un paiement. Ouvrez le message : la date est écrite dessous.',
        mots: 'disparu efface perdu duree expire ancien',
      },
      {
        q: 'Mes réglages suivent-ils sur mes autres appareils ?',
        r: "Oui pour le son, les animations et la vibration. Les notifications, elles, s'activent sur chaque appareil.",
        mots: 'telephone ordinateur son vibration animation partage',
      },
      {
        q: 'Pourquoi dois-je confirmer mon e-mail ou mon numéro ?',
        r: "Un responsable du groupe veut le changer. Si c'est juste, touchez « Oui, je confirme ». Sans réponse de votre part, rien ne change.",
        mots: 'email mail telephone adresse confirmation changer verification',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
