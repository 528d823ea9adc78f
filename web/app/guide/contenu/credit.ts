/*
 * Holds the help text for loans and tontines, in one version for those who manage them (`prets`,
 * `tontine`) and one for members (`m-prets`, `m-tontine`). Each page has a welcome that offers the
 * tour, an ordered list of stops tied to screen areas by `cible`, and an FAQ whose `mots` add
 * search words to the question. It is plain data with no logic. The plan in contenu.spec.ts fixes
 * the stops and question counts for these same four ids, so both change together.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * `satisfies` checks every page against PageTuvo yet keeps the four exact keys in the type, which
 * a Record<string, PageTuvo> annotation would lose. It does not check the keys themselves, so a
 * misspelled id passes here. Some rules are told twice, once per audience: one loan at a time, one
 * pot per cycle, a vote needing more than half. Change both versions together. Interest is on the
 * sum lent: 5 % once on 100 000 gives 105 000, while 5 % per month over 3 months gives 115 000 by
 * the same wording.
 */
export const PAGES_CREDIT = {
  prets: {
    nom: 'Prêts',
    bienvenue: {
      titre: 'Les prêts aux membres',
      texte:
        "Un membre a besoin d'argent ? Répondez à sa demande, puis notez ce qu'il rend. Je vous montre en 5 étapes ?",
    },
    visite: [
      {
        cible: 'demander',
        titre: 'Un prêt pour vous',
        texte: 'Touchez « + » pour demander un prêt au groupe, vous aussi.',
      },
      {
        cible: 'tuiles',
        titre: 'Les chiffres',
        texte:
          'Ce que les membres doivent encore rendre, les demandes qui attendent, et ce qui est à rendre ce mois-ci.',
      },
      {
        cible: 'regle',
        titre: 'Vos règles',
        texte:
          'Le taux, la durée et le montant que vous acceptez. Touchez « Régler » pour les changer.',
      },
      {
        cible: 'onglets',
        titre: 'Les trois listes',
        texte:
          '« Demandes » attend votre réponse. « En cours » montre les prêts à rembourser, et « Terminés » les anciens.',
      },
      {
        cible: 'liste',
        titre: 'Les prêts',
        texte: "Touchez un prêt pour répondre, ou pour noter l'argent rendu.",
      },
    ],
    faq: [
      {
        q: 'Comment fixer le taux et les limites ?',
        r: [
          'Touchez « Régler », sous les chiffres.',
          "Pour demander des intérêts, activez « Appliquer un taux d'intérêt » et écrivez le taux.",
          'Remplissez « Montant au plus » et « Durée au plus ».',
          "Revenez en arrière : c'est déjà enregistré.",
        ],
        mots: 'interet pourcentage plafond limite maximum duree regle reglage',
      },
      {
        q: 'Comment accepter ou refuser une demande ?',
        r: [
          'Touchez « Demandes », puis la demande.',
          "Dites comment vous remettez l'argent.",
          'En bas, touchez « Accorder » ou « Refuser », puis confirmez.',
        ],
        mots: 'accorder repondre valider donner un pret decision',
      },
      {
        q: "Un membre rend de l'argent, où le noter ?",
        r: [
          'Touchez « En cours », puis son prêt.',
          'Vérifiez le montant, la date et le mode.',
          'En bas, touchez « Remboursement ».',
        ],
        mots: 'rembourser un pret payer dette mensualite sous',
      },
      {
        q: 'Puis-je demander un prêt pour moi ?',
        r: 'Oui, touchez « + » en haut de la page. Un autre responsable doit répondre : vous ne pouvez pas accepter votre propre demande.',
        mots: 'emprunter moi responsable tresorier administrateur demander',
      },
      {
        q: 'Comment les intérêts sont-ils calculés ?',
        r: 'Sur la somme prêtée, une seule fois ou pour chaque mois, selon vos règles. Par exemple, 5 % une fois sur 100 000 FCFA : le membre rend 105 000 FCFA.',
        mots: 'taux calcul pourcentage combien total benefice',
      },
      {
        q: "L'argent prêté sort-il de la caisse ?",
        r: 'Oui, quand vous accordez le prêt. Il revient dans la caisse à chaque remboursement que vous notez.',
        mots: 'solde fonds groupe baisse moins entree',
      },
      {
        q: 'Un membre peut-il avoir deux prêts ?',
        r: 'Non, un seul à la fois. Il peut en demander un autre quand le premier est remboursé.',
        mots: 'plusieurs second nouveau encore autre emprunter',
      },
    ],
  },

  tontine: {
    nom: 'Tontine',
    bienvenue: {
      titre: 'Vos tontines',
      texte: 'Voyez qui a payé sa part, et qui reçoit la cagnotte. Je vous montre en 7 étapes ?',
    },
    visite: [
      {
        cible: 'creer',
        titre: 'Une nouvelle tontine',
        texte: 'Touchez ce bouton pour commencer une tontine avec vos membres.',
      },
      {
        cible: 'filtres',
        titre: 'Les trois listes',
        texte: 'Touchez « En cours », « À venir » ou « Terminées ».',
      },
      {
        cible: 'liste',
        titre: 'Vos tontines',
        texte:
          'Chaque tontine montre où elle en est. Touchez-la pour noter un paiement ou remettre la cagnotte.',
      },
      {
        cible: 'tour',
        titre: 'Le tour du mois',
        texte: "L'argent déjà réuni, et la personne qui le reçoit.",
      },
      {
        cible: 'tirages',
        titre: 'Les tirages',
        texte: 'Touchez ce bouton pour voir qui reçoit la cagnotte, mois après mois.',
      },
      {
        cible: 'versements',
        titre: 'Les versements',
        texte: 'Touchez « Cotiser » à côté de celui qui vous donne sa part.',
      },
      {
        cible: 'calendrier',
        titre: "L'ordre des tours",
        texte: 'Un nom pour chaque mois. Touchez un mois pour en voir plus.',
      },
    ],
    faq: [
      {
        q: 'Comment créer une tontine ?',
        r: [
          'Touchez le bouton rond avec un « + » en haut (« Créer une tontine » sur un ordinateur).',
          'Écrivez le nom, et ce que chaque membre paie.',
          'Choisissez « Tirage au sort », ou « Affectation » pour décider vous-même.',
          'Ajoutez les participants.',
          'En bas, touchez « Créer la tontine ».',
        ],
        mots: 'nouvelle commencer ajouter lancer groupe participants natt',
      },
      {
        q: 'Un participant paie sa part, où le noter ?',
        r: [
          'Touchez la tontine.',
          'Sous « Versements », touchez « Cotiser » à côté de son nom.',
          'Vérifiez le montant et le mode.',
          'Touchez « Enregistrer ».',
        ],
        mots: 'versement cotiser payer argent sous especes wave encaisser',
      },
      {
        q: 'Comment remettre la cagnotte ?',
        r: [
          'Touchez la tontine.',
          "Si personne n'est encore choisi, touchez « Tirer au sort ».",
          'Touchez « Tegui · remettre la cagnotte ».',
          'Vérifiez le montant et le mode, puis touchez « Confirmer ».',
          "Le membre dit ensuite « J'ai reçu » dans son application.",
        ],
        mots: 'tegui donner gagnant beneficiaire argent sous tour recevoir',
      },
      {
        q: 'Le tirage au sort est-il juste ?',
        r: "Oui. L'application choisit au hasard parmi ceux qui n'ont pas encore de tour. Chacun a la même chance, et tous les participants sont prévenus.",
        mots: 'hasard triche honnete chance equitable confiance gagnant',
      },
      {
        q: "J'ai noté une remise par erreur, que faire ?",
        r: "L'administrateur ouvre la tontine, touche « Les tirages », puis le mois, puis « Annuler la remise ». Seule la dernière remise peut être annulée.",
        mots: 'cagnotte trompe corriger retour supprimer tegui',
      },
      {
        q: 'Quand le tirage automatique a-t-il lieu ?',
        r: "À 12 h, le lendemain de la date limite pour payer, si personne n'a tiré avant. Il attend aussi que la cagnotte d'avant soit confirmée avec « J'ai reçu ».",
        mots: 'heure jour midi tegui seul date sort',
      },
      {
        q: 'Peut-on recevoir la cagnotte deux fois ?',
        r: 'Non, chacun reçoit une seule fois par cycle. Quand tout le monde a reçu, vous pouvez démarrer le cycle suivant.',
        mots: 'encore double tour plusieurs cycle gagnant',
      },
      {
        q: "Comment ajouter quelqu'un à une tontine commencée ?",
        r: [
          'Touchez la tontine, puis le crayon.',
          "Cherchez la personne, puis touchez « Demander l'accord des participants ».",
          'Les participants ont 7 jours pour répondre. Il faut que plus de la moitié dise oui.',
          "Si c'est oui, ouvrez la tontine et ajoutez la personne.",
          "Après l'ajout, ou si le vote dit non, la tontine ne change plus.",
        ],
        mots: 'participant nouveau membre vote accord entrer rejoindre cours',
      },
    ],
  },

  'm-prets': {
    nom: 'Mes prêts',
    bienvenue: {
      titre: 'Vos prêts',
      texte:
        "Demandez un prêt à votre groupe, et suivez ce qu'il reste à rendre. Je vous montre en 4 étapes ?",
    },
    visite: [
      {
        cible: 'mon-pret',
        titre: 'Votre prêt',
        texte: 'Voyez où en est votre prêt. Touchez-le pour lire le détail, mois par mois.',
      },
      {
        cible: 'demander',
        titre: 'Un nouveau prêt',
        texte:
          "Touchez « Demander un prêt ». Vous verrez tout ce que vous devrez rendre avant d'envoyer.",
      },
      {
        cible: 'conditions',
        titre: 'Les règles du groupe',
        texte:
          "Les intérêts, la durée pour rembourser et, s'il y en a un, le montant à ne pas dépasser.",
      },
      {
        cible: 'liste',
        titre: 'Vos anciens prêts',
        texte: 'Touchez un ancien prêt pour le revoir.',
      },
    ],
    faq: [
      {
        q: 'Comment demander un prêt ?',
        r: [
          'Touchez « Demander un prêt ».',
          'Écrivez le montant, et dites à quoi il servira.',
          'Choisissez en combien de mois vous remboursez.',
          'Vérifiez le total, puis touchez « Envoyer la demande ».',
        ],
        mots: 'emprunter argent sous credit besoin aide demande',
      },
      {
        q: 'Qui accepte ou refuse ma demande ?',
        r: "L'administrateur ou un trésorier du groupe. Vous recevez un message dès qu'il a répondu.",
        mots: 'decision reponse accorder valider responsable attente',
      },
      {
        q: 'Comment annuler ma demande ?',
        r: "Touchez votre demande, puis « Annuler ma demande ». Ce n'est plus possible une fois qu'on vous a répondu.",
        mots: 'retirer supprimer arreter erreur changer avis',
      },
      {
        q: 'Comment rembourser mon prêt ?',
        r: "Donnez l'argent à un responsable du groupe. Il le note, et vous recevez un message avec ce qu'il reste à rendre.",
        mots: 'payer rendre dette mensualite wave especes sous',
      },
      {
        q: 'Puis-je avoir deux prêts en même temps ?',
        r: 'Non, un seul à la fois. Vous pourrez en demander un autre quand le premier sera remboursé.',
        mots: 'plusieurs second nouveau encore autre',
      },
      {
        q: "Combien d'intérêts vais-je payer ?",
        r: 'Le taux du groupe est écrit sur cette page. Avec « une fois », il compte une seule fois. Avec « par mois », il compte pour chaque mois de votre prêt.',
        mots: 'interet taux calcul pourcentage total cher',
      },
    ],
  },

  'm-tontine': {
    nom: 'Tontine',
    bienvenue: {
      titre: 'Votre tontine',
      texte:
        'Votre tour de recevoir la cagnotte, et la part que vous payez. Je vous montre en 7 étapes ?',
    },
    visite: [
      {
        cible: 'vote',
        titre: 'Votre avis',
        texte: "Quelqu'un veut entrer dans la tontine. Touchez « D'accord » ou « Pas d'accord ».",
      },
      {
        cible: 'choix',
        titre: 'Vos tontines',
        texte: 'Vous êtes dans plusieurs tontines. Touchez celle que vous voulez voir.',
      },
      {
        cible: 'recu',
        titre: 'La cagnotte reçue',
        texte: 'Celui qui reçoit la cagnotte le confirme ici. Le tirage suivant attend sa réponse.',
      },
      {
        cible: 'mon-tour',
        titre: 'Votre tour',
        texte: "Le mois où vous recevez la cagnotte est écrit ici, dès qu'il est connu.",
      },
      {
        cible: 'ce-mois',
        titre: 'Ce mois-ci',
        texte:
          "Qui reçoit la cagnotte, et ce que vous avez payé. S'il reste à payer, touchez le bouton.",
      },
      {
        cible: 'ordre',
        titre: "L'ordre des tours",
        texte: 'Chaque mois, une personne reçoit. À votre tour, il est écrit « Vous ».',
      },
      {
        cible: 'cycles',
        titre: 'Les cycles terminés',
        texte: "Les cycles d'avant, et ce que vous y avez reçu.",
      },
    ],
    faq: [
      {
        q: 'Quand vais-je recevoir la cagnotte ?',
        r: "C'est écrit en grand, en haut de cette page. Si vous n'y voyez aucun mois, votre tour n'est pas encore tiré au sort ou choisi.",
        mots: 'mon tour tontine date mois gagner argent attendre',
      },
      {
        q: "C'est quoi, le Tegui ?",
        r: "C'est la remise de la cagnotte à celui dont c'est le tour. Elle se fait le lendemain de la date limite pour payer.",
        mots: 'mot sens veut dire jour remise definition',
      },
      {
        q: 'Le tirage est-il vraiment au hasard ?',
        r: "Oui. L'application choisit parmi ceux qui n'ont pas encore de tour, et chacun a la même chance. Si un administrateur change le résultat, tout le monde est prévenu.",
        mots: 'juste triche honnete chance sort confiance equitable',
      },
      {
        q: 'Comment payer ma part ?',
        r: [
          'Sous « Ce mois-ci », touchez « Cotiser ».',
          'Touchez les mois à payer.',
          "Choisissez comment payer, puis touchez « Payer » et payez sur la page qui s'ouvre.",
          "Si l'application la demande, joignez la capture de votre paiement.",
          "Si l'application ne propose aucun moyen, donnez votre part au trésorier.",
        ],
        mots: 'cotiser versement wave orange money carte argent sous tontine',
      },
      {
        q: "J'ai reçu la cagnotte, que dois-je faire ?",
        r: "Touchez « J'ai reçu » sur cette page. Vous pouvez joindre une photo comme preuve. Le tirage du tour suivant attend votre réponse.",
        mots: 'confirmer preuve photo recevoir tegui apres',
      },
      {
        q: 'Pourquoi me demande-t-on de voter ?',
        r: "Un responsable veut ajouter quelqu'un à une tontine déjà commencée. Il faut que plus de la moitié des participants soit d'accord.",
        mots: 'vote accord avis participant nouveau oui non',
      },
      {
        q: 'Puis-je recevoir la cagnotte deux fois ?',
        r: 'Non, une seule fois par cycle. Au cycle suivant, vous aurez un nouveau tour.',
        mots: 'encore double plusieurs cycle tour',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
