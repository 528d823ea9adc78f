import type { Commission, Cotisation, Groupe, Membre } from '@commun/regles/enregistrements';
import { debutAnneeDe } from '@commun/regles/mois/mois';
import { liesDe, parentDe } from '@commun/regles/personnes/lies';
import {
  type Profil,
  ROLES_COMMISSION,
  anneeReglee,
  commissionsDuMembre,
  demandeMontantDe,
  dureeAnciennete,
  libelleDuProfil,
  moisEnRetard,
  moisPayesAnnee,
  nomCommission,
  profilNormalise,
} from '@commun/regles/personnes/membres';
import { initialesMembre, nomComplet } from '@commun/regles/personnes/noms';
import type { EtatCotisation } from '@commun/regles/personnes/statuts';
import { telAffiche } from '@commun/regles/personnes/telephone';

/** L'étiquette des responsables ; un simple membre n'en a pas. */
export const BADGES_ROLE: Readonly<Partial<Record<Profil, { l: string; c: string }>>> = {
  admin: { l: 'Admin', c: 'or' },
  superviseur: { l: 'Superviseur', c: 'orange' },
  tresorier: { l: 'Trésorier(e)', c: 'vert' },
};

const COULEURS_POSTE = { responsable: 'vert', adjoint: 'orange', membre: 'gris' } as const;

/** Où en est un membre cette année ; une tontine y met ses propres chiffres. */
export interface PointMembre {
  etat: EtatCotisation;
  /** La carte de membre de l'année est payée. */
  carte: boolean;
  tontine: { nb: number; note: number; aVerser: boolean } | null;
}

/** Ce que montre la liste d'un membre : la ligne et la tuile n'ont plus rien à décider. */
export interface ApercuMembre {
  m: Membre;
  nom: string;
  /** Ce qui le distingue d'un autre du même nom. */
  repere: string;
  ini: string;
  etat: EtatCotisation;
  demande: ReturnType<typeof demandeMontantDe>;
  resp: boolean;
  /** Couleur du bord de la tuile. */
  bord: '' | 'bord-resp' | 'bord-retard' | 'bord-ok';
  badge: { l: string; c: string } | null;
  badgeLong: string;
  /** Mois payés, et en retard, dans l'exercice. */
  payes: number;
  retard: number;
  anc: string;
  tel: string;
  telComplet: string;
  liens: number;
  titreLiens: string;
  comms: readonly { id: string; nom: string; role: string; cl: string }[];
  cm: boolean;
  tontine: { nb: number; note: number } | null;
  cotiser: boolean;
  modifier: boolean;
  voir: boolean;
  desactiver: boolean;
}

/** Ce qui vaut pour toute la liste. */
export interface CadreApercus {
  uid: string;
  /** La personne connectée gère le groupe, et ne fait pas que lire. */
  gere: boolean;
  estAdmin: boolean;
  lectureSeule: boolean;
  groupe: Groupe | null | undefined;
  exercice: number;
  aujourdhui: Date;
  cotisations: readonly Cotisation[];
  commissions: ReadonlyMap<string, Commission>;
  avecCarte: boolean;
  /** Toutes les fiches du groupe, puis celles où chercher un parent. */
  tous: readonly Membre[];
  parents: readonly Membre[];
  point: (membre: Membre) => PointMembre;
  repere: (id: string) => string;
}

export function apercuMembre(m: Membre, cadre: CadreApercus): ApercuMembre {
  const { groupe, exercice, cotisations, aujourdhui, tous } = cadre;
  const debut = debutAnneeDe(groupe);
  const { etat, carte, tontine } = cadre.point(m);
  const profil = profilNormalise(m);
  const admin = profil === 'admin';
  const lies = liesDe(m, tous);
  const parent = parentDe(m, cadre.parents);
  const aCotiser = () =>
    tontine ? tontine.aVerser : !anneeReglee(m, tous, cotisations, exercice, debut);
  return {
    m,
    nom: nomComplet(m),
    repere: cadre.repere(m.id),
    ini: initialesMembre(m),
    etat,
    demande: demandeMontantDe(m),
    resp: profil !== 'membre',
    bord: bordDe(profil, etat),
    badge: BADGES_ROLE[profil] ?? null,
    badgeLong: admin ? 'Admin' : libelleDuProfil(profil),
    payes: moisPayesAnnee(m, cotisations, exercice, debut),
    retard: moisEnRetard(m, cotisations, exercice, groupe, aujourdhui),
    anc: dureeAnciennete(m.anciennete, aujourdhui.getFullYear(), m.inactifJours),
    tel: telAffiche(m),
    telComplet: telAffiche(m, true),
    liens: lies.length + (parent ? 1 : 0),
    titreLiens: [
      lies.length && `Membres liés : ${lies.map(nomComplet).join(', ')}`,
      parent && `Lié à ${nomComplet(parent)}`,
    ]
      .filter(Boolean)
      .join(' · '),
    comms: commissionsDuMembre(m).flatMap(({ commissionId: id, role }) => {
      const nom = cadre.commissions.get(id)?.nom;
      const [poste, cl] = [ROLES_COMMISSION[role], COULEURS_POSTE[role]];
      return nom ? [{ id, nom: nomCommission(nom), role: poste, cl }] : [];
    }),
    cm: !tontine && cadre.avecCarte && carte,
    tontine,
    cotiser: cadre.gere && !cadre.lectureSeule && aCotiser(),
    modifier: cadre.gere && (!admin || m.id === cadre.uid),
    voir: !cadre.gere && !admin,
    desactiver: cadre.estAdmin && !admin && !cadre.lectureSeule,
  };
}

function bordDe(profil: Profil, etat: EtatCotisation): ApercuMembre['bord'] {
  if (profil === 'admin' || profil === 'tresorier') return 'bord-resp';
  if (etat === 'en-retard') return 'bord-retard';
  return etat && 'bord-ok';
}
