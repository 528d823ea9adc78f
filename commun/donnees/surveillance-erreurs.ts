import { DestroyRef, Injectable, Injector, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import {
  ECHEC_CHARGEMENT,
  FICHIER_NON_CHARGE,
  SIGNE_DE_VIE_MS,
  type SigneDeVie,
  TYPES_ERREUR_APP,
  type TypeErreurApp,
  lirePlantage,
} from '@commun/regles/application/erreurs-app';
import { ClientDonnees } from './client-donnees';
import type { ErreurNotee } from './envoi-erreurs';
import { codeAttendu } from './erreurs-attendues';
import { estNatif } from './pont-natif';
import { reserverSecours, voileAttente } from './rechargement';
import { estInstallee } from './sessions-appareil';
import { ecrireJson, estRechargementVoulu, rechargementVoulu } from './stockage';

const CLE_VIE = 'wonsara_vivant';
const MAX_PAR_PAGE = 15;
const MAX_PAR_ENVOI = 10;
const MEME_ERREUR_MS = 60_000;
const DELAI_ENVOI_MS = 2_000;
const PRECHARGE_MS = 8_000;
/** Autant de rapports en si peu de temps : la page tourne à vide. */
const BOUCLE = { nombre: 5, ms: 10_000 };
const VOILE_MS = 600;

const CODE_DE_L_APP = /\b(main|chunk)-[\w-]+\.m?js/;
const FEUILLE_GLOBALE = /\/styles-[A-Za-z0-9]+\.css/;

/**
 * Signale les échecs imprévus de l'application, et recharge la page une fois quand elle ne s'en
 * sort plus. Elle ne lève jamais : un signalement ne doit pas ajouter une panne.
 */
@Injectable({ providedIn: 'root' })
export class SurveillanceErreurs {
  // Le client et le routeur se demandent au moment de servir : eux aussi peuvent tomber en panne.
  private readonly injecteur = inject(Injector);
  private readonly fin = new AbortController();
  private debut = 0;
  private nombre = 0;
  private readonly dernieres = new Map<string, number>();
  private recentes: number[] = [];
  private file: ErreurNotee[] = [];
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => {
      this.fin.abort();
      clearTimeout(this.minuteur);
    });
  }

  demarrer(): void {
    if (this.debut || typeof window === 'undefined') return;
    this.signalerPlantage();
    this.debut = Date.now();
    this.tenirLeSigneDeVie();
    const { signal } = this.fin;
    // En capture : le chargement manqué d'un élément ne remonte pas.
    window.addEventListener('error', (e) => this.surErreur(e), { capture: true, signal });
    window.addEventListener('unhandledrejection', (e) => this.surRejet(e.reason), { signal });
    const precharge = setTimeout(() => void chargerEnvoi().catch(() => undefined), PRECHARGE_MS);
    signal.addEventListener('abort', () => clearTimeout(precharge));
  }

  signaler(type: TypeErreurApp, message: string, pile = '', page = pageCourante()): void {
    try {
      if (this.nombre >= MAX_PAR_PAGE) return;
      const texte = message.slice(0, 1_000);
      const cle = `${type}|${texte.slice(0, 200)}`;
      const maintenant = Date.now();
      if (maintenant - (this.dernieres.get(cle) ?? -Infinity) < MEME_ERREUR_MS) return;
      this.dernieres.set(cle, maintenant);
      this.nombre++;
      this.file.push({
        type,
        message: texte,
        pile: pile.slice(0, 4_000),
        page: page.slice(0, 300),
      });
      if (!envoi) void chargerEnvoi().catch(() => undefined);
      this.minuteur ??= setTimeout(() => void this.vider(), DELAI_ENVOI_MS);
      this.surveillerPlantage(type, texte);
    } catch {
      // Signaler n'est jamais plus important que ce que la page fait.
    }
  }

  // --- Signe de vie : s'il reste au démarrage, la page d'avant est morte à l'écran ---

  private signalerPlantage(): void {
    const { plantage, detail, page } = lireSigneLaisse();
    if (plantage) this.signaler('plantage', TYPES_ERREUR_APP.plantage.d, detail, page);
  }

  private tenirLeSigneDeVie(): void {
    const { signal } = this.fin;
    const visible = () => document.visibilityState === 'visible';
    const ecrire = () => {
      if (!visible() || estRechargementVoulu()) return;
      const noeuds = document.getElementsByTagName('*').length;
      const signe: SigneDeVie = { page: pageCourante(), debut: this.debut, vu: Date.now(), noeuds };
      ecrireJson(CLE_VIE, signe, 'session');
    };
    const partir = () => {
      ecrireJson(CLE_VIE, null, 'session');
      void this.vider();
    };
    ecrire();
    const battement = setInterval(ecrire, SIGNE_DE_VIE_MS);
    const navigation = this.injecteur
      .get(Router)
      .events.subscribe((e) => e instanceof NavigationEnd && ecrire());
    document.addEventListener('visibilitychange', () => (visible() ? ecrire() : partir()), {
      signal,
    });
    window.addEventListener('pageshow', ecrire, { signal });
    window.addEventListener('pagehide', partir, { signal });
    signal.addEventListener('abort', () => {
      clearInterval(battement);
      navigation.unsubscribe();
    });
  }

  // --- Ce que la page laisse échapper ---

  private surErreur(e: Event): void {
    const element = e.target;
    if (element instanceof HTMLScriptElement || element instanceof HTMLLinkElement) {
      const adresse = element instanceof HTMLScriptElement ? element.src : element.href;
      // Le script de démarrage redemande une fois la feuille globale ; seul ce second échec compte.
      if (FEUILLE_GLOBALE.test(adresse) && !element.hasAttribute('data-reessai')) return;
      this.signaler('chargement', FICHIER_NON_CHARGE + adresse);
      return;
    }
    if (!(e instanceof ErrorEvent) || !e.message || codeAttendu(e.error)) return;
    this.signaler('erreur', e.message, pileDe(e.error) || `${e.filename}:${e.lineno}:${e.colno}`);
  }

  private surRejet(raison: unknown): void {
    if (codeAttendu(raison)) return;
    const message = (raison as { message?: unknown } | null | undefined)?.message;
    const texte = String(message || raison);
    const type = ECHEC_CHARGEMENT.test(texte) ? 'chargement' : 'promesse';
    this.signaler(type, texte, pileDe(raison));
  }

  // --- Secours et envoi ---

  private surveillerPlantage(type: TypeErreurApp, message: string): void {
    if (type === 'plantage' || /ResizeObserver/i.test(message)) return;
    const maintenant = Date.now();
    this.recentes = this.recentes.filter((t) => maintenant - t < BOUCLE.ms).concat(maintenant);
    const codeAbsent = type === 'chargement' && CODE_DE_L_APP.test(message);
    if (!codeAbsent && this.recentes.length < BOUCLE.nombre) return;
    // Sans réseau, recharger perdrait aussi ce qui est encore à l'écran.
    const horsLigne = navigator.onLine === false || this.injecteur.get(ClientDonnees).horsLigne();
    if ((codeAbsent && horsLigne) || !reserverSecours(true)) return;
    void this.vider();
    rechargementVoulu();
    voileAttente();
    setTimeout(() => location.reload(), VOILE_MS);
  }

  private async vider(): Promise<void> {
    clearTimeout(this.minuteur);
    this.minuteur = undefined;
    const erreurs = this.file.splice(0, MAX_PAR_ENVOI);
    if (!erreurs.length) return;
    if (this.file.length) this.minuteur = setTimeout(() => void this.vider(), DELAI_ENVOI_MS);
    try {
      const k = this.injecteur.get(ClientDonnees);
      const contexte = {
        base: k.base,
        jeton: k.session()?.jeton ?? null,
        natif: estNatif(),
        installee: estInstallee(),
        version: versionChargee(),
      };
      // Déjà chargé, il part dans l'instant : une page qui s'en va n'exécute plus ce qui attend.
      const { envoyer } = envoi ?? (await chargerEnvoi());
      await envoyer(erreurs, contexte);
    } catch {
      // Une erreur qui ne part pas est perdue : la page continue.
    }
  }
}

