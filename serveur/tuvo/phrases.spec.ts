// Ce que disent les gens, et ce qui doit être prêt à enregistrer : ce qu'ils ont dit, ou rien.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import { MOIS } from '../../commun/regles/mois/mois.ts';
import type { TourTuvo } from '../../commun/regles/tuvo/actions.ts';
import type { Appelant } from '../appelant.ts';
import type { Appel } from '../fonction.ts';
import { HorlogeReglable } from '../horloge.ts';
import { Magasin } from '../magasin.ts';
import { Assistant } from './assistant.ts';

/**
 * Each record serves a case below. The two Awas make a bare first name ambiguous, the apostrophe
 * in N'Diaye is dropped by `mots` so that « ndiaye » matches too, « 015 » is read as « 15 », and
 * Binta, inactive, must not be found. Order matters: the tests for a simple member take Oumou by
 * her position, `MEMBRES[2]`.
 */
const MEMBRES: Partial<Membre>[] = [
  { id: 'awa-diop', prenom: 'Awa', nom: 'Diop', matricule: '12', montant: 5000 },
  { id: 'awa-fall', prenom: 'Awa', nom: 'Fall', matricule: '104', montant: 5000 },
  { id: 'oumou', prenom: 'Oumou', nom: 'Badji', matricule: '7', montant: 3000 },
  { id: 'modou', prenom: 'Modou', nom: "N'Diaye", matricule: '015', montant: 5000 },
  { id: 'partie', prenom: 'Binta', nom: 'Sow', matricule: '9', montant: 5000, actif: false },
];

/**
 * What a test may change in the setting `dire` builds. A field left out keeps the default: an
 * ordinary group, a treasurer asking, no earlier message, 10 March 2026.
 */
interface Cas {
  /**
   * Spread over the default group one level deep: a nested object such as `paiementEnLigne` would
   * replace the default whole, not merge with it.
   */
  groupe?: object;
  historique?: TourTuvo[];
  /**
   * Spread over the treasurer, so a right that is not switched off here stays on: a simple member
   * needs both `gere` and `voitTout` set to false.
   */
  qui?: Partial<Appelant>;
  /**
   * A bare day, `YYYY-MM-DD`; `dire` adds the hour itself.
   */
  le?: string;
  /** D'autres fiches du groupe. */
  fiches?: Record<string, object[]>;
}

/** Le 10 mars 2026, un mardi. Oumou a payé janvier. */
function dire(
  phrase: string,
  { groupe, historique, qui, le = '2026-03-10', fiches = {} }: Cas = {},
): { texte: string; pret: string } {
  // Ten o'clock UTC falls on the same calendar day from UTC-10 to UTC+13. `retirerJour` counts
  // from the local date, so « hier » gives 2026-03-09 on machines anywhere in that range.
  const horloge = new HorlogeReglable(`${le}T10:00:00Z`);
  // A new store for each call: what one phrase prepares is never there for the next. A
  // conversation exists only through `historique`.
  const magasin = new Magasin(':memory:', horloge);
  // `groupeId` comes before the spread, so a record could name another group; none does here, and
  // all of them belong to « g ».
  const poser = (collection: string, id: string, data: object) =>
    magasin.ecrire([{ collection, id, type: 'set', data: { groupeId: 'g', ...data } }]);
  // The card price of 1000 decides two kinds of row: « Modou a payé sa carte » prepares 1000,
  // while 5000 « pour sa carte » is refused with what it costs.
  poser('groupes', 'g', {
    type: 'dahira',
    prixCarte: 1000,
    paiementEnLigne: { wave: { lien: 'w' } },
    ...groupe,
  });
  // The id is the key in the store, not a field of the record, so it is taken out before the rest
  // is written.
  for (const { id = '', ...m } of MEMBRES) {
    // Blank phone first, then the member, then the number for Oumou alone; for the others `false`
    // is spread, which adds nothing. `TEL` is declared further down, which works because `dire`
    // only runs once the whole module has loaded.
    poser('members', id, { tel: '', indicatif: '221', ...m, ...(id === 'oumou' && TEL) });
  }
  // With January paid at 3000, Oumou's next open month is February. The same payment explains the
  // 3 000 FCFA in the group's caisse and the refusal of a second January.
  const janvier = { membreId: 'oumou', mois: 'Janvier', date: '2026-01-05', montant: 3000 };
  poser('cotisations', 'c', janvier);
  // Ids follow the position in each list: x0, x1, and so on. They never meet the base ids, so
  // these records add to the defaults instead of replacing them. The administrator test counts on
  // x0 for its caller.
  for (const [collection, liste] of Object.entries(fiches))
    liste.forEach((fiche, i) => poser(collection, `x${i}`, fiche));
  // By default the caller manages the group and sees everyone, with an empty record of their own.
  // Tests about privacy must replace this.
  const tresorier = { uid: 't', gere: true, voitTout: true, fiche: {} };
  // Only the store and the clock are supplied, and the double cast silences the compiler: an
  // Assistant that began to read another field of `Appel` would find undefined here, with no type
  // error.
  const { texte, propositions = [] } = new Assistant(
    { magasin, horloge } as unknown as Appel,
    { ...tresorier, ...qui } as Appelant,
    'g',
  ).repondre(phrase, historique);
  // Several proposals would come out joined by a comma, so an exact comparison also proves that
  // there is just one. With no proposal the join gives an empty string.
  return { texte, pret: propositions.map((p) => resumer(p as Record<string, unknown>)).join() };
}
/**
 * Written in groups on purpose. `deplier` turns it into 700000011, one word of nine digits, long
 * enough for `membresNommes` to compare with the end of a phone number. Unjoined, « 70 000 00 11 3
 * 000 F » could not be told from a series of amounts.
 */
