import { inject } from '@angular/core';
import { pourCeCompte } from '@commun/donnees/ce-compte';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { EcrituresArgent } from '@commun/donnees/ecritures-argent';
import { enErreurApi } from '@commun/donnees/erreur-api';
import type { Cotisation } from '@commun/regles/enregistrements';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { messageErreur } from './message-erreur';
import type { FicheCotisation, LignePayee } from './versement';
import { VersementsGardes } from './versements-gardes';

export interface Serie {
  /** En caisse par cet envoi. */
  faites: LignePayee[];
  /** En caisse par un autre essai de la même personne, qui s'occupe de leur suite. */
  connues: LignePayee[];
  /** Payées entre-temps, par quelqu'un d'autre. */
  deja: LignePayee[];
  /** Sans réponse : elle a pu arriver. */
  incertaine: LignePayee | null;
  /** Pourquoi les suivantes ne sont pas parties ; vide quand tout est passé. */
  arret: string;
  /** Le réseau manque : rien d'autre ne passerait non plus. */
  coupure: boolean;
}

/** Écrit les lignes d'un paiement l'une après l'autre : un arrêt laisse un début net. */
export class SerieVersements {
  private readonly argent = inject(EcrituresArgent);
  private readonly pourCeCompte = pourCeCompte();
  private readonly gardes = inject(VersementsGardes);
  private readonly g: EspaceGestion;

  constructor(g: EspaceGestion) {
    this.g = g;
  }

  /** `cles` : celle de chaque fiche, la même à chaque essai. */
  async ecrire(
    lignes: readonly LignePayee[],
    cles: Readonly<Record<string, string>>,
  ): Promise<Serie> {
    const serie: Serie = {
      faites: [],
      connues: [],
      deja: [],
      incertaine: null,
      arret: '',
      coupure: false,
    };
    for (const ligne of lignes) {
      const cle = cles[ligne.id];
      try {
        const recue = await this.pourCeCompte(() =>
          this.argent.creerUnique('cotisations', ligne.id, ligne.fiche, cle),
        );
        // Un premier envoi a pu partir avec un autre montant : c'est lui qui est en caisse.
        const enCaisse = { ...ligne, fiche: recue.fiche };
        if (recue.issue === 'ok') serie.faites.push(enCaisse);
        else if (this.estConnue(ligne.id, recue.fiche)) serie.connues.push(enCaisse);
        else serie.deja.push(ligne);
      } catch (cause) {
        // La liste l'a peut-être apportée, sans sa réponse.
        const fiche = this.g.cotisations()?.find((vue) => vue.id === ligne.id && vue.cle === cle);
        if (fiche) {
          serie.faites.push({ ...ligne, fiche });
          continue;
        }
        serie.incertaine = aRefuse(cause) ? null : ligne;
        serie.arret = messageErreur(cause);
        serie.coupure = enErreurApi(cause).code === 'reseau';
        break;
      }
    }
    return serie;
  }

  private estConnue(id: string, fiche: FicheCotisation & Pick<Cotisation, 'cle'>): boolean {
    return this.gardes.estDe(this.g.uid, id, fiche.cle);
  }
}
