/*
 * Sends proposed e-mail and phone changes for the member on display, and cancels those still
 * waiting. Proposals run through one promise queue, and a failed one leaves sauvegardes a function
 * that proposes it again. Pending changes are not stored after a send: they are derived from the
 * member's record and the current minute, so they appear once that record carries them. Sending
 * and cancelling share envoiCoord as their busy flag and report through sauvegardes.
 */
import { computed, inject, linkedSignal, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { AvisCourant } from '@commun/kit/avis';
import { effacerErreurChamp, marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import {
  type ChampContact,
  type ChangementEnAttente,
  affichageAttente,
  changementEnAttente,
} from '@commun/regles/personnes/coordonnees';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import type { SocleFiche } from './socle-fiche';

interface Propositions {
  email: { email: string };
  tel: { tel: string; indicatif: string };
}

interface SourcePropose {
  id: string | null;
  attente: ChangementEnAttente | null;
}

/** Les changements d'adresse et de numéro qu'un responsable propose, et qui attendent la personne. */
export class CoordonneesAttente {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);

  readonly erreurEmail = signal('');
  readonly envoiCoord = signal(false);
  readonly attenteEmail = computed(() => this.attente('email'));
  readonly attenteTel = computed(() => this.attente('tel'));
  readonly texteAttenteEmail = computed(() => this.texte(this.attenteEmail()));
  readonly texteAttenteTel = computed(() => this.texte(this.attenteTel()));

  /** Le dernier numéro proposé, même si la personne a répondu depuis. */
  readonly numeroPropose = linkedSignal<SourcePropose, string>({
    source: () => ({ id: this.s.qui.id(), attente: this.attenteTel() }),
    // The pending number wins. Once it is gone, the last one stays while the same member is shown
    // and falls back to empty for another: propose 77 on record A, let it be answered, and A still
    // gives 77 while B gives ''.
    computation: ({ id, attente }, avant) =>
      attente?.valeur ?? (avant?.source.id === id ? avant.value : ''),
  });

  /**
   * Tail of the queue; it starts resolved so the first proposal has something to chain on.
   */
  private file: Promise<unknown> = Promise.resolve();

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  /** Les propositions partent l'une après l'autre, dans l'ordre. */
  proposer<C extends keyof Propositions>(
    champ: C,
    donnees: Propositions[C],
    element: HTMLElement,
  ): void {
    const [compte, groupeId] = [this.s.compte(), this.s.e.groupeId()];
    if (!compte || !groupeId) return;
    // Built at the call, not when its turn comes, so a queued proposal keeps the member and group
    // it was made for.
    const envoi = { uid: compte.id, groupeId, ...donnees };
    const envoyer = async () => {
      // Celle d'avant, si elle a échoué, ne compte plus.
      this.reprendre(champ);
      if (await this.envoyerProposition(champ, envoi, element)) return;
      // A retry goes through proposer() again: it rereads the member and group, and joins the end
      // of the queue.
      const refaire = () => this.proposer(champ, donnees, element);
      this.s.sauvegardes.remettre(`attente/${champ}`, refaire);
    };
    this.file = this.s.sauvegardes.suivre(this.file.then(envoyer));
  }

  /** Le champ se corrige à nouveau : ce qui n'a pas pu être proposé ne le sera plus. */
  reprendre(champ: keyof Propositions): void {
    this.s.sauvegardes.reprendre(`attente/${champ}`);
  }

  demanderAnnulation(changement: ChangementEnAttente | null): void {
    if (!changement || this.envoiCoord()) return;
    const quoi = changement.champ === 'tel' ? 'Le numéro' : "L'adresse e-mail";
    this.s.confirmation.set({
      titre: 'Annuler la demande\u00a0?',
      texte: `${quoi} de ${this.prenom() || 'ce membre'} ne changera pas.`,
      bouton: 'Annuler la demande',
      retour: 'Retour',
      danger: true,
      // The change is captured here, so the one cancelled is the one named in the dialog, even if
      // another replaces it meanwhile.
      ok: () => this.annulerAttente(changement),
    });
  }

  private async annulerAttente({ id, champ }: ChangementEnAttente): Promise<void> {
    // Checked again because a proposal may have started while the confirmation was open.
    if (this.envoiCoord()) return;
    this.envoiCoord.set(true);
    try {
      await this.serveur.agir('coordonnees', 'annuler', { id });
      // Without this, numeroPropose would keep the cancelled number, since its computation retains
      // the last value for the same member.
      if (champ === 'tel') this.numeroPropose.set('');
      this.s.sauvegardes.dire('✓ Demande annulée');
    } catch (cause) {
      this.s.sauvegardes.dire(`⚠ ${texteErreurCompte(cause)}`);
    } finally {
      this.envoiCoord.set(false);
    }
  }

  /**
   * Resolves to false on a server failure instead of throwing, so the queue carries on with the
   * next proposal.
   */
  private async envoyerProposition(
    champ: keyof Propositions,
    envoi: { uid: string; groupeId: string } & Partial<Propositions['email'] & Propositions['tel']>,
    element: HTMLElement,
  ): Promise<boolean> {
    this.envoiCoord.set(true);
    this.s.sauvegardes.dire('Envoi de la demande…');
    effacerErreurChamp(element);
    if (champ === 'email') this.erreurEmail.set('');
    // Takes the contact values out, leaving uid and groupeId in qui; each action then receives
    // only its own fields.
    const { email = '', tel = '', indicatif = '', ...qui } = envoi;
    try {
      if (champ === 'email') {
        await this.serveur.agir('coordonnees', 'proposer-email', { ...qui, email });
      } else {
        await this.serveur.agir('coordonnees', 'proposer-tel', { ...qui, tel, indicatif });
      }
      this.s.sauvegardes.dire('✓ Demande envoyée');
      return true;
    } catch (cause) {
      const erreur = texteErreurCompte(cause);
      if (champ === 'email') this.erreurEmail.set(erreur);
      // The e-mail text is already in erreurEmail, so the field itself gets an empty message.
      marquerChampFaux(element, champ === 'email' ? '' : erreur);
      // La fiche est peut-être déjà refermée.
      this.avis.erreur(erreur);
      return false;
    } finally {
      this.envoiCoord.set(false);
    }
  }

  /** Relu à chaque minute : passée son échéance, la demande ne compte plus. */
  private attente(champ: ChampContact): ChangementEnAttente | null {
    // Reading minute() makes the computed signals that call this run again as time passes, even if
    // the record does not change.
    return changementEnAttente(this.s.compte(), champ, this.s.e.minute());
  }

  private texte(changement: ChangementEnAttente | null) {
    return changement && affichageAttente(changement, this.prenom(), this.s.e.minute());
  }

  private prenom(): string {
    // First word only: ' Marie Claire ' gives 'Marie'. A missing or blank name gives '', which the
    // confirmation text replaces with 'ce membre'.
    return (this.s.compte()?.prenom ?? '').trim().split(/\s+/)[0] ?? '';
  }
}
