/*
 * Edits two kinds of links of a member: commissions with a role, and the people this member may
 * pay for. Commissions are split into those held and those free, both derived from the shared
 * `FicheMembre`, so an added one changes side once the data says so. The linked members use a
 * search box with a list: `chercher` filters, `prendre` keeps a proposal, and `lier` sends it.
 * Choosing and linking are two separate steps, by mouse or keyboard.
 */
import {
  Component,
  ElementRef,
  Injector,
  afterNextRender,
  computed,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { Icone } from '@commun/kit/icone';
import { Suivi } from '@commun/kit/suivi';
import type { Membre } from '@commun/regles/enregistrements';
import { ROLES_COMMISSION, type RoleCommission } from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import { repereDe } from '@commun/regles/personnes/telephone';
import { FicheMembre } from './fiche-membre';

/**
 * Shared by all instances, to give each list its own id: `fi-lies-1`, then `fi-lies-2`. A repeated
 * id would tie a field to the wrong list.
 */
let nombre = 0;

/** Les commissions du membre, et ceux pour qui il peut cotiser. */
@Component({
  selector: 'w-fiche-liens',
  imports: [Icone, Suivi, Valeur],
  templateUrl: './fiche-liens.html',
  styleUrl: './fiche-liens.css',
})
export class FicheLiens {
  protected readonly f = inject(FicheMembre);
  private readonly injector = inject(Injector);

  protected readonly postes = Object.entries(ROLES_COMMISSION) as [RoleCommission, string][];
  protected readonly nomComplet = nomComplet;
  protected readonly repere = repereDe;

  // ——— Commissions

  protected readonly siennes = computed(() =>
    this.f.commissionsGroupe().flatMap(({ id, nom }) => {
      // A commission where the member has no role yields an empty array, which `flatMap` drops.
      const role = this.f.roleDans(id);
      return role ? [{ id, nom, role }] : [];
    }),
  );
  protected readonly libres = computed(() =>
    this.f.commissionsGroupe().filter(({ id }) => !this.f.roleDans(id)),
  );
  /** Celle à ajouter ; retirée du groupe, ou donnée par un autre responsable, elle n'est plus choisie. */
  protected readonly cAjout = linkedSignal<{ id: string }[], string>({
    source: this.libres,
    // Runs again when the free list changes and keeps the choice if it is still there. With c1
    // chosen and a new list holding c2 alone, the value becomes empty.
    computation: (libres, avant) => libres.find(({ id }) => id === avant?.value)?.id ?? '',
  });
  protected readonly rAjout = signal<RoleCommission>('membre');

  protected ajouter(): void {
    if (!this.cAjout()) return;
    this.f.ajouterCommission(this.cAjout(), this.rAjout());
    // Both choices are reset at once, after they were read for the call; the next addition starts
    // again from « membre ».
    this.cAjout.set('');
    this.rAjout.set('membre');
  }

  protected poste(choix: HTMLSelectElement): RoleCommission {
    return choix.value as RoleCommission;
  }

  // ——— Membres liés

  protected readonly idListe = `fi-lies-${++nombre}`;
  protected readonly ouvert = signal(false);
  /** Rang de la proposition en avant. */
  protected readonly actif = signal(0);
  /**
   * Id of the proposal taken, the only thing `lier` trusts: text typed without taking a proposal
   * links nobody.
   */
  protected readonly choisi = signal<string | null>(null);
  protected readonly texte = signal('');

  private readonly champ = viewChild<ElementRef<HTMLInputElement>>('champ');
  private readonly liste = viewChild<ElementRef<HTMLElement>>('liste');

  protected chercher(texte: string): void {
    this.texte.set(texte);
    this.f.rechLie.set(texte);
    // Typing again drops the earlier choice; otherwise `lier` would link the previous person under
    // a different text.
    this.choisi.set(null);
    this.actif.set(0);
    this.ouvert.set(true);
  }

  protected effacer(): void {
    this.chercher('');
    this.champ()?.nativeElement.focus();
  }

  protected prendre(membre: Membre): void {
    this.choisi.set(membre.id);
    // Without a marker from `repereDe`, `filter` leaves the name alone, with no stray dot.
    // `rechLie` is not touched, so the proposals stay those of the last search.
    this.texte.set([nomComplet(membre), repereDe(membre)].filter(Boolean).join(' · '));
    this.ouvert.set(false);
  }

  protected lier(): void {
    const id = this.choisi();
    if (!id) return;
    this.f.lier(id);
    this.choisi.set(null);
    this.texte.set('');
  }

  protected touche(evenement: KeyboardEvent): void {
    const suggestions = this.f.suggestionsLies();
    // Gives undefined for other keys, which then fall through to the Enter and Escape cases.
    const pas = { ArrowDown: 1, ArrowUp: -1 }[evenement.key];
    if (pas) {
      evenement.preventDefault();
      // On a closed list the first arrow only opens it; the highlight moves from the next press.
      // The test on the length avoids a modulo by zero.
      if (!this.ouvert()) this.ouvert.set(true);
      else if (suggestions.length) this.avancer(pas, suggestions.length);
    } else if (evenement.key === 'Enter') {
      evenement.preventDefault();
      // Enter works in two presses: the first takes the highlighted proposal, and as `prendre`
      // closes the list, the second reaches `lier`. An open list without a proposal at that rank
      // also goes to `lier`, which does nothing if nobody is chosen.
      const vise = this.ouvert() && suggestions[this.actif()];
      if (vise) this.prendre(vise);
      else this.lier();
    } else if (evenement.key === 'Escape' && this.ouvert()) {
      // La liste seule se ferme ; la fiche reste.
      evenement.preventDefault();
      // Without this the key would go up to the panel, which could close as well.
      evenement.stopPropagation();
      this.ouvert.set(false);
    }
  }

  private avancer(pas: number, longueur: number): void {
    // Adding the length keeps the result positive. With 5 proposals, up from rank 0 gives (0 - 1 +
    // 5) % 5 = 4, and down from rank 4 gives 10 % 5 = 0.
    this.actif.update((rang) => (rang + pas + longueur) % longueur);
    const montrer = () =>
      this.liste()?.nativeElement.querySelector('.vise')?.scrollIntoView({ block: 'nearest' });
    // The `.vise` class moves to the new row at the next render, so scrolling has to wait for it.
    // The injector is passed because a key press runs outside any injection context.
    afterNextRender(montrer, { injector: this.injector });
  }
}
