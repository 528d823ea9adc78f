import { Injectable, computed, inject, signal } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { calculSur, dejaLa } from '@commun/donnees/listes-suivies';
import { formatNombre } from '@commun/regles/argent/montants';
import type { DocumentDe, DonneesDe, Ecriture } from '@commun/regles/collections';
import {
  type Champs,
  HEURE_SERVEUR,
  type Filtre,
  type ValeurChamp,
} from '@commun/regles/documents';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import {
  type ProfilBusiness,
  type SaisieBusiness,
  avecLeReste,
  businessConfigure,
  profilBusiness,
} from '@commun/regles/perso/business';
import { anciennesCharges } from '@commun/regles/perso/charges';
import {
  type MouvementPerso,
  type SaisieMouvement,
  mouvementPerso,
  soldeMouvements,
} from '@commun/regles/perso/mouvements';
import {
  type OperationBusiness,
  type SaisieOperation,
  clientParNom,
  nouveauClient,
  operationBusiness,
} from '@commun/regles/perso/operations';
import { EspaceGestion } from '../etat/gestion/espace-gestion';

const FINANCES = 'financesPerso';
const OPERATIONS = 'operationsBusiness';
type CollectionPerso = typeof FINANCES | typeof OPERATIONS;

/**
 * L'argent d'une personne et de son petit commerce. Chaque page fournit le sien, avec `Dialogues` :
 *
 *   providers: [DonneesPerso, Dialogues]
 *
 * Un retrait du commerce et l'entrée qu'il devient sont deux fiches liées : elles se créent, changent
 * et se suppriment dans un même lot. Une création nomme la feuille qui la demande (`EcrituresArgent`).
 */
@Injectable()
export class DonneesPerso {
  private readonly g = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly argent = inject(EcrituresArgent);

  private readonly avecFinances = computed(() => this.g.fonctions().financesPerso);
  readonly avecBusiness = computed(() => this.g.fonctions().business);
  readonly gid = computed(() =>
    this.avecFinances() || this.avecBusiness() ? this.g.groupeId() : null,
  );

  /** Le groupe n'est pas encore là, ou il est refusé : ses listes ne sont pas vides pour autant. */
  private readonly inconnu = computed(
    () => !this.g.groupe() && (this.g.groupe() === undefined || !!this.g.erreur()),
  );

  /** Pour `<w-suivi>` et `calculSur`, qui savent leur refus. */
  readonly listes = {
    mouvements: this.k.ecouterSelon(() => this.liste(FINANCES, this.avecFinances())),
    operations: this.k.ecouterSelon(() => this.liste(OPERATIONS, this.avecBusiness())),
    /** Le profil du commerce, seul dans sa liste. */
    business: this.k.ecouterFicheSelon(() => {
      if (this.inconnu()) return undefined;
      const id = this.gid();
      return id && this.avecBusiness() ? { collection: 'business', id } : null;
    }),
  };
  /** Refusée quand le groupe ouvert l'est : celles d'ici ne se demandent qu'une fois qu'il est connu. */
  readonly membres = this.g.listes.membresTous;
  /** Les heures des changements partis d'ici : sans réponse, ils ont pu arriver. */
  private readonly envois = new Set<unknown>();
  readonly mouvements = this.listes.mouvements.docs;
  readonly operations = this.listes.operations.docs;

  /** `null` aussi quand il est refusé : `lireBusiness` dit s'il manque vraiment. */
  readonly business = computed<ProfilBusiness | null>(
    () => this.listes.business.docs()?.[0] ?? null,
  );
  readonly configure = computed(() => businessConfigure(this.business()));
  readonly pret = computed(() => Object.values(this.listes).every(({ docs }) => docs()));

  /** `undefined` : on ne le sait pas, ce n'est pas zéro. */
  readonly solde = calculSur([this.listes.mouvements], soldeMouvements);

  private readonly _enregistre = signal(false);
  /** Le profil est en route : il peut arriver ici avant la réponse qui dit qu'il est gardé. */
  readonly enregistre = this._enregistre.asReadonly();

  readonly devise = computed(() => this.g.groupe()?.devise || 'FCFA');
  readonly lectureSeule = computed(() => this.g.lectureSeule() || !this.g.estAdmin);

  /** « −1 500 » ; « … » pour un montant que l'on ne connaît pas. */
  readonly nb = (montant: number | undefined): string => {
    if (montant === undefined) return '…';
    const entier = Math.round(Math.abs(montant));
    return (montant < 0 && entier ? '−' : '') + formatNombre(entier);
  };

