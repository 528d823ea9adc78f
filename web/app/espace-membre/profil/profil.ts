/*
 * Gathers the member's profile: who they are, where their payments stand, their amount and the
 * tools for their account. The identity and the figures are derived from the member space, so they
 * follow its record and lists. `demande` works through the functions given to it here, which read
 * the member and write through the data client.
 */
import { Component, computed, inject, viewChild } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { calculSur } from '@commun/donnees/listes-suivies';
import { Montant } from '@commun/kit/directives/montant';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { contributionsDuMembre, formatNombre } from '@commun/regles/argent/montants';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
import { libelleDuProfil, moisEnRetard, profilNormalise } from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import { DemandeMontant } from '../../membres/fiche/demande-montant';
import { DemanderMontant } from '../../membres/fiche/demander-montant';
import { Plateforme } from '../../plateforme/plateforme';
import { Sons } from '../../plateforme/sons/sons';
import { Appareils } from '../../verrou/compte/appareils';
import { MonMdp } from '../../verrou/compte/mon-mdp';
import { SuppressionCompte } from '../../verrou/compte/suppression-compte';
import { Verrou } from '../../verrou/verrou';
import { EnteteMembre } from '../../etat/membre/entete-membre';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { MesInformations } from './mes-informations';

/** Le membre : qui il est, où il en est, son montant, et la garde de son compte. */
@Component({
  selector: 'w-profil',
  imports: [
    ...[Appareils, DemanderMontant, EnteteMembre, Faits, Icone, MesInformations, MonMdp, Montant],
    ...[Suivi, SuppressionCompte],
  ],
  templateUrl: './profil.html',
  styleUrl: './profil.css',
})
export class Profil {
  protected readonly e = inject(EspaceMembre);
  private readonly k = inject(ClientDonnees);
  protected readonly avis = inject(Plateforme);
  protected readonly son = inject(Sons);
  protected readonly verrou = inject(Verrou);

  /**
   * `undefined` as long as the information block is not rendered, so whoever reads it must allow
   * for that.
   */
  protected readonly infos = viewChild(MesInformations);

  /**
   * Stays empty until the member's record is there, rather than building a name and initials from
   * nothing.
   */
  protected readonly qui = computed(() => {
    const membre = this.e.membre();
    return (
      membre && {
        nom: nomComplet(membre),
        initiales: initialesMembre(membre),
        profil: libelleDuProfil(profilNormalise(membre)),
      }
    );
  });

  /** Ses propres versements, sans ceux des personnes pour qui il paie. */
  protected readonly situation = calculSur(
    [this.e.listes.siennes, this.e.listes.evenements],
    (versements, evenements) => {
      const membre = this.e.membre();
      const aujourdhui = new Date(this.e.aujourdhui());
      // `participations` counts events, not payments: two contributions to the same event count
      // once. The delay is 0 while the record is missing. For `dernier`, year-first dates compare
      // correctly as text, `2026-06-09` coming after `2026-05-30`; a payment without a date counts
      // as an empty string and cannot win, and with no payments at all the empty string is what
      // gets formatted.
      return {
        total: sommeMontants(versements),
        nb: versements.length,
        retard: membre
          ? moisEnRetard(membre, versements, this.e.anCot(), this.e.groupe(), aujourdhui)
          : 0,
        participations: evenements.filter((e) => contributionsDuMembre(e, this.e.uid).length)
          .length,
        dernier: dateEnChiffres(
          versements.reduce((dernier, { date = '' }) => (date > dernier ? date : dernier), ''),
        ),
      };
    },
  );

  /**
   * `compte` receives the signal itself, not its current value, so the request keeps following the
   * record.
   */
  protected readonly demande = new DemandeMontant({
    compte: this.e.membre,
    soiMembre: () => true,
    // A function rather than a value: the right to change is read when it is needed, and a
    // connection lost after the page opened is taken into account.
    persoModifiable: () => !this.e.lectureSeule(),
    ecrire: (ops) => this.k.ecrire(ops),
  });

  protected readonly nombre = formatNombre;
}
