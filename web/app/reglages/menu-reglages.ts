/*
 * Prepares the rows of the settings menu from the group held by EspaceGestion and the rights read
 * through ReglagesPermis. The lists are computed signals, so they follow the signals they read,
 * and rows that do not apply are removed before the template gets them. Nothing is saved here:
 * requests leave as outputs, and the parent decides what to open, import or export.
 */
import { Component, computed, inject, input, output } from '@angular/core';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { naturesActives } from '@commun/regles/argent/natures';
import { formatNombre } from '@commun/regles/argent/montants';
import { lienPartageGroupe } from '@commun/regles/groupe/partage-groupe';
import { MOIS, jourLimiteDe } from '@commun/regles/mois/mois';
import { reglagesPrets, texteTaux } from '@commun/regles/prets/conditions';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { MarqueGroupe } from '../partage/marque-groupe';
import { MODES_TUVO_GROUPE, modeTuvoGroupe } from '../guide/modes-groupe';
import { Apparence } from './apparence';
import { ReglagesPermis } from './reglages-permis';
import type { VueReglages } from './vues-reglages';

/** Une vue à ouvrir, et le champ où commencer. */
export interface OuvertureReglage {
  vue: VueReglages;
  champ?: string;
}

/**
 * Wider than VueReglages because two rows open no view. A further id of that kind needs its own
 * branch in toucher, or `vue: id` stops compiling there.
 */
interface LigneFonction {
  id: VueReglages | 'import' | 'couleur';
  nom: string;
  valeur?: string;
}

/** Les réglages sur un téléphone : une ligne chacun, avec sa valeur. */
@Component({
  selector: 'w-menu-reglages',
  imports: [Apparence, Icone, LogoWhatsapp, MarqueGroupe],
  templateUrl: './menu-reglages.html',
  styleUrl: './menu-reglages.css',
})
export class MenuReglages {
  protected readonly g = inject(EspaceGestion);
  protected readonly permis = new ReglagesPermis();

  readonly lectureSeule = input(false);
  readonly exportEnCours = input(false);
  readonly ouvrir = output<OuvertureReglage>();
  readonly editerMessage = output();
  readonly importer = output();
  readonly exporter = output();

  /**
   * An empty server address falls back to the origin of the page, so the link keeps a host.
   */
  protected readonly lien = computed(() =>
    lienPartageGroupe(
      this.g.groupe(),
      this.g.typeGroupe().nom,
      adresseServeur() || location.origin,
    ),
  );

  protected readonly infos = computed(() => {
    const groupe = this.g.groupe();
    // A price that is missing or not a number is shown as 0 FCFA.
    const prix = groupe?.prixCarte;
    const lignes = [
      { nom: 'Nom du groupe', valeur: groupe?.nom ?? '', champ: 'cfg_nom' },
      {
        nom: 'Prix de la carte de membre',
        valeur: `${formatNombre(typeof prix === 'number' ? prix : 0)} FCFA / an`,
        champ: 'cfg_prixCarte',
      },
      {
        nom: 'Date limite mensuelle',
        valeur: `le ${jourLimiteDe(groupe)}`,
        champ: 'cfg_jourLimite',
      },
      { nom: 'Mot de passe des nouveaux', valeur: '••••••••', champ: 'cfg_mdpDefaut' },
    ];
    // The card price only makes sense for groups with the member card. The row is recognised by
    // its `champ`, so renaming that key means changing it here too.
    return lignes.filter(
      ({ champ }) => champ !== 'cfg_prixCarte' || this.g.fonctions().carteMembre,
    );
  });

  /**
   * The strict comparison turns a missing group or missing payment settings into false rather than
   * undefined.
   */
  protected readonly enLigne = computed(() => this.g.groupe()?.paiementEnLigne?.actif === true);

  /** Ce que le groupe fait, et comment ; `id` est aussi la marque que suit le guide. */
  protected readonly fonctions = computed((): LigneFonction[] => {
    const { admin, paiement, annee, natures, prets } = this.permis;
    const groupe = this.g.groupe();
    const conditions = reglagesPrets(groupe);
    // A month index outside the table gives an empty text instead of "undefined".
    const mois = MOIS[this.g.debutAnnee()] ?? '';
    const mode = modeTuvoGroupe(groupe?.tuvo);
    const lignes: (LigneFonction & { si: boolean })[] = [
      { id: 'paiement', nom: 'Paiement en ligne des cotisations', si: paiement() },
      { id: 'whatsapp', nom: 'Messages WhatsApp', si: admin },
      {
        id: 'annee',
        nom: 'Année des cotisations',
        si: annee(),
        valeur: this.g.moisLibres() ? `${mois} · mois libres` : mois,
      },
      {
        id: 'natures',
        nom: 'Natures des entrées',
        si: natures(),
        valeur: `${naturesActives(groupe?.naturesEntree).length} proposées`,
      },
      {
        id: 'prets',
        nom: 'Prêts aux membres',
        si: prets(),
        valeur: conditions.actif ? texteTaux(conditions) : 'Non proposés',
      },
      { id: 'import', nom: 'Importer des membres (Excel)', si: true },
      { id: 'couleur', nom: 'Couleur du groupe', si: admin },
      {
        id: 'tuvo',
        nom: 'Tuvo, le guide',
        si: true,
        valeur: MODES_TUVO_GROUPE.find(({ id }) => id === mode)?.nom ?? '',
      },
    ];
    // `si` decides whether a row stays; the declared return type then hides it from the callers.
    return lignes.filter(({ si }) => si);
  });

  /**
   * Import has its own output and the colour row emits nothing; the other ids are themselves view
   * names and open without a starting field.
   */
  protected toucher(id: LigneFonction['id']): void {
    if (id === 'import') this.importer.emit();
    else if (id !== 'couleur') this.ouvrir.emit({ vue: id });
  }
}
