/**
 * Le serveur de ce dépôt, réduit à ce que l'application attend de tous (contrat.ts). Une adresse ou une
 * action inconnue se refuse ; un champ inconnu n'arrive pas, ni dans un sens ni dans l'autre. Un parcours
 * y passe quand son titre finit par `@strict`.
 */
import type { Champs, DocumentBrut } from '../../commun/regles/documents.ts';
import type { Ecoutable } from '../../serveur/ecoute.ts';
import { estFiche } from '../../serveur/champs.ts';
import { texte } from '../../serveur/lecture.ts';
import { ACTIONS, ADRESSES, DOCUMENTS, ETATS_PAIEMENT, EVENEMENTS } from './contrat.ts';

type Repondre = Ecoutable['app']['fetch'];

const FONCTION = /^\/\.netlify\/functions\/([\w-]+)$/;
/** La page qui joue Wave et les autres n'est pas du serveur : elle en tient lieu ici. */
const API = /^\/(api|\.netlify)\/(?!guichet\/)/;

/** Ne garde d'une fiche que les champs nommés ; « * » les garde tous. */
function garder(fiche: Champs, noms: string): Champs {
  if (noms === '*') return fiche;
  const connus = new Set(noms.split(' '));
  return Object.fromEntries(Object.entries(fiche).filter(([nom]) => connus.has(nom)));
}

function document(collection: string, doc: DocumentBrut): DocumentBrut {
  const connus = DOCUMENTS[collection];
  if (!connus) return doc;
  const data = garder(doc.data, connus);
  const { statut } = data;
  const refuse = collection === 'paiements' && !ETATS_PAIEMENT.includes(String(statut));
  return { ...doc, data: doc.exists && refuse ? { ...data, statut: 'annule' } : data };
}

/** Les documents de la réponse, seuls ou en liste, sans ce que leur collection n'a pas. */
function documents(collection: string, reponse: Champs): Champs {
  const docs = reponse['docs'] as DocumentBrut[] | undefined;
  const doc = reponse['doc'] as DocumentBrut | undefined;
  return {
    ...reponse,
    ...(docs && { docs: docs.map((un) => document(collection, un)) }),
    ...(doc && { doc: document(collection, doc) }),
  };
}

const refuser = (statut: number, code: string, quoi: string): Response =>
  Response.json({ code, erreur: `Ce serveur ne connaît pas « ${quoi} »` }, { status: statut });

/** Ce qui s'envoie et ce qui se lit, ou le refus de ce qui n'existe pas. */
function echange(methode: string, chemin: string, corps: Champs) {
  const [, fonction = ''] = (methode === 'POST' && FONCTION.exec(chemin)) || [];
  if (!fonction) return ADRESSES[`${methode} ${chemin}`] ?? refuser(404, 'inconnu', chemin);
  const actions = ACTIONS[fonction];
  if (!actions) return refuser(404, 'fonction-inconnue', fonction);
  const action = texte(corps, 'action');
  const connue = Object.hasOwn(actions, action) ? actions[action] : undefined;
  if (!connue) return refuser(400, 'action-inconnue', `${fonction} ${action}`);
  return [`action ${connue[0]}`, connue[1]] as const;
}

/** `surInconnue` : l'application a demandé ce qu'elle n'attend pas de tous, même si elle sait s'en passer. */
export function strictement(serveur: Ecoutable, surInconnue: (demande: string) => void): Ecoutable {
  /** La collection de chaque abonnement : un changement ne la redit pas. */
  const suivies = new Map<string, string>();

  const evenement = (flux: { id: string }, brut: string): string => {
    const [, nom = '', data = ''] = /^event: (.*)\ndata: (.*)$/s.exec(brut) ?? [];
    const connus = EVENEMENTS[nom];
    if (connus === undefined) return '';
    const recu = JSON.parse(data) as Champs;
    if (nom === 'pret') flux.id = texte(recu, 'flux');
    const collection = suivies.get(`${flux.id}/${texte(recu, 'ab')}`) ?? '';
    const lu = documents(collection, garder(recu, connus));
    return `event: ${nom}\ndata: ${JSON.stringify(lu)}\n\n`;
  };

  const filtrerFlux = (corps: ReadableStream<Uint8Array>): ReadableStream<Uint8Array> => {
    const flux = { id: '' };
    let reste = '';
    return corps
      .pipeThrough(new TextDecoderStream() as TransformStream<Uint8Array, string>)
      .pipeThrough(
        new TransformStream<string, string>({
          transform(morceau, sortie) {
            const evenements = (reste + morceau).split('\n\n');
            reste = evenements.pop() ?? '';
            for (const un of evenements) sortie.enqueue(evenement(flux, un));
          },
        }),
      )
      .pipeThrough(new TextEncoderStream());
  };

  const repondre: Repondre = async (demande, env, contexte) => {
    const { pathname } = new URL(demande.url);
    if (!API.test(pathname)) return serveur.app.fetch(demande, env, contexte);
    const brut = await demande.text();
    const lu: unknown = brut ? JSON.parse(brut) : {};
    const corps = estFiche(lu) ? lu : {};
    const connu = echange(demande.method, pathname, corps);
    if (connu instanceof Response) {
      surInconnue(`${demande.method} ${pathname} ${texte(corps, 'action')}`);
      return connu;
    }

    const [envoi, reponse] = connu;
    const recu = garder(corps, envoi);
    const collection = texte(recu, 'collection');
    if (pathname === '/api/flux/abonner') {
      suivies.set(`${texte(recu, 'flux')}/${texte(recu, 'ab')}`, collection);
    }
    const headers = new Headers(demande.headers);
    for (const nom of ['accept-encoding', 'content-length']) headers.delete(nom);
    const { method, signal } = demande;
    const body = brut ? JSON.stringify(recu) : null;
    const transmise = new Request(demande.url, { method, headers, signal, body });
    const rendue = await serveur.app.fetch(transmise, env, contexte);

    const type = rendue.headers.get('content-type') ?? '';
    if (type.startsWith('text/event-stream') && rendue.body) {
      return new Response(filtrerFlux(rendue.body), rendue);
    }
    if (!type.startsWith('application/json')) return rendue;
    const dit = (await rendue.json()) as Champs;
    if (!rendue.ok) return new Response(JSON.stringify(garder(dit, 'code erreur')), rendue);
    const gardee = garder(dit, reponse);
    const montree =
      pathname === '/api/bd/get'
        ? document(collection, gardee as unknown as DocumentBrut)
        : documents(collection, gardee);
    return new Response(JSON.stringify(montree), rendue);
  };
  return { app: { fetch: repondre } };
}
