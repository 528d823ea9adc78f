// Les reçus des derniers versements remis en main propre : confirmés, un contesté, un en attente.
import { DELAI_REPONSE_MS } from '../../commun/regles/argent/recus.ts';
import { modeAvecRecu } from '../../commun/regles/argent/moyens-paiement.ts';
import { avecId, type Champs } from '../../commun/regles/documents.ts';
import type { Cotisation, Membre } from '../../commun/regles/enregistrements.ts';
import { HEURE_MS } from '../../commun/regles/mois/durees.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { estCarte } from '../../commun/regles/personnes/statuts.ts';
import type { Magasin } from '../magasin.ts';
import type { Graine } from './graine.ts';

/** À appeler une fois le groupe écrit. `sauf` : un reçu à confirmer couvrirait l'écran de ces comptes. */
export function semerRecus(
  g: Graine,
  magasin: Magasin,
  groupeId: string,
  sauf: readonly string[],
): void {
  // Limited to 40 members, because each of them costs a separate search of the contributions
  // below.
  const membres = magasin
    .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
    .map((d) => avecId<Membre>(d))
    .filter(({ id, actif, tel }) => actif && tel && !sauf.includes(id))
    .slice(0, 40);
  // Pairs each contribution with its member, keeps those whose payment mode calls for a receipt
  // and which are not cards, then sorts by date, oldest first. A missing date sorts as the
  // earliest. The last 20, hence the most recent, are kept.
  const remises = membres
    .flatMap((membre) => {
      const filtres: [string, '==', string][] = [['membreId', '==', membre.id]];
      return magasin
        .chercher({ collection: 'cotisations', filtres })
        .map((d) => ({ membre, c: avecId<Cotisation>(d) }));
    })
    .filter(({ c }) => modeAvecRecu(c.type) && !estCarte(c))
    .sort((a, b) => (a.c.date ?? '').localeCompare(b.c.date ?? ''))
    .slice(-20);

  remises.forEach(({ membre, c }, i) => {
    // Counts back from the newest: with 20 entries, index 19 gives 0 (awaiting an answer), index
    // 18 gives 1 (contested), and the rest are confirmed.
    const reste = remises.length - 1 - i;
    const numero = i + 1;
    // Sans tirage au hasard : les personnes semées ensuite restent les mêmes.
    const id = `demoRecu${String(numero).padStart(12, '0')}`;
    // The two newest receipts are dated from now, 2 and 3 hours ago, whatever the day of their
    // contribution. The others take 11:00 on that day.
    const creeMs =
      reste < 2
        ? g.aujourdhui.getTime() - (reste + 2) * HEURE_MS
        : new Date(`${c.date}T11:00:00`).getTime();
    // Among confirmed receipts, those whose number is a multiple of 3 (3, 6, 9…) are also marked
    // `auto`.
    const suite: Champs =
      reste === 0
        ? { statut: 'attente' }
        : reste === 1
          ? { statut: 'conteste', motif: 'Je n’ai pas remis autant' }
          : { statut: 'confirme', ...(numero % 3 === 0 && { auto: true }) };
    g.poser('recus', id, {
      groupeId,
      numero,
      membreId: membre.id,
      membreNom: nomComplet(membre),
      total: c.montant,
      mode: c.type,
      par: c.tresorierId,
      parNom: c.tresorier,
      creeMs,
      expireMs: creeMs + DELAI_REPONSE_MS,
      ...suite,
      lignes: [
        {
          cotisationId: c.id,
          membreId: membre.id,
          nom: nomComplet(membre),
          mois: c.mois,
          nature: 'mensuelle',
          date: c.date,
          montant: c.montant,
        },
      ],
    });
    // The id is separated out so that it serves as the key and is not written among the fields.
    const { id: cotisationId, ...champs } = c;
    // Completes the link in both directions: the receipt's line names the contribution, and the
    // contribution now names its receipt.
    g.poser('cotisations', cotisationId, { ...champs, recuId: id, recuNumero: numero });
  });
}
