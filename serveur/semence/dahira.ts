// Un dahira et sa caisse : cotisations mois par mois, cartes, événements, dons et dépenses.
import { idCotisation } from '../../commun/regles/argent/cotiser.ts';
import { CARTE_DE_MEMBRE, MOIS, dateIso } from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import type { Graine } from './graine.ts';
import { ficheMembre } from './personnes.ts';

const JOUR_LIMITE = 5;
const PRIX_CARTE = 1000;
/**
 * Repeated entries weight the draw: out of seven, three are Wave, two are cash, and the last two
 * modes come up once each.
 */
const MODES = ['Espèces', 'Espèces', 'Wave', 'Wave', 'Wave', 'Orange Money', 'Virement Bancaire'];

export interface Tresorier {
  id: string;
  prenom: string;
  nom: string;
}

export interface Inscrit {
  id: string;
  montant: number;
}

export interface Dahira {
  id: string;
  taille: number;
  /** Mois de cotisations déjà passés, celui d'aujourd'hui compris. */
  mois: number;
  tresorier: Tresorier;
  /** Administrateurs qui cotisent aussi, sans fiche de membre. */
  administrateurs: Inscrit[];
  /** Les fiches dont un compte de démonstration a besoin ; le hasard fait les autres. */
  connus: { id: string; champs: Record<string, unknown> }[];
  commissions?: readonly string[];
  evenements?: readonly EvenementSeme[];
}

export interface EvenementSeme {
  nom: string;
  /** Jours d'ici là ; négatif, il est passé. */
  jours: number;
  montant: number;
  /** Créé à l'instant : son annonce part dans tant de minutes. */
  annonceMin?: number;
}

const COMMISSIONS = ['Commission Organisation', 'Commission Sociale', 'Commission Khassida'];

/** Rend ceux qui cotisent. */
export function semerDahira(g: Graine, dahira: Dahira): Inscrit[] {
  // The order below matters: commissions come first because members refer to their ids, and
  // contributions, events and their participants need the finished list of members.
  const { id: groupeId, tresorier } = dahira;
  // poser returns the id it was given, so this is a list of ids, not of records. It must hold at
  // least one, since parmi draws from it below.
  const commissions = (dahira.commissions ?? COMMISSIONS).map((nom) =>
    g.poser('commissions', g.id(), { groupeId, nom, createdAt: g.heure(g.jour(-500)) }),
  );
  // Known members take the first places, in the order of `connus`, and the rest are random.
  // `taille` is the total, so a value below the length of `connus` leaves out the last ones.
  const inscrits = Array.from({ length: dahira.taille }, (_, i): Inscrit => {
    const connu = dahira.connus[i];
    const dedans = g.chance(0.25);
    // The known fields are spread last and win over the values prepared here, including number and
    // commissions.
    const fiche = ficheMembre(g, {
      groupeId,
      matricule: String(i + 1),
      commissions: dedans
        ? [
            {
              commissionId: g.parmi(commissions),
              role: g.parmi(['membre', 'membre', 'responsable']),
            },
          ]
        : [],
      ...connu?.champs,
    });
    const id = g.poser('members', connu?.id ?? g.id(), fiche);
    // Read back from the finished record, so a fixed amount in `connus` and a generated one both
    // reach the contributions.
    return { id, montant: Number(fiche['montant']) };
  });
  // Added after the members' records are written: administrators contribute and can join events,
  // but get no member record here.
  inscrits.push(...dahira.administrateurs);
  semerCotisations(g, dahira, inscrits);
  semerEvenements(g, groupeId, tresorier, inscrits, dahira.evenements ?? EVENEMENTS);
  semerCaisse(g, dahira);
  return inscrits;
}

const encaisse = (tresorier: Tresorier) => ({
  tresorier: nomComplet(tresorier),
  tresorierId: tresorier.id,
});

function semerCotisations(
  g: Graine,
  { id: groupeId, mois, tresorier }: Dahira,
  inscrits: Inscrit[],
) {
  // `quoi` replaces the empty month and may add a nature. The document id is computed from these
  // fields and today's date rather than drawn, and the payment details are only added afterwards.
  const poser = (membreId: string, montant: number, jour: Date, quoi: object) => {
    const cotisation = { groupeId, membreId, date: dateIso(jour), montant, mois: '', ...quoi };
    g.poser('cotisations', idCotisation(cotisation, g.aujourdhui), {
      ...cotisation,
      type: g.parmi(MODES),
      ...encaisse(tresorier),
      createdAt: g.heure(cotisation.date),
      cle: g.id(),
    });
  };
  for (const { id, montant } of inscrits) {
    // Deux sur trois sont à jour ; les autres s'arrêtent un, deux ou plusieurs mois plus tôt.
    const retard = g.chance(0.66) ? 0 : g.parmi([1, 1, 2, 3, 5]);
    // Goes from the oldest month towards today and stops at the delay: with 18 months and a delay
    // of 2, n runs from 17 to 2, so 16 months are paid. A delay as long as the whole period leaves
    // no payment at all.
    for (let n = mois - 1; n >= retard; n--) {
      const debut = g.moisAvant(n);
      // From the 1st to the 8th, so some payments fall after the limit of the 5th.
      const jour = new Date(debut.getFullYear(), debut.getMonth(), g.entier(1, JOUR_LIMITE + 3));
      // Only matters for the current month: early in the month, even a member without delay may
      // not have paid yet. The card is skipped along with the payment.
      if (jour > g.aujourdhui) continue;
      poser(id, montant, jour, { mois: MOIS[debut.getMonth()] });
      // A card is bought in January, or in the first month seeded so that early members have one
      // too, and then only four times out of five.
      const premierDeLAnnee = debut.getMonth() === 0 || n === mois - 1;
      if (premierDeLAnnee && g.chance(0.8)) {
        poser(id, PRIX_CARTE, jour, { mois: CARTE_DE_MEMBRE, nature: 'carte' });
      }
    }
  }
}

