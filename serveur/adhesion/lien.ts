// Le lien d'invitation d'un groupe. Sa fiche dit son état à tous ; l'adresse ne se lit nulle part :
// le serveur la refait, et ne la rend qu'aux responsables.
import type { Groupe } from '../../commun/regles/enregistrements.ts';
import { jetonLien, lienActif, placesLien } from '../../commun/regles/acces/invitation.ts';
import { accesWhatsappActif } from '../../commun/regles/messages/whatsapp.ts';
import { HEURE_MS } from '../../commun/regles/mois/durees.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { estFerme, lireGroupe } from '../annuaire.ts';
import type { Outils } from '../fonction.ts';
import type { Magasin } from '../magasin.ts';
import { Refus } from '../refus.ts';
import { sceauJuste, sceller } from '../sceau.ts';

/** Aucun droit n'ouvre cette collection : elle n'appartient qu'au serveur. */
const COLLECTION = 'liensAdhesion';
const USAGE = 'adhesion';

export interface LienOuvert {
  lienId: string;
  groupe: Groupe;
  /** Un code prouve le numéro ; sans lui, un responsable accepte l'inscription. */
  whatsapp: boolean;
}

export function adresseDuLien({ magasin, adresse }: Outils, lienId: string): string {
  return `${adresse}/adhesion#${lienId}.${sceller(magasin, USAGE, lienId)}`;
}

/** Ouvre un nouveau lien ; celui d'avant ne marche plus. */
export function creerLien(outils: Outils, groupeId: string, heures: number, plafond: number) {
  const { magasin, horloge } = outils;
  const lienId = idAleatoire();
  const creeMs = horloge.maintenant();
  const expireMs = creeMs + heures * HEURE_MS;
  magasin.transaction(() => {
    const groupe = lireGroupe(magasin, groupeId);
    oublierLien(magasin, groupe);
    // Choisi une fois pour toutes : la page déjà ouverte a annoncé un code, ou une attente.
    const lien = { groupeId, whatsapp: accesWhatsappActif(groupe.whatsapp) };
    const adhesion = { actif: true, creeMs, expireMs, lienId, inscrits: 0, plafond };
    magasin.ecrire([
      { collection: COLLECTION, id: lienId, type: 'set', data: lien },
      { collection: 'groupes', id: groupeId, type: 'update', data: { adhesion } },
    ]);
  });
  return adresseDuLien(outils, lienId);
}

export function desactiverLien({ magasin }: Outils, groupeId: string): void {
  magasin.transaction(() => {
    const groupe = lireGroupe(magasin, groupeId);
    if (!groupe.adhesion) return;
    oublierLien(magasin, groupe);
    const data = { 'adhesion.actif': false };
    magasin.ecrire([{ collection: 'groupes', id: groupeId, type: 'update', data }]);
  });
}

function oublierLien(magasin: Magasin, { adhesion }: Groupe): void {
  const id = adhesion?.lienId;
  if (id) magasin.ecrire([{ collection: COLLECTION, id, type: 'delete' }]);
}

/** Ce qu'ouvre ce jeton ; refuse un lien faux, remplacé, désactivé ou trop vieux. */
export function ouvrirLien({ magasin, horloge }: Outils, texte: string): LienOuvert {
  const [lienId = '', sceau = ''] = jetonLien(texte).split('.');
  const lien = sceauJuste(magasin, USAGE, lienId, sceau) && magasin.champs(COLLECTION, lienId);
  const groupe = lien && lireGroupe(magasin, String(lien['groupeId']));
  if (!lien || !groupe || estFerme(groupe)) throw perdu('lien-invalide', 'Ce lien ne marche plus');
  if (!lienActif(groupe.adhesion, horloge.maintenant())) {
    throw perdu('lien-expire', 'Ce lien a expiré');
  }
  return { lienId, groupe, whatsapp: lien['whatsapp'] === true };
}

export const estPlein = ({ groupe }: LienOuvert): boolean =>
  placesLien(groupe.adhesion).restantes === 0;

export function exigerPlace(lien: LienOuvert): void {
  if (estPlein(lien)) throw perdu('lien-plein', 'Ce lien a atteint son nombre d’inscriptions');
}

const perdu = (code: string, pourquoi: string) =>
  new Refus(410, code, `${pourquoi} : demandez un nouveau lien au responsable de votre groupe.`);
