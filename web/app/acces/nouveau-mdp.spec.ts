import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { NouveauMdp } from './nouveau-mdp';

let ecran: ComponentFixture<NouveauMdp>;
let choisis: string[];
const hote = () => ecran.nativeElement as HTMLElement;
const champ = (id: string) => hote().querySelector<HTMLInputElement>(`#${id}`)!;
const textes = (selecteur: string) =>
  Array.from(hote().querySelectorAll(selecteur), (e) => e.textContent?.trim());

beforeEach(() => {
  ecran = TestBed.createComponent(NouveauMdp);
  ecran.componentRef.setInput('prenom', 'Awa');
  document.body.append(hote());
  choisis = [];
  ecran.componentInstance.choisi.subscribe((mdp) => choisis.push(mdp));
  ecran.detectChanges();
});

function choisir(nouv: string, conf: string): void {
  for (const [id, valeur] of [
    ['nmNouv', nouv],
    ['nmConf', conf],
  ] as const) {
    champ(id).value = valeur;
    champ(id).dispatchEvent(new Event('input'));
  }
  ecran.detectChanges();
  hote().querySelector<HTMLButtonElement>('.w-btn')!.click();
  ecran.detectChanges();
}

it.each([
  ['court1', 'autre', 'nmNouv', '8 caractères minimum'],
  ['tabaski-awa1', 'tabaski-awa1', 'nmNouv', 'Le mot de passe ne doit contenir ni votre nom'],
  ['tabaski-21', 'tabaski-12', 'nmConf', 'Les deux mots de passe ne sont pas identiques.'],
])('refuse « %s » sous le champ fautif seulement', (nouv, conf, fautif, message) => {
  choisir(nouv, conf);
  expect(textes('.w-msg-champ')).toEqual([expect.stringContaining(message)]);
  expect(champ(fautif).getAttribute('aria-invalid')).toBe('true');
  expect(document.activeElement).toBe(champ(fautif));
  expect(choisis).toEqual([]);
});

it('rend le mot de passe une fois contrôlé, mais pas pendant un envoi', () => {
  choisir('tabaski-21', 'tabaski-21');
  expect(textes('.tenue')).toHaveLength(3);
  expect(choisis).toEqual(['tabaski-21']);

  ecran.componentRef.setInput('envoi', true);
  ecran.detectChanges();
  ecran.componentInstance.valider();
  expect(choisis).toHaveLength(1);
  expect(textes('.w-btn')).toEqual(['Enregistrement…']);

  ecran.componentInstance.vider();
  ecran.detectChanges();
  expect([champ('nmNouv').value, champ('nmConf').value]).toEqual(['', '']);
});
