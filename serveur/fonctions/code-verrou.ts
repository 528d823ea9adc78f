/*
 * Defines, checks and removes the short code that reopens the application, for the signed-in
 * account. Storage and counting of tries live in `codes-verrou`; this layer decides when a proof
 * is needed before replacing a code. `definir` checks the new code first, then recognises a
 * repeated request, then asks for the proof, and only then writes.
 */
import { erreurCode } from '../../commun/regles/acces/ouvrir-verrou.ts';
import { codeGarde, dejaGarde, essayerCode, garderCode, retirerCode } from '../codes-verrou.ts';
import { mdpActuelJuste } from '../connexion.ts';
import { texte } from '../lecture.ts';
import { Refus } from '../refus.ts';
import { connecte, parAction, type Appel } from '../fonction.ts';

/** Changer un code demande l'actuel, ou le mot de passe que la personne vient de taper. */
async function exigerPreuve(appel: Appel, uid: string): Promise<void> {
  const { magasin, corps } = appel;
  const [actuel, mdp] = [texte(corps, 'actuel'), texte(corps, 'mdp')];
  // A current code takes priority: when one is sent, the password is not looked at, even if the
  // code is wrong.
  if (actuel) {
    // The same function as in `verifier`, so wrong codes typed here use up the same tries.
    const essai = await essayerCode(magasin, uid, actuel);
    if ('ok' in essai) return;
    if ('bloque' in essai) {
      throw new Refus(
        403,
        'bloque',
        'Trop de codes faux : reconnectez-vous avec votre mot de passe',
      );
    }
  } else if (mdp && (await mdpActuelJuste(appel, uid, mdp))) return;
  throw new Refus(403, 'code-actuel', 'Indiquez votre code actuel, ou votre mot de passe');
}

/** Le code à 4 chiffres qui rouvre l'application, le même sur tous les appareils du compte. */
export const codeVerrou = parAction({
  etat(appel) {
    const garde = codeGarde(appel.magasin, connecte(appel).uid);
    return { defini: garde !== null, le: garde?.le ?? 0 };
  },

  async definir(appel) {
    const { uid } = connecte(appel);
    const code = texte(appel.corps, 'code');
    const erreur = erreurCode(code, code);
    if (erreur) throw new Refus(400, 'code-refuse', erreur);
    const garde = codeGarde(appel.magasin, uid);
    const [mdp, actuel] = [texte(appel.corps, 'mdp'), texte(appel.corps, 'actuel')];
    // Must come before the proof. If 2580 was replaced by 1470 and the answer was lost, the repeat
    // still sends 2580 as the current code, which would now count as wrong. The earlier `le` is
    // returned and nothing is written.
    if (garde && !mdp && (await dejaGarde(appel.magasin, uid, code, actuel))) {
      return { ok: true, le: garde.le };
    }
    // A first code needs no proof.
    if (garde) await exigerPreuve(appel, uid);
    const le = appel.horloge.maintenant();
    await garderCode(appel.magasin, uid, code, le);
    return { ok: true, le };
  },

  verifier(appel) {
    return essayerCode(appel.magasin, connecte(appel).uid, texte(appel.corps, 'code'));
  },

  retirer(appel) {
    retirerCode(appel.magasin, connecte(appel).uid, appel.horloge.maintenant());
  },
});
