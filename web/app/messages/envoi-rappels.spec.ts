/*
 * Checks envoyerRappels against a test server: how writes and alerts are cut into batches, and
 * what a repeated call does after a failure. Failures are planned by the rank of the write in
 * `pannes`, or through `reponseAlerte` for the alert call. The resume tests send once, send again,
 * then count what the collections hold. The ids of an unfinished sending survive between calls,
 * which lets the second one fill the gaps instead of starting over.
 */
import { erreurReseau } from '@commun/donnees/erreur-api';
import { ServeurDocuments } from '@commun/donnees/essais/serveur-documents';
import type { Champs } from '@commun/regles/documents';
import { ErreurFonctionRappel, type OptionsEnvoiRappels, envoyerRappels } from './envoi-rappels';

const options: OptionsEnvoiRappels = { groupeId: 'g', titre: 'Gamou — Rappel', par: 'awa' };
/**
 * With no `sujet` in the options, the texts are part of what identifies a sending, so another
 * `texte` makes another sending.
 */
const membres = (nb: number, texte = 'Bonjour') =>
  Array.from({ length: nb }, (_, i) => ({ membreId: `m${i}`, prenom: 'Awa', texte }));

let serveur: ServeurDocuments;
/**
 * Lists members, not message ids: someone served twice appears twice.
 */
const boites = () => serveur.de('rappels').map(({ membreId }) => membreId);
beforeEach(() => {
  // Ids of unfinished sendings stay on the device; left there, one test's sending could be resumed
  // by the next.
  localStorage.clear();
  serveur = new ServeurDocuments();
});

it.each([
  { nb: 0, lots: [1], appels: [] },
  { nb: 450, lots: [450, 1], appels: [450] },
  { nb: 501, lots: [450, 52], appels: [500, 1] },
])('$nb destinataires : lots et alertes bornés', async ({ nb, lots, appels }) => {
  const vus: number[] = [];
  const progres = (deposes: number) => vus.push(deposes);
  const recu = await envoyerRappels(serveur, membres(nb), { ...options, progres });
  // The sending's own record takes the first place, so 501 members make 502 writes, cut as 450 and
  // 52, while the alerts, 500 per call, go out as 500 and 1.
  expect(serveur.lots).toEqual(lots);
  expect(serveur.alertes.map((a) => (a['envois'] as unknown[]).length)).toEqual(appels);
  expect(recu).toMatchObject({ notifies: appels.length, echecs: 0 });
  expect(vus.at(-1)).toBe(nb);
});

it.each(['coupure', 'reponse-perdue'] as const)(
  'après une %s au deuxième lot, le même envoi finit sans doubler personne',
  async (panne) => {
    serveur.pannes = { 2: panne };
    await expect(envoyerRappels(serveur, membres(1000), options)).rejects.toMatchObject({
      code: 'reseau',
    });
    // Un autre envoi entre les deux essais n'efface pas le souvenir du premier.
    await envoyerRappels(serveur, membres(1, 'Autre'), options);
    // The first batch is refused as already existing, so the stored messages are read back and
    // only the missing ones are written: 1000 in the end, plus the one of the other sending.
    const { envoiId } = await envoyerRappels(serveur, membres(1000), options);
    expect(boites()).toHaveLength(1001);
    expect(serveur.de('rappelsEnvois').map(({ id }) => id)).toContain(envoiId);
    // Une fois déposé, le même message peut se renvoyer exprès.
    expect((await envoyerRappels(serveur, membres(1000), options)).envoiId).not.toBe(envoiId);
  },
);

