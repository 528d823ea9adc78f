// La personne connectée change son mot de passe.
import type { Champs } from '../../commun/regles/documents.ts';
import { erreurMotDePasse } from '../../commun/regles/acces/mot-de-passe.ts';
import { noterMdpChoisi } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { hacherMdp } from '../comptes.ts';
import { exigerMdpActuel, mdpActuelJuste, mdpFaux } from '../connexion.ts';
import type { Outils } from '../fonction.ts';
import { texte } from '../lecture.ts';
import { Refus } from '../refus.ts';
import { suivreMdp } from './poser.ts';

type OutilsMdp = Pick<Outils, 'magasin' | 'comptes' | 'limiteur' | 'horloge'>;

/** Change le mot de passe de l'appelant et ferme ses autres connexions, la sienne gardée. */
export async function changerMonMdp(outils: OutilsMdp, qui: Appelant, corps: Champs) {
  const { magasin, comptes } = outils;
  const ancien = comptes.compte(qui.uid)?.mdp;
  const [actuel, nouveau] = [texte(corps, 'actuel'), texte(corps, 'nouveau')];
  if (!(await mdpActuelJuste(outils, qui.uid, actuel))) {
    // Redemandé après une réponse perdue, le changement est déjà fait ; l'essai compte comme un autre.
    await exigerMdpActuel(outils, qui, nouveau);
    return;
  }
  const erreur = erreurMotDePasse(nouveau, qui.fiche);
  if (erreur) throw new Refus(400, 'mdp-refuse', erreur);
  const hache = await hacherMdp(nouveau);
  magasin.transaction(() => {
    // Deux changements à la fois : le second a donné un mot de passe qui ne vaut déjà plus.
    if (comptes.compte(qui.uid)?.mdp !== ancien) throw mdpFaux();
    comptes.changerMdp(qui.uid, hache, { sauf: qui.s });
    // L'application l'écrit aussi, mais son écriture peut se perdre : le choix serait redemandé.
    noterMdpChoisi(magasin, qui.uid, { mdpProvisoire: false });
    suivreMdp(outils, qui.uid, ancien, qui.s);
  });
}
