/*
 * Checks the wording of a failed registration, then which advice, if any, each device state leads
 * to. Both tables call plain functions, so no browser permission is involved.
 */
import { conseilPush, texteEtapePush } from './conseil-push';

const rate = (etape: string, erreur: string | null = null) => ({ ok: false, etape, erreur });

it.each([
  [rate('permission-denied'), 'permission-denied'],
  [rate('erreur', 'reseau'), 'erreur reseau'],
  [rate('erreur', 'service-worker-inactif'), "l'app finissait de s'installer"],
  [null, ''],
])('%j se lit « %s »', (inscription, debut) => {
  // An empty expected start has length 0, which becomes undefined: slice then keeps the whole
  // text, so the null case must really be empty.
  expect(texteEtapePush(inscription).slice(0, debut.length || undefined)).toBe(debut);
});

it.each([
  ['iPhone hors de l’application installée', { obstacle: 'pas-de-notification', ios: true }, 'ios'],
  ['iPhone, application installée', { obstacle: 'app-native', ios: true, installee: true }, null],
  ['ordinateur sans notifications', { obstacle: 'pas-de-notification' }, null],
  ['refusées', { permission: 'denied' }, null],
  ['jamais demandées', {}, 'activer'],
  ['permises, pas encore inscrit', { permission: 'granted' }, null],
  [
    'permises, inscription manquée',
    { permission: 'granted', inscription: rate('jeton-vide') },
    'reessayer',
  ],
] as const)('%s', (_cas, env, mode) => {
  const ordinaire = {
    obstacle: '',
    permission: 'default',
    inscription: null,
    ios: false,
    installee: false,
  } as const;
  // Each case overrides only the fields it names; a null advice is compared as a null mode.
  expect(conseilPush({ ...ordinaire, ...env })?.mode ?? null).toBe(mode);
});
