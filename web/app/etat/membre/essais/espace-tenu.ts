import { TestBed } from '@angular/core/testing';
import type { Champs } from '@commun/regles/documents';
import { ServeurTenu } from '../../essais/serveur-tenu';
import { EspaceMembre } from '../espace-membre';

/**
 * L'espace d'Awa, membre du groupe « g », où l'essai répond à la place du serveur :
 *
 *   const tenu = new EspaceTenu();                       // le 10 juin 2026
 *   const e = tenu.ouvrir({ montant: 2000 }, { debutAnnee: 8 });
 *   tenu.repondre('cotisations', [{ id: 'c1', membreId: 'awa', mois: 'Mars' }]);
 *   const ecran = TestBed.createComponent(MonEcran);
 *   tenu.fermer();                                       // après chaque essai
 */
export class EspaceTenu extends ServeurTenu {
  constructor(maintenant = new Date(2026, 5, 10, 9)) {
    super('membre', maintenant);
  }

  /** Sa fiche (`null` : refusée) et son groupe sont arrivés ; ses listes, pas encore. */
  ouvrir(membre: Champs | null = {}, groupe: Champs = {}): EspaceMembre {
    const espace = this.creer(EspaceMembre);
    TestBed.tick();
    if (!membre) this.refuser('members', 'awa');
    else this.repondre('members', [{ id: 'awa', prenom: 'Awa', montant: 2000, ...membre }], 'awa');
    this.repondre('groupes', [{ id: 'g', nom: 'Dahira', ...groupe }]);
    return espace;
  }
}
