// Les prêts du groupe et leurs remboursements.
import type { Membre } from '../enregistrements.ts';
import { lireMontant } from '../argent/montants.ts';
import { dateEnChiffres } from '../mois/dates-fr.ts';
import { dateIso } from '../mois/mois.ts';
import { entreesCaisse, sortiesCaisse } from '../prets/bilan.ts';
import { texteTauxPret } from '../prets/conditions.ts';
import type { Pret } from '../prets/enregistrements.ts';
import { moisLisible } from '../prets/mois-prets.ts';
import { estVerse, remboursePret, resteDu, statutLisible } from '../prets/suivi.ts';
import {
  celluleCompte,
  celluleDate,
  celluleNombre,
  celluleSomme,
  type FeuilleClasseur,
  texte,
  vides,
} from './cellules.ts';
import { nomEntier, rangerParId, trierParDate } from './donnees.ts';
import { dateJuste } from '../mois/heure-juste.ts';

/** Jour local d'une heure en millisecondes ; vide sans heure. */
const jourDe = (ms?: number) => (lireMontant(ms) > 0 ? dateIso(new Date(lireMontant(ms))) : '');

/**
 * Joins who decided, when, and why, leaving out what is missing. Any status other than "refuse"
 * reads as granted. The name is required for the first part, so a decision with only a reason
 * gives just the dash and the reason.
 */
function decision({ statut, decision }: Pret): string {
  const jour = jourDe(decision?.le);
  const verdict =
    decision?.parNom &&
    `${statut === 'refuse' ? 'Refusé' : 'Accordé'} par ${decision.parNom}` +
      (jour && ` le ${dateEnChiffres(jour)}`);
  return (verdict ?? '') + (decision?.motif ? ` — ${decision.motif}` : '');
}

/**
 * Returns the two sheets in a fixed order, loans then repayments. Both are built from the same
 * prepared list, so a borrower appears under the same number and name on each.
 */
export function feuillesPrets(
  prets: readonly Pret[],
  membres: readonly Membre[],
  maintenant = dateJuste(),
): [FeuilleClasseur, FeuilleClasseur] {
  const parId = rangerParId(membres);
  // The copy matters because sort works in place and the caller's list is read-only. Loans are
  // ordered by the time of the request.
  const tries = [...prets]
    .sort((a, b) => lireMontant(a.demandeMs) - lireMontant(b.demandeMs))
    .map((pret) => {
      // The member's present record comes first, then what the loan itself kept, and finally the
      // word "Membre", so a loan remains readable when its member is no longer found.
      const membre = parId.get(String(pret.membreId));
      return {
        pret,
        matricule: texte(membre?.matricule) || texte(pret.matricule),
        nom: nomEntier(membre) || texte(pret.membreNom) || 'Membre',
      };
    });
  // Used for the total of both sheets, so the repaid column of the loans and the list of
  // repayments close on the same figure.
  const rembourse = entreesCaisse(prets);
  // Titles take row 1, so three loans fill rows 2 to 4.
  const derniere = prets.length + 1;
  const resteTotal = prets.reduce((total, pret) => total + resteDu(pret), 0);

  // Each repayment is given its borrower and the reason of its loan, which it is not expected to
  // carry itself; these come after the spread and win over fields of the same name. The sort is
  // stable, so repayments of the same date stay in the order of the loans. A loan without
  // repayments adds no row.
  const remboursements = trierParDate(
    tries.flatMap(({ pret, matricule, nom }) =>
      (pret.remboursements ?? []).map((r) => ({ ...r, matricule, nom, motif: pret.motif })),
    ),
  );
  // The letters in the total rows depend on the column order: F is the amount paid out, N the
  // amount repaid and O the balance. Inserting a column means moving these letters, the counts of
  // blank cells and the widths together. The amount paid out is blank for a loan that estVerse
  // rejects, so it adds nothing to column F even though the amount requested is shown in E.
  return [
    {
      nom: 'Prêts',
      lignes: [
        [
          'Demandé le',
          'Matricule',
          'Membre',
          'Motif',
          'Montant demandé',
          'Montant versé',
          'Taux',
          'Intérêts',
          'Total à rembourser',
          'Durée (mois)',
          '1er remboursement',
          'Mensualité',
          'Statut',
          'Remboursé',
          'Reste dû',
          'Décision',
        ],
        ...tries.map(({ pret, matricule, nom }) => [
          celluleDate(jourDe(pret.demandeMs)),
          matricule,
          nom,
          texte(pret.motif),
          celluleNombre(pret.montant),
          estVerse(pret) ? celluleNombre(pret.montant) : '',
          texteTauxPret(pret),
          celluleNombre(pret.interets),
          celluleNombre(pret.total),
          celluleCompte(pret.duree),
          moisLisible(pret.debut),
          celluleNombre(pret.mensualite),
          statutLisible(pret, maintenant).texte,
          celluleNombre(remboursePret(pret)),
          celluleNombre(resteDu(pret)),
          decision(pret),
        ]),
        [
          'TOTAL',
          '',
          `${prets.length} prêt(s)`,
          ...vides(2),
          celluleSomme('F', 2, derniere, sortiesCaisse(prets)),
          ...vides(7),
          celluleSomme('N', 2, derniere, rembourse),
          celluleSomme('O', 2, derniere, resteTotal),
          '',
        ],
      ],
      largeurs: [12, 11, 22, 28, 14, 14, 16, 12, 14, 10, 15, 13, 13, 13, 13, 40],
    },
    {
      nom: 'Remboursements',
      lignes: [
        [
          'Date',
          'Matricule',
          'Membre',
          'Prêt (motif)',
          'Montant',
          'Mode de paiement',
          'Enregistré par',
        ],
        ...remboursements.map((r) => [
          celluleDate(r.date),
          r.matricule,
          r.nom,
          texte(r.motif),
          celluleNombre(r.montant),
          texte(r.mode),
          texte(r.parNom),
        ]),
        [
          'TOTAL',
          ...vides(3),
          celluleSomme('E', 2, remboursements.length + 1, rembourse),
          ...vides(2),
        ],
      ],
      largeurs: [12, 11, 22, 28, 14, 18, 22],
    },
  ];
}
