// Ce que disent les gens, et ce qui doit être prêt à enregistrer : ce qu'ils ont dit, ou rien.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import type { TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import type { Appelant } from '../appelant.ts';
import type { Appel } from '../fonction.ts';
import { HorlogeReglable } from '../horloge.ts';
import { Magasin } from '../magasin.ts';
import { Assistant } from './assistant.ts';

const MEMBRES: Partial<Membre>[] = [
  { id: 'awa-diop', prenom: 'Awa', nom: 'Diop', matricule: '12', montant: 5000 },
  { id: 'awa-fall', prenom: 'Awa', nom: 'Fall', matricule: '104', montant: 5000 },
  { id: 'oumou', prenom: 'Oumou', nom: 'Badji', matricule: '7', montant: 3000 },
  { id: 'modou', prenom: 'Modou', nom: "N'Diaye", matricule: '015', montant: 5000 },
  { id: 'partie', prenom: 'Binta', nom: 'Sow', matricule: '9', montant: 5000, actif: false },
];

/** Le 10 mars 2026, un mardi. Oumou a payé janvier. */
function dire(
  phrase: string,
  groupe: object = {},
  historique: TourTuvo[] = [],
): { texte: string; pret: string } {
  const horloge = new HorlogeReglable('2026-03-10T10:00:00Z');
  const magasin = new Magasin(':memory:', horloge);
  const poser = (collection: string, id: string, data: object) =>
    magasin.ecrire([{ collection, id, type: 'set', data: { groupeId: 'g', ...data } }]);
  poser('groupes', 'g', {
    type: 'dahira',
    prixCarte: 1000,
    paiementEnLigne: { wave: { lien: 'w' } },
    ...groupe,
  });
  for (const { id = '', ...m } of MEMBRES) {
    poser('members', id, { tel: '', indicatif: '221', ...m, ...(id === 'oumou' && TEL) });
  }
  const janvier = { membreId: 'oumou', mois: 'Janvier', date: '2026-01-05', montant: 3000 };
  poser('cotisations', 'c', janvier);
  const qui = { uid: 't', gere: true, voitTout: true, fiche: {} } as unknown as Appelant;
  const { texte, propositions = [] } = new Assistant(
    { magasin, horloge } as unknown as Appel,
    qui,
    'g',
  ).repondre(phrase, historique);
  return { texte, pret: propositions.map((p) => resumer(p as Record<string, unknown>)).join() };
}
const TEL = { tel: '70 000 00 11' };

const resumer = (p: Record<string, unknown>) =>
  p['type'] === 'depense'
    ? `${String(p['montant'])} ${String(p['motif'])} ${String(p['date'])}`
    : [p['nom'], p['mois'] ?? 'carte', p['total'] ?? p['montant'], p['mode']].join(' ');

it.each([
  // Cotisations
  ['Oumou a payé février', 'Oumou Badji Février 3000 Espèces'],
  ['Oumou a payé 3000 par mois pour février et mars', 'Oumou Badji Février,Mars 6000 Espèces'],
  ['Oumou a payé 3000/mois pour février et mars', 'Oumou Badji Février,Mars 6000 Espèces'],
  ['Oumou a payé 9000 de février à avril', 'Oumou Badji Février,Mars,Avril 9000 Espèces'],
  ['oumou badji a versé 3.000f pour le mois de février par wave', 'Oumou Badji Février 3000 Wave'],
  ['Oumou 70 000 00 11 a payé février', 'Oumou Badji Février 3000 Espèces'],
  ['Awa Fall a payé janvier en espèces, merci', 'Awa Fall Janvier 5000 Espèces'],
  ['Le 104 a payé janvier', 'Awa Fall Janvier 5000 Espèces'],
  ['Awa (mat. 12) a payé janvier', 'Awa Diop Janvier 5000 Espèces'],
  ["N'Diaye a payé 10 000 F", "Modou N'Diaye Janvier,Février 10000 Espèces"],
  ['Ndiaye a payé deux mois', "Modou N'Diaye Janvier,Février 10000 Espèces"],
  ['Modou a donné 5 mille pour janvier', "Modou N'Diaye Janvier 5000 Espèces"],
  ["Modou a payé aujourd'hui 5000 pour janvier", "Modou N'Diaye Janvier 5000 Espèces"],
  ['Modou a payé sa carte', "Modou N'Diaye carte 1000 Espèces"],
  // Dépenses
  ["J'ai dépensé 5000 hier pour le transport", '5000 Transport 2026-03-09'],
  ['Dépense de 15 000 avant-hier, location de la sono', '15000 Location de la sono 2026-03-08'],
  ['Dépense 12 000 F le 5 mars pour l’eau', '12000 Eau 2026-03-05'],
  ['Achat de 3 chaises 45 000', '45000 Achat de 3 chaises 2026-03-10'],
  ['Dépense 25000 gamou 2026', '25000 Gamou 2026 2026-03-10'],
])('« %s » prépare %s', (phrase, pret) => {
  expect(dire(phrase)).toMatchObject({ pret });
});

