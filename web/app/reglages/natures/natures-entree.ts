/*
 * Turns the gestures of the natures panel into changes of the list: naming, hiding, choosing an
 * icon, deleting and reordering. Each saved change is a function from one list to the next, handed
 * to ListeNatures, which queues it, shows it and applies it again to the list the server holds.
 * Such functions must therefore find their nature by id and give the same result when repeated. A
 * nature being added stays in `liste.nouvelle` until its name is saved, and TirerRang calls back
 * into `ranger` when a dragged row is released.
 */
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  booleanAttribute,
  computed,
  inject,
  input,
  linkedSignal,
} from '@angular/core';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import type { NomIcone } from '@commun/regles/application/noms-icones';
import {
  ICONES_NATURES,
  MAX_NATURES,
  MAX_NOM_NATURE,
  deplacerElement,
  nomDeNature,
} from '@commun/regles/argent/natures';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ListeNatures, type Nature } from './liste-natures';
import { TirerRang } from './tirer-rang';

/** Les natures des entrées de caisse : leur nom, leur ordre, et celles que le formulaire propose. */
@Component({
  selector: 'w-natures-entree',
  imports: [Icone],
  templateUrl: './natures-entree.html',
  styleUrls: ['../panneau.css', './natures-entree.css'],
  host: { class: 'w-carte' },
})
export class NaturesEntree {
  private readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly hote = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly injecteur = inject(Injector);

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly bloque = computed(() => this.lectureSeule() || !this.g.estAdmin);
  /**
   * `liste` and `tirer` need each other, so each reaches the other through an arrow function, run
   * only once both fields exist. `bloque` is passed directly and must stay declared above.
   */
  protected readonly liste: ListeNatures = new ListeNatures(
    this.bloque,
    () => !!this.tirer.tirage(),
  );
  protected readonly tirer: TirerRang = new TirerRang(
    () => this.liste.natures().length,
    (id, vers) => void this.ranger(id, vers),
  );
  /** La nature dont les icônes sont montrées. */
  protected readonly palette = linkedSignal<string | null, string | null>({
    source: this.g.groupeId,
    computation: () => null,
  });
  /**
   * Order is frozen while a save runs or a draft exists: the draft counts as a row on screen but
   * is not in the saved list.
   */
  protected readonly fixe = computed(
    () => this.bloque() || this.liste.enCours() || !!this.liste.nouvelle(),
  );
  /**
   * The draft counts too, so the limit is reached before it is named.
   */
  protected readonly plein = computed(() => this.liste.natures().length >= MAX_NATURES);
  protected readonly icones = ICONES_NATURES;
  protected readonly max = MAX_NOM_NATURE;

  protected ajouter(): void {
    if (this.bloque() || this.plein() || this.liste.nouvelle()) return;
    const id = `p-${idAleatoire(8).toLowerCase()}`;
    this.liste.nouvelle.set({ id, nom: '', icone: 'tag', actif: true, perso: true });
    this.viser(`nat_${id}`);
  }

  protected async renommer({ id, nom: avant }: Nature, champ: HTMLInputElement): Promise<void> {
    const nom = nomDeNature(champ.value);
    const nouvelle = this.liste.nouvelle();
    // Decided before the wait, because the draft may be cleared by the time the save runs.
    const neuve = nouvelle?.id === id ? nouvelle : null;
    // An empty name is left to `quitter`; an unchanged one needs no write.
    if (!nom || (nom === avant && !neuve)) return;
    const ecrit = await this.liste.enregistrer(() =>
      neuve
        ? {
            // Son icône a pu changer pendant l'attente ; déjà écrite, elle ne s'ajoute pas deux fois.
            appliquer: (natures) => [
              ...natures.filter((n) => n.id !== id),
              { ...(this.liste.nouvelle() ?? neuve), id, nom },
            ],
            dit: `Nature « ${nom} » ajoutée`,
          }
        : {
            // If the nature has been deleted elsewhere, the map finds no match and does not bring
            // it back.
            appliquer: (natures) => natures.map((n) => (n.id === id ? { ...n, nom } : n)),
            dit: `Nature renommée : « ${nom} »`,
          },
    );
    // Une nature refusée garde ce qui se tapait ; une autre reprend son nom.
    if (!ecrit && !neuve && document.activeElement !== champ) this.remettreNom(id, champ);
  }

  /** Le champ est quitté : vide, il ne nomme rien. */
  protected quitter(id: string, champ: HTMLInputElement): void {
    if (nomDeNature(champ.value)) return;
    // An existing nature gets its name back, whereas a draft left without a name is dropped along
    // with its error.
    if (this.liste.nouvelle()?.id !== id) return this.remettreNom(id, champ);
    this.liste.nouvelle.set(null);
    this.liste.erreur.set('');
  }

