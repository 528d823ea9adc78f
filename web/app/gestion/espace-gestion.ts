import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { ClientDonnees, type Profil } from '@commun/donnees/client-donnees';
import { CLES_STOCKAGE, ecrireCle, lireCle } from '@commun/donnees/stockage';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { HEURE_SERVEUR, type Champs, type OperationEcriture } from '@commun/regles/documents';
import { idAleatoire } from '@commun/regles/argent/ecritures';
import type { Groupe, Membre } from '@commun/regles/enregistrements';
import {
  choixGroupePerdu,
  groupeChoisi,
  sansGroupesSupprimes,
  suppressionDemandee,
} from '@commun/regles/groupe/groupe-choisi';
import type { TypeJournal } from '@commun/regles/messages/journal';
import { MesGroupes } from '../partage/mes-groupes';
import { membresDuGroupe } from './membres-du-groupe';

/**
 * L'état de l'espace de gestion : qui gère, quel groupe, ses personnes. La coquille en fournit un,
 * qui vit autant qu'elle. Une liste sans valeur n'a pas encore répondu ; elle n'est pas vide.
 */
@Injectable()
export class EspaceGestion {
  private readonly k = inject(ClientDonnees);
  private readonly types = inject(TypesGroupe);
  private readonly mesGroupes = inject(MesGroupes);

  readonly session = untracked(this.k.session);
  readonly uid = this.session?.uid ?? '';
  readonly role = this.session?.role ?? 'membre';
  readonly estAdmin = this.role === 'admin';
  readonly estGestion = this.estAdmin || this.role === 'tresorier';
  readonly lectureSeuleRole = this.role === 'superviseur';

  private readonly _profil = signal<Profil | null>(null);
  /** Le profil du compte, `null` avant sa réponse. */
  readonly profil = this._profil.asReadonly();
  /** Un administrateur de tout le compte, pas d'un seul de ses groupes. */
  readonly officiel = computed(() => {
    const profil = this.profil();
    return this.estAdmin && !!profil && (profil.proprietaire === true || !profil.groupeId);
  });

  // ——— Les groupes

  private readonly idGroupeSeul = computed(() => {
    if (!this.estAdmin) return this.session?.groupeId || null;
    const profil = this.profil();
    return (!profil?.proprietaire && profil?.groupeId) || null;
  });
  private readonly groupesDuCompte = this.k.ecouterSelon<Groupe>(() => {
    const clientUid = this.officiel() && this.profil()?.clientUid;
    if (!clientUid) return null;
    return { collection: 'groupes', filtres: [['clientUid', '==', clientUid]] };
  });
  private readonly groupeSeul = this.k.ecouterDocSelon<Groupe>(() => {
    const id = this.idGroupeSeul();
    return id ? { collection: 'groupes', id } : null;
  });

  /** Les groupes que tient ce compte, par nom. */
  readonly groupes = computed(() => {
    if (!this.profil()) return undefined;
    const seul = this.idGroupeSeul() ? this.groupeSeul() : null;
    const tous = this.idGroupeSeul() ? seul && [seul] : this.groupesDuCompte.docs();
    if (tous === undefined) return undefined;
    return sansGroupesSupprimes(tous ?? [], this.estAdmin).sort((a, b) =>
      (a.nom ?? '').localeCompare(b.nom ?? '', 'fr'),
    );
  });

  private readonly choix = signal(lireCle(CLES_STOCKAGE.groupe) || this.session?.groupeId || '');
  /** Le groupe ouvert : `undefined` tant qu'on ne sait pas lequel, `null` quand il n'y en a aucun. */
  readonly groupe = computed(() => {
    const { principal, liste, erreur } = this.mesGroupes;
    const listeConnue = !!liste() || !!erreur();
    return groupeChoisi(this.groupes(), this.choix(), principal(), this.uid, listeConnue);
  });
  readonly groupeId = computed(() => this.groupe()?.id ?? null);
  readonly typeGroupe = computed(() => this.types.type(this.groupe()?.type));

  /** On lit tout, mais rien ne s'enregistre. */
  readonly lectureSeule = computed(() => this.k.horsLigne() || suppressionDemandee(this.groupe()));

  // ——— Les personnes

  private readonly fiches = this.parGroupe<Membre>('members');
  private readonly admins = this.k.ecouterSelon<Membre>(() => {
    const clientUid = this.groupe()?.clientUid;
    return clientUid ? { collection: 'admins', filtres: [['clientUid', '==', clientUid]] } : null;
  });
  /** Toutes les fiches du groupe, parties et désactivées comprises. */
  readonly membresTous = this.fiches.docs;
  readonly membres = computed(() => {
    const fiches = this.membresTous();
    return fiches && membresDuGroupe(this.groupeId() ?? '', fiches, this.admins.docs() ?? []);
  });

  constructor() {
    this.types.suivre();
    // Le groupe retenu n'est pas de ce compte : son groupe principal dira lequel ouvrir.
    effect(() => {
      if (choixGroupePerdu(this.groupes(), this.choix())) void this.mesGroupes.charger();
    });
    this.k.moi().then(
      ({ profil }) => this._profil.set(profil ?? {}),
      // Sans profil, un administrateur ne tient aucun groupe ; les autres gardent celui de la session.
      () => this._profil.set({}),
    );
  }

  /** Passe à un autre groupe de la liste, et le retient sur l'appareil. */
  ouvrirGroupe(id: string): void {
    this.choix.set(id);
    ecrireCle(CLES_STOCKAGE.groupe, id);
  }

  /** Suit une collection du groupe ouvert. */
  parGroupe<T>(collection: string) {
    return this.k.ecouterSelon<T>(() => {
      const groupeId = this.groupeId();
      return groupeId ? { collection, filtres: [['groupeId', '==', groupeId]] } : null;
    });
  }

  ecrire(ops: OperationEcriture[]): Promise<void> {
    return this.k.ecrire(ops);
  }

  /** Note au journal ce qu'un responsable vient de faire ; n'échoue jamais. */
  async journaliser(type: TypeJournal, texte: string, extra: Champs = {}): Promise<void> {
    // Un groupe tout juste créé n'est pas encore dans la liste : l'appelant le nomme.
    const groupeId = extra['groupeId'] ?? this.groupeId();
    if (!groupeId || this.lectureSeuleRole) return;
    const { prenom = '', nom = '' } = this.profil() ?? {};
    const leLocal = Date.now();
    const data = {
      groupeId,
      type,
      texte,
      par: this.uid,
      parNom: `${prenom} ${nom}`.trim(),
      parRole: this.role,
      le: HEURE_SERVEUR,
      leLocal,
      ...extra,
    };
    const id = `j${leLocal.toString(36)}${idAleatoire(6).toLowerCase()}`;
    await this.ecrire([{ collection: 'journal', id, type: 'set', creer: true, data }]).catch(
      // Ce qu'il raconte est déjà fait : une ligne manquante ne doit pas l'annuler.
      () => undefined,
    );
  }
}
