/*
 * Turns a member's payments into a numbered receipt, which the member confirms or contests and an
 * administrator settles if it is contested. The receipt's statut carries the path: 'attente'
 * becomes 'confirme' or 'conteste', and 'conteste' becomes 'annule' or 'maintenu'. Each action
 * reads and changes its records inside one transaction, and treats a repeat of the same request as
 * a success without doing the work twice. Payments carry recuId and recuNumero, which is how a
 * second request finds the receipt they are already on.
 */
import type { Champs } from '../../commun/regles/documents.ts';
import { avecId } from '../../commun/regles/documents.ts';
import { sommeMontants } from '../../commun/regles/argent/ecritures.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { modeAvecRecu } from '../../commun/regles/argent/moyens-paiement.ts';
import {
  DELAI_REPONSE_MS,
  MOTIF_RECU_MAX,
  type LigneRecu,
  type Recu,
} from '../../commun/regles/argent/recus.ts';
import type { Cotisation, Membre } from '../../commun/regles/enregistrements.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { estCarte } from '../../commun/regles/personnes/statuts.ts';
import { idAleatoire } from '../../commun/regles/textes/id-aleatoire.ts';
import { exigerOuvert, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import { prevenir } from '../avis.ts';
import { noterAuJournal } from '../journal.ts';
import { parmi, unId, uneListe, unTexte } from '../formes.ts';
import { lireChamps } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { annulerCotisations, estEchu, VALIDE_SANS_REPONSE } from '../recus.ts';
import { interdit, Refus } from '../refus.ts';
import { administrateurDe, connecte, gerantDe, parAction, type Appel } from '../fonction.ts';

/** Douze mois pour le membre et trente personnes liées. */
const LIGNES_MAX = 400;

const refuser = (code: string, message: string) => new Refus(409, code, message);

const lireRecu = (magasin: Magasin, id: string): Recu => {
  const champs = magasin.champs('recus', id);
  if (!champs) throw new Refus(404, 'not-found', 'Ce reçu n’existe plus.');
  return { ...champs, id };
};

const changer = (magasin: Magasin, id: string, data: Champs) =>
  magasin.ecrire([{ collection: 'recus', id, type: 'update', data }]);

// ——— Créer

function creer(appel: Appel): object {
  const { magasin, corps, horloge } = appel;
  const demande = lireChamps(corps, {
    groupeId: unId,
    membreId: unId,
    cotisationIds: uneListe(unTexte(500, 1), LIGNES_MAX),
  });
  const { groupeId, membreId } = demande;
  const qui = gerantDe(appel, groupeId);
  if (membreId === qui.uid) throw interdit('Un autre responsable doit recevoir votre versement.');

  // Looking for an existing receipt, taking the number and marking the payments belong in one
  // transaction. Apart, two requests at once could put the same payment on two receipts.
  return magasin.transaction(() => {
    // A repeated id counts once. Left in, ['a', 'a'] would give two lines and double the amount.
    const ids = [...new Set(demande.cotisationIds)];
    const cotisations = ids.map((id) => lireCotisation(magasin, groupeId, id));
    // Comes before the checks and the number, so a repeated request gets its first receipt back
    // and uses up no number.
    const deja = recuCommun(magasin, cotisations);
    if (deja) return { id: deja.id, numero: deja.numero, total: deja.total };

    const personnes = personnesDuGroupe(magasin, lireGroupe(magasin, groupeId));
    const payeur = personnes.find((p) => p.id === membreId);
    const [type] = cotisations.map((c) => c.type);
    const siennes = [membreId, ...(payeur?.lies ?? []).map(String)];
    if (
      !payeur ||
      !modeAvecRecu(type) ||
      cotisations.some((c) => c.type !== type || !siennes.includes(c.membreId ?? ''))
    ) {
      throw refuser('recu', 'Ces versements ne donnent pas un même reçu.');
    }
    const id = idAleatoire();
    // Taken after the refusals above, so that a rejected request leaves no gap in the numbers.
    const numero = numeroSuivant(magasin, groupeId);
    const total = sommeMontants(cotisations);
    const creeMs = horloge.maintenant();
    const data: Champs = {
      groupeId,
      membreId,
      membreNom: nomComplet(payeur),
      numero,
      total,
      mode: type,
      par: qui.uid,
      parNom: qui.nom,
      statut: 'attente',
      creeMs,
      expireMs: creeMs + DELAI_REPONSE_MS,
      lignes: cotisations.map((c) => enLigne(c, personnes)),
    };
    // The receipt and the marks on its payments go in one write. recuCommun relies on those marks:
    // a payment without recuId would be accepted on another receipt.
    magasin.ecrire([
      { collection: 'recus', id, type: 'set', creer: true, data },
      ...ids.map((cotisationId) => ({
        collection: 'cotisations',
        id: cotisationId,
        type: 'update' as const,
        data: { recuId: id, recuNumero: numero },
      })),
    ]);
    return { id, numero, total };
  });
}

function lireCotisation(magasin: Magasin, groupeId: string, id: string): Cotisation {
  const document = magasin.lire('cotisations', id);
  if (!document.exists || document.data['groupeId'] !== groupeId) {
    throw refuser('recu', 'Un de ces versements vient d’être annulé.');
  }
  return avecId<Cotisation>(document);
}

/** Le reçu que ces versements ont déjà : sa réponse s'était perdue. */
function recuCommun(magasin: Magasin, cotisations: Cotisation[]): Recu | null {
  // One marked payment is enough to name the receipt, then the request has to match it exactly.
  // For a receipt of two lines, the same two ids in any order return it. One of them alone fails
  // on the length, 1 against 2, and both plus a new one fail because the new one has no recuId.
  const recuId = cotisations.find((c) => c.recuId)?.recuId;
  if (!recuId) return null;
  const recu = lireRecu(magasin, recuId);
  const memes = cotisations.every((c) => c.recuId === recuId);
  if (memes && recu.lignes?.length === cotisations.length) return recu;
  throw refuser('recu', `Un de ces versements est déjà sur le reçu n° ${recu.numero}.`);
}

const enLigne = (cotisation: Cotisation, personnes: Membre[]): LigneRecu => ({
  cotisationId: cotisation.id,
  membreId: cotisation.membreId,
  nom: nomComplet(personnes.find((p) => p.id === cotisation.membreId)),
  mois: cotisation.mois,
  nature: estCarte(cotisation) ? 'carte' : 'mensuelle',
  date: cotisation.date,
  montant: cotisation.montant,
});

/** Les numéros d'un groupe se suivent, sans trou ni reprise. */
function numeroSuivant(magasin: Magasin, groupeId: string): number {
  const cle = `recu/${groupeId}`;
  // The counter is kept as text, one for each group. Without one, counting starts from the highest
  // number among the stored receipts: if that is 7, 8 is saved and returned. It relies on the
  // caller's transaction to keep two requests from reading the same value.
  const numero = Number(magasin.lireReglage(cle) ?? dernierNumero(magasin, groupeId)) + 1;
  magasin.ecrireReglage(cle, String(numero));
  return numero;
}

function dernierNumero(magasin: Magasin, groupeId: string): number {
  const recus = magasin.chercher({
    collection: 'recus',
    filtres: [['groupeId', '==', groupeId]],
  });
  // A missing or unreadable number counts as 0, since one NaN would spoil the whole maximum. With
  // no receipts the result is 0, and the first number is 1.
  return recus.reduce((max, { data }) => Math.max(max, Number(data['numero']) || 0), 0);
}

// ——— Répondre

const DEJA_REPONDU = {
  confirme: 'Ce reçu est déjà confirmé.',
  conteste: 'Ce reçu est déjà contesté : l’administrateur décide.',
};

function repondre(appel: Appel): void {
  const { magasin, corps, horloge } = appel;
  const qui = connecte(appel);
  const { recuId, reponse, motif } = lireChamps(corps, {
    recuId: unId,
    reponse: parmi('confirme', 'conteste'),
    motif: unTexte(MOTIF_RECU_MAX),
  });
  // The transaction returns whether the deadline had passed instead of throwing. Thrown inside,
  // the refusal could undo the validation just written.
  const echu = magasin.transaction(() => {
    const recu = lireRecu(magasin, recuId);
    if (recu.membreId !== qui.uid) throw interdit();
    // Ses versements ont été retirés de la caisse, sans que personne ait tranché.
    if (recu.statut === 'annule' && !recu.decision) {
      throw refuser('annule', 'Ce reçu est annulé : il n’y a plus rien à confirmer.');
    }
    if (recu.statut !== 'attente') {
      // Ce qui suit une contestation en garde la réponse.
      const donnee = recu.statut === 'confirme' ? 'confirme' : 'conteste';
      // 'annule' and 'maintenu' both count as contested here: on a receipt already 'maintenu',
      // 'conteste' succeeds without effect and 'confirme' is refused.
      if (donnee !== reponse) throw refuser('deja-repondu', DEJA_REPONDU[donnee]);
      return false;
    }
    // Covers the time between the deadline and the next automatic validation. A late confirmation
    // ends here too: it succeeds, but the receipt is recorded as validated for lack of an answer.
    if (estEchu(recu, horloge.maintenant())) {
      changer(magasin, recuId, VALIDE_SANS_REPONSE);
      return true;
    }
    const conteste = reponse === 'conteste';
    changer(magasin, recuId, { statut: reponse, ...(conteste && { motif: motif.trim() }) });
    if (conteste) annoncerContestation(appel, recu, motif.trim());
    return false;
  });
  // Le reçu vient d'être validé, faute de réponse : le contester n'a plus d'effet, et il faut le dire.
  if (echu && reponse === 'conteste') {
    throw refuser('delai', 'Les 24 heures sont passées : ce reçu est validé.');
  }
}

function annoncerContestation(appel: Appel, recu: Recu, motif: string): void {
  const groupeId = recu.groupeId ?? '';
  // A person whose actif is missing counts as active; an explicit false is needed to leave them
  // out. The member who contests isn't notified of their own contestation.
  const admins = personnesDuGroupe(appel.magasin, lireGroupe(appel.magasin, groupeId)).filter(
    (p) => p.clientUid && p.actif !== false && p.id !== recu.membreId,
  );
  prevenir(appel, groupeId, {
    a: admins.map((p) => p.id),
    titre: 'Reçu contesté',
    page: 'cotisations',
    texte:
      `${recu.membreNom || 'Un membre'} conteste le reçu n° ${recu.numero} ` +
      `(${formatMontant(recu.total)})${motif && ` : « ${motif} »`}. À vous de décider.`,
  });
}

// ——— Décider

const DECISIONS = { annule: 'les versements sont annulés', maintenu: 'le reçu est maintenu' };

function decider(appel: Appel): object {
  const { magasin, corps, horloge } = appel;
  // Called for its refusal alone: the person is taken from administrateurDe, which has to wait
  // until the receipt has told which group is concerned.
  connecte(appel);
  const { recuId, decision } = lireChamps(corps, {
    recuId: unId,
    decision: parmi('annule', 'maintenu'),
  });
  return magasin.transaction(() => {
    const recu = lireRecu(magasin, recuId);
    const qui = administrateurDe(appel, recu.groupeId ?? '');
    const { statut } = recu;
    const parNom = recu.decision?.parNom ?? '';
    // A repeated decision succeeds and names whoever took it. A receipt cancelled because its last
    // payment was deleted has no decision, so 'annule' succeeds there with an empty parNom.
    if (statut === decision) return { parNom };
    if (statut === 'annule' || statut === 'maintenu') {
      const par = parNom && ` par ${parNom}`;
      throw refuser('deja-decide', `C’est déjà décidé${par} : ${DECISIONS[statut]}.`);
    }
    if (statut !== 'conteste') throw refuser('recu', 'Ce reçu n’est pas contesté.');
    // Placed after the repeat, so that a decision already taken can still be confirmed to the
    // caller once the group is closed.
    exigerOuvert(magasin, recu.groupeId ?? '');

    const le = horloge.maintenant();
    changer(magasin, recuId, { statut: decision, decision: { par: qui.uid, parNom: qui.nom, le } });
    // recu is the copy read before the change, so the journal and the notice below still give the
    // number and total that were contested.
    if (decision === 'annule') annulerCotisations(magasin, recu);
    const annule = decision === 'annule';
    const suite = annule ? 'versements annulés' : 'maintenu';
    noterAuJournal(appel, qui, {
      groupeId: recu.groupeId,
      type: annule ? 'suppression' : 'validation',
      texte: `Reçu n° ${recu.numero} contesté par ${recu.membreNom ?? ''} : ${suite} (${formatMontant(recu.total)})`,
      cible: { id: recu.membreId, nom: recu.membreNom },
    });
    direDecision(appel, recu, decision);
    return { parNom: qui.nom };
  });
}

/** À qui l'a contesté, et aux membres liés dont les versements s'en vont avec lui. */
function direDecision(appel: Appel, recu: Recu, decision: 'annule' | 'maintenu'): void {
  const { membreId = '', lignes = [], numero, total } = recu;
  // A line that names no member falls back on the receipt's own. The Set below leaves one notice
  // per person, so two payments by the same linked member make one. When the receipt is
  // maintained, its member alone is told.
  const payes = decision === 'annule' ? lignes.map((ligne) => ligne.membreId ?? membreId) : [];
  prevenir(appel, recu.groupeId ?? '', {
    a: [...new Set([membreId, ...payes])],
    titre: 'Reçu contesté',
    page: 'cotisations',
    texte: `Reçu n° ${numero} (${formatMontant(total)}) : ${DECISIONS[decision]}.`,
  });
}

export const recu = parAction({ creer, repondre, decider });
