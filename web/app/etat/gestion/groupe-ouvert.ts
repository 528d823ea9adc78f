import { computed, effect, inject, linkedSignal, signal, untracked } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import type { Ecoute } from '@commun/donnees/ecoutes';
import type { Suivie } from '@commun/donnees/listes-suivies';
import { CLES_STOCKAGE, ecrireCle, lireCle } from '@commun/donnees/stockage';
import type { CheminDe, Collections, FiltreDe, NomCollection } from '@commun/regles/collections';
import type { Groupe } from '@commun/regles/enregistrements';
import {
  type GroupePrincipal,
  choixGroupePerdu,
  groupeChoisi,
  sansGroupesSupprimes,
} from '@commun/regles/groupe/groupe-choisi';
import { MesGroupes } from '../../partage/mes-groupes';
import type { CompteGerant } from './compte-gerant';

const parNom = new Intl.Collator('fr');

/** De quoi décider du groupe à ouvrir. */
interface Situation {
  groupes: readonly Groupe[] | undefined;
  choix: string;
  principal: GroupePrincipal | null;
  /** La liste de tous les groupes de la personne a répondu, ou échoué. */
  connue: boolean;
}

/** Les groupes que tient le compte, et celui qui est ouvert. */
export class GroupeOuvert {
  private readonly k = inject(ClientDonnees);
  private readonly mesGroupes = inject(MesGroupes);
  private readonly compte: CompteGerant;

  /** Le seul groupe où travaille la personne, `null` pour qui tient tous ceux du compte. */
  readonly idSeul = computed(() => {
    const { estAdmin, session } = this.compte;
    if (!estAdmin) return session.groupeId || null;
    const profil = this.compte.profil();
    return (!profil?.proprietaire && profil?.groupeId) || null;
  });
  private readonly sonCompte = computed(
    () => (this.compte.officiel() && this.compte.clientUid()) || null,
  );
  private readonly duCompte = this.k.ecouterSelon(() => {
    const clientUid = this.sonCompte();
    return clientUid ? { collection: 'groupes', filtres: [['clientUid', '==', clientUid]] } : null;
  });
  private readonly seul = this.k.ecouterFicheSelon(() => {
    const id = this.idSeul();
    return id ? { collection: 'groupes', id } : null;
  });
  private readonly suivis = computed(() => (this.idSeul() ? this.seul : this.duCompte));

  /** Par nom. */
  readonly groupes = computed(() => {
    const tous = this.compte.profil() ? this.suivis().docs() : undefined;
    return (
      tous &&
      sansGroupesSupprimes(tous, this.compte.estAdmin).sort((a, b) =>
        parNom.compare(a.nom ?? '', b.nom ?? ''),
      )
    );
  });
  readonly erreur = computed(() => this.compte.erreur() ?? this.suivis().erreur());
  readonly liste: Suivie<Groupe> = {
    docs: this.groupes,
    erreur: this.erreur,
    // Sans le profil, on ne sait pas quels groupes demander.
    reessayer: () => {
      this.compte.reessayer();
      untracked(this.suivis).reessayer();
    },
  };

