// Identifiants de connexion, matricules et adresses d'un membre.
import type { Membre } from '../enregistrements.ts';
import { DOMAINE_INTERNE } from '../produit.ts';
import { normaliserRecherche } from '../textes/recherche.ts';

type Identite = Partial<Pick<Membre, 'id' | 'identifiant' | 'matricule' | 'adminId' | 'admin'>>;
type TexteLu = string | number | null | undefined;

const propre = (texte: TexteLu): string => String(texte ?? '').trim();

/** Lettres et chiffres sans accent, reliés par des tirets. */
export function slugifier(texte: string): string {
  return normaliserRecherche(texte)
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '');
}

/** Ce que la personne tape pour se connecter. */
export function identifiantConnexion(membre?: Identite | null): string {
  return String(membre?.identifiant || membre?.matricule || membre?.adminId || membre?.id || '');
}

/** Tout ce par quoi une fiche se retrouve à la connexion, en minuscules. */
function identifiantsDe(membre: Identite): string[] {
  return [membre.identifiant, membre.matricule, membre.adminId, membre.admin ? membre.id : '']
    .filter(Boolean)
    .map((valeur) => String(valeur).toLowerCase());
}

export function identifiantPris(
  identifiant: TexteLu,
  idIgnore: string | null | undefined,
  membres: readonly Identite[],
): boolean {
  const cherche = propre(identifiant).toLowerCase();
  return (
    !!cherche &&
    membres.some(
      (m) => String(m.id) !== String(idIgnore ?? '') && identifiantsDe(m).includes(cherche),
    )
  );
}

/** Premier et dernier mots d'un nom entier. */
export function decouperNom(nomEntier: string): [prenom: string, nom: string] {
  const mots = propre(nomEntier).split(/\s+/);
  return [mots[0] ?? '', mots.length > 1 ? (mots.at(-1) ?? '') : ''];
}

/** Un identifiant libre fait du prénom et du nom : « awa.ndiaye », puis « awa.ndiaye2 ». */
export function genererIdentifiant(
  prenom: string,
  nom: string,
  membres: readonly Identite[],
  idIgnore?: string | null,
): string {
  const base = [slugifier(prenom), slugifier(nom)].filter(Boolean).join('.') || 'membre';
  const pris = new Set(
    membres.filter((m) => String(m.id) !== String(idIgnore ?? '')).flatMap(identifiantsDe),
  );
  let libre = base;
  for (let n = 2; pris.has(libre); n++) libre = base + n;
  return libre;
}

export function lireEmail(texte: TexteLu): { email: string; erreur: string } {
  const email = propre(texte).toLowerCase();
  const valide =
    !email ||
    (email.length <= 190 &&
      /^[^@\s]+@[^@\s]+\.[a-z]{2,}$/.test(email) &&
      !email.endsWith(`@${DOMAINE_INTERNE}`));
  return { email, erreur: valide ? '' : 'Adresse e-mail invalide' };
}

/** Adresse sous laquelle le serveur connaît un compte sans e-mail. */
export function adresseInterne(identifiant: string): string {
  return `${propre(identifiant)
    .toLowerCase()
    .replace(/[^a-z0-9._-]/g, '')}@${DOMAINE_INTERNE}`;
}

export function adresseInterneAleatoire(): string {
  const octets = new Uint8Array(6);
  // Sans générateur sûr, un hasard ordinaire suffit : l'adresse n'est pas un secret.
  if (typeof crypto === 'object') crypto.getRandomValues(octets);
  else octets.forEach((_, i) => (octets[i] = Math.floor(Math.random() * 256)));
  const hasard = Array.from(octets, (o) => o.toString(16).padStart(2, '0')).join('');
  return `m-${Date.now().toString(36)}${hasard}@${DOMAINE_INTERNE}`;
}

/** Id du document qui mène d'un identifiant à son compte. */
export function cleIdentifiant(identifiant: string, groupeId?: string | null): string {
  return (groupeId ? `${groupeId}__` : '') + identifiant.toLowerCase();
}

function numeroDeMatricule(matricule: TexteLu): number {
  const texte = propre(matricule);
  return /^\d{1,9}$/.test(texte) ? Number(texte) : 0;
}

/** Le plus petit matricule libéré, sinon le suivant du plus grand. */
export function prochainMatricule(
  utilises: readonly TexteLu[],
  proposes: readonly TexteLu[] = [],
): string {
  const pris = new Set(utilises.map(numeroDeMatricule));
  const libres = proposes.map(numeroDeMatricule).filter((n) => n > 0 && !pris.has(n));
  const plusPetit = libres.reduce((min, n) => Math.min(min, n), Infinity);
  if (plusPetit < Infinity) return String(plusPetit);
  return String([...pris].reduce((max, n) => Math.max(max, n), 0) + 1);
}

export function matriculeUtilise(
  matricule: TexteLu,
  membres: readonly Pick<Membre, 'id' | 'matricule' | 'supprime'>[],
  autres: readonly Pick<Membre, 'id' | 'matricule'>[],
  idIgnore?: string | null,
): boolean {
  const cherche = propre(matricule);
  return (
    !!cherche &&
    [...membres.filter((m) => !m.supprime), ...autres].some(
      (m) => propre(m.matricule) === cherche && String(m.id) !== String(idIgnore ?? ''),
    )
  );
}
