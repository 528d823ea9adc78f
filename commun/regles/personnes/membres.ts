// Ce que les écrans disent d'un membre : recherche, ordre, libellés, ancienneté, mois réglés.
import type { Commission, Cotisation, DemandeMontant, Groupe, Membre } from '../enregistrements.ts';
import { liesDe } from './lies.ts';
import { MOIS, debutAnneeDe, exerciceCourant } from '../mois/mois.ts';
import { lireMontant } from '../argent/montants.ts';
import { nomComplet } from './noms.ts';
import { moisImpayes, moisPayesPar, paiementsDeLExercice } from './statuts.ts';
import { indicatifDe, numeroComplet } from './telephone.ts';
import { normaliserRecherche } from '../textes/recherche.ts';
import { dateJuste } from '../mois/heure-juste.ts';

type Cotisations = readonly Cotisation[];
type TexteLu = string | number | null | undefined;

const propre = (texte: TexteLu): string => String(texte ?? '').trim();

// --- Recherche et ordre ---

interface Cherchable {
  texte: string;
  /** Chiffres du numéro, puis avec son indicatif quand on les cherche. */
  tel: string;
  complet?: string;
}

// Une fiche ne change jamais en place : la même se relit à chaque lettre tapée.
const cherchables = new WeakMap<Membre, Cherchable>();

function cherchable(membre: Membre): Cherchable {
  let lu = cherchables.get(membre);
  if (!lu) {
    const { prenom, nom, matricule, identifiant } = membre;
    const textes = [prenom, nom, matricule, identifiant].map((t) => t ?? '');
    const tel = propre(membre.tel).replace(/\D/g, '');
    lu = { texte: normaliserRecherche(textes.join(' ')), tel };
    cherchables.set(membre, lu);
  }
  return lu;
}

const enNumero = (morceau: string) => (/^\d{2,}$/.test(morceau) ? morceau : null);
/** Un numéro tapé avec ses espaces, ses points ou son indicatif. */
const numeroTape = (texte: string) => enNumero(texte.replace(/[\s+().\-/]/g, ''));

function parTel(membre: Membre, numero: string | null): boolean {
  if (!numero) return false;
  const lu = cherchable(membre);
  if (!lu.tel) return false;
  if (lu.tel.includes(numero)) return true;
  lu.complet ??= numeroComplet(membre);
  // Depuis l'indicatif entier : « 22 » et « 17 » sont dans « 221 7… » de tout le monde.
  const debut = numero.replace(/^00/, '');
  return debut.length >= indicatifDe(membre).length && lu.complet.startsWith(debut);
}

/** Retient les membres par nom, matricule, identifiant ou morceau de numéro de téléphone. */
export function chercheMembres(recherche: string): (membre: Membre) => boolean {
  const cherche = normaliserRecherche(recherche);
  if (!cherche) return () => true;
  const entiere = numeroTape(cherche);
  const mots = cherche.split(/\s+/).map((mot) => ({ mot, numero: enNumero(mot) }));
  return (membre) => {
    const { texte } = cherchable(membre);
    return (
      parTel(membre, entiere) ||
      mots.every(({ mot, numero }) => texte.includes(mot) || parTel(membre, numero))
    );
  };
}

export function correspondMembre(membre: Membre, recherche: string): boolean {
  return chercheMembres(recherche)(membre);
}

/**
 * Ce que montre sa ligne contient ce texte : son nom, et son matricule ou, à défaut, son numéro. Le numéro
 * des autres ne se cherche pas : « 12 » trouverait presque tout le monde.
 */
export function membreContient(membre: Membre, recherche: string): boolean {
  const { prenom, nom, matricule, identifiant } = membre;
  const textes = [prenom, nom, matricule, identifiant || matricule];
  return (
    normaliserRecherche(textes.join(' ')).includes(normaliserRecherche(recherche)) ||
    (!matricule && parTel(membre, numeroTape(recherche)))
  );
}

const ordreNaturel = new Intl.Collator('fr', { numeric: true, sensitivity: 'base' });
const ordreNoms = new Intl.Collator('fr', { sensitivity: 'base' });

/** Ordre français où 9 vient avant 10. */
function comparerNaturel(a: TexteLu, b: TexteLu): number {
  return ordreNaturel.compare(String(a ?? ''), String(b ?? ''));
}

/** Dans cet ordre ; sans matricule, à la fin. */
export function comparerMatricules(
  a: Pick<Membre, 'matricule'>,
  b: Pick<Membre, 'matricule'>,
): number {
  const [de, avec] = [propre(a.matricule), propre(b.matricule)];
  return Number(!de) - Number(!avec) || comparerNaturel(de, avec);
}

/** Par matricule, puis par nom. */
export function parMatricule<M extends Membre>(membres: readonly M[]): M[] {
  return membres
    .map((m) => ({ m, nom: nomComplet(m) }))
    .sort(
      (a, b) => comparerNaturel(a.m.matricule, b.m.matricule) || ordreNoms.compare(a.nom, b.nom),
    )
    .map(({ m }) => m);
}

