import type { ClientDonnees } from '@commun/donnees/client-donnees';
import { estPassager, reessayer } from '@commun/donnees/ecritures-argent';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import type { Ecriture } from '@commun/regles/collections';
import { type DocumentBrut, type Filtre, HEURE_SERVEUR } from '@commun/regles/documents';
import { cyrb53 } from '@commun/regles/hachage';
import { type TraceEnvoi, champsTraceEnvoi } from '@commun/regles/messages/trace-envoi';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { type EnvoiTire, oublierEnvoi, prendreEnvoi } from './envois-inacheves';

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
  /**
   * Le texte du modèle et ce qu'il concerne : repris le même jour après une coupure, l'envoi passe ceux qui
   * ont déjà leur message, même si le leur serait autre maintenant. À défaut, ce sont les messages eux-mêmes.
   */
  sujet?: string;
  /** Sa ligne dans les messages envoyés, écrite avec les derniers messages. */
  trace?: Omit<TraceEnvoi, 'envoiId'>;
  /** Sa ligne au journal. `alertes` : les membres dont un téléphone a sonné, `null` quand l'alerte a échoué. */
  journal?: (alertes: number | null, id: string) => Ecriture[];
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
  /** Le réseau manque : refait, l'envoi n'alertera que les téléphones. */
  readonly aReprendre: boolean;

  constructor(message: string, envoiId: string, aReprendre = false) {
    super(message);
    this.envoiId = envoiId;
    this.aReprendre = aReprendre;
  }
}

type Client = Pick<ClientDonnees, 'appel' | 'ecrire'>;

/**
 * Dépose à chaque membre son message, alerte les téléphones, puis le note au journal. Tant que tout n'est pas
 * fait, le même envoi ne refait que ce qui manque, même si l'application a été fermée entre-temps.
 * `ErreurFonctionRappel` : tout est déposé.
 */
export async function envoyerRappels(
  client: Client,
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
): Promise<ResultatEnvoiRappels> {
  const sujet = sujetDe(destinataires, options);
  const membres = destinataires.map(({ membreId }) => membreId);
  const envoi = options.envoi ? { ...options.envoi, reprise: true } : prendreEnvoi(sujet, membres);
  const { envoiId } = envoi;
  const lus = await deposer(client, destinataires, options, envoi);
  const finir = async (alertes: number | null) => {
    await noter(client, options.journal?.(alertes, `j${envoiId}`) ?? []);
    if (!options.envoi) oublierEnvoi(sujet);
  };
  let alertes: Pick<ResultatEnvoiRappels, 'notifies' | 'echecs'>;
  try {
    alertes = await alerter(client, destinataires, options, envoi, lus);
  } catch (cause) {
    const aReprendre = estPassager(cause);
    if (!aReprendre) await finir(null);
    const texte = texteErreurAppel(cause, 'Serveur de notifications indisponible');
    throw new ErreurFonctionRappel(texte, envoiId, aReprendre);
  }
  await finir(alertes.notifies);
  return { ...alertes, envoiId };
}

const sujetDe = (
  destinataires: readonly DestinataireRappel[],
  { groupeId, evenementId, titre, par, sujet }: OptionsEnvoiRappels,
): string => {
  const messages = () => destinataires.map(({ membreId, texte }) => [membreId, texte]);
  return JSON.stringify([groupeId, evenementId ?? '', titre, par, sujet ?? messages()]);
};

/** Rend le texte des messages que l'essai d'avant avait déposés, par id. */
async function deposer(
  client: Client,
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
  envoi: EnvoiTire & { reprise: boolean },
): Promise<ReadonlyMap<string, unknown>> {
  let lus: ReadonlyMap<string, unknown> = new Map();
  let restent = operations(destinataires, options, envoi);
  while (restent.length) {
    const lot = restent.slice(0, OPERATIONS_PAR_LOT);
    try {
      await client.ecrire(lot);
      restent = restent.slice(lot.length);
    } catch (cause) {
      if (!envoi.reprise || enErreurApi(cause).code !== 'already-exists') throw cause;
      lus = await dejaDeposes(client, options.groupeId, envoi.envoiId);
      const manquent = restent.filter(({ id }) => !lus.has(id));
      if (manquent.length === restent.length) throw cause;
      restent = manquent;
    }
    const aDeposer = restent.filter(({ collection }) => collection === 'rappels').length;
    options.progres?.(destinataires.length - aDeposer, destinataires.length);
  }
  return lus;
}

/** Ce que le serveur a déjà de cet envoi. Un message y est : la fiche de l'envoi, écrite la première, aussi. */
async function dejaDeposes(client: Client, groupeId: string, envoiId: string) {
  const filtres: Filtre[] = [
    ['groupeId', '==', groupeId],
    ['envoiId', '==', envoiId],
  ];
  const lire = async (collection: string) => {
    // Au serveur même : la copie de l'appareil ne prouve rien.
    const spec = { collection, filtres };
    const recu = await client.appel<{ docs?: DocumentBrut[] }>('POST', '/api/bd/requete', spec);
    return (recu.docs ?? []).map(({ id, data }): [string, unknown] => [id, data['texte']]);
  };
  const lus = await Promise.all(['rappels', 'messagesEnvoyes'].map(lire));
  return new Map([[envoiId, ''], ...lus.flat()]);
}

function operations(
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
  { envoiId, traceId, ids }: EnvoiTire,
): Ecriture[] {
  const { groupeId, groupeNom = '', logo, image, evenementId, titreBoite = '', par } = options;
  const expireLe = { __ts: options.expireMs || heureJuste() + (options.jours || 1) * JOUR_MS };
  const commun = { groupeId, groupeNom, creeLe: HEURE_SERVEUR, expireLe };
  const details = { logo: logo || null, image: image || null, evenementId: evenementId || null };
  const trace = options.trace && champsTraceEnvoi({ ...options.trace, envoiId });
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
    ...(trace
      ? [
          {
            collection: 'messagesEnvoyes',
            id: traceId,
            type: 'set',
            creer: true,
            data: trace,
          } as const,
        ]
      : []),
  ];
}

async function alerter(
  client: Client,
  destinataires: readonly DestinataireRappel[],
  { groupeId, titre }: OptionsEnvoiRappels,
  { envoiId, ids }: EnvoiTire,
  lus: ReadonlyMap<string, unknown>,
): Promise<{ notifies: number; echecs: number }> {
  const total = { notifies: 0, echecs: 0 };
  const alertes = destinataires.map(({ membreId, texte }, rang) => ({
    membreId,
    rappelId: ids[rang],
    titre,
    corps: lus.get(ids[rang]!) ?? texte,
  }));
  for (let debut = 0; debut < alertes.length; debut += ALERTES_PAR_APPEL) {
    const envois = alertes.slice(debut, debut + ALERTES_PAR_APPEL);
    // Un envoi repris après une coupure ne fait pas sonner deux fois les mêmes téléphones.
    const corps = { groupeId, envois, envoiId: `${envoiId}-${cyrb53(JSON.stringify(envois))}` };
    const recu = await reessayer(() =>
      client.appel('POST', '/.netlify/functions/notifier-rappel', corps),
    );
    total.notifies += Number(recu['notifies']) || 0;
    total.echecs += Number(recu['echecs']) || 0;
  }
  return total;
}

/** Lève l'erreur quand le réseau manque ; refusée, la ligne ne passera pas mieux plus tard. */
async function noter(client: Client, ligne: Ecriture[]): Promise<void> {
  if (!ligne.length) return;
  await reessayer(() => client.ecrire(ligne)).catch((cause: unknown) => {
    if (estPassager(cause)) throw cause;
  });
}
