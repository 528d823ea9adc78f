/*
 * Lines up the round controls: plain icon buttons, counters, add buttons in four tints, and
 * avatars. Everything is fixed markup without state or handlers; the colours come from classes
 * placed beside the base one.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * An aria-label replaces the content of a button for screen readers, so the number in the badge is
 * not read out. That is why the label repeats it: a badge of 6 goes with « 6 en attente », and 0
 * with « rien en attente ». Change the two together. The small plus signs need no words either,
 * since the label of their button already says what is added.
 */
@Component({
  selector: 'g-ronds',
  imports: [Icone],
  template: `
    <button type="button" class="w-rond" aria-label="Fermer"><w-icone nom="close" /></button>
    <button type="button" class="w-rond" aria-label="Année suivante" disabled>
      <w-icone nom="chevron-right" />
    </button>
    <button type="button" class="w-rond rouge" aria-label="Supprimer cette entrée">
      <w-icone nom="close" />
    </button>
    <button type="button" class="w-rond" aria-label="À faire, 6 en attente">
      <w-icone nom="bell" /> <span class="w-pastille-nb">6</span>
    </button>
    <button type="button" class="w-rond" aria-label="À faire, rien en attente">
      <w-icone nom="bell" /> <span class="w-pastille-nb zero">0</span>
    </button>
    <button type="button" class="w-btn-or-icone" aria-label="Cotiser pour Awa Ndiaye">
      <w-icone nom="coins" /><span class="w-plus-or"><w-icone nom="plus" [taille]="12" /></span>
    </button>
    <button type="button" class="w-ajout or" aria-label="Nouvelle entrée">
      <w-icone nom="coins" /><span class="w-ajout-plus"><w-icone nom="plus" [taille]="12" /></span>
    </button>
    <button type="button" class="w-ajout vert" aria-label="Ajouter un membre">
      <w-icone nom="membre-plus" /><span class="w-ajout-plus"
        ><w-icone nom="plus" [taille]="12"
      /></span>
    </button>
    <button type="button" class="w-ajout rouge" aria-label="Ajouter une dépense">
      <w-icone nom="trending-down" /><span class="w-ajout-plus"
        ><w-icone nom="plus" [taille]="12"
      /></span>
    </button>
    <button type="button" class="w-ajout nuit" aria-label="Ajouter un événement">
      <w-icone nom="calendar" /><span class="w-ajout-plus"
        ><w-icone nom="plus" [taille]="12"
      /></span>
    </button>
    <span class="w-avatar">AN</span> <span class="w-avatar or">001</span>
    <span class="w-avatar rouge">014</span> <span class="w-groupe-logo">KS</span>
  `,
})
export class Ronds {
  static readonly titre = 'Ronds, ajouts, comptes';
  static readonly aide = 'Une icône seule a toujours un nom pour les lecteurs d’écran.';
}
