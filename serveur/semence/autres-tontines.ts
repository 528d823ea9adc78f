// Tout ce qu'une tontine devient : finie, verrouillée, un vote qui n'a pas abouti, ou l'ancienne
// sorte, que les cotisations du groupe alimentent.
import { idCotisation } from '../../commun/regles/argent/cotiser.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { MOIS } from '../../commun/regles/mois/mois.ts';
import type { Tontine, TourTontine } from '../../commun/regles/tontine/enregistrements.ts';
import { decalerMois, moisTontineDe } from '../../commun/regles/tontine/mois-tontine.ts';
import type { Graine } from './graine.ts';

export interface Participant {
  id: string;
  nom: string;
}

/** Ces tontines viennent après les autres fiches et n'usent pas du hasard : rien ne change avant. */
export function semerAutresTontines(
  g: Graine,
  groupeId: string,
  parNom: string,
  membres: readonly Participant[],
): void {
  // The cast promises at least six participants. With fewer, the missing ones would be undefined
  // and reading their `id` would throw.
  const [khady, deuxieme, troisieme, quatrieme, cinquieme, sixieme] = membres as [
    ...[Participant, Participant, Participant, Participant, Participant, Participant],
  ];
  // `champs` is spread last and overrides the defaults, even with null, as `duree` does in the
  // last tontine. Otherwise `debut` is the first turn's month, each participant owes `montant`,
  // and the length is one month per participant.
  const poser = (id: string, participants: readonly Participant[], champs: Partial<Tontine>) => {
    const montant = champs.montant ?? 0;
    const tours = champs.tours ?? [];
    g.poser('tontines', id, {
      groupeId,
      source: 'tontine',
      cycle: 1,
      mode: 'affectation',
      debut: tours[0]?.mois,
      montants: Object.fromEntries(participants.map((p) => [p.id, montant])),
      participants: participants.map((p) => p.id),
      noms: Object.fromEntries(participants.map((p) => [p.id, p.nom])),
      jourLimite: 5,
      duree: { n: participants.length, unite: 'mois' },
      verrouillee: false,
      historique: [],
      ...champs,
    });
  };
  // Counts backwards: 1 is last month, 0 this month, -1 next month.
  const mois = (avant: number) => moisTontineDe(g.moisAvant(avant));
  const instant = (cle: string, jour: string) => new Date(`${cle}-${jour}T12:00:00`).getTime();
  // The pot is one share per payer: 50_000 from four gives 200_000. `versements` is declared
  // further down, which works because `remis` is first called after it.
  const remis = (cle: string, qui: Participant, payeurs: readonly Participant[], part: number) => ({
    mois: cle,
    membreId: qui.id,
    membreNom: qui.nom,
    statut: 'remis',
    affecte: { le: instant(cle, '01'), parNom },
    remis: { montant: part * payeurs.length, le: instant(cle, '06'), mode: 'Espèces', parNom },
    recu: { le: instant(cle, '06'), par: qui.id, parNom: qui.nom },
    versements: versements(cle, payeurs, part),
  });
  // Days cycle from 1 to 5, within the default `jourLimite`: the fifth payer pays on the 5th, a
  // sixth would return to the 1st.
  const versements = (cle: string, payeurs: readonly Participant[], montant: number) =>
    payeurs.map((p, i) => ({
      id: `v${cle}${i}`,
      membreId: p.id,
      montant,
      date: `${cle}-0${(i % 5) + 1}`,
      mode: 'Espèces',
      parNom,
    }));
  const ouvert = (cle: string): TourTontine => ({ mois: cle, versements: [] });

  const cousines = [khady, deuxieme, troisieme, quatrieme];
  // One turn each, from four months ago to last month. The last one loses its `recu` below: handed
  // over, not yet confirmed.
  const fini = cousines.map((qui, i) => remis(mois(4 - i), qui, cousines, 50_000));
  poser('demoTontineFinie0001', cousines, {
    nom: 'Tontine des cousines',
    montant: 50_000,
    cycle: 2,
    tours: fini.map((tour, i) => (i === 3 ? { ...tour, recu: null } : tour)),
    historique: [
      {
        cycle: 1,
        debut: mois(8),
        fin: mois(5),
        nb: 4,
        total: 600_000,
        verse: 600_000,
        tours: [...cousines].reverse().map(({ id: membreId, nom }, i) => {
          // Cycle 1 runs from `mois(8)` to `mois(5)`, just before the current cycle, and its four
          // pots of 150_000 make the 600_000 above. `reverse` works on a copy, since it reorders
          // its array in place and `cousines` also gives the participants.
          const cle = mois(8 - i);
          return { mois: cle, membreId, nom, montant: 150_000, le: instant(cle, '06') };
        }),
      },
    ],
  });

  const tabaski = [khady, cinquieme, sixieme];
  // The vote still stands as `vote` in the record although its deadline passed two days ago, with
  // one yes from three voters.
  poser('demoTontineVoteExp01', tabaski, {
    nom: 'Tontine de la fête de Tabaski',
    montant: 10_000,
    mode: 'tirage',
    tours: [remis(mois(1), cinquieme, tabaski, 10_000), ouvert(mois(0)), ouvert(mois(-1))],
    demande: {
      statut: 'vote',
      votants: tabaski.map((p) => p.id),
      votes: { [cinquieme.id]: 'oui' },
      expireMs: g.aujourdhui.getTime() - 2 * JOUR_MS,
      nouveaux: [deuxieme.id],
      noms: { [deuxieme.id]: deuxieme.nom },
      par: '',
      parNom,
    },
  });

  const tailleurs = [deuxieme, troisieme, cinquieme];
  // Two no votes out of three go with the refusal. In the current turn all three have paid but
  // `remis` is absent: the pot has not been handed over.
  poser('demoTontineVerrou001', tailleurs, {
    nom: 'Grande tontine des tailleurs du marché Tilène',
    montant: 4_150_000,
    verrouillee: true,
    tours: [
      {
        mois: mois(0),
        membreId: troisieme.id,
        membreNom: troisieme.nom,
        affecte: { le: instant(mois(0), '01'), parNom },
        versements: versements(mois(0), tailleurs, 4_150_000),
      },
      ouvert(mois(-1)),
      ouvert(mois(-2)),
    ],
    demande: {
      statut: 'refusee',
      votants: tailleurs.map((p) => p.id),
      votes: { [deuxieme.id]: 'non', [troisieme.id]: 'non' },
      nouveaux: [sixieme.id],
      noms: { [sixieme.id]: sixieme.nom },
      par: '',
      parNom,
    },
  });

  const anciens = [troisieme, quatrieme, sixieme];
  const debut = mois(0);
  const date = `${debut}-01`;
  // Only the first two of the three get a cotisation, so the third has none this month. The 5_000
  // equals the tontine's `montant` and the date falls in the first turn's month; the turns
  // themselves hold no versements.
  for (const { id: membreId } of anciens.slice(0, 2)) {
    const cotisation = { groupeId, membreId, date, mois: MOIS[g.aujourdhui.getMonth()] ?? '' };
    g.poser('cotisations', idCotisation(cotisation, g.aujourdhui), {
      ...cotisation,
      montant: 5_000,
      type: 'Espèces',
      tresorier: parNom,
      createdAt: { __ts: instant(debut, '01') },
    });
  }
  poser('demoTontineAncienne1', anciens, {
    nom: 'Tontine des anciens',
    source: 'cotisations',
    montant: 5_000,
    duree: null,
    tours: anciens.map((_, i) => ouvert(decalerMois(debut, i))),
  });
}
