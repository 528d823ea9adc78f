// Ce qu'un responsable fait par une fonction : elle seule sait que c'est fait, elle le note donc elle-même.
import { recitDepense } from '../commun/regles/argent/caisse.ts';
import type { Depense, LigneJournal } from '../commun/regles/enregistrements.ts';
import type { TypeJournal } from '../commun/regles/messages/journal.ts';
import { nomComplet } from '../commun/regles/personnes/noms.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import { Appelant } from './appelant.ts';
import type { Outils } from './fonction.ts';
import type { Changement } from './magasin.ts';

interface Ligne {
  groupeId: string | undefined;
  type: TypeJournal;
  texte: string;
  /** La personne concernée. */
  cible?: { id: string | undefined; nom: string | undefined };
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

/**
 * Un responsable change de nom : ce qu'il a décidé s'était dit sous l'autre, et celui-ci est peut-être
 * celui de quelqu'un.
 */
export function raconterNoms(
  outils: Pick<Outils, 'magasin' | 'horloge'>,
  qui: Appelant,
  changements: readonly Changement[],
): void {
  for (const { collection, id, avant, apres } of changements) {
    if (!['members', 'admins'].includes(collection) || !avant || !apres) continue;
    const [ancien, nom] = [nomComplet(avant), nomComplet(apres)];
    if (ancien === nom) continue;
    const titulaire = Appelant.titulaire(outils.magasin, id);
    // Nommé ou redevenu membre dans ce lot, il reprend le nom de son autre fiche.
    const sienne = (titulaire.role === 'admin') === (collection === 'admins');
    const passe = changements.some((c) => c.id === id && c.collection === 'admins' && !c.apres);
    if (!titulaire.gere || !sienne || passe) continue;
    const texte = `${ancien} s’appelle maintenant ${nom}`;
    for (const groupeId of titulaire.groupes) {
      noterAuJournal(outils, qui, { groupeId, type: 'modification', texte, cible: { id, nom } });
    }
  }
}

/**
 * Une dépense ne dit pas qui l'a faite : sa ligne au journal le dit, une par dépense. Celle qui n'est pas
 * dans le lot s'écrit ici, avec lui : l'appareil qui l'enverrait ensuite peut ne jamais y arriver.
 */
export function raconterDepenses(
  outils: Pick<Outils, 'magasin' | 'horloge'>,
  qui: Appelant,
  changements: readonly Changement[],
): void {
  const crees = (voulue: string) =>
    changements.flatMap(({ collection, avant, apres }) =>
      collection === voulue && !avant && apres ? [apres] : [],
    );
  const lignes = crees('journal') as Partial<LigneJournal>[];
  for (const depense of crees('depenses') as Partial<Depense>[]) {
    const { groupeId } = depense;
    const texte = recitDepense(depense);
    // L'appareil ajoute parfois, à la fin, qui l'a préparée.
    const rang = lignes.findIndex((l) => l.groupeId === groupeId && l.texte?.startsWith(texte));
    if (rang >= 0) lignes.splice(rang, 1);
    else noterAuJournal(outils, qui, { groupeId, type: 'ajout', texte });
  }
}
