/*
 * Follows the member panel from typing to the server: what each field writes, what it refuses, and
 * what happens when another person changes the same record or the network fails. Cases open a
 * panel with `FicheOuverte`, act on real fields and buttons, then compare the list of writes the
 * fake server received. Comparing the whole list also proves that nothing more was sent. Saving is
 * asynchronous, so a case first waits for the panel's state, a message or the closing before it
 * reads the result.
 */
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { AvisCourant } from '@commun/kit/avis';
import type { Role } from '@commun/regles/enregistrements';
import { FicheOuverte } from './essais/fiche-ouverte';

const modou = { id: 'm1', prenom: 'Modou', nom: 'Ndiaye', matricule: '7', montant: 2000 };
/**
 * The state text begins with ✓ once saving is done. It may still show the mark of an earlier save,
 * so cases that expect several writes also wait for their number.
 */
const enregistre = (fiche: FicheOuverte) => vi.waitUntil(() => fiche.f.etat().startsWith('✓'));

// The panel is destroyed first, while its stubbed globals still stand; then the real `fetch`,
// width and methods come back.
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

describe('chaque champ s’enregistre seul', () => {
  const groupe = { colonnesMembres: [{ id: 'cville', libelle: 'Ville' }] };

  // Each row gives a field, what is typed, and the one write expected. The name field fills two
  // properties: spaces at the ends and angle brackets go, the whole text lands in `prenom` and
  // `nom` is emptied. The phone is split, +33612345678 giving indicatif 33 and the spaced national
  // number. An extra column is written by its dotted path, so the other columns are not resent.
  it.each([
    ['fi-prenom', ' Modou <Diop> ', { prenom: 'Modou Diop', nom: '' }],
    ['fi-mat', '12', { matricule: '12' }],
    ['fi-montant', '12 450 000', { montant: 12_450_000 }],
    ['fi-anc', '2017', { anciennete: 2017 }],
    ['fi-tel', '+33612345678', { tel: '6 12 34 56 78', indicatif: '33' }],
    ['fi-x-cville', 'Thiès', { 'champs.cville': 'Thiès' }],
  ])('%s : %s', async (champ, valeur, attendu) => {
    const fiche = await FicheOuverte.de('m1', { groupe, membres: [modou] });
    fiche.taper(champ, valeur);
    await enregistre(fiche);
    expect(fiche.ecrits('members')).toEqual([attendu]);
  });

  it('un ancien numéro, gardé avec son indicatif, ne change pas quand on ne fait que passer', async () => {
    // The two sources disagree on purpose: the number begins with +33 while `indicatif` says 221.
    // The code inside the number wins on screen, yet leaving the field untouched must not write
    // that reading back.
    const ancien = { ...modou, tel: '+33 6 12 34 56 78', indicatif: '221' };
    const fiche = await FicheOuverte.de('m1', { membres: [ancien] });
    const champ = fiche.ecran.champ('fi-tel');
    expect([champ.value, fiche.f.indActuel()]).toEqual(['6 12 34 56 78', '33']);
    fiche.taper('fi-tel', champ.value);
    expect(fiche.ecrits('members')).toEqual([]);
  });

  it('refuse ce qui ne convient pas, et le dit sous le champ', async () => {
    const autre = { id: 'm2', prenom: 'Fatou', matricule: '8', tel: '70 123 45 67' };
    const fiche = await FicheOuverte.de('m1', { membres: [modou, autre] });
    fiche.taper('fi-prenom', '  ');
    fiche.taper('fi-mat', '8');
    // Same number as Fatou's « 70 123 45 67 », typed without spaces: the comparison must not
    // depend on the spacing.
    fiche.taper('fi-tel', '701234567');
    fiche.taper('fi-anc', '1850');
    const dit = fiche.ecran.dit();
    expect(dit).toContain('Le prénom et le nom sont obligatoires.');
    expect(dit).toContain('Ce matricule existe déjà.');
    expect(dit).toContain('Ce numéro est déjà celui de Fatou (matricule 8).');
    expect(dit).toContain("L'année d'entrée ne peut pas être avant");
    // Four refusals, no write: a refused value stays on screen and does not reach the server.
    expect(fiche.ecrits('members')).toEqual([]);
  });

  it('le montant d’un administrateur est celui de ce groupe', async () => {
    // An administrator has one amount per group. The write names `montants.g` alone, so the 500 of
    // group h is not part of it.
    const awa = { id: 'awa', clientUid: 'chef', prenom: 'Awa', montants: { g: 1000, h: 500 } };
    const fiche = await FicheOuverte.de('awa', { role: 'admin', admins: [awa] });
    fiche.taper('fi-montant', '3000');
    await enregistre(fiche);
    expect(fiche.ecrits('admins')).toEqual([{ 'montants.g': 3000 }]);
  });

  it('n’ajoute au journal qu’une ligne par quart d’heure', async () => {
    // `Date` alone is faked: real timers must go on, since `vi.waitUntil` and the saving need
    // them.
    vi.useFakeTimers({ toFake: ['Date'] });
    const fiche = await FicheOuverte.de('m1', { membres: [modou] });
    // The clock stands at 0, 10, then 16 minutes. The first save adds a line, the second falls
    // within the quarter of an hour, the third is past it: two lines for three saves.
    for (const minutes of [0, 10, 6]) {
      vi.advanceTimersByTime(minutes * 60_000);
      fiche.taper('fi-mat', `A${minutes}`);
      await enregistre(fiche);
    }
    await vi.waitUntil(() => fiche.ecrits('journal').length === 2);
    expect(fiche.ecrits('journal')[0]).toMatchObject({
      texte: 'Fiche de Modou Ndiaye modifiée',
      cible: { id: 'm1', nom: 'Modou Ndiaye' },
    });
    // `restoreAllMocks` does not give back the real clock, so it is done here.
    vi.useRealTimers();
  });
});

