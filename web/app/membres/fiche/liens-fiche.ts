/*
 * Manages two kinds of links on a member: the commissions they sit on, with a role in each, and
 * the people they pay for. Reads come from the draft while the member is new, and from the stored
 * account afterwards. Changes follow the same split: the draft is updated in place, while an
 * existing account is written through `ecrire` on the shared base, under a key made of the kind of
 * link and the id. The commission list must be loaded before a stored account's commissions can be
 * rewritten.
 */
import { computed, signal } from '@angular/core';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { modifierSousVersion } from '@commun/donnees/sous-version';
import type { Commission, Membre } from '@commun/regles/enregistrements';
import { candidatsLies, liesDe, parentDe } from '@commun/regles/personnes/lies';
import {
  type RoleCommission,
  commissionsDuMembre,
  correspondMembre,
  nomCommission,
} from '@commun/regles/personnes/membres';
import { nomComplet } from '@commun/regles/personnes/noms';
import type { PlaceCommission } from './brouillon';
import type { SocleFiche } from './socle-fiche';

type Places = readonly PlaceCommission[];

const SUGGESTIONS = 60;
const ordre = new Intl.Collator('fr');
/**
 * Sort key for a commission; a missing name counts as empty instead of failing.
 */
const sansMot = ({ nom = '' }: Commission) => nomCommission(nom);

/** Les commissions du membre, et les personnes pour qui il paie. */
export class LiensFiche {
  private readonly s: SocleFiche;
  private readonly parents: () => Membre[];

  // ——— Commissions

  readonly commissionsGroupe = computed(() =>
    [...dejaLa(this.s.e.commissions())].sort((a, b) => ordre.compare(sansMot(a), sansMot(b))),
  );
  /**
   * The single source for roles and for the displayed text, whether the member is a draft or
   * stored.
   */
  readonly places = computed((): Places =>
    this.s.nouveau() ? this.s.brouillon().commissions : commissionsDuMembre(this.s.compte()),
  );
  /**
   * Filters the group's list rather than the member's, so names come out in alphabetical order and
   * ids unknown to the group are dropped.
   */
  readonly commissionsTexte = computed(() => {
    const siennes = new Set(this.places().map(({ commissionId }) => commissionId));
    return this.commissionsGroupe()
      .filter(({ id }) => siennes.has(id))
      .map(({ nom }) => nom)
      .join(', ');
  });

  // ——— Membres liés

  readonly rechLie = signal('');
  /**
   * Ids become strings here because older records hold numbers, and the comparisons further down
   * are strict.
   */
  private readonly idsLies = computed(() =>
    (this.s.nouveau() ? this.s.brouillon().lies : (this.s.compte()?.lies ?? [])).map(String),
  );
  /**
   * Reads the stored account only; `liesSaisis` is the one that also follows a draft.
   */
  readonly lies = computed(() => liesDe(this.s.compte(), dejaLa(this.s.e.membresTous())));
  readonly liesTexte = computed(() => this.lies().map(nomComplet).join(', '));
  readonly parent = computed(() => parentDe(this.s.compte(), this.parents()));
  readonly liesSaisis = computed(() =>
    liesDe({ lies: this.idsLies() }, dejaLa(this.s.e.membresTous())),
  );
  private readonly candidats = computed(() => {
    const membres = dejaLa(this.s.e.membres());
    return candidatsLies(this.s.compte()?.id, this.idsLies(), membres, this.s.qui.estTontine());
  });
  readonly trouvesLies = computed(() =>
    this.candidats().filter((membre) => correspondMembre(membre, this.rechLie())),
  );
  /**
   * Display is capped: with 75 matches, 60 are suggested and `resteLies` gives 15; with 40, all
   * are suggested and it gives 0.
   */
  readonly suggestionsLies = computed(() => this.trouvesLies().slice(0, SUGGESTIONS));
  readonly resteLies = computed(() => Math.max(0, this.trouvesLies().length - SUGGESTIONS));

  constructor(socle: SocleFiche, parents: () => Membre[]) {
    this.s = socle;
    this.parents = parents;
  }

  roleDans(commissionId: string): RoleCommission | null {
    return this.places().find((place) => place.commissionId === commissionId)?.role ?? null;
  }

