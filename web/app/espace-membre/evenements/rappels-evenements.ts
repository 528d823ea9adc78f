import { DestroyRef, Injectable, computed, effect, inject, signal } from '@angular/core';
import {
  type GreffonNotificationsLocales,
  essayerNatif,
  estNatif,
  greffons,
} from '@commun/donnees/pont-natif';
import { ecrireJson, lireJson } from '@commun/donnees/stockage';
import type { Evenement, Groupe, Membre } from '@commun/regles/enregistrements';
import {
  ID_PREMIER_RAPPEL_LOCAL,
  type RappelLocal,
  notificationsEvenements,
  rappelsDuJour,
} from '@commun/regles/messages/rappels-locaux';
import { JOUR_MS } from '@commun/regles/mois/durees';
import { heureJuste } from '@commun/regles/mois/heure-juste';
import { EspaceMembre } from '../../etat/membre/espace-membre';

/** « prompt » : la personne n'a pas encore répondu. */
export type PermissionRappels = 'prompt' | 'granted' | 'denied' | 'indisponible';

type Donnees = [membre: Membre, groupe: Groupe | null, evenements: readonly Evenement[]];

/** Ceux que ce navigateur a déjà montrés. */
const CLE_VUS = 'dunevarosi_rappels_vus';
const ATTENTE_MS = 800;
const FIN_IDS = ID_PREMIER_RAPPEL_LOCAL + 1000;
const ICONE = 'icons/icon-192.png?v=w13';

const lirePermission = (permission: string | undefined): PermissionRappels =>
  permission === 'granted' || permission === 'denied' ? permission : 'prompt';

/**
 * Les rappels d'événement que cet appareil donne lui-même, quand le serveur ne s'en charge pas. La
 * coquille des membres en fournit un ; l'accueil lit `etat`, et propose `demander()`.
 */
@Injectable()
export class RappelsEvenements {
  private readonly e = inject(EspaceMembre);

  private readonly _etat = signal<PermissionRappels>('prompt');
  readonly etat = this._etat.asReadonly();

  /** `null` tant qu'il manque une réponse ; une liste refusée n'est pas une liste vide. */
  private readonly donnees = computed<Donnees | null>(() => {
    const [membre, groupe, evenements] = [this.e.membre(), this.e.groupe(), this.e.evenements()];
    if (!membre || groupe === undefined || !evenements) return null;
    return this.e.listes.evenements.erreur() ? null : [membre, groupe, evenements];
  });

  /** Un seul passage à la fois : le dernier demandé est aussi le dernier fait. */
  private file: Promise<unknown> = Promise.resolve();
  private fini = false;
  private attente: ReturnType<typeof setTimeout> | undefined;
  private prochain: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    void this.lireEtat();
    effect(() => {
      const pretes = this.donnees();
      clearTimeout(this.attente);
      // Chaque versement change la liste des événements : une rafale ne se programme qu'une fois.
      if (pretes) this.attente = setTimeout(() => this.replanifier(), ATTENTE_MS);
    });
    inject(DestroyRef).onDestroy(() => {
      this.fini = true;
      clearTimeout(this.attente);
      clearTimeout(this.prochain);
      // La personne suivante ne doit pas recevoir les rappels de celle-ci.
      void this.file.then(() => this.annulerNatif());
    });
  }

  async lireEtat(): Promise<PermissionRappels> {
    this._etat.set(await this.permission());
    return this._etat();
  }

  /** Demande la permission ; vrai quand elle est donnée, et les rappels se programment. */
  async demander(): Promise<boolean> {
    if (estNatif()) await essayerNatif((g) => g.NotificationsLocales?.demander?.());
    else if ('Notification' in globalThis) {
      // Un refus de demander laisse la permission comme elle est.
      await Notification.requestPermission().catch(() => undefined);
    }
    const donnee = (await this.lireEtat()) === 'granted';
    if (donnee) this.replanifier();
    return donnee;
  }

  planifier(...donnees: Donnees): void {
    const passer = async () => {
      if (this.fini) return;
      const natif = greffons().NotificationsLocales;
      if (natif) await this.programmer(natif, donnees);
      else if (!estNatif()) await this.web(donnees);
    };
    // Un appareil qui refuse ne montre simplement rien.
    this.file = this.file.then(passer).catch(() => undefined);
  }

  private replanifier(): void {
    const donnees = this.donnees();
    if (donnees && !this.fini) this.planifier(...donnees);
  }

  private async permission(): Promise<PermissionRappels> {
    if (estNatif()) {
      const reponse = await essayerNatif((g) => g.NotificationsLocales?.verifier?.());
      return reponse ? lirePermission(reponse.display) : 'indisponible';
    }
    return 'Notification' in globalThis ? lirePermission(Notification.permission) : 'indisponible';
  }

  private async programmer(
    natif: GreffonNotificationsLocales,
    [membre, groupe, evenements]: Donnees,
  ): Promise<void> {
    if ((await natif.verifier?.())?.display !== 'granted') return;
    await this.annulerNatif();
    const notifications = notificationsEvenements(membre, groupe, evenements).map(
      ({ id, titre, texte, at }) => ({
        id,
        title: titre,
        body: texte,
        schedule: { at, allowWhileIdle: true },
      }),
    );
    if (notifications.length && !this.fini) await natif.programmer?.({ notifications });
  }

  /** Retire les rappels d'avant, et eux seuls. */
  private annulerNatif(): Promise<unknown> {
    return essayerNatif(async ({ NotificationsLocales: natif }) => {
      const enAttente = (await natif?.enAttente?.())?.notifications ?? [];
      const notifications = enAttente
        .filter(({ id }) => id >= ID_PREMIER_RAPPEL_LOCAL && id < FIN_IDS)
        .map(({ id }) => ({ id }));
      if (notifications.length) await natif?.annuler?.({ notifications });
    });
  }

  /** Montre ceux d'aujourd'hui dont l'heure est venue, puis attend le suivant. */
  private async web([membre, groupe, evenements]: Donnees): Promise<void> {
    clearTimeout(this.prochain);
    if (!('Notification' in globalThis) || Notification.permission !== 'granted') return;
    const vus = lireJson<Record<string, 1>>(CLE_VUS) ?? {};
    for (const rappel of rappelsDuJour(membre, groupe, evenements)) {
      if (vus[rappel.cle]) continue;
      await afficher(rappel);
      vus[rappel.cle] = 1;
    }
    ecrireJson(CLE_VUS, vus);
    const [premier] = notificationsEvenements(membre, groupe, evenements);
    const dans = premier ? premier.at.getTime() - heureJuste() : Infinity;
    if (dans < JOUR_MS && !this.fini)
      this.prochain = setTimeout(() => this.replanifier(), dans + 1000);
  }
}

/** Un rappel plus récent du même événement prend la place du précédent. */
async function afficher({ evt, titre, texte }: RappelLocal): Promise<void> {
  const options = { body: texte, icon: ICONE, badge: ICONE, tag: `evt-${evt}` };
  try {
    const inscrit = await navigator.serviceWorker?.getRegistration();
    if (inscrit) await inscrit.showNotification(titre, options);
    else new Notification(titre, options);
  } catch {
    // Ce navigateur ne montre rien : il n'y a rien d'autre à faire.
  }
}
