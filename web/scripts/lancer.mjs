// Les commandes du projet : node web/scripts/lancer.mjs demarrer | dev | verifier | mesures
// Ce fichier tourne avec le Node de la machine, avant toute installation : rien que des modules intégrés.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, readdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { fileURLToPath } from 'node:url';

const racine = fileURLToPath(new URL('../../', import.meta.url));
process.chdir(racine);
// Les outils du projet d'abord : le Node de la machine est souvent trop ancien pour eux.
const bin = path.join(racine, 'node_modules', '.bin');
process.env.PATH = bin + path.delimiter + process.env.PATH;
process.env.TZ = process.env.TZ || 'Africa/Dakar';
process.env.NG_CLI_ANALYTICS = 'false';

const enfants = new Set();

/** Lance une commande ; `sortie` dit si son texte va au terminal ou revient avec le code. */
function lancer(commande, arguments_, { sortie = 'terminal', env = {} } = {}) {
  return new Promise((finir) => {
    const enfant = spawn(commande, arguments_, {
      stdio: ['ignore', ...(sortie === 'terminal' ? ['inherit', 'inherit'] : ['pipe', 'pipe'])],
      env: { ...process.env, ...env },
      shell: process.platform === 'win32',
    });
    enfants.add(enfant);
    let texte = '';
    enfant.stdout?.on('data', (morceau) => (texte += morceau));
    enfant.stderr?.on('data', (morceau) => (texte += morceau));
    enfant.on('error', (erreur) => (texte += erreur.message));
    enfant.on('close', (code, signal) => {
      enfants.delete(enfant);
      finir({ code: code ?? (signal ? 130 : 1), texte });
    });
  });
}

/** Les paquets, seulement quand le verrou a changé depuis la dernière installation. */
async function installer() {
  const verrou = createHash('sha256').update(readFileSync('package-lock.json')).digest('hex');
  const marque = path.join('node_modules', '.verrou-installe');
  if (existsSync(marque) && readFileSync(marque, 'utf8') === verrou) return;
  console.log('Installation des paquets…');
  const { code } = await lancer('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error']);
  if (code !== 0) arreter('Les paquets n’ont pas pu être installés : vérifiez la connexion.');
  writeFileSync(marque, verrou);
}

function arreter(phrase) {
  console.error(phrase);
  process.exit(1);
}

async function construire() {
  console.log('Construction de l’application…');
  const { code, texte } = await lancer('npm', ['run', '--silent', 'build'], { sortie: 'texte' });
  if (code !== 0) arreter(texte);
}

async function demarrer(options) {
  await installer();
  await construire();
  const { code } = await lancer('node', ['serveur/principal.ts', ...options]);
  process.exitCode = code === 130 ? 0 : code;
}

/** Comme `demarrer`, mais la page se recharge à chaque fichier enregistré. */
async function dev(options) {
  await installer();
  const suite = ['--port', '4301', '--adresse', 'http://localhost:4300', ...options];
  const serveur = lancer('node', ['--watch', 'serveur/principal.ts', ...suite]);
  const site = lancer('ng', ['serve', '--port', '4300', '--proxy-config', 'web/proxy.json']);
  await Promise.race([serveur, site]);
  enfants.forEach((enfant) => enfant.kill());
}

async function mesures() {
  await installer();
  await construire();
  const manquees = [];
  for (const fichier of readdirSync('web/scripts/mesures').sort()) {
    if (!/\.(ts|mjs)$/.test(fichier)) continue;
    const nom = path.parse(fichier).name;
    console.log(`\n${nom}`);
    const { code } = await lancer('node', [`web/scripts/mesures/${fichier}`]);
    if (code !== 0) manquees.push(nom);
  }
  if (!manquees.length) console.log('\nMesures : tout ce qui était promis est tenu.');
  else {
    console.log(`\nMesures : des promesses ne sont pas tenues (${manquees.join(', ')}).`);
    process.exitCode = 1;
  }
}

const commandes = {
  demarrer,
  dev,
  mesures,
  verifier: async (options) => {
    await installer();
    const { verifier } = await import('./verifier.mjs');
    process.exitCode = await verifier(lancer, options);
  },
};

// Le terminal envoie déjà Ctrl+C à toute la famille : attendre que chacun finisse proprement.
process.on('SIGINT', () => undefined);
process.on('SIGTERM', () => enfants.forEach((enfant) => enfant.kill('SIGTERM')));

const [nom, ...options] = process.argv.slice(2);
await (commandes[nom] ?? (() => arreter(`Commandes : ${Object.keys(commandes).join(', ')}`)))(
  options,
);
