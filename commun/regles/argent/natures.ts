// Les natures d'entrée d'argent d'un groupe : six natures fournies, que le groupe renomme, retire
// du formulaire et range, et celles qu'il crée.
import type { NomIcone } from '../application/noms-icones.ts';
import type { Entree, NatureEntree } from '../enregistrements.ts';
import { slugifier } from '../personnes/identite.ts';

export const MAX_NATURES = 16;
export const MAX_NOM_NATURE = 24;

function fournie(id: string, nom: string, icone: NomIcone, releve = nom): NatureEntree {
  return { id, nom, releve, icone, actif: true, perso: false };
}

const AUTRE = fournie('autre', 'Autres', 'points', 'Autres entrées');

const FOURNIES: readonly NatureEntree[] = [
  fournie('depot-initial', 'Dépôt initial', 'landmark'),
  fournie('don', 'Dons', 'main-pieces'),
  fournie('evenement', 'Événement', 'calendar', 'Dons pour les événements'),
  fournie('vente', 'Ventes', 'tag'),
  fournie('location', 'Locations', 'key'),
  AUTRE,
];

/** Forme de l'id d'une nature créée par le groupe. */
export const MOTIF_NATURE_PERSO = /^p-[a-z0-9]{4,16}$/;

/** Icônes proposées pour une nature. */
export const ICONES_NATURES: readonly NomIcone[] = [
  'main-pieces',
  'tag',
  'key',
  'briefcase',
  'sac',
  'colis',
  'couverts',
  'camion',
  'outil',
  'wallet',
  'pourcent',
  'points',
];

const ICONES_ADMISES = new Set<unknown>([...ICONES_NATURES, 'landmark', 'calendar']);

export function nomDeNature(nom: unknown): string {
  if (typeof nom !== 'string') return '';
  const propre = nom.replace(/[<>"`]/g, '').replace(/\s+/g, ' ');
  return propre.trim().slice(0, MAX_NOM_NATURE).trim();
}

function lireNature(valeur: unknown): NatureEntree | null {
  if (typeof valeur !== 'object' || !valeur) return null;
  const { id, nom: saisi, icone, actif } = valeur as Record<keyof NatureEntree, unknown>;
  if (typeof id !== 'string') return null;
  const origine = FOURNIES.find((nature) => nature.id === id);
  const nom = nomDeNature(saisi) || origine?.nom;
  if (!nom || !(origine || MOTIF_NATURE_PERSO.test(id))) return null;
  return {
    id,
    nom,
    releve: origine?.nom === nom ? origine.releve : nom,
    icone: ICONES_ADMISES.has(icone) ? (icone as NomIcone) : (origine?.icone ?? 'points'),
    actif: actif !== false,
    perso: !origine,
  };
}

/** Les natures du groupe (champ `naturesEntree`), toujours avec les six fournies. */
export function lireNatures(valeur: unknown): NatureEntree[] {
  const natures = new Map<string, NatureEntree>();
  for (const element of Array.isArray(valeur) ? valeur.slice(0, MAX_NATURES) : []) {
    const nature = lireNature(element);
    if (nature && !natures.has(nature.id)) natures.set(nature.id, nature);
  }
  for (const nature of FOURNIES) if (!natures.has(nature.id)) natures.set(nature.id, { ...nature });
  return [...natures.values()];
}

/** Celles que propose le formulaire d'entrée d'argent. */
export function naturesActives(valeur: unknown): NatureEntree[] {
  const actives = lireNatures(valeur).filter((nature) => nature.actif);
  return actives.length ? actives : lireNatures(null);
}

export function natureDeLEntree(
  entree: Pick<Entree, 'nature' | 'natureNom'>,
  natures: readonly NatureEntree[] = FOURNIES,
): NatureEntree {
  const id = entree.nature ?? '';
  const connue = natures.find((nature) => nature.id === id);
  if (connue) return connue;
  // Une nature retirée du groupe : l'entrée a gardé son nom.
  const nom = MOTIF_NATURE_PERSO.test(id) && nomDeNature(entree.natureNom);
  return nom ? { id, nom, releve: nom, icone: 'points', actif: false, perso: true } : AUTRE;
}

type NatureSaisie = Pick<NatureEntree, 'id' | 'nom'> & { icone: string; actif?: boolean };

/** Ce qui empêche d'enregistrer ces natures, ou un texte vide. */
export function erreurNatures(natures: readonly NatureSaisie[]): string {
  if (natures.length > MAX_NATURES) return `${MAX_NATURES} natures au plus.`;
  const noms = natures.map((nature) => nomDeNature(nature.nom));
  if (noms.includes('')) return 'Donnez un nom à chaque nature.';
  // Un nom écrit en arabe n'a pas de forme latine : il se compare tel quel.
  const formes = noms.map((nom) => slugifier(nom) || nom);
  const double = formes.findIndex((forme, i) => formes.indexOf(forme) < i);
  if (double >= 0) return `« ${noms[double]} » existe déjà.`;
  if (natures.every((nature) => nature.actif === false))
    return 'Gardez au moins une nature proposée.';
  return '';
}

/** La forme gardée dans le groupe. */
export function naturesAEnregistrer(natures: readonly NatureSaisie[]) {
  return natures.map(({ id, nom, icone, actif }) => ({
    id,
    nom: nomDeNature(nom),
    icone: ICONES_ADMISES.has(icone) ? icone : 'points',
    actif: actif !== false,
  }));
}

const borner = (place: number, nombre: number) =>
  Math.min(Math.max(Math.round(place), 0), nombre - 1);

export function deplacerElement<T>(liste: readonly T[], de: number, vers: number): T[] {
  const copie = [...liste];
  if (Number.isInteger(de) && de >= 0 && de < copie.length)
    copie.splice(borner(vers, copie.length), 0, ...copie.splice(de, 1));
  return copie;
}

/** Place au-dessus de laquelle se trouve la ligne qu'on fait glisser de `ecart` pixels. */
export function indexCible(depart: number, ecart: number, hauteur: number, nombre: number): number {
  if (!(hauteur > 0 && nombre > 0)) return depart;
  return borner(depart + Math.round(ecart / hauteur), nombre);
}

/** De combien de lignes la ligne `place` s'écarte pour celle qui glisse. */
export function decalageGlisser(place: number, depart: number, cible: number): -1 | 0 | 1 {
  if (place > depart && place <= cible) return -1;
  return place < depart && place >= cible ? 1 : 0;
}
