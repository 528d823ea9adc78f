import { changerProfil } from './actions-compte';
import type { SocleFiche } from './socle-fiche';
import type { Profil } from '@commun/regles/personnes/membres';

/** Les actions sur le compte que propose la fiche ; `socle.confirmation` porte leurs questions. */
export class GestesCompte {
  private readonly s: SocleFiche;

  constructor(socle: SocleFiche) {
    this.s = socle;
  }

  /** Un autre profil dans la liste du formulaire. */
  changerProfilFiche(evenement: Event): void {
    const choix = evenement.target as HTMLSelectElement;
    const profil = choix.value as Profil;
    if (this.s.nouveau()) {
      this.s.noter({ profil });
      return;
    }
    const [compte, actuel] = [this.s.compte(), this.s.qui.profil()];
    if (!compte || !this.s.qui.profilModifiable() || profil === actuel) return;
    // Nommer un administrateur, ou lui retirer son rôle, se confirme d'abord : à écrire.
    if (profil === 'admin' || actuel === 'admin') choix.value = actuel;
    else
      void this.s.sauvegardes.enregistrer('profil', () => changerProfil(this.s.e, compte, profil));
  }

  /** À écrire, avec `changerEtatMembre` : demande s'il faut le réactiver (ou accepter), ou le désactiver. */
  readonly changerEtatCompte: (reactiver: boolean) => void = () => undefined;

  /** À écrire, avec `deciderDemandeMontant` : demande s'il faut valider ou rejeter le montant voulu. */
  readonly traiter: (valider: boolean) => void = () => undefined;
}
