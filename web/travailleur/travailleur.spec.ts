/*
 * Runs the service worker inside a fake browser scope. A test sends an event with `envoyer`, which
 * calls the registered listeners in order, awaits the work given to `waitUntil` and returns what
 * went to `respondWith`. The assertions then read what the scope recorded, such as cache entries,
 * shown notifications and opened windows. The scope is rebuilt before each test, so cache contents
 * and simulated failures do not carry over.
 */
import { FaussePortee } from './essais/fausse-portee';

let sw: FaussePortee;
beforeEach(() => (sw = new FaussePortee()));

/**
 * An absolute address passes through unchanged, so the `pay.example` row keeps its foreign origin.
 */
const ici = (chemin: string) => new URL(chemin, sw.location.origin).href;
/**
 * Reads the map directly rather than through `open`, so looking never creates a cache. The fake
 * files entries under their pathname.
 */
const entree = (cache: string, cle: string) => sw.caches.contenu.get(cache)?.get(cle);

// The last column says whether the framework's listener is reached. `/gestionnaire` gets through
// because the excluded `gestion` must be followed by a slash or the end of the path.
it.each([
  ['GET', '/m/accueil', true],
  ['GET', '/gestionnaire', true],
  ['POST', '/api/bd/ecrire', false],
  ['GET', '/api/flux?jeton=x', false],
  ['GET', '/.netlify/functions/lieu', false],
  ['GET', '/sante', false],
  ['GET', '/gestion', false],
  ['GET', '/gestion/comptes', false],
  ['GET', 'https://pay.example/m/accueil', false],
])('%s %s : vu du cadriciel, %s', async (method, chemin, vue) => {
  const reponse = await sw.envoyer('fetch', { request: { method, url: ici(chemin) } });
  // No response is expected in either case: the fake framework is silent by default, and a stopped
  // event is left to the network.
  expect([sw.vuesDuCadriciel.length === 1, reponse]).toEqual([vue, undefined]);
});

describe('une image partagée', () => {
  const fichier = (nom: string, type: string, octets: number) =>
    new File([new Uint8Array(octets)], nom, { type });

  const partager = (...captures: (File | string)[]) => {
    const body = new FormData();
    for (const capture of captures) body.append('capture', capture);
    return sw.envoyer('fetch', {
      request: new Request(ici('/partage-preuve'), { method: 'POST', body }),
    });
  };

  // An image is already kept before each case, so an empty entry afterwards proves a deletion.
  beforeEach(() => partager(fichier('ancienne.png', 'image/png', 3)));

  // In the first case the string, the PDF and the empty file are passed over, so the 5-byte JPEG
  // wins over the later PNG. The second file is 8,388,609 bytes, one over the limit.
  it.each([
    {
      cas: 'la première qui convient',
      captures: [
        'texte',
        fichier('note.pdf', 'application/pdf', 5),
        fichier('vide.png', 'image/png', 0),
        fichier('reçu 12.jpg', 'image/jpeg', 5),
        fichier('autre.png', 'image/png', 6),
      ],
      gardee: ['image/jpeg', 're%C3%A7u%2012.jpg', 5],
    },
    {
      cas: 'trop lourde : l’ancienne part quand même',
      captures: [fichier('photo.jpg', 'image/jpeg', 8 * 1024 * 1024 + 1)],
      gardee: null,
    },
  ])('$cas', async ({ captures, gardee }) => {
    const reponse = await partager(...captures);
    expect([reponse?.status, reponse?.headers.get('location')]).toEqual([
      303,
      ici('/partage-preuve'),
    ]);
    const image = entree('wonsara-partage', '/partage-preuve/capture');
    // A missing entry yields undefined here, hence the conversion of `null` on the expected side.
    expect(
      image && [
        image.headers.get('content-type'),
        image.headers.get('x-nom'),
        (await image.blob()).size,
      ],
    ).toEqual(gardee ?? undefined);
  });

  it('un envoi illisible efface l’ancienne et ouvre la page', async () => {
    // A plain string body is sent as text, so `formData()` rejects; the old entry must still be
    // deleted.
    const request = new Request(ici('/partage-preuve'), { method: 'POST', body: 'illisible' });
    expect((await sw.envoyer('fetch', { request }))?.status).toBe(303);
    expect(entree('wonsara-partage', '/partage-preuve/capture')).toBeUndefined();
  });

  it('la page s’ouvre même quand l’appareil refuse de garder l’image', async () => {
    sw.caches.refuses = true;
    expect((await partager(fichier('a.png', 'image/png', 3)))?.status).toBe(303);
  });
});

