import { Injectable, inject, signal } from '@angular/core';
import type {
  ChampsDe,
  DocumentDe,
  Ecriture,
  Exacte,
  NomCollection,
} from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { DocumentBrut } from '@commun/regles/documents';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { type ClientDUnCompte, clientDeCeCompte } from './ce-compte';
import { empreinteDe } from './cle-envoi';
import { ClientDonnees } from './client-donnees';
import { ErreurApi, enErreurApi, erreurReseau } from './erreur-api';
import { GardesAppareil } from './gardes-appareil';

const ATTENTES_MS = [1_500, 3_000, 4_500];

/** `deja` : quelqu'un d'autre, ou un envoi d'avant, l'avait enregistrée ; rien n'a été ajouté. */
export type IssueUnique = 'ok' | 'deja';
/** `fiche` : telle que le serveur la garde. Un premier envoi sans réponse a pu l'écrire autrement. */
export interface EnvoiUnique {
  issue: IssueUnique;
  fiche: Versement;
}
/** `absente` : quelqu'un d'autre l'avait supprimée. */
export type IssueSuppression = 'ok' | 'absente';

type Versement = ChampsDe<'cotisations'>;
type Lot = readonly Ecriture[] | null;

export const SAISIE_PRECEDENTE =
  'Votre saisie précédente était bien enregistrée : vérifiez la liste avant d’en ajouter une autre';

/** Ce que l'appareil retient d'une saisie sans réponse : un téléphone recharge la page de lui-même. */
interface SaisieGardee {
  /** Son empreinte. */
  contenu: string;
  /** Les ids tirés pour elle, dans l'ordre. */
  ids: string[];
  /** Un document que son lot crée : il existe si tout le lot est passé. */
  temoin: DocumentDe;
  jusqua: number;
}

interface Saisie extends SaisieGardee {
  /** Celle qui l'a envoyée ; fermée, rien ne la retient. */
  feuille?: WeakRef<object> | undefined;
  ensuite?: (() => void) | undefined;
}

/**
 * L'argent s'écrit une seule fois, même quand la réponse se perd : mêmes ids et même clé du premier
 * essai au dernier. Chaque écriture est tentée quatre fois, et reste au compte qui l'a demandée.
 *
 *   // Une fiche que son id rend unique (un mois payé par une personne)
 *   const { issue } = await this.argent.creerUnique('cotisations', id, fiche);
 *
 *   // Une saisie libre (dépense, entrée, opération) : `contenu` et la feuille disent si c'est la même
 *   await this.argent.creerSaisie(`depenses/${groupeId}`, [date, montant, motif], (nouvelId) => [
 *     { collection: 'depenses', id: nouvelId(), type: 'set', creer: true, data },
 *   ], this);
 *
 *   await this.argent.supprimer('depenses', depense);
 */
@Injectable({ providedIn: 'root' })
export class EcrituresArgent {
  private readonly k = inject(ClientDonnees);
  /** Clés des fiches uniques envoyées, tant qu'aucune réponse n'a dit ce qu'elles sont devenues. */
  private readonly cles = new Map<string, string>();
  /** Les fiches uniques et les saisies en route. */
  private readonly envois = new Map<string, Promise<unknown>>();
  /** Dernière saisie sans réponse de chaque panneau. */
  private readonly saisies = new Map<string, Saisie>();
  private readonly gardees = new GardesAppareil<SaisieGardee>('wonsara_saisies');
  /** La dernière partie, même une fois la réponse venue. */
  private readonly partie = signal<Saisie | undefined>(undefined);

  /**
   * Crée la fiche avec l'heure du serveur et sa clé ; lève l'erreur quand rien ne prouve son sort.
   * `cle` : celle que l'appelant garde lui-même d'un essai à l'autre.
   */
  async creerUnique(
    collection: 'cotisations',
    id: string,
    champs: Versement,
    cle?: string,
  ): Promise<EnvoiUnique> {
    const ref = this.ref(collection, id);
    const k = clientDeCeCompte(this.k);
    return this.aSonTour(ref, () => this.creer(k, ref, collection, id, champs, cle));
  }

  /** Un panneau quitté puis rouvert pendant l'envoi : le second attend le premier, et reçoit son issue. */
  private async aSonTour<T>(ref: string, envoyer: (avant: unknown) => Promise<T>): Promise<T> {
    const avant = this.envois.get(ref) ?? Promise.resolve();
    const envoi = avant.catch(() => undefined).then(envoyer);
    this.envois.set(ref, envoi);
    try {
      return await envoi;
    } finally {
      if (this.envois.get(ref) === envoi) this.envois.delete(ref);
    }
  }

