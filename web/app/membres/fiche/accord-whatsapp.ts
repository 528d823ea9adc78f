/*
 * Holds a member's WhatsApp agreement and the two ways of sending them their access: by the
 * server, or through the manager's own WhatsApp opened on a ready message. What may be changed or
 * sent is computed from the record state passed to the constructor. Sending by the server is
 * offered only after chargerWa has found it ready. What comes back about one member is written to
 * the signals only if that member is still the one shown.
 */
import { computed, inject, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { lienConnexion } from '@commun/regles/acces/acces';
import type { Retour } from '@commun/regles/actions';
import { lienWa } from '@commun/regles/messages/lien-whatsapp';
import { messageAcces } from '@commun/regles/messages/message-acces';
import {
  accesWhatsappActif,
  accordWhatsappDonne,
  accordWhatsappGestion,
  accordWhatsappProfil,
  whatsappStoppe,
} from '@commun/regles/messages/whatsapp';
import { premierAcces, premierMdp } from '@commun/regles/personnes/nomination';
import { numeroComplet, telAffiche } from '@commun/regles/personnes/telephone';
import { texteErreurCompte } from '@commun/regles/textes/erreurs';
import { ouvrirApres } from '../../partage/ouvrir-apres';
import type { MdpFiche } from './mdp-fiche';
import { adresseFiche, destinataireDe, PremierAcces } from './premier-acces';
import type { SocleFiche } from './socle-fiche';

export type DernierAcces = NonNullable<Retour<'whatsapp', 'etat-acces'>['dernier']>;

/** L'accord du membre pour WhatsApp, et les envois de son accès. */
export class AccordWhatsapp {
  private readonly s: SocleFiche;
  private readonly mdp: MdpFiche;
  private readonly serveur = inject(FonctionsServeur);
  private readonly acces = new PremierAcces();

  /** Le serveur peut envoyer lui-même. */
  readonly waPret = signal(false);
  private readonly envoi = new ActionEnCours();
  readonly waEnvoi = this.envoi.enCours;
  readonly waAvis = signal('');
  readonly waDernier = signal<DernierAcces | null>(null);
  /**
   * A record being created has no account yet, so its agreement is read from the draft.
   */
  readonly waAccord = computed(() =>
    this.s.nouveau() ? this.s.brouillon().wa : accordWhatsappDonne(this.s.compte()?.whatsapp),
  );
  /** Le membre a répondu STOP : lui seul peut revenir dessus. */
  readonly waStop = computed(() => !this.s.nouveau() && whatsappStoppe(this.s.compte()?.whatsapp));
  /**
   * The order matters: a new record can be changed at once, a missing, deleted or administrator
   * account cannot, and only then do the rights decide, by personal rights on one's own record and
   * management rights on another's.
   */
  readonly waModifiable = computed(() => {
    const { adminCompte, soi, persoModifiable, modifiable } = this.s.qui;
    if (this.s.nouveau()) return true;
    const compte = this.s.compte();
    if (!compte || compte.supprime || adminCompte()) return false;
    return soi() ? persoModifiable() : modifiable();
  });
  /** Le serveur peut envoyer son accès à ce membre, de la part de ce responsable. */
  readonly peutEnvoyerAcces = computed(() => {
    const [compte, { e, qui }] = [this.s.compte(), this.s];
    // Only an explicit false blocks here: an account without the actif field goes on to the next
    // checks.
    if (!compte || compte.supprime || compte.actif === false) return false;
    if (!this.waPret() || !accesWhatsappActif(e.groupe()?.whatsapp)) return false;
    if (!qui.gestion || qui.soi() || qui.adminCompte()) return false;
    // Agreement alone is not enough: a complete number is needed too. A manager who is not an
    // administrator must also pass gereCommeMembre.
    const joignable = this.waAccord() && !!numeroComplet(compte);
    return joignable && (e.estAdmin || qui.gereCommeMembre());
  });
  /** Ouvre WhatsApp avec de quoi se connecter, sans lien personnel. */
  readonly lienAccesWa = computed(() => {
    // Empty without an account or a complete number. The case 'fiche' gives the record's address;
    // the others give a message, which carries the group's password only for 'départ' and the
    // forgotten-password wording only for 'oubli'.
    const [compte, groupe] = [this.s.compte(), this.s.e.groupe()];
    const numero = numeroComplet(compte);
    if (!compte || !numero) return '';
    if (this.premier() === 'fiche') return adresseFiche(compte, groupe);
    const tel = telAffiche(compte, true);
    const base = adresseServeur() || location.origin;
    const quoi = this.premier() && premierMdp(compte, this.s.qui.avecTours());
    const message = messageAcces({
      prenom: compte.prenom,
      groupe: groupe?.nom,
      code: groupe?.code,
      tel,
      mdp: quoi === 'départ' ? this.mdp.mdpGroupe() : null,
      oubli: quoi === 'oubli',
      lien: lienConnexion(base, groupe?.code, tel),
    });
    return lienWa(numero, message);
  });
  /**
   * Declared after lienAccesWa, which reads it, without harm: a computed runs on its first read,
   * not when the field is created.
   */
  private readonly premier = computed(() => {
    const compte = this.s.compte();
    return compte ? premierAcces(compte, this.s.qui.avecTours()) : null;
  });

  /**
   * Field initialisers run before this body, so they may use s and mdp only inside callbacks
   * evaluated later. Reading them directly in an initialiser would find undefined.
   */
  constructor(socle: SocleFiche, mdp: MdpFiche) {
    this.s = socle;
    this.mdp = mdp;
  }

  async chargerWa(): Promise<void> {
    const groupeId = this.s.e.groupeId() ?? undefined;
    try {
      const { pret } = await this.serveur.lire('whatsapp', 'etat', { groupeId });
      // Anything but a strict true, a missing field included, counts as not ready.
      this.waPret.set(pret === true);
    } catch {
      // Sans réponse, le bloc ne se montre pas.
      this.waPret.set(false);
    }
  }

  basculerWa(): void {
    if (!this.waModifiable()) return;
    const accord = !this.waAccord();
    // On a new record the choice only goes into the draft; on an existing one it is saved at once,
    // in a form that depends on whether the member or a manager gives it.
    if (this.s.nouveau()) this.s.noter({ wa: accord });
    else {
      const whatsapp = this.s.qui.soi()
        ? accordWhatsappProfil(accord)
        : accordWhatsappGestion(accord);
      void this.s.enregistrer({ whatsapp });
    }
  }

  // ——— Envoyé par le serveur

  /** Envoie son accès à un membre ; n'échoue pas, dit ce qu'il en est. */
  async envoyerAcces(uid: string): Promise<{ ok: boolean; message: string }> {
    try {
      // A reply without ok counts as a failure, and one without a message gives an empty text.
      const { ok = false, message = '' } = await this.serveur.agir('whatsapp', 'acces', { uid });
      return { ok, message };
    } catch (cause) {
      return { ok: false, message: texteErreurCompte(cause) };
    }
  }

  async renvoyerAcces(): Promise<void> {
    const uid = this.s.compte()?.id;
    if (!uid) return;
    await this.envoi.faire(async () => {
      this.waAvis.set('');
      const { message } = await this.envoyerAcces(uid);
      // Another record may have been opened during the send: its notice must not receive this
      // member's result.
      if (this.s.compte()?.id !== uid) return;
      this.waAvis.set(message);
      await this.chargerDernierAcces(uid);
    });
  }

  async chargerDernierAcces(uid: string): Promise<void> {
    // A failed read gives the same null as a member with no earlier send.
    const { dernier = null } = await this.serveur
      .lire('whatsapp', 'etat-acces', { uid })
      .catch(() => ({ dernier: null }));
    if (this.s.compte()?.id === uid) this.waDernier.set(dernier);
  }

  // ——— Envoyé du WhatsApp du responsable

  /** « Envoyer sa fiche » : un lien personnel, tant que le membre n'a pas choisi son mot de passe. */
  async envoyerFicheWa(evenement: Event): Promise<void> {
    // The ordinary link is read before the wait, so the fallback stays that of the member clicked,
    // even if the record changes meanwhile.
    const [compte, sinon] = [this.s.compte(), this.lienAccesWa()];
    if (!compte || this.premier() !== 'lien') return;
    // Cancelled before any wait, otherwise the browser would already have followed the click. When
    // the case is not 'lien', the return above leaves the click its normal effect.
    evenement.preventDefault();
    const a = destinataireDe(compte);
    await this.envoi.faire(() =>
      // Sans lien personnel, le message ordinaire lui dit par où entrer.
      ouvrirApres('page', async (aller) =>
        aller(await this.acces.lienPersonnel(a).catch(() => sinon)),
      ),
    );
  }

  /** La même chose, pour le membre qui vient d'être créé. */
  async envoyerFicheCree(): Promise<void> {
    const cree = this.s.cree();
    if (!cree?.num) return;
    const { uid, nom, tel } = cree;
    await this.envoi.faire(async () => {
      // No ordinary message replaces the link here: the failure is caught and becomes a text on
      // the creation summary, so the action itself does not fail.
      try {
        await ouvrirApres('page', async (aller) =>
          aller(await this.acces.lienPersonnel({ uid, nom, prenom: nom, tel })),
        );
      } catch (cause) {
        // The advice follows what the new member has: with a starting password, hand it over;
        // without one, use the forgotten-password route.
        const suite = cree.mdp
          ? 'remettez-lui le mot de passe de départ ci-dessus.'
          : 'il touche « Mot de passe oublié » à la connexion.';
        const lienKo = `Le lien personnel n'a pas pu être créé (${texteErreurCompte(cause)}) : ${suite}`;
        // If another member has been created since, the summary is returned unchanged.
        this.s.cree.update((actuel) => (actuel?.uid === uid ? { ...actuel, lienKo } : actuel));
      }
    });
  }
}
