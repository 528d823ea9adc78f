import argent from '@commun/styles/argent.css' with { loader: 'text' };
import cadre from '@commun/styles/cadre.css' with { loader: 'text' };
import ecrans from '@commun/styles/ecrans.css' with { loader: 'text' };

// Une fois pour toutes : le module n'est lu qu'à la première entrée dans un écran.
const feuille = document.createElement('style');
feuille.textContent = cadre + argent + ecrans;
document.head.append(feuille);
