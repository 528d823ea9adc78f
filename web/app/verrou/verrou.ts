import { Injectable, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ecrireCle, lireCle } from '@commun/donnees/stockage';
import { type Reglages, effetsSecurite } from '@commun/regles/regles-compte';
import {
  CLES_VERROU,
  type EntreeBio,
  type EntreeCode,
  avecEntree,
  lireTable,
} from '@commun/regles/verrou';

const CLE_SECURITE = 'wonsara_securite_compte';

/** L'écran de verrou montré. */
export interface EtatEcranVerrou {
  uid: string;
  mode: 'bio' | 'code' | 'reprendre';
}

/** Ce qui est activé pour le compte, sur tous ses appareils. */
export interface EntreeSecurite {
  bio: boolean;
  code: boolean;
}

/** Les réglages du compte, vus par le verrou. */
export type ReglagesSecurite = Pick<Reglages, 'bio' | 'code'> & { bioConnue: boolean };

/** Le verrou de l'application. */
@Injectable({ providedIn: 'root' })
export class Verrou {
  private readonly k = inject(ClientDonnees);

  private readonly _ecran = signal<EtatEcranVerrou | null>(null);
  private readonly _choixCode = signal(false);
  private readonly _actif = signal(false);
  private readonly _versionCompte = signal(0);
  readonly ecran = this._ecran.asReadonly();
  /** On choisit un code à 4 chiffres. */
  readonly choixCode = this._choixCode.asReadonly();
  /** Le verrou a eu quelque chose à montrer depuis l'ouverture de la page. */
  readonly actif = this._actif.asReadonly();
  /** Avance quand ce que l'appareil sait de la sécurité du compte change. */
  readonly versionCompte = this._versionCompte.asReadonly();

  /** Posés par les réglages du compte : écrire `bio`, et attendre qu'ils soient arrivés. */
  surBio: ((bio: boolean) => void) | null = null;
  reglagesPrets: (() => Promise<void>) | null = null;

  /** Rien à surveiller tant que l'écran de verrou n'est pas là. */
  demarrer(): void {}

  /** Met la sécurité de cet appareil au pas des réglages reçus du compte. */
  noterReglages(uid: string, { bio, bioConnue, code }: ReglagesSecurite): void {
    if (uid !== this.k.session()?.uid) return;
    const cleBio = !!lireTable<EntreeBio>(lireCle(CLES_VERROU.bio))[uid];
    const codeAppareil = lireTable<EntreeCode>(lireCle(CLES_VERROU.code))[uid] ?? null;
    const effets = effetsSecurite({ cleBio, codeAppareil, bio, bioConnue, code });
    if (effets.retirerCle) ecrireEntree(CLES_VERROU.bio, uid, null);
    if (effets.retirerCode) ecrireEntree(CLES_VERROU.code, uid, null);
    if (effets.declarerBio) this.surBio?.(true);
    this.garderCompte(uid, {
      code: code?.defini === true,
      ...(bioConnue && { bio: bio === true || effets.declarerBio }),
    });
  }

  private garderCompte(uid: string, changements: Partial<EntreeSecurite>): void {
    const avant = lireTable<EntreeSecurite>(lireCle(CLE_SECURITE))[uid];
    ecrireEntree(CLE_SECURITE, uid, { bio: false, code: false, ...avant, ...changements });
    this._versionCompte.update((version) => version + 1);
  }
}

function ecrireEntree(cle: string, uid: string, entree: unknown): void {
  ecrireCle(cle, JSON.stringify(avecEntree(lireTable(lireCle(cle)), uid, entree)));
}
