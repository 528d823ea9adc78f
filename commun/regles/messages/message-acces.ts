import { formaterCode } from '../acces/acces.ts';

export interface ChampsMessageAcces {
  prenom?: string | null;
  /** Nom du groupe. */
  groupe?: string | null;
  /** Matricule du groupe. */
  code?: string | null;
  tel?: string | null;
  /** Celui qui n'entre pas par un numéro. */
  email?: string;
  /** Mot de passe provisoire, s'il y en a un. */
  mdp?: string | null;
  /** Il doit choisir son mot de passe par « Mot de passe oublié ». */
  oubli?: boolean;
  lien?: string;
  /** Lien personnel, qui mène droit au choix du mot de passe. */
  perso?: string | null;
  /** Combien de temps ce lien personnel vaut. */
  vie?: string;
}

/** Le message par lequel un responsable donne son accès à un membre. */
export function messageAcces(champs: ChampsMessageAcces): string {
  const { groupe, mdp, email, oubli, lien = '', perso, vie = '6 heures' } = champs;
  const tel = champs.tel ?? '';
  const bonjour = `Bonjour ${champs.prenom?.trim() || 'à vous'},`;
  const duGroupe = groupe ? ` du groupe « ${groupe} »` : '';
  const code = champs.code ? formaterCode(champs.code) : '(demandez-le au trésorier)';
  const lignes = perso
    ? [
        `Voici votre accès à l'application Wonsara${duGroupe}.`,
        "Touchez ce lien pour choisir votre mot de passe : vous entrez ensuite directement dans l'app.",
        perso,
        `Ce lien est personnel et valable ${vie} : ne le transférez pas.`,
        `Pour vous reconnecter plus tard : matricule du groupe ${code}, puis votre numéro de téléphone${tel && ` ${tel}`}.`,
      ]
    : [
        `Voici vos accès à l'application Wonsara${duGroupe} :`,
        `• Matricule du groupe : ${code}`,
        `• Pour vous connecter : ${email ? `votre e-mail ${email}` : `votre numéro de téléphone ${tel}`}`.trimEnd(),
        oubli
          ? '• Mot de passe : touchez « Mot de passe oublié » sur la page de connexion, et choisissez le vôtre'
          : mdp
            ? `• Mot de passe provisoire : ${mdp} (vous en choisirez un à vous à la première connexion)`
            : '• Mot de passe : celui que vous avez choisi (oublié ? touchez « Mot de passe oublié » sur la page de connexion)',
        `Connectez-vous ici : ${lien}`,
      ];
  return [bonjour, ...lignes].join('\n');
}
