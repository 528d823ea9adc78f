// À qui part un message, et ce que son texte dit à chacun.
import { dateCourteFr, dateLongueFr } from '../mois/dates-fr.ts';
import { dateLimiteDe, prochainEvenement } from '../evenements/echeances.ts';
import type { Commission, Cotisation, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { commissionsDuMembre, parMatricule } from '../personnes/membres.ts';
import { type CleModele, MODELES_WA, type VariableWa } from './modeles.ts';
import type { MoisDus } from './retard-tontine.ts';
import { debutAnneeDe, exerciceCourant, moisDeLExercice } from '../mois/mois.ts';
import { formatMontant, lireMontant } from '../argent/montants.ts';
import {
  moisImpayes,
  moisPayesPar,
  paiementCarte,
  paiementsDeLExercice,
  statutCotisation,
} from '../personnes/statuts.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/** Ce que le type du groupe ouvre ; une fonction absente est ouverte. */
export type FonctionsMessages = Readonly<
  Partial<Record<'carteMembre' | 'evenements' | 'commissions', boolean>>
>;

export interface ContexteRappel {
  maintenant?: Date;
  groupe: Groupe | null | undefined;
  /** `tous`, `en-retard`, `a-jour`, `termine`, `sans-carte`, ou « c: » et l'id d'une commission. */
  dest: string;
  cotisations: readonly Cotisation[];
  commissions: readonly Commission[];
  evenements: readonly Evenement[];
  /** Dans une tontine, être en retard veut dire l'être sur ses tours. */
  enRetard?: (membreId: string) => boolean;
  /** Ce qu'il leur doit, qui remplace alors ses cotisations ; rien pour qui n'y verse pas. */
  tontine?: (membreId: string) => MoisDus | undefined;
}

/** Le modèle et les destinataires qui vont avec. */
export interface ChoixMessage {
  modele: CleModele;
  dest: string;
}

export interface OptionDestinataires {
  v: string;
  l: string;
  commission?: true;
}

const PREFIXE_COMMISSION = 'c:';
const estCommission = (dest: string) => dest.startsWith(PREFIXE_COMMISSION);
const commissionChoisie = (dest: string) => dest.slice(PREFIXE_COMMISSION.length);

export const CANAUX_ENVOI = [
  ['app', 'Application'],
  ['deux', 'Les deux'],
] as const;

export type CanalEnvoi = (typeof CANAUX_ENVOI)[number][0];

export const AIDE_CANAUX: Readonly<Record<CanalEnvoi, string>> = {
  app: "Chaque membre coché reçoit son message dans l'application, lisible 24 h sans se connecter (un événement : jusqu'à 3 jours après, avec son image) ; une alerte sur son téléphone s'il a activé les notifications.",
  deux: "Chaque membre coché reçoit son message dans l'application ; le logo WhatsApp de chaque ligne ouvre aussi WhatsApp, message déjà écrit (texte seul), un membre à la fois.",
};

export function modelesProposes(fonctions?: FonctionsMessages | null): CleModele[] {
  const coupes = new Set<string>();
  if (fonctions?.carteMembre === false) coupes.add('carte');
  if (fonctions?.evenements === false) coupes.add('evenement');
  if (fonctions?.commissions === false) coupes.add('commission');
  return (Object.keys(MODELES_WA) as CleModele[]).filter((cle) => !coupes.has(cle));
}

/** `annee` est l'étiquette de l'exercice. */
export function optionsDestinataires(
  annee: string | number,
  commissions: readonly Commission[],
  fonctions?: FonctionsMessages | null,
): OptionDestinataires[] {
  const options: OptionDestinataires[] = [{ v: 'en-retard', l: 'En retard' }];
  // On n'écrit à tous qu'à propos d'un événement.
  if (fonctions?.evenements !== false) options.unshift({ v: 'tous', l: 'Tous les membres' });
  if (fonctions?.carteMembre !== false)
    options.push({ v: 'sans-carte', l: `Carte de membre ${annee} non payée` });
  if (fonctions?.commissions !== false)
    for (const { id, nom = '' } of commissions)
      options.push({ v: PREFIXE_COMMISSION + id, l: nom, commission: true });
  return options;
}

export function libelleDestinataire(
  dest: string,
  annee: string | number,
  commissions: readonly Commission[],
): string {
  const option = optionsDestinataires(annee, commissions).find(({ v }) => v === dest);
  if (option) return option.l;
  if (dest === 'a-jour') return 'À jour';
  return dest === 'termine' ? 'Terminé' : dest;
}

/** Le choix qui va avec un modèle qu'on vient de prendre. */
export function destinataireDuModele(
  modele: CleModele,
  dest: string,
  commissions: readonly Commission[],
): string {
  if (modele !== 'evenement' && modele !== 'commission') return MODELES_WA[modele].dest;
  if (estCommission(dest)) return dest;
  const premiere = modele === 'commission' ? commissions[0] : undefined;
  return premiere ? PREFIXE_COMMISSION + premiere.id : 'tous';
}

/** Le choix gardé, s'il se propose encore dans ce type de groupe ; sinon, le rappel aux retardataires. */
export function choixPermis(
  choix: ChoixMessage,
  fonctions?: FonctionsMessages | null,
): ChoixMessage {
  const { modele, dest } = choix;
  const modeles = modelesProposes(fonctions);
  const sansTous = dest === 'tous' && fonctions?.evenements === false;
  if (modeles.includes(modele) && !sansTous) return choix;
  return estCommission(dest) && modeles.includes('commission')
    ? { modele: 'commission', dest }
    : { modele: 'retard', dest: MODELES_WA.retard.dest };
}

/** Le modèle qui va avec un choix qu'on vient de faire. */
export function modeleDuDestinataire(dest: string, modele: CleModele): CleModele {
  if (estCommission(dest)) return modele === 'evenement' ? modele : 'commission';
  const cles = Object.keys(MODELES_WA) as CleModele[];
  return cles.find((cle) => MODELES_WA[cle].dest === dest) ?? 'evenement';
}

export function destinatairesRappel<M extends Membre>(
  membres: readonly M[],
  contexte: ContexteRappel,
): M[] {
  const retenu = testDestinataire(contexte);
  return parMatricule(membres.filter(retenu));
}

function testDestinataire(contexte: ContexteRappel): (membre: Membre) => boolean {
  const { dest, groupe, cotisations, enRetard, maintenant = dateJuste() } = contexte;
  const debut = debutAnneeDe(groupe);
  const annee = exerciceCourant(maintenant, debut);
  if (enRetard && ['en-retard', 'a-jour', 'termine'].includes(dest))
    return ({ id }) => dest !== 'termine' && enRetard(String(id)) === (dest === 'en-retard');
  if (dest === 'tous') return () => true;
  if (dest === 'sans-carte') return (membre) => !paiementCarte(membre, cotisations, annee, debut);
  if (estCommission(dest)) {
    const id = commissionChoisie(dest);
    return (membre) => commissionsDuMembre(membre).some((c) => c.commissionId === id);
  }
  // Qui a quitté le groupe n'a pas de statut : un choix vide ne doit pas lui écrire.
  if (!dest) return () => false;
  return (membre) =>
    statutCotisation(membre, cotisations, annee, groupe, maintenant) === dest &&
    // Sans montant à lui, il est en retard avant même le premier mois dû : il n'y a rien à réclamer.
    (dest !== 'en-retard' || moisDusPar(membre, contexte).nb > 0);
}

/** Les mois que le membre doit, ce qu'ils font, et le dernier qu'il a payé. */
function moisDusPar(membre: Membre, contexte: ContexteRappel): MoisDus {
  const { groupe, cotisations, tontine, maintenant = dateJuste() } = contexte;
  const dansTontine = tontine?.(String(membre.id));
  if (dansTontine) return dansTontine;
  const debut = debutAnneeDe(groupe);
  const annee = exerciceCourant(maintenant, debut);
  const payes = moisPayesPar(paiementsDeLExercice(cotisations, membre.id, annee, debut));
  const nb = moisImpayes(payes, annee, groupe, maintenant).length;
  const dernier = moisDeLExercice(debut)
    .filter((mois) => payes.has(mois))
    .at(-1);
  const montant = lireMontant(membre.montant);
  return {
    nb,
    ...(montant > 0 && { reste: nb * montant }),
    dernier: dernier?.toLowerCase() ?? '',
  };
}

/** Les valeurs des variables d'un modèle, pour un membre. */
export function valeursModele(
  membre: Membre,
  contexte: ContexteRappel,
): Record<VariableWa, string | number> {
  const { groupe, evenements, maintenant = dateJuste() } = contexte;
  const { nb, reste, dernier } = moisDusPar(membre, contexte);
  const evenement = prochainEvenement(evenements, maintenant);
  return {
    prenom: membre.prenom ?? '',
    nom: membre.nom ?? '',
    matricule: membre.matricule ?? '',
    groupe: groupe?.nom ?? '',
    annee: exerciceCourant(maintenant, debutAnneeDe(groupe)),
    cotisation: formatMontant(lireMontant(membre.montant)),
    nb_mois_retard: nb,
    montant_du: reste === undefined ? 'le montant convenu avec le trésorier' : formatMontant(reste),
    dernier_mois: dernier || 'aucun',
    evenement: evenement?.nom ?? '(aucun événement prévu)',
    date_evenement: dateLongueFr(evenement?.date),
    date_limite: dateCourteFr(evenement && dateLimiteDe(evenement)),
    prix_carte: formatMontant(groupe?.prixCarte),
    commission: nomsDesCommissions(membre, contexte),
  };
}

function nomsDesCommissions(membre: Membre, { dest, commissions }: ContexteRappel): string {
  const nomDe = (id: string) => commissions.find((c) => String(c.id) === id)?.nom ?? '';
  if (estCommission(dest)) return nomDe(commissionChoisie(dest));
  const noms = commissionsDuMembre(membre).map((c) => nomDe(c.commissionId));
  return noms.filter(Boolean).join(', ') || '(aucune)';
}

export function initialesWa({ prenom, nom }: Pick<Membre, 'prenom' | 'nom'>): string {
  const noms = [prenom, nom].map((texte) => [...(texte ?? '').trim()]).filter((n) => n.length);
  const lettres = noms.length === 2 ? noms.map(([initiale]) => initiale) : noms[0]?.slice(0, 2);
  return lettres?.join('').toUpperCase() || '?';
}
