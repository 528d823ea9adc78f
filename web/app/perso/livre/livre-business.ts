/*
 * Works out what the book of a small trade shows for one month: its value, its totals, the charges
 * due and the buttons for new operations. Year and month come from the parent, the profile and the
 * operations from the shared service. Requests to change month, open an operation or edit the
 * trade go back up as events, so this class writes no data itself.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { MOIS } from '@commun/regles/mois/mois';
import { totauxBusiness, valeurBusiness } from '@commun/regles/perso/bilan-business';
import { chargesDuMois } from '@commun/regles/perso/charges';
import { type TypeOperation, iconesOp } from '@commun/regles/perso/operations';
import { positif } from '@commun/regles/perso/valeurs';
import { pluriel } from '@commun/regles/textes/pluriel';
import { DonneesPerso } from '../donnees-perso';
import { OperationsMois } from './operations-mois';
import { ProduitsClients } from './produits-clients';
import { VentesCredit } from './ventes-credit';

/**
 * Looked up by charge type in `echeances`: a new type of charge needs its button text here.
 */
const PAYER = { loyer: 'Payer le loyer', salaire: 'Payer les salaires' } as const;

/** Le livre du commerce : ce qu'il a, ce que fait son mois, ce qu'on lui doit et ce qu'il doit. */
@Component({
  selector: 'w-livre-business',
  imports: [Faits, Icone, OperationsMois, ProduitsClients, VentesCredit],
  templateUrl: './livre-business.html',
  styleUrl: './livre-business.css',
})
export class LivreBusiness {
  readonly an = input.required<number>();
  /** De 0 à 11. */
  readonly mois = input.required<number>();
  /** Le mois en cours : aucun ne le suit. */
  readonly dernier = input.required<boolean>();
  /**
   * Asks for a step of one month; the parent decides whether the month really changes.
   */
  readonly decaler = output<1 | -1>();
  readonly ouvrir = output<TypeOperation>();
  readonly modifier = output();

  protected readonly d = inject(DonneesPerso);
  /**
   * This is the signal itself, not its value, so each `profil()` call follows later changes of the
   * profile.
   */
  protected readonly profil = this.d.business;
  private readonly operations = computed(() => dejaLa(this.d.operations()));

  protected readonly nomMois = computed(() => MOIS[this.mois()]);
  protected readonly avecEmployes = computed(() => this.profil()?.forme === 'employes');
  /**
   * Takes no period, unlike the totals below: moving to another month does not change it.
   */
  protected readonly v = computed(() => valeurBusiness(this.profil(), this.operations()));
  protected readonly r = computed(() =>
    totauxBusiness(this.operations(), this.profil(), this.an(), this.mois()),
  );
  /**
   * The credit part is added only when it is not zero; otherwise the count of sales stands alone.
   */
  protected readonly detailVentes = computed(() => {
    const { nbVentes, aCredit } = this.r();
    const credit = aCredit ? ` · ${this.d.fmt(aCredit)} à crédit` : '';
    return pluriel(nbVentes, 'vente') + credit;
  });
  /**
   * Purchases and rent are listed even at zero, salaries and other charges only when there are
   * some.
   */
  protected readonly detailCharges = computed(() => {
    const { achats, loyer, salaires, charges } = this.r();
    return [
      `achats ${this.d.nb(achats)}`,
      `loyer ${this.d.nb(loyer)}`,
      ...(salaires ? [`salaires ${this.d.nb(salaires)}`] : []),
      ...(charges ? [`autres ${this.d.nb(charges)}`] : []),
    ].join(' · ');
  });
  protected readonly echeances = computed(() =>
    chargesDuMois(this.profil(), this.operations(), this.an(), this.mois()).map((charge) => ({
      ...charge,
      payer: PAYER[charge.type],
      icone: iconesOp[charge.type],
    })),
  );

  /**
   * The third value says whether the button is shown. Rent needs an amount above 0 in the profile
   * and salaries need the "employes" form, so both stay hidden while there is no profile.
   */
  protected readonly actions = computed(() => {
    const types: [TypeOperation, string, boolean][] = [
      ['vente', 'Vente', true],
      ['achat', 'Achat', true],
      ['loyer', 'Loyer', positif(this.profil()?.loyer) > 0],
      ['salaire', 'Salaires', this.avecEmployes()],
      ['charge', 'Autre charge', true],
      ['retrait', 'Vers mes finances', true],
    ];
    return types
      .filter(([, , montre]) => montre)
      .map(([type, nom]) => ({ type, nom, icone: iconesOp[type] }));
  });

  protected readonly compte = pluriel;
}
