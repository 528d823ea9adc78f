// Ce que le serveur dit de lui-même à des personnes d'un groupe : un message dans leur boite, et
// une alerte sur les téléphones qui la demandent.
import type { OperationEcriture } from '../commun/regles/documents.ts';
import { HEURE_SERVEUR } from '../commun/regles/documents.ts';
import { JOUR_MS } from '../commun/regles/mois/durees.ts';
import { idAleatoire } from '../commun/regles/textes/id-aleatoire.ts';
import { Appelant } from './appelant.ts';
import type { Outils } from './fonction.ts';

export interface Avis {
  /** Uid des destinataires. */
  a: readonly string[];
  titre: string;
  texte: string;
  /** Genre du message dans la boite ; il choisit son icône. */
  type?: string;
  /** La page où le destinataire fait ce qu'on lui dit, dans son espace : « tontine?t=ID ». */
  page?: string;
  /** Un bouton de l'alerte, et l'adresse qu'il ouvre. */
  bouton?: BoutonAlerte;
}

interface BoutonAlerte {
  action: string;
  titre: string;
  url: string;
}

const GARDE_MS = 30 * JOUR_MS;

type OutilsAvis = Pick<Outils, 'magasin' | 'boite' | 'horloge'>;

export function prevenir(outils: OutilsAvis, groupeId: string, avis: Avis): void {
  const { magasin, horloge } = outils;
  const { a, titre, texte, type = 'annonce', page, bouton } = avis;
  const commun = {
    envoiId: null,
    titre,
    texte,
    type,
    creeLe: HEURE_SERVEUR,
    expireLe: { __ts: horloge.maintenant() + GARDE_MS },
    groupeId,
    groupeNom: magasin.champs('groupes', groupeId)?.['nom'] ?? '',
  };
  const ops = a.map((membreId): OperationEcriture => {
    const prenom = magasin.champs('members', membreId)?.['prenom'] ?? '';
    const membre = Appelant.titulaire(magasin, membreId).role === 'membre';
    const lien = page && (membre ? `/m/${page}` : pageDuGroupe(page, groupeId));
    const data = { ...commun, membreId, prenom, ...(lien && { lien }) };
    return { collection: 'rappels', id: idAleatoire(), type: 'set', creer: true, data };
  });
  if (ops.length) magasin.ecrire(ops);
  for (const membreId of a) alerterTelephone(outils, membreId, `${titre} — ${texte}`, bouton);
}

/** Un responsable tient parfois plusieurs groupes : sans son nom, la page s'ouvrirait sur un autre. */
const pageDuGroupe = (page: string, groupeId: string): string =>
  `/g/${page}${page.includes('?') ? '&' : '?'}groupe=${groupeId}`;

/** Faux quand aucun appareil de cette personne n'attend d'alerte. */
export function alerterTelephone(
  { magasin, boite }: Pick<Outils, 'magasin' | 'boite'>,
  membreId: string,
  texte: string,
  bouton?: BoutonAlerte,
): boolean {
  const appareils = magasin.chercher({
    collection: 'jetonsPush',
    filtres: [['membreId', '==', membreId]],
  });
  if (!appareils.length) return false;
  const actions = bouton && [{ action: bouton.action, title: bouton.titre, url: bouton.url }];
  boite.deposer({ canal: 'telephone', a: membreId, texte, ...(actions && { actions }) });
  return true;
}
