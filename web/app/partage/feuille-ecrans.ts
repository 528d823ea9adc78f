import regles from '@commun/styles/ecrans.css' with { loader: 'text' };

// Une fois pour toutes : le module n'est lu qu'à la première entrée dans un écran.
const feuille = document.createElement('style');
feuille.textContent = regles;
document.head.append(feuille);
