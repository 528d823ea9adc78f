import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { RouterLink } from '@angular/router';
import { couleurAccent } from '@commun/kit/accents';
import { Fleches } from '@commun/kit/directives/fleches';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import { blocsGroupes } from '@commun/regles/groupe/blocs-groupes';
import { initialesGroupe } from '@commun/regles/groupe/groupe-choisi';

/** Un groupe que la personne peut ouvrir, tel que le menu le montre. */
export interface LigneGroupe {
  /** Rendue quand la ligne est touchée. */
  cle: string;
  nom: string;
  logo?: string | null;
  accent?: string;
  code?: string;
  /** Type du groupe ; seuls ceux du compte ouvert le disent. */
  type?: string;
  /** La personne y gère, elle n'y est pas simple membre. */
  poste: boolean;
  role: string;
  /** Le groupe ouvert. */
  on?: boolean;
  /** Son compte a été relié aux autres. */
  relie?: boolean;
  principal?: boolean;
  inactif?: boolean;
}

type Vue = 'gere' | 'membre';

/** La partie « Groupes » des menus : ouvrir un groupe, choisir le principal, en ajouter un. */
@Component({
  selector: 'w-liste-groupes',
  imports: [Faits, Fleches, Icone, RouterLink],
  templateUrl: './liste-groupes.html',
  styleUrl: './liste-groupes.css',
})
export class ListeGroupes {
  readonly lignes = input.required<readonly LigneGroupe[]>();
  /** Tous ses groupes sont là : on sait lequel est le principal. */
  readonly complete = input(true);
  /** La page qui crée un groupe ; aucune : la création n'est pas proposée. */
  readonly lienCreer = input<string | null>(null);
  /** La page qui lie un groupe ; vide : ce n'est pas proposé. */
  readonly lienRejoindre = input('');
  readonly choisir = output<string>();
  readonly principalChoisi = output<string>();

  private readonly geres = computed(() => this.lignes().filter((ligne) => ligne.poste));
  private readonly enMembre = computed(() => this.lignes().filter((ligne) => !ligne.poste));
  protected readonly onglets = computed(() => {
    const [gere, membre] = [this.geres().length, this.enMembre().length];
    if (!gere || !membre) return null;
    return [
      { vue: 'gere' as const, mot: 'gérés', nb: gere },
      { vue: 'membre' as const, mot: 'membre', nb: membre },
    ];
  });

  protected readonly choix = signal<Vue | null>(null);
  protected readonly vue = computed<Vue>(
    () => this.choix() ?? (this.enMembre().some((ligne) => ligne.on) ? 'membre' : 'gere'),
  );
  protected readonly blocs = computed(() => {
    const montrees = this.vue() === 'gere' ? this.geres() : this.enMembre();
    return blocsGroupes(this.onglets() ? montrees : this.lignes());
  });

  protected readonly principaux = computed(() => this.lignes().filter((ligne) => !ligne.inactif));
  private readonly selecteur = viewChild<ElementRef<HTMLSelectElement>>('selecteur');

  protected readonly action = computed(() => {
    const [creer, lier] = [this.lienCreer(), this.lienRejoindre()];
    const plus = { icone: 'plus' as const, requete: null };
    if (creer && !this.onglets()) {
      return { ...plus, texte: 'Créer ou lier un groupe', lien: creer };
    }
    if (creer && this.vue() === 'gere') {
      return { ...plus, texte: 'Créer un groupe', lien: creer };
    }
    const membres = { icone: 'users' as const, requete: { onglet: 'rejoindre' } };
    return lier ? { ...membres, texte: 'Lier un groupe', lien: lier } : null;
  });

  constructor() {
    // Un choix que le serveur a refusé revient avec la même liste : la page croit n'avoir rien à changer.
    afterRenderEffect(() => {
      this.montrerPrincipal();
    });
  }

  /** Le choix ne se montre qu'une fois pris : refusé ou hors connexion, l'ancien reste. */
  protected choisirPrincipal(cle: string): void {
    this.principalChoisi.emit(cle);
    this.montrerPrincipal();
  }

  private montrerPrincipal(): void {
    const choix = this.principaux();
    const cle = (choix.find((ligne) => ligne.principal) ?? choix[0])?.cle;
    const selecteur = this.selecteur()?.nativeElement;
    if (selecteur && cle) selecteur.value = cle;
  }

  protected couleur(ligne: LigneGroupe): string {
    return couleurAccent(ligne.accent);
  }

  protected initiales(ligne: LigneGroupe): string {
    return initialesGroupe(ligne.nom) || '?';
  }
}
