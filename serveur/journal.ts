// Ce qu'un responsable fait par une fonction : elle seule sait que c'est fait, elle le note donc elle-même.
import { idAleatoire } from '../commun/regles/argent/ecritures.ts';
import type { TypeJournal } from '../commun/regles/messages/journal.ts';
import type { Appelant } from './appelant.ts';
import type { Outils } from './fonction.ts';

interface Ligne {
  groupeId: string | undefined;
  type: TypeJournal;
  texte: string;
  /** La personne concernée. */
  cible: { id: string | undefined; nom: string | undefined };
}

export function noterAuJournal(
  { magasin, horloge }: Pick<Outils, 'magasin' | 'horloge'>,
  { uid, nom, role }: Appelant,
  ligne: Ligne,
): void {
  const le = horloge.maintenant();
  const par = { par: uid, parNom: nom, parRole: role, le: { __ts: le }, leLocal: le };
  const id = `j${idAleatoire()}`;
  magasin.ecrire([
    { collection: 'journal', id, type: 'set', creer: true, data: { ...ligne, ...par } },
  ]);
}
