// Ce que coûtent les chiffres du tableau de bord à son ouverture : aucune liste précédente n'en sait
// rien, tout se calcule. Le coût par membre ne doit pas grandir avec le groupe ; à 10 000 membres, les
// fiches ne tiennent plus dans les caches du processeur, et la seule addition de la caisse double.
import { soldeCaisse } from '../../../commun/regles/argent/caisse.ts';
import {
  collecteEtAttendu,
  idCotisation,
  moisEnRetardCourant,
} from '../../../commun/regles/argent/cotiser.ts';
import type { Cotisation, Membre } from '../../../commun/regles/enregistrements.ts';
import { MOIS, dateIso } from '../../../commun/regles/mois/mois.ts';
import { grilleDesMois, statutCotisation } from '../../../commun/regles/personnes/statuts.ts';
import { aBlanc, tenir } from '../promesses.ts';

const EFFECTIFS = aBlanc ? [5] : [200, 2_000, 10_000];
const ANNEES = [2024, 2025, 2026];
const ESSAIS = 9;
/** Les caches du processeur, pas le calcul : l'addition seule double déjà. */
const CROISSANCE_MAX = 200;
const date = new Date(2026, 8, 10);
const groupe = { debutAnnee: 3, jourLimite: 5 };

function groupeDe(effectif: number): { membres: Membre[]; cotisations: Cotisation[] } {
  const membres = Array.from({ length: effectif }, (_, i) => ({ id: `m${i}`, montant: 5000 }));
  // Comme le serveur les envoie : par id, donc membre après membre, et lues d'un texte.
  const cotisations = membres.flatMap(({ id }, i) =>
    ANNEES.flatMap((annee) =>
      MOIS.map((mois, m) => ({
        id: idCotisation({ groupeId: 'g', membreId: id, mois, date: `${annee}-01-01` }),
        membreId: id,
        mois,
        date: dateIso(new Date(annee, m, (i % 28) + 1)),
        montant: 5000,
      })),
    ),
  );
  return JSON.parse(JSON.stringify({ membres, cotisations })) as ReturnType<typeof groupeDe>;
}

type Calcul = (membres: Membre[], cotisations: Cotisation[]) => unknown;

const CALCULS: Record<string, Calcul> = {
  Statuts: (membres, cotisations) =>
    membres.map((m) => statutCotisation(m, cotisations, 2026, groupe, date)),
  'Grille des mois': (membres, cotisations) =>
    membres.map((m) => grilleDesMois(m, cotisations, 2026, groupe, date)),
  'Mois en retard': (membres, cotisations) =>
    membres.map((m) => moisEnRetardCourant(m, cotisations, groupe, date)),
  Caisse: (membres, cotisations) => [
    soldeCaisse(cotisations, [], []),
    collecteEtAttendu(cotisations, membres, null, date),
  ],
};
// Le tableau de bord entier : les quatre se partagent la liste, et son index.
const quatre = Object.values(CALCULS);
CALCULS['Ensemble'] = (membres, cotisations) => quatre.map((f) => f(membres, cotisations));

/** L'essai le plus court, le moins gêné par la machine ; chacun reçoit une liste neuve, sans index. */
function chronometrer(calcul: Calcul, membres: Membre[], cotisations: Cotisation[]): number {
  const durees = Array.from({ length: ESSAIS }, () => {
    // Une liste vide entre deux : rien ne se reprend de l'essai précédent.
    calcul(membres, []);
    const neuve = [...cotisations];
    const depart = performance.now();
    calcul(membres, neuve);
    return performance.now() - depart;
  });
  return Math.min(...durees);
}

const lignes: Record<string, Record<string, string>> = {};
/** Microsecondes par membre du tableau de bord entier, par effectif. */
const ensemble: number[] = [];
for (const effectif of EFFECTIFS) {
  const { membres, cotisations } = groupeDe(effectif);
  for (const [nom, calcul] of Object.entries(CALCULS)) {
    const duree = chronometrer(calcul, membres, cotisations);
    const parMembre = (duree * 1000) / effectif;
    if (nom === 'Ensemble') ensemble.push(parMembre);
    (lignes[nom] ??= {})[`${effectif} membres`] =
      `${duree.toFixed(1)} ms (${parMembre.toFixed(1)} µs par membre)`;
  }
}
console.table(lignes);
const croissance = (100 * ensemble.at(-1)!) / ensemble[0]!;
tenir({
  'Coût par membre à 10 000, pour 100 à 200 membres': {
    mesure: croissance,
    promis: CROISSANCE_MAX,
    unite: '%',
  },
});
