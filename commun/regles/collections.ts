// Ce que contient chaque collection que l'application lit ou écrit. Le client de données et le serveur
// en tirent leurs types : une collection ou un champ mal écrit s'arrête à la compilation. Une nouvelle
// collection a sa ligne ici et dans `serveur/droits.ts` ; un champ que l'application écrit a la sienne
// dans `serveur/fiches-ecrites.ts`.
import type { FicheAppareil } from './acces/appareils.ts';
import type { DemandeMdp } from './acces/demandes-mdp.ts';
import type { Reglages } from './acces/regles-compte.ts';
import type { Recu } from './argent/recus.ts';
import type {
  Filtre,
  OperationEcriture,
  Precondition,
  SpecDocument,
  SpecListe,
  ValeurChamp,
} from './documents.ts';
import type {
  Commission,
  Cotisation,
  Depense,
  Entree,
  Evenement,
  Groupe,
  LigneJournal,
  Membre,
  MessageBoite,
  MessageEnvoye,
  Paiement,
} from './enregistrements.ts';
import type { AfficheEvenement } from './evenements/affiches.ts';
import type { TextesPlateforme } from './messages/messages-auto.ts';
import type { ProfilBusiness } from './perso/business.ts';
import type { MouvementPerso } from './perso/mouvements.ts';
import type { OperationBusiness } from './perso/operations.ts';
import type { Pret } from './prets/enregistrements.ts';
import type { TontineStockee } from './tontine/enregistrements.ts';

export interface Collections {
  // Les comptes et leurs appareils
  sessions: FicheAppareil;
  /** Les réglages de la plateforme, un document par sujet. */
  parametres: TextesPlateforme & {
    types?: unknown;
    textes?: unknown;
    actif?: unknown;
    contenu?: unknown;
  };
  reglagesCompte: Reglages & { majLe?: unknown };
  /** Où joindre un appareil. */
  jetonsPush: DAppareil & { token?: string; uid?: string; appareilId?: string; natif?: string };
  diagnosticsPush: DAppareil & {
    etape?: string;
    erreur?: string | null;
    le?: unknown;
    permission?: string;
  };

  // Le groupe et ses personnes
  groupes: Groupe;
  clients: { indicatif?: string };
  members: Membre;
  admins: Membre & {
    role?: string;
    promuPar?: string;
    promuLe?: unknown;
    numeroConfirme?: boolean;
  };
  /** À qui est un identifiant de connexion. */
  identifiants: { email?: string; uid?: string; groupeId?: string; majLe?: unknown };
  /** Le mot de passe de départ d'un groupe, ou d'une personne. */
  motsDePasse: { mdp?: string; majLe?: unknown; majPar?: string };
  demandesMdp: DemandeMdp;
  commissions: Commission;
  journal: LigneJournal;
  iconesGroupe: {
    groupeId?: string;
    taille?: string;
    source?: string;
    data?: string;
    majLe?: unknown;
  };

  // L'argent
  cotisations: Cotisation;
  entrees: Entree;
  depenses: Depense;
  paiements: Paiement;
  /** La capture jointe à un paiement, en data URL. */
  preuvesPaiement: { data?: string };
  recus: Recu;
  tontines: TontineStockee;
  prets: Pret;

  // Les événements et les messages
  evenements: Evenement;
  affichesEvenements: AfficheEvenement;
  rappels: MessageBoite;
  /** Ce que les messages d'un même envoi ont en commun. */
  rappelsEnvois: {
    groupeId?: string;
    groupeNom?: string;
    logo?: string | null;
    image?: string | null;
    evenementId?: string | null;
    par?: string;
    creeLe?: unknown;
    expireLe?: unknown;
  };
  messagesEnvoyes: MessageEnvoye;

  // L'espace personnel
  financesPerso: MouvementPerso;
  business: ProfilBusiness;
  operationsBusiness: OperationBusiness;
}

interface DAppareil {
  membreId?: string;
  groupeId?: string;
  appareil?: string;
  installee?: boolean;
  majLe?: unknown;
}

export type NomCollection = keyof Collections;

/** Les champs d'un document, sans son id ; chacun peut manquer. */
export type ChampsDe<C extends NomCollection> = Partial<Omit<Collections[C], 'id'>>;
export type NomChamp<C extends NomCollection> = keyof ChampsDe<C> & string;
/** Un champ, ou un chemin à points, jugé sur son premier nom. */
export type CheminDe<C extends NomCollection> = NomChamp<C> | `${NomChamp<C>}.${string}`;

/** Ce qu'une écriture pose : une valeur, ou la marque de celle que le serveur calcule. */
export type DonneesDe<C extends NomCollection> = {
  [N in NomChamp<C>]?: ChampsDe<C>[N] | ValeurChamp | null;
} & { [N in `${NomChamp<C>}.${string}`]?: unknown };

export type FiltreDe<C extends NomCollection> = Filtre<CheminDe<C>>;
export type DocumentDe<C extends NomCollection = NomCollection> = SpecDocument<C>;
export type ListeDe<C extends NomCollection = NomCollection> = SpecListe<C, CheminDe<C>>;
export type Ecriture<C extends NomCollection = NomCollection> = {
  [N in C]: OperationEcriture<N, DonneesDe<N>>;
}[C];
/** Refuse un nom inconnu dans `Op`, même si ses données furent préparées à part. */
export type Exacte<Op> = Op extends { collection: infer C extends NomCollection; data?: infer D }
  ? Op & { [N in Exclude<keyof Op, keyof OperationEcriture>]: never } & {
      data?: { [N in Exclude<keyof D, CheminDe<C>>]: never };
    }
  : Op;
export type VersionAttendue = Precondition<NomCollection>;