const TEL = { tel: '70 000 00 11' };

/**
 * One line per proposal, so that the tables stay readable. Without a month it is a card. The total
 * wins over the monthly amount when there is one: two months at 3000 show 6000.
 */
const resumer = (p: Record<string, unknown>) =>
  p['type'] === 'depense'
    ? `${String(p['montant'])} ${String(p['motif'])} ${String(p['date'])}`
    : [p['nom'], p['mois'] ?? 'carte', p['total'] ?? p['montant'], p['mode']].join(' ');

// Each row gives a phrase and the exact proposal expected on 10 March. For « Dépense de 15 000
// avant-hier », the amount is read as 15000 and the day becomes 2026-03-08; « avant-hier » is
// tried before « hier », which would otherwise match inside it. In « 25000 gamou 2026 », 2026 is
// within a year of today, so it is not a second amount and stays in the motif.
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
  ['Oumou a payé février 2000', 'Oumou Badji Février 2000 Espèces'],
  ["J'ai reçu 3000 de Oumou pour février", 'Oumou Badji Février 3000 Espèces'],
  ['On vient de recevoir 3000 de Oumou pour février', 'Oumou Badji Février 3000 Espèces'],
  ['Awa Fall 5000 janvier wave', 'Awa Fall Janvier 5000 Wave'],
  ['enregistre 5000 pour Awa Diop', 'Awa Diop Janvier 5000 Espèces'],
  ['Oumou paie février', 'Oumou Badji Février 3000 Espèces'],
  ['Salam nanga def, Oumou a déjà payé février', 'Oumou Badji Février 3000 Espèces'],
  ['Note que j’ai reçu 3000 de Oumou pour février', 'Oumou Badji Février 3000 Espèces'],
  ['La cotisation de février de Oumou est payée', 'Oumou Badji Février 3000 Espèces'],
  ['ok Adja Oumou Badji a payé février', 'Oumou Badji Février 3000 Espèces'],
  [
    'Asalam maleykoum, j ai recu la cotisation de Oumou pour février',
    'Oumou Badji Février 3000 Espèces',
  ],
  ['Bjr Oumou a regler son mois de fevrier 3000f wave', 'Oumou Badji Février 3000 Wave'],
  ['Oumou a donné sa part de février', 'Oumou Badji Février 3000 Espèces'],
  ["Oumou vient de m'envoyer 3000 par wave pour février", 'Oumou Badji Février 3000 Wave'],
  ["Oumou vient de m'envoyer sa part de février", 'Oumou Badji Février 3000 Espèces'],
  ['Enregistre la cotisation de Oumou à 3000 pour février', 'Oumou Badji Février 3000 Espèces'],
  ['Oumou 3000 pr. février', 'Oumou Badji Février 3000 Espèces'],
  ['Note la carte de Oumou à 1000 F', 'Oumou Badji carte 1000 Espèces'],
  ['Oumou 70 000 00 11 3 000 F février', 'Oumou Badji Février 3000 Espèces'],
  [
    'Modou a payé sept mois',
    "Modou N'Diaye Janvier,Février,Mars,Avril,Mai,Juin,Juillet 35000 Espèces",
  ],
  // Dépenses
  ["J'ai dépensé 5000 hier pour le transport", '5000 Transport 2026-03-09'],
  ['Dépense de 15 000 avant-hier, location de la sono', '15000 Location de la sono 2026-03-08'],
  ['Dépense 12 000 F le 5 mars pour l’eau', '12000 Eau 2026-03-05'],
  ['Achat de 3 chaises 45 000', '45000 Achat de 3 chaises 2026-03-10'],
  ['Dépense 25000 gamou 2026', '25000 Gamou 2026 2026-03-10'],
  ['dépense 150 mil pour le mouton', '150000 Mouton 2026-03-10'],
  ['Dépense 30000 mil et maïs', '30000 Mil et maïs 2026-03-10'],
  ['dépense 5000 transport 05-03-2026', '5000 Transport 2026-03-05'],
  ['Achat de 10 chaises pour 25000 en tout', '25000 Achat de 10 chaises 2026-03-10'],
  ["J'ai payé le transport 5000", '5000 Transport 2026-03-10'],
  ['on a payé 15000 pour la salle', '15000 Salle 2026-03-10'],
  [
    'Bonjour, payé la facture d’électricité 12 500 hier, merci',
    "12500 Facture d'électricité 2026-03-09",
  ],
  ['Peux-tu noter une dépense de 5000 pour l’eau ?', '5000 Eau 2026-03-10'],
  ['dépense du jour : transport 7500', '7500 Transport 2026-03-10'],
  ['jai paye le taxi 2500', '2500 Taxi 2026-03-10'],
  ['dépense 14500 électricité', '14500 Électricité 2026-03-10'],
  ['achat de 10 chaises pour un montant de 25000', '25000 Achat de 10 chaises 2026-03-10'],
  ['dépense 14500 préau', '14500 Préau 2026-03-10'],
  ['dépense 5000 loyer nov', '5000 Loyer nov 2026-03-10'],
  ['hier on a dépensé 12 000 F pour le repas des talibés', '12000 Repas des talibés 2026-03-09'],
])('« %s » prépare %s', (phrase, pret) => {
  // Only the proposal is compared; the wording of the reply may change without touching this
  // table.
  expect(dire(phrase)).toMatchObject({ pret });
});