  private remettreNom(id: string, champ: HTMLInputElement): void {
    // Set on the field itself: the stored name did not change, so a binding would see nothing to
    // redraw over the typed text.
    champ.value = this.liste.natures().find((n) => n.id === id)?.nom ?? '';
  }

  protected basculer(id: string): void {
    void this.liste.enregistrer((natures) => {
      const nature = natures.find((n) => n.id === id);
      if (!nature) return null;
      // Fixed once, outside `appliquer`: flipping inside it would undo the change when it is
      // repeated on a list that already has it. Two quick taps still cancel out, since the second
      // waits its turn and reads the result of the first.
      const actif = !nature.actif;
      return {
        appliquer: (liste) => liste.map((n) => (n.id === id ? { ...n, actif } : n)),
        dit: `« ${nature.nom} » ${actif ? 'proposée' : 'masquée'} dans « Nouvelle entrée »`,
      };
    });
  }

  /** Un champ encore vide qui perdrait le focus emporterait la nature qu'on ajoute. */
  protected garderFocus(evenement: Event, neuve: boolean): void {
    if (neuve) evenement.preventDefault();
  }

  protected choisirIcone({ id, icone: avant }: Nature, icone: NomIcone): void {
    this.palette.set(null);
    const nouvelle = this.liste.nouvelle();
    // The draft's icon changes on this device only and is written later, with its name.
    if (nouvelle?.id === id) this.liste.nouvelle.set({ ...nouvelle, icone });
    else if (icone !== avant) {
      // Without `dit`, the change is saved with no journal entry and no success message.
      void this.liste.enregistrer(() => ({
        appliquer: (natures) => natures.map((n) => (n.id === id ? { ...n, icone } : n)),
      }));
    }
  }

  protected async supprimer({ id, nom }: Nature): Promise<void> {
    if (this.bloque()) return;
    // A draft was not saved yet, so it goes without a question or a write.
    if (this.liste.nouvelle()?.id === id) {
      this.liste.nouvelle.set(null);
      this.liste.erreur.set('');
      return;
    }
    const groupeId = this.g.groupeId();
    const oui = await this.dialogues.demander({
      titre: `Supprimer la nature « ${nom} » ?`,
      texte:
        "Elle ne sera plus proposée. Les entrées déjà enregistrées gardent son nom dans l'état financier.",
      bouton: 'Supprimer',
      danger: true,
    });
    // La question a pu rester ouverte pendant que le groupe changeait.
    if (!oui || groupeId !== this.g.groupeId()) return;
    await this.liste.enregistrer(() => ({
      appliquer: (natures) => natures.filter((n) => n.id !== id),
      dit: `Nature « ${nom} » supprimée`,
    }));
  }

  protected async monter(evenement: Event, id: string, pas: -1 | 1): Promise<void> {
    // Les flèches déplacent la nature, pas la page.
    evenement.preventDefault();
    // The first row moved up gives -1 and the last of six moved down gives 6; both are refused
    // below.
    const vers = this.liste.natures().findIndex((n) => n.id === id) + pas;
    if (this.fixe() || vers < 0 || vers >= this.liste.natures().length) return;
    await this.ranger(id, vers);
    // Éteinte pendant l'écriture, ou déplacée par le dessin, la poignée a perdu le focus.
    this.viser(`nat_${id}_poignee`, () => document.activeElement === document.body);
  }

  protected saisir(evenement: PointerEvent, id: string, place: number, rang: HTMLElement): void {
    if (this.fixe()) return;
    this.palette.set(null);
    // The height measured at this moment serves as the step between rows for the whole drag.
    this.tirer.saisir(evenement, id, place, rang.offsetHeight);
  }

  /**
   * `vers` is a fixed index, while the starting place is searched again in each list, which may
   * have changed since the gesture. Index 2 is announced as rank 3.
   */
  private ranger(id: string, vers: number): Promise<boolean> {
    return this.liste.enregistrer((natures) => {
      const nature = natures.find((n) => n.id === id);
      if (!nature) return null;
      return {
        appliquer: (liste) => {
          const de = liste.findIndex((n) => n.id === id);
          return deplacerElement(liste, de, vers);
        },
        dit: `« ${nature.nom} » placée au rang ${vers + 1}`,
      };
    });
  }

  /** `si` se demande une fois le nouvel ordre dessiné : la personne a pu aller ailleurs depuis. */
  private viser(id: string, si = () => true): void {
    const focus = () => {
      if (si()) this.hote.querySelector<HTMLElement>(`#${id}`)?.focus();
    };
    // The target may not be drawn yet, hence the wait for the next render. The injector is passed
    // explicitly because event handlers run outside an injection context.
    afterNextRender({ read: focus }, { injector: this.injecteur });
  }
}
