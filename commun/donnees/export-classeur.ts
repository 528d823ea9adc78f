import type { DonneesClasseur } from '@commun/regles/classeur/donnees';
import type { ChampsDe, Collections, ListeDe } from '@commun/regles/collections';
import { type DocumentBrut, enFiches } from '@commun/regles/documents';
import { decroissant } from '@commun/regles/argent/ecritures';
import type {
  Cotisation,
  Depense,
  Entree,
  Evenement,
  Groupe,
  Membre,
} from '@commun/regles/enregistrements';
import { personnesDuGroupe } from '@commun/regles/personnes/membres-du-groupe';
import { tontineComplete } from '@commun/regles/tontine/enregistrements';
import type { FonctionsGroupe } from '@commun/regles/groupe/types-groupe';
import { chargerTableur, remettreClasseur } from './tableur';

type Annexe = 'prets' | 'tontines';
type Liste<T> = () => readonly T[] | null | undefined;

/** Ce que l'export lit de l'espace de gestion. */
export interface SourceExport {
  readonly estAdmin: boolean;
  /** Pourquoi une liste manque, s'il y a lieu. */
  erreur(): unknown;
  groupe(): Groupe | null | undefined;
  /** Toutes les fiches du groupe, désactivées et supprimées comprises. */
  readonly membresTous: Liste<Membre>;
  /** Les membres des écrans, administrateurs compris. */
  readonly membres: Liste<Membre>;
  readonly cotisations: Liste<Cotisation>;
  readonly depenses: Liste<Depense>;
  readonly evenements: Liste<Evenement>;
  readonly entrees: Liste<Entree>;
  fonctions(): Partial<Pick<FonctionsGroupe, 'prets' | 'tontine'>>;
  lireDocs<C extends Annexe>(spec: ListeDe<C>): Promise<DocumentBrut<ChampsDe<C>>[]>;
}

/** Remet tout le groupe en un classeur ; faux quand rien n'a été remis, et `dire` a dit pourquoi. */
export async function exporterClasseur(
  source: SourceExport,
  dire: (texte: string, erreur: boolean) => void,
): Promise<boolean> {
  if (!source.estAdmin) {
    dire("Réservé à l'administrateur", true);
    return false;
  }
  try {
    const listes = lireListes(source);
    const annexes = await lireAnnexes(source, String(listes.groupe.id));
    const tableur = await chargerTableur();
    const { nomFichier, octets } = await tableur.ecrireGroupe({ ...listes, ...annexes });
    await remettreClasseur(octets, nomFichier);
    dire(`Export Excel : ${nomFichier}`, false);
    return true;
  } catch (erreur) {
    dire((erreur instanceof Error && erreur.message) || 'Export impossible', true);
    return false;
  }
}

function lireListes(source: SourceExport): DonneesClasseur {
  const groupe = source.groupe();
  if (!groupe) throw new Error('Aucun groupe sélectionné');
  const admins = complete(source, source.membres).filter(({ profil }) => profil === 'admin');
  const entrees = complete(source, source.entrees);
  return {
    groupe,
    membres: personnesDuGroupe(complete(source, source.membresTous), admins),
    cotisations: complete(source, source.cotisations),
    depenses: complete(source, source.depenses),
    evenements: complete(source, source.evenements),
    ...(entrees.length && { entrees }),
  };
}

/** On exporte souvent avant de partir : un classeur où il manque des versements tromperait. */
function complete<T>(source: SourceExport, liste: Liste<T>): readonly T[] {
  const fiches = liste();
  if (fiches && !source.erreur()) return fiches;
  throw new Error('Les données du groupe ne sont pas toutes arrivées : réessayez dans un instant');
}

/** Les prêts et les tontines ; absents quand le type n'en propose pas, et que le groupe n'en a aucun. */
async function lireAnnexes(
  source: SourceExport,
  groupeId: string,
): Promise<Pick<DonneesClasseur, 'prets' | 'tontines'>> {
  const lire = async <C extends Annexe>(collection: C) =>
    enFiches<Collections[C]>(
      await source.lireDocs<Annexe>({ collection, filtres: [['groupeId', '==', groupeId]] }),
    );
  const { prets, tontine } = source.fonctions();
  const [listePrets, listeTontines] = await Promise.all([lire('prets'), lire('tontines')]).catch(
    () => {
      throw new Error('Lecture des prêts ou de la tontine impossible : réessayez');
    },
  );
  return {
    ...((prets || listePrets.length) && { prets: listePrets }),
    ...((tontine || listeTontines.length) && {
      tontines: listeTontines.map(tontineComplete).sort((a, b) => decroissant(b.debut, a.debut)),
    }),
  };
}
