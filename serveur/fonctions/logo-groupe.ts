/*
 * Serves a group's stored PNG icon in the requested size, or redirects to one of the application's
 * own icons when none is stored or its data is not a base64 PNG.
 */
import { texte } from '../lecture.ts';
import type { Methodes } from '../fonction.ts';

/** L'icône de l'application installée, tirée du logo du groupe ; sinon celle de l'application. */
export const logoGroupe: Methodes = {
  GET({ magasin, parametres }) {
    const taille = parametres.get('t') ?? '192';
    const icone = magasin.champs('iconesGroupe', `${parametres.get('g')}-${taille}`) ?? {};
    const image = /^data:image\/png;base64,([A-Za-z0-9+/=]+)$/.exec(texte(icone, 'data'))?.[1];
    const entetes = { 'Cache-Control': 'no-cache' };
    if (image) {
      const png = Buffer.from(image, 'base64');
      return new Response(png, { headers: { ...entetes, 'Content-Type': 'image/png' } });
    }
    // An unlisted size falls back to icon-192, so t=300 without a stored logo redirects there.
    const fichiers: Record<string, string> = { '512': 'icon-512', m512: 'icon-maskable-512' };
    const Location = `/icons/${fichiers[taille] ?? 'icon-192'}.png`;
    return new Response(null, { status: 302, headers: { ...entetes, Location } });
  },
};
