import { type Signal, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { dejaLa } from '@commun/donnees/listes-suivies';
import type { DonneesDe, Ecriture, NomCollection } from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { Groupe, Membre } from '@commun/regles/enregistrements';
import { autresResponsables } from '@commun/regles/messages/messages-auto';
import { TITRES_NOTIFICATION, type TypeNotification } from '@commun/regles/messages/modeles';
import { champsTraceEnvoi } from '@commun/regles/messages/trace-envoi';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { nomComplet } from '@commun/regles/personnes/noms';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import type { CompteGerant } from './compte-gerant';

const VIE_AVIS_MS = 30 * JOUR_MS;

type Destinataire = Pick<Membre, 'id' | 'prenom' | 'nom'>;

/** Écrit d'un seul lot par `ops` ; `alerter` les téléphones une fois ce lot passé. */
export interface AvisPret {
  ids: string[];
  ops: Ecriture[];
  alerter: () => void;
}

const creer = <C extends NomCollection>(collection: C, id: string, data: DonneesDe<C>) =>
  ({ collection, id, type: 'set', creer: true, data }) as Ecriture;

/** Prévient un membre, ou les autres responsables, de ce qui vient d'être fait. N'échoue jamais. */
export class AvisGroupe {
  private readonly k = inject(ClientDonnees);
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

  /** L'id de l'avis écrit, ou `null` : personne n'est prévenu de ce qu'il fait lui-même. */
  async aMembre(...avis: Parameters<AvisGroupe['pourMembre']>): Promise<string | null> {
    const [id = null] = await this.envoyer(this.pourMembre(...avis));
    return id;
  }

  /** `groupe` et ses `membres` : ceux d'où part l'avis, quand on a pu en ouvrir un autre depuis. */
  async auxResponsables(
    type: TypeNotification,
    texte: string,
    groupe = this.groupe(),
    membres: readonly Membre[] | undefined = this.membres(),
  ): Promise<void> {
    const autres = autresResponsables(dejaLa(membres), this.compte.uid);
    await this.envoyer(this.preparer(autres, type, texte, groupe));
  }

  /**
   * L'avis, à joindre au lot de ce qu'il annonce. `groupe` : celui d'où il part, quand on a pu en ouvrir un
   * autre depuis ; `id` : le sien, quand il se refait après une réponse perdue.
   */
  pourMembre(
    membre: Destinataire | null | undefined,
    type: TypeNotification,
    texte: string,
    groupe?: Groupe | null,
    id?: string,
  ): AvisPret {
    const prevenu = membre && String(membre.id) !== this.compte.uid ? [membre] : [];
    return this.preparer(prevenu, type, texte, groupe, id);
  }

  /** Les ids des avis écrits ; aucun quand ils sont refusés. */
  private async envoyer({ ids, ops, alerter }: AvisPret): Promise<string[]> {
    if (!ops.length) return [];
    try {
      await this.k.ecrire(ops);
    } catch {
      // Ce que l'avis annonce est déjà fait, et se lit dans les listes.
      return [];
    }
    alerter();
    return ids;
  }

  private preparer(
    membres: readonly Destinataire[],
    type: TypeNotification,
    texte: string,
    groupe = this.groupe(),
    premier = idAleatoire(),
  ): AvisPret {
    if (!membres.length || this.compte.lectureSeuleRole) {
      return { ids: [], ops: [], alerter: () => undefined };
    }
    const { id: groupeId = null, nom: groupeNom = '' } = groupe ?? {};
    const titre = TITRES_NOTIFICATION[type] ?? 'Wonsara';
    const ids = membres.map((_, rang) => (rang ? idAleatoire() : premier));
    const boites = membres.map((membre, rang) =>
      creer('rappels', ids[rang]!, {
        envoiId: null,
        membreId: String(membre.id),
        prenom: membre.prenom ?? '',
        titre,
        texte,
        type,
        creeLe: HEURE_SERVEUR,
        expireLe: { __ts: heureJuste() + VIE_AVIS_MS },
        groupeId,
        groupeNom,
      }),
    );
    const envois = membres.map(({ id }, rang) => ({
      membreId: String(id),
      rappelId: ids[rang]!,
      titre,
      corps: texte,
    }));
    return {
      ids,
      ops: [...boites, this.trace(membres, groupeId, titre, texte, ids)],
      alerter: () => {
        // Un avis refait après une coupure ne fait pas sonner deux fois les mêmes téléphones.
        const corps = { groupeId, envois, envoiId: ids[0] };
        // Sans alerte, l'avis reste dans la boîte du membre.
        this.k.appel('POST', '/.netlify/functions/notifier-rappel', corps).catch(() => undefined);
      },
    };
  }

  /** La ligne des messages envoyés. */
  private trace(
    membres: readonly Destinataire[],
    groupeId: string | null,
    titre: string,
    texte: string,
    rappelIds: string[],
  ): Ecriture {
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
    return creer('messagesEnvoyes', rappelIds[0]!, data);
  }
}
