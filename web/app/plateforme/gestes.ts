// Ce qui accompagne le doigt et le clavier. Le premier écran s'en passe : ce code vient après lui.
import { suivreClavier } from './clavier';
import { glisserVolets } from './glisser-volets';
import { installerHalo } from './halo-appui';
import { secoursToucher } from './secours-toucher';

export function installerGestes(): void {
  installerHalo();
  secoursToucher();
  glisserVolets();
  suivreClavier();
}
