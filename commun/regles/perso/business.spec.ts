/*
 * Follows a small shop from its entry form to its balance, credits and overdue charges. One valid
 * entry goes through profilBusiness to become the profile, and `vente` builds a valid sale from
 * which each case changes a few fields. Cases spread these shared objects into copies instead of
 * writing to them, so one case does not alter the next. Days are passed in explicitly, which keeps
 * lateness independent of the real date.
 */
import {
  caisseBusiness,
  creditsParClient,
  parProduit,
  totauxBusiness,
  valeurBusiness,
} from './bilan-business.ts';
import {
  avecLeReste,
  businessVide,
  profilBusiness,
  type ProduitBusiness,
  type SaisieBusiness,
  verifierBusiness,
} from './business.ts';
import { anciennesCharges, chargesDuMois, chargesEnRetard, etatCharge } from './charges.ts';
import {
  clientParNom,
  dateDuMois,
  libelleOperation,
  nouveauClient,
  type Operation,
  operationBusiness,
  type SaisieOperation,
  verifierOperation,
} from './operations.ts';

/**
 * Months count from 0, so 4 is May. The hour is local, like the days the rules compare.
 */
const LE_6_MAI = new Date(2027, 4, 6, 9);

/**
 * The cost of 3000 and the stock of 5 feed the margin and stock figures checked further down;
 * changing them changes those results.
 */
const saisie: SaisieBusiness = {
  ...businessVide(),
  nom: 'Chez Awa',
  activite: 'Commerce',
  capital: 100_000,
  produits: [{ id: 'wax', nom: 'Wax', prix: 5000, cout: 3000, stock: 5 }],
  clients: [{ id: 'fatou', nom: 'Fatou Sène', tel: '' }],
};
/**
 * Set up on 1 January 2027, so April 2027 can be claimed as a past month while December 2026 owes
 * nothing.
 */
const profil = {
  id: 'g',
  ...profilBusiness(saisie, 'g'),
  configureLe: new Date(2027, 0, 1).getTime(),
};
/**
 * `champs` is spread last so that it wins over the defaults. With neither a client nor `payee`,
 * the default is a cash sale.
 */
const vente = (champs: Partial<SaisieOperation> = {}): SaisieOperation => ({
  type: 'vente',
  date: '2027-05-02',
  montant: 10_000,
  libelle: 'Tissu',
  ...champs,
});

// Each row breaks one rule of a valid entry and expects its message; null means accepted. 'Thé'
// and 'the' count as one name, so accents and case do not tell products apart.
it.each<[string, Partial<SaisieBusiness>, string | null]>([
  ['tout va bien', {}, null],
  ['nom d’une lettre', { nom: ' a ' }, 'Donnez un nom à votre business'],
  ['employés sans nombre', { forme: 'employes' }, "Indiquez le nombre d'employés"],
  ['loyer sans jour', { loyer: 1, jourLoyer: 0 }, 'Jour du loyer : entre 1 et 28'],
  [
    'deux fois le même produit',
    { produits: ['Thé', 'the'].map((nom) => ({ id: nom, nom, prix: 1, cout: 1, stock: null })) },
    'Deux produits portent le même nom',
  ],
  [
    'un prix négatif',
    { produits: [{ id: 'a', nom: 'Thé', prix: -1, cout: 1, stock: null }] },
    'Prix invalides pour « Thé »',
  ],
])('vérifie la mise en place : %s', (_cas, change, attendu) => {
  expect(verifierBusiness({ ...saisie, ...change })).toBe(attendu);
});

it('garde le client qu’une vente a ajouté pendant que le commerce se changeait, pas celui retiré', () => {
  const [fatou, modou] = [saisie.clients[0]!, { id: 'modou', nom: 'Modou Fall', tel: '' }];
  const change = { ...saisie, nom: 'Awa et Fatou', clients: [] };
  const garde = { ...profil, clients: [fatou, modou] };
  // Three states are compared: the edited one, the one seen when editing began, and the stored
  // one. Fatou was seen and then removed, so she stays out; Modou is stored but was not seen, so
  // his absence from the edit is not a removal.
  expect(avecLeReste(change, profil, garde)).toMatchObject({ ...change, clients: [modou] });
});

