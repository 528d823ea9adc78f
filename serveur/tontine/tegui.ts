// Ce que le serveur fait de lui-même le jour du Tegui, quand personne n'a tiré au sort avant lui.
import { dateIso } from '../../commun/regles/mois/mois.ts';
import type { Tontine } from '../../commun/regles/tontine/enregistrements.ts';
import { deMois, jourTirageAuto } from '../../commun/regles/tontine/mois-tontine.ts';
import { estRemis, participantsSansTour, tourSansRecu } from '../../commun/regles/tontine/tours.ts';
import { estFerme, lireGroupe } from '../annuaire.ts';
import { prevenir, type Avis } from '../avis.ts';
import type { Outils } from '../fonction.ts';
import { changerTour, ecrireTontine, lireTontine } from './geste.ts';
import { aTous, tirerAuSort } from './tours.ts';

const HEURE_ANNONCE = 9;
const HEURE_TIRAGE = 12;

type OutilsTegui = Pick<Outils, 'magasin' | 'boite' | 'horloge'>;

/**
 * À appeler chaque minute : annonce le tirage à 9 h, tire à 12 h. Un tirage empêché ce jour-là, par un
 * serveur arrêté ou une cagnotte que personne n'avait confirmée, se fait le premier jour possible.
 */
export function passerLesTegui(outils: OutilsTegui): void {
  const { magasin, horloge } = outils;
  const maintenant = new Date(horloge.maintenant());
  if (maintenant.getHours() < HEURE_ANNONCE) return;
  const filtres: [string, '==', string][] = [['mode', '==', 'tirage']];
  for (const { id } of magasin.chercher({ collection: 'tontines', filtres })) {
    const fait = leJourVenu(lireTontine(magasin, id), maintenant);
    // Il attend aussi la réponse à une demande de suppression du groupe.
    if (!fait || estFerme(lireGroupe(magasin, fait.tontine.groupeId ?? ''))) continue;
    magasin.transaction(() => {
      ecrireTontine(magasin, id, fait.tontine);
      prevenir(outils, fait.tontine.groupeId ?? '', fait.avis);
    });
  }
}

function leJourVenu(tontine: Tontine, maintenant: Date): { tontine: Tontine; avis: Avis } | null {
  const aujourdhui = dateIso(maintenant);
  const venu = (mois: string) => jourTirageAuto(tontine, mois, aujourdhui) === aujourdhui;
  const tour = tontine.tours.find((t) => !t.membreId && !estRemis(t) && venu(t.mois));
  if (!tour || tourSansRecu(tontine, tour.mois) || !participantsSansTour(tontine).length) {
    return null;
  }
  const le = maintenant.getTime();
  const annonce = !!tour.annonceLe && dateIso(new Date(tour.annonceLe)) === aujourdhui;
  if (maintenant.getHours() >= HEURE_TIRAGE) {
    // Annoncé le matin même, ou pas du tout : le tirage se fait devant tout le monde.
    return annonce
      ? tirerAuSort(tontine, tour.mois, { le, par: 'wonsara', parNom: 'Wonsara' })
      : null;
  }
  if (annonce) return null;
  return {
    tontine: changerTour(tontine, tour.mois, { annonceLe: le }),
    avis: aTous(tontine, `Tirage au sort ${deMois(tour.mois)} aujourd'hui à ${HEURE_TIRAGE} h.`),
  };
}