  /** « −1 500 FCFA » */
  readonly fmt = (montant: number | undefined): string =>
    montant === undefined ? '…' : `${this.nb(montant)} ${this.devise()}`;

  // ——— L'argent de la personne

  ajouterMouvement(saisie: SaisieMouvement, feuille: object): Promise<void> {
    return this.creer(feuille, FINANCES, saisie, (gid, nouvelId) => [
      nouvelle(FINANCES, nouvelId(), mouvementPerso(saisie, gid, this.g.uid)),
    ]);
  }

  /** Une entrée venue du commerce le reste, et son retrait prend son montant et sa date. */
  async modifierMouvement(vu: MouvementPerso, saisie: SaisieMouvement): Promise<void> {
    const gid = vu.groupeId ?? this.espace();
    const sens = vu.lien ? 'entree' : saisie.sens;
    const champs = mouvementPerso({ ...saisie, sens }, gid, this.g.uid);
    const majLe = heureJuste();
    const ops: Ecriture[] = [
      { collection: FINANCES, id: vu.id, type: 'update', data: { ...champs, majLe } },
    ];
    if (vu.lien) {
      const lie = { montant: champs.montant, date: champs.date, majLe };
      ops.push({ collection: OPERATIONS, id: vu.lien, type: 'update', data: lie });
    }
    this.envois.add(majLe);
    await this.argent.changer(FINANCES, vu.id, (garde, envoyee) => {
      if (!garde) throw new ErreurApi('absent', 'Ce mouvement vient d’être supprimé');
      if (envoyee && garde['majLe'] === majLe) return null;
      if (garde['majLe'] !== vu.majLe && !this.envois.has(garde['majLe'])) {
        throw new ErreurApi('change', 'Ce mouvement vient de changer ailleurs : rouvrez-le');
      }
      return ops;
    });
  }

  async supprimerMouvement(vu: MouvementPerso): Promise<void> {
    await this.argent.supprimer(FINANCES, vu, lieeA(vu, OPERATIONS));
  }

  // ——— Son commerce

  /** Le profil gardé au serveur, ou `null` quand il n'y en a pas ; lève l'erreur d'une lecture refusée. */
  async lireBusiness(): Promise<ProfilBusiness | null> {
    const { exists, data, id } = await this.k.lire('business', this.espace());
    return exists ? { ...data, id } : null;
  }

  /**
   * `configurer` : la première mise en place, qui ne remplace jamais un commerce déjà là. `vu` : le
   * profil dont la saisie est partie ; ce qui a changé ailleurs depuis reste.
   */
  async enregistrerBusiness(
    saisie: SaisieBusiness,
    configurer: boolean,
    vu: ProfilBusiness | null = null,
  ): Promise<void> {
    this._enregistre.set(true);
    try {
      await this.ecrireBusiness(saisie, configurer, vu);
    } finally {
      this._enregistre.set(false);
    }
  }

  private async ecrireBusiness(
    saisie: SaisieBusiness,
    configurer: boolean,
    vu: ProfilBusiness | null,
  ): Promise<void> {
    const id = this.espace();
    const maintenant = heureJuste();
    const heures: DonneesDe<'business'> = {
      majLe: maintenant,
      ...(configurer && { configureLe: maintenant }),
    };
    await this.argent.changer('business', id, (garde) => {
      const champs = profilBusiness(avecLeReste(saisie, vu, garde && { id, ...garde }), id);
      const data: DonneesDe<'business'> = { ...champs, ...heures };
      if (!garde) return [{ collection: 'business', id, type: 'set', creer: true, data }];
      if (configurer && garde['configureLe']) {
        // Un envoi d'avant, dont la réponse s'est perdue.
        if (contient(garde, champs)) return null;
        throw new ErreurApi('deja', 'Votre business est déjà en place : rouvrez la page');
      }
      // Une première mise en place n'a pas de passé ; un changement garde celui des charges.
      if (garde['configureLe']) {
        const operations = dejaLa(this.operations());
        data.anciennesCharges = anciennesCharges({ id, ...garde }, champs, operations);
      }
      return [{ collection: 'business', id, type: 'set', merge: true, data }];
    });
  }

