/*
 * Loads one message by its id, shows it, and leads the reader to the page it points to or to the
 * sign-in page. Each new id starts `charger`, which reads the message, then the sending it refers
 * to, and sets the state. A missing network is retried on a timer, while other failures end as
 * `perime`. Answers for an id that is no longer the current one are dropped.
 */
import {
  Component,
  DestroyRef,
  computed,
  effect,
  inject,
  input,
  signal,
  untracked,
} from '@angular/core';
import { Router } from '@angular/router';
import { ADRESSE_SERVEUR, ClientDonnees } from '@commun/donnees/client-donnees';
import { enErreurApi } from '@commun/donnees/erreur-api';
import { Icone } from '@commun/kit/icone';
import type { Champs, DocumentBrut } from '@commun/regles/documents';
import type { MessageBoite } from '@commun/regles/enregistrements';
import { finDeLecture, pageDuMessage, tempsDe, titreMessage } from '@commun/regles/messages/boite';
import { jourEtMois } from '@commun/regles/mois/dates-fr';
import { NOM_PRODUIT } from '@commun/regles/produit';
import { Acces } from '../../partage/acces';
import { HaloOr } from '../../plateforme/halo';

/**
 * Any field may be missing, and an empty object stands for a message not loaded yet or not found.
 */
type Rappel = Partial<MessageBoite>;
type EnvoiPublic = { groupeNom?: string; logo?: string; image?: string };

/** Entre deux essais, tant que le réseau manque. */
const ESSAI_MS = 5_000;

/** Un message de la boite, ouvert par son lien ou par une notification, avec ou sans session. */
@Component({
  selector: 'w-rappel-public',
  imports: [HaloOr, Icone],
  templateUrl: './rappel-public.html',
  styleUrl: './rappel-public.css',
})
export class RappelPublic {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);
  private readonly acces = inject(Acces);
  private readonly serveur = inject(ADRESSE_SERVEUR);

  /** L'id que porte l'adresse. */
  readonly id = input('');

  protected readonly etat = signal<'chargement' | 'sans-reseau' | 'perime' | 'ok'>('chargement');
  private readonly rappel = signal<Rappel>({});
  private readonly envoi = signal<EnvoiPublic>({});
  private minuteur: ReturnType<typeof setTimeout> | undefined;

  /**
   * The sending's name and logo win over those of the message's group, and the product name comes
   * last. `||` is used so that an empty string falls through as well.
   */
  protected readonly m = computed(() => {
    const [rappel, envoi] = [this.rappel(), this.envoi()];
    const creeLe = tempsDe(rappel.creeLe);
    const deGroupe =
      rappel.groupeId &&
      `${this.serveur}/.netlify/functions/logo-groupe?g=${encodeURIComponent(rappel.groupeId)}`;
    return {
      groupe: envoi.groupeNom || rappel.groupeNom || NOM_PRODUIT,
      logo: envoi.logo || deGroupe,
      titre: titreMessage(rappel) + (creeLe ? ` · ${jourEtMois(new Date(creeLe))}` : ''),
      image: envoi.image,
      texte: rappel.texte,
      fin: finDeLecture(rappel.expireLe),
    };
  });
  private readonly lien = computed(() => pageDuMessage(this.rappel().lien));
  protected readonly bouton = computed(() => {
    if (this.k.session()) return this.lien() ? 'Ouvrir' : "Voir l'état de mes cotisations";
    return `Se connecter pour ${this.lien() ? 'ouvrir' : "voir l'état de mes cotisations"}`;
  });

  constructor() {
    // Dans l'application installée, le message suivant arrive sur la page ouverte.
    effect(() => {
      // The id is read outside `untracked`, so that it alone restarts the load; signals read while
      // loading do not.
      const id = this.id();
      untracked(() => void this.charger(id));
    });
    inject(DestroyRef).onDestroy(() => clearTimeout(this.minuteur));
  }

  protected quitter(): void {
    const connecte = !!this.k.session();
    // The wanted page is noted before leaving for the sign-in page, as the address used there does
    // not carry it.
    if (!connecte) this.acces.pageVoulue = this.lien();
    // A signed-in reader whose message has no page goes to the home page.
    void this.routeur.navigateByUrl(connecte ? this.lien() || '/' : '/connexion');
  }

  private async charger(id: string, encoreUneFois = false): Promise<void> {
    // Cancels a waiting retry, so a new id does not leave the old one's timer running.
    clearTimeout(this.minuteur);
    // A retry keeps the no-network state on screen instead of going back to loading every five
    // seconds.
    if (!encoreUneFois) this.etat.set('chargement');
    // If the address moves from message A to B during a read, A's late answer no longer matches
    // and must not replace B.
    const encore = () => id === this.id();
    try {
      const rappel = (await this.lire('rappels', id)) as Rappel | null;
      // Sans son envoi, il se lit quand même.
      const envoi = rappel?.envoiId
        ? await this.lire('rappelsEnvois', rappel.envoiId).catch(() => null)
        : null;
      if (!encore()) return;
      this.rappel.set(rappel ?? {});
      this.envoi.set(envoi ?? {});
      this.etat.set(rappel ? 'ok' : 'perime');
    } catch (cause) {
      if (!encore()) return;
      this.rappel.set({});
      // Une mauvaise ligne ne dit rien du message : il se redemande quand elle revient.
      const sansReseau = enErreurApi(cause).statut === 0;
      this.etat.set(sansReseau ? 'sans-reseau' : 'perime');
      if (sansReseau) this.minuteur = setTimeout(() => void this.charger(id, true), ESSAI_MS);
    }
  }

  /** Lire ce message ne doit jamais fermer la session de l'appareil. */
  private async lire(collection: string, id: string): Promise<Champs | null> {
    const lu = await this.k.appel<DocumentBrut>(
      'POST',
      '/api/bd/get',
      { collection, id },
      { garderSession: true },
    );
    // A document that does not exist becomes `null`, which `charger` shows as `perime` when it is
    // the message itself.
    return lu.exists ? lu.data : null;
  }
}