  basculerCommission(id: string, dedans: boolean): void {
    if (dedans) this.ajouterCommission(id, 'membre');
    else this.majCommissions(id, (places) => places.filter((p) => p.commissionId !== id));
  }

  /**
   * If the member already sits on this commission, the list is returned as is, so the existing
   * role is kept.
   */
  ajouterCommission(id: string, role: RoleCommission): void {
    this.majCommissions(id, (places) =>
      places.some((p) => p.commissionId === id) ? places : [...places, { commissionId: id, role }],
    );
  }

  /**
   * Changes a role without adding a place: an id that is not in the list leaves everything as it
   * was.
   */
  roleCommission(id: string, role: RoleCommission): void {
    this.majCommissions(id, (places) =>
      places.map((place) => (place.commissionId === id ? { ...place, role } : place)),
    );
  }

  /**
   * Clears the search, then adds the id. The Set keeps a draft free of duplicates if the same
   * person is picked twice.
   */
  lier(id: string): void {
    this.rechLie.set('');
    if (this.s.nouveau()) this.s.noter({ lies: [...new Set([...this.idsLies(), id])] });
    else this.changerLies('arrayUnion', id, [id]);
  }

  retirerLie(id: string): void {
    const sansLui = this.idsLies().filter((lie) => lie !== id);
    if (this.s.nouveau()) this.s.noter({ lies: sansLui });
    else {
      // Les fiches anciennes gardent des ids en nombre : retirer celui qui y est.
      const gardes = (this.s.compte()?.lies ?? []).filter((lie) => String(lie) === id);
      // `gardes` holds the values as stored: for id '12' and a stored 12, it is [12], not ['12'].
      this.changerLies('arrayRemove', id, gardes);
    }
  }

  /** Un lien à la fois : celui qu'un autre responsable ajoute au même moment reste. */
  private changerLies(__fv: 'arrayUnion' | 'arrayRemove', id: string, v: string[]): void {
    const compte = this.s.compte();
    if (!compte || !this.s.qui.modifiable()) return;
    const collection = this.s.collection();
    const data = { lies: { __fv, v } };
    void this.s.ecrire(`lies/${id}`, {}, (ligne) =>
      this.s.e.ecrire([{ collection, id: compte.id, type: 'update', data }, ...ligne]),
    );
  }

  private majCommissions(id: string, changer: (places: Places) => Places): void {
    // A draft has no other group's commissions to protect, so the change applies directly to its
    // places.
    if (this.s.nouveau()) {
      this.s.noter({ commissions: changer(this.places()) });
      return;
    }
    const compte = this.s.compte();
    const { commissions } = this.s.e.listes;
    // Sans elles, les siennes passeraient pour celles d'un autre groupe.
    const connues = commissions.docs() && !commissions.erreur();
    if (!compte || !connues || !this.s.qui.modifiable()) return;
    const collection = this.s.collection();
    const duGroupe = new Set(this.commissionsGroupe().map((commission) => commission.id));
    // La fiche d'un administrateur porte aussi ses commissions d'autres groupes.
    const ailleurs = ({ commissionId }: PlaceCommission) =>
      collection === 'admins' && !duGroupe.has(commissionId);
    // Applies the change to this group's places only, then puts the others back. For an admin on
    // A, B and X, where X belongs to another group, removing B gives [A, X]. Outside 'admins',
    // places unknown to the group are dropped.
    const nouvelles = (fiche: Partial<Membre>) => {
      const places = commissionsDuMembre(fiche);
      const ici = places.filter(({ commissionId }) => duGroupe.has(commissionId));
      return [...changer(ici), ...places.filter(ailleurs)];
    };
    // Change la liste telle qu'elle vient d'être lue : une autre main a pu passer avant.
    const recrire = (fiche: Partial<Membre> | null) => ({
      commissions: [...nouvelles(fiche ?? {})],
      commissionId: null,
      roleCommission: null,
    });
    // The list is recomputed from the record handed to `recrire`, not from the one on screen; a
    // null record counts as having no places. The same write sets the older single fields
    // `commissionId` and `roleCommission` to null.
    void this.s.ecrire(`commissions/${id}`, {}, (ligne) =>
      modifierSousVersion(this.s.k, { collection, id: compte.id }, recrire, () => ligne),
    );
  }
}
