// Le serveur local : `npm start` construit l'application, puis lance ce programme.
import { randomInt } from 'node:crypto';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseArgs } from 'node:util';
import { creerApplication, type Serveur } from './application.ts';
import type { Envoi } from './boite.ts';
import { chaqueMinute } from './chaque-minute.ts';
import { prendreDossier } from './dossier.ts';
import { ecouter } from './ecoute.ts';
import { HorlogeReglable } from './horloge.ts';
import { Magasin } from './magasin.ts';
import { garderCleAPart } from './sceau.ts';
import { comptesDemo, semer, type CompteDemo } from './semence/index.ts';

/**
 * This size uses the data folder itself and the seeding's own number of months. Any other size
 * gets a subfolder and 60 months.
 */
const TAILLE_HABITUELLE = 48;
const MOIS_GRANDE_TAILLE = 60;

const { values: options } = parseArgs({
  options: {
    port: { type: 'string', default: '4300' },
    donnees: { type: 'string', default: 'donnees-locales' },
    taille: { type: 'string', default: String(TAILLE_HABITUELLE) },
    site: { type: 'string', default: 'dist' },
    // Où l'application répond, quand un autre programme la sert.
    adresse: { type: 'string' },
    essais: { type: 'boolean', default: false },
  },
});

function nombre(nom: 'port' | 'taille', min: number, max: number): number {
  // Text that is not a number becomes NaN, which isInteger rejects just as it rejects 12.5.
  const valeur = Number(options[nom]);
  if (!Number.isInteger(valeur) || valeur < min || valeur > max) {
    terminer(`--${nom} attend un nombre de ${min} à ${max}.`);
  }
  return valeur;
}

/**
 * The never type tells TypeScript that nothing runs after a call, so callers need no return of
 * their own.
 */
function terminer(message: string): never {
  console.error(message);
  process.exit(1);
}

/** Facile à taper sur un téléphone, jamais le même d'une machine à l'autre. */
function nouveauMdp(): string {
  const mots =
    'baobab bissap djembe ganaar jardin kora lamp marche ndar orange pirogue sabar'.split(' ');
  const mot = () => mots[randomInt(mots.length)] ?? '';
  // The upper bound of randomInt is excluded: the number goes from 1000 to 9999 and always has
  // four digits.
  return `${mot()}-${mot()}-${randomInt(1000, 10_000)}`;
}

function ouvrirMagasin(chemin: string, horloge: HorlogeReglable): Magasin {
  const magasin = new Magasin(chemin, horloge);
  // The semence setting is written only once seeding has finished. A store that has a version but
  // not this setting was left halfway, and only that one is erased.
  if (magasin.lireReglage('semence') || magasin.lireReglage('version') === null) return magasin;
  // La première semence a été interrompue : la reprendre de zéro.
  magasin.fermer();
  // SQLite may keep a log and an index beside the database; all three go together, after closing,
  // so that no old log meets a new database. With force, a missing file is no error.
  for (const suffixe of ['', '-wal', '-shm']) rmSync(chemin + suffixe, { force: true });
  return new Magasin(chemin, horloge);
}

/** Le mot de passe de démonstration, gardé tant qu'il ouvre encore un compte. */
async function mdpDemo(
  { comptes }: Serveur,
  demo: CompteDemo[],
  fichier: string,
): Promise<{ mdp: string; ouverts: Set<string> }> {
  const mdp = existsSync(fichier) ? readFileSync(fichier, 'utf8').trim() : '';
  // Each check gives the uid when the password opens the account and false otherwise; the checks
  // run together and the filter keeps the uids.
  const essais = demo.map(async ({ uid }) => (await comptes.verifierMdp(uid, mdp)) && uid);
  const ouverts = new Set((await Promise.all(essais)).filter((uid) => uid !== false));
  // Once the password opens no account, its file has no more use.
  if (!ouverts.size) rmSync(fichier, { force: true });
  return { mdp, ouverts };
}

function montrerEnvoi({ canal, a, texte }: Envoi): void {
  if (canal === 'telephone') return;
  console.log(`\n[${canal === 'email' ? 'E-mail' : 'WhatsApp'} pour ${a}] ${texte}`);
}

