/*
 * Holds the account categories with their wording, and builds the questions asked before an
 * account is deactivated, reactivated or deleted. The question builders only return text and
 * button settings; the screen adds the action to run on acceptance. Their wording follows the
 * member's state, such as having left alone or still holding a matricule, so it has to stay in
 * step with what the actions do.
 */
import type { Membre } from '@commun/regles/enregistrements';
import { avecRepere } from '@commun/regles/personnes/homonymes';
import { type Profil, partiDeLuiMeme } from '@commun/regles/personnes/membres';
import { mdpAuRetour } from '@commun/regles/personnes/nomination';
import { nomComplet } from '@commun/regles/personnes/noms';

/**
 * A category is either the profile of an active account or the single one that gathers deactivated
 * accounts whatever their profile.
 */
export type SiegeComptes = Profil | 'desactive';

/** Les catégories de comptes, dans leur ordre. */
export const SIEGES_COMPTES: readonly {
  /**
   * Matched against the row's category for the counts and against the open tab for the texts. A
   * profile without an entry here would have no card and no empty message.
   */
  cle: SiegeComptes;
  long: string;
  court: string;
  aide: string;
  /**
   * Shown when the category has no account and no search is under way; a search has its own
   * message.
   */
  vide: string;
}[] = [
  {
    cle: 'admin',
    long: 'Administrateurs',
    court: 'Admins',
    aide: "Les administrateurs gèrent tous les groupes. Seul l'administrateur officiel (créateur du compte) nomme un administrateur, modifie ses informations, son profil et son mot de passe ; le créateur n'est modifiable que par lui-même.",
    vide: 'Aucun administrateur.',
  },
  {
    cle: 'tresorier',
    long: 'Trésorier(e)s',
    court: 'Trésoriers',
    aide: 'Accède à toutes les pages et gère le groupe : membres, cotisations, dépenses, événements, rappels, commissions ; dans Réglages, Infos groupe et Importer des membres. Pas de page Compte, ni de changement de mot de passe ou de profil des membres, ni de désactivation.',
    vide: "Aucun(e) trésorier(e) — choisissez ce profil dans la colonne Profil d'un membre (carte Membres).",
  },
  {
    cle: 'superviseur',
    long: 'Superviseurs',
    court: 'Superviseurs',
    aide: 'Consulte tout (membres, cotisations, dépenses, événements, commissions) sans rien créer ni régler — pas de Réglages ni de Compte. Cotise et participe aux événements comme tout membre.',
    vide: "Aucun superviseur — choisissez ce profil dans la colonne Profil d'un membre (carte Membres).",
  },
  {
    cle: 'membre',
    long: 'Membres',
    court: 'Membres',
    aide: 'Ils voient leur propre situation : tableau de bord, cotisations, carte de membre, profil.',
    vide: 'Aucun membre.',
  },
  {
    cle: 'desactive',
    long: 'Comptes désactivés',
    court: 'Désactivés',
    aide: "Ils ne voient plus leur groupe qu'en lecture seule et ne comptent plus dans les membres ni dans les cotisations attendues. Leurs cotisations restent dans l'historique. Réactivé, un membre qui avait quitté le groupe retrouve son accès avec le mot de passe par défaut du groupe.",
    vide: 'Aucun compte désactivé.',
  },
];

/**
 * It points to the other cards because their counts follow the same search: a person missing here
 * may be counted there.
 */
export const VIDE_RECHERCHE =
  'Aucun compte ne correspond à cette recherche dans cette catégorie — voyez les nombres des autres cartes.';

// ——— Les questions des listes ; celles de la fiche sont avec elle.

export const texteDesactivation = (membre: Membre, repere: string) => ({
  titre: `Désactiver ${avecRepere(nomComplet(membre), repere)} ?`,
  texte:
    "Il quitte la liste des membres et ne voit plus son groupe qu'en lecture seule : il pourra demander sa réactivation ou quitter le groupe. Vous le retrouverez dans « Comptes désactivés », où il peut être réactivé ou supprimé définitivement.",
  bouton: 'Désactiver',
  danger: true,
});

/**
 * Someone who left alone is also told about the password, in words that depend on the member and
 * on tontine. Someone deactivated by a manager gets the short text. There is no danger flag,
 * unlike the two other questions.
 */
export const texteReactivation = (membre: Membre, tontine: boolean) => ({
  titre: `Réactiver ${nomComplet(membre)} ?`,
  texte: partiDeLuiMeme(membre)
    ? `Il avait quitté le groupe : il retrouve ses identifiants, ${mdpAuRetour(membre, tontine)}, et revient dans la liste des membres. Son historique reste intact.`
    : 'Il retrouve son espace et revient dans la liste des membres. Son historique reste intact.',
  bouton: 'Réactiver',
});

export function texteSuppression(membre: Membre, repere: string) {
  // Numbers and text are both accepted: 42 gives '42', ' 42 ' gives '42' too, and a missing value
  // or mere spaces give ''.
  const matricule = String(membre.matricule ?? '').trim();
  // The sentence starts with its own space so it can follow the previous one directly; without a
  // matricule nothing is added and no double space remains.
  const libere = matricule
    ? ` Son matricule ${matricule} est libéré : il pourra être donné à un autre membre.`
    : '';
  // The name goes with its distinguishing mark, since the wrong one of two namesakes could not be
  // brought back.
  return {
    titre: `Supprimer définitivement « ${avecRepere(nomComplet(membre), repere)} » ?`,
    texte: `Sa fiche est effacée (téléphone, photo, commissions) et il disparaît de toutes les listes.${libere} Ses cotisations et participations restent dans l'historique, à son nom, et comptent toujours dans la caisse. Action irréversible.`,
    bouton: 'Supprimer définitivement',
    danger: true,
  };
}
