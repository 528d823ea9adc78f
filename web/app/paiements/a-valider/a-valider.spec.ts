/*
 * Tests the three screens where payments are validated or refused: the short card, the side panel
 * and the full inbox. `espace` replaces the management state and the data client with fakes, and
 * records each decision as a pending request that the test answers itself. A test therefore
 * clicks, checks what was sent, answers with `repondre`, runs change detection and reads the
 * screen. The nested group covers the question asked when a gift already noted by hand may be the
 * same money.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { ErreurApi } from '@commun/donnees/erreur-api';
import { AvisCourant } from '@commun/kit/avis';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { DonNote } from '@commun/regles/argent/actions';
import type { Paiement } from '@commun/regles/enregistrements';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { PaiementsAValider } from './paiements-a-valider';
import { PaiementsWave } from './paiements-wave';
import { VoletPaiements } from './volet-paiements';

/**
 * `n` sets the id, the name and the creation time together, so a smaller `n` is an older payment:
 * `paiement(3)` is p3, "Awa 3", created at 3.
 */
const paiement = (n: number, champs: Partial<Paiement> = {}): Paiement => ({
  id: `p${n}`,
  statut: 'en_attente',
  type: 'cotisation',
  mois: ['Mars'],
  montant: 5000,
  fournisseur: 'wave-lien',
  membreNom: `Awa ${n}`,
  creeLe: { __ts: n },
  ...champs,
});

/**
 * What the fake server answers: nothing or a text for a success, an `ErreurApi` for a failure, or
 * a gift that may be the same money.
 */
type Reponse = (recu?: string | ErreurApi | { memeArgent: DonNote }) => Promise<void>;

/**
 * `sait` is the reply to any question about what the server supports; false plays a server that
 * does not know the gift check.
 */
function espace(paiements: Paiement[], sait = true) {
  // `undefined` stands for a list that has not arrived, which differs from an empty one.
  const liste = signal<Paiement[] | undefined>(paiements);
  const bloque = signal(false);
  const decisions: { demande: unknown[]; repondre: Reponse }[] = [];
  const vus: string[][] = [];
  // Returned by `tenir`, so a test can count how often a held payment is released.
  const laisserPartir = vi.fn();
  const g = {
    uid: 'moi',
    estGestion: true,
    debutAnnee: () => 0,
    repere: () => '',
    lectureSeule: bloque,
    paiementsAValider: () => liste() ?? [],
    wavesSuivis: () => liste() ?? [],
    paiements: {
      enAttente: { docs: liste, erreur: () => null, reessayer: () => undefined },
      decisions: () => new Map(),
      tenir: () => laisserPartir,
    },
    afficheGrande: { ouvrir: vi.fn() },
    // Removes the decided payment from the shared list, which is how a row leaves the card after a
    // success.
    noterPaiementDecide: (id: string) => liste.update((l) => l?.filter((p) => p.id !== id)),
    voirPaiementsWave: (ids: string[]) => Promise.resolve(vus.push(ids)),
    // The promise stays pending until the test calls `repondre`, which leaves time to look at the
    // screen while a decision is on its way.
    decidePaiementWave: (...demande: unknown[]) =>
      new Promise((reussir, rater) => {
        const repondre: Reponse = async (recu) => {
          if (recu instanceof ErreurApi) rater(recu);
          else reussir(typeof recu === 'object' ? recu : { message: recu });
          // Lets the awaits chained behind the answer run, so that the caller can check their
          // effects straight after `await repondre()`.
          for (let tour = 0; tour < 6; tour++) await Promise.resolve();
        };
        decisions.push({ demande, repondre });
      }),
  };
  // Only p1 gets an image; any other id gets a text/html data URL, which must not be shown as a
  // capture.
  const lire = (_: string, id: string) =>
    Promise.resolve({
      data: { data: id === 'p1' ? 'data:image/webp;base64,AA' : 'data:text/html,' },
    });
  TestBed.configureTestingModule({
    providers: [
      { provide: EspaceGestion, useValue: g },
      {
        provide: ClientDonnees,
        useValue: {
          ...{ lire, horsLigne: () => false, arrivee: () => null },
          sait: () => Promise.resolve(sait),
        },
      },
    ],
  });
  const { avis } = TestBed.inject(AvisCourant);
  return { g, liste, bloque, decisions, vus, laisserPartir, avis };
}

