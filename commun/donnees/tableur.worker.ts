import { repondre, type Demande } from './travaux-tableur';

addEventListener('message', ({ data }: MessageEvent<Demande>) => postMessage(repondre(data)));
// La bibliothèque est là.
postMessage('pret');
