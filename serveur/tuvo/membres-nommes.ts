// Les membres qu'une phrase nomme, par des mots entiers : « j » n'est pas Badji, « Awa » n'est pas Hawa.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';

/** « 007 » et « 7 » sont le même matricule. */
const mots = (texte: string) =>
  normaliserRecherche(texte)
    .replace(/'/g, '')
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
    .map((mot) => mot.replace(/^0+(?=\d)/, ''));

export function membresNommes(membres: readonly Membre[], nom: string): Membre[] {
  const dits = mots(nom);
  const trouves = membres.filter((m) => {
    if (m.supprime || m.actif === false) return false;
    const siens = mots(`${m.prenom} ${m.nom} ${m.matricule ?? ''} ${m.identifiant ?? ''}`);
    const tel = numeroComplet(m);
    return dits.every((mot) => siens.includes(mot) || (mot.length >= 9 && tel.endsWith(mot)));
  });
  // Le nom entier de l'une est le début de celui d'une autre : « Awa Diop », « Awa Diop Fall ».
  const entiers = trouves.filter((m) =>
    mots(`${m.prenom} ${m.nom}`).every((mot) => dits.includes(mot)),
  );
  return entiers.length === 1 ? entiers : trouves;
}
