import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { essayerNatif } from '@commun/donnees/pont-natif';
import { ecrireNombre, lireNombre } from '@commun/donnees/stockage';
import { filter, firstValueFrom } from 'rxjs';
import { attendre } from '../partage/attendre';
import { DE_NEUF } from './ouvrir-de-neuf';

const PAGE = '/partage-preuve';
const CLE_VU = 'wonsara_partage_vu';
const CLE_SANS_SESSION = 'wonsara_partage_vu_sans';
const PAUSE_MS = 400;
/** Restée ce temps sur sa page, l'image est tenue pour vue. */
const VUE_MS = 4_000;
const ESSAIS_MAX = 3;

/** Mène à la page des preuves de paiement quand une image a été partagée vers l'application native. */
@Injectable({ providedIn: 'root' })
export class ImagePartagee {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);

  // Chaque image a un numéro ; la dernière traitée, et la dernière montrée sans session.
  private partageVu = lireNombre(CLE_VU);
  private partageSansSession = lireNombre(CLE_SANS_SESSION);
  private readonly partageEssais = new Map<number, number>();

  async verifierPartage(): Promise<void> {
    const etat = await essayerNatif((g) => g.PartageCapture?.etat?.());
    const numero = Number(etat?.le) || 1;
    if (!etat?.present || numero === this.partageVu) return;
    const connecte = this.k.connecte();
    if (!connecte && numero === this.partageSansSession) return;

    if (!this.routeur.navigated) await this.premiereNavigation();
    await attendre(PAUSE_MS);
    // La page ouverte montre peut-être encore l'image d'avant.
    const nouvelle = !this.partageEssais.has(numero);
    if (nouvelle || !this.surSaPage()) {
      await this.routeur.navigateByUrl(PAGE, DE_NEUF).catch(() => false);
    }

    if (!connecte) {
      this.partageSansSession = numero;
      ecrireNombre(CLE_SANS_SESSION, numero);
      return;
    }
    if (!this.surSaPage()) return;
    const essais = (this.partageEssais.get(numero) ?? 0) + 1;
    this.partageEssais.set(numero, essais);
    if (essais < ESSAIS_MAX) {
      await attendre(VUE_MS);
      if (!this.surSaPage() || !this.k.connecte()) return;
    }
    this.partageVu = numero;
    ecrireNombre(CLE_VU, numero);
  }

  private surSaPage(): boolean {
    return this.routeur.url.startsWith(PAGE);
  }

  private premiereNavigation(): Promise<unknown> {
    const finies = this.routeur.events.pipe(filter((e) => e instanceof NavigationEnd));
    return firstValueFrom(finies, { defaultValue: null });
  }
}