describe('un rappel aux retardataires, coupé puis repris', () => {
  const complets: OptionsEnvoiRappels = {
    ...options,
    sujet: 'Bonjour {prenom}, il vous reste {mois}',
    // Called for each part when the recipients are split, so `nb` is the size of that part and not
    // of the whole list.
    notes: ({ length: nb }) => ({
      trace: { groupeId: 'g', type: 'rappel', titre: 'Retard', nb, par: 'awa', parNom: 'Awa' },
      journal: (alertes, id) => [
        {
          collection: 'journal',
          id,
          type: 'set',
          creer: true,
          data: { groupeId: 'g', texte: `${nb} dont ${alertes} alerté` },
        },
      ],
    }),
  };
  // The date is fixed because ids are kept only until midnight, and fake timers let the waits
  // between retries pass at once.
  beforeEach(() => vi.useFakeTimers({ now: new Date('2026-03-10T10:00:00Z') }));
  afterEach(() => vi.useRealTimers());

  async function envoyer(liste: ReturnType<typeof membres>): Promise<unknown> {
    // The rejection is turned into a value right away: it may come while the clock is being
    // advanced, before anyone awaits it.
    const fini = envoyerRappels(serveur, liste, complets).catch((cause: unknown) => cause);
    await vi.advanceTimersByTimeAsync(60_000);
    return fini;
  }

  // Les deux premiers lots portent les messages, le troisième est la ligne du journal.
  // Une fois écrite la ligne de l'envoi, qui s'y ajoute a le sien, et sa ligne.
  it.each<{ quand: string; nbs: number[]; pannes?: ServeurDocuments['pannes']; alerte?: Error }>([
    { quand: 'au premier lot', nbs: [500], pannes: { 1: 'coupure' } },
    { quand: 'au premier lot, arrivé', nbs: [500], pannes: { 1: 'reponse-perdue' } },
    { quand: 'au second lot', nbs: [500], pannes: { 2: 'coupure' } },
    { quand: 'au second lot, arrivé', nbs: [500, 1], pannes: { 2: 'reponse-perdue' } },
    { quand: 'avant les alertes', nbs: [500, 1], alerte: erreurReseau() },
    {
      quand: 'avant le journal',
      nbs: [500, 1],
      pannes: { 3: 'coupure', 4: 'coupure', 5: 'coupure', 6: 'coupure' },
    },
  ])('$quand : chacun a son message une fois, et tout est noté', async (cas) => {
    const { nbs, pannes, alerte } = cas;
    serveur.pannes = pannes ?? {};
    serveur.reponseAlerte = alerte ?? { notifies: 3 };
    expect(await envoyer(membres(500, 'Il vous reste 2 mois'))).toBeInstanceOf(Error);
    serveur.reponseAlerte = { notifies: 3 };
    // Entre-temps, le premier a tout payé, les autres un mois, et un nouveau est en retard.
    const ensuite = membres(501, 'Il vous reste 1 mois').slice(1);
    // m0 has left and m500 is new. If the first try had already written its trace, m500 gets a
    // sending of one, hence two alert calls and 3 + 3 notified; otherwise m500 simply joins the
    // resumed sending.
    expect(await envoyer(ensuite)).toMatchObject({ notifies: 3 * nbs.length });
    expect(new Set(boites()).size).toBe(boites().length);
    expect(boites()).toEqual(expect.arrayContaining(ensuite.map(({ membreId }) => membreId)));
    expect(serveur.de('rappelsEnvois')).toHaveLength(nbs.length);
    expect(serveur.de('messagesEnvoyes').map(({ nb }) => nb)).toEqual(nbs);
    expect(serveur.de('journal')).toHaveLength(nbs.length);
    // L'alerte dit ce que le membre lira dans sa boite.
    const textes = new Map(serveur.de('rappels').map(({ id, texte }) => [id, texte]));
    const alertes = serveur.alertes.slice(-nbs.length).flatMap((a) => a['envois'] as Champs[]);
    // A member served in the first try still has "2 mois" in the box, so the resumed alert must
    // carry that text and not the new one.
    expect(alertes.filter((a) => textes.get(String(a['rappelId'])) !== a['corps'])).toEqual([]);
    // Fini, le même rappel peut se renvoyer exprès, et le lendemain aussi.
    await envoyer(ensuite);
    expect(serveur.de('rappelsEnvois')).toHaveLength(nbs.length + 1);
  });

  it('les alertes manquent deux fois : qui s’est ajouté entre-temps n’a encore qu’un message', async () => {
    serveur.reponseAlerte = erreurReseau();
    await envoyer(membres(3));
    expect(await envoyer(membres(4))).toMatchObject({ aReprendre: true });
    serveur.reponseAlerte = { notifies: 1 };
    // m3 came after the first sending and m4 after the second: the call walks three nested
    // sendings of 3, 1 and 1, each alerted with one call.
    expect(await envoyer(membres(5))).toMatchObject({ notifies: 3 });
    expect(boites()).toEqual(['m0', 'm1', 'm2', 'm3', 'm4']);
    expect(serveur.de('messagesEnvoyes').map(({ nb }) => nb)).toEqual([3, 1, 1]);
    expect(serveur.de('journal')).toHaveLength(3);
  });

  it('l’événement dont il parle a changé entre-temps : c’est un autre rappel', async () => {
    const dire = (details: string) => {
      const fini = envoyerRappels(serveur, membres(2), { ...complets, details });
      return Promise.all([fini.catch(() => null), vi.advanceTimersByTimeAsync(60_000)]);
    };
    // Alerts must keep failing here: a finished sending is forgotten, and the repeat with the same
    // date would then count as new.
    serveur.reponseAlerte = erreurReseau();
    await dire('le 20 mars');
    await dire('le 20 mars');
    expect(boites()).toHaveLength(2);
    await dire('le 27 mars');
    expect(boites()).toHaveLength(4);
  });

  it('le lendemain, c’est un autre rappel', async () => {
    serveur.pannes = { 2: 'coupure' };
    await envoyer(membres(500));
    vi.setSystemTime(new Date('2026-03-11T08:00:00Z'));
    await envoyer(membres(500));
    expect(serveur.de('rappelsEnvois')).toHaveLength(2);
    // The first day left 449 messages, since the record filled one of the 450 places; the next day
    // adds a full 500.
    expect(boites()).toHaveLength(949);
  });
});

it('des alertes manquées laissent les messages déposés, et le disent', async () => {
  serveur.reponseAlerte = new Error('');
  const manque = await envoyerRappels(serveur, membres(501), options).catch((e: unknown) => e);
  expect(manque).toBeInstanceOf(ErreurFonctionRappel);
  expect(manque).toMatchObject({
    code: 'fonction-rappel',
    message: 'Serveur de notifications indisponible',
  });
  expect(serveur.de('rappelsEnvois')).toMatchObject([
    { id: (manque as ErreurFonctionRappel).envoiId },
  ]);
  // 501 messages would take two calls, but the first failure ends the loop.
  expect(serveur.alertes).toHaveLength(1);
  expect(boites()).toHaveLength(501);
});
