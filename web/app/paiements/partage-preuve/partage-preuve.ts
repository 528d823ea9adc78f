/*
 * Turns an image shared from the phone into the proof of one pending payment of the signed-in
 * person. The constructor starts reading the stored image while a live list of payments is
 * narrowed to candidate choices, one of which stays selected. The two paths are independent: the
 * image may arrive before or after the list. The stored copy is erased only through ignorer or
 * envoye, so merely leaving the screen keeps it.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, DestroyRef, computed, inject, linkedSignal, signal } from '@angular/core';
import { Router, RouterLink } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Icone } from '@commun/kit/icone';
import { PreuvePaiement } from '@commun/kit/preuve-paiement';
import { Suivi } from '@commun/kit/suivi';
import { formatNombre } from '@commun/regles/argent/montants';
import { attendusDe } from '@commun/regles/argent/paiements-suivis';
import { dateHeure } from '@commun/regles/mois/dates-fr';
import { lireCapture, oublierCapture, partageNatif } from './capture-partagee';
import { type ChoixPreuve, choixPreuve } from './choix-preuve';

/** L'image partagée depuis le téléphone devient la preuve d'un paiement qui attend. */
@Component({
  selector: 'w-partage-preuve',
  imports: [Icone, NgTemplateOutlet, PreuvePaiement, RouterLink, Suivi],
  templateUrl: './partage-preuve.html',
  styleUrl: './partage-preuve.css',
})
export class PartagePreuve {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);

  protected readonly chargement = signal(true);
  protected readonly fichier = signal<File | null>(null);
  protected readonly apercu = signal('');
  protected readonly fait = signal(false);

  private readonly uid = computed(() => this.k.session()?.uid ?? '');
  protected readonly connecte = computed(() => !!this.uid());
  protected readonly suiteConnexion = partageNatif()
    ? 'Elle vous attend : elle s’ouvrira juste après la connexion.'
    : 'Ensuite, partagez-la à nouveau.';

  protected readonly paiements = this.k.ecouterSelon(() => attendusDe(this.uid()));
  protected readonly choix = computed(() => choixPreuve(dejaLa(this.paiements.docs())));
  /** Un paiement qui arrive entre-temps ne prend pas la place de celui que la personne a sous les yeux. */
  protected readonly choisi = linkedSignal<ChoixPreuve[], ChoixPreuve | null>({
    source: this.choix,
    // With b selected, a refreshed list c, a, b still gives b, taken from the new list so its data
    // is current. If b is gone, the first choice replaces it; an empty list gives null.
    computation: (choix, avant) =>
      choix.find(({ id }) => id === avant?.value?.id) ?? choix[0] ?? null,
  });

  protected readonly nombre = formatNombre;
  protected readonly quand = dateHeure;

  private parti = false;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      // The read may still be pending here. Without this flag, chercher would resume after
      // destruction and create an object URL that nothing revokes.
      this.parti = true;
      URL.revokeObjectURL(this.apercu());
    });
    void this.chercher();
  }

  private async chercher(): Promise<void> {
    const fichier = await lireCapture();
    if (this.parti) return;
    this.fichier.set(fichier);
    if (fichier) this.apercu.set(URL.createObjectURL(fichier));
    this.chargement.set(false);
  }

  protected async ignorer(): Promise<void> {
    await oublierCapture();
    this.fichier.set(null);
    await this.routeur.navigateByUrl('/');
  }

  protected envoye(): void {
    this.fait.set(true);
    // Not awaited: the success state shows without waiting for the erasure.
    void oublierCapture();
  }
}
