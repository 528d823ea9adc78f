// Les clés des comptes marchands d'un groupe. Elles entrent, ne ressortent jamais, et ne se gardent que
// chiffrées : celui qui lirait la base n'aurait rien.
import type { ComptesMarchands, FournisseurRegle } from '../../commun/regles/argent/actions.ts';
import type { Magasin } from '../magasin.ts';
import { enfermer, rouvrir } from '../sceau.ts';

export const FOURNISSEURS = ['paytech', 'paypal'] as const;
export type Fournisseur = (typeof FOURNISSEURS)[number];
export type Cles = Readonly<Record<string, string>>;

/** Ce qu'il faut pour encaisser ; le reste est facultatif. La première se reconnaît à sa fin. */
const EXIGEES: Record<Fournisseur, readonly [string, string]> = {
  paytech: ['apiKey', 'apiSecret'],
  paypal: ['clientId', 'secret'],
};
const FACULTATIVES: Record<Fournisseur, readonly string[]> = { paytech: [], paypal: ['webhookId'] };
/** L'environnement où l'argent circule vraiment ; tout autre est celui des essais. */
const REEL: Record<Fournisseur, string> = { paytech: 'prod', paypal: 'live' };
const ESSAI: Record<Fournisseur, string> = { paytech: 'test', paypal: 'sandbox' };

const usage = (groupeId: string, qui: Fournisseur) => `cles/${groupeId}/${qui}`;

export function lireCles(
  magasin: Magasin,
  groupeId: string,
  qui: Fournisseur,
  enferme: string | undefined,
): Cles | null {
  if (!enferme) return null;
  try {
    return JSON.parse(rouvrir(magasin, usage(groupeId, qui), enferme)) as Record<string, string>;
  } catch {
    // La base est revenue sans la clé du serveur : l'administrateur les tape de nouveau.
    return null;
  }
}

export const enfermerCles = (
  magasin: Magasin,
  groupeId: string,
  qui: Fournisseur,
  cles: Cles,
): string => enfermer(magasin, usage(groupeId, qui), JSON.stringify(cles));

/** Les clés gardées, avec celles que l'on vient de taper. `null` tant qu'il en manque. */
export function completer(
  qui: Fournisseur,
  gardees: Cles | null,
  tapees: Cles | null | undefined,
): Cles | null {
  if (!tapees) return gardees;
  const noms = [...EXIGEES[qui], ...FACULTATIVES[qui]];
  const cles = Object.fromEntries(
    noms.map((nom) => [nom, tapees[nom]?.trim() || gardees?.[nom] || '']),
  );
  if (EXIGEES[qui].some((nom) => !cles[nom])) return gardees;
  return { ...cles, env: tapees['env'] === REEL[qui] ? REEL[qui] : ESSAI[qui] };
}

/** Ce que les administrateurs en voient. */
export function marchands(cles: Record<Fournisseur, Cles | null>): ComptesMarchands {
  const regle = (qui: Fournisseur): FournisseurRegle => {
    const siennes = cles[qui];
    const cle = siennes?.[EXIGEES[qui][0]] ?? '';
    // Une clé courte se devinerait à partir de ses derniers signes.
    const fin = cle.length >= 12 ? cle.slice(-4) : '';
    return {
      configure: !!siennes,
      cle: cle && `••${fin}`,
      env: siennes?.['env'] ?? ESSAI[qui],
    };
  };
  return {
    paytech: regle('paytech'),
    paypal: { ...regle('paypal'), webhook: !!cles.paypal?.['webhookId'] },
  };
}
