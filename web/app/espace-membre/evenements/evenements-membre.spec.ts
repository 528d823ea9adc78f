/*
 * Tests the member's two event screens: the list with its calendar, and the panel where a share is
 * paid. Each test gets a new simulated space, whose lists and server answers it controls through
 * `tenu`, and reads the rendered page through `ecran`. Much of the panel's behaviour depends on
 * what arrives when, so several tests leave a list unanswered, refuse it, or answer it late on
 * purpose. Payments and withdrawals share one server path and are told apart by their `action`.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { EcranMonte } from '@commun/kit/essais/ecran-monte';
import type { Champs } from '@commun/regles/documents';
import { EspaceTenu } from '../../etat/membre/essais/espace-tenu';
import { MesEvenements } from './mes-evenements';
import { VoletEvenementMembre } from './volet-evenement-membre';

/**
 * The tests never pick a means of payment, and expect `om-lien` to be the one sent.
 */
const EN_LIGNE = { paiementEnLigne: { actif: true, moyens: ['om-lien', 'carte'] } };
/**
 * The id is built from the amount, so two contributions to one event need different amounts.
 */
const verse = (montant: number): Champs => ({ id: `p${montant}`, membreId: 'awa', montant });
/**
 * The fields given come last and override the defaults. An amount of 0 makes participation free;
 * without `dateLimite`, the limit is the day of the event.
 */
const evt = (id: string, date: string, champs: Champs = {}): Champs => ({
  id,
  nom: `Fête ${id}`,
  date,
  montant: 10_000,
  contributions: [],
  ...champs,
});

let tenu: EspaceTenu;
/**
 * Typed `unknown` because two different components are mounted in it.
 */
let monte: ComponentFixture<unknown>;
let ecran: EcranMonte;

// Le 10 juin 2026.
beforeEach(() => {
  tenu = new EspaceTenu();
  Element.prototype.scrollIntoView = vi.fn();
  vi.stubGlobal(
    'open',
    vi.fn(() => null),
  );
});
afterEach(() => tenu.fermer());

describe('la liste', () => {
  function ouvrir(evenements: Champs[]): void {
    // Sur un téléphone.
    vi.stubGlobal('matchMedia', undefined);
    tenu.ouvrir({}, EN_LIGNE);
    tenu.repondre('cotisations', []);
    tenu.repondre('evenements', evenements);
    monte = TestBed.createComponent(MesEvenements);
    ecran = new EcranMonte(monte);
    monte.detectChanges();
  }

  // The events are given out of order. The list must put today first, then the coming ones by
  // date, then the past one, and leave out the one without a date.
  it('dit de chaque événement où il en est, et ce que le membre y a versé', () => {
    ouvrir([
      evt('passée', '2026-06-09', { montant: 0 }),
      evt('libre', '2026-08-01', { montant: 0, contributions: [verse(500)] }),
      evt('sans date', ''),
      evt('demain', '2026-06-11', { dateLimite: '2026-06-01', contributions: [verse(4000)] }),
      evt('du jour', '2026-06-10'),
    ]);
    // Number formatting and the templates bring in line breaks and no-break spaces; each run
    // becomes one plain space so that the texts can be compared.
    const cartes = ecran.textes('article').map((texte) => texte.replace(/[\s\u202f]+/g, ' '));
    // From 10 June to 1 August there are 20 + 31 + 1 = 52 days. Tomorrow's event still reads « À
    // cotiser » although its limit is past, since 4 000 of 10 000 are paid. With free
    // participation there is no target, so 500 FCFA are enough to be validated.
    expect(cartes).toEqual([
      "JUIN10Fête du jourmercredi 10 juin · Aujourd'huiLimite le 10 juinRien versé Vous avez versé 0 / 10 000 FCFA",
      'JUIN11Fête demainjeudi 11 juin · Jour J − 1Limite le 1 juinÀ cotiser Vous avez versé 4 000 / 10 000 FCFA',
      'AOÛT1Fête libresamedi 1 août · Jour J − 52Limite le 1 août✓ Validé Vous avez versé 500 FCFA',
      'JUIN9Fête passéemardi 9 juin 2026Passé · participation libreNon cotisé',
    ]);
  });

  it('toucher un événement du calendrier ramène à la liste, et l’ouvre', () => {
    ouvrir([evt('a', '2026-06-20')]);
    ecran.toucher('Calendrier');
    expect(localStorage.getItem('dunevarosi_mb_cal')).toBe('1');
    ecran.toucher('Fête a');
    // The return to the list is stored as well, so the next visit opens on the list and not on the
    // calendar.
    expect(localStorage.getItem('dunevarosi_mb_cal')).toBe('0');
    expect(ecran.textes('article.on b.w-date')).toHaveLength(1);
    expect(ecran.textes('#ve-titre')).toEqual(['Fête a']);
  });
});

