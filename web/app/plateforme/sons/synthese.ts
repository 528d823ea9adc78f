// Les sons se fabriquent au moment de l'appui : des notes et un peu de bruit, sans aucun fichier.
// Les durées sont en millisecondes ; l'heure `t` est celle du contexte audio, en secondes.

interface Commun {
  volume: number;
  duree: number;
  /** Retard sur l'appui. */
  retard?: number;
}

/** Une note, qui peut glisser jusqu'à une autre hauteur. */
export interface Note extends Commun {
  onde?: OscillatorType;
  de: number;
  vers?: number;
  /** Durée du glissement ; celle de la note, sinon. */
  glisse?: number;
  attaque: number;
}

/** Un souffle filtré qui s'éteint. */
export interface Souffle extends Commun {
  souffle: number;
  filtre?: BiquadFilterType;
  q?: number;
}

export type Voix = Note | Souffle;

/** Une enveloppe exponentielle ne part ni n'arrive à zéro. */
const SILENCE = 0.0001;

export function programmer(contexte: BaseAudioContext, t: number, voix: Voix): void {
  const debut = t + (voix.retard ?? 0) / 1000;
  if ('souffle' in voix) programmerSouffle(contexte, debut, voix);
  else programmerNote(contexte, debut, voix);
}

function programmerNote(contexte: BaseAudioContext, t: number, note: Note): void {
  const { onde = 'sine', de, vers = de, volume, duree, glisse = duree, attaque } = note;
  const source = oscillateur(contexte, onde, { t, de, vers, glisse });
  relier(contexte, source, enveloppe(contexte, { t, volume, attaque, duree }));
  source.stop(t + duree / 1000 + 0.02);
}

/** Un cran de molette, pour les listes à choisir. */
export function programmerCran(
  contexte: BaseAudioContext,
  t: number,
  volume: number,
  frequence: number,
): void {
  const vers = 0.7 * frequence;
  const source = oscillateur(contexte, 'triangle', { t, de: frequence, vers, glisse: 12 });
  const coloris = filtre(contexte, 'bandpass', frequence, 1.2);
  relier(contexte, source, coloris, enveloppe(contexte, { t, volume, attaque: 2, duree: 18 }));
  source.stop(t + 0.025);
}

function programmerSouffle(contexte: BaseAudioContext, t: number, voix: Souffle): void {
  const n = Math.max(1, Math.floor((contexte.sampleRate * voix.duree) / 1000));
  const tampon = contexte.createBuffer(1, n, contexte.sampleRate);
  const points = tampon.getChannelData(0);
  for (let i = 0; i < n; i++) points[i] = (Math.random() * 2 - 1) * (1 - i / n) ** 3;
  const source = contexte.createBufferSource();
  source.buffer = tampon;
  const gain = contexte.createGain();
  gain.gain.value = voix.volume;
  const coloris = filtre(contexte, voix.filtre ?? 'highpass', voix.souffle, voix.q ?? 0.7);
  relier(contexte, source, coloris, gain);
  source.start(t);
}

/** Part à l'heure dite, en glissant d'une hauteur à l'autre. */
function oscillateur(
  contexte: BaseAudioContext,
  onde: OscillatorType,
  { t, de, vers, glisse }: { t: number; de: number; vers: number; glisse: number },
): OscillatorNode {
  const source = contexte.createOscillator();
  source.type = onde;
  source.frequency.setValueAtTime(de, t);
  if (vers !== de) source.frequency.exponentialRampToValueAtTime(vers, t + glisse / 1000);
  source.start(t);
  return source;
}

function filtre(
  contexte: BaseAudioContext,
  type: BiquadFilterType,
  frequence: number,
  q: number,
): BiquadFilterNode {
  const noeud = contexte.createBiquadFilter();
  noeud.type = type;
  noeud.frequency.value = frequence;
  noeud.Q.value = q;
  return noeud;
}

function enveloppe(
  contexte: BaseAudioContext,
  { t, volume, attaque, duree }: { t: number; volume: number; attaque: number; duree: number },
): GainNode {
  const noeud = contexte.createGain();
  noeud.gain.setValueAtTime(SILENCE, t);
  noeud.gain.exponentialRampToValueAtTime(volume, t + attaque / 1000);
  noeud.gain.exponentialRampToValueAtTime(SILENCE, t + duree / 1000);
  return noeud;
}

function relier(contexte: BaseAudioContext, ...noeuds: AudioNode[]): void {
  [...noeuds, contexte.destination].reduce((avant, apres) => {
    avant.connect(apres);
    return apres;
  });
}
