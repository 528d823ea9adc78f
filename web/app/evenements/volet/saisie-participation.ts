/*
 * Holds the state of the form that records a member's payment for an event, and carries that
 * payment through to storage. Typing or choosing a member fills the working signal behind the
 * form; submitting passes through one refusal rule, then through the write, which adds the payment
 * to the event together with a journal entry. The progress object comes from the owner, so a
 * deletion and a payment share one busy state and one error. Whatever the write needs is read
 * before the first wait, because the person may go on typing or leave meanwhile.
 */
import {
  DestroyRef,
  type Signal,
  computed,
  effect,
  inject,
  signal,
  untracked,
} from '@angular/core';
import { form, min, validate } from '@angular/forms/signals';
import type { ActionEnCours } from '@commun/donnees/action-en-cours';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import type { PhraseErreur } from '@commun/donnees/texte-erreur';
import { ecranLarge } from '@commun/kit/largeur-ecran';
import { contributionsDe, formatMontant, lireMontant } from '@commun/regles/argent/montants';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import type { Ecriture } from '@commun/regles/collections';
import type { ValeurChamp } from '@commun/regles/documents';
import type { Evenement, Membre } from '@commun/regles/enregistrements';
import {
  erreurVersementEvenement,
  nouveauVersementEvenement,
  versementsParMembre,
} from '@commun/regles/evenements/evenements';
import { nomDuMembre } from '@commun/regles/evenements/participants';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { dateIso } from '@commun/regles/mois/mois';
import { membreContient } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { repereDe } from '@commun/regles/personnes/telephone';
import { correspondRecherche } from '@commun/regles/textes/recherche';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { annulesDepuis } from '../../partage/annules-depuis';
import { Plateforme } from '../../plateforme/plateforme';
import { chercherMembre } from './chercher-membre';

/**
 * Applied after the search, so a member who falls beyond the sixtieth row can still be reached by
 * typing a few letters.
 */
const OPTIONS_MAX = 60;
const ERREUR_MS = 5_000;

/**
 * Kept as a constant because the submit step recognises this failure by comparing the displayed
 * phrase with it.
 */
const EVENEMENT_SUPPRIME =
  'Cet événement vient d’être supprimé : la participation n’est pas enregistrée';
export const REFUS_EVENEMENT: PhraseErreur = {
  'permission-denied': 'Action refusée : vos droits ne le permettent pas',
  'not-found': EVENEMENT_SUPPRIME,
  autre: 'Opération impossible',
};

export interface OptionMembre {
  id: string;
  libelle: string;
}

/** La participation qu'un responsable enregistre ; elle reste saisie quand son formulaire se cache. */
export class SaisieParticipation {
  private readonly g = inject(EspaceGestion);
  private readonly argent = inject(EcrituresArgent);
  private readonly plateforme = inject(Plateforme);
  private readonly membre = chercherMembre();
  private readonly evenement: Signal<Evenement | undefined>;
  /** Partagé avec la suppression de l'événement ; son erreur est celle du formulaire. */
  readonly envoi: ActionEnCours;

  /**
   * Starts open only for a manager who can write and has a wide screen. The reads are untracked,
   * so building this object inside a reactive context does not subscribe that context to them.
   */
  readonly formVisible = signal(
    this.g.estGestion && !untracked(this.g.lectureSeule) && untracked(ecranLarge()),
  );
  /** Grandit à chaque fois que la personne demande à participer : son champ prend le focus. */
  readonly demande = signal(0);

  /** Le texte cherché, ou le libellé du membre choisi. */
  readonly saisie = signal('');
  /**
   * An empty membreId means nobody is chosen yet, and the starting amount of 0 is below the form's
   * minimum of 1, so an untouched form cannot be submitted unless an event proposes an amount.
   */
  private readonly versement = signal({
    membreId: '',
    montant: 0,
    date: dateIso(),
    type: MODE_ESPECES,
  });
  private readonly annules = annulesDepuis(() => contributionsDe(this.evenement()));
  /** Ce qui est choisi ou tapé de nouveau n'est pas un second essai : la liste a pu montrer le premier. */
  private readonly feuille = computed(() => {
    // Read for the dependency alone: its change, like a change to the payment, rebuilds the copy
    // below and so gives the sheet a new identity even when the values are equal.
    this.annules();
    return { ...this.versement() };
  });
  readonly f = form(
    this.versement,
    (champ) => {
      min(champ.montant, 1);
      // The rule sits on the whole form because it needs several fields at once as well as the
      // person's rights. The error carries no text; the phrase is computed again when a submission
      // is turned down.
      validate(champ, () => (this.refus() ? { kind: 'refus' } : null));
    },
    {
      submission: {
        action: () => this.ajouter(),
        onInvalid: () => this.envoi.erreur.set(this.refus()),
      },
    },
  );

