import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import {
  type AccesRapide,
  CLES_STOCKAGE,
  ecrireCle,
  ecrireJson,
  lireJson,
} from '@commun/donnees/stockage';
import type { ReponseSuppression, SuiteDuCompte } from '@commun/regles/acces/actions';
import { accesDeLaSuite } from '@commun/regles/acces/acces';
import { MesGroupes } from '../../partage/mes-groupes';
import { Verrou } from '../verrou';

/** Son compte supprimé, la personne va là où il lui reste un groupe, sinon à la connexion. */
@Injectable({ providedIn: 'root' })
export class ApresSuppression {
  private readonly k = inject(ClientDonnees);
  private readonly groupes = inject(MesGroupes);
  private readonly verrou = inject(Verrou);

  /** Vrai quand la personne reste sur la page : son compte tient d'autres groupes. */
  async continuer({ role, suite, compteFerme }: ReponseSuppression): Promise<boolean> {
    const titulaire = role === 'titulaire';
    const suivant = titulaire ? suite : null;
    oublierAcces(suivant);
    if (suivant?.jeton) {
      const { jeton, uid, role: roleSuivant, groupeId } = suivant;
      await this.k.adopter({ jeton, uid, role: roleSuivant, groupeId });
      this.groupes.rouvrir(groupeId);
    } else if (suivant && suivant.uid !== this.k.session()?.uid) {
      await this.groupes.basculer(suivant.uid, '/', suivant.groupeId);
    } else if (titulaire && !compteFerme) {
      if (!suivant?.groupeId) return true;
      this.groupes.rouvrir(suivant.groupeId);
    } else {
      this.k.retenirFin(false);
      await this.verrou.quitter();
    }
    return false;
  }
}

/** La page de connexion ne propose plus le compte supprimé. */
function oublierAcces(suivant: SuiteDuCompte | null | undefined): void {
  const garde = lireJson<AccesRapide>(CLES_STOCKAGE.acces);
  const { code, acces } = accesDeLaSuite(garde, suivant);
  ecrireCle(CLES_STOCKAGE.code, code);
  ecrireJson(CLES_STOCKAGE.acces, acces);
}
