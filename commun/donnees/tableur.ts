import type { FeuilleClasseur } from '@commun/regles/classeur/cellules';
import type { DonneesClasseur } from '@commun/regles/classeur/donnees';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { enregistrerFichier } from './fichiers';
import { TROP } from './limites-fichier';
import type { ValeurLue } from './tableur-xlsx';
import type { Demande, NomListe, Reponse, Travaux } from './travaux-tableur';

interface Attente {
  rendre: (resultat: unknown) => void;
  refuser: (erreur: Error) => void;
}

/** Un événement porte toutes ses contributions : il en part peu à la fois. */
const TAILLES_LOTS: Record<NomListe, number> = {
  membres: 2000,
  cotisations: 2000,
  depenses: 2000,
  evenements: 10,
  entrees: 2000,
  prets: 500,
  tontines: 10,
};

/** La bibliothèque de classeurs. Elle travaille dans un atelier, hors de la page. */
export class Tableur {
  private readonly atelier: Worker;
  private readonly attentes = new Map<number, Attente>();
  private dernierId = 0;

  constructor(atelier: Worker) {
    this.atelier = atelier;
    atelier.addEventListener('message', ({ data }: MessageEvent<Reponse>) => {
      const attente = this.attentes.get(data.id);
      this.attentes.delete(data.id);
      if (data.erreur === undefined) attente?.rendre(data.resultat);
      else attente?.refuser(new Error(data.erreur));
    });
  }

  /** Les lignes de la première feuille : d'un classeur en octets, ou d'un texte délimité. */
  lire(source: ArrayBuffer | string, lignesMax: number): Promise<ValeurLue[][]> {
    return this.demander('lire', source, lignesMax);
  }

  ecrire(feuilles: readonly FeuilleClasseur[]): Promise<ArrayBuffer> {
    return this.demander('ecrire', feuilles);
  }

  /** Le classeur d'un groupe entier, composé et écrit par l'atelier. */
  async ecrireGroupe(
    { groupe, ...listes }: DonneesClasseur,
    maintenant = dateJuste(),
  ): Promise<{ nomFichier: string; octets: ArrayBuffer }> {
    const dossier = ++this.dernierId;
    for (const [nom, fiches] of Object.entries(listes) as [NomListe, readonly unknown[]][]) {
      const taille = TAILLES_LOTS[nom];
      // Un lot part quand le précédent est reçu : entre les deux, la page respire.
      for (let debut = 0; debut === 0 || debut < fiches.length; debut += taille) {
        await this.demander('recevoir', dossier, nom, fiches.slice(debut, debut + taille));
      }
    }
    return this.demander('ecrireGroupe', dossier, groupe, maintenant);
  }

  /** L'atelier est tombé : plus rien ne répondra. */
  abandonner(): void {
    this.atelier.terminate();
    for (const { refuser } of this.attentes.values()) refuser(new Error());
    this.attentes.clear();
  }

  private demander<T extends keyof Travaux>(
    travail: T,
    ...donnees: Parameters<Travaux[T]>
  ): Promise<ReturnType<Travaux[T]>> {
    const id = ++this.dernierId;
    return new Promise((rendre, refuser) => {
      this.attentes.set(id, { rendre: rendre as Attente['rendre'], refuser });
      this.atelier.postMessage({ id, travail, donnees } satisfies Demande);
    });
  }
}

let chargement: Promise<Tableur> | null = null;

/** Charge la bibliothèque au premier besoin ; tous les appelants partagent le même chargement. */
export function chargerTableur(): Promise<Tableur> {
  return (chargement ??= ouvrirAtelier());
}

function ouvrirAtelier(): Promise<Tableur> {
  return new Promise((rendre, refuser) => {
    const atelier = new Worker(new URL('./tableur.worker', import.meta.url), { type: 'module' });
    const tableur = new Tableur(atelier);
    let pret = false;
    const ouvrir = () => {
      pret = true;
      rendre(tableur);
    };
    atelier.addEventListener('message', ouvrir, { once: true });
    atelier.addEventListener('error', ({ message }) => {
      // Un script introuvable échoue sans message : la prochaine fois, il viendra peut-être.
      const inutilisable = !pret && !!message;
      if (!inutilisable) chargement = null;
      tableur.abandonner();
      refuser(
        new Error(
          inutilisable
            ? 'Bibliothèque Excel indisponible'
            : 'Chargement de la bibliothèque Excel impossible',
        ),
      );
    });
  });
}

const POIDS_MAX = 2 * 1024 * 1024;
/** Un petit fichier peut se déplier en un million de lignes. */
const LIGNES_MAX = 10_000;
const GARDER_LES_MEMBRES = 'gardez seulement la feuille des membres.';

/** Les lignes brutes du fichier choisi, à leur place dans la feuille. */
export async function lireFichierImport(fichier: File): Promise<ValeurLue[][]> {
  if (fichier.size > POIDS_MAX) {
    throw new Error(`Fichier trop lourd (2 Mo au plus) : ${GARDER_LES_MEMBRES}`);
  }
  const tableur = await chargerTableur();
  const lignes = await lireLignes(tableur, fichier).catch((cause: Error) => {
    if (cause.message.startsWith(TROP)) throw new Error(`${cause.message} : ${GARDER_LES_MEMBRES}`);
    throw new Error('Fichier illisible : choisissez un classeur Excel (.xlsx)');
  });
  if (lignes.length > LIGNES_MAX) {
    throw new Error(`Fichier trop long (10 000 lignes au plus) : ${GARDER_LES_MEMBRES}`);
  }
  return lignes;
}

async function lireLignes(tableur: Tableur, fichier: File): Promise<ValeurLue[][]> {
  const octets = await fichier.arrayBuffer();
  const enTexte = /\.(csv|txt)$/i.test(fichier.name) || fichier.type.startsWith('text/');
  return tableur.lire(enTexte ? decoderTexte(octets) : octets, LIGNES_MAX + 1);
}

/** UTF-8, ou à défaut la page de codes des anciens tableurs : les accents restent justes. */
export function decoderTexte(octets: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(octets);
  } catch {
    return new TextDecoder('windows-1252').decode(octets);
  }
}

export async function enregistrerClasseur(
  tableur: Tableur,
  feuilles: readonly FeuilleClasseur[],
  nomFichier: string,
): Promise<void> {
  await remettreClasseur(await tableur.ecrire(feuilles), nomFichier);
}

/** Remet un classeur déjà écrit. */
export async function remettreClasseur(octets: ArrayBuffer, nomFichier: string): Promise<void> {
  const type = 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet';
  await enregistrerFichier(new Blob([octets], { type }), nomFichier).catch(() => {
    throw new Error('Export annulé');
  });
}
