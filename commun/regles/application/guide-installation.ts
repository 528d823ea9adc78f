// Comment installer l'application, selon l'appareil que l'on tient.
import type { NomIcone } from './noms-icones.ts';

/**
 * Both the key into GUIDE_INSTALLATION and the result of typeAppareil. There is no unknown kind:
 * whatever isn't recognised as Android or an Apple mobile device counts as ordinateur.
 */
export type GenreAppareil = 'ios' | 'android' | 'ordinateur';

export interface EtapeInstallation {
  icone: NomIcone;
  titre: string;
  texte: string;
}

/**
 * The steps are in the order to follow; conseilNavigateur counts them from 0.
 */
export interface GuideAppareil {
  nom: string;
  etapes: readonly EtapeInstallation[];
}

/**
 * The Record type requires a guide for each GenreAppareil, so adding a kind without its guide
 * fails to compile.
 */
export const GUIDE_INSTALLATION: Readonly<Record<GenreAppareil, GuideAppareil>> = {
  ios: {
    nom: 'iPhone / iPad',
    etapes: [
      {
        icone: 'partager',
        titre: 'Touchez « Partager »',
        texte:
          "Dans Safari, touchez le bouton Partager : un carré avec une flèche vers le haut, en bas de l'écran (en haut sur iPad).",
      },
      {
        icone: 'plus-carre',
        titre: "« Sur l'écran d'accueil »",
        texte: "Faites défiler la liste et touchez « Sur l'écran d'accueil ».",
      },
      {
        icone: 'check-circle',
        titre: 'Touchez « Ajouter »',
        texte:
          "En haut à droite, touchez « Ajouter » : l'icône Wonsara apparaît sur l'écran d'accueil.",
      },
      {
        icone: 'telephone',
        titre: 'Ouvrez-la depuis son icône',
        texte:
          'Lancez désormais Wonsara depuis son icône : en plein écran, et les notifications du trésorier arrivent (iOS 16.4 ou plus).',
      },
    ],
  },
  android: {
    nom: 'Android',
    etapes: [
      {
        icone: 'menu-points',
        titre: 'Ouvrez le menu ⋮',
        texte: 'Dans Chrome, touchez les trois points en haut à droite.',
      },
      {
        icone: 'download',
        titre: "« Installer l'application »",
        texte: "Touchez « Installer l'application » (ou « Ajouter à l'écran d'accueil »).",
      },
      {
        icone: 'check-circle',
        titre: 'Confirmez « Installer »',
        texte: "L'icône Wonsara s'ajoute à l'écran d'accueil et à la liste des applications.",
      },
      {
        icone: 'telephone',
        titre: 'Ouvrez-la depuis son icône',
        texte:
          'Lancez Wonsara depuis son icône : en plein écran, avec les notifications du trésorier.',
      },
    ],
  },
  ordinateur: {
    nom: 'Ordinateur',
    etapes: [
      {
        icone: 'installer',
        titre: "Repérez l'icône d'installation",
        texte:
          "Dans Chrome ou Edge, à droite de la barre d'adresse : un petit écran avec une flèche (sinon menu ⋮ › « Installer Wonsara »).",
      },
      {
        icone: 'download',
        titre: 'Cliquez « Installer »',
        texte: "Cliquez sur l'icône, puis sur « Installer ».",
      },
      {
        icone: 'check-circle',
        titre: "Elle s'ouvre dans sa fenêtre",
        texte: "Wonsara s'ouvre comme un logiciel, avec son icône.",
      },
      {
        icone: 'epingle',
        titre: 'Épinglez-la',
        texte:
          'Épinglez-la à la barre des tâches (Windows) ou gardez-la dans le Dock (Mac). Sur Mac avec Safari : menu Fichier › « Ajouter au Dock ».',
      },
    ],
  },
};

/**
 * With the two optional values left out, an iPad that presents itself as a Mac can't be told apart
 * and comes back as ordinateur. With "MacIntel" and 5 touch points, the same agent gives ios.
 */
export function typeAppareil(agent: string, plateforme = '', pointsTactiles = 0): GenreAppareil {
  // Settled first, so platform and touch points have no effect on an Android agent.
  if (agent.includes('Android')) return 'android';
  // Un iPad se présente comme un Mac, mais un Mac n'a pas d'écran tactile.
  const ipadCache = plateforme === 'MacIntel' && pointsTactiles > 1;
  return /iPhone|iPad|iPod/.test(agent) || ipadCache ? 'ios' : 'ordinateur';
}

/** Prévient, à la première étape, que ce navigateur ne sait pas installer l'application. */
export function conseilNavigateur(
  montre: GenreAppareil,
  detecte: GenreAppareil,
  etape: number,
  agent: string,
): string {
  // The agent describes the device in hand, so it says nothing useful about a guide opened for
  // another one. Past step 0 the warning would come too late to help.
  if (montre !== detecte || etape !== 0) return '';
  // Chrome and Firefox on iOS keep the word Safari in their agents, so its presence isn't enough:
  // CriOS and FxiOS must be ruled out too. An agent without Safari at all gets the same advice.
  if (montre === 'ios' && (!agent.includes('Safari') || /CriOS|FxiOS/.test(agent))) {
    return 'Sur iPhone et iPad, ouvrez cette page dans Safari (ou utilisez son bouton Partager).';
  }
  if (montre === 'ordinateur' && agent.includes('Firefox')) {
    return "Firefox ne sait pas installer d'application : ouvrez le site dans Chrome ou Edge.";
  }
  // Android ends here whatever its browser, as neither test above covers it; the empty text means
  // there is nothing to warn about.
  return '';
}
