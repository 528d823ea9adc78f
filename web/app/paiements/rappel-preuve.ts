/*
 * Reminds the signed-in member of one online contribution still waiting without a proof. The live
 * list of expected payments feeds a chain of signals: the ids of the first answer are frozen, the
 * most recent eligible one is picked, and the dialog shows that payment's current data until it is
 * closed. Both the frozen ids and the pick depend on their own previous value, so later updates to
 * the list refresh the content without changing the subject.
 */
import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { PreuvePaiement } from '@commun/kit/preuve-paiement';
import { formatMontant } from '@commun/regles/argent/montants';
import { cotisationEnLigneEnAttente } from '@commun/regles/argent/moyens-paiement';
import { attendusDe } from '@commun/regles/argent/paiements-suivis';
import { msHorodatage } from '@commun/regles/documents';
import type { Paiement } from '@commun/regles/enregistrements';
import { heureCourte, jourEtMois } from '@commun/regles/mois/dates-fr';
import { DitsDuPayeur } from '../partage/dits-du-payeur';
import { PaiementsSuivis } from './en-cours/paiements-suivis';

/**
 * A missing proof gives NaN and a zero time gives 0; both become null, which the template and the
 * filter read as no proof.
 */
const preuveLe = ({ preuve }: Paiement) => Number(preuve?.le) || null;

/** Une fois par visite, rappelle au membre le dernier paiement dont il n'a pas joint la capture. */
@Component({
  selector: 'w-rappel-preuve',
  imports: [Fond, Icone, Modale, PreuvePaiement],
  template: `
    @if (affiche(); as p) {
      @let recue = preuve(p);
      <div class="w-fond-flou" (wFond)="ferme.set(true)">
        <section
          class="w-dialogue"
          role="dialog"
          aria-labelledby="titre-rappel-preuve"
          aria-describedby="texte-rappel-preuve"
          wModale
          (quitter)="ferme.set(true)"
        >
          <header>
            <h2 id="titre-rappel-preuve">{{ recue ? 'Merci !' : 'Paiement en attente' }}</h2>
            <button type="button" class="w-rond" aria-label="Fermer" (click)="ferme.set(true)">
              <w-icone nom="close" [taille]="20" />
            </button>
          </header>
          <div id="texte-rappel-preuve">
            <b>{{ p.libelle || 'Cotisation' }}</b>
            <p class="w-gros">{{ montant(p.montant) }}</p>
            @if (lance(p); as quand) {
              <p class="w-discret">Paiement lancé le {{ quand }}</p>
            }
          </div>
          <w-preuve-paiement pour="cotisation" [paiementId]="p.id" [deja]="recue" />
          <button type="button" class="w-btn w-btn-plein" (click)="ferme.set(true)">
            {{ recue ? 'Fermer' : 'Plus tard' }}
          </button>
        </section>
      </div>
    }
  `,
  styles: `
    header {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
    .w-gros {
      font-size: 32px;
    }
    /* Sur téléphone, une feuille posée au bas de l'écran. */
    @media (max-width: 767px) {
      .w-fond-flou {
        place-items: end stretch;
        padding: var(--e8) 0 0;
      }
      .w-dialogue {
        width: 100%;
        padding-bottom: calc(var(--e5) + var(--bas));
        border-radius: 24px 24px 0 0;
        animation-name: w-monter;
      }
    }
  `,
  host: { '(document:keydown.escape)': 'ferme.set(true)' },
})
export class RappelPreuve {
  /** De qui l'on suit les paiements : le membre connecté. */
  readonly pour = input<'membre'>('membre');
  readonly actif = input(true);
  /** Le groupe dont la page montre déjà les cotisations en cours, avec de quoi les finir. */
  readonly montres = input<string | null>(null);

  private readonly k = inject(ClientDonnees);
  private readonly suivis = inject(PaiementsSuivis);
  private readonly dits = inject(DitsDuPayeur);
  protected readonly ferme = signal(false);

  /**
   * An inactive component yields null instead of a query, and the query is rebuilt when actif or
   * the session changes.
   */
  private readonly enAttente = this.k.ecouterSelon(() =>
    this.actif() ? attendusDe(this.k.session()?.uid) : null,
  );

  /**
   * Ceux de la première réponse : un paiement commencé depuis a déjà son bloc, et l'heure du téléphone ne
   * dirait pas lequel c'est.
   */
  private readonly anciens = linkedSignal<readonly Paiement[] | undefined, string[] | undefined>({
    // Undefined means not answered yet, which must stay distinct from an empty list: only a known
    // answer may be frozen below.
    source: () => (estConnue(this.enAttente) ? this.enAttente.docs() : undefined),
    // If the first answer holds p1 and p2 and p2 is the payment just started, this keeps [p1],
    // even once p3 arrives. An empty first answer freezes as [] too, since ?? only replaces null
    // or undefined, and then no later payment qualifies.
    computation: (paiements, avant) =>
      avant?.value ?? paiements?.map(({ id }) => id).filter((id) => id !== this.suivis.neuf()?.id),
  });
  /**
   * Stays live, unlike the frozen ids: a payment drops out as soon as its group is the one in
   * montres or dits.retire accepts it.
   */
  private readonly nonMontres = computed(() =>
    dejaLa(this.enAttente.docs()).filter(
      (p) => p.groupeId !== this.montres() && !this.dits.retire(p),
    ),
  );
  /** Choisi une fois pour toutes, dès que la page ne le montre pas elle-même. */
  private readonly courant = linkedSignal<string | undefined, string | undefined>({
    source: () => this.dernierSansPreuve(this.anciens()),
    // Once the proof is attached, the search no longer returns this payment. Keeping the previous
    // id leaves the dialog on it, so it can switch to its thank-you text instead of jumping to
    // another payment. While no id has been found, each new source value is still tried.
    computation: (id, avant) => avant?.value ?? id,
  });
  protected readonly affiche = computed(() => {
    const courant = this.courant();
    // Undefined removes the dialog: after closing, before a pick, or when the chosen payment
    // leaves the list. This class never sets ferme back to false.
    return this.ferme() ? undefined : this.nonMontres().find(({ id }) => id === courant);
  });

  protected readonly preuve = preuveLe;
  protected readonly montant = formatMontant;

  protected lance({ creeLe }: Paiement): string {
    const ms = msHorodatage(creeLe);
    const date = new Date(ms);
    return ms ? `${jourEtMois(date)} ${date.getFullYear()} à ${heureCourte(date)}` : '';
  }

  private dernierSansPreuve(anciens: readonly string[] = []): string | undefined {
    const cree = (p: Paiement) => msHorodatage(p.creeLe);
    // Until the first answer is known, anciens defaults to an empty list and nothing passes this
    // filter.
    const candidats = this.nonMontres().filter(
      (p) => anciens.includes(p.id) && cotisationEnLigneEnAttente(p) && !preuveLe(p),
    );
    // filter returned a new array, so sorting in place leaves the nonMontres value untouched.
    // Creation times 100, 300, 200 put 300 first; no candidate gives undefined.
    return candidats.sort((a, b) => cree(b) - cree(a))[0]?.id;
  }
}
