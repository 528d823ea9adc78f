/*
 * Opens the guided tour of the app in a browser and checks that its steps really light up their
 * element. Tables of scenes pair a help page with an address and the marks expected there. For
 * each scene and screen size, visiter waits for the marks, starts the tour and lets parcourir
 * report which steps showed theirs. One test compares the same tables with the guide's content, so
 * that a new step without a scene fails. Scenes of a test share one page and one store, so their
 * order, and that of the writes between them, matters. The last two tests cover a sentence turned
 * into a contribution and the place of a page's introductory bubble.
 */
import type { Page } from '@playwright/test';
import { avecId, type Filtre } from '../commun/regles/documents.ts';
import type { Tontine } from '../commun/regles/tontine/enregistrements.ts';
import { CONTENU_DEFAUT } from '../web/app/guide/contenu/index.ts';
import { AIDES, type IdAide } from '../web/app/guide/pages-tuvo.ts';
import { bouton, DEMO, expect, GROUPES, PAGES_VUES, test, type ServeurEssai } from './base.ts';

test.use({ contextOptions: { reducedMotion: 'reduce' }, trace: 'off' });

/** Une page dans un de ses états, et ce que la visite y montre. */
interface Scene {
  /**
   * Key into CONTENU_DEFAUT.pages. Several scenes may share one: the coverage test pools their
   * marks.
   */
  aide: IdAide;
  /**
   * Path handed to history.pushState, so it must stay on the app's own origin.
   */
  adresse: string;
  /** Le bouton qui mène à cet état. */
  ouvrir?: string;
  /**
   * Values of data-tuvo separated by spaces, required at both screen sizes. Other marks on the
   * page are tolerated.
   */
  cibles: string;
  /** Ce qui ne se montre que sur un téléphone, ou sur un grand écran. */
  tel?: string;
  /**
   * Added from 768 pixels wide; tel is added below that. Each therefore applies to one of the two
   * screens.
   */
  large?: string;
}

/**
 * A help page may need several addresses: messages has three here, each showing a part of its
 * marks. EVENEMENT is not a real id, and the test replaces it before visiting.
 */
const GESTION: Scene[] = [
  {
    aide: 'accueil',
    adresse: '/g/accueil',
    cibles: 'caisse actions paiements evenements mois depenses-mois graphiques adhesion navigation',
  },
  {
    aide: 'membres',
    adresse: '/g/membres',
    cibles: 'ajouter recherche filtres liste cotiser-ligne',
    large: 'commission',
  },
  {
    aide: 'cotisations',
    adresse: '/g/cotisations',
    cibles: 'cotiser conteste total recherche periode filtres liste',
  },
  { aide: 'depenses', adresse: '/g/depenses', cibles: 'ajouter tuiles annees periode liste' },
  {
    aide: 'etat-financier',
    adresse: '/g/etat-financier',
    cibles: 'exporter annees tuiles releve entrees mois-par-mois evenements',
  },
  {
    aide: 'evenements',
    adresse: '/g/evenements',
    cibles: 'annonce filtres calendrier liste creer',
  },
  {
    aide: 'messages',
    adresse: '/g/rappels',
    cibles: 'onglets canal destinataires liste notifier',
  },
  {
    aide: 'messages',
    adresse: '/g/rappels?onglet=auto',
    cibles: 'onglets rappels-types rappels-regles',
  },
  { aide: 'messages', adresse: '/g/messages', cibles: 'onglets envois-filtres envois' },
  { aide: 'journal', adresse: '/g/journal', cibles: 'filtres recherche mois liste' },
  { aide: 'commissions', adresse: '/g/commissions', cibles: 'liste commission creer' },
  {
    aide: 'reglages',
    adresse: '/g/reglages',
    cibles: 'matricule infos paiement whatsapp annee natures import tuvo donnees',
  },
  {
    aide: 'v-depense',
    adresse: '/g/depenses?nouvelle=1',
    cibles: 'montant motif categorie date caisse ajouter',
  },
  {
    aide: 'v-membre',
    adresse: '/g/membres?nouveau=1',
    cibles: 'identite telephone email matricule cotisation commissions lies creer',
  },
  {
    aide: 'v-cotiser',
    adresse: `/g/cotisations?membre=${DEMO.membre}`,
    cibles: 'membre pour mois mode recap cotiser',
  },
  {
    aide: 'v-evenement',
    adresse: '/g/evenements?creer=1',
    cibles: 'nom dates montant prevenir affiche creer',
  },
  {
    aide: 'v-participation',
    adresse: '/g/evenements?evt=EVENEMENT',
    cibles: 'resume cotisants total modifier',
    tel: 'participer',
  },
  {
    aide: 'v-participation',
    adresse: '/g/evenements?evt=EVENEMENT&participer=1',
    cibles: 'participation',
  },
];

