import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

@Component({
  selector: 'g-tuiles',
  imports: [Icone],
  template: `
    <a class="tuile" href="#" style="width:96px"
      ><span class="ti"><w-icone nom="wallet" /></span>État financier</a
    >
    <a class="tuile" href="#" style="width:96px"
      ><span class="ti or"><w-icone nom="cycle" /></span>Tontine</a
    >
    <a class="tuile" href="#" style="width:96px"
      ><span class="ti nuit"><w-icone nom="settings" /></span>Réglages</a
    >
    <a class="tuile" href="#" style="width:96px"
      ><span class="ti gris"><w-icone nom="volume" /></span>Son</a
    >
    <a class="tuile" href="#" style="width:96px"
      ><span class="ti rouge"><w-icone nom="trending-down" /></span>Dépense</a
    >
  `,
})
export class Tuiles {
  static readonly titre = 'Tuiles de menu';
  static readonly aide = 'Toute la tuile se touche ; la teinte dit la famille.';
}
