import { inject } from '@angular/core';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import { formatMontant } from '@commun/regles/argent/montants';
import type { Membre } from '@commun/regles/enregistrements';
import { type Profil, demandeMontantDe, partiDeLuiMeme } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import {
  changerEtatMembre,
  changerProfil,
  deciderDemandeMontant,
  nommerAdmin,
  retirerAdmin,
  texteNominationAdmin,
  texteNominationTresorier,
  texteRetraitAdmin,
} from './actions-compte';
import type { SocleFiche } from './socle-fiche';

/** Les actions sur le compte que propose la fiche ; `socle.confirmation` porte leurs questions. */
export class GestesCompte {
  private readonly s: SocleFiche;
  private readonly serveur = inject(FonctionsServeur);

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  /** Un autre profil dans la liste du formulaire. */
  changerProfilFiche(evenement: Event): void {
    const choix = evenement.target as HTMLSelectElement;
    const profil = choix.value as Profil;
    if (this.s.nouveau()) {
      this.s.noter({ profil });
      return;
    }
    const [compte, actuel, { e }] = [this.s.compte(), this.s.qui.profil(), this.s];
    if (!compte || !this.s.qui.profilModifiable()) return;
    if (!this.s.sauvegardes.reprendre('profil') && profil === actuel) return;
    // Nommer un responsable, ou retirer un administrateur, se confirme : la liste attend la réponse.
    if (profil === 'admin') {
      choix.value = actuel;
      this.demander({ ...texteNominationAdmin(e, compte), ok: nommerAdmin(e, compte) });
    } else if (actuel === 'admin') {
      choix.value = actuel;
      const ok = retirerAdmin(e, compte, profil);
      this.demander({ ...texteRetraitAdmin(compte, profil), ok });
    } else if (profil === 'tresorier') {
      choix.value = actuel;
      const ok = changerProfil(e, compte, profil);
      this.demander({ ...texteNominationTresorier(compte), ok });
    } else {
      void this.s.sauvegardes.enregistrer('profil', changerProfil(e, compte, profil));
    }
  }

  /** Réactive le membre (ou accepte son inscription), ou le désactive. */
  changerEtatCompte(reactiver: boolean): void {
    const compte = this.s.compte();
    if (!compte || !this.s.qui.peutChangerEtat()) return;
    const ok = changerEtatMembre(this.serveur, this.s.e, compte, reactiver);
    this.demander({ ...(reactiver ? texteRetour(compte) : texteDepart(compte)), ok });
  }

  /** Répond au montant mensuel que demande le membre. */
  traiter(valider: boolean): void {
    const compte = this.s.compte();
    const demande = demandeMontantDe(compte);
    if (!compte || !demande || !this.s.qui.peutTraiter()) return;
    const nom = nomComplet(compte);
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
    this.s.confirmation.set(demande);
  }
}

const texteDepart = (membre: Membre) => ({
  titre: `Désactiver ${nomComplet(membre)} ?`,
  texte:
    "Il reste connecté mais ne voit plus son groupe qu'en lecture seule, avec un bandeau rouge : il pourra demander sa réactivation ou quitter le groupe. Il sort de la liste des membres ; ses cotisations restent.",
  bouton: 'Désactiver',
  danger: true,
});

function texteRetour(membre: Membre) {
  const nom = nomComplet(membre);
  if (membre.adhesionAttente) {
    return {
      titre: `Accepter ${nom} ?`,
      texte:
        "Il s'est inscrit par le lien d'adhésion. Accepté, il pourra se connecter et entrera dans la liste des membres.",
      bouton: 'Accepter',
    };
  }
  const acces = partiDeLuiMeme(membre)
    ? 'Il avait quitté le groupe : il retrouve ses identifiants avec le mot de passe par défaut du groupe (à changer à sa connexion).'
    : 'Il retrouve son espace et revient dans la liste des membres.';
  return {
    titre: `Réactiver ${nom} ?`,
    texte: `${acces} Son historique reste intact ; les jours d'inactivité ne comptent pas dans son ancienneté.`,
    bouton: 'Réactiver',
  };
}