// Phrases that must leave nothing to record, each with a piece of the reply. « Le 15 mars » said
// on the 10th is still to come; moved back to 2025 it is 360 days old, beyond the 183 allowed, so
// the day is refused. « Le 31 février » rolls over to 3 March, and the change of month gives it
// away. « 150,000 » is refused for its comma between digits.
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
  // Un motif est un nom, pas une phrase, ni un second prix, ni un jour
  ['la dépense de 35000 est en double', 'croix rouge'],
  ["la dépense du transport c'était 6000", 'croix rouge'],
  ['les dépenses de mars font 70000', 'croix rouge'],
  ['achat de 10 chaises 2500 la chaise', 'payée en tout'],
  ['dépense ciment 4500 le sac', 'payée en tout'],
  ['achat de 10 sacs de ciment de 4500', 'payée en tout'],
  ["J'ai acheté des chaises à 2500", 'payée en tout'],
  ['dépense 400 x 12 chaises', 'payée en tout'],
  ['dépense 5000 transport ce weekend', 'jour'],
  ['dépense 5000 / jour transport', 'payée en tout'],
  ['dépense 5000 transport tu peux noter', 'payée en tout'],
  ['J’ai déjà noté la dépense de 5000 transport', 'croix rouge'],
  ['dépense 5000 transport validée', 'bouton « + »'],
  ['Dépense cinq mille transport', 'en chiffres'],
  // Payé : quoi, et par qui ?
  ['J’ai payé transport 5000', 'Est-ce une dépense'],
  ['J’ai payé la cotisation 5000', 'qui a payé'],
  ['Nous avons payé février', 'qui a payé'],
  ['J’ai payé le tour de mars 5000', 'Est-ce une dépense'],
  ['Dépense 5000 Modou', 'est un membre'],
  ['Dépense 5000 prêt à Modou', 'payée en tout'],
  ['Oumou a reçu sa part de février', ''],
  ['Oumou a donné une part de février', ''],
  ['Paye la salle 15000', ''],
  ['Aujourd’hui, achète du pain 3000', 'payée en tout'],
  ['Oumou paie 3000 par mois', 'dans sa fiche'],
  ['Mets Oumou à 3000', 'dans sa fiche'],
  ['Oumou a payé trois mille pour février', 'en chiffres'],
  ['Oumou a payé 3000 pour février et mars', 'chaque mois ?'],
  ['Oumou 3000 février déjà noté', ''],
  ['J’ai reçu 3000 de Oumou', 'quels mois'],
  ['J’ai reçu 3000 pour Oumou février', ''],
  ['Oumou a reçu 3000 pour février', ''],
  ['Mme Badji a payé février', 'Qui donc ? Oumou Badji'],
  ['M. Badji a payé février', 'Qui donc ? Oumou Badji'],
  ['Oumou 3000 février chaque mois', 'dans sa fiche'],
  ['Dépense 5000 transport à vérifier', 'payée en tout'],
  ['Dépense 5000 transport l’heure', 'payée en tout'],
  ['Modou a payé janvier 2024', ''],
  ['Modou a payé mar', 'Une personne à la fois'],
  ['Oumou 70 000 00 11 a payé février, 76 555 44 33', ''],
  ['Modou a payé sept', 'Une personne à la fois'],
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
  // Ni mois, ni somme
  ['Oumou a payé', 'quels mois'],
  ['Ajoute Oumou Badji', 'quels mois'],
  // Une sortie du groupe, ou l'argent d'un membre
  ['Sortie à Popenguine 5000', 'Est-ce une dépense'],
  ['Achat carte de membre Modou 1000', 'payée en tout'],
  ['Dépense du mois électricité 5000', 'payée en tout'],
  ['Dépense habituelle 5000', 'payée en tout'],
  ['Achat de riz reporté, 20000', 'payée en tout'],
  ['Dépense 5000 transport contesté', 'payée en tout'],
  ['On a acheté 100 chaises', 'payée en tout'],
  ['Dépenses totales transport 50000', 'payée en tout'],
  // Rien à enlever
  ['Comment supprimer un membre ?', 'Je ne sais pas'],
  ['La facture d’eau de 8000 n’est pas encore payée', 'Je ne sais pas'],
])('« %s » ne prépare rien', (phrase, dit) => {
  const { texte, pret } = dire(phrase);
  expect(pret).toBe('');
  // The reply is searched as it stands, without `enClair`: a fragment containing a formatted
  // amount would have to use the very same kind of space.
  expect(texte).toContain(dit);
});

