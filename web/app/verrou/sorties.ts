import { Injectable, afterRenderEffect, effect, inject, signal, untracked } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { CLES_VERROU } from '@commun/regles/acces/verrou';
import { dansUnEspace } from '../partage/chemins';
import { Activite } from './activite';
import { EtatVerrou } from './etat-verrou';
import { MemoireVerrou, marquer } from './memoire-verrou';
import { cacherPage, montrerPage } from './page-cachee';

const PASSAGE_MAX_MS = 6_000;

/** Ce qui referme l'écran de verrou : il s'ouvre, ou la personne passe par son mot de passe. */
@Injectable({ providedIn: 'root' })
export class SortiesVerrou {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);
  private readonly etat = inject(EtatVerrou);
  private readonly memoire = inject(MemoireVerrou);
  private readonly activite = inject(Activite);

  /** La session est finie et la page publique n'est pas encore là : l'espace ne se montre plus. */
  private readonly _passage = signal(false);
  readonly passage = this._passage.asReadonly();
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    // L'écran de verrou une fois retiré : ce qu'il recouvrait peut de nouveau prendre le focus.
    afterRenderEffect(() => (this.etat.ecran() || this.passage() ? cacherPage() : montrerPage()));
    effect(() => {
      const connecte = this.k.connecte();
      untracked(() => this.suivreSession(connecte));
    });
    this.routeur.events.subscribe((e) => {
      if (e instanceof NavigationEnd) this.arriver();
    });
  }

  ouvert(): void {
    this.etat.ecran.set(null);
    this.etat.aide.set('');
    marquer(CLES_VERROU.verrouille, false, 'session');
    this.activite.noter(true);
  }

  /** La sortie par le mot de passe ; cet appareil devra recréer sa clé. */
  async parMdp(raison: string | null = null): Promise<void> {
    const uid = this.etat.ecran()?.uid;
    if (uid) this.memoire.ecrireBio(uid, null);
    const partie = this.quitter(raison);
    marquer(CLES_VERROU.verrouille, false, 'session');
    this.etat.ecran.set(null);
    await partie;
  }

  /** Ferme la session et va à la page de connexion, qui en dit la raison. */
  async quitter(raison: string | null = null): Promise<void> {
    this.commencerPassage();
    // La session finit ici tout de suite : la page n'attend pas un serveur qui tarde à l'apprendre.
    const fin = this.k.deconnexion(raison);
    await this.routeur.navigateByUrl('/connexion');
    this.arriver();
    await fin;
  }

  private suivreSession(connecte: boolean): void {
    if (connecte) {
      marquer(CLES_VERROU.onglet, true, 'session');
      return;
    }
    if (dansUnEspace(this.routeur.url)) this.commencerPassage();
    this.etat.toutFermer();
    marquer(CLES_VERROU.verrouille, false, 'session');
  }

  private commencerPassage(): void {
    cacherPage();
    this._passage.set(true);
    clearTimeout(this.minuteur);
    this.minuteur = setTimeout(() => this.finirPassage(), PASSAGE_MAX_MS);
  }

  private arriver(): void {
    if (!this.passage() || dansUnEspace(this.routeur.url)) return;
    requestAnimationFrame(() => this.finirPassage());
  }

  private finirPassage(): void {
    clearTimeout(this.minuteur);
    this._passage.set(false);
    if (!this.etat.ecran()) montrerPage();
  }
}
