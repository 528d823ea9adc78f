// « npm test » : tout ce qui doit tenir avant de livrer, puis une ligne qui dit ce qui a passé.
import { mkdirSync, readFileSync, readdirSync, rmSync } from 'node:fs';
import path from 'node:path';
import { tmpdir } from 'node:os';
import { stripVTControlCharacters as sansCouleurs } from 'node:util';

const dossier = path.join(tmpdir(), `wonsara-essais-${process.pid}`);
const rapport = (nom) => path.join(dossier, `${nom}.json`);
const npm = (tache, ...suite) => ['npm', ['run', '--silent', tache, ...suite]];

// Sans rapport, une étape vaut un contrôle ; avec, elle compte ses essais.

/** Ce que les parcours ouvrent. */
const constructions = [
  { nom: 'Construction', commande: npm('build') },
  { nom: 'Galerie', commande: ['ng', ['build', 'galerie']] },
];
/**
 * Chacune prend tous les processeurs : les parcours attendent qu'elles les rendent. Le rapport « json » ne
 * sait rien d'une promesse qui échoue hors d'un essai : « dot » la montre, avec les essais faux.
 */
const essais = [
  {
    nom: 'Règles et serveur',
    commande: [
      'vitest',
      ['run', '--reporter=dot', '--reporter=json', `--outputFile=${rapport('regles')}`],
    ],
    compte: () => compteVitest('regles'),
  },
  {
    nom: 'Application',
    commande: [
      'ng',
      [
        ...['test', '--watch=false', '--reporters=dot', '--reporters=json'],
        `--output-file=${rapport('web')}`,
      ],
    ],
    compte: () => compteVitest('web'),
  },
];
/** Chacune n'en prend qu'un, et finit à côté des parcours. */
const lectures = [
  { nom: 'Lint', commande: npm('lint') },
  { nom: 'Types', commande: npm('types') },
  { nom: 'Mise en forme', commande: ['prettier', ['--check', '--log-level', 'warn', '.']] },
];

/** Avec presque rien à mesurer : une mesure qui ne tourne plus se sait ici, pas le jour où l'on en a besoin. */
const mesures = readdirSync('web/scripts/mesures').map((fichier) => ({
  nom: `Mesure ${path.parse(fichier).name}`,
  commande: ['node', [`web/scripts/mesures/${fichier}`, '--a-blanc']],
}));

const parcours = {
  nom: 'Parcours',
  commande: ['playwright', ['test', '-c', 'parcours']],
  env: { PLAYWRIGHT_JSON_OUTPUT_NAME: rapport('parcours') },
  compte: () => {
    const { stats, suites } = JSON.parse(readFileSync(rapport('parcours'), 'utf8'));
    const { expected, flaky, unexpected, skipped } = stats;
    const comptes = { bons: expected + flaky, faux: unexpected, sautes: skipped, repris: flaky };
    return { ...comptes, notes: [...lesRepris(suites), ...lesPlusLongs(suites)] };
  },
};

/** Chaque parcours, et ses essais. */
function tousLesParcours(suites) {
  const tous = (suite) => [...(suite.specs ?? []), ...(suite.suites ?? []).flatMap(tous)];
  return suites.flatMap(tous).map(({ file, line, title, tests }) => {
    return { nom: `${file}:${line} ${title}`, essais: tests.flatMap(({ results }) => results) };
  });
}

/** Réussis au second essai : ce qui a raté au premier est souvent un vrai défaut, qui se montre peu. */
function lesRepris(suites) {
  return tousLesParcours(suites)
    .filter(({ essais }) => essais.length > 1 && essais.at(-1).status === 'passed')
    .map(({ nom, essais }) => {
      return `  Au second essai : ${nom}\n${sansCouleurs(essais[0].error?.message ?? '')}`;
    });
}

/** Ce qu'attendent ces dix-là est le premier endroit où gagner du temps. */
function lesPlusLongs(suites) {
  const longs = tousLesParcours(suites)
    .map(({ nom, essais }) => ({ nom, ms: essais.reduce((t, r) => t + r.duration, 0) }))
    .sort((a, b) => b.ms - a.ms)
    .slice(0, 10)
    .map(({ nom, ms }) => `  ${(ms / 1000).toFixed(1)} s  ${nom}`);
  return ['  Les plus longs :', ...longs];
}

function compteVitest(nom) {
  const r = JSON.parse(readFileSync(rapport(nom), 'utf8'));
  return { bons: r.numPassedTests, faux: r.numFailedTests, sautes: r.numPendingTests };
}

export async function verifier(lancer) {
  rmSync(dossier, { recursive: true, force: true });
  mkdirSync(dossier, { recursive: true });
  const total = { bons: 0, faux: 0, sautes: 0 };

  const passer = async ({ nom, commande, env, compte }) => {
    const debut = Date.now();
    const { code, texte } = await lancer(...commande, { sortie: 'texte', env });
    let resultat = code === 0 ? { bons: 1, faux: 0, sautes: 0 } : { bons: 0, faux: 1, sautes: 0 };
    try {
      if (compte) resultat = compte();
    } catch {
      // Pas de rapport : l'étape n'est pas allée au bout, son code de sortie la juge.
    }
    // Une étape qui échoue sans essai faux reste un échec.
    if (code !== 0 && resultat.faux === 0) resultat.faux = 1;
    for (const cle of Object.keys(total)) total[cle] += resultat[cle];
    const secondes = ((Date.now() - debut) / 1000).toFixed(1);
    const repris = resultat.repris ? `dont ${resultat.repris} au second essai, ` : '';
    const detail = compte ? `${resultat.bons} bons, ${repris}${resultat.faux} faux, ` : '';
    console.log(`${code === 0 ? '✓' : '✗'} ${nom} (${detail}${secondes} s)`);
    if (resultat.notes) console.log(resultat.notes.join('\n'));
    if (code !== 0) console.log(sansCouleurs(texte.trim()));
    return code === 0;
  };

  const lues = lectures.map(passer);
  const essayees = essais.map(passer);
  const construites = await Promise.all(constructions.map(passer));
  await Promise.all(essayees);
  if (construites.every(Boolean)) {
    const parcourus = passer(parcours);
    // Une à la fois : les parcours gardent les processeurs.
    for (const mesure of mesures) await passer(mesure);
    await parcourus;
  }
  await Promise.all(lues);
  rmSync(dossier, { recursive: true, force: true });

  const sautes = total.sautes ? `, ${total.sautes} skipped` : '';
  console.log(`Wonsara: ${total.bons} passed, ${total.faux} failed${sautes}`);
  return total.faux === 0 ? 0 : 1;
}
