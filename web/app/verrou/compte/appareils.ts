import {
  Component,
  DestroyRef,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
} from '@angular/core';
import { Router } from '@angular/router';
import { ActionEnCours } from '@commun/donnees/action-en-cours';
import { ClientDonnees } from '@commun/donnees/client-donnees';
import { Faits } from '@commun/kit/faits';
import { Icone } from '@commun/kit/icone';
import {
  type GroupeAppareil,
  MAX_APPAREILS,
  type SignatureAppareil,
  appareilsActifs,
} from '@commun/regles/acces/appareils';
import { nomAppareil } from '@commun/regles/acces/appareil-lisible';
import { heureParMinute } from '../../partage/horloges';
import { attendre } from '../../partage/attendre';
import { ligneAppareil } from '../../partage/ligne-appareil';

/** Le temps que la ligne s'en aille. */
const DEPART_MS = 260;

/** Un appareil qu'on déconnecte, et de quoi le noter, pris au même moment. */
interface Depart {
  groupe: GroupeAppareil;
  noter: ((appareil: string) => void) | undefined;
}

/** Les appareils où un compte est connecté ; deux touches en déconnectent un. */
@Component({
  selector: 'w-appareils',
  imports: [Faits, Icone],
  templateUrl: './appareils.html',
  styleUrl: './appareils.css',
})
export class Appareils {
  private readonly k = inject(ClientDonnees);
  private readonly routeur = inject(Router);
  private readonly vie = inject(DestroyRef);

  readonly uid = input.required<string>();
  /** C'est le compte ouvert ici : cet appareil se reconnaît, et peut se déconnecter lui-même. */
  readonly soi = input(false, { transform: booleanAttribute });
  readonly aide = input(true, { transform: booleanAttribute });
  /** Nom d'un autre appareil, une fois déconnecté. */
  readonly deconnecte = output<string>();
  /** Le note au journal, même si cette liste s'est fermée, ou montre un autre compte, avant la réponse. */
  readonly noter = input<(appareil: string) => void>();

  protected readonly max = MAX_APPAREILS;
  protected readonly notice = signal(false);
  /** L'appareil qui montre sa croix. */
  protected readonly arme = signal<string | null>(null);
  /** Son sujet : l'appareil qui s'en va. */
  protected readonly depart = new ActionEnCours();
  /** Son départ est resté sans réponse : la liste, qui suit les fiches, dira s'il est fait. */
  private readonly enSuspens = linkedSignal<string, Depart | null>({
    source: this.uid,
    computation: () => null,
  });

  private readonly maintenant = heureParMinute();
  private readonly signature = signal<SignatureAppareil | null>(null);
  private readonly sessions = this.k.ecouterSelon(() => {
    const uid = this.uid();
    return uid ? { collection: 'sessions', filtres: [['uid', '==', uid]] } : null;
  });
  private readonly sid = computed(() => (this.soi() && this.k.session()?.sid) || null);
  /** Sans valeur tant que le serveur n'a pas répondu. */
  protected readonly lignes = computed(() => {
    const soi = this.soi();
    const moi = {
      sid: this.sid(),
      appareilId: soi ? this.k.idAppareil() : null,
      signature: soi ? this.signature() : null,
    };
    const le = this.maintenant();
    const fiches = this.sessions.docs();
    return (
      fiches && appareilsActifs(fiches, moi, le).map((x) => ligneAppareil(x, moi.sid, new Date(le)))
    );
  });

  constructor() {
    this.k.signatureAppareil().then(
      (signature) => this.signature.set(signature),
      // L'appareil se reconnaît encore à son numéro.
      () => undefined,
    );
    effect(() => {
      const depart = this.enSuspens();
      const lignes = this.lignes();
      const { cle } = depart?.groupe ?? {};
      if (!depart || !lignes || lignes.some((ligne) => ligne.groupe.cle === cle)) return;
      untracked(() => {
        this.depart.erreur.set('');
        this.finir(depart);
      });
    });
  }

  protected armer(cle: string): void {
    this.arme.update((arme) => (arme === cle ? null : cle));
  }

  protected async deconnecter(groupe: GroupeAppareil): Promise<void> {
    this.enSuspens.set(null);
    const depart = { groupe, noter: this.noter() };
    const revoquer = () => this.revoquer(depart);
    if (!(await this.depart.faire(revoquer, 'Déconnexion impossible', groupe.cle))) {
      this.enSuspens.set(depart);
    }
  }

  private async revoquer(depart: Depart): Promise<void> {
    const { ids, ici } = depart.groupe;
    await attendre(DEPART_MS);
    const revocations = ids
      .filter((id) => id !== this.sid())
      .map((id) => this.k.revoquerSession(id));
    if (ici) {
      await Promise.allSettled(revocations);
      const fin = this.k.deconnexion('Vous êtes déconnecté de cet appareil');
      await this.routeur.navigateByUrl('/connexion');
      await fin;
      return;
    }
    await Promise.all(revocations);
    this.finir(depart);
  }

  private finir({ groupe, noter }: Depart): void {
    const nom = nomAppareil(groupe.x);
    noter?.(nom);
    if (this.vie.destroyed) return;
    this.enSuspens.set(null);
    this.arme.set(null);
    this.deconnecte.emit(nom);
  }
}
