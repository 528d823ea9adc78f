// Les routes du serveur. Il reçoit sa base et son horloge : les essais lui donnent les leurs.
import { resolve } from 'node:path';
import type { HttpBindings } from '@hono/node-server';
import { Hono, type Context } from 'hono';
import type { Champs } from '../commun/regles/documents.ts';
import { ADRESSE_PRODUIT } from '../commun/regles/produit.ts';
import { AdressesPush } from './adresses-push.ts';
import { exigerGroupesOuverts } from './annuaire.ts';
import { noterAppareilConnu } from './appareils-connus.ts';
import type { Appelant } from './appelant.ts';
import { APPAREILS_MAX, TOUCHES_MAX } from './bornes.ts';
import { BoiteEnvois, type Envoi } from './boite.ts';
import { estFiche } from './champs.ts';
import { exigerChampsConnus } from './champs-connus.ts';
import { Comptes } from './comptes.ts';
import { routesComptesMembres } from './comptes-membres.ts';
import { compresser } from './compression.ts';
import { connecter, profil } from './connexion.ts';
import { exigerEcriture, exigerLecture, partVisible } from './droits.ts';
import { Essais, routesEssais } from './essais.ts';
import { TempsReel } from './flux.ts';
import type { Appel, Outils } from './fonction.ts';
import { FONCTIONS } from './fonctions/index.ts';
import { horlogeReelle, type Horloge } from './horloge.ts';
import {
  lireDemandes,
  lireNom,
  lireOperations,
  lirePreconditions,
  lireReprise,
  lireSpec,
  texte,
} from './lecture.ts';
import { Limiteur } from './limiteur.ts';
import type { Changement, Magasin } from './magasin.ts';
import { raconterDepenses, raconterNoms } from './journal.ts';
import { exigerMatriculeLibre } from './matricules.ts';
import { changerMonMdp } from './mdp/changer.ts';
import { reglerMdpDefaut } from './mdp/depart.ts';
import { lireConfirmations, suivreContacts, suivreNominations } from './nomination.ts';
import { lireParLien } from './par-lien.ts';
import { routesGuichet } from './paiements/guichet.ts';
import { reglerParLesMois } from './paiements/par-les-mois.ts';
import { estGros, mesurerCorps } from './poids.ts';
import { evenements, routesPubliques } from './publics.ts';
import { retirerDesRecus } from './recus.ts';
import { illisible, Refus } from './refus.ts';
import { signer } from './signature.ts';
import { entetesSecurite, Site } from './site.ts';
import { Sorties } from './sorties.ts';
import { chacunSonTour } from './tour-de-role.ts';
import { Envois } from './une-fois.ts';
import { chercherVisible } from './vue.ts';

/**
 * Only `magasin` is required. Left out, `horloge` becomes the real clock, `surErreur` becomes
 * `console.error`, and the site and `/essais` stay closed.
 */
export interface Options {
  magasin: Magasin;
  horloge?: Horloge;
  /** L'application construite ; sans elle, le serveur ne répond qu'à l'API. */
  dossierSite?: string;
  /** Ouvre les gestes réservés aux essais, sous `/essais`. */
  essais?: boolean;
  /** Adresse publique, pour les liens envoyés. */
  adresse?: string;
  /** Vérification anti-robot : clé du site, et origine de son script. */
  turnstile?: { cle: string; origine: string };
  /**
   * Falls back to `DAKAR` when absent. The object is taken whole, so a partial one is not
   * completed with the default's fields.
   */
  lieu?: Champs;
  /** Mot de passe de départ des membres d'un groupe qui n'a pas le sien ; aucun par défaut. */
  mdpDepart?: string;
  /** Période du battement du flux. */
  vieMs?: number;
  /**
   * Called by `BoiteEnvois` at each deposit, once the message has its time and sits in the box.
   */
  surEnvoi?: (envoi: Envoi) => void;
  /**
   * Receives the method and path, then the error. A `Refus` does not come here: it is an expected
   * answer, not a breakdown.
   */
  surErreur?: (contexte: string, erreur: unknown) => void;
}

