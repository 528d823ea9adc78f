/*
 * Lists the recipients with search, shows them in growing batches, and sizes the list so that
 * whole rows are visible. Recipients flow through the search filter, then through a limit that
 * cuts the list to what is rendered. After a render the list is measured, and scrolling near the
 * end raises the limit, which renders more rows and triggers a new measure. The same measure tells
 * whether rows remain below.
 */
import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  inject,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { Recherche } from '@commun/kit/recherche';
import type { Membre } from '@commun/regles/enregistrements';
import { initialesWa } from '@commun/regles/messages/destinataires';
import { nomComplet } from '@commun/regles/personnes/noms';
import { numeroComplet, telAffiche } from '@commun/regles/personnes/telephone';
import { correspondRecherche } from '@commun/regles/textes/recherche';
import { ServiceRappels } from './service-rappels';
import { VoletTel } from './volet-tel';
import { WaNotification } from './wa-notification';

/**
 * The first batch and the later ones: 100 recipients show as 30, then 70, then all 100, since
 * slice stops at the end of the list.
 */
const PREMIERS = 30;
const SUIVANTS = 40;
const RANGS_VUS = 7;

/** Les destinataires : qui cocher, à qui ouvrir WhatsApp, à qui il manque un numéro. */
@Component({
  selector: 'w-wa-liste',
  imports: [Icone, LogoWhatsapp, Recherche, VoletTel, WaNotification],
  templateUrl: './wa-liste.html',
  styleUrl: './wa-liste.css',
  host: { '[attr.data-canal]': 'c.canal()', '(window:resize)': 'ajuster()' },
})
export class WaListe {
  protected readonly c = inject(ServiceRappels);
  private readonly liste = viewChild<ElementRef<HTMLElement>>('liste');

  protected readonly voletTel = signal<Membre | null>(null);
  protected readonly dest = this.c.destinataires;
  protected readonly cherche = computed(() => this.c.recherche().trim());
  protected readonly vus = computed(() => {
    const cherche = this.cherche();
    if (!cherche) return this.dest();
    // The defaults keep an absent field from putting the word "undefined" into the searched text.
    return this.dest().filter(({ prenom = '', nom = '', matricule = '' }) =>
      correspondRecherche(`${prenom} ${nom} ${matricule}`, cherche),
    );
  });
  /**
   * Falls back to the first batch whenever the trimmed search changes; typing just a trailing
   * space leaves it as it was.
   */
  private readonly limite = linkedSignal({ source: this.cherche, computation: () => PREMIERS });
  protected readonly affiches = computed(() => this.vus().slice(0, this.limite()));
  /**
   * Counts recipients with a number who are already in the sent set. Ids are turned into strings
   * because Set.has does not convert types.
   */
  protected readonly fait = computed(
    () => this.c.avecNumero().filter(({ id }) => this.c.envoyesSet().has(String(id))).length,
  );
  protected readonly sansNum = computed(() => this.dest().length - this.c.avecNumero().length);
  /** Il reste des rangs plus bas. */
  protected readonly encore = signal(false);

  protected readonly nom = nomComplet;
  protected readonly ini = initialesWa;
  protected readonly numero = numeroComplet;
  protected readonly tel = (membre: Membre) => telAffiche(membre, true);

  constructor() {
    afterRenderEffect(() => {
      // These two reads are there for tracking: new rows or a changed sent set can alter row
      // heights, so the effect measures again after that render.
      this.affiches();
      this.c.envoyesSet();
      this.ajuster();
    });
  }

  /** Sept rangs se voient, entiers ; au-delà, la liste défile. */
  ajuster(): void {
    const liste = this.liste()?.nativeElement;
    if (!liste) return this.encore.set(false);
    const premier = liste.children[0]?.getBoundingClientRect().top ?? 0;
    const suivant = liste.children[RANGS_VUS]?.getBoundingClientRect().top;
    // The distance between the tops of the first and eighth rows covers seven rows and their gaps,
    // wherever the list is scrolled. With 64px rows and no gap it is 448px. With seven rows or
    // fewer there is no eighth, and the limit is removed.
    liste.style.maxHeight = suivant === undefined ? '' : `${suivant - premier}px`;
    this.suivreDefilement();
  }

  suivreDefilement(): void {
    const liste = this.liste()?.nativeElement;
    // Cachée, elle n'a pas de hauteur : tous les rangs se montreraient.
    if (!liste?.clientHeight) return;
    // Pixels still hidden below the visible part; zero when scrolled to the bottom.
    const reste = liste.scrollHeight - liste.clientHeight - liste.scrollTop;
    const caches = this.affiches().length < this.vus().length;
    // Loads ahead, before the end is reached. With 30 rows of 64px in a 448px window, 1472px
    // remain at the top, so the next batch comes after about 1072px of scrolling.
    if (caches && reste < 400) this.limite.update((limite) => limite + SUIVANTS);
    // The 4px margin absorbs fractional scroll positions, which can leave a small remainder at the
    // very bottom.
    this.encore.set(caches || reste > 4);
  }

  descendre(): void {
    const liste = this.liste()?.nativeElement;
    // The || also replaces a height of 0, so an empty or hidden list still gives a usable step: 3
    // × 64 = 192px.
    const rang = liste?.firstElementChild?.getBoundingClientRect().height || 64;
    liste?.scrollBy({ top: 3 * rang, behavior: 'smooth' });
  }
}
