// L'accord des participants pour en accueillir d'autres, et ce qui peut encore changer.
import type { DemandeAjout, Tontine } from './enregistrements.ts';
import { cycleCommence } from './tours.ts';
import { heureJuste } from '../mois/heure-juste.ts';

/** Millisecondes, ou date. */
type Instant = number | Date;

/** Voix qu'il faut pour une majorité. */
export function seuilVote(votants: number): number {
  // Strictly more than half: 4 gives 2 + 1 = 3, 5 gives 2 + 1 = 3. With 0 the threshold is 1, so
  // an empty ballot cannot reach it.
  return Math.floor(Math.max(0, votants) / 2) + 1;
}

export interface DecompteVote {
  oui: number;
  non: number;
  attente: number;
  total: number;
  seuil: number;
}

export function decompteVote(demande: DemandeAjout | null | undefined): DecompteVote {
  const votants = demande?.votants ?? [];
  // Counted from the voters, not from the votes: a voice from an id outside `votants` is ignored,
  // and a voter whose choice is neither 'oui' nor 'non' stays in `attente`.
  const voix = (choix: string) => votants.filter((id) => demande?.votes?.[id] === choix).length;
  const oui = voix('oui');
  const non = voix('non');
  const total = votants.length;
  return { oui, non, attente: total - oui - non, total, seuil: seuilVote(total) };
}

export type EtatDemande = DemandeAjout['statut'] | 'expiree';

export function etatDemande(
  demande: DemandeAjout | null | undefined,
  maintenant: Instant = heureJuste(),
): EtatDemande | null {
  if (!demande) return null;
  // The end instant itself is still in time. A missing `expireMs` reads as 0, so such a vote has
  // already expired at any current time.
  const passe = Number(maintenant) > (demande.expireMs ?? 0);
  return demande.statut === 'vote' && passe ? 'expiree' : demande.statut;
}

export function doitVoter(
  tontine: Tontine | null | undefined,
  membreId: string,
  maintenant: Instant = heureJuste(),
): boolean {
  const demande = tontine?.demande;
  return (
    etatDemande(demande, maintenant) === 'vote' &&
    !!demande?.votants?.includes(membreId) &&
    !demande.votes?.[membreId]
  );
}

export type ModeModification = 'libre' | 'demande' | 'vote' | 'appliquer' | 'verrouillee';

/** Ce qui peut changer dans une tontine, et par quelle voie. */
export function modeModification(
  tontine: Tontine | null | undefined,
  maintenant: Instant = heureJuste(),
): ModeModification {
  // The lock comes before the request, so even an accepted addition cannot be applied to a locked
  // tontine.
  if (!tontine || tontine.verrouillee) return 'verrouillee';
  const demande = etatDemande(tontine.demande, maintenant);
  if (demande === 'acceptee') return 'appliquer';
  if (demande === 'vote') return 'vote';
  // No request, or an expired or otherwise closed one, ends here.
  return cycleCommence(tontine) ? 'demande' : 'libre';
}
