// Les lignes de la boîte « À faire » d'un responsable, d'après ce que l'on sait du groupe.
import type { BilanPaiements } from '../argent/decisions-paiement.ts';
import type { ChargeEnRetard } from '../perso/charges.ts';
import { pluriel } from '../textes/pluriel.ts';
import { DUREE_AVIS_MOYENS_MS } from './a-faire.ts';
import { heureJuste } from '../mois/heure-juste.ts';

export interface ElementAFaire {
  /** Unique dans la liste. */
  cle: string;
  titre: string;
  detail: string;
  /** Ce que fait un appui : l'une des actions de la boîte, ou la page où aller. */
  action: string;
  bouton: string;
  ton: 'rouge' | 'or' | 'vert';
  lu?: boolean;
  /** Ce qui le rend nouveau quand il change, si ce n'est pas son texte. */
  sig?: string;
  /** L'autre groupe, et le compte qui le tient. */
  uid?: string;
  groupeId?: string;
  /** L'avis d'où il vient. */
  rappelId?: string;
  /** AAAA-MM, pour un commerce. */
  mois?: string;
}

/** Un compte créé pour la personne dans un autre groupe. */
export interface CompteAilleurs {
  id: string;
  groupeNom: string;
  code: string;
  lu: boolean;
}

/** Un message de ceux qui font l'application. */
export interface AvisWonsara {
  id: string;
  titre: string;
  texte: string;
  lu: boolean;
}

export interface SourcesAFaire {
  /** Un espace personnel n'a pas de membres : rien de ce qui les concerne. */
  avecMembres: boolean;
  charges: readonly ChargeEnRetard[];
  changementMoyens?: { le?: unknown; parNom?: string; nb?: number } | null;
  paiements: BilanPaiements;
  autresGroupes: readonly {
    uid: string;
    groupeId?: string;
    groupeNom?: string;
    wavesAVerifier?: number;
  }[];
  comptesAilleurs: readonly CompteAilleurs[];
  avisWonsara: readonly AvisWonsara[];
  /** Les ids des reçus contestés ; plus bas, ceux des prêts et des membres qui attendent une réponse. */
  contestes: readonly string[];
  /** Le temps qui reste avant chaque annonce, en MM:SS. */
  annonces: readonly { id: string; nom: string; reste: string }[];
  prets: readonly string[];
  mdp: number;
  adhesions: readonly string[];
  reactivations: readonly string[];
  /** Montants demandés par des membres. */
  demandes: readonly string[];
  retard: number;
}

type Element = Omit<ElementAFaire, 'cle'>;
const siNombre = (n: number, cle: string, element: Element): ElementAFaire[] =>
  n > 0 ? [{ cle, ...element }] : [];

/** Une demande réglée ailleurs, une autre venue : leur nombre n'a pas changé, la ligne est nouvelle. */
const siAttendent = (ids: readonly string[], cle: string, element: Element): ElementAFaire[] =>
  siNombre(ids.length, cle, { ...element, sig: [...ids].sort().join() });

