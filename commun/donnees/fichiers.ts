import { estNatif } from './pont-natif';

/** Laisse au navigateur le temps de lire le fichier avant d'en fermer l'adresse. */
const FERMETURE_ADRESSE_MS = 5000;

/** Remet à la personne un fichier que l'application vient d'écrire. */
export async function enregistrerFichier(contenu: Blob, nom: string): Promise<void> {
  const fichier = estNatif() ? fichierPartageable(contenu, nom) : null;
  if (fichier) await navigator.share({ files: [fichier], title: nom });
  else telecharger(contenu, nom);
}

/** La coque native ne télécharge pas : elle partage, quand l'appareil sait partager ce fichier. */
function fichierPartageable(contenu: Blob, nom: string): File | null {
  try {
    const fichier = new File([contenu], nom, { type: contenu.type });
    return navigator.canShare({ files: [fichier] }) ? fichier : null;
  } catch {
    // Un appareil ancien, sans fichiers ou sans partage : le téléchargement prend la suite.
    return null;
  }
}

function telecharger(contenu: Blob, nom: string): void {
  const lien = document.createElement('a');
  lien.href = URL.createObjectURL(contenu);
  lien.download = nom;
  document.body.append(lien);
  lien.click();
  lien.remove();
  setTimeout(() => URL.revokeObjectURL(lien.href), FERMETURE_ADRESSE_MS);
}
