// Un message de la boite s'ouvre aussi par son lien, sans session : son id, tiré au hasard, en est la clé.
import { msHorodatage, type SpecDocument } from '../commun/regles/documents.ts';
import type { Magasin } from './magasin.ts';

type Lu = ReturnType<Magasin['lire']>;

/** Ce que le lien montre ; le reste, comme le compte du membre, ne regarde que le groupe. */
const MONTRES: ReadonlyMap<string, readonly string[]> = new Map([
  [
    'rappels',
    [
      ...['titre', 'type', 'texte', 'lien', 'creeLe', 'expireLe'],
      ...['groupeId', 'groupeNom', 'envoiId'],
    ],
  ],
  ['rappelsEnvois', ['groupeNom', 'logo', 'image', 'evenementId']],
]);

/** `null` quand ce document ne se lit pas par son lien. Un message qui a expiré n'existe plus. */
export function lireParLien(
  magasin: Magasin,
  { collection, id }: SpecDocument,
  maintenant: number,
): Lu | null {
  const montres = MONTRES.get(collection);
  if (!montres) return null;
  const document = magasin.lire(collection, id);
  const fin = msHorodatage(document.data['expireLe']);
  if (collection === 'rappels' && fin && fin <= maintenant)
    return { ...document, exists: false, data: {} };
  const champs = montres.filter((nom) => nom in document.data);
  return {
    ...document,
    data: Object.fromEntries(champs.map((nom) => [nom, document.data[nom]])),
  };
}