/** Demandes de montant en tête, puis par matricule, puis par nom. */
export function trierMembres<M extends Membre>(membres: readonly M[]): M[] {
  return membres
    .map((m) => ({
      m,
      nom: nomComplet(m),
      demande: demandeMontantDe(m) ? 0 : 1,
    }))
    .sort(
      (a, b) =>
        a.demande - b.demande || comparerMatricules(a.m, b.m) || ordreNoms.compare(a.nom, b.nom),
    )
    .map(({ m }) => m);
}

/** La demande de changement du montant mensuel qui attend une réponse. */
export function demandeMontantDe(
  membre?: Pick<Membre, 'demandeMontant'> | null,
): Required<DemandeMontant> | null {
  const demande = membre?.demandeMontant;
  const montant = propre(demande?.montant) === '' ? NaN : Number(demande?.montant);
  if (!demande || !(montant >= 0)) return null;
  return { montant, ancien: Number(demande.ancien) || 0, le: demande.le };
}

// --- Libellés ---

/** Le matricule s'il est court, sinon les initiales. */
export function badgeMembre(membre: Pick<Membre, 'prenom' | 'nom' | 'matricule'>): string {
  const matricule = propre(membre.matricule);
  if (matricule && matricule.length <= 6) {
    return /^\d+$/.test(matricule) ? matricule.padStart(3, '0') : matricule.toLocaleUpperCase('fr');
  }
  const mots = `${membre.prenom ?? ''} ${membre.nom ?? ''}`.split(/\s+/).filter(Boolean);
  const badge =
    mots.length === 1
      ? [...(mots[0] ?? '')].slice(0, 2)
      : mots.slice(0, 3).map((mot) => [...mot][0]);
  return badge.join('').toLocaleUpperCase('fr') || '?';
}

/** Parti de lui-même, il a rendu son mot de passe. */
export const partiDeLuiMeme = ({ quitte, suppressionCompte }: Membre): boolean =>
  !!quitte || !!suppressionCompte;

export function badgeStatutMembre(
  membre?: Pick<Membre, 'supprime' | 'suppressionCompte' | 'actif' | 'quitte'> | null,
): { lib: string; rouge: boolean } | null {
  if (membre?.supprime) return { lib: 'supprimé', rouge: true };
  if (membre?.suppressionCompte) return { lib: 'compte supprimé', rouge: true };
  if (membre?.actif !== false) return null;
  return { lib: membre.quitte ? 'a quitté le groupe' : 'désactivé', rouge: false };
}

export type Profil = 'admin' | 'superviseur' | 'tresorier' | 'membre';

export const LIBELLES_PROFIL: Readonly<Record<Profil, string>> = {
  membre: 'Membre',
  tresorier: 'Trésorier(e)',
  superviseur: 'Superviseur',
  admin: 'Administrateur',
};

export function profilNormalise(membre?: Pick<Membre, 'profil'> | null): Profil {
  const profil = membre?.profil;
  return profil === 'admin' || profil === 'superviseur' || profil === 'tresorier'
    ? profil
    : 'membre';
}

export function libelleDuProfil(profil?: string | null): string {
  return LIBELLES_PROFIL[profilNormalise({ profil: profil ?? '' })];
}

/**
 * Un trésorier gère l'accès de cette personne comme celui d'un simple membre. Dans une tontine, chacun
 * est superviseur.
 */
export function gereCommeMembre(profil: string | null | undefined, tontine: boolean): boolean {
  const normalise = profilNormalise({ profil: profil ?? '' });
  return normalise === 'membre' || (tontine && normalise === 'superviseur');
}

/** Le libellé d'un responsable ; vide pour un simple membre. */
export function gradeProfil(profil?: string | null): string {
  return (profil || 'membre') === 'membre' ? '' : libelleDuProfil(profil);
}

// --- Commissions ---

export type RoleCommission = 'responsable' | 'adjoint' | 'membre';

/** Du plus haut poste au plus simple. */
export const ROLES_COMMISSION: Readonly<Record<RoleCommission, string>> = {
  responsable: 'Responsable',
  adjoint: 'Adjoint',
  membre: 'Membre',
};
const RANGS_COMMISSION = Object.keys(ROLES_COMMISSION);

export function commissionsDuMembre(
  membre?: Pick<Membre, 'commissions' | 'commissionId' | 'roleCommission'> | null,
): { commissionId: string; role: RoleCommission }[] {
  const ancienne = membre?.commissionId
    ? [{ commissionId: membre.commissionId, role: membre.roleCommission }]
    : [];
  const liste = Array.isArray(membre?.commissions) ? membre.commissions : ancienne;
  return liste.map(({ commissionId, role }) => ({
    commissionId: String(commissionId),
    role: role === 'responsable' || role === 'adjoint' ? role : 'membre',
  }));
}

/** « Commission Finances » se montre « Finances ». */
export function nomCommission(nom: string): string {
  return nom.replace(/^\s*commissions?\s+/i, '').trim() || nom;
}

