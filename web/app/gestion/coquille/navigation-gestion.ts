import type { NomIcone } from '@commun/regles/application/noms-icones';
import { type FonctionsGroupe, pageAutorisee } from '@commun/regles/groupe/types-groupe';

/** Une page de l'espace : ce qui suit `/g/` dans son adresse. */
export interface LienGestion {
  page: string;
  nom: string;
  icone: NomIcone;
}

const lien = (page: string, nom: string, icone: NomIcone): LienGestion => ({ page, nom, icone });

type Fonctions = Partial<FonctionsGroupe>;
const permis = (fonctions: Fonctions, liens: readonly LienGestion[]) =>
  liens.filter(({ page }) => pageAutorisee(fonctions, page));

/** La colonne des écrans larges. Un superviseur lit les messages envoyés ; il n'en écrit pas. */
export function partiesDeLaColonne(fonctions: Fonctions, superviseur: boolean) {
  return [
    {
      titre: 'Membres',
      liens: [lien('membres', 'Membres', 'users'), lien('commissions', 'Commissions', 'folder')],
    },
    {
      titre: 'Finances',
      liens: [
        lien('cotisations', 'Cotisations', 'coins'),
        lien('depenses', 'Dépenses', 'trending-down'),
        lien('etat-financier', 'État financier', 'wallet'),
        lien('prets', 'Prêts', 'main-pieces'),
        lien('tontine', 'Tontine', 'cycle'),
        lien('finances', 'Mes finances', 'wallet'),
        lien('business', 'Business', 'briefcase'),
      ],
    },
    {
      titre: 'Activités',
      liens: [
        lien('evenements', 'Événements', 'calendar'),
        lien(superviseur ? 'messages' : 'rappels', 'Messages', 'send'),
        lien('journal', "Journal d'activité", 'clock'),
      ],
    },
  ]
    .map(({ titre, liens }) => ({ titre, liens: permis(fonctions, liens) }))
    .filter(({ liens }) => liens.length);
}

/** La barre du bas ; le nom de chaque onglet est un texte de l'application. */
export function ongletsGestion(fonctions: Fonctions, tontine: boolean) {
  const onglets: readonly (readonly [page: string, icone: NomIcone])[] = [
    ['accueil', 'home'],
    ['membres', 'users'],
    tontine ? ['tontine', 'cycle'] : ['cotisations', 'coins'],
    ['depenses', 'trending-down'],
    ['finances', 'wallet'],
    ['business', 'briefcase'],
    ['menu', 'menu-points'],
  ];
  return onglets
    .filter(([page]) => pageAutorisee(fonctions, page))
    .map(([page, icone]) => ({ page, icone }));
}
