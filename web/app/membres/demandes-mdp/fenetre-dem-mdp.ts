/*
 * Backs the window of password requests: the injected DemandesMdp holds the list and carries out
 * the actions, while this component adds display helpers for the template and a confirmation
 * before a refusal.
 */
import { Component, inject } from '@angular/core';
import { Boites } from '@commun/kit/boites';
import { Dialogues } from '@commun/kit/dialogues';
import { Icone } from '@commun/kit/icone';
import { LogoWhatsapp } from '@commun/kit/logo-whatsapp';
import { Suivi } from '@commun/kit/suivi';
import { Volet } from '@commun/kit/volet';
import {
  type DemandeMdp,
  actionsDemandeMdp,
  etatDemandeMdp,
  nomDemandeur,
  telDemandeur,
  texteDemandeMdp,
} from '@commun/regles/acces/demandes-mdp';
import { EnVue } from '../../partage/en-vue';
import { DemandesMdp } from './demandes-mdp';

/** Les mots de passe oubliés du groupe : envoyer un lien à chacun, ou refuser. */
@Component({
  selector: 'w-fenetre-dem-mdp',
  imports: [Boites, EnVue, Icone, LogoWhatsapp, Suivi, Volet],
  providers: [Dialogues],
  templateUrl: './fenetre-dem-mdp.html',
  styleUrl: './fenetre-dem-mdp.css',
})
export class FenetreDemMdp {
  protected readonly d = inject(DemandesMdp);
  private readonly dialogues = inject(Dialogues);

  /**
   * Imported functions are out of a template's reach, so they are exposed as fields.
   */
  protected readonly nom = nomDemandeur;
  protected readonly tel = telDemandeur;
  protected readonly actions = actionsDemandeMdp;
  protected readonly texte = texteDemandeMdp;
  protected readonly etat = etatDemandeMdp;

  protected initiales({ prenom, nom }: DemandeMdp): string {
    // Spreading splits by code point, so a character outside the basic plane is not cut in half.
    // Modou with no last name gives "M"; two blank names give "?".
    const lettres = [prenom, nom].map((mot) => [...(mot ?? '').trim()][0] ?? '');
    return lettres.join('').toUpperCase() || '?';
  }

  protected async refuser(demande: DemandeMdp): Promise<void> {
    const oui = await this.dialogues.demander({
      titre: 'Refuser la demande ?',
      texte: 'Aucun lien ne sera envoyé. Le membre pourra refaire une demande.',
      bouton: 'Refuser',
      danger: true,
    });
    // Without a yes, the request is left as it is.
    if (oui) await this.d.refuser(demande);
  }
}
