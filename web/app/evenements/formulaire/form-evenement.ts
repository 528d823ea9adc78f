/*
 * Creates an event or edits an existing one, poster included. The draft follows the live event
 * from the group's list, the signal form validates that draft, and a valid submission goes through
 * enregistrer, which branches to modifier or creer. The event is written first and its poster
 * after, so a lost poster changes the message without undoing the event. The result is stored in
 * fin before the sheet is told to close, and any failure of the event write leaves the sheet open
 * with its input.
 */
import { Component, computed, inject, input, output, viewChild } from '@angular/core';
import {
  MAX_LENGTH,
  metadata,
  FormField,
  FormRoot,
  form,
  required,
  validate,
} from '@angular/forms/signals';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { Montant } from '@commun/kit/directives/montant';
import { montrerErreurs } from '@commun/kit/formulaire';
import { LONGUEUR_NOM } from '@commun/regles/textes/longueurs';
import { Icone } from '@commun/kit/icone';
import { Volet } from '@commun/kit/volet';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { Evenement } from '@commun/regles/enregistrements';
import { expirationAffiche } from '@commun/regles/evenements/affiches';
import { erreurAnneeEvenement } from '@commun/regles/evenements/echeances';
import {
  annoncePrevue,
  erreurEvenement,
  nouvelEvenement,
} from '@commun/regles/evenements/evenements';
import { reglesRappelAuto, texteRappelAuto } from '@commun/regles/messages/rappels-auto';
import { jourEnToutesLettres, dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateIso, joursAvant } from '@commun/regles/mois/mois';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { suivreVolet } from '../../guide/guide-tuvo';
import { AfficheEvenement } from './affiche-evenement';
import { BrouillonEvenement } from './brouillon-evenement';

/** Ce qui vient d'être enregistré, et ce qu'il faut en dire. */
export interface EvenementEnregistre {
  id: string;
  date: string;
  dit: string;
  /** Déjà annoncé, il a changé de date : les membres ont encore l'ancienne. */
  reporte: boolean;
}

const JOUR = /^\d{4}-\d{2}-\d{2}$/;
const AFFICHE_PERDUE = "— l'affiche n'a pas pu être enregistrée : réessayez par « Modifier »";
const ANNONCE_PREVUE =
  '— annonce aux membres dans 10 min (page Événements : envoyer maintenant ou modifier)';
const REFUS = {
  'permission-denied': 'Action refusée : vos droits ne le permettent pas',
  autre: 'Enregistrement impossible',
};

/**
 * Créer un événement, ou en modifier un ; `ferme` porte ce qui fut enregistré, `null` si rien ne l'est.
 *
 *   <w-form-evenement [edition]="evenement" retour="Événement" (ferme)="fin($event)" />
 */
@Component({
  selector: 'w-form-evenement',
  imports: [FormField, FormRoot, Icone, Montant, Volet],
  templateUrl: './form-evenement.html',
  styleUrl: './form-evenement.css',
})
export class FormEvenement {
  /** L'événement à modifier, tel qu'il était à l'ouverture ; rien : un nouveau. */
  readonly edition = input<Evenement | null>(null);
  /** Le jour proposé pour un nouvel événement, AAAA-MM-JJ. */
  readonly dateInitiale = input<string | null>(null);
  readonly retour = input('Événements');
  readonly ferme = output<EvenementEnregistre | null>();

  protected readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly volet = viewChild.required(Volet);
  /**
   * AfficheEvenement calls inject() itself, so it has to be built in an injection context such as
   * this field initializer. A new event has no id, hence no current poster.
   */
  protected readonly affiche = new AfficheEvenement(computed(() => this.edition()?.id));
  protected readonly envoi = new ActionEnCours();
  protected fin: EvenementEnregistre | null = null;
  /** La date qu'elle a envoyée : sans réponse, elle a pu arriver, et le second essai n'a plus rien à changer. */
  private dateEnvoyee: string | undefined;

