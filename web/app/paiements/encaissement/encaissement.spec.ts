/*
 * Drives Encaissement against mocked server, group and dialogue services, checking what is sent,
 * what the form keeps and what the person is told. ouvrir builds the instance inside a small
 * component and waits for its first read, so a test begins with a loaded state. The mocks live for
 * the whole run and are reset before each test. Two tests hold a save open with an unresolved
 * promise, to change the form or the group before the reply comes.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { Dialogues } from '@commun/kit/dialogues';
import type { Champs } from '@commun/regles/documents';
import { vi } from 'vitest';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Encaissement } from './encaissement';
import {
  type EtatEncaissement,
  FORMULAIRE_VIDE,
  comptesAEnregistrer,
  formulaireDe,
  waveVide,
} from './formulaire-encaissement';

const regle = (configure: boolean) => ({ configure, cle: '••1234', env: 'test' });
const GARDE = {
  actif: true,
  moyens: ['wave-lien', 'carte'],
  paytech: regle(true),
  paypal: regle(false),
};

const g = { groupeId: signal('a') };
const serveur = { lire: vi.fn(), agir: vi.fn(), oublier: vi.fn() };
const dialogues = { dire: vi.fn(), motDePasse: vi.fn() };

/**
 * inject and effect need an injection context, which building this component provides.
 */
@Component({ template: '' })
class Panneau {
  readonly e = new Encaissement(() => false);
}

/**
 * The tick runs the effect that starts the read; the ten microtask turns then let the mocked
 * promises settle.
 */
const passer = async () => {
  TestBed.tick();
  for (let tour = 0; tour < 10; tour++) await Promise.resolve();
};

async function ouvrir(): Promise<Encaissement> {
  // paytech starts unconfigured, so a later true can come from the save reply alone.
  serveur.lire.mockResolvedValue({ paytech: regle(false) } satisfies EtatEncaissement);
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      { provide: FonctionsServeur, useValue: serveur },
      { provide: Dialogues, useValue: dialogues },
    ],
  });
  const { e } = TestBed.createComponent(Panneau).componentInstance;
  await passer();
  return e;
}
const envois = () => serveur.agir.mock.calls.map(([, , corps]) => corps as Champs);

beforeEach(() => {
  // Replies are wiped along with calls, so ouvrir and the tests must set their own each time.
  vi.resetAllMocks();
  g.groupeId.set('a');
});

it('une clé part une fois, puis quitte l’écran', async () => {
  const e = await ouvrir();
  serveur.agir.mockResolvedValue(GARDE);
  e.changer({ ptCle: 'cle', ptSecret: 'secret', ppId: 'seule' });
  await e.enregistrer(true);
  // PayPal n'a pas toutes ses clés : le serveur n'a rien gardé, la personne n'a rien à retaper.
  expect(e.f()).toMatchObject({ ptCle: '', ptSecret: '', ppId: 'seule' });
  expect(e.etat()?.paytech?.configure).toBe(true);
  await e.enregistrer(true);
  // The second save sends empty keys because retenir cleared the pair the server said it held.
  expect(envois().map((corps) => corps['paytech'])).toEqual([
    { apiKey: 'cle', apiSecret: 'secret', env: 'test' },
    { apiKey: '', apiSecret: '', env: 'test' },
  ]);
});

it('redemande un mot de passe faux, et ne le garde pas', async () => {
  const e = await ouvrir();
  serveur.agir
    .mockRejectedValueOnce(new ErreurApi('mdp-requis', '', 403))
    .mockRejectedValueOnce(new ErreurApi('mdp-incorrect', '', 403))
    .mockResolvedValue(GARDE);
  dialogues.motDePasse.mockResolvedValueOnce('faux').mockResolvedValueOnce('juste');
  await e.enregistrer(false);
  await e.enregistrer(true);
  // The first save takes three sends: no password, wrong, right. The next starts without one,
  // since a password does not outlive its save.
  expect(envois().map((corps) => corps['mdp'])).toEqual([undefined, 'faux', 'juste', undefined]);
  expect(dialogues.motDePasse.mock.calls.map(([{ texte }]) => texte as string)).toEqual([
    expect.stringContaining("où arrive l'argent"),
    'Mot de passe incorrect : réessayez.',
  ]);
  expect(dialogues.dire).toHaveBeenCalledWith(
    'Paiement en ligne activé : Wave du groupe (lien), Carte bancaire',
  );
});

