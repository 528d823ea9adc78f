import { Injectable, signal } from '@angular/core';
import { nouvelleCle } from '@commun/donnees/ecritures-argent';
import { GardesAppareil } from '@commun/donnees/gardes-appareil';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { dansUnSeulOnglet } from '../../partage/un-seul-onglet';

const GARDE_MS = 7 * 86_400_000;

/** Un versement lancé d'ici : de quoi faire son reçu, son journal et ses avis, même après un rechargement. */
export interface VersementGarde {
  /** Qui l'a reçu, et le groupe qu'il avait ouvert. */
  uid: string;
  groupeId: string;
  payeurId: string;
  groupeDuRecu: string;
  avecRecu: boolean;
  parTuvo: boolean;
  /** La clé de chaque fiche, d'après son id : elle dit si celle qui est en caisse est bien la nôtre. */
  cles: Record<string, string>;
  jusqua: number;
}

/**
 * Les versements dont on ne sait pas tout : l'envoi part, aucune réponse n'est revenue, ou la page s'est
 * fermée avant leur reçu. `RepriseVersements` les finit quand la liste du groupe les montre.
 */
@Injectable({ providedIn: 'root' })
export class VersementsGardes {
  private readonly gardes = new GardesAppareil<VersementGarde>('wonsara_versements');
  /** L'appareil ne prévient pas de ce qu'il garde : ce compte change avec. */
  private readonly changements = signal(0);
  private readonly tenus = new Set<string>();

  /** Ceux de ce compte dans ce groupe, par id. */
  du(uid: string, groupeId: string | null): Map<string, VersementGarde> {
    this.changements();
    const siens = Object.entries(this.gardes.toutes()).filter(
      ([, garde]) => garde.uid === uid && garde.groupeId === groupeId,
    );
    return new Map(siens);
  }

  /** Une fiche déjà envoyée sans réponse garde sa clé, et passe à ce nouvel essai. */
  garder(
    id: string,
    versement: Omit<VersementGarde, 'cles' | 'jusqua'>,
    fiches: readonly string[],
  ): VersementGarde {
    const cles: Record<string, string> = {};
    for (const [avant, garde] of this.du(versement.uid, versement.groupeId)) {
      const reprises = fiches.filter((fiche) => garde.cles[fiche]);
      for (const fiche of reprises) cles[fiche] = garde.cles[fiche]!;
      if (reprises.length) this.oublier(avant, reprises);
    }
    for (const fiche of fiches) cles[fiche] ??= nouvelleCle();
    const garde = { ...versement, cles, jusqua: heureJuste() + GARDE_MS };
    this.gardes.garder(id, garde);
    this.changements.update((n) => n + 1);
    return garde;
  }

  /** On sait ce que ces fiches sont devenues, et ce qui les suit est fait. */
  oublier(id: string, fiches: Iterable<string>): void {
    const garde = this.gardes.lire(id);
    if (!garde) return;
    const connues = new Set(fiches);
    const restent = Object.entries(garde.cles).filter(([fiche]) => !connues.has(fiche));
    if (restent.length) this.gardes.garder(id, { ...garde, cles: Object.fromEntries(restent) });
    else this.gardes.oublier(id);
  }

  /** S'occupe de ce versement, sauf si c'est déjà fait ici ou dans un autre onglet. */
  async tenir(id: string, travail: () => Promise<void>): Promise<void> {
    if (this.tenus.has(id)) return;
    this.tenus.add(id);
    let fini = false;
    try {
      await dansUnSeulOnglet(`versement-${id}`, async () => {
        await travail();
        fini = true;
      });
    } finally {
      this.tenus.delete(id);
    }
    // Ce qui en reste a pu arriver pendant ce temps.
    if (fini) this.changements.update((n) => n + 1);
  }
}
