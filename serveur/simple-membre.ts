// Qui n'a aucune charge dans son groupe. Dans une tontine, chacun est superviseur.
import type { Champs } from '../commun/regles/documents.ts';
import { gereCommeMembre } from '../commun/regles/personnes/membres.ts';
import { typeDuGroupe } from './code-groupe.ts';
import { texte } from './lecture.ts';
import type { Magasin } from './magasin.ts';

/** Le groupe de cette fiche est de ceux où chacun est superviseur. */
export function estDeTontine(magasin: Magasin, fiche: Champs): boolean {
  const { type } = magasin.champs('groupes', texte(fiche, 'groupeId')) ?? {};
  return typeDuGroupe(magasin, type).fonctions.tontine;
}

/** Désactivé, un responsable garde son profil, et n'est pas un simple membre. */
export function estSimpleMembre(magasin: Magasin, uid: string): boolean {
  if (magasin.lire('admins', uid).exists) return false;
  const fiche = magasin.champs('members', uid) ?? {};
  return gereCommeMembre(texte(fiche, 'profil'), estDeTontine(magasin, fiche));
}
