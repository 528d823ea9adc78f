/*
 * Drives the server through its HTTP routes, against a new bench for each test: signing in, the
 * life of a session across devices and groups, then malformed requests. A test often prepares its
 * case behind the routes, through `banc.serveur` or by moving `banc.horloge`, and then judges by
 * status, error code or the events of a flux. Sessions are told apart by their tokens, so most
 * scenarios open two or more and check which ones still answer. The order of steps matters: each
 * event read from a flux is consumed, and tries counted earlier in a test weigh on the later ones.
 */
import type { Champs } from '../commun/regles/documents.ts';
import { MDP_ESSAI, ouvrirBanc, type Banc } from './banc.ts';
import { hacherMdp } from './comptes.ts';
import { DEMO, GROUPES, type NomDemo } from './semence/index.ts';

/**
 * Filled only when a test starts. The `it.each` tables are built earlier, while the tests are
 * being collected, so anything in them that needs the bench is wrapped in a function such as
 * `finir`.
 */
let banc: Banc;
// `void` makes the hook resolve to nothing: Vitest gives a meaning to what `beforeEach` returns,
// taking a function as a cleanup.
beforeEach(async () => void (banc = await ouvrirBanc()));
afterEach(() => banc.serveur.fermer());

/**
 * Signs in with no token and the right password unless `plus` says otherwise. `plus` is spread
 * last, so it can replace the group code, the number or the password. The device name stays the
 * same from one try to the next.
 */
const connexion = (qui: NomDemo, plus: Champs = {}) => {
  const { code, identifiant } = banc.comptes[qui];
  const corps = { code, id: identifiant, mdp: MDP_ESSAI, appareilId: 'a', ...plus };
  return banc.demander(null, '/api/v2/connexion', corps);
};
/**
 * `type` comes before the spread, so an operation that names its own, such as `set` or `delete`,
 * replaces the default `update`. `qui` takes an account name or a token already in hand, which
 * lets a test write from one precise session.
 */
const ecrire = (qui: string, ...ops: Champs[]) =>
  banc.demander(qui, '/api/bd/ecrire', { ops: ops.map((op) => ({ type: 'update', ...op })) });
const changerMdp = (jeton: string, actuel: string, nouveau = 'kaay demb 77') =>
  banc.demander(jeton, '/api/auth/mdp', { actuel, nouveau });

