/*
 * Holds the help text for events: the management page, the member page, the creation form and the
 * panel of a single event. Each entry pairs a welcome and a guided tour with an FAQ, and the tour
 * follows the order of the `visite` array. The four pages describe one path seen from different
 * places: an event is created, its announcement goes out, members pay, and the amounts are
 * recorded. A rule explained on one page often returns on another in other words, so a change in
 * behaviour usually touches several answers.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The welcome texts state their number of stops by hand: 5, 3, 6 and 6 in the order below, each
 * equal to the length of its `visite`. Keep `mots` in lowercase without accents, as in 'bapteme',
 * or the spec rejects them. The deletion rule, administrator only and no money received, appears
 * in both `evenements` and `v-participation`, and must stay the same in each. By the status
 * answer, an event 30 days away is « En cours » and one 31 days away is « À venir ». Steps that
 * differ between phone and computer name both.
 */
export const PAGES_EVENEMENTS = {
  evenements: {
    nom: 'Événements',
    bienvenue: {
      titre: 'La page Événements',
      texte:
        "Une fête, une sortie, une réunion ? Prévenez les membres et notez l'argent qu'ils donnent. Je vous montre en 5 étapes ?",
    },
    visite: [
      {
        cible: 'annonce',
        titre: "L'annonce aux membres",
        texte:
          "Ce message va partir à tous les membres. Vous pouvez l'envoyer maintenant, le modifier ou l'arrêter.",
      },
      {
        cible: 'filtres',
        titre: 'Les filtres',
        texte: 'Touchez par exemple « À venir » pour ne voir que ceux-là.',
      },
      {
        cible: 'calendrier',
        titre: 'Le calendrier',
        texte: 'Touchez « Calendrier » pour voir le jour de chaque événement.',
      },
      {
        cible: 'liste',
        titre: 'Vos événements',
        texte:
          "Vous voyez combien de membres ont participé, et l'argent reçu. Touchez un événement pour l'ouvrir.",
      },
      {
        cible: 'creer',
        titre: 'Un nouvel événement',
        texte: 'Touchez ce bouton, donnez un nom et une date : les membres sont prévenus.',
      },
    ],
    faq: [
      {
        q: 'Comment créer un événement ?',
        r: [
          'En haut, touchez le calendrier avec un « + » (« Créer un événement » sur un ordinateur).',
          'Écrivez le nom et choisissez les dates.',
          'Si vous demandez une somme aux membres, écrivez-la.',
          "En bas, touchez « Créer l'événement ».",
        ],
        mots: 'ajouter nouveau fete magal gamou bapteme mariage reunion sortie organiser',
      },
      {
        q: 'Un membre a payé pour un événement, où le noter ?',
        r: [
          "Touchez l'événement.",
          'Sur un téléphone, touchez « Participer ». Sur un ordinateur, les cases sont déjà là.',
          'Choisissez le membre et écrivez le montant.',
          'Choisissez comment il paie, puis touchez le bouton doré.',
        ],
        mots: 'participation cotiser enregistrer argent sous verser especes wave donne',
      },
      {
        q: "Les membres sont-ils prévenus d'un nouvel événement ?",
        r: "Oui, une annonce leur part 10 minutes après la création. Si vous fermez l'application avant, elle partira quand vous l'ouvrirez de nouveau.",
        mots: 'annonce notification informer avertir prevenir',
      },
      {
        q: "C'est quoi, l'annonce en haut de la page ?",
        r: "C'est le message qui va partir à tous les membres. Touchez « Envoyer maintenant » si tout est bon, ou « Ne pas envoyer » pour l'arrêter.",
        mots: 'jaune minutes decompte automatique message arreter',
      },
      {
        q: 'Comment créer un événement depuis le calendrier ?',
        r: [
          'Touchez « Calendrier ».',
          'Avec les flèches, allez au bon mois.',
          'Touchez un jour vide : la date est déjà remplie.',
          "Écrivez le nom, puis touchez « Créer l'événement ».",
        ],
        mots: 'jour date mois ajouter agenda choisir',
      },
      {
        q: 'Comment corriger ou supprimer un événement ?',
        r: [
          "Touchez l'événement.",
          'Pour le corriger, touchez le crayon en haut.',
          "Pour le supprimer, touchez « Supprimer l'événement » en bas (la corbeille sur un ordinateur).",
          "Seul l'administrateur peut supprimer, et seulement si l'événement n'a pas reçu d'argent.",
        ],
        mots: 'modifier changer date erreur effacer annuler enlever corbeille',
      },
      {
        q: 'Que veulent dire « En cours » et le nombre de participants ?',
        r: "« En cours » : l'événement est dans 30 jours ou moins. « À venir » : il est plus loin. « 8/12 participants » : 8 personnes sur 12 ont payé quelque chose.",
        mots: 'statut etat etiquette chiffre combien passe vert',
      },
    ],
  },

  'm-evenements': {
    nom: 'Événements',
    bienvenue: {
      titre: 'Les événements',
      texte:
        'Les événements de votre groupe, et ce que vous avez payé pour chacun. Je vous montre en 3 étapes ?',
    },
    visite: [
      {
        cible: 'calendrier',
        titre: 'Le calendrier',
        texte:
          'Il montre le jour de chaque événement. Sur un téléphone, touchez « Calendrier » pour le voir.',
      },
      {
        cible: 'liste',
        titre: 'Les événements',
        texte: 'Touchez un événement pour voir ce que vous avez versé, ou pour payer.',
      },
      {
        cible: 'statut',
        titre: 'Votre participation',
        texte: '« Rien versé » : vous pouvez encore participer. « Validé » : vous avez tout payé.',
      },
    ],
    faq: [
      {
        q: 'Comment cotiser pour un événement ?',
        r: [
          "Touchez l'événement, puis « Cotiser ».",
          'Écrivez le montant.',
          "Choisissez comment payer, puis touchez « Payer » et payez sur la page qui s'ouvre.",
          "Si l'application la demande, joignez la capture de votre paiement.",
        ],
        mots: 'payer participer verser wave orange money argent sous',
      },
      {
        q: 'Pourquoi je ne vois pas « Cotiser » ?',
        r: "La raison est écrite en bas de l'événement. S'il n'est pas passé, donnez l'argent à votre trésorier.",
        mots: 'bouton absent manque disparu payer participer',
      },
      {
        q: 'La date limite est passée, puis-je encore payer ?',
        r: "Oui, jusqu'au jour de l'événement. Touchez l'événement, puis « Cotiser ».",
        mots: 'retard trop tard depassee delai fini',
      },
      {
        q: "Combien ai-je payé pour l'événement ?",
        r: "Touchez l'événement. « Mes versements » montre chaque somme, avec sa date.",
        mots: 'verse somme montant reste historique donne recu',
      },
      {
        q: "Comment voir l'affiche en grand ?",
        r: "Touchez la petite image de l'événement : elle s'agrandit.",
        mots: 'photo image agrandir zoom lire',
      },
      {
        q: 'Que veulent dire les couleurs de la barre ?',
        r: "Vide : vous n'avez rien payé. Orange, puis jaune : il reste une partie à payer. Verte : tout est payé.",
        mots: 'orange jaune vert rouge ligne progression reste',
      },
      {
        q: "Serai-je prévenu avant l'événement ?",
        r: 'Oui, la veille, sauf si un responsable a coupé les rappels. Pour que votre téléphone sonne, ouvrez Notifications et activez « Recevoir les notifications ».',
        mots: 'rappel oublier notification alerte veille sonnerie',
      },
    ],
  },

  'v-evenement': {
    nom: 'Créer un événement',
    bienvenue: {
      titre: 'Créer un événement',
      texte:
        'Un nom et une date suffisent pour commencer. Je vous montre le formulaire en 6 étapes ?',
    },
    visite: [
      {
        cible: 'nom',
        titre: 'Le nom',
        texte: 'Écrivez un nom que tout le monde comprend, par exemple « Baptême chez Awa ».',
      },
      {
        cible: 'dates',
        titre: 'Les deux dates',
        texte: "La première est le jour de l'événement. La seconde est la date limite pour payer.",
      },
      {
        cible: 'montant',
        titre: 'Le montant demandé',
        texte:
          "Écrivez ce que vous demandez à chaque membre. Laissez vide si chacun donne ce qu'il veut.",
      },
      {
        cible: 'prevenir',
        titre: 'Les rappels',
        texte: "Laissez la case cochée : les membres reçoivent des rappels avant l'événement.",
      },
      {
        cible: 'affiche',
        titre: "L'affiche",
        texte: "Vous pouvez joindre une photo. Tous les membres la voient avec l'événement.",
      },
      {
        cible: 'creer',
        titre: 'Le bouton doré',
        texte: 'Quand tout est bon, touchez ce bouton.',
      },
    ],
    faq: [
      {
        q: "Pourrai-je changer l'événement après ?",
        r: "Oui. Dans la page Événements, touchez-le, puis touchez le crayon. Si l'annonce n'est pas encore partie, elle dira ce que vous avez changé.",
        mots: 'modifier corriger date nom erreur plus tard',
      },
      {
        q: "Que reçoivent les membres pour l'événement ?",
        r: 'Une annonce avec le nom, la date et le montant demandé. Puis des rappels : la phrase sous « Prévenir les membres » dit quand ils partent.',
        mots: 'message notification annonce rappel prevenir informer',
      },
      {
        q: "Comment envoyer l'annonce tout de suite ?",
        r: "Créez l'événement. L'annonce apparaît en haut de la page Événements : touchez « Envoyer maintenant ».",
        mots: 'maintenant vite attendre minutes message partir',
      },
      {
        q: 'Faut-il mettre un montant ?',
        r: "Non. Laissez la case vide et chacun donne ce qu'il veut. Même avec un montant, un membre peut donner plus ou moins.",
        mots: 'obligatoire somme prix libre gratuit argent',
      },
      {
        q: "Comment ajouter ou changer l'affiche ?",
        r: [
          "S'il y a déjà une affiche, touchez la corbeille pour la retirer.",
          'Touchez « Joindre une affiche » et choisissez une image.',
          'Touchez le bouton doré en bas pour enregistrer.',
        ],
        mots: 'photo image joindre remplacer retirer visuel',
      },
    ],
  },

  'v-participation': {
    nom: 'Événement',
    bienvenue: {
      titre: "Le volet de l'événement",
      texte:
        'Vous voyez qui a payé pour cet événement, et combien. Je vous montre le volet en 6 étapes ?',
    },
    visite: [
      {
        cible: 'resume',
        titre: "L'essentiel",
        texte: 'Le montant demandé à chaque membre, et la date limite pour payer.',
      },
      {
        cible: 'participation',
        titre: 'Une nouvelle participation',
        texte:
          'Choisissez le membre, écrivez le montant et dites comment il paie. Puis touchez le bouton doré.',
      },
      {
        cible: 'cotisants',
        titre: 'Ceux qui ont payé',
        texte: 'Touchez un nom pour voir chaque somme, avec sa date.',
      },
      {
        cible: 'total',
        titre: 'Le total',
        texte: "Tout l'argent reçu pour l'événement, et combien de personnes ont participé.",
      },
      {
        cible: 'participer',
        titre: 'Le bouton des participations',
        texte: "Touchez ce bouton quand un membre vous donne de l'argent.",
      },
      {
        cible: 'modifier',
        titre: 'Le crayon',
        texte: "Touchez le crayon pour changer le nom, les dates, le montant ou l'affiche.",
      },
    ],
    faq: [
      {
        q: 'Comment enregistrer une participation ?',
        r: [
          'Sur un téléphone, touchez « Participer ». Sur un ordinateur, les cases sont déjà là.',
          'Cherchez le membre par son nom, et touchez-le.',
          'Écrivez le montant et vérifiez la date.',
          'Choisissez comment il paie, puis touchez le bouton doré.',
        ],
        mots: 'ajouter noter payer cotiser argent sous especes wave membre',
      },
      {
        q: 'Un membre peut-il payer en plusieurs fois ?',
        r: "Oui. Notez chaque somme quand vous la recevez : l'application fait le total.",
        mots: 'deux fois petit morceau avance reste completer',
      },
      {
        q: 'Comment annuler une participation ?',
        r: "L'administrateur touche le nom du membre, puis la somme, puis la croix rouge.",
        mots: 'supprimer effacer retirer erreur trompe montant rembourser',
      },
      {
        q: "Quelqu'un qui n'est pas membre a donné, où le noter ?",
        r: 'Ouvrez la page Cotisations et touchez « + » (« Nouvelle entrée » sur un ordinateur). Touchez la nature « Événement », puis choisissez cet événement.',
        mots: 'don invite ami exterieur cadeau aide hors groupe',
      },
      {
        q: "Comment supprimer l'événement ?",
        r: "L'administrateur touche « Supprimer l'événement » en bas (la corbeille sur un ordinateur). Ce n'est pas possible si l'événement a déjà reçu de l'argent.",
        mots: 'effacer enlever annuler corbeille impossible',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
