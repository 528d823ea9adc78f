import { dateEnChiffres, sommeMontants } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import { phraseRecu } from '@commun/regles/argent/recus';
import type { Membre } from '@commun/regles/enregistrements';
import { grouperPar } from '@commun/regles/grouper';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import type { CleMessageAuto } from '@commun/regles/messages/modeles';
import { dateJuste } from '@commun/regles/mois/heure-juste';
import {
  debutAnneeDe,
  etiquetteExercice,
  exerciceCourant,
  exerciceDe,
} from '@commun/regles/mois/mois';
import { nomComplet } from '@commun/regles/personnes/noms';
import { estCarte } from '@commun/regles/personnes/statuts';
import type { EspaceGestion } from '../../etat/gestion/espace-gestion';
import type { RecusRemis } from './recus-remis';
import type { LignePayee, RecuCree, Versement } from './versement';

/** « 2026 » : l'exercice d'une carte. */
export function anneeDeCarte({ date, groupe }: Pick<Versement, 'date' | 'groupe'>): string {
  const debut = debutAnneeDe(groupe);
  return etiquetteExercice(exerciceDe(date, exerciceCourant(dateJuste(), debut), debut), debut);
}

/** Ce qui suit un versement enregistré : son reçu, sa ligne au journal, et l'avis de chacun. */
export class SuitesVersement {
  private readonly g: EspaceGestion;
  private readonly recus: RecusRemis;

  constructor(g: EspaceGestion, recus: RecusRemis) {
    this.g = g;
    this.recus = recus;
  }

  async faire(versement: Versement, lignes: readonly LignePayee[]): Promise<RecuCree | null> {
    const recu = versement.avecRecu ? await this.recus.creerRecu(versement, lignes) : null;
    const [cartes, mois] = [true, false].map((carte) =>
      lignes.filter(({ fiche }) => estCarte(fiche) === carte),
    ) as [LignePayee[], LignePayee[]];
    for (const carte of cartes) this.raconterCarte(versement, carte, recu);
    for (const siennes of grouperPar(mois, ({ p }) => p.id).values()) {
      this.raconterMois(versement, siennes, recu);
    }
    if (recu) this.annoncerRecu(versement, recu);
    return recu;
  }

  private raconterMois(v: Versement, lignes: LignePayee[], recu: RecuCree | null): void {
    const p = lignes[0]!.p;
    const mois = lignes.map(({ fiche }) => fiche.mois).join(', ');
    const montant = formatMontant(sommeMontants(lignes.map(({ fiche }) => fiche)));
    const titulaire = p.id === v.payeur.id ? recu : null;
    this.noter(v, p, `Cotisation de ${nomComplet(p)} : ${mois} (${montant})`, titulaire);
    if (!titulaire) this.prevenir(v, p, 'cotisation', { mois, montant });
  }

  private raconterCarte(v: Versement, { p, fiche }: LignePayee, recu: RecuCree | null): void {
    const annee = anneeDeCarte(v);
    const montant = formatMontant(fiche.montant);
    const lui = p.id === v.payeur.id;
    const par = lui ? '' : ` payée par ${nomComplet(v.payeur)}`;
    this.noter(v, p, `Carte de membre ${annee} de ${nomComplet(p)} (${montant})${par}`, recu);
    if (!lui || !recu) this.prevenir(v, p, 'carte', { annee, montant });
  }

  private noter(v: Versement, p: Membre, texte: string, recu: RecuCree | null): void {
    const surRecu = recu ? ` — reçu n° ${recu.numero}` : '';
    const parTuvo = v.parTuvo ? ' — préparée par Tuvo' : '';
    void this.g.journaliser('ajout', texte + surRecu + parTuvo, {
      cible: { id: String(p.id), nom: nomComplet(p) },
      ...(v.groupe && { groupeId: v.groupe.id }),
    });
  }

  private prevenir(
    v: Versement,
    p: Membre,
    type: CleMessageAuto & ('cotisation' | 'carte' | 'recu'),
    valeurs: Record<string, string | number>,
  ): void {
    const tout = { ...valeurs, date: dateEnChiffres(v.date), tresorier: v.tresorier };
    const texte = rendreMessageAuto(type, p, v.groupe, tout);
    void this.g.notifierMembre(p, type, texte, v.groupe);
  }

  private annoncerRecu(v: Versement, recu: RecuCree): void {
    const texte = phraseRecu({ ...recu, parNom: v.tresorier }, debutAnneeDe(v.groupe));
    this.prevenir(v, recu.destinataire, 'recu', { numero: recu.numero, texte });
  }
}
