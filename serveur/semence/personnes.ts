/*
 * Builds member records for the demonstration data, filling in whatever the caller leaves out.
 * Names, amounts and seniority are drawn through the `Graine` passed in, while phone numbers come
 * from a counter shared by the whole module. That counter outlives a single seeding, so it has to
 * be reset for the numbers to start over.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { adresseInterneAleatoire } from '../../commun/regles/personnes/identite.ts';
import type { Graine } from './graine.ts';

const PRENOMS = [
  ...['Awa', 'Fatou', 'Aminata', 'Khady', 'Ndèye', 'Mariama', 'Aïssatou', 'Sokhna', 'Rokhaya'],
  ...['Coumba', 'Astou', 'Binta', 'Maïmouna', 'Adja', 'Dieynaba', 'Oumou', 'Yacine', 'Seynabou'],
  ...['Mamadou', 'Ibrahima', 'Ousmane', 'Moussa', 'Cheikh', 'Modou', 'Abdoulaye', 'Serigne'],
  ...[
    'Pape',
    'Alioune',
    'Babacar',
    'Malick',
    'Assane',
    'Idrissa',
    'Lamine',
    'Souleymane',
    'El Hadji',
  ],
];
const NOMS = [
  ...['Diop', 'Ndiaye', 'Fall', 'Sarr', 'Gueye', 'Ba', 'Sow', 'Diouf', 'Faye', 'Seck', 'Mbaye'],
  ...['Sy', 'Cissé', 'Thiam', 'Niang', 'Kane', 'Diallo', 'Touré', 'Camara', 'Ndour', 'Samb'],
  ...['Mbengue', 'Lo', 'Wade', 'Diagne', 'Badji', 'Sané', 'Tall', 'Sall'],
];

/**
 * Last number handed out; it is incremented before use, so the first is 1.
 */
let rang = 0;

/** Des numéros bien formés, dans une série que personne n'utilise. */
function numero(): string {
  // Rank 1 becomes `0001`, then `70 000 00 01`; rank 1234 gives `70 000 12 34`. Numbers stay
  // distinct up to rank 9999, as only four digits are used.
  const fin = String(++rang).padStart(4, '0');
  return `70 000 ${fin.slice(0, 2)} ${fin.slice(2, 4)}`;
}

export const recommencerNumeros = (): void => void (rang = 0);

export const nomAuHasard = (g: Graine): { prenom: string; nom: string } => ({
  prenom: g.parmi(PRENOMS),
  nom: g.parmi(NOMS),
});

/** La fiche d'un membre telle que l'application la crée, avec ce que l'on précise. */
export function ficheMembre(g: Graine, champs: Champs): Champs {
  // `champs` comes last and wins over the defaults. The draws happen even for a field it replaces,
  // so giving a name does not shift later draws. Reordering the drawing lines would change the
  // people produced.
  return {
    ...nomAuHasard(g),
    identifiant: '',
    photo: null,
    emailAuth: adresseInterneAleatoire(),
    tel: numero(),
    indicatif: '221',
    montant: g.parmi([1000, 1000, 2000, 2000, 3000, 5000, 10_000]),
    anciennete: g.aujourdhui.getFullYear() - g.entier(0, 9),
    profil: 'membre',
    actif: true,
    commissions: [],
    lies: [],
    mdpProvisoire: true,
    ...champs,
  };
}
