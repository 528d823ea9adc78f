// À part des types de groupe : toutes les pages publiques le montrent, elles n'ont pas besoin du reste.
import type { TypeDeGroupe } from '../groupe/types-groupe.ts';

/** Ce qui donne envie de créer un groupe. */
export interface Argumentaire {
  titre: string;
  points: string[];
}

export const ARGUMENTAIRE_DEFAUT: Argumentaire = {
  titre: 'Les cotisations de votre groupe, claires pour tous.',
  points: [
    'Membres, cotisations, dépenses et événements',
    'Rappels WhatsApp et notifications',
    'Paiement en ligne par Wave et Orange Money',
  ],
};

/**
 * The first matching case wins: no type gives the default text, then personal finances or business
 * without members, then tontine, and last a list of points built from the enabled functions.
 */
export function argumentaireType(
  type?: Pick<TypeDeGroupe, 'nom' | 'fonctions'> | null,
): Argumentaire {
  if (!type) return ARGUMENTAIRE_DEFAUT;
  const f = type.fonctions;
  // Turning off `membres` is not enough: without `financesPerso` or `business` the type goes on to
  // the later cases. With `membres` on, it never gets this text.
  if (!f.membres && (f.financesPerso || f.business)) {
    return {
      titre: 'Vos finances et votre business, au clair.',
      points: [
        f.financesPerso
          ? 'Entrées, dépenses et solde, mois par mois'
          : 'Votre caisse, mois par mois',
        f.business
          ? 'Ventes, achats, clients, crédits et bénéfice'
          : 'Vos activités séparées en espaces',
        f.tuvo ? 'Tuvo vous guide sur chaque page' : 'Vos chiffres sur téléphone et ordinateur',
      ],
    };
  }
  const rappels = 'Rappels WhatsApp et notifications';
  if (f.tontine) {
    // Shown only when online payment is off, since payment takes the third place first.
    const dernier = f.messages ? rappels : 'Assiduité de chacun en étoiles';
    return {
      titre: 'Vos tontines, claires pour tous les participants.',
      points: [
        'Versements des participants et reçus',
        'Tours par tirage au sort ou affectation, Tegui',
        f.paiementEnLigne ? 'Paiement par Wave et Orange Money' : dernier,
      ],
    };
  }
  const nom = type.nom.trim() || 'groupe';
  // A function set to false leaves `false` in the array; the filter drops it and keeps the order
  // of the rest.
  const points = [
    f.evenements
      ? 'Membres, cotisations, dépenses et événements'
      : 'Membres, cotisations et dépenses',
    f.prets && 'Prêts aux membres et remboursements',
    f.messages && rappels,
    f.paiementEnLigne && 'Paiement en ligne par Wave et Orange Money',
  ].filter((point) => point !== false);
  // Fills a gap only: with messages on but no loans or online payment there are two points, so the
  // card becomes the third.
  if (f.carteMembre && points.length < 3) points.push('Cartes de membre et reçus');
  // Only the first letter is lowered, so « Dahira » reads « dahira » mid-sentence. When loans,
  // messages and online payment are all on there are four points, and the cut drops payment.
  return {
    titre: `Les cotisations de votre ${nom.charAt(0).toLowerCase()}${nom.slice(1)}, claires pour tous.`,
    points: points.slice(0, 3),
  };
}
