/*
 * Gathers what a person needs to look after their own account: password, devices and deletion. The
 * session is read once at construction, and its role and ids choose the documents to follow. The
 * record, contributions and events meet in one computed that prepares the history, which the
 * deletion panel receives as a function, or as null for an admin.
 */
import {
  ChangeDetectionStrategy,
  Component,
  booleanAttribute,
  computed,
  inject,
  input,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Cotisation, Evenement, Groupe, Membre } from '@commun/regles/enregistrements';
import { donneesHistorique } from '@commun/regles/fichiers/pdf-historique';
import { Plateforme } from '../plateforme/plateforme';
import { Appareils } from '../verrou/compte/appareils';
import { MonMdp } from '../verrou/compte/mon-mdp';
import { SuppressionCompte } from '../verrou/compte/suppression-compte';

/** Tient la place du profil : chacun y veille déjà sur son compte. */
@Component({
  selector: 'w-mon-compte-provisoire',
  imports: [Appareils, MonMdp, SuppressionCompte],
  template: `
    <h2>Mon compte</h2>
    <w-mon-mdp [compte]="fiche() ?? null" />
    <w-appareils soi [uid]="uid" (deconnecte)="avis.succes($event + ' déconnecté')" />
    <w-suppression-compte
      [plein]="plein()"
      [groupeId]="groupe()?.id ?? ''"
      [groupeNom]="groupe()?.nom ?? ''"
      [roleConnu]="session?.role === 'membre' ? 'membre' : null"
      [historique]="session?.role === 'admin' ? null : historique"
      (groupeFerme)="avis.succes('Votre compte est supprimé pour ce groupe.')"
    />
  `,
  styles: `
    :host {
      display: grid;
      grid-template-columns: minmax(0, 1fr);
      gap: var(--e4);
    }
  `,
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class MonCompteProvisoire {
  private readonly k = inject(ClientDonnees);
  protected readonly avis = inject(Plateforme);

  /** Le groupe ouvert, quand ce n'est pas celui de la session. */
  readonly ouvert = input<Groupe | null>();
  /**
   * The transform lets a bare `plein` attribute count as true; when it is absent the value is
   * false.
   */
  readonly plein = input(false, { transform: booleanAttribute });

  /**
   * A plain value, not a signal: a session that changes later is not seen by this instance, nor by
   * the queries built on it.
   */
  protected readonly session = this.k.session();
  protected readonly uid = this.session?.uid ?? '';
  private readonly groupeSession = this.k.ecouterDocSelon<Groupe>(() => {
    const id = this.session?.groupeId;
    return id ? { collection: 'groupes', id } : null;
  });
  /**
   * An open group wins over the session's; null and undefined both fall back.
   */
  protected readonly groupe = computed(() => this.ouvert() ?? this.groupeSession());
  /**
   * Admin records live in their own collection, while other roles, 'tresorier' included, are
   * looked up in 'members'.
   */
  protected readonly fiche = this.k.ecouterDocSelon<Membre>(() => ({
    collection: this.session?.role === 'admin' ? 'admins' : 'members',
    id: this.uid,
  }));
  private readonly cotisations = this.k.ecouterSelon<Cotisation>(() => ({
    collection: 'cotisations',
    filtres: [['membreId', '==', this.uid]],
  }));
  private readonly evenements = this.k.ecouterSelon<Evenement>(() => {
    const groupeId = this.session?.groupeId;
    return groupeId ? { collection: 'evenements', filtres: [['groupeId', '==', groupeId]] } : null;
  });
  private readonly versements = computed(() => {
    // The three signals are read together before the test, so the computed depends on them all
    // from its first run.
    const [fiche, cotisations, evenements] = [
      this.fiche(),
      this.cotisations.docs(),
      this.evenements.docs(),
    ];
    // Null means not ready. Empty arrays pass, so someone who has never contributed still gets a
    // history. The group is not waited for, and may be passed on undefined.
    if (!fiche || !cotisations || !evenements) return null;
    return donneesHistorique(fiche, this.groupe(), cotisations, evenements);
  });
  /**
   * An arrow function keeps `this` when handed to the child, and reads the latest data at the
   * moment of the call rather than when the page is drawn.
   */
  protected readonly historique = () => this.versements();
}
