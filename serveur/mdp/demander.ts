// Un code pour choisir son mot de passe ; sans e-mail, un responsable du groupe enverra un lien.
import { parentDe } from '../../commun/regles/personnes/lies.ts';
import { contactsOuvrants } from '../../commun/regles/personnes/nomination.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import type { Champs } from '../../commun/regles/documents.ts';
import { estConnu } from '../appareils-connus.ts';
import { envoisEpuises, envoyerCodes, type CodeAEnvoyer } from '../codes-envoyes.ts';
import { trouverGroupe } from '../connexion.ts';
import type { Appel } from '../fonction.ts';
import { noterInconnu, questionsEpuisees } from '../freins.ts';
import { texte } from '../lecture.ts';
import { Refus } from '../refus.ts';
import { demanderAuxResponsables } from './demandes.ts';
import { codesPour, masquerEmail, recoitSurWhatsapp, retrouver } from './retrouver.ts';

export const USAGE_MDP = 'mdp';

interface Envoi {
  codes: readonly CodeAEnvoyer[];
  /** L'appareil connu qui demande, quand ces codes se comptent pour lui seul. */
  appareil?: string;
  /** Parti à son e-mail, le code peut aussi venir au numéro qu'elle a tapé. */
  whatsapp?: boolean;
}

export async function demanderCode(appel: Appel) {
  // Tout un quartier sort par la même adresse : celui qui y cherche des comptes n'apprend plus rien,
  // et n'empêche personne de recevoir son code.
  const discret = questionsEpuisees(appel);
  let envoi: Envoi = { codes: [] };
  try {
    envoi = preparer(appel);
  } catch (refus) {
    if (!(refus instanceof Refus)) throw refus;
    if (!discret) {
      if (refus.code.endsWith('-inconnu')) noterInconnu(appel);
      throw refus;
    }
  }
  const { codes, appareil, whatsapp } = envoi;
  if (!codes.length && !discret) return { ok: true };
  const aEnvoyer = codes.length ? codes : [aPersonne(appel.corps)];
  const ref = await envoyerCodes(appel, USAGE_MDP, 'pour choisir votre mot de passe', aEnvoyer, {
    appareil,
  });
  // Discret, il le propose à tous : ne pas le proposer dirait aussi qui existe.
  const aussi = discret ? parSonNumero(appel.corps) : whatsapp;
  const message = discret ? MESSAGE_DISCRET : messageDe(codes);
  return { ok: true, code: true, ref, message, ...(aussi && { whatsapp: true }) };
}

/** Elle a donné son numéro, et le code part d'abord à son e-mail. */
const parSonNumero = (corps: Champs): boolean =>
  texte(corps, 'canal') !== 'whatsapp' && !texte(corps, 'email') && !!texte(corps, 'tel');

function preparer(appel: Appel): Envoi {
  const { magasin, limiteur, corps } = appel;
  const parWhatsapp = texte(corps, 'canal') === 'whatsapp';
  const groupe = trouverGroupe(magasin, texte(corps, 'code'));
  const par: Champs = parWhatsapp ? { ...corps, email: '' } : corps;
  const personnes = retrouver(appel, groupe, par);
  if (!personnes.length) {
    throw par['email']
      ? new Refus(403, 'email-inconnu', 'Cet e-mail n’est celui d’aucun compte de ce groupe.')
      : new Refus(403, 'numero-inconnu', 'Ce numéro n’est celui d’aucun compte de ce groupe.');
  }
  const codes = codesPour(appel, groupe.id, personnes, parWhatsapp);
  if (!codes.length) {
    // Un parent et les siens partagent souvent un numéro : c'est lui qui demande.
    const demandeurs = personnes.filter((p) => !parentDe(p, personnes));
    for (const p of demandeurs) demanderAuxResponsables(appel, groupe.id, p);
  }
  // Un autre a pu demander tous les codes de ce numéro. L'appareil d'une personne a encore les siens,
  // qui n'ouvrent que son compte à elle.
  const appareil = texte(corps, 'appareilId');
  const siennes = personnes.filter((p) => estConnu(magasin, p.id, appareil));
  const whatsapp =
    parSonNumero(corps) &&
    codes.some(({ canal }) => canal === 'email') &&
    personnes.some((p) => !!contactsOuvrants(p).numero && recoitSurWhatsapp(appel, p));
  if (!siennes.length || !envoisEpuises(limiteur, codes)) return { codes, whatsapp };
  const leurs = codesPour(appel, groupe.id, siennes, parWhatsapp);
  return leurs.length ? { codes: leurs, appareil, whatsapp } : { codes, whatsapp };
}

function messageDe(codes: readonly CodeAEnvoyer[]): string {
  const ou = codes.map((c) => (c.canal === 'email' ? `à ${masquerEmail(c.a)}` : 'sur WhatsApp'));
  return `Un code à 6 chiffres vient d’être envoyé ${ou.join(' et ')}. Il est valable 10 minutes.`;
}

const MESSAGE_DISCRET =
  'Si ce compte existe, un code à 6 chiffres vient de lui être envoyé, ou un responsable du groupe lui enverra un lien. Le code est valable 10 minutes.';

/** Rien ne part, et la référence se refuse comme une vraie. */
function aPersonne(corps: Champs): CodeAEnvoyer {
  const [tel, indicatif, email] = ['tel', 'indicatif', 'email'].map((nom) => texte(corps, nom));
  const a = (email || numeroComplet({ tel, indicatif })).slice(0, 200);
  return { canal: 'aucun', a, donnees: { uids: [] } };
}