// `deplier` drops the accent and the dot, then takes the first month that starts with what is
// left: « févr. » becomes « fevr », hence Février. « mar » and « sept » are missing because they
// are not taken as months; two rows of the table above hold them to that.
it.each([
  ['jan', 'Janvier'],
  ['janv.', 'Janvier'],
  ['fev', 'Février'],
  ['févr.', 'Février'],
  ['avr', 'Avril'],
  ['juil.', 'Juillet'],
  ['aoû', 'Août'],
  ['sep', 'Septembre'],
  ['oct', 'Octobre'],
  ['nov', 'Novembre'],
  ['Déc.', 'Décembre'],
])('« %s » : %s, payé ou demandé', (court, mois) => {
  // Modou has no payment on file, so none of these months is already settled for him, and one
  // month at his rate is always 5000.
  const { pret } = dire(`Modou a payé ${court} par wave`, { groupe: { moisLibres: true } });
  expect(pret).toBe(`Modou N'Diaye ${mois} 5000 Wave`);
  // The same short form must also be understood in a question, where the reply writes the month in
  // lower case.
  expect(dire(`Qui a payé ${court} ?`).texte).toContain(`payé ${mois.toLowerCase()}`);
});

// Contributions in a tontine belong to a round, so a payment gets a pointer to it and no proposal,
// whether the phrase gives a month, an amount or « donné ». Expenses go on as in other groups.
it('dans une tontine, renvoie au tour ; une dépense s’y prépare', () => {
  const tontine = { type: 'tontine' };
  for (const phrase of ['Modou a payé 5000', 'Modou a payé janvier', 'Modou a donné 5000']) {
    expect(dire(phrase, { groupe: tontine })).toMatchObject({
      pret: '',
      texte: expect.stringContaining('se note au tour') as string,
    });
  }
  expect(dire('Dépense 5000 eau', { groupe: tontine })).toMatchObject({
    pret: '5000 Eau 2026-03-10',
  });
  // Without the word « dépense », the phrase gets advice on how to word one.
  expect(dire('5000 loyer nov', { groupe: tontine }).texte).toContain('Pour une dépense : ');
});

