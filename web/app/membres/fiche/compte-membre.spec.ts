/*
 * Exercises the member sheet through its rendered page and a simulated server, checking what is
 * sent, what is written and what the screen says. Much of it concerns replies that get lost, data
 * that changes while a question is open and groups switched before an answer arrives. Tests open a
 * sheet, override some server answers, act, then inspect the recorded requests. A handler
 * returning null stands for a request left without a reply, and the operations it carried are
 * still recorded.
 */
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { AvisCourant } from '@commun/kit/avis';
import type { Champs, OperationEcriture } from '@commun/regles/documents';
import { FicheOuverte } from './essais/fiche-ouverte';

/**
 * Base record that tests spread and then override; its amount of 2000 is the value that later
 * amounts are compared with.
 */
const modou = { id: 'm1', prenom: 'Modou', nom: 'Ndiaye', tel: '77 123 45 67', montant: 2000 };

// Several tests replace the global `open`, which would otherwise leak into the next one.
afterEach(() => {
  TestBed.resetTestingModule();
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/** Confirme la question ouverte, et attend qu'elle se referme. */
async function confirmer(fiche: FicheOuverte, bouton: string): Promise<void> {
  // The question has only just been put in a signal; this renders it so that its button exists
  // before being touched.
  TestBed.tick();
  fiche.toucher(bouton);
  // `ok` is asynchronous, so the question closes some time after the click.
  await vi.waitUntil(() => !fiche.f.confirmation());
}

describe('créer le compte d’un membre', () => {
  const COMPTE = { uid: 'neuf', email: 'm-1@x', jeton: 'jeton-neuf' };

  // Opens a sheet for nobody, prepares a server where creation succeeds, applies the overrides,
  // then fills in the form and submits it once. The sheet comes back whatever the outcome, so that
  // a test can submit again.
  async function creer(reponses: FicheOuverte['serveur']['reponses']): Promise<FicheOuverte> {
    const fiche = await FicheOuverte.de(null);
    const { serveur } = fiche;
    // Only the password collection has documents. A resumed creation therefore finds neither a
    // member nor an administrator under the uid, and writes the sheet as new.
    serveur.reponses['bd/get'] = ({ collection, id }) => {
      const exists = collection === 'motsDePasse';
      return [200, { id, exists, data: exists ? { mdp: 'depart-2026' } : {} }];
    };
    serveur.reponses['auth/creer'] = () => [200, COMPTE];
    // Applied after the defaults, so a test can replace any of them, `bd/get` included.
    Object.assign(serveur.reponses, reponses);
    fiche.taper('fi-prenom', 'Binta Sow');
    fiche.taper('fi-montant', '2000');
    await fiche.f.creer();
    return fiche;
  }
  const fichesEcrites = (fiche: FicheOuverte) =>
    fiche.operations('members').map(({ id, creer }) => [id, creer]);

  // A 403 is a definite refusal: `ecrireFiche` does not try again, and `creerCompteMembre` deletes
  // the account it has just opened, using that account's own token.
  it('un refus de la fiche retire le compte, sans toucher à la session du responsable', async () => {
    const refus = { code: 'permission-denied', erreur: 'Refusé' };
    const fiche = await creer({ 'bd/ecrire': () => [403, refus] });
    expect(fiche.f.erreur()).toContain('Action refusée');
    // Requests carrying `j` are skipped, so a deletion sent under that token would not satisfy the
    // test.
    const retrait = fiche.serveur.demandes.find((d) => d.chemin === 'auth/moi' && d.jeton !== 'j');
    expect(retrait?.jeton).toBe('jeton-neuf');
  });

  // On the first try the write is sent twice without a reply, the read finds no sheet, and the
  // error comes out with the account left in place. On the second, creation answers that the
  // address exists, so the code signs in with the starting password and completes the sheet.
  it('sans réponse, le compte reste, et le prochain essai finit la même création', async () => {
    const fiche = await creer({ 'bd/ecrire': () => null });
    expect(fiche.f.cree()).toBeNull();
    // No request in the new account's name means no deletion was attempted.
    expect(fiche.serveur.demandes.some(({ jeton }) => jeton === 'jeton-neuf')).toBe(false);

    delete fiche.serveur.reponses['bd/ecrire'];
    const deja = { code: 'auth/email-already-exists', erreur: 'Déjà' };
    fiche.serveur.reponses['auth/creer'] = () => [409, deja];
    fiche.serveur.reponses['auth/connexion'] = () => [200, COMPTE];
    await fiche.f.creer();
    expect(fiche.f.cree()).toMatchObject({ uid: 'neuf', mdp: 'depart-2026' });
    // Counts distinct ids rather than writes: the sheet is sent several times over the two tries,
    // but always under the same uid.
    expect(new Set(fichesEcrites(fiche).map(([id]) => id))).toEqual(new Set(['neuf']));
    // The prefix `auth/c` matches both `auth/creer` and `auth/connexion`.
    const adresses = fiche.serveur.demandes
      .filter((d) => d.chemin.startsWith('auth/c'))
      .map(({ corps }) => corps['email']);
    // The internal address has to survive between tries; a new one would open a second account
    // instead of resuming the first.
    expect(new Set(adresses).size).toBe(1);
  });

  // Here the first write did reach the server although its reply was lost, so `finir` updates the
  // existing sheet. Optional fields absent from the new data must be erased explicitly, since an
  // update leaves alone whatever it does not name.
  it('finie au second essai, elle oublie l’accord et l’adresse retirés depuis le premier', async () => {
    const fiche = await creer({ 'bd/ecrire': () => null });
    const { demandes, reponses } = fiche.serveur;
    // Reused in the stored sheet below, because `finir` accepts an existing member only when its
    // internal address is the same.
    const emailAuth = demandes.find((d) => d.chemin === 'auth/creer')?.corps['email'];
    delete reponses['bd/ecrire'];
    reponses['auth/creer'] = () => [409, { code: 'auth/email-already-exists', erreur: 'Déjà' }];
    reponses['auth/connexion'] = () => [200, COMPTE];
    reponses['bd/get'] = ({ collection, id }) => {
      const data = { emailAuth, email: 'binta@avant.sn', mdp: 'depart-2026' };
      // An administrator found under this uid would make `finir` reject the creation, so that
      // collection must answer that nothing exists.
      return [200, { id, exists: collection !== 'admins', data }];
    };
    await fiche.f.creer();
    expect(fiche.f.cree()?.uid).toBe('neuf');
    // The form a field deletion takes once sent to the server.
    const efface = { __fv: 'delete' };
    // The last operation is the one to check: the unanswered creations of the first try come
    // before it.
    expect(fiche.operations('members').at(-1)).toMatchObject({
      type: 'update',
      id: 'neuf',
      data: { prenom: 'Binta Sow', email: efface, whatsapp: efface },
    });
  });

  // The first write gets no reply and the second is told the document already exists. Only the
  // read that follows settles it: the sheet is there, so the creation counts as done.
  it('une écriture dont la réponse s’est perdue se reconnaît à la relecture', async () => {
    let essais = 0;
    const dejaLa = { code: 'already-exists', erreur: 'Existe déjà' };
    const fiche = await creer({
      'bd/ecrire': ({ ops }) => {
        // Writes that do not begin with a member succeed without advancing the counter.
        if ((ops as Champs[])[0]?.['collection'] !== 'members') return [200, {}];
        // The counter is tested before it is raised: 0 gives the lost reply, 1 and above give the
        // 409.
        return essais++ ? [409, dejaLa] : null;
      },
      'bd/get': ({ id }) => [200, { id, exists: true, data: { mdp: 'depart-2026' } }],
    });
    expect(fiche.f.cree()?.uid).toBe('neuf');
  });
});

describe('sa place dans le groupe', () => {
  // The administrator's record may refer to several groups, while a member's sheet belongs to one.
  // Of `c1` and `ailleurs` only `c1` is a commission here, of `m2` and `ailleurs` only `m2` is a
  // member, and the amount for `g`, 3000, replaces the 2000 on the sheet.
  it('retirer un administrateur rend à sa fiche son matricule, et ce qui est à ce groupe', async () => {
    const admin = {
      id: 'm1',
      clientUid: 'chef',
      prenom: 'Modou',
      nom: 'Ndiaye',
      matricule: '12',
      commissions: ['c1', 'ailleurs'].map((commissionId) => ({ commissionId, role: 'adjoint' })),
      lies: ['m2', 'ailleurs'],
      montants: { g: 3000 },
      tel: '77 000 00 01',
      indicatif: '221',
    };
    const fiche = await FicheOuverte.de('m1', {
      role: 'admin',
      admins: [admin],
      commissions: [{ id: 'c1', nom: 'Social' }],
      membres: [
        { ...modou, profil: 'admin' },
        { id: 'm2', prenom: 'Fatou' },
      ],
    });
    const choix = fiche.ecran.champ('fi-profil');
    choix.value = 'membre';
    choix.dispatchEvent(new Event('change'));
    // The list goes back to the current role while the question is open, so cancelling leaves
    // nothing to undo on screen.
    expect(choix.value).toBe('admin');
    await confirmer(fiche, 'Retirer le rôle');
    expect(fiche.operations('admins')).toMatchObject([{ type: 'delete', id: 'm1' }]);
    expect(fiche.ecrits('members')).toMatchObject([
      {
        profil: 'membre',
        matricule: '12',
        montant: 3000,
        tel: '77 000 00 01',
        commissions: [{ commissionId: 'c1', role: 'adjoint' }],
        lies: ['m2'],
      },
    ]);
  });

  // When the commissions cannot be loaded, nothing tells which ones belong to this group. The
  // field is then left out of the write; an empty list would wipe those already on the sheet.
  it('sans la liste des commissions, le retirer laisse à sa fiche celles qu’elle a', async () => {
    const admin = { id: 'm1', clientUid: 'chef', prenom: 'Modou', matricule: '12' };
    const fiche = await FicheOuverte.de('m1', {
      role: 'admin',
      admins: [admin],
      membres: [{ ...modou, profil: 'admin' }],
    });
    // Fails every open subscription to the commissions, as an internal server error would.
    for (const { refuser } of fiche.suivis.de('commissions')) refuser(new ErreurApi('interne', ''));
    const choix = fiche.ecran.champ('fi-profil');
    choix.value = 'membre';
    choix.dispatchEvent(new Event('change'));
    await confirmer(fiche, 'Retirer le rôle');
    expect(fiche.ecrits('members')[0]).toMatchObject({ profil: 'membre', matricule: '12' });
    expect(fiche.ecrits('members')[0]).not.toHaveProperty('commissions');
  });

  // The sheet changes between the question and its confirmation. The administrator's record must
  // take the 5000 that arrived meanwhile, not the 2000 shown when the role was chosen.
  it('nommer un administrateur lui donne sa fiche telle qu’elle est à ce moment', async () => {
    const fiche = await FicheOuverte.de('m1', {
      role: 'admin',
      profil: { proprietaire: true },
      membres: [modou],
    });
    const choix = fiche.ecran.champ('fi-profil');
    choix.value = 'admin';
    choix.dispatchEvent(new Event('change'));
    // The question appears only after an asynchronous check of what the server can do, hence the
    // wait.
    await vi.waitUntil(() => fiche.f.confirmation());
    fiche.repondre('members', [{ ...modou, matricule: '12', montant: 5000 }]);
    await confirmer(fiche, 'Nommer administrateur');
    expect(fiche.ecrits('admins')).toMatchObject([{ matricule: '12', montant: 5000 }]);
  });

  describe('monter en responsabilité', () => {
    const numero = { tel: '77 000 00 01', indicatif: '221' };
    // `plus` is spread last, so a case can add administrators or replace any option set here.
    const ouvrir = (membre: Champs, plus = {}) =>
      FicheOuverte.de('m1', {
        role: 'admin',
        profil: { proprietaire: true },
        membres: [{ ...modou, ...membre }],
        ...plus,
      });
    // Waits for the question, then renders it, so that callers can read it or touch its buttons
    // straight away.
    const question = async (fiche: FicheOuverte) => {
      await vi.waitUntil(() => fiche.f.confirmation());
      TestBed.tick();
      return fiche.f.confirmation()!;
    };

    it('montre le numéro à confirmer, l’envoie, puis propose le lien', async () => {
      const fiche = await ouvrir({ ...numero, email: 'modou@exemple.sn' });
      choisir('tresorier')(fiche);
      expect(await question(fiche)).toMatchObject({ montre: '+221 77 000 00 01' });
      // Still the old profile: choosing has written nothing yet.
      expect(fiche.ecran.champ('fi-profil').value).toBe('membre');
      await confirmer(fiche, 'Nommer trésorier(e)');
      // The confirmed contact is sent as digits only, with the dialling code in front: 221 and 77
      // 000 00 01 give 221770000001.
      const confirme = { profil: 'tresorier', contactConfirme: '221770000001' };
      expect(fiche.ecrits('members')).toEqual([confirme]);
      const { avis } = TestBed.inject(AvisCourant);
      expect(avis()).toMatchObject({ geste: { nom: 'Envoyer le lien' } });

      // L'avis est encore là quand un autre groupe s'ouvre : il ne fait plus rien.
      const ouverte = vi.fn(() => null);
      vi.stubGlobal('open', ouverte);
      fiche.repondre('groupes', [{ id: 'h', nom: 'H', clientUid: 'chef' }]);
      fiche.f.e.ouvrirGroupe('h');
      TestBed.tick();
      // The notice was made for someone in the first group; after the switch its action must not
      // open anything.
      TestBed.inject(AvisCourant).agir();
      expect(ouverte).not.toHaveBeenCalled();
    });

    // Answering that the number has no WhatsApp swaps the question for one about the address, and
    // only the confirmed address is then written.
    it('son numéro n’a pas WhatsApp : l’adresse se confirme à sa place', async () => {
      const fiche = await ouvrir({ ...numero, email: 'modou@exemple.sn' });
      choisir('admin')(fiche);
      await question(fiche);
      fiche.toucher("Ce numéro n'a pas WhatsApp");
      expect(fiche.f.confirmation()).toMatchObject({ montre: 'modou@exemple.sn' });
      await confirmer(fiche, 'Nommer administrateur');
      expect(fiche.ecrits('members')).toEqual([
        { profil: 'admin', contactConfirme: 'modou@exemple.sn' },
      ]);
      const { avis } = TestBed.inject(AvisCourant);
      // An administrator receives the sheet, not the link proposed to a treasurer confirmed by
      // number.
      expect(avis()).toMatchObject({ geste: { nom: 'Envoyer sa fiche' } });
    });

    // The number was set aside at an earlier nomination. Confirming it now must override that, so
    // the notice's action opens WhatsApp on this number rather than falling back on the address.
    it('écarté la fois d’avant, le numéro qu’il confirme maintenant reçoit sa fiche', async () => {
      const avant = { profil: 'tresorier', contactEcarte: '221770000001' };
      const fiche = await ouvrir({ ...numero, email: 'modou@exemple.sn', ...avant });
      choisir('admin')(fiche);
      expect(await question(fiche)).toMatchObject({ montre: '+221 77 000 00 01' });
      await confirmer(fiche, 'Nommer administrateur');
      const ouverte = vi.fn(() => null);
      vi.stubGlobal('open', ouverte);
      TestBed.inject(AvisCourant).agir();
      const whatsapp = expect.stringContaining('/221770000001') as string;
      expect(ouverte).toHaveBeenCalledWith(whatsapp, '_blank', 'noopener');
    });

    // With no number at all, the question asks for a number; with a number that refused messages
    // and no address, it asks for an e-mail.
    it.each([
      { cas: 'ni numéro ni e-mail', membre: { tel: '' }, profil: 'tresorier', champ: 'numéro' },
      {
        cas: 'un numéro qui refuse nos messages',
        membre: { ...numero, whatsapp: { accord: false, le: 1, source: 'stop' } },
        profil: 'admin',
        champ: 'e-mail',
      },
    ])('$cas : la question dit d’en ajouter un', async ({ membre, profil, champ }) => {
      const fiche = await ouvrir(membre);
      choisir(profil)(fiche);
      await question(fiche);
      await confirmer(fiche, `Ajouter son ${champ}`);
      // The button only leads to the field to fill in, so the chosen profile must not have been
      // saved.
      expect(fiche.ecrits('members')).toEqual([]);
    });

    // With the capability off, the treasurer is written without a question and without
    // `contactConfirme`. The administrator still gets a question, whose text says the password
    // stays the same.
    it('sur un serveur qui ne le sait pas, le profil s’écrit comme avant', async () => {
      const fiche = await ouvrir(numero, { aNeuf: false });
      choisir('tresorier')(fiche);
      await vi.waitUntil(() => fiche.ecrits('members').length);
      expect(fiche.ecrits('members')).toEqual([{ profil: 'tresorier' }]);
      choisir('admin')(fiche);
      expect((await question(fiche)).texte).toContain('le même mot de passe');
    });

    // An administrator still on a provisional password has never chosen one, so the text must not
    // say that he keeps it. It points to the link or to the e-mail, depending on the contact he
    // can be reached by.
    it.each([
      ['membre', numero, 'envoyez-lui le lien'],
      ['membre', { email: 'modou@exemple.sn' }, 'Vérifiez son e-mail'],
      // Son numéro n'a pas WhatsApp : il reste écarté.
      ['tresorier', { ...numero, contactEcarte: '221770000001' }, 'Vérifiez son e-mail'],
    ])('redevenir %s avant d’être entré, avec %o : %s', async (profil, par, dit) => {
      // The contact details go on the administrator's record, not on the member's.
      const admin = { id: 'm1', clientUid: 'chef', prenom: 'Modou', mdpProvisoire: true, ...par };
      const fiche = await ouvrir({ profil: 'admin' }, { admins: [admin] });
      choisir(profil)(fiche);
      const { texte } = await question(fiche);
      // Comparing both conditions as a pair makes a failure show which of the two is wrong.
      expect([texte.includes(dit), texte.includes('garde')]).toEqual([true, false]);
    });
  });

  // Given to the member in all three cases below, though only the answer to a requested amount
  // makes use of it.
  const demandeMontant = { montant: 3000, ancien: 2000 };
  // Also used by the nested suite above: its tests run after the whole file has been collected,
  // when this constant is already set.
  const choisir = (profil: string) => (fiche: FicheOuverte) => {
    const choix = fiche.ecran.champ('fi-profil');
    choix.value = profil;
    choix.dispatchEvent(new Event('change'));
  };
  // The journal must stay right when a confirmed action is repeated because its reply was lost.
  // The first `ok` fails and the second succeeds, and both must send the journal line under one
  // id.
  it.each([
    {
      cas: 'la nomination d’un administrateur',
      faire: choisir('admin'),
      texte: 'Modou Ndiaye nommé administrateur',
    },
    {
      cas: 'une désactivation',
      faire: (fiche: FicheOuverte) => fiche.f.changerEtatCompte(false),
      texte: 'Modou Ndiaye désactivé',
    },
    {
      cas: 'la réponse à un montant demandé',
      faire: (fiche: FicheOuverte) => fiche.f.traiter(false),
      texte: expect.stringContaining('de Modou Ndiaye rejetée') as string,
    },
  ])('$cas, sa réponse perdue, est au journal une seule fois', async ({ faire, texte }) => {
    const fiche = await FicheOuverte.de('m1', {
      role: 'admin',
      profil: { proprietaire: true },
      membres: [{ ...modou, demandeMontant }],
    });
    // Remembers the ids already created, as a server that did apply the unanswered write would.
    const ecrites = new Set<string>();
    fiche.serveur.reponses['bd/ecrire'] = ({ ops }) => {
      const crees = (ops as OperationEcriture[]).filter(({ creer }) => creer).map(({ id }) => id);
      // A repeated id proves the first write went through, and the code under test has to take
      // this 409 as success.
      if (crees.some((id) => ecrites.has(id))) return [409, { code: 'already-exists' }];
      crees.forEach((id) => ecrites.add(id));
      return null;
    };
    faire(fiche);
    await vi.waitUntil(() => fiche.f.confirmation());
    await expect(fiche.f.confirmation()?.ok()).rejects.toThrow();
    // Le flux l'a apportée : la fiche n'a plus la demande.
    fiche.repondre('members', [modou]);
    await fiche.f.confirmation()?.ok();
    const lignes = fiche.operations('journal');
    // Two lines were sent, one per confirmation; the shared id checked next is what makes them a
    // single entry.
    expect(lignes).toMatchObject([{ data: { texte } }, { data: { texte } }]);
    expect(new Set(lignes.map(({ id }) => id)).size).toBe(1);
  });

  // Reactivation is done by the server, which may have written the journal itself or turned it
  // into a membership. In those two cases nothing is added from here; otherwise one line is,
  // naming the default password when it was restored.
  it.each([
    [{ ok: true, auJournal: true }, []],
    [{ ok: true, adhesion: true }, []],
    [{ ok: true }, ['Modou Ndiaye réactivé']],
    [
      { ok: true, motDePasseParDefaut: true },
      ['Modou Ndiaye réactivé (mot de passe par défaut du groupe)'],
    ],
  ])('réactivé avec la réponse %o, le journal reçoit d’ici %o', async (recu, lignes) => {
    const fiche = await FicheOuverte.de('m1', {
      role: 'admin',
      membres: [{ ...modou, actif: false }],
    });
    fiche.serveur.reponses['compte'] = () => [200, recu];
    fiche.f.changerEtatCompte(true);
    await confirmer(fiche, 'Réactiver');
    await vi.waitUntil(() => fiche.ecrits('journal').length === lignes.length);
    expect(fiche.ecrits('journal').map(({ texte }) => texte)).toEqual(lignes);
  });

  // The question is about 3000, but 5000 has arrived by the time it is confirmed. Approving an
  // amount the treasurer never saw must fail without writing.
  it('ne valide pas un montant que le membre vient de changer', async () => {
    const avec = (montant: number) => ({ ...modou, demandeMontant: { montant, ancien: 2000 } });
    const fiche = await FicheOuverte.de('m1', { membres: [avec(3000)] });
    fiche.f.traiter(true);
    fiche.repondre('members', [avec(5000)]);
    await expect(fiche.f.confirmation()?.ok()).rejects.toThrow('vient de changer');
    expect(fiche.ecrits('members')).toEqual([]);
  });

  it('valide le montant demandé, et le dit au membre', async () => {
    const demandeMontant = { montant: 12_450_000, ancien: 2000 };
    const fiche = await FicheOuverte.de('m1', { membres: [{ ...modou, demandeMontant }] });
    fiche.f.traiter(true);
    // The dots stand for whatever separator the formatting puts between thousands and before the
    // currency.
    expect(fiche.f.confirmation()?.texte).toMatch(/de 2.000.FCFA à 12.450.000.FCFA/);
    await fiche.f.confirmation()?.ok();
    // The amount and the removal of the request travel in one write, so a granted request cannot
    // remain pending.
    expect(fiche.ecrits('members')).toEqual([
      { demandeMontant: { __fv: 'delete' }, montant: 12_450_000 },
    ]);
    // Polled for, so the test does not depend on the reminder being sent before `ok` resolves.
    await vi.waitUntil(() => fiche.ecrits('rappels').length);
    expect(fiche.ecrits('rappels')[0]).toMatchObject({ membreId: 'm1', type: 'validation' });
  });
});

describe('l’ancien numéro n’est pas à lui', () => {
  const bouton = "L'ancien numéro n'est pas à lui";
  // A function, so that the expiry is worked out when each test runs: one hour, 3,600,000 ms, from
  // that moment.
  const propose = () => ({
    ...modou,
    telAttente: {
      id: 'c1',
      tel: '351 234 5678',
      indicatif: '39',
      expireMs: Date.now() + 3_600_000,
    },
  });
  const ouvrir = async (plus = {}) => {
    const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [propose()], ...plus });
    // Lets callbacks of promises that have already settled run, so the next tick renders the
    // result of the capability check.
    await new Promise((fini) => setTimeout(fini));
    TestBed.tick();
    return fiche;
  };

  // Once the other person has answered, the pending number disappears from the sheet, yet the
  // button must remain. The request therefore has to carry the number and its dialling code
  // itself.
  it('se propose encore quand l’autre a répondu, et envoie le numéro lui-même', async () => {
    const fiche = await ouvrir();
    fiche.repondre('members', [modou]);
    fiche.toucher(bouton);
    expect(fiche.f.confirmation()).toMatchObject({ montre: '+39 351 234 5678' });
    await confirmer(fiche, 'Rendre son compte');
    const envoi = fiche.serveur.demandes.find(({ chemin }) => chemin === 'coordonnees');
    expect(envoi?.corps).toMatchObject({
      action: 'reprendre-numero',
      uid: 'm1',
      tel: '351 234 5678',
      indicatif: '39',
    });
    const geste = { nom: 'Envoyer le lien' };
    expect(TestBed.inject(AvisCourant).avis()).toMatchObject({ geste });
    TestBed.tick();
    // After the account has been given back, the offer must not come up again.
    expect(fiche.ecran.bouton(bouton)).toBeUndefined();
  });

  // The sheet loses its pending number here too, but by a cancellation made on this screen, which
  // withdraws the offer.
  it('ne se propose plus quand la demande est annulée ici', async () => {
    const fiche = await ouvrir();
    fiche.f.demanderAnnulation(fiche.f.attenteTel());
    await fiche.f.confirmation()?.ok();
    fiche.repondre('members', [modou]);
    expect(fiche.ecran.bouton(bouton)).toBeUndefined();
  });

  it.each([
    ['un trésorier', { role: 'tresorier' }],
    ['un serveur qui ne le sait pas', { aNeuf: false }],
  ])('ne se propose pas à %s', async (_, plus) => {
    const fiche = await ouvrir(plus);
    // The pending note is displayed, so the absent button is due to the role or the server, not to
    // an empty page.
    expect(fiche.ecran.dit()).toContain('En attente');
    expect(fiche.ecran.bouton(bouton)).toBeUndefined();
  });
});

