import {
  Component,
  ElementRef,
  computed,
  inject,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { adresseServeur } from '@commun/donnees/pont-natif';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { Volet } from '@commun/kit/volet';
import {
  CLE_PARTAGE_GROUPE,
  LONGUEUR_MAX_PARTAGE,
  PARTAGE_GROUPE_DEFAUT,
  VARIABLES_PARTAGE,
} from '@commun/regles/messages/modeles';
import { messagePartageGroupe, texteDePartage } from '@commun/regles/groupe/partage-groupe';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { lienWhatsapp } from '@commun/regles/messages/lien-whatsapp';
import { Valeur } from '@commun/kit/directives/valeur';

/** Le message qui part dans le groupe WhatsApp des membres. Il s'enregistre seul. */
@Component({
  selector: 'w-message-groupe',
  imports: [LogoWhatsapp, Valeur, Volet],
  templateUrl: './message-groupe.html',
  styleUrl: './message-groupe.css',
})
export class MessageGroupe {
  private readonly g = inject(EspaceGestion);

  readonly ferme = output<void>();

  protected readonly variables = VARIABLES_PARTAGE;
  protected readonly longueurMax = LONGUEUR_MAX_PARTAGE;

  private readonly groupeId = untracked(this.g.groupeId);
  /** Le texte que tient le groupe. */
  private readonly tenu = computed(() => texteDePartage(this.g.groupe()));
  /** Ce qui est enregistré, autant qu'on le sache : rien après un échec, qui a pu passer quand même. */
  private readonly enregistre = linkedSignal<string | null>(() => this.tenu());
  /** Le dernier texte à écrire, tant que le serveur n'a pas répondu. */
  private aEcrire: string | null = null;
  private ecritures = Promise.resolve();
  private readonly resultat = signal<{ texte: string; ecrit: boolean } | null>(null);

  // Pris une fois, à l'ouverture : ce qu'un autre enregistre ne remplace pas ce que l'on tape.
  protected readonly brouillon = signal(untracked(this.tenu) || PARTAGE_GROUPE_DEFAUT);
  protected readonly etat = computed(() => {
    const resultat = this.resultat();
    if (!resultat) return '';
    return resultat.ecrit || resultat.texte === this.tenu()
      ? '✓ Enregistré automatiquement'
      : '⚠ Non enregistré : réessayez';
  });
  protected readonly lecture = computed(() => this.g.lectureSeule() || !this.g.estGestion);
  protected readonly origine = computed(() => this.brouillon().trim() === PARTAGE_GROUPE_DEFAUT);
  protected readonly apercu = computed(() =>
    messagePartageGroupe(
      this.g.groupe(),
      this.g.typeGroupe().nom,
      adresseServeur() || location.origin,
      this.brouillon(),
    ),
  );
  protected readonly lien = computed(() => lienWhatsapp('', this.apercu()));

  private readonly texte = viewChild.required<ElementRef<HTMLTextAreaElement>>('texte');

  protected inserer(variable: string): void {
    const champ = this.texte().nativeElement;
    const { selectionStart: debut, selectionEnd: fin, value } = champ;
    const suite = value.slice(0, debut) + variable + value.slice(fin);
    champ.value = suite.slice(0, LONGUEUR_MAX_PARTAGE);
    this.brouillon.set(champ.value);
    champ.focus();
    const curseur = debut + variable.length;
    champ.setSelectionRange(curseur, curseur);
  }

  protected retablir(): void {
    this.brouillon.set(PARTAGE_GROUPE_DEFAUT);
    this.enregistrer();
  }

  protected enregistrer(): void {
    // Le groupe ouvert a pu disparaître : le texte n'est pas pour celui qui le remplace.
    if (this.lecture() || !this.groupeId || this.g.groupeId() !== this.groupeId) return;
    const propre = this.brouillon().trim().slice(0, LONGUEUR_MAX_PARTAGE);
    const texte = propre === PARTAGE_GROUPE_DEFAUT ? '' : propre;
    if (texte === (this.aEcrire ?? this.enregistre())) return;
    this.aEcrire = texte;
    // L'une après l'autre : la dernière l'emporte.
    this.ecritures = this.ecritures.then(() => this.ecrire(texte, this.groupeId!));
  }

  private async ecrire(texte: string, id: string): Promise<void> {
    if (texte !== this.aEcrire) return;
    const data = { [`messagesAuto.${CLE_PARTAGE_GROUPE}`]: texte };
    const ecrit = await this.g.ecrire([{ collection: 'groupes', id, type: 'update', data }]).then(
      () => true,
      () => false,
    );
    this.enregistre.set(ecrit ? texte : null);
    this.resultat.set({ texte, ecrit });
    if (texte === this.aEcrire) this.aEcrire = null;
  }

  protected fermer(): void {
    this.enregistrer();
    this.ferme.emit();
  }
}