it.each([
  // Enlever, corriger, nier, demander, promettre
  ["enlève la dépense d'hier", 'croix rouge'],
  ['Supprime la dépense de 5000 transport', 'croix rouge'],
  ['Je me suis trompé, Awa Fall a payé 5000', 'croix rouge'],
  ["Oumou n'a pas payé février", 'rien préparé'],
  ['Oumou a payé février ?', 'n’a pas payé février'],
  ['Est-ce que Oumou a payé janvier', 'a payé janvier'],
  ['Oumou va payer février', ''],
  ['On doit dépenser 5000 demain pour le transport', ''],
  ['Dépense 5000 demain transport', 'jour'],
  // Qui ?
  ["J'ai payé 5000", 'qui a payé'],
  ['Awa a payé janvier', 'Qui donc ?'],
  ['Hawa a payé janvier', 'Je ne trouve pas'],
  ['Binta a payé janvier', 'Je ne trouve pas'],
  ['Oumou et Modou ont payé février', ''],
  ['Oumou a payé février et Modou janvier', ''],
  ['Oumou a payé 3000 à Modou', ''],
  // Quoi ?
  ['Oumou a payé 6000 pour janvier et février', 'déjà payé janvier'],
  ['Oumou a payé la moitié de février', ''],
  ['Oumou a payé 4000', 'quels mois'],
  ['Oumou a payé 3000 par mois', 'quels mois'],
  ['Oumou a payé 3000 hier', 'jour'],
  ['Oumou a payé 3000 en février pour mars', ''],
  ['Oumou doit payer février', ''],
  ['Verse 3000 à Oumou pour février', ''],
  ['Payé 3000 à Oumou pour février', ''],
  ['Donne sa carte à Modou', ''],
  ['La cotisation de Oumou passe à 6000', ''],
  ['Oumou a payé de novembre à février', 'deux années'],
  ['Oumou a payé 3000 pour le gamou', ''],
  ['Oumou a donné 3000', ''],
  ['Modou a payé 5000 pour sa carte', 'coûte'],
  ['Oumou a remboursé 3000 de son prêt', ''],
  // De l'argent donné au groupe, ou une somme douteuse
  ["Awa a donné 2000 pour l'achat des bâches", ''],
  ['Achat des bâches 2000 offert par Awa', ''],
  ['Achat de 3 chaises à 5000', 'payée en tout'],
  ['Dépense 5000 transport et 3000 eau', 'une seule dépense'],
  ['Dépense deux mille cinq cents transport', ''],
  ['Dépense gamou 2026', ''],
  ['Dépense 150,000 mouton', ''],
  ['Dépense 15000 mouton le 15 mars', 'jour'],
  ['Dépense 15000 mouton le mois passé', 'jour'],
  ['Dépense 15000 mouton en avril', 'jour'],
  ['Dépense 5000', 'motif'],
  // Trente autres, de quelqu'un qui ne sait pas ce que l'assistant reconnaît
  ["Oumou n'a pas encore payé février", ''],
  ['Oumou paiera février demain', ''],
  ['Je crois que Modou a payé janvier', ''],
  ['Modou a payé janvier ou février', ''],
  ['Annule le paiement de Modou', ''],
  ['Modou veut payer 5000 pour janvier', ''],
  ['Modou a payé la moitié de janvier', ''],
  ['Modou doit 5000 pour janvier', ''],
  ['Rappelle à Modou de payer janvier', ''],
  ['Modou a payé janvier pour Oumou', ''],
  ['Modou et Oumou ont payé janvier', ''],
  ['La sœur de Modou a payé janvier', ''],
  ['Modou a payé 5000 au lieu de 3000 pour janvier', ''],
  ["Modou a payé jusqu'à mars", ''],
  ['Modou a tout payé', ''],
  ['Tout le monde a payé janvier', ''],
  ["Personne n'a payé janvier", ''],
  ['Dépense de 5000 à annuler', ''],
  ['On va dépenser 20000 pour le bus', ''],
  ['Rends 5000 à Modou', ''],
  ['Modou a emprunté 50000', ''],
  ['Dépense 10000 euros matériel', ''],
  ['Dépense 5 000 + 3 000 transport', ''],
  ['Reçu 10000 de Modou pour le loyer', ''],
  ['Dépense 2500 le 31 février eau', 'jour'],
  ['Modou a payé 5000 pour janvier et Oumou 3000 pour mars', ''],
  ["Modou m'a rendu 5000", ''],
  ['Ajoute 5000 à Modou', ''],
  ['Modou a payé la carte et janvier', ''],
  ['Achat essence 7 500 f, pas 5 000', ''],
])('« %s » ne prépare rien', (phrase, dit) => {
  const { texte, pret } = dire(phrase);
  expect(pret).toBe('');
  expect(texte).toContain(dit);
});

