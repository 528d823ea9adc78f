/*
 * L'état de l'écran d'envoi, fourni par la page des rappels à ses morceaux :
 *
 *   Le choix          canal, modele, dest ; choisirCanal(), choisirModele(), choisirDest()
 *   À qui             destinataires, coches, cocher(), cocherTous() ; appareils : qui sera alerté
 *   Quoi              message(membre), imageActive ; joindreImage(), retirerImage()
 *   Envoyer           envoyerWa(membre) un à un ; notifier(membres, note)
 *
 * Le modèle, les destinataires et les envois WhatsApp du jour restent sur l'appareil, par groupe.
 */
import { Injectable, computed, effect, inject, signal, untracked } from '@angular/core';
import { clientDeCeCompte } from '@commun/donnees/ce-compte';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { type Suivie, dejaLa } from '@commun/donnees/listes-suivies';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import { lireFichierImage, redimensionnerImage } from '@commun/kit/images';
import type { Ecriture } from '@commun/regles/collections';
import type { Membre } from '@commun/regles/enregistrements';
import { TAILLE_MAX_AFFICHE, documentAffiche } from '@commun/regles/evenements/affiches';
import {
  dateLimiteDe,
  evenementsAVenir,
  expirationMessage,
  finJourEvenement,
  imageEvenementPossible,
} from '@commun/regles/evenements/echeances';
import {
  type CanalEnvoi,
  type ChoixMessage,
  type ContexteRappel,
  choixPermis,
  destinataireDuModele,
  destinatairesRappel,
  libelleDestinataire,
  modeleDuDestinataire,
  optionsDestinataires,
  valeursModele,
} from '@commun/regles/messages/destinataires';
import { lienWhatsapp } from '@commun/regles/messages/lien-whatsapp';
import { texteModeleWa } from '@commun/regles/messages/messages-auto';
import { type CleModele, MODELES_WA, remplirModele } from '@commun/regles/messages/modeles';
import { retardsDesTontines } from '@commun/regles/messages/retard-tontine';
import { type TraceEnvoi, champsTraceEnvoi } from '@commun/regles/messages/trace-envoi';
import { dateLocale, dateIso } from '@commun/regles/mois/mois';
import { nomComplet } from '@commun/regles/personnes/noms';
import { numeroComplet } from '@commun/regles/personnes/telephone';
import { idAleatoire } from '@commun/regles/textes/id-aleatoire';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';
import { ouvrirAdresse } from '../../partage/ouvrir-apres';
import { ErreurFonctionRappel, type ResultatEnvoiRappels, envoyerRappels } from '../envoi-rappels';
import type { Avancee } from '../notifications-en-cours';
import { tontinesDuGroupe } from '../tontines-du-groupe';
import { type ImageEvenement, garderImage, imageValable, lireImageGardee } from './image-gardee';

/** Ce que l'appareil garde du choix, pour chaque groupe. */
interface EtatCompositeur {
  modele: CleModele;
  dest: string;
  canal: CanalEnvoi;
  /** Le jour des envois WhatsApp, AAAA-MM-JJ. */
  jour: string;
  envoyes: string[];
}

type DetailsEnvoi = Partial<Omit<TraceEnvoi, 'type' | 'groupeId' | 'par' | 'parNom'>>;

/** Ce que les messages envoyés et le journal diront d'une notification ; d'un seul membre, son message à lui. */
export interface NoteEnvoi extends Required<Pick<TraceEnvoi, 'titre' | 'texte' | 'nb' | 'portee'>> {
  cible: { id: string; nom: string } | null;
  /** `alertes` : les membres dont un téléphone a sonné, `null` quand l'alerte a échoué. */
  ligne: (alertes: number | null) => string;
}

@Injectable()
export class ServiceRappels {
  readonly e = inject(EspaceGestion);
  private readonly k = inject(ClientDonnees);
  private readonly envois = clientDeCeCompte();

