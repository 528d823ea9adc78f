/*
 * Serves the site's web manifest as JSON, with its addresses rewritten so that they resolve from
 * the site root. The handler reads the file on each request, corrects the address fields it finds,
 * then picks either the group's own icons or those already listed in the file. A file that cannot
 * be read becomes a 404 refusal.
 */
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { Champs } from '../../commun/regles/documents.ts';
import { estFiche } from '../champs.ts';
import { Refus } from '../refus.ts';
import type { Methodes } from '../fonction.ts';

const ICONES = [
  ['192', '192x192', 'any'],
  ['512', '512x512', 'any'],
  ['m512', '512x512', 'maskable'],
] as const;

/** Ses adresses partaient de la racine du site ; d'ici, elles doivent la nommer. */
const depuisLaRacine = (adresse: unknown) => {
  // The host only serves as a base for resolving and is dropped on return: './?a=1' becomes
  // '/?a=1'. A fragment would be lost.
  const { pathname, search } = new URL(String(adresse), 'http://site/');
  return pathname + search;
};

/** Le manifeste de l'application, avec les icônes du groupe. */
export const manifest: Methodes = {
  async GET({ dossierSite, magasin, parametres }) {
    const groupeId = parametres.get('g') ?? '';
    const fichier = join(dossierSite, 'manifest.webmanifest');
    const texte = await readFile(fichier, 'utf8').catch(() => {
      throw new Refus(404, 'not-found', 'L’application n’a pas de manifeste');
    });
    const manifeste = JSON.parse(texte) as Champs;
    for (const nom of ['id', 'start_url', 'scope']) {
      if (nom in manifeste) manifeste[nom] = depuisLaRacine(manifeste[nom]);
    }
    const partage = manifeste['share_target'];
    if (estFiche(partage)) partage['action'] = depuisLaRacine(partage['action']);
    // Only the 192 image is looked up; its presence decides for all three entries of ICONES.
    const duGroupe = magasin.lire('iconesGroupe', `${groupeId}-192`).exists;
    manifeste['icons'] = duGroupe
      ? ICONES.map(([t, sizes, purpose]) => ({
          src: `/.netlify/functions/logo-groupe?g=${encodeURIComponent(groupeId)}&t=${t}`,
          sizes,
          type: 'image/png',
          purpose,
        }))
      : (manifeste['icons'] as Champs[]).map((i) => ({ ...i, src: depuisLaRacine(i['src']) }));
    return Response.json(manifeste, {
      headers: { 'Content-Type': 'application/manifest+json', 'Cache-Control': 'no-cache' },
    });
  },
};
