import { Component, ElementRef, computed, input, output, signal, viewChild } from '@angular/core';
import { marquerChampFaux } from '@commun/kit/directives/erreurs-champ';
import { Icone } from '@commun/kit/icone';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { reglesMdp } from '@commun/regles/acces/acces';
import { erreurMotDePasse } from '@commun/regles/acces/mot-de-passe';
import { Valeur } from '@commun/kit/directives/valeur';
import { EnVue } from '../partage/en-vue';
import { HaloOr } from '../plateforme/halo';
import { FocusArrivee } from './focus-arrivee';

/** Choix d'un nouveau mot de passe, dans le cadre des pages publiques ; la page l'envoie au serveur. */
@Component({
  selector: 'w-nouveau-mdp',
  imports: [ChampMdp, EnVue, HaloOr, Icone, Valeur, VoirMdp],
  templateUrl: './nouveau-mdp.html',
  styleUrl: './nouveau-mdp.css',
})
export class NouveauMdp {
  /** Ce que le mot de passe ne doit pas contenir. */
  readonly prenom = input('');
  readonly nom = input('');
  readonly identifiant = input('');
  readonly matricule = input('');
  /** L'envoi est en cours. */
  readonly envoi = input(false);
  /** Refus du serveur. */
  readonly erreur = input<string | null>(null);
  readonly libelle = input('Nouveau mot de passe');
  readonly bouton = input('Enregistrer');

  /** Le mot de passe choisi, une fois contrôlé. */
  readonly choisi = output<string>();

  protected readonly nouv = signal('');
  protected readonly conf = signal('');
  protected readonly regles = computed(() => {
    const { long, mix, pareil } = reglesMdp(this.nouv(), this.conf());
    return [
      { texte: '8 caractères au moins', tenue: long },
      { texte: 'Au moins une lettre et un chiffre', tenue: mix },
      { texte: 'Les deux sont identiques', tenue: pareil },
    ];
  });

  private readonly champNouv = viewChild.required<ElementRef<HTMLInputElement>>('champNouv');
  private readonly champConf = viewChild.required<ElementRef<HTMLInputElement>>('champConf');

  constructor() {
    new FocusArrivee().viser('nmNouv');
  }

  valider(): void {
    if (this.envoi()) return;
    const erreur = erreurMotDePasse(this.nouv(), {
      identifiant: this.identifiant(),
      matricule: this.matricule(),
      prenom: this.prenom(),
      nom: this.nom(),
    });
    if (erreur) {
      refuser(this.champNouv(), erreur);
    } else if (this.conf() !== this.nouv()) {
      refuser(this.champConf(), 'Les deux mots de passe ne sont pas identiques.');
    } else {
      this.choisi.emit(this.nouv());
    }
  }

  /** À appeler quand le serveur a pris le mot de passe. */
  vider(): void {
    this.nouv.set('');
    this.conf.set('');
  }
}

function refuser({ nativeElement: champ }: ElementRef<HTMLInputElement>, message: string): void {
  marquerChampFaux(champ, message);
  champ.focus();
}