  readonly canal = signal<CanalEnvoi>('app');
  private readonly choix = signal<ChoixMessage>({ modele: 'retard', dest: 'en-retard' });
  /** Ce que l'appareil avait gardé peut ne plus se proposer : le type du groupe se sait après. */
  private readonly permis = computed(() => choixPermis(this.choix(), this.e.fonctions()));
  readonly modele = computed(() => this.permis().modele);
  readonly dest = computed(() => this.permis().dest);
  readonly texte = computed(() => texteModeleWa(this.modele(), this.e.textes()));
  /** Les membres à qui WhatsApp s'est ouvert aujourd'hui, dans l'ordre. */
  readonly envoyes = signal<readonly string[]>([]);
  readonly nonCoches = signal<ReadonlySet<string>>(new Set());
  readonly recherche = signal('');

  /** Les textes et les retards changent avec le jour, pas avec la minute. */
  private readonly aujourdhui = computed(() => dateIso(new Date(this.e.minute())));

  readonly image = signal<ImageEvenement | null>(null);
  /** L'événement dont l'adresse demande de parler, et son groupe : un autre peut s'ouvrir dessous. */
  readonly demande = signal<{ id: string; groupeId: string } | null>(null);
  private readonly demandeIci = computed(() => {
    const demande = this.demande();
    return demande?.groupeId === this.e.groupeId() ? demande.id : null;
  });
  /** Celui-là ; sans demande, le prochain. */
  readonly evenement = computed(() => {
    const aVenir = evenementsAVenir(this.e.evenements(), dateLocale(this.aujourdhui()));
    const demande = this.demandeIci();
    return demande ? aVenir.find(({ id }) => id === demande) : aVenir[0];
  });
  /** Pourquoi le modèle choisi ne peut pas partir ; vide quand il le peut. */
  readonly obstacle = computed(() => {
    if (this.modele() !== 'evenement' || this.evenement()) return '';
    return this.demandeIci() ? "Cet événement n'est plus à venir" : 'Aucun événement à venir';
  });
  readonly imagePermise = computed(() => imageEvenementPossible(this.modele(), this.evenement()));
  readonly imageActive = computed(() => {
    const image = this.imagePermise() ? this.image() : null;
    return image?.evt === String(this.evenement()?.id) ? image : null;
  });

  jour = dateIso();
  gid = '';

  readonly an = this.e.anCot;
  readonly bloque = computed(() => this.e.lectureSeuleRole || this.e.lectureSeule());
  readonly commissions = computed(() =>
    dejaLa(this.e.commissions()).map(({ id, nom = '' }) => ({ id, nom })),
  );
  readonly choixDest = computed(() =>
    optionsDestinataires(this.an(), this.commissions(), this.e.fonctions()),
  );
  readonly destNom = computed(() =>
    libelleDestinataire(this.dest(), this.an(), this.commissions()),
  );
  readonly modeleNom = computed(() => MODELES_WA[this.modele()]?.nom ?? 'Rappel');

  readonly tontineG = tontinesDuGroupe();
  readonly ctx = computed((): ContexteRappel => {
    const [maintenant, evenement] = [dateLocale(this.aujourdhui()), this.evenement()];
    return {
      maintenant,
      groupe: this.e.groupe(),
      cotisations: dejaLa(this.e.cotisations()),
      evenements: evenement ? [evenement] : [],
      commissions: this.commissions(),
      dest: this.dest(),
      ...retardsDesTontines(this.tontineG.docs(), maintenant),
    };
  });

  /** Les listes sans lesquelles tout le monde paraîtrait en retard, et une commission sans nom. */
  readonly listes = computed((): readonly Suivie[] => {
    const { membres, cotisations, evenements, commissions } = this.e.listes;
    return [membres, cotisations, evenements, commissions, this.tontineG];
  });
  readonly destinataires = computed((): Membre[] =>
    this.listes().every((liste) => liste.docs())
      ? destinatairesRappel(dejaLa(this.e.membres()), this.ctx())
      : [],
  );

