import { Component, computed, inject, signal } from '@angular/core';
import { Confirmation, type DemandeConfirmation } from '@commun/kit/confirmation';
import { Fond } from '@commun/kit/fond';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import { iconeBio, nomBioTitre } from '@commun/regles/acces/ouvrir-verrou';
import { Biometrie } from './biometrie';
import { CodeCompte } from './code-compte';
import { bioDisponible } from './lecteur-appareil';
import { type EtatSecurite, Verrou } from './verrou';

const SANS_SECURITE =
  "Sans autre sécurité, l'app restera ouverte, même après 15 minutes sans activité.";

/** « Sécurité » : ce qui rouvre l'application, sur tous les appareils du compte. */
@Component({
  selector: 'w-securite-appareil',
  imports: [Confirmation, Fond, Icone, Modale],
  templateUrl: './securite-appareil.html',
  styleUrl: './securite-appareil.css',
})
export class SecuriteAppareil {
  protected readonly v = inject(Verrou);
  private readonly biometrie = inject(Biometrie);
  private readonly code = inject(CodeCompte);

  protected readonly icone = iconeBio(this.v.bio);
  protected readonly titreBio = nomBioTitre(this.v.bio);
  protected readonly bioOk = signal(false);
  protected readonly enCours = signal(false);
  protected readonly demande = signal<DemandeConfirmation | null>(null);

  private readonly version = signal(0);
  // Le stockage de l'appareil ne prévient pas : chaque action, ici ou ailleurs, le fait relire.
  protected readonly etat = computed(() => {
    this.version();
    this.v.choixCode();
    this.v.versionCompte();
    return this.v.etatSecurite();
  });

  constructor() {
    void bioDisponible().then((oui) => this.bioOk.set(oui));
  }

  protected fermer(): void {
    if (!this.demande() && !this.v.choixCode()) this.v.securite.set(false);
  }

  protected etatBio({ bio, bioCompte }: EtatSecurite): string {
    if (bio) return 'Activé sur tous vos appareils';
    if (bioCompte) {
      return this.bioOk()
        ? 'Activé sur votre compte · à activer ici'
        : 'Activé sur vos autres appareils · indisponible ici';
    }
    return this.bioOk() ? 'Pas activé' : 'Indisponible sur cet appareil';
  }

  protected activerBio(): Promise<void> {
    return this.occuper(() => this.biometrie.activerBio());
  }

  protected changerCode(): Promise<void> {
    return this.occuper(() => this.code.changerCode());
  }

  /** Un bouton vraiment éteint perdrait le focus, que le choix du code ne saurait plus lui rendre. */
  private async occuper(agir: () => Promise<unknown>): Promise<void> {
    if (this.enCours()) return;
    this.enCours.set(true);
    try {
      await agir();
    } finally {
      this.enCours.set(false);
      this.relire();
    }
  }

  protected desactiverBio(code: boolean): void {
    const suite = code ? "Votre code à 4 chiffres rouvrira l'app." : SANS_SECURITE;
    this.demande.set({
      titre: `Désactiver ${this.v.bio} ?`,
      texte: `La sécurité de l'appareil est désactivée sur tous vos appareils. ${suite}`,
      bouton: 'Désactiver',
      danger: true,
      ok: () => {
        this.biometrie.desactiverBio();
        this.relire();
        return Promise.resolve();
      },
    });
  }

  protected retirerCode(bio: boolean): void {
    const suite = bio
      ? `${this.titreBio} restera le seul moyen de rouvrir l'app sur cet appareil.`
      : SANS_SECURITE;
    this.demande.set({
      titre: 'Retirer le code à 4 chiffres ?',
      texte: `${suite} Le code est retiré de tous vos appareils.`,
      bouton: 'Retirer',
      danger: true,
      ok: () => {
        // La question se ferme sans attendre le serveur ; un avis dira ce qu'il en est.
        void this.code.retirerCode().then(() => this.relire());
        return Promise.resolve();
      },
    });
  }

  private relire(): void {
    this.version.update((n) => n + 1);
  }
}
