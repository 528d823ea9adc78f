// Les comptes où les groupes encaissent, et deux paiements qui attendent qu'un responsable les vérifie.
import { readFileSync } from 'node:fs';
import { libellePaiement } from '../../commun/regles/argent/decisions-paiement.ts';
import { MOYEN_OM_LIEN, MOYEN_WAVE_LIEN } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Membre, PaiementEnLigne } from '../../commun/regles/enregistrements.ts';
import { avecId } from '../../commun/regles/documents.ts';
import { exerciceCourant, MOIS } from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import type { Magasin } from '../magasin.ts';
import { enfermerCles } from '../paiements/cles.ts';
import { COMPTES, type ComptesEncaissement } from '../paiements/comptes.ts';
import { versesParMois } from '../paiements/livres.ts';
import type { Graine } from './graine.ts';

/**
 * Used both in the group's public settings and in its collection account, so the two name the same
 * link.
 */
const LIEN_WAVE = 'https://wave.example/groupe';
/** Le montant que montre la capture jointe. */
const MONTANT_CAPTURE = 4000;

/**
 * The group's online payment settings; the matching accounts and keys are written by
 * `semerComptes`.
 */
export const EN_LIGNE: PaiementEnLigne = {
  actif: true,
  moyens: [MOYEN_WAVE_LIEN, MOYEN_OM_LIEN, 'carte', 'paypal'],
  waves: [{ lien: LIEN_WAVE, actif: true }],
};

export function semerComptes(
  g: Graine,
  magasin: Magasin,
  groupeId: string,
  titulaire: string,
): void {
  const commun = { titulaire, actif: true };
  // The keys of the two providers go through `enfermerCles` with the store and the group id, and
  // only what it returns is placed in the account record.
  const comptes: ComptesEncaissement = {
    waves: [{ ...commun, id: 'wave1', lien: LIEN_WAVE, numero: '70 000 90 01', plafond: 0 }],
    om: { ...commun, lien: '', numero: '70 000 90 02' },
    // Des clés d'essai : sans elles, la carte et PayPal ne se proposeraient plus au premier réglage.
    paytech: enfermerCles(magasin, groupeId, 'paytech', {
      apiKey: 'demo-paytech-4f2a',
      apiSecret: 'demo-secret',
      env: 'test',
    }),
    paypal: enfermerCles(magasin, groupeId, 'paypal', {
      clientId: 'demo-paypal-9c1e',
      secret: 'demo-secret',
      webhookId: '',
      env: 'sandbox',
    }),
  };
  // The group id is the key, so a group has a single record holding its accounts.
  g.poser(COMPTES, groupeId, { ...comptes });
}

/** À appeler une fois le groupe écrit : des membres sans compte de démonstration ont payé par lien. */
export function semerPaiements(
  g: Graine,
  magasin: Magasin,
  groupeId: string,
  sauf: readonly string[],
): void {
  const annee = exerciceCourant(g.aujourdhui);
  // Keeps active members who have a phone number and are not in `sauf`. The cut to 100 comes
  // before the payments are looked up, which bounds the number of lookups; members with no unpaid
  // month left are dropped afterwards.
  const payeurs = magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .map((d) => avecId<Membre>(d))
    .filter(({ id, actif, tel }) => actif && tel && !sauf.includes(id))
    .slice(0, 100)
    .map((membre) => {
      const payes = versesParMois(magasin, { groupeId, membreId: membre.id }, annee, 0);
      return { membre, mensuel: Number(membre.montant), libres: MOIS.filter((m) => !payes.has(m)) };
    })
    .filter(({ libres }) => libres.length);
  // Whole months covered by the screenshot's amount, at least one: 4000 / 1000 gives 4, 4000 /
  // 3000 gives 1, and 4000 / 5000 gives 0, raised to 1.
  const nbMois = (mensuel: number) => Math.max(1, Math.floor(MONTANT_CAPTURE / mensuel));
  // Looks first for a payer whose payment can equal the amount on the screenshot: at 2000 a month,
  // two unpaid months are needed. A monthly amount of zero fails the test, since the remainder is
  // NaN. Failing a match, the first payer is taken.
  const avecPreuve =
    payeurs.find(
      ({ mensuel, libres }) =>
        MONTANT_CAPTURE % mensuel === 0 && libres.length >= MONTANT_CAPTURE / mensuel,
    ) ?? payeurs[0];
  // Compared by object identity, so the second payment comes from someone else; with a single
  // payer there is none.
  const sansPreuve = payeurs.find((payeur) => payeur !== avecPreuve);

  // Returns the new payment's id, or an empty string when there is no payer, which the end of the
  // function relies on.
  const poser = (payeur: typeof avecPreuve, nb: number, fournisseur: string, heures: number) => {
    if (!payeur) return '';
    const { membre, mensuel, libres } = payeur;
    // May hold fewer than `nb` months if fewer are unpaid. The amount is therefore computed from
    // the months actually taken.
    const objet = { type: 'cotisation', annee, mois: libres.slice(0, nb) };
    const ms = g.aujourdhui.getTime() - heures * 3_600_000;
    // Only a payment by Wave link carries `preuve`, timed two minutes after the payment was
    // created.
    return g.poser('paiements', g.id(), {
      ...objet,
      groupeId,
      membreId: membre.id,
      membreNom: nomComplet(membre),
      statut: 'en_attente',
      fournisseur,
      moyen: fournisseur,
      compte: 'wave1',
      creeLe: { __ts: ms },
      montant: mensuel * objet.mois.length,
      libelle: libellePaiement(objet),
      ...(fournisseur === MOYEN_WAVE_LIEN && { preuve: { le: ms + 120_000 } }),
    });
  };
  const prouve = poser(avecPreuve, nbMois(avecPreuve?.mensuel ?? 1), MOYEN_WAVE_LIEN, 20);
  poser(sansPreuve, 1, MOYEN_OM_LIEN, 3);
  if (!prouve) return;
  const image = readFileSync(new URL('./preuve-wave.webp', import.meta.url)).toString('base64');
  // The image is kept apart from the payment but under the same id, which is how the two are
  // joined.
  g.poser('preuvesPaiement', prouve, { data: `data:image/webp;base64,${image}` });
}
