import { type Renderer2, RendererFactory2, inject } from '@angular/core';

/** En français, « ? », « : » ou « » » suivent un blanc : ils ne partent pas seuls à la ligne. */
export function espacesInsecables(texte: string): string {
  return texte.replace(/ (?=[:;?!»›%])/g, '\u00a0').replace(/« /g, '«\u00a0');
}

/**
 * Tout texte que dessine l'application passe par ici : les gabarits, les messages du serveur et les
 * phrases des règles s'écrivent avec des espaces ordinaires. À appeler avant le premier écran.
 */
export function soignerTypographie(): void {
  const fabrique = inject(RendererFactory2);
  const creer = fabrique.createRenderer.bind(fabrique);
  const soignes = new WeakSet<Renderer2>();
  fabrique.createRenderer = (hote, type) => {
    const rendu = creer(hote, type);
    // Les composants d'une même classe partagent le leur.
    if (!soignes.has(rendu)) {
      soignes.add(rendu);
      const ecrire = rendu.createText.bind(rendu) as (texte: string) => unknown;
      const changer = rendu.setValue.bind(rendu);
      rendu.createText = (texte) => ecrire(espacesInsecables(texte));
      rendu.setValue = (noeud, texte) => changer(noeud, espacesInsecables(texte));
    }
    return rendu;
  };
}
