/*
 * Collects an amount, a date, a reason and a nature, then writes them as one cash entry. Signals
 * hold what is typed and what is chosen; the nature and the event are computed from those choices
 * with a default when nothing has been picked, so they follow the lists as they arrive. Submitting
 * goes through the form's validation, then `enregistrer`, which freezes the defaults, announces
 * the date, waits for the write and closes the sheet on success. A refused or blocked write leaves
 * the sheet open.
 */
import { Component, computed, inject, input, output, signal, viewChild } from '@angular/core';
import {
  FormField,
  FormRoot,
  form,
  maxLength,
  min,
  required,
  validate,
} from '@angular/forms/signals';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { Choix } from '@commun/kit/directives/choix';
import { Montant } from '@commun/kit/directives/montant';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { montrerErreurs } from '@commun/kit/formulaire';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import { decroissant, erreurAnnee } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import { MOTIF_NATURE_PERSO, naturesActives } from '@commun/regles/argent/natures';
import type { ChampsDe } from '@commun/regles/collections';
import { evenementsAVenir } from '@commun/regles/evenements/echeances';
import { dateAbregee } from '@commun/regles/mois/dates-fr';
import { dateLocale, dateIso } from '@commun/regles/mois/mois';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { SaisieCaisse } from '../saisie-caisse';

/**
 * Serves twice: as the form's validation limit and as the final cut applied to the cleaned text
 * before it is written.
 */
const LONGUEUR_MOTIF = 120;
const LONGUEUR_NOM = 80;

/**
 * Keyed by nature id. A nature absent from this table, such as one the group added, falls back to
 * its own name in `exemple`.
 */
const EXEMPLES: Readonly<Record<string, string>> = {
  'depot-initial': 'Caisse au 1er novembre 2026',
  don: 'Don de M. Diagne',
  evenement: 'Don de Mme Sow',
  vente: 'Vente de tee-shirts',
  location: 'Location des bâches',
  autre: 'Reliquat du Magal',
};

/** Noter une entrée de caisse ; `fermer` porte la phrase à dire quand elle est enregistrée. */
@Component({
  selector: 'w-nouvelle-entree',
  imports: [Choix, FormField, FormRoot, Icone, Montant, Suivi, TempsDeVoir, Volet],
  templateUrl: './nouvelle-entree.html',
  styleUrl: '../saisie-caisse.css',
})
export class NouvelleEntree {
  /** Propose de passer à la cotisation d'un membre, qui ne se note pas ici. */
  readonly parMembre = input(false);
  readonly cotiser = output();
  /** Le jour de l'entrée qui part : sans réponse, la liste dira si elle est arrivée. */
  readonly partie = output<string>();
  readonly fermer = output<string | undefined>();

  private readonly g = inject(EspaceGestion);
  protected readonly caisse = new SaisieCaisse();
  private readonly volet = viewChild.required(Volet);
  protected dit: string | undefined;

  /**
   * The amount starts at 0, which the minimum of 1 rejects, so an untouched form cannot be
   * submitted.
   */
  private readonly saisie = signal({ montant: 0, date: dateIso(), motif: '' });
  protected readonly f = form(
    this.saisie,
    (champ) => {
      min(champ.montant, 1, { message: 'Indiquez le montant.' });
      required(champ.date, { message: 'Choisissez la date.' });
      // Returning nothing means the date is valid; an error is produced only when `erreurAnnee`
      // gives a message.
      validate(champ.date, ({ value }) => {
        const message = erreurAnnee(value());
        return message ? { kind: 'annee', message } : null;
      });
      maxLength(champ.motif, LONGUEUR_MOTIF);
    },
    {
      submission: {
        action: () => this.enregistrer(),
        // Field errors are shown only if `groupePermis` first returns a group; otherwise the right
        // to write is the matter, not the input.
        onInvalid: (f) => this.caisse.groupePermis() && montrerErreurs(f),
      },
    },
  );
  protected readonly apres = computed(() => this.caisse.texteCaisseApres(this.saisie().montant));

  // ——— D'où vient l'argent