/**
 * Being an `Outils` itself, the server can be handed directly to functions that ask for those
 * tools, as the tests do with `mdpActuelJuste`.
 */
export interface Serveur extends Outils {
  app: Hono<{ Bindings: HttpBindings }>;
  tempsReel: TempsReel;
  essais: Essais;
  fermer(): void;
}

const DAKAR = { ville: 'Dakar', region: 'Dakar', pays: 'SN', paysNom: 'Sénégal' };
/** Dix, quand l'application fait patienter dès cinq : elle seule parle d'abord. */
const MAX_ESSAIS_MDP = 10;
/**
 * 15 × 60,000 = 900,000 ms, a quarter of an hour.
 */
const PAUSE_ESSAIS_MS = 15 * 60_000;

/**
 * Builds the shared objects first, then hooks them to the store, then registers middleware and
 * routes. Hono runs handlers in the order they were registered, so moving a route above a
 * middleware or below a catch-all changes what it goes through.
 */
export function creerApplication(options: Options): Serveur {
  const { magasin, horloge = horlogeReelle, turnstile, surErreur = console.error } = options;
  const comptes = new Comptes(magasin, horloge);
  const adressesPush = new AdressesPush(magasin);
  // The same turn-taking serves the reading of tokens in `lireQui` and the live stream, so both
  // kinds of work wait in one place. A second instance would let them run past each other.
  const sonTour = chacunSonTour();
  // Shared by the stream and the compression middleware, which must both hold the same object.
  const sorties = new Sorties();
  const tempsReel = new TempsReel(magasin, options.vieMs, sorties, sonTour);
  const limiteur = new Limiteur(horloge, MAX_ESSAIS_MDP, PAUSE_ESSAIS_MS);
  // The single set of tools handed to routes and functions. An absent site folder becomes an empty
  // string, which further down means that no site is served.
  const outils: Outils = {
    magasin,
    comptes,
    limiteur,
    horloge,
    boite: new BoiteEnvois(horloge, options.surEnvoi),
    dossierSite: options.dossierSite ? resolve(options.dossierSite) : '',
    adresse: options.adresse ?? ADRESSE_PRODUIT,
    turnstile: turnstile?.cle ?? '',
    lieu: options.lieu ?? DAKAR,
    erreurs: [],
  };
  const essais = new Essais({ ...outils, tempsReel });

  reglerMdpDefaut(magasin, options.mdpDepart);
  // Whatever ends a connection, its open streams and push addresses learn of it here, so the
  // callers of `comptes` need not remember to do it.
  comptes.surFin((fin) => {
    tempsReel.finir(fin);
    adressesPush.surFin(fin.uid);
  });
  // These follow-ups hang on the store rather than on a route, so writes made by functions or by
  // the server itself trigger them too. Checks that depend on who is asking belong in
  // `/api/bd/ecrire`, since no caller is known here.
  magasin.entrainer((changements) => {
    suivreAppareils(magasin, comptes, adressesPush, changements);
    suivreContacts(magasin, changements);
    fermerSupprimes(magasin, comptes, changements);
    reglerParLesMois(magasin, horloge.maintenant(), changements);
    retirerDesRecus(magasin, changements);
  });

  const app = new Hono<{ Bindings: HttpBindings }>();
  const securite = entetesSecurite(turnstile?.cle ? turnstile.origine : '');

  // The headers are set after `suite()`, on the response finally chosen. Hono has by then turned a
  // thrown error into a response, so refusals and 500s carry them as well.
  app.use(async (c, suite) => {
    await suite();
    for (const [nom, valeur] of Object.entries(securite)) c.res.headers.set(nom, valeur);
    if (c.req.path.startsWith('/api/')) c.res.headers.set('Cache-Control', 'no-store');
  });
  app.use('/api/*', compresser(sorties));
  app.onError((erreur, c) => {
    // A refusal keeps its own status and code. The `as 400` merely satisfies the type: a 413 still
    // leaves as 413. `matricule` appears in the answer when the refusal carries one.
    if (erreur instanceof Refus) {
      const { code, message, matricule, statut } = erreur;
      return c.json({ code, erreur: message, ...(matricule && { matricule }) }, statut as 400);
    }
    // Le chemin seul : l'adresse du flux porte un jeton.
    surErreur(`${c.req.method} ${c.req.path}`, erreur);
    return c.json({ code: 'internal', erreur: 'Erreur du serveur' }, 500);
  });
  if (options.essais) routesEssais(app, essais);

  const lireQui = (c: Context, tour?: typeof sonTour): Promise<Appelant> => {
    // Takes what follows "Bearer ": "Bearer abc" gives "abc". A missing header or another scheme
    // gives `undefined`, hence the 401.
    const jeton = /^Bearer (.+)$/.exec(c.req.header('authorization') ?? '')?.[1];
    if (!jeton) throw new Refus(401, 'permission-denied', 'Session requise');
    return comptes.lireJeton(jeton, tour);
  };
  /** Qui demande, quand vient son tour. Un gros envoi n'attend plus : en mémoire, ils s'entasseraient. */
  const qui = (c: Context): Promise<Appelant> => lireQui(c, estGros(c) ? undefined : sonTour);
  // The weigher identifies the caller without queuing, through `lireQui` with no `tour`. It must
  // be registered before the routes below, so that a body is weighed before a handler reads it.
  const poids = mesurerCorps((c) => lireQui(c));
  app.use('/api/*', poids);
  app.use('/.netlify/*', poids);

  /** Qui demande se lit une fois tout reçu, aussi lent soit l'envoi : ses droits ont pu changer. */
  const demande = async (c: Context): Promise<[Appelant, Champs]> => {
    // The order matters: body first, caller second. Reversed, a slow upload would be judged on
    // rights read before it arrived.
    const recu = await corps(c);
    return [await qui(c), recu];
  };

  // One instance for password changes, document writes and functions; the first argument of
  // `faire` tells those uses apart.
  const envois = new Envois(magasin, horloge);
  // Tells `envois` whose request it is. Without a session the uid is empty, and the token field
  // holds the raw header, "Bearer " included.
  const expediteur = (c: Context, appelant: Appelant | null) => ({
    uid: appelant?.uid ?? '',
    jeton: c.req.header('authorization') ?? '',
  });

  // ——— Session

  app.post('/api/v2/connexion', async (c) => {
    const acces = { magasin, comptes, limiteur, origine: origineDe(c) };
    return c.json(await connecter(acces, await corps(c)));
  });
  app.get('/api/v2/moi', async (c) => c.json(profil(await qui(c))));
  app.get('/api/auth/moi', async (c) => c.json(await comptes.renouveler(await qui(c))));
  app.post('/api/auth/mdp', async (c) => {
    const [appelant, recu] = await demande(c);
    await envois.faire('mdp', recu, expediteur(c, appelant), () =>
      changerMonMdp(outils, appelant, recu),
    );
    // Renewal stays outside `envois.faire`, so it runs for this request even when the password
    // change itself was a repeat.
    return c.json(await comptes.renouveler(appelant));
  });
  app.post('/api/auth/deconnexion', async (c) => {
    const { uid, s } = await qui(c);
    // Leaving the push addresses and closing the connection form one transaction: one cannot be
    // recorded without the other.
    magasin.transaction(() => {
      adressesPush.quitter(uid, s);
      comptes.fermerAvecSuites({ uid, s, code: 'auth/id-token-revoked' });
    });
    return c.json({});
  });

  routesComptesMembres(app, outils, demande, qui);

  // ——— Documents

  app.post('/api/bd/get', async (c) => {
    const spec = lireSpec(await corps(c));
    if (!('id' in spec)) throw illisible();
    // Tried before the session is read, since a reader who comes by link may have none. When it
    // yields nothing, the ordinary path asks for a session and checks rights.
    const parLien = lireParLien(magasin, spec, horloge.maintenant());
    if (parLien) return c.json(parLien);
    const appelant = await qui(c);
    const document = magasin.lire(spec.collection, spec.id);
    // A missing document passes `null`, so the rights check runs before the caller learns whether
    // the document exists.
    exigerLecture(appelant, spec, document.exists ? document.data : null);
    return c.json({ ...document, data: partVisible(appelant, spec.collection, document.data) });
  });
  app.post('/api/bd/requete', async (c) => {
    const [appelant, recu] = await demande(c);
    const spec = lireSpec(recu);
    if ('id' in spec) throw illisible();
    exigerLecture(appelant, spec);
    // `chercherVisible` already returns JSON text, so it is inserted as is. Passing it through
    // `c.json` would encode it a second time, as a string.
    return json(`{"docs":${chercherVisible(magasin, appelant, spec)}}`);
  });
  app.post('/api/bd/ecrire', async (c) => {
    const [appelant, lot] = await demande(c);
    const ecrire = (garder: () => void) => {
      const changements: Changement[] = [];
      const { ops, confirmes } = lireConfirmations(lireOperations(lot));
      magasin.ecrire(ops, {
        preconditions: lirePreconditions(lot),
        admettre: exigerChampsConnus,
        touchesMax: TOUCHES_MAX,
        // Runs for each change. Rights are checked before `signer` acts, and the change is kept
        // for the steps that need the whole batch.
        controler(changement) {
          exigerEcriture(appelant, changement);
          signer(appelant, changement, horloge.maintenant());
          changements.push(changement);
          const { collection, id, avant, apres } = changement;
          // Only the creation of a `sessions` document goes further: it ties the new device record
          // to the connection `s` that is writing it.
          if (collection !== 'sessions' || avant) return;
          comptes.lierAppareil(id, appelant.s);
          adressesPush.noterAppareil(appelant.s, apres?.['appareilId']);
        },
      });
      // From here the whole batch is written, but the transaction is still open: a refusal thrown
      // by these steps also undoes the write.
      exigerGroupesOuverts(magasin, changements);
      suivreEntrees(outils, adressesPush, appelant, changements);
      // Une fois tout écrit : deux membres d'un même lot se voient aussi.
      for (const changement of changements) exigerMatriculeLibre(magasin, changement);
      suivreNominations(outils, changements, confirmes);
      raconterNoms(outils, appelant, changements);
      raconterDepenses(outils, appelant, changements);
      // Last, and inside the transaction: the request is remembered as done only if everything
      // above succeeded, and together with what it wrote.
      garder();
    };
    // Une connexion coupée, le navigateur refait seul la demande : elle trouverait ses propres documents.
    await envois.faire('ecrire', lot, expediteur(c, appelant), (garder) =>
      magasin.transaction(() => ecrire(garder)),
    );
    return c.json({});
  });

  // ——— Temps réel

  app.get('/api/flux', async (c) => {
    // The token comes in the address because a browser's `EventSource` cannot set an Authorization
    // header.
    const appelant = await comptes.lireJeton(c.req.query('jeton') ?? '');
    return evenements(c, () => tempsReel.ouvrir(appelant));
  });
  app.post('/api/flux/abonner', async (c) => {
    const [appelant, recu] = await demande(c);
    // Takes turns by uid, so that one person's subscriptions and unsubscriptions share the same
    // line. The body is read inside the turn, and a bad one rejects this promise alone.
    const suivre = (une: Champs) =>
      tempsReel.aSonTour(appelant.uid, () => {
        const reprise = lireReprise(une);
        tempsReel.abonner(recu['flux'], lireNom(une['ab']), lireSpec(une), appelant, reprise);
      });
    // Two shapes are accepted: a single subscription described by the body itself, whose refusal
    // becomes the HTTP status, or a `demandes` list, answered with 200 and its refusals.
    if (recu['demandes'] === undefined) {
      await suivre(recu);
      return c.json({});
    }
    // Un écran en suit vingt d'un coup : un refus ne regarde que la sienne.
    const refus = await Promise.all(
      lireDemandes(recu).map(async (une) => {
        try {
          await suivre(une);
          return [];
        } catch (cause) {
          // Anything but a `Refus` is a breakdown and fails the whole request instead of passing
          // for one refused subscription.
          if (!(cause instanceof Refus)) throw cause;
          return [{ ab: une['ab'], code: cause.code, erreur: cause.message, statut: cause.statut }];
        }
      }),
    );
    // Accepted entries gave an empty array, which `flat` removes: `[[], [{ab: 'b'}], []]` becomes
    // one refusal, for `b`.
    return c.json({ refus: refus.flat() });
  });
  app.post('/api/flux/desabonner', async (c) => {
    const [appelant, recu] = await demande(c);
    // Quittée avant que son tour ne vienne, une liste se suivrait pour personne.
    await tempsReel.aSonTour(appelant.uid, () =>
      tempsReel.desabonner(recu['flux'], texte(recu, 'ab'), appelant),
    );
    return c.json({});
  });
  app.post('/api/flux/signe', async (c) => {
    const [appelant, recu] = await demande(c);
    tempsReel.signe(recu['flux'], appelant);
    return c.json({});
  });

  routesPubliques(app, magasin);
  routesGuichet(app, outils);

  // ——— Fonctions

  app.on(['GET', 'POST'], '/.netlify/functions/:nom', async (c) => {
    const nom = c.req.param('nom');
    const methode = c.req.method as 'GET' | 'POST';
    // The name comes from the address. Without `hasOwn`, "toString" would find a property
    // inherited from `Object` instead of an unknown function.
    const offertes = Object.hasOwn(FONCTIONS, nom) ? FONCTIONS[nom] : undefined;
    const fonction = offertes?.[methode];
    if (!fonction) throw new Refus(404, 'fonction-inconnue', 'Cette action n’est pas disponible');
    const recu = methode === 'POST' ? await corps(c) : {};
    let appelant: Appelant | null = null;
    // A missing session does not stop the call here: the function receives `appelant` as `null`
    // with the reason in `refus`, and can throw it if it needs a session.
    let refus = new Refus(401, 'permission-denied', 'Session requise');
    try {
      appelant = await qui(c);
    } catch (erreur) {
      if (!(erreur instanceof Refus)) throw erreur;
      refus = erreur;
    }
    const appel: Appel = {
      ...outils,
      corps: recu,
      parametres: new URL(c.req.url).searchParams,
      appelant,
      refus,
      origine: origineDe(c),
    };
    // Actions listed in `sansMemoire` run each time they are asked; the others go through
    // `envois`, under the function's name.
    const reponse = offertes?.sansMemoire?.includes(texte(recu, 'action'))
      ? await fonction(appel)
      : await envois.faire(nom, recu, expediteur(c, appelant), () => fonction(appel));
    // A function may build its own `Response`, which passes untouched. Any other value becomes
    // JSON, and nothing at all becomes `{}`.
    return reponse instanceof Response ? reponse : c.json(reponse ?? {});
  });

  // ——— Le site

  app.notFound((c) =>
    c.json({ code: 'adresse-inconnue', erreur: 'Cette adresse n’existe pas' }, 404),
  );
  // Must stay after the API routes and before the site: otherwise `*` would hand an unknown API
  // address to the site instead of answering a 404 in JSON.
  app.all('/api/*', (c) => c.notFound());
  // Le travailleur de service garde la capture ; sans lui, la page s'ouvre et le dit.
  app.post('/partage-preuve', async (c) => {
    await c.req.raw.body?.cancel();
    // 303 makes the browser follow with a GET, so the capture is not posted again.
    return c.redirect('/partage-preuve', 303);
  });
  if (outils.dossierSite) {
    const site = new Site(outils.dossierSite);
    app.get('*', (c) => site.servir(c.req.raw));
  }

  return {
    ...outils,
    app,
    tempsReel,
    essais,
    // The streams close before the store they were built on.
    fermer() {
      tempsReel.fermer();
      magasin.fermer();
    },
  };
}

