import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import type { Ecriture } from '@commun/regles/collections';
import { HEURE_SERVEUR, type Horodatage } from '@commun/regles/documents';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { type EnvoiTire, oublierEnvoi, prendreEnvoi } from './envois-inacheves';

const JOUR_MS = 86_400_000;
const OPERATIONS_PAR_LOT = 450;
const ALERTES_PAR_APPEL = 500;

export interface DestinataireRappel {
  membreId: string;
  prenom: string;
  /** Son message à lui, déjà rempli. */
  texte: string;
}

export interface OptionsEnvoiRappels {
  groupeId: string;
  groupeNom?: string;
  /** Adresse du logo du groupe, pour la page publique du message. */
  logo?: string | null;
  /** Image jointe, en data URL. */
  image?: string | null;
  evenementId?: string | null;
  /** Titre de l'alerte du téléphone. */
  titre: string;
  /** Titre du message dans la boite. */
  titreBoite?: string;
  /** Fin de visibilité, en millisecondes ; à défaut, dans `jours` jours, ou un seul. */
  expireMs?: number;
  jours?: number;
  /** Uid du responsable qui envoie. */
  par: string;
  /** Les ids de l'envoi, quand l'appelant les garde lui-même d'un essai à l'autre. */
  envoi?: EnvoiTire;
  /** Appelée à chaque lot déposé. */
  progres?: (deposes: number, total: number) => void;
}

export interface ResultatEnvoiRappels {
  /** Membres dont un téléphone a été alerté. */
  notifies: number;
  echecs: number;
  envoiId: string;
}

/** Les messages sont dans les boites, mais les téléphones n'ont peut-être pas été alertés. */
export class ErreurFonctionRappel extends Error {
  override readonly name = 'ErreurFonctionRappel';
  readonly code = 'fonction-rappel';
  readonly envoiId: string;

  constructor(message: string, envoiId: string) {
    super(message);
    this.envoiId = envoiId;
  }
}

/**
 * Dépose à chaque membre son message, puis alerte les téléphones. Après un échec, le même envoi
 * (mêmes membres, mêmes textes, même auteur) ne dépose que ce qui manque, même si l'application a été
 * fermée entre-temps. `ErreurFonctionRappel` : tout est déposé, l'envoi ne se refait pas.
 */
export async function envoyerRappels(
  client: Pick<ClientDonnees, 'appel' | 'ecrire'>,
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
): Promise<ResultatEnvoiRappels> {
  const expireMs = options.expireMs || heureJuste() + (options.jours || 1) * JOUR_MS;
  const contenu = contenuDe(destinataires, options);
  const envoi = options.envoi
    ? { ...options.envoi, reprise: true }
    : prendreEnvoi(contenu, destinataires.length, expireMs);
  const ops = operations(destinataires, options, envoi, { __ts: expireMs });

  for (let debut = 0; debut < ops.length; debut += OPERATIONS_PAR_LOT) {
    const lot = ops.slice(debut, debut + OPERATIONS_PAR_LOT);
    try {
      await client.ecrire(lot);
    } catch (cause) {
      // Un lot passe entier ou pas du tout : celui-ci est arrivé à l'essai d'avant.
      if (!envoi.reprise || enErreurApi(cause).code !== 'already-exists') throw cause;
    }
    // La première opération est l'envoi lui-même.
    options.progres?.(debut + lot.length - 1, destinataires.length);
  }
  if (!options.envoi) oublierEnvoi(contenu);
  return { ...(await alerter(client, destinataires, options, envoi)), envoiId: envoi.envoiId };
}

const contenuDe = (
  destinataires: readonly DestinataireRappel[],
  { groupeId, evenementId, titre, par }: OptionsEnvoiRappels,
): string => {
  const messages = destinataires.map(({ membreId, texte }) => [membreId, texte]);
  return JSON.stringify([groupeId, evenementId ?? '', titre, par, messages]);
};

function operations(
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
  { envoiId, ids }: EnvoiTire,
  expireLe: Horodatage,
): Ecriture[] {
  const { groupeId, groupeNom = '', logo, image, evenementId, titreBoite = '', par } = options;
  const commun = { groupeId, groupeNom, creeLe: HEURE_SERVEUR, expireLe };
  const details = { logo: logo || null, image: image || null, evenementId: evenementId || null };
  return [
    {
      collection: 'rappelsEnvois',
      id: envoiId,
      type: 'set',
      creer: true,
      data: { ...commun, ...details, par },
    },
    ...destinataires.map(({ membreId, prenom, texte }, rang): Ecriture => ({
      collection: 'rappels',
      id: ids[rang]!,
      type: 'set',
      creer: true,
      data: { ...commun, envoiId, membreId, prenom, titre: titreBoite, texte },
    })),
  ];
}

async function alerter(
  client: Pick<ClientDonnees, 'appel'>,
  destinataires: readonly DestinataireRappel[],
  { groupeId, titre }: OptionsEnvoiRappels,
  { envoiId, ids }: EnvoiTire,
): Promise<{ notifies: number; echecs: number }> {
  const total = { notifies: 0, echecs: 0 };
  const alertes = destinataires.map(({ membreId, texte }, rang) => ({
    membreId,
    rappelId: ids[rang],
    titre,
    corps: texte,
  }));
  for (let debut = 0; debut < alertes.length; debut += ALERTES_PAR_APPEL) {
    const corps = {
      groupeId,
      envois: alertes.slice(debut, debut + ALERTES_PAR_APPEL),
      // Un envoi repris après une coupure ne fait pas sonner deux fois les mêmes téléphones.
      envoiId: `${envoiId}-${debut}`,
    };
    try {
      const recu = await client.appel('POST', '/.netlify/functions/notifier-rappel', corps);
      total.notifies += Number(recu['notifies']) || 0;
      total.echecs += Number(recu['echecs']) || 0;
    } catch (cause) {
      const texte = texteErreurAppel(cause, 'Serveur de notifications indisponible');
      throw new ErreurFonctionRappel(texte, envoiId);
    }
  }
  return total;
}
