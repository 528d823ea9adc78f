import { EFFACER_CHAMP, type Champs } from '../../commun/regles/documents.ts';
import { JOUR_MS } from '../../commun/regles/mois/durees.ts';
import { dateLocale } from '../../commun/regles/mois/mois.ts';
import { nomComplet } from '../../commun/regles/personnes/noms.ts';
import { tirerCodeGroupe } from '../code-groupe.ts';
import { unId } from '../formes.ts';
import { noterAuJournal } from '../journal.ts';
import { lireChamps, texte } from '../lecture.ts';
import type { Magasin } from '../magasin.ts';
import { oublierContacts } from '../mdp/contacts.ts';
import { hacheDepart } from '../mdp/depart.ts';
import { garderLiens, retirerAppareils } from '../mdp/poser.ts';
import { interdit, Refus } from '../refus.ts';
import { estSimpleMembre } from '../simple-membre.ts';
import { administrateurDe, parAction, type Appel } from '../fonction.ts';

/** Comptes d'un lot : l'application en redemande un tant qu'il en reste. */
const LOT_MDP = 200;

export const compte = parAction({
  /** Donne un matricule au groupe qui n'en a pas ; celui que les membres connaissent ne change plus. */
  codeGroupe(appel) {
    const { magasin, corps } = appel;
    const id = texte(corps, 'groupeId');
    administrateurDe(appel, id);
    return magasin.transaction(() => {
      const groupe = magasin.champs('groupes', id) ?? {};
      const code = texte(groupe, 'code') || tirerCodeGroupe(magasin, groupe['type']);
      magasin.ecrire([{ collection: 'groupes', id, type: 'update', data: { code } }]);
      return { code };
    });
  },

  /** Fait revenir un membre désactivé ou parti, ou accepte une inscription qui attend. */
  async reactiver(appel) {
    const { magasin } = appel;
    const { uid } = lireChamps(appel.corps, { uid: unId });
    const { groupeId } = ficheARendre(appel, uid);
    // Haché avant la transaction : rien ne s'attend pendant qu'elle est ouverte.
    const hache = compteFerme(appel, uid) ? await hacheDepart(magasin, groupeId) : '';
    return magasin.transaction(() => {
      const { qui, fiche } = ficheARendre(appel, uid);
      if (fiche['actif'] !== false) return { ok: true, auJournal: true };
      const adhesion = !!fiche['adhesionAttente'];
      const rendre = !adhesion && !!hache && compteFerme(appel, uid);
      // Ce mot de passe, que tout le groupe connaît, n'ouvre pas le compte d'un responsable.
      const depart = rendre && estSimpleMembre(magasin, uid);
      const data = {
        actif: true,
        inactifJours: Number(fiche['inactifJours'] ?? 0) + joursInactifs(appel, fiche),
        ...Object.fromEntries(ABSENCE.map((nom) => [nom, EFFACER_CHAMP])),
        ...(rendre && { mdpProvisoire: true }),
      };
      magasin.ecrire([{ collection: 'members', id: uid, type: 'update', data }]);
      if (rendre) rendreAcces(appel, uid, hache);
      // Une inscription acceptée se lit dans la liste des membres.
      if (!adhesion) {
        const nom = nomComplet(fiche);
        const mdp = depart ? ' (mot de passe par défaut du groupe)' : '';
        const texte = `${nom} réactivé${mdp}`;
        const ligne = { groupeId, type: 'modification', texte, cible: { id: uid, nom } } as const;
        noterAuJournal(appel, qui, ligne);
      }
      return { ok: true, adhesion, motDePasseParDefaut: depart, auJournal: true };
    });
  },

  /** Donne le mot de passe de départ du groupe à ceux qui n'en ont pas encore choisi un. */
  async mdpDefaut(appel) {
    const { magasin, comptes } = appel;
    const { groupeId } = lireChamps(appel.corps, { groupeId: unId });
    administrateurDe(appel, groupeId);
    const hache = await hacheDepart(magasin, groupeId);
    return magasin.transaction(() => {
      const jamaisVenus = magasin
        .chercher({ collection: 'members', filtres: [['groupeId', '==', groupeId]] })
        .filter(({ id, data }) => {
          if (data['mdpProvisoire'] !== true || data['supprime'] === true) return false;
          // Nommé, il entre par son lien, que ce mot de passe userait.
          if (data['contactConfirme']) return false;
          const sien = comptes.compte(id);
          // Relié à un autre groupe, ou administrateur ailleurs, son compte n'est pas qu'à ce groupe.
          const seul = comptes.delaPersonne(id).length < 2 && !magasin.lire('admins', id).exists;
          const aDonner = sien?.mdp !== hache && (sien?.etat ?? 'actif') === 'actif';
          return seul && aDonner && !dejaConnecte(magasin, id);
        });
      const lot = jamaisVenus.slice(0, LOT_MDP);
      for (const { id } of lot) {
        if (!comptes.compte(id)) comptes.creer(id, {});
        comptes.changerMdp(id, hache);
      }
      const nb = lot.length;
      return { ok: true, appliques: nb, traites: nb, reste: jamaisVenus.length - nb };
    });
  },
});

/** Entrée une fois, la personne est peut-être en train de choisir son mot de passe. */
const dejaConnecte = (magasin: Magasin, uid: string): boolean =>
  magasin.chercher({ collection: 'sessions', filtres: [['uid', '==', uid]] }).length > 0;

/** Ce que l'absence a laissé sur la fiche. */
const ABSENCE = [
  ...['desactiveLe', 'quitte', 'suppressionCompte'],
  ...['adhesionAttente', 'demandeReactivation'],
];

function ficheARendre(appel: Appel, uid: string) {
  const fiche = appel.magasin.champs('members', uid) ?? {};
  const groupeId = texte(fiche, 'groupeId');
  const qui = administrateurDe(appel, groupeId);
  if (fiche['supprime'] === true) {
    throw new Refus(409, 'supprime', 'Ce membre a été supprimé définitivement');
  }
  if (fiche['profil'] === 'admin') throw interdit();
  return { qui, fiche, groupeId };
}

/** Parti de lui-même, il n'a plus de connexion ; administrateur d'un autre groupe, il garde la sienne. */
function compteFerme({ magasin, comptes }: Appel, uid: string): boolean {
  const fiche = magasin.champs('members', uid) ?? {};
  const parti = fiche['quitte'] === true || !!fiche['suppressionCompte'];
  return (parti || comptes.compte(uid)?.etat !== 'actif') && !magasin.lire('admins', uid).exists;
}

function rendreAcces(appel: Appel, uid: string, hache: string): void {
  const { magasin, comptes } = appel;
  if (!comptes.compte(uid)) comptes.creer(uid, {});
  // Les responsables connaissent ce mot de passe : il n'ouvre pas les autres groupes de la personne.
  garderLiens(appel, uid);
  oublierContacts(magasin, uid);
  comptes.changerEtat(uid, 'actif');
  comptes.changerMdp(uid, hache);
  retirerAppareils(magasin, uid, 'mdp');
}

/** Une inscription qui attendait n'a pas été une absence. */
function joursInactifs({ horloge }: Appel, fiche: Champs): number {
  const depuis = dateLocale(texte(fiche, 'desactiveLe')).getTime();
  return depuis ? Math.max(0, Math.floor((horloge.maintenant() - depuis) / JOUR_MS)) : 0;
}