describe('le numéro et son pays', () => {
  // A country is changed with two buttons: the one showing the current code, which opens the
  // choice, then the country. The way back therefore starts from +223, the code Mali has just set.
  const mali = ['+221', 'Mali'] as const;
  const retour = ['+223', 'Sénégal'] as const;
  const france = ['+221', 'France'] as const;

  // A text among the gestures is typed into the number field; a pair is two buttons pressed in
  // turn. Without `attendu`, nothing may be sent.
  it.each<{ cas: string; gestes: (string | readonly [string, string])[]; attendu?: object }>([
    { cas: 'un pays touché par erreur, puis le sien', gestes: [mali, retour] },
    { cas: 'un pays où ce numéro n’existe pas', gestes: [mali] },
    {
      cas: 'le pays, puis le numéro',
      gestes: [france, '0612345678'],
      attendu: { tel: '6 12 34 56 78', indicatif: '33' },
    },
    {
      cas: 'le numéro, puis le pays',
      gestes: ['612345678', france],
      attendu: { tel: '6 12 34 56 78', indicatif: '33' },
    },
  ])('$cas', async ({ gestes, attendu }) => {
    // Both kinds of account are tried because a number may leave by two roads, a write in
    // `members` or a request to `coordonnees`; `partis` gathers the two so the same expectation
    // serves for both.
    for (const mdpProvisoire of [true, false]) {
      const membre = { ...modou, tel: '70 000 00 05', indicatif: '221', mdpProvisoire };
      const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [membre] });
      const champ = fiche.ecran.champ('fi-tel');
      const partis = () => [
        ...fiche.ecrits('members'),
        ...fiche.serveur.demandes.filter((d) => d.chemin === 'coordonnees').map((d) => d.corps),
      ];
      champ.focus();
      for (const geste of gestes) {
        if (typeof geste === 'string') fiche.ecran.taper({ 'fi-tel': geste });
        else for (const bouton of geste) fiche.toucher(bouton);
        // Choosing a country must give focus back to the number. Were it lost, the field would
        // count as left halfway, and an unfinished number could be sent or refused.
        expect(document.activeElement).toBe(champ);
      }
      // As long as the field has focus, nothing leaves and nothing is marked invalid, even a
      // number that does not exist in the country just chosen.
      expect([partis(), fiche.ecran.hote.querySelector('[aria-invalid=true]')]).toEqual([[], null]);
      // Digits are compared without spaces, since the grouping may follow the country: « 70 000 00
      // 05 » gives 700000005.
      const chiffres = champ.value.replace(/\D/g, '');
      if (!attendu) expect(chiffres).toBe('700000005');
      champ.blur();
      TestBed.tick();
      if (attendu) {
        await vi.waitUntil(() => partis().length);
        expect(partis()).toEqual([expect.objectContaining(attendu)]);
      } else {
        // An absence cannot be waited for; `finir` lets whatever was pending go first, so the
        // empty list means something.
        await fiche.f.finir();
        expect(partis()).toEqual([]);
      }
      // The TestBed cannot be configured again once in use, and the loop opens a second panel in
      // the same case.
      TestBed.resetTestingModule();
    }
  });
});