describe('entrer', () => {
  it('ouvre la session du compte trouvé par son numéro, quelle que soit sa forme', async () => {
    const { identifiant } = banc.comptes.tresoriere;
    // The bare number, the number with its prefix and a space, and the number with a leading space
    // and `00` instead of `+` must all reach the same account.
    for (const id of [identifiant, `+221 ${identifiant}`, ` 00221${identifiant}`]) {
      const { statut, corps } = await connexion('tresoriere', { id });
      expect([statut, corps['uid'], corps['role'], corps['groupeId']]).toEqual([
        200,
        DEMO.tresoriere,
        'tresorier',
        GROUPES.dahira.id,
      ]);
    }
  });

  it('laisse entrer tous les comptes que la démonstration annonce, chacun dans son rôle', async () => {
    const roles: Partial<Record<NomDemo, string>> = {};
    // Goes through the keys of `DEMO`, so an account added to the demonstration without its role
    // below makes the comparison fail. `jamaisVenu` has no password yet: its refusal carries no
    // role, hence `undefined`.
    for (const qui of Object.keys(DEMO) as NomDemo[]) {
      roles[qui] = (await connexion(qui)).corps['role'] as string;
    }
    expect(roles).toEqual({
      admin: 'admin',
      tresoriere: 'tresorier',
      superviseur: 'superviseur',
      membre: 'membre',
      provisoire: 'membre',
      jamaisVenu: undefined,
      membreTontine: 'membre',
      perso: 'admin',
      association: 'admin',
      emprunteuse: 'membre',
    });
  });

  // The first four cases share one code, so the answer does not say whether the person, the
  // password or the activation was at fault. Only a missing or unknown group is named. Without
  // `qui`, the case plays `membre`.
  it.each<{ cas: string; qui?: NomDemo; plus: Champs; code: string }>([
    { cas: 'mot de passe faux', plus: { mdp: 'autre' }, code: 'auth/invalid-credential' },
    { cas: 'personne inconnue', plus: { id: '770000000' }, code: 'auth/invalid-credential' },
    {
      cas: 'compte d’un autre groupe',
      plus: { code: GROUPES.perso.code },
      code: 'auth/invalid-credential',
    },
    { cas: 'compte jamais activé', qui: 'jamaisVenu', plus: {}, code: 'auth/invalid-credential' },
    { cas: 'groupe inconnu', plus: { code: 'DAH-0000' }, code: 'groupe-inconnu' },
    { cas: 'groupe absent', plus: { code: '' }, code: 'groupe-requis' },
  ])(
    '$cas : refusé, sans le statut qui fermerait une session ouverte',
    async ({ qui, plus, code }) => {
      const { statut, corps } = await connexion(qui ?? 'membre', plus);
      expect(corps['code']).toBe(code);
      expect(statut).not.toBe(401);
    },
  );

  it('fait attendre après dix mots de passe faux, même envoyés ensemble sous d’autres formes', async () => {
    const { identifiant } = banc.comptes.membre;
    // Gives a different text for the same number at each call: `i = 0` adds no extra plus sign, `i
    // = 3` gives `+221+++` before the number. Counting by typed text would see twelve people with
    // one try each.
    const faux = (i: number) =>
      connexion('membre', { mdp: 'non', id: `+221${'+'.repeat(i)}${identifiant}` });
    // All twelve leave before any answer is back. A try must therefore be counted before its
    // password is checked: counted afterwards, the twelve would each find the limit not yet
    // reached, instead of exactly ten being checked.
    const essais = await Promise.all(Array.from({ length: 12 }, (_, i) => faux(i)));
    const refus = essais.map((r) => r.corps['code']);
    expect(refus.filter((code) => code === 'auth/invalid-credential')).toHaveLength(10);
    // The right password has to wait too, otherwise the refusal would still tell a good guess from
    // a bad one. The clock then moves 900,001 ms, one past the quarter of an hour.
    expect((await connexion('membre')).corps['code']).toBe('auth/too-many-requests');
    banc.horloge.avancer(15 * 60_000 + 1);
    expect((await connexion('membre')).statut).toBe(200);
  });

  it('sur un numéro partagé, chacun ne répond que de ses essais', async () => {
    const { magasin, comptes } = banc.serveur;
    // Gives `provisoire` the number of `membre`: from here on the same code and number lead to two
    // people, and only the password tells which one is entering.
    const data = { tel: banc.comptes.membre.identifiant };
    magasin.ecrire([{ collection: 'members', id: DEMO.provisoire, type: 'update', data }]);
    comptes.changerMdp(DEMO.provisoire, await hacherMdp('le mien 77'));
    const entrerChezSoi = async () =>
      (await connexion('membre', { mdp: 'le mien 77' })).corps['uid'];
    for (let i = 0; i < 10; i++) {
      // Entering halfway must clear only the tries of the one who enters. At the end `membre` has
      // ten failures with no entry in between and must wait, while `provisoire` has five since his
      // last entry and still gets in.
      if (i === 5) expect(await entrerChezSoi()).toBe(DEMO.provisoire);
      await connexion('membre', { mdp: 'non' });
    }
    expect((await connexion('membre')).corps['code']).toBe('auth/too-many-requests');
    expect(await entrerChezSoi()).toBe(DEMO.provisoire);
  });

  it('changer son propre mot de passe n’aide pas à deviner celui d’un autre au même numéro', async () => {
    const { magasin, comptes } = banc.serveur;
    const { identifiant: tel } = banc.comptes.admin;
    magasin.ecrire([{ collection: 'members', id: DEMO.membre, type: 'update', data: { tel } }]);
    // Both hashes are made beforehand and used in turn: even rounds set and type `devine 1`, odd
    // rounds `devine 2`.
    const [un, deux] = [await hacherMdp('devine 1'), await hacherMdp('devine 2')];
    for (let essai = 0; essai < 10; essai++) {
      comptes.changerMdp(DEMO.membre, essai % 2 ? deux : un);
      const { corps } = await connexion('admin', { mdp: essai % 2 ? 'devine 2' : 'devine 1' });
      // Each round succeeds, but as `membre`. The same password was also a wrong one for the
      // administrator who shares the number, so it counts against his account: after ten such
      // successes, his own right password has to wait.
      expect(corps['uid']).toBe(DEMO.membre);
    }
    expect((await connexion('admin')).corps['code']).toBe('auth/too-many-requests');
  });

  it('un mot de passe changé pendant qu’on le vérifie n’ouvre plus rien', async () => {
    const { comptes } = banc.serveur;
    // Hashed first, so that nothing is awaited between the start of the check below and the change
    // of password. An `await` there could let the check finish against the old password.
    const neuf = await hacherMdp('kaay demb 77');
    // Left pending on purpose. The password is right when the check starts and replaced before it
    // ends, so the answer must depend on what is stored at the end.
    const juste = comptes.verifierMdp(DEMO.membre, MDP_ESSAI);
    comptes.changerMdp(DEMO.membre, neuf);
    expect(await juste).toBe(false);
  });

  it('les matricules ne se cherchent pas à la chaîne, sans fermer l’application à tout un quartier', async () => {
    // Forty group codes tried in a row use up the right to be told which ones exist, but must not
    // stop someone who knows the right code and password.
    for (let essai = 0; essai < 40; essai++) await connexion('membre', { code: `DAH-${essai}` });
    expect((await connexion('membre')).statut).toBe(200);
    // Eleven goes one past the ten failures after which an account waits. If the answer changed at
    // that point for a real group only, the change would reveal that the group exists.
    const onze = async (plus: Champs) => {
      const dits = [];
      for (let essai = 0; essai < 11; essai++) dits.push((await connexion('membre', plus)).corps);
      return dits;
    };
    const faux = await onze({ mdp: 'non' });
    // L'application fait attendre un quart d'heure dès que le serveur parle de trop d'essais.
    expect(faux[0]!['code']).toBe('invalid-credential');
    // Compares the answers one by one, in order: an unknown group must be indistinguishable from a
    // wrong password. Entering successfully just before did not bring back the `groupe-inconnu`
    // answer.
    expect(await onze({ code: 'DAH-0000' })).toEqual(faux);
  });

  it('dit pourquoi un compte désactivé ou supprimé n’entre plus', async () => {
    // The right password is given both times, so the reason is told to someone who has proved who
    // they are. The second state is set on the account already disabled by the first.
    for (const [etat, code] of [
      ['desactive', 'compte-desactive'],
      ['supprime', 'compte-archive'],
    ] as const) {
      banc.serveur.comptes.changerEtat(DEMO.membre, etat);
      expect(await connexion('membre')).toMatchObject({ statut: 403, corps: { code } });
    }
  });
});

