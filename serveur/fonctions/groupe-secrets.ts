// Où arrive l'argent des membres : les comptes du groupe et les clés de ses comptes marchands.
import { isDeepStrictEqual } from 'node:util';
import type {
  ActionsGroupeSecrets,
  CompteOm,
  CompteWave,
} from '../../commun/regles/argent/actions.ts';
import {
  MOYEN_OM_LIEN,
  MOYEN_WAVE_LIEN,
  MOYENS_PAIEMENT,
} from '../../commun/regles/argent/moyens-paiement.ts';
import { adresseSure } from '../../commun/regles/application/adresse-sure.ts';
import type { Groupe, PaiementEnLigne } from '../../commun/regles/enregistrements.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { exigerOuvert, gerantsDuGroupe, lireGroupe } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { prevenir } from '../avis.ts';
import { mdpActuelJuste } from '../connexion.ts';
import {
  facultatif,
  parmi,
  unBooleen,
  uneFiche,
  uneListe,
  unEntier,
  unId,
  unTexte,
  type Forme,
} from '../formes.ts';
import { lireChamps } from '../lecture.ts';
import {
  completer,
  enfermerCles,
  FOURNISSEURS,
  lireCles,
  marchands,
  type Cles,
  type Fournisseur,
} from '../paiements/cles.ts';
import { COMPTES, comptesDe, recusDuMois, type ComptesEncaissement } from '../paiements/comptes.ts';
import { Refus } from '../refus.ts';
import { administrateurDe, parAction, type Appel, type Fonction } from '../fonction.ts';

/**
 * Upper bound given to uneListe for the waves of one request.
 */
const MAX_WAVES = 3;
/** Les champs s'enregistrent un par un : ceux d'une même heure font un seul changement à vérifier. */
const MEME_CHANGEMENT_MS = 3_600_000;

const unLien = unTexte(500);
const unNumero = unTexte(40);
const unNom = unTexte(80);
const compte = { lien: unLien, numero: unNumero, titulaire: unNom, actif: unBooleen };
const unOm = uneFiche(compte);
/**
 * Adds 'env' to the names given, so desCles('apiKey', 'apiSecret') describes a form of three
 * texts.
 */
const desCles = (...noms: string[]): Forme<Cles> =>
  uneFiche(Object.fromEntries([...noms, 'env'].map((nom) => [nom, unTexte(400)]))) as Forme<Cles>;

const DEMANDE = {
  groupeId: unId,
  actif: unBooleen,
  moyens: uneListe(parmi(...MOYENS_PAIEMENT), MOYENS_PAIEMENT.length),
  waves: uneListe(uneFiche({ ...compte, plafond: unEntier() }), MAX_WAVES),
  virement: uneFiche({ actif: unBooleen, banque: unNom, titulaire: unNom, rib: unTexte(40) }),
  // Null is a real answer here: it says the group has no such account, and regler carries it
  // through as null instead of building an empty one.
  om: (v: unknown): v is CompteOm | null => v === null || unOm(v),
  paytech: facultatif(desCles('apiKey', 'apiSecret')),
  paypal: facultatif(desCles('clientId', 'secret', 'webhookId')),
  mdp: facultatif(unTexte(200)),
};

/** Tout ce qui dit où va l'argent : la fiche publique du groupe, ses comptes, ses clés. */
interface Encaissement {
  /**
   * Written to the group's own document, whereas the two fields below go to the COMPTES collection
   * under the same id.
   */
  public: PaiementEnLigne;
  comptes: Pick<ComptesEncaissement, 'waves' | 'om'>;
  cles: Record<Fournisseur, Cles | null>;
}

/**
 * Gives lire, enregistrer and tester the same view of what is stored. The virement is rebuilt with
 * its four fields even when the group has none, so that a blank form compares equal to an empty
 * past and does not count as a change.
 */