  readonly jetons = this.k.ecouterSelon(() => {
    const groupeId = this.e.groupeId();
    if (!groupeId || this.e.lectureSeuleRole) return null;
    return { collection: 'jetonsPush', filtres: [['groupeId', '==', groupeId]] };
  });
  /** Les membres qui ont activé les notifications sur un téléphone. */
  readonly appareils = computed(
    () => new Set(dejaLa(this.jetons.docs()).map(({ membreId }) => String(membreId))),
  );
  readonly appareilsConnus = computed(() => !!this.jetons.docs() && !this.jetons.erreur());

  readonly coches = computed(() =>
    this.destinataires().filter(({ id }) => !this.nonCoches().has(String(id))),
  );
  readonly toutCoche = computed(() => {
    const nb = this.coches().length;
    if (!nb) return 'aucun';
    return nb === this.destinataires().length ? 'tous' : 'partie';
  });
  readonly envoyesSet = computed(() => new Set(this.envoyes()));
  readonly avecNumero = computed(() => this.destinataires().filter((m) => numeroComplet(m)));
  /** Le prochain à qui écrire sur WhatsApp. */
  readonly suivant = computed(() =>
    this.avecNumero().find(({ id }) => !this.envoyesSet().has(String(id))),
  );

  constructor() {
    let visee: string | null = null;
    effect(() => {
      const [groupeId, demande] = [this.e.groupeId(), this.demandeIci()];
      // Refusée, la liste est vide : cela ne veut pas dire que la commission n'existe plus.
      const { docs, erreur } = this.e.listes.commissions;
      const commissions = erreur() ? undefined : docs();
      untracked(() => {
        if (groupeId && groupeId !== this.gid) this.charger(groupeId);
        this.quitterCommissionPerdue(commissions);
        if (!groupeId || demande === visee) return;
        visee = demande;
        if (demande) this.annoncer();
      });
    });
  }

  // ——— Ce que l'appareil garde

  get cle(): string {
    return `dunevarosi_wa_${this.gid}`;
  }

  charger(groupeId: string): void {
    this.gid = groupeId;
    const garde = lireJson<Partial<EtatCompositeur>>(this.cle);
    const modele = garde?.modele && Object.hasOwn(MODELES_WA, garde.modele) ? garde.modele : null;
    const dest = garde?.dest || destinataireDuModele(modele ?? 'retard', '', this.commissions());
    this.choix.set({ modele: modele ?? 'retard', dest });
    this.jour = dateIso();
    const duJour = garde?.jour === this.jour && Array.isArray(garde.envoyes) ? garde.envoyes : [];
    this.envoyes.set(duJour.map(String));
    this.nonCoches.set(new Set());
    this.lireImage();
    this.canal.set('app');
  }

  garder(): void {
    if (!this.gid) return;
    const aujourdhui = dateIso();
    if (aujourdhui !== this.jour) {
      this.jour = aujourdhui;
      this.envoyes.set([]);
    }
    // Parler d'un événement demandé ne remplace pas le choix d'avant : « Relancer » y reviendra.
    const demande = this.demandeIci() && this.modele() === 'evenement';
    const choix = demande ? lireJson<Partial<EtatCompositeur>>(this.cle) : this.permis();
    const etat = { canal: this.canal(), jour: this.jour, envoyes: this.envoyes() };
    ecrireJson(this.cle, { modele: choix?.modele, dest: choix?.dest, ...etat });
  }

  /** Une commission supprimée n'a plus personne. */
  private quitterCommissionPerdue(commissions: readonly { id: string }[] | undefined): void {
    const dest = this.dest();
    if (!commissions || !dest.startsWith('c:')) return;
    if (commissions.some(({ id }) => dest === `c:${id}`)) return;
    this.choix.update((choix) => ({ ...choix, dest: 'tous' }));
    this.garder();
  }