/**
 * reglages comes back for its prets mark alone, which the GESTION scene does not ask for.
 */
const PRETS: Scene[] = [
  { aide: 'prets', adresse: '/g/prets', cibles: 'demander tuiles regle onglets liste' },
  { aide: 'reglages', adresse: '/g/reglages', cibles: 'prets' },
];

/**
 * The last scene counts on a fixed id in the demo data, and on a click before its marks are
 * awaited.
 */
const TONTINES: Scene[] = [
  { aide: 'accueil', adresse: '/g/accueil', cibles: 'tontine' },
  { aide: 'tontine', adresse: '/g/tontine', cibles: 'creer filtres liste' },
  {
    aide: 'tontine',
    adresse: '/g/tontine?t=demoTontineVoteExp01',
    ouvrir: 'Les tirages',
    cibles: 'tour tirages versements calendrier',
  },
];

const PERSO: Scene[] = [
  {
    aide: 'p-accueil',
    adresse: '/g/accueil',
    cibles: 'caisse actions mois business graphe navigation',
  },
  {
    aide: 'finances',
    adresse: '/g/finances',
    cibles: 'solde ajouter tuiles periode liste categories mois-par-mois',
  },
  {
    aide: 'business',
    adresse: '/g/business',
    cibles: 'caisse configuration ajouter periode tuiles operations produits',
  },
];

/**
 * Same address as in PERSO, but valid only once the business record has been deleted.
 */
const COMMERCE_NEUF: Scene[] = [{ aide: 'business', adresse: '/g/business', cibles: 'assistant' }];

const MEMBRE: Scene[] = [
  {
    aide: 'm-accueil',
    adresse: '/m/accueil',
    cibles: 'etat je-cotise evenement messages entete navigation',
  },
  {
    aide: 'm-cotisations',
    adresse: '/m/cotisations',
    cibles: 'etat je-cotise versements filtres',
  },
  { aide: 'm-evenements', adresse: '/m/evenements', cibles: 'calendrier liste statut' },
  { aide: 'm-carte', adresse: '/m/carte', cibles: 'carte infos mois-payes' },
  {
    aide: 'm-notifications',
    adresse: '/m/notifications',
    cibles: 'notifs-appareil nouvelles liste',
  },
];

const EMPRUNT: Scene[] = [
  { aide: 'm-accueil', adresse: '/m/accueil', cibles: 'prets' },
  { aide: 'm-prets', adresse: '/m/prets', cibles: 'mon-pret liste' },
];

/**
 * Same address as in EMPRUNT, after the loans have been settled: demander is then expected instead
 * of mon-pret.
 */
const SANS_PRET: Scene[] = [
  { aide: 'm-prets', adresse: '/m/prets', cibles: 'demander conditions liste' },
];

/**
 * The last scene relies on the state written by voterEtRecevoir.
 */
const TONTINE_MEMBRE: Scene[] = [
  { aide: 'm-accueil', adresse: '/m/accueil', cibles: 'tontine' },
  { aide: 'm-tontine', adresse: '/m/tontine', cibles: 'choix mon-tour ce-mois ordre' },
  {
    aide: 'm-tontine',
    adresse: '/m/tontine?t=demoTontineFinie0001',
    cibles: 'vote recu cycles',
  },
];

/**
 * One screen on each side of the 768 pixel threshold, so that both tel and large are exercised.
 */
const ECRANS = [
  { width: 360, height: 740 },
  { width: 1280, height: 800 },
];

/**
 * An undefined text joins as nothing, and the trim removes the space it leaves: 'liste creer' with
 * undefined gives ['liste', 'creer'].
 */
const mots = (...textes: (string | undefined)[]) => textes.join(' ').trim().split(/ +/);
const tuvo = (page: Page) => bouton(page, "Ouvrir l'aide de Tuvo");

