/*
 * Holds the editable state of a tontine form and derives from it what can be added, what is shown
 * and what is ready to send. The tontine given at opening decides the mode, and the mode decides
 * which parts are open. Edits land in `saisie`, `dureeTapee` and `choisis`; `cycle` and `reglages`
 * turn them into the values to send, and `controle` judges those values. An instance must be
 * created in an injection context.
 */
import { type Signal, computed, inject, linkedSignal, signal } from '@angular/core';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import { nomTontine } from '@commun/regles/tontine/liste';
import { decalerMois, jourLimiteTontine, moisTontineDe } from '@commun/regles/tontine/mois-tontine';
import { dureeDe, erreurCycle, erreurDuree, erreurTontine } from '@commun/regles/tontine/saisie';
import { tontineDuGroupe } from '@commun/regles/tontine/versements';
import { type ModeModification, modeModification } from '@commun/regles/tontine/votes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

export type ModeFormulaire = 'creation' | ModeModification;

const ordreFrancais = new Intl.Collator('fr').compare;
/** Un nom déjà entier : ses initiales se lisent comme celles de prénoms. */
export const initiales = (nom: string): string => initialesMembre({ prenom: nom, nom: '' });

/** Ce que le formulaire d'une tontine tient : ses réglages, ses participants, et s'ils conviennent. */
export class SaisieTontine {
  private readonly g = inject(EspaceGestion);
  /** La tontine telle qu'elle était à l'ouverture. */
  private readonly edition: Signal<Tontine | null>;

  readonly mode: Signal<ModeFormulaire>;

  /**
   * Field initialisers run before this body, so `mode` is still unset when the other computed
   * fields are declared. That works because they read it lazily: none may be read during
   * construction.
   */
  constructor(edition: Signal<Tontine | null>) {
    this.edition = edition;
    // Le formulaire garde sa voie : un vote qui finit entre-temps, c'est le serveur qui en juge.
    this.mode = computed(() => {
      const t = this.edition();
      return t ? modeModification(t) : 'creation';
    });
  }

  readonly enAjout = computed(() => ['demande', 'appliquer'].includes(this.mode()));
  /** Les cotisations du groupe l'alimentent : elle n'a ni montant, ni durée, ni date limite. */
  readonly ancienne = computed(() => !!this.edition() && tontineDuGroupe(this.edition()));
  /**
   * True in the four modes where an existing tontine is no longer freely editable: 'demande',
   * 'appliquer', 'vote' and 'verrouillee'.
   */
  readonly fige = computed(() => !['creation', 'libre'].includes(this.mode()));
  /**
   * 'appliquer' is left out on purpose of the list: its newcomers come from the request already
   * made, through `choisis`, not from a new search.
   */
  readonly peutAjouter = computed(
    () => ['creation', 'libre', 'demande'].includes(this.mode()) && !this.g.lectureSeule(),
  );

  // ——— Les réglages

  readonly saisie = linkedSignal(() => {
    const t = this.edition();
    return {
      nom: t ? nomTontine(t) : '',
      montant: t?.montant ?? 0,
      uniteDuree: t?.duree?.unite ?? 'mois',
      jourLimite: String(jourLimiteTontine(t ?? {})),
      modeT: t?.mode ?? 'tirage',
      debut: t?.debut ?? decalerMois(moisTontineDe(dateJuste())),
    };
  });
  /** Sans elle, la durée suit le nombre de participants. */
  readonly dureeTapee = signal<number | null>(null);
  /**
   * A typed value wins, then the duration of the edited tontine, then the number of people chosen,
   * with a floor of 1: three chosen give 3, none gives 1. A typed 0 is kept, since `??` only skips
   * null, and goes on to `erreurDuree`.
   */
  readonly dureeN = computed(() => {
    const [tapee, t] = [this.dureeTapee(), this.edition()];
    return tapee ?? (t ? dureeDe(t).n : Math.max(1, this.choisis().length));
  });
  /**
   * Sixteen months, from three before the current one (i = 0) to twelve after it (i = 15). A start
   * month outside that window is added and sorted in, so that an older tontine still finds its own
   * month in the list.
   */
  readonly moisProposes = computed(() => {
    const ici = moisTontineDe(dateJuste());
    const mois = Array.from({ length: 16 }, (_, i) => decalerMois(ici, i - 3));
    const { debut } = this.saisie();
    return mois.includes(debut) ? mois : [...mois, debut].sort();
  });

  // ——— Les participants

