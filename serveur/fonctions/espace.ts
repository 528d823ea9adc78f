import type { Champs } from '../../commun/src/lib/regles/documents.ts';
import { libelleDuProfil } from '../../commun/src/lib/regles/membres.ts';
import { Appelant } from '../appelant.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { interdit } from '../refus.ts';
import { connecte, parAction } from './fonction.ts';

const etatDans = (fiche: Champs) =>
  fiche['quitte'] === true ? 'quitte' : fiche['actif'] === false ? 'desactive' : '';

/** Paiements par lien qu'un responsable doit encore vérifier. */
function paiementsAVerifier(magasin: Magasin, qui: Appelant, groupeId: string): number {
  if (!qui.gere) return 0;
  return magasin.chercher({
    collection: 'paiements',
    filtres: [
      ['groupeId', '==', groupeId],
      ['statut', '==', 'en_attente'],
      ['fournisseur', 'in', ['wave-lien', 'om-lien']],
    ],
  }).length;
}

/** Les groupes d'une même personne : un compte par groupe, reliés entre eux. */
export const espace = parAction({
  lister(appel) {
    const { magasin, comptes } = appel;
    const moi = connecte(appel);
    const lies = comptes.delaPersonne(moi.uid);
    const groupes = lies.flatMap(({ uid, personne }) => {
      const qui = uid === moi.uid ? moi : new Appelant(magasin, { uid, s: '', groupeId: '' });
      return [...qui.groupes].map((groupeId) => {
        const groupe = magasin.champs('groupes', groupeId) ?? {};
        return {
          uid,
          groupeId,
          groupeNom: texte(groupe, 'nom'),
          logo: groupe['logo'] ?? null,
          accent: texte(groupe, 'accent'),
          code: texte(groupe, 'code'),
          role: qui.role,
          roleNom: libelleDuProfil(qui.role),
          etat: etatDans(qui.fiche),
          rejoint: uid !== personne,
          ici: uid === moi.uid,
          wavesAVerifier: paiementsAVerifier(magasin, qui, groupeId),
        };
      });
    });
    const personne = magasin.champs('personnes', lies[0]?.personne ?? '');
    return { groupes, principal: personne?.['principal'] ?? null };
  },

  basculer(appel) {
    const moi = connecte(appel);
    const uid = texte(appel.corps, 'uid');
    const relie = appel.comptes.delaPersonne(moi.uid).some((compte) => compte.uid === uid);
    const fiche = new Appelant(appel.magasin, { uid, s: '', groupeId: '' }).fiche;
    if (!relie || fiche['supprime'] === true || etatDans(fiche) === 'quitte') {
      throw interdit('Ce compte n’est pas relié au vôtre');
    }
    return appel.comptes.ouvrir(uid);
  },
});
