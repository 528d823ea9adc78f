import {
  Injectable,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa, estConnue } from '@commun/donnees/listes-suivies';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { adresseSure } from '@commun/regles/application/adresse-sure';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import { parLien } from '@commun/regles/argent/moyens-paiement';
import { attendusDe } from '@commun/regles/argent/paiements-suivis';
import { msHorodatage } from '@commun/regles/documents';
import type { Paiement } from '@commun/regles/enregistrements';
import { DitsDuPayeur } from '../../partage/dits-du-payeur';

/** Au-delà, mieux vaut le dire : le membre attend devant un onglet vide. */
export const OUVERTURE_MS = 20_000;
export const OUVERTURE_WAVE = 'Ouverture de la page Wave…';

const OUVERT_AILLEURS =
  'Ce paiement s’est ouvert sur un autre appareil : finissez-le là-bas, ou touchez « Pas payé » pour le refaire ici.';

/** L'a-t-il fait ? */
interface Question {
  id: string;
  /** Oui : reste à en joindre la capture. */
  paye: boolean;
  /** Ce qu'il voulait faire ; absent quand il parlait de ce seul paiement. */
  suite?: (() => void) | undefined;
}

/** Par paiement : le membre a-t-il replié son bloc ? */
type Suivis = Readonly<Record<string, boolean>>;

const cleSuivis = (uid: string) => `wonsara_paiements_suivis_${uid}`;

/**
 * Les paiements par lien du membre connecté, jusqu'à ce qu'il en sache l'issue : décidés, ils quittent la
 * liste de ceux qui attendent, et l'appareil s'en souvient pour lui.
 */
@Injectable({ providedIn: 'root' })
export class PaiementsSuivis {
  private readonly k = inject(ClientDonnees);
  private readonly serveur = inject(FonctionsServeur);
  private readonly dits = inject(DitsDuPayeur);
  private readonly uid = computed(() => this.k.session()?.uid ?? '');

  private readonly liste = this.k.ecouterSelon(() => attendusDe(this.uid()));
  private readonly _neuf = linkedSignal<string, Paiement | null>({
    source: this.uid,
    computation: () => null,
  });
  /** Celui qui vient de s'ouvrir : son bloc se fait voir, sans attendre que sa fiche arrive. */
  readonly neuf = this._neuf.asReadonly();
  /** Sa fiche est venue, ou son issue : la liste sait désormais s'il attend. */
  private readonly neufConnu = linkedSignal({ source: this._neuf, computation: () => false });

  /** Les plus récents d'abord. */
  readonly enAttente = computed(() => {
    const neuf = this.neufConnu() ? null : this._neuf();
    const autres = dejaLa(this.liste.docs())
      .filter((p) => parLien(p) && p.id !== neuf?.id && !this.dits.retire(p))
      .sort((a, b) => msHorodatage(b.creeLe) - msHorodatage(a.creeLe));
    return neuf && !this.dits.retire(neuf) ? [neuf, ...autres] : autres;
  });
  /** Ceux dont il n'a ni joint la capture, ni dit s'ils sont faits. */
  readonly sansReponse = computed(() =>
    this.enAttente().filter((p) => !p.preuve && this.dits.de(p.id).paye === undefined),
  );

  private readonly _question = linkedSignal<string, Question | null>({
    source: this.uid,
    computation: () => null,
  });
  /** Celle que montre le bloc de ce paiement. */
  readonly question = this._question.asReadonly();

  private readonly suivis = linkedSignal<{ uid: string; ids: string[] }, Suivis>({
    source: () => ({ uid: this.uid(), ids: this.enAttente().map(({ id }) => id) }),
    computation: ({ uid, ids }, avant) => {
      const siens = avant?.source.uid === uid ? avant.value : lireJson<Suivis>(cleSuivis(uid));
      return { ...Object.fromEntries(ids.map((id) => [id, false])), ...siens };
    },
  });
  readonly ids = computed(() => Object.keys(this.suivis()));

  private readonly acces = signal<ReadonlyMap<string, PaiementOuvert>>(new Map());