  private async creer(
    k: ClientDUnCompte,
    ref: string,
    collection: 'cotisations',
    id: string,
    champs: Versement,
    sienne?: string,
  ): Promise<EnvoiUnique> {
    const cle = sienne ?? this.cles.get(ref) ?? nouvelleCle();
    this.cles.set(ref, cle);
    const data = { createdAt: HEURE_SERVEUR, cle, ...champs };
    try {
      await reessayer(() => k.ecrire([{ collection, id, type: 'set', creer: true, data }]));
    } catch (cause) {
      const garde = await this.apresEchec(k, collection, id, cause);
      this.cles.delete(ref);
      return { issue: garde.cle === cle ? 'ok' : 'deja', fiche: garde };
    }
    this.cles.delete(ref);
    return { issue: 'ok', fiche: champs };
  }

  /** La fiche qui existe malgré l'échec de sa création ; lève l'erreur quand il n'y en a pas. */
  private async apresEchec(
    k: ClientDUnCompte,
    collection: 'cotisations',
    id: string,
    cause: unknown,
  ): Promise<Versement> {
    const { code } = enErreurApi(cause);
    if (estPassager(cause)) {
      // Toutes les réponses se sont perdues, pas forcément les envois.
      const garde = await relire(k, collection, id).catch(() => null);
      if (!garde?.exists) throw cause;
      return garde.data;
    }
    if (code !== 'already-exists' && code !== 'aborted') throw cause;
    const garde = await reessayer(() => relire(k, collection, id));
    if (!garde.exists) throw new ErreurApi('aborted', 'Enregistrement non confirmé : réessayez');
    return garde.data;
  }

  /**
   * Crée un lot dont les ids se tirent au hasard, par `nouvelId`. `emploi` nomme le panneau et son
   * groupe, `contenu` ce qui y est saisi : le même contenu garde ses ids jusqu'à son succès.
   * `feuille` : celle qui envoie, quand la même saisie peut revenir exprès, comme un second taxi. Rouverte,
   * c'en est une autre ; sans elle, le même contenu est toujours un second essai.
   * `ensuite` : ce qui suit la saisie, dès qu'on la sait enregistrée, par cet envoi ou par le suivant.
   *
   * Lève l'erreur « precedente » quand c'est la saisie d'avant, restée sans réponse, que l'on retrouve
   * enregistrée : celle-ci ne l'est pas.
   */
  async creerSaisie<Op extends Ecriture>(
    emploi: string,
    contenu: unknown,
    operations: (nouvelId: () => string) => readonly Exacte<Op>[],
    feuille?: object,
    ensuite?: () => void,
  ): Promise<void> {
    const ref = this.ref(emploi);
    const k = clientDeCeCompte(this.k);
    const saisie = { contenu: empreinteDe(JSON.stringify(contenu)), feuille, ensuite };
    const issue = await this.aSonTour(ref, (avant) =>
      avant ? Promise.resolve('precedente') : this.saisir(k, ref, saisie, operations),
    );
    if (issue === 'precedente') throw new ErreurApi(issue, SAISIE_PRECEDENTE);
  }

  /**
   * La fiche que cette feuille vient d'envoyer. Sa liste l'apporte avant la réponse, ou sans elle : un
   * total qui y ajouterait encore la saisie la compterait deux fois.
   */
  envoyee(feuille: object): DocumentDe | undefined {
    const partie = this.partie();
    return partie?.feuille?.deref() === feuille ? partie.temoin : undefined;
  }

  private async saisir(
    k: ClientDUnCompte,
    ref: string,
    { contenu, feuille, ensuite }: Pick<Saisie, 'contenu' | 'ensuite'> & { feuille?: object },
    operations: (nouvelId: () => string) => readonly Ecriture[],
  ): Promise<'ok' | 'precedente'> {
    const avant: Saisie | null = this.saisies.get(ref) ?? this.gardees.lire(ref);
    const reprise = avant?.contenu === contenu;
    if (avant && !(reprise && avant.feuille?.deref() === feuille)) {
      const { exists } = await reessayer(() => relire(k, avant.temoin.collection, avant.temoin.id));
      if (exists) {
        this.oublier(ref);
        this.partie.set(undefined);
        // La page rechargée a perdu la sienne ; la même saisie a la même.
        (avant.ensuite ?? (reprise ? ensuite : undefined))?.();
        return 'precedente';
      }
    }
    // Jamais arrivée, la même saisie garde ses ids : le premier envoi peut encore arriver.
    const ids = reprise ? avant.ids : [];
    let rang = 0;
    const ops = operations(() => (ids[rang++] ??= idAleatoire()));
    const temoin = ops.find((op) => op.creer);
    if (temoin) {
      const { collection, id } = temoin;
      const jusqua = heureJuste() + JOUR_MS;
      const gardee: SaisieGardee = { contenu, ids, temoin: { collection, id }, jusqua };
      const saisie = { ...gardee, feuille: feuille && new WeakRef(feuille), ensuite };
      this.gardees.garder(ref, gardee);
      this.saisies.set(ref, saisie);
      this.partie.set(saisie);
    }
    // Personne d'autre n'a pu tirer ces ids. Le navigateur, lui, refait seul une demande coupée : sa
    // première réponse est parfois « existe déjà ».
    await ecrire(k, ops, true);
    this.oublier(ref);
    ensuite?.();
    return 'ok';
  }

