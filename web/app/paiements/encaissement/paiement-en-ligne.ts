/*
 * Builds the settings card for the accounts that receive members' payments. The form is held by
 * the `Encaissement` object `e`; the states shown on screen are computed from its signal `f`, so
 * they follow each edit without being updated by hand. Typed fields and added accounts go only
 * through `e.changer`, while switches and removals go through `basculer`, which changes the form
 * and then saves at once. Each edit hands over new arrays and objects built from the current `f()`
 * instead of altering them in place.
 */
import { Component, booleanAttribute, computed, input, signal } from '@angular/core';
import { Tel } from '@commun/kit/champ-tel';
import { Icone } from '@commun/kit/icone';
import { libelleMoyen } from '@commun/regles/argent/moyens-paiement';
import { pluriel } from '@commun/regles/textes/pluriel';
import { PiedReglage } from '../../partage/pied-reglage';
import { AdresseACopier } from './adresse-a-copier';
import { ChampCle } from './champ-cle';
import { CompteWaveGroupe } from './compte-wave';
import { Encaissement } from './encaissement';
import {
  type CompteWaveSaisi,
  type FormulaireEncaissement,
  MAX_WAVES,
  MOYENS_PAYTECH,
  lienFaux,
  omPret,
  waveVide,
} from './formulaire-encaissement';
import { MoyenEncaissement } from './moyen-encaissement';

/** Les comptes où les membres paient : liens Wave, Orange Money, comptes marchands, virement. */
@Component({
  selector: 'w-paiement-en-ligne',
  imports: [AdresseACopier, ChampCle, CompteWaveGroupe, Icone, MoyenEncaissement, PiedReglage, Tel],
  templateUrl: './paiement-en-ligne.html',
  styleUrl: './paiement-en-ligne.css',
  host: { class: 'w-carte' },
})
export class PaiementEnLigneGroupe {
  readonly lectureSeule = input(false, { transform: booleanAttribute });

  /**
   * A getter is passed, not the value: inputs are not yet bound when fields are initialised, so
   * reading it here would freeze the default `false`.
   */
  protected readonly e = new Encaissement(() => this.lectureSeule());
  protected readonly f = this.e.f;
  protected readonly aide = signal(false);
  protected readonly bloque = computed(() => this.lectureSeule() || this.e.envoi() === 'main');

  protected readonly waveActif = computed(() => this.f().waves.some((w) => w.actif));
  /**
   * Stricter than `waveActif`: an account that is switched on but has no link is not counted. That
   * gap is what makes `etatWave` say « À compléter ».
   */
  protected readonly nbWaves = computed(
    () => this.f().waves.filter((w) => w.lien && w.actif).length,
  );
  protected readonly etatWave = computed(() => {
    if (!this.waveActif()) return 'Désactivé';
    const nb = this.nbWaves();
    return nb ? `${pluriel(nb, 'compte')} ${nb > 1 ? 'actifs' : 'actif'}` : 'À compléter';
  });
  protected readonly omPret = computed(() => omPret(this.f().om));
  protected readonly lienOmFaux = computed(() => lienFaux(this.f().om.lien));
  protected readonly etatOm = computed(() => {
    if (!this.f().om.actif) return 'Désactivé';
    return this.omPret() ? 'Actif' : 'À compléter';
  });
  /**
   * One of the three means is enough to show the switch as on, whereas `basculerPaytech` adds or
   * removes all three together.
   */
  protected readonly paytechActif = computed(() =>
    this.f().moyens.some((m) => MOYENS_PAYTECH.includes(m)),
  );
  protected readonly paypalActif = computed(() => this.f().moyens.includes('paypal'));
  protected readonly maxWaves = MAX_WAVES;
  protected readonly moyensPaytech = MOYENS_PAYTECH.map((id) => ({
    id,
    nom: libelleMoyen(id).lib,
  }));

  /** Un interrupteur n'est pas un champ que l'on quitte : il s'enregistre au toucher. */
  protected basculer(partie: Partial<FormulaireEncaissement>): void {
    // The change must come first, so that the save is requested once the form holds the new value.
    this.e.changer(partie);
    void this.e.enregistrer(true);
  }

  protected basculerWave(actif: boolean): void {
    // Switching on forces only the first account and leaves the others as they are; switching off
    // clears them all. Two active accounts switched off then on therefore come back as on, off.
    const waves = this.f().waves.map((w, i) => ({
      ...w,
      actif: actif ? i === 0 || w.actif : false,
    }));
    this.basculer({ waves });
  }

  protected changerWave(rang: number, partie: Partial<CompteWaveSaisi>): void {
    const waves = this.f().waves.map((w, i) => (i === rang ? { ...w, ...partie } : w));
    this.e.changer({ waves });
  }

  protected ajouterWave(): void {
    // Not saved here: `comptesAEnregistrer` leaves out an account without a link, so a blank one
    // has nothing to send yet.
    this.e.changer({ waves: [...this.f().waves, waveVide()] });
  }

  protected retirerWave(rang: number): void {
    this.basculer({ waves: this.f().waves.filter((_, i) => i !== rang) });
  }

  protected basculerOm(actif: boolean): void {
    this.basculer({ om: { ...this.f().om, actif } });
  }

  protected avecMoyens(ids: readonly string[], actif: boolean): Partial<FormulaireEncaissement> {
    // Removing the ids before adding them back prevents duplicates. From `wave, paypal`, switching
    // PayTech on gives `paypal, wave, om, carte`; the order does not matter, as
    // `comptesAEnregistrer` restores that of `MOYENS_PAIEMENT`.
    const autres = this.f().moyens.filter((m) => !ids.includes(m));
    return { moyens: actif ? [...autres, ...ids] : autres };
  }

  protected basculerPaytech(actif: boolean): void {
    this.basculer(this.avecMoyens(MOYENS_PAYTECH, actif));
  }
}
