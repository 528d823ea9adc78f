import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Router } from '@angular/router';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import { SuppressionCompte } from '../verrou/compte/suppression-compte';
import { ExportGroupe } from './export-groupe';

interface EtatCreateur {
  groupeId: string;
  nom: string;
  createur: boolean;
}

/** Emporter les données du groupe, puis, pour qui l'a créé, le confier ou le fermer. */
@Component({
  selector: 'w-suppression-groupe',
  imports: [Icone, SuppressionCompte],
  template: `
    <h2>Suppression du compte</h2>
    <p>
      Exportez d'abord les données de <b>« {{ g.groupe()?.nom }} »</b> dans un fichier Excel ({{
        contenu()
      }}).
    </p>
    <button
      type="button"
      class="w-btn w-btn-plein"
      [disabled]="lectureSeule() || !g.estAdmin || exportation.enCours()"
      (click)="exportation.exporter()"
    >
      <w-icone nom="download" [taille]="20" /> Exporter les données (Excel)
    </button>
    @if (refus(); as texte) {
      <p class="w-note">{{ texte }}</p>
    }
    @if (etat(); as e) {
      @if (e.createur) {
        <p class="w-discret">
          Votre compte est supprimé pour ce groupe seulement. Rien n'est effacé : en cas de recours,
          l'équipe Wonsara peut tout rouvrir sur demande.
        </p>
        <w-suppression-compte
          plein
          [groupeId]="e.groupeId"
          [groupeNom]="e.nom"
          [historique]="historique"
          (groupeFerme)="apresCompte($event.cle, e)"
          (sansReponse)="incertain.set({ e, cle: $event.cle })"
        />
      } @else {
        <p class="w-discret">
          Seul le créateur du groupe (administrateur officiel) peut supprimer son compte pour ce
          groupe ou en passer la clé.
        </p>
      }
    } @else if (sansReponse()) {
      <p class="w-discret" role="alert">
        Le serveur n'a pas répondu : on ne sait pas encore si vous avez créé ce groupe.
      </p>
      <button type="button" class="w-btn" (click)="recharger()">Réessayer</button>
    }
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e3);
    }
  `,
  host: { class: 'w-carte' },
})
export class SuppressionGroupe {
  protected readonly g = inject(EspaceGestion);
  private readonly dialogues = inject(Dialogues);
  private readonly serveur = inject(FonctionsServeur);
  private readonly routeur = inject(Router);

  readonly lectureSeule = input(false, { transform: booleanAttribute });

  protected readonly exportation = new ExportGroupe();
  protected readonly historique = () => this.g.historiqueMoi();
  protected readonly contenu = computed(() => {
    const { prets, tontine } = this.g.fonctions();
    const feuilles = ['membres', 'cotisations', 'dépenses', 'événements', 'état financier'];
    return [...feuilles, ...(prets ? ['prêts'] : []), ...(tontine ? ['tontines'] : [])].join(', ');
  });
  protected readonly refus = computed(() => {
    const { statut, refusMotif } = this.g.groupe()?.suppression ?? {};
    if (statut !== 'refusee') return '';
    const motif = refusMotif ? ` : ${refusMotif}` : '';
    return `Votre demande de suppression n'a pas été validée${motif}.`;
  });

  /** Ce que la personne est pour ce groupe ; `null` tant que le serveur ne l'a pas dit. */
  protected readonly etat = signal<EtatCreateur | null>(null);

  protected readonly sansReponse = signal(false);

  private readonly depart = viewChild(SuppressionCompte);
  /**
   * Le groupe dont il s'agit. Tant que la question est ouverte il ne change pas : le flux retire le
   * groupe avant que la réponse arrive, et la personne supprimerait le suivant.
   */
  readonly sujet = linkedSignal<{ id: string | null; part: boolean }, string | null>({
    source: () => ({ id: this.g.groupeId(), part: this.depart()?.fenetre() ?? false }),
    computation: ({ id, part }, avant) => (part && avant ? avant.value : id),
  });

  /** Un départ dont la réponse s'est perdue : la liste des groupes dira s'il est fait. */
  protected readonly incertain = signal<{ e: EtatCreateur; cle: string } | null>(null);

  /** Le groupe que la personne vient de quitter ici. */
  private readonly parti = signal('');

  constructor() {
    effect(() => {
      const [incertain, groupes] = [this.incertain(), this.g.groupes()];
      if (!incertain || !groupes || groupes.some(({ id }) => id === incertain.e.groupeId)) return;
      untracked(() => {
        this.incertain.set(null);
        this.apresCompte(incertain.cle, incertain.e);
      });
    });
    effect(() => {
      const depart = this.depart();
      const part = depart?.fenetre() || depart?.enCours() ? this.sujet() : null;
      this.g.quitterGroupe(this.parti() || this.incertain()?.e.groupeId || part);
    });
    inject(DestroyRef).onDestroy(() => this.g.quitterGroupe(null));
    effect(() => {
      this.sujet();
      untracked(() => this.recharger());
    });
  }

  protected recharger(): void {
    const groupeId = this.sujet();
    this.etat.set(null);
    this.sansReponse.set(false);
    if (groupeId && this.g.estAdmin) void this.charger(groupeId);
  }

  private async charger(groupeId: string): Promise<void> {
    const nom = this.g.groupe()?.nom ?? '';
    // Sans réponse, on ne propose pas de partir, et on ne dit pas non plus à qui a créé qu'il ne peut pas.
    const lu = await this.serveur
      .lire('groupe-suppression', 'etat', { groupeId })
      .catch(() => null);
    if (groupeId !== this.sujet()) return;
    if (lu) this.etat.set({ groupeId, nom, createur: lu.createur === true });
    else this.sansReponse.set(true);
  }

  /** Son compte n'est plus de ce groupe : la personne continue dans un autre des siens. */
  protected apresCompte(cle: string, { groupeId, nom }: EtatCreateur): void {
    this.parti.set(groupeId);
    const suite = cle
      ? `la clé du groupe est passée à ${cle}.`
      : 'le groupe est retiré de vos groupes et ses membres sont prévenus.';
    this.dialogues.dire(`Votre compte est supprimé pour « ${nom} » : ${suite}`);
    const autre = this.g.groupes()?.find(({ id }) => id !== groupeId);
    if (!autre) return;
    this.g.ouvrirGroupe(autre.id);
    void this.routeur.navigateByUrl('/g/accueil');
  }
}