describe('deux responsables sur la même fiche', () => {
  it('ce que l’un enregistre ne remplace pas ce que l’autre est en train de taper', async () => {
    const fiche = await FicheOuverte.de('m1', { membres: [modou] });
    const champ = fiche.ecran.champ('fi-mat');
    champ.focus();
    fiche.ecran.taper({ 'fi-mat': 'A1' });
    // The answer touches both fields. The one being typed in keeps « A1 », the other takes 2019 at
    // once.
    fiche.repondre('members', [{ ...modou, matricule: '12', anciennete: 2019 }]);
    expect([champ.value, fiche.ecran.champ('fi-anc').value]).toEqual(['A1', '2019']);
  });

  // The trap is a text equal to the value at the start but no longer to the server's. The
  // matricule was 7, one types 8, the other person saves 12, one types 7 again: sending it would
  // erase the 12.
  it('un champ tapé puis remis comme avant n’écrit pas l’ancienne valeur sur celle de l’autre', async () => {
    const avant = { ...modou, tel: '70 000 00 05', indicatif: '221', mdpProvisoire: true };
    const fiche = await FicheOuverte.de('m1', { membres: [avant] });
    const apres = { ...avant, matricule: '12', tel: '6 12 34 56 78', indicatif: '33' };
    for (const [champ, valeur] of [
      ['fi-mat', '7'],
      ['fi-tel', '70 000 00 05'],
    ] as const) {
      // Puts the record back to its first state, since the previous turn left the other person's
      // version in place.
      fiche.repondre('members', [avant]);
      fiche.ecran.champ(champ).focus();
      fiche.ecran.taper({ [champ]: '8' });
      fiche.repondre('members', [apres]);
      fiche.ecran.taper({ [champ]: valeur });
      fiche.ecran.champ(champ).blur();
      // Sent by hand, because a value set by program triggers no `change` on exit.
      fiche.ecran.champ(champ).dispatchEvent(new Event('change'));
      TestBed.tick();
    }
    await fiche.f.finir();
    expect(fiche.ecrits('members')).toEqual([]);
    // Once left, the fields show the other person's values, proof that the text typed back was
    // dropped and not merely held.
    expect(['fi-mat', 'fi-tel'].map((id) => fiche.ecran.champ(id).value)).toEqual([
      '12',
      '6 12 34 56 78',
    ]);
    expect(fiche.f.indActuel()).toBe('33');
  });

  // Two ways for the treasurer to lose the record while typing: it is deleted, or its member
  // becomes an administrator.
  it.each([{ supprime: true }, { profil: 'admin' }])(
    'ce qui se tapait quand la fiche s’est fermée (%o) ne passe pas pour enregistré',
    async (change) => {
      const fiche = await FicheOuverte.de('m1', { membres: [modou] });
      const champ = fiche.ecran.champ('fi-mat');
      champ.focus();
      fiche.ecran.taper({ 'fi-mat': 'A1' });
      // The person appears among the administrators first, so the record exists somewhere when its
      // entry in `members` changes.
      if (change.profil) fiche.repondre('admins', [{ ...modou, clientUid: 'chef' }]);
      fiche.repondre('members', [{ ...modou, ...change }]);
      champ.dispatchEvent(new Event('change'));
      TestBed.tick();
      // The `change` comes too late to be saved. The panel must say so instead of keeping a ✓ or
      // staying silent.
      expect([fiche.f.enregistre(), fiche.f.etat()]).toEqual([
        false,
        '⚠ Non enregistré : vous ne pouvez plus modifier cette fiche',
      ]);
      expect(fiche.ecrits('members')).toEqual([]);
    },
  );

  // Each gesture sends one id to add or remove, not the whole list. A link added meanwhile by
  // someone else, and m3 here, are therefore left in place.
  it('ajoute et retire un lien sans récrire les autres', async () => {
    const membres = [{ ...modou, lies: ['m2', 'm3'] }, { id: 'm2' }, { id: 'm3' }, { id: 'm4' }];
    const fiche = await FicheOuverte.de('m1', { membres });
    fiche.f.lier('m4');
    fiche.f.retirerLie('m2');
    await enregistre(fiche);
    await vi.waitUntil(() => fiche.ecrits('members').length === 2);
    expect(fiche.ecrits('members')).toEqual([
      { lies: { __fv: 'arrayUnion', v: ['m4'] } },
      { lies: { __fv: 'arrayRemove', v: ['m2'] } },
    ]);
  });

  // Commissions are stored as one list, so a change rewrites it whole. The panel reads the record,
  // writes with the version it read as a condition, and starts over if that version has moved.
  it('change une commission dans la liste qui vient d’être lue, et recommence si elle a bougé', async () => {
    const commissions = [
      { id: 'c1', nom: 'Social' },
      { id: 'c2', nom: 'Accueil' },
    ];
    const fiche = await FicheOuverte.de('m1', { commissions, membres: [modou] });
    let version = 4;
    // What two successive readings return: an empty list at version 5, then, after the conflict,
    // one where c2 has appeared at version 6.
    const lues = [[], [{ commissionId: 'c2', role: 'adjoint' }]];
    fiche.serveur.reponses['bd/get'] = () => [
      200,
      { id: 'm1', exists: true, version: ++version, data: { commissions: lues.shift() } },
    ];
    const recues: unknown[] = [];
    fiche.serveur.reponses['bd/ecrire'] = ({ ops, preconditions }) => {
      // Writes without a condition are accepted and not kept, so `recues` counts the attempts on
      // the list alone.
      if (!preconditions) return [200, {}];
      recues.push([ops, preconditions]);
      // The first attempt meets a conflict, which must cause a new reading and not an error on
      // screen.
      return recues.length === 1 ? [409, { code: 'aborted', erreur: 'Changé' }] : [200, {}];
    };
    fiche.f.ajouterCommission('c1', 'responsable');
    await enregistre(fiche);
    // The second attempt carries version 6 and both commissions: c2, found on the second reading,
    // and c1, added to it. The journal line travels in the same write, so a refused attempt leaves
    // none behind.
    expect(recues.at(-1)).toEqual([
      [
        {
          collection: 'members',
          id: 'm1',
          type: 'update',
          data: {
            commissions: [
              { commissionId: 'c2', role: 'adjoint' },
              { commissionId: 'c1', role: 'responsable' },
            ],
            commissionId: null,
            roleCommission: null,
          },
        },
        expect.objectContaining({ collection: 'journal' }),
      ],
      [{ collection: 'members', id: 'm1', version: 6 }],
    ]);
  });
});

