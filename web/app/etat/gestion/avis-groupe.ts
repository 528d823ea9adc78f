import { type Signal, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { idAleatoire } from '@commun/regles/argent/ecritures';
import { type Champs, HEURE_SERVEUR, type OperationEcriture } from '@commun/regles/documents';
import type { Groupe, Membre } from '@commun/regles/enregistrements';
import { autresResponsables } from '@commun/regles/messages/messages-auto';
import { TITRES_NOTIFICATION, type TypeNotification } from '@commun/regles/messages/modeles';
import { champsTraceEnvoi } from '@commun/regles/messages/trace-envoi';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { CompteGerant } from './compte-gerant';

const VIE_AVIS_MS = 30 * 86_400_000;

type Destinataire = Pick<Membre, 'id' | 'prenom' | 'nom'>;

const creer = (collection: string, id: string, data: Champs): OperationEcriture => ({
  collection,
  id,
  type: 'set',
  creer: true,
  data,
});

/** Prévient un membre, ou les autres responsables, de ce qui vient d'être fait. N'échoue jamais. */
export class AvisGroupe {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly compte: CompteGerant;
  private readonly groupe: Signal<Groupe | null | undefined>;
  private readonly membres: Signal<Membre[] | undefined>;

  constructor(
    compte: CompteGerant,
    groupe: Signal<Groupe | null | undefined>,
    membres: Signal<Membre[] | undefined>,
  ) {
    this.compte = compte;
    this.groupe = groupe;
    this.membres = membres;
  }

  /**
   * L'id de l'avis écrit, ou `null` : personne n'est prévenu de ce qu'il fait lui-même. `groupe` :
   * celui d'où part l'avis, quand on a pu en ouvrir un autre depuis.
   */
  async aMembre(
    membre: Destinataire | null | undefined,
    type: TypeNotification,
    texte: string,
    groupe = this.groupe(),
  ): Promise<string | null> {
    if (!membre || String(membre.id) === this.compte.uid) return null;
    const [id = null] = await this.envoyer([membre], type, texte, groupe);
    return id;
  }

  async auxResponsables(type: TypeNotification, texte: string): Promise<void> {
    const autres = autresResponsables(this.membres() ?? [], this.compte.uid);
    await this.envoyer(autres, type, texte);
  }

  /** Les ids des avis écrits, d'un seul lot ; aucun quand il est refusé. */
  private async envoyer(
    membres: readonly Destinataire[],
    type: TypeNotification,
    texte: string,
    groupe = this.groupe(),
  ): Promise<string[]> {
    if (!membres.length || this.compte.lectureSeuleRole) return [];
    const { id: groupeId = null, nom: groupeNom = '' } = groupe ?? {};
    const titre = TITRES_NOTIFICATION[type] ?? 'Wonsara';
    const avis = membres.map((membre) => ({ membre, id: idAleatoire() }));
    const rappelIds = avis.map(({ id }) => id);
    const trace = this.trace(membres, groupeId, titre, texte, rappelIds);
    const boites = avis.map(({ membre, id }) =>
      creer('rappels', id, {
        envoiId: null,
        membreId: String(membre.id),
        prenom: membre.prenom ?? '',
        titre,
        texte,
        type,
        creeLe: HEURE_SERVEUR,
        expireLe: { __ts: Date.now() + VIE_AVIS_MS },
        groupeId,
        groupeNom,
      }),
    );
    try {
      await this.k.ecrire(boites);
    } catch {
      // Ce que l'avis annonce est déjà fait, et se lit dans les listes.
      return [];
    }
    const envois = avis.map(({ membre, id }) => ({
      membreId: String(membre.id),
      rappelId: id,
      titre,
      corps: texte,
    }));
    // Sans alerte ou sans trace, l'avis reste dans la boîte du membre.
    this.serveur.agir('notifier-rappel', '', { groupeId, envois }).catch(() => undefined);
    await this.k.ecrire([trace]).catch(() => undefined);
    return rappelIds;
  }

  /** La ligne des messages envoyés. */
  private trace(
    membres: readonly Destinataire[],
    groupeId: string | null,
    titre: string,
    texte: string,
    rappelIds: string[],
  ): OperationEcriture {
    const seul = membres.length === 1 ? membres[0]! : null;
    const data = champsTraceEnvoi({
      groupeId,
      type: 'activite',
      titre,
      texte,
      rappelIds,
      nb: membres.length,
      portee: seul ? 'individuel' : 'selection',
      cible: seul && { id: String(seul.id), nom: nomComplet(seul) },
      par: this.compte.uid,
      parNom: this.compte.nomTresorier(),
    });
    return creer('messagesEnvoyes', idAleatoire(), data);
  }
}
