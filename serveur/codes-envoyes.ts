// Les codes à 6 chiffres qui prouvent qu'un numéro ou une adresse est à la personne.
import { randomInt } from 'node:crypto';
import { LONGUEUR_CODE } from '../commun/regles/acces/acces.ts';
import type { Champs } from '../commun/regles/documents.ts';
import { NOM_PRODUIT } from '../commun/regles/produit.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import { exigerTempsDeLire, hacherMdp, mdpCorrespond } from './comptes.ts';
import type { Outils } from './fonction.ts';
import type { Limiteur } from './limiteur.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'codesEnvoyes';
const VIE_MS = 10 * 60_000;
const MAX_ESSAIS = 5;
const MAX_ENVOIS = 5;

export interface CodeAEnvoyer {
  /** `aucun` : personne ne l'attend, et celui qui demande ne doit pas l'apprendre. */
  canal: 'whatsapp' | 'email' | 'aucun';
  /** Numéro complet, ou adresse. */
  a: string;
  /** Ce que rendra le bon code. */
  donnees: Champs;
}

interface EnvoiGarde {
  usage: string;
  codes: { a: string; h: string; donnees: Champs }[];
  /** Essais déjà faits, bons ou faux. */
  essais: number;
  expireMs: number;
}

type OutilsCodes = Pick<Outils, 'magasin' | 'boite' | 'horloge' | 'limiteur'>;

const cleEnvoi = (a: string, appareil = '') => `envoi/${a}${appareil && `/${appareil}`}`;

/** L'un de ces destinataires a déjà reçu tous les codes que l'on peut lui demander en ce moment. */
export const envoisEpuises = (limiteur: Limiteur, envois: readonly CodeAEnvoyer[]): boolean =>
  envois.some(({ a }) => limiteur.epuise(cleEnvoi(a), MAX_ENVOIS));

/**
 * Envoie un code à chaque destinataire et rend la référence à donner avec l'un d'eux. `usage` évite
 * qu'un code serve à autre chose ; `pour` complète le message : « pour choisir votre mot de passe ».
 * `appareil` : connu de la personne, il a ses propres demandes. Le code d'avant reste bon jusqu'à sa
 * fin : un inconnu qui en demande un autre ne l'annule pas.
 */
export async function envoyerCodes(
  { magasin, boite, horloge, limiteur }: OutilsCodes,
  usage: string,
  pour: string,
  envois: readonly CodeAEnvoyer[],
  { appareil }: { appareil?: string | undefined } = {},
): Promise<string> {
  exigerTempsDeLire();
  limiteur.essayer(
    envois.map(({ a }) => cleEnvoi(a, appareil)),
    MAX_ENVOIS,
  );
  const tires = envois.map((envoi) => ({ ...envoi, code: tirerCode() }));
  const codes = await Promise.all(
    tires.map(async ({ a, donnees, code }) => ({ a, donnees, h: await hacherMdp(code) })),
  );
  const ref = idAleatoire();
  const maintenant = horloge.maintenant();
  const data = { usage, codes, essais: 0, expireMs: maintenant + VIE_MS };
  magasin.transaction(() => {
    for (const { id, data } of magasin.chercher({ collection: COLLECTION })) {
      if (Number(data['expireMs']) <= maintenant) effacer(magasin, id);
    }
    magasin.ecrire([{ collection: COLLECTION, id: ref, type: 'set', data }]);
  });
  for (const { canal, a, code } of tires) {
    if (canal === 'aucun') continue;
    const texte = `${code} est votre code ${NOM_PRODUIT} ${pour}. Il est valable 10 minutes : ne le donnez à personne.`;
    boite.deposer({ canal, a, texte, code });
  }
  return ref;
}

/**
 * Rend les `donnees` du code juste. Il reste bon jusqu'à `oublierCode` : une réponse perdue ne
 * coûte pas un nouvel envoi.
 */
export async function verifierCode(
  { magasin, horloge }: Pick<OutilsCodes, 'magasin' | 'horloge'>,
  usage: string,
  ref: string,
  code: string,
): Promise<Champs> {
  const garde = magasin.champs(COLLECTION, ref) as unknown as EnvoiGarde | null;
  if (garde?.usage !== usage || garde.expireMs <= horloge.maintenant()) throw codeFaux();
  if (garde.essais >= MAX_ESSAIS) {
    throw new Refus(429, 'code-epuise', 'Trop de codes faux : demandez un nouveau code.');
  }
  exigerTempsDeLire();
  // Compté avant d'être comparé : cent envois à la fois ne font pas cent essais.
  const data = { essais: garde.essais + 1 };
  magasin.ecrire([{ collection: COLLECTION, id: ref, type: 'update', data }]);
  for (const { h, donnees } of garde.codes) {
    if (await mdpCorrespond(code, h)) return donnees;
  }
  throw codeFaux();
}

/** Ce que le code permettait est fait : ni lui, ni les autres partis au même endroit ne servent plus. */
export function oublierCode(magasin: Magasin, ref: string): void {
  const fait = magasin.champs(COLLECTION, ref) as unknown as EnvoiGarde | null;
  const adresses = new Set(fait?.codes.map(({ a }) => a));
  for (const { id, data } of magasin.chercher({ collection: COLLECTION })) {
    const { usage, codes } = data as unknown as EnvoiGarde;
    if (usage === fait?.usage && codes.some(({ a }) => adresses.has(a))) effacer(magasin, id);
  }
}

const effacer = (magasin: Magasin, id: string) =>
  magasin.ecrire([{ collection: COLLECTION, id, type: 'delete' }]);

const tirerCode = () => String(randomInt(10 ** LONGUEUR_CODE)).padStart(LONGUEUR_CODE, '0');

export const codeFaux = () =>
  new Refus(
    403,
    'code-faux',
    'Code incorrect ou expiré : vérifiez-le, ou demandez un nouveau code.',
  );
