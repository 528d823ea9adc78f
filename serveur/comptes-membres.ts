// Les comptes de connexion qu'un responsable ouvre à ses membres, sous une adresse que l'application invente.
import type { HttpBindings } from '@hono/node-server';
import type { Context, Hono } from 'hono';
import type { Champs } from '../commun/regles/documents.ts';
import { DOMAINE_INTERNE } from '../commun/regles/produit.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import type { Appelant } from './appelant.ts';
import { estFiche } from './champs.ts';
import { hacherMdp } from './comptes.ts';
import { reconnaitre } from './connexion.ts';
import type { Outils } from './fonction.ts';
import { unMotif, unTexte } from './formes.ts';
import { lireChamps } from './lecture.ts';
import { lirePersonne } from './mdp/retrouver.ts';
import { illisible, interdit, Refus } from './refus.ts';
import { estSimpleMembre } from './simple-membre.ts';

const uneAdresse = unMotif(
  new RegExp(`^[a-z0-9._-]{1,100}@${DOMAINE_INTERNE.replaceAll('.', '\\.')}$`),
);
const SAISIE = { email: uneAdresse, mdp: unTexte(128, 1) };

/** `demande` : qui parle, et ce qu'il envoie. */
export function routesComptesMembres(
  app: Hono<{ Bindings: HttpBindings }>,
  outils: Outils,
  demande: (c: Context) => Promise<[Appelant, Champs]>,
  qui: (c: Context) => Promise<Appelant>,
): void {
  const { magasin, comptes } = outils;
  magasin.base.exec(`
    CREATE TABLE IF NOT EXISTS adresses (email TEXT PRIMARY KEY, uid TEXT NOT NULL) WITHOUT ROWID;
    CREATE INDEX IF NOT EXISTS adresses_uid ON adresses (uid);`);
  const uidDe = (email: string) =>
    magasin.requete('SELECT uid FROM adresses WHERE email = ?').get(email)?.['uid'] as
      string | undefined;

  app.post('/api/auth/creer', async (c) => {
    const [appelant, recu] = await demande(c);
    if (!appelant.gere) throw interdit();
    const { email, mdp } = lireChamps(recu, SAISIE);
    const hache = await hacherMdp(mdp);
    const uid = idAleatoire();
    magasin.transaction(() => {
      if (uidDe(email)) {
        throw new Refus(409, 'auth/email-already-exists', 'Cette adresse a déjà un compte');
      }
      comptes.creer(uid, { mdp: hache });
      magasin.requete('INSERT INTO adresses (email, uid) VALUES (?, ?)').run(email, uid);
    });
    const { jeton } = await comptes.ouvrir(uid);
    return c.json({ uid, email, jeton });
  });

  // Retrouve un compte dont la création s'est arrêtée en route. Qui a choisi son mot de passe entre par
  // le matricule de son groupe, et là seulement.
  app.post('/api/auth/connexion', async (c) => {
    const recu: unknown = await c.req.json().catch(() => null);
    if (!estFiche(recu)) throw illisible();
    const { email, mdp } = lireChamps(recu, SAISIE);
    const uid = uidDe(email);
    const personnes = (uid ? [lirePersonne(magasin, uid).fiche] : []).filter(
      ({ mdpProvisoire }) => mdpProvisoire !== false,
    );
    const adresse = { id: 'adresse' };
    const trouvee = await reconnaitre(outils, adresse, email, personnes, mdp, () => null);
    if (!trouvee) throw new Refus(403, 'auth/invalid-credential', 'Mot de passe incorrect');
    const { id } = trouvee;
    // Celui d'un responsable se retrouve sans s'ouvrir : tout le groupe connaît son mot de passe de départ.
    const jeton = estSimpleMembre(magasin, id) ? (await comptes.ouvrir(id)).jeton : '';
    return c.json({ uid: id, email, jeton });
  });

  // Un compte qui a sa fiche est à quelqu'un : il se supprime autrement.
  app.delete('/api/auth/moi', async (c) => {
    const { uid } = await qui(c);
    magasin.transaction(() => {
      const aSaFiche = ['members', 'admins'].some((ou) => magasin.lire(ou, uid).exists);
      if (aSaFiche) throw interdit('Ce compte est celui d’un membre');
      magasin.requete('DELETE FROM adresses WHERE uid = ?').run(uid);
      comptes.effacer(uid);
    });
    return c.json({});
  });
}
