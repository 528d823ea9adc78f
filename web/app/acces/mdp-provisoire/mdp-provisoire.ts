import { Component, ElementRef, computed, effect, inject, signal, viewChild } from '@angular/core';
import { Router } from '@angular/router';
import { ClientDonnees, type Profil } from '@commun/donnees/client-donnees';
import { mdpRefuse } from '@commun/donnees/erreur-api';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { Icone } from '@commun/kit/icone';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { identifiantConnexion } from '@commun/regles/personnes/identite';
import { erreurMotDePasse } from '@commun/regles/acces/mot-de-passe';
import { Valeur } from '@commun/kit/directives/valeur';
import { Acces } from '../../partage/acces';
import { EnVue } from '../../partage/en-vue';
import { HaloOr } from '../../plateforme/halo';
import { Plateforme } from '../../plateforme/plateforme';
import { AccesCadre } from '../cadre-acces';
import { FocusArrivee } from '../focus-arrivee';

const AVANT_FOCUS_MS = 120;

/** Remplacer le mot de passe donné par un responsable, avant d'entrer dans son espace. */
@Component({
  selector: 'w-mdp-provisoire',
  imports: [ChampMdp, AccesCadre, EnVue, HaloOr, Icone, Valeur, VoirMdp],
  templateUrl: './mdp-provisoire.html',
})
export class MdpProvisoire {
  private readonly k = inject(ClientDonnees);
  private readonly acces = inject(Acces);
  private readonly routeur = inject(Router);
  private readonly plateforme = inject(Plateforme);

  /** Le mot de passe tapé à la connexion, s'il est encore en mémoire : il ne se redemande pas. */
  private readonly mdpConnexion = signal(this.acces.mdpConnexion());
  protected readonly demanderActuel = computed(() => !this.mdpConnexion());
  private readonly profil = signal<Profil>({});
  protected readonly prenom = computed(() => this.profil().prenom ?? '');
  protected readonly identifiant = computed(() => identifiantConnexion(this.profil()));

  protected readonly actuel = signal('');
  protected readonly nouv = signal('');
  protected readonly conf = signal('');
  protected readonly envoi = signal(false);
  protected readonly erreur = signal('');

  private readonly champActuel = viewChild<ElementRef<HTMLInputElement>>('champActuel');

  constructor() {
    void this.lireProfil();
    // Nommé entre-temps, il n'a plus de session ici : la connexion dit pourquoi, et par où entrer.
    effect(() => {
      if (!this.k.session()) void this.routeur.navigateByUrl('/connexion');
    });
    new FocusArrivee().viser(this.demanderActuel() ? 'moActuel' : 'moNouv', AVANT_FOCUS_MS);
  }

  private async lireProfil(): Promise<void> {
    try {
      const { uid, profil } = await this.k.moi();
      this.profil.set({ ...profil, id: uid });
    } catch {
      // Sans profil, la page ne dit pas le prénom ; le serveur fera le contrôle entier.
    }
  }

  protected async enregistrer(): Promise<void> {
    const session = this.k.session();
    if (!session || this.envoi()) return;
    const actuel = this.mdpConnexion() ?? this.actuel();
    const nouveau = this.nouv();
    const manque = this.verifier(actuel, nouveau);
    this.erreur.set(manque);
    if (manque) return;
    this.envoi.set(true);
    try {
      await this.k.changerMonMdp(actuel, nouveau);
      // Le choix du code du verrou, qui suit souvent, se prouve avec le nouveau.
      this.acces.noterMdpConnexion(nouveau);
      this.acces.marquerChoisi(session.uid);
      for (const champ of [this.actuel, this.nouv, this.conf]) champ.set('');
      this.plateforme.succes('Mot de passe enregistré : vous seul le connaissez');
      await this.acces.entrer(session.role);
    } catch (cause) {
      this.refuser(cause);
    } finally {
      this.envoi.set(false);
    }
  }

  private verifier(actuel: string, nouveau: string): string {
    if (!actuel) {
      this.champActuel()?.nativeElement.focus();
      return 'Saisissez le mot de passe provisoire reçu';
    }
    const erreur = erreurMotDePasse(nouveau, {
      ...this.profil(),
      identifiant: this.identifiant(),
    });
    if (erreur) return erreur;
    if (this.conf() !== nouveau) return 'Les deux mots de passe ne sont pas identiques';
    return nouveau === actuel ? 'Choisissez un mot de passe différent du provisoire' : '';
  }

  private refuser(cause: unknown): void {
    if (mdpRefuse(cause)) {
      this.mdpConnexion.set(null);
      this.acces.oublierMdpConnexion();
      this.erreur.set('Mot de passe provisoire incorrect');
    } else {
      this.erreur.set(texteErreurAppel(cause));
    }
  }

  protected seDeconnecter(): void {
    this.acces.oublierMdpConnexion();
    // La session est déjà finie ici ; le serveur l'apprend pendant que la page change.
    void this.k.deconnexion();
  }
}
