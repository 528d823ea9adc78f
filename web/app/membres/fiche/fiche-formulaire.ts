/*
 * Holds the form of the member panel and joins its blocks, which share one `FicheMembre`. Values
 * and saving live in that shared object; what stays here is the choice between paths: which
 * profiles to offer, where a typed amount goes, and how an imported contact reaches the phone
 * field.
 */
import { Component, ElementRef, computed, inject, viewChild } from '@angular/core';
import { Valeur } from '@commun/kit/directives/valeur';
import { Etoiles } from '@commun/kit/etoiles';
import { Icone } from '@commun/kit/icone';
import { gereCommeMembre } from '@commun/regles/personnes/membres';
import { pluriel } from '@commun/regles/textes/pluriel';
import { entierDe } from '@commun/regles/textes/saisie';
import { texteNote } from '@commun/regles/tontine/ponctualite';
import { Appareils } from '../../verrou/compte/appareils';
import { MonMdp } from '../../verrou/compte/mon-mdp';
import { PROFILS_FICHE, PROFILS_FICHE_ADMIN } from './brouillon';
import { ChangementAttente } from './changement-attente';
import { ContactEcarte } from './contact-ecarte';
import { ContactImporte } from './contact-importe';
import { DemanderMontant } from './demander-montant';
import { FicheDemande } from './fiche-demande';
import { FicheDemandeMdp } from './fiche-demande-mdp';
import { FicheEtat } from './fiche-etat';
import { FicheLiens } from './fiche-liens';
import { FicheMembre } from './fiche-membre';
import { FicheResume } from './fiche-resume';
import { FicheSituation } from './fiche-situation';
import { FicheTel } from './fiche-tel';
import { FicheWhatsapp } from './fiche-whatsapp';
import { MonAppareil } from './mon-appareil';

/** La fiche à remplir : celle d'un nouveau membre, ou celle d'un membre, qui s'enregistre seule. */
@Component({
  selector: 'w-fiche-formulaire',
  imports: [
    ...[Appareils, ChangementAttente, DemanderMontant, Etoiles, FicheDemande, FicheDemandeMdp],
    ...[FicheEtat, FicheLiens, FicheResume, FicheSituation, FicheTel, FicheWhatsapp, Icone],
    ...[ContactEcarte, MonAppareil, MonMdp, Valeur],
  ],
  templateUrl: './fiche-formulaire.html',
  styleUrl: './fiche-formulaire.css',
})
export class FicheFormulaire {
  protected readonly f = inject(FicheMembre);

  /**
   * Read as an element and not as the component, because the callback below needs the `input`
   * inside it.
   */
  private readonly tel = viewChild.required(FicheTel, { read: ElementRef<HTMLElement> });
  /**
   * An imported number is handed over together with its field, so `importerTel` can work on the
   * input itself. The query is read when a number arrives, not at construction, since the view
   * does not exist yet then.
   */
  protected readonly contact = new ContactImporte((numero) => {
    const champ = (this.tel().nativeElement as HTMLElement).querySelector('input');
    if (champ) this.f.importerTel(numero, champ);
  });

  /** Le mot de passe de départ, que tout le groupe connaît, ouvrira le compte de ce nouveau membre. */
  protected readonly departOuvre = computed(() =>
    gereCommeMembre(this.f.profilActuel(), this.f.e.fonctions().tontine),
  );

  protected readonly pluriel = pluriel;
  protected readonly texteNote = texteNote;

  protected profils() {
    // The administrator's list is offered for an existing record when `officiel()` is true. A new
    // member gets the ordinary list, whoever creates it.
    return this.f.e.officiel() && !this.f.nouveau() ? PROFILS_FICHE_ADMIN : PROFILS_FICHE;
  }

  /**
   * Two paths for one field: on one's own record the number goes into `montantSaisi`, ready for
   * the request, and the draft is left alone; on another's it follows the ordinary path of
   * `saisie`.
   */
  protected saisirMontant(evenement: Event): void {
    const { value } = evenement.target as HTMLInputElement;
    // Sur sa propre fiche, un autre montant se demande.
    if (this.f.soiMembre()) this.f.montantSaisi.set(entierDe(value));
    else this.f.saisie('montant', evenement);
  }

  protected changerMontant(evenement: Event): void {
    // Nothing to save on one's own record: the amount leaves through the request button, so a
    // change of the field must not write it.
    if (!this.f.soiMembre()) this.f.changer('montant', evenement);
  }
}
