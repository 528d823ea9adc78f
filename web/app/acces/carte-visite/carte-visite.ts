import { Component, effect, inject, input, signal, untracked } from '@angular/core';
import { Meta } from '@angular/platform-browser';
import { ADRESSE_SERVEUR } from '@commun/donnees/client-donnees';
import { Icone } from '@commun/kit/icone';
import { heureCourte, jourEtMois } from '@commun/regles/mois/dates-fr';
import { NOM_PRODUIT, SLOGAN } from '@commun/regles/produit';

interface CarteVerifiee {
  prenom: string;
  nom: string;
  fonction: string;
  groupe: string;
  logo?: string;
  /** Année de sa carte de membre payée. */
  carteAnnee?: string | number;
  verifieLe: string | number;
}

/** « 5 mars 2026 à 14:30 » */
function quand(valeur: string | number): string {
  const date = new Date(valeur);
  return `${jourEtMois(date)} ${date.getFullYear()} à ${heureCourte(date)}`;
}

/** La page qu'ouvre le QR code d'un responsable : sa carte est-elle vraie ? */
@Component({
  selector: 'w-carte-visite',
  imports: [Icone],
  templateUrl: './carte-visite.html',
  styleUrl: './carte-visite.css',
})
export class CarteVisitePublique {
  private readonly serveur = inject(ADRESSE_SERVEUR);

  /** Le jeton que porte le QR code. */
  readonly jeton = input('');

  protected readonly nom = NOM_PRODUIT;
  protected readonly slogan = SLOGAN;
  protected readonly quand = quand;
  protected readonly etat = signal<'chargement' | 'invalide' | 'ok'>('chargement');
  protected readonly c = signal<CarteVerifiee | null>(null);

  constructor() {
    inject(Meta).updateTag({ name: 'robots', content: 'noindex, nofollow' });
    // Dans l'application installée, la carte suivante arrive sur la page ouverte.
    effect(() => {
      const jeton = this.jeton();
      untracked(() => void this.verifier(jeton));
    });
  }

  private async verifier(jeton: string): Promise<void> {
    this.etat.set('chargement');
    // La réponse d'une autre carte ne doit pas vérifier celle que l'on montre.
    const encore = () => jeton === this.jeton();
    try {
      if (!/^[\w-]{22}$/.test(jeton)) throw new Error('jeton mal formé');
      // Sans session ni copie : la réponse est celle de maintenant, pour n'importe qui.
      const reponse = await fetch(
        `${this.serveur}/.netlify/functions/carte-visite?t=${encodeURIComponent(jeton)}`,
        { credentials: 'omit', cache: 'no-store' },
      );
      if (!reponse.ok) throw new Error('carte refusée');
      const carte = (await reponse.json()) as CarteVerifiee;
      if (!encore()) return;
      this.c.set(carte);
      this.etat.set('ok');
    } catch {
      // Une carte qui ne se vérifie pas ne vaut rien, quelle que soit la raison.
      if (encore()) this.etat.set('invalide');
    }
  }
}
