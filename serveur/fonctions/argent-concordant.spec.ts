// Ce que les tontines et les prêts font de l'argent du groupe : la caisse, l'état financier et le
// classeur exporté doivent en dire la même somme, après chaque geste.
import { soldeCaisse } from '../../commun/regles/argent/caisse.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import {
  calculerEtat,
  mouvementsAutres,
  mouvementsEtat,
} from '../../commun/regles/argent/etat-financier.ts';
import { classeurGroupe } from '../../commun/regles/classeur/classeur-groupe.ts';
import type { Champs } from '../../commun/regles/documents.ts';
import type {
  Cotisation,
  Depense,
  Entree,
  Evenement,
  Membre,
} from '../../commun/regles/enregistrements.ts';
import { entreesCaisse, sortiesCaisse } from '../../commun/regles/prets/bilan.ts';
import type { Pret } from '../../commun/regles/prets/enregistrements.ts';
import {
  entreesCaisseTontines,
  sortiesCaisseTontines,
} from '../../commun/regles/tontine/caisse.ts';
import { tontineComplete } from '../../commun/regles/tontine/enregistrements.ts';
import { ouvrirBanc, type Banc } from '../banc.ts';
import { DEMO, GROUPES, type NomDemo } from '../semence/index.ts';

/**
 * Rebuilt before each test, since the gestures change the stored money and their effects would add
 * up from one test to the next.
 */
let banc: Banc;
beforeEach(async () => {
  banc = await ouvrirBanc();
});
afterEach(() => banc.serveur.fermer());

/** La somme que disent ensemble les trois comptes ; s'ils se contredisent, l'essai échoue. */
function caisse(groupeId: string): number {
  // Reads one collection for this group alone. `id` is spread last, so the document's own
  // identifier wins over a field of the same name.
  const lire = <T>(collection: string) =>
    banc.serveur.magasin
      .chercher({ collection, filtres: [['groupeId', '==', groupeId]] })
      .map(({ id, data }) => ({ ...data, id }) as T);
  // Taken from the bench clock, so that "this year" below does not depend on the day the tests
  // run.
  const maintenant = new Date(banc.horloge.maintenant());
  const groupe = { ...banc.serveur.magasin.champs('groupes', groupeId), id: groupeId };
  const cotisations = lire<Cotisation>('cotisations');
  const depenses = lire<Depense>('depenses');
  const evenements = lire<Evenement>('evenements');
  const entrees = lire<Entree>('entrees');
  const prets = lire<Pret>('prets');
  const tontines = lire<{ id: string }>('tontines').map(tontineComplete);

  // First account: the cash balance, where loans and tontines are added as two totals, one coming
  // in and one going out.
  const solde = soldeCaisse(cotisations, depenses, evenements, {
    entrees: sommeMontants(entrees) + entreesCaisse(prets) + entreesCaisseTontines(tontines),
    sorties: sortiesCaisse(prets) + sortiesCaisseTontines(tontines),
  });
  // Second account: the same loans, tontines and entries, this time as separate movements that the
  // financial statement adds up itself.
  const autres = mouvementsAutres({ tontines, prets, entrees });
  const mouvements = mouvementsEtat(cotisations, evenements, depenses, maintenant, autres);
  const listes = { cotisations, depenses, evenements, entrees, prets, tontines };
  // Third account: the figure is looked up in the exported workbook by sheet name and row title.
  // If either is renamed, `total` is undefined and the comparison fails.
  const total = classeurGroupe({ groupe, membres: lire<Membre>('members'), ...listes }, maintenant)
    .feuilles.find(({ nom }) => nom === 'État financier')
    ?.lignes.find(([titre]) => titre === 'Total en caisse')?.[1];
  // The statement is computed over everything and over the current year, and both must give the
  // cash balance. The workbook cell may be a bare number or an object carrying `valeur`.
  expect({
    etat: calculerEtat(mouvements, 'tout', maintenant).solde,
    cetteAnnee: calculerEtat(mouvements, maintenant.getFullYear(), maintenant).solde,
    classeur: typeof total === 'object' ? total.valeur : total,
  }).toEqual({ etat: solde, cetteAnnee: solde, classeur: solde });
  return solde;
}

