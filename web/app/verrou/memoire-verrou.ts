import { Injectable, signal } from '@angular/core';
import {
  type ZoneStockage,
  ecrireCle,
  ecrireJson,
  lireCle,
  lireJson,
} from '@commun/donnees/stockage';
import {
  CLES_VERROU,
  type EntreeBio,
  type EntreeCode,
  avecEntree,
  lireTable,
  securiteIci,
} from '@commun/regles/acces/verrou';
import { bioDisponible, clePossible } from './lecteur-appareil';

const CLE_SECURITE = 'wonsara_securite_compte';
const MARQUE_BIO_DISPONIBLE = 'wonsara_bio_dispo';
export const MARQUE_BIO_REFUSEE = 'wonsara_bio_refusee';
/** Marque de l'onglet : l'invitation à activer les notifications a déjà paru. */
export const CLE_NOTIFS_DEMANDE = 'wonsara_notifs_demande';
const PLUS_TARD = 'wonsara_code_plus_tard_';

/** Ce qui est activé pour le compte, sur tous ses appareils. */
export interface EntreeSecurite {
  bio: boolean;
  code: boolean;
}

/** Ce que cet appareil garde du verrou, compte par compte. */
@Injectable({ providedIn: 'root' })
export class MemoireVerrou {
  private readonly _versionCompte = signal(0);
  /** Avance quand ce que l'appareil sait de la sécurité du compte change. */
  readonly versionCompte = this._versionCompte.asReadonly();

  bioDe(uid: string): EntreeBio | null {
    return lireEntree<EntreeBio>(CLES_VERROU.bio, uid);
  }

  ecrireBio(uid: string, entree: EntreeBio | null): void {
    ecrireEntree(CLES_VERROU.bio, uid, entree);
  }

  /** Cet appareil a sa clé, et sait s'en servir. */
  cleIci(uid: string): boolean {
    return clePossible() && this.bioDe(uid) !== null;
  }

  codeDe(uid: string): EntreeCode | null {
    return lireEntree<EntreeCode>(CLES_VERROU.code, uid);
  }

  ecrireCode(uid: string, entree: EntreeCode | null): void {
    ecrireEntree(CLES_VERROU.code, uid, entree);
  }

  /** Un responsable a remis sa sécurité à plus tard, dans cet onglet. */
  codeRemis(uid: string): boolean {
    return estMarque(PLUS_TARD + uid, 'session');
  }

  remettreCode(uid: string): void {
    marquer(PLUS_TARD + uid, true, 'session');
  }

  securiteCompte(uid: string): EntreeSecurite {
    const lue = lireEntree<EntreeSecurite>(CLE_SECURITE, uid);
    return { bio: lue?.bio === true, code: lue?.code === true };
  }

  garderCompte(uid: string, changements: Partial<EntreeSecurite>): void {
    ecrireEntree(CLE_SECURITE, uid, { ...this.securiteCompte(uid), ...changements });
    this._versionCompte.update((version) => version + 1);
  }

  /** L'appareil sait-il reconnaître la personne ? La réponse est gardée pour les prochains verrous. */
  async sonderBio(): Promise<boolean> {
    const oui = await bioDisponible();
    ecrireJson(MARQUE_BIO_DISPONIBLE, oui ? 1 : 0);
    return oui;
  }

  /** Ce qui peut rouvrir le compte ici ; `bioACreer` : une clé que cet appareil doit encore créer. */
  ici(uid: string): { bio: boolean; bioACreer: boolean; code: boolean } {
    const { bio, bioACreer, code } = securiteIci({
      cleBio: this.bioDe(uid) !== null,
      codeAppareil: this.codeDe(uid) !== null,
      compte: this.securiteCompte(uid),
      bioDisponible: estMarque(MARQUE_BIO_DISPONIBLE),
      bioRefusee: estMarque(MARQUE_BIO_REFUSEE),
    });
    const possible = clePossible();
    return { bio: possible && bio, bioACreer: possible && bioACreer, code };
  }
}

/** Les marques valent « 1 » ; un stockage qui manque n'en a aucune. */
export const estMarque = (cle: string, zone: ZoneStockage = 'local'): boolean =>
  lireJson(cle, zone) === 1;

export const marquer = (cle: string, oui = true, zone: ZoneStockage = 'local'): void =>
  ecrireJson(cle, oui ? 1 : null, zone);

function lireEntree<T>(cle: string, uid: string): T | null {
  return lireTable<T>(lireCle(cle))[uid] ?? null;
}

function ecrireEntree(cle: string, uid: string, entree: unknown): void {
  ecrireCle(cle, JSON.stringify(avecEntree(lireTable(lireCle(cle)), uid, entree)));
}