  readonly membresConnus = computed(() => estConnue(this.g.listes.membres));
  private readonly tous = computed((): (OptionMembre & { m: Membre })[] => {
    const evenement = this.evenement();
    // Totals already paid, by member id. A member without a payment is absent from the map, which
    // is how the label below tells "nothing yet" from a total.
    const deja = new Map(
      (evenement ? versementsParMembre(evenement) : []).map((v) => [v.membreId, v.total]),
    );
    // French collation places accented names beside their plain forms; comparing raw strings would
    // push a name starting with É after Z.
    const ordre = new Intl.Collator('fr');
    return dejaLa(this.g.membres())
      .map((m) => ({ m, nom: `${m.prenom ?? ''} ${m.nom ?? ''}`.trim() }))
      .sort((a, b) => ordre.compare(a.nom, b.nom))
      .map(({ m, nom }) => {
        const total = deja.get(String(m.id));
        const verse = total === undefined ? '' : ` (déjà ${formatMontant(total)})`;
        // Empty parts are dropped before joining, so a member with no name or no marker does not
        // get a dangling separator.
        const libelle = [nom, repereDe(m)].filter(Boolean).join(' · ') + verse;
        return { id: String(m.id), libelle, m };
      });
  });
  readonly options = computed((): OptionMembre[] => {
    // Once a member is chosen the text holds the full label, and searching for it would shrink the
    // list to that one row. The search is therefore ignored until the person types again, which
    // clears the id.
    const cherche = this.versement().membreId ? '' : this.saisie();
    const trouves = cherche
      ? this.tous().filter(
          ({ libelle, m }) =>
            correspondRecherche(libelle, cherche) || (!m.matricule && membreContient(m, cherche)),
        )
      : this.tous();
    return trouves.slice(0, OPTIONS_MAX);
  });

  /**
   * Set when the owner is destroyed, so a reply that comes later knows the form can no longer show
   * its error.
   */
  private parti = false;

  constructor(evenement: Signal<Evenement | undefined>, envoi: ActionEnCours) {
    this.evenement = evenement;
    this.envoi = envoi;
    inject(DestroyRef).onDestroy(() => (this.parti = true));
    // Rouverte après une correction, la fiche a un instant l'événement d'avant : le montant proposé le suit
    // jusqu'à ce que la personne commence.
    let propose = 0;
    // Follows the event's amount while the field still holds the last proposal. With 5000 proposed
    // and untouched, a correction to 3000 changes the field to 3000; if 2000 was typed, it stays
    // and only the remembered proposal moves.
    effect(() => {
      if (!this.evenement() || this.saisie()) return;
      const demande = this.montantDemande();
      // Untracked so that editing the amount does not run this effect again; only the event and
      // the search text do.
      untracked(() => {
        const montant = this.f.montant().value;
        if (montant() === propose) montant.set(demande);
        propose = demande;
      });
    });
  }

  ouvrirForm(): void {
    if (this.g.lectureSeule()) return;
    this.formVisible.set(true);
    this.demande.update((n) => n + 1);
  }

  /**
   * Clears the chosen id along with the text, otherwise a payment could go to the previous member
   * under a newly typed name.
   */
  taper(texte: string): void {
    this.saisie.set(texte);
    this.f.membreId().value.set('');
  }

  choisir({ id, libelle }: OptionMembre): void {
    this.f.membreId().value.set(id);
    this.saisie.set(libelle);
  }