  /** Une vente qui nomme un client inconnu l'ajoute au commerce. */
  ajouterOperation(saisie: SaisieOperation, feuille: object): Promise<void> {
    return this.creer(feuille, OPERATIONS, saisie, (gid, nouvelId) => {
      const id = nouvelId();
      const profil = this.business();
      const vente = saisie.type === 'vente' && !saisie.clientId;
      const connu = vente ? clientParNom(saisie.clientNom, profil) : null;
      const nouveau =
        vente && !connu && businessConfigure(profil)
          ? nouveauClient(saisie, profil, nouvelId())
          : null;
      const client = connu ?? nouveau;
      const op = client ? { ...saisie, clientId: client.id, clientNom: client.nom } : saisie;
      const avec = nouveau && { ...profil!, clients: [...(profil!.clients ?? []), nouveau] };
      const ops = [nouvelle(OPERATIONS, id, operationBusiness(op, gid, avec ?? profil))];
      if (nouveau) {
        // Ajouté à la liste du serveur : celle d'ici a pu vieillir.
        const clients: ValeurChamp = { __fv: 'arrayUnion', v: [nouveau] };
        const data = { clients, majLe: heureJuste() };
        ops.push({ collection: 'business', id: gid, type: 'set', merge: true, data });
      }
      return ops;
    });
  }

  /** La personne prend de l'argent dans la caisse de son commerce. */
  verserDansFinances(
    montant: number,
    date: string,
    libelle: string,
    feuille: object,
  ): Promise<void> {
    return this.creer(feuille, 'retrait', { montant, date, libelle }, (gid, nouvelId) => {
      const [retrait, entree] = [nouvelId(), nouvelId()];
      const dit = libelle || `Retrait de ${this.business()?.nom || 'mon business'}`;
      const commun = { montant, date, libelle: dit };
      const sortie = operationBusiness({ type: 'retrait', ...commun }, gid, null);
      const recue = { sens: 'entree', categorie: 'Business', ...commun } as const;
      return [
        nouvelle(OPERATIONS, retrait, { ...sortie, lien: entree }),
        nouvelle(FINANCES, entree, { ...mouvementPerso(recue, gid, this.g.uid), lien: retrait }),
      ];
    });
  }

  /** Une vente déjà réglée, d'un autre appareil peut-être, garde son jour. */
  async marquerPayee({ id }: OperationBusiness, date: string): Promise<void> {
    await this.argent.changer(OPERATIONS, id, (garde) => {
      if (!garde) throw new ErreurApi('absente', 'Cette vente vient d’être supprimée');
      if (garde['payee'] !== false) return null;
      return [{ collection: OPERATIONS, id, type: 'update', data: { payee: true, payeeLe: date } }];
    });
  }

  async supprimerOperation(vue: OperationBusiness): Promise<void> {
    await this.argent.supprimer(OPERATIONS, vue, lieeA(vue, FINANCES));
  }

  private liste<C extends CollectionPerso>(collection: C, active: boolean) {
    // Sans savoir quel espace est ouvert, la liste n'est pas vide : elle manque encore.
    if (this.inconnu()) return undefined;
    const gid = this.gid();
    if (!gid || !active) return null;
    return { collection, filtres: [['groupeId', '==', gid] as Filtre<'groupeId'>] };
  }

  private espace(): string {
    const gid = this.g.groupeId();
    if (!gid) throw new ErreurApi('sans-espace', 'Aucun espace ouvert');
    return gid;
  }

  /** L'id de ce que cette feuille vient d'envoyer : sa liste l'a peut-être déjà. */
  envoyee(feuille: object): string | undefined {
    return this.argent.envoyee(feuille)?.id;
  }

  private async creer(
    feuille: object,
    emploi: string,
    saisie: object,
    operations: (gid: string, nouvelId: () => string) => Ecriture[],
  ): Promise<void> {
    const gid = this.espace();
    const ops = (nouvelId: () => string) => operations(gid, nouvelId);
    return this.argent.creerSaisie(`${emploi}/${gid}`, saisie, ops, feuille);
  }
}

const nouvelle = <C extends CollectionPerso>(collection: C, id: string, champs: DonneesDe<C>) => {
  const data = { ...champs, createdAt: HEURE_SERVEUR };
  return { collection, id, type: 'set', creer: true, data } as Ecriture;
};

const lieeA = ({ lien }: { lien?: string }, collection: CollectionPerso): DocumentDe[] =>
  lien ? [{ collection, id: lien }] : [];

const contient = (garde: Champs, champs: object) =>
  Object.entries(champs).every(([nom, v]) => JSON.stringify(garde[nom]) === JSON.stringify(v));
