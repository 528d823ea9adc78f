import { Component, computed, inject } from '@angular/core';
import { compteEncoreOuvert } from '@commun/donnees/ce-compte';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import type { Membre } from '@commun/regles/enregistrements';
import {
  aideSansAlerte,
  bilanNotification,
  bilanSansAlerte,
  journalNotification,
  porteeNotification,
  questionNotification,
} from '@commun/regles/messages/notification';
import { nomComplet } from '@commun/regles/personnes/noms';
import { pluriel } from '@commun/regles/textes/pluriel';
import { ErreurFonctionRappel } from '../envoi-rappels';
import { type Avancee, NotificationsEnCours } from '../notifications-en-cours';
import { type NoteEnvoi, ServiceRappels } from './service-rappels';

const ECHEC = {
  'permission-denied': "Accès refusé : votre compte n'a pas le droit de faire cette modification",
  autre: 'Serveur de notifications indisponible',
};

/** Qui sera alerté, et le bouton qui envoie à tous les membres cochés. */
@Component({
  selector: 'w-wa-notification',
  imports: [Icone],
  templateUrl: './wa-notification.html',
  styleUrl: './wa-notification.css',
})
export class WaNotification {
  protected readonly c = inject(ServiceRappels);
  private readonly dialogues = inject(Dialogues);

  private readonly departs = inject(NotificationsEnCours);
  private readonly encoreOuvert = compteEncoreOuvert();

  /** Où en est celle qui part, même lancée avant de quitter cette page. */
  protected readonly envoi = computed(() => this.departs.du(this.c.e.groupeId()));
  protected readonly coches = this.c.coches;
  protected readonly notifiables = computed(() =>
    this.coches().filter(({ id }) => this.c.appareils().has(String(id))),
  );
  /** Ceux dont le téléphone ne sonnera pas ; aucun tant qu'on ne sait pas qui a activé les alertes. */
  protected readonly horsApp = computed(() =>
    this.c.appareilsConnus() ? this.coches().length - this.notifiables().length : 0,
  );
  protected readonly aide = computed(() => aideSansAlerte(this.horsApp(), this.c.imagePermise()));
  protected readonly bouton = computed(() => {
    if (this.envoi()) return 'Envoi…';
    if (this.c.obstacle()) return this.c.obstacle();
    const nb = this.coches().length;
    return nb ? `Notifier ${pluriel(nb, 'membre')}` : 'Cochez au moins un membre';
  });

  async notifier(): Promise<void> {
    if (this.c.bloque() || this.c.obstacle() || this.envoi()) return;
    const groupeId = this.c.e.groupeId();
    const membres = this.coches();
    const destinataires = this.c.destinataires().length;
    if (!membres.length) return this.dialogues.dire('Cochez au moins un membre', true);
    const { titre, texte } = questionNotification({
      coches: membres.length,
      sansAlerte: this.horsApp(),
      image: !!this.c.imageActive(),
      evenement: this.c.imagePermise(),
    });
    const oui = await this.dialogues.demander({ titre, texte, bouton: 'Notifier' });
    // Pendant la question, l'événement a pu être annulé.
    if (!oui || this.c.obstacle() || this.envoi()) return;
    // Un autre groupe a pu s'ouvrir dessous : ces membres ne sont pas les siens.
    if (!groupeId || groupeId !== this.c.e.groupeId()) return;
    await this.departs.suivre(groupeId, (noter) => this.envoyer(membres, destinataires, noter));
  }

  private async envoyer(
    membres: readonly Membre[],
    destinataires: number,
    progres: (avancee: Avancee) => void,
  ): Promise<void> {
    const nb = membres.length;
    try {
      const noter = this.preparerNote(destinataires);
      const { notifies, echecs } = await this.c.notifier(membres, noter, progres);
      this.dire(bilanNotification(nb, notifies, echecs));
    } catch (cause) {
      const depose = cause instanceof ErreurFonctionRappel;
      this.dire(depose ? bilanSansAlerte(nb) : texteErreurAppel(cause, ECHEC), true);
    }
  }

  /** L'envoi dure : un autre compte a pu s'ouvrir, que son issue ne regarde pas. */
  private dire(...avis: Parameters<Dialogues['dire']>): void {
    if (this.encoreOuvert()) this.dialogues.dire(...avis);
  }

  /** Le choix se lit maintenant : il peut changer pendant l'envoi. */
  private preparerNote(destinataires: number): (membres: readonly Membre[]) => NoteEnvoi {
    const [titre, texte, destNom] = [this.c.modeleNom(), this.c.texte(), this.c.destNom()];
    return (membres) => {
      const nb = membres.length;
      const portee = porteeNotification(nb, destinataires);
      const groupe = portee === 'groupe' ? destNom : '';
      const seul = nb === 1 ? membres[0]! : null;
      const cible = seul && { id: String(seul.id), nom: nomComplet(seul) };
      const ligne = (alertes: number | null) => journalNotification(titre, nb, alertes, groupe);
      return { titre, texte, nb, portee, cible, ligne };
    };
  }
}
