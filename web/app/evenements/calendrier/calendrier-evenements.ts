import { Component, booleanAttribute, computed, input, output, signal } from '@angular/core';
import { Icone } from '@commun/kit/icone';
import type { Evenement } from '@commun/regles/enregistrements';
import { LIBELLES_ETAT_EVENEMENT } from '@commun/regles/evenements/evenements';
import {
  type CaseCalendrier,
  calendrierDuMois,
  evenementSuivant,
  moisDecale,
} from '@commun/regles/mois/calendrier';
import { jourEnToutesLettres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import {
  type EtatEvenement,
  MOIS_ABREGES,
  dateIso,
  dateLocale,
  etatEvenement,
} from '@commun/regles/mois/mois';
import { heureParJour } from '../../partage/horloges';

const JOURS_SEMAINE = 7;

/**
 * Les événements mois par mois, puis la liste de ceux du mois. Il ne lit que ses entrées, et suit la
 * largeur qu'on lui donne ; avec la classe `nu`, il n'a pas de cadre : son hôte en a déjà un.
 */
@Component({
  selector: 'w-calendrier-evenements',
  imports: [Icone],
  templateUrl: './calendrier-evenements.html',
  styleUrl: './calendrier-evenements.css',
})
export class CalendrierEvenements {
  readonly evenements = input.required<readonly Evenement[]>();
  /** Un jour libre se touche pour y créer un événement. */
  readonly peutCreer = input(false, { transform: booleanAttribute });

  /** L'id de l'événement à ouvrir. */
  readonly ouvrir = output<string>();
  /** Le jour où en créer un, AAAA-MM-JJ. */
  readonly creer = output<string>();

  private readonly heure = heureParJour();
  private readonly maintenant = computed(() => new Date(this.heure()));

  readonly annee = signal(this.maintenant().getFullYear());
  /** De 0 à 11. */
  readonly mois = signal(this.maintenant().getMonth());
  /** L'événement mis en avant par « À venir ». */
  readonly surligne = signal<string | null>(null);
  readonly message = signal('');

  readonly jours = ['Lun', 'Mar', 'Mer', 'Jeu', 'Ven', 'Sam', 'Dim'] as const;
  readonly grille = computed(() =>
    calendrierDuMois(this.annee(), this.mois(), this.evenements(), this.maintenant()),
  );
  protected readonly semaines = computed(() => {
    const { cases } = this.grille();
    return Array.from({ length: cases.length / JOURS_SEMAINE }, (_, i) =>
      cases.slice(i * JOURS_SEMAINE, (i + 1) * JOURS_SEMAINE),
    );
  });

  aller(annees: number, mois: number): void {
    this.montrer(moisDecale(this.annee(), this.mois(), annees, mois));
  }

  aujourdhui(): void {
    this.allerAu(dateIso(dateJuste()));
  }

  /** Le mois de ce jour, AAAA-MM-JJ. */
  allerAu(jour: string): void {
    const date = dateLocale(jour);
    this.montrer({ annee: date.getFullYear(), mois: date.getMonth() });
  }

  /** Passe d'un événement à venir au suivant, puis recommence. */
  aVenir(): void {
    const suivant = evenementSuivant(this.evenements(), this.surligne());
    if (!suivant) {
      this.message.set('Aucun événement à venir');
      return;
    }
    const date = dateLocale(suivant.date);
    this.montrer({ annee: date.getFullYear(), mois: date.getMonth() }, suivant.id);
  }

  cliquable(jour: CaseCalendrier): boolean {
    return !jour.hors && (jour.evts.length > 0 || this.peutCreer());
  }

  jour({ evts, iso }: CaseCalendrier): void {
    const [premier] = evts;
    if (premier) this.ouvrir.emit(premier.id);
    else if (this.peutCreer()) this.creer.emit(iso);
  }

  etat(evenement: Evenement): EtatEvenement {
    return etatEvenement(evenement, this.maintenant());
  }

  libelle(evenement: Evenement): string {
    return LIBELLES_ETAT_EVENEMENT[this.etat(evenement)];
  }

  titreJour({ date, evts }: CaseCalendrier): string {
    const verbe = evts.length ? "Voir l'événement du" : 'Ajouter un événement le';
    return `${verbe} ${this.quand(date)}`;
  }

  titreEvt(evenement: Evenement): string {
    const quand = this.quand(dateLocale(evenement.date));
    return `${evenement.nom ?? ''} — ${quand} · ${this.libelle(evenement)}`;
  }

  quand(date: Date): string {
    return jourEnToutesLettres(date);
  }

  /** « 12 déc. » */
  dateCourte(texte: string | undefined): string {
    const date = dateLocale(texte);
    return `${date.getDate()} ${MOIS_ABREGES[date.getMonth()]}`;
  }

  /** La touche ou le clic d'un événement n'ouvre pas aussi sa case. */
  protected ouvrirEvt(geste: Event, id: string): void {
    geste.stopPropagation();
    this.ouvrir.emit(id);
  }

  private montrer({ annee, mois }: { annee: number; mois: number }, surligne?: string): void {
    this.annee.set(annee);
    this.mois.set(mois);
    this.surligne.set(surligne ?? null);
    this.message.set('');
  }
}
