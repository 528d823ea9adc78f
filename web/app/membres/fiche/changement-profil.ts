/*
 * Takes a newly chosen profile through the right path: written at once, or confirmed first in a
 * question. Leaving the administrator role and rising to a responsibility go through separate
 * methods, and rising also depends on what the server can do. The calling screen lends the
 * callbacks that show the question, write directly or open a field, so the same logic serves
 * several screens. Nothing is written by a question until its `ok` runs.
 */
import { inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { AvisCourant } from '@commun/kit/avis';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import type { Membre } from '@commun/regles/enregistrements';
import { whatsappStoppe } from '@commun/regles/messages/whatsapp';
import { type Profil, libelleDuProfil, profilNormalise } from '@commun/regles/personnes/membres';
import {
  type Responsable,
  contactAConfirmer,
  contactsNommes,
  monte,
} from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';
import { telAffiche } from '@commun/regles/personnes/telephone';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import {
  changerProfil,
  nommerAdmin,
  retirerAdmin,
  texteNominationAdmin,
  texteRetraitAdmin,
} from './actions-compte';
import { PremierAcces } from './premier-acces';

/** Ce que l'écran d'où vient le choix prête à la question. */
export interface EcranDuChoix {
  poser: (question: DemandeConfirmation) => void;
  /** Aucune question ne se pose : le profil s'écrit aussitôt. */
  ecrire: () => void;
  /** Ouvre la fiche de la personne sur son numéro ou son adresse. */
  corriger: (champ: 'fi-tel' | 'fi-email') => void;
  /** La même personne est encore à l'écran. */
  encore: () => boolean;
}

/**
 * Covers only the three responsibilities, since a plain member is never the target of a nomination
 * question.
 */
const ROLES: Readonly<Record<Responsable, { titre: string; texte: string }>> = {
  superviseur: {
    titre: 'superviseur',
    texte: 'Il verra tous les comptes du groupe, sans rien y changer.',
  },
  tresorier: {
    titre: 'trésorier(e)',
    texte: "Il gérera l'argent, les membres et les messages du groupe.",
  },
  admin: {
    titre: 'administrateur',
    texte:
      'Il aura accès à tout : page Compte, mots de passe, profils, groupes, suppression du groupe.',
  },
};

/** Un autre profil choisi pour quelqu'un, sur sa fiche ou dans la liste des comptes. */
export class ChangementProfil {
  /**
   * These `inject` calls run while the object is being built, so it must be created inside an
   * injection context.
   */
  private readonly k = inject(ClientDonnees);
  private readonly e = inject(EspaceGestion);
  private readonly avis = inject(AvisCourant);
  private readonly acces = new PremierAcces();

  /**
   * The order of the tests matters: an administrator is handled first, whatever the new profile,
   * because leaving that role needs its own question. Next, a change that does not rise is written
   * at once, and what remains is a nomination.
   */
  choisir(membre: Membre, profil: Profil, ecran: EcranDuChoix): void {
    const actuel = profilNormalise(membre);
    if (actuel === 'admin') this.retirer(membre, profil, ecran);
    else if (!monte(actuel, profil, this.e.fonctions().tontine)) ecran.ecrire();
    else void this.nommer(membre, profil as Responsable, ecran);
  }

  private retirer(membre: Membre, profil: Profil, { poser }: EcranDuChoix): void {
    // Prepared once, before the question appears, so confirming again after a failure runs the
    // same prepared action.
    const retirer = retirerAdmin(this.e, membre, profil);
    const fait = `${nomComplet(membre)} : profil ${libelleDuProfil(profil)}`;
    const ok = async () => {
      await retirer();
      this.avis.succes(fait);
    };
    poser({ ...texteRetraitAdmin(membre, profil, this.e.fonctions().tontine), ok });
  }

  private async nommer(membre: Membre, profil: Responsable, ecran: EcranDuChoix): Promise<void> {
    const aNeuf = await this.k.sait('nommer-a-neuf');
    // The capability check is asynchronous; by the time it answers, the screen may show someone
    // else, and a question about the previous person must not open there.
    if (!ecran.encore()) return;
    // Without that server capability, a treasurer or supervisor is written with no question, but
    // an administrator is still confirmed, with the older text and no contact to verify.
    if (aNeuf) ecran.poser(this.question(membre, profil, ecran));
    else if (profil !== 'admin') ecran.ecrire();
    else {
      const ecrire = nommerAdmin(this.e, membre);
      const ok = async () => {
        await ecrire();
        this.avis.succes(`${nomComplet(membre)} est maintenant administrateur`);
      };
      ecran.poser({ ...texteNominationAdmin(membre), ok });
    }
  }

  /** Montre le numéro par où la personne entrera : celui qui la nomme dit qu'il est bien à elle. */
  private question(
    membre: Membre,
    profil: Responsable,
    ecran: EcranDuChoix,
    sansWhatsapp = false,
  ): DemandeConfirmation {
    const nom = nomComplet(membre);
    const { titre, texte } = ROLES[profil];
    const contact = contactAConfirmer(membre, profil, sansWhatsapp);
    const entete = { titre: `Nommer ${nom} ${titre} ?` };
    // With no contact to confirm there is nobody to nominate yet: the question keeps its title,
    // but its button leads to the field to fill in.
    if (!contact) return { ...entete, ...this.sansContact(membre, sansWhatsapp, ecran) };
    const parNumero = contact.champ === 'tel';
    // Built when the question is, not inside `ok`: a second confirmation after a lost reply reuses
    // it, and the journal line keeps its id.
    const ecrire =
      profil === 'admin'
        ? nommerAdmin(this.e, membre, contact.valeur)
        : changerProfil(this.e, membre, profil, contact.valeur);
    return {
      ...entete,
      texte: `${texte} Il choisira un nouveau mot de passe : l'ancien et ses appareils ne serviront plus. ${parNumero ? 'Ce numéro est-il' : 'Cette adresse est-elle'} bien à lui ?`,
      montre: parNumero ? telAffiche(membre, true) : contact.valeur,
      bouton: `Nommer ${titre}`,
      ...(parNumero && {
        autre: {
          nom: "Ce numéro n'a pas WhatsApp ?",
          // Replaces the question with the same one minus WhatsApp: the e-mail address is then
          // offered, or the request to add one. Nothing has been written at this point.
          choisir: () => ecran.poser(this.question(membre, profil, ecran, true)),
        },
      }),
      // The success notice comes after the write, so a rejected write reaches the caller without
      // any announcement.
      ok: async () => {
        await ecrire();
        // A treasurer confirmed by number gets the link; an administrator, or anyone confirmed by
        // e-mail, gets the sheet.
        const quoi = parNumero && profil !== 'admin' ? 'lien' : 'fiche';
        // `membre` dates from before the write. This copy carries the new profile and the
        // confirmed contact, so the notice's action does not wait for the updated record to come
        // back.
        const nomme = { ...membre, profil, ...contactsNommes(membre, contact.valeur) };
        this.avis.succes(`${nom} est maintenant ${titre}`, {
          geste: this.acces.geste(nomme, quoi),
        });
      },
    };
  }

  private sansContact(membre: Membre, sansWhatsapp: boolean, { corriger }: EcranDuChoix) {
    // A refusal counts only if there is a number to refuse on; with no number, the person is asked
    // for one instead.
    const stoppe = whatsappStoppe(membre.whatsapp) && !!membre.tel;
    const raison = sansWhatsapp
      ? "Sans WhatsApp, il entrera par son e-mail : ajoutez-le d'abord sur sa fiche."
      : stoppe
        ? "Il a refusé nos messages WhatsApp et entrera par son e-mail : ajoutez-le d'abord sur sa fiche."
        : "Il entrera par son numéro ou son e-mail : ajoutez d'abord l'un des deux sur sa fiche.";
    const parEmail = sansWhatsapp || stoppe;
    return {
      texte: raison,
      bouton: parEmail ? 'Ajouter son e-mail' : 'Ajouter son numéro',
      // `corriger` returns nothing while `ok` must give a promise. This button only opens the
      // field: the profile stays as it was.
      ok: () => Promise.resolve(corriger(parEmail ? 'fi-email' : 'fi-tel')),
    };
  }
}
