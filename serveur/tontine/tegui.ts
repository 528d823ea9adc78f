// Ce que le serveur fait de lui-même le jour du Tegui, quand personne n'a tiré au sort avant lui.
import { dateIso } from '../../commun/src/lib/regles/argent/ecritures.ts';
import type { Tontine } from '../../commun/src/lib/regles/tontine/enregistrements.ts';
import { deMois, jourTegui } from '../../commun/src/lib/regles/tontine/mois-tontine.ts';
import {
  estRemis,
  participantsSansTour,
  tourSansRecu,
} from '../../commun/src/lib/regles/tontine/tours.ts';
import { prevenir, type Avis } from '../avis.ts';
import type { Outils } from '../fonctions/fonction.ts';
import { changerTour, ecrireTontine, lireTontine } from './geste.ts';
import { aTous, tirerAuSort } from './tours.ts';

const HEURE_ANNONCE = 9;
const HEURE_TIRAGE = 12;

type OutilsTegui = Pick<Outils, 'magasin' | 'boite' | 'horloge'>;

/** À appeler chaque minute : annonce le tirage à 9 h, tire à 12 h. */
export function passerLesTegui(outils: OutilsTegui): void {
  const { magasin, horloge } = outils;
  const maintenant = new Date(horloge.maintenant());
  if (maintenant.getHours() < HEURE_ANNONCE) return;
  const filtres: [string, '==', string][] = [['mode', '==', 'tirage']];
  for (const { id } of magasin.chercher({ collection: 'tontines', filtres })) {
    const fait = leJourVenu(lireTontine(magasin, id), maintenant);
    if (!fait) continue;
    magasin.transaction(() => {
      ecrireTontine(magasin, id, fait.tontine);
      prevenir(outils, fait.tontine.groupeId ?? '', fait.avis);
    });
  }
}

function leJourVenu(tontine: Tontine, maintenant: Date): { tontine: Tontine; avis: Avis } | null {
  const aujourdhui = dateIso(maintenant);
  const tour = tontine.tours.find((t) => jourTegui(tontine, t.mois) === aujourdhui);
  if (!tour || tour.membreId || estRemis(tour)) return null;
  if (tourSansRecu(tontine, tour.mois) || !participantsSansTour(tontine).length) return null;
  const le = maintenant.getTime();
  if (maintenant.getHours() >= HEURE_TIRAGE) {
    return tirerAuSort(tontine, tour.mois, { le, par: 'wonsara', parNom: 'Wonsara' });
  }
  if (tour.annonceLe) return null;
  return {
    tontine: changerTour(tontine, tour.mois, { annonceLe: le }),
    avis: aTous(tontine, `Tirage au sort ${deMois(tour.mois)} aujourd'hui à ${HEURE_TIRAGE} h.`),
  };
}