function encaissementDe({ magasin }: Appel, groupe: Groupe): Encaissement {
  // What remains after waves and om are the keys as stored, one entry per supplier; lireCles opens
  // each with the group id and the supplier's name, the same pair enfermerCles receives when
  // saving.
  const { waves, om, ...enfermees } = comptesDe(magasin, groupe);
  const cles = (qui: Fournisseur) => lireCles(magasin, groupe.id, qui, enfermees[qui]);
  return {
    public: {
      ...groupe.paiementEnLigne,
      virement: virementDe(groupe.paiementEnLigne?.virement ?? {}),
    },
    comptes: { waves, om },
    cles: { paytech: cles('paytech'), paypal: cles('paypal') },
  };
}

function lire(appel: Appel): object {
  const { magasin, horloge, adresse } = appel;
  const { groupeId } = lireChamps(appel.corps, { groupeId: unId });
  administrateurDe(appel, groupeId);
  const {
    public: paiementEnLigne,
    comptes,
    cles,
  } = encaissementDe(appel, lireGroupe(magasin, groupeId));
  return {
    paiementEnLigne,
    ...comptes,
    ...marchands(cles),
    wavesRecus: recusDuMois(magasin, groupeId, horloge.maintenant()),
    ipn: `${adresse}/api/guichet/paytech`,
    webhookPaypal: `${adresse}/api/guichet/paypal`,
  };
}

/**
 * Runs in two stages: the password check, which has to be awaited, then a synchronous transaction
 * that reads, compares and writes. Only the second stage touches the group's data, so a refusal in
 * either leaves the accounts as they were.
 */
async function enregistrer(appel: Appel): Promise<object> {
  const { magasin, horloge, corps } = appel;
  const demande = lireChamps(corps, DEMANDE);
  const { groupeId, mdp } = demande;
  const qui = administrateurDe(appel, groupeId);
  // An empty password skips this check and counts as none further down, where a new destination
  // demands one. A wrong one is refused at once, even if the request would change nothing.
  if (mdp && !(await mdpActuelJuste(appel, qui.uid, mdp))) {
    throw new Refus(403, 'mdp-incorrect', 'Mot de passe incorrect');
  }
  return magasin.transaction(() => {
    // Relu après l'attente : le rôle, le groupe et ses comptes ont pu changer.
    administrateurDe(appel, groupeId);
    exigerOuvert(magasin, groupeId);
    const groupe = lireGroupe(magasin, groupeId);
    const avant = encaissementDe(appel, groupe);
    const apres = regler(avant, demande);
    // Built before the comparison so that both exits answer alike. The moyens are those regler
    // kept, which may be fewer than those asked for.
    const reponse = {
      actif: apres.public.actif,
      moyens: apres.public.moyens,
      ...marchands(apres.cles),
    };
    // Saving an identical form stops here: no write, no new dernierChangement, no notice. A group
    // still carrying the old wave field does not stop here, because regler drops that field and
    // the two sides differ.
    if (isDeepStrictEqual(apres, avant)) return reponse;
    const detourne = nouvellesDestinations(avant, apres);
    if (detourne && !mdp) {
      throw new Refus(403, 'mdp-requis', 'Confirmez ce changement avec votre mot de passe');
    }
    const maintenant = horloge.maintenant();
    const paiementEnLigne = {
      ...apres.public,
      dernierChangement: dernierChangement(avant.public, qui, maintenant),
    };
    // Suppliers without keys are left out, and the others are sealed again even if untouched,
    // because the document below is rebuilt whole from apres.
    const enfermees = FOURNISSEURS.flatMap((nom) => {
      const cles = apres.cles[nom];
      return cles ? [[nom, enfermerCles(magasin, groupeId, nom, cles)] as const] : [];
    });
    const data = { ...apres.comptes, ...Object.fromEntries(enfermees) };
    // Both documents go in one call inside the transaction: the public links and the private
    // accounts must describe the same state.
    magasin.ecrire([
      { collection: 'groupes', id: groupeId, type: 'update', data: { paiementEnLigne } },
      { collection: COMPTES, id: groupeId, type: 'set', data },
    ]);
    // Sent for a new destination only; renaming a holder or removing an account is saved without a
    // notice.
    if (detourne) {
      prevenir(appel, groupeId, {
        a: gerantsDuGroupe(magasin, groupe),
        titre: 'Moyens de paiement modifiés',
        page: 'reglages?vue=paiement',
        texte: `${qui.nom} a changé où arrive l’argent des membres. Vérifiez les numéros et les liens dans les réglages du groupe.`,
      });
    }
    return reponse;
  });
}

