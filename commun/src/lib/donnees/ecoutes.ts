import { DestroyRef, Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import type { Signal, WritableSignal } from '@angular/core';
import {
  type Champs,
  type DocAvecId,
  type DocumentBrut,
  type SpecDocument,
  type SpecListe,
  avecId,
} from '@commun/regles/documents';
import { comparerIds } from './documents-suivis';
import type { ErreurApi } from './erreur-api';
import type { FluxTempsReel } from './flux-temps-reel';
import { ReportPendantToucher } from './report-toucher';

/** Une liste suivie. `docs` n'a pas de valeur avant la première réponse. */
export interface Ecoute<T = Champs> {
  docs: Signal<DocAvecId<T>[] | undefined>;
  erreur: Signal<ErreurApi | null>;
}

export interface EcouteArretable<T = Champs> extends Ecoute<T> {
  arreter: () => void;
}

/** Un document suivi : `undefined` avant la réponse, `null` quand il n'existe pas. */
export type DocSuivi<T = Champs> = Signal<DocAvecId<T> | null | undefined>;

export interface EcouteDoc<T = Champs> {
  doc: DocSuivi<T>;
  arreter: () => void;
}

/** Les écoutes que tiennent les écrans : une valeur réactive égale à un document ou à une liste. */
export class Ecoutes {
  private readonly toucher = new ReportPendantToucher();
  private readonly abonner: FluxTempsReel['abonner'];

  constructor(abonner: FluxTempsReel['abonner']) {
    this.abonner = abonner;
  }

  ecouter<T>(spec: SpecListe | null | undefined, fin?: DestroyRef): EcouteArretable<T> {
    const liste = this.nouvelleListe<T>();
    const arreter = spec ? this.brancherListe(spec, liste) : () => undefined;
    fin?.onDestroy(arreter);
    return { docs: liste.docs.asReadonly(), erreur: liste.erreur.asReadonly(), arreter };
  }

  ecouterSelon<T>(
    lire: () => SpecListe | null | undefined,
    injecteur = inject(Injector),
  ): Ecoute<T> {
    const liste = this.nouvelleListe<T>();
    const aJour = this.suivre(lire, injecteur, (spec) => {
      liste.docs.set(spec ? undefined : []);
      liste.erreur.set(null);
      return spec && this.brancherListe(spec, liste);
    });
    const docs = computed(() => (aJour() ? liste.docs() : lire() ? undefined : []));
    return { docs, erreur: liste.erreur.asReadonly() };
  }

  ecouterDoc<T>(collection: string, id: string, fin?: DestroyRef): EcouteDoc<T> {
    const doc = signal<DocAvecId<T> | null | undefined>(undefined);
    const arreter = this.brancherDoc({ collection, id }, doc);
    fin?.onDestroy(arreter);
    return { doc: doc.asReadonly(), arreter };
  }

  ecouterDocSelon<T>(
    lire: () => SpecDocument | null | undefined,
    injecteur = inject(Injector),
  ): DocSuivi<T> {
    const doc = signal<DocAvecId<T> | null | undefined>(undefined);
    const ref = () => {
      const lu = lire();
      return lu && { collection: lu.collection, id: lu.id };
    };
    const aJour = this.suivre(ref, injecteur, (spec) => {
      doc.set(spec ? undefined : null);
      return spec && this.brancherDoc(spec, doc);
    });
    return computed(() => (aJour() ? doc() : lire() ? undefined : null));
  }

  fermer(): void {
    this.toucher.fermer();
  }

  /**
   * Rebranche à chaque demande différente (comparée par son texte), jusqu'à la fin du propriétaire.
   * Rend si la demande du moment est branchée : l'effet passe après les écrans qui la changent, et
   * ce qui répondait à la précédente, d'un autre groupe peut-être, ne doit pas s'y montrer.
   */
  private suivre<S>(
    lire: () => S | null | undefined,
    injecteur: Injector,
    brancher: (spec: S | null) => (() => void) | null,
  ): Signal<boolean> {
    const texte = computed(() => JSON.stringify(lire() ?? null));
    const branche = signal<string | undefined>(undefined);
    let arreter: (() => void) | null = null;
    effect(
      () => {
        const demande = texte();
        untracked(() => {
          arreter?.();
          arreter = brancher(lire() ?? null);
          branche.set(demande);
        });
      },
      { injector: injecteur },
    );
    injecteur.get(DestroyRef).onDestroy(() => arreter?.());
    return computed(() => texte() === branche());
  }

  private nouvelleListe<T>() {
    return {
      docs: signal<DocAvecId<T>[] | undefined>(undefined),
      erreur: signal<ErreurApi | null>(null),
    };
  }

  private brancherListe<T>(
    spec: SpecListe,
    { docs, erreur }: ReturnType<typeof this.nouvelleListe<T>>,
  ): () => void {
    // Les changements seuls ne suffisent pas à tenir une liste ordonnée ou limitée par le serveur.
    const diff = !spec.orderBy?.length && !spec.limit;
    const enFiches = fichesDeListe<T>();
    const arreter = this.abonner(
      diff ? { ...spec, diff } : spec,
      (recus) => this.toucher.differer(docs, () => docs.set(enFiches(recus))),
      (e) => {
        erreur.set(e);
        if (docs() === undefined) docs.set([]);
      },
    );
    return () => {
      arreter();
      this.toucher.oublier(docs);
    };
  }

  private brancherDoc<T>(
    spec: SpecDocument,
    doc: WritableSignal<DocAvecId<T> | null | undefined>,
  ): () => void {
    const arreter = this.abonner(
      spec,
      (recu) => this.toucher.differer(doc, () => doc.set(recu.exists ? avecId<T>(recu) : null)),
      () => {
        this.toucher.oublier(doc);
        doc.set(null);
      },
    );
    return () => {
      arreter();
      this.toucher.oublier(doc);
    };
  }
}

/**
 * Fait les fiches d'une liste, réponse après réponse. Un document inchangé garde la sienne : les
 * écrans ne redessinent que ce qui a changé, et une grande liste ne se refait pas pour une ligne.
 */
function fichesDeListe<T>(): (recus: DocumentBrut[]) => DocAvecId<T>[] {
  let bruts: DocumentBrut[] = [];
  let fiches: DocAvecId<T>[] = [];
  return (recus) => {
    const existants = recus.every((d) => d.exists) ? recus : recus.filter((d) => d.exists);
    let place = 0;
    const suite = existants.map((brut) => {
      // Les deux listes sont dans l'ordre des ids : passer ce qui a disparu entre elles.
      while (bruts[place] !== brut && place < bruts.length) {
        if (comparerIds(bruts[place]!.id, brut.id) > 0) return avecId<T>(brut);
        place++;
      }
      return fiches[place++] ?? avecId<T>(brut);
    });
    bruts = existants;
    return (fiches = suite);
  };
}
