/*
 * Checks, with real processes, that a data folder serves one program at a time. A first process
 * takes the folder and stays alive while principal.ts is started on it and must stop; once the
 * first is killed, the test takes the folder itself. A last case gives a path that cannot be a
 * folder.
 */
import { spawn, type ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { prendreDossier } from './dossier.ts';
import { Magasin } from './magasin.ts';

const racine = mkdtempSync(join(tmpdir(), 'principal-'));
const lances: ChildProcess[] = [];
// Programs are killed before their folder is deleted, even when a test failed halfway.
afterAll(() => {
  for (const programme of lances) programme.kill('SIGKILL');
  rmSync(racine, { recursive: true });
});

function lancer(...options: string[]) {
  const programme = spawn(process.execPath, options);
  lances.push(programme);
  return programme;
}

it('un second démarrage n’efface pas la base que le premier prépare, et dit pourquoi il s’arrête', async () => {
  // This must match --taille below: any size but the usual one gets a subfolder named after it.
  const dossier = join(racine, '10');
  const module = JSON.stringify(join(import.meta.dirname, 'dossier.ts'));
  const premier = lancer(
    ...['--input-type=module', '-e'],
    `import { prendreDossier } from ${module};
     console.log(prendreDossier(${JSON.stringify(dossier)}));
     setInterval(() => undefined, 1000);`,
  );
  expect(String(await once(premier.stdout, 'data'))).toBe('null\n');
  // Des documents, et pas encore la marque qui finit la première préparation.
  const magasin = new Magasin(join(dossier, 'wonsara.sqlite'));
  // Documents without the semence setting are what ouvrirMagasin may erase, so finding g1 again
  // shows the second program stopped before that.
  magasin.ecrire([{ collection: 'groupes', id: 'g1', type: 'set', data: {} }]);

  const programme = join(import.meta.dirname, 'principal.ts');
  const second = lancer(programme, '--port', '0', '--taille', '10', '--donnees', racine);
  expect(String(await once(second.stderr, 'data'))).toContain('sert déjà à un autre Wonsara');
  magasin.fermer();
  const relu = new Magasin(join(dossier, 'wonsara.sqlite'));
  expect(relu.lire('groupes', 'g1').exists).toBe(true);
  relu.fermer();

  // Tué net, le premier rend le dossier.
  premier.kill('SIGKILL');
  // The signal only asks; the folder is free once the process has exited.
  await once(premier, 'exit');
  expect(prendreDossier(dossier)).toBeNull();
});

it('un dossier où rien ne s’écrit se dit en une phrase', () => {
  const fichier = join(racine, 'fichier');
  writeFileSync(fichier, '');
  expect(prendreDossier(fichier)).toContain('Rien ne peut s’écrire');
});