describe('un message du serveur', () => {
  const recevoir = (contenu: unknown) => {
    const texte = typeof contenu === 'string' ? contenu : JSON.stringify(contenu);
    return sw.envoyer('push', {
      data: { json: () => JSON.parse(texte) as unknown, text: () => texte },
    });
  };

  it('montre au plus deux boutons, qui n’ouvrent que l’application', async () => {
    const titre = 'Confirmer le nouveau numéro de téléphone';
    // The first three are dropped for a foreign address, a missing title and a null entry.
    // Filtering comes before the cut to two, otherwise these would use up the places of `oui` and
    // `non`.
    const actions = [
      { action: 'ailleurs', title: 'Ailleurs', url: 'https://autre.example/' },
      { action: 'sans-titre', url: '/' },
      null,
      { action: 'oui', title: titre, url: '/m/profil?confirmer=oui' },
      { action: 'non', title: 'Non', url: '/m/profil?confirmer=non' },
      { action: 'troisieme', title: 'Plus tard', url: '/' },
    ];
    const message = {
      title: 'Dahira',
      url: '/m/profil',
      tag: 'tel',
      data: { actions: JSON.stringify(actions) },
    };
    const recus: unknown[] = [];
    sw.fenetres = [{ postMessage: (m) => recus.push(m) }];
    await recevoir(message);
    // Button addresses are resolved when the notification is shown, while `url` stays as received
    // until the touch. Titles are cut to 30 characters only in the displayed buttons.
    expect(sw.montrees).toEqual([
      {
        titre: 'Dahira',
        options: {
          body: '',
          icon: 'icons/icon-192.png',
          badge: 'icons/icon-192.png',
          tag: 'tel',
          actions: [
            { action: 'oui', title: titre.slice(0, 30) },
            { action: 'non', title: 'Non' },
          ],
          data: {
            url: '/m/profil',
            payload: message,
            actions: {
              oui: ici('/m/profil?confirmer=oui'),
              non: ici('/m/profil?confirmer=non'),
            },
          },
        },
      },
    ]);
    expect(recus).toEqual([{ type: 'PUSH', data: message }]);
  });

  it('montre un texte seul sous le nom de l’application', async () => {
    await recevoir('Réunion à 17 h');
    await sw.envoyer('push', { data: null });
    expect(sw.montrees.map(({ titre, options }) => [titre, options['body']])).toEqual([
      ['Wonsara', 'Réunion à 17 h'],
      ['Wonsara', ''],
    ]);
  });
});