  protected readonly natures = computed(() => naturesActives(this.g.groupe()?.naturesEntree));
  protected readonly choix = signal('');
  /**
   * Takes the first that exists: the explicit choice, the initial deposit when the entries list
   * has arrived without error and is empty, the first nature other than the deposit, then the
   * first nature of all. With `docs()` undefined, the comparison with 0 fails and the deposit is
   * not proposed. A choice whose nature is no longer active falls through in the same way.
   */
  protected readonly nature = computed(() => {
    const natures = this.natures();
    const de = (id: string) => natures.find((nature) => nature.id === id);
    const { docs, erreur } = this.g.listes.entrees;
    // Une liste qui manque n'est pas une caisse qui commence.
    const debut = !erreur() && docs()?.length === 0 ? de('depot-initial') : undefined;
    return (
      de(this.choix()) ?? debut ?? natures.find(({ id }) => id !== 'depot-initial') ?? natures[0]!
    );
  });
  protected readonly exemple = computed(() => {
    const { id, nom } = this.nature();
    return `Ex. ${EXEMPLES[id] ?? nom}`;
  });

  // ——— Le don fait pour un événement

  protected readonly listeEvenements = this.g.listes.evenements;
  /**
   * Upcoming events come first, in the order `evenementsAVenir` gives, then the others by
   * descending date. The split compares object identity, so both arrays must hold the same event
   * objects. The sort acts on the array made by `filter` and leaves the source list untouched. A
   * missing name leaves just the date in the label, without a dash.
   */
  protected readonly evenements = computed(() => {
    const tous = dejaLa(this.g.evenements());
    const aVenir = evenementsAVenir(tous);
    const passes = tous.filter((evenement) => !aVenir.includes(evenement));
    passes.sort((a, b) => decroissant(a.date, b.date));
    return [...aVenir, ...passes].map(({ id, nom, date }) => ({
      id,
      nom: nom ?? '',
      libelle: [nom, dateAbregee(dateLocale(date).getTime())].filter(Boolean).join(' — '),
    }));
  });
  protected readonly evtChoisi = signal('');
  /**
   * Falls back to the first event of the list, and is undefined when there is none; `enregistrer`
   * checks for that case.
   */
  protected readonly evenement = computed(() => {
    const evenements = this.evenements();
    return evenements.find(({ id }) => id === this.evtChoisi()) ?? evenements[0];
  });

  protected quitter(): void {
    this.volet().quitter();
  }

  /**
   * Reads the form and the choices once, before any waiting, so later changes on screen do not
   * alter what is sent.
   */
  private async enregistrer(): Promise<void> {
    const groupeId = this.caisse.groupePermis();
    if (!groupeId) return;
    const { montant, date, motif: tape } = this.saisie();
    // Characters are removed before trimming, so spaces they were hiding at the ends go too: `"
    // Don "` typed with its quotes becomes `Don`.
    const motif = tape
      .replace(/[<>"`]/g, '')
      .trim()
      .slice(0, LONGUEUR_MOTIF);
    const nature = this.nature();
    const evenement = nature.id === 'evenement' ? this.evenement() : undefined;
    if (nature.id === 'evenement' && !evenement) {
      return this.caisse.dire("Choisissez l'événement du don");
    }
    // Ce qui part reste choisi : arrivée dans la liste, l'entrée changerait ce qui est proposé d'office.
    this.choix.set(nature.id);
    if (evenement) this.evtChoisi.set(evenement.id);
    // The two spreads add nothing when their condition is falsy, so `evenementId` and `natureNom`
    // are absent from the record rather than present and undefined.
    const entree: ChampsDe<'entrees'> = {
      date,
      montant,
      nature: nature.id,
      motif,
      ...(evenement && { evenementId: evenement.id }),
      ...(MOTIF_NATURE_PERSO.test(nature.id) && { natureNom: nature.nom }),
    };
    const auteur = { par: this.g.uid, parNom: this.g.nomTresorier().slice(0, LONGUEUR_NOM) };
    const somme = formatMontant(montant);
    const texte = evenement
      ? `Don pour l'événement « ${evenement.nom} »${motif && ` (${motif})`} : ${somme}`
      : `Entrée de caisse (${nature.releve})${motif && ` « ${motif} »`} : ${somme}`;
    // Emitted before the wait, because the reply may come late or not at all.
    this.partie.emit(date);
    if (!(await this.caisse.enregistrer('entrees', groupeId, entree, texte, { auteur }))) return;

    const fait = evenement ? `Don enregistré pour « ${evenement.nom} »` : 'Entrée enregistrée';
    // Set before the sheet is told to close, so the sentence is ready for whatever runs on
    // closing.
    this.dit = `${fait} : la caisse est à jour`;
    this.volet().fermer();
  }
}