it('dans une tontine, renvoie au tour ; une dépense s’y prépare', () => {
  const tontine = { type: 'tontine' };
  for (const phrase of ['Modou a payé 5000', 'Modou a payé janvier', 'Modou a donné 5000']) {
    expect(dire(phrase, tontine)).toMatchObject({
      pret: '',
      texte: expect.stringContaining('se note au tour') as string,
    });
  }
  expect(dire('Dépense 5000 eau', tontine)).toMatchObject({ pret: '5000 Eau 2026-03-10' });
});

it.each([
  [['Awa a payé janvier', 'Awa Fall'], 'Awa Fall Janvier 5000 Espèces'],
  [['Awa a payé janvier par wave', '104'], 'Awa Fall Janvier 5000 Wave'],
  [['Awa a payé janvier', 'Awa Diop (mat. 12)'], 'Awa Diop Janvier 5000 Espèces'],
  [['Enregistrer une cotisation', 'Awa Fall, janvier, 5000'], 'Awa Fall Janvier 5000 Espèces'],
  [['Enregistrer une cotisation', 'Awa', '104'], 'Awa Fall Janvier 5000 Espèces'],
  [['Oumou a payé 4000', 'février'], 'Oumou Badji Février 4000 Espèces'],
  [['Dépense 5000', 'transport'], '5000 Transport 2026-03-10'],
  [['Dépense transport hier', '5000'], '5000 Transport 2026-03-09'],
  [['Awa a payé janvier', 'non, rien'], ''],
  [['Awa a payé janvier', 'Modou a payé janvier'], "Modou N'Diaye Janvier 5000 Espèces"],
  // Rien n'était demandé.
  [['Qui est en retard ?', 'Awa Fall'], ''],
])('%j : la réponse complète la demande', (phrases, pret) => {
  const historique: TourTuvo[] = [];
  let dernier = '';
  for (const phrase of phrases) {
    const reponse = dire(phrase, {}, historique);
    historique.push({ role: 'user', texte: phrase }, { role: 'assistant', texte: reponse.texte });
    dernier = reponse.pret;
  }
  expect(dernier).toBe(pret);
});