describe('WhatsApp', () => {
  const accord = (accorde: boolean, source = 'gestion') => ({ accord: accorde, le: 1, source });

  it.each([
    { cas: 'STOP', membre: { whatsapp: accord(false, 'stop') }, dit: 'A répondu STOP' },
    { cas: 'sans numéro', membre: { tel: '' }, dit: "Ajoutez d'abord un numéro" },
  ])('$cas : un responsable n’y peut rien', async ({ membre, dit }) => {
    const fiche = await FicheOuverte.de('m1', { membres: [{ ...modou, ...membre }] });
    // Set ready beforehand, so that the disabled button comes from the member's own situation.
    fiche.f.whatsapp.waPret.set(true);
    TestBed.tick();
    expect(fiche.ecran.dit()).toContain(dit);
    expect(fiche.ecran.bouton('Accès par WhatsApp')?.disabled).toBe(true);
    expect(fiche.ecran.bouton("Envoyer l'accès")).toBeUndefined();
  });

  // The starting password may appear only while it still works. The third member still has the
  // provisional flag, but his confirmed contact shows he was nominated, and that takes precedence.
  it.each([
    { cas: 'jamais entré', membre: {}, dit: 'depart-2026' },
    { cas: 'déjà entré', membre: { mdpProvisoire: false }, dit: 'celui que vous avez choisi' },
    // Son mot de passe a fini à sa nomination.
    {
      cas: 'nommé, puis redevenu membre',
      membre: { contactConfirme: '221770000001' },
      dit: ': touchez « Mot de passe oublié »',
    },
  ])('$cas, le message sans lien personnel dit : $dit', async ({ membre, dit }) => {
    const membres = [{ ...modou, mdpProvisoire: true, ...membre }];
    const fiche = await FicheOuverte.de('m1', { membres });
    fiche.f.mdpDepart.set('depart-2026');
    // The message is encoded in the link, so it has to be decoded before its text can be searched.
    const message = decodeURIComponent(fiche.f.whatsapp.lienAccesWa());
    expect(message).toContain(dit);
    expect(message.includes('depart-2026')).toBe(dit === 'depart-2026');
  });
});

