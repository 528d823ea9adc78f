/*
 * Sends expenses through the write route and counts what the journal gains. Each case gives its
 * batches in order, the lines the device sends itself and the lines the server must add. The
 * server's lines are then picked out by their text and checked for author and wording.
 */
import { recitDepense } from '../commun/regles/argent/caisse.ts';
import { ouvrirBanc, type Banc } from './banc.ts';
import { DEMO, GROUPES } from './semence/index.ts';

let banc: Banc;
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

const groupeId = GROUPES.dahira.id;
const creer = (collection: string, id: string, data: object) => ({
  collection,
  id,
  type: 'set',
  creer: true,
  data: { groupeId, ...data },
});
const sono = { montant: 25000, evenement: 'Sonorisation', categorie: 'Matériel' };
const depense = (id: string) => creer('depenses', id, sono);
/**
 * The server accepts a line that starts with the expense's text, so this suffix does not stop the
 * match. It does keep the device's line out of the filter below, which wants the closing bracket
 * last.
 */
const ligne = (id: string, texte = `${recitDepense(sono)} — préparée par Tuvo`) =>
  creer('journal', id, { type: 'ajout', texte, par: DEMO.tresoriere });

// One line covers one expense: with two expenses and one line, the first uses it up and the server
// writes the other, 1 + 1 = 2 lines.
it.each([
  { cas: 'sa ligne avec elle', lots: [[depense('d1'), ligne('j1')]], appareil: 1, serveur: 0 },
  { cas: 'sans ligne', lots: [[depense('d1')]], appareil: 0, serveur: 1 },
  { cas: 'sa ligne ensuite', lots: [[depense('d1')], [ligne('j1')]], appareil: 1, serveur: 1 },
  {
    cas: 'deux sous une seule ligne',
    lots: [[depense('d1'), ligne('j1'), depense('d2')]],
    appareil: 1,
    serveur: 1,
  },
  {
    cas: 'la ligne d’autre chose avec elle',
    lots: [[ligne('j1', 'Message lu'), depense('d1')]],
    appareil: 1,
    serveur: 1,
  },
  { cas: 'renvoyée', lots: [[depense('d1')], [depense('d1')]], appareil: 0, serveur: 1 },
])('une dépense, $cas : le journal dit qui l’a faite', async ({ lots, appareil, serveur }) => {
  const lire = () => {
    const filtres: ['groupeId', '==', string][] = [['groupeId', '==', groupeId]];
    return banc.serveur.magasin.chercher({ collection: 'journal', filtres }).map((d) => d.data);
  };
  const deja = lire().length;
  for (const ops of lots) await banc.demander('tresoriere', '/api/bd/ecrire', { ops });
  const lignes = lire();
  expect(lignes.length - deja).toBe(appareil + serveur);
  const siennes = lignes.filter(({ texte }) =>
    /^Dépense « Sonorisation ».*\)$/.test(String(texte)),
  );
  expect(siennes).toHaveLength(serveur);
  for (const { par, parNom, parRole, texte } of siennes) {
    expect([par, parNom, parRole]).toEqual([DEMO.tresoriere, expect.any(String), 'tresorier']);
    // \s also matches no-break spaces, so the kind that groups the digits does not matter.
    expect(String(texte).replace(/\s/g, ' ')).toBe(
      'Dépense « Sonorisation » : 25 000 FCFA (Matériel)',
    );
  }
});
