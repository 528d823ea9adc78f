import { TestBed } from '@angular/core/testing';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import type { Role } from '@commun/regles/enregistrements';
import { vi } from 'vitest';
import { ServeurTenu } from '../../essais/serveur-tenu';
import { EspaceGestion } from '../espace-gestion';

/** Ce que presque tout écran attend. */
const ESSENTIELLES = ['members', 'cotisations', 'depenses', 'evenements'];

/**
 * L'espace d'Awa, qui tient le groupe « g », où l'essai répond à la place du serveur :
 *
 *   const tenue = new GestionTenue();                    // trésorière, le 10 juin 2026
 *   const g = await tenue.ouvrir({ debutAnnee: 8 }, DemandesMdp);
 *   tenue.remplir({ members: [{ id: 'm', montant: 2000 }] });
 *   tenue.refuser('depenses');
 *   expect(tenue.ecrites()).toMatchObject([{ collection: 'depenses' }]);
 *   tenue.fermer();                                      // après chaque essai
 */
export class GestionTenue extends ServeurTenu {
  constructor(role: Role = 'tresorier', maintenant = new Date(2026, 5, 10, 9)) {
    super(role, maintenant);
    const profil = { prenom: 'Awa', groupeId: 'g' };
    this.serveur.reponses['v2/moi'] = () => [200, { uid: 'awa', profil }];
  }

  /** Son groupe est arrivé (`null` : refusé) ; ses listes, pas encore. */
  async ouvrir(groupe: Champs | null = {}, ...fournis: unknown[]): Promise<EspaceGestion> {
    const g = this.creer(EspaceGestion, ...fournis);
    await vi.waitUntil(() => g.profil());
    TestBed.tick();
    if (groupe) this.repondre('groupes', [{ id: 'g', nom: 'Dahira', ...groupe }], 'g');
    else this.refuser('groupes', 'g');
    return g;
  }

  /** Ce que l'écran a écrit, sans la fiche de l'appareil. */
  ecrites(): OperationEcriture[] {
    return this.serveur.ecritures.filter(({ collection }) => collection !== 'sessions');
  }

  /** Répond à tout ce que presque tout écran attend : une liste vide, quand elle n'est pas donnée. */
  remplir(listes: Record<string, Champs[]> = {}): void {
    for (const collection of ESSENTIELLES) this.repondre(collection, []);
    for (const [collection, docs] of Object.entries(listes)) this.repondre(collection, docs);
  }
}
