import { Injectable, signal } from '@angular/core';
import { nouvelleCle } from '@commun/donnees/ecritures-argent';
import { GardesAppareil } from '@commun/donnees/gardes-appareil';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { dansUnSeulOnglet } from '../../partage/un-seul-onglet';

const GARDE_MS = 30 * JOUR_MS;

/**
 * `dit` : en caisse, la personne l'a lu. `suite` : son reçu est demandé, ses fiches ne se séparent plus.
 * `fini` : reçu, journal et avis sont faits ; ses clés disent encore que ce versement est d'ici.
 */
type Etape = 'dit' | 'suite' | 'fini';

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
  /** Absente tant qu'on ne sait pas si ses fiches sont arrivées. */
  etape?: Etape;
  /** Les ids de ses lignes au journal et de ses avis, tirés une fois. */
  ids?: Record<string, string>;
  jusqua: number;
}

/**
 * Les versements dont tout n'est pas fait : l'envoi part, aucune réponse n'est revenue, le réseau manque
 * pour leur reçu, ou la page s'est fermée. `RepriseVersements` les finit quand la liste les montre.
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

  /** Cette fiche en caisse vient d'un versement de cette personne, dans cet onglet ou dans un autre. */
  estDe(uid: string, fiche: string, cle: unknown): boolean {
    return Object.values(this.gardes.toutes()).some(
      (garde) => garde.uid === uid && garde.cles[fiche] === cle,
    );
  }

  /**
   * Rend la clé de chaque fiche. Une fiche déjà envoyée garde la sienne et passe à ce nouvel essai, sauf
   * si quelqu'un s'occupe encore de l'ancien : chacun ferait son journal et son reçu.
   */
  async garder(
    id: string,
    versement: Omit<VersementGarde, 'cles' | 'jusqua'>,
    fiches: readonly string[],
  ): Promise<Record<string, string>> {
    const cles = Object.fromEntries(fiches.map((fiche) => [fiche, nouvelleCle()]));
    const garde = { ...versement, cles, jusqua: heureJuste() + GARDE_MS };
    this.gardes.garder(id, garde);
    for (const avant of this.du(versement.uid, versement.groupeId).keys()) {
      if (avant === id) continue;
      await this.tenir(avant, () => {
        const { cles: anciennes = {}, etape } = this.gardes.lire(avant) ?? {};
        const reprises = fiches.filter((fiche) => anciennes[fiche]);
        if (!reprises.length || etape === 'suite' || etape === 'fini') return;
        for (const fiche of reprises) cles[fiche] = anciennes[fiche]!;
        this.gardes.garder(id, garde);
        this.reduire(avant, (fiche) => !reprises.includes(fiche));
      });
    }
    return cles;
  }

  /**
   * Ces fiches sont en caisse et restent ensemble ; celles du `reste`, dont on ne sait rien, attendent à
   * part. Les autres s'oublient.
   */
  encaisser(id: string, fiches: readonly string[], reste: readonly string[], etape: Etape): void {
    const garde = this.gardes.lire(id);
    if (!garde) return;
    if (reste.length) {
      const attente = idAleatoire();
      this.gardes.garder(attente, { ...garde, ids: {} });
      this.reduire(attente, (fiche) => reste.includes(fiche));
    }
    this.gardes.garder(id, { ...garde, etape });
    this.reduire(id, (fiche) => fiches.includes(fiche));
  }

  /** L'id de chaque écrit qui suit ce versement, le même à chaque reprise. */
  nommer(id: string, ecrit: string): string {
    const garde = this.gardes.lire(id);
    const tire = garde?.ids?.[ecrit] ?? idAleatoire();
    if (garde) this.gardes.garder(id, { ...garde, ids: { ...garde.ids, [ecrit]: tire } });
    return tire;
  }

  /** Tout ce qui le suit est fait ; il s'oublie une fois que la liste le montre. */
  finir(id: string): void {
    const garde = this.gardes.lire(id);
    if (garde) this.gardes.garder(id, { ...garde, etape: 'fini' });
  }

  /**
   * S'occupe de ce versement, sauf si c'est déjà fait ici ou dans un autre onglet. `travail` rend `false`
   * quand le réseau manque : la minute suivante le reprendra.
   */
  async tenir(id: string, travail: () => unknown): Promise<void> {
    if (this.tenus.has(id)) return;
    this.tenus.add(id);
    let fini = false;
    try {
      await dansUnSeulOnglet(`versement-${id}`, async () => {
        fini = (await travail()) !== false;
      });
    } finally {
      this.tenus.delete(id);
    }
    // Ce qui en reste a pu arriver pendant ce temps.
    if (fini) this.changements.update((n) => n + 1);
  }

  private reduire(id: string, garder: (fiche: string) => boolean): void {
    const garde = this.gardes.lire(id);
    if (!garde) return;
    const cles = Object.entries(garde.cles).filter(([fiche]) => garder(fiche));
    if (cles.length) this.gardes.garder(id, { ...garde, cles: Object.fromEntries(cles) });
    else this.gardes.oublier(id);
  }
}
