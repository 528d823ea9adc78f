// La ligne qu'un envoi laisse dans les messages envoyés.
import type { DonneesDe } from '../collections.ts';
import { HEURE_SERVEUR } from '../documents.ts';
import { moisCle } from '../mois/cles-mois.ts';
import type { TypeEnvoi } from './messages-envoyes.ts';
import { dateJuste } from '../mois/heure-juste.ts';

export type Portee = 'individuel' | 'selection' | 'groupe';

export interface TraceEnvoi {
  groupeId: string | null;
  type: TypeEnvoi;
  titre?: string;
  texte?: string;
  nb?: number;
  portee?: Portee;
  /** Le seul membre à qui il est allé. */
  cible?: { id: string; nom: string } | null;
  image?: boolean;
  envoiId?: string | null;
  /** Les messages écrits un à un, sans envoi. */
  rappelIds?: readonly string[] | null;
  par: string;
  parNom: string;
}

const LONGUEUR_TITRE = 160;
const LONGUEUR_TEXTE = 2000;

/** Les champs d'une fiche de `messagesEnvoyes`. */
export function champsTraceEnvoi(
  envoi: TraceEnvoi,
  maintenant = dateJuste(),
): DonneesDe<'messagesEnvoyes'> {
  return {
    groupeId: envoi.groupeId,
    mois: moisCle(maintenant),
    type: envoi.type,
    titre: (envoi.titre ?? '').slice(0, LONGUEUR_TITRE),
    texte: (envoi.texte ?? '').slice(0, LONGUEUR_TEXTE),
    nb: envoi.nb || 1,
    portee: envoi.portee ?? 'individuel',
    cible: envoi.cible ?? null,
    image: envoi.image ?? false,
    envoiId: envoi.envoiId ?? null,
    rappelIds: envoi.rappelIds ?? null,
    par: envoi.par,
    parNom: envoi.parNom.trim() || 'Administrateur',
    le: HEURE_SERVEUR,
    leLocal: maintenant.toISOString(),
  };
}