  /** Leurs ids, dans l'ordre choisi. */
  readonly choisis = linkedSignal<readonly string[]>(() => {
    const { participants = [], demande } = this.edition() ?? {};
    const acceptes = this.mode() === 'appliquer' ? (demande?.nouveaux ?? []) : [];
    return [...participants, ...acceptes.filter((id) => !participants.includes(id))];
  });
  /**
   * Keys are forced to text because `choisis` holds text ids, and a Map would not match 7 with
   * '7'.
   */
  private readonly membres = computed(
    () => new Map(dejaLa(this.g.membres()).map((m) => [String(m.id), m])),
  );
  /** Une tontine en demande deux : une personne seule n'a encore personne à chercher. */
  readonly sansMembres = computed(
    () => this.mode() === 'creation' && estConnue(this.g.listes.membres) && this.membres().size < 2,
  );
  /**
   * An unanswered member list does not block searching, because `sansMembres` needs a known list
   * before it can be true.
   */
  readonly peutChercher = computed(() => this.peutAjouter() && !this.sansMembres());
  /**
   * A member without an `actif` field counts as active; only an explicit false excludes. Removing
   * someone from `choisis` brings them back here.
   */
  readonly candidats = computed(() => {
    const pris = new Set(this.choisis());
    return [...this.membres()]
      .filter(([id, m]) => m.actif !== false && !m.supprime && !pris.has(id))
      .map(([id, m]) => ({ id, m, nom: nomComplet(m), repere: this.g.repere(id) }))
      .sort((a, b) => ordreFrancais(a.nom, b.nom));
  });
  readonly lignes = computed(() => {
    const t = this.edition();
    // Without an edited tontine this set is empty, so every line of a creation is new.
    const anciens = new Set(t?.participants);
    const ferme = ['vote', 'verrouillee'].includes(this.mode());
    return this.choisis()
      .map((id) => {
        const membre = this.membres().get(id);
        const nouveau = !anciens.has(id);
        // The name comes from the group first, then from the names stored in the tontine, then
        // from those of its request, so a participant missing from the group keeps a readable
        // line. `fixe` covers every line during a vote or a lock, but only the earlier
        // participants while adding; in 'creation' and 'libre' no line is fixed.
        return {
          id,
          nom: membre ? nomComplet(membre) : (t?.noms[id] ?? t?.demande?.noms?.[id] ?? 'Membre'),
          repere: this.g.repere(id),
          mois: t?.tours.find((tour) => tour.membreId === id)?.mois ?? '',
          nouveau,
          fixe: ferme || (this.enAjout() && !nouveau),
        };
      })
      .sort(
        (a, b) =>
          (a.mois || '~').localeCompare(b.mois || '~') ||
          Number(a.nouveau) - Number(b.nouveau) ||
          ordreFrancais(a.nom, b.nom),
      );
  });
  readonly nouveaux = computed(() => this.lignes().filter((l) => l.nouveau));
  /**
   * The first month counts as a turn, so five participants end four months after the start. With
   * nobody chosen the shift stays at 0 instead of going back one month.
   */
  readonly fin = computed(() =>
    decalerMois(this.saisie().debut, Math.max(0, this.lignes().length - 1)),
  );

  ajouter(...ids: string[]): void {
    // A Set keeps the first position of each id: adding b and c to [a, b] gives [a, b, c], and b
    // does not move.
    this.choisis.update((choisis) => [...new Set([...choisis, ...ids])]);
  }

  retirer(id: string): void {
    this.choisis.update((choisis) => choisis.filter((autre) => autre !== id));
  }

  // ——— Ce qui part au serveur

  readonly cycle = computed(() => {
    const { nom, modeT: mode, debut } = this.saisie();
    return { nom: nom.trim(), mode, debut, participants: [...this.choisis()] };
  });
  readonly reglages = computed(() => {
    const { montant, jourLimite, uniteDuree: unite } = this.saisie();
    return { montant, jourLimite: Number(jourLimite), duree: { n: this.dureeN(), unite } };
  });

  /** Pourquoi la saisie ne peut pas partir ; vide quand elle convient. */
  readonly controle = computed(() => {
    // The order matters: closed modes stop here, adding only needs one newcomer, and `ancienne`
    // skips amount and duration because it has neither. In the remaining case the cycle and amount
    // error is shown before the duration error.
    if (['vote', 'verrouillee'].includes(this.mode())) return 'Rien à enregistrer.';
    if (this.enAjout()) return this.nouveaux().length ? '' : 'Choisissez un nouveau participant.';
    if (this.ancienne()) return erreurCycle(this.cycle());
    const { montant, duree } = this.reglages();
    return erreurTontine({ ...this.cycle(), montant }) || erreurDuree(duree);
  });
}
