/*
 * Edits the sign-up values without owning them: they live in the injected page state, so they
 * survive this component being destroyed and recreated during the visit. The chosen group type
 * drives the code prefix, the label of the name field and whether members and cards apply.
 * Changing type can also rewrite the member count and card price.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { TextesApp } from '@commun/donnees/textes-app';
import { TypesGroupe } from '@commun/donnees/types-groupe';
import { Choix } from '@commun/kit/directives/choix';
import { effacerErreurChamp } from '@commun/kit/directives/erreurs-champ';
import { Fleches } from '@commun/kit/directives/fleches';
import { ChampMdp, VoirMdp } from '@commun/kit/voir-mdp';
import { libelleNomGroupe } from '@commun/regles/acces/inscription';
import { FocusArrivee } from '../focus-arrivee';
import { LigneTel } from '../ligne-tel';
import { EtatInscription } from './etat-inscription';

const AVANT_FOCUS_MS = 120;

/** Le formulaire de l'inscription : le groupe, puis son responsable. La page garde ce qui est tapé. */
@Component({
  selector: 'w-insc-groupe',
  imports: [ChampMdp, Choix, Fleches, LigneTel, VoirMdp],
  templateUrl: './insc-groupe.html',
  styleUrl: './insc-groupe.css',
})
export class InscGroupe {
  protected readonly e = inject(EtatInscription);
  protected readonly textes = inject(TextesApp);
  private readonly typesG = inject(TypesGroupe);

  protected readonly v = this.e.v;
  protected readonly types = this.typesG.proposes;
  protected readonly voir = signal(false);

  private readonly type = computed(() => this.typesG.type(this.v().type));
  protected readonly prefixe = computed(() => this.type().prefixe);
  /** Un espace pour soi seul, sans membres. */
  protected readonly perso = computed(() => !this.type().fonctions.membres);
  protected readonly avecCarte = computed(() => this.type().fonctions.carteMembre);
  protected readonly champNom = computed(() =>
    libelleNomGroupe(this.type(), this.perso(), this.textes.textes()),
  );
  /**
   * "Awa" and "Diop" give " : Awa Diop"; with no last name, the trim drops the trailing space.
   * Without a first name the result is empty, even if a last name is filled in.
   */
  protected readonly auNomDe = computed(() => {
    const { prenom, nom } = this.v();
    return prenom && ` : ${`${prenom} ${nom}`.trim()}`;
  });

  constructor() {
    // On touch screens, focusing a field would bring up the keyboard over the form, so only
    // precise pointers get it.
    if (!matchMedia('(pointer: fine)').matches) return;
    const champ = this.v().nomGroupe ? 'insc_prenom' : 'insc_nomGroupe';
    // `FocusArrivee` injects `DestroyRef`, so it has to be built here, within the injection
    // context.
    new FocusArrivee().viser(champ, AVANT_FOCUS_MS);
  }

  /** Un espace personnel compte une personne et n'a pas de carte. */
  choisirType(id: string): void {
    // Must be read before the type changes, since `perso` is derived from it.
    const avant = this.perso();
    this.e.maj('type', id);
    // Le champ change de nom : la faute écrite dessous porterait encore l'ancien.
    const champ = document.getElementById('insc_nomGroupe');
    if (champ) effacerErreurChamp(champ);
    // Moving between two types of the same sort keeps the member count and card price already
    // typed.
    if (this.perso() === avant) return;
    // `avant` true means leaving a personal space: the count is emptied for the person to fill in
    // and the card price returns to 1000. The other way round sets one member and a price of 0.
    this.e.maj('membres', avant ? '' : '1');
    this.e.maj('prixCarte', avant ? '1000' : '0');
  }

  protected val({ target }: Event): string {
    return (target as HTMLInputElement).value;
  }
}
