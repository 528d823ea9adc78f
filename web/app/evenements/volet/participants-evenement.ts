/*
 * Shows who has paid for an event, member by member, and lets an administrator take a payment
 * back. The participants are derived from the event input and a member lookup, which is also
 * handed to the removal helper. That helper does the writing and reports in words; the component
 * passes them on through its message output for the parent to display. Which lines are unfolded is
 * local state, held by member id, so it outlives a refresh of the event.
 */
import { Component, computed, inject, input, output, signal } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { contributionsDe, formatMontant, formatNombre } from '@commun/regles/argent/montants';
import type { ContributionEvenement, Evenement } from '@commun/regles/enregistrements';
import {
  type Participant,
  participantsDe,
  tresorierDe,
} from '@commun/regles/evenements/participants';
import { jourEtMoisAbrege, dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { FocusArme } from '../../partage/focus-arme';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { chercherMembre } from './chercher-membre';
import { RetraitVersement } from './retrait-versement';

/** Ce que la fiche dit à la place de la liste. */
export interface MessageParticipants {
  texte: string;
  erreur: boolean;
}

/** Une ligne par membre qui a versé ; ouverte, elle montre ses versements. */
@Component({
  selector: 'w-participants-evenement',
  imports: [FocusArme, Icone],
  templateUrl: './participants-evenement.html',
  styleUrl: './participants-evenement.css',
})
export class ParticipantsEvenement {
  readonly evenement = input.required<Evenement>();
  // eslint-disable-next-line @angular-eslint/no-output-native -- aucun élément n'émet « message »
  readonly message = output<MessageParticipants>();

  protected readonly g = inject(EspaceGestion);
  protected readonly large = ecranLarge();
  private readonly membre = chercherMembre();
  /**
   * The callback runs later, when a removal succeeds or fails, and turns the two values into one
   * output event.
   */
  protected readonly retrait = new RetraitVersement(this.membre, (texte, erreur) =>
    this.message.emit({ texte, erreur }),
  );

  /**
   * Stricter than the management right used elsewhere on the page: it takes an administrator, in a
   * writable space.
   */
  protected readonly peutAnnuler = computed(() => this.g.estAdmin && !this.g.lectureSeule());
  protected readonly participants = computed(() => participantsDe(this.evenement(), this.membre));
  protected readonly ouverts = signal<ReadonlySet<string>>(new Set());

  protected readonly avecRepere = avecRepere;
  protected readonly nombre = formatNombre;
  protected readonly montant = formatMontant;
  protected readonly jourComplet = dateEnChiffres;

  protected basculer(membreId: string): void {
    this.ouverts.update((ouverts) => {
      // A signal compares by reference, so changing the existing set would go unnoticed; a copy is
      // returned instead. delete answers false when the id was not there, and the line is then
      // unfolded.
      const apres = new Set(ouverts);
      if (!apres.delete(membreId)) apres.add(membreId);
      return apres;
    });
  }

  protected annuler(versement: ContributionEvenement): void {
    if (!this.peutAnnuler()) return;
    void this.retrait.annuler(this.evenement(), versement, this.cle(versement));
  }

  /** Un versement ancien n'a pas d'id : sa place dans la liste en tient lieu. */
  protected cle(versement: ContributionEvenement): string {
    // indexOf compares objects by reference, so the payment must come from the current event's
    // list. The first one without an id gets 'place-0'.
    return versement.id ?? `place-${contributionsDe(this.evenement()).indexOf(versement)}`;
  }

  protected tresorier(versement: ContributionEvenement): string {
    return tresorierDe(versement, this.membre) || '—';
  }

  protected resume({ dernier, versePar, versements }: Participant): string {
    const debut = this.large() ? 'Dernière cotisation le' : 'Le';
    // An empty versePar adds nothing. With no recipient and three payments, what follows the date
    // is ' · 3 versements'; a single payment shows no count.
    const par = versePar && ` · versé à ${versePar}`;
    const nb = versements.length > 1 ? ` · ${versements.length} versements` : '';
    return `${debut} ${jourEtMoisAbrege(dernier.date ?? '')}${par}${nb}`;
  }
}