it('deux appareils changent le même commerce sans se défaire', () => {
  const produits = ['Thé', 'Lait'].map((nom) => ({
    id: nom,
    nom,
    prix: 100,
    cout: 50,
    stock: null,
  }));
  // `map` returns an array of unknown length; the cast to a pair gives both names a definite type.
  const [the, lait] = produits as [ProduitBusiness, ProduitBusiness];
  const vu = { ...profil, produits, loyer: 0 };
  const ici = { ...saisie, produits: [{ ...the, prix: 150 }, lait], capital: 9 };
  const garde = { ...vu, produits: [the, { ...lait, prix: 300 }], loyer: 20_000 };
  // A field equal to what was seen yields to the stored value: rent 0 was seen as 0, so 20 000
  // wins. A field changed here is kept, as with capital 9. Products merge one by one, so the tea
  // price from here and the milk price from the store both survive.
  expect(avecLeReste({ ...ici, loyer: 0 }, vu, garde)).toMatchObject({
    capital: 9,
    loyer: 20_000,
    produits: [
      { nom: 'Thé', prix: 150 },
      { nom: 'Lait', prix: 300 },
    ],
  });
});

it('ne garde que des valeurs sûres', () => {
  const garde = profilBusiness(
    {
      ...saisie,
      nom: ' <b>Chez  Awa ',
      employes: 3,
      salaires: 9000,
      jourLoyer: 40,
      produits: [
        { id: 'a b!', nom: 'Thé', prix: -5, cout: 2.4, stock: '' as unknown as null },
        { id: '', nom: ' ', prix: 1, cout: 1, stock: null },
      ],
    },
    'g',
  );
  // Angle brackets go, double spaces shrink to one, and day 40 is brought down to 28. The 3
  // employees and their 9000 of salaries come out as 0.
  expect(garde).toMatchObject({ nom: 'bChez Awa', employes: 0, salaires: 0, jourLoyer: 28 });
  // The product with a blank name disappears. In the other, the id loses its space and mark, -5
  // becomes 0, 2.4 rounds to 2, and an empty stock becomes null, meaning not tracked, rather than
  // 0.
  expect(garde.produits).toEqual([{ id: 'ab', nom: 'Thé', prix: 0, cout: 2, stock: null }]);
});

// A sale needs a product or a description, and a purchase a label, but rent stands on its own. A
// credit needs a client name, since the debt is grouped under it.
it.each<[string, Partial<SaisieOperation>, string | null]>([
  ['une vente décrite', {}, null],
  ['sans rien', { libelle: ' ' }, 'Choisissez un produit ou décrivez la vente'],
  ['un achat sans libellé', { type: 'achat', libelle: '' }, "Décrivez l'achat"],
  ['un loyer sans libellé', { type: 'loyer', libelle: '' }, null],
  ['un produit inconnu', { produitId: 'x', quantite: 1 }, 'Produit inconnu'],
  ['un produit sans quantité', { produitId: 'wax', quantite: 0 }, 'Indiquez la quantité'],
  ['un crédit à personne', { payee: false }, 'Une vente à crédit a besoin du nom du client'],
  ['un client inconnu', { clientId: 'x' }, 'Client inconnu'],
  ['un montant à virgule', { montant: 2.5 }, 'Montant invalide'],
])('vérifie une opération : %s', (_cas, change, attendu) => {
  expect(verifierOperation(vente(change), profil, LE_6_MAI.getTime())).toBe(attendu);
});

it('reconnaît un client à son nom, et n’ajoute que les nouveaux', () => {
  // Case, accents and extra spaces are ignored, so retyping a name does not create a second
  // client.
  expect(clientParNom(' fatou  SENE', profil)?.id).toBe('fatou');
  expect(nouveauClient(vente({ clientNom: 'Fatou sene' }), profil)).toBeNull();
  expect(nouveauClient(vente({ clientNom: 'Bineta' }), profil, 'n')).toEqual({
    id: 'n',
    nom: 'Bineta',
    tel: '',
  });
  // The entry gives only the id; the name written on the operation comes from the profile.
  const connue = operationBusiness(vente({ clientId: 'fatou', payee: false }), 'g', profil);
  expect(connue).toMatchObject({ clientId: 'fatou', clientNom: 'Fatou Sène', payee: false });
  expect(
    operationBusiness(vente({ type: 'achat', clientNom: 'x' }), 'g', profil),
  ).not.toHaveProperty('payee');
});

