import type { Retour } from '../../commun/regles/actions.ts';
import type { ActionsPaiementGroupe, DonNote } from '../../commun/regles/argent/actions.ts';
import { libellePaiement, texteDecision } from '../../commun/regles/argent/decisions-paiement.ts';
import { formatMontant } from '../../commun/regles/argent/montants.ts';
import { nomFournisseur } from '../../commun/regles/argent/paiements-suivis.ts';
import { typeWhatsappActif, whatsappStoppe } from '../../commun/regles/messages/whatsapp.ts';
import { numeroComplet } from '../../commun/regles/personnes/telephone.ts';
import { exigerOuvert, lireGroupe, personnesDuGroupe } from '../annuaire.ts';
import type { Appelant } from '../appelant.ts';
import { prevenir } from '../avis.ts';
import { facultatif, unId, uneListe, unTexte } from '../formes.ts';
import { lireChamps } from '../lecture.ts';
import { noterAuJournal } from '../journal.ts';
import { donsNotes } from '../paiements/dons.ts';
import type { PaiementGarde } from '../paiements/livres.ts';
import { changerStatut, encaisser, lirePaiement, parLien } from '../paiements/reglement.ts';
import { interdit, Refus } from '../refus.ts';
import { connecte, gerantDe, parAction, type Appel, type Fonction } from '../fonction.ts';

const MAX_VUS = 50;
const MOTIF_MAX = 140;
const DONS_MAX = 100;

/** Ce responsable a ces paiements sous les yeux. */
function vu(appel: Appel): object {
  const { magasin, corps, horloge } = appel;
  const { paiementIds } = lireChamps(corps, { paiementIds: uneListe(unId, MAX_VUS) });
  const qui = connecte(appel);
  if (!qui.gere) throw interdit();
  const data = { vuPar: { [qui.uid]: horloge.maintenant() } };
  const siens = [...new Set(paiementIds)].filter((id) =>
    qui.estDe(lirePaiement(magasin, id)?.groupeId),
  );
  if (siens.length) {
    magasin.ecrire(
      siens.map((id) => ({ collection: 'paiements', id, type: 'set', merge: true, data })),
    );
  }
  return { ok: true, n: siens.length };
}

type Decision = (
  appel: Appel,
  paiement: PaiementGarde,
  qui: Appelant,
  motif: string,
) => Retour<'paiement-groupe', 'valider'>;

/** La même décision une seconde fois dit qui l'a prise ; la décision contraire est refusée. */
function decider(choix: 'valide' | 'refuse', faire: Decision): Fonction {
  return (appel) => {
    const { magasin, corps } = appel;
    const { paiementId, motif = '' } = lireChamps(corps, {
      paiementId: unId,
      motif: facultatif(unTexte(MOTIF_MAX)),
    });
    return magasin.transaction(() => {
      const paiement = lirePaiement(magasin, paiementId);
      const qui = gerantDe(appel, paiement?.groupeId ?? '');
      if (!paiement) throw interdit();
      if (!parLien(paiement)) {
        throw new Refus(409, 'passerelle', 'Ce paiement se confirme de lui-même.');
      }
      if (qui.role === 'tresorier' && paiement.membreId === qui.uid) {
        throw interdit('Un autre responsable doit vérifier votre propre paiement.');
      }
      if (paiement.statut !== 'en_attente') return dejaDecide(paiement, choix);
      exigerOuvert(magasin, paiement.groupeId);
      return faire(appel, paiement, qui, motif.trim());
    });
  };
}

function dejaDecide({ verification }: PaiementGarde, choix: 'valide' | 'refuse'): object {
  const message = texteDecision(verification);
  const refuse = verification?.decision === 'refuse';
  if (message && refuse === (choix === 'refuse')) return { message };
  throw new Refus(409, 'deja-decide', message || 'Ce paiement n’attend plus de décision.');
}

