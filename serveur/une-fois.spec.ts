/*
 * Checks that Envois runs an action once per envoiId and gives the first answer back to a repeat.
 * Each test starts with an in-memory Magasin, a settable clock and a counter at zero; the action
 * raises the counter, so the fois returned tells whether it ran again. Building a new Envois on
 * the same Magasin plays a restart: only what was stored can still answer.
 */
import { HorlogeReglable } from './horloge.ts';
import { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';
import { Envois } from './une-fois.ts';

const AWA = { uid: 'awa', jeton: 'Bearer a' };
const IBRA = { uid: 'ibra', jeton: 'Bearer i' };
const corps = { action: 'echanger', mdp: 'baobab 2026', envoiId: 'cle-d-envoi' };

let magasin: Magasin;
let horloge: HorlogeReglable;
let envois: Envois;
let fois: number;
beforeEach(() => {
  horloge = new HorlogeReglable('2026-03-10T10:00:00Z');
  magasin = new Magasin(':memory:', horloge);
  envois = new Envois(magasin, horloge);
  fois = 0;
});
afterEach(() => magasin.fermer());

const faire = (qui = AWA, recu: object = corps, reponse: object = {}) =>
  envois.faire('tontine', { ...recu }, qui, () => ({ ...reponse, fois: ++fois }));

// rendu 1 is the first answer replayed, 2 a second run, and a text the code of the refusal. The
// second row keeps the jeton but loses the uid, and is still recognised.
it.each([
  { cas: 'le même envoi', qui: AWA, recu: corps, rendu: 1 },
  { cas: 'après que l’action a fermé son jeton', qui: { ...AWA, uid: '' }, recu: corps, rendu: 1 },
  { cas: 'un autre contenu', qui: AWA, recu: { ...corps, mdp: 'autre' }, rendu: 'envoi-different' },
  { cas: 'quelqu’un d’autre', qui: IBRA, recu: corps, rendu: 'envoi-different' },
  { cas: 'sans clé', qui: AWA, recu: { ...corps, envoiId: '' }, rendu: 2 },
])('$cas : $rendu', async ({ qui, recu, rendu }) => {
  await faire();
  // Turns a refusal into the same shape as an answer, so one toEqual covers every row.
  const second = faire(qui, recu).catch((refus: Refus) => ({ fois: refus.code }));
  expect(await second).toEqual({ fois: rendu });
});

it('une longue lecture se refait : la garder remplirait la mémoire', async () => {
  const longue = { logo: 'A'.repeat(50_000) };
  await faire(AWA, corps, longue);
  expect(await faire(AWA, corps, longue)).toMatchObject({ fois: 2 });
});

it('deux envois à la fois ne font qu’un travail', async () => {
  expect(await Promise.all([faire(), faire()])).toEqual([{ fois: 1 }, { fois: 1 }]);
});

it('un refus se rend aussi, sans recompter l’essai ; une panne se refait ; une saisie corrigée passe', async () => {
  const echouer = (erreur: Error) =>
    envois
      .faire('code', corps, AWA, () => {
        fois++;
        throw erreur;
      })
      .catch((e: Error) => e.message);
  // Elements are evaluated in order, so fois is read after both calls. The second error, 'x', is
  // never thrown: the first refusal comes back and the count stays at 1.
  expect([
    await echouer(new Refus(403, 'faux', 'Faux')),
    await echouer(new Error('x')),
    fois,
  ]).toEqual(['Faux', 'Faux', 1]);
  // Same key with another mdp: accepted after a refusal, whereas the table above expects
  // 'envoi-different' after a success.
  const corrige = envois.faire('code', { ...corps, mdp: 'juste' }, AWA, () => 'fait');
  expect(await corrige).toBe('fait');
  const panne = { ...corps, envoiId: 'autre-cle' };
  // Both failures use the same key and come back as the very same error object; neither is kept,
  // so the last call with that key still runs.
  for (const erreur of [new Error('panne'), new Refus(503, 'unavailable', 'Réessayez')]) {
    const tomber = () => Promise.reject(erreur);
    await expect(envois.faire('code', panne, AWA, tomber)).rejects.toBe(erreur);
  }
  expect(await envois.faire('code', panne, AWA, () => 'fait')).toBe('fait');
});

it('garde les réponses après un redémarrage, sauf celles qui portent un secret ; jamais le texte reçu', async () => {
  await faire();
  await faire(
    AWA,
    { ...corps, envoiId: 'avec-jeton' },
    { session: { jeton: 'secret-de-session' } },
  );
  const base = JSON.stringify(magasin.base.prepare('SELECT * FROM envois').all());
  expect(base).not.toMatch(/baobab|secret-de-session|Bearer/);
  envois = new Envois(magasin, horloge);
  expect(await faire()).toEqual({ fois: 1 });
  // The runs count 1, then 2 for 'avec-jeton'. Its answer was not stored, so after the restart the
  // action runs again and gives 3.
  expect(await faire(AWA, { ...corps, envoiId: 'avec-jeton' })).toEqual({ fois: 3 });
});

it.each([
  { action: 'creer-groupe', fonction: 'gestion', rendu: 1 },
  { action: 'definir', fonction: 'code-verrou', rendu: 2 },
])('le code que rend « $action » : $rendu fois après un redémarrage', async (cas) => {
  const demande = { action: cas.action, envoiId: 'cle-du-code' };
  const creer = () =>
    envois.faire(cas.fonction, demande, AWA, () => ({ code: 'DAH-7K2P', fois: ++fois }));
  await creer();
  envois = new Envois(magasin, horloge);
  expect(await creer()).toEqual({ code: 'DAH-7K2P', fois: cas.rendu });
});

it('un lot écrit et sa trace vont ensemble : refait après un redémarrage, il a sa première réponse', async () => {
  // The action receives garder and calls it inside the transaction that writes the expense. With
  // creer: true, writing the same id twice fails, so a replay that succeeds proves the write was
  // not redone.
  const lot = (id: string) => (garder: () => void) =>
    magasin.transaction(() => {
      magasin.ecrire([{ collection: 'depenses', id, type: 'set', creer: true }]);
      garder();
    });
  await envois.faire('ecrire', corps, AWA, lot('taxi'));
  envois = new Envois(magasin, horloge);
  expect(await envois.faire('ecrire', corps, AWA, lot('taxi'))).toEqual({});
  // A new key does run the write again, and meets the existing 'taxi'.
  await expect(envois.faire('ecrire', { envoiId: 'autre-cle' }, AWA, lot('taxi'))).rejects.toThrow(
    'existe déjà',
  );
});