it('compte la caisse, la valeur et les crédits', () => {
  const operations: Operation[] = [
    vente({ payee: false, clientNom: 'Séne' }),
    vente({ payee: false, clientNom: 'sene', date: '2027-04-02', montant: 2000 }),
    vente({ montant: 30_000, produitId: 'wax', quantite: 10 }),
    { type: 'achat', date: '2027-05-01', montant: 9000, produitId: 'wax', quantite: 3 },
    { type: 'retrait', date: '2027-05-03', montant: 20_000 },
  ];
  // 100 000 of capital + 30 000 from the cash sale - 9000 - 20 000 = 101 000. The two credit sales
  // add 0 until they are paid.
  expect(caisseBusiness(profil, operations)).toBe(101_000);
  // The 12 000 owed joins the value: 101 000 + 12 000 = 113 000, or 13 % above the capital.
  expect(valeurBusiness(profil, operations)).toMatchObject({
    creances: 12_000,
    valeur: 113_000,
    evolution: 13,
  });
  // Without a profile the capital is 0, and the percentage returns 0 instead of dividing by it.
  expect(valeurBusiness(null, operations).evolution).toBe(0);
  // Month 4 leaves out the April credit: 10 000 + 30 000 = 40 000 sold, of which 10 000 is unpaid.
  // The withdrawal is reported but is not a charge, so the result is 40 000 - 9000. The margin
  // removes only the cost of goods sold, 10 × 3000.
  expect(totauxBusiness(operations, profil, 2027, 4)).toMatchObject({
    ventes: 40_000,
    encaisse: 30_000,
    retraits: 20_000,
    totalCharges: 9000,
    resultat: 31_000,
    marge: 10_000,
  });
  // Stock is 5 + 3 bought - 10 sold = -2: it may go below zero and is not clamped. The margin is
  // 30 000 - 10 × 3000 = 0.
  expect(parProduit(operations, profil)[0]).toMatchObject({
    quantite: 10,
    ventes: 30_000,
    marge: 0,
    stock: -2,
  });
  // With no client id, the key is the name without accents, so both spellings share one debt. The
  // April sale comes second in the list yet sets `depuis`, which keeps the smallest date.
  expect(creditsParClient(operations)).toMatchObject([
    { montant: 12_000, nb: 2, depuis: '2027-04-02' },
  ]);
});

it('nomme une opération', () => {
  const nom = (op: Operation) => libelleOperation(op, profil);
  // A quantity of 1 is left unwritten, and a product no longer in the profile falls back to the
  // operation type.
  expect(nom({ produitId: 'wax', quantite: 3 })).toBe('Wax × 3');
  expect(nom({ produitId: 'wax', quantite: 1, libelle: 'rouge' })).toBe('Wax · rouge');
  expect(nom({ type: 'achat', produitId: 'parti' })).toBe('Achat');
});

// The limit day itself is still on time; lateness starts the day after. A part payment of 20 000
// leaves 30 000 of the 50 000.
it.each([
  ['le jour dit', 5, 0, 'a-payer', 'Loyer à payer avant le 5'],
  ['le lendemain', 6, 0, 'en-retard', 'Loyer en retard : 50 000 à payer'],
  ['payé en partie', 4, 20_000, 'partiel', 'Loyer : 30 000 restent à payer'],
  ['payé', 9, 50_000, 'paye', 'Loyer de mai payé'],
])('suit le loyer : %s', (_cas, jour, montant, statut, texte) => {
  const paye = [{ type: 'loyer' as const, date: '2027-05-01', montant }];
  const etat = etatCharge(paye, 'loyer', 50_000, 5, 2027, 4, new Date(2027, 4, jour));
  // Formatted amounts can hold non-breaking spaces, which `\s` matches; plain ones make the texts
  // comparable.
  expect({ ...etat, texte: etat.texte.replace(/\s/g, ' ') }).toMatchObject({ statut, texte });
});

