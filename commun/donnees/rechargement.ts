// Les rechargements que l'application décide elle-même.
import { rechargementVoulu } from './stockage';

const CLE_SECOURS = 'wonsara_recharge_secours';
const ECART_SECOURS_MS = 600_000;
/** Seconde marque, dans le nom de l'onglet : elle survit au rechargement sans aucun stockage. */
const MARQUE_ONGLET = /^wonsara-secours:(\d+)$/;

/**
 * Réserve le rechargement de secours de cet onglet : un par 10 minutes, quel que soit l'appelant.
 * `memoire` exige que le stockage de l'onglet puisse le noter.
 */
export function reserverSecours(memoire = false): boolean {
  const recent = (le: unknown) => Date.now() - Number(le) < ECART_SECOURS_MS;
  const onglet = MARQUE_ONGLET.exec(window.name)?.[1];
  if (onglet && recent(onglet)) return false;
  const maintenant = String(Date.now());
  try {
    const dernier = sessionStorage.getItem(CLE_SECOURS);
    if (dernier && recent(dernier)) return false;
    sessionStorage.setItem(CLE_SECOURS, maintenant);
  } catch {
    if (memoire) return false;
    window.name = `wonsara-secours:${maintenant}`;
  }
  return true;
}

/** Couvre la page pendant l'attente, ici et après le rechargement qui vient. */
export function voileAttente(): void {
  try {
    (window as { wonsaraPatienter?: () => void }).wonsaraPatienter?.();
  } catch {
    // Le voile n'est qu'un confort.
  }
}

/** Recharge la page, ou ouvre un chemin comme une page neuve. */
export function rechargerPage(chemin?: string | null): void {
  voileAttente();
  rechargementVoulu();
  if (chemin) location.assign(chemin);
  else location.reload();
}
