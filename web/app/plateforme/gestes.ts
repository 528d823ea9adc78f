// Ce qui accompagne le doigt et le clavier. Le premier écran s'en passe : ce code vient après lui.
import { sansSurvolTactile } from '@commun/kit/sans-survol';
import { suivreClavier } from './clavier';
import { glisserVolets } from './glisser-volets';
import { installerHalo } from './halo-appui';
import { secoursToucher } from './secours-toucher';

export function installerGestes(): void {
  sansSurvolTactile();
  installerHalo();
  secoursToucher();
  glisserVolets();
  suivreClavier();
}