// Each row is a conversation, and only the last reply is judged. An answer may fill a gap (« 104 »
// says which Awa), correct an amount (« 1500 » for two months gives 3000), drop the request («
// laisse tomber ») or start another one.
it.each([
  [['Awa a payé janvier', 'Awa Fall'], 'Awa Fall Janvier 5000 Espèces'],
  [['Awa a payé janvier par wave', '104'], 'Awa Fall Janvier 5000 Wave'],
  [['Awa a payé janvier', 'Awa Diop (mat. 12)'], 'Awa Diop Janvier 5000 Espèces'],
  [['Enregistrer une cotisation', 'Awa Fall, janvier, 5000'], 'Awa Fall Janvier 5000 Espèces'],
  [['Enregistrer une cotisation', 'Awa', '104', 'janvier'], 'Awa Fall Janvier 5000 Espèces'],
  [['Oumou a payé 4000', 'février'], 'Oumou Badji Février 4000 Espèces'],
  [['Dépense 5000', 'transport'], '5000 Transport 2026-03-10'],
  [['Dépense transport hier', '5000'], '5000 Transport 2026-03-09'],
  [['Dépense 5000', 'transport hier'], '5000 Transport 2026-03-09'],
  [['Oumou a payé 3000 pour février et mars', '1500'], 'Oumou Badji Février,Mars 3000 Espèces'],
  [['Awa a payé janvier', 'non, rien'], ''],
  [['Dépense 5000', 'merci'], ''],
  [['Dépense 5000', 'ok'], ''],
  [['Dépense 5000', 'laisse tomber'], ''],
  [['Comment ajouter une dépense ?', 'Oumou 3000 février'], 'Oumou Badji Février 3000 Espèces'],
  [['Awa a payé janvier par wave', 'Awa Fall 5000 janvier'], 'Awa Fall Janvier 5000 Wave'],
  [['J’ai reçu 3000 de Oumou', 'février'], 'Oumou Badji Février 3000 Espèces'],
  [['Oumou a payé', 'février'], 'Oumou Badji Février 3000 Espèces'],
  [['Awa a payé janvier', 'Fall'], 'Awa Fall Janvier 5000 Espèces'],
  [['Dépense 5000', 'c’est pour le taxi'], '5000 Taxi 2026-03-10'],
  [['Awa a payé janvier', 'Modou a payé janvier'], "Modou N'Diaye Janvier 5000 Espèces"],
  // Rien n'était demandé.
  [['Qui est en retard ?', 'Awa Fall'], ''],
])('%j : la réponse complète la demande', (phrases, pret) => {
  const historique: TourTuvo[] = [];
  let dernier = '';
  for (const phrase of phrases) {
    // The history is passed before the current phrase is added to it: the assistant must see only
    // what came earlier.
    const reponse = dire(phrase, { historique });
    // The assistant's real reply is kept, not one written by hand, so the next phrase is read
    // against what was truly asked.
    historique.push({ role: 'user', texte: phrase }, { role: 'assistant', texte: reponse.texte });
    dernier = reponse.pret;
  }
  expect(dernier).toBe(pret);
});

/**
 * On 10 March, at 3000 a month with January paid, February and March remain: 2 × 3000 = 6000.
 */
const OUMOU = 'Oumou Badji doit février et mars : 6 000 FCFA. Déjà payé : janvier (3 000 FCFA).';

// Whole replies are compared here. The late members come in order of matricule, 7, 12, 15 and 104,
// and Binta, inactive, is not counted. « Novembre », asked in March 2026, is that of 2025.
it.each([
  ['on a combien en caisse', 'La caisse du groupe a 3 000 FCFA.'],
  ['il reste combien', 'La caisse du groupe a 3 000 FCFA.'],
  ['donne-moi le solde de la caisse', 'La caisse du groupe a 3 000 FCFA.'],
  ['qui a payé', 'Personne n’a encore payé mars.'],
  ['Tuvo, qui est à jour ?', 'Personne n’est à jour.'],
  ['qui ne doit plus rien', 'Personne n’est à jour.'],
  [
    "Qui me doit de l'argent ?",
    "4 membres en retard : Oumou Badji, Awa Diop, Modou N'Diaye et Awa Fall.",
  ],
  [
    "Qui n'est pas à jour ?",
    "4 membres en retard : Oumou Badji, Awa Diop, Modou N'Diaye et Awa Fall.",
  ],
  ['Qui a déjà payé janvier ?', '1 membre a payé janvier : Oumou Badji.'],
  [
    "Qui n'a pas payé janvier ?",
    "3 membres n’ont pas payé janvier : Awa Diop, Modou N'Diaye et Awa Fall.",
  ],
  [
    "liste des gens qui n'ont pas payé",
    "4 membres en retard : Oumou Badji, Awa Diop, Modou N'Diaye et Awa Fall.",
  ],
  ["Oumou n'a pas payé février", 'Oumou Badji n’a pas payé février. Je n’ai rien préparé.'],
  ['Oumou est à jour ?', OUMOU],
  ['combien doit Oumou', OUMOU],
  ['Oumou a payé ?', OUMOU],
  ['Oumou a payé ou pas', OUMOU],
  ['combien Oumou a payé cette année', OUMOU],
  ['total des cotisations de janvier', 'Les cotisations de janvier 2026 font 3 000 FCFA.'],
  ['Total de la cotisation de janvier ?', 'Les cotisations de janvier 2026 font 3 000 FCFA.'],
  ['montre-moi les dépenses de novembre', 'Les dépenses de novembre 2025 font 0 FCFA.'],
  ['on a dépensé combien en novembre', 'Les dépenses de novembre 2025 font 0 FCFA.'],
  ['Dis-moi si Oumou a payé janvier', 'Oumou Badji a payé janvier.'],
  ['Hawa est à jour ?', 'Je ne trouve pas « Hawa » parmi les membres du groupe.'],
])('« %s » : %s', (phrase, texte) => {
  expect(enClair(dire(phrase).texte)).toBe(texte);
});
/**
 * `\s` also covers non-breaking spaces, so the expected amounts can be typed with ordinary ones.
 */
const enClair = (texte: string) => texte.replace(/\s/g, ' ');

