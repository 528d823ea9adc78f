/*
 * Drives ListeAFaire through a fake management space: a test opens a group, feeds or refuses lists
 * one by one, then checks what the list shows, what it counts and what localStorage retains. The
 * order of the answers is the real subject, since a list that arrives late or is refused must
 * neither erase what was read nor pass for an empty one. Two tests also mount BoiteAFaire on the
 * same injected list to check the text and buttons a person sees. Storage is cleared and the space
 * rebuilt before each test, so no reading record leaks between them.
 */
import { TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import { GestionTenue } from '../../etat/gestion/essais/gestion-tenue';
import { BoiteAFaire } from './boite-a-faire';
import { ListeAFaire } from './liste-a-faire';

const CLE = 'wonsara_afaire_suivi_g';
const garde = () => Object.keys(JSON.parse(localStorage.getItem(CLE) ?? '{}') as object);
/**
 * Replaces the whole record with one item already read. The item stays read only if sig equals the
 * signature the list computes, so these strings must follow the real ids or wording exactly.
 */
const suivre = (cle: string, sig: string) =>
  localStorage.setItem(CLE, JSON.stringify({ [cle]: { sig, arrive: 1, lu: 2 } }));

/** Awa ne cotise pas ; Modou doit chaque mois. */
const MODOU = { id: 'm', prenom: 'Modou', montant: 1000 };
const CONTESTES = [1, 2].map((n) => ({ id: `r${n}`, statut: 'conteste', membreId: 'm' }));
const envoi = (id: string) => ({ id, par: 'autre', creeLe: { __ts: Date.now() } });

let tenue: GestionTenue;

/**
 * The tick runs the effects of the freshly injected list, so its constructor work is under way
 * before a test sends any answer.
 */
async function ouvrir(groupe = {}): Promise<ListeAFaire> {
  await tenue.ouvrir(groupe, ListeAFaire);
  const l = TestBed.inject(ListeAFaire);
  TestBed.tick();
  return l;
}
/** Tout ce dont la liste est tirée a répondu, sauf les reçus. */
async function repondre(listes = {}): Promise<void> {
  // The receipts are left out on purpose, so a test must pass recus itself to make the list
  // complete. Defaults come first in the spread, so a list given by the caller wins.
  tenue.remplir({ paiements: [], rappels: [], messagesEnvoyes: [], ...listes });
  await vi.waitUntil(() => tenue.serveur.chemins().includes('espace'));
  await Promise.resolve();
  TestBed.tick();
}
const cles = (l: ListeAFaire) => l.elements().map(({ cle }) => cle);

beforeEach(() => {
  localStorage.clear();
  tenue = new GestionTenue();
});
afterEach(() => tenue.fermer());

it('garde lu ce qui le fut, même quand sa liste arrive après le reste', async () => {
  suivre('contestes', 'r1,r2');
  const l = await ouvrir();
  await repondre();
  expect([cles(l), garde()]).toEqual([[], ['contestes']]);
  tenue.repondre('recus', CONTESTES);
  expect(l.elements()).toMatchObject([{ cle: 'contestes', lu: true }]);
  expect(l.nb()).toBe(0);
});

// Modou alone would make one late member. The late admin brings the count to 2, the very wording
// stored as read, so nothing may show or be rewritten while admins is still awaited.
it('garde lu un retard que les administrateurs, arrivés après les autres, font compter autrement', async () => {
  suivre('retard', '2 membres en retard|Relancer par WhatsApp ou notification');
  const l = await ouvrir({ clientUid: 'c' });
  await repondre({ members: [MODOU], recus: [] });
  expect(cles(l)).toEqual([]);
  tenue.repondre('admins', [{ id: 'chef', montant: 1000 }]);
  expect(l.elements()).toMatchObject([{ cle: 'retard', lu: true }]);
});

it('compte le nouveau, le note lu, et l’oublie une fois réglé', async () => {
  const l = await ouvrir();
  tenue.repondre('recus', CONTESTES);
  // Two disputed receipts form a single item, so the total is 1 + 3 unseen messages = 4.
  tenue.repondre('messagesEnvoyes', ['a', 'b', 'c'].map(envoi));
  // Rien ne s'écrit sur des listes à moitié arrivées.
  expect([l.total(), garde()]).toEqual([4, []]);
  // The three messages are passed again because the helper would otherwise answer that list with
  // an empty one.
  await repondre({ messagesEnvoyes: ['a', 'b', 'c'].map(envoi) });
  l.marquerLu('contestes');
  expect([l.total(), garde()]).toEqual([3, ['contestes']]);
  // L'un est tranché sur un autre appareil, un autre vient d'être contesté : ils sont toujours deux.
  tenue.repondre('recus', [CONTESTES[0]!, { ...CONTESTES[1]!, id: 'r3' }]);
  // The ids go from r1,r2 to r1,r3. A signature built on the number of receipts would still say 2
  // and hide the new dispute.
  expect(l.nb()).toBe(1);
  l.marquerLu('contestes');
  l.ouvrir();
  expect(l.onglet()).toBe('notifs');
  tenue.repondre('recus', []);
  // An empty list gives undefined docs until everything is known. Only after that may the tick
  // drop the settled key from storage.
  await vi.waitUntil(() => l.liste.docs());
  TestBed.tick();
  expect(garde()).toEqual([]);
});

it('un paiement que le membre a refait se compte à nouveau, même si l’ancien fut lu', async () => {
  const l = await ouvrir();
  const attend = (id: string, __ts: number, vuPar = {}) => {
    const champs = { groupeId: 'g', statut: 'en_attente', fournisseur: 'wave-lien' };
    tenue.repondre('paiements', [{ ...champs, id, vuPar, creeLe: { __ts } }], 'en_attente');
    return l.nb();
  };
  await repondre({ recus: [] });
  expect(attend('p1', 1)).toBe(1);
  l.marquerLu('paiements-wave');
  // The array is evaluated left to right: nb is read as 0 for p1 first, then p2 replaces it and
  // counts as 1.
  expect([l.nb(), attend('p2', 2)]).toEqual([0, 1]);
  // Vu dans la boite, sur n'importe quel appareil.
  expect(attend('p2', 2, { awa: 3 })).toBe(0);
});

it('ne dit personne en retard quand les cotisations sont refusées', async () => {
  const l = await ouvrir();
  await repondre({ members: [MODOU] });
  expect(l.elements()).toMatchObject([{ cle: 'retard', titre: '1 membre en retard' }]);
  // Without the contributions nobody can tell who has paid, so the late item is withdrawn rather
  // than computed from an empty list.
  tenue.refuser('cotisations');
  expect(cles(l)).toEqual([]);
});

// Only jourLimite differs between the rows: with 15 nothing is owed yet, with 5 June is, and the
// same member becomes late.
it.each([
  { cas: 'aucun mois n’est encore dû', jourLimite: 15, attendu: [] },
  { cas: 'juin est dû', jourLimite: 5, attendu: ['retard'] },
])('sans montant à lui, un membre n’a de retard qu’une fois un mois dû : $cas', async (ligne) => {
  const l = await ouvrir({ debutAnnee: 5, jourLimite: ligne.jourLimite });
  await repondre({ members: [{ id: 'm', prenom: 'Modou' }] });
  expect(cles(l)).toEqual(ligne.attendu);
});

it('ne demande pas à qui est encore seul dans son groupe de se relancer lui-même', async () => {
  const l = await ouvrir();
  const moi = { id: 'awa', profil: 'tresorier', montant: 1000 };
  await repondre({ members: [moi] });
  expect(cles(l)).toEqual([]);
  tenue.repondre('members', [moi, MODOU]);
  expect(l.elements()).toMatchObject([{ titre: '2 membres en retard' }]);
});

it('ne dit « rien à faire » qu’une fois tout connu, et redemande ce qui est refusé', async () => {
  const l = await ouvrir();
  const vue = TestBed.createComponent(BoiteAFaire);
  const boite = new EcranMonte(vue);
  const dit = () => {
    vue.detectChanges();
    return boite.dit();
  };
  await repondre();
  expect(dit()).toContain('Chargement…');
  tenue.refuser('recus');
  expect(dit()).toContain('Chargement impossible');
  boite.bouton('Réessayer')!.click();
  // The answer has to come after the click on the retry button, which asks again for the refused
  // list.
  tenue.repondre('recus', []);
  await vi.waitUntil(() => l.liste.docs());
  expect(dit()).toContain('Rien à faire pour le moment.');
});

it('l’argent reçu qui manque aux comptes reste en tête, jusqu’à « C’est réglé »', async () => {
  const l = await ouvrir();
  const ecart = { montant: 5000, raison: 'Mars est déjà enregistré.' };
  const khady = { id: 'p', membreNom: 'Khady Diop', moyen: 'carte', statut: 'paye', ecart };
  await repondre({ paiements: [khady], recus: [] });
  // The missing money counts in nb without being an element, hence 1 beside an empty array.
  expect([l.nb(), l.elements()]).toEqual([1, []]);
  const vue = TestBed.createComponent(BoiteAFaire);
  const boite = new EcranMonte(vue);
  vue.detectChanges();
  expect(boite.dit()).toMatch(/Khady Diop ?5.000 FCFA ?Carte bancaire. Mars est déjà enregistré/);
  boite.bouton('C’est réglé')!.click();
  await vi.waitUntil(() => tenue.serveur.chemins().includes('paiement-groupe'));
  tenue.repondre('paiements', []);
  vue.detectChanges();
  expect([l.nb(), boite.dit()]).toEqual([0, expect.not.stringContaining('Khady')]);
});

it('n’a rien pour un superviseur', async () => {
  // The space built by beforeEach is closed before being replaced; afterEach then closes the
  // supervisor's one.
  tenue.fermer();
  tenue = new GestionTenue('superviseur');
  const l = await ouvrir();
  tenue.repondre('recus', CONTESTES);
  expect(l.elements()).toEqual([]);
});
