import { computed, effect, inject, signal, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Ecoute } from '@commun/donnees/ecoutes';
import { type Champs, HEURE_SERVEUR } from '@commun/regles/documents';
import type { MessageBoite } from '@commun/regles/enregistrements';
import { messagesVisibles, titreMessage } from '@commun/regles/messages/boite';
import { pastilleNombre } from '@commun/regles/messages/messages-envoyes';
import { Plateforme } from '../../plateforme/plateforme';
import { Sons } from '../../plateforme/sons/sons';

/** L'envoi dont vient un message, lu une fois pour tous les messages qu'il a faits. */
export type EnvoiMessage = NonNullable<MessageBoite['envoi']> & {
  groupeNom?: string;
  logo?: string | null;
};

/** Un message tel que les pages le montrent. */
export type MessageMembre = MessageBoite & { lu: boolean; envoi: EnvoiMessage | null };

const EXTRAIT = 70;
const DUREE_ANNONCE_MS = 4000;

/** Les messages reçus, ce qui fut lu ici, et l'annonce de ceux qui arrivent. */
export class BoiteMembre {
  private readonly k = inject(ClientDonnees);
  private readonly avis = inject(Plateforme);
  private readonly sons = inject(Sons);
  private readonly liste: Ecoute<MessageBoite>;

  readonly envois = signal<ReadonlyMap<string, EnvoiMessage>>(new Map());
  readonly lusIci = signal<ReadonlySet<string>>(new Set());
  readonly vision = signal<{ id: string | null } | null>(null);

  /** Le plus récent d'abord, sans ceux qui ont expiré. */
  readonly messages = computed<MessageMembre[]>(() =>
    messagesVisibles(this.liste.docs()).map((message) => ({
      ...message,
      lu: message.lu === true || this.lusIci().has(message.id),
      envoi: this.envois().get(String(message.envoiId || '')) ?? null,
    })),
  );
  readonly nonLus = computed(() => this.messages().filter(({ lu }) => !lu).length);
  readonly pastille = computed(() => {
    const { docs, erreur } = this.liste;
    return pastilleNombre(this.nonLus(), !!docs() && !erreur());
  });

  private readonly demandes = new Set<string>();
  /** Les ids de la livraison d'avant ; `null` avant la première. */
  private connus: ReadonlySet<string> | null = null;

  constructor(liste: Ecoute<MessageBoite>) {
    this.liste = liste;
    effect(() => {
      const recus = this.liste.docs();
      // Une liste refusée est vide : à son retour, tout y semblerait nouveau.
      if (!recus || this.liste.erreur()) return;
      untracked(() => {
        this.lireEnvois(recus);
        this.annoncer(messagesVisibles(recus));
      });
    });
  }

  marquerLu(id: string): void {
    const message = untracked(this.messages).find((m) => m.id === id);
    if (!message || message.lu) return;
    this.lusIci.update((lus) => new Set(lus).add(id));
    const data = { lu: true, luLe: HEURE_SERVEUR };
    this.k
      .ecrire([{ collection: 'rappels', id, type: 'update', data }])
      // Il reste lu sur cet appareil.
      .catch(() => undefined);
  }

  toutMarquerLu(): void {
    for (const { id } of untracked(this.messages)) this.marquerLu(id);
  }

  private lireEnvois(messages: readonly MessageBoite[]): void {
    for (const message of messages) {
      const id = String(message.envoiId || '');
      if (!id || this.demandes.has(id)) continue;
      this.demandes.add(id);
      this.k
        .lire('rappelsEnvois', id)
        .then(({ exists, data }) => this.noterEnvoi(id, exists ? data : {}))
        // Le message se lit sans son image.
        .catch(() => undefined);
    }
  }

  private noterEnvoi(id: string, envoi: Champs): void {
    this.envois.update((envois) => new Map(envois).set(id, envoi));
  }

  /** Le plus récent des nouveaux, et lui seul. */
  private annoncer(messages: readonly MessageBoite[]): void {
    const avant = this.connus;
    this.connus = new Set(messages.map(({ id }) => id));
    const nouveau = avant && messages.find(({ id, lu }) => !lu && !avant.has(id));
    if (!nouveau) return;
    const texte = nouveau.texte ?? '';
    const extrait = texte.length > EXTRAIT ? `${texte.slice(0, EXTRAIT)}…` : texte;
    this.avis.montrerAvis(`${titreMessage(nouveau)} — ${extrait}`, DUREE_ANNONCE_MS);
    if (this.sons.actif()) this.sons.jouer('cristal');
  }
}
