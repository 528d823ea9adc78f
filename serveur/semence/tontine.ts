/*
 * Seeds one rotating savings group with its members, its rounds and the payments made so far.
 * Members are written first, because the rounds and the final record refer to their ids and names.
 * Each round's position relative to `REMIS` decides whether it is handed over, filling up or still
 * to come. The participants are returned for the caller to reuse.
 */
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { TourTontine } from '../../commun/regles/tontine/enregistrements.ts';
import { moisTontineDe } from '../../commun/regles/tontine/mois-tontine.ts';
import type { Participant } from './autres-tontines.ts';
import type { Graine } from './graine.ts';
import { ficheMembre } from './personnes.ts';

/**
 * What one participant pays per round; a full pot is 25,000 × 10 = 250,000.
 */
const PART = 25_000;
const PARTICIPANTS = 10;
/** Tours déjà remis quand la démonstration s'ouvre. */
const REMIS = 2;

/**
 * Une tontine à son troisième tour : deux cagnottes remises, celle du mois en train de se remplir.
 * Rend ses participants.
 */
export function semerTontine(
  g: Graine,
  groupeId: string,
  parNom: string,
  connu: { id: string; champs: Record<string, unknown> },
): Participant[] {
  // The first participant is the known person, with the id and fields supplied by the caller;
  // these fields override the common ones. The others get a new id and a generated record.
  const membres = Array.from({ length: PARTICIPANTS }, (_, i) => {
    const champs = { groupeId, matricule: String(i + 1), montant: 0, profil: 'superviseur' };
    const fiche = ficheMembre(g, { ...champs, ...(i === 0 ? connu.champs : {}) });
    return { id: g.poser('members', i === 0 ? connu.id : g.id(), fiche), nom: nomComplet(fiche) };
  });
  const tours = Array.from({ length: PARTICIPANTS }, (_, rang): TourTontine => {
    // Rank 0 falls two months back, rank 2 in the current month, and rank 9 seven months ahead.
    const debut = g.moisAvant(REMIS - rang);
    const mois = moisTontineDe(debut);
    if (rang > REMIS) return { mois, versements: [] };
    // Everyone has paid in a finished round; in the current one, each member has an even chance of
    // having paid.
    const payeurs = rang < REMIS ? membres : membres.filter(() => g.chance(0.5));
    // Days are drawn from 1 to 5, which respects `jourLimite` and keeps the hand-written leading
    // zero valid.
    const tour = {
      mois,
      versements: payeurs.map(({ id: membreId }) => ({
        id: idAleatoire(12, g.hasard),
        membreId,
        montant: PART,
        date: rang < REMIS ? `${mois}-0${g.entier(1, 5)}` : `${mois}-01`,
        mode: g.parmi(['Wave', 'Espèces', 'Orange Money']),
        parNom,
      })),
    };
    // Stepping by 3 among 10 picks members 0 and 3 for the two finished rounds. As 3 and 10 share
    // no factor, ten ranks would never repeat a member.
    const beneficiaire = membres[(rang * 3) % PARTICIPANTS];
    if (rang === REMIS || !beneficiaire) return tour;
    // Noon on the 6th, after the last possible payment date of the round.
    const le = new Date(`${mois}-06T12:00:00`).getTime();
    return {
      ...tour,
      membreId: beneficiaire.id,
      membreNom: beneficiaire.nom,
      statut: 'remis',
      tirage: { le, par: 'wonsara', parNom: '' },
      remis: { montant: PART * PARTICIPANTS, le, mode: 'Wave', parNom },
      recu: true,
    };
  });
  g.poser('tontines', g.id(), {
    groupeId,
    nom: 'Tontine du marché',
    source: 'tontine',
    cycle: 1,
    mode: 'tirage',
    debut: tours[0]?.mois,
    montant: PART,
    montants: Object.fromEntries(membres.map((m) => [m.id, PART])),
    participants: membres.map((m) => m.id),
    noms: Object.fromEntries(membres.map((m) => [m.id, m.nom])),
    jourLimite: 5,
    duree: { n: PARTICIPANTS, unite: 'mois' },
    verrouillee: false,
    tours,
    historique: [],
  });
  return membres;
}