  /** L'événement tel qu'il est maintenant : un autre le change, ou son annonce part, pendant qu'on le modifie. */
  private readonly vivant = computed(() => {
    // The list wins over the copy received at opening. That copy serves when the list is not
    // loaded or no longer holds the event; for a new event the result is null.
    const edition = this.edition();
    const connus = this.g.listes.evenements.docs();
    return edition && (connus?.find(({ id }) => id === edition.id) ?? edition);
  });
  private readonly jourPropose = computed(() => {
    const propose = this.dateInitiale() ?? '';
    // A missing or differently shaped value gives way to dateIso().
    return JOUR.test(propose) ? propose : dateIso();
  });
  /**
   * Passed as a function so that the draft tracks the live event. It must be declared before f,
   * which takes its saisie signal as the form's model.
   */
  protected readonly brouillon = new BrouillonEvenement(
    () => this.vivant() ?? { date: this.jourPropose() },
  );
  protected readonly f = form(
    this.brouillon.saisie,
    (champ) => {
      // Un nom ancien, plus long, n'empêche pas d'enregistrer le reste.
      metadata(champ.nom, MAX_LENGTH, () => LONGUEUR_NOM);
      // A name made only of spaces counts as empty, which a plain required rule would let through.
      validate(champ.nom, ({ value }) =>
        value().trim() ? null : { kind: 'vide', message: "Donnez un nom à l'événement." },
      );
      required(champ.date, { message: "Choisissez la date de l'événement." });
      validate(champ.date, ({ value }) => {
        const erreur = erreurAnneeEvenement(value());
        return erreur ? { kind: 'annee', message: `${erreur}.` } : null;
      });
      // Reads the name and the date too, so it runs again when either changes. It stays quiet
      // while one of them has its own error; erreurEvenement receives all three, and the same
      // fault could otherwise show under the limit field.
      validate(champ.limite, ({ value, valueOf }) => {
        const [nom, date] = [valueOf(champ.nom), valueOf(champ.date)];
        if (!nom.trim() || !date || erreurAnneeEvenement(date)) return null;
        const erreur = erreurEvenement({ nom, date, dateLimite: value() });
        return erreur ? { kind: 'limite', message: `${erreur}.` } : null;
      });
    },
    {
      submission: {
        action: () => this.enregistrer(),
        onInvalid: (f) => {
          // A message left by an earlier send would no longer match the field errors now shown.
          this.envoi.erreur.set('');
          montrerErreurs(f);
        },
      },
    },
  );

  protected readonly titre = computed(() =>
    this.edition() ? "Modifier l'événement" : 'Créer un événement',
  );
  protected readonly annoncePrevue = computed(() => annoncePrevue(this.vivant() ?? {}));
  /**
   * True only if the announcement was still planned when the form opened and has been sent since.
   * An event announced before opening does not count.
   */
  protected readonly annoncePartie = computed(
    () => annoncePrevue(this.edition() ?? {}) && this.vivant()?.annonce?.statut === 'envoyee',
  );
  protected readonly regleRappels = computed(() => {
    const { evenement } = reglesRappelAuto(this.g.groupe());
    return evenement.actif
      ? `Rappels ${texteRappelAuto(evenement)} : le montant restant à qui n'a pas tout versé (jusqu'à la date limite), la date aux autres, et la veille pour tous.`
      : "Les rappels d'événements du groupe sont coupés (Messages › Automatique › Événement).";
  });
  protected readonly finAffiche = computed(() =>
    jourEnToutesLettres(new Date(expirationAffiche({ date: this.brouillon.saisie().date }))),
  );

  constructor() {
    suivreVolet(() => 'v-evenement');
  }

  protected async choisirAffiche({ target }: Event): Promise<void> {
    // Cleared before the wait, so an old message does not linger while the image is reduced. The
    // second call sets the reason for refusal, or an empty string when there is none.
    this.envoi.erreur.set('');
    this.envoi.erreur.set(await this.affiche.choisir(target as HTMLInputElement));
  }

