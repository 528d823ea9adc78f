/*
 * Hands an account back to its owner by replacing its phone number with the one just proposed. The
 * offer depends on the server knowing the operation, on the rights of whoever is looking, and on a
 * number still pending in the shared `attente`. Asking only posts a question in the shared
 * `confirmation` signal; nothing is sent until its `ok` runs. The server call comes first, then
 * the pending number is cleared, which also withdraws the offer, and a notice carries the access
 * gesture for the account.
 */
import { computed, effect, inject, signal } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { AvisCourant } from '@commun/kit/avis';
import type { Membre } from '@commun/regles/enregistrements';
import { contactsNommes } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import {
  INDICATIF_DEFAUT,
  numeroComplet,
  telEtIndicatif,
} from '@commun/regles/personnes/telephone';
import type { CoordonneesAttente } from './coordonnees-attente';
import { PremierAcces } from './premier-acces';
import type { SocleFiche } from './socle-fiche';

/**
 * Un autre tient l'ancien numéro, et a pu entrer : ce n'est pas à lui d'accepter le nouveau. Un
 * administrateur rend le compte à la personne, par celui qu'il vient de proposer.
 */
export class RepriseNumero {
  private readonly s: SocleFiche;
  private readonly attente: CoordonneesAttente;
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);
  private readonly acces = new PremierAcces();

  /**
   * False until the server has answered yes, so the offer stays hidden in the meantime. Once true,
   * the effect stops asking.
   */
  private readonly serveurSait = signal(false);
  readonly possible = computed(() => {
    const { e, qui } = this.s;
    const permis = this.serveurSait() && e.estAdmin && qui.modifiable() && !qui.soi();
    return permis && !!this.attente.numeroPropose();
  });

  /**
   * Must run in an injection context, for `effect` here as for the `inject` calls of the fields.
   * The server is questioned only once a number is proposed.
   */
  constructor(socle: SocleFiche, attente: CoordonneesAttente) {
    this.s = socle;
    this.attente = attente;
    effect(() => {
      if (!attente.numeroPropose() || this.serveurSait()) return;
      socle.k.sait('reprendre-numero').then(
        (sait) => this.serveurSait.set(sait),
        // Sans réponse, le geste ne se propose pas.
        () => undefined,
      );
    });
  }

  demander(): void {
    const [compte, montre, groupeId] = [
      this.s.compte(),
      this.attente.numeroPropose(),
      this.s.e.groupeId(),
    ];
    if (!compte || !montre || !groupeId) return;
    const entete = { titre: `Rendre son compte à ${nomComplet(compte)} ?` };
    if (this.s.qui.adminCompte()) {
      this.s.confirmation.set({
        ...entete,
        texte:
          "Retirez-lui d'abord son rôle d'administrateur, puis touchez de nouveau « L'ancien numéro n'est pas à lui ».",
        bouton: 'Changer son profil',
        ok: () => Promise.resolve(this.s.cadre().editer('fi-profil')),
      });
      return;
    }
    this.s.confirmation.set({
      ...entete,
      texte:
        "Il choisira un nouveau mot de passe : l'ancien, ses appareils et ses liens vers d'autres groupes ne serviront plus, et son e-mail sera retiré. Ce numéro est-il bien à lui ?",
      montre,
      bouton: 'Rendre son compte',
      danger: true,
      // The account, group and number were read when the question was asked: what is sent is the
      // number shown in it, even if the proposal changes while it is open.
      ok: () => this.reprendre(compte, groupeId, montre),
    });
  }

  /** Le numéro lui-même, pas la demande : celui qui tient l'ancien a pu y répondre entre-temps. */
  private async reprendre(compte: Membre, groupeId: string, propose: string): Promise<void> {
    const numero = telEtIndicatif(propose, INDICATIF_DEFAUT);
    const nommes = contactsNommes(numero, numeroComplet(numero));
    // A local copy, never written from here: it only feeds the access gesture. The new number
    // comes after `compte` in the spread so that it replaces the old one.
    const rendu = { ...compte, ...numero, email: '', ...nommes, mdpProvisoire: true };
    const geste = this.acces.geste(rendu, 'lien');
    await this.serveur.agir('coordonnees', 'reprendre-numero', {
      uid: compte.id,
      groupeId,
      ...numero,
    });
    // Reached only if the server call succeeded. A failure rejects through `ok` and leaves the
    // proposed number in place, so the request can be made again.
    this.attente.numeroPropose.set('');
    this.avis.succes(`${nomComplet(compte)} entrera par ce numéro`, { geste });
  }
}