/** L'adresse réseau de la demande ; les essais du serveur l'appellent sans réseau. */
const origineDe = (c: Context): string =>
  (c.env as Partial<HttpBindings> | undefined)?.incoming?.socket.remoteAddress ?? '';

async function corps(c: Context): Promise<Champs> {
  // Malformed JSON becomes `null` and then gets the same refusal as valid JSON of the wrong shape,
  // rather than a 500.
  const lu: unknown = await c.req.json().catch(() => null);
  if (!estFiche(lu)) throw illisible();
  return lu;
}

const json = (texte: string) =>
  new Response(texte, { headers: { 'Content-Type': 'application/json' } });

/** Les appareils où la personne vient d'entrer, et ceux qu'elle déconnecte. */
function suivreEntrees(
  { magasin, comptes }: Pick<Outils, 'magasin' | 'comptes'>,
  adressesPush: AdressesPush,
  appelant: Appelant,
  changements: readonly Changement[],
): void {
  for (const changement of changements) {
    const { collection, id, avant, apres } = changement;
    if (collection !== 'sessions' || !apres) continue;
    // A revocation without a `motif` counts as one of the device, and so closes its connections
    // elsewhere.
    const { uid, appareilId, motif = 'appareil' } = apres;
    if (!avant) noterAppareilConnu(magasin, appelant.uid, appareilId);
    // Supprimée d'un groupe, une personne garde les autres.
    else if (revoqueAppareil(changement) && motif === 'appareil') {
      const venues = adressesPush.connexionsDe(appareilId);
      comptes.fermerAilleurs(id, String(uid), venues, appelant.s);
    }
  }
}

