/*
 * Carries out what follows a recorded payment: its receipt, its journal lines and the notices to
 * members. `faire` asks for the receipt, hands it to the screen, turns the paid lines into a list
 * of `Ecrit`, sends them, then marks the kept payment as finished. The receipt comes first because
 * the texts cite its number. Each write takes its id from `VersementsGardes` under a stable name,
 * so calling `faire` again with the same `id` reuses the ids already drawn.
 */
import { inject } from '@angular/core';
import { pourCeCompte } from '@commun/donnees/ce-compte';
import { EcrituresArgent, estPassager } from '@commun/donnees/ecritures-argent';
import { sommeMontants } from '@commun/regles/argent/ecritures';
import { formatMontant } from '@commun/regles/argent/montants';
import { phraseRecu } from '@commun/regles/argent/recus';
import type { Ecriture } from '@commun/regles/collections';
import type { Membre } from '@commun/regles/enregistrements';
import { grouperPar } from '@commun/regles/grouper';
import { rendreMessageAuto } from '@commun/regles/messages/messages-auto';
import { dateEnChiffres } from '@commun/regles/mois/dates-fr';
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
import { VersementsGardes } from './versements-gardes';

/** « 2026 » : l'exercice d'une carte. */
export function anneeDeCarte({ date, groupe }: Pick<Versement, 'date' | 'groupe'>): string {
  const debut = debutAnneeDe(groupe);
  // The year follows the payment's date, not the day of the call. One `debut` serves the current
  // exercise, the payment's exercise and the label, so they agree on where a year starts.
  return etiquetteExercice(exerciceDe(date, exerciceCourant(dateJuste(), debut), debut), debut);
}

/** Une ligne au journal et un avis ; chacun garde son id d'un essai à l'autre. */
interface Ecrit {
  /**
   * Completed as `journal/…` or `avis/…` to find the stored id. It must be unique within a payment
   * and identical on a retry, or the write would get another id.
   */
  nom: string;
  p: Membre;
  journal?: string;
  avis?: { type: 'cotisation' | 'carte' | 'recu'; valeurs: Record<string, string | number> };
}

/** Ce qui suit un versement enregistré : son reçu, sa ligne au journal, et l'avis de chacun. */
export class SuitesVersement {
  private readonly argent = inject(EcrituresArgent);
  private readonly pourCeCompte = pourCeCompte();
  private readonly gardes = inject(VersementsGardes);
  private readonly g: EspaceGestion;
  private readonly recus: RecusRemis;

  constructor(g: EspaceGestion, recus: RecusRemis) {
    this.g = g;
    this.recus = recus;
  }

  /**
   * Fait ce qui suit le versement gardé sous `id` ; `montrer` reçoit le reçu sans attendre le reste. Faux
   * quand le réseau manque : refait, rien ne s'écrit deux fois.
   */
  async faire(
    id: string,
    versement: Versement,
    lignes: readonly LignePayee[],
    montrer: (recu: RecuCree | null) => void = () => undefined,
  ): Promise<boolean> {
    // Three outcomes: a receipt, `null` to go on without one, `undefined` to stop here and try
    // again later.
    const recu = versement.avecRecu ? await this.recus.creerRecu(versement, lignes) : null;
    montrer(recu ?? null);
    // Nothing is written yet: journal lines sent now would lack the receipt number.
    if (recu === undefined) return false;
    const complet = await this.ecrire(id, versement, this.ecrits(versement, lignes, recu));
    // As long as one lot has no answer, the payment stays unfinished and can be taken up again.
    if (complet) this.gardes.finir(id);
    return complet;
  }

  private ecrits(v: Versement, lignes: readonly LignePayee[], recu: RecuCree | null): Ecrit[] {
    // `true` comes first, so the cards land in the first array and the months in the second.
    const [cartes, mois] = [true, false].map((carte) =>
      lignes.filter(({ fiche }) => estCarte(fiche) === carte),
    ) as [LignePayee[], LignePayee[]];
    // One entry per card, but one per member for months. If A pays two months for A, one month and
    // a card for B, with a receipt, this gives `carte/B`, `mois/A`, `mois/B` and `recu`.
    return [
      ...cartes.map((carte) => this.carte(v, carte, recu)),
      ...[...grouperPar(mois, ({ p }) => p.id).values()].map((siens) => this.mois(v, siens, recu)),
      ...(recu ? [this.recu(v, recu)] : []),
    ];
  }

