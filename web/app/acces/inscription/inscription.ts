/*
 * Runs the sign-up page, from the form to the screen announcing the new group. It provides one
 * `EtatInscription` per visit, shared with the form below it, and derives titles, progress and the
 * side panel from that state. On a phone the form is split into group then responsible person,
 * while a wide screen treats it as a single part. Creation also starts loading the group types and
 * server settings, without holding up the display.
 */
import { Component, ElementRef, computed, effect, inject, untracked } from '@angular/core';
import { ActivatedRoute } from '@angular/router';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { AntiRobot } from '@commun/kit/captcha';
import { Icone } from '@commun/kit/icone';
import { argumentaireType } from '@commun/regles/acces/argumentaire';
import { EnVue } from '../../partage/en-vue';
import { retourTelephone } from '../../partage/retour-telephone';
import { HaloOr } from '../../plateforme/halo';
import { AccesCadre } from '../cadre-acces';
import { EtatInscription } from './etat-inscription';
import { GroupePret } from './groupe-pret';
import { InscGroupe } from './insc-groupe';
import { MentionLegale } from './mention-legale';

/** Ce qui se crée, dans les mots de la page. */
const OBJETS = {
  groupe: {
    titre: 'Votre groupe',
    titreLarge: 'Créez votre groupe de cotisation',
    sousLarge: 'Votre groupe et vous, le responsable du compte.',
    gerer: 'le groupe',
  },
  tontine: {
    titre: 'Votre tontine',
    titreLarge: 'Créez votre tontine',
    sousLarge: 'Votre tontine et vous, le responsable du compte.',
    gerer: 'la tontine',
  },
  espace: {
    titre: 'Votre espace',
    titreLarge: 'Créez votre espace',
    sousLarge: 'Votre espace et votre compte.',
    gerer: 'votre espace',
  },
} as const;

/** Créer un groupe et son premier responsable. */
@Component({
  selector: 'w-inscription',
  imports: [AccesCadre, AntiRobot, EnVue, GroupePret, HaloOr, Icone, InscGroupe, MentionLegale],
  providers: [EtatInscription],
  templateUrl: './inscription.html',
  styleUrl: './inscription.css',
})
export class Inscription {
  protected readonly e = inject(EtatInscription);
  private readonly typesG = inject(TypesGroupe);

  /** Étapes montrées en haut d'un grand écran. */
  protected readonly chips = ['Groupe et responsable'];
  /** Segments de l'avancement, sur téléphone. */
  protected readonly pas = computed(() => (this.e.memeCompte() ? [0] : [0, 1]));
  private readonly pos = computed(() => (this.e.partie() === 'resp' ? 1 : 0));
  /**
   * The open account may be recognised after the person has reached the second part. Only one
   * segment then remains, and min(1, 0) keeps the position on it.
   */
  protected readonly posAff = computed(() => Math.min(this.pos(), this.pas().length - 1));

  /**
   * Two types have their own wording; any other id falls back to the group's.
   */
  private readonly objet = computed(() => {
    const { type } = this.e.v();
    if (type === 'personnel') return OBJETS.espace;
    return type === 'tontine' ? OBJETS.tontine : OBJETS.groupe;
  });
  protected readonly titre = computed(() => {
    // A wide screen ignores the current part, here and in the two texts that follow.
    if (!this.e.mobile()) return this.objet().titreLarge;
    return this.pos() ? 'Vous, le responsable' : this.objet().titre;
  });
  protected readonly sous = computed(() => {
    if (!this.e.mobile()) return this.objet().sousLarge;
    return this.pos()
      ? `Ces accès vous serviront à gérer ${this.objet().gerer}.`
      : 'Dahira, association, tontine ou espace personnel : quelques infos pour commencer.';
  });
  protected readonly libRetour = computed(() => {
    if (!this.e.mobile()) return 'Retour à la connexion';
    return this.pos() ? 'Retour' : 'Connexion';
  });
  protected readonly panneau = computed(() => argumentaireType(this.typesG.type(this.e.v().type)));
  /** Le formulaire montre sa dernière partie : il peut partir. */
  protected readonly dernier = computed(
    () => !this.e.mobile() || this.pos() === 1 || this.e.memeCompte(),
  );

  constructor() {
    // The query parameter is read before the method's first await, while `inject` is still
    // allowed.
    void this.choisirTypeDuLien(inject(ActivatedRoute).snapshot.queryParamMap.get('type'));
    void this.e.charger();
    // The condition matches the case where `retour()` steps back to the group part instead of
    // leaving for the sign-in page.
    retourTelephone(
      () => this.e.etape() === 'formulaire' && this.e.mobile() && this.e.partie() === 'resp',
      () => this.e.retour(),
    );
    this.suivreLesParties(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);
  }

  /** Le lien qui a mené ici peut nommer le type du groupe à créer. */
  private async choisirTypeDuLien(id: string | null): Promise<void> {
    // The id in the link counts only if it is among the proposed types, so the list has to be
    // loaded first.
    await this.typesG.chargerPublic();
    const type = this.typesG.proposes().find((t) => t.id === id);
    // Checked after the wait, as the page may have moved on meanwhile. An unknown id or the type
    // already selected changes nothing, which preserves the values typed.
    if (!type || this.e.etape() !== 'formulaire' || type.id === this.e.v().type) return;
    this.e.maj('type', type.id);
    // A type with members keeps the current count and price; one without gets the same values as
    // `choisirType` in the form: one member, no card price.
    if (type.fonctions.membres) return;
    this.e.maj('membres', '1');
    this.e.maj('prixCarte', '0');
  }

  /** Le bouton touché vient de disparaître : la suite se lit depuis son titre. */
  private suivreLesParties(page: HTMLElement): void {
    let premiere = true;
    effect(() => {
      // These two reads discard their values on purpose: they subscribe the effect to changes of
      // part and step.
      this.e.partie();
      this.e.etape();
      // The effect also runs once at the start, when nothing has changed yet; skipping that run
      // leaves the initial focus alone.
      if (!premiere) {
        // The delay lets Angular render the new title before it is looked up and focused.
        untracked(() => setTimeout(() => page.querySelector('h1')?.focus({ preventScroll: true })));
      }
      premiere = false;
    });
  }

  protected continuer(): void {
    // Once the group is created, a late submission of the form does nothing.
    if (this.e.etape() === 'formulaire') this.e.suivant();
  }
}