describe('une session', () => {
  it('renouvelle son jeton sans que l’ancien cesse de valoir, trente jours au plus', async () => {
    const ancien = await banc.jeton('membre');
    // The token is renewed on day 20, and both then work. On day 31 the renewed one is 11 days old
    // and still valid, while the first has passed its thirty days: renewing does not extend the
    // old token.
    banc.horloge.avancer(20 * 86_400_000);
    const { corps } = await banc.demander(ancien, '/api/auth/moi');
    expect((await banc.demander(ancien, '/api/v2/moi')).corps['uid']).toBe(DEMO.membre);
    banc.horloge.avancer(11 * 86_400_000);
    expect((await banc.demander(corps['jeton'] as string, '/api/v2/moi')).statut).toBe(200);
    expect(await banc.demander(ancien, '/api/v2/moi')).toMatchObject({
      statut: 401,
      corps: { code: 'auth/id-token-expired' },
    });
  });

  it('ferme les autres appareils quand le mot de passe change, flux prévenu avant la réponse', async () => {
    const [ici, ailleurs] = [await banc.jeton('provisoire'), await banc.jeton('provisoire')];
    const flux = await banc.flux(ailleurs);
    // Consumes the opening event, so that the next one read is the closing. The two refused
    // changes below must send nothing, or that next event would not be the revocation.
    await flux.suivant();
    expect(await changerMdp(ici, 'faux')).toMatchObject({
      statut: 401,
      corps: { code: 'auth/invalid-credential' },
    });
    expect((await changerMdp(ici, MDP_ESSAI, 'moussa12')).corps['code']).toBe('mdp-refuse');
    expect((await changerMdp(ici, MDP_ESSAI)).statut).toBe(200);

    expect(await flux.suivant()).toEqual({
      nom: 'erreur',
      data: { code: 'auth/id-token-revoked', motif: 'revocation' },
    });
    expect((await banc.demander(ailleurs, '/api/auth/moi')).statut).toBe(401);
    // The session that made the change stays open, and the account stops being marked as having a
    // provisional password.
    const moi = await banc.demander(ici, '/api/v2/moi');
    expect((moi.corps['profil'] as Champs)['mdpProvisoire']).toBe(false);
  });

  it('refuse pour de bon un appareil déconnecté, après lui avoir dit pourquoi', async () => {
    const perdu = await banc.jeton('membre');
    const fiche = { collection: 'sessions', id: 's1' };
    await ecrire(perdu, { ...fiche, type: 'set', creer: true, data: { uid: DEMO.membre } });
    const flux = await banc.flux(perdu);
    const pret = await flux.suivant();
    // The subscription needs the identifier that the flux gave in its first event. Following its
    // own card is how the device will learn that it was disconnected.
    await banc.demander(perdu, '/api/flux/abonner', {
      flux: pret?.data['flux'],
      ab: 'a1',
      ...fiche,
    });
    await flux.suivant();

    await ecrire('membre', { ...fiche, data: { revoquee: true } });
    // The changed card must arrive before the error that ends the flux: in the other order, the
    // device would be cut off without seeing the reason.
    expect((await flux.suivant())?.data['doc']).toMatchObject({ data: { revoquee: true } });
    expect((await flux.suivant())?.data['code']).toBe('auth/id-token-revoked');
    const refus = async () => (await banc.demander(perdu, '/api/v2/moi')).corps['code'];
    // The refusal is not immediate, since the device keeps a moment to learn of its disconnection.
    // The test therefore asks again, for ten seconds at most, until the code appears.
    await vi.waitFor(async () => expect(await refus()).toBe('appareil-deconnecte'), 10_000);
    // Rendre la fiche « non révoquée » ne rouvre rien.
    await ecrire('membre', { ...fiche, data: { revoquee: false } });
    // Beyond the thirty days of a token. Forgetting the old revocation by then must not make the
    // token valid again, so only the 401 is checked.
    banc.horloge.avancer(35 * 86_400_000);
    expect((await banc.demander(perdu, '/api/v2/moi')).statut).toBe(401);
  });

  describe('passée d’un groupe à un autre', () => {
    const basculer = async (jeton: string, uid: string) => {
      const corps = { action: 'basculer', uid };
      return (await banc.demander(jeton, '/.netlify/functions/espace', corps)).corps;
    };
    const fiche = (id: string, uid: string) => ({ collection: 'sessions', id, data: { uid } });
    // Spread after `fiche(...)`, it replaces the whole `data`: the write then carries `revoquee`
    // alone, without the `uid`.
    const revoquee = { data: { revoquee: true } };
    const ouvertes = async (...jetons: unknown[]) => {
      const reponses = jetons.map((jeton) => banc.demander(String(jeton), '/api/v2/moi'));
      return (await Promise.all(reponses)).map(({ statut }) => statut === 200);
    };

    // `seconde` comes from `perdu`, and `ailleurs` from `seconde`, so the chain is two steps long
    // and crosses two accounts. Only `s1` is revoked, yet the whole chain must end; a separate
    // sign-in to the same account stays open.
    it('finit avec l’appareil déconnecté, dans tous ses groupes', async () => {
      const perdu = await banc.jeton('membre');
      await ecrire(perdu, { ...fiche('s1', DEMO.membre), type: 'set' });
      const { jeton: seconde } = await basculer(perdu, DEMO.membre);
      const { jeton: ailleurs } = await basculer(String(seconde), DEMO.membreTontine);
      await ecrire(String(ailleurs), { ...fiche('s2', DEMO.membreTontine), type: 'set' });
      await ecrire('membre', { ...fiche('s1', DEMO.membre), ...revoquee });
      expect(await ouvertes(seconde, ailleurs, await banc.jeton('membre'))).toEqual([
        ...[false, false, true],
      ]);
      // Le temps qu'il apprenne sa déconnexion ne lui en ouvre pas une autre.
      expect(await basculer(perdu, DEMO.membre)).not.toHaveProperty('jeton');
      // Il ne compte plus parmi les appareils de l'autre groupe.
      expect(banc.serveur.magasin.champs('sessions', 's2')).toMatchObject(revoquee.data);
    });

    it('ne revient pas d’un groupe lié après un nouveau mot de passe, sauf là où il s’est choisi', async () => {
      const [perdu, ici] = [await banc.jeton('membre'), await banc.jeton('membreTontine')];
      // Closes `ici`, opened before this change. `avant` is opened after it, so it starts out
      // valid.
      banc.serveur.comptes.changerMdp(DEMO.membreTontine, await hacherMdp('un autre 77'));
      const avant = await banc.jeton('membreTontine');
      const { jeton: ailleurs } = await basculer(perdu, DEMO.membreTontine);
      const { jeton: gardee } = await basculer(avant, DEMO.membre);
      expect((await changerMdp(String(gardee), MDP_ESSAI)).statut).toBe(200);
      // `gardee` chose the password and stays, as does `avant`, from which it was opened. `perdu`
      // closes as another session of the changed account, and `ailleurs` closes with it because it
      // was opened from `perdu`, although it belongs to the other account.
      expect(await ouvertes(ici, perdu, ailleurs, gardee, avant)).toEqual([
        ...[false, false, false, true, true],
      ]);
    });

    it('un appareil emporte ses connexions restées sans fiche', async () => {
      const [ancienne, recente] = [await banc.jeton('membre'), await banc.jeton('membre')];
      const data = { uid: DEMO.membre, appareilId: 'a1' };
      await ecrire(ancienne, { ...fiche('s1', DEMO.membre), data, type: 'set' });
      // Once its card is deleted, `ancienne` is tied to the device only by the name `a1` kept in
      // `postes`. Revoking `s2`, which carries the same name, must find it there; the last sign-in
      // gave no such name and stays open.
      await ecrire(recente, { ...fiche('s1', DEMO.membre), type: 'delete' });
      await ecrire(recente, { ...fiche('s2', DEMO.membre), data, type: 'set' });
      await ecrire('membre', { ...fiche('s2', DEMO.membre), ...revoquee });
      expect(await ouvertes(ancienne, await banc.jeton('membre'))).toEqual([false, true]);
    });
  });

  it('les noms d’un appareil s’oublient avec la dernière de ses connexions, pas avant', async () => {
    const noms = () => banc.serveur.magasin.base.prepare('SELECT * FROM postes').all().length;
    // `surFin` puts the search off to a microtask. Waiting for one here lets it run before the
    // rows are counted.
    const desactiver = async (uid: string) => {
      banc.serveur.essais.changerCompte(uid, 'desactive');
      await Promise.resolve();
    };
    const premiere = await banc.jeton('membre');
    const fiche = (id: string, appareilId: string) => ({
      collection: 'sessions',
      id,
      type: 'set',
      data: { uid: DEMO.membre, appareilId },
    });
    // One connection giving two device names makes two rows in `postes`, hence the 2 expected
    // below.
    await ecrire(premiere, fiche('s1', 'a1'), fiche('s2', 'a2'));
    const basculer = { action: 'basculer', uid: DEMO.membreTontine };
    await banc.demander(premiere, '/.netlify/functions/espace', basculer);
    await desactiver(DEMO.membre);
    // L'autre groupe est encore ouvert sur cet appareil : c'est par ces noms qu'on l'y déconnecte.
    expect(noms()).toBe(2);
    await desactiver(DEMO.membreTontine);
    expect(noms()).toBe(0);
  });

  it('passé vingt fois d’un groupe à l’autre, un appareil se quitte en cherchant ses noms une fois', async () => {
    const { comptes, magasin } = banc.serveur;
    const jeton = await banc.jeton('membre');
    const ici = await comptes.lireJeton(jeton);
    for (let fois = 0; fois < 20; fois++) await comptes.ouvrir(DEMO.membre, undefined, ici);
    // Spied on only now, so that the twenty openings are not counted. Leaving ends many
    // connections of one account together, and `surFin` must merge them into a single search.
    const requetes = vi.spyOn(magasin, 'requete');
    expect((await banc.demander(jeton, '/api/auth/deconnexion', {})).statut).toBe(200);
    // `[^]*` also crosses line breaks. Requiring `finies` first picks the query of
    // `#oublierFinies` and leaves out the plain deletion made by `quitter`.
    const recherches = requetes.mock.calls.filter(([sql]) =>
      /finies[^]*DELETE FROM postes/.test(sql),
    );
    expect(recherches).toHaveLength(1);
    requetes.mockRestore();
  });

  it.each<{ cas: string; finir: (jeton: string) => Promise<unknown> }>([
    {
      cas: 'quitté, sa fiche déjà effacée',
      // The card goes first, so the sign-out cannot read the device name from it: `quitter` finds
      // it in `postes`.
      async finir(jeton) {
        await ecrire(jeton, { collection: 'sessions', id: 's1', type: 'delete' });
        await banc.demander(jeton, '/api/auth/deconnexion', {});
      },
    },
    {
      cas: 'déconnecté d’un autre appareil',
      finir: () => ecrire('membre', { collection: 'sessions', id: 's1', data: { revoquee: true } }),
    },
  ])('un appareil $cas ne reçoit plus de notifications, les autres si', async ({ finir }) => {
    const uid = DEMO.membre;
    const creer = { type: 'set', creer: true };
    const adresse = (id: string, appareilId: string) => ({
      collection: 'jetonsPush',
      id,
      ...creer,
      data: { uid, membreId: uid, appareilId },
    });
    const prete = await banc.jeton('membre');
    const fiche = { collection: 'sessions', id: 's1', ...creer };
    await ecrire(prete, { ...fiche, data: { uid, appareilId: 'prete' } });
    // Two addresses of the same person on two devices. Only the one bearing the name of the device
    // that leaves may go, which rules out erasing by `uid` alone.
    await ecrire(prete, adresse('a1', 'prete'), adresse('a2', 'autre'));
    await finir(prete);
    const { magasin } = banc.serveur;
    expect(magasin.chercher({ collection: 'jetonsPush' }).map((d) => d.id)).toEqual(['a2']);
  });

  it.each<{ cas: string; finir: () => unknown; code: string; motif: string }>([
    {
      cas: 'désactivé',
      finir: () => banc.serveur.essais.changerCompte(DEMO.membre, 'desactive'),
      code: 'auth/user-disabled',
      motif: 'desactivation',
    },
    {
      cas: 'supprimé par un administrateur',
      finir: () =>
        ecrire('admin', {
          collection: 'members',
          id: DEMO.membre,
          data: { supprime: true, tel: '' },
        }),
      code: 'auth/user-not-found',
      motif: 'suppression',
    },
  ])('un compte $cas perd sa session avec son motif', async ({ finir, code, motif }) => {
    const flux = await banc.flux('membre');
    await flux.suivant();
    await finir();
    expect((await flux.suivant())?.data).toEqual({ code, motif });
    // `null` marks the end of the flux: the reason is the last thing sent. A later request must
    // give the same code, for an application that was not listening.
    expect(await flux.suivant()).toBeNull();
    expect((await banc.demander('membre', '/api/auth/moi')).corps['code']).toBe(code);
  });

  it('les droits se lisent une fois tout l’envoi arrivé, aussi lent soit-il', async () => {
    const corps = JSON.stringify({ action: 'creer', groupeId: GROUPES.dahira.id });
    const jeton = await banc.jeton('tresoriere');
    const retirer = () =>
      ecrire('admin', {
        collection: 'members',
        id: DEMO.tresoriere,
        data: { profil: 'membre' },
      });
    // The body is released only after the administrator's write has gone through. The token still
    // says treasurer and the request has already left, so rights read before the end of the body
    // would let it pass.
    const body = new ReadableStream({
      async pull(envoi) {
        await retirer();
        envoi.enqueue(new TextEncoder().encode(corps));
        envoi.close();
      },
    });
    const envoi = { method: 'POST', headers: { Authorization: `Bearer ${jeton}` }, body };
    // Node requires `duplex: 'half'` when a request body is a stream; the cast is there because
    // the `RequestInit` type may not know the field.
    const lent = { ...envoi, duplex: 'half' } as RequestInit;
    expect((await banc.serveur.app.request('/.netlify/functions/tontine', lent)).status).toBe(403);
  });
});

