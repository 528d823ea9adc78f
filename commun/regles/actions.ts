/**
 * Tout ce que l'application demande aux fonctions du serveur. Déclarer une action suffit :
 *
 *   // regles/argent/actions.ts — par action : ce qui s'envoie, ce qui revient
 *   export interface ActionsRecu {
 *     creer: [{ cotisationIds: string[] }, { numero: number }];
 *     etat: Lecture<{ recuId: string }, { statut: string }>;        // ne change rien
 *   }
 *   // ici, sous le nom de la fonction
 *   recu: ActionsRecu;
 *
 *   // dans un écran
 *   private readonly serveur = inject(FonctionsServeur);
 *   const { numero } = await this.serveur.agir('recu', 'creer', { cotisationIds });
 *   const { statut } = await this.serveur.lire('recu', 'etat', { recuId });
 */
import type {
  ActionsCodeVerrou,
  ActionsCompteSuppression,
  ActionsMdpOublie,
} from './acces/actions.ts';
import type { DemandeInscription } from './acces/inscription.ts';
import type {
  ActionsGroupeSecrets,
  ActionsPaiement,
  ActionsPaiementGroupe,
  ActionsRecu,
} from './argent/actions.ts';
import type {
  ActionsAdhesion,
  ActionsEspace,
  ActionsGestion,
  ActionsGroupeSuppression,
} from './groupe/actions.ts';
import type { ActionsNotifierRappel, ActionsWhatsapp } from './messages/actions.ts';
import type { ActionsCarteVisite, ActionsCompte, ActionsCoordonnees } from './personnes/actions.ts';
import type { ActionsPret } from './prets/actions.ts';
import type { ActionsTontine } from './tontine/actions.ts';
import type { ActionsTuvo } from './tuvo/actions.ts';
import type { Lecture } from './genres-actions.ts';

export interface Actions {
  adhesion: ActionsAdhesion;
  'carte-visite': ActionsCarteVisite;
  'code-verrou': ActionsCodeVerrou;
  compte: ActionsCompte;
  'compte-suppression': ActionsCompteSuppression;
  coordonnees: ActionsCoordonnees;
  espace: ActionsEspace;
  gestion: ActionsGestion;
  'groupe-secrets': ActionsGroupeSecrets;
  'groupe-suppression': ActionsGroupeSuppression;
  /** Une seule action : elle n'a pas de nom. */
  inscription: { '': [DemandeInscription, { code?: string; identifiant?: string }] };
  'mdp-oublie': ActionsMdpOublie;
  'notifier-rappel': ActionsNotifierRappel;
  paiement: ActionsPaiement;
  'paiement-groupe': ActionsPaiementGroupe;
  pret: ActionsPret;
  recu: ActionsRecu;
  tontine: ActionsTontine;
  'tuvo-ia': ActionsTuvo;
  whatsapp: ActionsWhatsapp;
}

export type NomFonction = keyof Actions;

/** Les actions d'une fonction qui changent quelque chose. */
export type Changement<F extends NomFonction> = {
  [A in keyof Actions[F]]: Actions[F][A] extends Lecture<unknown, unknown> ? never : A;
}[keyof Actions[F]] &
  string;

/** Ses actions qui ne font que lire. */
export type Consultation<F extends NomFonction> = Exclude<keyof Actions[F] & string, Changement<F>>;

type Partie<F extends NomFonction, A, N extends 0 | 1> = A extends keyof Actions[F]
  ? Actions[F][A] extends readonly [unknown, unknown, ...unknown[]]
    ? Actions[F][A][N] & object
    : never
  : never;

/** Ce qui s'envoie avec cette action. */
export type Envoi<F extends NomFonction, A> = Partie<F, A, 0>;
/** Ce qui en revient. */
export type Retour<F extends NomFonction, A> = Partie<F, A, 1>;
