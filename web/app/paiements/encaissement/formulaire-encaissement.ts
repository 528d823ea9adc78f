import type { Envoi, Retour } from '@commun/regles/actions';
import type { CompteOm, CompteWave } from '@commun/regles/argent/actions';
import { lireMontant } from '@commun/regles/argent/montants';
import { MOYENS_PAIEMENT } from '@commun/regles/argent/moyens-paiement';
import { adresseSure } from '@commun/regles/application/adresse-sure';
import type { PaiementEnLigne } from '@commun/regles/enregistrements';

export type EtatEncaissement = Retour<'groupe-secrets', 'lire'>;
export type ComptesEncaissement = Omit<Envoi<'groupe-secrets', 'enregistrer'>, 'groupeId' | 'mdp'>;

/** Un compte Wave, et ce qu'il a reçu ce mois-ci. */
export type CompteWaveSaisi = CompteWave & { recu: number };

/** Ce que l'administrateur a sous les yeux ; une clé n'y est que le temps d'arriver au serveur. */
export interface FormulaireEncaissement {
  ptCle: string;
  ptSecret: string;
  ptEnv: 'test' | 'prod';
  ppId: string;
  ppSecret: string;
  ppEnv: 'sandbox' | 'live';
  ppWebhook: string;
  /** Les moyens des comptes marchands : `wave`, `om`, `carte`, `paypal`. */
  moyens: readonly string[];
  /** « Je cotise » est proposé aux membres. */
  actif: boolean;
  /** Le compte principal, puis ceux de secours. */
  waves: readonly CompteWaveSaisi[];
  vir: Required<NonNullable<PaiementEnLigne['virement']>>;
  om: CompteOm;
}

export const MAX_WAVES = 3;
export const MOYENS_PAYTECH: readonly string[] = ['wave', 'om', 'carte'];

export const waveVide = (): CompteWaveSaisi => ({
  lien: '',
  numero: '',
  titulaire: '',
  plafond: 0,
  actif: true,
  recu: 0,
});

const SANS_CLES = { ptCle: '', ptSecret: '', ppId: '', ppSecret: '', ppWebhook: '' };

export const FORMULAIRE_VIDE: FormulaireEncaissement = {
  ...SANS_CLES,
  ptEnv: 'test',
  ppEnv: 'sandbox',
  moyens: [],
  actif: true,
  waves: [waveVide()],
  vir: { actif: false, banque: '', titulaire: '', rib: '' },
  om: { actif: false, numero: '', titulaire: '', lien: '' },
};

export function formulaireDe(etat: EtatEncaissement): FormulaireEncaissement {
  const { actif, moyens = [], virement } = etat.paiementEnLigne ?? {};
  const waves = (etat.waves ?? []).map((w) => ({
    lien: w.lien ?? '',
    numero: w.numero ?? '',
    titulaire: w.titulaire ?? '',
    plafond: lireMontant(w.plafond),
    actif: w.actif !== false,
    recu: etat.wavesRecus?.[w.id] ?? 0,
  }));
  const { om } = etat;
  return {
    ...SANS_CLES,
    ptEnv: etat.paytech?.env === 'prod' ? 'prod' : 'test',
    ppEnv: etat.paypal?.env === 'live' ? 'live' : 'sandbox',
    moyens: MOYENS_PAIEMENT.filter((m) => moyens.includes(m)),
    actif: actif !== false,
    waves: waves.length ? waves : [waveVide()],
    vir: {
      actif: virement?.actif === true,
      banque: virement?.banque ?? '',
      titulaire: virement?.titulaire ?? '',
      rib: virement?.rib ?? '',
    },
    om: {
      actif: !!om && om.actif !== false,
      numero: om?.numero ?? '',
      titulaire: om?.titulaire ?? '',
      lien: om?.lien ?? '',
    },
  };
}

/** Ce qui part au serveur. Un compte marchand n'y est que si ses clés sont tapées, ou déjà gardées. */
export function comptesAEnregistrer(
  f: FormulaireEncaissement,
  etat: EtatEncaissement,
): ComptesEncaissement {
  const { om } = f;
  return {
    actif: f.actif,
    moyens: MOYENS_PAIEMENT.filter((m) => f.moyens.includes(m)),
    waves: f.waves.filter(({ lien }) => lien).map(({ recu: _, ...compte }) => compte),
    virement: f.vir,
    om: om.numero || om.lien ? om : null,
    ...((f.ptCle || f.ptSecret || etat.paytech?.configure) && {
      paytech: { apiKey: f.ptCle, apiSecret: f.ptSecret, env: f.ptEnv },
    }),
    ...((f.ppId || f.ppSecret || etat.paypal?.configure) && {
      paypal: { clientId: f.ppId, secret: f.ppSecret, env: f.ppEnv, webhookId: f.ppWebhook },
    }),
  };
}

/** Commencé, il ne part pas encore au serveur : sans son lien, personne ne peut y payer. */
export const waveSansLien = ({ lien, numero, titulaire, plafond }: CompteWaveSaisi): boolean =>
  !lien && !!(numero || titulaire || plafond);

export const WAVE_SANS_LIEN = 'Pas encore enregistré : ajoutez le lien Wave Business';

/** Le formulaire relu au serveur, avec les comptes commencés que `avant` avait encore. */
export function avecWavesSansLien(
  f: FormulaireEncaissement,
  avant: FormulaireEncaissement,
): FormulaireEncaissement {
  const commences = avant.waves.filter(waveSansLien);
  if (!commences.length) return f;
  const waves = [...f.waves.filter(({ lien }) => lien), ...commences];
  return { ...f, waves: waves.slice(0, MAX_WAVES) };
}

/** Le serveur a gardé ces clés : elles quittent l'écran, sauf celles tapées depuis. */
export function sansClesGardees(
  f: FormulaireEncaissement,
  envoye: FormulaireEncaissement,
  gardees: { paytech: boolean; paypal: boolean },
): FormulaireEncaissement {
  const reste = (nom: keyof typeof SANS_CLES, garde: boolean) =>
    garde && f[nom] === envoye[nom] ? '' : f[nom];
  return {
    ...f,
    ptCle: reste('ptCle', gardees.paytech),
    ptSecret: reste('ptSecret', gardees.paytech),
    ppId: reste('ppId', gardees.paypal),
    ppSecret: reste('ppSecret', gardees.paypal),
    ppWebhook: reste('ppWebhook', gardees.paypal),
  };
}

export const omPret = ({ numero }: CompteOm): boolean => numero.replace(/\D/g, '').length >= 7;

/** Le serveur refuserait ce lien : il s'ouvre sur le téléphone de celui qui paie. */
export const lienFaux = (lien: string): boolean => !!lien && !adresseSure(lien);
