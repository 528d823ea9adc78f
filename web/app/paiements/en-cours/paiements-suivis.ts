import { Injectable, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { adresseSure } from '@commun/regles/application/adresse-sure';
import type { PaiementOuvert } from '@commun/regles/argent/actions';
import { parLien } from '@commun/regles/argent/moyens-paiement';
import { attendusDe } from '@commun/regles/argent/paiements-suivis';
import { msHorodatage } from '@commun/regles/documents';
import type { Paiement } from '@commun/regles/enregistrements';

/** Au-delà, mieux vaut le dire : le membre attend devant un onglet vide. */
export const OUVERTURE_MS = 20_000;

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
      .filter((p) => parLien(p) && p.id !== neuf?.id)
      .sort((a, b) => msHorodatage(b.creeLe) - msHorodatage(a.creeLe));
    return neuf ? [neuf, ...autres] : autres;
  });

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
    this.suivis.update((suivis) => ({ [id]: false, ...suivis, [id]: false }));
    this._neuf.set(paiement);
  }

  /** Le téléphone a rechargé la page : le serveur redit où payer. */
  async retrouver(id: string): Promise<PaiementOuvert> {
    const deja = this.ouPayer(id);
    if (deja) return deja;
    const options = { delai: OUVERTURE_MS };
    const recu = await this.serveur.lire('paiement', 'reprendre', { paiementId: id }, options);
    return this.garder(id, recu);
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
