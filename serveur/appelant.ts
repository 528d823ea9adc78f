// Qui parle au serveur, relu dans ses fiches à chaque demande : un rôle retiré l'est tout de suite.
import type { Champs } from '../commun/regles/documents.ts';
import type { Role } from '../commun/regles/enregistrements.ts';
import { gereCommeMembre } from '../commun/regles/personnes/membres.ts';
import { nomComplet } from '../commun/regles/personnes/noms.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';
import { estDeTontine } from './simple-membre.ts';

/** Ce que dit un jeton valable. */
export interface Identite {
  uid: string;
  /** Marque de cette connexion, gardée par ses renouvellements. */
  s: string;
  /** Groupe ouvert à la connexion. */
  groupeId: string;
  /** Celui du jour où le jeton a été signé. */
  role?: Role;
}

export class Appelant implements Identite {
  readonly uid: string;
  readonly s: string;
  readonly groupeId: string;
  readonly role: Role;
  /** Son rôle n'est plus celui que dit son jeton. */
  readonly autreRole: boolean;
  /** Sa fiche : dans `admins` pour un administrateur, dans `members` pour les autres. */
  readonly fiche: Champs;
  /** Faux quand il est désactivé ou parti : il lit encore son groupe, sans rien y écrire. */
  readonly actif: boolean;
  readonly #magasin: Magasin;
  #groupes: Set<string> | null = null;
  #clients: Set<string> | null = null;

  constructor(magasin: Magasin, identite: Identite) {
    this.#magasin = magasin;
    this.uid = identite.uid;
    this.s = identite.s;
    this.groupeId = identite.groupeId;
    const admin = magasin.champs('admins', identite.uid);
    this.fiche = admin ?? magasin.champs('members', identite.uid) ?? {};
    this.role = admin ? 'admin' : roleDuMembre(this.fiche);
    this.autreRole = !!identite.role && identite.role !== this.role;
    this.actif = this.fiche['actif'] !== false && this.fiche['supprime'] !== true;
  }

  /** Quelqu'un qui n'est pas là : ce que son compte lui permettrait. */
  static titulaire(magasin: Magasin, uid: string): Appelant {
    return new Appelant(magasin, { uid, s: '', groupeId: '' });
  }

  /** Le nom que les fiches gardent de lui. */
  get nom(): string {
    return nomComplet(this.fiche);
  }

  get administrateur(): boolean {
    return this.actif && this.role === 'admin';
  }

  get gere(): boolean {
    return this.administrateur || (this.actif && this.role === 'tresorier');
  }

  /** Responsable en lecture seule compris. */
  get voitTout(): boolean {
    return this.actif && this.role !== 'membre';
  }

  /** Le compte qui possède ses groupes ; vide pour qui est attaché à un seul groupe. */
  get clientUid(): string {
    const attache = texte(this.fiche, 'groupeId') && this.fiche['proprietaire'] !== true;
    return this.role === 'admin' && !attache ? texte(this.fiche, 'clientUid') : '';
  }

  /** Les groupes où ce compte a sa place, le sien d'abord. */
  get groupes(): ReadonlySet<string> {
    if (!this.#groupes) {
      const { clientUid } = this;
      const possedes = clientUid
        ? this.#magasin.chercher({
            collection: 'groupes',
            filtres: [['clientUid', '==', clientUid]],
          })
        : [];
      const sien = texte(this.fiche, 'groupeId');
      this.#groupes = new Set([...(sien ? [sien] : []), ...possedes.map((g) => g.id)]);
    }
    return this.#groupes;
  }

  /** Les comptes qui possèdent ses groupes. */
  get clients(): ReadonlySet<string> {
    const lire = (id: string) => texte(this.document('groupes', id), 'clientUid');
    // Un groupe que plus personne ne tient n'est à aucun compte.
    this.#clients ??= new Set([...this.groupes].map(lire).filter(Boolean));
    return this.#clients;
  }

  estDe(groupeId: unknown): boolean {
    return typeof groupeId === 'string' && this.groupes.has(groupeId);
  }

  /** L'administrateur de tout le compte gère les autres, jamais son propriétaire. */
  gereAdmin(admin: Champs): boolean {
    const duCompte = this.clientUid !== '' && admin['clientUid'] === this.clientUid;
    return this.administrateur && duCompte && admin['proprietaire'] !== true;
  }

  /** Un trésorier n'ouvre l'accès que des simples membres, pas celui d'un autre responsable. */
  gereAcces(fiche: Champs): boolean {
    if (this.administrateur) return true;
    return this.gere && gereCommeMembre(texte(fiche, 'profil'), estDeTontine(this.#magasin, fiche));
  }

  /** Administrateur d'un groupe dont cette personne est membre. */
  administre(uid: unknown): boolean {
    if (!this.administrateur || typeof uid !== 'string') return false;
    // Il a pu tenir ce groupe avant, et en tenir un autre : son compte ne regarde plus celui-ci.
    const admin = this.#magasin.champs('admins', uid);
    if (admin && !this.gereAdmin(admin)) return false;
    return this.estDe(this.#magasin.champs('members', uid)?.['groupeId']);
  }

  /** Combien de documents de cette collection sont à lui. */
  nombre(collection: string): number {
    return this.#magasin.chercher({ collection, filtres: [['uid', '==', this.uid]] }).length;
  }

  /** Un autre document dont dépend un droit, comme le paiement d'une preuve. */
  document(collection: string, id: string): Champs {
    return this.#magasin.champs(collection, id) ?? {};
  }
}

function roleDuMembre(fiche: Champs): Role {
  const profil = fiche['profil'];
  // Désactivé, il lit encore son groupe, par l'espace des membres : l'autre lui est fermé.
  if (fiche['actif'] === false) return 'membre';
  return profil === 'tresorier' || profil === 'superviseur' ? profil : 'membre';
}
