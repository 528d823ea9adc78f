export interface PositionGlisse {
  /** Hauteur du doigt, en px. */
  y: number;
  /** De 0 à 1 : le retour se fait au bout. */
  p: number;
}

const BORD = 24;
const COURSE = 90;

/** Suit un doigt qui part du bord gauche : `surAvance` pour la flèche, `surRetour` au bout. */
export function suivreGlisseBord(
  surAvance: (position: PositionGlisse | null) => void,
  surRetour: () => void,
): void {
  let depart: { x: number; y: number } | null = null;
  let distance = 0;
  const arreter = () => {
    depart = null;
    surAvance(null);
  };
  const finir = () => {
    if (!depart) return;
    arreter();
    if (distance >= COURSE) surRetour();
  };
  const passif = { passive: true };
  document.addEventListener(
    'touchstart',
    ({ touches }) => {
      const doigt = touches[0];
      if (depart) arreter();
      if (!doigt || touches.length > 1 || doigt.clientX > BORD) return;
      depart = { x: doigt.clientX, y: doigt.clientY };
      distance = 0;
    },
    passif,
  );
  document.addEventListener(
    'touchmove',
    ({ touches }) => {
      const doigt = touches[0];
      if (!depart || !doigt) return;
      const dx = doigt.clientX - depart.x;
      if (dx < 20 && Math.abs(doigt.clientY - depart.y) > 16) return arreter();
      distance = Math.max(0, dx);
      surAvance({ y: doigt.clientY, p: Math.min(1, distance / COURSE) });
    },
    passif,
  );
  document.addEventListener('touchend', finir, passif);
  document.addEventListener('touchcancel', finir, passif);
}
