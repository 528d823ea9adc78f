// Ce que l'on dit d'un paiement en ligne : son objet, et ce qu'un responsable en a décidé.
import { msHorodatage } from '../documents.ts';
import type { Paiement, VerificationPaiement } from '../enregistrements.ts';
import { dateHeureCourte, jourEtMois } from '../mois/dates-fr.ts';
import { anneeCivileDuMois, MOIS_ABREGES_PAR_NOM } from '../mois/mois.ts';
import { enumerer } from '../textes/enumerer.ts';
import { lireMoisTontine, moisEnClair } from '../tontine/mois-tontine.ts';
import { formatMontant } from './montants.ts';
import { libelleMoyen } from './moyens-paiement.ts';
import { nonVuPar, paiementDecide } from './paiements-suivis.ts';

type Objet = Pick<Paiement, 'type' | 'mois' | 'annee' | 'evenementNom' | 'tontineNom'>;

/** « Cotisation mars, avr. », pour une ligne courte. */
export function libellePaiement({ type, mois, evenementNom, tontineNom }: Objet): string {
  const choisis = mois ?? [];
  if (type === 'evenement') return `Événement ${evenementNom ?? ''}`.trim();
  if (type === 'tontine') {
    const lus = choisis.flatMap(
      (cle) => MOIS_ABREGES_PAR_NOM[lireMoisTontine(cle)?.mois ?? ''] ?? [],
    );
    const nom = `Tontine ${tontineNom ?? ''}`.trim();
    return lus.length ? `${nom} · ${lus.join(', ')}` : nom;
  }
  const noms = choisis.map((nom) => MOIS_ABREGES_PAR_NOM[nom] ?? nom.toLowerCase());
  return `Cotisation ${noms.join(', ')}`.trim();
}

/** Les mois payés, ceux de chaque année civile ensemble. `debut` : le premier mois de l'exercice. */
function moisParAn(
  { mois, annee }: Objet,
  debut: number,
  joindre: (noms: readonly string[]) => string,
): string[] {
  const parAn = new Map<number, string[]>();
  for (const cle of mois ?? []) {
    const lu = lireMoisTontine(cle);
    const an = lu?.annee ?? (annee ? anneeCivileDuMois(Number(annee), cle, debut) : 0);
    parAn.set(an, [...(parAn.get(an) ?? []), lu?.mois ?? cle]);
  }
  return [...parAn].map(([an, noms]) => `${joindre(noms)} ${an || ''}`.trim());
}

/** « Cotisation · Décembre 2026, Janvier, Février 2027 », en toutes lettres. */
export function objetPaiement(paiement: Objet, debut: number): string {
  const { type, mois, evenementNom, tontineNom } = paiement;
  if (type === 'evenement') return `Événement « ${evenementNom || '—'} »`;
  if (type === 'tontine') {
    return `Tontine « ${tontineNom || '—'} » · ${(mois ?? []).map(moisEnClair).join(', ')}`;
  }
  const quand = moisParAn(paiement, debut, (noms) => noms.join(', '));
  return `Cotisation · ${quand.join(', ') || '—'}`;
}

/**
 * Ce que le membre a voulu payer, tel qu'il le dirait : « Février et mars 2026 », « Tontine du marché,
 * mars 2026 », ou le nom de l'événement.
 */
export function quoiPaye(paiement: Objet, debut = 0): string {
  const { type, evenementNom, tontineNom } = paiement;
  if (type === 'evenement') return evenementNom || 'Événement';
  const quand = enumerer(moisParAn(paiement, debut, enumerer)).toLowerCase();
  if (type === 'tontine') return [tontineNom || 'Tontine', quand].filter(Boolean).join(', ');
  return quand.charAt(0).toUpperCase() + quand.slice(1) || 'Cotisation';
}

