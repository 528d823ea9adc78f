/*
 * Builds a device label, browser name and device type from a user agent string and the caller's
 * hints. The family is found first, because the model lookup and the phone or tablet choice depend
 * on it. Unrecognised agents get generic words.
 */
import type { SignatureAppareil } from './appareils.ts';

/**
 * First match wins: Edge, Samsung Internet and Opera agents also contain Chrome/, and Chrome's
 * contains Safari.
 */
const NAVIGATEURS: [RegExp, string][] = [
  [/EdgA?\//, 'Edge'],
  [/SamsungBrowser/, 'Samsung Internet'],
  [/OPR\/|Opera/, 'Opera'],
  [/Firefox|FxiOS/, 'Firefox'],
  [/CriOS|Chrome\//, 'Chrome'],
  [/Safari/, 'Safari'],
];

/** Décrit l'appareil d'après ce que son navigateur dit de lui. */
export function decrireAppareil(
  agent: string,
  { ipadTactile = false, modele = '', natif = false } = {},
): SignatureAppareil {
  const famille = familleAppareil(agent, ipadTactile);
  const android = famille === 'Android';
  const nom = modele.trim() || (android ? modeleAndroid(agent) : '');
  // Android phones put Mobile in their agent; without it the device counts as a tablet.
  const mobile = famille === 'iPhone' || (android && agent.includes('Mobile'));
  return {
    appareil: nom && nom !== famille ? `${famille} ${nom}` : famille,
    navigateur: natif
      ? 'Application'
      : (NAVIGATEURS.find(([motif]) => motif.test(agent))?.[1] ?? 'Navigateur'),
    type: mobile ? 'telephone' : android || famille === 'iPad' ? 'tablette' : 'ordinateur',
  };
}

function familleAppareil(agent: string, ipadTactile: boolean): string {
  if (agent.includes('iPhone')) return 'iPhone';
  if (agent.includes('iPad') || ipadTactile) return 'iPad';
  // Must come before Linux, which Android agents also contain.
  if (agent.includes('Android')) return 'Android';
  if (agent.includes('Windows')) return 'Windows';
  if (agent.includes('CrOS')) return 'Chromebook';
  if (/Mac OS X|Macintosh/.test(agent)) return 'Mac';
  return agent.includes('Linux') ? 'Linux' : 'Appareil';
}

function modeleAndroid(agent: string): string {
  const modele = /Android [\d.]+; ([^;)]+)/.exec(agent)?.[1]?.trim() ?? '';
  // Valeurs de remplacement des navigateurs qui cachent le modèle.
  return modele === 'K' || modele === 'wv' ? '' : modele;
}
