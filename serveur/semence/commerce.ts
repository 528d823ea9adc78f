// La boutique de tissus de l'espace personnel : six mois de ventes, de crédits, de loyers et de salaires.
import { dateIso } from '../../commun/regles/mois/mois.ts';
import { profilBusiness, type ProfilBusiness } from '../../commun/regles/perso/business.ts';
import { mouvementPerso } from '../../commun/regles/perso/mouvements.ts';
import { operationBusiness, type SaisieOperation } from '../../commun/regles/perso/operations.ts';
import type { Graine } from './graine.ts';

/**
 * The ids are the keys that VENTES, CREDITS and the purchases in semerMois use. duProduit looks
 * them up without a fallback, so removing or renaming an id here breaks the seeding at the first
 * line that still names it.
 */
const PRODUITS = [
  { id: 'wax', nom: 'Wax, pièce de 6 yards', prix: 22_000, cout: 14_500, stock: 24 },
  { id: 'bazin', nom: 'Bazin riche au mètre', prix: 6_500, cout: 4_200, stock: 60 },
  { id: 'boubou', nom: 'Boubou brodé homme', prix: 85_000, cout: 52_000, stock: 9 },
  { id: 'voile', nom: 'Voile brodé', prix: 7_500, cout: 4_000, stock: 40 },
  { id: 'uniforme', nom: 'Uniforme scolaire', prix: 12_000, cout: 7_000, stock: null },
];
const CLIENTS = [
  { id: 'khady', nom: 'Khady Gueye', tel: '+221 77 000 64 07' },
  { id: 'cheikh', nom: 'Cheikh Ahmadou Bamba Mbacké Fall', tel: '+221 76 000 13 58' },
  { id: 'ecole', nom: 'École Al Amal de Grand Yoff', tel: '' },
  { id: 'ousmane', nom: 'Ousmane Faye', tel: '+221 70 000 28 35' },
];
/**
 * Used both in the shop's profile and in the monthly rent payments, so the two agree; the same
 * holds for SALAIRES below.
 */
const LOYER = 75_000;
const SALAIRES = 110_000;

/** Ce qui se vend un mois ordinaire : le jour, le produit, combien, et parfois à qui. */
const VENTES: readonly (readonly [number, string, number, string?])[] = [
  [2, 'wax', 3],
  [3, 'bazin', 8, 'ousmane'],
  [5, 'voile', 4],
  [7, 'boubou', 1, 'khady'],
  [9, 'wax', 2],
  [10, 'bazin', 5],
  [13, 'uniforme', 10, 'ecole'],
  [16, 'wax', 4],
  [18, 'voile', 3],
  [20, 'boubou', 1, 'ousmane'],
  [23, 'bazin', 6],
  [26, 'wax', 2],
  [27, 'uniforme', 4],
];
/** À crédit : réglée une semaine plus tard, sauf les dernières. */
const CREDITS: readonly (readonly [number, string, number, string])[] = [
  [6, 'bazin', 10, 'khady'],
  [21, 'wax', 2, 'cheikh'],
];

/**
 * Writes the shop's profile first, dated from the first day of the oldest month, then fills six
 * months from the oldest to the current one. Every month takes its draws from the same generator,
 * so changing the order of the calls changes the figures that follow.
 */
export function semerCommerce(g: Graine, groupeId: string, par: string): void {
  const debut = g.moisAvant(5).getTime();
  const profil = {
    ...profilBusiness(
      {
        nom: 'Sarr Tissus',
        activite: 'Commerce',
        forme: 'employes',
        employes: 2,
        capital: 1_200_000,
        loyer: LOYER,
        jourLoyer: 5,
        salaires: SALAIRES,
        produits: PRODUITS,
        clients: CLIENTS,
      },
      groupeId,
    ),
    configureLe: debut,
    majLe: debut,
  };
  g.poser('business', groupeId, profil);
  for (let avant = 5; avant >= 0; avant--) {
    semerMois(g, { groupeId, par, avant, profil: { id: groupeId, ...profil } });
  }
}

interface Mois {
  groupeId: string;
  par: string;
  avant: number;
  profil: ProfilBusiness;
}

