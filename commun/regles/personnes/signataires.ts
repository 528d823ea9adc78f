// Qui a reçu l'argent ou décidé : sous le nom qu'il porte aujourd'hui. Le jour dit, il a pu prendre celui
// d'un autre.
import type { ContributionEvenement, Membre } from '../enregistrements.ts';
import { nomComplet } from './noms.ts';

interface Annuaire {
  parId: Map<string, Membre>;
  parNom: Map<string, Membre>;
}

// Rangé par liste, qui ne change jamais en place : un relevé cherche le trésorier de chaque ligne.
const annuaires = new WeakMap<readonly Membre[], Annuaire>();

function annuaireDe(membres: readonly Membre[]): Annuaire {
  let annuaire = annuaires.get(membres);
  if (!annuaire) {
    annuaire = { parId: new Map(), parNom: new Map() };
    for (const m of membres) {
      if (!annuaire.parId.has(String(m.id))) annuaire.parId.set(String(m.id), m);
      const prenomNom = `${m.prenom ?? ''} ${m.nom ?? ''}`.trim();
      for (const nom of [m.nom, m.adminId, m.identifiant, prenomNom]) {
        const cle = String(nom ?? '').toLowerCase();
        if (!annuaire.parNom.has(cle)) annuaire.parNom.set(cle, m);
      }
    }
    annuaires.set(membres, annuaire);
  }
  return annuaire;
}

/** Le nom de qui a reçu le versement ; une fiche ancienne n'en garde qu'un texte. */
export function tresorierDuPaiement(
  paiement: Pick<ContributionEvenement, 'tresorier' | 'tresorierId'> | null | undefined,
  membres: readonly Membre[],
): string {
  if (!paiement) return '';
  const { parId, parNom } = annuaireDe(membres);
  const connu = paiement.tresorierId && parId.get(String(paiement.tresorierId));
  if (connu) return nomComplet(connu);
  const texte = (paiement.tresorier ?? '').trim();
  const membre = texte && parNom.get(texte.toLowerCase());
  return membre ? nomComplet(membre) : texte;
}

/** Les mêmes fiches, `parNom` suivant partout le compte que nomme `par` ; ce qui ne change pas reste le même objet. */
export function nommerAuteurs<T>(valeur: T, membres: readonly Membre[]): T {
  const { parId } = annuaireDe(membres);
  const nommer = (v: unknown): unknown => {
    if (typeof v !== 'object' || v === null) return v;
    if (Array.isArray(v)) {
      const suite = v.map(nommer);
      return suite.some((un, i) => un !== v[i]) ? suite : v;
    }
    const fiche = v as Record<string, unknown>;
    const auteur = typeof fiche['par'] === 'string' ? parId.get(fiche['par']) : undefined;
    const suite: Record<string, unknown> = {};
    for (const [champ, dedans] of Object.entries(fiche)) suite[champ] = nommer(dedans);
    if (auteur && fiche['parNom']) suite['parNom'] = nomComplet(auteur);
    return Object.keys(fiche).some((champ) => suite[champ] !== fiche[champ]) ? suite : fiche;
  };
  return nommer(valeur) as T;
}
