// Un téléphone lent sur une ligne lente, pour les mesures. Les outils du navigateur qui ralentissent
// le réseau recopient aussi tout ce qui arrive, ce qui coûte à la page plus que de le lire : ici, la
// ligne est un relais, et l'on n'écoute pas le réseau.
import { type ChildProcess, spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtemp, readFile, rm } from 'node:fs/promises';
import { type AddressInfo, type Socket, connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { setTimeout as attendre } from 'node:timers/promises';
import { navigateur } from '../../parcours/navigateur.mjs';
import { RALENTI, aBlanc } from './promesses.ts';

const OCTETS_PAR_MS = (1.6 * 1024 * 1024) / 8 / 1000;
const ALLER_MS = 75;
const PAQUET = 4096;
const SILENCE_MS = aBlanc ? 300 : 1_500;

/** Relaie vers ce port à 1,6 Mbit/s, partagés entre toutes les connexions, avec 150 ms d'aller-retour. */
export class LigneLente {
  readonly #sockets = new Set<Socket>();
  readonly #files = new Map<Socket, Buffer[]>();
  readonly #relais;
  #active = false;
  #dernier = 0;
  /** Octets reçus par le téléphone. */
  recus = 0;

  constructor(port: number) {
    this.#relais = createServer((telephone) => {
      const serveur = connect(port, '127.0.0.1');
      for (const socket of [telephone, serveur]) {
        socket.setNoDelay(true);
        this.#sockets.add(socket);
        socket.on('error', () => undefined);
        socket.on('close', () => {
          this.#sockets.delete(socket);
          this.#files.delete(socket);
        });
      }
      telephone.on('data', (octets) => {
        this.#dernier = Date.now();
        setTimeout(() => serveur.write(octets), ALLER_MS);
      });
      telephone.on('close', () => serveur.destroy());
      serveur.on('data', (octets) => this.#ranger(telephone, octets));
      serveur.on('close', () => setTimeout(() => telephone.destroy(), 2 * ALLER_MS));
    });
  }

  async ouvrir(): Promise<string> {
    this.#relais.listen(0, '127.0.0.1');
    await once(this.#relais, 'listening');
    return `http://localhost:${(this.#relais.address() as AddressInfo).port}`;
  }

  /** Attend que plus rien ne passe : ce que la page ou son travailleur prépare est arrivé. */
  async silence(): Promise<void> {
    while (Date.now() - this.#dernier < SILENCE_MS) await attendre(100);
  }

  fermer(): void {
    this.#relais.close();
    for (const socket of this.#sockets) socket.destroy();
  }

  #ranger(telephone: Socket, octets: Buffer): void {
    const file = this.#files.get(telephone) ?? [];
    this.#files.set(telephone, file);
    for (let i = 0; i < octets.length; i += PAQUET) file.push(octets.subarray(i, i + PAQUET));
    if (!this.#active) void this.#debiter();
  }

  /** Un paquet de chaque connexion à son tour. */
  async #debiter(): Promise<void> {
    this.#active = true;
    let libre = performance.now();
    while (this.#files.size) {
      for (const [telephone, file] of [...this.#files]) {
        const paquet = file.shift();
        if (!paquet) {
          this.#files.delete(telephone);
          continue;
        }
        libre = Math.max(libre, performance.now() - 5) + paquet.length / OCTETS_PAR_MS;
        const reste = libre - performance.now();
        if (reste > 1) await attendre(reste);
        this.recus += paquet.length;
        this.#dernier = Date.now();
        setTimeout(() => telephone.write(paquet), ALLER_MS);
      }
    }
    this.#active = false;
  }
}

type Reponse = Record<string, unknown>;

/** Un navigateur neuf, dont le processeur est quatre fois plus lent. */
export class TelephoneLent {
  readonly #processus: ChildProcess;
  readonly #dossier: string;
  readonly #port: string;
  readonly #navigateur: string;
  /** Exécuté au début de chaque page. */
  avant = '';

  private constructor(processus: ChildProcess, dossier: string, port: string, chemin: string) {
    this.#processus = processus;
    this.#dossier = dossier;
    this.#port = port;
    this.#navigateur = `ws://127.0.0.1:${port}${chemin}`;
  }

  static async ouvrir(): Promise<TelephoneLent> {
    const { executablePath } = await navigateur();
    const dossier = await mkdtemp(path.join(tmpdir(), 'wonsara-telephone-'));
    const options = ['--headless', '--no-sandbox', '--disable-gpu', '--remote-debugging-port=0'];
    const processus = spawn(
      executablePath ?? 'chromium',
      [...options, `--user-data-dir=${dossier}`, 'about:blank'],
      { stdio: 'ignore' },
    );
    for (let essai = 0; essai < 300; essai++) {
      const lu = await readFile(path.join(dossier, 'DevToolsActivePort'), 'utf8').catch(() => '');
      const [port, chemin] = lu.split('\n');
      if (port && chemin) return new TelephoneLent(processus, dossier, port, chemin);
      await attendre(100);
    }
    processus.kill();
    throw new Error('Le navigateur ne s’est pas ouvert');
  }

  async page(): Promise<PageLente> {
    const ouverte = await fetch(`http://127.0.0.1:${this.#port}/json/new?about:blank`, {
      method: 'PUT',
    });
    const { webSocketDebuggerUrl } = (await ouverte.json()) as { webSocketDebuggerUrl: string };
    const page = new PageLente(new WebSocket(webSocketDebuggerUrl));
    await page.preparer(this.avant);
    return page;
  }

  /** Le navigateur se ferme lui-même : celui qu'on a lancé n'est parfois que son lanceur. */
  async fermer(): Promise<void> {
    const fini = once(this.#processus, 'exit');
    const prise = new WebSocket(this.#navigateur);
    await once(prise, 'open');
    prise.send(JSON.stringify({ id: 1, method: 'Browser.close' }));
    await fini;
    await rm(this.#dossier, { recursive: true, force: true, maxRetries: 5 });
  }
}

export class PageLente {
  readonly #prise: WebSocket;
  readonly #attentes = new Map<number, (reponse: Reponse) => void>();
  #numero = 0;

  constructor(prise: WebSocket) {
    this.#prise = prise;
    prise.addEventListener('message', ({ data }: MessageEvent<string>) => {
      const { id, result, error } = JSON.parse(data) as Reponse;
      this.#attentes.get(id as number)?.((result ?? { error }) as Reponse);
      this.#attentes.delete(id as number);
    });
  }

  async preparer(avant: string): Promise<void> {
    await once(this.#prise, 'open');
    await this.commander('Page.enable');
    await this.commander('Page.addScriptToEvaluateOnNewDocument', { source: avant });
    const taille = { width: 360, height: 740, deviceScaleFactor: 1, mobile: false };
    await this.commander('Emulation.setDeviceMetricsOverride', taille);
    await this.commander('Emulation.setCPUThrottlingRate', { rate: RALENTI });
    // Les nombres s'écrivent d'un coup, sans compter jusqu'à leur valeur.
    const features = [{ name: 'prefers-reduced-motion', value: 'reduce' }];
    await this.commander('Emulation.setEmulatedMedia', { features });
  }

  commander(method: string, params: Reponse = {}): Promise<Reponse> {
    const id = ++this.#numero;
    return new Promise((repondre) => {
      this.#attentes.set(id, repondre);
      this.#prise.send(JSON.stringify({ id, method, params }));
    });
  }

  async aller(adresse: string): Promise<void> {
    await this.commander('Page.navigate', { url: adresse });
  }

  /** Exécute cette expression dans la page, comme si quelqu'un venait d'y toucher, et attend sa valeur. */
  async faire<T>(expression: string): Promise<T> {
    const options = { awaitPromise: true, returnByValue: true, userGesture: true };
    const { result, exceptionDetails, error } = await this.commander('Runtime.evaluate', {
      expression,
      ...options,
    });
    if (exceptionDetails ?? error) throw new Error(JSON.stringify(exceptionDetails ?? error));
    return (result as { value: T }).value;
  }

  async fermer(): Promise<void> {
    await this.commander('Page.close');
    this.#prise.close();
  }
}
