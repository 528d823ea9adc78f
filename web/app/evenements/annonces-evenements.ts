import { DestroyRef, Injectable, inject, signal } from '@angular/core';
import { clientDeCeCompte, compteEncoreOuvert } from '@commun/donnees/ce-compte';
import { aRefuse } from '@commun/donnees/cle-envoi';
import { texteErreurAppel } from '@commun/donnees/texte-erreur';
import { GardesAppareil } from '@commun/donnees/gardes-appareil';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { modifierSousVersion } from '@commun/donnees/sous-version';
import type { ChampsDe } from '@commun/regles/collections';
import { HEURE_SERVEUR } from '@commun/regles/documents';
import type { AnnonceEvenement, Evenement, Groupe, Membre } from '@commun/regles/enregistrements';
import { expirationAnnonce, finJourEvenement } from '@commun/regles/evenements/echeances';
import { annoncePrevue } from '@commun/regles/evenements/evenements';
import { rendreMessageEvenement } from '@commun/regles/messages/messages-auto';
import { HEURE_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { joursAvant } from '@commun/regles/mois/mois';
import { pluriel } from '@commun/regles/textes/pluriel';
import { EspaceGestion } from '../etat/gestion/espace-gestion';
import {
  type DestinataireRappel,
  ErreurFonctionRappel,
  envoyerRappels,
} from '../messages/envoi-rappels';
import { type EnvoiTire, tirerEnvoi } from '../messages/envois-inacheves';
import { dansUnSeulOnglet } from '../partage/un-seul-onglet';
import { Plateforme } from '../plateforme/plateforme';

const SECONDE_MS = 1000;
const REESSAI_MS = 60 * SECONDE_MS;
/** Le temps que la liste montre ce qu'un autre appareil vient de faire. */
const LISTE_EN_RETARD_MS = 10 * SECONDE_MS;

/** L'annonce dont cet appareil s'est chargé, jusqu'à ce que tout soit écrit. */
interface AnnonceGardee extends EnvoiTire {
  /** Les destinataires, dans l'ordre de `ids`. */
  membres: string[];
  expireMs: number;
  /** Après ce moment, l'annonce ne sert plus à rien. */
  jusqua: number;
  /** Les messages sont dans les boites, et la personne le sait ; il reste les alertes et le journal. */
  deposee?: boolean;
}

interface Textes {
  /** Celui des messages envoyés, où le nom du membre reste à mettre. */
  modele: string;
  destinataires: readonly DestinataireRappel[];
}

/**
 * Annonce aux membres chaque nouvel événement, à l'heure prévue ou tout de suite. La coquille en tient
 * un, pour que l'annonce parte de n'importe quelle page.
 *
 * Le serveur n'en réserve l'envoi qu'à un appareil, qui écrit le sien dans l'événement : après une
 * coupure, il le reconnaît et reprend avec les mêmes ids, même rechargé.
 */
@Injectable()
export class AnnoncesEvenements {
  private readonly g = inject(EspaceGestion);
  private readonly k = clientDeCeCompte();
  private readonly encoreOuvert = compteEncoreOuvert();
  private readonly plateforme = inject(Plateforme);
  private readonly gardees = new GardesAppareil<AnnonceGardee>('wonsara_annonces');
  /** L'heure avant laquelle l'événement est laissé tranquille. */
  private readonly reessai = new Map<string, number>();
  /** Ceux dont l'échec est déjà dit. */
  private readonly echecs = new Set<string>();

  private readonly _enCours = signal<ReadonlySet<string>>(new Set());
  /** Les événements dont l'annonce part en ce moment, d'ici. */
  readonly enCours = this._enCours.asReadonly();

  constructor() {
    if (!this.g.estGestion) return;
    const minuteur = setInterval(() => this.verifier(), SECONDE_MS);
    inject(DestroyRef).onDestroy(() => clearInterval(minuteur));
  }

  /** Envoie maintenant l'annonce de cet événement. */
  async envoyer(id: string): Promise<void> {
    const evenement = this.g.evenements()?.find((e) => e.id === id);
    const groupe = this.g.groupe();
    if (!evenement || !groupe || !this.g.estGestion || this.bloque()) return;
    if (this.enCours().has(id) || !(annoncePrevue(evenement) || this.aReprendre(evenement))) return;
    if (!this.membresConnus()) {
      // La vérification de chaque seconde attend sans rien dire : ici, quelqu'un a touché le bouton.
      this.plateforme.erreur('La liste des membres manque : réessayez dans un instant', 5_000);
      return;
    }
    this.marquer(id, true);
    try {
      await dansUnSeulOnglet(`annonce-${id}`, () => this.annoncer(evenement, groupe));
    } finally {
      this.marquer(id, false);
    }
  }

  /**
   * « Ne pas envoyer ». Rend `envoyee` quand un autre appareil s'en est déjà chargé : l'annonce part,
   * et rien n'a changé. Lève l'erreur du serveur.
   */
  async annuler({ id, nom, groupeId }: Evenement): Promise<'annulee' | 'envoyee'> {
    let envoyee = false;
    const texte = `Annonce de l'événement « ${nom} » annulée`;
    const ligne = this.g.ligneJournal('modification', texte, groupeId ? { groupeId } : {});
    const annuler = (data: ChampsDe<'evenements'> | null) => {
      const statut = annonceDe(data)?.statut;
      envoyee = statut === 'envoyee';
      return statut === 'prevue' ? { 'annonce.statut': 'annulee' } : null;
    };
    await modifierSousVersion(this.k, { collection: 'evenements', id }, annuler, () => ligne);
    return envoyee ? 'envoyee' : 'annulee';
  }

  private verifier(): void {
    if (this.bloque() || !this.membresConnus()) return;
    const maintenant = heureJuste();
    const gardees = this.gardees.toutes();
    for (const evenement of dejaLa(this.g.evenements())) {
      if ((this.reessai.get(evenement.id) ?? 0) > maintenant) continue;
      const prevue =
        annoncePrevue(evenement) &&
        (evenement.annonce?.prevueMs ?? 0) <= maintenant &&
        joursAvant(evenement) >= 0;
      if (prevue || this.aReprendre(evenement, gardees)) void this.envoyer(evenement.id);
    }
  }

  private bloque(): boolean {
    return this.g.lectureSeule() || !this.g.fonctions().evenements;
  }

  /** Une liste encore en route, ou refusée, se lirait comme un groupe sans membre. */
  private membresConnus(): boolean {
    return this.g.pret() && !this.g.listes.membres.erreur();
  }

  /** Envoi commencé d'ici, et pas fini. */
  private aReprendre({ id, annonce }: Evenement, gardees = this.gardees.toutes()): boolean {
    return annonce?.statut === 'envoyee' && gardees[id]?.envoiId === (annonce.envoiId ?? '');
  }

  private async annoncer(evenement: Evenement, groupe: Groupe): Promise<void> {
    // Un autre groupe a pu s'ouvrir avant que vienne notre tour ; il le peut encore à chaque attente :
    // les membres et leurs messages se lisent donc ici.
    if (this.g.groupe()?.id !== groupe.id || !this.membresConnus()) return;
    const { id } = evenement;
    const gardee = this.gardees.lire(id) ?? this.tirer(evenement);
    const ecrire = this.redacteur(gardee.membres);
    let reservee: Evenement | null = null;
    try {
      reservee = await this.reserver(evenement, gardee.envoiId);
      if (!reservee) {
        this.gardees.oublier(id);
        this.reessai.set(id, heureJuste() + LISTE_EN_RETARD_MS);
        return;
      }
      // La liste d'un téléphone qui dormait peut avoir encore l'ancienne date.
      const suivie = { ...gardee, expireMs: expirationAnnonce(reservee) };
      await this.deposer(reservee, groupe, suivie, ecrire(reservee));
      this.reessai.delete(id);
      this.echecs.delete(id);
      this.gardees.oublier(id);
    } catch (cause) {
      this.reessai.set(id, heureJuste() + REESSAI_MS);
      // Le groupe s'est fermé, ou la personne en a changé : un autre avis le lui dit peut-être.
      if (this.g.groupe()?.id === groupe.id) this.dire(id, cause);
      if (reservee && aRefuse(cause)) await this.renoncer(id, gardee);
    }
  }

  private tirer(evenement: Evenement): AnnonceGardee {
    const membres = dejaLa(this.g.membres())
      .filter((m) => m.profil !== 'admin' && String(m.groupeId) === String(evenement.groupeId))
      .map((m) => String(m.id));
    const gardee = {
      ...tirerEnvoi(membres.length),
      membres,
      expireMs: expirationAnnonce(evenement),
      jusqua: Math.max(finJourEvenement(evenement) || 0, heureJuste() + HEURE_MS),
    };
    this.gardees.garder(evenement.id, gardee);
    return gardee;
  }

  /**
   * L'événement tel que le serveur le tient, quand son annonce est à cet appareil, aussi si la réponse
   * d'avant s'était perdue.
   */
  private async reserver(vu: Evenement, envoiId: string): Promise<Evenement | null> {
    const { id } = vu;
    let mienne = false;
    let lu = vu;
    const ecrite = await modifierSousVersion(this.k, { collection: 'evenements', id }, (data) => {
      const annonce = annonceDe(data);
      lu = { ...data, id };
      mienne = annonce?.statut === 'envoyee' && annonce.envoiId === envoiId;
      // Un autre vient de le ranger dans le passé : il n'y a plus rien à annoncer.
      const passe = joursAvant(lu) < 0 && joursAvant(vu) >= 0;
      if (annonce?.statut !== 'prevue' || passe) return null;
      return {
        'annonce.statut': 'envoyee',
        'annonce.envoyeeLe': HEURE_SERVEUR,
        'annonce.par': this.g.uid,
        'annonce.envoiId': envoiId,
      };
    });
    return ecrite || mienne ? lu : null;
  }

  /** Prend ce que les messages disent de chacun et du groupe, avant qu'un autre puisse s'ouvrir. */
  private redacteur(membres: readonly string[]): (evenement: Evenement) => Textes {
    const fiches = new Map(this.g.membresTous()?.map((m) => [String(m.id), m]));
    const destinataires = membres.map((membreId) => ({ membreId, membre: fiches.get(membreId) }));
    const groupe = this.g.groupeTextes();
    const valeurs = { tresorier: this.g.nomTresorier() };
    return (evenement) => {
      const message = (membre: Pick<Membre, 'prenom' | 'nom'> | undefined) =>
        rendreMessageEvenement('evenement', groupe, membre ?? null, valeurs, evenement);
      return {
        modele: message({ prenom: '{prenom}', nom: '{nom}' }),
        destinataires: destinataires.map(({ membreId, membre }) => ({
          membreId,
          prenom: membre?.prenom ?? '',
          texte: message(membre),
        })),
      };
    };
  }

  private async deposer(
    evenement: Evenement,
    groupe: Groupe,
    gardee: AnnonceGardee,
    { destinataires, modele }: Textes,
  ): Promise<void> {
    const { id, nom = '' } = evenement;
    const { uid: par } = this.g;
    const nb = destinataires.length;
    const suite = `« ${nom} » envoyée à ${pluriel(nb, 'membre')}`;
    const journal = `Annonce de l'événement ${suite}`;
    const complement = { portee: 'groupe', nb, groupeId: groupe.id } as const;
    const dire = () => {
      if (this.gardees.lire(id)?.deposee || !this.encoreOuvert()) return;
      this.gardees.garder(id, { ...gardee, deposee: true });
      this.plateforme.succes(`Annonce de ${suite}`, 4_000);
    };
    if (!nb) {
      dire();
      this.g.journaliser('notification', journal, complement);
      return;
    }
    try {
      await envoyerRappels(this.k, destinataires, {
        groupeId: groupe.id,
        groupeNom: groupe.nom ?? '',
        evenementId: id,
        titre: `${groupe.nom || 'Wonsara'} — Nouvel événement`,
        titreBoite: 'Nouvel événement',
        expireMs: gardee.expireMs,
        par,
        envoi: gardee,
        notes: () => ({
          trace: {
            groupeId: groupe.id,
            type: 'annonce',
            titre: `Nouvel événement « ${nom} »`,
            texte: modele,
            nb,
            portee: 'groupe',
            par,
            parNom: this.g.nomTresorier(),
          },
          journal: (_, ligne) => this.g.ligneJournal('notification', journal, complement, ligne),
        }),
        progres: (deposes) => deposes === nb && dire(),
      });
    } catch (cause) {
      if (!(cause instanceof ErreurFonctionRappel)) throw cause;
      // Chacun a son message ; seule l'alerte des téléphones manque.
      console.warn('Annonce (alertes) :', cause);
      if (cause.aReprendre) throw cause;
    }
  }

  /** Le premier échec se dit ; les suivants se réessaient sans bruit. */
  private dire(id: string, cause: unknown): void {
    if (this.echecs.has(id) || this.gardees.lire(id)?.deposee || !this.encoreOuvert()) return;
    this.echecs.add(id);
    const texte = texteErreurAppel(cause, {
      'permission-denied': "Accès refusé : votre compte n'a pas le droit d'envoyer cette annonce",
      autre: 'Envoi impossible',
    });
    this.plateforme.erreur(texte, 5_000);
  }

  /** Rend l'annonce aux autres appareils, quand le serveur a refusé l'envoi et n'en a rien gardé. */
  private async renoncer(id: string, { envoiId }: EnvoiTire): Promise<void> {
    try {
      const envoi = { collection: 'rappelsEnvois', id: envoiId };
      // Au serveur même : la copie de l'appareil ne prouve rien.
      const { exists } = await this.k.appel('POST', '/api/bd/get', envoi);
      if (exists !== false) return;
      await modifierSousVersion(this.k, { collection: 'evenements', id }, (data) => {
        const annonce = annonceDe(data);
        const mienne = annonce?.statut === 'envoyee' && annonce.envoiId === envoiId;
        const prevueMs = heureJuste() + REESSAI_MS;
        return mienne ? { 'annonce.statut': 'prevue', 'annonce.prevueMs': prevueMs } : null;
      });
      this.gardees.oublier(id);
    } catch {
      // On ne sait pas ce qui est arrivé : le prochain essai garde les mêmes ids.
    }
  }

  private marquer(id: string, part: boolean): void {
    const autres = [...this.enCours()].filter((e) => e !== id);
    this._enCours.set(new Set(part ? [...autres, id] : autres));
  }
}

const annonceDe = (data: object | null): AnnonceEvenement | null =>
  (data as Partial<Evenement> | null)?.annonce ?? null;