it('la carte montre les cinq plus anciens, et une décision à la fois', async () => {
  // Given newest first on purpose: the card has to sort them itself to show 1 to 5.
  const { decisions, liste, avis } = espace([7, 6, 5, 4, 3, 2, 1].map((n) => paiement(n)));
  const ecran = TestBed.createComponent(PaiementsAValider);
  const ouvertures = vi.fn();
  ecran.componentInstance.ouvrir.subscribe(ouvertures);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  const noms = () => vue.textes('li:not(.part) .w-etendu');
  expect(noms()).toEqual(['Awa 1', 'Awa 2', 'Awa 3', 'Awa 4', 'Awa 5']);
  vue.bouton('Voir les 7 paiements')!.click();
  vue.bouton('Awa 3')!.click();
  // One opening from the "see all" button and one from the payer's name.
  expect(ouvertures).toHaveBeenCalledTimes(2);

  // Clicks the button of each displayed row in the same turn, yet a single request may leave, the
  // one for p1.
  vue.hote.querySelectorAll<HTMLButtonElement>('.w-btn-nuit').forEach((b) => b.click());
  expect(decisions.map((d) => d.demande)).toEqual([['p1', 'valider', '']]);
  // After a network failure the payment stays in the list and can be tried again.
  await decisions[0]!.repondre(new ErreurApi('reseau', 'Pas de connexion internet'));
  expect(avis()?.texte).toBe('Pas de connexion au serveur : réessayez');
  ecran.detectChanges();
  expect(noms()).toContain('Awa 1');

  vue.bouton('Valider')!.click();
  // The answer carries no message, so the notice is the sentence built from the member's name.
  await decisions[1]!.repondre();
  ecran.detectChanges();
  expect([avis()?.texte, noms()[0]]).toEqual(['Paiement de Awa 1 validé', 'Awa 2']);
  expect(vue.bouton('Voir les 6 paiements')).toBeDefined();
  liste.set([]);
  ecran.detectChanges();
  // With nothing left to validate, the card shows no text at all.
  expect(vue.dit()).toBe('');
});

