/*
 * Checks who receives a message and what its variables say to each. One shared context, fixed at 6
 * March 2026, is spread into each case with only the differing fields replaced, such as the chosen
 * recipients, the date or the tontine functions. The later cases need no members at all: they
 * check that the chosen template and recipients stay in agreement, including when the group type
 * closes events.
 */
import {
  type ContexteRappel,
  choixPermis,
  destinataireDuModele,
  destinatairesRappel,
  initialesWa,
  modeleDuDestinataire,
  optionsDestinataires,
  valeursModele,
} from './destinataires.ts';
import type { Cotisation, Membre } from '../enregistrements.ts';
import { MOIS } from '../mois/mois.ts';
import type { Tontine } from '../tontine/enregistrements.ts';
import { retardsDesTontines } from './retard-tontine.ts';

const COMMISSIONS = [
  { id: 'c1', nom: 'Cuisine' },
  { id: 'c2', nom: 'Accueil' },
];
/**
 * Every payment bears the same date, within the 2026 year, so only the month names tell the
 * members apart.
 */
const payer = (membreId: string, mois: readonly string[]): Cotisation[] =>
  mois.map((nom) => ({ id: `${membreId}-${nom}`, membreId, mois: nom, date: '2026-01-04' }));

/**
 * The matricules are text but must sort as numbers: as text, « 10 » would come before « 2 ». The
 * list is deliberately not in that order.
 */
const MEMBRES: Membre[] = [
  { id: 'retard', matricule: '10', montant: 5000, commissions: [{ commissionId: 'c1' }] },
  { id: 'ajour', matricule: '9', montant: 5000 },
  { id: 'termine', matricule: '2', montant: 5000 },
  { id: 'parti', matricule: '1', montant: 5000, actif: false },
];

// Le 6 mars, janvier, février et mars sont dus.
const CONTEXTE: ContexteRappel = {
  maintenant: new Date(2026, 2, 6),
  groupe: { id: 'g1', nom: 'Dahira', prixCarte: 1000 },
  dest: 'tous',
  cotisations: [
    ...payer('retard', ['Janvier', 'Carte de membre']),
    ...payer('ajour', MOIS.slice(0, 3)),
    ...payer('termine', MOIS),
  ],
  commissions: COMMISSIONS,
  evenements: [],
};

// `parti` is still reached by « tous » and « sans-carte », which do not look at the contribution
// status, but by none of the three status choices. Only `retard` has paid the card. An empty
// choice selects nobody.
it.each([
  ['tous', ['parti', 'termine', 'ajour', 'retard']],
  ['en-retard', ['retard']],
  ['a-jour', ['ajour']],
  ['termine', ['termine']],
  ['sans-carte', ['parti', 'termine', 'ajour']],
  ['c:c1', ['retard']],
  ['', []],
])('destinataires « %s », par matricule', (dest, ids) => {
  expect(destinatairesRappel(MEMBRES, { ...CONTEXTE, dest }).map((m) => m.id)).toEqual(ids);
});

// « Émile » must fall between the other two; comparing character codes would put it after « Zoé ».
it('sans matricule, les destinataires se suivent par nom', () => {
  const membres = ['Zoé', 'Émile', 'Awa'].map((prenom) => ({ id: prenom, prenom }));
  const trouves = destinatairesRappel(membres, { ...CONTEXTE, dest: 'tous' });
  expect(trouves.map(({ id }) => id)).toEqual(['Awa', 'Émile', 'Zoé']);
});

// Once `enRetard` is given, it alone decides and the contributions are ignored: `retard` counts as
// up to date, and so does `parti`. Nobody is « termine » there.
it.each([
  ['en-retard', ['ajour']],
  ['a-jour', ['parti', 'termine', 'retard']],
  ['termine', []],
])('dans une tontine, « %s » suit les tours', (dest, ids) => {
  const contexte = { ...CONTEXTE, dest, enRetard: (id: string) => id === 'ajour' };
  expect(destinatairesRappel(MEMBRES, contexte).map((m) => m.id)).toEqual(ids);
});

