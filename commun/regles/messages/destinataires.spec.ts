import {
  type ContexteRappel,
  destinataireDuModele,
  destinatairesRappel,
  initialesWa,
  modeleDuDestinataire,
  optionsDestinataires,
  valeursModele,
} from './destinataires.ts';
import type { Cotisation, Membre } from '../enregistrements.ts';
import { MOIS } from '../mois/mois.ts';

const COMMISSIONS = [
  { id: 'c1', nom: 'Cuisine' },
  { id: 'c2', nom: 'Accueil' },
];
const payer = (membreId: string, mois: readonly string[]): Cotisation[] =>
  mois.map((nom) => ({ id: `${membreId}-${nom}`, membreId, mois: nom, date: '2026-01-04' }));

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

it.each([
  ['en-retard', ['ajour']],
  ['a-jour', ['parti', 'termine', 'retard']],
  ['termine', []],
])('dans une tontine, « %s » suit les tours', (dest, ids) => {
  const contexte = { ...CONTEXTE, dest, enRetard: (id: string) => id === 'ajour' };
  expect(destinatairesRappel(MEMBRES, contexte).map((m) => m.id)).toEqual(ids);
});

describe('valeurs', () => {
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

  it('suit l’exercice du groupe', () => {
    const groupe = { id: 'g1', debutAnnee: 9 };
    const cotisations = [
      { id: 'a', membreId: 'm', mois: 'Octobre', date: '2025-10-02' },
      { id: 'b', membreId: 'm', mois: 'Janvier', date: '2026-01-02' },
      { id: 'c', membreId: 'm', mois: 'Mars', date: '2025-03-02' },
    ];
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
  expect(optionsDestinataires('2026', COMMISSIONS, fonctions).map(({ v }) => v)).toEqual([
    'tous',
    'en-retard',
    'c:c1',
    'c:c2',
  ]);
});

it('accorde le choix au modèle, et le modèle au choix', () => {
  expect(destinataireDuModele('carte', 'c:c2', COMMISSIONS)).toBe('sans-carte');
  expect(destinataireDuModele('evenement', 'c:c2', COMMISSIONS)).toBe('c:c2');
  expect(destinataireDuModele('evenement', 'en-retard', COMMISSIONS)).toBe('tous');
  expect(destinataireDuModele('commission', 'tous', COMMISSIONS)).toBe('c:c1');
  expect(destinataireDuModele('commission', 'tous', [])).toBe('tous');

  expect(modeleDuDestinataire('c:c1', 'evenement')).toBe('evenement');
  expect(modeleDuDestinataire('c:c1', 'retard')).toBe('commission');
  expect(modeleDuDestinataire('sans-carte', 'evenement')).toBe('carte');
  expect(modeleDuDestinataire('tous', 'commission')).toBe('evenement');
});

it.each([
  [{ prenom: 'awa', nom: 'Diop' }, 'AD'],
  [{ nom: ' élan ' }, 'ÉL'],
  [{}, '?'],
])('initiales de %o', (membre, initiales) => {
  expect(initialesWa(membre)).toBe(initiales);
});