/**
 * An earlier exchange made by hand, without running the assistant. Its reply need not agree with
 * the records: further down, Modou is said to be up to date although he has paid nothing.
 */
const apres = (phrase: string, texte: string): TourTuvo[] => [
  { role: 'user', texte: phrase },
  { role: 'assistant', texte },
];

// Close to questions that do have an answer: « Qui a payé » is one, « Qui a payé sa carte » is
// not. A reply about contributions would be a wrong answer here, so the assistant must admit it
// does not know.
it.each([
  'Qui n’a pas payé la ziarra ?',
  'Qui est en retard sur son prêt ?',
  'Qui a payé sa carte ?',
  'C’est combien la cotisation ?',
  'Le montant de la cotisation ?',
  'Combien on nous doit ?',
  'Il reste combien à payer ?',
])('« %s » : ce n’est pas demander les cotisations', (phrase) =>
  expect(dire(phrase).texte).toContain('Je ne sais pas'),
);

it('« Et Oumou ? » répète la question d’avant', () => {
  const historique = apres('Modou est à jour ?', 'Modou N’Diaye est à jour.');
  expect(enClair(dire('Et Oumou ?', { historique }).texte)).toBe(OUMOU);
});

// Name and matricule cannot tell these three apart; the phone number is all that is left, and the
// third has none.
describe('deux membres du même nom, sans matricule', () => {
  const fanta = { prenom: 'Fanta', nom: 'Sy', montant: 1000 };
  // The second number has the shape of a local one once its code is set aside. `NUMERO_D_ICI`
  // refuses to start after « +41 », so the whole is joined as 41791234567 and the code is not
  // lost.
  const members = [
    { ...fanta, tel: '77 123 45 67' },
    // Groupé comme un numéro d'ici.
    { ...fanta, tel: '79 123 45 67', indicatif: '41' },
    fanta,
  ];
  const cas = { fiches: { members } };

  it('se distinguent par leur numéro', () => {
    expect(enClair(dire('Fanta a payé janvier', cas).texte)).toBe(
      'Qui donc ? Fanta Sy (77 123 45 67), Fanta Sy (+41 79 123 45 67) et Fanta Sy. ' +
        'Dites son nom entier, son matricule ou son numéro.',
    );
  });

  // Each string is a reply a person might type or copy from the list just shown: the bare number,
  // the label with its brackets, the number after « le », or the foreign one with its code. The
  // last row asks the question again in full.
  it.each([
    ...['77 123 45 67', 'Fanta Sy (77 123 45 67)', 'le 77 123 45 67', '+41 79 123 45 67'],
    'Fanta Sy 77 123 45 67 est à jour ?',
  ])('après « est à jour ? », « %s » suffit', (reponse) => {
    const { texte } = dire('Fanta est à jour ?', cas);
    const historique = apres('Fanta est à jour ?', texte);
    // Anchored at the start, so another « Qui donc ? » would fail.
    expect(dire(reponse, { ...cas, historique }).texte).toMatch(/^Fanta Sy doit janvier/);
  });

  // The number goes into the name on the proposal; otherwise the person confirming could not see
  // which Fanta is about to be credited.
  it('la saisie préparée dit laquelle', () => {
    const { pret } = dire('77 123 45 67 a payé janvier', cas);
    expect(enClair(pret)).toBe('Fanta Sy · 77 123 45 67 Janvier 1000 Espèces');
  });
});

// `deplier` asks whether a member bears the short word before turning it into a month. « jan » is
// Jan's name and stays; nobody is called « janv », so it becomes Janvier.
it('là où quelqu’un s’appelle Jan, « jan » est son nom ; « janv » reste un mois', () => {
  const jan = { prenom: 'Jan', nom: 'Mendy', matricule: '30', montant: 1000 };
  const cas = { fiches: { members: [jan] } };
  for (const phrase of [
    'Jan a payé janvier',
    'Jan Mendy 1000 janv',
    'J’ai reçu 1000 de Jan pour janv.',
  ])
    expect(dire(phrase, cas).pret).toBe('Jan Mendy Janvier 1000 Espèces');
  expect(dire('Jan est à jour ?', cas).texte).toMatch(/^Jan Mendy doit janvier/);
  // Un membre qui ne voit pas les autres n'apprend pas qu'il y a un Jan.
  const qui = { gere: false, voitTout: false };
  // The same question is asked with Jan in the group and without; text and proposal must be
  // identical, or the difference would reveal the name.
  expect(dire('Jan a payé ?', { ...cas, qui })).toEqual(dire('Jan a payé ?', { qui }));
});

