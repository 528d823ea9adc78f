import { DestroyRef, Injector, computed, effect, inject, signal, untracked } from '@angular/core';
import type { Signal } from '@angular/core';
import {
  type Champs,
  type DocAvecId,
  type DocumentBrut,
  type SpecDocument,
  type SpecListe,
  type SpecRequete,
  avecId,
} from '@commun/regles/documents';
import { partDifferente } from '@commun/regles/listes-voisines';
import { type EcoutePartagee, EcoutesPartagees } from './ecoutes-partagees';
import type { ErreurApi } from './erreur-api';
import type { FluxTempsReel } from './flux-temps-reel';
import { ReportPendantToucher } from './report-toucher';

/**
 * Une liste suivie. `docs` n'a pas de valeur avant la première réponse. Refusée, elle est vide :
 * demander `erreur` d'abord. `<w-suivi>` le fait pour un écran, `calculSur` pour une somme.
 */
export interface Ecoute<T = Champs> {
  docs: Signal<readonly DocAvecId<T>[] | undefined>;
  erreur: Signal<ErreurApi | null>;
  /** Redemande la liste refusée. */
  reessayer: () => void;
}

const envoyees = new WeakSet<readonly unknown[]>();

/**
 * Vrai quand cette liste, telle que `docs` la donne, vient du serveur : ce qui n'y est pas n'existe plus.
 * La copie de l'appareil ne prouve rien.
 */
export const vientDuServeur = (docs: readonly unknown[] | undefined): boolean =>
  !!docs && envoyees.has(docs);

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
  private readonly partagees: EcoutesPartagees;
  private readonly abonner: FluxTempsReel['abonner'];

  /** `compte` donne l'uid ouvert : ce que suit l'un ne se montre jamais à l'autre. */
  constructor(abonner: FluxTempsReel['abonner'], compte: () => string | null) {
    this.abonner = abonner;
    this.partagees = new EcoutesPartagees(compte);
  }

  ecouter<T>(spec: SpecListe | null | undefined, fin?: DestroyRef): EcouteArretable<T> {
    const liste = spec ? this.prendreListe<T>(spec) : undefined;
    const arreter = () => liste?.rendre();
    fin?.onDestroy(arreter);
    return { ...enEcoute(() => liste, docs), arreter };
  }

  ecouterSelon<T>(
    lire: () => SpecListe | null | undefined,
    injecteur = inject(Injector),
  ): Ecoute<T> {
    return enEcoute(
      this.suivre(lire, injecteur, (spec) => this.prendreListe<T>(spec)),
      docs,
    );
  }

  ecouterDoc<T>(collection: string, id: string, fin?: DestroyRef): EcouteDoc<T> {
    const doc = this.prendreDoc<T>({ collection, id });
    const arreter = () => doc.rendre();
    fin?.onDestroy(arreter);
    return { doc: enDocSuivi(() => doc), arreter };
  }

  ecouterDocSelon<T>(
    lire: () => SpecDocument | null | undefined,
    injecteur = inject(Injector),
  ): DocSuivi<T> {
    return enDocSuivi(this.suivreDoc<T>(lire, injecteur));
  }

  /** Un document suivi comme une liste d'un seul : son refus se sait, et se redemande. */
  ecouterFicheSelon<T>(
    lire: () => SpecDocument | null | undefined,
    injecteur = inject(Injector),
  ): Ecoute<T> {
    return enEcoute(this.suivreDoc<T>(lire, injecteur), (doc) => (doc ? [doc] : []));
  }

  /** Arrête ce qui n'était gardé que pour resservir. */
  lacher(): void {
    this.partagees.lacher();
  }

  fermer(): void {
    this.partagees.fermer();
    this.toucher.fermer();
  }

  /**
   * Rebranche à chaque demande différente (comparée par son texte), jusqu'à la fin du propriétaire.
   * Rend l'écoute de la demande du moment, `null` quand il n'y a rien à demander, `undefined` tant
   * qu'on ne sait pas quoi, ou qu'elle n'est pas branchée : l'effet passe après les écrans qui la
   * changent, et ce qui répondait à la précédente, d'un autre groupe peut-être, ne doit pas s'y montrer.
   */
  private suivre<S extends SpecRequete, V>(
    lire: () => S | null | undefined,
    injecteur: Injector,
    prendre: (spec: S) => EcoutePartagee<V>,
  ): Signal<EcoutePartagee<V> | null | undefined> {
    const texte = computed(() => enTexte(lire()));
    const branchee = signal<{ texte: string; ecoute: EcoutePartagee<V> } | null>(null);
    const rendre = () => untracked(branchee)?.ecoute.rendre();
    effect(
      () => {
        const demande = texte();
        untracked(() => {
          rendre();
          const spec = lire();
          branchee.set(spec ? { texte: demande, ecoute: prendre(spec) } : null);
        });
      },
      { injector: injecteur },
    );
    injecteur.get(DestroyRef).onDestroy(rendre);
    return computed(() => {
      const actuelle = branchee();
      if (actuelle?.texte === texte()) return actuelle.ecoute;
      return lire() === null ? null : undefined;
    });
  }

  private suivreDoc<T>(lire: () => SpecDocument | null | undefined, injecteur: Injector) {
    const ref = () => {
      const lu = lire();
      return lu && { collection: lu.collection, id: lu.id };
    };
    return this.suivre(ref, injecteur, (spec) => this.prendreDoc<T>(spec));
  }

  private prendreListe<T>(spec: SpecListe): EcoutePartagee<DocAvecId<T>[]> {
    return this.partagees.prendre<DocAvecId<T>[]>(spec, (docs, erreur) => {
      // Les changements seuls ne suffisent pas à tenir une liste ordonnée ou limitée par le serveur.
      const diff = !spec.orderBy?.length && !spec.limit;
      const enFiches = fichesDeListe<T>();
      const arreter = this.abonner(
        diff ? { ...spec, diff } : spec,
        (recus, copie?: true) => {
          erreur.set(null);
          this.toucher.differer(docs, () => {
            const fiches = enFiches(recus);
            if (!copie) envoyees.add(fiches);
            docs.set(fiches);
          });
        },
        (e) => erreur.set(e),
      );
      return () => {
        arreter();
        this.toucher.oublier(docs);
      };
    });
  }

  private prendreDoc<T>(spec: SpecDocument): EcoutePartagee<DocAvecId<T> | null> {
    return this.partagees.prendre<DocAvecId<T> | null>(spec, (doc, erreur) => {
      const arreter = this.abonner(
        spec,
        (recu) => {
          erreur.set(null);
          this.toucher.differer(doc, () => doc.set(recu.exists ? avecId<T>(recu) : null));
        },
        (e) => erreur.set(e),
      );
      return () => {
        arreter();
        this.toucher.oublier(doc);
      };
    });
  }
}