/**
 * True at the moment of revocation alone: rewriting a record already marked `revoquee` does not
 * close the connections again.
 */
const revoqueAppareil = ({ collection, avant, apres }: Changement): boolean =>
  collection === 'sessions' && apres?.['revoquee'] === true && avant?.['revoquee'] !== true;

/** La version dit quand le serveur a écrit la fiche : l'heure qu'elle porte vient de l'appareil. */
function faireUnePlace(magasin: Magasin, uid: unknown): void {
  const siennes = magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', uid]] });
  // Below or at the limit nothing is deleted. With a limit of 300, a 301st record leaves one to
  // remove.
  if (siennes.length <= APPAREILS_MAX) return;
  // Newest version first, so `slice` keeps the head and deletes the tail. A record without a
  // version counts as 0 and goes among the first.
  siennes.sort((a, b) => (b.version ?? 0) - (a.version ?? 0));
  const type = 'delete';
  magasin.ecrire(
    siennes.slice(APPAREILS_MAX).map(({ id }) => ({ collection: 'sessions', id, type })),
  );
}

function suivreAppareils(
  magasin: Magasin,
  comptes: Comptes,
  adressesPush: AdressesPush,
  changements: readonly Changement[],
): void {
  for (const changement of changements) {
    const { collection, id, avant, apres } = changement;
    if (collection !== 'sessions') continue;
    // Three cases: a creation may push out the oldest record, a deletion makes `comptes` forget
    // the device, and a fresh revocation closes its connections and erases its push address. Other
    // updates do nothing.
    if (apres && !avant) faireUnePlace(magasin, apres['uid']);
    if (!apres) comptes.oublierAppareil(id);
    else if (revoqueAppareil(changement)) {
      const { uid, appareilId } = apres;
      comptes.revoquerAppareil(id, String(uid), adressesPush.connexionsDe(appareilId));
      adressesPush.effacer(uid, appareilId);
    }
  }
}

/** Supprimé pour de bon par un administrateur, un membre n'entre plus, même par un appareil oublié. */
function fermerSupprimes(
  magasin: Magasin,
  comptes: Comptes,
  changements: readonly Changement[],
): void {
  for (const { collection, id, avant, apres } of changements) {
    const supprime =
      collection === 'members' && apres?.['supprime'] === true && !avant?.['supprime'];
    // Losing the administrator's role matters too: someone deleted as a member while still an
    // administrator kept the account until now.
    const destitue = collection === 'admins' && !apres;
    if (!supprime && !destitue) continue;
    // Devenu administrateur d'un autre groupe, il y garde son compte tant qu'il l'est.
    if (magasin.lire('admins', id).exists) continue;
    // Read again from the store, because the change may concern `admins` only. An administrator
    // removed without having been deleted as a member keeps the account.
    if (magasin.champs('members', id)?.['supprime'] === true) comptes.changerEtat(id, 'supprime');
  }
}
