/*
 * Puts to the signed-in person, one at a time, the contact changes waiting on their record, and
 * sends the yes or no to the server. The live record feeds the pending list, the first change not
 * set aside becomes the open question, and its text, error and disabled state derive from signals.
 * An answer comes from the dialog or from a notification gesture, and both go through repondre.
 * When a send fails without a refusal, the change is kept as uncertain until the record shows the
 * outcome.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { AvisCourant } from '@commun/kit/avis';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import {
  type ChangementEnAttente,
  changementsEnAttente,
  jetonConfirmation,
  texteDemandeTitulaire,
  valeurActuelle,
} from '@commun/regles/personnes/coordonnees';
import { heureParMinute } from '../partage/horloges';
import { prendreGeste } from '../plateforme/geste-notification';

const REPONSES = {
  email: {
    oui: 'Adresse e-mail confirmée',
    non: "Votre adresse e-mail n'a pas changé",
  },
  tel: { oui: 'Numéro de téléphone confirmé', non: "Votre numéro n'a pas changé" },
} as const;

/**
 * Demande à la personne connectée si elle accepte l'adresse ou le numéro qu'un responsable propose pour
 * elle. Chaque espace en monte un, toujours là ; il ne montre rien quand rien n'attend.
 */
@Component({
  selector: 'w-confirmer-email',
  imports: [Fond, Icone, Modale],
  templateUrl: './confirmer-email.html',
  styleUrl: './confirmer-email.css',
})
export class ConfirmerEmail {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);
  private readonly heure = heureParMinute();

  /**
   * The role decides the collection: an admin session follows its document in admins, another role
   * the one in members, and no session gives no document.
   */
  private readonly fiche = this.k.ecouterDocSelon(() => {
    const session = this.k.session();
    if (!session) return null;
    return { collection: session.role === 'admin' ? 'admins' : 'members', id: session.uid };
  });
  /**
   * Compared by ids in order, so a minute tick or an unrelated edit of the record keeps the same
   * array and does not rerun what depends on it.
   */
  private readonly attentes = computed(() => changementsEnAttente(this.fiche(), this.heure()), {
    equal: (a, b) => a.map(({ id }) => id).join() === b.map(({ id }) => id).join(),
  });
  /** Remis à plus tard, ou dont la réponse n'est pas partie. */
  private readonly remises = signal<readonly string[]>([]);
  protected readonly ouverte = computed(
    () => this.attentes().find(({ id }) => !this.remises().includes(id)) ?? null,
  );
  protected readonly texte = computed(() => {
    const ouverte = this.ouverte();
    if (!ouverte) return null;
    return texteDemandeTitulaire(
      ouverte,
      valeurActuelle(this.fiche(), ouverte.champ),
      this.heure(),
    );
  });

  private readonly envoi = new ActionEnCours();
  protected readonly enCours = this.envoi.enCours;
  /** La réponse partie sans retour : la question reste, avec son erreur, jusqu'à ce que la fiche le dise. */
  private readonly incertaine = signal<ChangementEnAttente | null>(null);
  /**
   * The error belongs to the uncertain change alone: when another question is open the ids differ
   * and the text is empty.
   */
  protected readonly erreur = computed(() =>
    this.incertaine()?.id === this.ouverte()?.id ? this.envoi.erreur() : '',
  );
  protected readonly eteint = computed(() => this.enCours() || this.k.horsLigne());

  /** Le changement que le bouton de la notification vient de confirmer ; lu une fois. */
  private jeton: Promise<string> | null = null;

  constructor() {
    effect(() => {
      const attentes = this.attentes();
      // Untracked, so that signals read while the answer starts do not become triggers of this
      // effect.
      if (attentes.length) untracked(() => void this.repondreDuGeste(attentes));
    });
    // Settles an uncertain answer once no send is running and the change has left the pending
    // list: a record holding the proposed value means yes, another value means no.
    effect(() => {
      const [incertaine, fiche] = [this.incertaine(), this.fiche()];
      if (!incertaine || !fiche || this.enCours()) return;
      if (this.attentes().some(({ id }) => id === incertaine.id)) return;
      const { champ, valeur } = incertaine;
      this.incertaine.set(null);
      this.avis.succes(REPONSES[champ][valeurActuelle(fiche, champ) === valeur ? 'oui' : 'non']);
    });
  }

  protected plusTard(): void {
    const ouverte = this.ouverte();
    if (ouverte && !this.enCours()) this.remettre(ouverte.id);
  }

  protected async repondre(changement: ChangementEnAttente, oui: boolean): Promise<void> {
    const { id, champ } = changement;
    const fait = await this.envoi.faire(async () => {
      try {
        await this.serveur.agir('coordonnees', oui ? 'confirmer' : 'refuser', { id });
        this.incertaine.set(null);
      } catch (cause) {
        // A refusal is definite, so nothing stays uncertain. After another failure the server may
        // still have applied the answer.
        this.incertaine.set(aRefuse(cause) ? null : changement);
        throw cause;
      }
    }, 'Envoi impossible : réessayez');
    // Still uncertain: the question stays open with its error, and is neither announced nor set
    // aside.
    if (this.incertaine()) return;
    const erreur = this.envoi.erreur();
    if (fait) this.avis.succes(REPONSES[champ][oui ? 'oui' : 'non']);
    else if (erreur) this.avis.erreur(erreur);
    // Répondue, elle quitte la fiche ; en attendant la nouvelle, ne pas la reposer.
    if (fait || erreur) this.remettre(id);
  }

  private async repondreDuGeste(attentes: readonly ChangementEnAttente[]): Promise<void> {
    // The gesture is taken once; later runs of the effect await the same promise and compare its
    // token with their own list.
    this.jeton ??= prendreGeste().then((geste) => jetonConfirmation(geste));
    const jeton = await this.jeton;
    const confirme = attentes.find(({ id }) => id === jeton);
    // A change already answered or put off is not confirmed again when the list changes.
    if (confirme && !this.remises().includes(jeton)) await this.repondre(confirme, true);
  }

  private remettre(id: string): void {
    this.remises.update((ids) => [...ids, id]);
  }
}