it('ne réclame le mois passé qu’à un commerce qui existait', () => {
  const loue = { ...profil, forme: 'employes' as const, loyer: 50_000, salaires: 120_000 };
  // `mois` is filled in for a past month only, hence the trim for the current one.
  const titres = (p: typeof loue, operations: Operation[] = []) =>
    chargesEnRetard(p, operations, LE_6_MAI).map((c) =>
      `${c.titre.replace(/\s/g, ' ')} ${c.mois ?? ''}`.trim(),
    );
  const mai = 'Loyer en retard : 50 000 à payer';
  expect(titres(loue)).toEqual([
    "Loyer d'avril en retard : 50 000 à payer 2027-04",
    "Salaires d'avril en retard : 120 000 à payer 2027-04",
    mai,
  ]);
  const neuf = { ...loue, configureLe: new Date(2027, 4, 2).getTime() };
  expect(titres(neuf)).toEqual([mai]);
  // An April operation makes April claimable again despite the May setup. Its salaries are paid,
  // which leaves the April and May rents.
  expect(titres(neuf, [{ type: 'salaire', date: '2027-04-30', montant: 120_000 }])).toHaveLength(2);
  // Undefined operations claim nothing, while an empty list means nothing was paid and gives the
  // three reminders above.
  expect(chargesEnRetard(loue, undefined, LE_6_MAI)).toEqual([]);
});

describe('un loyer ou des salaires qui changent', () => {
  const loue = { ...profil, loyer: 50_000 };
  const paye = (date: string): Operation => ({ type: 'loyer', date, montant: 50_000 });
  const avril = paye('2027-04-04');
  const change = (
    vers: Partial<SaisieBusiness>,
    operations: Operation[],
    jour: number,
    avant: typeof loue = loue,
  ) => {
    const neuf = { ...avant, ...vers };
    const le = new Date(2027, 4, jour);
    // The old amounts are worked out from the record before and after the change, then stored
    // beside the new ones.
    return { ...neuf, anciennesCharges: anciennesCharges(avant, neuf, operations, le) };
  };
  // One list per month for April, May and June, with what remains of each charge; an empty list
  // means no charge that month.
  const restes = (p: typeof loue, operations: Operation[]) =>
    [3, 4, 5].map((mois) =>
      chargesDuMois(p, operations, 2027, mois, LE_6_MAI).map(({ reste }) => reste),
    );

  // A rise reaches May only if May is unpaid and its day has not passed; otherwise it waits for
  // June. A cut corrects May even on the 6th. With no payment at all, 5000 replaces the April
  // amount too, but a rent brought to 0 leaves April's 50 000 due.
  it.each([
    ['la hausse vaut ce mois-ci', { loyer: 60_000 }, [avril], 3, [[0], [60_000], [60_000]]],
    [
      'la hausse attend, le mois est payé',
      { loyer: 60_000 },
      [avril, paye('2027-05-02')],
      3,
      [[0], [0], [60_000]],
    ],
    [
      'la hausse attend, le jour est passé',
      { loyer: 60_000 },
      [],
      6,
      [[50_000], [50_000], [60_000]],
    ],
    ['la baisse corrige ce mois-ci', { loyer: 5_000 }, [avril], 6, [[0], [5_000], [5_000]]],
    ['un montant jamais payé était mal tapé', { loyer: 5_000 }, [], 3, [[5_000], [5_000], [5_000]]],
    ['le local rendu garde sa dette', { loyer: 0 }, [], 3, [[50_000], [], []]],
    [
      'un premier employé',
      { forme: 'employes' as const, salaires: 90_000 },
      [avril],
      6,
      [[0], [50_000, 90_000], [50_000, 90_000]],
    ],
  ])('%s', (_cas, vers, operations, jour, attendu) => {
    expect(restes(change(vers, operations, jour), operations)).toEqual(attendu);
  });

  it('deux changements se suivent, et rien n’est dû avant l’ouverture', () => {
    // The inner change runs first, on the 3rd, and its record becomes the `avant` of the one on
    // the 4th. May ends at 70 000, and the 60 000 held for a day is owed for no month.
    const deuxFois = change({ loyer: 70_000 }, [], 4, change({ loyer: 60_000 }, [], 3));
    expect(restes(deuxFois, [])).toEqual([[50_000], [70_000], [70_000]]);
    expect(chargesDuMois(loue, [], 2026, 11, LE_6_MAI)).toEqual([]);
    // Une fiche d'avant ce suivi : son montant vaut pour tous ses mois.
    expect(restes(loue, [])).toEqual([[50_000], [50_000], [50_000]]);
  });
});

it('date un loyer passé de la fin de son mois', () => {
  // The month containing the given day takes that day; February 2028 takes its last, the 29th in a
  // leap year.
  expect([dateDuMois(2027, 4, LE_6_MAI), dateDuMois(2028, 1, LE_6_MAI)]).toEqual([
    '2027-05-06',
    '2028-02-29',
  ]);
});