// The group changes between the request and its reply. The journal line must go to the group where
// the action began, so the group has to be remembered before waiting.
describe('un autre groupe s’ouvre avant la réponse : le journal du premier la raconte', () => {
  const LIEN = { numero: '221771234567', prenom: 'Modou', lien: 'https://exemple.sn/reinit/x' };
  const sessions = [{ id: 's1', uid: 'm1', appareil: 'Android', garde: true }];

  it.each([
    {
      geste: 'le lien de son mot de passe',
      chemin: 'mdp-oublie',
      agir: (fiche: FicheOuverte) => {
        fiche.f.mdpOuvert.set(true);
        TestBed.tick();
        fiche.toucher('Envoyer le lien par WhatsApp');
      },
    },
    {
      geste: 'un appareil déconnecté',
      chemin: 'bd/ecrire',
      agir: (fiche: FicheOuverte) => {
        // The sheet has to count as shown before the list of devices is supplied.
        fiche.f.montree.set(true);
        TestBed.tick();
        fiche.repondre('sessions', sessions);
        fiche.toucher('Android');
        fiche.ecran.hote.querySelector<HTMLElement>('[aria-label="Déconnecter Android"]')!.click();
      },
    },
  ])('$geste', async ({ chemin, agir }) => {
    const membre = { ...modou, groupeId: 'g', mdpProvisoire: true };
    const fiche = await FicheOuverte.de('m1', { role: 'admin', membres: [membre] });
    const groupes = ['g', 'h'].map((id) => ({ id, nom: id, clientUid: 'chef' }));
    fiche.repondre('groupes', groupes);
    // The fake window offers a document and `location.replace`, so the link can be loaded into it
    // without leaving the test page.
    vi.stubGlobal('open', () => ({
      document: document.implementation.createHTMLDocument(),
      location: { replace: () => undefined },
    }));
    fiche.serveur.reponses[chemin] = () => {
      // Switching inside the handler places the change exactly while the request is in flight.
      fiche.f.e.ouvrirGroupe('h');
      TestBed.tick();
      return [200, LIEN];
    };
    agir(fiche);
    await vi.waitUntil(() => fiche.ecrits('journal').length);
    // Confirms that the switch took place; without it, finding `g` in the journal would prove
    // nothing.
    expect(fiche.f.e.groupeId()).toBe('h');
    expect(fiche.ecrits('journal')).toMatchObject([{ groupeId: 'g', cible: { id: 'm1' } }]);
  });
});