  // ——— Le choix

  message(membre: Membre): string {
    return remplirModele(this.texte(), valeursModele(membre, this.ctx()));
  }

  choisirCanal(canal: CanalEnvoi): void {
    this.canal.set(canal);
    this.garder();
  }

  /** Repris par la personne, le modèle d'un événement parle de nouveau du prochain. */
  choisirModele(modele: CleModele): void {
    this.demande.set(null);
    this.changer(modele, destinataireDuModele(modele, this.dest(), this.commissions()));
  }

  choisirDest(dest: string): void {
    this.changer(modeleDuDestinataire(dest, this.modele()), dest);
  }

  private changer(modele: CleModele, dest: string): void {
    if (dest !== this.dest()) this.nonCoches.set(new Set());
    this.choix.set({ modele, dest });
    this.garder();
  }

  /** Parler d'un événement à tous les membres, sans ce qu'un autre message avait décoché. */
  private annoncer(): void {
    this.nonCoches.set(new Set());
    this.choix.set({ modele: 'evenement', dest: 'tous' });
  }

  cocher(membreId: string, oui: boolean): void {
    this.nonCoches.update((avant) => {
      const apres = new Set(avant);
      if (oui) apres.delete(String(membreId));
      else apres.add(String(membreId));
      return apres;
    });
  }

  cocherTous(oui: boolean): void {
    this.nonCoches.set(new Set(oui ? [] : this.destinataires().map(({ id }) => String(id))));
  }

  // ——— WhatsApp, un membre à la fois

  recommencer(): void {
    this.envoyes.set([]);
    this.garder();
  }

  /** À appeler dans le geste : la fenêtre s'ouvre tout de suite. */
  envoyerWa(membre: Membre): void {
    const numero = numeroComplet(membre);
    if (!numero || this.bloque() || this.obstacle()) return;
    const texte = this.message(membre);
    ouvrirAdresse(lienWhatsapp(numero, texte), 'fenetre');
    // Après minuit, garder commence une nouvelle liste.
    this.garder();
    const id = String(membre.id);
    if (this.envoyesSet().has(id)) return;
    this.envoyes.update((envoyes) => [...envoyes, id]);
    this.garder();
    const [titre, nom] = [this.modeleNom(), nomComplet(membre)];
    const cible = { id, nom };
    const complement = { portee: 'individuel', nb: 1, cible } as const;
    const journal = `Message WhatsApp « ${titre} » à ${nom}`;
    this.noterEnvoi(
      { titre, texte, cible },
      this.e.ligneJournal('notification', journal, complement),
    );
  }

  // ——— Les messages envoyés

  private noterEnvoi(details: DetailsEnvoi, ligne: readonly Ecriture[]): void {
    const groupeId = this.e.groupeId();
    if (!groupeId || this.e.lectureSeuleRole) return;
    const par = { par: this.e.uid, parNom: this.e.nomTresorier() };
    const data = champsTraceEnvoi({ ...details, ...par, type: 'whatsapp', groupeId });
    this.e
      .ecrire([
        { collection: 'messagesEnvoyes', id: idAleatoire(), type: 'set', creer: true, data },
        ...ligne,
      ])
      // Le message est parti : sa ligne manquante ne doit pas le faire croire perdu.
      .catch((cause: unknown) => console.warn('Messages envoyés :', cause));
  }

  // ——— L'image de l'événement

  lireImage(): void {
    this.image.set(lireImageGardee(this.gid));
  }

