/*
 * Decides what the member panel shows about WhatsApp: whether the block appears, its title, its
 * help sentence, whether its control is locked, and how the last access message went. It is all
 * derived by computed signals from the shared FicheMembre and the group's WhatsApp settings, so
 * nothing here is stored twice. An effect asks for the last sending when an account qualifies, and
 * the answer comes back through the same shared state.
 */
import { Component, computed, effect, inject, untracked } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import {
  LIBELLES_ENVOI_WA,
  accesWhatsappActif,
  recusOuRappelsWhatsapp,
} from '@commun/regles/messages/whatsapp';
import { dateHeureCourte, lireMoment } from '@commun/regles/mois/dates-fr';
import { FicheMembre } from './fiche-membre';

/** L'accord du membre pour WhatsApp, et l'envoi de son accès. Rien tant que le serveur n'envoie pas. */
@Component({
  selector: 'w-fiche-whatsapp',
  imports: [Icone, LogoWhatsapp],
  templateUrl: './fiche-whatsapp.html',
  styleUrl: './fiche-whatsapp.css',
})
export class FicheWhatsapp {
  protected readonly f = inject(FicheMembre);
  protected readonly wa = this.f.whatsapp;

  private readonly reglages = computed(() => this.f.e.groupe()?.whatsapp);
  /** Les reçus ou les rappels partent aussi par là. */
  private readonly waGroupe = computed(() => recusOuRappelsWhatsapp(this.reglages()));
  private readonly acces = computed(() => accesWhatsappActif(this.reglages()));
  /**
   * A member still being created does not count as lacking a number, since the number may be typed
   * in the same form.
   */
  private readonly sansNumero = computed(() => !this.f.nouveau() && !this.f.numWa());
  /**
   * When only access sending is active, the block stays hidden on one's own profile.
   */
  protected readonly visible = computed(() => this.waGroupe() || (this.acces() && !this.f.soi()));
  protected readonly titre = computed(() => {
    if (!this.waGroupe()) return 'Accès par WhatsApp';
    return this.f.soi()
      ? 'Recevoir mes reçus et rappels sur WhatsApp'
      : 'Reçus et rappels sur WhatsApp';
  });
  /**
   * After a STOP, other people stay locked out; the member can still reactivate, provided the two
   * earlier conditions allow it.
   */
  protected readonly bloque = computed(
    () => !this.wa.waModifiable() || this.sansNumero() || (this.wa.waStop() && !this.f.soi()),
  );
  /**
   * The order of the tests sets the priority: a STOP hides the missing number, which in turn hides
   * the explanations of what gets sent.
   */
  protected readonly aide = computed(() => {
    if (this.wa.waStop()) {
      return this.f.soi()
        ? 'Vous avez répondu STOP sur WhatsApp. Réactivez pour recevoir de nouveau vos messages.'
        : 'A répondu STOP sur WhatsApp : lui seul peut réactiver, depuis son profil.';
    }
    if (this.sansNumero()) return "Ajoutez d'abord un numéro de téléphone.";
    if (!this.waGroupe()) {
      return "Lien pour choisir son mot de passe, envoyé par Wonsara. Reçus et rappels : dans l'application.";
    }
    if (!this.f.nouveau()) {
      return 'Envoyés par Wonsara. Répondre «\u00a0STOP\u00a0» sur WhatsApp les arrête.';
    }
    return this.acces()
      ? 'Accès pour choisir son mot de passe, reçus et rappels, envoyés par Wonsara.'
      : 'Reçus et rappels, envoyés par Wonsara.';
  });

  /**
   * A status without a label is shown raw, and an unreadable date is simply left out of the
   * sentence. With status 'echec' and a message, `ko` is true, the icon is 'ban' and the message
   * follows the dash.
   */
  protected readonly dernier = computed(() => {
    const dernier = this.wa.waDernier();
    if (!dernier) return null;
    const { statut, message } = dernier;
    const le = lireMoment(dernier.le);
    const quand = le ? ` le ${dateHeureCourte(le.getTime())}` : '';
    return {
      ko: statut === 'echec' || statut === 'bloque',
      icone: ICONES[statut],
      lu: statut === 'lu',
      texte: `Dernier accès : ${LIBELLES_ENVOI_WA[statut] ?? statut}${quand}${message ? ` — ${message}` : ''}`,
    };
  });

  /**
   * Yields the id rather than the account, so a new account object with the same id does not rerun
   * the effect below.
   */
  private readonly aSuivre = computed(() =>
    this.wa.peutEnvoyerAcces() ? (this.f.compte()?.id ?? null) : null,
  );

  constructor() {
    effect(() => {
      const uid = this.aSuivre();
      // Untracked, otherwise signals read during loading would become dependencies and could start
      // the loading again.
      if (uid) untracked(() => void this.wa.chargerDernierAcces(uid));
    });
  }
}

const ICONES: Readonly<Record<string, 'coche' | 'coches' | 'ban' | undefined>> = {
  envoye: 'coche',
  remis: 'coches',
  lu: 'coches',
  echec: 'ban',
  bloque: 'ban',
};
