// Ce que font un membre, ses responsables et une passerelle, pour les essais des paiements en ligne.
import type { Champs, Filtre } from '../../commun/regles/documents.ts';
import type { Cotisation } from '../../commun/regles/enregistrements.ts';
import { IMAGE_ESSAI, type Banc } from '../banc.ts';
import { DEMO, GROUPES } from '../semence/index.ts';
import { lirePaiement } from './reglement.ts';

/**
 * Gives payment tests a set of helpers around one demo group and one demo member. Requests and
 * decisions go through the server's own routes, while two readers look straight into the store, so
 * a test can compare a reply with what was kept. The id returned by `ouvert` is what `joindre`,
 * `decider` and `paiement` take next.
 */
const groupeId = GROUPES.dahira.id;

/** Le 10 mars 2026 : Khady verse 2 000 FCFA par mois. */
export function bancPaiements(banc: Banc) {
  const { app, magasin } = banc.serveur;
  const appeler = (qui: string, fonction: string, corps: Champs) =>
    banc.demander(qui, `/.netlify/functions/${fonction}`, corps);
  // `corps` is spread last, so a test can replace any default, the year for instance, or add a
  // field.
  const cotiser = (mois: string[], moyen = 'wave-lien', corps: Champs = {}) => {
    const demande = { action: 'cotisation', groupeId, annee: 2026, mois, moyen };
    return appeler('membre', 'paiement', { ...demande, ...corps });
  };
  return {
    appeler,
    cotiser,
    // A refused request has no `paiementId` to give: this then returns the text "undefined" rather
    // than throwing.
    ouvert: async (mois: string[], moyen?: string) =>
      String((await cotiser(mois, moyen)).corps['paiementId']),
    decider: (qui: string, action: string, paiementId: string, motif = '') =>
      appeler(qui, 'paiement-groupe', { action, paiementId, motif }),
    joindre: (paiementId: string, qui = 'membre') => {
      const image = IMAGE_ESSAI;
      return appeler(qui, 'paiement', { action: 'preuve', paiementId, image });
    },
    paiement: (id: string) => lirePaiement(magasin, id),
    mesCotisations: (...filtres: Filtre[]) =>
      magasin
        .chercher({
          collection: 'cotisations',
          filtres: [['membreId', '==', DEMO.membre], ...filtres],
        })
        .map(({ data }) => data as unknown as Cotisation),
    /** Sur la page de la passerelle ; rend l'adresse du retour. */
    payer: async (url: unknown, issue = 'payer') => {
      const body = new URLSearchParams({ issue });
      const reponse = await app.request(String(url), { method: 'POST', body });
      // Null when the reply carries no `location` header.
      return reponse.headers.get('location');
    },
    /** En espèces, par la trésorière. */
    enregistrerAMain: (mois: string, montant = 2000) => {
      const data = { groupeId, membreId: DEMO.membre, mois, montant, date: '2026-03-10' };
      const par = { type: 'Espèces', tresorier: 'Awa Fall', tresorierId: DEMO.tresoriere };
      // The id is built from group, member, year and lowercased month, so the same month entered
      // twice aims at the same record.
      const id = `cot_${groupeId}_${DEMO.membre}_2026_${mois.toLowerCase()}`;
      const op = { collection: 'cotisations', id, type: 'set', creer: true };
      return banc.demander('tresoriere', '/api/bd/ecrire', {
        ops: [{ ...op, data: { ...data, ...par } }],
      });
    },
  };
}