  constructor() {
    effect(() => {
      const id = this._neuf()?.id;
      if (id && this.liste.docs()?.some((p) => p.id === id)) this.neufConnu.set(true);
    });
    effect(() => {
      const suivis = this.suivis();
      if (this.uid()) ecrireJson(cleSuivis(this.uid()), this.ids().length ? suivis : null);
    });
    // Prouvé, il est fait. Décidé pendant la question, son bloc le dit, et rien ne se fait de soi-même.
    effect(() => {
      const question = this._question();
      if (!question || !estConnue(this.liste)) return;
      const p = this.enAttente().find(({ id }) => id === question.id);
      if (p?.preuve) untracked(() => this.continuer());
      else if (!p) this._question.set(null);
    });
  }

  replie(id: string): boolean {
    return this.suivis()[id] === true;
  }

  replier(id: string, replie: boolean): void {
    this.suivis.update((suivis) => ({ ...suivis, [id]: replie }));
  }

  /** Il sait ce que ce paiement est devenu. */
  oublier(id: string): void {
    if (this._neuf()?.id === id) this.neufConnu.set(true);
    this.suivis.update((suivis) =>
      Object.fromEntries(Object.entries(suivis).filter(([autre]) => autre !== id)),
    );
  }

  /** Où payer, si on le sait déjà. */
  ouPayer(id: string): PaiementOuvert | undefined {
    return this.acces().get(id);
  }

  ouvrir(paiement: Paiement, recu: PaiementOuvert): void {
    const { id } = paiement;
    this.garder(id, recu);
    // Le serveur a pu rendre celui qu'il disait n'avoir pas payé.
    this.dits.noter(id, { paye: undefined, ouvert: recu });
    this.suivis.update((suivis) => ({ [id]: false, ...suivis, [id]: false }));
    this._neuf.set(paiement);
  }

  /** Redemandé à chaque fois : le groupe a pu fermer ce compte. */
  async retrouver(id: string): Promise<PaiementOuvert> {
    if (await this.k.sait('reprendre-paiement')) {
      const options = { delai: OUVERTURE_MS };
      return this.garder(
        id,
        await this.serveur.lire('paiement', 'reprendre', { paiementId: id }, options),
      );
    }
    const { ouvert } = this.dits.de(id);
    if (!ouvert) throw new ErreurApi('ailleurs', OUVERT_AILLEURS);
    return this.garder(id, ouvert);
  }

  /** Demande, dans son bloc, s'il a fait ce paiement ; `suite` vient quand il l'a dit. */
  demanderSiPaye(id: string, suite?: () => void): void {
    this.replier(id, false);
    this._question.set({ id, paye: false, suite });
  }

  /** Oui : à lui d'en joindre la capture, s'il l'a. */
  ditPaye(): void {
    const question = this._question();
    if (!question) return;
    this.dits.noter(question.id, { paye: true });
    this._question.set(question.suite ? { ...question, paye: true } : null);
  }

  /** Non : un responsable ne le cherche plus dans ses comptes. */
  async retirer(paiementId: string): Promise<void> {
    const [uid, question] = [this.uid(), this._question()];
    if (await this.k.sait('retirer-paiement')) {
      await this.serveur.agir('paiement', 'retirer', { paiementId });
    }
    if (this.uid() !== uid) return;
    this.dits.noter(paiementId, { paye: false });
    this.oublier(paiementId);
    // Sa fiche est peut-être déjà partie, et la question avec elle.
    const autre = this._question();
    if (autre && autre !== question) return;
    this._question.set(null);
    question?.suite?.();
  }

  /** Sans attendre la capture. */
  continuer(): void {
    const question = this._question();
    this._question.set(null);
    question?.suite?.();
  }

  /** Il en paie un autre sans attendre : ce qu'il voulait faire alors ne revient plus. */
  laisserQuestion(): void {
    this._question.set(null);
  }

  /** L'adresse de la page de paiement ; vide si elle manque ou n'est pas sûre. */
  adresse({ url }: PaiementOuvert): string {
    return (url && adresseSure(url, this.k.base || location.origin)) || '';
  }

  private garder(id: string, recu: PaiementOuvert): PaiementOuvert {
    this.acces.update((acces) => new Map(acces).set(id, recu));
    return recu;
  }
}