  /** Faux quand l'image ne se lit pas, ou ne peut pas être jointe. */
  async joindreImage(fichier: File): Promise<boolean> {
    const [groupeId, evenement] = [this.gid, this.evenement()];
    if (this.bloque() || !groupeId || !evenement || !this.imagePermise()) return false;
    const lue = await lireFichierImage(fichier);
    const data = lue && (await redimensionnerImage(lue, 1280, 0.85));
    if (!data) return false;
    const image: ImageEvenement = {
      data,
      nom: `evenement-${dateIso()}.jpg`,
      le: Date.now(),
      evt: String(evenement.id),
      jusqua: finJourEvenement(evenement),
    };
    garderImage(groupeId, image);
    // Un autre groupe s'est ouvert pendant la lecture : l'image attend dans le sien.
    if (groupeId !== this.gid) return true;
    this.image.set(image);
    this.choisirCanal('app');
    return true;
  }

  retirerImage(): void {
    this.image.set(null);
    garderImage(this.gid, null);
  }

  async imagePourEnvoi(): Promise<string | null> {
    const image = this.imageActive();
    if (!image) return null;
    if (!imageValable(image)) {
      this.retirerImage();
      return null;
    }
    if (image.data.length < TAILLE_MAX_AFFICHE) return image.data;
    return redimensionnerImage(image.data, 960, 0.72);
  }

  // ——— La notification

  /**
   * Dépose à chacun son message, et le note : `noter` reçoit ceux que la ligne raconte. Refaire le même envoi
   * après un échec ne fait que ce qui manque.
   */
  async notifier(
    membres: readonly Membre[],
    noter: (membres: readonly Membre[]) => NoteEnvoi,
    progres?: (avancee: Avancee) => void,
  ): Promise<ResultatEnvoiRappels & { image: boolean }> {
    const groupe = this.e.groupe();
    if (!groupe) throw new Error('Aucun groupe');
    // Tout se lit avant la première attente : le choix peut changer pendant qu'elle dure.
    const modele = this.modele();
    const evenement = modele === 'evenement' ? this.evenement() : undefined;
    const commission = this.dest().startsWith('c:') ? this.dest() : '';
    const sujet = JSON.stringify([this.texte(), commission]);
    const details = evenement && {
      details: JSON.stringify([evenement.nom, evenement.date, dateLimiteDe(evenement)]),
    };
    const { uid: par } = this.e;
    const parNom = this.e.nomTresorier();
    const destinataires = membres.map((membre) => ({
      membreId: String(membre.id),
      prenom: membre.prenom ?? '',
      texte: this.message(membre),
    }));
    const { id: groupeId, nom: groupeNom = '', logo = null } = groupe;
    const image = await this.imagePourEnvoi();
    const publier = () => {
      if (!image || !evenement) return;
      const data = documentAffiche(groupeId, image, evenement, this.e.uid);
      this.e
        .ecrire([{ collection: 'affichesEvenements', id: String(evenement.id), type: 'set', data }])
        // Sans affiche, les membres voient encore l'image de l'envoi.
        .catch(() => undefined);
    };
    try {
      const resultat = await envoyerRappels(this.envois, destinataires, {
        groupeId,
        groupeNom,
        logo,
        image,
        evenementId: evenement ? String(evenement.id) : null,
        titre: `${groupeNom} — Rappel`,
        expireMs: expirationMessage(modele, evenement),
        par,
        sujet,
        ...details,
        notes: (pour) => {
          const ids = new Set(pour.map(({ membreId }) => membreId));
          const { ligne, ...note } = noter(membres.filter(({ id }) => ids.has(String(id))));
          const texte = pour.length === 1 ? pour[0]!.texte : note.texte;
          const { portee, nb, cible } = note;
          const complement = { groupeId, portee, nb, cible };
          return {
            trace: { ...note, texte, type: 'rappel', groupeId, image: !!image, par, parNom },
            journal: (alertes, id) =>
              this.e.ligneJournal('notification', ligne(alertes), complement, id),
          };
        },
        progres: (deposes, total) => progres?.({ deposes, total }),
      });
      publier();
      return { ...resultat, image: !!image };
    } catch (cause) {
      if (cause instanceof ErreurFonctionRappel) publier();
      throw cause;
    }
  }
}
