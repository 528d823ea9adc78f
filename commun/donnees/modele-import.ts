import { pourNomDeFichier } from '@commun/regles/fichiers/noms-fichiers';
import { chargerTableur, enregistrerClasseur } from './tableur';

/** Remet un classeur qui n'a que les titres des colonnes ; donne le nom du fichier. */
export async function modeleImportMembres(
  titres: readonly string[],
  nomGroupe?: string,
): Promise<string> {
  const tableur = await chargerTableur();
  const groupe = pourNomDeFichier(nomGroupe ?? '').slice(0, 40) || 'groupe';
  const nomFichier = `Modele-import-membres_${groupe}.xlsx`;
  const largeurs = titres.map((titre) => Math.max(14, titre.length + 4));
  const feuille = { nom: 'Membres', lignes: [[...titres]], largeurs };
  await enregistrerClasseur(tableur, [feuille], nomFichier);
  return nomFichier;
}
