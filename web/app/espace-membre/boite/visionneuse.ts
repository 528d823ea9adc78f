import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { Router } from '@angular/router';
import { Glisser } from '@commun/kit/directives/glisser';
import { Icone } from '@commun/kit/icone';
import { Modale } from '@commun/kit/modale';
import {
  finDeLecture,
  pageDuMessage,
  premierAMontrer,
  tempsDe,
  titreMessage,
} from '@commun/regles/messages/boite';
import { dateHeure } from '@commun/regles/mois/dates-fr';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { MarqueGroupe } from '../../partage/marque-groupe';
import { EspaceMembre } from '../../etat/membre/espace-membre';
import { annonceRetiree } from './annonces-retirees';

/**
 * Un message à la fois, par-dessus tout. La coquille la monte tant que `vision` d'`EspaceMembre` est
 * posée ; `ouvrirVisionneuse(id)` l'ouvre de partout.
 */
@Component({
  selector: 'w-visionneuse',
  imports: [Glisser, Icone, MarqueGroupe, Modale],
  templateUrl: './visionneuse.html',
  styleUrl: './visionneuse.css',
  host: {
    '(click)': 'toucher($event)',
    '(document:keydown.arrowright)': 'aller(1)',
    '(document:keydown.arrowleft)': 'aller(-1)',
    '(document:visibilitychange)': 'regarder()',
  },
})
export class Visionneuse {
  protected readonly e = inject(EspaceMembre);
  private readonly routeur = inject(Router);

  /** Le message montré se retrouve par son id : la liste peut changer sous lui. */
  private readonly place = linkedSignal(() => {
    const demande = this.e.vision()?.id;
    return this.placeDe(untracked(this.e.messages), demande);
  });
  protected readonly n = computed(() => this.e.messages().length);
  protected readonly i = computed(() => {
    const { id, idx } = this.place();
    const ici = this.e.messages().findIndex((m) => m.id === id);
    return ici >= 0 ? ici : Math.max(0, Math.min(idx, this.n() - 1));
  });
  private readonly courant = computed(() => this.e.messages()[this.i()]);
  /** D'où vient le message : −1 de la gauche, 1 de la droite, 0 à l'ouverture. */
  protected readonly sens = linkedSignal({ source: this.e.vision, computation: () => 0 });

  private readonly enVue = signal(!document.hidden);
  /** Il n'était pas lu quand il est apparu. */
  private readonly nouveau = signal<string | null>(null);

  /** Dans une liste d'un seul : passer à un autre refait la carte, et son mouvement. */
  protected readonly lettres = computed(() => {
    const m = this.courant();
    if (!m) return [];
    const [groupe, creeLe] = [this.e.groupe(), tempsDe(m.creeLe)];
    return [
      {
        id: m.id,
        type: m.type,
        texte: m.texte,
        image: m.envoi?.image,
        nouveau: this.nouveau() === m.id,
        retiree: annonceRetiree(this.e, m),
        groupe: {
          nom: m.envoi?.groupeNom || m.groupeNom || groupe?.nom || NOM_PRODUIT,
          logo: m.envoi?.logo || groupe?.logo,
        },
        titre: titreMessage(m) + (creeLe ? ` · ${dateHeure(creeLe)}` : ''),
        fin: finDeLecture(m.expireLe),
        page: pageDuMessage(m.lien),
      },
    ];
  });

  /** Un message se lit en défilant : le doigt doit aller plus franchement de côté. */
  protected readonly glisse = { px: 50, pente: 1.5 };

  private readonly scene = viewChild.required<ElementRef<HTMLElement>>('scene');

  constructor() {
    // Après un long message, lu jusqu'en bas, le suivant se lit depuis son début.
    afterRenderEffect(() => {
      if (this.courant()?.id) this.scene().nativeElement.scrollTop = 0;
    });
    effect(() => {
      const message = this.courant();
      if (!message || !this.enVue()) return;
      untracked(() => {
        if (!message.lu) {
          this.nouveau.set(message.id);
          this.e.marquerLu(message.id);
        } else if (this.nouveau() !== message.id) this.nouveau.set(null);
      });
    });
  }

  /** Revenir à l'application, c'est lire ce qu'elle montre. */
  protected regarder(): void {
    this.enVue.set(!document.hidden);
  }

  protected aller(pas: -1 | 1): void {
    this.e.affiche.set(null);
    const cible = this.i() + pas;
    const message = this.e.messages()[cible];
    if (!message) return;
    this.sens.set(pas);
    this.place.set({ idx: cible, id: message.id });
  }

  protected fermer(): void {
    this.e.affiche.set(null);
    this.e.vision.set(null);
  }

  /** Toucher à côté du message ferme. */
  protected toucher({ target }: Event): void {
    if (target instanceof Element && !target.closest('article, button')) this.fermer();
  }

  protected agrandir(image: string): void {
    this.e.affiche.set({ image, nom: '', titre: 'Image jointe' });
  }

  protected ouvrir(page: string): void {
    this.fermer();
    void this.routeur.navigateByUrl(page);
  }

  private placeDe(messages: readonly { id: string; lu: boolean }[], id?: string | null) {
    const idx = premierAMontrer(messages, id);
    return { idx, id: messages[idx]?.id ?? null };
  }
}
