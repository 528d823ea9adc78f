/*
 * Shows the invitation link of the open group and lets it be shared, copied, created, regenerated
 * or disabled. The state of the link (expiry, places, active or not) is derived from the group
 * held by `EspaceGestion`, while its address comes from a separate server call. An effect turns
 * group, link and activity into a key, and `lireLien` asks for the address when that key changes.
 * `creer` and `desactiver` both go through `agir`, and update the local address once the server
 * has answered. Sharing and copying do nothing as long as the address is empty.
 */
import { Component, computed, effect, inject, signal, untracked } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Boites } from '@commun/kit/boites';
import { copier } from '@commun/kit/copier';
import { Dialogues } from '@commun/kit/dialogues';
import { horloge } from '@commun/kit/horloge';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import {
  DUREES_LIEN,
  DUREE_DEFAUT,
  PLAFOND_MAX,
  dureeDuLien,
  dureeValide,
  echeanceTexte,
  libelleDuree,
  lienActif,
  messageInvitation,
  placesLien,
  plafondInscrits,
  tempsRestant,
} from '@commun/regles/acces/invitation';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { ouvrirAdresse } from '../partage/ouvrir-apres';
import { Plateforme } from '../plateforme/plateforme';
import { lienWhatsapp } from '@commun/regles/messages/lien-whatsapp';
import { Valeur } from '@commun/kit/directives/valeur';

/** Le lien d'invitation du groupe : ses places, son partage, et pour un administrateur sa vie. */
@Component({
  selector: 'w-carte-adhesion',
  imports: [Boites, Icone, LogoWhatsapp, Valeur],
  providers: [Dialogues],
  templateUrl: './carte-adhesion.html',
  styleUrl: './carte-adhesion.css',
})
export class CarteAdhesion {
  private readonly serveur = inject(FonctionsServeur);
  private readonly plateforme = inject(Plateforme);
  private readonly dialogues = inject(Dialogues);
  protected readonly g = inject(EspaceGestion);

  protected readonly durees = DUREES_LIEN;
  protected readonly placesMax = PLAFOND_MAX;

  /**
   * Read by `actif`, `restant` and `fin`, so that these follow the time even when the group itself
   * does not change.
   */
  private readonly maintenant = horloge(30_000);
  protected readonly ls = this.g.lectureSeule;
  private readonly miroir = computed(() => this.g.groupe()?.adhesion ?? null);
  /**
   * A missing or non-numeric expiry becomes 0, so the subtraction in `restant` never yields NaN.
   */
  private readonly expireMs = computed(() => Number(this.miroir()?.expireMs) || 0);
  protected readonly actif = computed(() => lienActif(this.miroir(), this.maintenant()));
  protected readonly restant = computed(() => tempsRestant(this.expireMs() - this.maintenant()));
  protected readonly fin = computed(() => echeanceTexte(this.expireMs(), this.maintenant()));
  protected readonly places = computed(() => placesLien(this.miroir()));
  /** Part des places prises, en pour cent. */
  protected readonly part = computed(() => {
    const { inscrits, plafond } = this.places();
    // 30 people out of 40 places give 75; 45 out of 40 stay at 100. A cap of 0 gives 0 instead of
    // a division by zero.
    return plafond > 0 ? Math.min(100, (inscrits / plafond) * 100) : 0;
  });

  /**
   * The address is kept with its group, so that after a change of group `lien` reads as empty
   * instead of showing the previous group's link.
   */
  private readonly adresse = signal<{ groupeId: string; lien: string } | null>(null);
  /** L'adresse du lien de ce groupe ; vide tant que le serveur ne l'a pas donnée. */
  protected readonly lien = computed(() => {
    const adresse = this.adresse();
    return adresse?.groupeId === this.g.groupeId() ? (adresse?.lien ?? '') : '';
  });
  private readonly action = new ActionEnCours((erreur) => this.plateforme.erreur(erreur));
  protected readonly occupe = this.action.enCours;
  /** Le nombre de places tel que tapé. */
  protected readonly places0 = signal('');
  protected readonly duree = signal(DUREE_DEFAUT);

  /** Le lien dont l'adresse a été demandée en dernier. */
  private cleLue = '';

  constructor() {
    // Ce qui court pour un groupe n'éteint pas les boutons du suivant.
    effect(() => {
      // Read only to make the effect depend on the group; the value is not used.
      this.g.groupeId();
      untracked(() => this.action.lacher());
    });
    effect(() => {
      const [groupeId, lien, actif] = [this.g.groupeId(), this.miroir(), this.actif()];
      // Group `g1` with link `L1` gives `g1|L1`; without `lienId`, the expiry tells one link from
      // the next. An inactive or absent link gives the empty key, which means there is nothing to
      // ask for.
      const cle = actif && lien ? `${groupeId}|${lien.lienId || lien.expireMs}` : '';
      // Without `untracked`, the signals that `lireLien` reads before its first `await` would
      // become dependencies of this effect.
      untracked(() => void this.lireLien(cle, groupeId));
    });
  }

