// Le matricule d'un groupe : le préfixe de son type, puis quatre signes que personne ne confond.
import { randomInt } from 'node:crypto';
import { normaliserTypes, type TypeDeGroupe } from '../commun/regles/groupe/types-groupe.ts';
import { groupeParCode } from './annuaire.ts';
import type { Magasin } from './magasin.ts';

/** Ni 0 ni O, ni 1, I ou L : le matricule se recopie à la main et se dicte au téléphone. */
const SIGNES = '23456789ABCDEFGHJKMNPQRSTUVWXYZ';

/** Le type de ce groupe ; sans type connu, c'est un dahira. */
export function typeDuGroupe(magasin: Magasin, id: unknown): TypeDeGroupe {
  const types = normaliserTypes(magasin.champs('parametres', 'typesGroupe'));
  return (types.find((t) => t.id === id) ?? types.find((t) => t.id === 'dahira') ?? types[0])!;
}

/** Un matricule que personne n'a encore. */
export function tirerCodeGroupe(magasin: Magasin, type: unknown): string {
  const { prefixe } = typeDuGroupe(magasin, type);
  for (;;) {
    const fin = Array.from({ length: 4 }, () => SIGNES.charAt(randomInt(SIGNES.length))).join('');
    const code = `${prefixe}-${fin}`;
    if (!groupeParCode(magasin, code)) return code;
  }
}
