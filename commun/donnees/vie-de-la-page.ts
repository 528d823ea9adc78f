export interface MomentsDePage {
  visible(): void;
  cachee(): void;
  /** La page se ferme, ou part dans la mémoire du navigateur. */
  quittee(): void;
  /** Elle en revient telle qu'elle était. */
  restauree(): void;
  reseauPerdu(): void;
  reseauRevenu(): void;
}

/** Suit la page et le réseau de l'appareil ; rend de quoi arrêter. */
export function suivrePage(moments: MomentsDePage): () => void {
  const fin = new AbortController();
  const { signal } = fin;
  const surFenetre = <N extends keyof WindowEventMap>(
    nom: N,
    agir: (e: WindowEventMap[N]) => void,
  ) => window.addEventListener(nom, agir, { signal });
  surFenetre('offline', () => moments.reseauPerdu());
  surFenetre('online', () => moments.reseauRevenu());
  surFenetre('pagehide', () => moments.quittee());
  surFenetre('pageshow', (e) => e.persisted && moments.restauree());
  document.addEventListener(
    'visibilitychange',
    () => (document.visibilityState === 'hidden' ? moments.cachee() : moments.visible()),
    { signal },
  );
  return () => fin.abort();
}
