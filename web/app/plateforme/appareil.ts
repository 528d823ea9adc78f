import { estLocal, natifEmbarque, nomPlateforme } from '@commun/donnees/pont-natif';
import { lireCle } from '@commun/donnees/stockage';

/** L'écran se touche-t-il surtout au doigt ? Un échec du test vaut non. */
export function estAppareilTactile(): boolean {
  try {
    return (
      matchMedia('(pointer: coarse)').matches ||
      (navigator.maxTouchPoints > 1 && !matchMedia('(pointer: fine)').matches)
    );
  } catch {
    return false;
  }
}

/** iPhone, iPad ou iPod ; un iPad récent se présente comme un Mac qui se touche. */
export function estIOS(): boolean {
  return (
    /iPad|iPhone|iPod/.test(navigator.userAgent) ||
    (navigator.platform === 'MacIntel' && navigator.maxTouchPoints > 1) ||
    nomPlateforme() === 'ios'
  );
}

/**
 * Le travailleur de service peut-il servir ? Sur une machine locale il gênerait le développement :
 * il ne sert que si l'appareil le demande, et ce qu'il a laissé est effacé.
 */
export function swActif(): boolean {
  if (!('serviceWorker' in navigator) || natifEmbarque()) return false;
  if (!estLocal() || lireCle('wonsara_sw_local') === '1') return true;
  // Sans attendre : un reste ne gêne pas le démarrage.
  effacerTravailleur().catch(() => undefined);
  return false;
}

async function effacerTravailleur(): Promise<void> {
  const inscrits = await navigator.serviceWorker.getRegistrations();
  const noms = await caches.keys();
  await Promise.all([
    ...inscrits.map((inscrit) => inscrit.unregister()),
    ...noms.map((nom) => caches.delete(nom)),
  ]);
}
