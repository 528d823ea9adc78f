/*
 * Carries out what a manager can do to an account from the panel: change its profile, activate or
 * deactivate it, and answer a request for another monthly amount. Each method first checks that an
 * account is present and that the matching right is held, then prepares a question. The question
 * goes into the shared `confirmation` signal, with the action to run attached as `ok`. A member
 * still being created skips all this, since a profile change only updates the draft.
 */
import { inject } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import { formatMontant } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { type Profil, demandeMontantDe, partiDeLuiMeme } from '@commun/regles/personnes/membres';
import { mdpAuRetour } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import { changerEtatMembre, changerProfil, deciderDemandeMontant } from './actions-compte';
import { ChangementProfil } from './changement-profil';
import type { SocleFiche } from './socle-fiche';

/** Les actions sur le compte que propose la fiche ; `socle.confirmation` porte leurs questions. */
export class GestesCompte {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);
  private readonly profil = new ChangementProfil();

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  /** Un autre profil dans la liste du formulaire. */
  changerProfilFiche(evenement: Event): void {
    const choix = evenement.target as HTMLSelectElement;
    const profil = choix.value as Profil;
    // Nothing is saved yet for a new member, so the draft is enough and no question is asked.
    if (this.s.nouveau()) {
      this.s.noter({ profil });
      return;
    }
    const [compte, actuel, { e }] = [this.s.compte(), this.s.qui.profil(), this.s];
    if (!compte || !this.s.qui.profilModifiable()) return;
    // `reprendre` stands first so that it runs on every attempt. Picking the current profile again
    // does nothing, unless `reprendre` returns true, in which case the choice goes through.
    if (!this.s.sauvegardes.reprendre('profil') && profil === actuel) return;
    // La liste attend la réponse à la question.
    choix.value = actuel;
    // The list was just put back to the current profile; `ecrire` sets it to the chosen one when
    // the change is really written. `encore` compares ids, so an answer arriving after the panel
    // has moved to another account can be recognised.
    this.profil.choisir(compte, profil, {
      poser: (question) => this.demander(question),
      ecrire: () => {
        choix.value = profil;
        void this.s.sauvegardes.enregistrer('profil', changerProfil(e, compte, profil));
      },
      corriger: (champ) => this.s.cadre().editer(champ),
      encore: () => this.s.compte()?.id === compte.id,
    });
  }

  /** Réactive le membre (ou accepte son inscription), ou le désactive. */
  changerEtatCompte(reactiver: boolean): void {
    const compte = this.s.compte();
    if (!compte || !this.s.qui.peutChangerEtat()) return;
    // Prepared with the account as it is now, then handed to the question as its `ok`.
    const ok = changerEtatMembre(this.serveur, this.s.e, compte, reactiver);
    this.demander({
      ...(reactiver ? texteRetour(compte, this.s.qui.avecTours()) : texteDepart(compte)),
      ok,
    });
  }

  /** Répond au montant mensuel que demande le membre. */
  traiter(valider: boolean): void {
    const compte = this.s.compte();
    const demande = demandeMontantDe(compte);
    // Covers three cases at once: no account, no request waiting, or no right to answer it.
    if (!compte || !demande || !this.s.qui.peutTraiter()) return;
    const nom = nomComplet(compte);
    // The arrow matters: `map` also passes the index, which `formatMontant` must not receive as a
    // second argument. For a request from 20 to 30, a validation announces both amounts, whereas a
    // rejection quotes the amount stored on the account.
    const [ancien, nouveau] = [demande.ancien, demande.montant].map((m) => formatMontant(m));
    this.demander({
      titre: `${valider ? 'Valider' : 'Rejeter'} la demande de ${nom} ?`,
      texte: valider
        ? `Sa cotisation mensuelle passe de ${ancien} à ${nouveau}.`
        : `Sa cotisation mensuelle reste à ${formatMontant(compte.montant)}.`,
      bouton: valider ? 'Valider' : 'Rejeter',
      danger: !valider,
      ok: deciderDemandeMontant(this.s.e, compte, demande, valider),
    });
  }

  private demander(demande: DemandeConfirmation): void {
    // One signal holds the question, so a new one replaces whatever was there.
    this.s.confirmation.set(demande);
  }
}

/**
 * Marked as dangerous, unlike the texts for a return.
 */
const texteDepart = (membre: Membre) => ({
  titre: `Désactiver ${nomComplet(membre)} ?`,
  texte:
    "Il reste connecté mais ne voit plus son groupe qu'en lecture seule, avec un bandeau rouge : il pourra demander sa réactivation ou quitter le groupe. Il sort de la liste des membres ; ses cotisations restent.",
  bouton: 'Désactiver',
  danger: true,
});

/**
 * A pending registration is tested first, because accepting someone and reactivating someone share
 * the same action but not the same words.
 */
function texteRetour(membre: Membre, tontine: boolean) {
  const nom = nomComplet(membre);
  if (membre.adhesionAttente) {
    return {
      titre: `Accepter ${nom} ?`,
      texte:
        "Il s'est inscrit par le lien d'adhésion. Accepté, il pourra se connecter et entrera dans la liste des membres.",
      bouton: 'Accepter',
    };
  }
  // Only a member who left on their own gets the sentence about their password, whose ending
  // depends on the member and on `tontine`.
  const acces = partiDeLuiMeme(membre)
    ? `Il avait quitté le groupe : il retrouve ses identifiants ${mdpAuRetour(membre, tontine)}.`
    : 'Il retrouve son espace et revient dans la liste des membres.';
  return {
    titre: `Réactiver ${nom} ?`,
    texte: `${acces} Son historique reste intact ; les jours d'inactivité ne comptent pas dans son ancienneté.`,
    bouton: 'Réactiver',
  };
}
