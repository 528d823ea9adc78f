import { inject } from '@angular/core';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { Plateforme } from '../../plateforme/plateforme';
import type { RecusRemis } from './recus-remis';
import { type Serie, SerieVersements } from './serie-versements';
import { SuitesVersement } from './suites-versement';
import { type LignePayee, type RecuCree, type Versement, idsDe } from './versement';
import { VersementsGardes } from './versements-gardes';

/** Ce que la personne lit après un envoi, selon qu'elle a payé des mois ou des cartes. */
export interface Annonces {
  arret: (faites: number, raison: string) => string;
  deja: (lignes: readonly LignePayee[]) => string;
  succes: (faites: readonly LignePayee[]) => string;
}

/** Un versement enregistré, au moins en partie ; `arret` dit ce qui a manqué. */
export interface Conclusion {
  recu: RecuCree | null;
  arret: string;
}

/** Enregistre les lignes d'un versement, le dit, puis fait leur reçu, leur journal et leurs avis. */
export class EnvoiVersement {
  private readonly gardes = inject(VersementsGardes);
  private readonly plateforme = inject(Plateforme);
  private readonly series: SerieVersements;
  private readonly suites: SuitesVersement;
  private readonly g: EspaceGestion;

  constructor(g: EspaceGestion, recus: RecusRemis) {
    this.g = g;
    this.series = new SerieVersements(g);
    this.suites = new SuitesVersement(g, recus);
  }

  /** Répond dès que la personne sait tout, sans attendre le journal ni les avis ; `null` : rien n'est enregistré. */
  envoyer(
    versement: Versement,
    lignes: readonly LignePayee[],
    annonces: Annonces,
  ): Promise<Conclusion | null> {
    const id = idAleatoire();
    return new Promise((conclure, echouer) => {
      const ecrire = () => this.ecrire(id, versement, lignes, annonces, conclure);
      this.gardes.tenir(id, ecrire).then(() => conclure(null), echouer);
    });
  }

  /** Faux quand le réseau manque pour la suite. */
  private async ecrire(
    id: string,
    versement: Versement,
    lignes: readonly LignePayee[],
    annonces: Annonces,
    conclure: (conclusion: Conclusion) => void,
  ): Promise<boolean> {
    const { payeur, groupeDuRecu, avecRecu, parTuvo } = versement;
    const garde = {
      uid: this.g.uid,
      groupeId: this.g.groupeId() ?? '',
      payeurId: String(payeur.id),
      groupeDuRecu,
      avecRecu,
      parTuvo,
    };
    const cles = await this.gardes.garder(id, garde, idsDe(lignes));
    const serie = await this.series.ecrire(lignes, cles);
    const { faites, connues, incertaine, coupure } = serie;
    const reste = incertaine ? [incertaine.id] : [];
    this.gardes.encaisser(id, idsDe(faites), reste, coupure ? 'dit' : 'suite');

    const payees = [...connues, ...faites];
    const echec = echecDe(serie, payees.length, annonces);
    if (echec) this.plateforme.erreur(echec);
    if (!payees.length) return true;
    if (!echec) this.plateforme.succes(annonces.succes(payees));
    const arret = serie.arret && echec;
    if (faites.length && !coupure) {
      return this.suites.faire(id, versement, faites, (recu) => conclure({ recu, arret }));
    }
    conclure({ recu: null, arret });
    return !coupure;
  }
}

/** Ce qui n'a pas été enregistré, et pourquoi ; vide quand tout l'est. */
function echecDe({ deja, arret }: Serie, payees: number, annonces: Annonces): string {
  if (arret) return payees ? annonces.arret(payees, arret) : arret;
  return deja.length ? annonces.deja(deja) : '';
}