// Le tour de janvier est réglé, celui de février à moitié ; mars, échu, n'a rien reçu. Avril est à venir.
const verse = (membreId: string, montant: number) => ({ membreId, montant });
/**
 * The cast allows a partial object, with just what these cases need.
 */
const TONTINE = {
  id: 't',
  groupeId: 'g1',
  source: 'tontine',
  debut: '2026-01',
  montant: 10_000,
  montants: { doit: 10_000, ajour: 10_000 },
  participants: ['doit', 'ajour'],
  noms: {},
  historique: [],
  tours: [
    { mois: '2026-01', versements: [verse('doit', 10_000), verse('ajour', 10_000)] },
    { mois: '2026-02', versements: [verse('doit', 4000), verse('ajour', 10_000)] },
    // Versée après la date limite, sa part est complète.
    { mois: '2026-03', versements: [{ ...verse('ajour', 10_000), date: '2026-03-08' }] },
    { mois: '2026-04', versements: [] },
  ],
} as unknown as Tontine;

// For `doit`, February lacks 10 000 - 4000 = 6000 and March the full 10 000, hence 16 000 over two
// months. January is the last one fully paid, since a partial payment does not count as paid.
it('dans une tontine, le rappel dit les parts échues, et ne va pas à qui n’en doit aucune', () => {
  const maintenant = new Date(2026, 2, 10);
  const contexte = {
    ...CONTEXTE,
    ...retardsDesTontines([TONTINE], maintenant),
    maintenant,
    dest: 'en-retard',
  };
  const membres = [{ id: 'doit' }, { id: 'ajour' }, { id: 'ailleurs' }];
  expect(destinatairesRappel(membres, contexte).map(({ id }) => id)).toEqual(['doit']);
  // The expected amounts carry no-break spaces, written as escapes because they look like ordinary
  // ones.
  expect(valeursModele({ id: 'doit' }, contexte)).toMatchObject({
    nb_mois_retard: 2,
    montant_du: '16\u00a0000\u00a0FCFA',
    dernier_mois: 'janvier',
  });
  // Qui n'y participe pas garde ses cotisations.
  expect(valeursModele(MEMBRES[2]!, contexte)).toMatchObject({ dernier_mois: 'décembre' });
});

// On 2 January no month is due yet. A member with no amount of their own already has the late
// status, so it is the count of months owed, here 0, that keeps them out.
it('avant le premier mois dû, personne ne reçoit un rappel de 0 mois', () => {
  const contexte = { ...CONTEXTE, maintenant: new Date(2026, 0, 2), dest: 'en-retard' };
  expect(destinatairesRappel([{ id: 'sans-montant' }], contexte)).toEqual([]);
});

describe('valeurs', () => {
  // February and March are unpaid: 2 × 5000 = 10 000. The card is stored as a contribution too,
  // under « Carte de membre », and must count neither as a month paid nor as the last one.
  it('compte ce que le membre doit', () => {
    expect(valeursModele(MEMBRES[0]!, CONTEXTE)).toMatchObject({
      annee: 2026,
      nb_mois_retard: 2,
      montant_du: '10\u00a0000\u00a0FCFA',
      dernier_mois: 'janvier',
      evenement: '(aucun événement prévu)',
      date_evenement: '',
      date_limite: '',
      prix_carte: '1\u00a0000\u00a0FCFA',
      commission: 'Cuisine',
    });
  });

  // The year runs from October here, so in March 2026 it is still labelled 2025. Six months are
  // due, October to March, and two are paid, which leaves 4. The payment of March 2025 belongs to
  // the year before, so January remains the last month paid.
  it('suit l’exercice du groupe', () => {
    const groupe = { id: 'g1', debutAnnee: 9 };
    const cotisations = [
      { id: 'a', membreId: 'm', mois: 'Octobre', date: '2025-10-02' },
      { id: 'b', membreId: 'm', mois: 'Janvier', date: '2026-01-02' },
      { id: 'c', membreId: 'm', mois: 'Mars', date: '2025-03-02' },
    ];
    // The member has no amount, so a phrase replaces the sum. An unknown commission gives an empty
    // name, not « (aucune) », which is kept for members without any when no commission is chosen.
    const valeurs = valeursModele({ id: 'm' }, { ...CONTEXTE, groupe, cotisations, dest: 'c:x' });
    expect(valeurs).toMatchObject({
      annee: 2025,
      nb_mois_retard: 4,
      montant_du: 'le montant convenu avec le trésorier',
      dernier_mois: 'janvier',
      commission: '',
    });
  });
});