describe('un don déjà noté à la main', () => {
  const don: DonNote = {
    ...{ id: 'd1', montant: 1500, date: '2026-03-10' },
    ...{ mode: 'Espèces', parNom: 'Awa Fall' },
  };
  // The gift question concerns event payments only; the default 'cotisation' type would send its
  // decision without it.
  const evenement = { type: 'evenement', evenementNom: 'Gamou', montant: 1500 };

  async function valider(sait?: boolean) {
    const monde = espace([paiement(1, evenement)], sait);
    const ecran = TestBed.createComponent(PaiementsAValider);
    ecran.detectChanges();
    new EcranMonte(ecran).bouton('Valider')!.click();
    // The request leaves after an asynchronous check of what the server supports, so it is not
    // there yet right after the click.
    await vi.waitUntil(() => monde.decisions.length);
    return { ...monde, ecran };
  }
  // Searched in the whole document, not in the screen's own element.
  const dialogue = () => document.querySelector<HTMLElement>('w-meme-argent');
  const repondre = (texte: string) =>
    [...dialogue()!.querySelectorAll('button')].find((b) => b.textContent.includes(texte))!.click();

  // Yes names the gift as this same money; no adds it to the gifts already ruled out, and the
  // request is sent again with that.
  it.each([
    { dit: 'Oui', suite: { don: 'd1' } },
    { dit: 'Non', suite: { autres: ['d1'] } },
  ])('« $dit » : le paiement se valide en le sachant', async ({ dit, suite }) => {
    const { decisions, ecran, avis } = await valider();
    await decisions[0]!.repondre({ memeArgent: don });
    ecran.detectChanges();
    // The dots in "1.500.FCFA" match whichever kind of space the number formatting puts there.
    expect(dialogue()!.textContent).toMatch(
      /Awa Fall a déjà noté 1.500.FCFA de Awa 1 \(Espèces, le 10 mars\) pour « Gamou »/,
    );
    repondre(dit);
    await vi.waitUntil(() => decisions.length > 1);
    expect(decisions[1]!.demande).toEqual(['p1', 'valider', '', suite]);
    await decisions[1]!.repondre();
    ecran.detectChanges();
    expect([dialogue(), avis()?.texte]).toEqual([null, 'Paiement de Awa 1 validé']);
  });

  it('renoncer ne décide rien', async () => {
    const { decisions, ecran, avis } = await valider();
    await decisions[0]!.repondre({ memeArgent: don });
    ecran.detectChanges();
    // A click on the backdrop gives up: the answer is null, not "no".
    dialogue()!.querySelector<HTMLElement>('.w-fond-flou')!.click();
    await vi.waitUntil(() => {
      ecran.detectChanges();
      return !dialogue();
    });
    // Still one request and no notice, and the button works again because the payment is no longer
    // marked as being decided.
    expect([decisions.length, avis()]).toEqual([1, null]);
    expect(new EcranMonte(ecran).bouton('Valider')!.disabled).toBe(false);
  });

  it('deux questions se posent l’une après l’autre', async () => {
    const { decisions } = espace([paiement(1, evenement), paiement(2, evenement)]);
    const ecran = TestBed.createComponent(PaiementsWave);
    ecran.detectChanges();
    const valider = [...new EcranMonte(ecran).hote.querySelectorAll('.w-btn-nuit')];
    // Unlike the card, the inbox lets two payments be decided at the same time, so both requests
    // leave.
    valider.forEach((bouton) => (bouton as HTMLButtonElement).click());
    await vi.waitUntil(() => decisions.length === 2);
    for (const { repondre } of decisions) await repondre({ memeArgent: don });
    // Both questions are already queued and the dialog shows the first. Each yes sends one more
    // request, so the total goes from 2 to 3, then 4, before the next name is checked.
    for (const [rang, nom] of ['Awa 1', 'Awa 2'].entries()) {
      ecran.detectChanges();
      expect(dialogue()?.textContent).toContain(`de ${nom} (`);
      repondre('Oui');
      await vi.waitUntil(() => decisions.length === 3 + rang);
    }
    // The first two requests are the ones that raised the questions; the confirmations come after
    // them.
    const dits = decisions.slice(2).map(({ demande }) => demande);
    expect(dits).toEqual(['p1', 'p2'].map((id) => [id, 'valider', '', { don: 'd1' }]));
  });

  it('l’écran quitté avant elle, le paiement n’est plus tenu', async () => {
    const { decisions, ecran, laisserPartir } = await valider();
    // Once the screen is destroyed nobody can answer, so the question resolves to giving up and
    // the held payment is released exactly once.
    ecran.destroy();
    await decisions[0]!.repondre({ memeArgent: don });
    expect(laisserPartir).toHaveBeenCalledOnce();
  });

  it('ailleurs, la question ne se pose pas', async () => {
    const { decisions } = await valider(false);
    // No fourth argument: the request is the plain one, with no mention of gifts.
    expect(decisions[0]!.demande).toEqual(['p1', 'valider', '']);
  });
});