  private mois(v: Versement, lignes: LignePayee[], recu: RecuCree | null): Ecrit {
    const p = lignes[0]!.p;
    const mois = lignes.map(({ fiche }) => fiche.mois).join(', ');
    const montant = formatMontant(sommeMontants(lignes.map(({ fiche }) => fiche)));
    // Only the payer's own line cites the receipt here, and it then carries no notice, the receipt
    // having its own. Other members get a notice without a number.
    const titulaire = p.id === v.payeur.id ? recu : null;
    return {
      nom: `mois/${p.id}`,
      p,
      journal: `Cotisation de ${nomComplet(p)} : ${mois} (${montant})${surRecu(titulaire)}`,
      ...(!titulaire && { avis: { type: 'cotisation', valeurs: { mois, montant } } }),
    };
  }

  private carte(v: Versement, { p, fiche }: LignePayee, recu: RecuCree | null): Ecrit {
    const annee = anneeDeCarte(v);
    const montant = formatMontant(fiche.montant);
    const lui = p.id === v.payeur.id;
    const par = lui ? '' : ` payée par ${nomComplet(v.payeur)}`;
    const carte = `Carte de membre ${annee} de ${nomComplet(p)} (${montant})${par}`;
    return {
      nom: `carte/${p.id}`,
      p,
      journal: carte + surRecu(recu),
      ...((!lui || !recu) && { avis: { type: 'carte', valeurs: { annee, montant } } }),
    };
  }

  private recu(v: Versement, recu: RecuCree): Ecrit {
    const { numero, destinataire: p } = recu;
    const texte = phraseRecu({ ...recu, parNom: v.tresorier }, debutAnneeDe(v.groupe));
    return { nom: 'recu', p, avis: { type: 'recu', valeurs: { numero, texte } } };
  }

  /** Un avis refusé n'emporte pas le journal : chacun son lot. */
  private async ecrire(id: string, v: Versement, ecrits: readonly Ecrit[]): Promise<boolean> {
    const nommer = (ecrit: string) => this.gardes.nommer(id, ecrit);
    const parTuvo = v.parTuvo ? ' — préparée par Tuvo' : '';
    const journal = ecrits.flatMap(({ nom, p, journal: texte }) => {
      const complement = {
        cible: { id: String(p.id), nom: nomComplet(p) },
        ...(v.groupe && { groupeId: v.groupe.id }),
      };
      // Drawn and stored on the first attempt, found again on the next ones.
      const ligne = `j${nommer(`journal/${nom}`)}`;
      return texte ? this.g.ligneJournal('ajout', texte + parTuvo, complement, ligne) : [];
    });
    const avis = ecrits.flatMap(({ nom, p, avis: dit }) => {
      if (!dit) return [];
      const communs = { date: dateEnChiffres(v.date), tresorier: v.tresorier };
      // `communs` is spread last, so its date and treasurer win over the same keys in `valeurs`.
      const texte = rendreMessageAuto(dit.type, p, v.groupe, { ...dit.valeurs, ...communs });
      return [this.g.avisMembre(p, dit.type, texte, v.groupe, nommer(`avis/${nom}`))];
    });
    // All journal lines form one lot and each notice its own. One `false` among them makes the
    // whole result `false`, even if the others went through.
    const faits = await Promise.all([
      this.deposer(journal),
      ...avis.map(({ ops, alerter }) => this.deposer(ops, alerter)),
    ]);
    return faits.every(Boolean);
  }

  /** Faux quand rien ne dit si ce lot est passé. Refusé, il ne passera pas mieux plus tard. */
  private async deposer(ops: Ecriture[], ensuite?: () => void): Promise<boolean> {
    if (!ops.length) return true;
    try {
      await this.pourCeCompte(() => this.argent.ecrire(ops, true));
    } catch (cause) {
      // A passing failure gives `false`, so it will be tried again. Any other refusal counts as
      // done, otherwise the payment would never finish; `ensuite` is skipped in both cases.
      return !estPassager(cause);
    }
    // The alert waits for the write, so nobody is alerted to a notice that was not recorded.
    ensuite?.();
    return true;
  }
}

/**
 * Empty without a receipt, so callers can append it without testing.
 */
const surRecu = (recu: RecuCree | null): string => (recu ? ` — reçu n° ${recu.numero}` : '');
