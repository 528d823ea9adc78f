/*
 * Shows a panel that records a phone number for one member. The dial code lives in a signal seeded
 * from the member, while the digits stay in the DOM input and are read back when saving. Saving
 * validates both together, writes them to the member's record through the management space, and
 * closes the panel once the action reports success.
 */
import {
  Component,
  ElementRef,
  afterNextRender,
  computed,
  inject,
  input,
  linkedSignal,
  output,
  viewChild,
} from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { Tel } from '@commun/kit/champ-tel';
import { Volet } from '@commun/kit/volet';
import type { Membre } from '@commun/regles/enregistrements';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import {
  erreurTelephone,
  indicatifDe,
  longueurMaxNationale,
  telEtIndicatif,
} from '@commun/regles/personnes/telephone';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

/** Donner un numéro au membre qui n'en a pas, pour lui écrire sur WhatsApp. */
@Component({
  selector: 'w-volet-tel',
  imports: [Tel, Volet],
  templateUrl: './volet-tel.html',
  styles: '.w-ligne { padding-inline: 0 }',
})
export class VoletTel {
  readonly membre = input.required<Membre>();
  readonly fermer = output<void>();

  private readonly g = inject(EspaceGestion);
  private readonly hote: HTMLElement = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly volet = viewChild.required(Volet);

  /** Sa fiche telle qu'elle est maintenant. */
  protected readonly m = computed((): Membre => {
    const sienne = ({ id }: Membre) => id === this.membre().id;
    // The lists are searched first so that a record changed while the panel is open replaces the
    // input; the member passed in serves when neither list is loaded or holds that id.
    return this.g.membresTous()?.find(sienne) ?? this.g.membres()?.find(sienne) ?? this.membre();
  });
  /**
   * Another admin's record is protected, but an admin may still edit their own: the id is turned
   * into a string before the comparison with uid.
   */
  protected readonly protege = computed(
    () => this.m().profil === 'admin' && String(this.m().id) !== this.g.uid,
  );
  /**
   * Starts from the member's own dial code and can be overwritten by changer(); a new member in
   * the input resets it.
   */
  protected readonly ind = linkedSignal(() => indicatifDe(this.membre()));
  protected readonly chiffres = computed(() => longueurMaxNationale(this.ind()));
  protected readonly envoi = new ActionEnCours();

  protected readonly nom = nomComplet;
  protected readonly ini = initialesMembre;

  constructor() {
    // The input does not exist in the DOM until the first render, so focusing it directly in the
    // constructor would find nothing.
    afterNextRender(() => this.champ()?.focus({ preventScroll: true }));
  }

  private champ(): HTMLInputElement | null {
    return this.hote.querySelector<HTMLInputElement>('#wa_tel');
  }

  protected quitter(): void {
    this.volet().quitter();
  }

  protected changer(indicatif: string): void {
    this.ind.set(indicatif);
    // The old error was computed for the previous dial code, so it is cleared with the change.
    this.envoi.erreur.set('');
  }

  protected async enregistrer(): Promise<void> {
    // Ce que le champ montre : un « + » sans pays n'est pas encore un numéro.
    const saisi = this.champ()?.value ?? '';
    // A second submit during a running write stops here, before any validation or new write.
    if (this.protege() || this.envoi.enCours()) return;
    const erreur = erreurTelephone(saisi, this.ind());
    if (erreur) return this.envoi.erreur.set(erreur);
    const m = this.m();
    const groupeId = this.g.groupeId() ?? '';
    // Admins and ordinary members are stored in separate collections, so the profile decides where
    // the update goes.
    const collection = m.profil === 'admin' ? 'admins' : 'members';
    const data = telEtIndicatif(saisi, this.ind());
    const cible = { id: String(m.id), nom: nomComplet(m) };
    const texte = `Numéro de ${cible.nom} ajouté`;
    const ecrire = this.g.ecritureNotee('modification', texte, { cible, groupeId });
    const fait = await this.envoi.faire(
      () => ecrire([{ collection, id: m.id, type: 'update', data }]),
      'Enregistrement impossible : réessayez.',
    );
    // On failure the panel stays open, with the typed number still in the field for another try.
    if (fait) this.volet().fermer();
  }
}