it('le volet montre les captures, et ne dit pas « tout est vérifié » d’une liste qui manque', async () => {
  const { g, liste } = espace([
    paiement(1, { preuve: { le: 1 } }),
    paiement(2, { preuve: { le: 1 } }),
  ]);
  const ecran = TestBed.createComponent(VoletPaiements);
  // The captures are read asynchronously, so the screen must settle before images are counted.
  await ecran.whenStable();
  const vue = new EcranMonte(ecran);
  expect(vue.dit()).toContain("2 en attente · les plus anciens d'abord");
  // Two payments have a proof, but p2's content is not an image.
  expect(vue.hote.querySelectorAll('img')).toHaveLength(1);
  vue.bouton('Awa 1')!.click();
  expect(g.afficheGrande.ouvrir).toHaveBeenCalledWith(
    'data:image/webp;base64,AA',
    'Capture — Awa 1',
  );
  // A missing list must show neither "verified" nor "none"; the empty list set further down shows
  // both sentences.
  liste.set(undefined);
  await ecran.whenStable();
  expect(vue.dit()).not.toMatch(/vérifié|Aucun/);
  liste.set([]);
  await ecran.whenStable();
  expect(vue.dit()).toContain('Tout est vérifié');
  expect(vue.dit()).toContain('Aucun paiement à valider.');
});

it('la boite refuse avec un motif, raconte les décisions et dit une fois ce qui est vu', async () => {
  // Installed before the screen is created, so that its timers are under the test's control.
  vi.useFakeTimers();
  // Month 2 is March, and the date is built in local time, so the screen reads 09:05 in any time
  // zone.
  const leMs = new Date(2026, 2, 10, 9, 5).getTime();
  const verification = { leMs, par: 'awa', parNom: 'Awa Fall' };
  // p1 is pending and unseen, p2 is already decided by someone else, and p3 has been seen by
  // "moi", the current user. The first two are therefore the new ones.
  const { decisions, vus, liste, bloque } = espace([
    paiement(1),
    paiement(2, { statut: 'paye', verification }),
    paiement(3, { vuPar: { moi: 5 } }),
  ]);
  const ecran = TestBed.createComponent(PaiementsWave);
  ecran.detectChanges();
  const vue = new EcranMonte(ecran);
  expect(vue.textes('.neuf header b:first-child')).toEqual(['Awa 1', 'Awa 2']);
  expect(vue.textes('.neuf .w-note')).toEqual(['Validé par Awa Fall le 10 mars à 09:05']);
  // A new array with the same payments must not lead to a second report of what was seen.
  liste.update((l) => [...l!]);
  ecran.detectChanges();
  // Ouverte sous le verrou, la boite n'a encore rien montré.
  document.documentElement.style.visibility = 'hidden';
  vi.advanceTimersByTime(60_000);
  expect(vus).toEqual([]);
  document.documentElement.style.visibility = '';
  // A minute spent hidden counts for nothing; the report leaves once the page has been visible for
  // a moment.
  vi.advanceTimersByTime(1500);
  expect(vus).toEqual([['p1', 'p2']]);
  // Le serveur a noté la vue : la décision reste marquée tant que l'écran est ouvert.
  liste.update((l) => l!.map((p) => ({ ...p, vuPar: { moi: leMs + 1 } })));
  ecran.detectChanges();
  // p1, merely pending, loses its mark, while p2 keeps it.
  expect(vue.textes('.neuf header b:first-child')).toEqual(['Awa 2']);

  vue.bouton('Refuser')!.click();
  ecran.detectChanges();
  const champ = vue.hote.querySelector('input')!;
  // The spaces around the reason are there to be trimmed from the request, though the field keeps
  // them as typed.
  champ.value = ' introuvable ';
  champ.dispatchEvent(new Event('input'));
  vue.bouton('Confirmer le refus')!.click();
  await decisions[0]!.repondre(new ErreurApi('deja-decide', 'Validé par Awa Fall'));
  ecran.detectChanges();
  // A refusal that fails leaves the form open with its text, so the second click sends the same
  // reason.
  expect(vue.hote.querySelector('input')!.value).toBe(' introuvable ');
  vue.bouton('Confirmer le refus')!.click();
  await decisions[1]!.repondre();
  ecran.detectChanges();
  // Both attempts are identical, and each carries the trimmed reason.
  expect(decisions.map((d) => d.demande)).toEqual(Array(2).fill(['p1', 'refuser', 'introuvable']));
  expect(vue.hote.querySelector('input')).toBeNull();
  bloque.set(true);
  ecran.detectChanges();
  expect(vue.bouton('Valider')!.disabled).toBe(true);
  vi.useRealTimers();
});