const EVENEMENTS: readonly EvenementSeme[] = [
  { nom: 'Gamou annuel', jours: -320, montant: 5000 },
  { nom: 'Ziarra générale', jours: -150, montant: 3000 },
  { nom: 'Journée Khassida', jours: -40, montant: 2000 },
  { nom: 'Ndogou du dahira', jours: 12, montant: 2500 },
  { nom: 'Conférence de fin d’année', jours: 75, montant: 0 },
];

export function semerEvenements(
  g: Graine,
  groupeId: string,
  tresorier: Tresorier,
  inscrits: readonly Inscrit[],
  evenements: readonly EvenementSeme[],
): void {
  for (const { nom, jours, montant, annonceMin } of evenements) {
    // Past events draw about 60% of the members, coming ones with a fee 25%. A coming event that
    // is free, or whose announcement is still pending, has no participants yet.
    const part = jours < 0 ? 0.6 : montant && !annonceMin ? 0.25 : 0;
    const participants = inscrits.filter(() => g.chance(part));
    // Created 45 days before the event, or today if its announcement is pending. An event 75 days
    // away would give a day 30 days ahead; heure brings that time back to now.
    const cree = g.jour(annonceMin ? 0 : jours - 45);
    const par = tresorier.id;
    // Contributions are dated 4 to 30 days before the event but never after today: for an event in
    // 12 days, a draw of 4 gives day 8, brought back to today, while a draw of 30 gives 18 days
    // ago.
    g.poser('evenements', g.id(), {
      groupeId,
      nom,
      montant,
      date: g.jour(jours),
      dateLimite: g.jour(jours - 3),
      rappels: true,
      annonce: annonceMin
        ? { statut: 'prevue', prevueMs: g.aujourdhui.getTime() + annonceMin * 60_000, par }
        : { statut: 'envoyee', envoyeeLe: g.heure(cree), par },
      createdAt: g.heure(cree),
      contributions: participants.map(({ id }) => ({
        id: `p${g.id().slice(0, 12)}`,
        membreId: id,
        montant,
        date: g.jour(Math.min(0, jours - g.entier(4, 30))),
        type: g.parmi(MODES),
        ...encaisse(tresorier),
      })),
    });
  }
}

const DEPENSES = [
  { evenement: 'Location de la sonorisation', categorie: 'Matériel', montant: 35_000 },
  { evenement: 'Transport des membres', categorie: 'Transport', montant: 45_000 },
  { evenement: 'Riz, huile et poulets', categorie: 'Alimentation', montant: 60_000 },
  { evenement: 'Impression des affiches', categorie: 'Communication', montant: 12_500 },
  { evenement: 'Bâches et chaises', categorie: 'Événement', montant: 40_000 },
  { evenement: 'Aide à une famille', categorie: 'Autre', montant: 25_000 },
];
const ENTREES = [
  { nature: 'don', motif: 'Don d’un membre de la diaspora', montant: 100_000 },
  { nature: 'vente', motif: 'Vente de tee-shirts', montant: 48_000 },
  { nature: 'don', motif: 'Quête du vendredi', montant: 17_500 },
];

function semerCaisse(g: Graine, { id: groupeId, mois, tresorier }: Dahira): void {
  // Each call draws a new time of day, so records that must share a time have to share one result.
  const note = (jour: string) => ({
    groupeId,
    date: jour,
    createdAt: g.heure(jour),
    par: tresorier.id,
    parNom: nomComplet(tresorier),
  });
  const ouverture = dateIso(g.moisAvant(mois - 1));
  const depot = { nature: 'depot-initial', motif: 'Caisse au démarrage', montant: 250_000 };
  g.poser('entrees', g.id(), { ...depot, ...note(ouverture) });
  for (let n = mois - 1; n >= 0; n--) {
    // Steps of 30 days, not calendar months: the last falls two days ago, and n = 17 falls 512
    // days ago.
    const jour = g.jour(-n * 30 - 2);
    if (g.chance(0.4)) g.poser('entrees', g.id(), { ...g.parmi(ENTREES), ...note(jour) });
    if (g.chance(0.8)) {
      // One time serves both the expense and its journal line. The author is kept out of the
      // expense and goes into the journal only.
      const { createdAt, date } = note(jour);
      const depense = g.poser('depenses', g.id(), {
        ...g.parmi(DEPENSES),
        groupeId,
        date,
        createdAt,
      });
      // The id is derived from the expense's, so the line can be traced back to it.
      g.poser('journal', `j${depense.slice(0, 14)}`, {
        groupeId,
        type: 'ajout',
        texte: 'Dépense ajoutée',
        par: tresorier.id,
        parNom: nomComplet(tresorier),
        parRole: 'tresorier',
        le: createdAt,
        leLocal: createdAt.__ts,
      });
    }
  }
}
