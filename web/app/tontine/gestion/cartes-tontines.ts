/*
 * Turns one tontine into the texts, colours and figures of its card in the list. The state at the
 * given moment decides most of them: a finished tontine shows what was handed over, the others
 * show the current turn and the money gathered for it. Nothing is stored, so the caller computes
 * the card again when the time or the contributions change.
 */
import { formatNombre } from '@commun/regles/argent/montants';
import type { Cotisation } from '@commun/regles/enregistrements';
import { totalRemis } from '@commun/regles/tontine/caisse';
import type { Tontine } from '@commun/regles/tontine/enregistrements';
import {
  type EtatTontine,
  LIBELLES_ETAT_TONTINE,
  etatTontine,
  nomTontine,
} from '@commun/regles/tontine/liste';
import { deMois } from '@commun/regles/tontine/mois-tontine';
import { moisSeul } from '@commun/regles/tontine/phrases';
import { nomBeneficiaire } from '@commun/regles/tontine/tours';
import { chiffresTourCourant } from '@commun/regles/tontine/versements';

const COULEURS: Readonly<Record<EtatTontine, string>> = {
  'en-cours': 'vert',
  'a-venir': 'or',
  terminee: 'gris',
};

/** Une tontine dans la liste : où elle en est, pour qui, et combien est rassemblé. */
export function carteTontine(
  t: Tontine,
  uid: string,
  cotisations: readonly Cotisation[] | undefined,
  maintenant: Date,
) {
  const etat = etatTontine(t, maintenant);
  const finie = etat === 'terminee';
  const { tour, collecte, attendu, pct, sans } = chiffresTourCourant(t, cotisations, maintenant);
  // Without a current turn the start month is used, then an empty text, so the slice below cannot
  // fail. A month beginning with 2025 gives « 25 » for `an`.
  const mois = tour?.mois ?? t.debut ?? '';
  // The missing beneficiary is tested first, so `nomBeneficiaire` is only asked about a turn that
  // has a member.
  const pour = !tour?.membreId
    ? 'à désigner'
    : tour.membreId === uid
      ? 'vous'
      : nomBeneficiaire(t, tour);
  const premier = etat === 'a-venir' ? 'Premier tour' : 'Tour';
  // An empty `jauge` means no warning colour: 80 and above gives '', 60 to 79 gives 'jaune', less
  // gives 'orange'. A finished tontine is forced to 100 with no warning.
  return {
    t,
    etat,
    lib: LIBELLES_ETAT_TONTINE[etat],
    couleur: COULEURS[etat],
    nom: nomTontine(t),
    moisAbr: moisSeul(mois).toUpperCase(),
    an: mois.slice(2, 4),
    ligne: finie
      ? `Cycle ${t.cycle ?? 1} terminé · ${t.tours.length} tours remis`
      : `${premier} ${deMois(mois)} : ${pour}`,
    pct: finie ? 100 : pct,
    jauge: finie || pct >= 80 ? '' : pct >= 60 ? 'jaune' : 'orange',
    argent: finie
      ? `${formatNombre(totalRemis(t))} FCFA remis`
      : `${formatNombre(collecte)} / ${formatNombre(attendu)} FCFA`,
    participants: finie ? 0 : t.participants.length,
    sans: etat === 'en-cours' ? sans : 0,
  };
}