  private async ajouter(): Promise<void> {
    const evenement = this.evenement();
    // A second submission while a write is running is dropped silently, whether that write is a
    // payment or a deletion.
    if (!evenement || this.envoi.enCours()) return;
    // A snapshot: the write, the journal text and the later comparison all use these values, even
    // if the form changes during the wait.
    const saisie = this.versement();
    const feuille = this.feuille();
    const { id } = evenement;
    const tresorier = this.g.nomTresorier();
    const { nom, journal, prevenir } = this.suite(evenement, saisie, tresorier);
    // Refaits, le versement et sa ligne au journal gardent leurs ids.
    const ajouter = (nouvelId: () => string): Ecriture[] => {
      // The id source is called twice, first for the payment and then for the journal line. Keep
      // that order, so a repeated build gives each its own id again.
      const idVersement = `p${nouvelId().toLowerCase()}`;
      const v = [nouveauVersementEvenement(saisie, tresorier, this.g.uid, idVersement)];
      // A union adds this payment to the stored array instead of replacing the array, so one
      // recorded elsewhere at the same moment is kept.
      const contributions: ValeurChamp = { __fv: 'arrayUnion', v };
      return [
        { collection: 'evenements', id, type: 'update', data: { contributions } },
        ...journal(nouvelId()),
      ];
    };
    const fait = await this.envoi.faire(async () => {
      await this.argent.creerSaisie(`participations/${id}`, saisie, ajouter, feuille, prevenir);
      this.plateforme.succes(`Participation de ${nom} enregistrée`);
      // Pendant l'envoi, la personne a pu commencer la suivante.
      if (JSON.stringify(this.versement()) === JSON.stringify(saisie)) this.vider();
    }, REFUS_EVENEMENT);
    // Le volet se ferme avec son événement, ou s'est fermé pendant l'envoi : l'échec se dit ailleurs.
    const dite = this.envoi.erreur();
    // The phrase is compared as well as the closed state, because a deleted event takes the panel
    // away even if it is still open at this instant.
    if (!fait && (this.parti || dite === EVENEMENT_SUPPRIME)) {
      this.plateforme.erreur(dite, ERREUR_MS);
    }
  }

  /**
   * Gives the first reason to refuse, or an empty string when there is none: rights come first,
   * then read-only mode, then the content of the payment.
   */
  private refus(): string {
    if (!this.g.estGestion) return "Réservé à l'administrateur";
    if (this.g.lectureSeule()) return this.g.texteLectureSeule();
    const { date } = this.f;
    // Ce que le navigateur n'a pas su lire reste à saisir.
    const lisible = date().valid() ? date().value() : '';
    return erreurVersementEvenement({ ...this.versement(), date: lisible }) ?? '';
  }

  /**
   * Date and payment method are left as they are, so several payments of the same day can be
   * entered in a row.
   */
  private vider(): void {
    this.taper('');
    this.f.montant().value.set(this.montantDemande());
  }

  private montantDemande(): number {
    // A negative amount is brought up to 0, so it is never proposed.
    return Math.max(0, lireMontant(this.evenement()?.montant));
  }

  /** Ce qui raconte ce versement. Tout se lit d'avance : un autre groupe peut s'ouvrir pendant l'envoi. */
  private suite(
    { nom: evenement = '', groupeId }: Evenement,
    saisie: ReturnType<typeof this.versement>,
    tresorier: string,
  ) {
    // Captured now and handed to the notification later, so the message stays tied to the group in
    // which the payment was made.
    const groupe = this.g.groupe();
    const membre = this.membre(saisie.membreId);
    const nom = nomDuMembre(membre);
    const montant = formatMontant(saisie.montant);
    const texte = `Participation de ${nom} à « ${evenement} » : ${montant}`;
    const complement = {
      ...(groupeId && { groupeId }),
      ...(membre && { cible: { id: String(membre.id), nom: nomComplet(membre) } }),
    };
    const valeurs = { evenement, montant, date: dateEnChiffres(saisie.date), tresorier };
    const textes = this.g.groupeTextes();
    const avis = rendreMessageAuto('participation', membre ?? null, textes, valeurs);
    return {
      nom,
      journal: (id: string) => this.g.ligneJournal('ajout', texte, complement, `j${id}`),
      prevenir: () => void this.g.notifierMembre(membre, 'participation', avis, groupe),
    };
  }
}