type Demande = ReturnType<typeof lireChamps<typeof DEMANDE>>;

/** L'encaissement tel que la demande le veut. */
function regler(avant: Encaissement, demande: Demande): Encaissement {
  const { actif, virement } = demande;
  // compteWave cleans the accounts first, since garderIds compares links and numbers by strict
  // equality with the stored ones.
  const waves = garderIds(avant.comptes.waves, demande.waves.map(compteWave));
  const om = demande.om && compteOm(demande.om);
  const cles = {
    paytech: completer('paytech', avant.cles.paytech, demande.paytech),
    paypal: completer('paypal', avant.cles.paypal, demande.paypal),
  };
  // Un moyen qui n'a pas de quoi encaisser échouerait chez le membre : il ne lui est pas proposé.
  const ouvert = (moyen: string) => (moyen === 'paypal' ? cles.paypal : cles.paytech);
  // The two link methods follow from the accounts themselves, whatever the request lists; the om
  // one also needs seven digits, so '77 12' gives four and is left out while '77 123 45 67' gives
  // nine and passes. The remaining methods must be both asked for and backed by keys, and they
  // come out in the order of MOYENS_PAIEMENT.
  const moyens = [
    ...(waves.some((w) => w.actif) ? [MOYEN_WAVE_LIEN] : []),
    ...(om?.actif && om.numero.replace(/\D/g, '').length >= 7 ? [MOYEN_OM_LIEN] : []),
    ...MOYENS_PAIEMENT.filter((m) => demande.moyens.includes(m) && ouvert(m)),
  ];
  // garde keeps the other public fields, dernierChangement among them; without it an unchanged
  // form would look different from what is stored.
  const { wave: _ancien, ...garde } = avant.public;
  return {
    public: {
      ...garde,
      actif,
      moyens,
      virement: virementDe(virement),
      waves: waves.map(({ lien, actif }) => ({ lien, actif })),
    },
    comptes: { waves, om },
    cles,
  };
}

type Partiel<T> = { [N in keyof T]?: T[N] | null };

/**
 * A missing actif means active here, unlike virementDe where only an explicit true counts. The
 * link may stay empty; compteWave is the one that insists on it.
 */
function compteOm({ lien, numero, titulaire, actif }: Partiel<CompteOm>): CompteOm {
  return {
    lien: lienSur(lien),
    numero: numero?.trim() ?? '',
    titulaire: titulaire?.trim() ?? '',
    actif: actif !== false,
  };
}

function compteWave({ plafond, ...reste }: Partiel<CompteWave>): CompteWave {
  const compte = { ...compteOm(reste), plafond: plafond ?? 0 };
  // Tested after trimming, so a link made of spaces is refused like an absent one.
  if (!compte.lien) throw lienRefuse();
  return compte;
}

const virementDe = (v: Partiel<NonNullable<PaiementEnLigne['virement']>>) => ({
  actif: v.actif === true,
  banque: v.banque?.trim() ?? '',
  titulaire: v.titulaire?.trim() ?? '',
  rib: v.rib?.trim() ?? '',
});

/**
 * Builds the refusal without throwing it; the throw stays with the caller.
 */
const lienRefuse = () =>
  new Refus(400, 'lien-refuse', 'Le lien de paiement doit commencer par https://');

/** Cette adresse s'ouvrira sur le téléphone de chaque membre qui paie. */
function lienSur(lien: string | null | undefined): string {
  const propre = lien?.trim() ?? '';
  if (propre && !adresseSure(propre)) throw lienRefuse();
  return propre;
}

