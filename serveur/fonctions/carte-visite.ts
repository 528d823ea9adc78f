// La carte de visite d'un responsable : un jeton pour son QR code, et la page publique qui la vérifie.
import { randomBytes } from 'node:crypto';
import type { Cotisation, Groupe } from '../../commun/regles/enregistrements.ts';
import { libelleDuProfil } from '../../commun/regles/personnes/membres.ts';
import { debutAnneeDe, exerciceCourant, etiquetteExercice } from '../../commun/regles/mois/mois.ts';
import { paiementCarte } from '../../commun/regles/personnes/statuts.ts';
import { estArchive, lireGroupe } from '../annuaire.ts';
import { Appelant } from '../appelant.ts';
import { typeDuGroupe } from '../code-groupe.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import { interdit, Refus } from '../refus.ts';
import { connecte, parAction, type Methodes } from '../fonction.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'cartesVisite';

/** Ce responsable du groupe, tant qu'il l'est encore. */
function responsable({ magasin, comptes }: Outils, uid: string, groupeId: string): Appelant | null {
  // Used both to issue a card and to show it, so the two can't disagree on who is a manager. The
  // person must have full view, belong to the group and not have left it.
  const qui = Appelant.titulaire(magasin, uid);
  const enFonction = qui.voitTout && qui.estDe(groupeId) && qui.fiche['quitte'] !== true;
  // The account must exist and be `actif`; a missing account gives null, like a closed one.
  return enFonction && comptes.compte(uid)?.etat === 'actif' ? qui : null;
}

/** L'année de sa carte de membre, si elle est payée. */
function anneeDeLaCarte({ magasin, horloge }: Outils, uid: string, groupe: Groupe): string {
  // Group types without a member card stop here, before any payment is read.
  if (!typeDuGroupe(magasin, groupe.type).fonctions.carteMembre) return '';
  // Both filters are needed: a payment made by the same person in another group must not count
  // here.
  const filtres: [string, '==', string][] = [
    ['membreId', '==', uid],
    ['groupeId', '==', groupe.id],
  ];
  const siennes = magasin
    .chercher({ collection: 'cotisations', filtres })
    .map(({ id, data }): Cotisation => ({ ...data, id }));
  // The start of the year belongs to the group. It must be the same in the three calls below, or
  // the payment would be looked up in one year and labelled with another.
  const debut = debutAnneeDe(groupe);
  const exercice = exerciceCourant(new Date(horloge.maintenant()), debut);
  return paiementCarte({ id: uid }, siennes, exercice, debut)
    ? etiquetteExercice(exercice, debut)
    : '';
}

/**
 * `jeton` goes through `parAction` and requires a signed-in caller; `GET` stands beside it and
 * answers without asking who is reading.
 */
export const carteVisite: Methodes = {
  ...parAction({
    jeton(appel) {
      const { magasin, corps } = appel;
      const [uid, groupeId] = [texte(corps, 'uid'), texte(corps, 'groupeId')];
      const qui = connecte(appel);
      // The person asking and the card's subject must both be managers of this group, so a member
      // can't obtain a manager's card.
      if (!qui.voitTout || !qui.estDe(groupeId) || !responsable(appel, uid, groupeId)) {
        throw interdit();
      }
      // Le même à chaque fois : une carte imprimée reste bonne.
      const deja = magasin.chercher({
        collection: COLLECTION,
        filtres: [
          ['uid', '==', uid],
          ['groupeId', '==', groupeId],
        ],
      })[0];
      if (deja) return { jeton: deja.id };
      // The random token is also the document's identifier, which lets `GET` find the card
      // directly, without a search.
      const jeton = randomBytes(16).toString('base64url');
      const data = { uid, groupeId };
      magasin.ecrire([{ collection: COLLECTION, id: jeton, type: 'set', data }]);
      return { jeton };
    },
  }),

  GET(appel) {
    const { magasin, parametres, horloge } = appel;
    // A missing parameter becomes an empty string and an unknown card an empty record, so the
    // lines below need no null check.
    const carte = magasin.champs(COLLECTION, parametres.get('t') ?? '') ?? {};
    const [uid, groupeId] = [texte(carte, 'uid'), texte(carte, 'groupeId')];
    // The role is judged at the moment of reading. A manager who steps down loses the card without
    // anyone deleting its token, and gets it back if the role returns.
    const qui = responsable(appel, uid, groupeId);
    const groupe = lireGroupe(magasin, groupeId);
    if (!qui || estArchive(groupe)) {
      throw new Refus(404, 'carte-inconnue', 'Cette carte n’existe pas ou n’est plus active');
    }
    const carteAnnee = anneeDeLaCarte(appel, uid, groupe);
    // Name and role come from the current record, not from a copy made when the card was issued.
    // The logo and the card year are left out when empty.
    return {
      prenom: texte(qui.fiche, 'prenom'),
      nom: texte(qui.fiche, 'nom'),
      fonction: libelleDuProfil(qui.role),
      groupe: groupe.nom ?? '',
      ...(groupe.logo && { logo: groupe.logo }),
      ...(carteAnnee && { carteAnnee }),
      verifieLe: horloge.maintenant(),
    };
  },
};
