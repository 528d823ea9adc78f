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

/** Ce que les messages envoyés et le journal diront d'un envoi. */
export interface NotesEnvoi {
  /** Sa ligne dans les messages envoyés, écrite avec les derniers messages. */
  trace: Omit<TraceEnvoi, 'envoiId'>;
  /** Sa ligne au journal. `alertes` : les membres dont un téléphone a sonné, `null` quand l'alerte a échoué. */
  journal: (alertes: number | null, id: string) => Ecriture[];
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
  /** Ce qu'il dit de plus, comme la date d'un événement : changé entre deux essais, c'en est un autre. */
  details?: string;
  /** Demandées pour ceux à qui il va : repris, il peut en faire deux. */
  notes?: (destinataires: readonly DestinataireRappel[]) => NotesEnvoi;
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
type Message = DestinataireRappel & { id: string };
type Envoi = Pick<EnvoiTire, 'envoiId' | 'traceId'> & { messages: Message[]; reprise: boolean };

interface Depot {
  /** Le texte des messages que l'essai d'avant avait déposés, par id. */
  lus: ReadonlyMap<string, unknown>;
  /** Ceux qui se sont ajoutés une fois l'envoi noté : sa ligne ne les compte pas. */
  ajoutes: Message[];
}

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
  const sujets: string[] = [];
  const { manque, ...resultat } = await envoyer(
    client,
    destinataires,
    options,
    sujetDe(destinataires, options),
    sujets,
  );
  // Tous ensemble : oublier l'un avant l'autre ferait reprendre tout le monde au début.
  if (!options.envoi && !manque?.aReprendre) sujets.forEach(oublierEnvoi);
  if (manque) throw manque;
  return resultat;
}

async function envoyer(
  client: Client,
  destinataires: readonly DestinataireRappel[],
  options: OptionsEnvoiRappels,
  sujet: string,
  sujets: string[],
): Promise<ResultatEnvoiRappels & { manque?: ErreurFonctionRappel | undefined }> {
  sujets.push(sujet);
  const membres = destinataires.map(({ membreId }) => membreId);
  const { ids, ...tire } = options.envoi
    ? { ...options.envoi, reprise: true }
    : prendreEnvoi(sujet, membres, options.details);
  const { envoiId } = tire;
  const tous = destinataires.map((d, rang): Message => ({ ...d, id: ids[rang]! }));
  const { lus, ajoutes } = await deposer(client, options, { ...tire, messages: tous });
  // Avant les alertes de celui-ci : si elles manquent, tous ont au moins leur message.
  const suite = ajoutes.length
    ? await envoyer(client, ajoutes, options, JSON.stringify([sujet, envoiId]), sujets)
    : undefined;

  const messages = tous.filter((message) => !ajoutes.includes(message));
  const journal = options.notes?.(messages).journal;
  const finir = (alertes: number | null) => noter(client, journal?.(alertes, `j${envoiId}`) ?? []);
  try {
    const { notifies, echecs } = await alerter(client, options, { ...tire, messages }, lus);
    await finir(notifies);
    return {
      notifies: notifies + (suite?.notifies ?? 0),
      echecs: echecs + (suite?.echecs ?? 0),
      envoiId,
      manque: suite?.manque,
    };
  } catch (cause) {
    if (!(cause instanceof ErreurFonctionRappel)) throw cause;
    if (!cause.aReprendre) await finir(null);
    return {
      notifies: 0,
      echecs: 0,
      envoiId,
      manque: suite?.manque?.aReprendre ? suite.manque : cause,
    };
  }
}

const sujetDe = (
  destinataires: readonly DestinataireRappel[],
  { groupeId, evenementId, titre, par, sujet }: OptionsEnvoiRappels,
): string => {
  const messages = () => destinataires.map(({ membreId, texte }) => [membreId, texte]);
  return JSON.stringify([groupeId, evenementId ?? '', titre, par, sujet ?? messages()]);
};

async function deposer(client: Client, options: OptionsEnvoiRappels, envoi: Envoi): Promise<Depot> {
  const { messages, envoiId, traceId } = envoi;
  let lus: ReadonlyMap<string, unknown> = new Map();
  let restent = operations(options, envoi);
  while (restent.length) {
    const lot = restent.slice(0, OPERATIONS_PAR_LOT);
    try {
      await client.ecrire(lot);
      restent = restent.slice(lot.length);
    } catch (cause) {
      if (!envoi.reprise || enErreurApi(cause).code !== 'already-exists') throw cause;
      lus = await dejaDeposes(client, options.groupeId, envoiId);
      // Sa ligne part avec les derniers messages : qui n'en a pas encore s'est ajouté après elle.
      if (lus.has(traceId)) {
        const ajoutes = messages.filter(({ id }) => !lus.has(id));
        options.progres?.(messages.length - ajoutes.length, messages.length);
        return { lus, ajoutes };
      }
      const manquent = restent.filter(({ id }) => !lus.has(id));
      if (manquent.length === restent.length) throw cause;
      restent = manquent;
    }
    const aDeposer = restent.filter(({ collection }) => collection === 'rappels').length;
    options.progres?.(messages.length - aDeposer, messages.length);
  }
  return { lus, ajoutes: [] };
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
  options: OptionsEnvoiRappels,
  { envoiId, traceId, messages }: Envoi,
): Ecriture[] {
  const { groupeId, groupeNom = '', logo, image, evenementId, titreBoite = '', par } = options;
  const expireLe = { __ts: options.expireMs || heureJuste() + (options.jours || 1) * JOUR_MS };
  const commun = { groupeId, groupeNom, creeLe: HEURE_SERVEUR, expireLe };
  const details = { logo: logo || null, image: image || null, evenementId: evenementId || null };
  const notes = options.notes?.(messages);
  const trace = notes && champsTraceEnvoi({ ...notes.trace, envoiId });
  return [
    {
      collection: 'rappelsEnvois',
      id: envoiId,
      type: 'set',
      creer: true,
      data: { ...commun, ...details, par },
    },
    ...messages.map(({ id, membreId, prenom, texte }): Ecriture => ({
      collection: 'rappels',
      id,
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
  { groupeId, titre }: OptionsEnvoiRappels,
  { envoiId, messages }: Envoi,
  lus: ReadonlyMap<string, unknown>,
): Promise<{ notifies: number; echecs: number }> {
  const total = { notifies: 0, echecs: 0 };
  const alertes = messages.map(({ id, membreId, texte }) => ({
    membreId,
    rappelId: id,
    titre,
    corps: lus.get(id) ?? texte,
  }));
  try {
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
  } catch (cause) {
    const texte = texteErreurAppel(cause, 'Serveur de notifications indisponible');
    throw new ErreurFonctionRappel(texte, envoiId, estPassager(cause));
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
