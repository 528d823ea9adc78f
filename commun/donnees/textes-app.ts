import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { type Surcharges, type Variables, texteApp } from '@commun/regles/application/textes-app';
import { ClientDonnees } from './client-donnees';
import type { DocSuivi } from './ecoutes';
import { ReglagesPublics } from './reglages-publics';
import { ecrireJson, lireJson } from './stockage';

const CLE_COPIE = 'wonsara_textes_app';

const enSurcharges = (valeur: unknown): Surcharges =>
  valeur && typeof valeur === 'object' && !Array.isArray(valeur) ? (valeur as Surcharges) : {};

/** Les textes de l'application, avec ce que le serveur y a changé. */
@Injectable({ providedIn: 'root' })
export class TextesApp {
  private readonly k = inject(ClientDonnees);
  private readonly publics = signal(enSurcharges(lireJson(CLE_COPIE)));
  private readonly suivi = signal<DocSuivi<{ textes?: unknown }> | null>(null);

  /** Les textes du serveur en vigueur, par clé. */
  readonly textes = computed<Surcharges>(() => {
    const reglage = this.suivi()?.();
    return reglage ? enSurcharges(reglage.textes) : this.publics();
  });

  constructor() {
    void this.charger();
    this.suivreLeCompte();
    this.suivreLaVersion();
    // Le prochain démarrage montrera tout de suite les textes d'aujourd'hui.
    effect(() => ecrireJson(CLE_COPIE, this.textes()));
  }

  /** Le texte d'une clé « rubrique.texte » ; il suit les changements là où il est lu. */
  t(cle: string, vars?: Variables | null): string {
    return texteApp(cle, this.textes(), vars);
  }

  async charger(): Promise<void> {
    try {
      const { textes } = await this.k.appel('GET', '/api/public/textes-app');
      this.publics.set(enSurcharges(textes));
    } catch {
      // Les textes déjà connus restent.
    }
  }

  private suivreLeCompte(): void {
    const uid = computed(() => this.k.session()?.uid);
    effect((nettoyer) => {
      if (!uid()) return;
      const ecoute = untracked(() => this.k.ecouterDoc('parametres', 'textesApp'));
      this.suivi.set(ecoute.doc);
      nettoyer(() => {
        ecoute.arreter();
        this.suivi.set(null);
      });
    });
  }

  private suivreLaVersion(): void {
    const publics = inject(ReglagesPublics);
    let connue: string | number | undefined;
    effect(() => {
      const version = publics.reglages()?.textesApp;
      if (version === undefined || version === null || version === connue) return;
      if (connue !== undefined) void this.charger();
      connue = version;
    });
  }
}
