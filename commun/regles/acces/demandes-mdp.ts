// Les mots de passe oubliés dont un responsable s'occupe.
import type { Membre } from '../enregistrements.ts';
import { dateHeureRelative, heureCourte } from '../mois/dates-fr.ts';
import { INDICATIF_DEFAUT } from '../personnes/telephone.ts';

/** Document de `demandesMdp`, écrit par le serveur. */
export interface DemandeMdp {
  id: string;
  groupeId?: string;
  /** Le compte du membre. */
  uid?: string;
  statut?: 'attente' | 'envoye' | 'reinitialise' | 'refusee';
  /** Millisecondes, ici et plus bas. */
  creeMs?: number;
  expireMs?: number;
  envoyeMs?: number;
  reinitMs?: number;
  envoyeParNom?: string;
  traiteParNom?: string;
  /** `whatsapp`, `email`, ou autre depuis l'écran de connexion. */
  moyen?: string;
  prenom?: string;
  nom?: string;
  matricule?: string;
  tel?: string | null;
  indicatif?: string;
}

const enAttente = ({ statut }: DemandeMdp) => statut === 'attente';
const estDe = (demande: DemandeMdp, uid: string) => String(demande.uid) === String(uid);

/**
 * Celles qui attendent d'abord, puis les plus récentes ; jamais la sienne. Chacune suit la fiche du
 * membre : un numéro ajouté depuis sert à lui écrire, et qui est supprimé ne demande plus rien.
 */
export function demandesMdpVisibles(
  demandes: readonly DemandeMdp[] | null | undefined,
  uid: string,
  maintenant: number,
  fiches: readonly Membre[] = [],
): DemandeMdp[] {
  const parId = new Map(fiches.map((fiche) => [String(fiche.id), fiche]));
  return (demandes ?? [])
    .flatMap((demande) => {
      const fiche = parId.get(String(demande.uid));
      if (!fiche) return [demande];
      const { supprime, prenom, nom, matricule, tel, indicatif } = fiche;
      return supprime ? [] : [{ ...demande, prenom, nom, matricule, tel, indicatif }];
    })
    .filter((d) => (d.expireMs ?? 0) > maintenant && !estDe(d, uid))
    .sort(
      (a, b) => Number(enAttente(b)) - Number(enAttente(a)) || (b.creeMs ?? 0) - (a.creeMs ?? 0),
    );
}

export function nbDemandesMdp(demandes: readonly DemandeMdp[]): number {
  return demandes.filter(enAttente).length;
}

/** Celles qui viennent d'arriver ; à la première liste, aucune n'est nouvelle. */
export function nouvellesDemandesMdp(
  demandes: readonly DemandeMdp[],
  connues: ReadonlySet<string> | null | undefined,
  uid: string,
): { nouvelles: DemandeMdp[]; connues: Set<string> } {
  const nouvelles = connues
    ? demandes.filter((d) => enAttente(d) && !connues.has(String(d.id)) && !estDe(d, uid))
    : [];
  return { nouvelles, connues: new Set(demandes.map(({ id }) => String(id))) };
}

export function texteMdpOublies(n: number): string {
  return n > 1
    ? `${n} membres ont oublié leur mot de passe`
    : 'Un membre a oublié son mot de passe';
}

export function nomDemandeur({ prenom, nom }: Pick<DemandeMdp, 'prenom' | 'nom'>): string {
  return `${prenom ?? ''} ${nom ?? ''}`.trim() || 'Membre';
}

export function telDemandeur({ tel, indicatif }: DemandeMdp): string | null {
  return tel ? `+${indicatif || INDICATIF_DEFAUT} ${tel}` : null;
}

const MOYENS: ReadonlyMap<string | undefined, string> = new Map([
  ['whatsapp', 'avec son numéro WhatsApp'],
  ['email', 'avec son e-mail'],
]);

/** « Demandé aujourd'hui à 09:05 avec son e-mail » */
export function texteDemandeMdp(demande: DemandeMdp, maintenant: number): string {
  const moyen = MOYENS.get(demande.moyen) ?? "depuis l'écran de connexion";
  return `Demandé ${dateHeureRelative(demande.creeMs ?? 0, maintenant)} ${moyen}`;
}

const VIE_LIEN_MS = 6 * 3_600_000;

/** Ce qu'est devenue la demande ; rien tant qu'elle attend. */
export function etatDemandeMdp(
  demande: DemandeMdp,
  maintenant: number,
): { classe: 'ok' | 'envoye' | 'refusee'; texte: string } | null {
  const { statut, envoyeMs = 0, reinitMs = 0, envoyeParNom, traiteParNom } = demande;
  const quand = (ms: number) => dateHeureRelative(ms, maintenant);
  if (statut === 'reinitialise') {
    return { classe: 'ok', texte: `Mot de passe changé ${quand(reinitMs)}` };
  }
  if (statut === 'refusee') {
    return { classe: 'refusee', texte: `Refusée par ${traiteParNom || 'un responsable'}` };
  }
  if (statut !== 'envoye') return null;
  const fin = heureCourte(new Date(envoyeMs + VIE_LIEN_MS));
  const texte = `Lien envoyé par ${envoyeParNom || 'un responsable'} ${quand(envoyeMs)} · valable jusqu'à ${fin}`;
  return { classe: 'envoye', texte };
}

export interface ActionsDemandeMdp {
  /** Le texte du bouton d'envoi, quand on peut envoyer. */
  envoyer: string | null;
  ajouterNumero: boolean;
  refuser: boolean;
}

export function actionsDemandeMdp({ statut, tel }: DemandeMdp): ActionsDemandeMdp {
  const ouverte = statut === 'attente' || statut === 'envoye';
  const envoi = statut === 'envoye' ? 'Renvoyer un lien' : 'Envoyer le lien par WhatsApp';
  return {
    envoyer: ouverte && tel ? envoi : null,
    ajouterNumero: ouverte && !tel,
    refuser: statut === 'attente',
  };
}

export function messageLienMdp(prenom: string | null | undefined, lien: string): string {
  return (
    `Bonjour ${prenom ?? ''}, voici votre lien pour choisir un nouveau mot de passe ` +
    `(valable 6 h, une seule fois) :\n${lien}\n\nSi vous n'avez rien demandé, ignorez ce message.`
  );
}
