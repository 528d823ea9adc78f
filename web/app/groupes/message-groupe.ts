import {
  ChangeDetectionStrategy,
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
import { lienWhatsapp } from '@commun/regles/messages/destinataires';
import {
  CLE_PARTAGE_GROUPE,
  LONGUEUR_MAX_PARTAGE,
  PARTAGE_GROUPE_DEFAUT,
  VARIABLES_PARTAGE,
} from '@commun/regles/messages/modeles';
import { messagePartageGroupe, texteDePartage } from '@commun/regles/groupe/partage-groupe';
import { EspaceGestion } from '../gestion/etat/espace-gestion';

/** Le message qui part dans le groupe WhatsApp des membres. Il s'enregistre seul. */
@Component({
  selector: 'w-message-groupe',
  imports: [LogoWhatsapp, Volet],
  templateUrl: './message-groupe.html',
  styleUrl: './message-groupe.css',
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MessageGroupe {
  private readonly g = inject(EspaceGestion);

  readonly ferme = output<void>();

  protected readonly variables = VARIABLES_PARTAGE;
  protected readonly longueurMax = LONGUEUR_MAX_PARTAGE;

  // Suit le groupe ; ce que l'on vient d'envoyer compte déjà : fermer ne l'envoie pas deux fois.
  private readonly enregistre = linkedSignal(() => texteDePartage(this.g.groupe()));
  // Pris une fois, à l'ouverture : ce qu'un autre enregistre ne remplace pas ce que l'on tape.
  protected readonly brouillon = signal(untracked(this.enregistre) || PARTAGE_GROUPE_DEFAUT);
  protected readonly etat = signal('');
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
    void this.enregistrer();
  }

  protected async enregistrer(): Promise<void> {
    const id = this.g.groupeId();
    if (this.lecture() || !id) return;
    const propre = this.brouillon().trim().slice(0, LONGUEUR_MAX_PARTAGE);
    const texte = propre === PARTAGE_GROUPE_DEFAUT ? '' : propre;
    const avant = this.enregistre();
    if (texte === avant) return;
    this.enregistre.set(texte);
    const data = { [`messagesAuto.${CLE_PARTAGE_GROUPE}`]: texte };
    try {
      await this.g.ecrire([{ collection: 'groupes', id, type: 'update', data }]);
      this.etat.set('✓ Enregistré automatiquement');
    } catch {
      this.enregistre.set(avant);
      this.etat.set('⚠ Non enregistré : réessayez');
    }
  }

  protected fermer(): void {
    void this.enregistrer();
    this.ferme.emit();
  }
}
