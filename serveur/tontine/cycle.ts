// Une tontine naît, se règle tant que rien n'a commencé, enchaîne ses cycles, ou disparaît.
import type { Champs } from '../../commun/regles/documents.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { lireMontant } from '../../commun/regles/argent/montants.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { totalRemis } from '../../commun/regles/tontine/caisse.ts';
import {
  tontineComplete,
  type CycleHistorique,
  type DureeTontine,
  type ModeTontine,
  type Tontine,
  type TourTontine,
} from '../../commun/regles/tontine/enregistrements.ts';
import { decalerMois, moisSuivant } from '../../commun/regles/tontine/mois-tontine.ts';
import { erreurCycle, erreurDuree, erreurTontine } from '../../commun/regles/tontine/saisie.ts';
import { cycleCommence, cycleFini, nomBeneficiaire } from '../../commun/regles/tontine/tours.ts';
import { tontineDuGroupe } from '../../commun/regles/tontine/versements.ts';
import { modeModification } from '../../commun/regles/tontine/votes.ts';
import { lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { estFiche } from '../champs.ts';
import { texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { refuser, reserveAuxAdministrateurs, type Geste, type Suite } from './geste.ts';

/**
 * The settings, rounds and cycles of a tontine are computed here, and each action returns a
 * changed copy, or null for a deletion. Creation and modification share one path, which validates
 * the body, checks newcomers against the group and rebuilds the rounds from the first month. Once
 * every pot is handed over, the finished rounds are summed up in historique and a new cycle opens
 * with empty ones. Those archived cycles then prevent deletion, even before the new cycle has
 * started.
 */
export function nouvelleTontine(
  magasin: Magasin,
  id: string,
  groupeId: string,
  corps: Champs,
): Tontine {
  const vierge = tontineComplete({ id, groupeId, source: 'tontine', cycle: 1 });
  return regler(magasin, vierge, corps);
}

export function modifier({ tontine, corps, magasin, maintenant }: Geste): Suite {
  // regler replaces every round with an empty one, so running it on a cycle under way would erase
  // its recipients and payments.
  if (modeModification(tontine, maintenant) !== 'libre') {
    throw refuser('La tontine a commencé : ses réglages ne changent plus.');
  }
  return { tontine: regler(magasin, tontine, corps) };
}

/** La tontine avec les réglages du corps, et un tour par participant. */
function regler(magasin: Magasin, tontine: Tontine, corps: Champs): Tontine {
  const duGroupe = tontineDuGroupe(tontine);
  const saisie = {
    nom: texte(corps, 'nom').trim(),
    montant: lireMontant(corps['montant']),
    mode: texte(corps, 'mode') as ModeTontine,
    debut: texte(corps, 'debut'),
    participants: lireIds(corps['participants']),
  };
  // A missing or malformed duree becomes an empty record, so n turns into NaN and erreurDuree can
  // judge it instead of the read failing.
  const duree = estFiche(corps['duree']) ? corps['duree'] : {};
  const prevue = { n: Number(duree['n']), unite: texte(duree, 'unite') } as DureeTontine;
  const jourLimite = Number(corps['jourLimite']);
  // A tontine fed by the group's contributions is checked on its cycle alone. Its montant,
  // jourLimite and duree are not taken from the body: the stored ones stay.
  const erreur = duGroupe ? erreurCycle(saisie) : erreurTontine(saisie) || erreurDuree(prevue);
  if (erreur) throw refuser(erreur);
  // Number.isInteger also rejects the NaN of an absent field. 28 is the last day that exists in
  // every month.
  if (!duGroupe && !(Number.isInteger(jourLimite) && jourLimite >= 1 && jourLimite <= 28)) {
    throw refuser('Date limite de versement : du 1 au 28 du mois.');
  }

  const { participants, debut, mode } = saisie;
  // Only people not yet in the tontine are checked against the group, so a participant who has
  // left it since does not block a change of settings.
  const arrivants = participants.filter((id) => !tontine.participants.includes(id));
  const { noms, montants } = avecArrivants(magasin, tontine, arrivants);
  const propres = { montant: saisie.montant, jourLimite, duree: prevue };
  // choisir drops the names and shares of people taken off the list. Outside a group tontine,
  // everyone gets the same share again: 10 000 with A and B gives 10 000 to each, whatever was
  // stored.
  return {
    ...tontine,
    ...(duGroupe ? {} : propres),
    nom: duGroupe ? saisie.nom.replace(/[<>"`]/g, '').slice(0, 60) : saisie.nom,
    mode,
    debut,
    participants,
    noms: choisir(noms, participants),
    montants: duGroupe
      ? choisir(montants, participants)
      : Object.fromEntries(participants.map((id) => [id, saisie.montant])),
    tours: toursDe(debut, participants.length),
  };
}

/** Les noms et les parts, complétés pour ces membres ; refuse qui n'est pas du groupe. */
export function avecArrivants(
  magasin: Magasin,
  tontine: Tontine,
  arrivants: readonly string[],
): Pick<Tontine, 'noms' | 'montants'> {
  const groupe = lireGroupe(magasin, tontine.groupeId ?? '');
  const personnes = new Map(personnesDuGroupe(magasin, groupe).map((p) => [p.id, p]));
  // Working on copies leaves the received tontine intact, including when a later id is refused
  // halfway through the loop.
  const noms = { ...tontine.noms };
  const montants = { ...tontine.montants };
  for (const id of arrivants) {
    const personne = personnes.get(id);
    // Only an explicit false excludes on actif: a member without that field is accepted. A single
    // unsuitable id refuses the whole list.
    if (!personne || personne.actif === false || personne.supprime) {
      throw refuser('Un participant ne fait plus partie du groupe.');
    }
    noms[id] = nomComplet(personne);
    montants[id] = partInitiale(tontine, personne);
  }
  return { noms, montants };
}

/** Là où les cotisations alimentent la tontine, chacun y met sa cotisation mensuelle. */
function partInitiale(tontine: Tontine, personne: Membre): number {
  return lireMontant(tontineDuGroupe(tontine) ? personne.montant : tontine.montant);
}

/**
 * Consecutive months, debut included: 3 gives debut and the two months after it, and 0 gives an
 * empty list. An empty membreId is what marks a round as still without a recipient.
 */
export function toursDe(debut: string, nombre: number): TourTontine[] {
  return Array.from({ length: nombre }, (_, i) => ({
    mois: decalerMois(debut, i),
    membreId: '',
    membreNom: '',
    versements: [],
  }));
}

export function nouveauCycle({ tontine, maintenant }: Geste): Suite {
  if (!cycleFini(tontine)) throw refuser('Toutes les cagnottes du cycle ne sont pas remises.');
  const { tours, participants, cycle = 1, historique } = tontine;
  const fin = tours.at(-1)?.mois ?? '';
  // The summary must be taken before the rounds are replaced. total is computed with an empty
  // historique so that earlier cycles do not enter this one. verse adds up what was paid in, and
  // can exceed what was handed over, since remettre accepts less than the amount collected.
  const fini: CycleHistorique = {
    cycle,
    debut: tours[0]?.mois ?? '',
    fin,
    nb: tours.length,
    total: totalRemis({ ...tontine, historique: [] }),
    verse: tours.reduce((total, t) => total + sommeMontants(t.versements), 0),
    tours: tours.map((t) => ({
      mois: t.mois,
      membreId: t.membreId ?? '',
      nom: nomBeneficiaire(tontine, t),
      montant: lireMontant(t.remis?.montant),
      le: t.remis?.le ?? 0,
    })),
  };
  const debut = moisSuivant(tontine, maintenant);
  // Late arrivals take part from the first month of the new cycle like the others, so their
  // arrival months are cleared. Participants, names and shares carry over through the spread.
  const suivante = {
    ...tontine,
    cycle: cycle + 1,
    debut,
    tours: toursDe(debut, participants.length),
    historique: [...historique, fini],
    arrivees: {},
  };
  return { tontine: suivante };
}

export function supprimer(geste: Geste): Suite {
  reserveAuxAdministrateurs(geste);
  const { tontine } = geste;
  // Right after nouveauCycle the rounds are empty again, hence the separate test on historique
  // below.
  if (cycleCommence(tontine)) throw refuser('La tontine a commencé : elle ne se supprime plus.');
  // Ses cycles terminés comptent dans la caisse du groupe.
  if (tontine.historique.length) {
    throw refuser('Cette tontine garde des cycles terminés : elle ne se supprime plus.');
  }
  return { tontine: null };
}

/**
 * All or nothing: a list holding one number or one empty string gives an empty list, not the valid
 * ids. Duplicates stay, and refusing is left to the callers.
 */
export function lireIds(valeur: unknown): string[] {
  if (!Array.isArray(valeur) || !valeur.every((id) => typeof id === 'string' && id)) return [];
  return valeur as string[];
}

/**
 * A key without an entry adds nothing: A and B filtered by B and C leave B alone.
 */
function choisir<T>(fiche: Record<string, T>, cles: readonly string[]): Record<string, T> {
  return Object.fromEntries(Object.entries(fiche).filter(([cle]) => cles.includes(cle)));
}