  private readonly choix = signal('');
  /** Le groupe retenu n'est pas de ce compte. */
  readonly choixPerdu = computed(() => choixGroupePerdu(this.groupes(), this.choix()));
  /** La liste du compte a répondu, ou échoué. Son `erreur` ne le dit pas : les menus l'effacent. */
  private readonly listeDemandee = signal(false);
  /**
   * `undefined` tant qu'on ne sait pas lequel, `null` quand il n'y en a aucun. Celui qui est ouvert le
   * reste tant que le choix n'est pas dans la liste : un groupe neuf n'y vient qu'après sa création, et
   * choisir son groupe principal n'est pas changer de caisse.
   */
  readonly groupe = linkedSignal<Situation, Groupe | null | undefined>({
    source: () => ({
      groupes: this.groupes(),
      choix: this.choix(),
      principal: this.mesGroupes.principal(),
      connue: !!this.mesGroupes.liste() || this.listeDemandee(),
    }),
    computation: ({ groupes, choix, principal, connue }, avant) => {
      const la = groupes?.some(({ id }) => id === choix);
      const voulu = la ? choix : (avant?.value?.id ?? choix);
      return groupeChoisi(groupes, voulu, principal, this.compte.uid, connue);
    },
  }).asReadonly();
  readonly id = computed(() => this.groupe()?.id ?? null);
  private readonly inconnu = computed(() => this.groupe() === undefined);
  /** Celui qui s'ouvrira sans doute, tant que la liste des groupes n'en dit rien. */
  private readonly retenu = computed(() => {
    if (this.groupes()) return '';
    return this.compte.estAdmin ? this.choix() : this.compte.session.groupeId;
  });
  /** Celui dont les listes se demandent déjà : le groupe ouvert, ou retenu en attendant de le savoir. */
  readonly idDemande = computed(() => (this.inconnu() ? this.retenu() : this.id()));
  /** Le compte à qui est ce groupe, de même. */
  readonly clientUid = computed(() =>
    this.inconnu() ? this.sonCompte() : this.groupe()?.clientUid || null,
  );

  /** Le dernier groupe qui s'est fermé sous les yeux de la personne, sans qu'elle en change. */
  private readonly _ferme = signal<Groupe | null>(null);
  readonly ferme = this._ferme.asReadonly();
  private quitte: string | null = null;

  constructor(compte: CompteGerant) {
    this.compte = compte;
    this.choix.set(lireCle(CLES_STOCKAGE.groupe) || compte.session.groupeId);
    let avant: Groupe | null = null;
    effect(() => {
      const groupe = this.groupe();
      if (groupe === undefined) return;
      const parti = avant && avant.id !== groupe?.id && avant.id !== this.quitte;
      if (parti && groupe?.id !== untracked(this.choix)) {
        this._ferme.set(avant);
        // Rouvert plus tard, il ne prendra pas la place de celui où la personne travaille.
        this.choix.set(groupe?.id ?? '');
      }
      avant = groupe;
    });
    // Son groupe principal dira lequel ouvrir.
    effect(() => {
      if (this.choixPerdu())
        void this.mesGroupes.charger().then(() => this.listeDemandee.set(true));
    });
  }

  /** La personne s'en va elle-même de ce groupe : l'écran où elle le fait le lui dira. `null` : elle reste. */
  quitter(id: string | null): void {
    this.quitte = id;
  }

  /** Passe à un autre groupe de la liste, et le retient sur l'appareil. */
  ouvrir(id: string): void {
    this.choix.set(id);
    ecrireCle(CLES_STOCKAGE.groupe, id);
  }

  /**
   * Suit une collection du groupe ouvert, tant que `si` le permet. Celles du groupe retenu sur
   * l'appareil se demandent sans attendre de savoir si c'est encore lui : rien ne s'en lit d'ici là,
   * et un autre groupe les remplace.
   */
  suivre<C extends NomCollection>(
    collection: C,
    si: () => boolean | undefined = () => true,
    filtres: () => FiltreDe<C>[] = () => [],
  ): Ecoute<Collections[C]> {
    const ecoute = this.k.ecouterSelon(() => {
      const id = this.idDemande();
      const duGroupe: FiltreDe<C> = ['groupeId' as CheminDe<C>, '==', id];
      const voulue = si();
      if (id && voulue) return { collection, filtres: [duGroupe, ...filtres()] };
      // Sans savoir quel groupe est ouvert, la liste n'est pas vide : elle manque encore.
      return this.inconnu() || voulue === undefined ? undefined : null;
    });
    return {
      docs: computed(() => (this.inconnu() ? undefined : ecoute.docs())),
      // Sans groupe parce qu'il est refusé, ses listes le sont aussi.
      erreur: computed(() => {
        if (this.inconnu()) return null;
        return this.id() ? ecoute.erreur() : this.erreur();
      }),
      reessayer: () => {
        this.liste.reessayer();
        ecoute.reessayer();
      },
    };
  }
}