  private oublier(ref: string): void {
    this.saisies.delete(ref);
    this.gardees.oublier(ref);
  }

  /** Écrit un lot ; `reprise` : il a déjà été envoyé avec les mêmes ids, et a pu arriver. */
  ecrire<Op extends Ecriture>(ops: readonly Exacte<Op>[], reprise = false): Promise<void> {
    return ecrire(clientDeCeCompte(this.k), ops, reprise);
  }

  /**
   * Supprime la fiche telle que la personne l'a vue, et les documents de son lot ; `journal` s'écrit
   * avec. L'id d'un mois annulé ressert quand il est payé de nouveau : ce nouveau paiement, lui, reste.
   */
  async supprimer(
    collection: NomCollection,
    vue: { id: string; cle?: unknown },
    avec: readonly DocumentDe[] = [],
    journal: readonly Ecriture[] = [],
  ): Promise<IssueSuppression> {
    const retires = [{ collection, id: vue.id }, ...avec];
    const ops = [...retires.map((doc) => ({ ...doc, type: 'delete' }) as Ecriture), ...journal];
    let issue = 'ok' as IssueSuppression;
    await this.changer(collection, vue.id, (garde, envoyee) => {
      if (garde && (garde as { cle?: unknown }).cle === vue.cle) return ops;
      if (envoyee) return null;
      if (garde) throw new ErreurApi('change', 'Ces informations viennent de changer : réessayez');
      issue = 'absente';
      return null;
    });
    return issue;
  }

  /**
   * Écrit d'après ce que le serveur garde d'un document : `preparer` le reçoit (`null` : il n'existe plus) et
   * rend le lot, ou `null` quand il n'y a plus lieu. Si quelqu'un le change entre-temps, ou si la réponse
   * se perd, il est relu ; `envoyee` dit alors qu'un lot est déjà parti, et a pu arriver.
   */
  async changer<C extends NomCollection>(
    collection: C,
    id: string,
    preparer: (garde: ChampsDe<C> | null, envoyee: boolean) => Lot | Promise<Lot>,
  ): Promise<void> {
    const k = clientDeCeCompte(this.k);
    let envoyee = false;
    await reessayer(async () => {
      const garde = await relire(k, collection, id);
      const ops = await preparer(garde.exists ? garde.data : null, envoyee);
      if (!ops) return;
      envoyee = true;
      await k.ecrire(ops, [{ collection, id, version: garde.version ?? 0 }]);
    }, /^(reseau|unavailable|aborted)$/);
  }

  /** Ce qu'un compte a laissé en attente ne concerne pas le suivant. */
  private ref(...parties: string[]): string {
    return [this.k.session()?.uid ?? '', ...parties].join('/');
  }
}

async function ecrire(
  k: ClientDUnCompte,
  ops: readonly Ecriture[],
  reprise: boolean,
): Promise<void> {
  await reessayer(async (essai) => {
    try {
      await k.ecrire(ops);
    } catch (cause) {
      if ((!reprise && !essai) || enErreurApi(cause).code !== 'already-exists') throw cause;
    }
  });
}

/** Le document tel qu'il est au serveur : la copie de l'appareil ne prouve rien. */
async function relire<C extends NomCollection>(
  k: ClientDUnCompte,
  collection: C,
  id: string,
): Promise<DocumentBrut<ChampsDe<C>>> {
  const spec = { collection, id };
  const lu = await k.appel<Partial<DocumentBrut<ChampsDe<C>>>>('POST', '/api/bd/get', spec);
  // Un portail de réseau public a répondu à la place du serveur.
  if (typeof lu.exists !== 'boolean') throw erreurReseau();
  return { id, exists: lu.exists, version: lu.version ?? 0, data: lu.data ?? {} };
}

const PASSAGER = /^(reseau|unavailable)$/;

/** Le réseau ou le serveur manque : rien n'est décidé, et un essai plus tard peut réussir. */
export const estPassager = (cause: unknown): boolean => PASSAGER.test(enErreurApi(cause).code);

/** Fait `action`, et la refait après 1,5, 3 puis 4,5 secondes tant que son échec est passager. */
export async function reessayer<T>(
  action: (essai: number) => Promise<T>,
  passager = PASSAGER,
): Promise<T> {
  for (let essai = 0; ; essai++) {
    try {
      return await action(essai);
    } catch (cause) {
      const attente = ATTENTES_MS[essai];
      if (attente === undefined || !passager.test(enErreurApi(cause).code)) throw cause;
      await new Promise((fini) => setTimeout(fini, attente));
    }
  }
}

export const nouvelleCle = (): string => Date.now().toString(36) + idAleatoire(8).toLowerCase();