describe('« Valider »', () => {
  it('reste ouvert tant qu’un champ n’est pas enregistré, et refait ce qui a échoué', async () => {
    const fiche = await FicheOuverte.de('m1', { membres: [modou] });
    fiche.serveur.reponses['bd/ecrire'] = () => [500, { code: 'interne', erreur: 'Panne' }];
    fiche.taper('fi-mat', '12');
    fiche.toucher('Valider');
    // The button can be found under this name again when the attempt is over.
    await vi.waitUntil(() => fiche.ecran.bouton('Valider'));
    expect([fiche.ouverte, fiche.f.enregistre()]).toEqual([true, false]);

    delete fiche.serveur.reponses['bd/ecrire'];
    fiche.toucher('Valider');
    await vi.waitUntil(() => !fiche.ouverte);
    // The fake server records refused writes too: the first entry is the failure, the second the
    // one sent again by « Valider ».
    expect(fiche.ecrits('members')).toEqual([{ matricule: '12' }, { matricule: '12' }]);
  });

  it('une coupure éteint le champ : sa saisie part au retour du réseau', async () => {
    const fiche = await FicheOuverte.de('m1', { membres: [modou] });
    const { horsLigne } = TestBed.inject(ClientDonnees);
    // Three things make the cut believable: the browser's flag, a `fetch` that rejects, and the
    // event that tells the application.
    const connecte = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('coupé')));
    window.dispatchEvent(new Event('offline'));
    await vi.waitUntil(() => horsLigne());
    fiche.taper('fi-prenom', 'Modou Diop');
    fiche.toucher('Valider');
    await vi.waitUntil(() => fiche.ecran.bouton('Valider'));
    expect([fiche.ouverte, fiche.f.etat()]).toEqual([true, '⚠ Pas de connexion internet']);

    // The network is restored before the event, so the sending it triggers finds a working server.
    vi.stubGlobal('fetch', fiche.serveur.fetch);
    connecte.mockReturnValue(true);
    window.dispatchEvent(new Event('online'));
    await vi.waitUntil(() => !horsLigne());
    TestBed.tick();
    // No button is pressed again: the value kept during the cut leaves by itself, and once only.
    await enregistre(fiche);
    expect(fiche.ecrits('members')).toEqual([{ prenom: 'Modou Diop', nom: '' }]);
  });

  it('ne refait pas ce que la personne a corrigé depuis l’échec', async () => {
    const tresorier = { ...modou, profil: 'tresorier' };
    const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [tresorier] });
    fiche.serveur.reponses['bd/ecrire'] = () => [500, { code: 'interne', erreur: 'Panne' }];
    fiche.taper('fi-mat', '12');
    fiche.taper('fi-profil', 'superviseur');
    // Both failures must be in before the corrections, or the case would test a save still on its
    // way.
    await vi.waitUntil(() => fiche.f.etat() === '⚠ Panne' && fiche.ecrits('members').length === 2);
    delete fiche.serveur.reponses['bd/ecrire'];

    fiche.taper('fi-mat', '7');
    fiche.taper('fi-profil', 'tresorier');
    fiche.toucher('Valider');
    await vi.waitUntil(() => !fiche.ouverte);
    // The first two entries are the failed attempts. What follows must hold the corrected values
    // and neither « 12 » nor « superviseur »; 7 is sent even though it is the value the record
    // opened with.
    const refaites = fiche.ecrits('members').slice(2);
    expect(refaites).toEqual([{ matricule: '7' }, { profil: 'tresorier' }]);
  });

  it.each([
    ['fi-prenom', ''],
    ['fi-email', 'awa@'],
  ])('reste ouvert sur un champ refusé : %s', async (champ, valeur) => {
    const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [modou] });
    // Au doigt, le champ se quitte dans l'appui même : l'écran n'a pas eu le temps de changer.
    fiche.ecran.taper({ [champ]: valeur });
    fiche.ecran.champ(champ).dispatchEvent(new Event('change'));
    // `toucher` is avoided here, and no `tick` separates the change from the click: « Valider »
    // must find the refusal by itself, without waiting for the redraw.
    fiche.ecran.bouton('Valider')?.click();
    await vi.waitUntil(() => document.activeElement?.id === champ);
    expect(fiche.ouverte).toBe(true);
  });

  // For this member, whose account has no provisional password, the administrator's new email or
  // number goes out as a proposal to `coordonnees` and not as a write in `members`.
  it.each([
    ['fi-email', 'modou@exemple.sn', { action: 'proposer-email', email: 'modou@exemple.sn' }],
    ['fi-tel', '77 000 00 01', { action: 'proposer-tel', tel: '77 000 00 01' }],
  ])('propose à nouveau ce qui n’est pas parti : %s', async (champ, valeur, attendu) => {
    const membre = { ...modou, tel: '77 123 45 67', email: 'modou@avant.sn' };
    const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [membre] });
    const avant = fiche.ecran.champ(champ).value;
    fiche.serveur.reponses['coordonnees'] = () => [500, { code: 'interne', erreur: 'Panne' }];
    fiche.taper(champ, valeur);
    fiche.toucher('Valider');
    await vi.waitUntil(() => document.activeElement?.id === champ);
    // After the failure the field shows the old value again, while the proposal is kept aside. The
    // panel stays open, with focus on the field concerned.
    expect([fiche.ouverte, fiche.ecran.champ(champ).value]).toEqual([true, avant]);
    expect(TestBed.inject(AvisCourant).avis()?.texte).toBe('Panne');

    delete fiche.serveur.reponses['coordonnees'];
    // The field is left without typing anything; the second « Valider » must still send the
    // proposal, hence two identical requests.
    fiche.ecran.champ(champ).dispatchEvent(new Event('blur'));
    fiche.toucher('Valider');
    await vi.waitUntil(() => !fiche.ouverte);
    const recues = fiche.serveur.demandes.filter((d) => d.chemin === 'coordonnees');
    expect(recues.map(({ corps }) => corps)).toEqual([
      expect.objectContaining(attendu),
      expect.objectContaining(attendu),
    ]);
  });

  it('un échec se dit même après la fermeture', async () => {
    const fiche = await FicheOuverte.de('m1', { membres: [modou] });
    let repondre: () => void = () => undefined;
    // The answer is held back until `repondre` is called, so the panel can close while the write
    // is still under way.
    fiche.serveur.reponses['bd/ecrire'] = () =>
      new Promise((fini) => (repondre = () => fini([500, { code: 'interne', erreur: 'Panne' }])));
    fiche.taper('fi-mat', '12');
    fiche.toucher('Fermer');
    await vi.waitUntil(() => !fiche.ouverte);
    repondre();
    // The message comes through `AvisCourant`, which outlives the panel; the panel's own state is
    // no longer on screen.
    await vi.waitUntil(() => TestBed.inject(AvisCourant).avis()?.texte === 'Panne');
  });
});

