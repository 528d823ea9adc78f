// La géométrie de la visite, sans l'écran : où percer le voile, où poser la carte.

export interface Cadre {
  x: number;
  y: number;
  l: number;
  h: number;
}

export interface Ecran {
  l: number;
  h: number;
}

const MARGE = 6;
const COIN = 16;
/** Ce que demande au moins la carte, et ce qui la sépare de l'élément. */
const PLACE_CARTE = 200;
const ECART = 12;

export const BAS_CARTE = 'calc(16px + env(safe-area-inset-bottom))';

/** Le projecteur autour d'un élément, gardé dans l'écran. */
export function cadrer(boite: DOMRect, ecran: Ecran): Cadre {
  const y = Math.max(8, boite.top - MARGE);
  const bas = Math.min(ecran.h - 8, boite.bottom + MARGE);
  return {
    x: Math.max(4, boite.left - MARGE),
    y,
    l: Math.min(ecran.l - 8, boite.width + 2 * MARGE),
    h: Math.max(24, bas - y),
  };
}

/** La carte se pose sous l'élément, sinon dessus ; faute de place, au bas de l'écran. */
export function placer(
  cadre: Cadre | null,
  ecran: Ecran,
  carte = 0,
): { haut: string; bas: string } {
  const place = Math.max(PLACE_CARTE, carte + 2 * ECART);
  if (cadre) {
    const { y, h } = cadre;
    const dessous = ecran.h - (y + h);
    if (dessous >= place && (dessous >= y || y + h / 2 < ecran.h / 2)) {
      return { haut: `${y + h + ECART}px`, bas: 'auto' };
    }
    if (y >= place) return { haut: 'auto', bas: `${ecran.h - y + ECART}px` };
  }
  return { haut: 'auto', bas: BAS_CARTE };
}

/** Tout l'écran, percé du cadre aux coins ronds ; à remplir par la règle « evenodd ». */
export function tracerVoile(ecran: Ecran, cadre: Cadre | null): string {
  const page = `M0 0H${ecran.l}V${ecran.h}H0Z`;
  if (!cadre) return page;
  const { x, y, l, h } = cadre;
  const r = Math.min(COIN, l / 2, h / 2);
  const coin = (dx: number, dy: number) => `a${r} ${r} 0 0 1 ${dx} ${dy}`;
  return (
    `${page}M${x + r} ${y}h${l - 2 * r}${coin(r, r)}v${h - 2 * r}${coin(-r, r)}` +
    `h${2 * r - l}${coin(-r, -r)}v${2 * r - h}${coin(r, -r)}Z`
  );
}
