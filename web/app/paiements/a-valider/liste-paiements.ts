/*
 * Lists payments awaiting a decision and lets a manager open a capture or decide on each one. The
 * parent supplies the payments; captures are prepared only when it asks for them, and decisions go
 * through DecisionsPaiements, whose busy set, question and outcome are passed on to the template.
 * A single signal holds the id of the uncovered row, so two rows cannot be open together. The
 * first time a named list has rows, its first row demonstrates the gesture, and a module-level set
 * remembers this across instances.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  untracked,
  viewChildren,
} from '@angular/core';
import { EnFinDePage } from '@commun/kit/directives/en-fin-de-page';
import { TempsDeVoir } from '@commun/kit/directives/temps-de-voir';
import { Icone } from '@commun/kit/icone';
import { jourDuPaiement, libellePaiement } from '@commun/regles/argent/decisions-paiement';
import { formatMontant } from '@commun/regles/argent/montants';
import { nomFournisseur } from '@commun/regles/argent/paiements-suivis';
import type { Paiement } from '@commun/regles/enregistrements';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { initialesGroupe } from '@commun/regles/groupe/groupe-choisi';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { DecisionPaiement } from '../../etat/gestion/paiements-a-verifier';
import { CapturesPaiement } from './captures';
import { DecisionsPaiements } from './decisions';
import { MemeArgent } from './meme-argent';
import { GlisserLigne } from './glisser-ligne';

/** Les listes qui ont déjà montré, depuis l'ouverture de l'application, que leurs lignes glissent. */
const indicesMontres = new Set<string>();
const AVANT_INDICE_MS = 900;

/** Des paiements par lien à valider d'un toucher, ou à refuser en glissant leur ligne. */
@Component({
  selector: 'w-liste-paiements',
  imports: [EnFinDePage, GlisserLigne, Icone, MemeArgent, TempsDeVoir],
  templateUrl: './liste-paiements.html',
  styleUrl: './liste-paiements.css',
  host: { '[class.avec-captures]': 'captures()', '(document:pointerdown)': 'surAppui($event)' },
})
export class ListePaiements {
  readonly paiements = input.required<readonly Paiement[]>();
  /** Montre les captures jointes. */
  readonly captures = input(false);
  /** Nom de cette liste, pour ne montrer le geste qu'une fois. */
  readonly indice = input('');
  /** Une ligne sans capture à montrer a été touchée. */
  readonly voir = output<void>();

  protected readonly g = inject(EspaceGestion);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly lignes = viewChildren(GlisserLigne);
  private readonly preuves = new CapturesPaiement();
  private readonly decisions = new DecisionsPaiements();

  protected readonly images = this.preuves.images;
  protected readonly occupes = this.decisions.enCours;
  protected readonly question = this.decisions.question;
  protected readonly issue = (paiement: Paiement) => this.decisions.issue(paiement);
  protected readonly bloque = this.g.lectureSeule;
  /** La seule ligne dont l'action est découverte. */
  protected readonly ouverte = linkedSignal<readonly Paiement[], string | null>({
    source: this.paiements,
    // Runs again for each new list: the open row stays open only while its id is still present.
    // With "b" open, going from a, b, c to a, c gives null, whereas a refresh that keeps "b"
    // changes nothing.
    computation: (liste, avant) => liste.find(({ id }) => id === avant?.value)?.id ?? null,
  });

  protected readonly avecRepere = avecRepere;
  protected readonly montant = formatMontant;
  protected readonly fournisseur = nomFournisseur;
  protected readonly initiales = (nom?: string) => initialesGroupe(nom) || '?';

  constructor() {
    effect(() => {
      const paiements = this.paiements();
      // Only the list and the captures flag should trigger this effect; untracked keeps signals
      // read inside preparer from running it again.
      if (this.captures()) untracked(() => this.preuves.preparer(paiements));
    });
    let minuteur: ReturnType<typeof setTimeout> | undefined;
    effect(() => {
      const indice = this.indice();
      // An empty list returns before its name is recorded, so the hint waits for the first
      // payments. Once recorded, later list changes stop here.
      if (!indice || indicesMontres.has(indice) || !this.paiements().length) return;
      indicesMontres.add(indice);
      // Rows are looked up when the timer fires, not when it is set, so a list emptied meanwhile
      // simply shows nothing.
      minuteur = setTimeout(() => this.lignes()[0]?.montrer(), AVANT_INDICE_MS);
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(minuteur));
  }

  protected faits(paiement: Paiement): string[] {
    // Without captures this is false, and a payment with no day gives an empty string: both leave
    // the label alone in the result.
    const jour = this.captures() && jourDuPaiement(paiement).replace(' ', '\u00a0');
    return [libellePaiement(paiement), ...(jour ? [jour] : [])];
  }

  protected surAppui({ target }: Event): void {
    if (!this.hote.contains(target as Node)) this.ouverte.set(null);
  }

  protected toucher({ id, membreId, membreNom }: Paiement): void {
    // False when captures are off, undefined when none is loaded for this id; either way the tap
    // falls through to voir.
    const image = this.captures() && this.images().get(id);
    const nom = avecRepere(membreNom || 'paiement', this.g.repere(membreId));
    if (image) this.g.afficheGrande.ouvrir(image, `Capture — ${nom}`);
    else this.voir.emit();
  }

  protected async decider(paiement: Paiement, action: DecisionPaiement): Promise<void> {
    // One decision at a time: a tap made while another is in progress is dropped. If the decision
    // does not go through, the row stays open for another try.
    if (this.occupes().size || !(await this.decisions.decider(paiement, action))) return;
    this.ouverte.set(null);
  }
}