// One row per pair of role and record, with the rights that matter for it; the others are not
// checked. The signed-in person is « awa », so the row on that id is the one about one's own
// record.
it.each<[string, Role, string, Record<string, boolean>]>([
  [
    'l’administrateur, un membre',
    'admin',
    'm1',
    { modifiable: true, emailModifiable: true, profilModifiable: true, peutChangerEtat: true },
  ],
  [
    'le trésorier, un membre',
    'tresorier',
    'm1',
    { modifiable: true, emailModifiable: false, profilModifiable: false, peutChangerEtat: false },
  ],
  [
    'le trésorier, un administrateur',
    'tresorier',
    'chef',
    { modifiable: false, telModifiable: false, peutMdpAutre: false },
  ],
  // Son premier numéro ouvrirait son compte : le serveur le refuse à une autre responsable.
  ['le trésorier, un superviseur jamais venu', 'tresorier', 'neuf', { telModifiable: false }],
  ['le superviseur, un membre', 'superviseur', 'm1', { telModifiable: false, peutTraiter: false }],
  [
    'le superviseur, lui-même',
    'superviseur',
    'awa',
    { modifiable: false, telModifiable: true, emailModifiable: true, soiMembre: true },
  ],
  ['une fiche supprimée', 'admin', 'parti', { modifiable: false, peutChangerEtat: false }],
])('%s', async (_, role, id, droits) => {
  const fiche = await FicheOuverte.de(id, {
    role,
    membres: [
      modou,
      { id: 'awa', profil: role },
      { id: 'neuf', profil: 'superviseur', mdpProvisoire: true },
      { id: 'parti', supprime: true, actif: false },
    ],
    admins: [{ id: 'chef', clientUid: 'chef', proprietaire: true }],
  });
  // The rights are read by name from the table, which the class type does not allow directly.
  const f = fiche.f as unknown as Record<string, () => boolean>;
  const lus = Object.keys(droits).map((nom) => [nom, f[nom]!()]);
  expect(Object.fromEntries(lus)).toEqual(droits);
});

