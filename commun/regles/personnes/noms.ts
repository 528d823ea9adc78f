// Le nom d'une personne, tel qu'on l'affiche.
import type { Membre } from '../enregistrements.ts';

type Personne = Pick<Membre, 'prenom' | 'nom' | 'matricule'>;

const propre = (texte?: string) => String(texte ?? '').trim();

export function nomComplet(personne?: Personne | null): string {
  const nom = `${propre(personne?.prenom)} ${propre(personne?.nom)}`.trim();
  return nom || propre(personne?.matricule) || '—';
}

/** Deux initiales de prénom au plus, puis celle du nom ; à défaut de nom, le dernier prénom. */
export function initialesMembre(personne?: Pick<Membre, 'prenom' | 'nom'> | null): string {
  const prenoms = propre(personne?.prenom).split(/\s+/);
  const nom = propre(personne?.nom) || (prenoms.length > 1 ? prenoms.pop() : '');
  const mots = [...prenoms.slice(0, 2), nom ?? ''];
  // Par caractère entier : couper un émoji en deux donnerait un signe illisible.
  const initiales = mots.map((mot) => [...mot][0] ?? '').join('');
  return initiales.toUpperCase() || '?';
}
