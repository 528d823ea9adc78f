/*
 * Shows the receipt just created and builds the message that sends it. The facts and the link both
 * derive from the `recuCree` signal and stay empty while it holds nothing. Once the panel is on
 * screen, scroll and focus are brought back to the top of the receipt.
 */
import { Component, ElementRef, afterNextRender, computed, inject } from '@angular/core';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { formatNombre } from '@commun/regles/argent/montants';
import { MODE_ESPECES } from '@commun/regles/argent/moyens-paiement';
import { dateEnLettres, etatRecu, messageRecu, moisDuRecu } from '@commun/regles/argent/recus';
import { lienWhatsapp } from '@commun/regles/messages/lien-whatsapp';
import { nomComplet } from '@commun/regles/personnes/noms';
import { numeroComplet } from '@commun/regles/personnes/telephone';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { PiluleRecu } from './pilule-recu';
import { SaisieCotisations } from './saisie-cotisations';

/** Le reçu qui vient d'être créé, et de quoi l'envoyer. */
@Component({
  selector: 'w-volet-recu',
  imports: [LogoWhatsapp, PiluleRecu],
  templateUrl: './volet-recu.html',
  styleUrl: './volet-recu.css',
})
export class VoletRecu {
  private readonly c = inject(SaisieCotisations);
  protected readonly g = inject(EspaceGestion);

  protected readonly recu = this.c.recus.recuCree;
  /**
   * Read once when the panel is created, so the facts and the message name the same treasurer.
   */
  protected readonly parNom = this.c.nomTresorier();
  /**
   * Follows the minute as well as the receipt; without a known state, the receipt is shown as
   * waiting.
   */
  protected readonly etat = computed(
    () => etatRecu(this.c.recus.recuDirect(), this.g.minute()) ?? 'attente',
  );
  protected readonly faits = computed(() => {
    const recu = this.recu();
    if (!recu) return [];
    // Two digits each, in the device's time zone: five past nine reads 09:05.
    const heure = new Date(recu.creeMs).toLocaleTimeString('fr-FR', {
      hour: '2-digit',
      minute: '2-digit',
    });
    const faits: [string, string | undefined][] = [
      ['Matricule', recu.destinataire.matricule],
      ['Pour', moisDuRecu(recu, this.g.debutAnnee())],
      ['Mode', recu.mode === MODE_ESPECES ? 'Espèces' : 'Virement bancaire'],
      ['Reçu par', this.parNom],
      ['Le', `${dateEnLettres(recu.creeMs)} à ${heure}`],
    ];
    // Removes facts without a value, such as a missing `matricule`, instead of showing a bare
    // label.
    return faits.filter(([, valeur]) => valeur);
  });
  protected readonly lien = computed(() => {
    const recu = this.recu();
    if (!recu) return '';
    // Without a server address, the page's own origin serves. Trailing slashes are removed so that
    // the path does not begin with two.
    const accueil = `${(adresseServeur() || location.origin).replace(/\/+$/, '')}/m/accueil`;
    const texte = messageRecu(
      { ...recu, parNom: this.parNom },
      recu.destinataire,
      this.g.groupe()?.nom,
      accueil,
      this.g.debutAnnee(),
    );
    return lienWhatsapp(numeroComplet(recu.destinataire), texte);
  });

  protected readonly nomComplet = nomComplet;
  protected readonly formatNombre = formatNombre;

  constructor() {
    const hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    // The header does not exist yet while the constructor runs, so this waits for the first
    // render.
    afterNextRender(() => {
      hote.closest('.t-corps')?.scrollTo({ top: 0 });
      // Le bouton touché a disparu : la lecture reprend au reçu.
      hote.querySelector<HTMLElement>('header')?.focus({ preventScroll: true });
    });
  }
}
