/*
 * Draws the icon component with given inputs and compares its markup with the icon table,
 * including the fallback for unknown names, then checks that size and stroke follow later input
 * changes.
 */
import { TestBed } from '@angular/core/testing';
import { Icone } from './icone';
import { ICONES } from './icones';

function dessiner(entrees: Record<string, unknown>) {
  const vue = TestBed.createComponent(Icone);
  for (const [nom, valeur] of Object.entries(entrees)) vue.componentRef.setInput(nom, valeur);
  vue.detectChanges();
  return vue;
}

/**
 * The expected markup passes through a real SVG element, so both sides are serialised alike: a
 * self-closed path comes back with a closing tag.
 */
const modele = document.createElementNS('http://www.w3.org/2000/svg', 'svg');

describe('Icone', () => {
  // "constructor" exists on plain objects by inheritance; only an own-key lookup sends it to the
  // dashboard drawing.
  it.each([
    { nom: 'coins', attendu: ICONES.coins },
    { nom: 'inconnu', attendu: ICONES.dashboard },
    { nom: 'constructor', attendu: ICONES.dashboard },
  ])('dessine « $nom »', ({ nom, attendu }) => {
    modele.innerHTML = attendu;
    const svg = (dessiner({ nom }).nativeElement as HTMLElement).querySelector('svg')!;
    expect(svg.innerHTML).toBe(modele.innerHTML);
    expect(svg.firstElementChild?.namespaceURI).toBe('http://www.w3.org/2000/svg');
  });

  it('se redessine quand la taille et le trait changent', () => {
    const vue = dessiner({ nom: 'plus' });
    const hote = vue.nativeElement as HTMLElement;
    expect(hote.style.width).toBe('22px');
    vue.componentRef.setInput('taille', 16);
    vue.componentRef.setInput('trait', 1.5);
    vue.detectChanges();
    expect([hote.style.width, hote.style.height]).toEqual(['16px', '16px']);
    expect(hote.querySelector('svg')!.getAttribute('stroke-width')).toBe('1.5');
  });
});
