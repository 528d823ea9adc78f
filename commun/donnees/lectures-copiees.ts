import type { SpecRequete } from '@commun/regles/documents';
import { enErreurApi } from './erreur-api';
import type { ErreurApi } from './erreur-api';
import type { EtatReseau } from './etat-reseau';
import type { FluxTempsReel } from './flux-temps-reel';
import type { CopieListe } from './liste-recue';
import { MemoireHorsLigne, cleMemoire, memorisable } from './memoire-hors-ligne';
import type { GenreCopie } from './memoire-hors-ligne';
import type { Recu } from './protocole-flux';

const COPIE_APRES_MS = 4_000;

/** Les lectures et les écoutes, doublées de la copie que l'appareil en garde. */
export class LecturesCopiees {
  readonly memoire = new MemoireHorsLigne();
  private readonly compte: () => string | null;
  private readonly flux: FluxTempsReel;
  private readonly reseau: EtatReseau;
  /** Celui dont l'appareil gardait les listes ; qui se connecte ensuite n'en a aucune à attendre. */
  private readonly compteDuDepart: string | null;

  /** `compte` donne l'uid ouvert : la copie de l'un ne va jamais à l'autre. */
  constructor(compte: () => string | null, flux: FluxTempsReel, reseau: EtatReseau) {
    this.compte = compte;
    this.flux = flux;
    this.reseau = reseau;
    this.compteDuDepart = compte();
  }

  /** Fait l'appel et en garde la réponse ; sans réseau, rend la dernière gardée. */
  async avecMemoire<T>(
    genre: GenreCopie,
    spec: SpecRequete | null,
    appeler: () => Promise<T>,
  ): Promise<T> {
    const uid = this.compte();
    if (!uid || (spec && !memorisable(spec))) return appeler();
    const cle = cleMemoire(uid, genre, spec);
    const copie = async () => (await this.memoire.lire(cle)) as T | undefined;
    if (this.reseau.horsLigne()) {
      const gardee = await copie();
      if (gardee !== undefined) return gardee;
    }
    try {
      const reponse = await appeler();
      if (this.compte() === uid) this.memoire.ecrire(cle, reponse);
      return reponse;
    } catch (cause) {
      const gardee = enErreurApi(cause).code === 'reseau' ? await copie() : undefined;
      if (gardee === undefined) throw cause;
      return gardee;
    }
  }

  /**
   * Écoute sur le flux ; montre la copie si rien ne vient dans les 4 s, ou dès que le réseau manque. `sur`
   * sait alors que c'en est une.
   */
  abonner<S extends SpecRequete>(
    spec: S,
    sur: (recu: Recu<S>, copie?: true) => void,
    err: (erreur: ErreurApi) => void,
  ): () => void {
    const uid = this.compte();
    if (!uid || !memorisable(spec)) return this.flux.abonner(spec, sur, err);
    const cle = cleMemoire(uid, 'flux', spec);
    let fini = false;
    let enLecture = false;
    const montrerCopie = async () => {
      if (fini || enLecture) return;
      enLecture = true;
      const gardee = (await this.memoire.lire(cle)) as Recu<S> | undefined;
      enLecture = false;
      if (gardee === undefined || fini || this.compte() !== uid) return;
      // Une fois suffit : la remontrer à chaque échec du réseau redessinerait toute la liste.
      finir();
      sur(gardee, true);
    };
    const montrer = () => void montrerCopie();
    const minuteur = setTimeout(montrer, COPIE_APRES_MS);
    // La copie ne sert plus : déjà montrée, données reçues, erreur ou arrêt.
    const finir = () => {
      fini = true;
      clearTimeout(minuteur);
      this.reseau.sansResultat.delete(montrer);
    };
    this.reseau.sansResultat.add(montrer);
    if (this.reseau.horsLigne()) montrer();
    // Elle se lit pendant que le flux s'ouvre : le serveur n'en enverra que la suite.
    const copie =
      'diff' in spec && uid === this.compteDuDepart
        ? (this.memoire.lire(cle) as CopieListe)
        : undefined;
    const arreter = this.flux.abonner(
      spec,
      (recu) => {
        if (!fini) finir();
        sur(recu);
        if (this.compte() === uid) this.memoire.ecrire(cle, recu);
      },
      (erreur) => {
        finir();
        err(erreur);
      },
      copie,
    );
    return () => {
      finir();
      arreter();
    };
  }
}