const valider: Decision = ({ magasin, horloge, corps }, paiement, { uid, nom }) => {
  const { id } = paiement;
  const { don, autres } = lireChamps(corps, {
    don: facultatif(unId),
    autres: facultatif(uneListe(unId, DONS_MAX)),
  });
  const dons = don || autres ? donsNotes(magasin, paiement) : [];
  const memeArgent = dons.find((note) => (don ? note.id === don : !autres?.includes(note.id)));
  if (memeArgent && !don) return { memeArgent };
  if (don) exigerLeMeme(memeArgent, paiement);

  const leMs = horloge.maintenant();
  // D'abord le paiement : ses mois, une fois inscrits, ne le valideront pas une seconde fois.
  changerStatut(magasin, id, 'paye', { leMs, par: uid, parNom: nom, decision: 'valide' });
  if (don) {
    magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { don } }]);
    return {};
  }
  const ecart = encaisser(magasin, paiement, { uid, nom }, new Date(leMs));
  if (!ecart) return {};
  const message = `Paiement de ${paiement.membreNom} validé, mais ${formatMontant(ecart.montant)} n’ont pas pu s’enregistrer : ${ecart.raison}`;
  return { message };
};

/** Le don déjà noté tient lieu de ce paiement : il doit être là, et en compter tout l'argent. */
function exigerLeMeme(don: DonNote | undefined, { montant }: PaiementGarde): void {
  if (!don) throw new Refus(409, 'change', 'Ce don vient de changer : validez de nouveau.');
  if (don.montant >= montant) return;
  throw new Refus(
    409,
    'deja-paye',
    `Ce don n’est noté que pour ${formatMontant(don.montant)} : un administrateur peut l’annuler, puis valider.`,
  );
}

const refuser: Decision = (appel, paiement, { uid, nom }, motif) => {
  const { magasin, boite, horloge } = appel;
  const { id, groupeId, membreId, montant } = paiement;
  const decision = { leMs: horloge.maintenant(), par: uid, parNom: nom, decision: 'refuse', motif };
  changerStatut(magasin, id, 'refuse', decision);
  const moyen = nomFournisseur(paiement);
  const raison = motif ? ` : ${motif}` : '';
  const texte = `Votre paiement ${moyen} de ${formatMontant(montant)} (${libellePaiement(paiement)}) n’a pas été retrouvé par ${nom}${raison}. Si vous avez bien payé, montrez-lui votre reçu.`;
  prevenir(appel, groupeId, {
    a: [membreId],
    titre: 'Paiement non retrouvé',
    texte,
    type: 'rejet',
  });
  const groupe = lireGroupe(magasin, groupeId);
  const membre = personnesDuGroupe(magasin, groupe).find((m) => m.id === membreId);
  const numero = numeroComplet(membre);
  if (
    numero &&
    typeWhatsappActif(groupe.whatsapp, 'waveRefuse') &&
    !whatsappStoppe(membre?.whatsapp)
  ) {
    boite.deposer({ canal: 'whatsapp', a: numero, texte });
  }
  return {};
};

/** Ce que les comptes n'ont pas pu recevoir a été rendu au membre, ou enregistré à la main. */
function regler(appel: Appel): object {
  const { magasin, corps } = appel;
  const { paiementId: id } = lireChamps(corps, { paiementId: unId });
  magasin.transaction(() => {
    const paiement = lirePaiement(magasin, id);
    const qui = gerantDe(appel, paiement?.groupeId ?? '');
    if (!paiement) throw interdit();
    // Un autre responsable l'a déjà dit.
    if (!paiement.ecart) return;
    const { groupeId, membreId, membreNom, ecart } = paiement;
    exigerOuvert(magasin, groupeId);
    magasin.ecrire([{ collection: 'paiements', id, type: 'update', data: { ecart: null } }]);
    noterAuJournal(appel, qui, {
      groupeId,
      type: 'validation',
      texte: `Paiement en ligne de ${membreNom} réglé : ${formatMontant(ecart.montant)} (${ecart.raison})`,
      cible: { id: membreId, nom: membreNom },
    });
  });
  return {};
}

const ACTIONS: Record<keyof ActionsPaiementGroupe, Fonction> = {
  vu,
  valider: decider('valide', valider),
  refuser: decider('refuse', refuser),
  regler,
};

export const paiementGroupe = parAction(ACTIONS);
