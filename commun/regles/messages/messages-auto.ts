// Les messages qui partent d'eux-mêmes, et les textes que la plateforme ou le groupe remplacent.
import { dateCourteFr, dateLongueFr } from '../mois/dates-fr.ts';
import type { Depense, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { dateLimiteDe } from '../evenements/echeances.ts';
import {
  CLE_PARTAGE_GROUPE,
  type CleMessageAuto,
  type CleModele,
  erreurModele,
  LONGUEUR_MAX_PARTAGE,
  MESSAGES_AUTO,
  MODELES_WA,
  PARTAGE_GROUPE_DEFAUT,
  remplirModele,
  type ValeursTexte,
  VARIABLES_WA,
} from './modeles.ts';
import { formatMontant, lireMontant } from '../argent/montants.ts';

/** Le document `messages` des réglages de la plateforme. */
export interface TextesPlateforme {
  /**
   * Values are unknown because they come from stored settings; each is checked before use.
   */
  auto?: Record<string, unknown> | null;
  wa?: Record<string, unknown> | null;
}

type Famille = 'wa' | 'auto';
type GroupeAvecTextes = Pick<Groupe, 'nom' | 'messagesAuto'> | null | undefined;
type Destinataire = Pick<Membre, 'prenom' | 'nom'> | null | undefined;

/**
 * WhatsApp templates share one list of variables, while each automatic message has its own. An
 * unknown automatic key allows none.
 */
export function variablesPermises(famille: Famille, cle: string): readonly string[] {
  return famille === 'wa' ? VARIABLES_WA : (MESSAGES_AUTO[cle as CleMessageAuto]?.vars ?? []);
}

/** Le texte de remplacement, ou rien quand il ferait partir un message fautif. */
function remplacement(
  textes: TextesPlateforme | null | undefined,
  famille: Famille,
  cle: string,
): string {
  const texte = textes?.[famille]?.[cle];
  // A text using a variable outside the allowed list is refused whole, so the caller falls back to
  // its default rather than sending an unfilled placeholder.
  const valide = typeof texte === 'string' && !erreurModele(texte, variablesPermises(famille, cle));
  return valide ? texte : '';
}

export function texteModeleWa(cle: string, textes: TextesPlateforme | null | undefined): string {
  const modele = MODELES_WA[cle as CleModele]?.texte;
  // An unknown key gives an empty string even if the platform stored a text under it.
  return modele ? remplacement(textes, 'wa', cle) || modele : '';
}

/** Le groupe, avec les textes de la plateforme ; des siens, seul le texte de partage compte. */
export function appliquerTextesMessages<G extends Pick<Groupe, 'messagesAuto'>>(
  groupe: G | null | undefined,
  textes: TextesPlateforme | null | undefined,
): G | null {
  if (!groupe) return null;
  // Starting empty is what discards the group's own stored texts; copying them here would let them
  // override the defaults.
  const messagesAuto: Record<string, unknown> = {};
  // Walking the known keys, not the stored ones, leaves out settings that match no message.
  for (const cle of Object.keys(MESSAGES_AUTO)) {
    const texte = remplacement(textes, 'auto', cle);
    if (texte) messagesAuto[cle] = texte;
  }
  // The sharing text is carried over as stored; its type and length are dealt with when it is
  // rendered.
  const partage = groupe.messagesAuto?.[CLE_PARTAGE_GROUPE];
  if (partage) messagesAuto[CLE_PARTAGE_GROUPE] = partage;
  // A shallow copy, so the group passed in keeps its original texts.
  return { ...groupe, messagesAuto };
}

/** `groupe` vient d'`appliquerTextesMessages`. */
export function texteMessageAuto(cle: CleMessageAuto, groupe: GroupeAvecTextes): string {
  // Nothing is validated again here: a group that skipped the merge step would have its own texts
  // used as they are.
  const texte = groupe?.messagesAuto?.[cle];
  return typeof texte === 'string' && texte ? texte : MESSAGES_AUTO[cle].texte;
}

const identite = (membre: Destinataire, groupe: GroupeAvecTextes) => ({
  prenom: membre?.prenom ?? '',
  nom: membre?.nom ?? '',
  groupe: groupe?.nom ?? '',
});

export function rendreMessageAuto(
  cle: CleMessageAuto,
  membre: Destinataire,
  groupe: GroupeAvecTextes,
  valeurs: ValeursTexte = {},
): string {
  // Caller values come last and can therefore replace the first name, surname or group name.
  return remplirModele(texteMessageAuto(cle, groupe), { ...identite(membre, groupe), ...valeurs });
}

export function valeursEvenement(
  evenement: Pick<Evenement, 'nom' | 'date' | 'dateLimite' | 'montant'>,
): Record<string, string> {
  // Zero or a negative amount means the contribution is open, shown as "libre". The suggested and
  // requested amounts are the same value under two variable names.
  const demande = lireMontant(evenement.montant);
  const montant = demande > 0 ? formatMontant(demande) : 'libre';
  return {
    evenement: evenement.nom ?? '',
    date_evenement: dateLongueFr(evenement.date),
    date_limite: dateCourteFr(dateLimiteDe(evenement)),
    montant_demande: montant,
    montant_suggere: montant,
  };
}

export function rendreMessageEvenement(
  cle: CleMessageAuto,
  groupe: GroupeAvecTextes,
  membre: Destinataire,
  valeurs: ValeursTexte = {},
  evenement?: Parameters<typeof valeursEvenement>[0] | null,
  texte?: string,
): string {
  // A non-empty text given by the caller wins over the stored one. Event values are spread last,
  // so they also override caller values of the same name.
  return remplirModele(texte || texteMessageAuto(cle, groupe), {
    ...identite(membre, groupe),
    ...valeurs,
    ...(evenement ? valeursEvenement(evenement) : {}),
  });
}

export interface ValeursPartage {
  groupe?: string;
  type?: string;
  matricule?: string;
  lien?: string;
}

/** Le texte qui invite à se connecter ; le lien y figure toujours. */
export function rendrePartageGroupe(texte: unknown, valeurs: ValeursPartage): string {
  const { groupe = '', type = '', matricule = '', lien = '' } = valeurs;
  // Trimming comes before cutting, so leading spaces do not use up the allowed length. A
  // non-string or blank text ends up as the default.
  const propre = typeof texte === 'string' ? texte.trim().slice(0, LONGUEUR_MAX_PARTAGE) : '';
  const modele = propre || PARTAGE_GROUPE_DEFAUT;
  const rendu = remplirModele(modele, { groupe, type, matricule, lien });
  // The test reads the template, not the result, because a group name containing "{lien}" would
  // otherwise pass for the link. A placeholder lost to the cut is caught here too, and the added
  // link may take the message past the length limit.
  return modele.includes('{lien}') ? rendu : `${rendu}\n${lien}`;
}

export function texteNotifDepense(
  type: 'depenseAjout' | 'depenseSuppr',
  depense: Pick<Depense, 'evenement' | 'montant' | 'categorie'>,
  parNom?: string | null,
): string {
  const action = type === 'depenseAjout' ? 'Dépense ajoutée' : 'Dépense supprimée';
  // A reason made only of spaces counts as none.
  const motif = depense.evenement?.trim() || 'sans motif';
  const categorie = depense.categorie ? ` (${depense.categorie})` : '';
  return `${action} : ${motif}, ${formatMontant(depense.montant)}${categorie}, par ${parNom || 'un responsable'}`;
}

/** Les responsables à prévenir, chacun une fois, sans celui qui agit. */
export function autresResponsables(membres: readonly Membre[], uid: string): Membre[] {
  // Keyed by id, since one person may have several records; insertion order keeps the list in the
  // order of the members.
  const parId = new Map<string, Membre>();
  for (const membre of membres) {
    const id = String(membre.id);
    const responsable = membre.profil === 'admin' || membre.profil === 'tresorier';
    // Only an explicit false marks a member inactive; a record without the field still counts as
    // active.
    if (!responsable || membre.supprime || membre.actif === false) continue;
    // The first eligible record for an id is kept. Ids are compared as strings on both sides, so a
    // numeric id still excludes the acting person.
    if (id !== String(uid) && !parId.has(id)) parId.set(id, membre);
  }
  return [...parId.values()];
}
