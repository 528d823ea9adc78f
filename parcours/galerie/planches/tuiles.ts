/*
 * Shows the menu tiles, icon above or beside its label, then the coloured icon squares alone. It
 * is fixed markup with no state.
 */
import { Component } from '@angular/core';
import { Icone } from '@commun/kit/icone';

/**
 * Tints normally come from a class next to ti. The last square sets --fond and --encre in its own
 * style instead, which shows how to give a colour that has no class.
 */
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
    <span class="ti orange"><w-icone nom="clock" /></span>
    <span class="ti violet"><w-icone nom="calendar" /></span>
    <span class="ti bleu"><w-icone nom="download" /></span>
    <span class="ti" style="--fond: #faeeda; --encre: #854f0b"><w-icone nom="couverts" /></span>
  `,
})
export class Tuiles {
  static readonly titre = 'Tuiles de menu';
  static readonly aide = 'Toute la tuile se touche ; la teinte dit la famille.';
}