/** La commission où le membre a le plus haut poste, et le nombre des autres. */
export function badgeCommission(
  membre: Pick<Membre, 'commissions' | 'commissionId' | 'roleCommission'> | null | undefined,
  commissions: readonly Commission[],
): { nom: string; grade: string } | null {
  const siennes = commissionsDuMembre(membre)
    .flatMap(({ commissionId, role }) => {
      const nom = commissions.find((c) => String(c.id) === commissionId)?.nom;
      return nom ? [{ nom: nomCommission(nom), role }] : [];
    })
    .sort((a, b) => RANGS_COMMISSION.indexOf(a.role) - RANGS_COMMISSION.indexOf(b.role));
  const premiere = siennes[0];
  if (!premiere) return null;
  const autres = siennes.length - 1;
  return {
    nom: premiere.nom + (autres ? ` +${autres}` : ''),
    grade: premiere.role === 'membre' ? '' : ROLES_COMMISSION[premiere.role],
  };
}

// --- Ancienneté ---

/** Une année d'entrée ne remonte pas plus loin. */
export const ANCIENNETE_MAX_ANS = 90;

const cetteAnnee = () => dateJuste().getFullYear();

/** Pourquoi cette année d'entrée est refusée ; vide quand elle convient. */
export function erreurAnciennete(texte: TexteLu, annee = cetteAnnee()): string {
  const saisie = propre(texte);
  if (!saisie || saisie === '0') return '';
  if (!/^\d{4}$/.test(saisie)) return "L'ancienneté est l'année d'entrée, en 4 chiffres (ex. 2017)";
  if (Number(saisie) > annee) return `L'année d'entrée ne peut pas dépasser ${annee}`;
  const premiere = annee - ANCIENNETE_MAX_ANS;
  return Number(saisie) < premiere ? `L'année d'entrée ne peut pas être avant ${premiere}` : '';
}

/** Le champ garde une année d'entrée, ou un nombre d'années ; le temps désactivé ne compte pas. */
function lireAnciennete(
  valeur: TexteLu,
  annee: number,
  joursInactifs: number,
): { ans: number; depuis?: number } | null {
  const lue = parseInt(propre(valeur), 10);
  if (!(lue >= 0)) return null;
  const deduits = Math.floor(Math.max(0, Number(joursInactifs) || 0) / 365);
  if (lue >= 1900 && lue <= annee) {
    return { ans: Math.max(0, annee - lue - deduits), depuis: lue };
  }
  return lue > 150 ? null : { ans: Math.max(0, lue - deduits) };
}

function texteDuree(ans: number): string {
  return ans < 1 ? 'moins d’un an' : `${ans} an${ans > 1 ? 's' : ''}`;
}

export function texteAnciennete(valeur: TexteLu, annee = cetteAnnee(), joursInactifs = 0): string {
  const lue = lireAnciennete(valeur, annee, joursInactifs);
  if (!lue) return '—';
  const duree = texteDuree(lue.ans);
  return lue.depuis ? `depuis ${lue.depuis} (${duree})` : duree;
}

export function dureeAnciennete(valeur: TexteLu, annee = cetteAnnee(), joursInactifs = 0): string {
  const lue = lireAnciennete(valeur, annee, joursInactifs);
  return lue ? texteDuree(lue.ans) : '—';
}

// --- Mois réglés ---

/** Nombre de mois de l'exercice que le membre a payés. */
export function moisPayesAnnee(
  membre: Pick<Membre, 'id'>,
  cotisations: Cotisations,
  exercice: number,
  debut = 0,
): number {
  const payes = moisPayesPar(paiementsDeLExercice(cotisations, membre.id, exercice, debut));
  return MOIS.filter((mois) => payes.has(mois)).length;
}

/** Le membre et ceux pour qui il paie ont réglé les douze mois. */
export function anneeReglee(
  membre: Pick<Membre, 'id' | 'lies'>,
  membres: readonly Membre[],
  cotisations: Cotisations,
  exercice: number,
  debut = 0,
): boolean {
  const famille = [membre, ...liesDe(membre, membres).filter((m) => m.actif !== false)];
  return famille.every((m) => moisPayesAnnee(m, cotisations, exercice, debut) >= 12);
}

export function moisEnRetard(
  membre: Pick<Membre, 'id' | 'montant'>,
  cotisations: Cotisations,
  exercice: number,
  groupe: Pick<Groupe, 'debutAnnee' | 'jourLimite'> | null | undefined,
  date = dateJuste(),
): number {
  const debut = debutAnneeDe(groupe);
  const courant = exerciceCourant(date, debut);
  const siennes = paiementsDeLExercice(cotisations, membre.id, exercice, debut, courant);
  // Sans montant fixe, un seul versement dans l'année suffit.
  if (siennes.length && lireMontant(membre.montant) <= 0) return 0;
  return moisImpayes(moisPayesPar(siennes), exercice, groupe, date).length;
}
