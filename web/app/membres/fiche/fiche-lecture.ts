/*
 * Prepares what the reading view shows, from the shared `FicheMembre`: the card's labels, the
 * seniority and the group's extra columns. These are computed signals, so a new answer from the
 * server redraws them without any call from here. Nothing is written by this class; the blocks it
 * imports carry the actions.
 */
import { Component, computed, inject } from '@angular/core';
import { Etoiles } from '@commun/kit/etoiles';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { formatMontant } from '@commun/regles/argent/montants';
import { jourEnLettres } from '@commun/regles/mois/dates-fr';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { texteAnciennete } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { Appareils } from '../../verrou/compte/appareils';
import { MonMdp } from '../../verrou/compte/mon-mdp';
import { CarteMembre } from '../carte/carte-membre';
import { CartePlein } from '../carte/carte-plein';
import { ContactEcarte } from './contact-ecarte';
import { FicheDemande } from './fiche-demande';
import { FicheDemandeMdp } from './fiche-demande-mdp';
import { FicheEtat } from './fiche-etat';
import { FicheMembre } from './fiche-membre';
import { FicheSituation } from './fiche-situation';
import { FicheWhatsapp } from './fiche-whatsapp';
import { MonAppareil } from './mon-appareil';

/** La fiche qui se lit : le profil de la personne elle-même, ou un membre vu par un responsable. */
@Component({
  selector: 'w-fiche-lecture',
  imports: [
    ...[Appareils, CarteMembre, CartePlein, Etoiles, FicheDemande, FicheDemandeMdp, FicheEtat],
    ...[ContactEcarte, FicheSituation, FicheWhatsapp, Icone, LogoWhatsapp, MonAppareil, MonMdp],
  ],
  templateUrl: './fiche-lecture.html',
  styleUrl: './fiche-lecture.css',
})
export class FicheLecture {
  protected readonly f = inject(FicheMembre);

  /**
   * `||` for the group, so an empty name also falls back to « Wonsara »; `??` for the commission,
   * where an empty label simply stays empty.
   */
  protected readonly carte = computed(() => ({
    groupe: this.f.e.groupe()?.nom || 'Wonsara',
    commission: this.f.commissionCarte()?.nom ?? '',
    grade: this.f.commissionCarte()?.grade ?? '',
  }));
  protected readonly anciennete = computed(() => {
    // The account may not have arrived yet; the empty object lets `texteAnciennete` receive
    // undefined instead of the line throwing.
    const { anciennete, inactifJours } = this.f.compte() ?? {};
    return texteAnciennete(anciennete, dateJuste().getFullYear(), inactifJours);
  });
  /**
   * Columns without a value are left out: with « Ville » filled and a second column empty, one
   * entry remains. The order of the group's columns is kept.
   */
  protected readonly champs = computed(() =>
    this.f
      .colonnes()
      .map(({ id, libelle }) => ({ id, libelle, valeur: this.f.valChamp(id) }))
      .filter(({ valeur }) => valeur),
  );

  protected readonly formatMontant = formatMontant;
  protected readonly jourEnLettres = jourEnLettres;
  protected readonly nomComplet = nomComplet;
}
