import { Injectable, inject } from '@angular/core';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { estLocal, estNatif } from '@commun/donnees/pont-natif';
import { ecrireCle, heureServeur } from '@commun/donnees/stockage';
import { CLES_VERROU } from '@commun/regles/acces/verrou';
import type { Ecriture } from '@commun/regles/collections';
import type { Groupe } from '@commun/regles/enregistrements';
import {
  type Pixel,
  TAILLES_ICONES,
  fondDesCoins,
  idIcone,
  liensIconeApp,
  placementIcone,
  sourceIcones,
} from '@commun/regles/groupe/icone-app';

type AvecLogo = Pick<Groupe, 'id' | 'logo'>;

/** Côté de la copie où se lisent les couleurs des coins. */
const COTE_FOND = 8;

/** L'application installée porte le logo du groupe ouvert. */
@Injectable({ providedIn: 'root' })
export class IconesGroupe {
  private readonly k = inject(ClientDonnees);

  /**
   * Les groupes dont les icônes sont vues, ou faites, depuis l'ouverture. Qui change un logo y met le
   * groupe avant de l'écrire : sans cela, la coquille referait ses icônes de la copie réduite.
   */
  readonly verifies = new Set<string>();

  /** Montre les icônes du groupe, ou celles de l'application. */
  maj(groupe: AvecLogo | null | undefined): void {
    if (typeof document === 'undefined' || estLocal() || estNatif()) return;
    if (!/^https?:$/.test(location.protocol)) return;
    const id = idIcone(groupe);
    ecrireCle(CLES_VERROU.icone, id || null);
    const { manifeste, apple, icone } = liensIconeApp(id);
    for (const [relation, adresse] of [
      ['manifest', manifeste],
      ['apple-touch-icon', apple],
      ['icon', icone],
    ] as const) {
      const lien = document.querySelector(`link[rel="${relation}"]`);
      if (lien && lien.getAttribute('href') !== adresse) lien.setAttribute('href', adresse);
    }
  }

  /** Dessine et garde les icônes du groupe ; `image` : son logo, s'il est déjà lu. */
  async publier(groupe: AvecLogo, image?: HTMLImageElement): Promise<void> {
    if (!groupe.id || !groupe.logo) return;
    if (await this.ecrire(groupe.id, groupe.logo, image)) this.verifies.add(groupe.id);
    // Une prochaine vérification pourra encore les faire.
    else this.verifies.delete(groupe.id);
  }

  /** Refait les icônes tirées d'un autre logo ; une fois par groupe. */
  async verifier({ id, logo }: AvecLogo): Promise<void> {
    if (!id || !logo || this.verifies.has(id)) return;
    this.verifies.add(id);
    try {
      const { exists, data } = await this.k.lire('iconesGroupe', `${id}-192`);
      if (exists && data['source'] === sourceIcones(logo)) return;
    } catch {
      // Sans savoir ce qui est gardé, on n'y touche pas.
      return;
    }
    await this.ecrire(id, logo);
  }

  /** Faux quand rien n'est gardé : les icônes d'avant restent. */
  private async ecrire(id: string, logo: string, lue?: HTMLImageElement): Promise<boolean> {
    try {
      const image = lue ?? (await lireImage(logo));
      const source = sourceIcones(logo);
      const fond = fondDe(image);
      await this.k.ecrire(
        TAILLES_ICONES.map((taille): Ecriture => {
          const cote = Number(taille.replace('m', ''));
          const data = dessiner(image, cote, fond, taille.startsWith('m'));
          return {
            collection: 'iconesGroupe',
            id: `${id}-${taille}`,
            type: 'set',
            data: { groupeId: id, taille, data, source, majLe: heureServeur() },
          };
        }),
      );
      return true;
    } catch {
      return false;
    }
  }
}

async function lireImage(adresse: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = adresse;
  await image.decode();
  return image;
}

function surface(cote: number): HTMLCanvasElement {
  const surface = document.createElement('canvas');
  surface.width = surface.height = cote;
  return surface;
}

/** La couleur qui prolonge le logo. */
function fondDe(image: HTMLImageElement): string {
  const dessin = surface(COTE_FOND).getContext('2d', { willReadFrequently: true });
  if (!dessin) return fondDesCoins([]);
  dessin.drawImage(image, 0, 0, COTE_FOND, COTE_FOND);
  const bout = COTE_FOND - 1;
  const coins = [
    [0, 0],
    [bout, 0],
    [0, bout],
    [bout, bout],
  ] as const;
  return fondDesCoins(
    coins.map(([x, y]) => [...dessin.getImageData(x, y, 1, 1).data] as unknown as Pixel),
  );
}

function dessiner(image: HTMLImageElement, cote: number, fond: string, masquable: boolean): string {
  const icone = surface(cote);
  const dessin = icone.getContext('2d');
  if (!dessin) throw new Error('Ce navigateur ne dessine pas');
  const { naturalWidth, naturalHeight } = image;
  const { zone, o, x, y, w, h } = placementIcone(cote, naturalWidth, naturalHeight, masquable);
  dessin.fillStyle = fond;
  dessin.fillRect(0, 0, cote, cote);
  dessin.beginPath();
  dessin.rect(o, o, zone, zone);
  dessin.clip();
  dessin.imageSmoothingQuality = 'high';
  dessin.drawImage(image, x, y, w, h);
  return icone.toDataURL('image/png');
}