describe('une notification touchée', () => {
  const gestes: string[] = [];
  const fenetre = (menable: boolean) => ({
    postMessage: () => undefined,
    focus: () => Promise.resolve(gestes.push('montrer')),
    navigate: (adresse: string) => {
      if (!menable) return Promise.reject(new TypeError('fenêtre d’un autre travailleur'));
      gestes.push(adresse);
      return Promise.resolve(null);
    },
  });
  const toucher = async (action: string, data: object) => {
    // Emptied in place, because the fake windows push into this same array.
    gestes.length = 0;
    const notification = { data, close: () => gestes.push('fermer') };
    await sw.envoyer('notificationclick', { action, notification });
    const geste = entree('wonsara-geste', '/__geste');
    return geste && ((await geste.json()) as object);
  };

  it('un bouton mène à son adresse et laisse sa trace', async () => {
    // The first window has no `focus`, so the search skips it and takes the second.
    sw.fenetres = [{ postMessage: () => undefined }, fenetre(true)];
    const oui = ici('/m?oui=1');
    const geste = await toucher('oui', { url: './', actions: { oui } });
    expect(gestes).toEqual(['fermer', oui, 'montrer']);
    expect(geste).toEqual({ action: 'oui', url: oui, t: expect.any(Number) as number });
  });

  it('sans fenêtre, en ouvre une, et jamais sur un autre site', async () => {
    // The foreign and missing addresses both fall back to `./`, which resolves against `/sw.js` to
    // the site root.
    for (const url of ['/?rappel=abcdef', 'https://autre.example/', undefined]) {
      expect(await toucher('', { url })).toBeUndefined();
    }
    expect(sw.ouvertes).toEqual([ici('/?rappel=abcdef'), ici('/'), ici('/')]);
  });

  it('une fenêtre qui refuse d’être menée se montre quand même', async () => {
    sw.fenetres = [fenetre(false)];
    await toucher('', { url: '/m' });
    expect(gestes).toEqual(['fermer', 'montrer']);
  });
});

describe('une page que le cadriciel ne peut pas ouvrir', () => {
  // A plain object stands in for the request, since the `Request` constructor refuses the
  // `navigate` mode.
  const ouvrir = async (mode = 'navigate') => {
    const request = { method: 'GET', url: ici('/m/accueil'), mode };
    return (await sw.envoyer('fetch', { request }))?.text();
  };
  const page = 'page hors ligne';
  const reponse = (texte: string, status = 200) => Promise.resolve(new Response(texte, { status }));

  // Only a 504 or a rejection brings up the offline page; a 404 is a real answer and stays. In the
  // last row the framework is silent and the fake network rejects by default.
  it.each([
    { cas: 'servie', cadriciel: () => reponse('application'), attendu: 'application' },
    { cas: 'page absente du site', cadriciel: () => reponse('404', 404), attendu: '404' },
    { cas: 'pas encore gardée', cadriciel: () => reponse('', 504), attendu: page },
    { cas: 'en échec', cadriciel: () => Promise.reject(new Error('cache')), attendu: page },
    { cas: 'caches perdus, sans réseau', cadriciel: () => undefined, attendu: page },
  ])('$cas', async ({ cadriciel, attendu }) => {
    await sw.envoyer('install');
    sw.cadriciel = cadriciel;
    expect(await ouvrir()).toBe(attendu);
  });

  it('se demande au réseau quand le cadriciel se tait', async () => {
    await sw.envoyer('install');
    sw.fetch = () => reponse('du réseau');
    expect(await ouvrir()).toBe('du réseau');
  });

  it('sans page hors ligne, garde la réponse ou l’échec d’origine', async () => {
    // Set before `install`, so the offline page is never stored. The refusal must not reject the
    // install work, or `envoyer` would throw here.
    sw.caches.refuses = true;
    await sw.envoyer('install');
    sw.cadriciel = () => reponse('délai', 504);
    expect(await ouvrir()).toBe('délai');
    sw.cadriciel = () => Promise.reject(new Error('cache'));
    await expect(ouvrir()).rejects.toThrow('cache');
  });

  it('un fichier manquant reste manquant', async () => {
    await sw.envoyer('install');
    sw.cadriciel = () => reponse('', 504);
    // Outside navigation the 504 goes through untouched, so a script or image never receives an
    // HTML page.
    expect(await ouvrir('no-cors')).toBe('');
  });
});

it('efface les caches de l’application d’avant, et eux seuls', async () => {
  // Only the first name goes: a suffix after the number, or no number at all, is enough to be
  // spared.
  const noms = ['dunevarosi-v12', 'dunevarosi-v12-photos', 'dunevarosi-v', 'ngsw:/:db:control'];
  for (const nom of noms) await sw.caches.open(nom);
  await sw.envoyer('activate');
  expect(await sw.caches.keys()).toEqual(noms.slice(1));
});
