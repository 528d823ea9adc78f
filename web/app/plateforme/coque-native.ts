/*
 * Ties the router and the page to the phone's native shell, through plugins that may be absent.
 * demarrerNatif sets everything going: system bars, launch screen, navigation, then the shell's
 * own events. Those events end in retour, ouvrirLien or a check for a shared image, and their
 * listeners are released through the DestroyRef.
 */
import { Location } from '@angular/common';
import { DestroyRef, Injectable, Injector, afterNextRender, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { NavigationEnd, Router } from '@angular/router';
import {
  type PoigneeNative,
  essayerNatif,
  greffons,
  retirerEcoute,
} from '@commun/donnees/pont-natif';
import { AvisCourant } from '@commun/kit/avis';
import { ADRESSE_PRODUIT } from '@commun/regles/produit';
import { dansUnEspace, lireAdresse, surCheminRacine } from '../partage/chemins';
import { BarresSysteme } from './barres-systeme';
import { ImagePartagee } from './image-partagee';
import { DE_NEUF } from './ouvrir-de-neuf';
import { DELAI_QUITTER_MS, TEXTE_QUITTER, fermerOuvert } from './retour';

const LIEN_REPETE_MS = 5_000;
const LANCEMENT_MS = 250;
const FONDU_LANCEMENT_MS = 200;
const PREMIER_REGARD_MS = 1_500;
/** Ce que le site sert lui-même, hors de l'application. */
const HORS_APPLICATION = ['api', '.netlify', 'gestion'];

/** L'application dans sa coque native : lancement, barres du téléphone, bouton retour, liens ouverts. */
@Injectable({ providedIn: 'root' })
export class CoqueNative {
  private readonly routeur = inject(Router);
  private readonly histoire = inject(Location);
  private readonly avis = inject(AvisCourant);
  private readonly image = inject(ImagePartagee);
  private readonly injecteur = inject(Injector);
  private readonly fin = inject(DestroyRef);

  /**
   * Zero makes the first press at the root far too old to count as a second one.
   */
  private dernierRetour = 0;
  private dernierLien = { url: '', le: 0 };

  demarrerNatif(): void {
    const barres = new BarresSysteme();
    this.fin.onDestroy(() => barres.arreter());
    // afterNextRender needs an injection context, which an ordinary method call does not provide,
    // hence the explicit injector.
    afterNextRender(
      () => {
        setTimeout(() => void cacherLancement(), LANCEMENT_MS);
        barres.suivre();
      },
      { injector: this.injecteur },
    );
    const partage = !!greffons().Application && !!greffons().PartageCapture;
    this.routeur.events.pipe(takeUntilDestroyed(this.fin)).subscribe((e) => {
      if (!(e instanceof NavigationEnd)) return;
      barres.planifier();
      if (partage && dansUnEspace(e.urlAfterRedirects)) void this.image.verifierPartage();
    });
    this.brancherApplication();
    if (partage) this.brancherPartage();
  }

  /** Le bouton retour du téléphone ; `peutReculer` : la page a un historique. */
  retour(peutReculer: boolean): void {
    // One press does one thing: close what is open, else go back, else, at a root path, ask for a
    // second press.
    if (fermerOuvert()) return;
    if (!surCheminRacine(this.routeur.url)) {
      if (peutReculer) this.histoire.back();
      else void this.routeur.navigateByUrl('/');
      return;
    }
    const maintenant = Date.now();
    if (maintenant - this.dernierRetour < DELAI_QUITTER_MS) {
      void essayerNatif((g) => g.Application?.quitter?.());
      return;
    }
    this.dernierRetour = maintenant;
    // The notice is given the same delay as the window in which a second press quits.
    this.avis.montrer(TEXTE_QUITTER, DELAI_QUITTER_MS);
  }

  /** Un lien de l'application, que le téléphone lui confie. */
  ouvrirLien(url: string): void {
    const lien = lireAdresse(url);
    // An unreadable address fails here too, as its protocol is undefined. The host must match
    // exactly, so a subdomain is refused.
    if (lien?.protocol !== 'https:' || lien.hostname !== new URL(ADRESSE_PRODUIT).hostname) return;
    // Le lien de lancement arrive souvent deux fois.
    const maintenant = Date.now();
    // A repeat does not renew the delay: after a link accepted at 0 s, the same one is ignored at
    // 3 s and opened at 6 s.
    if (url === this.dernierLien.url && maintenant - this.dernierLien.le < LIEN_REPETE_MS) return;
    this.dernierLien = { url, le: maintenant };
    // The first segment is compared whole: /api/x splits into '', 'api', 'x' and is left alone,
    // while /apis would go through.
    if (HORS_APPLICATION.includes(lien.pathname.split('/')[1] ?? '')) return;
    const chemin = (lien.pathname || '/') + lien.search + lien.hash;
    // Sans requête, la page ouverte n'a rien à y lire : elle reste comme elle est.
    void this.routeur.navigateByUrl(chemin, lien.search ? DE_NEUF : undefined);
  }

  private brancherApplication(): void {
    // Without an explicit canGoBack, the page is taken to have no history and retour goes to the
    // home address.
    this.liberer(
      essayerNatif((g) =>
        g.Application?.ecouter?.('backButton', (e) => this.retour(e?.canGoBack === true)),
      ),
    );
    this.liberer(
      essayerNatif((g) =>
        g.Application?.ecouter?.('appUrlOpen', (e) => e?.url && this.ouvrirLien(e.url)),
      ),
    );
    // The launch link takes the same path as appUrlOpen, so the repeat filter sees both
    // deliveries.
    void essayerNatif((g) => g.Application?.lienDeLancement?.()).then((lien) => {
      if (lien?.url) this.ouvrirLien(lien.url);
    });
  }

  private brancherPartage(): void {
    const premier = setTimeout(() => void this.image.verifierPartage(), PREMIER_REGARD_MS);
    this.fin.onDestroy(() => clearTimeout(premier));
    this.liberer(
      essayerNatif((g) =>
        g.Application?.ecouter?.('appStateChange', (e) => {
          // The event also fires when the app leaves the foreground; the check is made on the way
          // back.
          if (e?.isActive) void this.image.verifierPartage();
        }),
      ),
    );
  }

  /** L'écoute se retire avec l'application. */
  private liberer(ecoute: Promise<PoigneeNative>): void {
    // The promise itself is handed over, as the listener may still be registering when the service
    // is destroyed.
    this.fin.onDestroy(() => void retirerEcoute(ecoute));
  }
}

function cacherLancement(): Promise<unknown> {
  return essayerNatif((g) => g.EcranLancement?.cacher?.({ fadeOutDuration: FONDU_LANCEMENT_MS }));
}
