import { adhesion } from './adhesion.ts';
import { carteVisite } from './carte-visite.ts';
import { codeVerrou } from './code-verrou.ts';
import { compteSuppression } from './compte-suppression.ts';
import { compte } from './compte.ts';
import { coordonnees } from './coordonnees.ts';
import { erreursApp } from './erreurs-app.ts';
import { espace } from './espace.ts';
import type { Methodes } from '../fonction.ts';
import { gestion } from './gestion.ts';
import { groupeSecrets } from './groupe-secrets.ts';
import { groupeSuppression } from './groupe-suppression.ts';
import { inscription } from './inscription.ts';
import { lieu } from './lieu.ts';
import { logoGroupe } from './logo-groupe.ts';
import { manifest } from './manifest.ts';
import { mdpOublie } from './mdp-oublie.ts';
import { notifierRappel } from './notifier-rappel.ts';
import { paiement } from './paiement.ts';
import { paiementGroupe } from './paiement-groupe.ts';
import { pret } from './pret.ts';
import { recu } from './recu.ts';
import { tontine } from './tontine.ts';
import { tuvoIa } from './tuvo-ia.ts';
import { whatsapp } from './whatsapp.ts';

/** Les fonctions serveur, sous le nom que l'application appelle. */
export const FONCTIONS: Readonly<Record<string, Methodes>> = {
  adhesion,
  'carte-visite': carteVisite,
  'code-verrou': codeVerrou,
  compte,
  'compte-suppression': compteSuppression,
  coordonnees,
  'erreurs-app': erreursApp,
  espace,
  gestion,
  'groupe-secrets': groupeSecrets,
  'groupe-suppression': groupeSuppression,
  inscription,
  lieu,
  'logo-groupe': logoGroupe,
  manifest,
  'mdp-oublie': mdpOublie,
  'notifier-rappel': notifierRappel,
  paiement,
  'paiement-groupe': paiementGroupe,
  pret,
  recu,
  tontine,
  'tuvo-ia': tuvoIa,
  whatsapp,
};
