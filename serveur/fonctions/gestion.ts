/*
 * Lets the person responsible for an account create a group in it, checking the right to do so,
 * then the request, then the name, and noting the creation in the group's journal.
 */
import { compteTenu, creerGroupe, lireGroupeDemande } from '../creation-groupe.ts';
import { connecte, parAction } from '../fonction.ts';
import { noterAuJournal } from '../journal.ts';
import { interdit, Refus } from '../refus.ts';

/** Ce que fait le responsable d'un compte avec ses groupes. */
export const gestion = parAction({
  'creer-groupe'(appel) {
    const { magasin, corps } = appel;
    const qui = connecte(appel);
    const clientUid = compteTenu(qui);
    if (!clientUid) throw interdit('Seul le responsable du compte crée un groupe');
    const groupe = lireGroupeDemande(magasin, corps);
    // The name check and the creation share one transaction, so a repeated request finds the group
    // made by the first and gets a 409.
    return magasin.transaction(() => {
      // Une création dont la réponse s'est perdue est souvent renvoyée telle quelle.
      const siens = magasin.chercher({
        collection: 'groupes',
        filtres: [['clientUid', '==', clientUid]],
      });
      const nom = groupe.nom.toLowerCase();
      // Case is ignored, so "Jappo" and "JAPPO" clash. A group with a `suppression` no longer
      // holds its name.
      if (
        siens.some(({ data }) => !data['suppression'] && String(data['nom']).toLowerCase() === nom)
      ) {
        throw new Refus(409, 'nom-pris', 'Un groupe porte déjà ce nom');
      }
      const cree = creerGroupe(magasin, clientUid, groupe);
      const texte = `Groupe « ${groupe.nom} » créé (code ${cree.code})`;
      noterAuJournal(appel, qui, { groupeId: cree.groupeId, type: 'ajout', texte });
      return cree;
    });
  },
});