  private async lireLien(cle: string, groupeId: string | null): Promise<void> {
    // The group can change without its link changing, for instance when someone joins: the same
    // key sends no second request, even while the first is still running.
    if (cle && cle === this.cleLue) return;
    // Clears the address when the link is gone or another one replaces it. With an empty `cleLue`,
    // as `creer` leaves it, the address just received stays visible while it is read again.
    if (!cle || this.cleLue) this.adresse.set(null);
    // Must be set before the `await`: the answer is compared with it to know whether it is still
    // wanted.
    this.cleLue = cle;
    if (!cle || !groupeId) return;
    try {
      const recu = await this.serveur.lire('adhesion', 'lien', { groupeId });
      const lien = (recu.actif && recu.lien) || '';
      // An answer that arrives after the key has moved on is dropped, otherwise it would overwrite
      // the address of the newer link.
      if (this.cleLue === cle) this.adresse.set({ groupeId, lien });
    } catch {
      // The failure of an older request must not erase the key or the address of the one that
      // followed.
      if (this.cleLue !== cle) return;
      // Redemandée au prochain changement du lien.
      this.cleLue = '';
      this.adresse.set(null);
    }
  }

  protected async creer(regenerer: boolean): Promise<void> {
    const groupeId = this.g.groupeId();
    if (!groupeId || this.occupe()) return;
    // Regenerating keeps the duration and the cap of the current link; the values of the form
    // count only for a first creation.
    const heures = regenerer ? dureeDuLien(this.miroir()) : dureeValide(this.duree());
    const places = regenerer ? this.places().plafond : plafondInscrits(this.places0());
    // The plural starts at two: "1 personne", then "2 personnes".
    const resume = `${libelleDuree(heures)}, ${places} personne${places > 1 ? 's' : ''} au plus`;
    const voulu =
      !regenerer ||
      (await this.dialogues.demander({
        titre: 'Régénérer le lien ?',
        texte: `Le lien actuel ne marchera plus, même pour ceux qui l'ont déjà reçu. Le nouveau lien : ${resume}.`,
        bouton: 'Régénérer',
      }));
    if (!voulu) return;
    await this.agir('Lien impossible à créer', async () => {
      const demande = { groupeId, heures, places };
      const { lien = '' } = await this.serveur.agir('adhesion', 'creer', demande);
      // The user may have changed group during the call; the new link then belongs to a group no
      // longer on screen and its address is not kept.
      if (this.g.groupeId() === groupeId) {
        this.adresse.set({ groupeId, lien });
        // Forgetting the key lets the next run of the effect read the new link, without clearing
        // the address set just above.
        this.cleLue = '';
      }
      return regenerer ? "Nouveau lien créé : l'ancien ne marche plus" : `Lien créé : ${resume}`;
    });
  }

  protected async desactiver(): Promise<void> {
    const groupeId = this.g.groupeId();
    if (!groupeId || this.occupe()) return;
    const voulu = await this.dialogues.demander({
      titre: 'Désactiver le lien ?',
      texte: "Plus personne ne pourra s'inscrire avec ce lien.",
      bouton: 'Désactiver',
      danger: true,
    });
    if (!voulu) return;
    await this.agir('Impossible de désactiver le lien', async () => {
      await this.serveur.agir('adhesion', 'desactiver', { groupeId });
      // Only the address of the disabled group is erased; one set meanwhile for another group
      // stays.
      this.adresse.update((adresse) => (adresse?.groupeId === groupeId ? null : adresse));
      return 'Lien désactivé';
    });
  }

  /** Une action à la fois ; elle rend la phrase de sa réussite. */
  private async agir(echec: string, action: () => Promise<string>): Promise<void> {
    await this.action.faire(async (encore) => {
      const fait = await action();
      // The success is announced only if `encore()` still holds once the server has answered.
      if (encore()) this.plateforme.succes(fait);
    }, echec);
  }

  private message(): string {
    return messageInvitation(this.g.groupe()?.nom, this.lien(), this.expireMs());
  }

  protected partager(): void {
    if (this.lien()) ouvrirAdresse(lienWhatsapp('', this.message()), 'fenetre');
  }

  protected async copier(): Promise<void> {
    if (!this.lien()) return;
    // The bare `copier` is the imported helper, not this method, which is reached through `this`.
    if (await copier(this.message())) this.plateforme.succes('Message et lien copiés');
    else this.plateforme.erreur('Copie impossible sur cet appareil');
  }
}
