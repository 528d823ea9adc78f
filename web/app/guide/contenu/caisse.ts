/*
 * Holds the guide's words for the pages and forms about the group's money: contributions,
 * expenses, the financial statement, the activity journal, a member's own contributions, and the
 * two forms that record an expense or a contribution. Every entry has the same shape, a welcome, a
 * visit and questions, so adding a page means adding a key with those parts. It is plain data in
 * one constant, with nothing computed. Several answers describe rules of the application, such as
 * who may delete and how long a receipt waits, so they must follow those rules when they change.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * The announced step counts are typed by hand and match the visits: 7, 5, 7, 4, 4, 6 and 6, in
 * page order. Some rules are told twice and must stay in agreement: the 24 hours to confirm a
 * receipt and cancelling from the last paid month, in 'cotisations' and 'v-cotiser'; who is
 * notified of an expense, in 'depenses' and 'v-depense'; the 12 months of the journal, in its
 * visit and its questions. An array answer is read in order, sometimes with the required role
 * first; a string is one explanation. Record<string, …> accepts any key, so a mistyped page id
 * passes this check.
 */
export const PAGES_CAISSE = {
  cotisations: {
    nom: 'Cotisations',
    bienvenue: {
      titre: 'La page Cotisations',
      texte:
        "Tout l'argent reçu par le groupe est ici, jour par jour. Je vous montre en 7 étapes ?",
    },
    visite: [
      {
        cible: 'cotiser',
        titre: "L'argent reçu",
        texte:
          "Touchez ce bouton pour noter de l'argent reçu. S'il ouvre « Nouvelle entrée », « Cotisation d'un membre » est en haut.",
      },
      {
        cible: 'conteste',
        titre: 'Un reçu contesté',
        texte:
          "Un membre n'est pas d'accord avec un reçu. Touchez cette ligne pour ouvrir sa fiche et lire ce qu'il dit.",
      },
      {
        cible: 'total',
        titre: 'Le total reçu',
        texte:
          "Le grand chiffre est tout l'argent reçu dans l'année choisie. Dessous, vous comparez les cotisations reçues à celles attendues.",
      },
      {
        cible: 'recherche',
        titre: 'La recherche',
        texte:
          "Écrivez le nom d'un membre, d'un événement, ou le motif d'un don. La liste ne garde que ce qui correspond.",
      },
      {
        cible: 'periode',
        titre: "L'année et le mois",
        texte: "Choisissez l'année ici, et le mois juste à côté. La liste suit votre choix.",
      },
      {
        cible: 'filtres',
        titre: "Les sortes d'entrées",
        texte:
          "Touchez par exemple « Cotisations » pour ne voir qu'elles. Le nombre vous dit combien il y en a.",
      },
      {
        cible: 'liste',
        titre: 'Les entrées',
        texte:
          "Chaque jour a son total. Touchez une cotisation pour ouvrir la fiche du membre et voir tout ce qu'il a payé.",
      },
    ],
    faq: [
      {
        q: 'Un membre a payé, où le noter ?',
        r: [
          'Touchez le bouton « + » de cette page (« Nouvelle entrée » sur un ordinateur).',
          "Touchez « Cotisation d'un membre », puis son nom.",
          'Choisissez les mois et la façon dont il paie.',
          'En bas, touchez « Cotiser ».',
        ],
        mots: 'cotiser cotisation enregistrer versement mois argent sous encaisser paye especes wave',
      },
      {
        q: 'Comment noter un don ou le dépôt initial ?',
        r: [
          'Touchez le bouton « + » de cette page (« Nouvelle entrée » sur un ordinateur).',
          'Écrivez le montant.',
          'Touchez la nature, par exemple « Dons » ou « Dépôt initial ».',
          'Vérifiez la date, puis touchez le bouton doré en bas.',
        ],
        mots: 'cadeau aide vente location caisse depart ajouter entree argent sous',
      },
      {
        q: 'Combien un membre a-t-il payé ?',
        r: "Cherchez son nom, puis touchez une de ses cotisations. Sa fiche s'ouvre, et « Total cotisé » est écrit en bas.",
        mots: 'total somme verse versements historique montant',
      },
      {
        q: "Où sont les entrées d'un autre mois ?",
        r: "Choisissez l'année, puis le mois, près de la recherche. « Tous les mois » montre toute l'année.",
        mots: 'janvier mars date periode annee ancien filtre',
      },
      {
        q: "Qui n'a pas encore payé ?",
        r: 'Ouvrez la page Membres et touchez « En retard ». Vous voyez ceux qui doivent encore des mois.',
        mots: 'retard impaye dette doit ce mois relancer est',
      },
      {
        q: 'À quoi sert le reçu à confirmer ?',
        r: "Le membre y confirme l'argent qu'il a remis, en espèces ou par virement. S'il ne répond pas dans les 24 heures, le reçu est validé tout seul.",
        mots: 'preuve especes virement cash confirmation attente valider',
      },
      {
        q: 'Un reçu est contesté, que faire ?',
        r: "Touchez la ligne rouge en haut de la page et parlez avec le membre. Ensuite, l'administrateur touche « Maintenir » ou « Annuler les versements ».",
        mots: 'conteste refuse desaccord probleme erreur litige',
      },
      {
        q: 'Comment changer les natures proposées ?',
        r: "L'administrateur ouvre Réglages, puis « Natures des entrées ». Il peut en ajouter, changer leur nom ou ne plus les proposer.",
        mots: 'nature categorie type dons ventes renommer ajouter',
      },
      {
        q: 'Comment supprimer un don ou une vente ?',
        r: "Touchez l'entrée dans la liste, puis la corbeille rouge. Seul l'administrateur peut le faire.",
        mots: 'effacer enlever retirer corbeille entree caisse erreur trompe',
      },
      {
        q: 'Comment annuler un versement ?',
        r: [
          'Il faut être administrateur du groupe.',
          "Touchez la cotisation dans la liste : la fiche du membre s'ouvre.",
          'Touchez le versement, puis la croix rouge.',
          "Si les mois se paient dans l'ordre, commencez par le dernier mois payé.",
        ],
        mots: 'supprimer effacer enlever une cotisation paiement erreur trompe de montant retirer',
      },
    ],
  },

  depenses: {
    nom: 'Dépenses',
    bienvenue: {
      titre: 'La page Dépenses',
      texte:
        "À quoi a servi l'argent du groupe ? Tout est noté sur cette page. Je vous montre en 5 étapes ?",
    },
    visite: [
      {
        cible: 'ajouter',
        titre: 'Une nouvelle dépense',
        texte: 'Touchez ce bouton pour noter une dépense. La caisse baisse aussitôt.',
      },
      {
        cible: 'tuiles',
        titre: 'Les totaux',
        texte: "Ce que le groupe a dépensé dans le mois choisi, et dans toute l'année.",
      },
      {
        cible: 'annees',
        titre: "L'année",
        texte: 'Touchez une année pour voir ses dépenses.',
      },
      {
        cible: 'periode',
        titre: 'Le mois',
        texte:
          "Touchez un mois pour ne voir que ses dépenses. Le premier bouton montre toute l'année.",
      },
      {
        cible: 'liste',
        titre: 'Les dépenses',
        texte: "Chaque ligne dit à quoi l'argent a servi, quand et combien. Le total est en bas.",
      },
    ],
    faq: [
      {
        q: 'Comment noter une dépense ?',
        r: [
          'Touchez le bouton « + » de cette page (« Nouvelle dépense » sur un ordinateur).',
          'Écrivez le montant, puis le motif.',
          'Choisissez la catégorie et la date.',
          'Touchez le bouton doré en bas.',
        ],
        mots: 'ajouter enregistrer achat facture payer sortie argent sous',
      },
      {
        q: 'Comment supprimer une dépense ?',
        r: [
          'Il faut être administrateur du groupe.',
          'Touchez la dépense dans la liste.',
          'Touchez la croix rouge qui apparaît.',
        ],
        mots: 'effacer enlever retirer erreur trompe croix',
      },
      {
        q: 'Peut-on corriger une dépense ?',
        r: "Non. L'administrateur la supprime, puis vous la notez de nouveau.",
        mots: 'modifier changer trompe de montant erreur faux',
      },
      {
        q: "Où sont les dépenses d'un autre mois ?",
        r: "Touchez l'année, puis le mois, au-dessus de la liste.",
        mots: 'janvier mars date periode annee ancien',
      },
      {
        q: 'Qui est prévenu quand je note une dépense ?',
        r: 'Les autres administrateurs et trésoriers du groupe. Les simples membres ne reçoivent rien.',
        mots: 'notification message averti responsables tresorier administrateur',
      },
      {
        q: 'Un prêt ou une cagnotte de tontine est-il une dépense ?',
        r: "Non. Cet argent sort de la caisse, mais il n'est pas dans cette liste. Vous le trouvez dans l'état financier.",
        mots: 'prets tontines preter sortie argent',
      },
    ],
  },

  'etat-financier': {
    nom: 'État financier',
    bienvenue: {
      titre: "L'état financier",
      texte:
        "Tous les comptes du groupe : ce qui est entré, ce qui est sorti et ce qu'il y a en caisse. Je vous montre en 7 étapes ?",
    },
    visite: [
      {
        cible: 'exporter',
        titre: 'Le fichier Excel',
        texte: 'Touchez ce bouton pour avoir toutes les données du groupe dans un fichier Excel.',
      },
      {
        cible: 'annees',
        titre: "L'année",
        texte: 'Touchez une année pour voir ses comptes. « Toutes les années » montre tout.',
      },
      {
        cible: 'tuiles',
        titre: "L'argent en caisse",
        texte:
          "Le grand chiffre est l'argent en caisse. Pour une année passée, c'est celui du 31 décembre.",
      },
      {
        cible: 'releve',
        titre: 'Le relevé',
        texte:
          "D'où vient l'argent et où il va, ligne par ligne, comme dans le cahier du trésorier.",
      },
      {
        cible: 'entrees',
        titre: 'Les entrées de caisse',
        texte: 'Les dons, les ventes et le dépôt initial. Touchez « Entrée » pour en ajouter.',
      },
      {
        cible: 'mois-par-mois',
        titre: 'Mois par mois',
        texte: 'Pour chaque mois : ce qui est entré, ce qui est sorti et la différence.',
      },
      {
        cible: 'evenements',
        titre: 'Les événements',
        texte: 'Ce que chaque événement a rapporté. Touchez-en un pour voir qui a participé.',
      },
    ],
    faq: [
      {
        q: 'Comment avoir les comptes dans un fichier Excel ?',
        r: [
          'Il faut être administrateur du groupe.',
          'Touchez la flèche vers le bas, en haut de la page (« Exporter (Excel) » sur un ordinateur).',
          'Ouvrez le fichier, ou partagez-le.',
        ],
        mots: 'exporter telecharger tableau imprimer assemblee bilan',
      },
      {
        q: "Comment voir les comptes d'une autre année ?",
        r: "Touchez l'année en haut de la page. « Toutes les années » montre tout depuis le début.",
        mots: 'ancien passe periode date bilan',
      },
      {
        q: 'Comment lire le relevé ?',
        r: "Prenez l'argent du 1er janvier. Ajoutez les entrées, enlevez les dépenses et les autres sorties : vous trouvez l'argent en caisse.",
        mots: 'comprendre calcul solde total caisse compte',
      },
      {
        q: 'Comment ajouter un don depuis cette page ?',
        r: [
          'Descendez à « Entrées de caisse ».',
          'Touchez « Entrée ».',
          'Écrivez le montant et touchez la nature : « Dons », « Dépôt initial »…',
          'Touchez le bouton doré en bas.',
        ],
        mots: 'depot initial vente cadeau caisse noter argent sous',
      },
      {
        q: "C'est quoi, le dépôt initial ?",
        r: "L'argent que le groupe avait déjà en caisse en commençant avec Wonsara. Vous n'avez donc pas à noter les anciennes cotisations.",
        mots: 'depart debut commencer caisse ancien solde',
      },
      {
        q: 'Comment supprimer une entrée de caisse ?',
        r: [
          'Il faut être administrateur du groupe.',
          "Dans « Entrées de caisse », touchez l'entrée.",
          'Touchez la corbeille, puis « Supprimer ».',
        ],
        mots: 'effacer enlever retirer don vente erreur trompe corbeille',
      },
      {
        q: "Où se trouve l'état financier ?",
        r: 'Sur un téléphone, touchez « Menu », puis « État financier ». Sur un ordinateur, il est dans la colonne de gauche.',
        mots: 'trouver chercher page bilan comptes caisse',
      },
    ],
  },

  journal: {
    nom: 'Journal',
    bienvenue: {
      titre: "Le journal d'activité",
      texte: 'Qui a fait quoi dans le groupe, jour après jour. Je vous montre en 4 étapes ?',
    },
    visite: [
      {
        cible: 'filtres',
        titre: "Les sortes d'activités",
        texte: 'Touchez par exemple « Suppressions » pour ne voir que ce qui a été supprimé.',
      },
      {
        cible: 'recherche',
        titre: 'La recherche',
        texte: "Écrivez le nom d'un membre, ou celui du responsable qui a agi.",
      },
      {
        cible: 'mois',
        titre: 'Le mois',
        texte: 'Choisissez le mois à lire, parmi les 12 derniers.',
      },
      {
        cible: 'liste',
        titre: 'Les activités',
        texte:
          'Chaque ligne dit ce qui a été fait, à quelle heure et par qui. La plus récente est en haut.',
      },
    ],
    faq: [
      {
        q: 'Qui a supprimé un versement ?',
        r: [
          'Choisissez le mois de la suppression.',
          'Touchez « Suppressions ».',
          'Le nom de la personne est écrit sur la ligne.',
        ],
        mots: 'efface annule disparu cotisation paiement argent responsable',
      },
      {
        q: 'Comment voir ce qui a été fait pour un membre ?',
        r: 'Écrivez son nom dans la recherche. Pour remonter plus loin, changez de mois.',
        mots: 'historique actions nom chercher trouver',
      },
      {
        q: 'Peut-on effacer le journal ?',
        r: "Non. Personne ne peut l'effacer, ni changer une ligne. Vous pouvez lire les 12 derniers mois.",
        mots: 'supprimer modifier vider cacher garder',
      },
      {
        q: 'Où voir les notifications envoyées ?',
        r: 'Touchez « Notifications » en haut de la page. Pour savoir qui a lu, ouvrez Messages, puis « Envoyés ».',
        mots: 'messages rappels envois lu recu',
      },
      {
        q: 'Qui peut voir le journal ?',
        r: 'Les administrateurs, les trésoriers et les superviseurs du groupe. Un simple membre ne le voit pas.',
        mots: 'acces lire prive secret membres droits',
      },
    ],
  },

  'm-cotisations': {
    nom: 'Mes cotisations',
    bienvenue: {
      titre: 'Mes cotisations',
      texte: 'Les mois que vous avez payés, et ceux qui restent. Je vous montre en 4 étapes ?',
    },
    visite: [
      {
        cible: 'etat',
        titre: 'Vos mois',
        texte:
          'Chaque case est un mois : payé, en retard ou à venir. Les flèches montrent une autre année.',
      },
      {
        cible: 'je-cotise',
        titre: 'Le bouton « Je cotise »',
        texte:
          "Touchez « Je cotise » pour payer vos mois depuis l'application, sans vous déplacer.",
      },
      {
        cible: 'versements',
        titre: 'Vos versements',
        texte: "Tout l'argent que vous avez donné, avec la date et la personne qui l'a reçu.",
      },
      {
        cible: 'filtres',
        titre: 'Les sortes de versements',
        texte: 'Touchez « Mensuelles » ou « Événements » pour ne voir que ceux-là.',
      },
    ],
    faq: [
      {
        q: "Comment payer mes mois dans l'application ?",
        r: [
          'Touchez « Je cotise ».',
          'Touchez les mois à payer. Le premier est déjà choisi.',
          "Si l'on vous propose plusieurs moyens, choisissez le vôtre.",
          "Touchez « Valider », puis payez sur la page qui s'ouvre.",
          "Si l'application la demande, joignez la capture de votre paiement.",
        ],
        mots: 'cotiser wave orange money om carte telephone argent sous regler',
      },
      {
        q: 'Pourquoi je ne vois pas « Je cotise » ?',
        r: "Revenez d'abord à l'année en cours. Toujours rien ? Tous vos mois sont payés, ou le paiement en ligne n'est pas prêt : voyez votre trésorier.",
        mots: 'bouton absent disparu manque payer wave marche',
      },
      {
        q: 'Que veut dire « En vérification » ?',
        r: 'Votre capture est bien partie. Dès que votre trésorier valide le paiement, le mois est marqué payé.',
        mots: 'attente capture preuve valider wave bloque',
      },
      {
        q: 'Que veut dire « Partiel » ?',
        r: 'Ce mois est payé, mais pour moins que votre cotisation. Pour le corriger, voyez votre trésorier.',
        mots: 'incomplet reste moitie montant completer',
      },
      {
        q: 'Comment payer par virement ?',
        r: 'Si le groupe a un compte en banque, il est écrit sous vos mois. Touchez « Copier le RIB » et faites le virement. Votre trésorier note ensuite votre paiement.',
        mots: 'rib banque compte bancaire iban transfert',
      },
      {
        q: "J'ai payé, mais je ne le vois pas. Que faire ?",
        r: "Un paiement fait ici attend peut-être sa preuve : en haut de « Mes cotisations », joignez la capture au bloc « Paiement en cours ». Pas de bloc ? Dans « Mes versements », vérifiez l'année et touchez « Tout ». Toujours rien : montrez votre preuve à votre trésorier.",
        mots: 'deja affiche manque disparu versement argent perdu ca',
      },
    ],
  },

  'v-depense': {
    nom: 'Nouvelle dépense',
    bienvenue: {
      titre: 'Ajouter une dépense',
      texte:
        "Notez ici l'argent que le groupe a dépensé. Je vous montre le formulaire en 6 étapes ?",
    },
    visite: [
      { cible: 'montant', titre: 'Le montant', texte: 'Écrivez la somme dépensée.' },
      {
        cible: 'motif',
        titre: 'Le motif',
        texte: "Écrivez à quoi l'argent a servi, par exemple « Sonorisation du Magal ».",
      },
      {
        cible: 'categorie',
        titre: 'La catégorie',
        texte: 'Touchez celle qui convient : « Matériel », « Transport », « Alimentation »…',
      },
      {
        cible: 'date',
        titre: 'La date',
        texte: "C'est celle d'aujourd'hui. Changez-la si l'argent est sorti un autre jour.",
      },
      {
        cible: 'caisse',
        titre: 'La caisse après',
        texte: 'Voici ce qui restera en caisse une fois la dépense enregistrée.',
      },
      {
        cible: 'ajouter',
        titre: 'Le bouton doré',
        texte: 'Touchez ce bouton quand tout est bon. Les autres responsables sont prévenus.',
      },
    ],
    faq: [
      {
        q: 'Je me suis trompé de montant, que faire ?',
        r: [
          "Si la dépense n'est pas encore enregistrée, touchez le montant et corrigez-le.",
          "Sinon, demandez à l'administrateur de la supprimer dans la page Dépenses.",
          'Notez-la ensuite avec le bon montant.',
        ],
        mots: 'erreur corriger modifier changer faux chiffre',
      },
      {
        q: 'À quoi sert la catégorie ?',
        r: "Elle range vos dépenses. Sur un ordinateur, l'état financier donne le total de chaque catégorie.",
        mots: 'type classer ranger materiel transport',
      },
      {
        q: "Qui saura que j'ai noté cette dépense ?",
        r: 'Les autres administrateurs et trésoriers reçoivent une notification. Les simples membres ne reçoivent rien.',
        mots: 'prevenu averti notification message voir',
      },
      {
        q: 'Pourquoi la caisse est-elle écrite en rouge ?',
        r: "Il n'y a pas assez d'argent en caisse pour cette dépense. Vérifiez le montant. Vous pouvez quand même l'enregistrer.",
        mots: 'negatif moins manque vide argent',
      },
    ],
  },

  'v-cotiser': {
    nom: 'Cotiser',
    bienvenue: {
      titre: 'Enregistrer une cotisation',
      texte:
        'Un membre vous paie ses mois ? Enregistrez-les ici. Je vous montre le formulaire en 6 étapes ?',
    },
    visite: [
      {
        cible: 'membre',
        titre: 'Le membre',
        texte: 'Vérifiez son nom. Vous voyez aussi sa cotisation par mois et ses mois de retard.',
      },
      {
        cible: 'pour',
        titre: "Le montant d'un mois",
        texte:
          "Écrivez ce que le membre paie pour un mois. S'il paie aussi pour sa famille, décochez ceux pour qui il ne paie pas aujourd'hui.",
      },
      {
        cible: 'mois',
        titre: 'Les mois',
        texte:
          'Le premier mois à payer est déjà choisi. Touchez les autres si le membre en paie plusieurs : ceux qui portent un ✓ sont déjà payés.',
      },
      {
        cible: 'mode',
        titre: 'Le mode de paiement',
        texte: "Touchez la façon dont vous avez reçu l'argent, par exemple « Espèces ».",
      },
      {
        cible: 'recap',
        titre: 'Le total',
        texte: "La somme que vous devez avoir reçue. Comparez avant d'enregistrer.",
      },
      {
        cible: 'cotiser',
        titre: 'Le bouton doré',
        texte: 'Touchez ce bouton pour enregistrer. Le membre est prévenu.',
      },
    ],
    faq: [
      {
        q: 'Pourquoi un mois est-il déjà marqué payé ?',
        r: "Quelqu'un l'a déjà enregistré. Un membre ne paie chaque mois qu'une seule fois.",
        mots: 'deja coche vert double grise bloque',
      },
      {
        q: "Pourquoi les mois d'avant se cochent-ils tout seuls ?",
        r: "Les mois se paient dans l'ordre : les plus anciens d'abord. L'administrateur peut changer cela dans Réglages, « Année des cotisations ».",
        mots: 'precedents ordre automatique retard libre',
      },
      {
        q: 'Le membre doit-il confirmer son paiement ?',
        r: "Oui, pour des espèces ou un virement : il reçoit un reçu dans l'application. Il a 24 heures pour répondre. Ensuite, le reçu est validé tout seul.",
        mots: 'recu confirmation preuve contester cash',
      },
      {
        q: "Le membre n'a pas de montant fixe, que faire ?",
        r: "Écrivez dans « Montant » ce qu'il donne pour un mois. Le total se calcule tout seul.",
        mots: 'libre somme cotisation zero variable',
      },
      {
        q: 'Comment annuler une cotisation enregistrée ?',
        r: "Dans la fiche du membre, l'administrateur ouvre « Cotisations », touche le versement, puis la croix rouge. Il commence par le dernier mois payé.",
        mots: 'supprimer effacer enlever erreur trompe retirer versement',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