let envoi: typeof import('./envoi-erreurs') | undefined;
const chargerEnvoi = async () => (envoi = await import('./envoi-erreurs'));

const pileDe = (erreur: unknown): string => {
  const pile = (erreur as { stack?: unknown } | null | undefined)?.stack;
  return typeof pile === 'string' ? pile : '';
};

/** Le chemin montré, sans les longs ids. */
function pageCourante(): string {
  const parties = location.pathname.split('/');
  return parties
    .map((partie) => (partie.length >= 16 ? ':id' : partie))
    .join('/')
    .slice(0, 120);
}

function lireSigneLaisse(): { plantage: boolean; detail: string; page: string } {
  let texte: string | null = null;
  let signe: SigneDeVie = {};
  try {
    texte = sessionStorage.getItem(CLE_VIE);
    signe = (JSON.parse(texte ?? '{}') as SigneDeVie | null) ?? {};
  } catch {
    // Un signe illisible est quand même un signe.
  }
  return { ...lirePlantage(texte ? signe : null, Date.now()), page: signe.page ?? '/' };
}

/** Le nom du script principal change à chaque version. */
function versionChargee(): string {
  const scripts = Array.from(document.scripts, (s) => /\b(main-[A-Za-z0-9]+)\.m?js/.exec(s.src));
  return scripts.find(Boolean)?.[1] ?? 'dev';
}