/** Ce que ce geste a changé à la caisse. */
async function effet(groupeId: string, qui: NomDemo, chemin: string, corps: Champs) {
  // `caisse` runs before and after, so each gesture also checks twice that the accounts agree. The
  // 200 in between matters: a refused gesture would otherwise pass for one whose effect is zero.
  const avant = caisse(groupeId);
  const reponse = await banc.demander(qui, `/.netlify/functions/${chemin}`, { groupeId, ...corps });
  expect(reponse).toMatchObject({ statut: 200 });
  return caisse(groupeId) - avant;
}

it('tontines : versements, cagnottes, cycle rangé dans l’historique', async () => {
  const mars = { mois: '2026-03', mode: 'Espèces' };
  const tabaski = { tontineId: 'demoTontineVoteExp01', membreId: DEMO.membreTontine };
  const tailleurs = { tontineId: 'demoTontineVerrou001', ...mars };
  const anciens = { tontineId: 'demoTontineAncienne1', ...mars };
  const { participants } = banc.serveur.magasin.champs('tontines', anciens.tontineId) as {
    participants: string[];
  };
  // Each pair holds a request and the change it must make to the cash. The order counts, because
  // all of them act on the same bench. The second payment repeats the same `envoiId` and must add
  // nothing. For `tailleurs`, 12,450,000 had been paid in: handing over 12,000,000 leaves 450,000
  // with the group, cancelling brings the 12,000,000 back, and `recu` with no recorded handover
  // then takes out the whole 12,450,000.
  const gestes: [Champs, number][] = [
    [{ action: 'verser', ...tabaski, ...mars, montant: 10_000, envoiId: 'un-seul-envoi' }, 10_000],
    [{ action: 'verser', ...tabaski, ...mars, montant: 10_000, envoiId: 'un-seul-envoi' }, 0],
    // Ce qui n'est pas remis reste au groupe.
    [{ action: 'remettre', ...tailleurs, montant: 12_000_000 }, -12_000_000],
    [{ action: 'recu', ...tailleurs }, 0],
    [{ action: 'annuler-remise', ...tailleurs }, 12_000_000],
    // Personne n'a noté la remise : la bénéficiaire a reçu tout ce qui était versé.
    [{ action: 'recu', ...tailleurs }, -12_450_000],
    // Les cotisations qui l'alimentent étaient déjà dans la caisse.
    [{ action: 'affecter', ...anciens, membreId: participants[0] }, 0],
    [{ action: 'remettre', ...anciens, montant: 10_000 }, -10_000],
    [{ action: 'nouveau-cycle', tontineId: 'demoTontineFinie0001' }, 0],
  ];
  for (const [corps, attendu] of gestes) {
    const change = await effet(GROUPES.tontine.id, 'admin', 'tontine', corps);
    // The request is given as the message, so a failure names the gesture at fault.
    expect(change, JSON.stringify(corps)).toBe(attendu);
  }
});

it('un prêt : accordé, rendu en trois fois, la dernière exactement le reste', async () => {
  const groupeId = GROUPES.association.id;
  // The loan is found through its member; the index may yield undefined, hence the `!` further
  // down.
  const pretId = banc.serveur.magasin
    .chercher({ collection: 'prets', filtres: [['membreId', '==', 'demoPretDemande00001']] })
    .map(({ id }) => id)[0];
  const agir = (corps: Champs) =>
    effet(groupeId, 'association', 'pret', { pretId, mode: 'Wave', ...corps });
  // `envoiId` is derived from the amount, so calling this twice with 100,000 sends the same
  // identifier twice.
  const rendre = (montant: number) =>
    agir({ action: 'rembourser', montant, date: '2026-03-10', envoiId: `rendu-${montant}` });

  // Granting takes 150,000 out. The second 100,000 is a repeat and counts for zero, so the real
  // repayments are 100,000 + 31,500 + 26,000 = 157,500, after which the loan becomes `solde`.
  expect(await agir({ action: 'decider', decision: 'accorder' })).toBe(-150_000);
  expect(await rendre(100_000)).toBe(100_000);
  expect(await rendre(100_000)).toBe(0);
  expect(await rendre(31_500)).toBe(31_500);
  expect(await rendre(26_000)).toBe(26_000);
  expect(banc.serveur.magasin.champs('prets', pretId!)).toMatchObject({ statut: 'solde' });
});