// After a bare « Dépense », the reply may complete it or turn out to be a contribution. In « loyer
// nov » the short form stays as typed: `estUnMotif` would refuse « loyer novembre », where a month
// follows a noun without « de ».
it.each([
  ['5000 loyer nov', '5000 Loyer nov 2026-03-10'],
  ['Modou 5000 jan', "Modou N'Diaye Janvier 5000 Espèces"],
])('à « Dites-moi le montant et le motif », « %s » prépare %s', (reponse, pret) => {
  const historique = apres('Dépense', dire('Dépense').texte);
  expect(dire(reponse, { historique }).pret).toBe(pret);
});

// `membreDit` tries the phrase whole, then without the greeting, then without the title. « sokhna
// diop » is found at the second reading, and the first name was said, so it is certain. Removing «
// Sokhna » as a title straight away would leave « diop », which Awa Diop bears too.
it('après un salut, un prénom qui est aussi un titre reste un prénom', () => {
  const members = [{ prenom: 'Sokhna', nom: 'Diop', matricule: '20', montant: 1000 }];
  const { pret } = dire('Salam Sokhna Diop a payé janvier', { fiches: { members } });
  expect(pret).toBe('Sokhna Diop Janvier 1000 Espèces');
});

// Cash is an assumption when the phrase names no means of payment, so the reply has to say it.
// With « par wave » nothing was assumed, and the sentence ends at the month.
it('dit que l’argent est compté en espèces quand la phrase ne dit pas comment', () => {
  expect(dire('Oumou a payé février').texte).toContain('pour février, payée en espèces');
  expect(dire('Oumou a payé février par wave').texte).toContain('pour février. Vérifiez');
});

/** Deux tours ; Awa Diop a versé sa part de mars, Oumou 1 000. */
const TONTINE = {
  nom: 'Natt',
  source: 'tontine',
  debut: '2026-03',
  montant: 5000,
  participants: ['awa-diop', 'oumou'],
  montants: { 'awa-diop': 5000, oumou: 5000 },
  noms: { 'awa-diop': 'Awa Diop', oumou: 'Oumou Badji' },
  tours: [
    {
      mois: '2026-03',
      versements: [
        { id: 'a', membreId: 'awa-diop', montant: 5000, date: '2026-03-02' },
        { id: 'b', membreId: 'oumou', montant: 1000, date: '2026-03-02' },
      ],
    },
    { mois: '2026-04' },
  ],
};
const DANS_LA_TONTINE: Cas = { groupe: { type: 'tontine' }, fiches: { tontines: [TONTINE] } };
/**
 * Oumou's share of the March round is 5000 and she has paid 1000, which leaves 4000. The ordinary
 * spaces suit `enClair`.
 */
const RESTE = '4 000 FCFA pour le tour de mars 2026 de « Natt » (en retard).';

// A part payment does not count as paid: only Awa Diop, who gave her full 5000, appears under «
// qui a payé ».
it.each([
  ['combien doit Oumou', `Oumou Badji doit ${RESTE}`],
  ["Oumou n'a pas payé", `Oumou Badji doit ${RESTE}`],
  ['Awa Diop est à jour ?', 'Awa Diop est à jour.'],
  ['qui a payé', '1 membre a payé le tour de mars 2026 de « Natt » : Awa Diop.'],
])('dans une tontine, « %s » : %s', (phrase, texte) => {
  expect(enClair(dire(phrase, DANS_LA_TONTINE).texte)).toBe(texte);
});

/** Ce qu'il faut savoir d'un autre pour le lui dire : son compte ne le lit nulle part. */
describe('à un simple membre', () => {
  // The uid is Oumou's member id, and both rights are off.
  const soi = { uid: 'oumou', gere: false, voitTout: false };
  // Elle paie pour Modou.
  const fiche = { ...MEMBRES[2], lies: ['modou'] };
  // A real name, a misspelt one (« Awa Fol »), her own, that of Modou for whom she pays, and
  // questions about everybody: all must get the same reply, since a difference would tell her
  // something about another member.
  const questions = [
    ...['Awa Fall est à jour ?', 'combien doit Awa Fall', "Awa Fall n'a pas payé janvier"],
    ...['Awa Fall a payé janvier ?', 'Awa Fall a payé sa carte ?', 'Awa Fol est à jour ?'],
    ...['Modou est à jour ?', 'Oumou Badji doit combien ?', 'qui a payé', 'Qui est en retard ?'],
    ...[
      'Dis-moi si Awa Diop a payé',
      "liste des gens qui n'ont pas payé février",
      'Qui est à jour ?',
    ],
  ];
  it.each([
    {
      ou: 'une dahira',
      cas: {},
      du: 'février et mars : 6 000 FCFA. Déjà payé : janvier (3 000 FCFA).',
    },
    { ou: 'une tontine', cas: DANS_LA_TONTINE, du: RESTE },
  ])('dans $ou, Tuvo ne parle que de lui, quel que soit le nom', ({ cas, du }) => {
    const qui = { ...soi, fiche } as Partial<Appelant>;
    const dire1 = (phrase: string) => enClair(dire(phrase, { ...cas, qui }).texte);
    // Her own question gets the plain answer, without the sentence about other members.
    expect(dire1('combien je dois')).toBe(`Il vous reste à payer ${du}`);
    // A follow-up could slip past the rule by repeating a permitted question for someone else, so
    // it is tested as well.
    const historique = apres('combien je dois', 'Vous êtes à jour. Merci !');
    const ensuite = dire('Et Awa Fall ?', { ...cas, qui, historique }).texte;
    // The set keeps one copy of each distinct reply. Comparing it with a list of one proves that
    // the thirteen questions and the follow-up are answered word for word alike.
    const reponses = new Set([...questions.map(dire1), enClair(ensuite)]);
    expect([...reponses]).toEqual([
      `Il vous reste à payer ${du} Des autres membres, je ne parle qu’aux responsables du groupe.`,
    ]);
  });
});