// A case without `code` expects 400 and `invalid-argument`; giving one means 413. The heavy body
// is not JSON either, so its `trop-lourd` shows that size is judged before the content is parsed.
it.each<{ cas: string; chemin: string; corps: unknown; code?: string }>([
  { cas: 'un corps qui n’est pas du JSON', chemin: '/api/bd/ecrire', corps: '{' },
  { cas: 'un lot qui n’est pas une liste', chemin: '/api/bd/ecrire', corps: { ops: 1 } },
  {
    cas: 'un nom qui toucherait tous les objets du serveur',
    chemin: '/api/bd/ecrire',
    corps: {
      ops: [{ collection: 'members', id: 'a', type: 'update', data: { '__proto__.x': 1 } }],
    },
  },
  {
    cas: 'un opérateur inconnu',
    chemin: '/api/bd/requete',
    corps: { collection: 'members', filtres: [['groupeId', '!=', 'x']] },
  },
  {
    cas: 'trop de valeurs',
    chemin: '/api/bd/requete',
    corps: { collection: 'members', filtres: [['groupeId', 'in', Array(31).fill('x')]] },
  },
  {
    cas: 'un ordre qui ferait échouer les écritures des autres',
    chemin: '/api/bd/requete',
    corps: { collection: 'groupes', filtres: [['clientUid', '==', DEMO.admin]], orderBy: [[5]] },
  },
  {
    cas: 'un envoi qui remplirait la mémoire',
    chemin: '/api/v2/connexion',
    corps: 'x'.repeat(17 * 1024 * 1024),
    code: 'trop-lourd',
  },
])('refuse $cas avec un code et une phrase', async ({ chemin, corps, code }) => {
  // Sent without the bench's helper so that a text goes out as it is: `{` must reach the server as
  // broken JSON, not as a quoted string.
  const reponse = await banc.serveur.app.request(chemin, {
    method: 'POST',
    headers: { Authorization: `Bearer ${await banc.jeton('admin')}` },
    body: typeof corps === 'string' ? corps : JSON.stringify(corps),
  });
  expect(reponse.status).toBe(code ? 413 : 400);
  expect(await reponse.json()).toEqual({
    code: code ?? 'invalid-argument',
    erreur: expect.any(String) as string,
  });
});