/** Un compte garde son id, et ce qu'il a reçu ce mois-ci, tant qu'il garde son lien ou son numéro. */
function garderIds(
  avant: ComptesEncaissement['waves'],
  comptes: readonly CompteWave[],
): ComptesEncaissement['waves'] {
  // A copy, because prendre removes each account it matches: an old id can thus go to one new
  // account at most.
  const libres = [...avant];
  const prendre = (memeCompte: (ancien: CompteWave) => boolean) => {
    const i = libres.findIndex(memeCompte);
    return i < 0 ? undefined : libres.splice(i, 1)[0]?.id;
  };
  // All links are matched before any number. Take old A (L1, 1) and B (L2, 2), then new accounts
  // (L3, 2) and (L2, 2): the second keeps B by its link and the first gets a fresh id. In a single
  // pass the first would have taken B by its number.
  const parLien = comptes.map((c) => prendre((ancien) => ancien.lien === c.lien));
  return comptes.map((c, i) => {
    // Two empty numbers do not make the same account, hence the test on c.numero.
    const id = parLien[i] ?? prendre((ancien) => !!c.numero && ancien.numero === c.numero);
    return { id: id ?? idAleatoire(), ...c };
  });
}

/** De l'argent peut désormais arriver là où il n'arrivait pas : le mot de passe le confirme. */
function nouvellesDestinations(avant: Encaissement, apres: Encaissement): boolean {
  // Compares what was added, not what was dropped: removing an account needs no password. Keys are
  // stricter, as a difference in either direction counts.
  const connues = new Set(destinations(avant));
  return (
    destinations(apres).some((ou) => !connues.has(ou)) || !isDeepStrictEqual(avant.cles, apres.cles)
  );
}

/**
 * Each destination carries its kind, so a number moved from wave to om is a new one. Empty values
 * leave a bare prefix ending in a space, which the filter removes.
 */
function destinations({ comptes: { waves, om }, public: { virement } }: Encaissement): string[] {
  return [
    ...waves.flatMap(({ lien, numero }) => [`wave ${lien}`, `wave ${numero}`]),
    ...(om ? [`om ${om.numero}`, `om ${om.lien}`] : []),
    `virement ${virement?.rib ?? ''}`,
  ].filter((ou) => !ou.endsWith(' '));
}

function dernierChangement(
  { dernierChangement: dernier }: PaiementEnLigne,
  { uid, nom }: Appelant,
  le: number,
): PaiementEnLigne['dernierChangement'] {
  // The hour runs from the latest change, not the first: saves by one person at 12:00, 12:40 and
  // 13:30 give nb 1, 2 and 3, then one at 14:30 starts again at 1. Another person's save also
  // restarts the count.
  const suite = dernier?.par === uid && le - Number(dernier.le) < MEME_CHANGEMENT_MS;
  return { le, par: uid, parNom: nom, nb: suite ? (dernier.nb ?? 1) + 1 : 1 };
}

const NOMS: Record<Fournisseur, string> = { paytech: 'PayTech', paypal: 'PayPal' };

/** Les clés tapées, complétées de celles du serveur. Ce serveur joue lui-même les comptes marchands. */
function tester(appel: Appel): object {
  // Takes the key names of both suppliers in one form, since the supplier is itself a field of the
  // request.
  const { groupeId, fournisseur, cles } = lireChamps(appel.corps, {
    groupeId: unId,
    fournisseur: parmi(...FOURNISSEURS),
    cles: desCles('apiKey', 'apiSecret', 'clientId', 'secret', 'webhookId'),
  });
  administrateurDe(appel, groupeId);
  const gardees = encaissementDe(appel, lireGroupe(appel.magasin, groupeId)).cles[fournisseur];
  // The merge is done here, so completer gets null as its stored keys. Nothing is saved: only the
  // completeness of the set is answered.
  if (completer(fournisseur, null, { ...gardees, ...tapees(cles) })) {
    return { ok: true, message: `Clés complètes : ce serveur d’essai joue ${NOMS[fournisseur]}` };
  }
  return { ok: false, erreur: 'il manque une clé' };
}

/**
 * Drops blank fields, which would otherwise overwrite the stored key in the spread above.
 */
const tapees = (cles: Cles): Cles =>
  Object.fromEntries(Object.entries(cles).filter(([, valeur]) => valeur));

/**
 * Typed on the keys of ActionsGroupeSecrets, so an action declared there without a function here
 * fails to compile.
 */
const ACTIONS: Record<keyof ActionsGroupeSecrets, Fonction> = { lire, enregistrer, tester };

export const groupeSecrets = parAction(ACTIONS);