function semerMois(g: Graine, { groupeId, par, avant, profil }: Mois): void {
  const premier = g.moisAvant(avant);
  const aujourdhui = dateIso(g.aujourdhui);
  // Built from local year and month, so a day past the end of the month would roll into the next
  // one. The latest day used here is 28, which each month has.
  const leJour = (n: number) => dateIso(new Date(premier.getFullYear(), premier.getMonth(), n));
  // Dates written year first sort as text in calendar order. Today itself counts as passed.
  const passe = (n: number) => leJour(n) <= aujourdhui;

  // Days still to come are dropped here, so callers can list a whole month and the current one
  // simply stops at today. `champs` is spread after the built record and so overrides its fields,
  // which is how a credit sale becomes paid.
  const noter = (jour: number, op: Omit<SaisieOperation, 'date'>, champs: object = {}) => {
    if (!passe(jour)) return;
    const date = leJour(jour);
    const fiche = operationBusiness({ ...op, date }, groupeId, profil);
    g.poser('operationsBusiness', g.id(), { ...fiche, ...champs, createdAt: g.heure(date) });
  };
  // A sale uses the selling price, a purchase the cost: 3 wax sold make 66,000, while 11 wax
  // bought make 159,500.
  const duProduit = (produitId: string, quantite: number, type: 'vente' | 'achat') => {
    const { prix, cout } = PRODUITS.find(({ id }) => id === produitId)!;
    const prixUnitaire = type === 'vente' ? prix : cout;
    return { type, produitId, quantite, prixUnitaire, montant: prixUnitaire * quantite };
  };

  for (const [jour, produit, quantite, clientId] of VENTES) {
    // Varies the ordinary quantity by one either way but never sells zero: a planned 1 with a draw
    // of -1 stays at 1. The draw happens even when noter then drops the day.
    const vendue = Math.max(1, quantite + g.entier(-1, 1));
    noter(jour, { ...duProduit(produit, vendue, 'vente'), clientId: clientId ?? null });
  }
  for (const [jour, produit, quantite, clientId] of CREDITS) {
    // Settled for every month before the last; last month only the sale of the 6th is settled, on
    // the 13th. The one of the 21st and those of the current month stay unpaid.
    const reglee = avant > 1 || (avant === 1 && jour < 15);
    const vente = { ...duProduit(produit, quantite, 'vente'), clientId, payee: false };
    noter(jour, vente, reglee ? { payee: true, payeeLe: leJour(jour + 7) } : {});
  }
  noter(4, duProduit('wax', 11, 'achat'));
  noter(17, { ...duProduit('bazin', 24, 'achat'), libelle: 'marché Sandaga' });
  noter(6, duProduit('voile', 5, 'achat'));
  noter(22, { ...duProduit('uniforme', 12, 'achat'), libelle: 'atelier de Pikine' });
  noter(19, duProduit('boubou', 2, 'achat'));
  // Between 15,000 and 23,000, in steps of 500.
  noter(9, { type: 'charge', montant: g.entier(30, 46) * 500, libelle: 'Électricité' });
  noter(15, { type: 'charge', montant: g.entier(12, 20) * 500, libelle: 'Transport des tissus' });
  noter(28, { type: 'salaire', montant: SALAIRES });

  // Payé en retard une fois ; celui du mois en cours attend, ou, avant son jour, le reste du précédent.
  const reste = avant === 1 && g.aujourdhui.getDate() <= 5 ? 25_000 : 0;
  // No rent is written for the current month. Three months back it is paid on the 17th instead of
  // the 4th. If today is the 5th or earlier, last month's payment is 75,000 - 25,000 = 50,000,
  // leaving a balance due; from the 6th on it is the full 75,000.
  if (avant) noter(avant === 3 ? 17 : 4, { type: 'loyer', montant: LOYER - reste });

  for (const [jour, montant] of [
    [8, 40_000],
    [25, 20_000 * g.entier(2, 4)],
  ] as const) {
    // Needs its own date check because verser writes directly, without going through noter.
    if (passe(jour)) verser(g, { groupeId, par, date: leJour(jour), montant });
  }
}

/** L'argent que la personne prend pour elle : il sort de la boutique et entre dans ses finances. */
function verser(
  g: Graine,
  {
    groupeId,
    par,
    date,
    montant,
  }: { groupeId: string; par: string; date: string; montant: number },
): void {
  // Both ids are drawn before anything is written, because each record carries the other's id in
  // `lien`.
  const [retrait, entree] = [g.id(), g.id()];
  const commun = { date, montant, libelle: 'Retrait de Sarr Tissus' };
  // Computed once: heure draws a random time, so a second call would give the two halves of one
  // transfer different times.
  const createdAt = g.heure(date);
  const sortie = operationBusiness({ type: 'retrait', ...commun }, groupeId, null);
  const recue = mouvementPerso({ sens: 'entree', categorie: 'Business', ...commun }, groupeId, par);
  g.poser('operationsBusiness', retrait, { ...sortie, lien: entree, createdAt });
  g.poser('financesPerso', entree, { ...recue, lien: retrait, createdAt });
}