// The amount set for this group, 2000, wins over the general 9000: January to March make 3 × 2000
// = 6000. The uid x0 is the id `dire` gives to the first record of `admins`.
it('à un administrateur de plusieurs groupes, compte ce qu’il paie dans celui-ci', () => {
  const chef = { clientUid: 'client', prenom: 'Fatou', montant: 9000, montants: { g: 2000 } };
  const cas: Cas = {
    groupe: { clientUid: 'client' },
    fiches: { admins: [chef] },
    qui: { uid: 'x0', fiche: chef },
  };
  expect(enClair(dire('combien je dois', cas).texte)).toBe(
    'Il vous reste à payer janvier, février et mars : 6 000 FCFA.',
  );
});

it('dans un espace personnel, dit comment noter, et ne réclame aucune cotisation', () => {
  const perso: Cas = { groupe: { type: 'personnel' } };
  // Serves as the reference: an expense, a bare « Taxi 1500 » and money received must all get
  // exactly this help, with nothing prepared.
  const aide = dire('Comment ajouter une dépense ?', perso);
  expect(aide.texte).toContain('touchez « Dépense »');
  for (const phrase of ["J'ai dépensé 1500 pour le taxi", 'Taxi 1500', "J'ai reçu 50000"])
    expect(dire(phrase, perso)).toEqual(aide);
  // Nobody owes a contribution in a personal space, so these questions, valid in a group, get no
  // figure.
  for (const phrase of ['combien je dois', 'Suis-je à jour ?', 'Qui est en retard ?'])
    expect(dire(phrase, perso).texte).toContain('Je ne sais pas');
});

it('en décembre, dit que janvier n’est pas encore ouvert', () => {
  // February to December for Oumou. The index starts again at 0 after the slice, so `i + 2` gives
  // the month: février is 02, décembre 12. January comes from `dire` itself, which completes the
  // year.
  const mois = [...MOIS].slice(1).map((m, i) => ({
    membreId: 'oumou',
    mois: m,
    date: `2026-${String(i + 2).padStart(2, '0')}-03`,
    montant: 3000,
  }));
  const le = '2026-12-20';
  const ferme = 'Janvier 2027 n’est pas encore ouvert : il se note à partir du 01/01/2027.';
  const regle = { le, fiches: { cotisations: mois } };
  // With 2026 fully paid, « janvier » can only mean the next one, and the reply is the same
  // whether or not the year is said.
  for (const phrase of ['Oumou a payé janvier', 'Oumou a payé janvier 2027'])
    expect(dire(phrase, regle)).toEqual({ texte: ferme, pret: '' });
  // Décembre reste à payer : l'application prend les deux années.
  const sansDecembre = { le, fiches: { cotisations: mois.slice(0, -1) } };
  // With December open, a bare « janvier » is no longer enough and the reply asks for the year.
  // Once « janvier 2027 » is said, the payment is prepared.
  expect(dire('Oumou a payé janvier', sansDecembre).texte).toContain('dites « janvier 2027 »');
  expect(dire('Oumou a payé janvier 2027', sansDecembre).pret).toContain('Janvier 3000');
});

it('payer un événement du groupe n’est pas une dépense, sauf à le dire', () => {
  // The event carries its year while the phrases say only « gamou »: the match must not depend on
  // it.
  const gamou = { fiches: { evenements: [{ nom: 'Gamou 2026' }] } };
  expect(dire('J’ai payé le gamou 5000', gamou)).toMatchObject({
    pret: '',
    texte: expect.stringContaining('est un événement du groupe') as string,
  });
  // The word « Dépense » settles the doubt. In the next case the hall is what was paid for, and
  // the event only says which hall, so an expense is prepared there too.
  expect(dire('Dépense 5000 gamou', gamou).pret).toBe('5000 Gamou 2026-03-10');
  expect(dire('J’ai payé la salle du gamou 5000', gamou).pret).toContain('Salle du gamou');
});
