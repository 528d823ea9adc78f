import { tirerCodeGroupe } from '../code-groupe.ts';
import { texte } from '../lecture.ts';
import { administrateurDe, parAction } from './fonction.ts';

export const compte = parAction({
  /** Donne un matricule au groupe qui n'en a pas ; celui que les membres connaissent ne change plus. */
  codeGroupe(appel) {
    const { magasin, corps } = appel;
    const id = texte(corps, 'groupeId');
    administrateurDe(appel, id);
    return magasin.transaction(() => {
      const groupe = magasin.champs('groupes', id) ?? {};
      const code = texte(groupe, 'code') || tirerCodeGroupe(magasin, groupe['type']);
      magasin.ecrire([{ collection: 'groupes', id, type: 'update', data: { code } }]);
      return { code };
    });
  },
});
