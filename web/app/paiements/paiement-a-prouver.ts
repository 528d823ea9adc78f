/*
 * Guides a member through a payment made by link, then collects the proof. The presence of `om` in
 * `attendu` selects the Orange Money instructions; otherwise the Wave text is assembled from
 * `avant`, `compte` and `apres`. When the proof block emits `envoye`, `prouve` becomes true and a
 * waiting message replaces the instructions and the pay link, while the proof block itself stays
 * displayed.
 */
import { Component, computed, input, linkedSignal } from '@angular/core';
import { InstructionsOm } from '@commun/kit/etapes-orange-money';
import { Icone } from '@commun/kit/icone';
import { type ObjetPaiement, PreuvePaiement } from '@commun/kit/preuve-paiement';
import { formatMontant } from '@commun/regles/argent/montants';
import type { PaiementAttendu } from './demande-paiement';

/**
 * These endings start in lower case because `apres` places them after a colon.
 */
const ENSUITE: Readonly<Record<ObjetPaiement, string>> = {
  cotisation: 'votre trésorier valide et vos mois sont marqués payés.',
  evenement: "votre versement est ajouté dès qu'il est validé.",
  tontine: "votre versement est ajouté dès qu'il est validé.",
};

/** Le paiement par lien vient de s'ouvrir : le faire, puis en joindre la preuve. */
@Component({
  selector: 'w-paiement-a-prouver',
  imports: [Icone, InstructionsOm, PreuvePaiement],
  template: `
    @let a = attendu();
    @if (prouve()) {
      <p>
        <b>Paiement {{ a.om ? 'Orange Money' : 'Wave' }} en attente de validation</b> ·
        {{ montant() }}
      </p>
    } @else if (a.om; as om) {
      <w-instructions-om
        [montant]="a.montant ?? 0"
        [numero]="om.numero ?? ''"
        [titulaire]="om.titulaire ?? ''"
        [url]="a.url"
      />
    } @else {
      <p><b>Paiement Wave en attente de validation</b> · {{ montant() }}</p>
      <p>
        {{ avant() }}<b>{{ compte() }}</b
        >{{ apres() }}
      </p>
      <a class="w-btn" target="_blank" rel="noopener noreferrer" [href]="a.url">
        <w-icone nom="partager" [taille]="16" /> Rouvrir la page Wave
      </a>
    }
    <w-preuve-paiement [paiementId]="a.paiementId" [pour]="pour()" (envoye)="prouve.set(true)" />
  `,
  styles: `
    :host {
      display: grid;
      gap: var(--e3);
    }
    p {
      line-height: 1.45;
    }
    .w-btn {
      justify-self: start;
      font-size: 15px;
    }
  `,
})
export class PaiementAProuver {
  readonly attendu = input.required<PaiementAttendu>();
  readonly pour = input.required<ObjetPaiement>();

  /** Payé, preuve partie : plus rien n'invite à payer une seconde fois. */
  protected readonly prouve = linkedSignal({
    // Writable by the template, yet tied to the payment: another `paiementId` puts it back to
    // false, so proof sent for one payment does not hide the instructions of the next.
    source: () => this.attendu().paiementId,
    computation: () => false,
  });
  protected readonly montant = computed(() => formatMontant(this.attendu().montant));
  /** À qui va l'argent, quand le serveur le dit. */
  protected readonly compte = computed(() => {
    const { titulaire, numero } = this.attendu().wave ?? {};
    // The holder's name wins. With a number alone, a generic name stands in so that the number has
    // something to follow; with neither, the result is empty and `avant` drops « , compte de ».
    if (titulaire || !numero) return titulaire ?? '';
    return this.pour() === 'cotisation' ? 'votre dahira' : 'votre groupe';
  });
  /**
   * When `compte()` is empty, `&&` yields that empty string, not `false`, so nothing stray is
   * printed.
   */
  protected readonly avant = computed(
    () => `Payez sur la page Wave qui vient de s'ouvrir${this.compte() && ', compte de '}`,
  );
  protected readonly apres = computed(() => {
    // Un numéro ne se coupe pas au bout de la ligne.
    const numero = this.attendu().wave?.numero?.replaceAll(' ', '\u00a0');
    // With the number 12 34 and no holder, an event payment reads « compte de votre groupe (12
    // 34), puis joignez la capture : … ». Without a number the brackets disappear too.
    return `${numero ? ` (${numero})` : ''}, puis joignez la capture : ${ENSUITE[this.pour()]}`;
  });
}