/** Du plus pressant au plus courant. */
export function elementsAFaire(s: SourcesAFaire, maintenant = heureJuste()): ElementAFaire[] {
  return [
    ...s.charges,
    ...moyensModifies(s.changementMoyens, maintenant),
    ...paiementsSuivis(s.paiements),
    ...s.autresGroupes.flatMap(({ uid, groupeId = '', groupeNom, wavesAVerifier: n = 0 }) =>
      siNombre(n, `paiements-wave-${uid}-${groupeId}`, {
        titre: `${pluriel(n, 'paiement Wave', 'paiements Wave')} à vérifier · ${groupeNom || 'autre groupe'}`,
        detail: 'Dans votre autre groupe : vous y passez, puis vérifiez',
        action: 'paiements-wave-autre',
        bouton: 'Y aller',
        ton: 'or',
        uid,
        groupeId,
      }),
    ),
    ...s.comptesAilleurs.map(({ id, groupeNom, code, lu }): ElementAFaire => ({
      cle: `compte-${id}`,
      titre: `Compte créé pour vous · ${groupeNom || 'autre groupe'}`,
      detail: `${code ? `Matricule ${code} : ` : ''}reconnectez-vous avec, ou ajoutez-le à vos groupes`,
      action: 'rejoindre',
      bouton: 'Ajouter',
      ton: 'vert',
      lu,
      rappelId: id,
    })),
    ...s.avisWonsara.map(({ id, titre, texte, lu }): ElementAFaire => ({
      cle: `wonsara-${id}`,
      titre: titre || 'Message de WonsaraApp',
      detail: texte,
      action: 'avis',
      bouton: 'Compris',
      ton: 'vert',
      lu,
      rappelId: id,
    })),
    ...siAttendent(s.contestes, 'contestes', {
      titre: pluriel(s.contestes.length, 'reçu contesté', 'reçus contestés'),
      detail: 'Maintenir ou annuler les versements',
      action: 'cotisations',
      bouton: 'Voir',
      ton: 'rouge',
    }),
    ...s.annonces.map(({ id, nom, reste }): ElementAFaire => ({
      cle: `annonce-${id}`,
      titre: `Annonce « ${nom} » dans ${reste}`,
      detail: 'Envoyer maintenant, modifier ou ne pas envoyer',
      // Sans elle, le décompte la rendrait nouvelle à chaque seconde.
      sig: `annonce|${nom}`,
      action: 'evenements',
      bouton: 'Voir',
      ton: 'or',
    })),
    ...siAttendent(s.prets, 'prets', {
      titre: `${pluriel(s.prets.length, 'demande')} de prêt`,
      detail: 'Accorder ou refuser',
      action: 'prets',
      bouton: 'Voir',
      ton: 'or',
    }),
    ...siNombre(s.mdp, 'mdp', {
      titre: `${pluriel(s.mdp, 'demande')} de mot de passe`,
      detail: 'Envoyer le lien par WhatsApp',
      action: 'mdp',
      bouton: 'Traiter',
      ton: 'or',
    }),
    ...(s.avecMembres ? desMembres(s) : []),
  ];
}

function moyensModifies(
  changement: SourcesAFaire['changementMoyens'],
  maintenant: number,
): ElementAFaire[] {
  const { le, parNom, nb } = changement ?? {};
  if (typeof le !== 'number') return [];
  const age = maintenant - le;
  if (!(age >= 0 && age < DUREE_AVIS_MOYENS_MS)) return [];
  const element: ElementAFaire = {
    cle: `moyens-paiement-${le}`,
    titre: 'Moyens de paiement modifiés',
    detail: `Par ${parNom || 'un administrateur'}, ${pluriel(nb || 1, 'changement')} : vérifiez les numéros et liens`,
    action: 'moyens-paiement',
    bouton: 'Vérifier',
    ton: 'rouge',
  };
  return [element];
}

function paiementsSuivis(bilan: BilanPaiements): ElementAFaire[] {
  const { attente, decides, nonLus, nouveauMs, derniereDecision } = bilan;
  const nombre = pluriel(attente, 'paiement Wave / Orange Money', 'paiements Wave / Orange Money');
  return siNombre(attente + decides + nonLus, 'paiements-wave', {
    titre: attente ? `${nombre} à vérifier` : 'Paiements Wave / Orange Money vérifiés',
    detail:
      derniereDecision ||
      'Comparez avec le compte Wave ou Orange Money du groupe, puis validez ou refusez',
    // Un paiement que le membre a refait en remplace un autre : le texte, lui, ne change pas.
    sig: `paiements|${nouveauMs}`,
    action: 'paiements-wave',
    bouton: attente ? 'Vérifier' : 'Voir',
    ton: 'or',
    lu: !nonLus,
  });
}

function desMembres(s: SourcesAFaire): ElementAFaire[] {
  const { adhesions, reactivations, demandes, retard } = s;
  return [
    ...siAttendent(adhesions, 'adhesions', {
      titre: `${pluriel(adhesions.length, 'inscription')} à accepter`,
      detail: "Par le lien d'adhésion : ouvrez la fiche pour accepter",
      action: 'reactivations',
      bouton: 'Voir',
      ton: 'or',
    }),
    ...siAttendent(reactivations, 'reactivations', {
      titre: `${pluriel(reactivations.length, 'demande')} de réintégration`,
      detail: 'Réactiver le membre ou laisser son compte désactivé',
      action: 'reactivations',
      bouton: 'Voir',
      ton: 'or',
    }),
    ...siAttendent(demandes, 'demandes', {
      titre: `${pluriel(demandes.length, 'demande')} de cotisation mensuelle`,
      detail: 'Valider ou rejeter le nouveau montant',
      action: 'membres',
      bouton: 'Voir',
      ton: 'or',
    }),
    ...siNombre(retard, 'retard', {
      titre: `${pluriel(retard, 'membre')} en retard`,
      detail: 'Relancer par WhatsApp ou notification',
      action: 'rappels',
      bouton: 'Relancer',
      ton: 'rouge',
    }),
  ];
}
