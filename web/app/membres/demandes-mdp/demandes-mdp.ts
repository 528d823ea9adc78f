import { Injectable, computed, effect, inject, linkedSignal, signal } from '@angular/core';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { FonctionsServeur } from '@commun/donnees/fonctions-serveur';
import { dejaLa } from '@commun/donnees/listes-suivies';
import { AvisCourant } from '@commun/kit/avis';
import {
  type DemandeMdp,
  demandesMdpVisibles,
  messageLienMdp,
  nbDemandesMdp,
  nomDemandeur,
  nouvellesDemandesMdp,
} from '@commun/regles/acces/demandes-mdp';
import { lienWa } from '@commun/regles/messages/lien-whatsapp';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { ouvrirApres } from '../../partage/ouvrir-apres';
import type { Attente } from '../../etat/gestion/attentes';
import { EspaceGestion } from '../../etat/gestion/espace-gestion';

export const WHATSAPP_OUVERT = "WhatsApp s'ouvre avec le message : appuyez sur Envoyer";

/**
 * Les membres qui ont oublié leur mot de passe, et ce que les responsables en font. La coquille de
 * gestion en fournit un : `providers: [DemandesMdp, { provide: MDP_OUBLIES, useExisting: DemandesMdp }]`.
 */
@Injectable()
export class DemandesMdp implements Attente {
  private readonly e = inject(EspaceGestion);
  private readonly serveur = inject(FonctionsServeur);
  private readonly avis = inject(AvisCourant);

  /** Qui ne fait que lire n'en voit aucune. */
  readonly liste = this.e.estGestion ? this.e.parGroupe('demandesMdp') : null;
  /** Renouvelé à chaque minute, et à l'ouverture de la fenêtre. */
  readonly maintenant = linkedSignal(() => this.e.minute());
  readonly visibles = computed(() =>
    demandesMdpVisibles(
      this.liste?.docs(),
      this.e.uid,
      this.maintenant(),
      dejaLa(this.e.membresTous()),
    ),
  );
  readonly nb = computed(() => nbDemandesMdp(this.visibles()));
  readonly ouverte = signal(false);
  /** Le compte dont la fiche s'ouvre depuis la fenêtre. */
  readonly fiche = signal<string | null>(null);

  private readonly action = new ActionEnCours();
  /** La demande dont on s'occupe. */
  readonly enCours = this.action.sujet;
  readonly erreur = this.action.erreur;

  private vues: { groupeId: string | null; ids: ReadonlySet<string> } | null = null;

  constructor() {
    // Refusée, la liste paraît vide : à son retour, tout y semblerait nouveau.
    effect(() => {
      if (!this.liste?.erreur()) this.annoncer(this.e.groupeId(), this.liste?.docs());
    });
  }

  /** Celle de ce membre, tant qu'elle attend. */
  attenteDe(uid: string): DemandeMdp | undefined {
    return this.visibles().find((d) => d.statut === 'attente' && String(d.uid) === uid);
  }

  ouvrir(): void {
    this.erreur.set('');
    this.maintenant.set(heureJuste());
    this.ouverte.set(true);
  }

  fermer(): void {
    if (!this.action.enCours()) this.ouverte.set(false);
  }

  /** À appeler dans le geste : WhatsApp s'ouvre dans une autre fenêtre. Vrai quand le lien est prêt. */
  envoyer(demande: DemandeMdp): Promise<boolean> {
    const { id } = demande;
    return this.action.faire(
      async () => {
        await ouvrirApres('page', async (aller) => {
          const recu = await this.serveur.agir('mdp-oublie', 'lien-gerant', { id });
          aller(lienWa(recu.numero, messageLienMdp(recu.prenom, recu.lien)));
        });
        const texte = `Lien pour un nouveau mot de passe envoyé par WhatsApp à ${nomDemandeur(demande)}`;
        const envoi = { ...cibleDe(demande), portee: 'individuel', nb: 1 };
        this.e.journaliser('notification', texte, envoi);
        this.avis.montrer(WHATSAPP_OUVERT, 4000);
      },
      "Le lien n'a pas pu être créé",
      id,
    );
  }

  refuser(demande: DemandeMdp): Promise<boolean> {
    const { id } = demande;
    return this.action.faire(
      async () => {
        const { auJournal } = await this.serveur.agir('mdp-oublie', 'refuser-demande', { id });
        if (!auJournal) {
          const texte = `Demande de mot de passe de ${nomDemandeur(demande)} refusée`;
          this.e.journaliser('validation', texte, cibleDe(demande));
        }
        this.avis.montrer('Demande refusée', 3000);
      },
      "Le refus n'a pas pu être enregistré",
      id,
    );
  }

  /** Pour ajouter le numéro qui manque au membre. */
  ouvrirFiche({ uid }: DemandeMdp): void {
    this.ouverte.set(false);
    this.fiche.set(String(uid));
  }

  /** La première liste d'un groupe n'annonce rien : elle était là avant. */
  private annoncer(groupeId: string | null, demandes: readonly DemandeMdp[] | undefined): void {
    if (!demandes) return;
    const avant = this.vues?.groupeId === groupeId ? this.vues.ids : null;
    const { nouvelles, connues } = nouvellesDemandesMdp(demandes, avant, this.e.uid);
    this.vues = { groupeId, ids: connues };
    if (!nouvelles[0]) return;
    const nom = nomDemandeur(nouvelles[0]);
    this.avis.montrer(`${nom} a oublié son mot de passe : envoyez-lui un lien`, 5000);
  }
}

/** Dans le journal de son groupe, même si un autre s'est ouvert pendant l'envoi. */
const cibleDe = (demande: DemandeMdp) => ({
  cible: { id: String(demande.uid), nom: nomDemandeur(demande) },
  ...(demande.groupeId && { groupeId: demande.groupeId }),
});