const enTexte = (spec: SpecRequete | null | undefined) => JSON.stringify(spec ?? null);

const docs = <T>(liste: readonly DocAvecId<T>[]) => liste;

function enEcoute<T, V>(
  lire: () => EcoutePartagee<V> | null | undefined,
  enListe: (valeur: V) => readonly DocAvecId<T>[],
): Ecoute<T> {
  return {
    docs: computed(() => {
      const ecoute = lire();
      if (ecoute === null) return [];
      const valeur = ecoute?.valeur();
      if (valeur !== undefined) return enListe(valeur);
      return ecoute?.erreur() ? [] : undefined;
    }),
    erreur: computed(() => lire()?.erreur() ?? null),
    reessayer: () => untracked(lire)?.reessayer(),
  };
}

function enDocSuivi<T>(
  lire: () => EcoutePartagee<DocAvecId<T> | null> | null | undefined,
): DocSuivi<T> {
  return computed(() => {
    const doc = lire();
    return doc === null || doc?.erreur() ? null : doc?.valeur();
  });
}

/**
 * Fait les fiches d'une liste, réponse après réponse. Un document inchangé garde la sienne : les
 * écrans ne redessinent que ce qui a changé, et une grande liste ne se refait pas pour une ligne.
 */
function fichesDeListe<T>(): (recus: DocumentBrut[]) => DocAvecId<T>[] {
  let bruts: DocumentBrut[] = [];
  let fiches: DocAvecId<T>[] = [];
  return (recus) => {
    const { debut, finAvant, finApres } = partDifferente(bruts, recus);
    const anciennes = new Map<DocumentBrut, DocAvecId<T>>();
    for (let i = debut; i < finAvant; i++) anciennes.set(bruts[i]!, fiches[i]!);
    const nouveaux = recus.slice(debut, finApres).filter((d) => d.exists);
    const nouvelles = nouveaux.map((brut) => anciennes.get(brut) ?? avecId<T>(brut));
    // Tout ce qui est pareil autour a déjà sa fiche.
    bruts = bruts.slice(0, debut).concat(nouveaux, bruts.slice(finAvant));
    return (fiches = fiches.slice(0, debut).concat(nouvelles, fiches.slice(finAvant)));
  };
}