/** Payé, mais pas tout entier dans les comptes : ce que le payeur en lit jusqu'à ce que ce soit réglé. */
export function direEcart({ montant, ecart }: Pick<Paiement, 'montant' | 'ecart'>) {
  if (!ecart) return null;
  const enPartie = ecart.montant < (montant ?? 0);
  return {
    titre: enPartie ? 'Payé, en partie enregistré' : 'Payé, pas enregistré',
    raison: ecart.raison,
    suite: `Votre trésorier s’en occupe : il vous dira ce que deviennent ces ${formatMontant(ecart.montant)}.`,
  };
}

/** Un refus se lit dans la décision : le statut qu'il laisse dépend du serveur. */
export const estRefuse = ({ statut, verification }: Paiement): boolean =>
  statut === 'refuse' || (statut !== 'en_attente' && verification?.decision === 'refuse');

/** « Refusé par Awa Fall le 5 mars à 10:12 : montant introuvable » ; vide avant toute décision. */
export function texteDecision(verification: VerificationPaiement | null | undefined): string {
  const { leMs, parNom, auto, enregistreMs, enregistreJour, decision, motif } = verification ?? {};
  if (!leMs) return '';
  const nom = parNom || 'un responsable';
  if (auto) {
    const moment = dateHeureCourte(enregistreMs || leMs);
    const quand = enregistreJour ? moment.split(' à ')[0] : moment;
    return `Validé par ${nom} (mois enregistré le ${quand})`;
  }
  const refuse = decision === 'refuse';
  const texte = `${refuse ? 'Refusé' : 'Validé'} par ${nom} le ${dateHeureCourte(leMs)}`;
  return refuse && motif ? `${texte} : ${motif}` : texte;
}

/** Remplacé : celui des paiements du membre qui a pris ses mois, quand on le sait. */
export function texteRemplacement({ remplacePar }: Pick<Paiement, 'remplacePar'>): string {
  const { moyen, creeLe } = remplacePar ?? {};
  const ms = msHorodatage(creeLe);
  if (!moyen || !ms) return 'Ces mois se règlent par un autre paiement.';
  const nom = moyen === 'carte' ? 'par carte bancaire' : libelleMoyen(moyen).lib;
  return `Ces mois se règlent par votre paiement ${nom} du ${jourEtMois(new Date(ms))}.`;
}

export interface BilanPaiements {
  attente: number;
  decides: number;
  nonLus: number;
  /** Quand le plus récent des non lus est arrivé ou a été décidé, en millisecondes ; 0 sans eux. */
  nouveauMs: number;
  derniereDecision: string;
}

/** Ce que la boite « À faire » dit des paiements suivis. */
export function bilanPaiementsSuivis(suivis: readonly Paiement[], uid: string): BilanPaiements {
  const decides = suivis.filter(paiementDecide);
  const nouveau = (p: Paiement) => Number(nonVuPar(p, uid));
  const nouveaux = suivis.filter(nouveau);
  const leMs = (p: Paiement) => p.verification?.leMs ?? 0;
  const dernier = [...decides].sort((a, b) => nouveau(b) - nouveau(a) || leMs(b) - leMs(a))[0];
  return {
    attente: suivis.filter((p) => p.statut === 'en_attente').length,
    decides: decides.length,
    nonLus: nouveaux.length,
    nouveauMs: Math.max(0, ...nouveaux.map((p) => leMs(p) || msHorodatage(p.creeLe))),
    derniereDecision: texteDecision(dernier?.verification),
  };
}

/** Les preuves se montrent dans ces formats, et dans aucun autre. */
export const estCapture = (data: unknown): data is string =>
  typeof data === 'string' && /^data:image\/(png|jpeg|webp);base64,/.test(data);

/** « 3 déc. » ; vide sans heure connue. */
export function jourDuPaiement({ creeLe }: Pick<Paiement, 'creeLe'>): string {
  const ms = msHorodatage(creeLe);
  return ms ? (dateHeureCourte(ms).split(' à ')[0] ?? '') : '';
}