/** Change de page sans recharger l'application. */
const aller = (page: Page, adresse: string) =>
  page.evaluate((url) => {
    // pushState alone fires no popstate, so the event is sent by hand to let the router notice the
    // new address.
    history.pushState({}, '', url);
    dispatchEvent(new PopStateEvent('popstate'));
  }, adresse);

/** Les marques qui ont une place à l'écran. */
const marques = (page: Page) =>
  page.evaluate(() =>
    Array.from(document.querySelectorAll<HTMLElement>('[data-tuvo]'))
      .filter((e) => e.getClientRects().length && e.offsetWidth && e.offsetHeight)
      .map((e) => e.dataset['tuvo']),
  );

/** Les étapes de cette visite, et celles dont l'élément doit se montrer : l'essai les attend. */
const etapesDe = (aide: IdAide, attendues: readonly string[]) =>
  CONTENU_DEFAUT.pages[aide].visite.map(({ cible, titre }) => {
    // This flag does not filter anything: the tour goes through all its steps whatever the scene,
    // and the flag only decides how long parcourir waits for one.
    return { cible, titre, attendue: attendues.includes(cible) };
  });

/**
 * Va d'une étape à l'autre, jusqu'à la dernière. Rend celles qui ont montré leur élément : il est dans le
 * projecteur, et on en voit au moins le tiers : ni la carte ni rien de fixe n’en cache davantage.
 */
const parcourir = (page: Page, visite: ReturnType<typeof etapesDe>) =>
  page.evaluate(async (etapes) => {
    // Gives the share, from 0 to 1, of a hundred points of the spotlight where the marked element
    // can be seen. Without a spotlight it is 0, so the caller simply tries again.
    const partEclairee = (cible: string) => {
      const lumiere = document.querySelector('.projecteur')?.getBoundingClientRect();
      if (!lumiere) return 0;
      let vus = 0;
      for (let i = 0; i < 100; i++) {
        // Centres of a ten by ten grid kept 6 pixels inside the edge: i % 10 is the column, the
        // tens are the row. In a spotlight 112 pixels wide, the first column falls at left + 11
        // and the last at left + 101.
        const x = lumiere.left + 6 + ((lumiere.width - 12) * ((i % 10) + 0.5)) / 10;
        const y = lumiere.top + 6 + ((lumiere.height - 12) * (Math.floor(i / 10) + 0.5)) / 10;
        const pile = document.elementsFromPoint(x, y);
        // The pile is empty outside the viewport, so a part scrolled out of sight counts as
        // unseen, like a point covered by the step's card.
        if (!pile.length || pile[0]?.closest('.etape')) continue;
        // The tour's own layers lie over the page. Once they are removed, the first element is the
        // topmost one of the page itself.
        const page = pile.filter((e) => !e.closest('w-tuvo-visite'));
        const rang = page.findIndex((e) => e.closest(`[data-tuvo="${cible}"]`));
        // Math.max matters when the mark is not under the point: rang is then -1, which slice
        // would read as "all but the last". The point is refused further down.
        const devant = page.slice(0, Math.max(0, rang));
        // Only fixed or sticky elements count as hiding the mark; ordinary content stacked above
        // it does not.
        const cache = devant.some((e) => /fixed|sticky/.test(getComputedStyle(e).position));
        if (rang >= 0 && !cache) vus++;
      }
      return vus / 100;
    };
    const image = () => new Promise((suite) => requestAnimationFrame(suite));
    // Gives undefined once the tour is gone, which ends the loop. Non-breaking spaces become plain
    // ones so that a title can equal the one in the guide.
    const lire = (quoi: string) =>
      document.querySelector(`w-tuvo-visite ${quoi}`)?.textContent.replaceAll('\u00a0', ' ');
    const montrees: string[] = [];
    for (;;) {
      const [titre, rang] = [lire('h2'), lire('header span')];
      if (!titre) return montrees;
      // A title unknown to the guide stands in for its own cible and is not expected, so it gets a
      // single frame.
      const { cible = titre, attendue } = etapes.find((etape) => etape.titre === titre) ?? {};
      // An expected step has 900 frames, about fifteen seconds at 60 per second, to scroll into
      // place. The others may have no element in this scene and must not slow the visit.
      for (let i = 0; i < (attendue ? 900 : 1); i++) {
        await image();
        // With a hundred points, 33 are not enough (0.33) and 34 are.
        if (partEclairee(cible) < 1 / 3) continue;
        montrees.push(cible);
        break;
      }
      document.querySelector<HTMLElement>('w-tuvo-visite .w-btn')!.click();
      // Without this wait the same step would be read twice. After the last one the text becomes
      // undefined, which also ends the wait.
      while (lire('header span') === rang) await image();
    }
  }, visite);