it('sans mot de passe, rien n’est gardé et le panneau montre de nouveau le vrai', async () => {
  const e = await ouvrir();
  serveur.agir.mockRejectedValue(new ErreurApi('mdp-requis', '', 403));
  dialogues.motDePasse.mockResolvedValue(null);
  e.changer({ vir: { actif: true, banque: '', titulaire: '', rib: 'SN08' } });
  await e.enregistrer(true);
  // Declining reloads the form, so the typed RIB gives way to the server's state.
  expect(e.f().vir.rib).toBe('');
  expect(e.note()).toEqual({
    texte: 'Modification non enregistrée (mot de passe non confirmé)',
    erreur: true,
  });
});

it('ce qui change pendant un enregistrement part juste après', async () => {
  const e = await ouvrir();
  let repondre = (_: unknown) => {};
  serveur.agir.mockReturnValueOnce(new Promise((fini) => (repondre = fini)));
  serveur.agir.mockResolvedValue(GARDE);
  const premier = e.enregistrer(true);
  e.changer({ actif: false });
  await e.enregistrer(true);
  // The second call found one in flight and left a flag; its change goes out once the first is
  // answered.
  expect(envois()).toHaveLength(1);
  repondre(GARDE);
  await premier;
  expect(envois().map((corps) => corps['actif'])).toEqual([true, false]);
});

it('un compte Wave sans son lien reste à l’écran, et ne se dit pas enregistré', async () => {
  const e = await ouvrir();
  serveur.agir.mockResolvedValue(GARDE);
  const lien = 'https://wave.example/a';
  const sansLien = { ...waveVide(), numero: '+221 77 111 11 11' };
  e.changer({ waves: [sansLien, { ...waveVide(), lien }] });
  const waves = [{ ...waveVide(), id: 'w', lien }];
  serveur.lire.mockResolvedValue({ paytech: regle(false), waves } satisfies EtatEncaissement);
  // By hand, the save ends with a reload that brings back the linked account alone; the other has
  // to be put back from the earlier form. The automatic pass does not reload.
  for (const auto of [true, false]) {
    await e.enregistrer(auto);
    expect(e.note()).toEqual({
      texte: 'Pas encore enregistré : ajoutez le lien Wave Business',
      erreur: true,
    });
    expect(
      e
        .f()
        .waves.map((w) => w.numero || w.lien)
        .sort(),
    ).toEqual([sansLien.numero, lien]);
  }
  // Two accounts on screen, one sent: the one without a link is held back each time.
  expect(envois().map((corps) => (corps['waves'] as unknown[]).length)).toEqual([1, 1]);

  // Éteint, il n'attend rien.
  e.changer({ waves: [{ ...sansLien, actif: false }] });
  await e.enregistrer(true);
  expect(e.note()?.texte).toBe('✓ Enregistré automatiquement');
});

it('la réponse d’un groupe quitté ne touche pas celui qui est ouvert', async () => {
  const e = await ouvrir();
  let repondre = (_: unknown) => {};
  serveur.agir.mockReturnValueOnce(new Promise((fini) => (repondre = fini)));
  const enregistre = e.enregistrer(true);
  g.groupeId.set('b');
  // Opening group b starts another read, which makes the pending save stale; GARDE would have set
  // configure to true.
  await passer();
  repondre(GARDE);
  await enregistre;
  expect([e.note(), e.etat()?.paytech?.configure]).toEqual([null, false]);
});

it('n’envoie que des comptes remplis', () => {
  const lien = 'https://wave.example/a';
  const waves = [{ ...waveVide(), lien, recu: 500 }, waveVide(), { ...waveVide(), lien }];
  // Of three accounts the blank one is dropped, leaving two, and recu is not sent with them.
  const corps = comptesAEnregistrer({ ...FORMULAIRE_VIDE, waves }, {});
  expect(corps.waves).toHaveLength(2);
  expect(corps).toMatchObject({ om: null, moyens: [] });
  expect('paytech' in corps || 'recu' in corps.waves[0]!).toBe(false);
});

it('lit un groupe jamais réglé, ou réglé autrement', () => {
  expect(formulaireDe({})).toEqual(FORMULAIRE_VIDE);
  const lu = formulaireDe({
    paiementEnLigne: { actif: false, moyens: ['om-lien', 'paypal', 'wave'] },
    paytech: { ...regle(true), env: 'autre' },
    paypal: { ...regle(true), env: 'live' },
  });
  // The order is the form's own, not the server's; om-lien is left out and an unknown env falls
  // back to test.
  expect(lu).toMatchObject({
    actif: false,
    moyens: ['wave', 'paypal'],
    ptEnv: 'test',
    ppEnv: 'live',
  });
});
