// Le message par lequel un responsable donne le matricule du groupe à ses membres.
import { lienAcces } from '../acces/acces.ts';
import type { Groupe } from '../enregistrements.ts';
import { rendrePartageGroupe } from '../messages/messages-auto.ts';
import { CLE_PARTAGE_GROUPE } from '../messages/modeles.ts';
import { lienWhatsapp } from '../messages/lien-whatsapp.ts';

type Partage = Pick<Groupe, 'nom' | 'code' | 'messagesAuto'>;

/** Le texte choisi par le groupe ; vide : le texte d'origine. */
export function texteDePartage(groupe?: Partage | null): string {
  const texte = groupe?.messagesAuto?.[CLE_PARTAGE_GROUPE];
  return typeof texte === 'string' ? texte : '';
}

/** Le message tel qu'il part ; `base` est l'adresse de l'application. */
export function messagePartageGroupe(
  groupe: Partage | null | undefined,
  nomType: string,
  base: string,
  texte = texteDePartage(groupe),
): string {
  const { nom = '', code = '' } = groupe ?? {};
  const type = nomType.toLocaleLowerCase('fr');
  return rendrePartageGroupe(texte, {
    groupe: nom,
    type,
    matricule: code,
    lien: lienAcces(base, code),
  });
}

/** Ouvre WhatsApp sur ce message ; la personne y choisit la discussion. */
export function lienPartageGroupe(
  groupe: Partage | null | undefined,
  nomType: string,
  base: string,
): string {
  return lienWhatsapp('', messagePartageGroupe(groupe, nomType, base));
}
