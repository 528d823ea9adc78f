// Les membres qu'une phrase nomme, par des mots entiers : « j » n'est pas Badji, « Awa » n'est pas Hawa.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { normaliserRecherche } from '../../commun/regles/textes/recherche.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import { POLI } from './mots.ts';

/** « 007 » et « 7 » sont le même matricule. */
const mots = (texte: string) =>
  normaliserRecherche(texte)
    .replace(/'/g, '')
    .split(/[^a-z0-9]+/)
    .filter(Boolean)
    .map((mot) => mot.replace(/^0+(?=\d)/, ''));

const SALUTS = new RegExp(`^(?:${POLI} )+`);
const TITRES =
  /^(?:(?:mme|madame|mlle|mademoiselle|m|mr|monsieur|adja|aja|hadja|el hadji?|elhadji?|hadji|serigne|sokhna|sister|soeur|frere|tata|tonton|pere|mere|docteur|dr|oustaz|imam) )+/;

/** Un membre, et ce qui le nomme : sa fiche se lit une fois, pas à chaque mot de la phrase. */
export interface Nommable {
  membre: Membre;
  nom: string[];
  reperes: string[];
  tel: string;
}

export const nommable = (membre: Membre): Nommable => ({
  membre,
  nom: mots(`${membre.prenom} ${membre.nom}`),
  reperes: mots(`${membre.matricule ?? ''} ${membre.identifiant ?? ''}`),
  tel: numeroComplet(membre),
});

export function membresNommes(membres: readonly Nommable[], dit: string): Membre[] {
  const dits = mots(dit);
  const trouves = membres.filter(({ nom, reperes, tel }) =>
    dits.every(
      (mot) => nom.includes(mot) || reperes.includes(mot) || (mot.length >= 9 && tel.endsWith(mot)),
    ),
  );
  // Le nom entier de l'une est le début de celui d'une autre : « Awa Diop », « Awa Diop Fall ».
  const entiers = trouves.filter(({ nom }) => nom.every((mot) => dits.includes(mot)));
  return (entiers.length === 1 ? entiers : trouves).map(({ membre }) => membre);
}

/**
 * Le membre que la phrase nomme ; sinon, ceux entre qui elle hésite. « Salam Oumou », « Mme Awa Fall » : le
 * salut et le titre se laissent, quand personne ne porte le nom tel qu'il fut dit. Il faut alors un prénom,
 * et un nom après un titre : « Adja Fall » est peut-être une autre.
 */
export function membreDit(
  membres: readonly Nommable[],
  nom: string,
): { membre?: Membre; choix: Membre[] } {
  const dit = mots(nom).join(' ');
  const sansSalut = dit.replace(SALUTS, '');
  const lectures = [dit, sansSalut, sansSalut.replace(TITRES, '')];
  const trouves = lectures.map((lecture) => membresNommes(membres, lecture));
  const rang = trouves.findIndex((liste) => liste.length);
  const choix = trouves[rang] ?? [];
  const dits = (lectures[rang] ?? '').split(' ');
  const ditAussi = (part?: string) => mots(part ?? '').some((mot) => dits.includes(mot));
  const [membre] = choix;
  const sur = !rang || (ditAussi(membre?.prenom) && (rang === 1 || ditAussi(membre?.nom)));
  return { choix, ...(membre && choix.length === 1 && sur && { membre }) };
}