/**
 * Replays each scene from its address at both sizes, on the same page. The caller must already be
 * logged in to the space the scenes belong to.
 */
async function visiter(page: Page, scenes: readonly Scene[]): Promise<void> {
  for (const { aide, adresse, ouvrir, cibles, tel, large } of scenes) {
    for (const ecran of ECRANS) {
      const attendues = mots(cibles, ecran.width < 768 ? tel : large);
      await test.step(`${aide} ${ecran.width}`, async () => {
        // The size is set before the address changes, so that the page opens at the width being
        // checked.
        await page.setViewportSize(ecran);
        await aller(page, adresse);
        if (ouvrir) await bouton(page, ouvrir).click();
        // The tour starts only when the expected marks take up room on screen. The address is
        // there to name the scene in a failure.
        await expect.poll(() => marques(page), adresse).toEqual(expect.arrayContaining(attendues));
        await tuvo(page).click();
        await bouton(page, /^Visite guidée/).click();
        await expect(page.locator('w-tuvo-visite h2')).toBeVisible();
        const montrees = await parcourir(page, etapesDe(aide, attendues));
        expect(montrees).toEqual(expect.arrayContaining(attendues));
        // Le volet de la page se ferme, s'il y en a un.
        await page.keyboard.press('Escape');
      });
    }
  }
}

// Marks for both sizes are pooled, so a step seen on one screen is enough. The reverse case, a
// scene asking for a mark the tour does not have, fails in visiter.
test('chaque étape du guide a sa page dans ces essais', () => {
  const scenes = [
    ...[...GESTION, ...PRETS, ...TONTINES, ...PERSO, ...COMMERCE_NEUF],
    ...[...MEMBRE, ...EMPRUNT, ...SANS_PRET, ...TONTINE_MEMBRE],
  ];
  for (const aide of AIDES) {
    const siennes = scenes.filter((scene) => scene.aide === aide);
    const vues = siennes.flatMap(({ cibles, tel, large }) => mots(cibles, tel, large));
    const prevues = CONTENU_DEFAUT.pages[aide].visite.map(({ cible }) => cible);
    expect(vues, aide).toEqual(expect.arrayContaining(prevues));
  }
});

test('la visite montre chaque élément des pages de gestion', async ({ page, serveur }) => {
  test.slow();
  const [evenement] = serveur.magasin.chercher({
    collection: 'evenements',
    filtres: [['groupeId', '==', GROUPES.dahira.id]],
  });
  await serveur.connecter(page, 'admin', '/g/accueil');
  await visiter(
    page,
    GESTION.map((scene) => ({
      ...scene,
      adresse: scene.adresse.replace('EVENEMENT', evenement!.id),
    })),
  );
});

test('la visite montre les prêts et les tontines', async ({ page, serveur }) => {
  await serveur.connecter(page, 'association', '/g/accueil');
  await visiter(page, PRETS);
  // Stored before the admin connects, so that the home page opens on the tontine group the next
  // scenes need.
  await page.evaluate((id) => localStorage.setItem('wonsara_groupe', id), GROUPES.tontine.id);
  await serveur.connecter(page, 'admin', '/g/accueil');
  await visiter(page, TONTINES);
});

test('la visite montre chaque élément d’un espace personnel', async ({ page, serveur }) => {
  await serveur.connecter(page, 'perso', '/g/accueil');
  await visiter(page, PERSO);
  // The business record carries the id of its group. It must go after PERSO, whose business scene
  // needs it.
  serveur.magasin.ecrire([{ collection: 'business', id: GROUPES.perso.id, type: 'delete' }]);
  await visiter(page, COMMERCE_NEUF);
});