function tableau(lignes: string[][]): string {
  // Each column is as wide as its longest cell, header included: under Matricule, a shorter code
  // is padded to 9 characters, then three spaces follow.
  const largeurs = lignes[0]?.map((_, i) => Math.max(...lignes.map((l) => l[i]?.length ?? 0)));
  const ligne = (l: string[]) => l.map((t, i) => t.padEnd(largeurs?.[i] ?? 0)).join('   ');
  return lignes.map((l) => `  ${ligne(l).trimEnd()}`).join('\n');
}

/**
 * Port 0 lets the system choose a free one, which is why the address shown at the end reads
 * ecoute.port.
 */
const port = nombre('port', 0, 65_535);
const taille = nombre('taille', 10, 20_000);
const habituelle = taille === TAILLE_HABITUELLE;
const dossier = habituelle ? options.donnees : join(options.donnees, String(taille));
/**
 * The folder must be taken before the store is opened, because opening may erase a database that
 * another running program is still preparing.
 */
const refus = prendreDossier(dossier);
if (refus) terminer(refus);
const fichierMdp = join(dossier, 'mot-de-passe-demo');

const horloge = new HorlogeReglable();
const magasin = ouvrirMagasin(join(dossier, 'wonsara.sqlite'), horloge);
garderCleAPart(magasin, join(dossier, 'cle-sceaux'));
const serveur = creerApplication({
  magasin,
  horloge,
  dossierSite: options.site,
  essais: options.essais,
  adresse: options.adresse ?? `http://localhost:${port}`,
  // Un secret n'a pas sa place parmi les options : la liste des programmes les montre à tous.
  mdpDepart: process.env['WONSARA_MDP_DEPART'],
  surEnvoi: montrerEnvoi,
});

/**
 * Listening comes before seeding, so a port already in use stops the program before any
 * demonstration group is prepared.
 */
const ecoute = await ecouter(serveur, port).catch((erreur: NodeJS.ErrnoException) => {
  if (erreur.code !== 'EADDRINUSE') throw erreur;
  return terminer(
    `Le port ${port} est déjà pris. Arrêtez l’autre programme, ou choisissez-en un autre : --port ${port + 1}`,
  );
});

if (!magasin.lireReglage('semence')) {
  console.log('Premier démarrage : préparation des groupes de démonstration…');
  const mdp = nouveauMdp();
  // The password is on disk before the accounts exist, so a finished seeding always has its file.
  // Mode 0o600 leaves it to the owner of the file alone.
  writeFileSync(fichierMdp, mdp, { mode: 0o600 });
  const mois = habituelle ? {} : { mois: MOIS_GRANDE_TAILLE };
  await semer({ ...serveur, mdp, taille, ...mois });
  // This mark must stay last: written earlier, an interrupted seeding would pass for a complete
  // one at the next start.
  magasin.ecrireReglage('semence', String(taille));
}

const UNE_MINUTE = 60_000;
// With unref, this timer alone does not keep the process alive.
setInterval(() => chaqueMinute(serveur, console.error), UNE_MINUTE).unref();

const demo = Object.values(comptesDemo(magasin));
const { mdp, ouverts } = await mdpDemo(serveur, demo, fichierMdp);
console.log(`\nWonsara : ${options.adresse ?? `http://localhost:${ecoute.port}`}\n`);
console.log(
  tableau([
    ['Matricule', 'Téléphone', 'Mot de passe', 'Compte'],
    ...demo.map(({ uid, code, identifiant, qui }) => {
      // An account the demonstration password no longer opens shows whether it has another one or
      // still has to choose.
      const change = serveur.comptes.compte(uid)?.mdp ? '(changé depuis)' : '(à choisir)';
      return [code, identifiant, ouverts.has(uid) ? mdp : change, qui];
    }),
  ]),
);
console.log('\nCtrl+C pour arrêter.');

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  // The handler serves once per signal: a second Ctrl+C finds the default behaviour again and ends
  // the process without waiting for arreter.
  process.once(signal, () => {
    // Requests stop first and the server closes after, so the exit comes only when both are done.
    void ecoute.arreter().then(() => {
      serveur.fermer();
      process.exit(0);
    });
  });
}
