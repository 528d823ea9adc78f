import { Injectable, inject } from '@angular/core';
import { type Reglages, effetsSecurite } from '@commun/regles/acces/regles-compte';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou } from './memoire-verrou';

/** Les réglages du compte, vus par le verrou ; `bioConnue` : aucun changement fait ici n'attend. */
export type ReglagesSecurite = Pick<Reglages, 'bio' | 'code'> & { bioConnue: boolean };

/** Met la sécurité de cet appareil au pas des réglages reçus du compte. */
@Injectable({ providedIn: 'root' })
export class ReglagesRecus {
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);

  noter(uid: string, { bio, bioConnue, code }: ReglagesSecurite): void {
    if (!this.etat.estOuvert(uid)) return;
    const { memoire } = this;
    const cleBio = memoire.bioDe(uid) !== null;
    const codeAppareil = memoire.codeDe(uid);
    const effets = effetsSecurite({ cleBio, codeAppareil, bio, bioConnue, code });
    if (effets.retirerCle) memoire.ecrireBio(uid, null);
    if (effets.retirerCode) memoire.ecrireCode(uid, null);
    if (effets.declarerBio) this.etat.surBio(true);
    memoire.garderCompte(uid, {
      code: code?.defini === true,
      ...(bioConnue && { bio: bio === true || effets.declarerBio }),
    });
  }
}
