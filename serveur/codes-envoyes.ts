// Les codes à 6 chiffres qui prouvent qu'un numéro ou une adresse est à la personne.
import { randomInt } from 'node:crypto';
import { LONGUEUR_CODE } from '../commun/regles/acces/acces.ts';
import type { Champs } from '../commun/regles/documents.ts';
import { idAleatoire } from '../commun/regles/argent/ecritures.ts';
import { NOM_PRODUIT } from '../commun/regles/produit.ts';
import { hacherMdp, mdpCorrespond } from './comptes.ts';
import type { Outils } from './fonction.ts';
import type { Magasin } from './magasin.ts';
import { Refus } from './refus.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'codesEnvoyes';
const VIE_MS = 10 * 60_000;
const MAX_ESSAIS = 5;
const MAX_ENVOIS = 5;

export interface CodeAEnvoyer {
  canal: 'whatsapp' | 'email';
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

/**
 * Envoie un code à chaque destinataire et rend la référence à donner avec l'un d'eux. `usage` évite
 * qu'un code serve à autre chose ; `pour` complète le message : « pour choisir votre mot de passe ».
 */
export async function envoyerCodes(
  { magasin, boite, horloge, limiteur }: OutilsCodes,
  usage: string,
  pour: string,
  envois: readonly CodeAEnvoyer[],
): Promise<string> {
  const cles = envois.map(({ a }) => `envoi/${a}`);
  limiteur.essayer(cles, MAX_ENVOIS);
  const tires = envois.map((envoi) => ({ ...envoi, code: tirerCode() }));
  const codes = await Promise.all(
    tires.map(async ({ a, donnees, code }) => ({ a, donnees, h: await hacherMdp(code) })),
  );
  const ref = idAleatoire();
  const maintenant = horloge.maintenant();
  const data = { usage, codes, essais: 0, expireMs: maintenant + VIE_MS };
  magasin.transaction(() => {
    const adresses = new Set(envois.map((envoi) => envoi.a));
    for (const { id, data } of magasin.chercher({ collection: COLLECTION })) {
      const garde = data as unknown as EnvoiGarde;
      const remplace = garde.usage === usage && garde.codes.some((c) => adresses.has(c.a));
      if (remplace || garde.expireMs <= maintenant) oublierCode(magasin, id);
    }
    magasin.ecrire([{ collection: COLLECTION, id: ref, type: 'set', data }]);
  });
  for (const { canal, a, code } of tires) {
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
  { magasin, horloge, limiteur }: OutilsCodes,
  usage: string,
  ref: string,
  code: string,
): Promise<Champs> {
  const garde = magasin.champs(COLLECTION, ref) as unknown as EnvoiGarde | null;
  if (garde?.usage !== usage || garde.expireMs <= horloge.maintenant()) throw codeFaux();
  for (const { a } of garde.codes) limiteur.verifier(`code/${a}`);
  if (garde.essais >= MAX_ESSAIS) {
    throw new Refus(429, 'code-epuise', 'Trop de codes faux : demandez un nouveau code.');
  }
  // Compté avant d'être comparé : cent envois à la fois ne font pas cent essais.
  const data = { essais: garde.essais + 1 };
  magasin.ecrire([{ collection: COLLECTION, id: ref, type: 'update', data }]);
  for (const { a, h, donnees } of garde.codes) {
    if (!(await mdpCorrespond(code, h))) continue;
    limiteur.oublier(`code/${a}`);
    return donnees;
  }
  for (const { a } of garde.codes) limiteur.noterEchec(`code/${a}`);
  throw codeFaux();
}

/** Ce que le code permettait est fait. */
export function oublierCode(magasin: Magasin, ref: string): void {
  magasin.ecrire([{ collection: COLLECTION, id: ref, type: 'delete' }]);
}

const tirerCode = () => String(randomInt(10 ** LONGUEUR_CODE)).padStart(LONGUEUR_CODE, '0');

const codeFaux = () =>
  new Refus(
    403,
    'code-faux',
    'Code incorrect ou expiré : vérifiez-le, ou demandez un nouveau code.',
  );