it('ne dit qu’un compte n’existe plus qu’une fois les listes arrivées', async () => {
  const fiche = await FicheOuverte.de('chef', { admins: null });
  // `m1`-like records are not in question here: « chef » is in no list received so far, but
  // `admins` has not answered. Absence proves something only after that answer.
  expect(fiche.ecran.dit()).not.toContain("n'existe plus");
  fiche.repondre('admins', []);
  expect(fiche.ecran.dit()).toContain("Ce compte n'existe plus.");
});

it('un superviseur demande un autre montant pour lui-même, sans changer le sien', async () => {
  const moi = { id: 'awa', profil: 'superviseur', prenom: 'Awa', montant: 2000 };
  const fiche = await FicheOuverte.de('awa', { role: 'superviseur', membres: [moi] });
  fiche.taper('fi-montant', '5000');
  fiche.toucher('Envoyer la demande');
  await vi.waitUntil(() => fiche.f.avisDemande().startsWith('✓ Demande envoyée'));
  // `montant` is not among the fields written: the 2000 stays until someone decides. The request
  // keeps the old amount beside the new one, so both can be shown.
  expect(fiche.ecrits('members')).toEqual([
    { demandeMontant: { montant: 5000, ancien: 2000, le: expect.any(String) as string } },
  ]);
});