describe('payer sa part', () => {
  // The payments list is left unanswered here: the panel must offer to pay without waiting for it.
  function ouvrir(champs: Champs = {}, membre: Champs = {}, groupe: Champs = EN_LIGNE): void {
    tenu.ouvrir(membre, groupe);
    tenu.repondre('evenements', [evt('a', '2026-06-20', champs)]);
    monte = TestBed.createComponent(VoletEvenementMembre);
    monte.componentRef.setInput('id', 'a');
    ecran = new EcranMonte(monte);
    monte.detectChanges();
  }
  const paiements = () => tenu.serveur.demandes.filter(({ chemin }) => chemin === 'paiement');
  // Renders after typing, so that the button and the checks work on the new amount.
  const taper = (montant: string) => {
    ecran.taper({ 've-montant': montant });
    monte.detectChanges();
  };

  // A passed limit does not prevent paying, nor does the day itself; only the end of that day
  // does.
  it.each([
    { cas: 'limite passée', champs: { dateLimite: '2026-06-01' }, dit: /Cotiser$/ },
    { cas: 'jour même', champs: { date: '2026-06-10' }, dit: /Cotiser$/ },
    { cas: 'passé', champs: { date: '2026-06-09' }, dit: /Événement passé : plus de versement/ },
    { cas: 'désactivé', membre: { actif: false }, dit: /Compte désactivé : lecture seule/ },
    { cas: 'sans paiement en ligne', groupe: {}, dit: /auprès de votre trésorier/ },
    {
      cas: 'groupe en suppression',
      groupe: { ...EN_LIGNE, suppression: { statut: 'demandee' } },
      dit: /Ce groupe a été supprimé par son administrateur/,
    },
  ])('$cas', ({ champs, membre, groupe, dit }) => {
    // A field missing from a case is undefined and takes the default of `ouvrir`. An absent group
    // therefore has online payment, while an empty one has none.
    ouvrir(champs, membre, groupe);
    expect(ecran.textes('footer')[0]).toMatch(dit);
  });

  it('propose le reste, refuse un montant hors des bornes sans rien envoyer', () => {
    ouvrir({ contributions: [verse(4000)] });
    ecran.toucher('Cotiser');
    // What remains of the share: 10 000 − 4 000.
    expect(ecran.bouton('Payer')!.textContent).toMatch(/6.000.FCFA/);
    // One unit outside each bound, 100 and 5 000 000, plus the empty field.
    for (const [montant, erreur] of [
      ['', 'Indiquez le montant à verser.'],
      ['99', '100 FCFA au moins.'],
      ['5000001', /5.000.000.FCFA au plus\./],
    ] as const) {
      taper(montant);
      ecran.toucher('Payer');
      expect(ecran.textes('.w-somme + [role=alert]')[0]).toMatch(erreur);
    }
    expect(paiements()).toEqual([]);
  });

  it('garde le formulaire après un refus, puis attend la preuve du paiement', async () => {
    // The server reads this variable at each request, so changing it later gives the second
    // attempt another answer.
    let reponse: [number, unknown] = [409, { code: 'paiement', erreur: 'Wave est plein' }];
    tenu.serveur.reponses['paiement'] = () => reponse;
    ouvrir();
    ecran.toucher('Cotiser');
    taper('2500');
    ecran.toucher('Payer');
    await vi.waitUntil(() => {
      monte.detectChanges();
      return ecran.textes('[role=alert]').includes('Wave est plein');
    });
    reponse = [200, { attente: true, paiementId: 'p1', montant: 2500, om: { numero: '77 0' } }];
    ecran.toucher('Payer');
    await vi.waitUntil(() => {
      monte.detectChanges();
      return /Envoyez la somme à\s?77 0/.test(ecran.dit());
    });
    // Index 1 is the second attempt: the form kept the 2 500 typed before the refusal.
    expect(paiements()[1]?.corps).toMatchObject({
      action: 'evenement',
      groupeId: 'g',
      evenementId: 'a',
      montant: 2500,
      moyen: 'om-lien',
    });
    expect(ecran.bouton('Payer')).toBeUndefined();
    // La liste de ceux qui attendent n'est pas encore venue.
    ecran.toucher('Cotiser');
    // The question can only come from what the panel's own request left behind, as no payments
    // list was answered.
    expect(ecran.dit()).toMatch(/Avez-vous payé ces 2.500.FCFA \?/);
  });

  it('la réponse perdue, un autre montant : demande d’abord si le premier est payé', async () => {
    // A 503 does not tell whether the payment was created, and the list answered below shows that
    // it was.
    tenu.serveur.reponses['paiement'] = () => [503, {}];
    ouvrir();
    ecran.toucher('Cotiser');
    ecran.toucher('Payer');
    await vi.waitUntil(() => {
      monte.detectChanges();
      return ecran.textes('[role=alert]').length;
    });
    const lien = { statut: 'en_attente', fournisseur: 'om-lien', moyen: 'om-lien' };
    const perdu = { id: 'paiement01234', type: 'evenement', evenementId: 'a', montant: 10_000 };
    tenu.repondre('paiements', [{ ...perdu, ...lien }], 'en_attente');
    monte.detectChanges();
    // Withdrawals use the same path, so only the requests that create a payment are counted.
    const envois = () => paiements().filter(({ corps }) => corps['action'] === 'evenement').length;
    taper('2500');
    ecran.toucher('Payer');
    monte.detectChanges();
    // Still one: the new amount of 2 500 is held back until the member says what became of the
    // first 10 000.
    expect(envois()).toBe(1);
    expect(ecran.dit()).toMatch(/Avez-vous payé ces 10.000.FCFA \?/);
  });

  it('une réponse qui arrive une fois le volet fermé ne casse rien', async () => {
    let repondre: (r: [number, unknown]) => void = () => undefined;
    // The promise stays pending until the test calls `repondre`, which lets it close the panel
    // between request and answer.
    tenu.serveur.reponses['paiement'] = () => new Promise((fini) => (repondre = fini));
    ouvrir();
    ecran.toucher('Cotiser');
    ecran.toucher('Payer');
    await vi.waitUntil(() => paiements().length);
    monte.destroy();
    repondre([200, { attente: true, paiementId: 'p1', montant: 10_000, om: { numero: '77 0' } }]);
    // Leaves time for what follows the answer to run. The test has no assertion because an error
    // there would surface as an unhandled rejection, which fails the Vitest run.
    await new Promise((fini) => setTimeout(fini));
  });

  /** Comme le fait « Cotiser », avant que rien ne soit venu. */
  function ouvrirPourPayer(): void {
    tenu.ouvrir({}, EN_LIGNE);
    monte = TestBed.createComponent(VoletEvenementMembre);
    monte.componentRef.setInput('id', 'a');
    monte.componentRef.setInput('cotiser', true);
    ecran = new EcranMonte(monte);
    monte.detectChanges();
  }

  // Without this list nobody knows whether a payment is already waiting. The form stays closed,
  // but the member can still ask for it with the button.
  it('ses paiements en cours refusés, ne propose pas de lui-même de payer', () => {
    ouvrirPourPayer();
    tenu.repondre('evenements', [evt('a', '2026-06-20')]);
    tenu.refuser('paiements');
    monte.detectChanges();
    expect([ecran.bouton('Payer'), !!ecran.bouton('Cotiser')]).toEqual([undefined, true]);
  });

  it('s’ouvre de lui-même sur le paiement, une seule fois, quand l’événement arrive', () => {
    ouvrirPourPayer();
    expect(ecran.dit()).toBe('');
    tenu.repondre('evenements', [evt('a', '2026-06-20')]);
    tenu.repondre('paiements', []);
    monte.detectChanges();
    ecran.toucher('Annuler');
    // A new version of the event reaches a panel still asked to open on payment. As the member has
    // cancelled, the form must not come back.
    tenu.repondre('evenements', [evt('a', '2026-06-21')]);
    monte.detectChanges();
    expect([ecran.bouton('Payer'), !!ecran.bouton('Cotiser')]).toEqual([undefined, true]);
  });

  describe('un premier paiement laissé sans capture', () => {
    // Tous les serveurs n'y gardent pas l'id de l'événement.
    const laisse = {
      ...{ id: 'paiement01234', type: 'evenement', evenementNom: 'Fête a', montant: 1500 },
      ...{ statut: 'en_attente', fournisseur: 'om-lien', moyen: 'om-lien' },
    };
    beforeEach(() => {
      // Any request succeeds with an empty body, which is enough for a withdrawal.
      tenu.serveur.reponses['paiement'] = () => [200, {}];
      tenu.ouvrir({}, EN_LIGNE);
      monte = TestBed.createComponent(VoletEvenementMembre);
      monte.componentRef.setInput('id', 'a');
      monte.componentRef.setInput('cotiser', true);
      ecran = new EcranMonte(monte);
      monte.detectChanges();
      // The lists come after the panel is mounted, as they do when it is opened straight from «
      // Cotiser ».
      tenu.repondre('evenements', [evt('a', '2026-06-20')]);
      tenu.repondre('paiements', [laisse]);
      monte.detectChanges();
    });

    it('le formulaire ne s’ouvre pas de lui-même ; pas payé, il est retiré avant le suivant', async () => {
      expect([ecran.textes('.payer'), ecran.textes('h2')]).toEqual([
        [],
        ['Fête a', 'Paiement en cours'],
      ]);
      ecran.toucher('Cotiser');
      expect(ecran.dit()).toMatch(/Avez-vous payé ces 1.500.FCFA \?/);
      expect(ecran.bouton('Payer')).toBeUndefined();
      ecran.toucher('Non, pas payé');
      await vi.waitUntil(() => {
        monte.detectChanges();
        return ecran.bouton('Payer');
      });
      // The withdrawal is the last request sent: opening the form again sends nothing by itself.
      expect(paiements().at(-1)?.corps).toMatchObject({ action: 'retirer', paiementId: laisse.id });
    });

    it('payé, sa capture jointe ouvre le formulaire du suivant', () => {
      ecran.toucher('Cotiser');
      ecran.toucher('Oui, payé');
      // Saying yes is not enough to open the next form: the panel waits for the proof, or for the
      // member to go on without it.
      expect([!!ecran.bouton('Continuer sans capture'), ecran.bouton('Payer')]).toEqual([
        true,
        undefined,
      ]);
      tenu.repondre('paiements', [{ ...laisse, preuve: { le: 1 } }]);
      monte.detectChanges();
      expect(ecran.bouton('Payer')).toBeDefined();
      // A payment declared as paid must stay with the server; withdrawing it would lose track of
      // the money sent.
      expect(paiements().map(({ corps }) => corps['action'])).not.toContain('retirer');
    });

    // The second touch already opens the form without the proof. Its later arrival must not open
    // it afresh, which would replace the 2 500 typed.
    it('« Cotiser » touché de nouveau, la capture jointe ensuite garde le montant saisi', () => {
      ecran.toucher('Cotiser');
      ecran.toucher('Oui, payé');
      ecran.toucher('Cotiser');
      taper('2500');
      tenu.repondre('paiements', [{ ...laisse, preuve: { le: 1 } }]);
      monte.detectChanges();
      expect(ecran.bouton('Payer')?.textContent).toMatch(/2.500/);
    });
  });
});
