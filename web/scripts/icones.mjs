// Écrit la table des icônes : node web/scripts/icones.mjs
// Seuls les dessins nommés ici entrent dans l'application.
import { copyFile, writeFile } from 'node:fs/promises';
import { fileURLToPath } from 'node:url';
import * as lucide from 'lucide';
import { format, resolveConfig } from 'prettier';

const ligne = (d, epaisseur) => ['path', { d, ...(epaisseur && { 'stroke-width': epaisseur }) }];
const carre = (x, y) => ['rect', { x, y, width: 7, height: 7, rx: 1.8 }];

/** Nom dans l'application → nom chez Lucide, ou dessin fait ici quand Lucide ne l'a pas. */
const DESSINS = {
  lien: 'Link',
  briefcase: 'Briefcase',
  'main-pieces': 'HandCoins',
  cycle: 'RefreshCw',
  de: 'Dice5',
  sac: 'ShoppingBag',
  pourcent: 'Percent',
  colis: 'Package',
  contact: 'Contact',
  poignee: 'GripVertical',
  'trending-up': 'TrendingUp',
  'piece-m': 'Coins',
  'membre-plus': 'UserPlus',
  'depense-m': 'TrendingDown',
  'calendrier-plus': 'CalendarPlus',
  outil: 'Wrench',
  camion: 'Truck',
  couverts: 'Utensils',
  points: [ligne('M5 12h.01M12 12h.01M19 12h.01', 3)],
  'calendrier-m': 'Calendar',
  'bulle-m': 'MessageCircle',
  visage: 'ScanFace',
  effacer: 'Delete',
  dashboard: [carre(3, 3), carre(14, 3), carre(3, 14), carre(14, 14)],
  copy: 'Copy',
  users: 'Users',
  user: 'User',
  coins: 'Coins',
  wallet: 'Wallet',
  'trending-down': 'TrendingDown',
  calendar: 'Calendar',
  'chevron-left': 'ChevronLeft',
  close: 'X',
  'chevron-right': 'ChevronRight',
  'chevron-down': 'ChevronDown',
  'chevron-up': 'ChevronUp',
  'chevrons-left': 'ChevronsLeft',
  'chevrons-right': 'ChevronsRight',
  'calendar-check': 'CalendarCheck',
  tag: 'Tag',
  folder: 'Folder',
  plus: 'Plus',
  settings: 'Settings',
  logout: 'LogOut',
  card: 'CreditCard',
  landmark: 'Landmark',
  upload: 'Upload',
  coches: 'CheckCheck',
  'check-circle': 'CircleCheck',
  coche: 'Check',
  enregistrer: 'Save',
  'enregistrer-non': [lucide.Save[0], lucide.Save[2], ligne('m9.5 12 5 5M14.5 12l-5 5')],
  clock: 'Clock',
  search: 'Search',
  'wifi-off': 'WifiOff',
  expand: 'Maximize2',
  bell: 'Bell',
  message: 'MessageCircle',
  mail: 'Mail',
  mic: 'Mic',
  send: 'Send',
  partager: 'Share',
  'plus-carre': 'SquarePlus',
  'menu-points': 'EllipsisVertical',
  telephone: 'Smartphone',
  installer: 'MonitorDown',
  epingle: 'Pin',
  download: 'Download',
  lock: 'Lock',
  ecran: 'Monitor',
  tablette: 'Tablet',
  repere: 'MapPin',
  'shield-check': 'ShieldCheck',
  empreinte: 'FingerprintPattern',
  ban: 'Ban',
  refresh: 'RefreshCw',
  key: 'Key',
  eye: 'Eye',
  volume: 'Volume2',
  etincelles: 'Sparkles',
  vibration: 'Vibrate',
  'volume-off': 'VolumeX',
  'eye-off': 'EyeOff',
  edit: 'Pencil',
  trash: 'Trash2',
  home: 'House',
  photo: 'Image',
  more: [ligne('M5 12h.01M12 12h.01M19 12h.01', 3.4)],
};

/**
 * Ceux que l'application montre avant tout écran, et ceux de la page de connexion, que presque toute
 * première visite attend : ils partent avec elle, les autres avec l'écran.
 */
const DEPART = [
  ...['wifi-off', 'refresh', 'close', 'coche', 'chevron-left'],
  ...['plus', 'download', 'clock', 'lock', 'eye', 'eye-off'],
];

function balisage(nom, dessin) {
  const formes = typeof dessin === 'string' ? lucide[dessin] : dessin;
  if (!formes) throw new Error(`Lucide n'a plus « ${dessin} », pour l'icône « ${nom} »`);
  return formes
    .map(([forme, attributs]) => {
      const texte = Object.entries(attributs).map(([cle, valeur]) => ` ${cle}="${valeur}"`);
      return `<${forme}${texte.join('')}/>`;
    })
    .join('');
}

const table = (noms) =>
  noms
    .map((nom) => `${JSON.stringify(nom)}: ${JSON.stringify(balisage(nom, DESSINS[nom]))}`)
    .join();
const noms = Object.keys(DESSINS);
const commun = fileURLToPath(new URL('../../commun/', import.meta.url));
const entete = '// Écrit par web/scripts/icones.mjs : changer la liste là-bas, pas ici.';

async function ecrire(cible, source) {
  const options = { ...(await resolveConfig(cible)), filepath: cible };
  await writeFile(cible, await format(`${entete}\n${source}`, options));
}

// Les règles nomment des icônes sans connaître leurs dessins.
await ecrire(
  `${commun}regles/application/noms-icones.ts`,
  `
export type NomIcone = ${noms.map((nom) => JSON.stringify(nom)).join('|')};
`,
);
const LICENCE = '// Dessins de Lucide : droits et licence dans icones.LICENSE.txt.';
await ecrire(
  `${commun}kit/icones-depart.ts`,
  `${LICENCE}

export const ICONES_DEPART = {${table(DEPART)}} as const;
`,
);
await ecrire(
  `${commun}kit/icones.ts`,
  `${LICENCE}
import type { NomIcone } from '@commun/regles/application/noms-icones';
import { ICONES_DEPART } from './icones-depart';

/** Contenu d'un dessin de 24 × 24, par nom d'icône. */
export const ICONES: Readonly<Record<NomIcone, string>> = {
  ...ICONES_DEPART,
  ${table(noms.filter((nom) => !DEPART.includes(nom)))}
};
`,
);
await copyFile(`${commun}../node_modules/lucide/LICENSE`, `${commun}kit/icones.LICENSE.txt`);
console.log(`${noms.length} icônes`);