test('la visite montre chaque élément de l’espace d’un membre', async ({ page, serveur }) => {
  test.slow();
  await serveur.connecter(page, 'membre', '/m/accueil');
  await visiter(page, MEMBRE);

  await serveur.connecter(page, 'emprunteuse', '/m/accueil');
  await visiter(page, EMPRUNT);
  const siens: Filtre[] = [['membreId', '==', DEMO.emprunteuse]];
  for (const { id } of serveur.magasin.chercher({ collection: 'prets', filtres: siens })) {
    serveur.ecrire('prets', id, { statut: 'solde' });
  }
  await visiter(page, SANS_PRET);

  voterEtRecevoir(serveur);
  await serveur.connecter(page, 'membreTontine', '/m/accueil');
  await visiter(page, TONTINE_MEMBRE);
});

/** On attend de Khady un vote, et qu'elle dise avoir reçu la cagnotte. */
function voterEtRecevoir(serveur: ServeurEssai): void {
  const [fiche] = serveur.magasin
    .chercher({ collection: 'tontines', filtres: [['groupeId', '==', GROUPES.tontine.id]] })
    .filter(({ id }) => id === 'demoTontineFinie0001');
  const { id, tours, participants } = avecId<Tontine>(fiche!);
  // Only the member's own turns lose their receipt; the others keep theirs. The vote is open for
  // 86,400,000 ms, that is 24 hours, counted from the server's clock.
  serveur.ecrire('tontines', id, {
    tours: tours.map((t) => (t.membreId === DEMO.membreTontine ? { ...t, recu: null } : t)),
    demande: {
      statut: 'vote',
      votants: participants,
      votes: {},
      par: '',
      parNom: 'Mamadou Ndiaye',
      expireMs: serveur.horloge.maintenant() + 86_400_000,
      nouveaux: ['nouveau'],
      noms: { nouveau: 'Sokhna Diop' },
    },
  });
}

test('une phrase devient une cotisation, avec son reçu, une fois confirmée', async ({
  page,
  serveur,
}) => {
  const filtres: Filtre[] = [['membreId', '==', DEMO.jamaisVenu]];
  // A function, because the store is read again before, during and after the entry.
  const siennes = () => serveur.magasin.chercher({ collection: 'cotisations', filtres });
  // Earlier contributions are removed so that the final comparison can demand exactly one.
  for (const { id } of siennes()) {
    serveur.magasin.ecrire([{ collection: 'cotisations', id, type: 'delete' }]);
  }
  await serveur.connecter(page, 'tresoriere', '/g/accueil');
  await tuvo(page).click();
  await page.getByLabel('Question pour Tuvo').fill('Aïssatou Gueye a payé janvier en espèces');
  await expect(bouton(page, 'Envoyer à Tuvo')).toBeEnabled();
  await page.keyboard.press('Enter');
  // The \s also accepts the non-breaking spaces that may separate thousands.
  const enregistrer = bouton(page, /^Enregistrer · [\d\s]+FCFA/);
  await expect(enregistrer).toBeVisible();
  // Understanding the sentence writes nothing: the store stays empty until the button is pressed.
  expect(siennes()).toEqual([]);

  await enregistrer.click();
  await expect(page.getByText(/^Reçu n° \d+ · /)).toBeVisible();
  expect(siennes().map(({ data }) => [data['mois'], data['type']])).toEqual([
    ['Janvier', 'Espèces'],
  ]);
});

test('la bulle qui présente une page laisse libre ce qu’on y est venu faire', async ({
  page,
  serveur,
}) => {
  await serveur.connecter(page, 'membre', '/m/accueil');
  // Posé après les autres : pour cette personne, les pages redeviennent nouvelles.
  await page.addInitScript(
    (cles) => cles.forEach((c) => localStorage.removeItem(c)),
    PAGES_VUES.cles,
  );
  // A full load, not aller: an init script runs only when a document is created.
  await page.goto('/m/cotisations');
  const bulle = page.getByRole('dialog', { name: 'Mes cotisations' });
  await serveur.avancerJusqua(bulle);
  // Sans mouvement, elle prend sa place à l'image d'après.
  await expect(async () => {
    const [presentation, action] = await Promise.all([
      bulle.boundingBox(),
      page.getByRole('button', { name: 'Je cotise' }).boundingBox(),
    ]);
    // The lower edge of the bubble must stay above the button: at y 100 and 150 high, the button
    // has to start beyond 250. A missing box throws, and toPass tries again.
    expect(presentation!.y + presentation!.height).toBeLessThan(action!.y);
  }).toPass();
});
