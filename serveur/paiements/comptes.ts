// Les comptes où arrive l'argent des membres. Leurs numéros ne quittent le serveur que vers celui qui
// paie et vers les administrateurs : le groupe, lui, n'en garde que les liens.
import type { CompteOm, CompteWave } from '../../commun/regles/argent/actions.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { MOYEN_WAVE_LIEN } from '../../commun/regles/argent/moyens-paiement.ts';
import type { Groupe } from '../../commun/regles/enregistrements.ts';
import type { Magasin } from '../magasin.ts';

/** Une fiche par groupe, à son id. Aucun droit n'ouvre cette collection. */
export const COMPTES = 'comptesEncaissement';

export interface ComptesEncaissement {
  waves: (CompteWave & { id: string })[];
  om: CompteOm | null;
  /** Les clés de ses comptes marchands, chiffrées : `cles.ts` seul les ouvre. */
  paytech?: string;
  paypal?: string;
}

export function comptesDe(magasin: Magasin, groupe: Groupe): ComptesEncaissement {
  const gardes = magasin.champs(COMPTES, groupe.id) as Partial<ComptesEncaissement> | null;
  if (gardes) return { ...gardes, waves: gardes.waves ?? [], om: gardes.om ?? null };
  // Un groupe d'avant cette fiche n'a que ses liens.
  const { waves, wave } = groupe.paiementEnLigne ?? {};
  const liens = waves?.length ? waves : wave ? [wave] : [];
  return {
    om: null,
    waves: liens.map(({ lien = '', ...reste }, i) => ({
      id: `wave${i}`,
      lien,
      numero: '',
      titulaire: '',
      plafond: 0,
      actif: !('actif' in reste) || reste.actif !== false,
    })),
  };
}

/** Ce que chaque compte Wave a reçu ce mois-ci, par id de compte. */
export function recusDuMois(
  magasin: Magasin,
  groupeId: string,
  maintenant: number,
): Record<string, number> {
  const date = new Date(maintenant);
  const depuis = new Date(date.getFullYear(), date.getMonth(), 1).getTime();
  const recus = magasin
    .chercher({
      collection: 'paiements',
      filtres: [
        ['groupeId', '==', groupeId],
        ['fournisseur', '==', MOYEN_WAVE_LIEN],
        ['statut', '==', 'paye'],
        ['verification.leMs', '>=', depuis],
      ],
    })
    .map(({ data }) => data as { compte?: string; montant?: number });
  return Object.fromEntries(
    [...Map.groupBy(recus, ({ compte = '' }) => compte)].map(([id, siens]) => [
      id,
      sommeMontants(siens),
    ]),
  );
}

/**
 * Le compte principal, ou le premier de secours qui n'a pas atteint son plafond du mois. Celui qu'un
 * membre a déjà reçu, `connu`, reste le sien tant qu'il est ouvert.
 */
export function compteWaveOuvert(
  magasin: Magasin,
  groupe: Groupe,
  maintenant: number,
  connu?: string,
): ComptesEncaissement['waves'][number] | undefined {
  const actifs = comptesDe(magasin, groupe).waves.filter((c) => c.lien && c.actif !== false);
  const sien = connu && actifs.find(({ id }) => id === connu);
  if (sien) return sien;
  const recus = recusDuMois(magasin, groupe.id, maintenant);
  return actifs.find((c) => !c.plafond || (recus[c.id] ?? 0) < c.plafond) ?? actifs[0];
}