it('propose les choix que le groupe connaît', () => {
  const fonctions = { carteMembre: false, commissions: true };
  // A switch that is absent counts as open: the card choice remains although only events are
  // mentioned.
  expect(optionsDestinataires('2026', [], { evenements: false }).map(({ v }) => v)).toEqual([
    'en-retard',
    'sans-carte',
  ]);
  expect(optionsDestinataires('2026', COMMISSIONS, fonctions).map(({ v }) => v)).toEqual([
    'tous',
    'en-retard',
    'c:c1',
    'c:c2',
  ]);
});

it('accorde le choix au modèle, et le modèle au choix', () => {
  // Outside events and commissions, a template imposes its own recipients, whatever was chosen
  // before.
  expect(destinataireDuModele('carte', 'c:c2', COMMISSIONS)).toBe('sans-carte');
  expect(destinataireDuModele('evenement', 'c:c2', COMMISSIONS)).toBe('c:c2');
  // An event goes to everyone or to one commission, so « en-retard » gives way to « tous ».
  expect(destinataireDuModele('evenement', 'en-retard', COMMISSIONS)).toBe('tous');
  expect(destinataireDuModele('commission', 'tous', COMMISSIONS)).toBe('c:c1');
  // With no commission to pick, the choice falls back to « tous ».
  expect(destinataireDuModele('commission', 'tous', [])).toBe('tous');

  // An event may be addressed to a commission, so that template survives the choice; any other
  // becomes `commission`.
  expect(modeleDuDestinataire('c:c1', 'evenement')).toBe('evenement');
  expect(modeleDuDestinataire('c:c1', 'retard')).toBe('commission');
  expect(modeleDuDestinataire('sans-carte', 'evenement')).toBe('carte');
  expect(modeleDuDestinataire('tous', 'commission')).toBe('evenement');
});

// « tous » is tied to events: once they are closed, even the `commission` template, still offered,
// falls back to the late reminder when paired with it. A chosen commission is kept, and only the
// template changes.
it.each([
  { garde: ['evenement', 'tous'], evenements: true, devient: ['evenement', 'tous'] },
  { garde: ['evenement', 'tous'], evenements: false, devient: ['retard', 'en-retard'] },
  { garde: ['commission', 'tous'], evenements: false, devient: ['retard', 'en-retard'] },
  { garde: ['evenement', 'c:c1'], evenements: false, devient: ['commission', 'c:c1'] },
  { garde: ['carte', 'sans-carte'], evenements: false, devient: ['carte', 'sans-carte'] },
] as const)('$garde, événements ouverts : $evenements → $devient', (cas) => {
  const [modele, dest] = cas.garde;
  const permis = choixPermis({ modele, dest }, { evenements: cas.evenements });
  expect([permis.modele, permis.dest]).toEqual(cas.devient);
});

// With a single name, its first two letters serve, after trimming; with none, a question mark.
it.each([
  [{ prenom: 'awa', nom: 'Diop' }, 'AD'],
  [{ nom: ' élan ' }, 'ÉL'],
  [{}, '?'],
])('initiales de %o', (membre, initiales) => {
  expect(initialesWa(membre)).toBe(initiales);
});
