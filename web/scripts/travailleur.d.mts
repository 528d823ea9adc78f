/** Écrit le travailleur de service dans ce dossier, puis sa version. */
export function ecrireTravailleur(dist: string): Promise<void>;
/** Refait la liste des fichiers de la version, après un changement de l'un d'eux. */
export function ecrireVersion(dist: string): Promise<void>;