it('une demande arrivée, mais dont la réponse s’est perdue, ne passe pas pour un échec', async () => {
  const moi = { id: 'awa', profil: 'superviseur', prenom: 'Awa', montant: 2000 };
  const fiche = await FicheOuverte.de('awa', { role: 'superviseur', membres: [moi] });
  // The server answers 502, which does not tell whether the write was done. The record received
  // next holds the request for 5000, and that settles it: the warning gives way to the success.
  fiche.serveur.reponses['bd/ecrire'] = () => [502, {}];
  fiche.taper('fi-montant', '5000');
  fiche.toucher('Envoyer la demande');
  await vi.waitUntil(() => fiche.f.avisDemande().startsWith('⚠'));
  fiche.repondre('members', [{ ...moi, demandeMontant: { montant: 5000, ancien: 2000 } }]);
  expect(fiche.f.avisDemande()).toContain('✓ Demande envoyée');
  // Un responsable a décidé : ni succès, ni échec ne restent affichés.
  fiche.repondre('members', [{ ...moi, montant: 5000 }]);
  // The request is gone from the record, so neither message has a subject any more.
  expect(fiche.f.avisDemande()).toBe('');
});

describe('un nouveau membre', () => {
  it('montre ensemble les champs obligatoires qui manquent', async () => {
    const fiche = await FicheOuverte.de(null);
    fiche.toucher('Créer le membre');
    // Both messages come from a single press, so the person does not discover the second after
    // correcting the first.
    expect(fiche.ecran.textes('.w-msg-champ')).toEqual([
      'Le prénom et le nom sont obligatoires.',
      'La cotisation mensuelle est obligatoire.',
    ]);
  });

  it.each([
    { cas: 'mène au nom', touche: null, ensuite: 'fi-prenom' },
    { cas: 'laisse où elle est la personne qui tape déjà', touche: 'fi-tel', ensuite: 'fi-tel' },
  ])('$cas, une fois le panneau monté', async ({ touche, ensuite }) => {
    const fiche = await FicheOuverte.de(null);
    // Focus is taken before the panel's own delay ends; the panel must then not pull it back to
    // the name.
    if (touche) fiche.ecran.champ(touche).focus();
    // Posé après celui du panneau, ce délai finit après lui.
    await new Promise((fini) => setTimeout(fini, 260));
    expect(document.activeElement?.id).toBe(ensuite);
  });

  it('attend toutes les fiches du groupe, pour ne donner ni matricule ni numéro déjà pris', async () => {
    const fiche = await FicheOuverte.de(null, { admins: null, membres: [modou] });
    // `admins` is still missing, so a free matricule cannot be told: the field stays empty and
    // creation is refused. With the list complete, Modou's 7 gives 8.
    expect(fiche.ecran.champ('fi-mat').value).toBe('');
    fiche.taper('fi-prenom', 'Binta Sow');
    fiche.taper('fi-montant', '2000');
    fiche.toucher('Créer le membre');
    expect(fiche.f.erreur()).toContain('ne sont pas encore là');
    fiche.repondre('admins', []);
    expect(fiche.ecran.champ('fi-mat').value).toBe('8');
  });

  it('propose le plus petit matricule libéré', async () => {
    const membres = ['1', '2', '3'].map((matricule, n) => ({ id: `m${n}`, matricule }));
    const partis = ['2', '5'].map((matricule) => ({
      id: `p${matricule}`,
      matricule,
      supprime: true,
    }));
    // In use: 1, 2 and 3. Given up by deleted members: 2 and 5. As 2 has been taken again, 5 is
    // the smallest one really free, and it is preferred to 4, which nobody held.
    const fiche = await FicheOuverte.de(null, { membres: [...membres, ...partis] });
    expect(fiche.ecran.champ('fi-mat').value).toBe('5');
    // A field emptied by hand stays empty; the proposal does not come back over the person's
    // choice.
    fiche.taper('fi-mat', '');
    expect(fiche.ecran.champ('fi-mat').value).toBe('');
  });
});

it('ne promet pas à un trésorier un mot de passe qui ne l’ouvrira pas', async () => {
  const fiche = await FicheOuverte.de(null, { role: 'admin' });
  // The starting password must have appeared first; otherwise its absence after the change of
  // profile would prove nothing.
  await vi.waitUntil(() => fiche.ecran.dit().includes('Mot de passe de départ :'));
  fiche.taper('fi-profil', 'tresorier');
  expect(fiche.ecran.dit()).not.toContain('Mot de passe de départ :');
  expect(fiche.ecran.dit()).toContain('lien personnel');
});
