// Les mots de passe oubliés qu'un responsable du groupe doit rouvrir : la personne n'a pas d'e-mail.
import type { Membre } from '../../commun/regles/enregistrements.ts';
import type { Champs, DocumentBrut } from '../../commun/regles/documents.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import type { Outils } from '../fonction.ts';
import type { Magasin } from '../magasin.ts';

const COLLECTION = 'demandesMdp';
const VIE_MS = 3 * JOUR_MS;

const demandesDe = (magasin: Magasin, uid: string): DocumentBrut[] =>
  magasin.chercher({ collection: COLLECTION, filtres: [['uid', '==', uid]] });

/** Une personne n'a qu'une demande : la nouvelle remplace l'ancienne, et les responsables la voient arriver. */
export function demanderAuxResponsables(
  { magasin, horloge }: Pick<Outils, 'magasin' | 'horloge'>,
  groupeId: string,
  personne: Membre,
): void {
  const { id: uid, prenom = '', nom = '', matricule = '', tel, indicatif = '' } = personne;
  const creeMs = horloge.maintenant();
  const dates = { creeMs, expireMs: creeMs + VIE_MS };
  const anciennes = demandesDe(magasin, uid);
  const enAttente = anciennes.find((d) => d.data['statut'] === 'attente');
  if (enAttente) {
    magasin.ecrire([{ collection: COLLECTION, id: enAttente.id, type: 'update', data: dates }]);
    return;
  }
  const data = {
    groupeId,
    uid,
    prenom,
    nom,
    matricule,
    tel: tel || null,
    indicatif,
    statut: 'attente',
    moyen: 'whatsapp',
    ...dates,
  };
  magasin.ecrire([
    ...anciennes.map(({ id }) => ({ collection: COLLECTION, id, type: 'delete' as const })),
    { collection: COLLECTION, id: idAleatoire(), type: 'set', data },
  ]);
}

export function lireDemande(magasin: Magasin, id: string): Champs | null {
  return magasin.champs(COLLECTION, id);
}

export function majDemande(magasin: Magasin, id: string, data: Champs): void {
  magasin.ecrire([{ collection: COLLECTION, id, type: 'update', data }]);
}

/** Le compte repart à neuf : ce qu'on y ouvrait avant n'attend plus rien. */
export function retirerDemandes(magasin: Magasin, uid: string): void {
  magasin.ecrire(
    demandesDe(magasin, uid).map(({ id }) => ({ collection: COLLECTION, id, type: 'delete' })),
  );
}

/** Le mot de passe est choisi, par un lien ou autrement : plus personne n'a rien à envoyer. */
export function cloreDemandes(magasin: Magasin, uid: string, reinitMs: number): void {
  for (const { id, data } of demandesDe(magasin, uid)) {
    if (data['statut'] === 'refusee') continue;
    majDemande(magasin, id, { statut: 'reinitialise', reinitMs });
  }
}