  /** Appelé une fois les règles passées ; pendant qu'il court, un second envoi ne fait rien. */
  private async enregistrer(): Promise<void> {
    // An edited event stays in its own group, even if another group is current.
    const groupeId = this.edition()?.groupeId ?? this.g.groupeId();
    const refus = this.refus();
    this.envoi.erreur.set(refus);
    if (refus || !groupeId) return;
    const edition = this.edition();
    await this.envoi.faire(async () => {
      // If either call throws, fin is not replaced and the sheet is not closed. The order matters:
      // fin has to be filled by the time closing is handled.
      this.fin = edition ? await this.modifier(edition, groupeId) : await this.creer(groupeId);
      this.volet().fermer();
    }, REFUS);
  }

  /**
   * An empty string means the save may go ahead.
   */
  private refus(): string {
    if (!this.g.estGestion) return "Action réservée à l'administrateur";
    return this.g.lectureSeule() ? this.g.texteLectureSeule() : '';
  }

  private async modifier(
    { id, date: avant }: Evenement,
    groupeId: string,
  ): Promise<EvenementEnregistre> {
    const { nom, date } = this.brouillon.champs();
    const data = this.brouillon.changements();
    // Say the date goes from 2026-03-31 to 2026-04-18 and the answer is lost. If the list already
    // shows the 18th, the retry finds no date change; keeping the date sent before still lets
    // reporte be true.
    this.dateEnvoyee = data.date ?? this.dateEnvoyee;
    const annonce = this.vivant()?.annonce?.statut === 'envoyee';
    // Needs three things: the announcement has gone out, the saved date is one sent from this
    // form, and that day is not past. A date moved by someone else alone does not count.
    const reporte = annonce && date === this.dateEnvoyee && joursAvant({ date }) >= 0;
    const changes = Object.keys(data).length > 0;
    // A poster change alone still earns a journal line, without an update of the event. With no
    // change at all, nothing is written here.
    if (changes || this.affiche.changee())
      await this.argent.ecrire([
        ...(changes ? [{ collection: 'evenements', id, type: 'update', data } as const] : []),
        ...this.g.ligneJournal('modification', `Événement « ${nom} » modifié`, { groupeId }),
      ]);
    // Called even when the poster was not touched: if the event's date differs from the one at
    // opening, an existing poster is stored again with the new date. A failure comes back as false
    // and does not throw.
    const affichee = await this.affiche.enregistrer(groupeId, id, date, avant);
    const dit = `Événement modifié${affichee ? '' : ` ${AFFICHE_PERDUE}`}`;
    return { id, date, dit, reporte };
  }

  private async creer(groupeId: string): Promise<EvenementEnregistre> {
    // rappels is set apart because nouvelEvenement is given the other fields only; it is added
    // back to the document below.
    const { rappels, ...saisie } = this.brouillon.champs();
    const { nom, date, ...reste } = saisie;
    const texte = `Événement « ${nom} » créé (${dateEnChiffres(date)})`;
    // Filled inside the callback, then needed after the write for the poster and the returned
    // result.
    let id = '';
    await this.argent.creerSaisie(
      `evenements/${groupeId}`,
      { nom, date, ...reste, rappels },
      (nouvelId) => {
        id = nouvelId();
        const data = { ...nouvelEvenement(groupeId, saisie), rappels, createdAt: HEURE_SERVEUR };
        return [
          { collection: 'evenements', id, type: 'set', creer: true, data },
          ...this.g.ligneJournal('ajout', texte, { groupeId }),
        ];
      },
    );
    const affichee = await this.affiche.enregistrer(groupeId, id, date);
    // Un jour déjà passé ne s'annonce plus.
    const suite = joursAvant({ date }) < 0 ? '' : ANNONCE_PREVUE;
    // A lost poster takes the place of the announcement notice. For a past day with the poster
    // saved, suite is empty and trim removes the space left behind, giving « Événement créé ».
    const dit = `Événement créé ${affichee ? suite : AFFICHE_PERDUE}`.trim();
    return { id, date, dit, reporte: false };
  }
}
