import { computed, effect, inject, signal, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import type { DemandeConfirmation } from '@commun/kit/confirmation';
import type { DonneesDe, Ecriture } from '@commun/regles/collections';
import type { Membre } from '@commun/regles/enregistrements';
import { nomComplet } from '@commun/regles/personnes/noms';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { BROUILLON_VIDE, type Brouillon, type MembreCree } from './brouillon';
import { SANS_CADRE } from './cadre-fiche';
import { CompteMontre } from './compte-montre';
import { Sauvegardes } from './sauvegardes';

/** Après une ligne au journal, les corrections de la même fiche n'en ajoutent plus pendant ce temps. */
export const DELAI_JOURNAL_FICHE_MS = 900_000;

/**
 * Ce que toutes les parties d'une fiche ont en commun : le compte montré et ses droits, le brouillon
 * d'un nouveau membre, l'état des sauvegardes et leur seule porte, `enregistrer`.
 */
export class SocleFiche {
  readonly e = inject(EspaceGestion);
  readonly k = inject(ClientDonnees);

  readonly cadre = signal(SANS_CADRE);
  readonly qui = new CompteMontre(this.cadre);
  readonly compte = this.qui.compte;
  readonly nouveau = this.qui.nouveau;
  readonly sauvegardes = new Sauvegardes();

  readonly profilDefaut = computed(() => (this.qui.avecTours() ? 'superviseur' : 'membre'));
  private readonly _brouillon = signal(BROUILLON_VIDE);
  /** Sans profil choisi, celui que donne le genre du groupe. */
  readonly brouillon = computed((): Brouillon => {
    const brouillon = this._brouillon();
    return this.profilChoisi() ? brouillon : { ...brouillon, profil: this.profilDefaut() };
  });
  private readonly profilChoisi = signal(false);

  /** Le membre qui vient d'être créé. */
  readonly cree = signal<MembreCree | null>(null);
  /** La question que pose la fiche, et l'action qu'elle confirme. */
  readonly confirmation = signal<DemandeConfirmation | null>(null);

  /** Le haut de la fiche est à l'écran : le reste peut venir sans le faire attendre. */
  readonly montree = signal(false);

  private dernierJournal = 0;

  constructor() {
    effect(() => {
      if (!this.e.lectureSeule()) untracked(() => void this.sauvegardes.finir());
    });
  }

  noter(change: Partial<Brouillon>): void {
    if (change.profil) this.profilChoisi.set(true);
    this._brouillon.update((brouillon) => ({ ...brouillon, ...change }));
  }

  recommencer(): void {
    this.profilChoisi.set(false);
    this._brouillon.set(BROUILLON_VIDE);
  }

  /** Où est la fiche montrée : celle d'un administrateur est à part. */
  collection(): 'admins' | 'members' {
    return this.qui.adminCompte() ? 'admins' : 'members';
  }

  /**
   * Écrit ces champs du compte montré ; vrai quand c'est fait. Un nom à points n'en change qu'une
   * partie : deux personnes corrigent la même fiche sans se défaire.
   */
  enregistrer(data: DonneesDe<'members'>, collection = this.collection()): Promise<boolean> {
    const compte = this.compte();
    if (!compte || !this.peutEcrire(data)) return Promise.resolve(false);
    const { id } = compte;
    return this.ecrire(cleDe(collection, Object.keys(data)), data, (ligne) =>
      this.e.ecrire([{ collection, id, type: 'update', data }, ...ligne]),
    );
  }

  /**
   * Pendant la frappe, la fiche a été supprimée, ou celle d'un administrateur : ce qui fut tapé ne
   * s'écrira pas, et doit se dire.
   */
  perdre(saisie: string, montre: string): void {
    if (saisie === montre) return;
    this.sauvegardes.dire('⚠ Non enregistré : vous ne pouvez plus modifier cette fiche');
  }

  /** Ces champs se corrigent à nouveau ; vrai quand une autre valeur est en route, ou a échoué. */
  reprendre(noms: readonly string[], collection = this.collection()): boolean {
    return this.sauvegardes.reprendre(cleDe(collection, noms));
  }

  /** Vrai quand une coupure a éteint le champ sous les doigts : sa saisie attend le réseau. */
  remettre(champ: HTMLElement, quitter: () => void): boolean {
    const pourquoi = this.e.texteLectureSeule();
    if (!pourquoi || this.nouveau()) return false;
    this.sauvegardes.remettre(champ.id, quitter, pourquoi);
    return true;
  }

  /**
   * La même porte, pour une écriture qui se prépare elle-même, et joint `ligne` à son lot ; `champ` : ce
   * qu'elle remplace.
   */
  ecrire(
    champ: string,
    data: DonneesDe<'members'>,
    ecrire: (ligne: readonly Ecriture[]) => Promise<unknown>,
  ): Promise<boolean> {
    const raconter = this.ligneDe(data);
    let ligne: readonly Ecriture[] | undefined;
    return this.sauvegardes.enregistrer(champ, async () => {
      const avant = this.dernierJournal;
      // Refaite après une réponse perdue, l'écriture garde sa ligne : elle ne se raconte qu'une fois.
      ligne ??= Date.now() - avant > DELAI_JOURNAL_FICHE_MS ? raconter() : [];
      if (ligne.length) this.dernierJournal = Date.now();
      try {
        await ecrire(ligne);
      } catch (cause) {
        if (ligne.length && enErreurApi(cause).code === 'already-exists') return;
        if (ligne.length) this.dernierJournal = avant;
        throw cause;
      }
    });
  }

  /** Un responsable qui ne fait que lire tient lui-même ses coordonnées. */
  private peutEcrire(data: DonneesDe<'members'>): boolean {
    if (this.qui.modifiable()) return true;
    return this.qui.persoModifiable() && Object.keys(data).every((nom) => PERSONNELS.has(nom));
  }

  /** Ce que le journal dira de ces champs, d'après la fiche telle qu'elle est maintenant. */
  private ligneDe(data: DonneesDe<'members'>): () => Ecriture[] {
    const compte = this.compte();
    const groupeId = this.e.groupeId();
    if (!compte || !groupeId) return () => [];
    const apres = { ...compte, ...(data as Partial<Membre>) };
    const [texte, complement] = this.qui.adminCompte()
      ? ['Compte administrateur mis à jour', { groupeId }]
      : [
          `Fiche de ${nomComplet(apres)} modifiée`,
          { groupeId, cible: { id: compte.id, nom: nomComplet(compte) } },
        ];
    return () => this.e.ligneJournal('modification', texte, complement);
  }
}

const cleDe = (collection: string, noms: readonly string[]) =>
  `${collection}/${[...noms].sort().join()}`;

const PERSONNELS = new Set(['prenom', 'nom', 'tel', 'indicatif', 'whatsapp', 'email']);
