// Le même argent se lit sur quatre écrans : ils doivent toujours dire la même somme.
import { classeurGroupe } from '../classeur/classeur-groupe.ts';
import type { Cotisation, Depense, Entree, Evenement, Groupe, Membre } from '../enregistrements.ts';
import { dateDansExercice } from './cotiser.ts';
import { sommeMontants } from './ecritures.ts';
import { calculerEtat, mouvementsAutres, mouvementsEtat } from './etat-financier.ts';
import { filtrerPeriode, journalEntrees, totalLignes } from './journal-entrees.ts';
import { lireNatures } from './natures.ts';
import { syntheseAnnee } from './synthese-annee.ts';
import { recettesDuMois, repartitionAnnee } from './tableau-de-bord.ts';
import { MOIS, dateIso } from '../mois/mois.ts';

const OCTOBRE = 9;
const maintenant = new Date(2026, 2, 12);
/**
 * The group's year opens in October while the statements compared below use civil years, so the
 * two calendars overlap throughout.
 */
const groupe: Groupe = { id: 'g', nom: 'Dahira', debutAnnee: OCTOBRE };

/** Cinq exercices d'octobre à septembre : chacun paie quand il veut, souvent en retard ou d'avance. */
function semer(taille: number) {
  const membres = Array.from({ length: taille }, (_, i): Membre => ({
    id: `m${i}`,
    prenom: 'Membre',
    nom: `${i}`,
    matricule: `${i}`,
    montant: 1000 + (i % 7) * 500,
  }));
  // Months past December roll into the next years: 53 gives March 2026, the month of `maintenant`.
  // Days stop at 28, so no date spills into the following month.
  const jour = (mois: number, i: number) => dateIso(new Date(2021, OCTOBRE + mois, 1 + (i % 28)));
  // `mois` names the month owed, `date` the day paid, up to two months later. Member 2 owes
  // December 2021 at index 2 and pays on 5 February 2022, in another civil year. `Math.min` keeps
  // late payments from going beyond March 2026.
  const cotisations: Cotisation[] = membres.flatMap(({ id, montant }, i) =>
    Array.from({ length: 54 - (i % 5) }, (_, mois) => ({
      id: `${id}-${mois}`,
      membreId: id,
      montant,
      type: i % 2 ? 'Wave' : 'Espèces',
      mois: MOIS[(OCTOBRE + mois) % 12],
      date: jour(Math.min(53, mois + (i % 3)), i * mois),
    })),
  );
  // Its `mois` is not a month name: a card must be counted by its date.
  const carte = { mois: 'Carte de membre', nature: 'carte', montant: 2000 };
  for (const { id } of membres) {
    const date = dateDansExercice(2024, maintenant, OCTOBRE);
    cotisations.push({ id: `${id}-carte`, membreId: id, date, ...carte });
  }
  const mois = Array.from({ length: 54 }, (_, m) => m);
  const depenses: Depense[] = mois.map((m) => ({
    id: `d${m}`,
    date: jour(m, m),
    montant: 12_345 + m,
    categorie: m % 2 ? 'Transport' : '',
  }));
  const entrees: Entree[] = mois.map((m) => ({
    id: `n${m}`,
    date: jour(m, 3 * m),
    montant: 777 * m + 1,
    nature: m % 2 ? 'don' : 'vente',
  }));
  // `slice(m)` leaves out the first m members, so the events differ in size. The event of January
  // 2022 receives part of its money in December 2021.
  const evenements: Evenement[] = [3, 14, 27, 50].map((m) => ({
    id: `e${m}`,
    nom: 'Magal',
    date: jour(m, 0),
    // On paie avant l'événement, parfois l'année civile d'avant.
    contributions: membres.slice(m).map(({ id }, i) => ({
      id: `${i}`,
      membreId: id,
      montant: 2500,
      date: jour(m - (i % 3), i),
    })),
  }));
  return { membres, cotisations, depenses, entrees, evenements };
}

it('tableau de bord, état financier, journal des entrées et classeur disent la même caisse', () => {
  const listes = semer(200);
  const { membres, cotisations, depenses, entrees, evenements } = listes;
  const natures = lireNatures(null);
  const autres = mouvementsAutres({ entrees, natures });
  const mouvements = mouvementsEtat(cotisations, evenements, depenses, maintenant, autres);
  const etat = (periode: number | 'tout') => calculerEtat(mouvements, periode, maintenant);
  const journal = journalEntrees({ ...listes, natures, debut: OCTOBRE }, maintenant);

  const tout = etat('tout');
  const { caisse } = syntheseAnnee(
    ...([membres, cotisations, depenses, evenements, groupe, maintenant] as const),
    { entrees: sommeMontants(entrees) },
  );
  // Without this, screens that all said 0 would agree and the test would prove nothing.
  expect(tout.solde).toBeGreaterThan(0);
  expect(caisse).toBe(tout.solde);
  expect(totalLignes(journal)).toBe(tout.entrees);

  const feuille = classeurGroupe({ groupe, ...listes }, maintenant).feuilles.find(
    ({ nom }) => nom === 'État financier',
  );
  const total = feuille?.lignes.find(([titre]) => titre === 'Total en caisse');
  // The figure is sought anywhere in the row, whatever its column. If the sheet or the row is not
  // found, `total` is undefined and the check fails.
  expect(JSON.stringify(total)).toContain(`${caisse}`);

  // Chaque année commence avec ce que l'autre a laissé, et le journal y compte le même argent.
  for (const an of [2021, 2022, 2023, 2024, 2025, 2026]) {
    // 2021 is compared with 2020, before the first seeded payment, then each year with the one
    // before it.
    expect(etat(an).report, `report de ${an}`).toBe(etat(an - 1).solde);
    const duJournal = filtrerPeriode(journal, { an }, maintenant);
    expect(totalLignes(duJournal), `entrées de ${an}`).toBe(etat(an).entrees);
  }
  const { cot, evt, dep } = repartitionAnnee(
    ...([cotisations, evenements, depenses, entrees, maintenant] as const),
  );
  // `repartitionAnnee` receives no year, only `maintenant`, hence 2026. The other receipts have no
  // part of their own here: they must be within `cot` or `evt` for the sum to match.
  expect([cot + evt, dep]).toEqual([etat(2026).entrees, etat(2026).deps]);
  const parMois = etat(2026).lignes;
  const somme = (part: 'cot' | 'evt') => parMois.reduce((total, l) => total + l[part], 0);
  // The monthly rows must also add up to each part separately, which catches money placed in the
  // wrong column.
  expect([somme('cot'), somme('evt')]).toEqual([cot, evt]);
  const deMars = filtrerPeriode(journal, { an: 2026, mois: 2 }, maintenant);
  // Month 2 is March, counted from 0, in both calls.
  expect(totalLignes(deMars)).toBe(recettesDuMois(cotisations, evenements, entrees, 2026, 2));
});
