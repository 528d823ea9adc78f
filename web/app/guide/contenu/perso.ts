/*
 * Provides the French help for two money pages, one for a person's own income and spending and one
 * for a small trade. Each explains the balance, how to note an amount, how to choose a period and
 * how to read the results. The pages are tied together by the transfer of money from the trade to
 * the person, which is explained on both sides: as a withdrawal under business, and as a line
 * marked « depuis le business » under finances. The object is spread into PAGES in index.ts and
 * read from there by page id.
 */
import type { PageTuvo } from '../pages-tuvo';

/**
 * Keep the sums in these texts in step with the pages they explain. In finances, the monthly «
 * Solde » carries earlier months: 200 left in January, then 50 in and 80 out in February, gives
 * 170, while February's own difference is -30. In business, sales of 500 less 200 of purchases and
 * 100 of rent make a profit of 200; taking 50 for oneself lowers the caisse, not the profit. A
 * credit sale enters the caisse once « Payée » is touched. The welcomes promise 7 and 8 steps,
 * matching the visits, and ajouter, periode and tuiles occur in both pages.
 */
export const PAGES_PERSO = {
  finances: {
    nom: 'Mes finances',
    bienvenue: {
      titre: 'Vos finances',
      texte:
        'Notez chaque somme reçue ou dépensée : à la fin du mois, vous savez où va votre argent. Je vous montre en 7 étapes ?',
    },
    visite: [
      {
        cible: 'solde',
        titre: 'Votre solde',
        texte: "Ce qu'il vous reste : tout ce qui est entré, moins tout ce qui est sorti.",
      },
      {
        cible: 'ajouter',
        titre: 'Les deux boutons pour noter',
        texte: "Touchez « Entrée » pour l'argent reçu, « Dépense » pour l'argent sorti.",
      },
      {
        cible: 'tuiles',
        titre: 'La période choisie',
        texte:
          "Vos entrées, vos dépenses et la différence, pour le mois ou l'année que vous regardez.",
      },
      {
        cible: 'periode',
        titre: "L'année et le mois",
        texte: "Touchez une année, puis un mois. Le premier bouton des mois montre toute l'année.",
      },
      {
        cible: 'liste',
        titre: 'Vos mouvements',
        texte: 'Tout ce que vous avez noté, jour par jour. Touchez une ligne pour la corriger.',
      },
      {
        cible: 'categories',
        titre: 'Où va votre argent',
        texte: 'Vos dépenses par catégorie. La plus grosse est en haut.',
      },
      {
        cible: 'mois-par-mois',
        titre: 'Mois par mois',
        texte: 'Comparez vos mois. Touchez-en un pour voir ce que vous y avez noté.',
      },
    ],
    faq: [
      {
        q: "Comment noter l'argent reçu ou dépensé ?",
        r: [
          'Touchez « Entrée » ou « Dépense ».',
          'Écrivez le montant.',
          'Choisissez la catégorie, et changez la date si besoin.',
          'Touchez « Ajouter ».',
        ],
        mots: 'entree depense salaire achat ajouter enregistrer sous',
      },
      {
        q: 'Comment retrouver un mouvement ?',
        r: "Touchez l'année, puis le mois. Au-dessus de la liste, « Entrées » et « Dépenses » font le tri.",
        mots: 'chercher trouver ancien date liste filtre',
      },
      {
        q: 'Je me suis trompé en notant, que faire ?',
        r: "Touchez la ligne, corrigez-la, puis touchez « Enregistrer ». « Supprimer » l'enlève de vos finances.",
        mots: 'erreur corriger modifier changer effacer montant',
      },
      {
        q: "Quelqu'un d'autre voit-il mes finances ?",
        r: 'Non, elles sont dans votre espace personnel. Les membres de vos groupes ne les voient pas.',
        mots: 'prive secret voir acces famille groupe',
      },
      {
        q: 'Que veut dire « depuis le business » ?',
        r: "Vous avez pris cet argent dans la caisse de votre business. Si vous supprimez la ligne, l'argent retourne dans cette caisse.",
        mots: 'commerce boutique retrait caisse lien',
      },
      {
        q: 'Comment lire le tableau mois par mois ?',
        r: "Chaque ligne est un mois. « Solde » est ce qu'il vous restait à la fin du mois, avec l'argent des mois d'avant.",
        mots: 'comprendre solde cumul reste colonne',
      },
    ],
  },

  business: {
    nom: 'Business',
    bienvenue: {
      titre: 'Votre business',
      texte:
        'Vos ventes, vos achats et votre bénéfice, mois par mois. Je vous montre en 8 étapes ?',
    },
    visite: [
      {
        cible: 'assistant',
        titre: 'Les questions de départ',
        texte:
          'Répondez à quelques questions : votre activité, votre argent de départ, vos produits. Touchez « Continuer » pour avancer.',
      },
      {
        cible: 'caisse',
        titre: 'La caisse du business',
        texte:
          "L'argent que votre commerce a maintenant. Il est compté à part de votre argent à vous.",
      },
      {
        cible: 'configuration',
        titre: 'Le crayon',
        texte:
          'Touchez le crayon pour changer vos produits, vos clients, le loyer ou les salaires.',
      },
      {
        cible: 'ajouter',
        titre: 'Les boutons pour noter',
        texte: 'Touchez « Vente », « Achat » ou un autre bouton, selon ce que vous venez de faire.',
      },
      {
        cible: 'periode',
        titre: 'Le mois',
        texte: 'Touchez les flèches pour voir un autre mois.',
      },
      {
        cible: 'tuiles',
        titre: 'Le résultat du mois',
        texte: 'Vos ventes, moins vos charges : ce qui reste est votre bénéfice.',
      },
      {
        cible: 'operations',
        titre: 'Les opérations',
        texte: 'Tout ce que vous avez noté dans le mois, jour par jour.',
      },
      {
        cible: 'produits',
        titre: 'Vos produits',
        texte: 'Les produits qui se vendent le mieux sont en haut.',
      },
    ],
    faq: [
      {
        q: 'Comment noter une vente ?',
        r: [
          'Touchez « Vente ».',
          'Touchez le produit et sa quantité. Sans produit, écrivez ce que vous avez vendu et le montant.',
          'Choisissez « Payée » ou « À crédit ».',
          'Touchez « Enregistrer ».',
        ],
        mots: 'vendre vendu client produit ajouter argent sous',
      },
      {
        q: 'Comment mon bénéfice est-il calculé ?',
        r: "Ce sont les ventes du mois, moins les achats, le loyer, les salaires et les autres charges. L'argent que vous prenez pour vous n'est pas compté dans les charges.",
        mots: 'gain profit marge resultat calcul perte',
      },
      {
        q: "Un client n'a pas encore payé, où le voir ?",
        r: "Son nom est dans « Ventes à crédit ». Quand il paie, touchez « Payée » : l'argent entre dans la caisse.",
        mots: 'credit dette doit creance plus tard',
      },
      {
        q: 'Comment noter le loyer ou les salaires ?',
        r: "Une fois l'argent donné, touchez « Loyer » ou « Salaires ». Ce qui reste à payer est déjà écrit : vérifiez, puis touchez « Enregistrer ».",
        mots: 'payer employes local boutique charge retard',
      },
      {
        q: "Comment prendre de l'argent pour moi ?",
        r: 'Touchez « Vers mes finances » et écrivez le montant. Il sort de la caisse du business et entre dans « Mes finances ».',
        mots: 'retrait retirer maison personnel verser sous',
      },
      {
        q: 'Comment supprimer une opération ?',
        r: 'Touchez-la dans la liste, puis touchez la croix rouge et « Supprimer ».',
        mots: 'effacer enlever annuler erreur trompe vente achat',
      },
    ],
  },
} satisfies Record<string, PageTuvo>;
